#include "game/adapters/ZQGames.h"

#include "app/ZQConfig.h"
#include "game/adapters/ZQAdapterCasino.h"
#include "game/adapters/ZQAdapterStandard.h"
#include "services/ZQVGameStorage.h"

namespace ZQ::Game {

std::shared_ptr<ZQAGame> ZQGames::createGame(const std::string& name) {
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

std::string ZQGames::versionForGameWithName(const std::string& name) {
    return serverVersionForGameWithName(name) + ",0.0," + clientVersionForGameWithName(name);
}

std::shared_ptr<IZQAdapter> ZQAdapterCreator::adapter(const std::string& gameName) {
    if (ZQConfig::isOfflineGame(gameName)) return nullptr;
    std::shared_ptr<TableAdapter> made;
    if (ZQConfig::isSlotGame(gameName))
        made = std::make_shared<ZQAdapterSlot>(gameName);
    else if (ZQConfig::isCasinoGame(gameName))
        made = std::make_shared<ZQAdapterCasino>(gameName);
    else
        made = std::make_shared<ZQAdapterStandard>(gameName);
    made->logMsg(fmt::format("{} for handle {}", made->className(), gameName));
    return made;
}

}  // namespace ZQ::Game
