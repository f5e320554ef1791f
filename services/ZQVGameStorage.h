#pragma once
#include <string>

/// The descriptions of the games that the client can open.
class ZQVGameStorage {
public:
    static bool isIncludedGame(const std::string& name) { return false; }
};
