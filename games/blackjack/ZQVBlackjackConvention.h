#pragma once
#include "games/common/ChipRulesForm.h"

/// The rules of a new blackjack table: also how long one may think over a hand.
class ZQVBlackjackConvention : public ChipRulesForm {
public:
    void onStart() override;
    void onCreate() override;
    void onTimeGameChange(int index);
};
