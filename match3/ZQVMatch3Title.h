#pragma once
#include "match3/ZQVMatch3Sounds.h"

namespace ZQ::Match3 {

class Match3Window;

/// The large titles over the board: a chest is down, the player has what he needs, a move was worth much, the game is
/// over. Each pops in over a shadow, and says when it has gone.
class ZQVMatch3Title : public ZQVObject {
public:
    void onCreate() override;
    /// The player goes on.
    void end();

    /// For the multipliers 4 and 5.
    std::vector<engine::WeakRef<ZQVObject>> m_titles;
    engine::WeakRef<ZQVObject> m_shadow;
    /// The points reach what the player needs.
    engine::WeakRef<ZQVObject> m_gamewin;
    // The ends of the game by itself, by its score.
    engine::WeakRef<ZQVObject> m_gameover, m_youwin, m_bigwin, m_megawin;
    engine::WeakRef<ZQVObject> m_chestisdown;

    /// The title at the end of a game has gone.
    static constexpr const char* eTitleShowEnd = "/event/m3/eTitleShowEnd";

private:
    struct Pop {
        float out = 0.2f, delay = 1.5f;
        float shadowOut = 0.2f, shadowDelay = delay;
        bool bounces = false;
        std::string end;
    };
    /// Seconds that a title stays. A machine's round goes on a little sooner.
    float stay() const { return m_gameover ? 1.5f : 1.4f; }
    void pop(const engine::WeakRef<ZQVObject>& title, ZQVMatch3Sounds::Clip sound, const Pop& pop);

    void onAnimChestTitle(ZQEvent& e);
    void onAnimWin(ZQEvent& e);
    void onAnimProgressMulti(ZQEvent& e);
    void onAnimTurnEnd(ZQEvent& e);
    void titleShow();

    engine::WeakRef<Match3Window> m_match3;
    engine::WeakRef<ZQVObject> m_current;
};

}  // namespace ZQ::Match3
