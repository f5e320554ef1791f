/*
 * Shows the boosters as switches and passes their use on to the model. Switching one on leaves it
 * waiting, and toggleOn() tells which it is; Steps is used at once. After a use, boosterUse()
 * switches everything off and refreshes the count of the one used.
 */
#include "match3/ZQVMatch3Boosters.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "game/table/ZQGameToggle.h"
#include "match3/Match3Window.h"
#include "match3/ZQVMatch3Field.h"

namespace ZQ::Match3 {

static const auto declaration = engine::Class<ZQVMatch3Boosters>("ZQ::Match3::ZQVMatch3Boosters")
                                    .base<ZQVObject>()
                                    .field("m_toggles", &ZQVMatch3Boosters::m_toggles)
                                    .field("m_images", &ZQVMatch3Boosters::m_images)
                                    .operation("onToggleChanged", &ZQVMatch3Boosters::onToggleChanged);

void ZQVMatch3Boosters::init() {
    m_match3 = object().findAbove<Match3Window>();
    for (const auto& toggle : m_toggles) toggle->isOn(false);  // one may still be on from the last round
    for (std::size_t i = 0; i < m_toggles.size(); ++i) show(i);
}

void ZQVMatch3Boosters::show(std::size_t at) {
    // Booster ids count from 1 and the lists from 0, so the third switch is booster 3.
    const auto id = static_cast<std::int32_t>(at) + 1;
    // Without a window or model the count is 0, which also keeps the next line from reaching
    // through an empty reference.
    const std::int32_t count = m_match3 && m_match3->model() ? m_match3->model()->boosterCount(id) : 0;
    const bool isOpen = count > 0 && m_match3->isBoosterOpen(id);
    m_toggles[at]->enable(isOpen);
    m_toggles[at]->text(isOpen ? std::to_string(count) : "");
    if (at < m_images.size() && m_images[at])
        m_images[at]->setColor(isOpen ? engine::Color{} : engine::Color{1, 1, 1, 0.35f});
}

std::int32_t ZQVMatch3Boosters::toggleOn() const {
    // While the panel is hidden, no booster counts as switched on.
    for (std::size_t i = 0; object().activeInTree() && i < m_toggles.size(); ++i)
        if (m_toggles[i]->isOn()) return static_cast<std::int32_t>(i) + 1;
    return 0;
}

void ZQVMatch3Boosters::onToggleChanged() {
    if (!m_match3 || !m_match3->model() || !m_match3->model()->state().isWait()) return;
    const std::int32_t id = toggleOn();
    // Nothing is on if the change was a switch going off.
    if (!id) return;
    m_match3->field()->normal();
    if (id != Match3Model::Steps) return;
    m_match3->model()->stepPlus(1);
    boosterUse(id);
}

void ZQVMatch3Boosters::boosterUse(std::int32_t id) {
    if (!object().activeInTree()) return;
    m_match3->model()->boosterUse(id);
    for (const auto& toggle : m_toggles) toggle->isOn(false);
    // An id without a switch has still been used in the model; there is just no count to refresh.
    if (id >= 1 && static_cast<std::size_t>(id) <= m_toggles.size()) show(static_cast<std::size_t>(id) - 1);
}

}  // namespace ZQ::Match3
