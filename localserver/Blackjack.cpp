/*
 * Runs blackjack rounds for many tables at once, keeping one Round per table id in rounds_. A
 * round goes from bets to game to finish and back to bets, and timers set with later() push it on
 * when players don't. startBets opens the betting, stopBets deals, nextTurn and act alternate
 * until each box with a bet is over, and finish pays out and schedules the next startBets. Moves
 * from players come in through move, while the fill methods turn the same Round into XML for
 * clients. Chips leave a balance when they are bet and return through pay.
 */
#include <fmt/format.h>
#include <algorithm>

#include "localserver/BlackjackRules.h"
#include "localserver/Tables.h"

namespace localserver {

using namespace blackjack;

namespace {

// The name is the same one the constructor passes to host(). Of the options, startBets reads
// timebet, and nextTurn and fillPlace read roundtime, both in seconds.
const Hosted blackjackRooms(
    "blackjack_sixdeck",
    {54, 3, {2000, 2000, 10000, 10000, 50000, 200000, 1000000}, "hidebet=0:timebet=30:roundtime=30", 2, 0});

// Limits for one box, counted in chips. A chip costs table.price(), so 100 chips at a price of
// 2000 take 200000 from a balance.
constexpr int leastBet = 2;
// Also passed to takeOff to mean the whole bet, which works because bet() lets no box hold more.
constexpr int mostBet = 100;
constexpr int idleRounds = 3;  // after so many without a bet a seat is taken back

// How long clients show things, in milliseconds.
constexpr int shuffling = 6000;
// From the deal to the first turn, or to the finish if the dealer's hand ends the round at once.
constexpr int dealing = 2000;
// The pause between the last move of a round and the finish: the first if that move drew a card,
// the second if not.
constexpr int drawnCard = 800, lastStand = 300;
constexpr int dealersHand = 2400, dealersCard = 300;  // two cards of the dealer; with more, each but the first
constexpr int payment = 1500, nextPayment = 300;      // the result of one hand, and from one box to the next
constexpr int beforeBets = 300;                       // after the last result

constexpr int sittingDown = 10000;  // how long somebody who only watches has between two rounds to sit down

std::string join(const std::vector<int>& numbers) {
    return fmt::format("{}", fmt::join(numbers, ","));
}

// The total that counts comes first. A soft hand that may go on has the lower total, too.
std::string weightsOf(const Hand& hand, bool over) {
    const int total = hand.total();
    // A soft 17 gives "17,7" while the hand can go on and "17" once it is over.
    return hand.soft() && !over ? fmt::format("{},{}", total, total - 10) : std::to_string(total);
}

class Blackjack final : public TableGame {
public:
    explicit Blackjack(Server& server) : TableGame(server), tables_(server.service<Tables>()) {
        tables_.host("blackjack_sixdeck", *this);
        server.onCommand("cards",
                         "N,N,…: the next cards at the player's table (1 to 52): two for each bet, two of the dealer",
                         [this](Session& session, const Command& command) {
                             // Without a round at the player's table the command does nothing.
                             const auto round = rounds_.find(tableOf(session));
                             if (round == rounds_.end()) return;
                             std::vector<int> cards;
                             for (const std::string& card : wire::split(command.word(0), ','))
                                 cards.push_back(static_cast<int>(wire::number(card)));
                             round->second.shoe.stack(cards);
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
    // Once the cards are dealt, a seat is bound to its box until the next bets.
    bool lendsSeats(const Table& table) override { return at(table).state == State::bet; }
    void cleared(Table& table, int seat) override { takeOff(table, at(table).seats[seat], mostBet); }

private:
    // fillGame uses these values as indexes into its own list of names, so both must keep the same
    // order.
    enum class State { bet, game, finish };

    // What lies at one place of the table. startBets resets it for each round and carries over
    // only `sitter` and `idle`.
    struct Seat {
        // Set by bet() and kept when the player goes away during the game, so that finish still
        // pays the right person. It can therefore differ from whoever sits there now.
        int owner = 0;  // the player whose chips lie there
        // Stays as it was confirmed until the next startBets, which tells from it whether the seat
        // took part. Doubles, splits and insurance are booked in `box` only.
        int bet = 0;
        bool dealt = false;   // the owner has confirmed the bet
        // Holds back dealWhenReady until betLikeAPerson has run for this seat.
        bool thinks = false;  // one of the made-up people will bet there
        int sitter = 0;
        int idle = 0;  // rounds in a row in which `sitter` hasn't bet
        Box box;
        // The box gets its stake only in stopBets, so during the bets `bet` is the larger one.
        // Later the box may hold more.
        int stake() const { return std::max(bet, box.stake()); }
    };
    struct Round {
        explicit Round(std::mt19937& rng) : shoe(rng) {}
        State state = State::bet;
        Shoe shoe;
        // True only while startBets sends the new state, so that fillGame announces the shuffle a
        // single time.
        bool shuffled = false;
        Hand dealer;
        // By place number, which starts at 1, while table.places starts at 0. The order of the map
        // is also the order of dealing and of turns. Looking up a number with [] creates an empty
        // seat, which does no harm to loops that skip seats without a bet.
        std::map<int, Seat> seats;
        int turn = 0;               // the seat that plays, 0 for none
        // This and the next two are points in time on the clock of server.now(), in milliseconds.
        std::int64_t end = 0;       // when the bets or the turn end
        std::int64_t since = 0;     // when the bets began
        std::int64_t earliest = 0;  // the cards come no sooner than this
    };

    // Throws std::out_of_range if the table has no round. Methods that may be called without one
    // use rounds_.find instead.
    Round& at(const Table& table) { return rounds_.at(table.id); }
    // Whole seconds that are left. Rounded up, they would make players bet too late.
    int secondsTo(std::int64_t end) const {
        // 29999 ms give 29, and a time that has passed gives 0.
        return static_cast<int>(std::max<std::int64_t>(0, end - server.now()) / 1000);
    }

    void startBets(Table& table);
    void stopBets(Table& table);
    void dealWhenReady(Table& table);
    /// Whether real players only watch. Then they get time to sit down.
    bool isWatched(const Table& table) const;
    /// Begins the next turn at once. If there is none, ends the round after `pause` milliseconds, in which clients show
    /// the last move.
    void nextTurn(Table& table, std::int64_t pause = 0);
    void act(Table& table, int seat, const std::string& action);
    void finish(Table& table);
    /// How long clients show the end of a round, in milliseconds.
    static std::int64_t lengthOfFinish(const Round& round);
    void takeBackSeats(Table& table);
    Refusal bet(Table& table, Person& person, int seat, int coins);
    void takeOff(const Table& table, Seat& seat, int coins);
    void betLikeAPerson(Table& table, int seat);

    Tables& tables_;
    std::map<int, Round> rounds_;  // by table
};

const Offered<Blackjack> declaration;

// A table without real players has no game: one begins when a player comes in.
void Blackjack::open(Table& table) {
    // try_emplace leaves an existing round alone, so opening a table twice doesn't disturb a game
    // that is running.
    if (!rounds_.try_emplace(table.id, server.rng()).second) return;
    startBets(table);
}

// A player who leaves during the bets gets them back, and the others see them go.
void Blackjack::leaving(Table& table, Person& person) {
    const auto found = rounds_.find(table.id);
    if (found == rounds_.end() || found->second.state != State::bet) return;
    for (auto& [number, seat] : found->second.seats) {
        if (seat.owner != person.id || !seat.bet) continue;
        // Must come before the seat is reset, because it needs the owner and the bet to pay back.
        takeOff(table, seat, mostBet);
        moved(table, number, [](pugi::xml_node turn) { put(turn, "action", "clear_bet"); });
        // Also clears `dealt`. Otherwise the next person at this seat would have every bet
        // refused.
        seat = {};
    }
}

// Goes on with the round if it was waiting for this person. During the bets they may have been the
// last one undecided. During their own turn nextTurn picks the same box again, and if they are in
// table.gone, it stands after half a second instead of using up the full time.
void Blackjack::left(Table& table, Person& person) {
    const auto found = rounds_.find(table.id);
    if (found == rounds_.end()) return;
    Round& round = found->second;
    if (!lobby_.table(table.id)) {  // the table was closed: everybody gets their chips back
        // In State::finish the results have been paid already, so a refund would pay twice. Before
        // that, stake() also covers what was added by doubling, splitting or insurance.
        for (auto& [number, seat] : round.seats)
            if (seat.bet && round.state != State::finish) pay(table, seat.owner, seat.stake());
        nextPhase(table);  // stops the timers, since another table may get this number
        rounds_.erase(found);
        return;
    }
    if (round.state == State::bet) {
        later(table, 0, [this](Table& same) { dealWhenReady(same); });
    } else if (round.turn && round.seats[round.turn].owner == person.id) {
        later(table, 0, [this](Table& same) { nextTurn(same); });
    }
}

// Begins a round, both for a new table and after a finish or a betting time in which nobody bet.
// The seats still hold the last round here, and the idle counts are derived from it before it is
// wiped.
void Blackjack::startBets(Table& table) {
    Round& round = at(table);
    nextPhase(table);
    if (!rest(table)) {
        // `round` refers to the erased entry from here on and must not be used. With the entry
        // gone, open() can start afresh for this table.
        rounds_.erase(table.id);
        return;
    }
    round.state = State::bet;
    round.turn = 0;
    round.dealer = {};
    for (auto& [number, seat] : round.seats) {
        const int sitter = table.owner(number);
        // An empty seat or one that had a bet counts 0. The same sitter without a bet counts one
        // more than before, and a new sitter starts at 1. Somebody who never bets thus gets 1, 2
        // and 3, and at 3 takeBackSeats acts.
        const int idle = !sitter || seat.bet ? 0 : seat.sitter == sitter ? seat.idle + 1 : 1;
        seat = {};
        seat.sitter = sitter;
        seat.idle = idle;
    }
    takeBackSeats(table);

    // Shuffling happens only here, between rounds, so a shoe that runs low during a round is still
    // played on.
    round.shuffled = round.shoe.isLow();
    if (round.shuffled) round.shoe.shuffle();
    round.since = server.now();
    round.earliest = round.since + (round.shuffled ? shuffling : 0);
    const int time = std::max(1, table.option("timebet", 30)) * 1000;
    // The bets last at least as long as the shuffle is shown. With a timebet of 3 and a shuffle
    // they end after 6000 ms, not 3000.
    round.end = std::max(server.now() + time, round.earliest);
    changed(table);
    round.shuffled = false;  // is sent once
    later(table, round.end - server.now(), [this](Table& same) { stopBets(same); });
    for (std::size_t i = 0; i < table.places.size(); ++i) {
        const Person* person = people_.find(table.places[i]);
        if (!person || !person->isBot) continue;
        const int seat = static_cast<int>(i) + 1;
        // Set for each of them before any of the timers below can run, so that the first to bet
        // doesn't trigger the deal before the others have chosen.
        round.seats[seat].thinks = true;
        later(table, server.draw(1000, 3000), [this, seat](Table& same) { betLikeAPerson(same, seat); });
    }
}

// Takes back seats that had no bet for `idleRounds` rounds, to make room for others. A player's only seat is taken back
// only if they may stay as a watcher. A player whose client is still loading the table could miss the message, so they
// get one more round.
void Blackjack::takeBackSeats(Table& table) {
    for (int number = 1; number <= static_cast<int>(table.places.size()); ++number) {
        Seat& seat = at(table).seats[number];
        Person* person = people_.find(table.owner(number));
        // The bool from isLoading counts as 0 or 1, so the limit is 3 rounds, or 4 while the
        // client is loading.
        if (!person || seat.idle < idleRounds + tables_.isLoading(person->id)) continue;
        // Starts the count again even if the player keeps the seat because the table allows no
        // watchers.
        seat.idle = 0;
        if (std::count(table.places.begin(), table.places.end(), person->id) > 1)
            tables_.giveBack(table, *person, number);
        else if (table.observe)
            tables_.unseat(table, *person);
    }
}

// Runs from the timer that startBets set, one to three seconds into the bets. It bets and confirms
// in one go, or makes the person leave if they can't afford the least bet.
void Blackjack::betLikeAPerson(Table& table, int seat) {
    Person* person = people_.find(table.owner(seat));
    // Has to be cleared before any return. Otherwise dealWhenReady would go on waiting for a
    // person who has left, until the betting time is over.
    at(table).seats[seat].thinks = false;
    if (!person || !person->isBot) return dealWhenReady(table);
    static constexpr int stakes[] = {2, 2, 4, 10, 10, 20, 20, 30, 50};
    // Made-up people keep enough for a double.
    const auto most = person->balance / table.price() / 2;
    // Rounds down to an even number. With a balance of 150000 and a price of 2000 there are 75
    // chips, half of them is 37, and at most 36 are bet. Below 4 chips this gives 0, and the
    // person leaves.
    const int coins = static_cast<int>(std::min<std::int64_t>(server.drawOf(stakes), most / 2 * 2));
    if (coins < leastBet || bet(table, *person, seat, coins)) return lobby_.leave(table, *person);
    at(table).seats[seat].dealt = true;
    moved(table, seat, [](pugi::xml_node turn) { put(turn, "action", "deal"); });
    dealWhenReady(table);
}

// Adds chips to a box and takes them from the balance. It changes nothing if it refuses. It
// doesn't look at the state of the round, so callers must make sure that bets are open.
Refusal Blackjack::bet(Table& table, Person& person, int number, int coins) {
    Seat& seat = at(table).seats[number];
    // With 98 chips in the box, 10 more become 2. A negative number becomes 0.
    coins = std::clamp(coins, 0, mostBet - seat.bet);  // what is more than the box takes is left out
    // A single chip is refused in an empty box but accepted on top of 2.
    if (coins && seat.bet + coins < leastBet) return notNow;
    if (std::int64_t{coins} * table.price() > person.balance) return tooPoor;
    seat.owner = person.id;
    seat.bet += coins;
    pay(table, person.id, -coins);
    moved(table, number, [&](pugi::xml_node turn) { put(turn, "action", "bet_add"); });
    return allowed;
}

// Returns chips to the owner of the seat. It neither tells clients nor resets `dealt`, which is
// left to the callers.
void Blackjack::takeOff(const Table& table, Seat& seat, int coins) {
    coins = std::clamp(coins, 0, seat.bet);
    // A rest below the least bet can't stay. Taking 2 from a bet of 3 would leave 1, so all 3 go
    // back.
    if (seat.bet - coins < leastBet) coins = seat.bet;
    seat.bet -= coins;
    pay(table, seat.owner, coins);
}

// Handles what a player sends. During the game only the seat whose turn it is may act, and only as
// its box allows. During the bets a seat can change its bet until it confirms with "deal", after
// which nothing more is accepted from it.
Refusal Blackjack::move(Table& table, Person& person, pugi::xml_node turn) {
    Round& round = at(table);
    const std::string action = turn.attribute("action").value();
    const int number = turn.attribute("place").as_int();
    Seat& seat = round.seats[number];
    if (round.state == State::game) {
        if (round.turn != number || !seat.box.allows(action, round.dealer)) return notNow;
        // act() takes the chips without asking, so the balance must be checked before it.
        if (std::int64_t{seat.box.costOf(action)} * table.price() > person.balance) return tooPoor;
        act(table, number, action);
        return allowed;
    }
    if (round.state != State::bet || seat.dealt) return notNow;
    if (action == "bet_add") {
        if (const Refusal refusal = bet(table, person, number, turn.attribute("coins").as_int())) return refusal;
    } else if (action == "bet_del" || action == "clear_bet") {
        takeOff(table, seat, action == "bet_del" ? turn.attribute("coins").as_int() : mostBet);
        moved(table, number, [&](pugi::xml_node result) { put(result, "action", action); });
    } else if (action == "deal" && seat.bet) {
        seat.dealt = true;
        moved(table, number, [&](pugi::xml_node result) { put(result, "action", action); });
        // First handles what else arrived with this move.
        later(table, 0, [this](Table& same) { dealWhenReady(same); });
    } else {
        return notNow;
    }
    // The bet has changed which actions are possible (see fillTurn), so the player gets a new
    // offer.
    offer(table, {person.id});
    return allowed;
}

bool Blackjack::isWatched(const Table& table) const {
    const auto any = [this](const std::vector<int>& users) {
        return std::any_of(users.begin(), users.end(), [this](int user) { return server.isOnline(user); });
    };
    return any(table.watchers) && !any(table.places);
}

// Deals early when nobody is left who may still want to bet.
void Blackjack::dealWhenReady(Table& table) {
    Round& round = at(table);
    bool any = false;
    for (std::size_t i = 0; i < table.places.size(); ++i) {
        const int owner = table.places[i];
        const Seat& seat = round.seats[static_cast<int>(i) + 1];
        // Waits for made-up people who still choose and for bets that aren't confirmed.
        if (seat.thinks || (seat.bet && !seat.dealt)) return;
        any = any || seat.bet;
        // Somebody with a bet on one of their seats doesn't hold up the deal because of their
        // other, empty ones. Players who are offline aren't waited for.
        if (owner && !seat.bet && server.isOnline(owner) && !hasStake(table, owner)) return;
    }
    // Without any bet there is nothing to deal, and the timer of startBets decides.
    if (!any) return;
    // After a shuffle that is 6 seconds from the start of the bets, and 10 if real players only
    // watch. If all are ready after 4 seconds of a shuffle, this runs again 2 seconds later and
    // checks everything anew, since seats may have changed by then.
    const std::int64_t earliest = std::max(round.earliest, isWatched(table) ? round.since + sittingDown : 0);
    if (server.now() < earliest)
        later(table, earliest - server.now(), [this](Table& same) { dealWhenReady(same); });
    else
        stopBets(table);
}

// Ends the bets, either because time is up or because dealWhenReady found everybody ready. Bets
// that were placed but not confirmed are played, too.
void Blackjack::stopBets(Table& table) {
    Round& round = at(table);
    // Nobody bet: the betting time starts over, which also raises the idle counts.
    if (std::none_of(round.seats.begin(), round.seats.end(), [](const auto& entry) { return entry.second.bet; }))
        return startBets(table);
    // Drops the bet timer and any dealWhenReady that is still pending. One that ran during the
    // game would find all bets confirmed and deal a second time.
    nextPhase(table);
    round.state = State::game;
    for (auto& [number, seat] : round.seats) {
        if (!seat.bet) continue;
        table.playing.insert(seat.owner);
        seat.box.hand().bet = seat.bet;
        // Boxes get their cards in order of place number and the dealer comes last, which is the
        // order the "cards" command describes.
        seat.box.deal(round.shoe);
    }
    round.dealer = dealTo(round.shoe);
    changed(table);
    later(table, dealing, [this](Table& same) { endsAtOnce(at(same).dealer) ? finish(same) : nextTurn(same); });
}

void Blackjack::nextTurn(Table& table, std::int64_t pause) {
    Round& round = at(table);
    nextPhase(table);
    // Finds the lowest place whose box isn't over. After a hit that is usually the same box again,
    // which then gets a fresh clock.
    const auto next = std::find_if(round.seats.begin(), round.seats.end(),
                                   [](const auto& entry) { return entry.second.bet && !entry.second.box.isOver(); });
    if (next == round.seats.end()) {
        if (pause) return later(table, pause, [this](Table& same) { finish(same); });
        return finish(table);
    }
    const auto& [number, seat] = *next;
    round.turn = number;
    const int time = std::max(1, table.option("roundtime", 30)) * 1000;
    round.end = server.now() + time;
    offer(table, {seat.owner});
    // Plans the move that is made if the player doesn't make one. A move that comes in earlier
    // leads to nextTurn, whose nextPhase cancels it.
    const auto then = [&](std::int64_t milliseconds, bool thinks) {
        // The inner lambda runs after this method has returned, so it copies the number and looks
        // up the round and the seat again.
        later(table, milliseconds, [this, number = number, thinks](Table& same) {
            Round& now = at(same);
            const Box& box = now.seats[number].box;
            std::string action = thinks ? box.advice(now.dealer) : "stand";
            const Person& person = *people_.find(now.seats[number].owner);
            // Advice may cost more than the person has, for example a double. Standing costs
            // nothing and always ends up possible.
            if (std::int64_t{box.costOf(action)} * same.price() > person.balance) action = "stand";
            act(same, number, action);
        });
    };
    // Somebody who is gone stands after a short moment, a made-up person follows the box's advice
    // after about a second, and a real player stands when the time is up.
    if (table.gone.count(seat.owner))
        then(500, false);
    else if (people_.find(seat.owner)->isBot)
        then(server.draw(800, 1200), true);
    else
        then(time, false);
}

// Carries out an action that has been checked by move() or by the timer in nextTurn, tells clients
// and passes on the turn.
void Blackjack::act(Table& table, int number, const std::string& action) {
    Round& round = at(table);
    Seat& seat = round.seats[number];
    // Must be asked and paid before the box acts, because the action changes the box from which
    // the cost is derived.
    pay(table, seat.owner, -seat.box.costOf(action));
    // The action may move the box on to its other hand, but clients need to know which hand this
    // card belongs to.
    const int hand = seat.box.now;
    const int card = seat.box.act(action, round.shoe);
    moved(table, number, [&](pugi::xml_node turn) {
        put(turn, "action", action);
        if (card) put(turn, "card", card);
        if (seat.box.hand().split) put(turn, "split_hit", hand);
    });
    nextTurn(table, card ? drawnCard : lastStand);
}

// Settles the round: the dealer plays if needed, each owner is paid, and clients see the result
// before the next bets begin.
void Blackjack::finish(Table& table) {
    Round& round = at(table);
    nextPhase(table);
    round.state = State::finish;
    round.turn = 0;
    const auto eachHand = [&round](auto act) {
        // Visits only hands with a bet, which leaves out empty seats and the second hand of a box
        // that wasn't split.
        for (auto& [number, seat] : round.seats)
            for (const Hand& hand : seat.box.hands)
                if (hand.bet) act(seat.owner, hand);
    };
    // The dealer draws only if some hand has neither gone over 21 nor is a blackjack. With one
    // hand at 24 and one blackjack, the dealer keeps two cards.
    bool contested = false;
    eachHand([&](int, const Hand& hand) { contested = contested || (hand.total() <= 21 && !hand.isBlackjack()); });
    if (contested) playDealer(round.dealer, round.shoe);

    Outcomes outcomes;
    // Adds up by owner, so somebody with several boxes or a split gets one payment and one result.
    eachHand([&](int owner, const Hand& hand) {
        outcomes[owner].bet += hand.bet + hand.insurance;
        outcomes[owner].win += hand.backOf(round.dealer) + hand.insuranceBack(round.dealer);
    });
    for (const auto& [owner, outcome] : outcomes) pay(table, owner, static_cast<int>(outcome.win));
    changed(table);
    played(table, outcomes);
    later(table, lengthOfFinish(round), [this](Table& same) { startBets(same); });
}

// Clients show the results of a split one after the other, but those of different boxes side by side.
std::int64_t Blackjack::lengthOfFinish(const Round& round) {
    const int dealt = static_cast<int>(round.dealer.cards.size());
    // With two cards 2400 ms, with four 2400 + 3 * 300 = 3300.
    std::int64_t length = dealersHand + (dealt > 2 ? dealersCard * (dealt - 1) : 0);
    bool any = false;
    for (const auto& [number, seat] : round.seats) {
        // Counts the hands of this box with a result to show. One that went over 21 has none
        // unless it was insured.
        const auto paid = std::ranges::count_if(
            seat.box.hands, [](const Hand& hand) { return hand.bet && (hand.total() <= 21 || hand.insurance); });
        // Each box after the first starts 300 ms later, and each further hand in a box takes 1500.
        // For a dealer with four cards, one plain box and then a split with two results, that is
        // 3300 + 300 + 1500, then 1500 for the first result and 300 before the bets: 6900.
        if (paid) length += (any ? nextPayment : 0) + payment * (paid - 1);
        any = any || paid;
    }
    return length + (any ? payment : 0) + beforeBets;
}

// Goes by the owner of the chips, not by who sits there. Bets count until the next startBets, so
// also during the finish.
bool Blackjack::hasStake(const Table& table, int user) {
    const auto round = rounds_.find(table.id);
    return round != rounds_.end() &&
           std::any_of(round->second.seats.begin(), round->second.seats.end(),
                       [user](const auto& entry) { return entry.second.owner == user && entry.second.bet; });
}

// Sums over all tables in money, not chips: 20 chips at a price of 2000 are 40000.
std::int64_t Blackjack::atStake(int user) const {
    std::int64_t sum = 0;
    for (const auto& [id, round] : rounds_) {
        const Table* table = lobby_.table(id);
        // During the finish the results are already in the balance and would be counted twice.
        if (!table || round.state == State::finish) continue;
        for (const auto& [number, seat] : round.seats)
            if (seat.owner == user) sum += std::int64_t{seat.stake()} * table->price();
    }
    return sum;
}

// During the bets every seat may act, during the game only the one whose turn it is, and during
// the finish none.
bool Blackjack::awaits(const Table& table, int seat) {
    const auto round = rounds_.find(table.id);
    if (round == rounds_.end()) return false;
    return round->second.state == State::bet || (round->second.state == State::game && round->second.turn == seat);
}

void Blackjack::fillTurn(pugi::xml_node turn, const Table& table, int number, bool own) {
    Round& round = at(table);
    const Seat& seat = round.seats[number];
    std::vector<std::string> actions;
    if (round.state == State::game) {
        for (const char* action : {"hit", "stand", "double_down", "split", "insurance"})
            if (seat.box.allows(action, round.dealer)) actions.push_back(action);
    } else if (!seat.dealt) {
        actions = seat.bet ? std::vector<std::string>{"bet_add", "bet_del", "clear_bet", "deal"}
                           : std::vector<std::string>{"bet_add"};
    }
    // Others see that it is this seat's turn, but not what the player can choose from.
    if (own) put(turn, "actions", fmt::format("{}", fmt::join(actions, ",")));
    if (seat.box.hand().split) put(turn, "split_hit", seat.box.now);
}

void Blackjack::fillGame(pugi::xml_node game, const Table& table) {
    const Round& round = at(table);
    pugi::xml_node node = game.append_child("blackjack");
    static constexpr const char* states[] = {"bet", "game", "finish"};
    put(node, "state", states[static_cast<int>(round.state)], "timerspin",
        round.state == State::bet ? secondsTo(round.end) : 0, "deck", round.shoe.left());
    if (round.shuffled) put(node, "redeal", 1);
    if (round.state == State::bet) return;
    // A copy, because the hidden card is removed from it while the real hand must stay complete
    // for finish().
    Hand shown = round.dealer;
    // The first card stays face down during the game. It is left out before the weights are worked
    // out, or they would give it away, and then a 0 takes its place: cards 12 and 25 are sent as
    // "0,25".
    if (round.state == State::game) shown.cards.erase(shown.cards.begin());
    put(node, "dealer_weights", weightsOf(shown, round.state == State::finish));
    if (round.state == State::game) shown.cards.insert(shown.cards.begin(), 0);
    put(node, "dealer_cards", join(shown.cards));
    if (round.state != State::finish) return;
    put(node, "payment", nextPayment);
    if (round.dealer.isBlackjack()) put(node, "blackjack", 1);
}

// Describes one place: stakes, cards, results and clock. Winnings stay 0 until the finish, when
// the dealer's hand is final.
void Blackjack::fillPlace(pugi::xml_node place, const Table& table, int number) {
    Round& round = at(table);
    const Seat& seat = round.seats[number];
    const auto& [first, second] = seat.box.hands;
    const bool finished = round.state == State::finish;
    int back = 0;
    for (const Hand& hand : seat.box.hands)
        if (finished && hand.bet) back += hand.backOf(round.dealer) + hand.insuranceBack(round.dealer);
    // Before the deal the box is empty and the bet is only in the seat. Afterwards the box has the
    // current stakes, including doubles.
    const bool played = !first.cards.empty();
    put(place.append_child("game"), "all_bet", played ? seat.box.stake() : seat.bet, "bet",
        played ? first.bet : seat.bet, "bet_split", second.bet, "insurance", first.insurance, "insurance_split",
        second.insurance, "win", back);
    if (played) {
        pugi::xml_node cards = place.append_child("cards");
        put(cards, "deal", join(first.cards), "weights", weightsOf(first, first.over), "blackjack",
            first.isBlackjack() ? 1 : 0);
        if (first.split) put(cards, "deal_split", join(second.cards), "weights_split", weightsOf(second, second.over));
        if (finished)
            put(place.append_child("win"), "bet", first.backOf(round.dealer), "bet_split",
                second.bet ? second.backOf(round.dealer) : 0, "insurance", first.insuranceBack(round.dealer),
                "insurance_split", second.insuranceBack(round.dealer));
    }
    // A client that comes in sees whose turn it is by the clock that has begun to run.
    const int full = table.option("roundtime", 30);
    const bool plays = round.state == State::game && round.turn == number;
    // For the seat that plays, the value is kept below the full time, so even a turn that has just
    // begun sends 29 instead of 30. All other seats send the full 30.
    put(place.append_child("timer"), "turntime", 0, "roundtime",
        plays ? std::min(secondsTo(round.end), std::max(full - 1, 0)) : full);
}

}  // namespace

}  // namespace localserver
