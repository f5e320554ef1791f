/*
 * Loads the default rules for a new table, offers their list of round times in a dropdown and
 * writes the chosen entry back into them.
 */
#include "games/blackjack/ZQVBlackjackConvention.h"

#include "engine/Class.h"
#include "engine/Dropdown.h"
#include "game/adapters/ZQAGame.h"
#include "games/blackjack/ZQMBlackjackConvention.h"

static const auto declaration = engine::Class<ZQVBlackjackConvention>("ZQVBlackjackConvention")
                                    .base<ChipRulesForm>()
                                    .operation("onTimeGameChange", &ZQVBlackjackConvention::onTimeGameChange);

void ZQVBlackjackConvention::onCreate() {
    ChipRulesForm::onCreate();
    // Without an adapter no rules are made, which is why the other methods test m_model first.
    if (!m_adapter()) return;
    m_model = std::make_shared<ZQMBlackjackConvention>(m_adapter()->gameHandle());
    m_model->loadDefault();
}

void ZQVBlackjackConvention::onStart() {
    ChipRulesForm::onStart();
    if (m_model) offerTime(m_timeTitle, m_timeGameDropdown, "time_round", m_model->m_timeGameList, m_model->m_timeGame);
}

void ZQVBlackjackConvention::onTimeGameChange(int index) {
    // The index counts entries of the list offered in onStart(). One outside it leaves the time
    // unchanged.
    if (m_model && index >= 0 && static_cast<std::size_t>(index) < m_model->m_timeGameList.size())
        m_model->m_timeGame = m_model->m_timeGameList[static_cast<std::size_t>(index)];
}
