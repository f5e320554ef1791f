#pragma once
#include "engine/Sound.h"
#include "ui/ZQVObject.h"

namespace engine {
class Toggle;
}

namespace ZQ::Match3 {

/// The board's sounds, and the player's switch for them. Most play by themselves, with what the board reports; the
/// other views ask for the rest.
class ZQVMatch3Sounds : public ZQVObject {
public:
    using Clip = engine::SoundClipPtr ZQVMatch3Sounds::*;

    void onCreate() override;
    void play(Clip clip) { playOneShot(this->*clip); }
    void playOneShot(const engine::SoundClipPtr& clip);
    bool isOn() const;
    void soundSwitch();

    engine::WeakRef<engine::SoundSource> source;
    engine::SoundClipPtr chest_is_down, excellent, fantastic, explosion, fall, fall_end, fall_long, fall_all, lightning,
        magic, step_to_bomb, line, multi2, multi3, multi4, multi5, swap, unswap;
    /// The points reach what the player needs: game or double-up.
    engine::SoundClipPtr game_win;
    // The game's ends, its beginning, bets and rating; a round's end.
    engine::SoundClipPtr win1, win2, win3, game_over, game_start, bet_add, rating, bonus_win;
    /// Of one match after the other within a move; the last goes on.
    std::vector<engine::SoundClipPtr> m_combinations;
    engine::WeakRef<engine::Toggle> m_toggleSound;
    /// Where the device keeps the switch; nowhere without a name.
    std::string m_file;

private:
    void onAnimCombStart(ZQEvent& e);
    void onModelSwap(ZQEvent& e) { m_currentComb = 0; }
    void onAnimWin(ZQEvent& e) { play(&ZQVMatch3Sounds::game_win); }
    void onAnimChestScore(ZQEvent& e) { play(&ZQVMatch3Sounds::magic); }
    void onAnimInsteadStepsBomb(ZQEvent& e) { play(&ZQVMatch3Sounds::step_to_bomb); }

    std::size_t m_currentComb = 0;
};

}  // namespace ZQ::Match3
