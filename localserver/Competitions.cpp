#include <fmt/format.h>
#include <algorithm>

#include "localserver/People.h"

namespace localserver {

namespace {

/// Two competitions for every game, one after the other: players first gather, then play for some minutes.
class Competitions final : public Service {
public:
    explicit Competitions(Server& server) : Service(server), people_(server.the<People>()) {
        server.on("/gamer/competition_info", [this](Call& call) { answer(call, false); });
        server.on("/gamer/competition_result", [this](Call& call) { answer(call, true); });
        server.onCommand(
            "competition", "GAME win | rate run | end: begins or ends one now", [this](const Command& command) {
                const int game = static_cast<int>(command.number(0));
                const std::string name = command.word(1, "win");
                Round& round = current(game, name);
                const bool runs = command.word(2) == "run";
                runs ? begin(round) : end(round);
                this->server.push(this->server.sessions(), runs ? "/gamer/competition_run" : "/gamer/competition_end",
                                  [&](pugi::xml_node push) {
                                      auto node = push.append_child("competition");
                                      put(node, "id", round.id, "game", game, "name", name);
                                      if (runs) fill(node, round, 0);
                                  });
            });
    }

private:
    static constexpr std::int64_t gathering = 3 * 60'000, playing = 10 * 60'000;
    struct Row {
        int user;
        double value;
        int progress;  // games played of those needed to count
    };
    struct Round {
        int id = 0, prize = 0;
        std::int64_t since = 0;
        bool runs = false;
        std::vector<Row> rows;
    };
    static constexpr int needed = 5;

    void begin(Round& round) {
        round.runs = true;
        round.since = server.now();
    }
    void end(Round& round) {
        round = {};
        open(round);
    }
    void open(Round& round) {
        round.id = ++lastId_;
        round.prize = server.draw(2, 50) * 100'000;
        round.since = server.now();
        for (auto& [id, person] : people_.all())
            if (person.madeUp && round.rows.size() < 24 && server.draw(0, 2) == 0)
                round.rows.push_back({id, static_cast<double>(server.draw(20, 4000)), server.draw(1, needed)});
        std::stable_sort(round.rows.begin(), round.rows.end(),
                         [](const Row& a, const Row& b) { return a.value > b.value; });
    }
    Round& current(int game, const std::string& name) {
        Round& round = rounds_[{game, name}];
        if (!round.id) open(round);
        const std::int64_t passed = server.now() - round.since;
        if (!round.runs && passed > gathering) begin(round);
        if (round.runs && server.now() - round.since > playing) end(round);
        return round;
    }

    static std::string rowsOf(const Round& round, bool whole, int size) {
        std::string text;
        int place = 0;
        for (const Row& row : round.rows) {
            if ((row.progress == needed) != whole || place == size) continue;
            text += fmt::format("{}{}:{}:{}:{}:{}:{}", text.empty() ? "" : ";", ++place, row.user, row.value,
                                row.progress, needed, row.progress * 100 / needed);
        }
        return text;
    }

    void fill(pugi::xml_node node, const Round& round, int size) const {
        const std::int64_t passed = server.now() - round.since;
        const int joined = round.runs ? 10 : static_cast<int>(std::min<std::int64_t>(9, passed * 10 / gathering));
        put(node, "duration", fmt::format("{}:{}", round.runs ? passed : 0, playing), "progress",
            fmt::format("{}:10", joined), "chart", rowsOf(round, true, size ? size : 20), "list",
            rowsOf(round, false, size ? size : 20));
    }

    void answer(Call& call, bool result) {
        const pugi::xml_node asked = call.data.child("competition");
        const std::string name = asked.attribute("name").value();
        if (!call.session || (name != "win" && name != "rate")) return void(call.error = 1);
        const int game = asked.attribute("game").as_int(), size = asked.attribute("chart_size").as_int();
        const Round& round = current(game, name);
        auto node = call.answer.append_child("competition");
        put(node, "id", round.id, "game", game, "name", name, "prize", round.prize);
        if (result) return put(node, "chart", rowsOf(round, true, size), "user_value", 0, "user_place", 0);
        put(node, "status", round.runs ? "run" : "wait", "user_value", 0, "user_progress",
            fmt::format("0:{}:0", needed), "user_place", 0, "user_place_chart", 0);
        fill(node, round, size);
    }

    People& people_;
    std::map<std::pair<int, std::string>, Round> rounds_;
    int lastId_ = 0;
};

const Offered<Competitions> declaration;

}  // namespace
}  // namespace localserver
