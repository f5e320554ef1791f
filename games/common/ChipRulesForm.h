#pragma once
#include "game/table/ZQVGameConvention.h"
#include "games/common/ChipRules.h"

/// The form for the rules of a new table with chips. Each game creates the rules, and adds its own choices.
class ChipRulesForm : public ZQVGameConvention {
public:
    void onStart() override;

    void onPriceChange(int index);
    void onTimeBetChange(int index);
    void onHideBetChange(bool chosen);

    engine::WeakRef<engine::Text> m_timeBetTitle, m_hideBetTitle;
    engine::WeakRef<engine::Dropdown> m_timeBetDropdown;
    engine::WeakRef<ZQVSelectableGroup> m_hideBetSelectable;

protected:
    /// The form's bets are prices of a unit, but it shows what the smallest bet costs.
    std::int32_t chosenBet() const override { return m_model->m_chipPrice; }
    std::int32_t shownBet(std::int32_t offered) const override { return offered * m_model->m_chipCount; }
    ChipRules* rules() const { return dynamic_cast<ChipRules*>(m_model.get()); }
    std::string text(const std::string& key) const;
    /// Offers a choice of two.
    void offerTwo(engine::Text* title, ZQVSelectableGroup& choices, const std::string& key, std::int32_t chosen);
    /// Offers a choice of speeds.
    void offerTime(engine::Text* title, engine::Dropdown* dropdown, const std::string& key,
                   const std::vector<std::int32_t>& list, std::int32_t& seconds);
};
