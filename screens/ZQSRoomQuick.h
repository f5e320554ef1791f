#pragma once
#include "screens/TableQuestions.h"
#include "screens/TableScene.h"

class ZQVQuickCollection;
class ZQVTableInfo;
namespace ZQ::Models {
class ZQPMRoom;
}
using ZQ::Models::ZQPMRoom;
namespace engine {
class Image;
class ScrollView;
}  // namespace engine

/// A room: its tables, kept up to date by the server's pushes, details of the chosen one, and the ways to play.
class ZQSRoomQuick : public TableScene {
public:
    using TableScene::onAwake;
    void onAwake() override;
    void onSleep() override;
    void onWake() override;
    void onDisconnect() override { onSleep(); }
    void onReconnect() override { onWake(); }
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void OnZQSceneHideBegin() override;
    void OnZQSceneClose() override;
    void OnZQSceneDestroy() override;
    void onNavbarBackButtonPress() override;
    void onNavbarOption1ButtonPress() override;
    std::string gameHandle() const override;

    void updateLocationCreate() override {}
    void updateLocationPlay() override {}
    void updateLocationPlayPass() override {}
    void updateLocationWatch() override {}
    void updateLocationWatchPass() override {}
    void updateLocationInfo() override { visit_.stay(); }
    void onWatch() override;
    void onJoin() override;
    void onTableInfo() override;
    void doOpen(const std::shared_ptr<ZQMTable>& table) override;

    void onAnyPlacesTouch() { filterTouch(0, false); }
    void onSuitableTouch() { filterTouch(1, false); }
    void onBlindsTouch() { filterTouch(2, false); }
    void onAnyPlacesLongTouch() { filterTouch(0, true); }
    void onSuitableLongTouch() { filterTouch(1, true); }
    void onBlindsLongTouch() { filterTouch(2, true); }
    void onCreateTouch() { create("ZQSBalance"); }
    void onCreateTouch2() { create("ZQSBank"); }
    void onQuickPlay();
    void onOrdersTouch();
    void showTops();

    /// Shows the table in the panel. Without `force` it does nothing if the panel shows this table already.
    void showTableInfo(const std::shared_ptr<ZQMTable>& table, bool force);
    void hideTableInfo();
    /// Called when the player closes the panel of the chosen table.
    void closeTableInfo();
    /// Updates what an empty list says.
    void updateTextInvintations();
    void OnZQSceneResize();

    engine::Template<ZQVObject> CellCollectionPrefab;
    engine::WeakRef<engine::ScrollView> CellCollectionPlace;
    engine::WeakRef<ZQVTableInfo> TableInfo;
    // The other set of buttons for the chosen table.
    engine::WeakRef<engine::Object> WatchButton2, WatchPassButton2, WatchLockButton2, JoinButton2, JoinPassButton2,
        JoinLockButton2;
    engine::WeakRef<engine::Text> CollectionInvitationLabel;
    engine::WeakRef<engine::Object> CollectionInvitationCreateButton;
    engine::WeakRef<engine::Text> CollectionInvitationCreateButtonLabel;
    engine::WeakRef<engine::Text> Filter1ButtonLabel, Filter2ButtonLabel, Filter3ButtonLabel;
    engine::WeakRef<engine::Image> Filter1Shine, Filter2Shine, Filter3Shine;
    engine::WeakRef<engine::Text> CreateButtonLabel, OrdersButtonLabel, PlayQuickButtonLabel;
    /// As wide as the scene, until that is wider than the content can use.
    engine::WeakRef<engine::Object> WrapperPlace;
    /// The three filters, and where they stand: above the tables, or beside them.
    engine::WeakRef<engine::Object> Filters, FiltersAbove, FiltersBeside;
    /// Whether the tables stand in three columns, by their bets.
    bool m_sortByColumns = false;

    engine::WeakRef<ZQVQuickCollection> m_collection;
    std::shared_ptr<ZQMRoom> m_room;
    std::shared_ptr<ZQPMRoom> m_proom;
    /// Whether the room has answered: from then on the server's pushes mean these tables.
    bool m_isInRoom = false;
    /// Whether this scene, the last one, waits for the answer to leaving the room.
    bool m_inDeathProcess = false;
    /// When the player was last sent to look after the balance.
    std::int64_t m_wasInRoom = 0;
    bool m_correctAspectRatio = false, m_applying = false;

protected:
    void updateButtonsStatus(const ZQMTable* table) override;

private:
    void placeFilters();
    bool isSupported() const;
    void returnToLobby();
    void follow();
    /// Requests the tables; if `enters`, also asks to be let in.
    void refresh(bool enters, std::string label = Waiting::oneMoment);
    void update();
    void showFilters();
    void showSelected(bool force);
    void filterTouch(std::size_t index, bool drop);
    void create(const char* poor);
    void play(bool watch);
    void onRoomEnter(ZQEvent& o);
    void onRoomInfo(ZQEvent& o);
    void showTables(const ZQDataPtr& tables);
    void onRoomUpdate(ZQEvent& o);
    void onBalance(ZQEvent& e);
    void onRoomLeave(ZQEvent& o);

    RoomVisit visit_;
};
