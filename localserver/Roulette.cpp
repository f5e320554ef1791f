/*
 * Runs roulette tables in a repeating cycle of open bets, last bets, running ball and shown wins.
 * startBets(), takeLastBets(), spin() and finish() are chained by timers, and spinWhenReady() can
 * cut the open bets short. Bets of clients and of bots both go through add(), which takes the
 * price at once; money comes back through takeOff(), finish() or the closing of the table. The
 * state of a table is its Round in rounds_, which open() creates and which must exist before at()
 * is called. Stakes and wins are counted in units, and the table's price turns them into money.
 */
#include <fmt/format.h>
#include <algorithm>
#include <filesystem>
#include <numeric>

#include "localserver/Tables.h"

namespace localserver {

namespace {

const Hosted rouletteRooms(
    "roulette_europe",
    {48, 4, {500, 500, 1000, 1000, 5000, 25000, 100000, 250000}, "oneplay=0:hidebet=0:timebet=60", 1, 0});

// Milliseconds: the last bets, then what clients need to show the ball and the wins of their shortest spins. The next
// bets begin then. The longest spins take `longestShows` more, and the next bets last longer by that.
constexpr int lastBets = 3000;
constexpr int ballRuns = 5000;
constexpr int winsShow = 5000;
constexpr int longestShows = 4000;

constexpr std::size_t remembered = 12;  // numbers

/// A place to bet on.
struct Position {
    std::vector<int> cells;
    int least = 0, most = 0;

    // The return includes the stake, because add() has already taken it. Multiplying before
    // dividing keeps the result whole where the cell count divides 36: 10 units on 18 cells give
    // 10 * 36 / 18 = 20, and on a single cell 360.
    int backOf(int units, int number) const {
        const bool wins = std::find(cells.begin(), cells.end(), number) != cells.end();
        return wins ? units * 36 / static_cast<int>(cells.size()) : 0;
    }
};

using Stakes = std::map<int, int>;  // units by position

std::string stakesText(const Stakes& stakes) {
    std::vector<std::string> items;
    for (const auto& [position, units] : stakes) items.push_back(fmt::format("{}:{}", position, units));
    return fmt::format("{}", fmt::join(items, ","));
}

int stakesSum(const Stakes& stakes) {
    return std::accumulate(stakes.begin(), stakes.end(), 0,
                           [](int sum, const auto& stake) { return sum + stake.second; });
}

class Roulette final : public TableGame {
public:
    explicit Roulette(Server& server) : TableGame(server) {
        server.service<Tables>().host("roulette_europe", *this);
        server.onCommand("number", "N: the next number at the player's table (0 to 36)",
                         [this](Session& session, const Command& command) {
                             // A player whose table has no round is ignored. The number stays
                             // ordered until the next spin() uses it, even if new bets start in
                             // between.
                             const auto round = rounds_.find(tableOf(session));
                             if (round != rounds_.end())
                                 round->second.next =
                                     static_cast<int>(std::clamp<std::int64_t>(command.number(0), 0, 36));
                         });
    }

    void open(Table& table) override;
    void leaving(Table& table, Person& person) override;
    void left(Table& table, Person& person) override;
    void fillGame(pugi::xml_node game, const Table& table) override;
    void fillPlace(pugi::xml_node place, const Table& table, int seat) override;
    void fillTurn(pugi::xml_node turn, const Table& table, int seat, bool own) override;
    bool awaits(const Table& table, int seat) override;
    Refusal move(Table& table, Person& person, pugi::xml_node turn) override;
    bool hasStake(const Table& table, int user) override;
    std::int64_t atStake(int user) const override;

private:
    // fillGame() uses these values as indexes into its list of state names, so both must keep the
    // same order.
    enum class State { betStart, spinStart, betStop, spinStop };

    struct Seat {
        // Kept apart from the table's own record of who sits there, so that finish() can still pay
        // a player who left while the ball was running.
        int owner = 0;  // the player whose bets these are
        Stakes stakes;
        bool spins = false;   // its owner wants no more bets
        // Keeps spinWhenReady() from starting the last bets, so each way out of betLikeAPerson()
        // that schedules no further bet has to clear it.
        bool thinks = false;  // one of the made-up people is betting there
        // In units and with the stake included; stays 0 until finish().
        int win = 0;
        std::set<std::string> used;  // actions that were taken since the last offer
    };
    struct Round {
        State state = State::betStart;
        std::map<int, Seat> seats;
        std::vector<int> history;  // the latest first
        std::int64_t end = 0;      // of the bets, 0 for none
        std::int64_t shown = 0;    // when all clients have shown the last spin
        // Uses -1 for none, since 0 is a number that can be ordered.
        int next = -1;             // a number that was ordered
    };

    // Throws if the table has no round, so methods that may run without one look it up with find()
    // instead.
    Round& at(const Table& table) { return rounds_.at(table.id); }
    static bool isOpen(const Round& round) { return round.state == State::betStart || round.state == State::spinStart; }
    // Rounds down to whole seconds. Without a time limit `end` is 0, which makes the difference
    // negative and the result 0.
    int secondsLeft(const Round& round) const {
        return isOpen(round) ? static_cast<int>(std::max<std::int64_t>(0, round.end - server.now()) / 1000) : 0;
    }
    const std::map<int, Position>& layout();

    int draw() { return std::uniform_int_distribution<int>(0, 36)(server.rng()); }

    void startBets(Table& table);
    void takeLastBets(Table& table);
    void spin(Table& table);
    void finish(Table& table);
    void spinWhenReady(Table& table);
    Refusal add(Table& table, Person& person, int seat, const std::string& stakes);
    void takeOff(Table& table, int seat, const std::string& action, int position = 0);
    void betLikeAPerson(Table& table, int seat, int more);

    std::map<int, Round> rounds_;  // by table
    std::map<int, Position> layout_;
};

const Offered<Roulette> declaration;

// Reads from the client's own file what can be bet on.
const std::map<int, Position>& Roulette::layout() {
    // The file is read on first use and kept. If nothing could be loaded the map stays empty, so
    // later calls try again and report again.
    if (!layout_.empty()) return layout_;
    const std::string file = server.options().resources + "/xml/roulette/roulette_europe_model.xml";
    pugi::xml_document document;
    document.load_file(file.c_str());
    for (const pugi::xml_node node : document.document_element().child("positions").children()) {
        // Ids must run from 1 to the number of positions without gaps, because betLikeAPerson()
        // draws them as plain numbers. 0 can't be an id: takeOff() takes it to mean all bets.
        Position& position = layout_[node.attribute("id").as_int()];
        for (const std::string& cell : wire::split(node.attribute("cells").value(), ','))
            position.cells.push_back(static_cast<int>(wire::number(cell)));
        position.least = node.attribute("min").as_int();
        position.most = node.attribute("max").as_int();
    }
    if (layout_.empty()) server.reportProtocolError(0, "no roulette can be played without " + file);
    return layout_;
}

void Roulette::open(Table& table) {
    const auto [found, isNew] = rounds_.try_emplace(table.id);
    // A round that is already going on must not be restarted, as that would wipe the bets in it.
    if (!isNew) return;
    while (found->second.history.size() < remembered) found->second.history.push_back(draw());
    startBets(table);
}

void Roulette::startBets(Table& table) {
    // Drops the timers of the phase before, so that none of them can fire into the new bets.
    nextPhase(table);
    if (!rest(table)) {
        rounds_.erase(table.id);
        return;
    }
    Round& round = at(table);
    round.state = State::betStart;
    // Clears bets, wins and "spin" wishes together. finish() adds to `win`, so it relies on this
    // fresh start.
    round.seats.clear();
    // A player who plays alone has no time limit.
    const int time = table.option("oneplay") ? 0 : std::max(1, table.option("timebet", 30)) * 1000;
    // finish() gets here 10 s after the spin began, but `shown` is 14 s after it, so the bets
    // count from 4 s ahead. With a timebet of 60 they end in 64 s, and the timer below starts the
    // last bets after 4 + 57 = 61 s. A new round has `shown` at 0 and begins now.
    const std::int64_t begin = std::max(server.now(), round.shown);
    round.end = time ? begin + time : 0;
    changed(table);
    if (time)
        later(table, begin - server.now() + std::max(0, time - lastBets), [this](Table& same) { takeLastBets(same); });
    for (int seat = 1; seat <= static_cast<int>(table.places.size()); ++seat) {
        const Person* person = people_.find(table.owner(seat));
        if (!person || !person->isBot) continue;
        // Set before the timer is started, so that a quick player's "spin" can't end the bets
        // before the bot has had its turn.
        round.seats[seat].thinks = true;
        later(table, server.draw(1000, 8000),
              [this, seat, more = server.draw(0, 3)](Table& same) { betLikeAPerson(same, seat, more); });
    }
}

// Places one bet per call and schedules itself again until `more` reaches 0, then declares "spin"
// as a client would. If the last bets begin first, nextPhase() drops the pending call.
void Roulette::betLikeAPerson(Table& table, int number, int more) {
    Person* person = people_.find(table.owner(number));
    if (!person || !person->isBot || layout().empty()) {
        at(table).seats[number].thinks = false;
        return spinWhenReady(table);
    }
    // Every other bet is on one of the large fields.
    const int count = static_cast<int>(layout().size());
    const int position = server.draw(0, 1) ? server.draw(count - 11, count) : server.draw(1, count);
    const auto [cells, least, most] = layout().at(position);
    // Needs least <= most. With a minimum of 5, a drawn 3 becomes 5.
    const int units = std::clamp(server.draw(1, 25), least, most);
    // Written as a client would send it, so the same limits and balance checks apply. A refusal
    // for exceeding a position's maximum just skips this bet.
    const Refusal refusal = add(table, *person, number, fmt::format("{}:{}", position, units));
    Seat& seat = at(table).seats[number];
    // A bot that can't pay for its first bet gives up its place; one that already has bets goes on
    // with those.
    if (refusal == tooPoor && seat.stakes.empty()) {
        seat.thinks = false;
        return lobby_.leave(table, *person);
    }
    // Now and then takes back the bet with the lowest position id. At least one other bet remains,
    // so the "spin" below still has something to stand on.
    if (seat.stakes.size() > 1 && !server.draw(0, 9)) takeOff(table, number, "del", seat.stakes.begin()->first);
    if (more > 0)
        return later(table, server.draw(600, 2300),
                     [this, number, more](Table& same) { betLikeAPerson(same, number, more - 1); });
    seat.thinks = false;
    seat.spins = true;
    moved(table, number, [](pugi::xml_node result) { put(result, "action", "spin"); });
    spinWhenReady(table);
}

// Returns the bets of all places this person holds, but only while bets are open. Once the ball
// runs they stay on the table, and finish() pays them to the seat's owner.
void Roulette::leaving(Table& table, Person& person) {
    const auto found = rounds_.find(table.id);
    if (found == rounds_.end() || !isOpen(found->second)) return;
    for (int seat = 1; seat <= static_cast<int>(table.places.size()); ++seat)
        if (table.owner(seat) == person.id && !at(table).seats[seat].stakes.empty()) takeOff(table, seat, "del_all");
}

// Nothing is returned in spinStop, because finish() has settled those stakes already and a refund
// would pay them twice.
void Roulette::left(Table& table, Person&) {
    const auto found = rounds_.find(table.id);
    if (found == rounds_.end()) return;
    // The person who left may have been the last one the others were waiting for.
    if (lobby_.table(table.id)) return later(table, 0, [this](Table& same) { spinWhenReady(same); });
    // The table was closed: everybody gets their bets back.
    for (const auto& [number, seat] : found->second.seats)
        if (found->second.state != State::spinStop) pay(table, seat.owner, stakesSum(seat.stakes));
    nextPhase(table);  // stops the timers, since another table may get this number
    rounds_.erase(found);
}

// Adds one or more bets such as "5:10,7:2" (position:units) to those already there. It works on a
// copy of the stakes, so if any item is refused, none of them is placed and nothing is paid.
Refusal Roulette::add(Table& table, Person& person, int number, const std::string& text) {
    Seat& seat = at(table).seats[number];
    Stakes stakes = seat.stakes;
    for (const std::string& item : wire::split(text, ',')) {
        const auto pair = wire::split(item, ':');
        const auto position = layout().find(pair.size() == 2 ? static_cast<int>(wire::number(pair[0])) : 0);
        // An item that isn't a pair gets 0 units and is refused below. The units stay 64 bits wide
        // until they have been compared with the maximum, so a huge number can't wrap around in
        // the cast to int.
        const std::int64_t units = pair.size() == 2 ? wire::number(pair[1]) : 0;
        if (position == layout().end() || units < 1 || units > position->second.most) return notNow;
        int& staked = stakes[position->first];
        staked += static_cast<int>(units);
        const auto& [cells, least, most] = position->second;
        // An addition below the minimum is accepted only if it fills the position exactly. With
        // limits of 5 and 100 and 98 units staked, 2 more are allowed, 1 more is too little and 3
        // more are too many.
        if (staked > most || (units < least && staked < most)) return notNow;
    }
    const int cost = stakesSum(stakes) - stakesSum(seat.stakes);
    if (cost < 1) return notNow;
    // Widened before multiplying, since units times price may not fit an int.
    if (std::int64_t{cost} * table.price() > person.balance) return tooPoor;
    seat.owner = person.id;
    seat.stakes = std::move(stakes);
    pay(table, person.id, -cost);
    moved(table, number, [&](pugi::xml_node turn) { put(turn, "action", "add", "stakes", text); });
    return allowed;
}

// Takes back the bet on one position, or all bets if that is 0.
void Roulette::takeOff(Table& table, int number, const std::string& action, int position) {
    Seat& seat = at(table).seats[number];
    // Copied before erasing, because the amount and the message below still need these stakes.
    // at() throws if the position has no bet, so callers check that first.
    const Stakes off = position ? Stakes{{position, seat.stakes.at(position)}} : seat.stakes;
    for (const auto& [one, units] : off) seat.stakes.erase(one);
    if (seat.stakes.empty()) seat.spins = false;  // the next bets need a "spin" of their own
    pay(table, seat.owner, stakesSum(off));
    moved(table, number, [&](pugi::xml_node turn) {
        put(turn, "action", action);
        if (position) put(turn, "stakes", stakesText(off));
    });
}

// Bets can still be added and taken back during the last bets; after that every move is refused.
Refusal Roulette::move(Table& table, Person& person, pugi::xml_node turn) {
    Round& round = at(table);
    const int number = turn.attribute("place").as_int();
    const std::string action = turn.attribute("action").value();
    const std::string stakes = turn.attribute("stakes").value();
    Seat& seat = round.seats[number];
    if (!isOpen(round)) return notNow;
    if (action == "add") {
        if (const Refusal refusal = add(table, person, number, stakes)) return refusal;
    } else if (action == "del" && seat.stakes.count(static_cast<int>(wire::number(stakes)))) {
        takeOff(table, number, action, static_cast<int>(wire::number(stakes)));
    } else if (action == "del_all" && !seat.stakes.empty()) {
        takeOff(table, number, action);
    } else if (action == "spin" && !seat.stakes.empty() && !seat.spins) {
        seat.spins = true;
        moved(table, number, [](pugi::xml_node result) { put(result, "action", "spin"); });
        // Delayed rather than called directly, so that this move and its new offer are finished
        // before the table may change phase.
        later(table, 0, [this](Table& same) { spinWhenReady(same); });
    } else {
        return notNow;
    }
    // A repeated action is only reported; the move itself stands. fillTurn() empties the set when
    // it writes the player's own offer.
    if (!seat.used.insert(action).second)
        server.reportProtocolError(0, "two moves of one kind in one offer: " + action);
    offer(table, {person.id});
    return allowed;
}

// Begins the last bets early when nobody is left who may still want to bet.
void Roulette::spinWhenReady(Table& table) {
    // This may run from a delayed call, when the last bets have already begun.
    if (at(table).state != State::betStart) return;
    bool any = false;
    for (int number = 1; number <= static_cast<int>(table.places.size()); ++number) {
        const Seat& seat = at(table).seats[number];
        if (seat.thinks || (!seat.stakes.empty() && !seat.spins)) return;
        // An online player without bets is waited for; one who is offline is not. Bets without a
        // "spin" hold up the table either way, until the time runs out if there is a limit.
        if (seat.stakes.empty() && server.isOnline(table.owner(number))) return;
        any = any || !seat.stakes.empty();
    }
    // With no bets at all there is nothing to spin for early.
    if (!any) return;
    // Players who sit there have seen the last number, or they couldn't have bet. Watchers may still wait for it.
    const std::int64_t wait = at(table).shown - server.now();
    // The delayed call checks everything again, since players may have changed their bets
    // meanwhile.
    if (wait > 0 && std::ranges::any_of(table.watchers, [this](int user) { return server.isOnline(user); }))
        later(table, wait, [this](Table& same) { spinWhenReady(same); });
    else
        takeLastBets(table);
}

void Roulette::takeLastBets(Table& table) {
    Round& round = at(table);
    // Drops the bets' own timer and those of the bots, so this phase can't be started a second
    // time when it was begun early.
    nextPhase(table);
    round.state = State::spinStart;
    round.end = server.now() + lastBets;
    changed(table);
    later(table, lastBets, [this](Table& same) { spin(same); });
}

void Roulette::spin(Table& table) {
    Round& round = at(table);
    nextPhase(table);
    round.state = State::betStop;
    // The number is fixed here, before the ball runs, and finish() reads it back from the front of
    // the history. An ordered number replaces the draw for this one spin.
    round.history.insert(round.history.begin(), round.next < 0 ? draw() : round.next);
    round.history.resize(remembered);
    round.next = -1;
    // 14 s from now, while the next bets open after 10 s; startBets() and spinWhenReady() make up
    // for the difference.
    round.shown = server.now() + ballRuns + winsShow + longestShows;
    for (const auto& [number, seat] : round.seats)
        if (!seat.stakes.empty()) table.playing.insert(seat.owner);
    changed(table);
    later(table, ballRuns, [this](Table& same) { finish(same); });
}

void Roulette::finish(Table& table) {
    Round& round = at(table);
    nextPhase(table);
    round.state = State::spinStop;
    Outcomes outcomes;
    for (auto& [number, seat] : round.seats) {
        for (const auto& [position, units] : seat.stakes)
            seat.win += layout().at(position).backOf(units, round.history.front());
        // Pays the whole return, as the stakes were taken when the bets were placed. A bet of 10
        // units that brings back 20 is a gain of 10.
        pay(table, seat.owner, seat.win);
        // Summed by owner, since one player may hold several places.
        outcomes[seat.owner].bet += stakesSum(seat.stakes);
        outcomes[seat.owner].win += seat.win;
    }
    changed(table);
    played(table, outcomes);
    later(table, winsShow, [this](Table& same) { startBets(same); });
}

// Still true while the wins are shown, because the seats keep their stakes until startBets()
// clears them. atStake() leaves that phase out.
bool Roulette::hasStake(const Table& table, int user) {
    const auto round = rounds_.find(table.id);
    return round != rounds_.end() &&
           std::any_of(round->second.seats.begin(), round->second.seats.end(), [user](const auto& entry) {
               return entry.second.owner == user && !entry.second.stakes.empty();
           });
}

// Money, not units: what the user has paid for bets that are not settled yet, over all tables.
// Rounds in spinStop are skipped because their wins are already paid.
std::int64_t Roulette::atStake(int user) const {
    std::int64_t sum = 0;
    for (const auto& [id, round] : rounds_) {
        const Table* table = lobby_.table(id);
        if (!table || round.state == State::spinStop) continue;
        for (const auto& [number, seat] : round.seats)
            if (seat.owner == user) sum += std::int64_t{stakesSum(seat.stakes)} * table->price();
    }
    return sum;
}

// The place doesn't matter, as all players bet at the same time.
bool Roulette::awaits(const Table& table, int) {
    const auto round = rounds_.find(table.id);
    return round != rounds_.end() && isOpen(round->second);
}

void Roulette::fillTurn(pugi::xml_node turn, const Table& table, int number, bool own) {
    const Round& round = at(table);
    Seat& seat = at(table).seats[number];
    // A new offer lets each kind of action be taken once more without a report from move().
    if (own) seat.used.clear();
    std::string actions = seat.stakes.empty() ? "add" : "add,del,del_all";
    if (!seat.stakes.empty() && !seat.spins && round.state == State::betStart) actions += ",spin";
    if (own) put(turn, "actions", actions, "timerspin", secondsLeft(round));
}

void Roulette::fillGame(pugi::xml_node game, const Table& table) {
    const Round& round = at(table);
    static constexpr const char* states[] = {"bet_start", "spin_start", "bet_stop", "spin_stop"};
    std::vector<int> history = round.history;
    // Clients get zero as 37. Only this copy is changed, because finish() compares the stored
    // numbers with the cells of the positions.
    std::replace(history.begin(), history.end(), 0, 37);
    put(game.append_child("roulette"), "state", states[static_cast<int>(round.state)], "timerspin", secondsLeft(round),
        "history", fmt::format("{}", fmt::join(history, ",")));
}

void Roulette::fillPlace(pugi::xml_node place, const Table& table, int number) {
    const Seat& seat = at(table).seats[number];
    put(place.append_child("game"), "bet", stakesSum(seat.stakes), "win", seat.win, "stakes", stakesText(seat.stakes));
    put(place.append_child("timer"), "turntime", 0, "roundtime", 0);
}

}  // namespace

}  // namespace localserver
