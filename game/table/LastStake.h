#pragma once
#include <cstdint>
#include <string>

/// What the player has chosen or played last at a game: a coin's place, a chip, a whole bet; 0 for nothing. He finds it
/// again after a new start of the client, too, and each player of this device has his own.
std::int32_t keptStake(const std::string& game);
void keepStake(const std::string& game, std::int32_t stake);
