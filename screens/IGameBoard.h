#pragma once
#include <string>

/// What there is to know about a game beside its tables: its competitions, its best players. Rooms and tables have such
/// boards behind tabs.
class IGameBoard {
public:
    virtual ~IGameBoard() = default;
    /// The same game again changes nothing.
    virtual void showGame(const std::string& handle) = 0;
    /// Nobody looks at it any more.
    virtual void unsignUpdate() = 0;
};
