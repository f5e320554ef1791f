/*
 * Adds the choice of game type to the common form for chip tables: onCreate builds the model and
 * loads its defaults, onStart offers the choice with the current m_onePlay, and onGameTypeChange
 * writes a new choice back to the rules.
 */
#include "games/roulette/ZQVRouletteConvention.h"

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "game/adapters/ZQAGame.h"
#include "games/roulette/ZQMRouletteConvention.h"
#include "ui/ZQVSelectable.h"

static const auto declaration = engine::Class<ZQVRouletteConvention>("ZQVRouletteConvention")
                                    .base<ChipRulesForm>()
                                    .field("m_gameTypeTitle", &ZQVRouletteConvention::m_gameTypeTitle)
                                    .field("m_gameTypeSelectable", &ZQVRouletteConvention::m_gameTypeSelectable)
                                    .operation("onGameTypeChange", &ZQVRouletteConvention::onGameTypeChange);

void ZQVRouletteConvention::onCreate() {
    ChipRulesForm::onCreate();
    // The game handle comes from the adapter, so without one no model is made here.
    if (!m_adapter()) return;
    m_model = std::make_shared<ZQMRouletteConvention>(m_adapter()->gameHandle());
    m_model->loadDefault();
}

void ZQVRouletteConvention::onStart() {
    ChipRulesForm::onStart();
    if (rules()) offerTwo(m_gameTypeTitle, *m_gameTypeSelectable, "game_type", rules()->m_onePlay);
}

void ZQVRouletteConvention::onGameTypeChange(bool) {
    // The flag of the call isn't needed, since the group itself holds the selected value as text.
    if (rules()) rules()->m_onePlay = ZQCommon::stringToInt(m_gameTypeSelectable->selectedValue());
}
