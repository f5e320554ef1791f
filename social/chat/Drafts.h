#pragma once
#include <deque>
#include <map>
#include <set>

#include "core/ZQObject.h"

/// What the player has written and nobody has got: what stands in the lines of conversations that are not shown, and
/// the texts on their way. It outlives the views, so that a text that fails waits for its writer wherever he went.
class Drafts : public ZQObject {
public:
    static Drafts& all();
    /// By its writer, and whom it is with.
    static std::string conversation(std::int32_t writer, const std::string& with) {
        return fmt::format("{}/{}", writer, with);
    }
    static std::string room(const std::string& name) { return "room/" + name; }
    static std::string player(std::int32_t id) { return fmt::format("player/{}", id); }
    /// A text has come back to it.
    static std::string eventBack(const std::string& conversation) { return "/event/draft/" + conversation; }
    /// One that had come back, the event's data, has arrived after all.
    static std::string eventArrived(const std::string& conversation) { return "/event/draft/arrived/" + conversation; }
    /// A text has come back, while nobody shows the conversation, which is the event's info.
    static constexpr const char* eventWaits = "/event/draft/waits";
    /// A text has arrived, and the server won't repeat it to its writer, as it does otherwise: the conversation as the
    /// event's info, the text as its data.
    static constexpr const char* eventSaid = "/event/draft/said";

    void keep(const std::string& conversation, const std::string& text);
    /// For whoever shows the conversation now. `cut`: what is kept already is the end of this text.
    void leave(const std::string& conversation, const std::string& text, bool cut);
    std::string take(const std::string& conversation);
    /// Whether a text has come back to it and was not seen yet.
    bool waits(const std::string& conversation) const { return waiting_.contains(conversation); }
    /// The players in whose conversations one waits for who is logged on.
    std::vector<std::int32_t> waiting() const { return partners(waiting_); }
    /// Those in whose conversations one stands that has come back, seen or not.
    std::vector<std::int32_t> unsaid() const;
    /// What stands there stays, but nothing leads to it any more.
    void forget(const std::string& conversation);
    /// With which player he talks there; 0 for rooms, and for conversations of others.
    static std::int32_t partner(const std::string& conversation);
    /// To what the server repeats. Before anything is sent: what was said earlier must not be taken for it.
    void listen();
    /// Until the server has answered it.
    void sent(const std::string& conversation, const std::string& text);
    /// The server has repeated to its writer what he said, which may have come back to him for want of an answer. Told
    /// again under the same guid it is no news. `late`: it was said before the line that there is now, and nothing that
    /// is on its way.
    void arrived(const std::string& conversation, const std::string& text, const std::string& guid, bool late = false);
    /// The server's answer to a text for a room.
    void onRoomAnswer(ZQEvent& e);
    /// Two texts as one; either may be empty.
    static std::string joined(const std::string& first, const std::string& second);
    /// A text without one that was joined to it.
    static std::string without(std::string text, const std::string& part);

private:
    struct Sent {
        std::string conversation, text;
        bool heard = false;  // the server has repeated it; only the answer is missing
        bool back = false;   // it was never answered, and its writer has it again

        /// What was too long went out cut.
        bool is(const std::string& talk, const std::string& said) const;
    };
    static Sent roomText(const ZQEvent& e);

    std::vector<std::int32_t> partners(const std::set<std::string>& conversations) const;
    void onRoomMessage(ZQEvent& e);
    void onContact(ZQEvent& e);
    void onDisconnected(ZQEvent& e);
    void onSleep(ZQEvent& e);
    void answered(const std::string& conversation, const std::string& text, bool ok);
    void putBack(const std::string& conversation, const std::string& text);

    std::map<std::string, std::string> texts_;
    std::set<std::string> waiting_, back_;  // where one has come back: not seen yet, at all
    std::deque<Sent> sent_, owed_;          // the oldest first; what the server may still repeat
    std::set<std::string> told_;            // the guids of what was repeated
};
