#include <fmt/format.h>
#include <algorithm>
#include <numeric>

#include "localserver/Match3Rules.h"
#include "localserver/Server.h"
#include "localserver/SlotGames.h"

namespace localserver::slots {

using namespace match3;

namespace {

constexpr int listed = 150;
constexpr int chestColor = 7, chestPoints = 30;

/// Match-3 as a bonus game with a chest to bring down, or to double a win. The server repeats each move on a board of
/// its own. Boosters have no messages, only moves: the same piece twice is taken away, and two that are no neighbours
/// change places.
/// info: width, height, colours, moves.
class Match3Round final : public SideGame {
public:
    Match3Round(Table table, bool doubles)
        : SideGame(std::move(table)),
          doubles_(doubles),
          shape_(shapeOf(table_.info)),
          board_(round, shape_[0], shape_[1]) {
        list_.resize(listed);
        for (int& color : list_) color = draw(1, shape_[2]);
        do board_.deal(table_.rng, shape_[2]);
        while (!doubles_ && !hideChest());
        if (doubles_) {
            point_ = std::max<std::int64_t>(1, table_.stake / 100);
            moves_ = static_cast<int>(table_.stake / (10 * point_));
        } else {
            point_ = table_.coin;
            moves_ = shape_[3];
        }
        left_ = moves_;
    }

    void offer(pugi::xml_node turn) const override {
        put(turn, "step", left_);
        if (left_ == moves_) fillInfo(turn.parent());
    }
    std::int64_t atStake() const override { return doubles_ ? table_.stake : 0; }
    void fillInfo(pugi::xml_node bonus) const override {
        put(bonus.append_child("info"), "width", shape_[0], "height", shape_[1], "colors", shape_[2], "start_coins",
            point_, "step", left_, "steps", moves_, "score", score_, "index_color", 0, "doublewin",
            doubles_ ? 2 * table_.stake : 0, "board", board_.text(), "cached_colors",
            fmt::format("{}", fmt::join(list_, ",")));
    }
    bool move(pugi::xml_node turn, pugi::xml_node result) override {
        const Spot first = spotOf(turn.attribute("first").value()), second = spotOf(turn.attribute("second").value());
        if (std::string(turn.attribute("action").value()) != "swap" || !board_.holds(first) || !board_.holds(second))
            return false;
        const bool isChest = board_.at(first).power == Power::chest || board_.at(second).power == Power::chest;
        if (isChest && std::abs(first.x - second.x) + std::abs(first.y - second.y) != 1) return false;
        const int start = play(first, second);
        left_ = std::max(0, left_ - 1);
        const bool isDown = board_.chestAtBottom() >= 0;
        const int spare = isDown ? std::exchange(left_, 0) : 0;
        if (isDown) score_ += chestPoints + (spare ? bombs(spare) : 0);
        put(result, "index_color", start, "score", score_, "step", left_);
        if (isDown) put(result, "chest_score", chestPoints, "instead_steps", spare);
        over = !left_;
        const std::int64_t won = score_ * point_;
        if (over) win = doubles_ && won < 2 * table_.stake ? 0 : won;
        return true;
    }

private:
    static std::vector<int> shapeOf(const std::string& info) {
        std::vector<int> shape{7, 7, 5, 10};
        const auto given = wire::split(info, ',');
        for (std::size_t i = 0; i < std::min(given.size(), shape.size()); ++i)
            shape[i] = static_cast<int>(wire::number(given[i]));
        return shape;
    }
    static Spot spotOf(const std::string& text) {
        const auto parts = wire::split(text, ',');
        if (parts.size() != 2) return {-1, -1};
        return {static_cast<int>(wire::number(parts[0])), static_cast<int>(wire::number(parts[1]))};
    }
    /// Puts the chest somewhere into the top row. False if that leaves no move.
    bool hideChest() {
        board_.put({draw(0, shape_[0] - 1), 0}, {chestColor, Power::chest});
        return board_.hasMove();
    }
    /// Plays a move, and returns where in the list of colours the refill begins: at a random place, or at the first one
    /// after it that leaves a move, if any does.
    int play(Spot first, Spot second) {
        const int drawn = draw(0, listed - 1);
        for (int i = 0; i < listed; ++i) {
            Board tried = board_;
            const int start = (drawn + i) % listed, points = tried.play(first, second, list_, start);
            if (!tried.hasMove() && i + 1 < listed) continue;
            board_ = tried;
            score_ += points;
            return start;
        }
        return drawn;
    }
    /// The points of the end: every row and column piece goes off, then every bomb, with one more bomb for each move
    /// that was left.
    int bombs(int spare) const {
        const int lines = board_.count(Power::row) + board_.count(Power::column);
        const int all = lines + board_.count(Power::bomb) + spare;
        int points = 0;
        for (int i = 0; i < all; ++i) {
            const auto at = std::min(static_cast<std::size_t>(i), round.multipliers.size() - 1);
            points += round.points[i < lines ? 5 : 7] * round.multipliers[at];
        }
        return points;
    }

    bool doubles_;
    std::vector<int> shape_, list_;
    Board board_;
    std::int64_t point_ = 1, score_ = 0;
    int moves_ = 0, left_ = 0;
};

}  // namespace

std::unique_ptr<SideGame> makeMatch3(SideGame::Table table) {
    return std::make_unique<Match3Round>(std::move(table), false);
}
std::unique_ptr<SideGame> makeMatch3Double(SideGame::Table table) {
    return std::make_unique<Match3Round>(std::move(table), true);
}

}  // namespace localserver::slots
