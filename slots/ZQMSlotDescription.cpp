/*
 * Turns the entries of a machine's description into objects, checking their lists while they are
 * built, so that a broken entry never becomes an object. Most entries read only their own data. A
 * combination also looks up symbols and positions in the model, which must therefore hold them,
 * and the size of its window, beforehand. Pays and bonus games are added later through paySet()
 * and bonusSet().
 */
#include "slots/ZQMSlotDescription.h"

#include <algorithm>

#include "slots/Strict.h"
#include "slots/ZQMSlotModel.h"

namespace ZQ::Slot::Slots {

ZQMSlotPosition::ZQMSlotPosition(const ZQData& data) : m_id(data.attrInt("id")) {
    const std::string coords = strict::text(data, "coords");
    m_coords = strict::numbers(coords);
    constexpr const char* reels[] = {"11,6,1", "12,7,2", "13,8,3", "14,9,4", "15,10,5"};
    // The text is compared as a whole, so the order counts: "11,6,1" is a whole reel, while
    // "1,6,11" is an ordinary position.
    m_isMultiSymbol = std::find(std::begin(reels), std::end(reels), coords) != std::end(reels);
}

ZQMSlotGroup::ZQMSlotGroup(const ZQData& data)
    : m_id(data.attrInt("id")),
      m_positions(strict::numbers(strict::text(data, "positions"))),
      m_bet(data.attrInt("bet")) {}

ZQMSlotReel::ZQMSlotReel(const ZQData& data)
    : m_id(data.attrInt("id")),
      m_window(data.attrInt("window")),
      m_symbols(strict::numbers(strict::text(data, "symbols"))) {}

// One length is added or taken off at most once. On a strip of 30, 31 gives entry 1 and -1 gives
// entry 29, but 60 becomes 30 and at() throws.
std::int32_t ZQMSlotReel::symbol(std::int32_t i) const {
    if (i >= symbolCount()) i -= symbolCount();
    if (i < 0) i += symbolCount();
    return m_symbols.at(static_cast<std::size_t>(i));
}

ZQMSlotSymbol::ZQMSlotSymbol(const ZQData& data) : m_id(data.attrInt("id")), m_name(data.attrStr("name").value_or("")) {
    // A missing or empty "replace" leaves the list empty, and isWild() is then false.
    if (const auto replace = data.attrStr("replace"); replace && !replace->empty())
        m_replace = strict::numbers(*replace);
}

void ZQMSlotSymbol::paySet(std::int32_t count, std::int32_t pay) {
    // The list starts with five zeros and only grows. Setting a pay for 7 adds two entries, and
    // the one for 6 stays 0. A count below 1 makes at() throw.
    if (count > payCount()) m_pays.resize(static_cast<std::size_t>(count));
    m_pays.at(static_cast<std::size_t>(count - 1)) = pay;
}

ZQMSlotBonusParam::ZQMSlotBonusParam(const ZQData& data)
    : m_id(data.attrInt("id")),
      m_info(data.attrStr("info").value_or("")),
      m_combs(strict::numbers(strict::text(data, "combinations"))) {}

bool ZQMSlotBonusParam::isBonus() const {
    return ZQMSlotModel::isBonusID(m_id);
}
bool ZQMSlotBonusParam::isGamble() const {
    return ZQMSlotModel::isGambleID(m_id);
}
bool ZQMSlotBonusParam::isBonusMatch3() const {
    return m_id == ZQMSlotModel::BONUS_TYPE_MATCH3;
}
bool ZQMSlotBonusParam::isGambleMatch3() const {
    return m_id == ZQMSlotModel::GAMBLE_TYPE_MATCH3;
}

std::int32_t ZQMSlotBonusParam::part(std::size_t i, std::size_t needed, std::int32_t otherwise) const {
    // With "6,7,5" the width is 6, but steps() needs four parts and gives 0. With "6,7" the width,
    // height and colors all fall back to 1.
    const auto parts = ZQCommon::stringToArray(m_info, ",");
    return parts.size() < needed ? otherwise : ZQCommon::stringToInt(parts[i]);
}

ZQMSlotCombination::ZQMSlotCombination(const ZQData& data, const ZQMSlotModel& model)
    : m_id(data.attrInt("id")), m_booster(data.attrInt("booster")) {
    // The text needs at least two numbers, of which the first is kept: "50:0" pays 50.
    const auto pays = strict::numbers(strict::text(data, "pay"), ":");
    if (pays.size() < 2) throw std::invalid_argument("a pay without free rounds");
    m_pay = pays[0];
    for (const std::string& part : ZQCommon::stringToArray(strict::text(data, "symbols"), ";")) {
        const auto symbol = strict::numbers(part, ":");
        if (symbol.size() != 2 || symbol[1] < 1 || symbol[1] > 100) throw std::invalid_argument("symbols: " + part);
        if (!model.symbolObject(symbol[0])) throw std::invalid_argument("no such symbol: " + part);
        // Each part is a symbol and its count, so "3:2;5:1" becomes 3, 3, 5. The limit of 100
        // keeps a broken count from filling memory.
        m_symbols.insert(m_symbols.end(), static_cast<std::size_t>(symbol[1]), symbol[0]);
    }
    if (m_symbols.empty()) throw std::invalid_argument("a combination of nothing");
    const std::string positions = strict::text(data, "positions");
    const std::size_t except = positions.find("except");
    if (except == std::string::npos) {
        m_lines = strict::numbers(positions);
    } else {
        // This takes what follows the colon. Without a colon nothing is left, and numbers()
        // throws.
        const auto left = strict::numbers(positions.substr(std::min(positions.find(':'), positions.size() - 1) + 1));
        // Ids start at 1, so the model's list has one more entry than there are ids. With six
        // entries, "except:2,3" leaves 1, 4 and 5.
        for (std::int32_t id = 1; id < std::ssize(model.positions()); ++id)
            if (std::find(left.begin(), left.end(), id) == left.end()) m_lines.push_back(id);
    }
    // Only a combination with a single position can be a scatter, and that position must have as
    // many cells as the window.
    if (m_lines.size() != 1) return;
    const ZQMSlotPosition* only = model.position(m_lines.front());
    if (!only) throw std::invalid_argument("no such position: " + positions);
    m_isScatter = only->coordCount() == model.windowCount();
}

void ZQMSlotCombination::bonusSet(std::shared_ptr<const ZQMSlotBonusParam> param) {
    m_bonus = std::move(param);
    // A double-up leaves m_bonusId at 0, so isBonus() stays false although bonusParam() returns
    // the game. `param` must not be null.
    if (m_bonus->isBonus()) m_bonusId = m_bonus->id();
}

}  // namespace ZQ::Slot::Slots
