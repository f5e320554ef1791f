#pragma once
#include <memory>
#include <string>

class IZQAdapter;

namespace ZQ::Game {

class ZQAGame;

/// The games of the client by their handles.
class ZQGames {
public:
    ZQGames() = delete;
    /// Null when the client lacks the game or its class.
    static std::shared_ptr<ZQAGame> createGame(const std::string& name);
    static std::string serverVersionForGameWithName(const std::string& name);
    static std::string clientVersionForGameWithName(const std::string& name);
    /// The server's and the client's version of a game, as sent with requests for a seat.
    static std::string versionForGameWithName(const std::string& name);
};

class ZQAdapterCreator {
public:
    ZQAdapterCreator() = delete;
    /// The kind of adapter that a game's tables speak with; null for a game without a server.
    static std::shared_ptr<IZQAdapter> adapter(const std::string& gameName);
};

}  // namespace ZQ::Game

using ZQ::Game::ZQAdapterCreator;
using ZQ::Game::ZQGames;
