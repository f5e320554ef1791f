#pragma once
#include "games/common/ChipRulesForm.h"

/// The form for the rules of a new blackjack table, with the time to play a hand.
class ZQVBlackjackConvention : public ChipRulesForm {
public:
    void onStart() override;
    void onCreate() override;
    void onTimeGameChange(int index);
};
