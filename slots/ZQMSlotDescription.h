#pragma once
#include <memory>

#include "core/ZQData.h"

namespace ZQ::Slot::Slots {

class ZQMSlotModel;

// The entries of a machine's description. They don't change once the description is read. The constructors throw
// std::invalid_argument if the file is broken.

/// Cells of the window on which a combination can lie: a line, a whole reel, or the whole window.
class ZQMSlotPosition {
public:
    explicit ZQMSlotPosition(const ZQData& data);
    std::int32_t id() const { return m_id; }
    const std::vector<std::int32_t>& coords() const { return m_coords; }
    std::int32_t coord(std::int32_t i) const { return m_coords.at(static_cast<std::size_t>(i)); }
    std::int32_t coordCount() const { return static_cast<std::int32_t>(m_coords.size()); }
    /// Whether it is a whole reel, on which one symbol can cover several cells.
    bool forMultiSymbol() const { return m_isMultiSymbol; }

private:
    std::int32_t m_id;
    std::vector<std::int32_t> m_coords;
    bool m_isMultiSymbol;
};

/// Positions that can be played together.
class ZQMSlotGroup {
public:
    explicit ZQMSlotGroup(const ZQData& data);
    std::int32_t id() const { return m_id; }
    const std::vector<std::int32_t>& positions() const { return m_positions; }
    bool isBet() const { return m_bet > 0; }
    std::int32_t bet() const { return m_bet; }

private:
    std::int32_t m_id;
    std::vector<std::int32_t> m_positions;
    std::int32_t m_bet;
};

class ZQMSlotReel {
public:
    explicit ZQMSlotReel(const ZQData& data);
    std::int32_t id() const { return m_id; }
    /// The number of visible rows.
    std::int32_t window() const { return m_window; }
    std::int32_t symbolCount() const { return static_cast<std::int32_t>(m_symbols.size()); }
    /// The strip is a ring, so `i` may lie up to one length beyond either end.
    std::int32_t symbol(std::int32_t i) const;

private:
    std::int32_t m_id, m_window;
    std::vector<std::int32_t> m_symbols;
};

class ZQMSlotSymbol {
public:
    explicit ZQMSlotSymbol(const ZQData& data);
    std::int32_t id() const { return m_id; }
    const std::string& name() const { return m_name; }
    const std::vector<std::int32_t>& replace() const { return m_replace; }
    bool isWild() const { return !m_replace.empty(); }
    bool isScatter() const { return m_isScatter; }
    bool isBonus() const { return m_isBonus; }
    void scatterSet(bool b) { m_isScatter = b; }
    void bonusSet(bool b) { m_isBonus = b; }
    /// Sets or returns what `count` of this symbol pay; 0 if they pay nothing.
    void paySet(std::int32_t count, std::int32_t pay);
    std::int32_t pay(std::int32_t count) const { return m_pays.at(static_cast<std::size_t>(count - 1)); }
    std::int32_t payCount() const { return static_cast<std::int32_t>(m_pays.size()); }

private:
    std::int32_t m_id;
    std::string m_name;
    std::vector<std::int32_t> m_replace;
    bool m_isScatter = false, m_isBonus = false;
    std::vector<std::int32_t> m_pays = std::vector<std::int32_t>(5);
};

/// A cell of the window: its number, its reel, and its row from 1 at the top.
struct ZQMSlotSymbolCoord {
    std::int32_t id = 0, x = 0, y = 0;
};

struct ZQMSlotCoin {
    std::int32_t m_id = 0, m_price = 0;
    std::vector<std::int32_t> m_count;

    std::int32_t id() const { return m_id; }
    std::int32_t price() const { return m_price; }
    const std::vector<std::int32_t>& count() const { return m_count; }
};

/// A bonus or double-up game, and the combinations that start it.
class ZQMSlotBonusParam {
public:
    explicit ZQMSlotBonusParam(const ZQData& data);
    std::int32_t id() const { return m_id; }
    const std::string& info() const { return m_info; }
    const std::vector<std::int32_t>& combs() const { return m_combs; }
    bool isBonus() const;
    bool isGamble() const;
    bool isBonusMatch3() const;
    bool isGambleMatch3() const;
    // For match-3 rounds only.
    std::int32_t width() const { return part(0, 3, 1); }
    std::int32_t height() const { return part(1, 3, 1); }
    std::int32_t colors() const { return part(2, 3, 1); }
    std::int32_t steps() const { return part(3, 4, 0); }

private:
    std::int32_t part(std::size_t i, std::size_t needed, std::int32_t otherwise) const;

    std::int32_t m_id;
    std::string m_info;
    std::vector<std::int32_t> m_combs;
};

/// A row of symbols that pays on some positions.
class ZQMSlotCombination {
public:
    ZQMSlotCombination(const ZQData& data, const ZQMSlotModel& model);
    std::int32_t id() const { return m_id; }
    std::int32_t pay() const { return m_pay; }
    const std::vector<std::int32_t>& symbols() const { return m_symbols; }
    std::int32_t symbolCount() const { return static_cast<std::int32_t>(m_symbols.size()); }
    std::int32_t symbol(std::int32_t i) const { return m_symbols.at(static_cast<std::size_t>(i)); }
    const std::vector<std::int32_t>& lines() const { return m_lines; }
    bool isScatter() const { return m_isScatter; }
    bool isBonus() const { return m_bonusId != 0; }
    std::int32_t bonusId() const { return m_bonusId; }
    const std::shared_ptr<const ZQMSlotBonusParam>& bonusParam() const { return m_bonus; }
    void bonusSet(std::shared_ptr<const ZQMSlotBonusParam> param);
    bool isBooster() const { return m_booster > 0; }
    std::int32_t booster() const { return m_booster; }

private:
    std::int32_t m_id, m_pay, m_booster, m_bonusId = 0;
    std::vector<std::int32_t> m_symbols, m_lines;
    bool m_isScatter = false;
    std::shared_ptr<const ZQMSlotBonusParam> m_bonus;
};

}  // namespace ZQ::Slot::Slots
