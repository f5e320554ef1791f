#pragma once
#include "engine/Pointer.h"
#include "games/roulette/ZQVRoulettePiece.h"

namespace ZQ::Game::Roulette {
struct ZQMRoulettePosition;
}

namespace ZQ::Game::Roulette::Content {

class ChipStack;

/// A place of the felt to bet on. A touch puts the chosen coin there, or takes the player's chips off. The numbers that
/// it covers are lit while the finger that touched it is on it, and until the server has confirmed the bet, about which
/// it has the last word.
class ZQVRouletteBetSpace : public ZQVRoulettePiece,
                            public engine::PointerEnterHandler,
                            public engine::PointerExitHandler,
                            public engine::PointerDownHandler {
public:
    void onCreate() override;
    void pointerEnter(engine::PointerEvent& event) override;
    void pointerExit(engine::PointerEvent& event) override { highlightPosition(busy_); }
    void pointerDown(engine::PointerEvent& event) override;

    void addStakeForMyPlace();
    void addStakeForOtherPlace();
    void highlightPosition(bool h);
    /// Lets the chips fly. Those of a winning place multiply and go to their owners, the others go to the club.
    std::int64_t flightOfChips(std::int32_t numberOnRoulette);

    std::int32_t m_id = 0;
    engine::WeakRef<engine::Image> m_light;
    engine::WeakRef<ChipStack> m_chipStack;
    /// How many winning places have been paid since the wheel stopped.
    static inline std::int32_t m_countWinStack = 0;

private:
    const ZQMRoulettePosition* position() const;
    void light(bool on);
    void add();
    void onChips(ZQEvent& e);
    void onWheelStop(ZQEvent& e);

    bool highlighted_ = false, busy_ = false;
    int lights_ = 0;  // how many lit places cover this one, itself included
};

}  // namespace ZQ::Game::Roulette::Content
