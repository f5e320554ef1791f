/*
 * Looks up a game's description by its handle to create the game or tell its versions, and picks
 * the adapter that its tables use. Unknown handles don't fail: they give a null game and the
 * version "1.0".
 */
#include "game/adapters/ZQGames.h"

#include "app/ZQConfig.h"
#include "game/adapters/ZQAdapterCasino.h"
#include "game/adapters/ZQAdapterStandard.h"
#include "services/ZQVGameStorage.h"

namespace ZQ::Game {

std::shared_ptr<ZQAGame> ZQGames::createGame(const std::string& name) {
    // The cast also yields null for a description that isn't a ZQGame and so can't create one.
    const auto* game = dynamic_cast<const ZQGame*>(ZQVGameStorage::getGameDescription(name));
    return game ? game->getNewGameAdapter() : nullptr;
}

std::string ZQGames::serverVersionForGameWithName(const std::string& name) {
    const auto* game = ZQVGameStorage::getGameDescription(name);
    return game ? game->serverVersion : "1.0";
}

std::string ZQGames::clientVersionForGameWithName(const std::string& name) {
    const auto* game = ZQVGameStorage::getGameDescription(name);
    return game ? game->clientVersion : "1.0";
}

// An unknown game gives "1.0,0.0,1.0".
std::string ZQGames::versionForGameWithName(const std::string& name) {
    return serverVersionForGameWithName(name) + ",0.0," + clientVersionForGameWithName(name);
}

std::shared_ptr<IZQAdapter> ZQAdapterCreator::adapter(const std::string& gameName) {
    if (ZQConfig::isOfflineGame(gameName)) return nullptr;
    std::shared_ptr<TableAdapter> adapter;
    // Slots are tested before casino games, so a handle that counts as both gets the slot adapter.
    if (ZQConfig::isSlotGame(gameName))
        adapter = std::make_shared<ZQAdapterSlot>(gameName);
    else if (ZQConfig::isCasinoGame(gameName))
        adapter = std::make_shared<ZQAdapterCasino>(gameName);
    else
        adapter = std::make_shared<ZQAdapterStandard>(gameName);
    adapter->logMsg(fmt::format("{} for handle {}", adapter->className(), gameName));
    return adapter;
}

}  // namespace ZQ::Game
