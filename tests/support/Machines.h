#pragma once
#include <string>
#include <vector>

class House;

/// The slot machines of the local server, and the way to them.
namespace machines {

/// Returns the handles of all slot machines.
std::vector<std::string> all();
/// Goes from the lobby to a machine and waits until it can be played. Returns the name of its view; empty if a step
/// failed.
std::string enter(House& house, const std::string& handle);

}  // namespace machines
