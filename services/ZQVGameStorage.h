#pragma once
#include <functional>
#include <map>
#include <memory>

#include "engine/Component.h"
#include "engine/Template.h"

class ZQVObject;
namespace ZQ::Game {
class ZQAGame;
}

namespace ZQ::Modules::Prefab {

/// The client's description of a game before it is played: its versions and the templates it is shown with. Its object
/// has the name under which bundles offer the game.
class ZQGameDescription : public engine::Component {
public:
    std::string gameName;  // the handle: "slots_gusar"
    bool isOffline = false, isCasinoGame = false, isSlotGame = false;
    std::string serverVersion, clientVersion;
    engine::Template<ZQVObject> GameWindow, GameView, GameConventionView;
};

/// A game whose logic is a class of its own, named here.
class ZQGame : public ZQGameDescription {
public:
    using Game = std::shared_ptr<Game::ZQAGame>;

    /// A new object of the class; null when no game class has that name.
    Game getNewGameAdapter() const { return make(m_gameAdapterName); }
    Game getNewAiAdapter() const { return make(m_aiAdapterName); }

    std::string m_gameAdapterName, m_aiAdapterName;
    static inline std::string g_type;

    /// Makes a class known beside its code: `static const ZQGame::Adapter<ZQARoulette> adapter("ZQARoulette");`
    template <class T>
    struct Adapter {
        explicit Adapter(std::string name) {
            makers()[std::move(name)] = []() -> Game { return std::make_shared<T>(); };
        }
    };

private:
    static Game make(const std::string& name);
    static std::map<std::string, std::function<Game()>>& makers();
};

/// The descriptions of games by their handles. The client has one storage. Every module has its own too, and copies its
/// descriptions into the client's.
class ZQVGameStorage : public engine::Component {
public:
    using Description = engine::Template<ZQGameDescription>;

    static void setInstance(ZQVGameStorage* storage) { m_instance = storage; }
    static ZQVGameStorage* getInstance() { return m_instance; }
    /// Both need the handle in lower case.
    static bool isIncludedGame(const std::string& name) { return getGameDescription(name) != nullptr; }
    static ZQGameDescription* getGameDescription(const std::string& name);

    void create();
    /// Adds what lies in the folder "games" of a pack's templates.
    void collect(const std::string& pack);

    std::map<std::string, Description> m_games;
    static inline engine::WeakRef<ZQVGameStorage> m_instance;
    std::vector<Description> games;
};

}  // namespace ZQ::Modules::Prefab

using ZQ::Modules::Prefab::ZQGame;
using ZQ::Modules::Prefab::ZQGameDescription;
using ZQ::Modules::Prefab::ZQVGameStorage;
