#pragma once
#include "match3/ZQVMatch3Sounds.h"

class Celebration;
namespace engine {
class Text;
}

namespace ZQ::Match3 {

class Match3Window;

/// The large titles over the board: a chest is down, the player has what they need, a move was worth much, the game is
/// over. Each pops in over a shadow, and sends an event when it has gone.
class ZQVMatch3Title : public ZQVObject {
public:
    void onCreate() override;
    /// Hides the current title early, because the player goes on.
    void end();
    /// Adds the sum that the server has paid to the title of a won game. The title then stays long enough to read it,
    /// and comes back if it has already gone.
    void paid(const std::string& sum);

    /// The titles for the multipliers 4 and 5.
    std::vector<engine::WeakRef<ZQVObject>> m_titles;
    engine::WeakRef<ZQVObject> m_shadow;
    /// Shown when the points reach what the player needs.
    engine::WeakRef<ZQVObject> m_gamewin;
    // The results of the stand-alone game. A slot machine's round has none of them.
    engine::WeakRef<ZQVObject> m_gameover, m_youwin, m_bigwin, m_megawin;
    // Shown with a won game's title. They lie on the shadow, and fade with it.
    engine::WeakRef<Celebration> m_celebration;
    engine::WeakRef<engine::Text> m_sum;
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
    /// Seconds that a title stays. In a slot machine's round it is a little less.
    float stay() const { return m_gameover ? 1.5f : 1.4f; }
    void pop(const engine::WeakRef<ZQVObject>& title, ZQVMatch3Sounds::Clip sound, const Pop& pop);
    /// The second half of pop(): after its delay, the current title shrinks and goes.
    void popOut(const Pop& pop);

    void onAnimChestTitle(ZQEvent& e);
    void onAnimWin(ZQEvent& e);
    void onAnimProgressMulti(ZQEvent& e);
    void onAnimTurnEnd(ZQEvent& e);
    void titleShow();

    engine::WeakRef<Match3Window> m_match3;
    engine::WeakRef<ZQVObject> m_current;
};

}  // namespace ZQ::Match3
