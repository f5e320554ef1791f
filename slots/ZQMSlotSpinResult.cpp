/*
 * Holds what one spin shows and wins. The constructor sets up blank reels; parseData() fills them
 * from the server's turn, or standStill() does so without an answer. parseData() works in a fixed
 * order: window, combinations, sum of the wins, match-3 steps, boosters. The steps after
 * readCombinations() walk through m_combinations, so that list has to be complete first. The model
 * translates cell numbers into reel and row.
 */
#include "slots/ZQMSlotSpinResult.h"

#include <algorithm>

#include "core/ZQCommon.h"
#include "slots/Strict.h"
#include "slots/ZQMSlotModel.h"

namespace ZQ::Slot::Slots {

// The model counts rows from 1 and a column from 0, hence the range test and the `y - 1` at each
// lookup.
static constexpr std::size_t rowsShown = 3;

ZQMSlotSpinResultComb::ZQMSlotSpinResultComb(std::int32_t id, std::int32_t position, std::vector<std::int32_t> cells,
                                             std::int32_t bet, std::int32_t win, std::int32_t freespin, bool bonus,
                                             std::int32_t winRound, std::int32_t mult)
    : m_id(id),
      m_position(position),
      m_freespin(freespin),
      m_isBonus(bonus),
      m_cells(std::move(cells)),
      m_bet(bet),
      m_win(win),
      m_winRound(winRound),
      m_mult(mult) {}

bool ZQMSlotSpinResultComb::isCell(std::int32_t cell) const {
    return std::find(m_cells.begin(), m_cells.end(), cell) != m_cells.end();
}

ZQMSlotSpinResult::ZQMSlotSpinResult(const std::shared_ptr<ZQMSlotModel>& model)
    : m_model(model.get()), m_lines(model->groupCurrentList()) {
    for (std::int32_t id = 1; id <= model->reelCount(); ++id) m_reels[id] = Column(rowsShown);
}

const ZQMSlotSpinResult::Column& ZQMSlotSpinResult::reel(std::int32_t id) const {
    // Unknown reels share this blank column, so the returned reference stays valid and callers can
    // still index three rows.
    static const Column none(rowsShown);
    const auto found = m_reels.find(id);
    return found == m_reels.end() ? none : found->second;
}

std::int32_t ZQMSlotSpinResult::symbol(std::int32_t cell) const {
    const auto* at = m_model ? m_model->windowToPair(cell) : nullptr;
    return at && at->y >= 1 && at->y <= static_cast<std::int32_t>(rowsShown)
               ? reel(at->x)[static_cast<std::size_t>(at->y - 1)]
               : 0;
}

bool ZQMSlotSpinResult::isPosDouble(std::int32_t cell) const {
    return std::find(m_posDouble.begin(), m_posDouble.end(), cell) != m_posDouble.end();
}

bool ZQMSlotSpinResult::parseData(const ZQData& turn) {
    const auto window = turn.node("window");
    const auto cells = window ? window->attrStr("cells") : std::nullopt;
    // Returns before anything is changed, so the caller can still fill the result with
    // standStill().
    if (!cells || cells->empty()) return false;
    m_isAnswer = true;
    m_symbolExpanding = window->attrInt("symbol_expanding");
    m_multiplicator = std::max(1, window->attrInt("mult"));
    readCells(*cells);
    if (const auto combinations = turn.node("rounds.round.combinations")) readCombinations(*combinations);
    if (const auto expanding = turn.node("expanding")) m_winExpanding = expanding->attrInt("win");
    m_win = m_winExpanding;
    for (const Comb& comb : m_combinations) {
        m_win += comb->win();
        const auto* position = m_model->position(comb->position());
        if (position && position->forMultiSymbol() && comb->cellCount() == 2) m_posDouble.push_back(comb->cell(0));
    }
    stepsCalc();
    boosterCalc();
    return true;
}

void ZQMSlotSpinResult::standStill(const ZQMSlotSpinResult* last) {
    for (auto& [id, column] : m_reels) {
        const auto* strip = m_model->reel(id);
        for (std::size_t row = 0; row < rowsShown; ++row) {
            // A hole in the last window, or a reel it doesn't have, arrives as 0 and gets a random
            // symbol below if the reel has a strip.
            if (last) column[row] = last->reel(id)[row];
            if (column[row] == 0 && strip) column[row] = strip->symbol(ZQCommon::getRnd(strip->symbolCount()));
        }
    }
}

void ZQMSlotSpinResult::readCells(const std::string& cells) {
    for (const std::string& item : ZQCommon::stringToArray(cells, ",;")) {
        // "14:7" puts symbol 7 into cell 14. Without a colon, npos is cut to the item's length:
        // the whole item is the cell, and the symbol is 0.
        const std::size_t colon = std::min(item.find(':'), item.size());
        const auto* at = m_model->windowToPair(ZQCommon::stringToInt(item.substr(0, colon)));
        const std::int32_t symbol = colon < item.size() ? ZQCommon::stringToInt(item.substr(colon + 1)) : 0;
        if (at && at->y >= 1 && at->y <= static_cast<std::int32_t>(rowsShown) && m_model->symbolObject(symbol))
            m_reels[at->x][static_cast<std::size_t>(at->y - 1)] = symbol;
    }
}

void ZQMSlotSpinResult::readCombinations(const ZQData& combinations) {
    std::vector<Comb> lines, scatters, bonuses;
    for (const auto& entry : combinations.m_nodes) {
        const auto* known = m_model->comb(entry->attrInt("id"));
        std::vector<std::int32_t> cells =
            ZQCommon::arrayToListInt(ZQCommon::stringToArray(entry->attrStr("cells").value_or(""), ","));
        const auto isKnown = [&](std::int32_t cell) { return m_model->windowToPair(cell) != nullptr; };
        // One unknown cell drops the whole combination, and its win doesn't count in m_win. Stored
        // ids are known to the model, so stepsCalc() and boosterCalc() use comb() without a null
        // test.
        if (!known || cells.empty() || !std::all_of(cells.begin(), cells.end(), isKnown)) continue;
        auto& list = known->isScatter() ? scatters : known->isBonus() ? bonuses : lines;
        list.push_back(std::make_shared<ZQMSlotSpinResultComb>(
            known->id(), entry->attrInt("position"), std::move(cells), entry->attrInt("bet"), entry->attrInt("win"),
            entry->attrInt("freespin"), entry->attrInt("bonus") == 1, entry->attrInt("win_round"),
            entry->attrInt("mult")));
    }
    for (const auto* list : {&lines, &scatters, &bonuses})
        m_combinations.insert(m_combinations.end(), list->begin(), list->end());
}

// Adds up the steps of all match-3 rounds but keeps the parameters of the longest: rounds of 5 and
// 8 steps give 13 steps and the parameters of the second. On a tie the first stays.
void ZQMSlotSpinResult::stepsCalc() {
    for (const Comb& comb : m_combinations) {
        const auto& param = m_model->comb(comb->id())->bonusParam();
        if (!param || !param->isBonusMatch3()) continue;
        m_isBonusMatch3 = true;
        m_match3Steps += param->steps();
        if (!m_bonusParam || param->steps() > m_bonusParam->steps()) m_bonusParam = param;
    }
}

void ZQMSlotSpinResult::boosterCalc() {
    for (const Comb& comb : m_combinations) {
        const std::int32_t booster = m_model->comb(comb->id())->booster();
        // The booster's number is also the lowest coin that earns it: booster 3 needs coin 3 or
        // more.
        if (booster <= 0 || m_model->coinCurrent() < booster) continue;
        comb->boosterIdSet(booster);
        eventSend("/event/match3/booster/add", comb);
    }
}

std::int32_t ZQMSlotSpinResult::stopSoundBonus(std::int32_t reelId, std::int32_t symbolBonusId) const {
    std::int32_t all = 0, here = 0;
    const ZQMSlotSymbol* last = nullptr;
    for (std::int32_t id = 1; id <= reelId; ++id)
        for (const std::int32_t cell : reel(id)) {
            const auto* symbol = m_model->symbolObject(cell);
            if (!symbol || !symbol->isBonus() || (symbolBonusId && cell != symbolBonusId)) continue;
            ++all;
            here += id == reelId;
            last = symbol;
        }
    if (!here) return 0;
    // Scatters need three in reach, with one more from each reel still turning. With five reels, a
    // first symbol on reel 3 gives 1 + 5 - 3 = 3 and sounds; on reel 4 it gives 2 and stays
    // silent. Other bonus symbols must number as many as the reels stopped so far.
    if (last->isScatter()) return all + reelCount() - reelId > 2 ? all : 0;
    return all == reelId ? all : 0;
}

std::int32_t ZQMSlotSpinResult::stopSoundScatter(std::int32_t reelId) const {
    std::int32_t all = 0, here = 0;
    for (std::int32_t id = 1; id <= reelId; ++id)
        for (const std::int32_t cell : reel(id)) {
            const auto* symbol = m_model->symbolObject(cell);
            // Symbols that are both scatter and bonus are left to stopSoundBonus().
            if (!symbol || !symbol->isScatter() || symbol->isBonus()) continue;
            ++all;
            here += id == reelId;
        }
    return here && all + reelCount() - reelId > 2 ? all : 0;
}

}  // namespace ZQ::Slot::Slots
