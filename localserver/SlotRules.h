#pragma once
#include <map>
#include <random>
#include <set>
#include <string>
#include <vector>

/// The rules of a slot machine, read from its description. They know nothing of tables and messages.
namespace localserver::slots {

/// A win of a spin at one position.
struct Win {
    int combination = 0, position = 0;
    std::vector<int> cells;
    int chips = 0, rounds = 0, mult = 1;
    int game = 0;  // the bonus game that it starts, or 0
};

/// The player's bet: the number of a coin, counted from 1, and a number of lines.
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
    /// The cost of a spin, in chips.
    int cost(const Stake& stake) const;

    using Window = std::map<int, int>;  // symbols by cell
    Window spin(std::mt19937& rng) const;
    /// The window when the reels stop at these places of their strips, one for each reel.
    Window windowAt(const std::vector<int>& stops) const;
    std::vector<Win> wins(const Window& window, const Stake& stake) const;
    /// The chips that a symbol wins on all lines together when it fills each reel on which it stands.
    int expanded(const Window& window, const Stake& stake, int symbol) const;
    /// A random window in which the combination wins, for tests that order it, and no other game or free rounds. Other
    /// lines win nothing, or little where they share cells with it. For 0 nothing wins at all. If no such window is
    /// found after many tries, it is any one.
    Window with(int combination, std::mt19937& rng) const;

    const std::string& info(int game) const { return games_.at(game).info; }
    bool offersDouble(int game) const { return games_.count(game) && games_.at(game).combinations.empty(); }
    int combinationOf(int game) const;
    int scatters() const;  // the first that wins free rounds by scatters; 0 if there is none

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
    std::map<int, std::set<int>> wild_;  // the symbols that each wild symbol replaces
    bool ways_ = false;
};

}  // namespace localserver::slots
