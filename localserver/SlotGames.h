#pragma once
#include <functional>
#include <memory>
#include <pugixml.hpp>

#include "localserver/SlotRules.h"

namespace localserver::slots {

/// A bonus game or a double-up of a slot machine. It offers moves, carries them out, and says in the end what it has
/// won. It waits for a player who leaves.
class SideGame {
public:
    /// The state that a game begins with.
    struct Table {
        const Machine& machine;
        std::mt19937& rng;
        int bet = 1;             // the whole bet of the spin that won the game
        std::int64_t stake = 0;  // chips that a double-up is played for
        Machine::Window window = {};
        std::string info = {};
        std::function<int()> nextCard = {};  // returns a card that a test has ordered, or 0
        std::function<int()> nextDraw = {};  // returns an outcome that a test has ordered, or -1
        int coin = 1;                        // chips for one line of that spin
    };

    explicit SideGame(Table table) : table_(std::move(table)) {}
    virtual ~SideGame() = default;
    /// Null for a number that has no game.
    static std::unique_ptr<SideGame> make(int id, Table table);

    /// Fills in the moves that are open, and the state of the game.
    virtual void offer(pugi::xml_node turn) const = 0;
    /// Fills in the whole game for a player who comes back to it. Does nothing where offer() already says everything.
    virtual void fillInfo(pugi::xml_node) const {}
    /// The chips that the player would get by leaving a double-up now. 0 for other games: nothing was paid for them.
    virtual std::int64_t atStake() const { return 0; }
    /// Carries out the move in `turn` and fills `result`. False for a move that isn't open.
    virtual bool move(pugi::xml_node turn, pugi::xml_node result) = 0;

    bool over = false;
    std::int64_t win = 0;  // chips
    int rounds = 0, mult = 1, expanding = 0;

protected:
    /// "10:3,20:1" draws 10 three times as often as 20.
    int drawWeighted(const std::string& prizes) const;
    int draw(int from, int to) const;
    /// Whether a test has ordered the next outcome, and it lies within these limits. Puts it into `outcome`.
    bool ordered(int from, int to, int& outcome) const;
    std::vector<std::string> infos() const;  // the parts of the game's info, separated by ";"

    Table table_;
};

/// Match-3 as a bonus game, and as a double-up.
std::unique_ptr<SideGame> makeMatch3(SideGame::Table table);
std::unique_ptr<SideGame> makeMatch3Double(SideGame::Table table);

}  // namespace localserver::slots
