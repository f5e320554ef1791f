/*
 * Builds the machine's tables from its description and answers questions about them and about the
 * bet. init() runs read() and turns a std::exception into a log entry and false. The order in
 * read() matters: groups and coins must exist before a bet can be worked out, and symbols before
 * the combinations that mark them. Later the player's changes of lines and coin are stored, so
 * that the next opening can restore them.
 */
#include "slots/ZQMSlotModel.h"
#include "app/ZQApplication.h"
#include "game/table/LastStake.h"
#include "services/ZQFile.h"
#include "session/ZQSession.h"
#include "slots/Strict.h"

namespace ZQ::Slot::Slots {

template <class Map>
static auto* in(Map& map, std::int32_t id) {
    const auto found = map.find(id);
    return found == map.end() ? nullptr : &found->second;
}

// The ids of positions and groups are not checked for being unique; the first match counts.
template <class Entry>
static const Entry* withId(const std::vector<Entry>& entries, std::int32_t id) {
    for (const Entry& entry : entries)
        if (entry.id() == id) return &entry;
    return nullptr;
}

bool ZQMSlotModel::init(const ZQDataPtr& data) {
    try {
        if (!data) throw std::invalid_argument("there is none");
        // read() appends to the tables and may stop halfway, so a model whose init() failed can
        // hold part of the description.
        read(*data);
        m_isInit = true;
    } catch (const std::exception& mistake) {
        logErr("the description of " + m_handle + ": " + mistake.what());
    }
    return m_isInit;
}

void ZQMSlotModel::read(const ZQData& data) {
    ZQDataPtr list;
    const auto unique = [](bool isNew, const ZQData& entry) {
        if (!isNew) throw std::invalid_argument("an id twice: " + entry.toString());
    };
    m_lines = std::make_shared<ZQMSlotLines>(data.node("lines"));
    for (const auto& entry : strict::child(data, "positions", list).m_nodes) m_positions.emplace_back(*entry);
    for (const auto& entry : strict::child(data, "groups", list).m_nodes) m_groups.emplace_back(*entry);
    restoreGroup();
    for (const auto& entry : strict::child(data, "drums", list).m_nodes)
        unique(m_reels.emplace(entry->attrInt("id"), *entry).second, *entry);
    for (const auto& entry : strict::child(data, "symbols", list).m_nodes)
        unique(m_symbols.emplace(entry->attrInt("id"), std::make_shared<ZQMSlotSymbol>(*entry)).second, *entry);
    for (const auto& entry : strict::child(data, "coins", list).m_nodes)
        m_coins.push_back(
            {entry->attrInt("id"), entry->attrInt("price"), strict::numbers(strict::text(*entry, "count"))});
    if (m_groups.empty() || m_reels.empty() || m_coins.empty()) throw std::invalid_argument("nothing to play with");
    chooseCoin();
    for (const auto& entry : strict::child(data, "combinations", list).m_nodes) {
        const auto [at, isNew] = m_combinations.emplace(entry->attrInt("id"), ZQMSlotCombination(*entry, *this));
        unique(isNew, *entry);
        const ZQMSlotCombination& made = at->second;
        if (made.isScatter())
            for (const std::int32_t symbol : made.symbols()) m_symbols.at(symbol)->scatterSet(true);
        // Equal ends are taken as a combination of one symbol, so 7,7,7 notes its pay at symbol 7,
        // and 7,8,9 notes none.
        if (made.symbols().front() == made.symbols().back())
            m_symbols.at(made.symbols().front())->paySet(made.symbolCount(), made.pay());
    }
    for (const auto& entry : strict::child(data, "games", list).m_nodes) {
        if (entry->attrStr("combinations").value_or("").find("except") != std::string::npos) continue;
        const auto param = std::make_shared<const ZQMSlotBonusParam>(*entry);
        for (const std::int32_t id : param->combs()) {
            ZQMSlotCombination& started = m_combinations.at(id);
            started.bonusSet(param);
            if (!param->isBonus()) continue;
            for (const std::int32_t symbol : started.symbols()) m_symbols.at(symbol)->bonusSet(true);
        }
        m_bonusParams.push_back(param);
    }
    for (const auto& [id, symbol] : m_symbols) {
        m_bonusSymbolCount += symbol->isBonus();
        m_scatterSymbolCount += symbol->isScatter();
    }
    createWindowTransform();
}

/// Numbers the cells row by row from below. The rows themselves count from the top.
void ZQMSlotModel::createWindowTransform() {
    for (const auto& [id, reel] : m_reels)
        for (std::int32_t row = 0; row < reel.window(); ++row) {
            // With 5 reels of 3 rows, reel 2 has the cells 2, 7 and 12 at y 3, 2 and 1. The
            // formula expects reel ids from 1 to reelCount() without gaps.
            const std::int32_t cell = id + row * reelCount();
            m_window[cell] = {cell, id, reel.window() - row};
        }
}

/// Restores the lines that were chosen last. All machines share the file, so its group may not exist here.
void ZQMSlotModel::restoreGroup() {
    ZQFileString kept;
    // Without the file the last group is taken. The upper limit is at least 1 because std::clamp
    // needs ordered limits. With 5 groups, a kept 9 becomes 5. The number serves as a group id
    // later.
    m_groupCurrent = kept.load(groupFile) ? std::clamp(ZQCommon::stringToInt(kept.contentString().value_or("")), 1,
                                                       std::max(1, groupCount()))
                                          : groupCount();
}

/// Chooses the coin that the player chose or played last here, if they can pay that bet. It is lowered if lines were
/// added at other machines since, by this player or another one of this device. Else chooses the lowest bet that is at
/// least a hundredth of the player's chips, or the highest one, but if possible none above the player's last bet at any
/// machine.
void ZQMSlotModel::chooseCoin() {
    const std::int64_t balance = ZQApplication::app()->session()->balance();
    m_coinCurrent = keptStake(m_handle);
    if (const std::int32_t bet = keptStake(m_handle + "_bet")) lowerCoinTo(bet);
    // Dividing by 100 turns the balance into chips. A place of 0 or beyond the list has no coin,
    // so the choice starts anew.
    if (coin(m_coinCurrent) && betCurrent() <= balance / 100) return;
    // A balance of 500000 is 5000 chips, so the coin rises until the bet reaches 50 or no higher
    // coin is left.
    m_coinCurrent = 1;
    while (m_coinCurrent < coinCount() && betCurrent() < balance / 10000) ++m_coinCurrent;
    if (const std::int32_t last = keptStake(lastBet)) lowerCoinTo(last);
}

/// For a player who is new to this machine on this device, but has a game left from another device: chooses the coin of
/// that game's bet. No coin may give exactly that bet, since all machines share the lines. Then the next lower one is
/// chosen.
void ZQMSlotModel::chooseCoinFor(std::int32_t bet) {
    if (keptStake(m_handle) != 0) return;
    // Searches downward from the last coin: with bets of 10, 20 and 50, an old bet of 30 gives 20.
    m_coinCurrent = coinCount();
    lowerCoinTo(bet);
    rememberCoin();
}

// Only lowers, and stops at coin 1 even if its bet is still too high. Needs isHighest_ to be
// false: otherwise betCurrent() ignores m_coinCurrent, and the loop could run down to 1.
void ZQMSlotModel::lowerCoinTo(std::int32_t bet) {
    while (m_coinCurrent > 1 && betCurrent() > bet) --m_coinCurrent;
}

const ZQMSlotPosition* ZQMSlotModel::position(std::int32_t id) const {
    return withId(m_positions, id);
}
const ZQMSlotGroup* ZQMSlotModel::group(std::int32_t id) const {
    return withId(m_groups, id);
}
const ZQMSlotReel* ZQMSlotModel::reel(std::int32_t id) const {
    return in(m_reels, id);
}
const ZQMSlotSymbolCoord* ZQMSlotModel::windowToPair(std::int32_t cell) const {
    return in(m_window, cell);
}
const ZQMSlotCombination* ZQMSlotModel::comb(std::int32_t id) const {
    return in(m_combinations, id);
}
const ZQMSlotSymbol* ZQMSlotModel::symbolObject(std::int32_t id) const {
    const auto* found = in(m_symbols, id);
    return found ? found->get() : nullptr;
}
const ZQMSlotCoin* ZQMSlotModel::coin(std::int32_t place) const {
    return place >= 1 && place <= coinCount() ? &m_coins[static_cast<std::size_t>(place - 1)] : nullptr;
}

std::int32_t ZQMSlotModel::windowCount() const {
    std::int32_t count = 0;
    for (const auto& [id, reel] : m_reels) count += reel.window();
    return count;
}

// Reverse of windowToPair(); y counts from 1 at the top. Cells start at 1, so 0 means none.
std::int32_t ZQMSlotModel::pairToPos(std::int32_t reel, std::int32_t y) const {
    for (const auto& [cell, at] : m_window)
        if (at.x == reel && at.y == y) return cell;
    return 0;
}

std::int32_t ZQMSlotModel::symbolBonus(std::int32_t num) const {
    // num falls only at bonus symbols, in order of id. If these are 4 and 9, num 2 gives 9 and num
    // 3 gives 0.
    for (const auto& [id, symbol] : m_symbols)
        if (symbol->isBonus() && --num == 0) return id;
    return 0;
}

static void keep(const char* file, std::int32_t number) {
    ZQFileString kept;
    kept.contentStringSet(std::to_string(number));
    kept.save(file);
}

void ZQMSlotModel::coinCurrentSet(std::int32_t place) {
    m_coinCurrent = place;
    rememberCoin();
    keep(coinFile, place);
}

// The bet is kept beside the coin because all machines share the lines: chooseCoin() lowers the
// coin if the same place now costs more.
void ZQMSlotModel::rememberCoin() const {
    keepStake(m_handle, m_coinCurrent);
    keepStake(m_handle + "_bet", betChosen());
}

void ZQMSlotModel::groupCurrentSet(std::int32_t id) {
    if (id == m_groupCurrent) return;
    m_groupCurrent = std::clamp(id, 1, std::max(1, groupCount()));
    keep(groupFile, m_groupCurrent);
    // New lines change the bet. If it were not stored, chooseCoin() could hold the coin to the old
    // bet at the next opening.
    rememberCoin();
}

std::vector<std::int32_t> ZQMSlotModel::groupCurrentList() const {
    const auto* group = this->group(groupCurrent());
    return group ? group->positions() : std::vector<std::int32_t>();
}

bool ZQMSlotModel::isLine(std::int32_t id) const {
    const auto played = groupCurrentList();
    return std::find(played.begin(), played.end(), id) != played.end();
}

std::int32_t ZQMSlotModel::betLineCurrent() const {
    const auto* coin = this->coin(coinCurrent());
    return coin ? coin->price() : 0;
}

// A group with a bet of its own uses that as the factor, otherwise the number of its positions: a
// price of 5 gives 100 for 20 positions, and 150 for a group bet of 30. A missing coin or group
// gives 0.
std::int32_t ZQMSlotModel::betOf(std::int32_t coinPlace, std::int32_t groupId) const {
    const auto* coin = this->coin(coinPlace);
    const auto* group = this->group(groupId);
    if (!coin || !group) return 0;
    return coin->price() * (group->isBet() ? group->bet() : static_cast<std::int32_t>(group->positions().size()));
}

}  // namespace ZQ::Slot::Slots
