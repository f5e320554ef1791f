#pragma once
#include "screens/TableQuestions.h"
#include "screens/TableScene.h"

class ZQVBigTable;
class ZQVScrollCellHolder;
class ZQVTableInfoSectionCell;

/// All about one table: who plays and who watches, its rules in words, and the ways to it. It keeps a copy of the
/// table, up to date by the server's pushes about the room or, while the player sits there, about the table.
class ZQSTableInfo : public TableScene {
public:
    void onSleep() override { eventUnsignAll(); }
    void onWakeTry() override { follow(); }
    void onWake() override;
    void onDisconnect() override { onSleep(); }
    void onReconnectTry() override { onWakeTry(); }
    void onReconnect() override { onWake(); }
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void OnZQSceneHideBegin() override;
    void OnZQSceneDestroy() override;
    std::string gameHandle() const override;

    void updateLocationCreate() override { visit_.again(); }
    void updateLocationPlay() override { updateLocationCreate(); }
    void updateLocationPlayPass() override {}
    void updateLocationWatch() override { updateLocationCreate(); }
    void updateLocationWatchPass() override {}
    void updateLocationInfo() override {}
    void open(const std::shared_ptr<ZQMTable>& table) override;
    void onWatch() override;
    void onJoin() override;
    void onTableInfo() override {}

    engine::WeakRef<engine::Text> Caption, CaptionAdd;
    engine::WeakRef<engine::Object> bigTablePlace;
    engine::Template<ZQVObject> bigTablePrefab;
    engine::WeakRef<ZQVBigTable> m_bigTable;
    engine::WeakRef<ZQVTableInfoSectionCell> playersCell, watcherCell, conventionCell;
    engine::Template<ZQVObject> tableInfoConventionCellPrefab;
    engine::Template<ZQVObject> tableInfoUserCellPrefab;
    engine::WeakRef<engine::Image> m_status;
    engine::WeakRef<engine::Text> m_statusText;
    /// Shown in place of a table that is not there any more.
    engine::WeakRef<engine::Object> m_gone;
    std::shared_ptr<ZQMTable> m_table;
    /// Whether the server has answered: from then on its pushes mean this table.
    bool m_isInTableInfo = false;
    bool m_isDeletedTable = false;
    ZQMConvention::Rows m_convention;

private:
    void follow();
    void sendTableInfo();
    void clearTableInfo();
    void setDeleted(bool deleted);
    void reload();
    void reloadTitle();
    void reloadBigTable();
    void reloadPlayers();
    void reloadWatchers();
    void reloadConvention();
    void setStatus();
    void onRoomEnter(ZQEvent& o);
    void onTableInfo(ZQEvent& o);
    void onRoomUpdate(ZQEvent& o);
    void onTableUpdate(ZQEvent& o);
    void onSeatLost(ZQEvent& o);
    void onBalance(ZQEvent& e);

    RoomVisit visit_;
};
