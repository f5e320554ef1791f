#pragma once
#include <map>
#include <vector>

#include "core/Names.h"
#include "engine/Geometry.h"
#include "ui/ZQVSceneBase.h"

namespace engine {
class GridLayout;
class Text;
}  // namespace engine
namespace ZQ::Models {
class ZQMCategory;
}
using ZQ::Models::ZQMCategory;
class ZQVCategoryCell;

/// One category of the lobby as a grid of tiles, each a category or a room with the number of people in it, which the
/// server keeps current. A press leads to what the tile stands for. Its context is the category.
class ZQSCategory : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    // Earlier requests aren't answered any more, and the server didn't send the changes meanwhile.
    void onWake() override { gameList(); }
    void onReconnect() override { gameList(); }
    void onScreen(float screenWidth, float screenHeight) override { fitCells(); }
    void onHardBackButtonPress() override;

    virtual void updateCells();
    /// Takes entries of the server, "game.room:people,…".
    virtual void updateInfo(const std::vector<std::string>& rooms);
    virtual void onCellPress(ZQVCategoryCell& cell);
    /// Requests the number of people in each room.
    virtual void gameList();

    /// Null for a template that is no tile.
    ZQVCategoryCell* CreateCell(ZQVObject* prefab);

    // Download a game that the device lacks. Except on a PC, the player is told its size first, and can refuse.
    void downloadGame();
    void doDownloadGame();
    void onSize(ZQEvent& e);
    void onSceneAssetLoad(ZQEvent& e);

    void showExternalModal();
    void showExternalModal1();

    /// The tiles by a category's key, or a room's "game.room".
    std::map<std::string, engine::WeakRef<ZQVCategoryCell>> m_menuElems;
    engine::WeakRef<ZQVObject> categoryCellPrefab, roomCellPrefab, emptyCellPrefab;
    /// GridLayOutGroup gives the cells their size. scalableGrid, if there is one, holds them and may be longer.
    engine::WeakRef<engine::GridLayout> GridLayOutGroup, scalableGrid;
    /// Columns and rows of a wide screen; a tall one has them the other way round.
    engine::Vec2 grid{1};
    engine::WeakRef<engine::Text> m_playersCount;
    std::shared_ptr<ZQMRoom> m_downloadRoom;
    std::string m_externalPath;
    std::shared_ptr<ZQMCategory> m_category;

    /// The chips that a player needs to be let to a table, in hundredths of a chip.
    static constexpr std::int64_t fare = 2500;
    /// Whether the player has these chips.
    static bool isFare();

protected:
    void openTable(const std::string& handle);
    /// Opens another target in the page that hosts the client, or the scene `failure` when there is none.
    void showTarget(const std::string& parent, const std::string& target, const std::optional<std::string>& context,
                    const char* failure);

private:
    void fitCells();
    void openCategory(const std::shared_ptr<ZQMCategory>& category);
    void openScript(const ZQMCategory& category);
    void openRoom(const std::shared_ptr<ZQMRoom>& room);
    /// Goes straight to a table of the room's game.
    void openTunnel(const std::shared_ptr<ZQMRoom>& room);
    void fetch(const std::shared_ptr<ZQMRoom>& room);
    bool isChosen(const ZQEvent& e) const;
    void onGameList(ZQEvent& e);
    void onGameListUpdate(ZQEvent& e);
    void onContactEvent(ZQEvent& e);

    engine::WeakRef<ZQ::Modules::Navigator::ZQVLayout> downloading_;
};
