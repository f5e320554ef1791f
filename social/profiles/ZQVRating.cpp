/*
 * Switches the marks of a rating on and off by `n`, which is compared with each mark's position in
 * the array from marks(). The base class lights a row of marks of one colour, or shows the level's
 * badge in their place; the derived class lights the one mark at `n` and writes the rate into it.
 * Marks that a template lacks are skipped but keep their position.
 */
#include "social/profiles/ZQVRating.h"

#include <cmath>

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Text.h"

static const auto rating = engine::Class<ZQVRating>("ZQVRating")
                               .base<ZQVObject>()
                               .optional("m_noRate", &ZQVRating::m_noRate)
                               .optional("m_silverRate1", &ZQVRating::m_silverRate1)
                               .optional("m_silverRate2", &ZQVRating::m_silverRate2)
                               .optional("m_silverRate3", &ZQVRating::m_silverRate3)
                               .optional("m_goldRate1", &ZQVRating::m_goldRate1)
                               .optional("m_goldRate2", &ZQVRating::m_goldRate2)
                               .optional("m_goldRate3", &ZQVRating::m_goldRate3)
                               .optional("m_level", &ZQVRating::m_level)
                               .optional("m_levelLabel", &ZQVRating::m_levelLabel);
static const auto rating2 = engine::Class<ZQVRating2>("ZQVRating2").base<ZQVRating>();

// The order matters, since both versions of setRating() go by position: 0 for no rate, 1 to 3
// silver, 4 to 6 gold.
std::array<engine::Object*, 7> ZQVRating::marks() const {
    return {m_noRate, m_silverRate1, m_silverRate2, m_silverRate3, m_goldRate1, m_goldRate2, m_goldRate3};
}

void ZQVRating::setRating(std::int32_t n, double, std::int32_t level) {
    const bool badge = level != -1 && m_level;
    if (m_level) m_level->setActive(badge);
    if (badge && m_levelLabel) m_levelLabel->setText(std::to_string(level));
    // The lit marks run from `first` to `last`. For n = 2 that is 1 to 2, two silver ones; for n =
    // 5 it is 4 to 5, two gold ones. A last of 0 lies before either start, so nothing is lit.
    const std::int32_t first = n > 3 ? 4 : 1, last = badge || n > 6 ? 0 : n;
    std::int32_t i = 0;
    for (engine::Object* mark : marks()) {
        if (mark) mark->setActive(i >= first && i <= last);
        ++i;
    }
}

void ZQVRating2::setRating(std::int32_t n, double rate, std::int32_t) {
    std::int32_t i = 0;
    for (engine::Object* mark : marks()) {
        const bool chosen = i++ == n;
        if (mark) mark->setActive(chosen);
        // Only the lit mark gets the rate, rounded down: 1523.9 is written as 1523.
        if (auto* label = mark && chosen ? mark->find<engine::Text>() : nullptr)
            label->setText(std::to_string(ZQCommon::toLong(std::floor(rate))));
    }
}
