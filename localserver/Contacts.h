#pragma once
#include <deque>
#include <set>

#include "localserver/People.h"

namespace localserver {

/// The players' contacts, their letters, and news of gifts and awards.
class Contacts final : public Service {
public:
    explicit Contacts(Server& server);

    /// Gives a player an award of the club. The player hears of it now, or at the next visit.
    void award(Person& person, int kind, int game, const std::string& note);
    /// A made-up person or the club writes to a player. `till` is the moment until which the letter is true, 0 if it
    /// stays so. At the player's next logon after it, the letter is no longer new.
    void answer(int from, int to, const std::string& text, std::int64_t till = 0);
    /// Notifies the owner of a new gift or award. `kind` is "gift" or "award".
    void gave(const std::string& kind, Keepsake& item);

    void began(Session& session) override;
    void lost(Session& session) override { away(session); }
    void back(Session& session) override { away(session); }
    void sessionEnded(Session& session) override { away(session); }
    void save(pugi::xml_node state) const override;
    void load(pugi::xml_node state) override;

private:
    struct Contact {
        int user;
        std::string relation;
    };
    /// A letter. The sender and the receiver each have one of their own, since either may delete it.
    struct Text {
        int from, to;
        std::string message, context, date, guid;  // the first two escaped, as they came
        bool old = false;                          // not new: answered, or outdated. Clients don't say what was read
        std::int64_t told = 0;                     // when it was sent in this visit, 0 if it wasn't
        std::int64_t till = 0;                     // the moment until which it is true, 0 for ever
        bool isWith(int other) const { return from == other || to == other; }
    };

    void relations();
    void promotion();
    void commands();
    Contact* find(int owner, int user);
    void set(int owner, int user, const std::string& relation, const char* path);
    std::vector<Session*> listeners(int user);
    Text& add(int user, Text text);
    void deliver(Text& text, int user, bool late);
    void write(int from, int to, const std::string& message, const std::string& context);
    void away(Session& session);
    void look();
    const char* stateOf(int user);
    std::string guid() { return "c" + std::to_string(++lastGuid_); }

    People& people_;
    std::map<int, std::vector<Contact>> lists_;            // in the order in which they were added
    std::map<int, std::deque<Text>> texts_;                // what each player has written and got, the oldest first
    std::set<Session*> listening_;                         // sessions that have read their lists since they connected
    std::map<int, bool> seen_;                             // whether each person in the lists was online a moment ago
    std::int64_t lastGuid_ = server.dateOf(server.now());  // clients remember those of earlier runs
};

}  // namespace localserver
