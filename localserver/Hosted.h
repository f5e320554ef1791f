#pragma once
#include <map>
#include <string>
#include <vector>

namespace localserver {

/// What the house knows of a game before anybody plays it.
struct GameRules {
    int game = 0;              // its number
    int seats = 1;             // at a table of one seat its owner is alone, and it opens when he comes
    std::vector<int> bets;     // for which its tables are opened, in hundredths of a chip
    std::string options = {};  // of a new table
    int chips = 1;             // how many units of play a bet is worth
    int turnTime = 30;         // seconds for a turn, where a clock runs for it
};

/// Opens the rooms of a game, which then has players, records and tops, too. The game's own file begins with it:
/// `static const Hosted rouletteRooms("roulette_europe", {48, 4, {500, 1000}, "oneplay=0:timebet=60"});`
struct Hosted {
    Hosted(const char* handle, GameRules rules);

    static const std::map<std::string, GameRules>& games();  // by handle
    static const GameRules* find(const std::string& handle);
};

}  // namespace localserver
