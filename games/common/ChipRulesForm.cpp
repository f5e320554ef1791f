/*
 * Offers the choices for a new table with chips and writes the player's answers back. onStart()
 * puts the rules' current values into the controls, and the change handlers store each new choice
 * straight in the same rules object, so no later step collects them. Everything depends on
 * rules(), which is null when the model isn't a ChipRules; then nothing is offered here and the
 * handlers do nothing.
 */
#include "games/common/ChipRulesForm.h"

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Dropdown.h"
#include "engine/Parts.h"
#include "game/adapters/ZQAGame.h"
#include "ui/ZQVSelectable.h"

static const auto declaration = engine::Class<ChipRulesForm>("ChipRulesForm")
                                    .base<ZQVGameConvention>()
                                    .field("m_timeBetTitle", &ChipRulesForm::m_timeBetTitle)
                                    .field("m_timeBetDropdown", &ChipRulesForm::m_timeBetDropdown)
                                    .field("m_hideBetTitle", &ChipRulesForm::m_hideBetTitle)
                                    .field("m_hideBetSelectable", &ChipRulesForm::m_hideBetSelectable)
                                    .operation("onPriceChange", &ChipRulesForm::onPriceChange)
                                    .operation("onTimeBetChange", &ChipRulesForm::onTimeBetChange)
                                    .operation("onHideBetChange", &ChipRulesForm::onHideBetChange);

// Needs rules() to be set, which onStart() checks before it asks for the first text.
std::string ChipRulesForm::text(const std::string& key) const {
    return localizable(rules()->m_texts + key);
}

void ChipRulesForm::offerTwo(engine::Text* title, ZQVSelectableGroup& choices, const std::string& key,
                             std::int32_t chosen) {
    engine::setText(title, text(key));
    // The key "hidebet" gives the labels hidebet_0 and hidebet_1, so a choice's index is also the
    // end of its key.
    for (int choice = 0; choice <= 1; ++choice) choices.setText(text(fmt::format("{}_{}", key, choice)), choice);
    // A value other than 1, say 2, selects choice 0 but stays in the rules until the player
    // chooses.
    choices.setSelected(chosen == 1 ? 1 : 0);
}

// `seconds` is the rules' own field, so the fallback changes the rules and not just the display:
// with 30 and 60 in the list, 45 becomes 30. The list must not be empty.
void ChipRulesForm::offerTime(engine::Text* title, engine::Dropdown* dropdown, const std::string& key,
                              const std::vector<std::int32_t>& list, std::int32_t& seconds) {
    engine::setText(title, text(key));
    // A value that isn't in the list can't be shown.
    if (std::find(list.begin(), list.end(), seconds) == list.end()) seconds = list.front();
    offer(dropdown, m_timesList, list, seconds);
}

void ChipRulesForm::onStart() {
    ZQVGameConvention::onStart();
    auto* rules = this->rules();
    if (!rules) return;
    offerTime(m_timeBetTitle, m_timeBetDropdown, "time_bet", rules->m_timeBetList, rules->m_timeBet);
    offerTwo(m_hideBetTitle, *m_hideBetSelectable, "hidebet", rules->m_hideBet);
    engine::setText(m_betTitle, text("bet"));
}

void ChipRulesForm::onPriceChange(int index) {
    if (!rules() || index < 0 || static_cast<std::size_t>(index) >= m_model->m_betsList.size()) return;
    rules()->setBets(m_model->m_betsList[static_cast<std::size_t>(index)]);
    checkCreate();
}

void ChipRulesForm::onTimeBetChange(int index) {
    auto* rules = this->rules();
    if (rules && index >= 0 && static_cast<std::size_t>(index) < rules->m_timeBetList.size())
        rules->m_timeBet = rules->m_timeBetList[static_cast<std::size_t>(index)];
}

// The argument is ignored, because the group itself knows which of its two choices is selected.
void ChipRulesForm::onHideBetChange(bool) {
    if (rules()) rules()->m_hideBet = ZQCommon::stringToInt(m_hideBetSelectable->selectedValue());
}
