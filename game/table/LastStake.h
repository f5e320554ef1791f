#pragma once
#include <cstdint>
#include <string>

/// Load and store what the player last chose or played at a game: a coin's number, a chip or a whole bet; 0 for
/// nothing. It survives a restart of the client. Each player on this device has their own.
std::int32_t keptStake(const std::string& game);
void keepStake(const std::string& game, std::int32_t stake);
