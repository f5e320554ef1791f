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

/// What is played at the tables of one game, as their protocol needs it. Its file makes it known:
/// `server.service<Tables>().host("dominoes", *this);` As it stands here it is a laid table where nothing happens.
///
/// Seats are numbered from 1. Everybody at a table hears everything; what only a seat's owner may know depends on the
/// `reader` of a message, the number of the player who gets it.
class TableGame : public Service {
public:
    explicit TableGame(Server& server);

    /// Somebody real looks at the table: from here on there is a game to see.
    virtual void open(Table&) {}
    /// What goes into the `game` element of a table, and into a seat's `place`.
    virtual void fillGame(pugi::xml_node, const Table&) {}
    virtual void fillPlace(pugi::xml_node, const Table&, int /*seat*/) {}

    /// A player's move, or why there is none. What comes of it is told by changed(), moved() and offer().
    virtual Refusal move(Table&, Person&, pugi::xml_node /*turn*/) { return notNow; }
    /// Whether a move is open to a seat, and what the `turn` of its offer says.
    virtual bool awaits(const Table&, int /*seat*/) { return false; }
    virtual void fillTurn(pugi::xml_node, const Table&, int /*seat*/, bool /*own*/) {}
    /// Whether the player's chips lie on the table.
    virtual bool hasStake(const Table&, int /*user*/) { return false; }
    /// Whether players may take further seats now, and give them back.
    virtual bool lendsSeats(const Table&) { return false; }
    /// A seat was given back.
    virtual void cleared(Table&, int /*seat*/) {}

    /// Offers an open move to these players once all that came in together has been answered: an answer closes a turn.
    void offer(const Table& table, const std::set<int>& users);

protected:
    using Fill = std::function<void(pugi::xml_node)>;

    /// Tells everybody that the game went on, and offers what is open then.
    void changed(Table& table);
    /// Tells everybody what was done at a seat.
    void moved(Table& table, int seat, const Fill& fillTurn);
    /// Does something later unless the table is gone or in another phase then.
    void later(const Table& table, std::int64_t milliseconds, std::function<void(Table&)> act);
    void nextPhase(const Table& table) { ++phases_[table.id]; }
    /// Between two rounds: the seats of who left are free, and made-up people come and go. False when nobody real is
    /// there, not even to watch: then the game is over.
    bool rest(Table& table);
    void pay(const Table& table, int user, int units);  // units of play
    using Outcomes = std::map<int, Outcome>;            // by player
    /// A round is over, with these outcomes in units of play.
    void played(const Table& table, Outcomes round);
    int tableOf(const Session& session);  // where the player is

    Lobby& lobby_;
    People& people_;

private:
    friend class Tables;
    void fillUsers(pugi::xml_node parent, const Table& table, const std::function<bool(int)>& which,
                   const std::function<void(pugi::xml_node, int)>& more = {});
    /// The turn that is open to a seat, where it says something to the reader.
    void addTurn(pugi::xml_node place, const Table& table, int seat, bool own);
    void sendState(const Table& table, const std::vector<Session*>& sessions);
    void sendOffer(const Table& table, const std::set<int>& users, const std::vector<Session*>& sessions);

    std::map<int, int> phases_;         // by table
    std::map<int, std::set<int>> due_;  // who will be offered a move, by table
};

/// The way to a seat and back, as every table of the house speaks it.
class Tables final : public Service {
public:
    explicit Tables(Server& server);
    void host(const std::string& handle, TableGame& game) { games_[handle] = &game; }
    void left(Table& table, Person& person) override;
    /// Whether a player's game has said that it can be offered a move.
    bool isReady(int user) const { return ready_.count(user); }
    /// Whether a player who came back is still reading the table: what he is told now may pass him by.
    bool isReading(int user) const { return back_.count(user); }
    /// Takes a player off his seats: he watches from now on.
    void unseat(Table& table, Person& person);
    /// Takes back one of several seats.
    void giveBack(Table& table, const Person& person, int seat);
    /// What is played there.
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
    std::map<std::string, int> refused_;       // the code that the next request of a word gets
    std::unique_ptr<TableGame> laid_;
    std::int64_t delay_ = 0;
    std::set<int> ready_;      // players whose game is ready for offers
    std::set<int> watching_;   // who watches, in place of only wanting to
    std::map<int, int> back_;  // who came back and may have missed something, with the phase he knows
};

}  // namespace localserver
