#pragma once
#include "game/table/ZQVGame.h"
#include "games/roulette/ZQVRoulettePiece.h"

namespace ZQ::Game::Roulette {

namespace Content {
class ChipStack;
class ZQVRouletteBetSpace;
}  // namespace Content

/// The roulette table on screen. While it is shown the table's time runs three times as fast: the wheel and the delayed
/// calls are timed for that.
class ZQVRoulette : public ZQVGame {
public:
    void onEnterAsPlayer() override { onEnter(); }
    void onEnterAsWatcher() override;
    void onLeaveAsWaiter() override { onDestroy(); }
    void onLeaveAsPlayer() override { onDestroy(); }
    void onLeaveAsWatcher() override { onDestroy(); }
    void onShowGame() override;
    void onHideGame() override;
    void onDestroy() override;

    bool closeSheet() override;

    void refused(std::int64_t error, const ZQDataPtr& turn);

    engine::WeakRef<ZQMRoulette> m_roulette;

private:
    void onEnter();
    /// Switches the table's time scale and frame rate on or off. Off restores the values from before.
    void tableTime(bool on);
    /// Adds the lamps above felt, wheel and coins.
    void lightUp();
    Content::ZQVRouletteBetSpace* spaceOf(const ZQEvent& e) const;
    void onStakeAddMy(ZQEvent& e);
    void onStakeAddOther(ZQEvent& e);
    void onWheelStop(ZQEvent& e);

    bool tableTime_ = false;
    float lobbyTimeScale_ = 1;
    int lobbyFrameRate_ = -1;
};

/// Things that the parts of the table share: the places to bet on by their ids, templates of chips, and a cell's size.
class ZQVRoulettePrefabs : public ZQVObject {
public:
    using Templates = std::vector<engine::WeakRef<engine::Object>>;

    /// Makes this the layout that self() returns. Called when the player enters the table.
    void take();
    static ZQVRoulettePrefabs* self() { return m_this; }
    /// Null for an id that the table lacks.
    Content::ZQVRouletteBetSpace* space(std::int32_t id) const;
    /// The size of a number's cell, in units of the felt.
    engine::Vec2 cell() const { return m_number6->transform().size(); }

    std::map<std::int32_t, engine::WeakRef<Content::ZQVRouletteBetSpace>> m_spaces;
    engine::WeakRef<Content::ChipStack> m_chipStack;
    engine::WeakRef<engine::Object> m_parentTableChips, m_chipsCasino, m_placerMy, m_marker, m_number6;
    /// `m_chipPrefabs`: a template for each coin. `m_chipOtherPrefabs`: one for each seat.
    Templates m_chipPrefabs, m_chipOtherPrefabs;
    engine::WeakRef<engine::Text> m_resultText, m_redHistoryText, m_blackHistoryText, m_zeroHistoryText;

private:
    static inline engine::WeakRef<ZQVRoulettePrefabs> m_this;
};

}  // namespace ZQ::Game::Roulette

using ZQ::Game::Roulette::ZQVRoulette;
