/*
 * Loads a top and shows its rows, with the player's own row apart when it isn't among them.
 * topOpen() picks the top and askTop() queries it; the answer arrives as an event in onTopInfo(),
 * which passes the rows to addUsers() and so to reloadData(). Later events refresh the own value
 * or ask again. m_top is null while no top is open, or after a query failed with nothing to show.
 * The list's m_winTop switches the event, the rows and the own value together.
 */
#include "tops/ZQVTopUsers.h"

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserStat.h"
#include "session/ZQSession.h"
#include "tops/TopLook.h"
#include "tops/ZQVTopUserCell.h"
#include "tops/ZQVTopsList.h"
#include "ui/Labels.h"

static const auto declaration = engine::Class<ZQVTopUsers>("ZQVTopUsers")
                                    .base<ZQVObject>()
                                    .optional("m_list", &ZQVTopUsers::m_list)
                                    .optional("m_captionUsers", &ZQVTopUsers::m_captionUsers)
                                    .optional("m_caption2", &ZQVTopUsers::m_caption2)
                                    .optional("m_nobody", &ZQVTopUsers::m_nobody)
                                    .optional("m_image", &ZQVTopUsers::m_image)
                                    .field("m_topUsersPlace", &ZQVTopUsers::m_topUsersPlace)
                                    .field("m_topUsersPlace1", &ZQVTopUsers::m_topUsersPlace1)
                                    .field("m_topUserCellHolderPrefab", &ZQVTopUsers::m_topUserCellHolderPrefab)
                                    .field("m_topUserCellPrefab", &ZQVTopUsers::m_topUserCellPrefab)
                                    .field("m_myCell", &ZQVTopUsers::m_myCell);

bool ZQVTopUsers::wins() const {
    return m_list && m_list->m_winTop;
}

std::string ZQVTopUsers::caption(const std::string& name) const {
    // Beside the picture the caption always has two lines.
    const bool lines = m_image && ZQApplication::app()->isPortrait();
    if (name == "top_100" || name == "top_rich") return TopLook::title(name) + (lines ? "\n" : "");
    return localizable(wins() ? "top.topWin502" : "top.top502", "Best players") + (lines ? "\n" : " - ") +
           TopLook::title(name, name);
}

std::string ZQVTopUsers::topEvent() const {
    // Needs m_top. The name depends on wins(), so m_winTop has to stay the same between queryTop()
    // and topClose(), or the latter would unsign another event than the one signed.
    return wins() ? m_top->eventInfoWinName() : m_top->eventInfoName();
}

void ZQVTopUsers::showGame(const std::string& handle) {
    // A list that already has an owner keeps it. The game is opened in this view directly, not
    // through the list, so the list's highlight doesn't move.
    if (m_list && !m_list->m_owner) m_list->m_owner = this;
    topOpen(handle, true);
}

void ZQVTopUsers::topOpen(const std::string& name, bool) {
    engine::setText(m_captionUsers, caption(name));
    engine::setText(m_caption2, localizable("top.top50", "Best players"));
    if (m_image) {
        m_image->object().setActive(true);
        if (const auto icon = TopLook::icon(name)) m_image->setSprite(icon);
    }
    // Opening the same top again renews only the captions and the picture; its rows and a pending
    // query stay.
    if (m_top && m_top->isName(name)) return;
    // Comes before m_top changes, since the old top's event is found through it. The call is
    // virtual, so a derived view ends its competition here too.
    topClose();
    m_top = ZQMTop::zqTop(name);
    if (!m_top) return;
    // topClose() returns at once when no top was open, so the rows are cleared here as well. This
    // also empties m_nobody and therefore has to precede askTop(), which writes the loading text
    // there.
    delUsers();
    askTop();
}

bool ZQVTopUsers::isOutdated() const {
    return m_top && (isEmpty() || !m_top->isValid());
}

void ZQVTopUsers::onRound(ZQEvent&) {
    // Nothing is asked for a top out of view; engineEnabled() makes up for it.
    if (isOutdated() && object().activeInTree()) askTop();
    askOwn();
    showOwn();
}

/// While a table still shows a counted round, the answer would tell its result. onRound() asks afterwards.
void ZQVTopUsers::askTop() {
    // Rows of an earlier answer stay visible while a newer one is awaited.
    if (isEmpty()) showLoadingText(m_nobody);
    if (!ZQApplication::app()->session()->isRoundCounted()) queryTop();
}

void ZQVTopUsers::queryTop() {
    // Signed before the query, so that even an immediate answer would be received.
    eventSign(topEvent(), &ZQVTopUsers::onTopInfo);
    m_top->queryInfo();
}

void ZQVTopUsers::topClose() {
    if (!m_top) return;
    delUsers();
    // topEvent() reads m_top, so this has to happen before m_top is cleared.
    eventUnsign(topEvent(), &ZQVTopUsers::onTopInfo);
    m_top = nullptr;
}

void ZQVTopUsers::onTopInfo(ZQEvent& e) {
    // Each signing serves one answer; queryTop() signs again for the next.
    eventUnsign(e.m_name, &ZQVTopUsers::onTopInfo);
    if (e.isError()) {
        if (!isEmpty()) return;  // an older answer is better than none
        m_top = nullptr;         // so that it can be asked for again
        engine::setText(m_captionUsers, localizable("top.failed"));
        engine::setText(m_nobody, "");
        return;
    }
    // The answer may bring another object than the one that was asked; it then takes the place of
    // m_top. Otherwise the rows are read from the present one.
    if (auto top = e.m_data.share<ZQMTop>()) m_top = top;
    if (m_top) addUsers(wins() ? m_top->usersWinGet() : m_top->usersGet());
}

// Picks the number that the own row shows: from the balance for top_rich, the overall rating for
// top_100, else the profit or the rate in the top's game. Without a stat for that game it is 0.
// Needs m_top.
double ZQVTopUsers::ownValue() const {
    if (m_top->isName("top_rich")) return static_cast<double>(ZQApplication::app()->session()->balance() / 100);
    const auto me = ZQMUser::zqMe();
    if (m_top->isName("top_100")) return me->m_rating();
    const auto stat = me->stat(ZQConfig::gameId(m_top->name()));
    return !stat ? 0 : wins() ? stat->m_profit : stat->m_rate;
}

/// A game may have ended since the top was last in view.
void ZQVTopUsers::engineEnabled() {
    eventSign(ZQMUser::zqMe()->eventStat(), &ZQVTopUsers::onStat);
    eventSign(ZQSession::eventRatingUpdate, &ZQVTopUsers::onRound);
    eventSign(ZQSession::eventBalanceUpdate, &ZQVTopUsers::onBalance);
    eventSign("ZQ_EVENT_BALANCE_GAME", &ZQVTopUsers::onBalance);
    if (isOutdated()) askTop();
    askOwn();
}

/// Asks for the own wins: the end of a game tells the new rating, but not what was won.
void ZQVTopUsers::askOwn() {
    if (wins() && object().activeInTree()) ZQMUser::zqMe()->queryStat();
}

void ZQVTopUsers::onBalance(ZQEvent&) {
    // While a round is shown the own row keeps its old value; onRound() brings it up to date.
    if (!ZQApplication::app()->session()->isRoundShown()) showOwn();
}

void ZQVTopUsers::showOwn() {
    if (!m_my || !m_myCell) return;
    m_my->m_rate = ownValue();
    // Changing m_rate alone shows nothing; setting the item again makes the cell read it.
    m_myCell->setItem(m_my);
}

void ZQVTopUsers::addUsers(const ZQMTop::Users& rows) {
    // Of 120 rows the first 50 are kept, of 7 all 7. The search for the player below covers only
    // the kept ones, so someone found in row 60 still gets the own row.
    m_users.assign(rows.begin(), rows.begin() + static_cast<std::ptrdiff_t>(std::min(rows.size(), mostRows)));
    const bool among =
        std::any_of(m_users.begin(), m_users.end(), [](const auto& row) { return row->m_user && row->m_user->isMe(); });
    const auto me = ZQMUser::zqMe();
    m_my = among || !me ? nullptr : ZQMTopUser::zqTopUser(me, m_top, 0, 0, ownValue());
    // m_my has to be settled by now, because reloadData() chooses the place of the rows by it.
    reloadData();
    engine::setText(m_nobody, m_users.empty() ? localizable("top.nobody") : "");
}

void ZQVTopUsers::delUsers() {
    m_users.clear();
    m_my = nullptr;
    reloadData();
    engine::setText(m_nobody, "");
}

void ZQVTopUsers::reloadData() {
    // The views are weak references, so those already destroyed elsewhere are skipped. The rest go
    // at once, before new rows are added to the same place.
    for (const auto& view : m_userViews)
        if (view) view->object().destroyNow();
    m_userViews.clear();
    engine::setActive(m_myCell, m_my != nullptr);
    if (m_my && m_myCell) m_myCell->setItem(m_my);
    for (std::size_t i = 0; i < m_users.size(); ++i)
        if (auto* row = createTopUserCell(m_users[i], static_cast<int>(i), m_my != nullptr))
            m_userViews.emplace_back(row);
}

ZQVTopUserCell* ZQVTopUsers::cellAt(std::size_t index) const {
    // The templates take turns: with two of them, rows 0, 2 and 4 use the first, and rows 1 and 3
    // the second.
    return m_topUserCellPrefab.empty() ? nullptr : m_topUserCellPrefab[index % m_topUserCellPrefab.size()].get();
}

ZQVTopUserCellHolder* ZQVTopUsers::createTopUserCell(const std::shared_ptr<ZQMTopUser>& user, int index, bool alt) {
    engine::Object* place = alt ? m_topUsersPlace1 : m_topUsersPlace;
    if (!place || m_topUserCellPrefab.empty()) return nullptr;
    ZQVTopUserCell* cell = cellAt(static_cast<std::size_t>(index));
    auto* row =
        dynamic_cast<ZQVTopUserCellHolder*>(ZQVScrollCellHolder::add(*m_topUserCellHolderPrefab, cell, *place, user));
    if (row) row->m_gameId = ZQConfig::gameId(m_top->name());
    return row;
}
