#pragma once
#include <deque>
#include <map>
#include <set>

#include "core/ZQObject.h"

/// Texts that the player has written and nobody has received: drafts of conversations that are not shown, and texts on
/// their way to the server. Drafts outlives the views, so that a text that fails comes back to its conversation
/// wherever the player is by then.
class Drafts : public ZQObject {
public:
    static Drafts& all();
    /// Names a conversation by its writer's id and by room() or player().
    static std::string conversation(std::int32_t writer, const std::string& with) {
        return fmt::format("{}/{}", writer, with);
    }
    static std::string room(const std::string& name) { return "room/" + name; }
    static std::string player(std::int32_t id) { return fmt::format("player/{}", id); }
    /// Raised when the view that shows this conversation may take() a text: one has failed, or another view has left
    /// it.
    static std::string eventBack(const std::string& conversation) { return "/event/draft/" + conversation; }
    /// Raised when a text that had come back has arrived after all, but a view has taken it already. The data is the
    /// text.
    static std::string eventArrived(const std::string& conversation) { return "/event/draft/arrived/" + conversation; }
    /// Raised when a text has come back and no view has taken it. The event's info is the conversation.
    static constexpr const char* eventWaits = "/event/draft/waits";
    /// Raised for a text that counts as sent because the client falls asleep, though the server has not repeated it to
    /// its writer, as it does otherwise. The event's info is the conversation, its data the text.
    static constexpr const char* eventSaid = "/event/draft/said";

    void keep(const std::string& conversation, const std::string& text);
    /// Keeps a text that a view no longer shows, and notifies the view that shows the conversation now. `cut`: the end
    /// of this text is kept already.
    void leave(const std::string& conversation, const std::string& text, bool cut);
    std::string take(const std::string& conversation);
    /// Whether a text has come back to this conversation and no view has taken it yet.
    bool waits(const std::string& conversation) const { return waiting_.contains(conversation); }
    /// The players in whose conversations such a text waits for the player who is logged on.
    std::vector<std::int32_t> waiting() const { return partners(waiting_); }
    /// The players in whose conversations a text that has come back is still kept, seen or not.
    std::vector<std::int32_t> unsaid() const;
    /// Keeps the text, but no longer counts the conversation in waits(), waiting() and unsaid().
    void forget(const std::string& conversation);
    /// The id of the player whom the logged-on player talks with there; 0 for rooms, and for conversations of other
    /// writers.
    static std::int32_t partner(const std::string& conversation);
    /// Subscribes to what the server repeats. Must happen before a text is sent, so that earlier texts aren't taken for
    /// its repetition.
    void listen();
    /// Remembers a text that was sent until the server has answered it.
    void sent(const std::string& conversation, const std::string& text);
    /// Notes that the server has repeated a text to its writer. If it had come back for want of an answer, it is no
    /// draft any more. A second call with the same guid does nothing. `late`: the text was said before the present
    /// connection, so it is none of those on their way.
    void arrived(const std::string& conversation, const std::string& text, const std::string& guid, bool late = false);
    /// Handles the server's answer to a text for a room.
    void onRoomAnswer(ZQEvent& e);
    /// Two texts as one; either may be empty.
    static std::string joined(const std::string& first, const std::string& second);
    /// Returns the text without `part`, which was joined to it.
    static std::string without(std::string text, const std::string& part);

private:
    struct Sent {
        std::string conversation, text;
        bool heard = false;    // the server has repeated it; only the answer is missing
        bool back = false;     // it was never answered, and has come back to its writer
        bool refused = false;  // it will come back when later texts are answered

        /// Whether this is the text that the server answers or repeats, which is cut to line::longest.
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
    std::set<std::string> waiting_, back_;  // a text has come back to these; in waiting_, no view has taken it yet
    // sent_: texts without an answer yet. owed_: others that the server may still repeat. The oldest come first.
    std::deque<Sent> sent_, owed_;
    std::set<std::string> told_;  // the guids of texts that the server has repeated
};
