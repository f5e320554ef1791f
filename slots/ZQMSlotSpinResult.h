#pragma once
#include <map>

#include "core/ZQData.h"
#include "core/ZQObject.h"

namespace ZQ::Slot::Slots {

class ZQMSlotBonusParam;
class ZQMSlotModel;

/// One win of a spin: its combination, its cells and how much it gives.
class ZQMSlotSpinResultComb : public ZQObject {
public:
    ZQMSlotSpinResultComb(std::int32_t id, std::int32_t position, std::vector<std::int32_t> cells, std::int32_t bet,
                          std::int32_t win, std::int32_t freespin, bool bonus, std::int32_t winRound,
                          std::int32_t mult);

    std::int32_t id() const { return m_id; }
    std::int32_t position() const { return m_position; }
    const std::vector<std::int32_t>& cells() const { return m_cells; }
    std::int32_t cellCount() const { return static_cast<std::int32_t>(m_cells.size()); }
    std::int32_t cell(std::int32_t i) const { return m_cells.at(static_cast<std::size_t>(i)); }
    bool isCell(std::int32_t cell) const;
    std::int32_t win() const { return m_win; }
    bool isBonus() const { return m_isBonus; }
    std::int32_t boosterId() const { return m_boosterId; }
    void boosterIdSet(std::int32_t id) { m_boosterId = id; }
    std::int32_t boosters() const { return m_boosterCount; }
    void boosterCountSet(std::int32_t count) { m_boosterCount = count; }

    std::int32_t m_id, m_position, m_freespin;
    bool m_isBonus;
    std::vector<std::int32_t> m_cells;
    std::int32_t m_bet, m_win, m_winRound, m_mult, m_boosterId = 0, m_boosterCount = 0;
};

/// The symbols in the window after a spin, and its wins. Both come from the server.
class ZQMSlotSpinResult : public ZQObject {
public:
    using Comb = std::shared_ptr<ZQMSlotSpinResultComb>;
    using Column = std::vector<std::int32_t>;

    explicit ZQMSlotSpinResult(const std::shared_ptr<ZQMSlotModel>& model);

    /// Reads the server's turn. False if it contains no window. Skips symbols and combinations that the machine doesn't
    /// know.
    bool parseData(const ZQData& turn);
    /// For a spin without an answer: takes the window of the last result, or random symbols if there is none, and no
    /// win.
    void standStill(const ZQMSlotSpinResult* last);
    /// Whether the window comes from the server.
    bool isAnswer() const { return m_isAnswer; }
    /// Whether the server has refused the spin, so that it didn't count.
    bool m_isRefused = false;

    std::int32_t reelCount() const { return static_cast<std::int32_t>(m_reels.size()); }
    /// The symbols of a reel, from the top.
    const Column& reel(std::int32_t id) const;
    /// 0 for a cell that the window doesn't have.
    std::int32_t symbol(std::int32_t cell) const;
    std::int32_t combinationCount() const { return static_cast<std::int32_t>(m_combinations.size()); }
    /// Lines come first, then scatters, then combinations that start a game.
    const Comb& combination(std::int32_t i) const { return m_combinations.at(static_cast<std::size_t>(i)); }
    std::int32_t win() const { return m_win; }
    /// The payout of the spin. The win of an expanding symbol isn't multiplied.
    std::int64_t winPaid() const { return std::int64_t{m_win - m_winExpanding} * m_multiplicator + m_winExpanding; }
    std::int32_t multiplicator() const { return m_multiplicator; }
    std::int32_t winExpanding() const { return m_winExpanding; }
    std::int32_t symbolExpanding() const { return m_symbolExpanding; }
    /// The lines that this spin has played. The next one may play others.
    const std::vector<std::int32_t>& lines() const { return m_lines; }

    // The match-3 round that this spin has won.
    bool isBonusMatch3() const { return m_isBonusMatch3; }
    const std::shared_ptr<const ZQMSlotBonusParam>& bonusParam() const { return m_bonusParam; }
    std::int32_t steps() const { return m_isBonusMatch3 ? m_match3Steps : 0; }

    // Symbols that cover two cells. posDouble() returns the upper cell of each.
    bool isDouble() const { return !m_posDouble.empty(); }
    std::int32_t posDouble(std::int32_t i) const { return m_posDouble.at(static_cast<std::size_t>(i)); }
    bool isPosDouble(std::int32_t cell) const;

    // For the sound of a stopping reel: how many bonus or scatter symbols have come so far. 0 if this reel has none, or
    // if they can't win any more.
    std::int32_t stopSoundBonus(std::int32_t reelId, std::int32_t symbolBonusId) const;
    std::int32_t stopSoundScatter(std::int32_t reelId) const;

    std::map<std::int32_t, Column> m_reels;
    std::vector<std::int32_t> m_posDouble;
    std::vector<Comb> m_combinations;
    std::int32_t m_win = 0, m_symbolExpanding = 0, m_winExpanding = 0, m_multiplicator = 1;
    bool m_isBonusMatch3 = false;
    std::int32_t m_match3Steps = 0;
    std::shared_ptr<const ZQMSlotBonusParam> m_bonusParam;

private:
    void readCells(const std::string& cells);
    void readCombinations(const ZQData& combinations);
    void stepsCalc();
    void boosterCalc();

    engine::WeakRef<ZQMSlotModel> m_model;
    std::vector<std::int32_t> m_lines;
    bool m_isAnswer = false;
};

}  // namespace ZQ::Slot::Slots
