#pragma once
#include <cstdint>
#include <string>

/// What the player has chosen or played last at a machine, counted from 1; 0 for nothing. It holds while the client
/// runs: neither a lost session nor another player on this device changes it.
std::int32_t& lastStake(const std::string& machine);
