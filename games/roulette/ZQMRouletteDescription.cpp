/*
 * Turns a table's data tree into places and coins, and answers questions about them. `init` has to
 * run first; the lookups then read what it stored and change nothing. Places are kept in a map by
 * id, coins in a list in the order of the data. Colour and parity are not computed: they come from
 * the cells of the places with those codes.
 */
#include "games/roulette/ZQMRouletteDescription.h"

#include <algorithm>

#include "core/ZQCommon.h"
#include "core/ZQData.h"

namespace ZQ::Game::Roulette {

ZQMRoulettePosition::ZQMRoulettePosition(const ZQDataPtr& data)
    : m_data(data),
      m_code(data->attr("code").value_or("")),
      m_id(data->attrInt("id")),
      m_pay(data->attrInt("pay")),
      m_min(data->attrInt("min")),
      m_max(data->attrInt("max")) {
    // Without a "cells" attribute the place covers just the number 0, while "1,2,3" gives it three
    // numbers.
    for (const auto& cell : ZQCommon::stringToArray(data->attr("cells").value_or("0"), ","))
        m_cells.push_back(ZQCommon::stringToInt(cell));
}

bool ZQMRoulettePosition::covers(std::int32_t number) const {
    return std::find(m_cells.begin(), m_cells.end(), number) != m_cells.end();
}

ZQMRouletteCoin::ZQMRouletteCoin(const ZQDataPtr& data)
    : m_id(data->attrInt("id")),
      m_code(data->attr("code").value_or("")),
      m_price(data->attrInt("price")),
      m_count(data->attrInt("count")) {}

void ZQMRouletteDescription::init(const ZQDataPtr& data) {
    m_data = data;
    m_positions.clear();
    m_coins.clear();
    const ZQDataPtr positions = data ? data->node("positions") : nullptr, coins = data ? data->node("coins") : nullptr;
    for (std::int32_t i = 0; positions && i < positions->nodeCount(); ++i) {
        ZQMRoulettePosition position(positions->node(i));
        const std::int32_t id = position.m_id;
        // `emplace` keeps the first place if an id occurs twice.
        m_positions.emplace(id, std::move(position));
    }
    for (std::int32_t i = 0; coins && i < coins->nodeCount(); ++i) m_coins.emplace_back(coins->node(i));
}

const ZQMRoulettePosition* ZQMRouletteDescription::position(std::int32_t id) const {
    const auto found = m_positions.find(id);
    return found == m_positions.end() ? nullptr : &found->second;
}

const ZQMRoulettePosition* ZQMRouletteDescription::positionByCode(const std::string& code) const {
    for (const auto& [id, position] : m_positions)
        if (position.m_code == code) return &position;
    return nullptr;
}

std::int32_t ZQMRouletteDescription::positionIdForNumber(std::int32_t number) const {
    for (const auto& [id, position] : m_positions)
        if (position.m_cells.size() == 1 && position.m_cells.front() == number) return id;
    // Id 1 is not checked here, so a lookup with it can still give null.
    return 1;
}

bool ZQMRouletteDescription::isAmong(const char* code, std::int32_t number) const {
    const auto* position = positionByCode(code);
    return position && position->covers(number);
}

const ZQMRouletteCoin* ZQMRouletteDescription::coin(std::int32_t id) const {
    // Coins are counted from 1 by their order in the list, not by their `m_id`: with six coins, 1
    // to 6 are valid and 6 reads index 5.
    return id >= 1 && id <= coinCount() ? &m_coins[static_cast<std::size_t>(id - 1)] : nullptr;
}

}  // namespace ZQ::Game::Roulette
