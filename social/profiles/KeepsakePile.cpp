/*
 * Fills the rows that sum up a player's awards and gifts. A cell's setStat writes the heading, a
 * game or a giver, then hands its elements to addPiles, which makes piles until the row is full.
 * Each pile then makes its own icons.
 */
#include "social/profiles/KeepsakePile.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "models/ZQMAward.h"
#include "models/ZQMGift.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "social/profiles/KeepsakeIcon.h"

static const auto pile = engine::Class<KeepsakePile>("KeepsakePile")
                             .base<ZQVObject>()
                             .field("m_capacity", &KeepsakePile::m_capacity)
                             .field("m_textSize", &KeepsakePile::m_textSize)
                             .field("countPlace", &KeepsakePile::countPlace)
                             .field("countLabel", &KeepsakePile::countLabel)
                             .field("icons", &KeepsakePile::icons)
                             .field("iconPrefab", &KeepsakePile::iconPrefab);
static const auto row = engine::Class<PileRow>("PileRow")
                            .base<RecordRow>()
                            .field("m_capacity", &PileRow::m_capacity)
                            .field("piles", &PileRow::piles)
                            .field("pilePrefab", &PileRow::pilePrefab);
static const auto achieves =
    engine::Class<ZQVAchievesCell>("ZQVAchievesCell").base<PileRow>().field("m_velmaro", &ZQVAchievesCell::m_velmaro);
static const auto giver = engine::Class<ZQVGiftStatsCell>("ZQVGiftStatsCell").base<PileRow>();

// With m_capacity 3, a count of 3 gives three pictures and no number, while 7 gives three pictures
// and the number 7. A count of zero gives neither.
void KeepsakePile::show(const ZQ::Models::Keepsake* entry, std::int32_t count) {
    countPlace->setActive(count > m_capacity);
    countLabel->setText(std::to_string(count));
    for (std::int32_t i = std::min(count, m_capacity); i > 0; --i)
        iconPrefab->instantiate<KeepsakeIcon>(icons)->show(entry);
}

// The member pointer entry picks the award or gift out of an element, so both cells share this
// loop. The template's body stands here, so only code in this file can use it.
template <class Elements, class Entry>
void PileRow::addPiles(const Elements& elements, Entry entry) {
    std::int32_t used = 0;
    for (const auto& element : elements) {
        // With the default sizes room() is 4, so counts of 7, 2 and 1 bring used to 5, 8 and 10,
        // which just fits. A fourth pile ends the loop, and smaller ones after it are not tried.
        used += std::min(element->m_count, pilePrefab->room()) + 1;
        if (used > m_capacity) return;
        pilePrefab->instantiate<KeepsakePile>(piles)->show(((*element).*entry).get(), element->m_count);
    }
}

void ZQVAchievesCell::setStat(const std::shared_ptr<ZQMUserAwardStat>& stat, std::int32_t row) {
    setRow(row);
    const bool game = setGame(stat->m_gameId);
    m_velmaro->setActive(!game);
    if (!game) engine::setText(m_name, localizable("games.velmaro"));
    addPiles(stat->m_awards, &ZQ::Models::ZQMUserAwardStatElement::m_award);
}

void ZQVGiftStatsCell::setStat(const std::shared_ptr<ZQMUserGiftStat>& stat, std::int32_t row) {
    setRow(row);
    setPlayer(stat->m_userFrom);
    addPiles(stat->m_gifts, &ZQMUserGiftStatElement::m_gift);
}
