/*
 * Runs a match-3 game for one player, in which the stake and the payout go through the table while
 * a script exchanges the boards and moves. A start at the table takes the bet and deals a match;
 * the script then hands it to the client and replays each reported move on the server's own board.
 * The end reported to the script updates the rating, and the finish at the table pays out and
 * removes the match. Both sides share the matches and records, kept by player, so a player has at
 * most one open match. Matches that can go on are saved and loaded with the server's state.
 */
#include <fmt/format.h>
#include <algorithm>
#include <optional>

#include "localserver/Match3Rules.h"
#include "localserver/Tables.h"

namespace localserver {

using namespace match3;

namespace {

const char* const handle = "slots_d3avozivo";
const Hosted match3Rooms(handle, {72, 1, {100}});

constexpr int side = 7, colors = 4, moves = 5, listed = 150;
constexpr int pointsToWin = 100;
// A bet is this times pointsToWin: with one coin 50 * 100 = 5000 hundredths, which is 50 chips,
// and with five coins 50000 chips.
constexpr std::int64_t worths[] = {50, 200, 1000, 5000, 50000};  // hundredths of a chip per point, for each bet
constexpr int ratings[] = {0, 20000, 30000, 40000, 50000};       // that a player must have reached for each bet
constexpr int topRating = 100000;
/// A rating is about the average of this many games. A player who always takes the move with the most points opens the
/// second, third and fourth bet after about 3, 6 and 9 games.
constexpr double remembered = 7.25;

// For each move the client refills the board from the poorest (0), the middle (1) or the best (2) of three places in
// the list of colours. The server draws one of these ten ranks for it: they leave the club its share.
constexpr int ranks[] = {0, 0, 1, 1, 1, 1, 1, 1, 1, 2};

/// A game that was paid for and is not over.
struct Match {
    int coins = 1;
    std::string log;
    Board board{game, side, side};
    std::vector<int> list, variants;
    int score = 0, steps = 0;
    // Grows only by moves that step() accepted, and answer() compares its end with what the client
    // reports at the finish.
    std::string heard;      // every move: "1:3,4,3,5;2:…"
    bool reported = false;  // the player's rating has been updated
    std::int64_t bet() const { return worths[coins - 1] * pointsToWin; }
    // Below the goal everything is lost. Exactly 100 points return the bet, and 150 points return
    // one and a half times the bet, since the stake was already taken at the start.
    std::int64_t win() const { return score < pointsToWin ? 0 : worths[coins - 1] * score; }
    // The script may end a match before all moves are made, so the count of steps alone doesn't
    // tell.
    bool isOver() const { return reported || steps >= moves; }
    // An unfinished match counts for at least its bet. With one coin and 40 points that is 5000
    // before the end and 0 after it; with 150 points it is 7500 both times.
    std::int64_t worth() const { return isOver() ? win() : std::max(bet(), win()); }
};

// Stays when the match is erased, so the place can go on showing the last win and bet. The scores
// aren't saved: after a restart the shares of won games start afresh, while the number of games
// and the ratings go on.
struct Record {
    int games = 0;
    double rating = 0, best = 0, bestBefore = 0;
    std::vector<int> scores;        // the last hundred, the newest at the end
    std::int64_t win = 0, bet = 0;  // of the last game
};

/// Match-3 for one player. The table takes the bets and pays; a script deals the boards and receives every move.
class Match3 final : public TableGame {
public:
    explicit Match3(Server& server) : TableGame(server) {
        server.service<Tables>().host(handle, *this);
        server.onScript("/match3.php", [this](Call& call) { answer(call); });
        server.onCommand("match3_rating", "N: the player's best rating at match-3; 20000 to 50000 open further bets",
                         [this](Session& session, const Command& command) {
                             // Sets the best rating as well, because move() checks that one when
                             // it decides which bets are open.
                             Record& record = records_[session.user];
                             record.rating = record.best = static_cast<double>(command.number(0));
                         });
        server.onCommand("match3_deal",
                         "BOARD [COLOURS]: the next match-3 game has this board, 1,2,403…/…, and refills it from these "
                         "digits, always "
                         "from the poorest place",
                         [this](const Command& command) {
                             // Held until the next deal(), whichever player starts it, and used
                             // for that one game.
                             board_ = command.word(0);
                             list_ = command.word(1);
                         });
    }

    bool awaits(const Table&, int) override { return true; }
    void fillPlace(pugi::xml_node place, const Table& table, int seat) override {
        const Record& record = records_[table.owner(seat)];
        put(place.append_child("game"), "win", record.win, "bet", record.bet);
    }
    // The offered action follows from whether a match is stored, the same test that move() makes.
    // A match that the script has already ended therefore still offers "finish" until the table
    // pays it.
    void fillTurn(pugi::xml_node turn, const Table& table, int seat, bool) override {
        const auto match = matches_.find(table.owner(seat));
        if (match == matches_.end())
            put(turn, "actions", "start");
        else
            put(turn, "actions", "finish", "bet", match->second.bet());
    }
    Refusal move(Table& table, Person& person, pugi::xml_node turn) override;

    void save(pugi::xml_node state) const override;
    void load(pugi::xml_node state) override;
    /// 0 for a game that waits for its player: save() keeps it. Who has reached the goal has won, however many moves
    /// are left.
    std::int64_t atStake(int user) const override {
        const auto match = matches_.find(user);
        return match == matches_.end() || waits(user, match->second) ? 0 : match->second.worth();
    }
    // Unlike atStake(), this also counts a match that would survive a restart, but only while the
    // player's handle is this game's.
    std::int64_t inPlay(int user) const override {
        const auto match = matches_.find(user);
        return match == matches_.end() || people_.find(user)->handle != handle ? 0 : match->second.worth();
    }

private:
    /// Whether the game goes on after a restart of the server. A player with too little for any client to let them into
    /// a game couldn't reach it, and gets its chips instead.
    bool waits(int user, const Match& match) const {
        const Person* person = people_.find(user);
        return !match.isOver() && person && person->balance >= People::leastToComeIn;
    }
    void answer(Call& call);
    void deal(Match& match);
    static void lay(Match& match, const std::string& board, char between);
    std::string scramble(const std::vector<int>& list, const std::string& log, int user, const char* between) const;
    void fillInfo(pugi::xml_node answer, const Match& match, int user) const;
    void fillRating(pugi::xml_node answer, const Record& record) const;
    bool step(Match& match, pugi::xml_node asked);
    void finish(Match& match, Record& record);

    std::map<int, Match> matches_;   // by player
    std::map<int, Record> records_;  // by player
    int lastLog_ = 73100;
    std::string board_, list_;  // ordered for the next game
};

const Offered<Match3> declaration;

// Takes the stake on "start" and pays on "finish". Anything else, such as a second start while a
// match is open or a finish without one, is refused and moves no chips.
Refusal Match3::move(Table& table, Person& person, pugi::xml_node turn) {
    const std::string action = turn.attribute("action").value();
    const int coins = turn.attribute("coins").as_int();
    const auto open = matches_.find(person.id);
    Record& record = records_[person.id];
    std::string log;
    if (action == "start" && open == matches_.end()) {
        // The range of coins is tested first because it guards the index into ratings. The best
        // rating counts, not the present one, so a bet once opened stays open after bad games:
        // three coins need a best of 30000.
        if (coins < 1 || coins > 5 || record.best < ratings[coins - 1]) return notNow;
        Match match;
        match.coins = coins;
        match.log = std::to_string(++lastLog_);
        // The match is still a local here, so a refusal leaves no trace but a skipped log number.
        // Dealing comes later, so a refused start doesn't use up a board that was ordered by
        // command.
        if (person.balance < match.bet()) return tooPoor;
        deal(match);
        log = match.log;
        record.bet = match.bet();
        record.win = 0;
        people_.pay(person, -match.bet());
        matches_.emplace(person.id, std::move(match));
    } else if (action == "finish" && open != matches_.end()) {
        // Updates the rating if the client never reported the end to the script; otherwise it
        // changes nothing.
        finish(open->second, record);
        // Copied because the match is erased before the log number is told to the table.
        log = open->second.log;
        record.win = open->second.win();
        if (record.win) people_.pay(person, record.win);
        people_.played(table.room->handle, {{person.id, {record.bet, record.win}}});
        matches_.erase(open);
    } else {
        return notNow;
    }
    moved(table, 1, [&](pugi::xml_node told) { put(told, "log_id", log, "action", action); });
    offer(table, {person.id});
    return allowed;
}

// Fills the match with random pieces, 150 refill colours from 1 to 4 and one rank for each of the
// five moves. An ordered board or list then overwrites these.
void Match3::deal(Match& match) {
    match.board.deal(server.rng(), colors);
    std::uniform_int_distribution<int> color(1, colors), rank(0, 9);
    for (int i = 0; i < listed; ++i) match.list.push_back(color(server.rng()));
    for (int i = 0; i < moves; ++i) match.variants.push_back(ranks[rank(server.rng())]);

    lay(match, std::exchange(board_, {}), '/');
    // Emptied as it is read, so that the order applies to one game only.
    const std::string list = std::exchange(list_, {});
    if (list.empty()) return;
    // A short list is repeated to the full length: "123" gives 1, 2, 3, 1, 2, 3 and so on. The
    // ranks then all become 0, the poorest place.
    for (std::size_t i = 0; i < match.list.size(); ++i) match.list[i] = list[i % list.size()] - '0';
    match.variants.assign(match.variants.size(), 0);
}

/// Reads a board such as "1,2,403…/…", where `between` stands between two rows.
void Match3::lay(Match& match, const std::string& board, char between) {
    int place = 0;
    for (const std::string& row : wire::split(board, between))
        for (const std::string& cell : wire::split(row, ',')) {
            const auto value = static_cast<int>(wire::number(cell));
            // Cells count row by row, so cell 7 is the first of the second row; those beyond the
            // 49th are ignored. A value below 100 is a plain piece. Otherwise the hundreds are the
            // colour and the last digit the power: 403 is colour 4 with power 3.
            if (place < side * side)
                match.board.put({place % side, place / side},
                                value < 100 ? Piece{value} : Piece{value / 100, static_cast<Power>(value % 10)});
            ++place;
        }
}

// Serves the client's side of a match that the table has already opened. "init" works without a
// match and also hands back an open one, so that a returning client can go on. The other requests
// must name the log number of the open match, which keeps requests about an earlier game from
// touching this one.
void Match3::answer(Call& call) {
    const pugi::xml_node asked = call.data.child("user");
    const std::string act = asked.attribute("act").value();
    if (!call.session) {
        call.error = 1;
        return;
    }
    const int user = call.session->user;
    Record& record = records_[user];
    const auto found = matches_.find(user);
    Match* match = found == matches_.end() ? nullptr : &found->second;
    if (act == "init") {
        fillRating(call.answer, record);
        if (match) fillInfo(call.answer, *match, user);
    } else if (!match || match->log != asked.attribute("log_id").value() ||
               (act == "start" && match->coins != asked.attribute("coin_id").as_int())) {
        call.error = notNow;
    } else if (act == "start") {
        fillInfo(call.answer, *match, user);
    } else if (act == "step") {
        put(call.answer, "ok", step(*match, asked) ? 1 : 0);
    } else if (act == "finish") {
        // A client that came back reports only the moves since then.
        if (match->steps == moves && (!match->heard.ends_with(asked.attribute("steps").value()) ||
                                      asked.attribute("score").as_int(-1) != (match->win() ? match->score : 0)))
            server.reportProtocolError(
                0, "the end of another match-3 game: " + std::string(asked.attribute("steps").value()));
        // The match stays stored, now closed to further steps, until the player finishes at the
        // table and is paid.
        finish(*match, record);
        fillRating(call.answer, record);
    } else {
        call.error = notNow;
    }
}

// Repeats the client's move on the server's board. Returns false if the client's boards or points differ, or if the
// move isn't possible now.
bool Match3::step(Match& match, pugi::xml_node asked) {
    // A missing attribute reads as -1, so a request without a colour index or step number is
    // refused.
    const auto number = [&](const char* name) { return asked.attribute(name).as_int(-1); };
    const Spot first{number("fx"), number("fy")}, second{number("sx"), number("sy")};
    const int start = number("index_color");
    // Steps count from 1: after two accepted moves only step 3 is taken, so a repeated request
    // can't count twice. The colour index must lie in the list, from 0 to 149.
    if (match.reported || number("step") != match.steps + 1 || match.steps >= moves || start < 0 || start >= listed ||
        !match.board.allows(first, second))
        return false;
    // The move is played on a copy, so a mismatch leaves the match as it was.
    Board board = match.board;
    const int score = board.play(first, second, match.list, start);
    if (score != number("score_step") || match.score + score != number("score") ||
        match.board.text() != asked.attribute("board_start").value() ||
        board.text() != asked.attribute("board_finish").value())
        return false;
    match.board = board;
    match.score += score;
    match.heard +=
        fmt::format("{}{}:{},{},{},{}", match.steps ? ";" : "", match.steps + 1, first.x, first.y, second.x, second.y);
    ++match.steps;
    return true;
}

// Closes the match and counts it in the record. It is called from the script and from the table,
// and the flag makes the second call do nothing, so a game is never rated twice.
void Match3::finish(Match& match, Record& record) {
    if (std::exchange(match.reported, true)) return;
    record.scores.push_back(match.score);
    if (record.scores.size() > 100) record.scores.erase(record.scores.begin());
    ++record.games;
    // Must be taken before the best is raised below, so that the client can be told both values.
    record.bestBefore = record.best;
    // A player who always scores at least 2 * pointsToWin approaches the top rating.
    const double shown = std::min<double>(match.score, 2 * pointsToWin) / (2 * pointsToWin) * topRating;
    // A first game with 150 points shows 75000 and lifts the rating from 0 to about 10345. A game
    // with no points after that lowers it to about 8918, while the best stays at 10345.
    record.rating += (shown - record.rating) / remembered;
    record.best = std::max(record.best, record.rating);
}

// Adds the digits of a key to the values, modulo 10, repeating the key as often as needed: 4 with
// key digit 8 becomes 2. Characters that aren't digits add 0. Values must be single digits, or the
// client couldn't get them back by subtracting the same key.
std::string Match3::scramble(const std::vector<int>& list, const std::string& log, int user,
                             const char* between) const {
    const std::string& number = server.options().match3Key;
    const std::string key = number + log + std::to_string(user) + number;
    std::vector<int> hidden;
    for (std::size_t i = 0; i < list.size(); ++i) {
        const char digit = key[i % key.size()];
        hidden.push_back((list[i] + (digit >= '0' && digit <= '9' ? digit - '0' : 0)) % 10);
    }
    return fmt::format("{}", fmt::join(hidden, between));
}

void Match3::fillInfo(pugi::xml_node answer, const Match& match, int user) const {
    // Colours are sent without separators, since each is one digit, but the ranks with commas.
    // Each of the two lists starts again at the beginning of the key.
    put(answer.append_child("info"), "state", "game", "log_id", match.log, "board", match.board.text(), "cached_colors",
        scramble(match.list, match.log, user, ""), "variants", scramble(match.variants, match.log, user, ","), "score",
        match.score, "step", match.steps);
}

void Match3::fillRating(pugi::xml_node answer, const Record& record) const {
    const auto won = [&](std::size_t games) {
        // A player with fewer games is measured by those there are: three wins in four games give
        // 0.75 for both shares. Without any game the share is 1.
        const std::size_t count = std::min(games, record.scores.size());
        const auto wins = std::count_if(record.scores.end() - static_cast<std::ptrdiff_t>(count), record.scores.end(),
                                        [](int score) { return score >= pointsToWin; });
        return count ? static_cast<double>(wins) / static_cast<double>(count) : 1.0;
    };
    put(answer.append_child("rating"), "games", record.games, "rating", fmt::format("{:.2f}", record.rating),
        "rating_max", fmt::format("{:.2f}", record.best), "rating_max_prev", fmt::format("{:.2f}", record.bestBefore),
        "proc_10", fmt::format("{:.2f}", won(10)), "proc_100", fmt::format("{:.2f}", won(100)), "skills",
        fmt::format("{:.2f},0,0,0,0", record.rating));
}

void Match3::save(pugi::xml_node state) const {
    put(state.append_child("match3"), "log", lastLog_);
    for (const auto& [user, record] : records_)
        if (!people_.isGuest(user))
            put(state.append_child("match3_player"), "id", user, "games", record.games, "rating", record.rating, "best",
                record.best, "before", record.bestBefore);
    for (const auto& [user, match] : matches_) {
        // Only matches that atStake() counts as 0 may be written; one that is worth something
        // there would otherwise be both paid out and resumed.
        if (!waits(user, match) || people_.isGuest(user)) continue;
        put(state.append_child("match3_game"), "user", user, "coins", match.coins, "log", match.log, "board",
            match.board.text(), "colors", fmt::format("{}", fmt::join(match.list, ",")), "variants",
            fmt::format("{}", fmt::join(match.variants, ",")), "score", match.score, "steps", match.steps, "heard",
            match.heard);
    }
}

void Match3::load(pugi::xml_node state) {
    // Has to survive a restart, or new games could get the log numbers of those loaded here.
    lastLog_ = state.child("match3").attribute("log").as_int(lastLog_);
    for (const pugi::xml_node player : state.children("match3_player")) {
        Record& record = records_[player.attribute("id").as_int()];
        record.games = player.attribute("games").as_int();
        record.rating = player.attribute("rating").as_double();
        record.best = player.attribute("best").as_double();
        record.bestBefore = player.attribute("before").as_double();
    }
    for (const pugi::xml_node game : state.children("match3_game")) {
        const auto number = [&game](const char* name) { return game.attribute(name).as_int(); };
        Match match;
        // Kept within 1 to 5, because bet() and win() use it as an index into worths.
        match.coins = std::clamp(number("coins"), 1, static_cast<int>(std::size(worths)));
        match.log = game.attribute("log").value();
        // Rows of a saved board are divided by ';', those of an ordered one by '/'.
        lay(match, game.attribute("board").value(), ';');
        match.list = wire::numbers(game.attribute("colors").value());
        // Brought to full length because step() accepts any index below 150; missing colours
        // become 1 and missing ranks 0.
        match.list.resize(listed, 1);
        match.variants = wire::numbers(game.attribute("variants").value());
        match.variants.resize(moves);
        match.score = number("score");
        match.steps = number("steps");
        match.heard = game.attribute("heard").value();
        // The bet isn't saved with the player's record, but move() needs it there when it passes
        // the finished game to played().
        records_[number("user")].bet = match.bet();
        matches_.emplace(number("user"), std::move(match));
    }
}

}  // namespace

}  // namespace localserver
