#include <fmt/format.h>
#include <algorithm>
#include <deque>

#include "localserver/Contacts.h"
#include "localserver/Hosted.h"

namespace localserver {

namespace {

/// Two competitions for every game with shared tables: by chips won and by rate. Each begins again after its end:
/// players first gather, then play for some minutes. Whoever plays the game takes part, and gets a letter about it. The
/// best three of those who played often enough get medals, and the first one the prize.
class Competitions final : public Service {
public:
    explicit Competitions(Server& server)
        : Service(server), people_(server.service<People>()), dice_(server.options().seed) {
        server.on("/gamer/competition_info", [this](Call& call) { answer(call, false); });
        server.on("/gamer/competition_result", [this](Call& call) { answer(call, true); });
        server.onCommand(
            "competition", "GAME win | rate run | end: begins or ends one now", [this](const Command& command) {
                Contest& contest = this->contest(static_cast<int>(command.number(0)), command.word(1, "win"));
                command.word(2) == "run" ? begin(contest, this->server.now()) : end(contest);
            });
        server.onCommand("prizes", "what players have won in competitions, in hundredths",
                         [this](const Command&) { return std::to_string(paid_); });
        server.every(1000, [this] {
            for (auto& [key, contest] : contests_) goOn(contest);
        });
        server.every(2000, [this] {
            for (auto& [key, contest] : contests_) playOn(contest);
        });
        // Each update starts the clients' boards again. With this interval they also get to show how often somebody
        // played.
        server.every(12'000, [this] {
            for (auto& [key, contest] : contests_) tellReaders(contest);
        });
    }

    void scored(const std::string& handle, const std::map<int, Outcome>& round) override {
        const int game = playedGames().at(handle);
        if (!competes(game)) return;
        for (const auto& [user, own] : round) {
            if ((!own.bet && !own.win) || people_.isBot(user)) continue;
            for (const char* name : {"win", "rate"}) count(contest(game, name), user, own);
            invite(contest(game, "win"), user);
        }
    }

    /// Keeps the rounds in which a real player takes part, also the last ones. They go on while the server is away.
    void save(pugi::xml_node state) const override {
        for (const auto& [key, contest] : contests_)
            for (const Round* round : {&contest.last, &contest.now}) {
                if (std::ranges::all_of(round->rows, [this](const Row& row) { return people_.isBot(row.user); }))
                    continue;
                pugi::xml_node node = state.append_child("competition");
                put(node, "game", contest.game, "name", contest.name, "id", round->id, "prize", round->prize, "since",
                    server.dateOf(round->since), "runs", round->runs, "ended", round == &contest.last);
                for (const Row& row : round->rows)
                    if (!people_.isGuest(row.user))
                        put(node.append_child("row"), "user", row.user, "value", row.value, "games", row.games);
            }
        for (const auto& [user, moment] : invited_)
            if (server.now() - moment < evening && !people_.isGuest(user))
                put(state.append_child("invited"), "user", user, "since", server.dateOf(moment));
    }
    void load(pugi::xml_node state) override {
        for (const pugi::xml_node node : state.children("competition")) {
            const int game = node.attribute("game").as_int();
            if (!competes(game)) continue;
            const std::string name = node.attribute("name").value();
            Contest& contest = contests_[{game, name}];
            contest.game = game;
            contest.name = name;
            Round& round = node.attribute("ended").as_bool() ? contest.last : contest.now;
            round = {node.attribute("id").as_int(),
                     node.attribute("prize").as_int(),
                     std::min(server.now(), server.momentOf(node.attribute("since").as_llong())),
                     node.attribute("runs").as_bool(),
                     {}};
            for (const pugi::xml_node row : node.children("row"))
                if (const int user = row.attribute("user").as_int(); people_.find(user))  // older files have guests
                    round.rows.push_back({user, row.attribute("value").as_double(), row.attribute("games").as_int()});
            sort(round);  // older files have them by their value alone
            lastId_ = std::max(lastId_, round.id);
        }
        for (auto& [key, contest] : contests_)
            if (!contest.now.id) open(contest);
        for (const pugi::xml_node node : state.children("invited"))
            invited_[node.attribute("user").as_int()] =
                std::min(server.now(), server.momentOf(node.attribute("since").as_llong()));
    }

private:
    static constexpr std::int64_t gathering = 3 * 60'000, playing = 10 * 60'000, evening = 12 * 60 * 60'000;
    static constexpr int needed = 5;  // games that one has to play
    // A competition begins with `enough` players. Made-up people then join until there are `crowd`.
    static constexpr std::size_t enough = 10, crowd = 24;

    /// The value is what somebody won, in chips, or how well they play: 1,000 if each bet comes back at least doubled.
    struct Row {
        int user = 0;
        double value = 0;
        int games = 0;
        bool counts() const { return games >= needed; }
    };
    struct Round {
        int id = 0, prize = 0;
        std::int64_t since = 0;
        bool runs = false;
        std::vector<Row> rows;  // the best first
        /// The list has all who take part, the chart only those who have played often enough. Before the beginning both
        /// have all: then a player sees only one of them, below the number of players.
        bool shows(const Row& row, bool chart) const { return !runs || !chart || row.counts(); }
    };
    struct Contest {
        int game = 0;
        std::string name;
        Round now, last;
        std::int64_t ended = 0;               // when `last` ended; 0 if it did in an earlier run of the server
        std::map<int, std::int64_t> readers;  // players who looked at it, and until when they get updates
    };

    /// Clients show competitions in rooms and at tables, which games for one player don't have: nobody would learn what
    /// they won.
    static bool competes(int game) {
        return std::ranges::any_of(Hosted::games(), [game](const auto& hosted) {
            return hosted.second.game == game && hosted.second.seats > 1;
        });
    }

    Contest& contest(int game, const std::string& name) {
        Contest& contest = contests_[{game, name}];
        if (!contest.now.id) {
            contest.game = game;
            contest.name = name;
            open(contest);
        }
        return contest;
    }

    /// The prize is worth some days of bonuses, and no more: else only tournaments would matter.
    void open(Contest& contest) { contest.now = {++lastId_, draw(4, 9) * 1000'00, server.now(), false, {}}; }
    /// Adds made-up people until so many take part.
    void join(Contest& contest, std::size_t players) {
        auto& rows = contest.now.rows;
        while (rows.size() < players) {
            const auto any = std::next(people_.all().begin(), draw(0, static_cast<int>(people_.all().size()) - 1));
            if (!any->second.isBot || std::ranges::count(rows, any->first, &Row::user)) continue;
            Row& row = rows.emplace_back(Row{any->first});
            for (int games = draw(needed, 8); games; --games) play(contest, row);
        }
        sort(contest.now);
    }
    /// Plays a round for a made-up person, with the odds of a table: a few more rounds are lost than won.
    void play(const Contest& contest, Row& row) {
        constexpr int smallPrize = 5000'00, smallBet = 20'00, bets[] = {100'00, 200'00, 500'00, 1000'00};
        const int bet = contest.now.prize <= smallPrize ? smallBet : bets[row.user % std::ssize(bets)],
                  luck = draw(1, 100);
        add(contest, row, {bet, luck <= 44 ? 2 * bet : luck <= 52 ? bet : 0});
    }
    /// Lets a made-up person play, so that sums move while somebody reads them.
    void playOn(Contest& contest) {
        auto& rows = contest.now.rows;
        const auto next = static_cast<std::size_t>(draw(0, crowd - 1));  // with few players each one plays no faster
        if (next >= rows.size()) return;
        Row& row = rows[next];
        if (!people_.isBot(row.user)) return;
        play(contest, row);
        sort(contest.now);
    }
    void begin(Contest& contest, std::int64_t since) {
        contest.now.runs = true;
        contest.now.since = since;
        join(contest, crowd);
        announce("/gamer/competition_run", contest);
    }
    void end(Contest& contest) {
        const auto players = std::ranges::count_if(contest.now.rows, &Row::counts);
        for (int place = 1; place <= players; ++place) {
            const int user = contest.now.rows[static_cast<std::size_t>(place) - 1].user;
            if (people_.isBot(user)) continue;  // made-up people get no prizes
            // The two competitions of a game end in the same moment: one letter, about the better place.
            const int other = placeBeside(contest, user);
            const bool isBetter = !other || place < other || (place == other && contest.name == "win");
            if (place <= 3) reward(contest, user, place);
            if (!server.options().greets || !isBetter) continue;
            letters_[user].push_back(server.now());
            server.service<Contacts>().answer(People::house, user,
                                              resultOf(contest, people_.find(user)->interface == "ru", place));
        }
        contest.last = contest.now;
        contest.ended = server.now();
        announce("/gamer/competition_end", contest);
        open(contest);
    }
    /// The player's place in the game's other competition, if that ends now, too. 0 if there is none.
    int placeBeside(const Contest& contest, int user) const {
        const auto found = contests_.find({contest.game, contest.name == "win" ? "rate" : "win"});
        if (found == contests_.end()) return 0;
        constexpr std::int64_t together = 5000;  // how far apart their ends may be
        const Contest& other = found->second;
        const bool endsNow = other.now.runs && server.now() - other.now.since > playing - together,
                   hasEnded = other.ended && server.now() - other.ended < together;
        return own(endsNow ? other.now : hasEnded ? other.last : Round(), user).second;
    }
    /// The own place, and the first three with their results. Narrow windows show only the beginning of a new letter.
    std::string resultOf(const Contest& contest, bool russian, int place) const {
        const auto& rows = contest.now.rows;
        std::string text = fmt::format(fmt::runtime(russian ? "{}-е место из {}. {}:" : "Place {} of {}. {}:"), place,
                                       std::ranges::count_if(rows, &Row::counts), nameOf(contest, russian));
        for (std::size_t i = 0; i < 3 && i < rows.size() && rows[i].counts(); ++i)
            text += fmt::format("\n{}. {}: {}", i + 1, people_.find(rows[i].user)->nick,
                                inThousands(static_cast<int>(std::lround(rows[i].value))));
        return text;
    }
    /// Gives the winner a medal, and for the first place the prize.
    void reward(const Contest& contest, int winner, int place) {
        Person& person = *people_.find(winner);
        const int prize = place == 1 ? contest.now.prize : 0;
        if (prize) people_.pay(person, prize);
        paid_ += prize;
        letters_[winner].push_back(server.now());
        constexpr int bronze = 21;  // silver and gold come next
        server.service<Contacts>().award(person, bronze + 3 - place, contest.game,
                                         congratulation(contest, person.interface == "ru", place, prize / 100));
    }
    /// A word that the client has for a game or a competition.
    std::string wordOf(const char* list, const std::string& name, bool russian) const {
        pugi::xml_document texts;
        texts.load_file((server.options().resources + "/xml/localizator/languages.xml").c_str());
        return texts.child("languages").child(russian ? "ru" : "en").child(list).attribute(name.c_str()).value();
    }
    std::string titleOf(const Contest& contest, bool russian) const {
        const auto game =
            std::ranges::find_if(Hosted::games(), [&](const auto& one) { return one.second.game == contest.game; });
        return wordOf("top", game->first, russian);
    }
    /// Returns "12 000", with a space at which no line ends.
    static std::string inThousands(int chips) {
        return std::abs(chips) < 1000 ? std::to_string(chips)
                                      : fmt::format("{}\u00A0{:03}", chips / 1000, std::abs(chips) % 1000);
    }
    /// Returns "Roulette, “Most chips won”".
    std::string nameOf(const Contest& contest, bool russian) const {
        return fmt::format(fmt::runtime(russian ? "{}, «{}»" : "{}, “{}”"), titleOf(contest, russian),
                           wordOf("competition", contest.name == "win" ? "titleTop" : "titleProgress", russian));
    }
    std::string congratulation(const Contest& contest, bool russian, int place, int chips) const {
        static constexpr const char* places[][2] = {{"First", "Первое"}, {"Second", "Второе"}, {"Third", "Третье"}};
        std::string note = fmt::format(fmt::runtime(russian ? "{} место" : "{} place"), places[place - 1][russian]);
        if (chips) note += fmt::format(fmt::runtime(russian ? " и {} фишек" : " and {} chips"), inThousands(chips));
        // Narrow windows show only the beginning of the note.
        return note + ". " + nameOf(contest, russian);
    }

    /// Tells players who don't know it that they take part, once in an evening. The letter says the same as the
    /// tournament's page.
    void invite(const Contest& contest, int user) {
        const Round& round = contest.now;
        const std::int64_t length = round.runs ? playing : gathering + playing,
                           minutes = (length - (server.now() - round.since)) / 60'000;
        const auto last = invited_.find(user);
        if (minutes < needed || (last != invited_.end() && server.now() - last->second < evening)) return;
        if (write(
                user,
                [&](bool russian) {
                    return fmt::format(
                        fmt::runtime(russian ? "{}: турнир! {} раундов за {} мин, победителю — {}"
                                             : "{} tournament! Play {} rounds in {} min: the winner gets {}"),
                        titleOf(contest, russian), needed, minutes, inThousands(round.prize / 100));
                },
                server.now() + minutes * 60'000))
            invited_[user] = server.now();
    }
    /// Writes a letter from the club; false if it didn't. Players get at most `most` letters and medals within `time`,
    /// and no letter within a `pause` after another one or a medal. `till` is the moment until which the letter is
    /// true, 0 if it stays so.
    template <class Text>
    bool write(int user, Text text, std::int64_t till = 0) {
        constexpr std::int64_t most = 3, time = 30 * 60'000, pause = 60'000;
        auto& letters = letters_[user];
        while (!letters.empty() && server.now() - letters.front() >= time) letters.pop_front();
        const bool pesters = std::ssize(letters) >= most || (!letters.empty() && server.now() - letters.back() < pause);
        if (pesters || !server.options().greets || server.sessionsOf(user).empty()) return false;
        letters.push_back(server.now());
        server.service<Contacts>().answer(People::house, user, text(people_.find(user)->interface == "ru"), till);
        return true;
    }
    void goOn(Contest& contest) {
        const Round& round = contest.now;
        if (!round.runs) {
            const std::int64_t passed = std::min(gathering, server.now() - round.since);
            join(contest, 4 + static_cast<std::size_t>(passed * (enough - 4) / gathering));
            if (round.rows.size() >= enough) begin(contest, round.since + passed);
        }
        if (round.runs && server.now() - round.since > playing) end(contest);
    }

    void announce(const char* path, const Contest& contest) {
        server.push(server.sessions(), path, [&](pugi::xml_node push) {
            auto node = push.append_child("competition");
            put(node, "id", contest.now.id, "game", contest.game, "name", contest.name);
            if (path == std::string_view("/gamer/competition_run")) fill(node, contest.now, 20);
        });
    }
    /// Sends the competition to players who look at it.
    void tellReaders(Contest& contest) {
        std::erase_if(contest.readers, [this](const auto& reader) { return reader.second < server.now(); });
        for (const auto& [user, until] : contest.readers)
            server.push(server.sessionsOf(user), "/gamer/competition_update",
                        [&](pugi::xml_node push) { describe(push, contest, user, false, 20); });
    }

    static void count(Contest& contest, int user, const Outcome& own) {
        auto& rows = contest.now.rows;
        auto row = std::find_if(rows.begin(), rows.end(), [user](const Row& one) { return one.user == user; });
        if (row == rows.end()) row = rows.insert(row, {user});
        add(contest, *row, own);
        sort(contest.now);
    }
    static void add(const Contest& contest, Row& row, const Outcome& own) {
        ++row.games;
        if (contest.name == "win") {
            row.value += static_cast<double>(own.win - own.bet) / 100;
        } else {
            // The rate counts how much comes back: chips on 34 of 37 numbers nearly always win, but hardly more than
            // they cost.
            const double back = own.bet ? static_cast<double>(own.win) / static_cast<double>(own.bet) : 2;
            row.value += (500 * std::min(back, 2.0) - row.value) / row.games;
        }
    }
    /// Players who haven't played often enough come after those who have.
    static void sort(Round& round) {
        std::ranges::stable_sort(round.rows, std::greater(),
                                 [](const Row& row) { return std::pair(row.counts(), row.value); });
    }

    static std::string progress(const Row& row) {
        const int games = std::min(row.games, needed);
        return fmt::format("{}:{}:{}", games, needed, games * 100 / needed);
    }
    static std::string rowsOf(const Round& round, bool chart, int size) {
        std::string text;
        int place = 0;
        for (const Row& row : round.rows) {
            if (!round.shows(row, chart) || place == size) continue;
            ++place;
            text += fmt::format("{}{}:{}:{:.0f}:{}", text.empty() ? "" : ";", row.counts() ? place : 0, row.user,
                                row.value, progress(row));
        }
        return text;
    }
    /// The player's own row and place. The place is 0 if they haven't played often enough.
    static std::pair<Row, int> own(const Round& round, int user) {
        const auto row = std::ranges::find(round.rows, user, &Row::user);
        if (row == round.rows.end()) return {};
        return {*row, row->counts() ? static_cast<int>(row - round.rows.begin()) + 1 : 0};
    }

    void fill(pugi::xml_node node, const Round& round, int size) const {
        const std::int64_t passed = server.now() - round.since;
        put(node, "duration", fmt::format("{}:{}", round.runs ? passed : 0, playing), "progress",
            fmt::format("{}:{}", round.runs ? enough : round.rows.size(), enough), "chart", rowsOf(round, true, size),
            "list", rowsOf(round, false, size));
    }

    void answer(Call& call, bool result) {
        const pugi::xml_node asked = call.data.child("competition");
        const std::string name = asked.attribute("name").value();
        if (!call.session || (name != "win" && name != "rate")) return void(call.error = 1);
        Contest& contest = this->contest(asked.attribute("game").as_int(), name);
        goOn(contest);  // the client's clock may have ended the round at this very moment
        contest.readers[call.session->user] = server.now() + 5 * 60'000;
        describe(call.answer, contest, call.session->user, result, asked.attribute("chart_size").as_int(20));
    }
    /// Describes a round as this player reads it.
    void describe(pugi::xml_node list, const Contest& contest, int user, bool result, int size) const {
        const Round& round = result && contest.last.id ? contest.last : contest.now;
        const auto [row, place] = own(round, user);
        auto node = list.append_child("competition");
        put(node, "id", round.id, "game", contest.game, "name", contest.name, "prize", round.prize, "user_value",
            fmt::format("{:.0f}", row.value), "user_place", place);
        if (result) return put(node, "chart", rowsOf(round, true, size));
        put(node, "status", round.runs ? "run" : "wait", "user_progress", progress(row), "user_place_chart", place);
        fill(node, round, size);
    }

    int draw(int from, int to) { return std::uniform_int_distribution<int>(from, to)(dice_); }

    People& people_;
    std::mt19937 dice_;  // its own, so that competitions change nothing else on the server
    std::map<std::pair<int, std::string>, Contest> contests_;
    std::map<int, std::int64_t> invited_;              // when each player was told that they take part
    std::map<int, std::deque<std::int64_t>> letters_;  // when the club wrote to each player, or gave them a medal
    std::int64_t paid_ = 0;
    int lastId_ = 0;
};

const Offered<Competitions> declaration;

}  // namespace
}  // namespace localserver
