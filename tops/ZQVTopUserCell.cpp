/*
 * Fills the row of a top's player from its ZQMTopUser, with the place, the player and the rate in
 * digits. The holder prepares the row's user view before the base class handles the item.
 */
#include "tops/ZQVTopUserCell.h"

#include "core/FilledDigits.h"
#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "models/ZQMTop.h"
#include "models/ZQMUser.h"

static const auto userCell = engine::Class<ZQVTopUserCell>("ZQVTopUserCell").base<PlayerRow>();
static const auto userHolder = engine::Class<ZQVTopUserCellHolder>("ZQVTopUserCellHolder").base<ZQVScrollCellHolder>();

void ZQVTopUserCell::setItem(engine::Value item) {
    ZQVScrollCell::setItem(std::move(item));
    setUser(m_context.share<ZQMTopUser>());
}

void ZQVTopUserCell::setUser(const std::shared_ptr<ZQMTopUser>& row) {
    m_user = row;
    // An incomplete row is stored, but the display stays as it was.
    if (!row || !row->m_user || !row->m_top) return;
    const bool all = row->m_top->isName("top_100") || row->m_top->isName("top_rich");
    // The rate is rounded down, not to the nearest: 1234.9 becomes 1234, and -0.5 becomes -1.
    showPlayer(row->m_user->shared_from_this(), row->m_place,
               filledDigits(ZQCommon::toLong(std::floor(row->m_rate)), all ? "### ### ### ###" : "### ### ### ##0"));
}

void ZQVTopUserCellHolder::onSetItem(const engine::Value& item) {
    if (auto* row = dynamic_cast<ZQVTopUserCell*>(m_cell.get()); row && row->UserView) {
        const auto info = [user = row->UserView](const auto&) { user->info(); };
        // Copied at this moment, so a later change of the holder's m_gameId reaches the user view
        // only with the next item.
        row->UserView->m_gameId = m_gameId;
        row->UserView->setUserButtonShortPressDelegate(info);
        row->UserView->setUserButtonLongPressDelegate(info);
    }
    ZQVScrollCellHolder::onSetItem(item);
}
