/*
 * Sets the chip amounts offered at a roulette table, then adjusts the rules that the base class
 * has read: no playing time, and a single place when `m_onePlay` is 1.
 */
#include "games/roulette/ZQMRouletteConvention.h"

namespace ZQ::Game::Roulette::Convention {

ZQMRouletteConvention::ZQMRouletteConvention(std::string name)
    : ChipRules(std::move(name), "roulette.convention.", 4, 1) {
    m_betsList = {500, 1000, 5000, 25000, 100000, 250000};
    m_timeGameList = {0};
    ChipRules::useDefault();
}

bool ZQMRouletteConvention::loadConvention(const ZQDataPtr& data) {
    if (!ChipRules::loadConvention(data)) return false;
    m_timeGame = 0;
    if (m_onePlay == 1) m_placeCount = 1;
    return true;
}

}  // namespace ZQ::Game::Roulette::Convention
