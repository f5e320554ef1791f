/*
 * Runs the slot machines as table games and keeps one Play for each pair of machine and player. A
 * turn enters at move(), which leads to a spin, to the start of a won game or double-up, or to a
 * step in the open one; spin(), begin() and play() then change the Play and the balance and tell
 * the table. The fill methods describe that state to the client. A side game is recorded as a seed
 * and a list of moves, from which followCourse() can build it again after a load. Bets and wins
 * count chips, while balances count hundredths of a chip.
 */
#include <fmt/format.h>

#include <deque>

#include "localserver/SlotGames.h"
#include "localserver/Tables.h"

namespace localserver {

namespace {

// The handle also leads to the machine's description file and is half of the key under which a
// player's state is kept and saved, so a renamed machine loses touch with its saved plays.
struct {
    const char* handle;
    Hosted rooms;
} const houses[] = {
    {"slots_gusar", {"slots_gusar", {117, 1, {100}}}},
    {"slots_piracyattack", {"slots_piracyattack", {116, 1, {100}}}},
    {"slots_pirates", {"slots_pirates", {110, 1, {100}}}},
    {"slots_snowqueen", {"slots_snowqueen", {122, 1, {100}}}},
    {"slots_paradise", {"slots_paradise", {123, 1, {100}}}},
    {"slots_treasuryfind", {"slots_treasuryfind", {89, 1, {100}}}},
    {"slots_mystery", {"slots_mystery", {115, 1, {100}}}},
};

/// The slot machines. Each player has a machine of their own, and finds it as they left it.
class Slots final : public TableGame {
public:
    explicit Slots(Server& server);

    void open(Table& table) override { at(table); }
    void fillGame(pugi::xml_node game, const Table& table) override;
    void fillPlace(pugi::xml_node place, const Table& table, int seat) override;
    void fillTurn(pugi::xml_node turn, const Table& table, int seat, bool own) override;
    bool awaits(const Table& table, int) override { return machineOf(table) != nullptr; }
    Refusal move(Table& table, Person& person, pugi::xml_node turn) override;
    std::int64_t atStake(int user) const override;
    std::int64_t inPlay(int user) const override;
    void left(Table&, Person&) override { giveBack(); }  // at once, before the player can open the next game
    void save(pugi::xml_node state) const override;
    void load(pugi::xml_node state) override;

private:
    // What one player has at one machine. The functions given to an open game refer to this
    // object, so it must not move in memory while the game runs; as an element of a std::map it
    // doesn't.
    struct Play {
        slots::Stake stake;
        int bet = 0;
        // Chips won by the last spin or finished game. While a double-up is open, this stays the
        // amount that it began with.
        std::int64_t win = 0;
        // The last spin, as the player sees it.
        slots::Machine::Window window;
        std::vector<slots::Win> wins;
        // shownMult applied to the last spin, while mult may already be that of the rounds which
        // this spin won.
        int shownMult = 1, expandedWin = 0;
        // Free rounds: `rounds` of `all` are left. They have won `wonInRounds` so far.
        int rounds = 0, all = 0, mult = 1, expanding = 0;
        std::int64_t wonInRounds = 0;
        std::deque<int> due;  // games that were won and not begun
        int number = 0;       // number of the game that is on
        std::unique_ptr<slots::SideGame> game;
        // Separate from the server's generator, because draws made for anyone else would keep the
        // game from being repeated.
        std::mt19937 rng;           // the game's own generator
        pugi::xml_document course;  // the game's seed and moves: followCourse() makes it from them again
        std::int64_t atStake() const { return game ? game->atStake() * 100 : 0; }
        // Not saved, so after a load the last win can't be doubled any more.
        bool canDouble = false;
        // Ordered by a test:
        int ordered = 0, orders = 0;  // a combination for so many spins
        int second = 0;               // a second game for the next spin
        std::deque<int> cards;        // the next cards of a double-up
        std::deque<int> draws;        // outcomes of a bonus game
        std::string drawsText() const { return fmt::format("{}", fmt::join(draws, ",")); }
    };

    const slots::Machine* machineOf(const std::string& handle);
    const slots::Machine* machineOf(const Table& table) { return machineOf(table.room->handle); }
    Play& at(const Table& table);
    std::string actions(const Table& table, const Play& play);
    int doubleOf(const slots::Machine& machine, const Play& play) const;
    Refusal spin(Table& table, Person& person, const slots::Machine& machine, Play& play, bool free);
    Refusal begin(Table& table, Person& person, const slots::Machine& machine, Play& play, int number);
    static bool followCourse(const slots::Machine& machine, Play& play);
    Refusal play(Table& table, Person& person, Play& play, pugi::xml_node turn);
    void giveBack();
    static void fillSpin(pugi::xml_node node, const Play& play);
    Play* ordering(Session& session);

    std::map<std::string, slots::Machine> machines_;
    std::map<std::pair<std::string, int>, Play> plays_;  // by handle and player
};

const Offered<Slots> declaration;

Slots::Slots(Server& server) : TableGame(server) {
    for (const auto& house : houses) server.service<Tables>().host(house.handle, *this);
    server.onCommand("combination", "ID [TIMES]: the next spins at the player's machine win it, 0: nothing",
                     [this](Session& session, const Command& command) {
                         Play* play = ordering(session);
                         if (!play) return;
                         play->ordered = static_cast<int>(command.number(0));
                         play->orders = static_cast<int>(command.number(1, 1));
                     });
    server.onCommand(
        "bonus",
        "ID [ID]: the next spin at the player's machine wins this game, 0: free rounds; and a second game, "
        "which the reels don't show",
        [this](Session& session, const Command& command) {
            const Table* table = lobby_.table(tableOf(session));
            const slots::Machine* machine = table ? machineOf(*table) : nullptr;
            const int game = static_cast<int>(command.number(0));
            if (!machine) return;
            // A game or scatter that the machine lacks gives 0 here, and with() then looks for a
            // window without wins.
            at(*table).ordered = game ? machine->combinationOf(game) : machine->scatters();
            at(*table).orders = 1;
            at(*table).second = static_cast<int>(command.number(1));
        });
    server.onCommand("card", "ID [ID]: the next cards of the player's double-up (1 to 54)",
                     [this](Session& session, const Command& command) {
                         // Ordered cards replace earlier ones, while the draws below are added
                         // behind those still waiting.
                         if (Play* play = ordering(session))
                             play->cards = {static_cast<int>(command.number(0)), static_cast<int>(command.number(1))};
                     });
    server.onCommand("draws",
                     "N,N,…: what comes next in the player's bonus game: a die's points, a wheel's sector, the place "
                     "of a prize among those of the machine's description (from 0)",
                     [this](Session& session, const Command& command) {
                         Play* play = ordering(session);
                         if (!play) return;
                         for (const std::string& one : wire::split(command.word(0), ','))
                             play->draws.push_back(static_cast<int>(wire::number(one)));
                     });
    // left() covers the moment of leaving; the timer also catches players whose balance falls too
    // low later.
    server.every(1000, [this] { giveBack(); });
}

Slots::Play* Slots::ordering(Session& session) {
    const Table* table = lobby_.table(tableOf(session));
    return table && machineOf(*table) ? &at(*table) : nullptr;
}

// Reads the rules of a machine from the client's own file. Null if there is no such machine.
const slots::Machine* Slots::machineOf(const std::string& handle) {
    // The file is read once. If that fails, an entry without coins stays behind, so later calls
    // return null without reading or reporting again. Pointers to loaded machines stay valid, as a
    // std::map doesn't move its elements.
    const auto [found, isNew] = machines_.try_emplace(handle);
    if (isNew && !found->second.load(server.options().resources + "/xml/slots/" + handle + "_model.xml"))
        server.reportProtocolError(0, "no machine " + handle);
    return found->second.coins() ? &found->second : nullptr;
}

Slots::Play& Slots::at(const Table& table) {
    // The key uses the table's creator or, if there is none, its first owner. An unknown pair gets
    // a new play with default values.
    return plays_[{table.room->handle, table.creator ? table.creator : table.owner(1)}];
}

// Prefers game 1, then 2, then 20, and gives 0 if there is nothing to offer. Both actions() and
// move() ask here, so that what is offered and what is accepted agree.
int Slots::doubleOf(const slots::Machine& machine, const Play& play) const {
    for (const int game : {1, 2})
        if (machine.offersDouble(game)) return game;
    // Match-3 as a double-up: a point is worth at least a chip, so a smaller win would leave too few moves.
    return machine.offersDouble(20) && play.win >= 50 ? 20 : 0;
}

// The cases follow the same order as in move(), and the two must stay in step: won games, then
// free rounds, then a new bet. Due games 3 and 4 give "3,4"; a win that game 1 can double gives
// "bet,1".
std::string Slots::actions(const Table& table, const Play& play) {
    if (!play.due.empty()) return fmt::format("{}", fmt::join(play.due, ","));
    if (play.rounds) return "round";
    const int gamble = doubleOf(*machineOf(table), play);
    return play.canDouble && gamble ? fmt::format("bet,{}", gamble) : "bet";
}

void Slots::fillPlace(pugi::xml_node place, const Table& table, int) {
    const Play& play = at(table);
    pugi::xml_node game = place.append_child("game");
    put(game, "win", play.win, "bet", play.bet);
    // Remains true after the last round, so the totals stay visible until the next paid spin sets
    // all to 0.
    if (play.all)
        put(game, "freeround", play.rounds, "allround", play.all, "winround", play.wonInRounds, "mult", play.mult);
}

/// An open bonus game is offered in place of the turn.
void Slots::fillTurn(pugi::xml_node turn, const Table& table, int, bool) {
    const Play& play = at(table);
    if (!play.game) {
        put(turn, "actions", actions(table, play));
        return;
    }
    pugi::xml_node bonus = turn.parent().append_child("bonus");
    put(bonus, "id", play.number);
    play.game->offer(bonus.append_child("turn"));
}

// Serves both the message about a new spin and the later picture from fillGame(). Each win is
// listed without the multiplier, which is given with the window.
void Slots::fillSpin(pugi::xml_node node, const Play& play) {
    std::vector<std::string> cells;
    for (const auto& [cell, symbol] : play.window) cells.push_back(fmt::format("{}:{}", cell, symbol));
    pugi::xml_node window = node.append_child("window");
    put(window, "cells", fmt::format("{}", fmt::join(cells, ",")), "mult", play.shownMult);
    if (play.expanding) put(window, "symbol_expanding", play.expanding);
    if (!play.wins.empty()) {
        pugi::xml_node all = node.append_child("rounds").append_child("round").append_child("combinations");
        for (const slots::Win& win : play.wins) {
            pugi::xml_node one = all.append_child("combination");
            put(one, "id", win.combination, "position", win.position, "cells",
                fmt::format("{}", fmt::join(win.cells, ",")), "bet", play.bet, "win", win.chips, "freespin",
                win.rounds);
            if (win.game) put(one, "bonus", 1);
        }
    }
    if (play.expandedWin) put(node.append_child("expanding"), "win", play.expandedWin, "comb", 0);
}

void Slots::fillGame(pugi::xml_node game, const Table& table) {
    if (!machineOf(table)) return;
    const Play& play = at(table);
    pugi::xml_node slot = game.append_child("slot");
    put(slot, "action", play.game ? std::to_string(play.number) : play.rounds ? "round" : "bet");
    if (!play.window.empty()) fillSpin(slot, play);
    if (!play.game) return;
    pugi::xml_node bonus = slot.append_child("bonus");
    play.game->fillInfo(bonus);
    // A game that adds no child elements gets no bonus element at all.
    if (!bonus.first_child()) slot.remove_child(bonus);
}

Refusal Slots::move(Table& table, Person& person, pugi::xml_node turn) {
    const slots::Machine* machine = machineOf(table);
    if (!machine) return notNow;
    Play& play = at(table);
    const std::string action = turn.attribute("action").value();
    Refusal refusal = notNow;
    // The state decides before the action does. An open game receives the turn whatever it says,
    // and won games and free rounds have to be played before the next bet. What fits no case stays
    // refused as notNow.
    if (play.game) {
        refusal = this->play(table, person, play, turn);
    } else if (!play.due.empty()) {
        const int game = static_cast<int>(wire::number(action));
        if (std::count(play.due.begin(), play.due.end(), game)) refusal = begin(table, person, *machine, play, game);
    } else if (play.rounds) {
        if (action == "round") refusal = spin(table, person, *machine, play, true);
    } else if (action == "bet") {
        // "3,1:20": the third coin, 20 lines.
        const std::vector<std::string> coins = wire::split(turn.attribute("coins").value(), ',');
        const std::size_t colon = coins.size() > 1 ? coins[1].find(':') : std::string::npos;
        if (colon == std::string::npos) return notNow;
        const slots::Stake stake{static_cast<int>(wire::number(coins[0])),
                                 static_cast<int>(wire::number(std::string_view(coins[1]).substr(colon + 1)))};
        // Must come before cost(), which throws for a coin outside the list.
        if (!machine->has(stake)) return notNow;
        // The wider type matters: 30 million chips times 100 no longer fit into a signed 32-bit
        // number.
        if (person.balance < std::int64_t{machine->cost(stake)} * 100) return tooPoor;
        play.stake = stake;
        refusal = spin(table, person, *machine, play, false);
    } else if (play.canDouble && action == std::to_string(doubleOf(*machine, play))) {
        refusal = begin(table, person, *machine, play, doubleOf(*machine, play));
    }
    if (refusal == allowed) offer(table, {person.id});
    return refusal;
}

// One spin from window to payment. A free one uses the stake of the last paid spin, because move()
// sets play.stake only for a bet.
Refusal Slots::spin(Table& table, Person& person, const slots::Machine& machine, Play& play, bool free) {
    const int cost = machine.cost(play.stake);
    play.bet = cost;
    if (free) {
        --play.rounds;
    } else {
        // A paid spin closes the previous series. The next one must find all at 0, or it would
        // keep the old multiplier and sum.
        play.all = play.expanding = 0;
        play.mult = 1;
    }
    play.window = play.orders ? machine.with(play.ordered, server.rng()) : machine.spin(server.rng());
    play.wins = machine.wins(play.window, play.stake);
    play.orders = std::max(0, play.orders - 1);
    // Has to be taken before the loop, which may change mult for the rounds to come.
    play.shownMult = play.mult;
    play.expandedWin =
        free && play.expanding ? machine.expanded(play.window, play.stake, play.expanding) * play.mult : 0;
    play.win = play.expandedWin;
    for (const slots::Win& win : play.wins) {
        play.win += std::int64_t{win.chips} * play.mult;
        if (win.game) play.due.push_back(win.game);
        if (!win.rounds) continue;
        // The win that brings the rounds was still counted at the old multiplier. Within a series,
        // new rounds only add up: if the fourth of 10 rounds wins 5 more, 11 of 15 are left.
        if (!play.all) {
            play.mult = win.mult;
            play.wonInRounds = 0;
        }
        play.rounds += win.rounds;
        play.all += win.rounds;
    }
    if (free) play.wonInRounds += play.win;
    if (const int game = std::exchange(play.second, 0)) play.due.push_back(game);
    // Only a paid spin that leaves nothing else to play can be doubled.
    play.canDouble = !free && play.win > 0 && play.due.empty() && !play.rounds;
    const int paid = free ? 0 : cost;
    // Bet and win are settled in one payment: a cost of 100 and a win of 250 add 15000 to the
    // balance.
    people_.pay(person, (play.win - paid) * 100);
    played(table, {{person.id, {paid, play.win, free}}});
    moved(table, 1, [&](pugi::xml_node told) { fillSpin(told, play); });
    return allowed;
}

std::int64_t Slots::atStake(int user) const {
    std::int64_t sum = 0;
    for (const auto& [whose, play] : plays_)
        if (whose.second == user) sum += play.atStake();
    return sum;
}

std::int64_t Slots::inPlay(int user) const {
    const auto play = plays_.find({people_.find(user)->handle, user});
    return play == plays_.end() ? 0 : play->second.atStake();
}

// A player who is at no table, and has too little for any client to let them into a game, couldn't reach the chips in
// an open double-up. They get them back.
void Slots::giveBack() {
    for (auto& [whose, play] : plays_) {
        // Must be read before the game is dropped, as atStake() is 0 without one.
        const Outcome outcome{play.win * 100, play.atStake()};
        if (!outcome.win) continue;
        Person& person = *people_.find(whose.second);
        if (!person.table.empty() || person.balance >= People::leastToComeIn) continue;
        play.game = nullptr;
        play.win = outcome.win / 100;
        people_.pay(person, outcome.win);
        people_.played(whose.first, {{person.id, outcome}});
    }
}

// Saves free rounds and bonus games that were won and not played to their end. A double-up isn't saved: its chips go
// back to the balance.
void Slots::save(pugi::xml_node state) const {
    for (const auto& [whose, play] : plays_) {
        const bool begun = play.game && !play.atStake();
        // Guests' plays are left out, and so are those with nothing left to finish.
        if ((!begun && play.due.empty() && !play.rounds) || people_.isGuest(whose.second)) continue;
        pugi::xml_node node = state.append_child("machine");
        put(node, "handle", whose.first, "user", whose.second, "coin", play.stake.coin, "lines", play.stake.lines,
            "bet", play.bet, "win", play.win, "rounds", play.rounds, "all", play.all, "mult", play.mult, "expanding",
            play.expanding, "won", play.wonInRounds);
        for (const auto& [cell, symbol] : play.window) put(node.append_child("cell"), "id", cell, "symbol", symbol);
        if (begun) node.append_copy(play.course.first_child());
        for (const int game : play.due) put(node.append_child("game"), "id", game);
    }
}

void Slots::load(pugi::xml_node state) {
    for (const pugi::xml_node node : state.children("machine")) {
        const auto number = [&node](const char* name) { return node.attribute(name).as_int(); };
        Play& play = plays_[{node.attribute("handle").value(), number("user")}];
        play.stake = {number("coin"), number("lines")};
        play.bet = number("bet");
        play.win = node.attribute("win").as_llong();
        play.rounds = number("rounds");
        play.all = number("all");
        play.mult = number("mult");
        play.expanding = number("expanding");
        play.wonInRounds = node.attribute("won").as_llong();
        // Bet, win and window must be restored before the games below, because followCourse()
        // passes them on to a begun one.
        for (const pugi::xml_node cell : node.children("cell"))
            play.window[cell.attribute("id").as_int()] = cell.attribute("symbol").as_int();
        // If the description can't be read, this is null; the games then go unchecked and stay
        // due.
        const slots::Machine* machine = node.child("game") ? machineOf(node.attribute("handle").value()) : nullptr;
        for (const pugi::xml_node game : node.children("game")) {
            const int id = game.attribute("id").as_int();
            if (machine && !machine->combinationOf(id)) continue;  // it has no such game any more
            // A game that was not begun has no prizes in the file, nor has a begun one in older files.
            if (machine && game.attribute("info")) {
                play.course.append_copy(game);
                // A begun game that no longer fits isn't lost: it becomes due and can be started
                // afresh.
                if (followCourse(*machine, play)) continue;
            }
            play.due.push_back(id);
        }
    }
}

/// Makes the game that `play.course` describes, with the prizes that it began with, and repeats its moves. Returns
/// false if they don't fit the machine's rules any more.
bool Slots::followCourse(const slots::Machine& machine, Play& play) {
    const pugi::xml_node course = play.course.first_child();
    const auto next = [](std::deque<int>& ordered, int otherwise) {
        if (ordered.empty()) return otherwise;
        const int first = ordered.front();
        ordered.pop_front();
        return first;
    };
    const auto order = [&play](pugi::xml_node step) {
        const std::vector<int> draws = wire::numbers(step.attribute("draws").value());
        play.draws.assign(draws.begin(), draws.end());
    };
    play.number = course.attribute("id").as_int();
    // The seed and the first draws are set before the game is made, in case it draws at once. The
    // same seed and moves then lead to the same state.
    play.rng.seed(course.attribute("seed").as_uint());
    order(course);
    try {
        // The functions may be called long after this method has returned. They therefore hold
        // their own copy of next, and refer to play, which owns the game.
        play.game = slots::SideGame::make(
            play.number, {machine, play.rng, play.bet, play.win, play.window, course.attribute("info").value(),
                          [&play, next] { return next(play.cards, 0); }, [&play, next] { return next(play.draws, -1); },
                          course.attribute("coin").as_int()});
        const auto steps = course.children("step");
        // Each step gets its recorded draws before its move. A step that ends the game counts as a
        // misfit, because play() closes finished games and they aren't saved as begun. A course
        // fresh from begin() has no steps, so only the making of the game can fail.
        const bool fits = play.game && std::all_of(steps.begin(), steps.end(), [&](pugi::xml_node step) {
                              order(step);
                              pugi::xml_document told;
                              return play.game->move(step.child("turn"), told.append_child("turn")) && !play.game->over;
                          });
        if (!fits) play.game = nullptr;
    } catch (const std::exception&) {  // the machine's description lacks something that the game needs
        play.game = nullptr;
    }
    return play.game != nullptr;
}

/// A double-up is played for the last win, which leaves the balance until the game is over.
Refusal Slots::begin(Table& table, Person& person, const slots::Machine& machine, Play& play, int number) {
    // No due game means a double-up. The balance is compared again because the win may have been
    // spent since.
    const bool gamble = play.due.empty();
    if (gamble && person.balance < play.win * 100) return tooPoor;
    play.course.reset();
    // Fixes what chance or a changed description could alter: seed, prizes and ordered draws. The
    // coin value is the cost of a spin with one line.
    put(play.course.append_child("game"), "id", number, "seed", server.rng()(), "info", machine.info(number), "coin",
        machine.cost({play.stake.coin, 1}), "draws", play.drawsText());
    // Nothing has been paid or taken off the list yet, so a refusal here costs the player neither
    // chips nor the game.
    if (!followCourse(machine, play)) return notNow;
    play.canDouble = false;
    if (gamble)
        people_.pay(person, -play.win * 100);
    else
        play.due.erase(std::find(play.due.begin(), play.due.end(), number));
    moved(table, 1, [](pugi::xml_node) {});
    return allowed;
}

Refusal Slots::play(Table& table, Person& person, Play& play, pugi::xml_node turn) {
    pugi::xml_document document;
    pugi::xml_node bonus = document.append_child("bonus");
    put(bonus, "id", play.number);
    // The chips that the double-up began with, however often they were doubled since.
    const std::int64_t staked = play.game->atStake() ? play.win : 0;
    pugi::xml_node step = play.course.first_child().append_child("step");
    // The draws are written down before the move can use them up. A refused move takes its step
    // out again, or a later replay would stop at it.
    put(step, "draws", play.drawsText());
    step.append_copy(turn);
    if (!play.game->move(turn, bonus.append_child("turn"))) {
        play.course.first_child().remove_child(step);
        return notNow;
    }
    if (play.game->over) {
        // From here on the play has no open game, so atStake() is 0 and the next turn goes to the
        // other cases of move().
        const auto finished = std::exchange(play.game, nullptr);
        play.win = finished->win;
        // With 10 of 10 rounds left, the game came from the spin that started the series and isn't
        // added; with 9 of 10 it is.
        if (play.rounds < play.all) play.wonInRounds += play.win;  // a free round has won this game
        if (finished->rounds) {
            // Rounds won within a series go on top of it.
            if (!play.all) play.wonInRounds = 0;
            play.rounds += finished->rounds;
            play.all += finished->rounds;
            // The new rounds are already included, so a larger number means that old ones are
            // left, and the higher multiplier then holds for all. 4 rounds at 2 and 10 at 3 become
            // 14 at 3; with none left, an old 2 gives way to a new 1.
            play.mult = std::max(finished->mult, play.rounds > finished->rounds ? play.mult : 1);
            if (finished->expanding) play.expanding = finished->expanding;
        }
        if (play.win) people_.pay(person, play.win * 100);
        // Leaving a double-up before the first guess doesn't count as a round.
        const bool untouched = staked && play.win == staked && !step.previous_sibling("step");
        if (!untouched) played(table, {{person.id, {staked, play.win}}});
    }
    moved(table, 1, [&](pugi::xml_node told) { told.append_copy(bonus); });
    return allowed;
}

}  // namespace

}  // namespace localserver
