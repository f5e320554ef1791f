#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "core/Names.h"

namespace ZQ::Game::Roulette {

/// A place to bet on: the numbers it covers and its limits in units.
struct ZQMRoulettePosition {
    explicit ZQMRoulettePosition(const ZQDataPtr& data);
    bool covers(std::int32_t number) const;

    ZQDataPtr m_data;
    std::string m_code;
    std::int32_t m_id = 0;
    std::vector<std::int32_t> m_cells;
    std::int32_t m_pay = 0, m_min = 0, m_max = 0;
};

/// A coin and its price in units.
struct ZQMRouletteCoin {
    explicit ZQMRouletteCoin(const ZQDataPtr& data);

    std::int32_t m_id = 0;
    std::string m_code;
    std::int32_t m_price = 0, m_count = 0;
};

/// The places and coins to bet with at a table, read from the game's table file.
class ZQMRouletteDescription {
public:
    void init(const ZQDataPtr& data);
    /// Null for an id, a code or a coin that the file lacks.
    const ZQMRoulettePosition* position(std::int32_t id) const;
    const ZQMRoulettePosition* positionByCode(const std::string& code) const;
    const std::map<std::int32_t, ZQMRoulettePosition>& positions() const { return m_positions; }
    /// The place that covers only this number; 1 if there is none.
    std::int32_t positionIdForNumber(std::int32_t number) const;
    bool isNumberRed(std::int32_t num) const { return isAmong("red", num); }
    bool isNumberBlack(std::int32_t num) const { return isAmong("black", num); }
    bool isNumberEven(std::int32_t num) const { return isAmong("even", num); }
    bool isNumberOdd(std::int32_t num) const { return isAmong("odd", num); }
    /// The coin at that position in the list, from 1 on.
    const ZQMRouletteCoin* coin(std::int32_t id) const;
    std::int32_t coinCount() const { return static_cast<std::int32_t>(m_coins.size()); }
    const std::vector<ZQMRouletteCoin>& coinList() const { return m_coins; }

private:
    bool isAmong(const char* code, std::int32_t number) const;

    ZQDataPtr m_data;
    std::map<std::int32_t, ZQMRoulettePosition> m_positions;
    std::vector<ZQMRouletteCoin> m_coins;
};

}  // namespace ZQ::Game::Roulette

using ZQ::Game::Roulette::ZQMRouletteDescription;
