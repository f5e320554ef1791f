#pragma once
#include <deque>
#include <set>

#include "localserver/People.h"

namespace localserver {

/// Who knows whom, what they write to each other, and what they are told of gifts and awards.
class Contacts final : public Service {
public:
    explicit Contacts(Server& server);

    /// The house gives somebody an award, with a prize in hundredths that it has paid. He hears of it now, or when he
    /// comes back.
    void award(Person& person, int kind, int game, const std::string& note, int prize);
    /// One of the made-up people writes to a player. `till` is the moment until which it is true, 0 if it stays so: a
    /// letter that isn't true any more and was never answered is gone at the player's next visit.
    void answer(int from, int to, const std::string& text, std::int64_t till = 0);
    /// Whether a player reads at once what somebody among his contacts writes.
    bool hears(int player, int from) { return !listeners(player).empty() && find(player, from); }
    /// The owner of a gift or an award ("gift", "award") hears that he got it.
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
    /// Each of the two has his own: he may delete it.
    struct Text {
        int from, to;
        std::string message, context, date, guid;  // the first two as they came
        bool answered = false;                     // new until then: nobody tells what he has read
        std::int64_t told = 0;                     // when, in this visit; or comingVisit
        std::int64_t till = 0;                     // the moment until which it is true, 0 for ever
        bool isWith(int other) const { return from == other || to == other; }
    };

    static constexpr std::int64_t comingVisit = -1;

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
    std::map<int, std::vector<Contact>> lists_;            // in the order in which they came
    std::map<int, std::deque<Text>> texts_;                // what each player has written and got, the oldest first
    std::set<Session*> listening_;                         // who has read his list on the line he has now
    std::map<int, bool> seen_;                             // who of those in the lists was there a moment ago
    std::int64_t lastGuid_ = server.dateOf(server.now());  // clients remember those of earlier runs
};

}  // namespace localserver
