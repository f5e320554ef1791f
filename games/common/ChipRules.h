#pragma once
#include "game/table/ZQMGameConvention.h"

/// The rules of a table with chips: what a unit costs, the time to bet, and whether players see how much the others
/// bet.
class ChipRules : public ZQMGameConvention {
public:
    bool loadConvention(const ZQDataPtr& data) override;
    /// Chooses the first entry of each list.
    void useDefault() override;
    ZQDataPtr saveConvention() const override;
    void setBets(std::int32_t chpr);

    /// How the keys of the rules' texts begin, "roulette.convention."
    std::string m_texts;
    /// `m_hideBet`: whether other players' bets show no amount. `m_onePlay`: whether the table is for one player.
    std::int32_t m_hideBet = 0, m_onePlay = 0;
    std::int32_t m_timeBet = 30;
    std::vector<std::int32_t> m_timeBetList{30, 60, 90, 120};

protected:
    /// `places` is the table's number of places, `units` the size of its bet.
    ChipRules(std::string name, std::string texts, std::int32_t places, std::int32_t units);

private:
    std::int32_t places_, units_;
};
