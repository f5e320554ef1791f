/*
 * Fills in a chip table's rules from defaults or from loaded data, and writes them out again. The
 * base class goes first each time, and this class then sets its own values over it. The number of
 * places and the units in a bet are fixed at construction.
 */
#include "games/common/ChipRules.h"

#include "core/ZQData.h"
#include "core/ZQLocalizator.h"

ChipRules::ChipRules(std::string name, std::string texts, std::int32_t places, std::int32_t units)
    : ZQMGameConvention(std::move(name)), m_texts(std::move(texts)), places_(places), units_(units) {
    m_timeTurnList = {0};
    m_timesList.clear();
    for (int speed = 1; speed <= 4; ++speed)
        m_timesList.push_back(ZQLocalizator::text(fmt::format("{}game_speed_{}", m_texts, speed)));
}

void ChipRules::setBets(std::int32_t chpr) {
    m_chipCount = units_;
    m_chipPrice = chpr;
    // At a unit price of 5 and 10 units, the bet is 50.
    m_bet = chpr * units_;
}

void ChipRules::useDefault() {
    ZQMGameConvention::useDefault();
    m_timeTurn = m_onePlay = m_hideBet = 0;
    m_placeCount = places_;
    // The first entry is the default, so these lists must not be empty.
    m_timeGame = m_timeGameList.front();
    m_timeBet = m_timeBetList.front();
    setBets(m_betsList.front());
}

bool ChipRules::loadConvention(const ZQDataPtr& data) {
    if (!ZQMGameConvention::loadConvention(data)) return false;
    m_timeTurn = 0;
    // Set after the base has loaded, so the place count doesn't depend on the data.
    m_placeCount = places_;
    setBets(data->attrInt("chpr"));
    m_onePlay = data->attrInt("oneplay");
    m_hideBet = data->attrInt("hidebet");
    m_timeBet = data->attrInt("timebet");
    return true;
}

ZQDataPtr ChipRules::saveConvention() const {
    ZQDataPtr data = ZQMGameConvention::saveConvention();
    const std::pair<const char*, std::int32_t> own[] = {
        {"places", places_}, {"observe", 1},         {"swapsides", 1},       {"insurance", 0},
        {"team_size", 1},    {"oneplay", m_onePlay}, {"hidebet", m_hideBet}, {"timebet", m_timeBet}};
    for (const auto& [name, value] : own) data->attrAdd(name, value);
    return data;
}
