#pragma once
#include <map>

#include "core/ZQData.h"
#include "core/ZQObject.h"

namespace ZQ::Slot::Slots {

class ZQMSlotBonusParam;
class ZQMSlotModel;

/// A win of a spin: what it is, where it lies and how much it gives.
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

/// What stands in the window after a spin, and what it has won. The server says both.
class ZQMSlotSpinResult : public ZQObject {
public:
    using Comb = std::shared_ptr<ZQMSlotSpinResultComb>;
    using Column = std::vector<std::int32_t>;

    explicit ZQMSlotSpinResult(const std::shared_ptr<ZQMSlotModel>& model);

    /// False when there is no window in it. What in it the machine doesn't know is left out.
    bool parseData(const ZQData& turn);
    /// The window of another one, or of the strips when there is none, and nothing won: for a spin without an answer.
    void standStill(const ZQMSlotSpinResult* last);
    /// The server has answered.
    bool isAnswer() const { return m_isAnswer; }

    std::int32_t reelCount() const { return static_cast<std::int32_t>(m_reels.size()); }
    /// From the top.
    const Column& reel(std::int32_t id) const;
    /// 0 for a cell that the window doesn't have.
    std::int32_t symbol(std::int32_t cell) const;
    std::int32_t combinationCount() const { return static_cast<std::int32_t>(m_combinations.size()); }
    /// Lines first, then scatters, then what starts a game.
    const Comb& combination(std::int32_t i) const { return m_combinations.at(static_cast<std::size_t>(i)); }
    std::int32_t win() const { return m_win; }
    /// What the player got for it. A symbol that fills its reels isn't multiplied.
    std::int64_t winPaid() const { return std::int64_t{m_win - m_winExpanding} * m_multiplicator + m_winExpanding; }
    std::int32_t multiplicator() const { return m_multiplicator; }
    std::int32_t winExpanding() const { return m_winExpanding; }
    std::int32_t symbolExpanding() const { return m_symbolExpanding; }
    /// That were played. His next spin may go over others.
    const std::vector<std::int32_t>& lines() const { return m_lines; }

    // The match-3 round that it has won.
    bool isBonusMatch3() const { return m_isBonusMatch3; }
    const std::shared_ptr<const ZQMSlotBonusParam>& bonusParam() const { return m_bonusParam; }
    std::int32_t steps() const { return m_isBonusMatch3 ? m_match3Steps : 0; }

    // Where symbols cover two cells: the upper one of each.
    bool isDouble() const { return !m_posDouble.empty(); }
    std::int32_t posDouble(std::int32_t i) const { return m_posDouble.at(static_cast<std::size_t>(i)); }
    bool isPosDouble(std::int32_t cell) const;

    // How many of them a stopping reel should ring for; 0 when nothing can come of them any more.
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
