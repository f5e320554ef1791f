#pragma once
#include "core/Names.h"
#include "match3/Match3Model.h"

namespace ZQ::Slot::Match3 {

using namespace ZQ::Match3;

/// The board of a round in a slot machine, won as a bonus or played to double a win. The server plays the same round.
/// It receives each swap, and answers with the index in the list of colours from which the board refills, and with the
/// score. The server's score is the valid one.
class ZQMMatch3Model final : public Match3Model {
public:
    static constexpr std::int32_t ID_BONUS = 19, ID_GAMBLE = 20;
    /// A round's board is ready. The data is the model.
    static constexpr const char* eInit = "/event/match3/match3/init";

    ZQMMatch3Model();

    void initFromInfo(const ZQData& info);
    /// Sets up a round without a server. IMatch3Round::initMatch3() explains the numbers.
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
    /// The win that a double-up has to reach.
    double m_doublewin = 0;

private:
    /// The server counts the points of bombs that replace left-over moves.
    void scored(std::int32_t points, bool) override {
        if (!m_isInsteadSteps) m_score += points;
    }
    void chestSet(const ZQData& node);

    void onBonusTurnOffer(ZQEvent& e);
    void onBonusTurnMake(ZQEvent& e);
    void onSpinStart(ZQEvent& e);
    void onBoosterAdd(ZQEvent& e);

    std::int64_t m_scoreServer = 0;
    /// This player's boosters, by their numbers. They are won on machines, and kept from round to round until they are
    /// used or the client ends.
    static std::array<std::int32_t, 7>& boosters();
};

}  // namespace ZQ::Slot::Match3
