#pragma once
#include <string>
#include <vector>

class House;

/// The slot machines of the house, and the way to them.
namespace machines {

/// Their handles.
std::vector<std::string> all();
/// From the lobby to a machine that can be played. What its view is called, or nothing when a step failed.
std::string enter(House& house, const std::string& handle);

}  // namespace machines
