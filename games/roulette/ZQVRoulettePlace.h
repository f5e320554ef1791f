#pragma once
#include "game/table/ZQVGamePlace.h"

class ZQMRoulettePlace;

namespace ZQ::Game::Roulette::Place {

/// A seat. Another player's seat has a chip in that player's colour, which shows what they have bet.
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
