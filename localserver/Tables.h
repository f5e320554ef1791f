#pragma once
#include "localserver/Lobby.h"

namespace localserver {

/// Why a request at a table is refused. Clients have a text for each.
enum Refusal {
    allowed = 0,
    tooPoor = 9001005,
    noSeat = 9001012,
    seatTaken = 9001013,
    noWatching = 9001022,
    chipsInPlay = 9001023,
    notNow = 9002025,  // a move out of turn, or too late
};

/// The game at the tables of one kind. The game's own file makes it known: `server.service<Tables>().host("dominoes",
/// *this);` The base class itself is a table where nothing happens.
///
/// Seats are numbered from 1. Everybody at a table receives all messages. What only a seat's owner may know, fillTurn()
/// adds if `own` is set.
class TableGame : public Service {
public:
    explicit TableGame(Server& server);

    /// Called before each request of a player at a table with rules. From the first one on there must be a game to see.
    virtual void open(Table&) {}
    /// Fill the `game` element of a table, and the `place` element of a seat.
    virtual void fillGame(pugi::xml_node, const Table&) {}
    virtual void fillPlace(pugi::xml_node, const Table&, int /*seat*/) {}

    /// Carries out a player's move, or says why it is refused. The result is sent with changed(), moved() and offer().
    virtual Refusal move(Table&, Person&, pugi::xml_node /*turn*/) { return notNow; }
    /// Whether a move is open to a seat, and what the `turn` element of its offer says. `own`: the seat's owner will
    /// read it.
    virtual bool awaits(const Table&, int /*seat*/) { return false; }
    virtual void fillTurn(pugi::xml_node, const Table&, int /*seat*/, bool /*own*/) {}
    /// Whether the player's chips lie on the table.
    virtual bool hasStake(const Table&, int /*user*/) { return false; }
    /// Whether players may take further seats now, and give them back.
    virtual bool lendsSeats(const Table&) { return false; }
    /// A seat is being given back. It still has its owner.
    virtual void cleared(Table&, int /*seat*/) {}

    /// Offers these players their open moves once everything that arrived together has been answered: for clients an
    /// answer ends the turn.
    void offer(const Table& table, const std::set<int>& users);

protected:
    using Fill = std::function<void(pugi::xml_node)>;

    /// Sends everybody at the table its new state, and offers the moves that are open then.
    void changed(Table& table);
    /// Tells everybody at the table what was done at a seat.
    void moved(Table& table, int seat, const Fill& fillTurn);
    /// Calls `act` later, unless the table is closed or in another phase by then.
    void later(const Table& table, std::int64_t milliseconds, std::function<void(Table&)> act);
    void nextPhase(const Table& table) { ++phases_[table.id]; }
    /// Call this between two rounds. Frees the seats of players who left, and lets made-up people come and go. Returns
    /// false if no real player is there, not even to watch: then the game is over.
    bool rest(Table& table);
    void pay(const Table& table, int user, int units);  // units of play
    using Outcomes = std::map<int, Outcome>;            // by player
    /// Counts a finished round. The outcomes are in units of play.
    void played(const Table& table, Outcomes round);
    int tableOf(const Session& session);  // where the player is

    Lobby& lobby_;
    People& people_;

private:
    friend class Tables;
    void fillUsers(pugi::xml_node parent, const Table& table, const std::function<bool(int)>& which,
                   const std::function<void(pugi::xml_node, int)>& more = {});
    /// Adds the `turn` element of a seat, unless fillTurn() has nothing to say.
    void addTurn(pugi::xml_node place, const Table& table, int seat, bool own);
    void sendState(const Table& table, const std::vector<Session*>& sessions);
    void sendOffer(const Table& table, const std::set<int>& users, const std::vector<Session*>& sessions);

    std::map<int, int> phases_;         // by table
    std::map<int, std::set<int>> due_;  // who will be offered a move, by table
};

/// The requests that all tables share: rules, coming in, seats, watching, moves.
class Tables final : public Service {
public:
    explicit Tables(Server& server);
    void host(const std::string& handle, TableGame& game) { games_[handle] = &game; }
    void left(Table& table, Person& person) override;
    /// Whether the player's client has said that it is ready for offers.
    bool isReady(int user) const { return ready_.count(user); }
    /// Whether a player who came back is still loading the table. Their client may miss what is sent now.
    bool isLoading(int user) const { return back_.count(user); }
    /// Moves a player from their seats to watching.
    void unseat(Table& table, Person& person);
    /// Takes back one of a player's several seats.
    void giveBack(Table& table, const Person& person, int seat);
    /// The game that is played at this table.
    TableGame& game(const Table& table);
    /// How long an offer takes, in milliseconds.
    std::int64_t delay() const { return delay_; }

private:
    void on(const std::string& word, std::function<void(Call&, Table&, Person&)> answer);
    void catchUp(int user);
    void entrance();
    void seats();
    void commands();
    void tellSeat(const Table& table, const char* word, const Person& person, int seat);
    void fillRules(pugi::xml_node rules, const Table& table, const Person& reader);
    Refusal takeRules(Table& table, const Person& creator, pugi::xml_node rules);
    void fillTable(pugi::xml_node answer, const Table& table);
    Refusal sitDown(Table& table, Person& person, int seat);

    Lobby& lobby_;
    std::map<std::string, TableGame*> games_;  // by handle
    std::map<std::string, int> refused_;       // error code for the next request of a word
    std::unique_ptr<TableGame> laid_;
    std::int64_t delay_ = 0;
    std::set<int> ready_;      // players whose game is ready for offers
    std::set<int> watching_;   // players who watch by their own wish or by unseat(), and have not only come in to watch
    std::map<int, int> back_;  // players who came back and may have missed something, with the phase they know
};

}  // namespace localserver
