/*
 * Shows one table in detail: its players, watchers, rules and status. Opening copies the table
 * from the context, signs for pushes and asks for the details, entering the room first if needed.
 * The answer sets m_isInTableInfo, without which pushes and reload do nothing. Pushes change
 * m_table and then reload all sections. When the table is gone, clearTableInfo empties the
 * sections and sets m_table to null, so handlers that can run later check one of the two.
 */
#include "screens/ZQSTableInfo.h"

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "screens/ZQVBigTable.h"
#include "screens/ZQVNavigator.h"
#include "screens/ZQVTableInfoSectionCell.h"

static const auto declaration =
    engine::Class<ZQSTableInfo>("ZQSTableInfo")
        .base<TableScene>()
        .optional("Caption", &ZQSTableInfo::Caption)
        .optional("CaptionAdd", &ZQSTableInfo::CaptionAdd)
        .inSomeTemplate("bigTablePlace", &ZQSTableInfo::bigTablePlace)
        .inSomeTemplate("bigTablePrefab", &ZQSTableInfo::bigTablePrefab)
        .field("playersCell", &ZQSTableInfo::playersCell)
        .field("watcherCell", &ZQSTableInfo::watcherCell)
        .field("conventionCell", &ZQSTableInfo::conventionCell)
        .field("tableInfoConventionCellPrefab", &ZQSTableInfo::tableInfoConventionCellPrefab)
        .field("tableInfoUserCellPrefab", &ZQSTableInfo::tableInfoUserCellPrefab)
        .inSomeTemplate("m_status", &ZQSTableInfo::m_status)
        .inSomeTemplate("m_statusText", &ZQSTableInfo::m_statusText)
        .field("m_gone", &ZQSTableInfo::m_gone);

static bool inGame() {
    return ZQApplication::app()->navigator()->isGame();
}

std::string ZQSTableInfo::gameHandle() const {
    return m_table ? m_table->m_handle() : "";
}

void ZQSTableInfo::OnZQSceneCreate() {
    TableScene::OnZQSceneCreate();
    reloadTitle();
}

void ZQSTableInfo::OnZQSceneOpen() {
    m_isInTableInfo = false;
    setDeleted(false);
    // An empty convention keeps the captions blank until the new details arrive, so the old
    // table's rules are not taken for the new one's.
    m_convention.clear();
    // A copy, so pushes handled here do not alter the model of the scene that opened this one.
    // Without a table in the context, the one from the last opening is kept.
    if (const auto* table = context().as<ZQMTable>())
        m_table = std::make_shared<ZQMTable>(*table);
    else if (!m_table)
        m_table = std::make_shared<ZQMTable>(context().as<std::string>(std::string()));
    // The id 0 names no existing table, so the scene shows it as gone and asks nothing.
    if (m_table->m_id() == 0) {
        setDeleted(true);
        return clearTableInfo();
    }
    setCaption(fmt::format("{} {}", localizable("tableinfo.title"), m_table->m_id()));
    reloadTitle();
    follow();
    // At a table the player doesn't have to enter the room.
    const bool inside = inGame() || visit_.join(m_table->m_handle(), m_table->m_room());
    // inside is captured by value, so a request that is sent again takes the same way as the
    // first.
    ask([this, inside] {
        if (inside)
            sendTableInfo();
        else
            visit_.enter(m_table->m_handle(), m_table->m_room(), this, &ZQSTableInfo::onRoomEnter);
    });
}

void ZQSTableInfo::setDeleted(bool deleted) {
    m_isDeletedTable = deleted;
    if (m_gone) m_gone->setActive(deleted);
}

// The paths come from m_table, so it must be set. At a table the pushes are about that table;
// elsewhere they are about its room and are filtered by id in onRoomUpdate.
void ZQSTableInfo::follow() {
    if (!m_table) return;
    eventSign(ZQSession::eventBalanceUpdate, &ZQSTableInfo::onBalance);
    if (inGame()) {
        eventSign(m_table->m_path() + "/table_update", &ZQSTableInfo::onTableUpdate);
        eventSign(m_table->m_path() + "/player_to_watcher", &ZQSTableInfo::onSeatLost);
    } else {
        eventSign(roomUpdateOf(*m_table), &ZQSTableInfo::onRoomUpdate);
    }
}

void ZQSTableInfo::sendTableInfo() {
    askTableInfo(*m_table, this, &ZQSTableInfo::onTableInfo);
}

void ZQSTableInfo::onRoomEnter(ZQEvent& o) {
    if (!m_table) return;
    if (!answerOf(o)) {
        logMsg("onRoomEnter errorHasOccured - " + errorOf(o), "red");
        visit_.forget();
    }
    // Asks even after a failed entry. If the details are refused too, onTableInfo shows the table
    // as gone.
    sendTableInfo();
}

void ZQSTableInfo::onTableInfo(ZQEvent& o) {
    // Ends the wait before anything else, so it also stops when the table was cleared while the
    // request was out.
    answered();
    if (!m_table) return logErr("m_table == null!");
    const auto answer = answerOf(o);
    if (!answer) {
        setDeleted(true);
        return clearTableInfo();
    }
    m_table->updateTableModelByXmlData(answer->node("table"));
    // Must come before reload, which returns at once while this is false.
    m_isInTableInfo = true;
    reload();
    if (Competition) Competition->showGame(gameHandle());
    if (TopRate) TopRate->showGame(gameHandle());
}

void ZQSTableInfo::onRoomUpdate(ZQEvent& o) {
    if (!m_isInTableInfo) return;
    const RoomUpdate update(o);
    // The table is checked before its id is read. New tables and pushes about other tables do not
    // concern this scene.
    if (!update.table || update.is("table_add") || update.table->attrInt("id") != m_table->m_id()) return;
    if (update.is("table_del")) {
        setDeleted(true);
        return clearTableInfo();
    }
    const std::string status = update.table->attr("status").value_or("");
    // desc2 is preferred where the push has it; otherwise desc is read, or an empty text if that
    // is missing as well.
    if (const auto text = update.table->attr("desc2"))
        m_table->updateTableModelByStringData2(*text, status);
    else
        m_table->updateTableModelByStringData(update.table->attr("desc").value_or(""), status);
    reload();
}

void ZQSTableInfo::onTableUpdate(ZQEvent& o) {
    const auto* request = o.m_data.as<ZQSessionRequest>();
    if (!m_isInTableInfo || !request) return;
    m_table->updateTableModelByUsers(request->cmd());
    reload();
}

void ZQSTableInfo::onSeatLost(ZQEvent& o) {
    const auto* request = o.m_data.as<ZQSessionRequest>();
    if (!m_isInTableInfo || !request || !request->cmd()) return;
    m_table->updateTableModelByXmlData(request->cmd()->node("table"));
    reload();
}

void ZQSTableInfo::onBalance(ZQEvent&) {
    if (isOpened()) reload();  // not for each bet at a table that covers this scene
}

void ZQSTableInfo::reload() {
    if (!m_isInTableInfo) return;
    // Read first, because the title, the status and the rules below all depend on it.
    m_convention = m_table->m_convention()->toDictionary(m_table->m_handle()).value_or(ZQMConvention::Rows());
    reloadTitle();
    reloadBigTable();
    if (m_bigTable) m_bigTable->setTableModel(m_isDeletedTable ? nullptr : m_table);
    if (!m_isDeletedTable) {
        reloadPlayers();
        reloadWatchers();
        reloadConvention();
    }
    updateButtonsStatus(m_table.get());
}

void ZQSTableInfo::reloadTitle() {
    // Stays blank until the table, its rules and its status are all there. For table 57 CaptionAdd
    // then ends in " 57", while Caption has no space before the number.
    const bool known = m_table && !m_convention.empty() && !m_table->m_status.empty();
    setText(Caption, known ? fmt::format("{}{}", localizable("tableinfo.convention3"), m_table->m_id()) : "");
    setText(CaptionAdd, known ? fmt::format("{} {}", localizable("tableinfo.table"), m_table->m_id()) : "");
}

void ZQSTableInfo::reloadBigTable() {
    // The big table is made once and then reused; later reloads only give it the model.
    if (m_bigTable || !bigTablePlace || !bigTablePrefab) return;
    m_bigTable = bigTablePrefab->instantiate<ZQVBigTable>(bigTablePlace);
    if (m_bigTable) m_bigTable->m_scene = this;
}

void ZQSTableInfo::reloadPlayers() {
    playersCell->begin(m_table, this, localizable("tableinfo.players"));
    playersCell->showUsers(m_table->m_players, tableInfoUserCellPrefab, m_table->gameId());
    // A player already in a game cannot take a seat from here, whatever canPlay says.
    playersCell->enableButton(!inGame() && TableLook::canPlay(*m_table));
}

void ZQSTableInfo::reloadWatchers() {
    watcherCell->begin(m_table, this, localizable("tableinfo.watchers"));
    // Watchers are shown with 0 where players get the id of the game.
    watcherCell->showUsers(m_table->m_watchers, tableInfoUserCellPrefab, 0);
    watcherCell->enableButton(!inGame() && m_table->m_observe);
}

void ZQSTableInfo::reloadConvention() {
    setStatus();
    conventionCell->begin(m_table, this, localizable("games." + m_table->m_handle()));
    conventionCell->showRules(m_convention, tableInfoConventionCellPrefab);
}

void ZQSTableInfo::setStatus() {
    TableLook::showBadge(m_status, *m_table);
    const auto bonus = TableLook::bonus(m_convention);
    // Rules without a bonus show the fixed noBonus text, so nothing remains from an earlier table.
    setText(m_statusText, bonus ? fmt::format("{}  {}", bonus->percent, bonus->status) : TableLook::noBonus);
}

// The room's path is read from m_table, so the sign is dropped before the pointer is cleared.
// Callers must return right after this, since m_table is null.
void ZQSTableInfo::clearTableInfo() {
    answered();
    if (m_table) {
        eventUnsign(roomUpdateOf(*m_table), &ZQSTableInfo::onRoomUpdate);
        m_table->clean();
    }
    m_isInTableInfo = false;
    m_table = nullptr;
    if (m_bigTable) m_bigTable->object().destroyNow();
    for (ZQVTableInfoSectionCell* section : {playersCell.get(), watcherCell.get(), conventionCell.get()})
        if (section) section->clear();
    updateButtonsStatus(nullptr);
}

/// The scene keeps what it shows, and slides in with that when the player comes back.
void ZQSTableInfo::OnZQSceneHideBegin() {
    // Pushes that come while the scene is hidden are ignored; the next opening asks for the
    // details again.
    m_isInTableInfo = false;
}

void ZQSTableInfo::OnZQSceneDestroy() {
    // Goes first, while m_table can still name the path to unsign; then the visit and the
    // remaining signs end.
    clearTableInfo();
    visit_.leave();
    eventUnsignAll();
}

void ZQSTableInfo::onWake() {
    if (!m_table) return;
    // What is known is shown at once, and the answer refreshes it.
    reloadTitle();
    updateButtonsStatus(m_table.get());
    // A request without an answer is sent again by itself.
    if (!m_waiting.isWait()) ask([this] { sendTableInfo(); }, "wait.SessionWake");
}

/// The game gets a copy: this scene's table may end with a push about the room.
void ZQSTableInfo::open(const std::shared_ptr<ZQMTable>& table) {
    TableScene::open(std::make_shared<ZQMTable>(*table));
}

void ZQSTableInfo::onWatch() {
    if (!m_table || !m_table->m_observe) return;
    m_table->m_private ? updateLocationWatchPass() : updateLocationWatch();
    // Set before open, because the game gets a copy made there and would otherwise miss the
    // choice.
    m_table->m_wantToWatch = true;
    open(m_table);
}

void ZQSTableInfo::onJoin() {
    if (!m_table) return;
    // The location is updated before opening, with a separate call for tables that need a
    // password.
    m_table->m_private ? updateLocationPlayPass() : updateLocationPlay();
    m_table->m_wantToWatch = false;
    open(m_table);
}
