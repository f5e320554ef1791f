#pragma once
#include <bitset>
#include <vector>

#include "core/Names.h"
#include "engine/Template.h"
#include "ui/ZQVObject.h"

class ZQVDropdown;
class ZQVGameStatCell;
class ZQVStatCell;
namespace engine {
class Text;
}

/// The options of a drop-down: all games, or one from a list.
class GameChoice {
public:
    /// Fills the drop-down and chooses the game that is being played, or all games if it is not in the list. Returns
    /// the option that is chosen; 0, all games, without a drop-down.
    std::int32_t fill(ZQVDropdown* chooser, std::vector<std::string> handles);
    /// The game at this option; empty for all games.
    std::string handle(std::int32_t option) const;

private:
    std::vector<std::string> handles_;
};

/// Whether a game belongs to this choice. An empty handle stands for all games that the build offers.
bool isWanted(std::int32_t gameId, const std::string& handle);

/// How a player fares: game by game, and against each opponent.
class StatPanel : public ZQVObject {
public:
    /// Asks the server until the data has come once.
    void open(const std::shared_ptr<ZQMUser>& user);
    void onStatChange(std::int32_t option);
    void onGameStatChange(std::int32_t option);
    void onStatGameTouch() { showGames(true); }
    void onGameStatTouch() { showGames(false); }

    engine::WeakRef<engine::Object> statGameTab, gameStatTab, statGameSelection, gameStatSelection;
    engine::WeakRef<engine::Object> statPlace, gameStatPlace;
    engine::WeakRef<ZQVDropdown> statDropdown, gameStatDropdown;
    engine::WeakRef<engine::Text> emptyLabel;
    std::vector<engine::Template<ZQVStatCell>> statPrefab;
    std::vector<engine::Template<ZQVGameStatCell>> gameStatPrefab;

private:
    void showGames(bool games);
    void onUserStat(ZQEvent& e);
    void onUserGameStat(ZQEvent& e);
    enum Part { Games, Opponents };
    void came(const ZQEvent& e, Part part);
    std::vector<std::int32_t> games() const;

    std::shared_ptr<ZQMUser> m_user;
    std::bitset<2> come_;
    bool m_isStat = false;
    GameChoice stat_, gameStat_;
};
