/*
 * Registers the game descriptions with the engine, finds them by handle and creates game objects
 * from class names. A storage fills m_games from its own list in create() and from packs in
 * collect(), and the static lookups read the one storage set as the instance.
 */
#include "services/ZQVGameStorage.h"

#include "engine/Class.h"
#include "engine/Resources.h"
#include "engine/Utf8.h"
#include "ui/ZQVObject.h"

namespace ZQ::Modules::Prefab {
using engine::lowerCase;
namespace {

const engine::Class<ZQGameDescription> game =
    engine::Class<ZQGameDescription>("ZQ::Modules::Prefab::ZQGameDescription")
        .field("gameName", &ZQGameDescription::gameName)
        .field("isOffline", &ZQGameDescription::isOffline)
        .field("isCasinoGame", &ZQGameDescription::isCasinoGame)
        .field("isSlotGame", &ZQGameDescription::isSlotGame)
        .field("serverVersion", &ZQGameDescription::serverVersion)
        .field("clientVersion", &ZQGameDescription::clientVersion)
        .field("GameWindow", &ZQGameDescription::GameWindow)
        .optional("GameView", &ZQGameDescription::GameView)
        .optional("GameConventionView", &ZQGameDescription::GameConventionView);
const engine::Class<ZQGame> gameWithClass = engine::Class<ZQGame>("ZQ::Modules::Prefab::ZQGame")
                                                .base<ZQGameDescription>()
                                                .field("m_gameAdapterName", &ZQGame::m_gameAdapterName)
                                                .field("m_aiAdapterName", &ZQGame::m_aiAdapterName);
const engine::Class<ZQVGameStorage> declaration =
    engine::Class<ZQVGameStorage>("ZQ::Modules::Prefab::ZQVGameStorage").field("games", &ZQVGameStorage::games);

// Skips empty entries. A game whose handle is already known replaces the earlier one.
void add(std::map<std::string, ZQVGameStorage::Description>& games, const ZQVGameStorage::Description& game) {
    if (game) games[lowerCase(game->gameName)] = game;
}

}  // namespace

std::map<std::string, std::function<ZQGame::Game()>>& ZQGame::makers() {
    // Built on first use, because Adapter objects register during static initialisation, where the
    // order between source files is not fixed.
    static std::map<std::string, std::function<Game()>> makers;
    return makers;
}

ZQGame::Game ZQGame::make(const std::string& name) {
    // Set even if no class has that name and the result is null.
    g_type = name;
    const auto found = makers().find(name);
    return found == makers().end() ? nullptr : found->second();
}

// The result belongs to the storage's entry, so callers must not delete it.
ZQGameDescription* ZQVGameStorage::getGameDescription(const std::string& name) {
    if (!m_instance) return nullptr;
    const auto found = m_instance->m_games.find(name);
    return found == m_instance->m_games.end() ? nullptr : found->second.get();
}

void ZQVGameStorage::create() {
    // Drops collected games too, so collect() has to come after create().
    m_games.clear();
    for (const Description& game : games) add(m_games, game);
}

void ZQVGameStorage::collect(const std::string& pack) {
    for (std::string& name : engine::templates::names(engine::resources::inPack(pack, "games")))
        add(m_games, Description(std::move(name)));
}

}  // namespace ZQ::Modules::Prefab
