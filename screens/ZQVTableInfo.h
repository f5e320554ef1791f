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

/// A panel inside other views, with details of a room, or of one of its tables. The table belongs to the panel's owner,
/// who keeps it up to date. The panel only draws it again after a push about it.
class ZQVTableInfo : public ZQVObject {
public:
    void onStart() override;
    void onRetire() override;

    /// `scene` is asked to open the table only if it is a room's screen.
    void createTableInfo(std::shared_ptr<ZQMTable> table, IZQNavbarSegue* scene);
    /// Shows the room again.
    void clearTableInfo();
    void unsignUpdate();
    void switchViewToTableInfo(bool tableInfo);

    engine::WeakRef<engine::Object> bigTablePlace;
    engine::Template<ZQVObject> bigTablePrefab;
    engine::WeakRef<ZQVTableInfoSectionCell> conventionCell;
    engine::WeakRef<engine::Text> conventionCaption;
    engine::WeakRef<ZQVBigTable> m_bigTable;
    ZQMConvention::Rows m_convention;
    /// The game's handle, set by the owner before use.
    std::string m_gameName;
    bool m_isDeletedTable = false, m_isInTableInfo = false;
    engine::WeakRef<ZQSRoomQuick> m_scene;
    std::shared_ptr<ZQMTable> m_table;
    engine::WeakRef<ZQVTableInfoSectionCell> playersCell;
    engine::WeakRef<engine::Text> roomInfoConventionLabel, roomInfoLabel, roomInfoPlayersLabel,
        roomInfoTableCreateInvitationLabel, roomInfoTableCreateInvitationLabel2, roomInfoWatchersLabel;
    engine::WeakRef<engine::Object> roomInfoView;
    engine::Template<ZQVObject> tableInfoConventionCellPrefab;
    engine::WeakRef<ZQVLoader> tableInfoLoader;
    engine::Template<ZQVObject> tableInfoUserCellPrefab;
    engine::WeakRef<engine::Object> tableInfoView;
    engine::WeakRef<ZQVTableInfoSectionCell> watcherCell;
    engine::WeakRef<engine::Image> m_status;
    engine::WeakRef<engine::Text> m_statusText;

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

    /// The events of the pushes about the table that it has subscribed to.
    std::vector<std::string> followed_;
};
