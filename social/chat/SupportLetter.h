#pragma once
#include "core/Names.h"
#include "ui/BackgroundTask.h"

/// A problem or complaint that a player has written to support, kept until it has arrived there. It is sent even if its
/// form is closed meanwhile.
class SupportLetter : public BackgroundTask {
public:
    /// Returns the letter of the player who is logged on. Each player of this device has one.
    static SupportLetter& own();
    /// Raised when sending has ended, with the error if it failed.
    std::string eventSent() const { return uniqueEvent("sent"); }

    bool sending() const { return !sent_.empty(); }
    /// Sends the text and the address as they are now. What is added to the text meanwhile stays in it.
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
