#pragma once
#include "game/table/ZQVGame.h"

namespace ZQ::Game::Match3 {

class ZQWMatch3;

/// The table of the match-3 game. It contains nothing but the game's window.
class ZQVMatch3Template : public ZQVGame {
public:
    void onEnterAsPlayer() override;
    void leaving() override;
    void onDestroy() override;
    bool closeSheet() override;

    engine::Template<ZQWMatch3> m_matchWindow;

private:
    engine::WeakRef<ZQWMatch3> m_match3;
};

}  // namespace ZQ::Game::Match3
