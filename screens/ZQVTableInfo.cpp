/*
 * Draws a panel that shows either a room or one of its tables, and switches between the two views.
 * createTableInfo stores the table; once the panel has started, doCreateTableInfo subscribes to
 * pushes, may ask for the table's details, and lets reload fill the big table, players, watchers
 * and rules from m_table. A push from the room or the table only queues another reload, or leads
 * to clearTableInfo when the table is deleted. m_isInTableInfo is set only while there is an
 * m_table, so handlers that test it may use the table.
 */
#include "screens/ZQVTableInfo.h"

#include "app/ZQApplication.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/ScrollView.h"
#include "engine/Text.h"
#include "models/ZQMTable.h"
#include "screens/TableLook.h"
#include "screens/TableQuestions.h"
#include "screens/ZQSRoomQuick.h"
#include "screens/ZQVBigTable.h"
#include "screens/ZQVNavigator.h"
#include "screens/ZQVTableInfoSectionCell.h"
#include "session/ZQSession.h"
#include "ui/ZQVImage.h"

// Members that the code fills itself, such as m_bigTable, m_scene and m_table, are not bound here.
static const auto declaration =
    engine::Class<ZQVTableInfo>("ZQVTableInfo")
        .base<ZQVObject>()
        .inSomeTemplate("bigTablePlace", &ZQVTableInfo::bigTablePlace)
        .inSomeTemplate("bigTablePrefab", &ZQVTableInfo::bigTablePrefab)
        .inSomeTemplate("conventionCell", &ZQVTableInfo::conventionCell)
        .optional("conventionCaption", &ZQVTableInfo::conventionCaption)
        .optional("playersCell", &ZQVTableInfo::playersCell)
        .optional("roomInfoConventionLabel", &ZQVTableInfo::roomInfoConventionLabel)
        .inSomeTemplate("roomInfoLabel", &ZQVTableInfo::roomInfoLabel)
        .optional("roomInfoPlayersLabel", &ZQVTableInfo::roomInfoPlayersLabel)
        .inSomeTemplate("roomInfoTableCreateInvitationLabel", &ZQVTableInfo::roomInfoTableCreateInvitationLabel)
        .optional("roomInfoTableCreateInvitationLabel2", &ZQVTableInfo::roomInfoTableCreateInvitationLabel2)
        .optional("roomInfoWatchersLabel", &ZQVTableInfo::roomInfoWatchersLabel)
        .field("roomInfoView", &ZQVTableInfo::roomInfoView)
        .field("tableInfoConventionCellPrefab", &ZQVTableInfo::tableInfoConventionCellPrefab)
        .optional("tableInfoLoader", &ZQVTableInfo::tableInfoLoader)
        .field("tableInfoUserCellPrefab", &ZQVTableInfo::tableInfoUserCellPrefab)
        .field("tableInfoView", &ZQVTableInfo::tableInfoView)
        .optional("watcherCell", &ZQVTableInfo::watcherCell)
        .inSomeTemplate("m_status", &ZQVTableInfo::m_status)
        .optional("m_statusText", &ZQVTableInfo::m_statusText);

// For table 42 the caller passes " 42" as the addition, which gives the localized word, " 42",
// then " - " and the game's name. With an empty m_gameName the dash and the name are left out.
std::string ZQVTableInfo::gameTitle(const char* key, const std::string& more) const {
    const std::string title = localizable(key) + more;
    return m_gameName.empty() ? title : fmt::format("{} - {}", title, localizable("games." + m_gameName));
}

// Reads the bonus from m_convention, so readConvention has to run first. The parts are joined
// without separators, so any space between them must come from the texts themselves.
std::string ZQVTableInfo::conventionTitle(const char* word) const {
    const auto bonus = TableLook::bonus(m_convention);
    if (TableLook::level(*m_table) == "1" || !bonus)
        return fmt::format("{}{}", localizable("tableinfo.convention3"), m_table->m_id());
    return fmt::format("{}{}{}", bonus->status, localizable(word), m_table->m_id());
}

// When the options give no dictionary, the rows become empty instead of keeping those of the table
// shown before.
void ZQVTableInfo::readConvention() {
    m_convention = m_table->m_convention()->toDictionary(m_table->m_handle()).value_or(ZQMConvention::Rows());
}

// Null when the panel was opened from a screen other than a room's; the sections then ignore
// touches on their buttons.
IZQNavbarSegue* ZQVTableInfo::opener() const {
    return m_scene.get();
}

void ZQVTableInfo::onStart() {
    switchViewToTableInfo(false);
    setText(roomInfoTableCreateInvitationLabel, localizable("tableinfo.TableTextInvitation"));
    setText(roomInfoTableCreateInvitationLabel2, localizable("tableinfo.TableTextInvitation2"));
    setText(roomInfoPlayersLabel, localizable("tableinfo.players"));
    setText(roomInfoWatchersLabel, localizable("tableinfo.watchers"));
    setText(roomInfoConventionLabel, localizable("tableinfo.convention"));
    setActive(tableInfoLoader, false);
    m_isInTableInfo = m_isDeletedTable = false;
    m_convention.clear();
    eventSign("event/table/status", &ZQVTableInfo::onTableStatus);
    // createTableInfo may have run before the start. It then only stored the table and set the
    // title, and the rest of its work is done here.
    if (m_table)
        doCreateTableInfo();
    else
        setText(roomInfoLabel, gameTitle("tableinfo.roomInfoLabel"));
}

void ZQVTableInfo::onRetire() {
    // Ends the subscriptions to the table and cancels a waiting reload before the base class
    // retires the panel.
    clearTableInfo();
    ZQVObject::onRetire();
}

// The table must not be null, since its number is read at once for the title. The old
// subscriptions go first, so that pushes about the previous table no longer reach the panel.
void ZQVTableInfo::createTableInfo(std::shared_ptr<ZQMTable> table, IZQNavbarSegue* scene) {
    unsignUpdate();
    switchViewToTableInfo(false);
    m_isInTableInfo = m_isDeletedTable = false;
    m_table = std::move(table);
    setText(roomInfoLabel, gameTitle("tableinfo.table", fmt::format(" {}", m_table->m_id())));
    setActive(roomInfoTableCreateInvitationLabel, false);
    m_scene = dynamic_cast<ZQSRoomQuick*>(scene);
    // Before the start the views are not filled yet; onStart finds m_table set and carries on from
    // there.
    if (isStarted()) doCreateTableInfo();
}

void ZQVTableInfo::doCreateTableInfo() {
    // A table with number 0 counts as deleted, so the panel falls back to the room without
    // subscribing to anything.
    if (m_table->m_id() == 0) {
        m_isDeletedTable = true;
        return clearTableInfo();
    }
    signUpdate();
    // The details are asked for only if there is a section to list the rules and the table's own
    // options are still blank. Until the answer comes, the reload below draws what the model
    // already holds.
    if (conventionCell && m_table->m_convention()->isCleaned()) sendTableInfo();
    m_isInTableInfo = true;
    switchViewToTableInfo(true);
    reload();
}

// Inside a game the table has its own events, named by its path; elsewhere one event of the room
// covers its tables, and onRoomUpdate picks out the right one. The names are kept in followed_
// because m_table may be replaced before they are withdrawn.
void ZQVTableInfo::signUpdate() {
    if (ZQApplication::app()->navigator()->isGame()) {
        for (const char* change : {"/table_update", "/player_to_watcher"})
            eventSign(followed_.emplace_back(m_table->m_path() + change), &ZQVTableInfo::onTableUpdate);
    } else {
        eventSign(followed_.emplace_back(roomUpdateOf(*m_table)), &ZQVTableInfo::onRoomUpdate);
    }
}

// The list holds only names, not which of the two handlers was signed, so both are withdrawn for
// each name. The subscription to "event/table/status" is not in the list and stays.
void ZQVTableInfo::unsignUpdate() {
    for (const auto& event : followed_) {
        eventUnsign(event, &ZQVTableInfo::onTableUpdate);
        eventUnsign(event, &ZQVTableInfo::onRoomUpdate);
    }
    followed_.clear();
}

void ZQVTableInfo::sendTableInfo() {
    askTableInfo(*m_table, this, &ZQVTableInfo::onTableInfo);
}

void ZQVTableInfo::onTableInfo(ZQEvent& o) {
    // The answer may arrive after clearTableInfo has dropped the table.
    if (!m_table) return logErr("m_table == null!");
    const auto answer = answerOf(o);
    // A failed request is treated like a deleted table and brings the room back.
    if (!answer) {
        m_isDeletedTable = true;
        return clearTableInfo();
    }
    const auto node = answer->node("table");
    // The panel may have moved on to another table while the request was under way; an answer with
    // another number must not overwrite the current model.
    if (!node || node->attrInt("id") != m_table->m_id()) return logWrn("Incorrect table id!");
    // At a table the game keeps it up to date, and knows all but the options.
    if (ZQApplication::app()->navigator()->isGame())
        m_table->m_convention()->fromString(node->attr("info").value_or(""));
    else
        m_table->updateTableModelByXmlData(node);
    // The rows are a copy made from the model, so they are read again after the model has changed
    // and before the title and the rules are drawn from them.
    readConvention();
    m_isInTableInfo = true;
    reloadConvention();
}

// The event may concern another table, so the numbers are compared first. Only the status is
// copied into the panel's own model, and only the badge, the title and the rules are drawn again.
void ZQVTableInfo::onTableStatus(ZQEvent& e) {
    if (!m_table) return logErr("m_table == null!");
    const auto* table = e.m_data.as<ZQMTable>();
    if (!table || table->m_id() != m_table->m_id()) return;
    m_table->m_status = std::string(table->m_status);
    readConvention();
    m_isInTableInfo = true;
    reloadConvention();
}

void ZQVTableInfo::onRoomUpdate(ZQEvent& o) {
    if (!m_isInTableInfo) return;
    const RoomUpdate update(o);
    // A push without a table, about a new table or about a different one changes nothing here.
    if (!update.table || update.is("table_add") || update.table->attrInt("id") != m_table->m_id()) return;
    if (update.is("table_del")) {
        // The model is dropped at once on deletion, without waiting for a delayed reload.
        m_isDeletedTable = true;
        clearTableInfo();
    } else {
        reloadSoon();
    }
}

void ZQVTableInfo::onTableUpdate(ZQEvent&) {
    if (m_isInTableInfo) reloadSoon();
}

/// Reloads later, since the table's owner may receive the change after this panel.
void ZQVTableInfo::reloadSoon() {
    // Several pushes in a row lead to a single redraw, because a reload that is already waiting
    // will show all their changes.
    if (!isCallPending(&ZQVTableInfo::reload)) callLater(&ZQVTableInfo::reload, 0);
}

// The rows are read first, since the title of the players, the badge and the rules depend on them.
// The big table is made before it gets its model.
void ZQVTableInfo::reload() {
    if (!m_isInTableInfo) return;
    readConvention();
    reloadBigTable();
    if (m_bigTable) m_bigTable->setTableModel(m_isDeletedTable ? nullptr : m_table);
    if (m_isDeletedTable) return;
    reloadPlayers();
    reloadWatchers();
    if (conventionCell || conventionCaption) reloadConvention();
}

void ZQVTableInfo::reloadBigTable() {
    // The big table is made once and then gets new models. After clearTableInfo has destroyed it,
    // the weak reference is empty and the next reload makes another.
    if (m_bigTable || !bigTablePlace || !bigTablePrefab) return;
    m_bigTable = bigTablePrefab->instantiate<ZQVBigTable>(bigTablePlace);
    if (m_bigTable) m_bigTable->m_scene = opener();
}

// The order matters: begin empties the section and sets its caption, showUsers adds the rows and
// decides whether the section is visible, and then the button is set. The button can be pressed
// only if the player may take a seat.
void ZQVTableInfo::reloadPlayers() {
    if (!playersCell) return;
    playersCell->begin(m_table, opener(), conventionTitle("tableinfo.convention4"));
    playersCell->showUsers(m_table->m_players, tableInfoUserCellPrefab, m_table->gameId());
    playersCell->enableButton(TableLook::canPlay(*m_table));
}

void ZQVTableInfo::reloadWatchers() {
    if (!watcherCell) return;
    watcherCell->begin(m_table, opener(), localizable("tableinfo.watchers"));
    watcherCell->showUsers(m_table->m_watchers, tableInfoUserCellPrefab, m_table->gameId());
    // Here the button follows the table's own permission to watch.
    watcherCell->enableButton(m_table->m_observe);
}

void ZQVTableInfo::reloadConvention() {
    setStatus();
    const std::string title = conventionTitle("tableinfo.convention2");
    // A layout without a section for the rules may still have a caption, which then gets the title
    // alone.
    if (!conventionCell) return setText(conventionCaption, title);
    conventionCell->begin(m_table, opener(), title);
    conventionCell->showRules(m_convention, tableInfoConventionCellPrefab);
}

void ZQVTableInfo::setStatus() {
    TableLook::showBadge(m_status, *m_table);
    if (!m_statusText) return;
    const auto bonus = TableLook::bonus(m_convention);
    m_statusText->setText(bonus ? bonus->percent : TableLook::noBonus);
    // Without a badge image the text gets the second colour even for an ordinary table. In steps
    // of 255 the first colour is 218, 209, 192 with an opacity of 200, and the second is 206, 177,
    // 81 and fully opaque.
    const bool ordinary = m_status && TableLook::isOrdinary(*m_table);
    m_statusText->setColor(ordinary ? engine::Color{0.854902f, 0.8196079f, 0.7529412f, 0.7843137f}
                                    : engine::Color{0.8078432f, 0.6941177f, 0.3176471f, 1});
}

void ZQVTableInfo::clearTableInfo() {
    unsignUpdate();
    // A reload that is still waiting belongs to the table being dropped.
    cancelCalls(&ZQVTableInfo::reload);
    m_table = nullptr;
    if (m_bigTable) m_bigTable->object().destroyNow();
    for (ZQVTableInfoSectionCell* section : {playersCell.get(), watcherCell.get(), conventionCell.get()})
        if (section) section->clear();
    // Puts the vertical scroll position back to 1 and keeps the horizontal one, so the next table
    // does not open at the place where this one was left.
    if (auto* scroll = tableInfoView ? tableInfoView->find<engine::ScrollView>() : nullptr)
        scroll->setNormalizedPosition({scroll->normalizedPosition().x, 1});
    switchViewToTableInfo(false);
    setText(roomInfoLabel, gameTitle("tableinfo.roomInfoLabel"));
    setActive(roomInfoTableCreateInvitationLabel, true);
    setActive(tableInfoLoader, false);
    m_isInTableInfo = false;
}

// One view is shown exactly when the other is hidden; either may be absent.
void ZQVTableInfo::switchViewToTableInfo(bool tableInfo) {
    if (tableInfoView) tableInfoView->setActive(tableInfo);
    if (roomInfoView) roomInfoView->setActive(!tableInfo);
}
