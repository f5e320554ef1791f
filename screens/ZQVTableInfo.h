#pragma once
#include "core/Names.h"
#include "engine/Template.h"
#include "models/ZQMConvention.h"
#include "ui/ZQVObject.h"

class IZQNavbarSegue;
class ZQSRoomQuick;
class ZQVBigTable;
class ZQVLoader;
class ZQVScrollCellHolder;
class ZQVTableInfoSectionCell;
namespace engine {
class Image;
class Text;
}  // namespace engine

/// A panel inside other views: what there is to know of a room, or of one of its tables. It shows its owner's own
/// table, which the owner keeps up to date: the panel only draws anew when something was said of it.
class ZQVTableInfo : public ZQVObject {
public:
    void onStart() override;
    void onRetire() override;

    /// Only a room's screen is asked to open the table.
    void createTableInfo(std::shared_ptr<ZQMTable> table, IZQNavbarSegue* scene);
    /// Back to the room.
    void clearTableInfo();
    void unsignUpdate();
    void switchViewToTableInfo(bool tableInfo);

    engine::Ref<engine::Object> bigTablePlace;
    engine::Template<ZQVObject> bigTablePrefab;
    engine::Ref<ZQVTableInfoSectionCell> conventionCell;
    engine::Ref<engine::Text> conventionCaption;
    engine::Ref<ZQVBigTable> m_bigTable;
    ZQMConvention::Rows m_convention;
    /// The game's handle, set by the owner before use.
    std::string m_gameName;
    bool m_isDeletedTable = false, m_isInTableInfo = false;
    engine::Ref<ZQSRoomQuick> m_scene;
    std::shared_ptr<ZQMTable> m_table;
    engine::Ref<ZQVTableInfoSectionCell> playersCell;
    engine::Ref<engine::Text> roomInfoConventionLabel, roomInfoLabel, roomInfoPlayersLabel,
        roomInfoTableCreateInvitationLabel, roomInfoTableCreateInvitationLabel2, roomInfoWatchersLabel;
    engine::Ref<engine::Object> roomInfoView;
    engine::Template<ZQVObject> tableInfoConventionCellPrefab;
    engine::Ref<ZQVLoader> tableInfoLoader;
    engine::Template<ZQVObject> tableInfoUserCellPrefab;
    engine::Ref<engine::Object> tableInfoView;
    engine::Ref<ZQVTableInfoSectionCell> watcherCell;
    engine::Ref<engine::Image> m_status;
    engine::Ref<engine::Text> m_statusText;

private:
    std::string gameTitle(const char* key, const std::string& more = {}) const;
    /// The table's status and its number, or the number alone.
    std::string conventionTitle(const char* word) const;
    void readConvention();
    IZQNavbarSegue* opener() const;
    void doCreateTableInfo();
    void signUpdate();
    void sendTableInfo();
    void reload();
    void reloadSoon();
    void reloadBigTable();
    void reloadPlayers();
    void reloadWatchers();
    void reloadConvention();
    void setStatus();
    void onTableInfo(ZQEvent& o);
    void onTableStatus(ZQEvent& e);
    void onRoomUpdate(ZQEvent& o);
    void onTableUpdate(ZQEvent& o);

    /// The push that is followed for the table.
    std::vector<std::string> followed_;
};
