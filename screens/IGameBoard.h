#pragma once
#include <string>

/// A board with something about a game beside its tables: its competitions, or its best players. Rooms and tables have
/// such boards behind tabs.
class IGameBoard {
public:
    virtual ~IGameBoard() = default;
    /// Does nothing if the board shows this game already.
    virtual void showGame(const std::string& handle) = 0;
    /// Called when the board is out of view: stops its updates.
    virtual void unsignUpdate() = 0;
};
