#pragma once
#include <cstdint>
#include <string>

/// What the player has chosen or played last at a machine, counted from 1; 0 for nothing. It holds while the client
/// runs: neither a lost session nor another player on this device changes it.
std::int32_t& lastStake(const std::string& machine);

/// The same for what has to be found again after a new start of the client, too: a coin's place, a chip, a whole bet.
/// Each player of this device has his own.
std::int32_t keptStake(const std::string& game);
void keepStake(const std::string& game, std::int32_t stake);
