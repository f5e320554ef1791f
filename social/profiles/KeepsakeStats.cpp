/*
 * Shows the summary of one player's awards or gifts and keeps it current. setUser subscribes to
 * the player's events and sends a query. The answer arrives as an event, upon which onStat has the
 * subclass build rows from what the player object now holds, and writes the total. The two
 * subclasses supply the event names, the query and the rows.
 */
#include "social/profiles/KeepsakeStats.h"

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "social/profiles/KeepsakeList.h"
#include "social/profiles/KeepsakePile.h"
#include "social/profiles/StatPanel.h"
#include "ui/Errors.h"
#include "ui/Labels.h"

static const auto keepsakeStats = engine::Class<KeepsakeStats>("KeepsakeStats")
                                      .base<ZQVObject>()
                                      .field("place", &KeepsakeStats::place_)
                                      .optional("totalLabel", &KeepsakeStats::totalLabel)
                                      .optional("emptyLabel", &KeepsakeStats::emptyLabel);
static const auto achievesList = engine::Class<AchievesList>("AchievesList")
                                     .base<KeepsakeStats>()
                                     .field("achievesPrefab", &AchievesList::achievesPrefab);
static const auto givers = engine::Class<GiversList>("GiversList")
                               .base<KeepsakeStats>()
                               .field("giftStatsPrefab", &GiversList::giftStatsPrefab);

// The user must not be null, as the event names are read from it.
void KeepsakeStats::setUser(std::shared_ptr<ZQMUser> user) {
    // The names come from m_user, so the old player's events have to be dropped before it is
    // replaced.
    if (m_user) {
        eventUnsign(event(), &KeepsakeStats::onStat);
        eventUnsign(eventList(), &KeepsakeStats::onList);
    }
    m_user = std::move(user);
    eventSign(event(), &KeepsakeStats::onStat);
    eventSign(eventList(), &KeepsakeStats::onList);
    // The loading text appears only while there is neither a row nor a message, so a later call
    // leaves what is shown in place until the answer comes.
    if (emptyLabel && emptyLabel->text().empty() && place_->children().empty()) showLoadingText(emptyLabel);
    query();
}

/// The own player may have got something, or thrown it away.
void KeepsakeStats::onList(ZQEvent&) {
    if (m_user->isMe()) query();
}

// The event itself only tells of success or failure; the figures are read from m_user. After an
// error the total is blanked and the message takes the place of the empty text.
void KeepsakeStats::onStat(ZQEvent& e) {
    RecordRows rows(*place_);
    if (e.isError()) {
        PlayerPage::reportRefusal(*this);
        engine::setText(totalLabel, "");
        return engine::setText(emptyLabel, errorText(e.m_error));
    }
    const std::int32_t total = addRows(rows);
    engine::setText(totalLabel, totalText(total, word()));
    // The own player has a separate text: "awards.titleNoAwards" becomes "awards.titleNoAwardsMy".
    engine::setText(emptyLabel, total ? "" : localizable(emptyText() + (m_user->isMe() ? "My" : "")));
}

std::string AchievesList::event() const {
    return m_user->eventAwardStat();
}
std::string GiversList::event() const {
    return m_user->eventGiftStat();
}
std::string AchievesList::eventList() const {
    return m_user->eventAwardList();
}
std::string GiversList::eventList() const {
    return m_user->eventGiftList();
}
void AchievesList::query() {
    m_user->queryAwardStat();
}
void GiversList::query() {
    m_user->queryGiftStat();
}

std::int32_t AchievesList::addRows(RecordRows& rows) {
    std::int32_t total = 0;
    for (const auto& stat : m_user->awardStats()) {
        // Awards of a game that isn't wanted get no row and don't count in the total. Entries
        // whose id is not above zero skip this test.
        if (stat->m_gameId > 0 && !isWanted(stat->m_gameId, "")) continue;
        if (auto* row = rows.add(achievesPrefab)) row->setStat(stat, rows.count());
        // Counts even when no row could be added, and includes awards whose piles found no room in
        // the row.
        total += stat->m_count;
    }
    return total;
}

// Unlike the awards, no entry is left out here, so the total is the sum over all givers.
std::int32_t GiversList::addRows(RecordRows& rows) {
    std::int32_t total = 0;
    for (const auto& stat : m_user->giftStats()) {
        if (auto* row = rows.add(giftStatsPrefab)) row->setStat(stat, rows.count());
        total += stat->m_count;
    }
    return total;
}
