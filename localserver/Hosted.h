#pragma once
#include <map>
#include <string>
#include <vector>

namespace localserver {

/// The rules of a game's rooms and tables.
struct GameRules {
    int game = 0;              // its number
    int seats = 1;             // of a table; where there is one seat, each player opens a table of their own
    std::vector<int> bets;     // that tables are opened with, in hundredths of a chip
    std::string options = {};  // of a new table
    int chips = 1;             // how many units of play a bet is worth
    int turnTime = 30;         // seconds for a turn, where a clock runs for it
};

/// Makes a game known to the server: it gets rooms, records and top lists. The game's own file begins with it:
/// `static const Hosted rouletteRooms("roulette_europe", {48, 4, {500, 1000}, "oneplay=0:timebet=60"});`
struct Hosted {
    Hosted(const char* handle, GameRules rules);

    static const std::map<std::string, GameRules>& games();  // by handle
    static const GameRules* find(const std::string& handle);
};

}  // namespace localserver
