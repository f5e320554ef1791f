/*
 * Runs the scene of one room. Opening takes the room from the context, joins or enters it through
 * visit_ and asks the server for the tables. The answer fills m_room and sets m_isInRoom, which
 * lets later pushes through to the models, the cells and the panel. m_proom holds the filters and
 * the selection, so the list, the panel and the invitation are redrawn from it after a filter
 * changes. Playing and watching go through play and doOpen, which checks the balance. Hiding,
 * sleeping and closing clear m_isInRoom, and pushes are then dropped until a new answer arrives.
 */
#include "screens/ZQSRoomQuick.h"

#include "app/ZQConfig.h"
#include "app/ZQVRoot.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Layout.h"
#include "engine/Parts.h"
#include "engine/ScrollView.h"
#include "models/ZQMRoom.h"
#include "models/ZQPMFilter.h"
#include "models/ZQPMRoom.h"
#include "screens/ZQVBigTable.h"
#include "screens/ZQVQuickCollection.h"
#include "screens/ZQVQuickTableCell.h"
#include "screens/ZQVTableInfo.h"
#include "services/ZQAssetStorage.h"
#include "ui/Errors.h"
#include "ui/Labels.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVWindowChange.h"

static const auto declaration =
    engine::Class<ZQSRoomQuick>("ZQSRoomQuick")
        .base<TableScene>()
        .field("CellCollectionPrefab", &ZQSRoomQuick::CellCollectionPrefab)
        .field("CellCollectionPlace", &ZQSRoomQuick::CellCollectionPlace)
        .field("TableInfo", &ZQSRoomQuick::TableInfo)
        .optional("WatchButton2", &ZQSRoomQuick::WatchButton2)
        .optional("WatchPassButton2", &ZQSRoomQuick::WatchPassButton2)
        .optional("WatchLockButton2", &ZQSRoomQuick::WatchLockButton2)
        .optional("JoinButton2", &ZQSRoomQuick::JoinButton2)
        .optional("JoinPassButton2", &ZQSRoomQuick::JoinPassButton2)
        .optional("JoinLockButton2", &ZQSRoomQuick::JoinLockButton2)
        .field("CollectionInvitationLabel", &ZQSRoomQuick::CollectionInvitationLabel)
        .field("CollectionInvitationCreateButton", &ZQSRoomQuick::CollectionInvitationCreateButton)
        .field("CollectionInvitationCreateButtonLabel", &ZQSRoomQuick::CollectionInvitationCreateButtonLabel)
        .field("Filter1ButtonLabel", &ZQSRoomQuick::Filter1ButtonLabel)
        .field("Filter2ButtonLabel", &ZQSRoomQuick::Filter2ButtonLabel)
        .inSomeTemplate("Filter3ButtonLabel", &ZQSRoomQuick::Filter3ButtonLabel)
        .inSomeTemplate("Filter1Shine", &ZQSRoomQuick::Filter1Shine)
        .inSomeTemplate("Filter2Shine", &ZQSRoomQuick::Filter2Shine)
        .inSomeTemplate("Filter3Shine", &ZQSRoomQuick::Filter3Shine)
        .inSomeTemplate("CreateButtonLabel", &ZQSRoomQuick::CreateButtonLabel)
        .optional("OrdersButtonLabel", &ZQSRoomQuick::OrdersButtonLabel)
        .inSomeTemplate("PlayQuickButtonLabel", &ZQSRoomQuick::PlayQuickButtonLabel)
        .inSomeTemplate("WrapperPlace", &ZQSRoomQuick::WrapperPlace)
        .inSomeTemplate("Filters", &ZQSRoomQuick::Filters)
        .inSomeTemplate("FiltersAbove", &ZQSRoomQuick::FiltersAbove)
        .inSomeTemplate("FiltersBeside", &ZQSRoomQuick::FiltersBeside)
        .field("m_sortByColumns", &ZQSRoomQuick::m_sortByColumns)
        .operation("onAnyPlacesTouch", &ZQSRoomQuick::onAnyPlacesTouch)
        .operation("onSuitableTouch", &ZQSRoomQuick::onSuitableTouch)
        .operation("onBlindsTouch", &ZQSRoomQuick::onBlindsTouch)
        .operation("onAnyPlacesLongTouch", &ZQSRoomQuick::onAnyPlacesLongTouch)
        .operation("onSuitableLongTouch", &ZQSRoomQuick::onSuitableLongTouch)
        .operation("onBlindsLongTouch", &ZQSRoomQuick::onBlindsLongTouch)
        .operation("onCreateTouch", &ZQSRoomQuick::onCreateTouch)
        .operation("onCreateTouch2", &ZQSRoomQuick::onCreateTouch2)
        .operation("onQuickPlay", &ZQSRoomQuick::onQuickPlay)
        .operation("onOrdersTouch", &ZQSRoomQuick::onOrdersTouch)
        .operation("showTops", &ZQSRoomQuick::showTops)
        .operation("closeTableInfo", &ZQSRoomQuick::closeTableInfo);

// Hundredths of a chip. Below the first nobody plays; below the second the list's invitation speaks of the balance.
static constexpr std::int64_t poor = 2500, modest = 10000;
/// For how long a poor player is not asked again to look after the balance, in milliseconds.
static constexpr std::int64_t askedForBalance = 600000;
/// The error that the player reads when a room could not be entered.
static constexpr std::int64_t roomIsClosed = 20008;
/// From the proportion `widest` of width to height on, the content is at most wrapperWidth wide, in the canvas' units,
/// and stands in the middle.
static constexpr float widest = 1.777777f, wrapperWidth = 2048;
/// From this width and height on, the filters stand beside the tables. Tables may then get as low as lowestTable, so
/// that two rows are in view.
static constexpr float wideEnough = 1900, highEnough = 800, lowestTable = 300;

// Read from the session at each call, in the same hundredths as poor and modest: 2500 here means
// 25 chips.
static std::int64_t balance() {
    return ZQApplication::app()->session()->balance();
}

std::string ZQSRoomQuick::gameHandle() const {
    return m_room ? m_room->m_handle : "";
}

void ZQSRoomQuick::onAwake() {
    TableScene::onAwake();
    m_inDeathProcess = false;
    auto* window = get<ZQVWindowChange>();
    // Without this part no resize is followed, and the wrapper keeps the layout its template gave
    // it.
    if (!window) return;
    window->windowResizeEvent.connect(this, &ZQSRoomQuick::OnZQSceneResize);
    // True stands for a wrapper stretched over the whole width, the state that OnZQSceneResize
    // compares with. If that already fits the first size, nothing is changed.
    m_correctAspectRatio = true;
    m_applying = false;
    OnZQSceneResize();
}

/// Puts the filters above the tables, or beside them in a large window: then two rows of tables are in view.
void ZQSRoomQuick::placeFilters() {
    // Both limits must be met: 1920 by 1080 puts the filters beside the tables, while 1920 by 700
    // leaves them above.
    const bool beside = transform().width() >= wideEnough && transform().height() >= highEnough && FiltersBeside;
    // A resize may come before OnZQSceneCreate has made the collection. That is why
    // OnZQSceneCreate calls placeFilters again once the grid exists.
    if (auto* tables = m_collection ? m_collection->get<engine::GridLayout>() : nullptr) {
        tables->minCellHeight = beside ? lowestTable : 0;
        tables->changed();
    }
    // Templates without these three places keep their filters where they are; only the height of
    // the cells was adjusted.
    if (!Filters || !FiltersAbove || !FiltersBeside) return;
    Filters->setParent(beside ? FiltersBeside : FiltersAbove);
    FiltersAbove->setActive(!beside);
    FiltersBeside->setActive(beside);
}

void ZQSRoomQuick::OnZQSceneResize() {
    placeFilters();
    // m_applying stops a nested call while the wrapper is being changed, and the check of the
    // height prevents a division by zero.
    if (m_applying || !WrapperPlace || transform().height() <= 0) return;
    // At 1600 by 1200 the proportion is 1.33, so the content takes the whole width. 1920 by 1080
    // gives 1.7777778, just over the limit, and counts as wide; with a scale of 1 its width is
    // min(1920, 2048) = 1920. At 2400 by 1200 it is cut to 2048.
    const bool whole = transform().width() / transform().height() < widest;
    const float width = whole ? 0 : std::min(transform().width(), wrapperWidth / ZQVRoot::barSceneScale());
    engine::Transform& wrapper = WrapperPlace->transform();
    // The width is compared too, because a wide window can change its size without crossing the
    // limit.
    if (whole == m_correctAspectRatio && wrapper.sizeDelta().x == width) return;
    m_applying = true;
    // With anchors at 0 and 1 a size delta of 0 fills the parent. With both at 0.5 the delta is
    // the width itself, centred on the pivot.
    wrapper.setAnchors({whole ? 0 : 0.5f, wrapper.anchorMin().y}, {whole ? 1 : 0.5f, wrapper.anchorMax().y});
    wrapper.setPivot({0.5f, wrapper.pivot().y});
    wrapper.setSizeDelta({width, 0});
    m_correctAspectRatio = whole;
    m_applying = false;
}

void ZQSRoomQuick::OnZQSceneCreate() {
    TableScene::OnZQSceneCreate();
    m_collection = CellCollectionPrefab->instantiate<ZQVQuickCollection>(&CellCollectionPlace->object());
    // The collection needs its scene and place before the scroll view reports movement to it, and
    // placeFilters needs its grid.
    if (m_collection) {
        m_collection->m_scene = this;
        m_collection->m_cellCollectionPlace = &CellCollectionPlace->object();
        CellCollectionPlace->content = &m_collection->object();
        CellCollectionPlace->moved.connect(m_collection.get(), &ZQVQuickCollection::onMoved);
        placeFilters();
    }
    setTexts({{Filter1ButtonLabel, "filters.FilterPlacesAll"},
              {Filter2ButtonLabel, "filters.FilterNardidMarsAll"},
              {Filter3ButtonLabel, "filters.FilterBetsAll"},
              {CreateButtonLabel, "quick.CreateButtonLabel"},
              {OrdersButtonLabel, "quick.OrdersButtonLabel"},
              {PlayQuickButtonLabel, "quick.PlayQuickButtonLabel"},
              {CollectionInvitationLabel, "quick.CollectionTextInvitation"},
              {CollectionInvitationCreateButtonLabel, "quick.CollectionTableCreateButton"}});
    // An empty list says nothing until the tables have arrived; updateTextInvintations then
    // decides whether the invitation shows.
    setActive(CollectionInvitationLabel, false);
    if (CollectionInvitationCreateButton) CollectionInvitationCreateButton->setActive(false);
    // A stand-by model until OnZQSceneOpen takes the real room. OnZQSceneDestroy uses m_room
    // without a check, so it must not stay null.
    if (!m_room) m_room = ZQMRoom::zqRoom();
    // The number of columns is fixed when this model is made; changing m_sortByColumns afterwards
    // has no effect on it.
    if (!m_proom) m_proom = std::make_shared<ZQPMRoom>(m_sortByColumns ? ZQPMRoom::threeColumns : ZQPMRoom::oneColumn);
    m_isInRoom = false;
}

void ZQSRoomQuick::OnZQSceneOpen() {
    // The context holds either a shared room or a string from which a room is made; with neither,
    // the string is empty.
    m_room = context().share<ZQMRoom>();
    if (!m_room) m_room = std::make_shared<ZQMRoom>(context().as<std::string>(std::string()));
    // The filters and the selection must refer to the new room before any answer fills its tables.
    m_proom->m_room(m_room);
    if (TableInfo) TableInfo->m_gameName = m_room->m_handle;
    if (balance() < poor && ZQCommon::now() - m_wasInRoom > askedForBalance) {
        // The time is noted before leaving, so a player who returns within ten minutes with, say,
        // 2000 is let in and not sent off again.
        m_wasInRoom = ZQCommon::now();
        m_navigator->gotoScene("ZQSBalance");
        return;
    }
    if (!isSupported()) return returnToLobby();
    m_isInRoom = false;
    // If join succeeds the player is inside already and only the tables are requested; otherwise
    // the request also enters the room.
    const bool enters = !visit_.join(m_room->m_handle, m_room->m_id());
    setCaption(localizable("games." + m_room->m_handle));
    refresh(enters);
    if (auto* table = find<ZQVBigEmptyTable>()) table->start(*m_room);
}

// False only for a game that is implemented but not included and whose assets are not available as
// DLC. A handle that is not implemented passes here.
bool ZQSRoomQuick::isSupported() const {
    const std::string& handle = m_room->m_handle;
    if (ZQConfig::isIncludedGame(handle) || !ZQConfig::isImplementedGame(handle, {})) return true;
    const auto* assets = ZQApplication::app()->assets();
    return assets->isDlc() && assets->hasAvailableAsset(handle, "game");
}

// Ends an opening before refresh, so no tables are requested: the server is told of the return to
// the lobby with both room filters at "all", and the scenes above ZQSLobby are popped.
void ZQSRoomQuick::returnToLobby() {
    logErr("OnZQSceneOpen Game is not supported!");
    m_isInRoom = true;
    visit_.begin(m_room->m_handle, m_room->m_id());
    auto data = zqData("data");
    data->attrAdd("room.currency", "all");
    data->attrAdd("room.type", "all");
    ZQApplication::app()->session()->sendServer("/lobby/lobby_return", data);
    m_navigator->scenePopTo({"ZQSLobby"});
}

// The path comes from m_room, so the room must be set first. onSleep drops these signs, and onWake
// needs this call to get pushes again.
void ZQSRoomQuick::follow() {
    eventSign(m_room->m_path + "/room_update", &ZQSRoomQuick::onRoomUpdate);
    eventSign(ZQSession::eventBalanceUpdate, &ZQSRoomQuick::onBalance);
}

// Signs for pushes first and asks afterwards. On opening and waking, a push that overtakes the
// answer is dropped by m_isInRoom, and the answer brings the tables.
void ZQSRoomQuick::refresh(bool enters, std::string label) {
    follow();
    // Captures the scene and not the room, so a request that is sent again reads the handle and id
    // that m_room has then.
    const auto enter = [this] { visit_.enter(m_room->m_handle, m_room->m_id(), this, &ZQSRoomQuick::onRoomEnter); };
    const auto look = [this] {
        ZQApplication::app()->session()->sendServer("/lobby/room_info2", roomQuestion(m_room->m_handle, m_room->m_id()),
                                                    this, &ZQSRoomQuick::onRoomInfo);
    };
    // The two lambdas have different types, so one is converted explicitly to give the choice a
    // common type.
    ask(enters ? Waiting::Call(enter) : look, std::move(label));
}

// An answer may come when the player has gone on to another scene. It then says nothing about what is in view, and the
// next opening asks anew.
void ZQSRoomQuick::onRoomEnter(ZQEvent& o) {
    if (!isOpened()) return;
    answered();
    const auto answer = answerOf(o);
    if (!answer) {
        logErr("onRoomEnter errorHasOccured - " + errorOf(o));
        // The failed entry must not count as a visit, or a later join could take the player for
        // someone inside.
        visit_.forget();
        if (!isInView()) return;  // the player is on the way to another scene
        m_navigator->sceneBack(false);
        showError(roomIsClosed);
        return;
    }
    showTables(answer->node("tables"));
}

void ZQSRoomQuick::onRoomInfo(ZQEvent& o) {
    if (!isOpened()) return;
    const auto answer = answerOf(o);
    if (!answer) {
        logErr("onRoomInfo errorHasOccured - " + errorOf(o));
        // The wait is not ended here, since refresh asks at once. This cannot go round in circles:
        // a failed entry ends in onRoomEnter, which does not ask again.
        return refresh(true);  // the answer to entering has the tables, too
    }
    answered();
    showTables(answer->node("room.tables"));
}

// Both answers end here. The models are filled before m_isInRoom opens the way for pushes, which
// change single tables, and before update draws the list.
void ZQSRoomQuick::showTables(const ZQDataPtr& tables) {
    m_room->updateTableModelsByData(tables);
    m_isInRoom = true;
    update();
    if (Competition) Competition->showGame(m_room->m_handle);
}

void ZQSRoomQuick::onRoomUpdate(ZQEvent& o) {
    if (!m_isInRoom) return;
    const RoomUpdate update(o);
    // The server sends "table_set" for new tables, too.
    if (!update.table || update.is("table_add")) return;
    const std::int32_t id = update.table->attrInt("id");
    const auto known = m_room->m_tables.find(id);
    // Must be known before the model is updated, because that may add the table to m_tables and
    // the id would no longer look new.
    const bool isNew = known == m_room->m_tables.end();
    std::shared_ptr<ZQMTable> table;
    if (update.is("table_del")) {
        // A table that was never listed has no model or cell to remove.
        if (isNew) return;
        // This copy keeps the table alive after erase, which also makes the iterator invalid; the
        // collection and the selection check still need the table.
        table = known->second;
        m_room->m_tables.erase(known);
        if (m_collection) m_collection->deleteTable(table);
    } else {
        // Filled by the model update and handed on, so that the cell knows whether the number of
        // free places has changed.
        bool placesFreeChanged = false;
        table = m_room->updateTableModelByData(update.table, placesFreeChanged);
        if (m_collection) isNew ? m_collection->addTable(table) : m_collection->updateTable(table, placesFreeChanged);
    }
    updateTextInvintations();
    // The buttons belong to the selected table, so a push about another one leaves them alone.
    if (m_proom->isSelect(table)) updateButtonsStatus(table.get());
}

/// A player with more chips, or fewer, can play at other tables.
void ZQSRoomQuick::onBalance(ZQEvent&) {
    if (!m_isInRoom || !m_collection) return;
    for (auto* cell : m_collection->finds<ZQVQuickTableCell>()) cell->update(false);
    // Forced, because the panel shows this same table already and would otherwise skip the update,
    // although the balance decides what is possible there.
    showSelected(true);
    updateTextInvintations();
}

// The order matters: the filters are reset before their names are shown, and the list is rebuilt
// before the panel and the invitation ask which tables are presented.
void ZQSRoomQuick::update() {
    if (!m_collection) return;
    m_collection->resetFilters();
    showFilters();
    m_collection->update();
    showSelected(true);
    updateTextInvintations();
}

/// Shows the selected table in the panel. While a filter hides that table, the panel is empty: its buttons would do
/// nothing.
void ZQSRoomQuick::showSelected(bool force) {
    if (!m_proom->isAnySelect()) return;
    const auto selected = m_proom->tableSelect();
    selected ? showTableInfo(selected, force) : hideTableInfo();
}

void ZQSRoomQuick::showFilters() {
    engine::Text* const labels[] = {Filter1ButtonLabel, Filter2ButtonLabel, Filter3ButtonLabel};
    engine::Image* const shines[] = {Filter1Shine, Filter2Shine, Filter3Shine};
    // Goes no further than the shorter of the two lists. With two filters, the third label and
    // shine are left untouched.
    for (std::size_t i = 0; i < std::min(m_proom->m_filters.size(), std::size(labels)); ++i) {
        ZQPMFilter& filter = *m_proom->m_filters[i];
        setText(labels[i], filter.getName());
        // A filter in state 0 has no shine; any other state shows it fully.
        if (shines[i]) shines[i]->setAlpha(filter.m_currentStateOfTheContent ? 1 : 0);
    }
}

// A touch moves the filter on with changeFilter and a long touch drops it. Either way the result
// is saved before the list is built again.
void ZQSRoomQuick::filterTouch(std::size_t index, bool drop) {
    // A template may have a button for a filter that this room lacks; touching it does nothing.
    if (!m_collection || index >= m_proom->m_filters.size()) return;
    ZQPMFilter& filter = *m_proom->m_filters[index];
    drop ? m_proom->dropFilter(filter) : m_proom->changeFilter(filter);
    m_proom->saveFilter();
    // 1 is the top of the list. The horizontal position is kept, so the player stays at the same
    // column.
    CellCollectionPlace->setNormalizedPosition({CellCollectionPlace->normalizedPosition().x, 1});
    showFilters();
    m_collection->update();
    // Not forced: if the selected table is still presented and in the panel, its details need no
    // rebuilding.
    showSelected(false);
    updateTextInvintations();
}

void ZQSRoomQuick::showTableInfo(const std::shared_ptr<ZQMTable>& table, bool force) {
    const auto* shown = TableInfo ? TableInfo->m_table.get() : nullptr;
    // Compares ids and not pointers, so another model of the same table also counts as shown.
    if (!force && shown && shown->m_id() == table->m_id()) return;
    if (TableInfo) TableInfo->createTableInfo(table, this);
    updateButtonsStatus(table.get());
}

void ZQSRoomQuick::hideTableInfo() {
    if (TableInfo) TableInfo->clearTableInfo();
    updateButtonsStatus(nullptr);
}

void ZQSRoomQuick::closeTableInfo() {
    // The selection goes first; otherwise the next showSelected would fill the panel again with
    // the table just closed.
    m_proom->dropSelection();
    if (m_collection) m_collection->deSelectCells();
    hideTableInfo();
}

// The list also counts as empty when the filters hide all tables. With 2400 both texts speak of
// the balance; with 6000 only the label does, and the button offers a new table; from 10000 on
// both are the ordinary ones.
void ZQSRoomQuick::updateTextInvintations() {
    const bool empty = m_proom->m_presentationTables->count() == 0;
    setActive(CollectionInvitationLabel, empty);
    if (CollectionInvitationCreateButton) CollectionInvitationCreateButton->setActive(empty);
    if (!empty) return;
    const std::int64_t money = balance();
    setTexts({{CollectionInvitationLabel, money < poor     ? "quick.CollectionTextInvitationBalance"
                                          : money < modest ? "quick.CollectionTextInvitationBalance2"
                                                           : "quick.CollectionTextInvitation"},
              {CollectionInvitationCreateButtonLabel,
               money < poor ? "quick.CollectionTableCreateButtonBalance" : "quick.CollectionTableCreateButton"}});
}

// The base looks after its own buttons and this adds the second set. hideTableInfo passes null for
// no table.
void ZQSRoomQuick::updateButtonsStatus(const ZQMTable* table) {
    TableScene::updateButtonsStatus(table);
    TableLook::showButtons(
        {WatchButton2, WatchPassButton2, WatchLockButton2, JoinButton2, JoinPassButton2, JoinLockButton2}, table);
}

void ZQSRoomQuick::create(const char* poorScene) {
    if (balance() < poor) return void(m_navigator->gotoScene(poorScene));
    // The id 0 stands for a table that does not exist yet, so the game scene gets only the game
    // and the room.
    m_navigator->gotoScene("ZQSGame", std::make_shared<ZQMTable>(m_room->m_handle, m_room->m_id(), 0));
}

void ZQSRoomQuick::onQuickPlay() {
    if (balance() < poor) return void(m_navigator->gotoScene("ZQSBalance"));
    auto table = std::make_shared<ZQMTable>(m_room->m_handle, m_room->m_id(), 0);
    table->readTableFromFile();
    // Without enough for a while at such a table, the player gets one that suits their balance.
    constexpr std::int64_t enoughBets = 20;
    // m_bet has its value from the file by now. With a bet of 500 the limit is 10000, so a balance
    // of 9000 sets the chip price to 0.
    if (balance() < enoughBets * table->m_bet) table->m_chipPrice = 0;
    table->m_wantToQuickPlay = true;
    m_navigator->gotoScene("ZQSGame", table);
}

void ZQSRoomQuick::onNavbarOption1ButtonPress() {
    TableScene::onNavbarOption1ButtonPress();
    onCreateTouch();
}

void ZQSRoomQuick::onOrdersTouch() {
    m_navigator->gotoScene("ZQSNotAvailable");
}
void ZQSRoomQuick::showTops() {
    m_navigator->gotoScene("ZQSTop");
}

void ZQSRoomQuick::doOpen(const std::shared_ptr<ZQMTable>& table) {
    // Not before the password is known: a player who cancels still sees the other table in the panel, and may go there
    // or elsewhere.
    m_proom->rememberSelection(table);
    // stay comes before the scene changes, because closing this scene calls visit_.leave.
    if (table->m_private) visit_.stay();
    // Watchers need no chips, and a player who has a seat there may return with any balance. For
    // others, a bet of 5000 and a balance of 3000 lead to the balance scene, which receives the
    // table.
    if (table->m_wantToWatch || balance() >= table->m_bet || TableLook::hasSeat(*table))
        TableScene::doOpen(table);
    else
        m_navigator->gotoScene("ZQSBalance", table);
}

void ZQSRoomQuick::play(bool watch) {
    const auto table = m_proom->tableSelect();
    // tableSelect gives null while a filter hides the chosen table, and a table without m_observe
    // cannot be watched.
    if (!table || (watch && !table->m_observe)) return;
    // Set before opening, since doOpen reads it to decide whether the balance matters.
    table->m_wantToWatch = watch;
    open(table);
}
void ZQSRoomQuick::onWatch() {
    play(true);
}
void ZQSRoomQuick::onJoin() {
    play(false);
}

void ZQSRoomQuick::onTableInfo() {
    if (!TableInfo || !TableInfo->m_table) return;
    // Here this calls visit_.stay, and it has to do so before the change of scene.
    updateLocationInfo();
    m_navigator->gotoScene("ZQSTableInfo", TableInfo->m_table);
}

/// Stops the updates. What the scene shows stays.
void ZQSRoomQuick::OnZQSceneHideBegin() {
    // The signs remain until closing; this flag alone makes onRoomUpdate and onBalance ignore what
    // arrives meanwhile.
    m_isInRoom = false;
    if (TableInfo) TableInfo->unsignUpdate();
}

void ZQSRoomQuick::OnZQSceneClose() {
    m_isInRoom = m_inDeathProcess = false;
    visit_.leave();
    if (TableInfo) TableInfo->unsignUpdate();
    eventUnsignAll();
    TableScene::OnZQSceneClose();
}

// Relies on OnZQSceneCreate having made both models. m_collection is cleared after its
// destruction, so the checks elsewhere see that it is gone.
void ZQSRoomQuick::OnZQSceneDestroy() {
    visit_.leave();
    m_room->clean();
    m_proom->clean();
    if (m_collection) m_collection->destroy();
    m_collection = nullptr;
    m_isInRoom = false;
    hideTableInfo();
}

void ZQSRoomQuick::onNavbarBackButtonPress() {
    // The request to leave is under way, so further presses are ignored until onRoomLeave clears
    // the flag.
    if (m_inDeathProcess) return;
    if (!m_navigator->isLastScene()) return TableScene::onNavbarBackButtonPress();
    m_inDeathProcess = true;
    // The visit is dropped by hand because the request below tells the server, and a later opening
    // then enters anew.
    visit_.forget();
    const auto leave = [this] {
        auto data = roomQuestion(m_room->m_handle, m_room->m_id());
        data->attrAdd("room.return", "1");
        ZQApplication::app()->session()->sendServer("/lobby/room_leave", data, this, &ZQSRoomQuick::onRoomLeave);
    };
    m_waiting.begin(leave, m_layout, "wait.waiting");
}

void ZQSRoomQuick::onRoomLeave(ZQEvent&) {
    logMsg("We left and can go back!");
    // Cleared before any scene change, so the back button works again if the player stays.
    m_inDeathProcess = false;
    m_waiting.end();
    // Where nothing lies below but the first screen, the player stays.
    if (!m_navigator->isLastScene())
        m_navigator->sceneBack(false);
    else if (isOpened())
        OnZQSceneOpen();
}

// Also serves a lost connection. The tables stay in view but take no updates until onWake.
void ZQSRoomQuick::onSleep() {
    m_isInRoom = false;
    eventUnsignAll();
}

void ZQSRoomQuick::onWake() {
    // A request without an answer is sent again by itself.
    if (m_waiting.isWait()) return follow();
    // The visit may have ended during sleep, so join decides between looking and entering, as on
    // opening.
    refresh(!visit_.join(m_room->m_handle, m_room->m_id()), "wait.SessionWake");
}
