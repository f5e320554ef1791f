#pragma once
#include "core/Names.h"
#include "ui/BackgroundTask.h"

/// What a player has written to support, a problem or a complaint, until it has arrived there. It goes on its way also
/// when its form is closed.
class SupportLetter : public BackgroundTask {
public:
    /// One for each player of this device: that of who is logged on.
    static SupportLetter& own();
    /// Tells how it ended.
    std::string eventSent() const { return uniqueEvent("sent"); }

    bool sending() const { return !sent_.empty(); }
    /// Text and address as they are now; what is added meanwhile stays.
    void send(const std::shared_ptr<ZQMUser>& about);

    std::string m_text, m_email;

private:
    void onSentLog(ZQEvent& e);
    void onSessionOpen(ZQEvent&) { sendText(); }
    void sendText();
    void onSentComplaint(ZQEvent& e) { end(e, "complaint"); }
    void onSentProblem(ZQEvent& e) { end(e, "problem"); }
    void end(ZQEvent& e, const char* what);
    bool isAwaited() const override;

    std::string sent_, email_, log_;
    std::shared_ptr<ZQMUser> about_;
};
