#pragma once
#include "core/Names.h"
#include "match3/Match3Model.h"

namespace ZQ::Slot::Match3 {

using namespace ZQ::Match3;

/// The board of a round in a slot machine, won as a bonus or played to double a win. The server plays the same round:
/// it hears each swap, and answers with the place in the list of colours from which the board refills, and with the
/// score, which holds.
class ZQMMatch3Model final : public Match3Model {
public:
    static constexpr std::int32_t ID_BONUS = 19, ID_GAMBLE = 20;
    /// A round's board is ready; comes with the model.
    static constexpr const char* eInit = "/event/match3/match3/init";

    ZQMMatch3Model();

    void initFromInfo(const ZQData& info);
    /// A round that no server has set up, in the order of IMatch3Round.
    void initFromNumbers(const std::vector<std::int32_t>& numbers);
    bool swapBalls(const Swap& swap);

    bool playerSwap(const Swap& swap) override { return swapBalls(swap); }
    bool cellDel(std::int32_t x, std::int32_t y) override;
    double pointsToWin() const override { return isGamble() ? m_doublewin : 0; }
    std::int32_t boosterCount(std::int32_t id) const override;
    void boosterUse(std::int32_t id) override;

    bool isBonus() const { return m_bonusId == ID_BONUS; }
    bool isGamble() const { return m_bonusId == ID_GAMBLE; }

    std::int32_t m_bonusId = 0;
    /// What a double-up must win.
    double m_doublewin = 0;

private:
    /// The server counts the bombs that take the place of moves.
    void scored(std::int32_t points, bool) override {
        if (!m_isInsteadSteps) m_score += points;
    }
    void chestSet(const ZQData& node);

    void onBonusTurnOffer(ZQEvent& e);
    void onBonusTurnMake(ZQEvent& e);
    void onSpinStart(ZQEvent& e);
    void onBoosterAdd(ZQEvent& e);

    std::int64_t m_scoreServer = 0;
    /// What this player has won on machines, by their numbers, and kept from round to round until it is used or the
    /// client ends.
    static std::array<std::int32_t, 7>& boosters();
};

}  // namespace ZQ::Slot::Match3
