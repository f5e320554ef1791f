#pragma once
#include "games/common/ChipRulesForm.h"

/// The form for the rules of a new roulette table, with the choice of playing alone.
class ZQVRouletteConvention : public ChipRulesForm {
public:
    void onStart() override;
    void onCreate() override;
    void onGameTypeChange(bool chosen);

    engine::WeakRef<engine::Text> m_gameTypeTitle;
    engine::WeakRef<ZQVSelectableGroup> m_gameTypeSelectable;
};
