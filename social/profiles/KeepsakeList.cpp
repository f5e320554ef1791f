/*
 * Fills a profile page with the gifts or awards that a player owns, and a total in words.
 * setUser() signs for the list's event and queries; each good answer reaches onList(), which
 * rebuilds the rows through reloadData(). The gift and award lists supply the data, the event
 * name, the query and the call made when players see their own items. Rows turn back to the list
 * to leave out ignored givers' items and to throw items away.
 */
#include "social/profiles/KeepsakeList.h"

#include "app/ZQApplication.h"
#include "core/ZQEvent.h"
#include "core/ZQLocalizator.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "models/ZQStorage.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "social/profiles/KeepsakeCell.h"
#include "ui/Labels.h"
#include "ui/ZQNavigatorBase.h"

static const auto keepsakeList = engine::Class<KeepsakeList>("KeepsakeList")
                                     .base<PlayerPage>()
                                     .field("place", &KeepsakeList::place_)
                                     .optional("emptyLabel", &KeepsakeList::emptyLabel)
                                     .optional("totalLabel", &KeepsakeList::totalLabel)
                                     .field("holder", &KeepsakeList::holder)
                                     .field("cells", &KeepsakeList::cells);
static const auto gifts = engine::Class<ZQVUserGiftList>("ZQVUserGiftList")
                              .base<KeepsakeList>()
                              .operation("onGiftBuyPress", &ZQVUserGiftList::onGiftBuyPress);
static const auto awards = engine::Class<ZQVUserAwardList>("ZQVUserAwardList").base<KeepsakeList>();

/// Russian has three forms, English uses the first and the last.
std::string totalText(std::int32_t number, const std::string& word) {
    // In Russian 21 takes form 1, 22 form 2, and 25 form 3. Numbers ending in 11 to 14 are singled
    // out because their last digit alone would give 12 form 2 instead of 3.
    const std::int32_t last = number % 10;
    const bool teen = number % 100 >= 11 && number % 100 <= 14;
    const int form = !ZQLocalizator::isLanguage("ru") ? (number == 1 ? 1 : 3)
                     : teen || last == 0 || last > 4  ? 3
                     : last == 1                      ? 1
                                                      : 2;
    return ZQLocalizator::text("profile.total_total") + std::to_string(number) +
           ZQLocalizator::text(fmt::format("profile.total_{}{}", word, form));
}

void KeepsakeList::setUser(std::shared_ptr<ZQMUser> user, ZQVLayout* layout) {
    // Must run before m_user changes, because eventList() takes the name from it.
    if (m_user) eventUnsign(eventList(), &KeepsakeList::onList);
    m_waiting.end();
    m_user = std::move(user);
    reloadData();
    if (!m_user) return;
    eventSign(eventList(), &KeepsakeList::onList);
    eventSign(ZQContact::eventName(), &KeepsakeList::onContact);
    // With a layout and no data yet, the query is handed to m_waiting. Otherwise it is sent below,
    // even if a list is known, so that the rows are refreshed.
    if (layout && !owned()) return m_waiting.begin([this] { query(); }, layout);
    if (!owned()) showLoadingText(emptyLabel);
    query();
}

void KeepsakeList::onList(ZQEvent& e) {
    m_deleting.end();
    if (e.isError()) {
        clear();  // an outdated list may lack a gift that the player has paid for
        return fail(m_waiting, emptyLabel, e.m_error);
    }
    m_waiting.end();
    reloadData();
}

void KeepsakeList::onContact(ZQEvent& e) {
    const auto* message = e.m_data.as<ZQContactMessage>();
    // Both kinds change which items reloadData() leaves out.
    if (message && (message->m_type == ZQContactMessage::typeUserIgnoreAdd ||
                    message->m_type == ZQContactMessage::typeUserIgnoreDel))
        reloadData();
}

/// Fills the list once, however many rows ask for it together.
void KeepsakeList::leaveOut() {
    // Called later, because clear() destroys rows at once, and the row that asks is still in the
    // midst of its own onDataUpdate().
    if (!isCallPending(&KeepsakeList::reloadData)) callLater(&KeepsakeList::reloadData, 0);
}

// The loop relies on children that vanish at once, hence destroyNow(); if removal were put off,
// the place would never become empty.
void KeepsakeList::clear() {
    while (!place_->children().empty()) place_->children().back()->destroyNow();
    engine::setText(totalLabel, "");
}

void KeepsakeList::reloadData() {
    if (!isStarted()) return;
    clear();
    // No value means the list hasn't come, and the empty label keeps its text; an empty list means
    // the player owns nothing.
    const auto things = m_user ? owned() : std::nullopt;
    if (things && m_user->isMe()) seen();
    std::int32_t rows = 0;
    for (const auto& thing : things.value_or(Owned())) {
        if (thing->m_userFrom() && thing->m_userFrom()->m_ignore()) continue;
        // rows counts only the rows added, so the templates keep alternating past items left out:
        // with two, rows 0, 2 and 4 take the first.
        auto* cell = cells.empty() ? nullptr : cells[static_cast<std::size_t>(rows) % cells.size()].get();
        auto* row = ZQVScrollCellHolder::add(*holder, cell, *place_, thing);
        if (!row) continue;
        row->setList(this);
        ++rows;
    }
    if (things) {
        // The ignored text is for a list that has items but of which no row is shown.
        const std::string nothing = things->empty() ? emptyText() + (m_user->isMe() ? "My" : "") : "gifts.ignored";
        engine::setText(emptyLabel, rows ? "" : localizable(nothing));
        engine::setText(totalLabel, totalText(rows, word()));
    }
}

void KeepsakeList::throwAway(const std::shared_ptr<ZQ::Models::OwnedKeepsake>& owned) {
    // If the answer is lost, the list shows what became of it.
    m_deleting.beginOnce([owned] { owned->queryDelete(); }, [this] { query(); });
}

template <class Item>
static std::optional<KeepsakeList::Owned> ownedOf(const std::optional<std::vector<std::shared_ptr<Item>>>& list) {
    // Copies the pointers as pointers to the base type, and passes on that a list hasn't come.
    return list ? std::optional(KeepsakeList::Owned(list->begin(), list->end())) : std::nullopt;
}

std::optional<KeepsakeList::Owned> ZQVUserGiftList::owned() const {
    return ownedOf(m_user->m_giftList());
}
std::optional<KeepsakeList::Owned> ZQVUserAwardList::owned() const {
    return ownedOf(m_user->m_awardList());
}
std::string ZQVUserGiftList::eventList() const {
    return m_user->eventGiftList();
}
std::string ZQVUserAwardList::eventList() const {
    return m_user->eventAwardList();
}
void ZQVUserGiftList::query() {
    m_user->queryGifts();
}
void ZQVUserAwardList::query() {
    m_user->queryAwards();
}
void ZQVUserGiftList::seen() {
    ZQApplication::app()->contact()->receiveGifts();
}
void ZQVUserAwardList::seen() {
    ZQApplication::app()->contact()->receiveAwards();
}

void ZQVUserGiftList::onGiftBuyPress() {
    ZQNavigatorBase::navigator()->gotoScene("ZQSUserPresent", m_user);
}
