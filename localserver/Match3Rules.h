#pragma once
#include <array>
#include <random>
#include <string>
#include <vector>

/// The rules of a match-3 board. The server repeats each move on a board of its own, so it knows the points without
/// being told.
namespace localserver::match3 {

enum class Power { none, row, column, bomb, lightning, chest, frozen };

struct Piece {
    int color = 0;  // 0 where nothing lies
    Power power = Power::none;
    friend bool operator==(const Piece&, const Piece&) = default;
};

struct Spot {
    int x = 0, y = 0;
};

/// The numbers that a move's points depend on. `points` has them for a single piece, a match of three, four or five, a
/// corner, a row, a column, a bomb, and each piece that a lightning takes.
struct Scoring {
    int lightning;   // colour of a lightning
    bool rowsFirst;  // rows and columns count before bombs
    std::array<int, 9> points;
    std::vector<int> multipliers;  // of the first match of a move, the second and so on
};
extern const Scoring game, round;

class Board {
public:
    Board(const Scoring& scoring, int width, int height) : scoring_(&scoring), width_(width), height_(height) {
        pieces_.resize(static_cast<std::size_t>(width * height));
    }

    /// Deals pieces of the colours 1 to `colors`. Nothing matches yet, and there is a move.
    void deal(std::mt19937& rng, int colors);
    std::string text() const;  // "1,2,403;…": a power stands behind the colour and a 0

    bool holds(Spot spot) const { return spot.x >= 0 && spot.y >= 0 && spot.x < width_ && spot.y < height_; }
    Piece at(Spot spot) const { return holds(spot) ? pieces_[index(spot)] : Piece{-1, Power::none}; }
    void put(Spot spot, Piece piece) { pieces_[index(spot)] = piece; }
    /// Whether a player may swap these two: neighbours whose swap sets something off, or any neighbours if no swap
    /// does.
    bool allows(Spot a, Spot b) const;
    bool hasMove() const;
    int count(Power power) const;
    int chestAtBottom() const;  // its column, or -1

    /// The points of what a swap sets off at once, before the board is refilled.
    int worth(Spot a, Spot b) const;
    /// Carries out a move, also one that matches nothing, and returns its points. Refills the board from `colors`,
    /// beginning at `start`. If both spots are the same, the piece there is taken away.
    int play(Spot a, Spot b, const std::vector<int>& colors, int start);

private:
    struct Group {
        int kind = 0;
        std::vector<std::size_t> spots;
        bool swapped = false, twice = false;
        int row = -1, column = -1;
    };

    std::size_t index(Spot spot) const { return static_cast<std::size_t>(spot.x + spot.y * width_); }
    Spot spot(std::size_t index) const {
        const int at = static_cast<int>(index);
        return {at % width_, at / width_};
    }
    int reach(Spot from, int dx, int dy) const;
    bool matches(Spot at) const;
    bool matchesAnywhere() const;
    bool suits(Spot a, Spot b) const;
    void trade(Spot a, Spot b);
    bool find(Spot at, bool swapped);
    bool strike(Spot a, Spot b);
    void blast(Spot at);
    void fire(Spot at);
    void begin(Spot a, Spot b);
    int clear(int& matches);
    void fall();
    void fill(const std::vector<int>& colors, std::size_t& next);

    const Scoring* scoring_;
    int width_, height_;
    std::vector<Piece> pieces_;
    std::vector<Group> groups_;
};

}  // namespace localserver::match3
