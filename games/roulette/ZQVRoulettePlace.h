#pragma once
#include "game/table/ZQVGamePlace.h"

class ZQMRoulettePlace;

namespace ZQ::Game::Roulette::Place {

/// A seat: another player's has a chip in his colour, which says what he has staked.
class ZQVRoulettePlace : public ZQVGamePlace {
public:
    void onStart() override;
    void onPlayerEnter() override { initPlace(); }
    void onLeaveAsPlayer() override { clearRoulettePlace(); }
    void onPlayerLeave() override { clearRoulettePlace(); }
    void initPlace();
    void clearRoulettePlace();
    void updateBetOnChip();

    engine::WeakRef<engine::Object> m_chipParent, m_chipForDefineColor;

private:
    std::shared_ptr<ZQMRoulettePlace> seat() const;
    void onStakesChange(ZQEvent& e) { updateBetOnChip(); }
};

}  // namespace ZQ::Game::Roulette::Place
