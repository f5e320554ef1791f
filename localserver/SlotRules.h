#pragma once
#include <map>
#include <random>
#include <set>
#include <string>
#include <vector>

/// A slot machine as its description has it, without a table or a message.
namespace localserver::slots {

/// What a spin has won on one place.
struct Win {
    int combination = 0, position = 0;
    std::vector<int> cells;
    int chips = 0, rounds = 0, mult = 1;
    int game = 0;  // a bonus game that it starts
};

/// What the player stakes: a coin by its place, and a number of lines.
struct Stake {
    int coin = 1, lines = 1;
};

class Machine {
public:
    /// Reads the client's file; false when there is none.
    bool load(const std::string& file);

    int reels() const { return static_cast<int>(reels_.size()); }
    bool has(const Stake& stake) const { return groupOf(stake.lines) && stake.coin >= 1 && stake.coin <= coins(); }
    int coins() const { return static_cast<int>(prices_.size()); }
    /// Whole chips.
    int cost(const Stake& stake) const;

    using Window = std::map<int, int>;  // symbols by cell
    Window spin(std::mt19937& rng) const;
    /// The same for every place on the strips: what the exact return is counted from.
    Window windowAt(const std::vector<int>& stops) const;
    std::vector<Win> wins(const Window& window, const Stake& stake) const;
    /// What the symbol wins that fills each reel where it stands, on all lines together.
    int expanded(const Window& window, const Stake& stake, int symbol) const;
    /// A window in which the combination stands, or none for 0: for orders of a test.
    Window with(int combination, std::mt19937& rng) const;

    const std::string& info(int game) const { return games_.at(game).info; }
    bool offersDouble(int game) const { return games_.count(game) && games_.at(game).combinations.empty(); }
    int combinationOf(int game) const;
    int scatters() const;  // the combination of the fewest that win rounds

private:
    struct Combination {
        int id = 0, pay = 0, rounds = 0, mult = 1;
        std::vector<int> symbols;
        std::vector<bool> on;  // the positions where it counts
        bool replace = false, anywhere = false;
        int game = 0;
    };
    struct Group {
        std::vector<int> positions;
        int bet = 0;
    };
    struct Game {
        std::string info;
        std::vector<int> combinations;
    };
    const Group* groupOf(int lines) const;
    bool matches(int symbol, int wanted, bool replace) const;
    bool paysFirst(const Window& window, int cell) const;
    int match(const Combination& combination, const std::vector<int>& cells, const Window& window) const;
    void winsOfWays(const Window& window, const Group& group, int price, std::vector<Win>& wins) const;

    std::vector<std::vector<int>> reels_;
    int rows_ = 3;
    std::map<int, std::vector<int>> positions_;
    std::vector<Group> groups_;
    std::vector<int> prices_;
    std::vector<Combination> combinations_;
    std::map<int, Game> games_;
    std::map<int, std::set<int>> wild_;  // what a symbol stands in for
    bool ways_ = false;
};

}  // namespace localserver::slots
