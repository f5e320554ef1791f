#pragma once
#include "game/table/ZQMGameConvention.h"

/// The rules of a table with chips: what a unit costs, the time to bet, and whether the others see how much one bets.
class ChipRules : public ZQMGameConvention {
public:
    bool loadConvention(const ZQDataPtr& data) override;
    /// The first entry of each list.
    void useDefault() override;
    ZQDataPtr saveConvention() const override;
    void setBets(std::int32_t chpr);

    /// Where the words of the rules begin, "roulette.convention."
    std::string m_texts;
    /// Other players' stakes carry no number; a table for one.
    std::int32_t m_hideBet = 0, m_onePlay = 0;
    std::int32_t m_timeBet = 30;
    std::vector<std::int32_t> m_timeBetList{30, 60, 90, 120};

protected:
    /// A table always has so many places, and the bet is so many units.
    ChipRules(std::string name, std::string texts, std::int32_t places, std::int32_t units);

private:
    std::int32_t places_, units_;
};
