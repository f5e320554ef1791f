#pragma once
#include <functional>
#include <memory>
#include <pugixml.hpp>

#include "localserver/SlotRules.h"

namespace localserver::slots {

/// A game beside the spins: what it offers, what comes of a move, and in the end what it has won. It goes on wherever
/// it was left.
class SideGame {
public:
    /// What it is played with.
    struct Table {
        const Machine& machine;
        std::mt19937& rng;
        int bet = 1;             // the whole stake of the spin that won it
        std::int64_t stake = 0;  // what is put on a double-up
        Machine::Window window = {};
        std::string info = {};
        std::function<int()> nextCard = {};  // an ordered one, or 0
        std::function<int()> nextDraw = {};  // an ordered outcome, or -1
        int coin = 1;                        // that a line was played with
    };

    explicit SideGame(Table table) : table_(std::move(table)) {}
    virtual ~SideGame() = default;
    /// Null for a number that has no game.
    static std::unique_ptr<SideGame> make(int id, Table table);

    /// The moves that are open, and how far it is.
    virtual void offer(pugi::xml_node turn) const = 0;
    /// All of it, for a player who comes back to it; where the offers alone don't say it.
    virtual void fillInfo(pugi::xml_node) const {}
    /// The chips of a double-up that leaving it would bring; nothing was paid for other games.
    virtual std::int64_t atStake() const { return 0; }
    /// False for a move that isn't open.
    virtual bool move(pugi::xml_node turn, pugi::xml_node result) = 0;

    bool over = false;
    std::int64_t win = 0;  // chips
    int rounds = 0, mult = 1, expanding = 0;

protected:
    /// "10:3,20:1" draws 10 three times as often as 20.
    int drawWeighted(const std::string& prizes) const;
    int draw(int from, int to) const;
    /// One that a test has ordered, if it can be.
    bool ordered(int from, int to, int& outcome) const;
    std::vector<std::string> infos() const;  // its parts, by ";"

    Table table_;
};

/// Three in a row, as a bonus game or for twice a win.
std::unique_ptr<SideGame> makeMatch3(SideGame::Table table);
std::unique_ptr<SideGame> makeMatch3Double(SideGame::Table table);

}  // namespace localserver::slots
