#pragma once
#include <map>
#include <set>

#include "core/ZQObject.h"

/// Texts that the player has written and the server hasn't accepted yet: drafts of conversations that are not shown,
/// and texts that were sent and have no answer. One that is refused, or has no answer when the connection breaks, comes
/// back to its conversation, wherever the player is by then. It may have arrived nevertheless.
class Drafts : public ZQObject {
public:
    static Drafts& all();
    /// Names a conversation by its writer's id and by room() or player().
    static std::string conversation(std::int32_t writer, const std::string& with) {
        return fmt::format("{}/{}", writer, with);
    }
    static std::string room(const std::string& name) { return "room/" + name; }
    static std::string player(std::int32_t id) { return fmt::format("player/{}", id); }
    /// Raised when the view that shows this conversation may take() a text: one has come back, or another view has left
    /// it.
    static std::string eventBack(const std::string& conversation) { return "/event/draft/" + conversation; }
    /// Raised when a text has come back and no view has taken it. The event's info is the conversation.
    static constexpr const char* eventWaits = "/event/draft/waits";

    void keep(const std::string& conversation, const std::string& text);
    /// Keeps a text that a view no longer shows, and notifies the view that shows the conversation now. `cut`: the end
    /// of this text is kept already.
    void leave(const std::string& conversation, const std::string& text, bool cut);
    std::string take(const std::string& conversation);
    /// Whether a text has come back to this conversation and no view has taken it yet.
    bool waits(const std::string& conversation) const { return waiting_.contains(conversation); }
    /// The players in whose conversations such a text waits for the player who is logged on.
    std::vector<std::int32_t> waiting() const;
    /// Keeps the text, but no longer counts the conversation in waits() and waiting(), also if a text that was sent
    /// before comes back later.
    void forget(const std::string& conversation);
    /// The id of the player whom the logged-on player talks with there; 0 for rooms, and for conversations of other
    /// writers.
    static std::int32_t partner(const std::string& conversation);
    /// Remembers a text that was sent until the server has answered it.
    void sent(const std::string& conversation, const std::string& text);
    /// Handles the server's answer to a text for a room.
    void onRoomAnswer(ZQEvent& e);
    /// Two texts as one; either may be empty.
    static std::string joined(const std::string& first, const std::string& second);

private:
    void onContact(ZQEvent& e);
    void onOpen(ZQEvent& e);
    void answered(const std::string& conversation, const std::string& text, bool ok);
    void putBack(const std::string& conversation, const std::string& text);

    std::map<std::string, std::string> texts_;  // drafts by conversation
    std::set<std::string> waiting_;             // conversations for which waits() is true
    std::set<std::string> forgotten_;           // conversations without a sent() since forget()
    /// Conversations and texts without an answer yet, the oldest first.
    std::vector<std::pair<std::string, std::string>> sent_;
};
