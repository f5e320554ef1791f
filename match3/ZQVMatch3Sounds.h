#pragma once
#include "engine/Sound.h"
#include "ui/ZQVObject.h"

namespace engine {
class Toggle;
}

namespace ZQ::Match3 {

/// The board's sounds, and the player's switch for them. Most play by themselves, at the board's events. The other
/// views play the rest.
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
    /// Played when the points reach what the player needs, in a game or a double-up.
    engine::SoundClipPtr game_win;
    // The results of the stand-alone game, its start, its bets and its rating; the end of a slot machine's round.
    engine::SoundClipPtr win1, win2, win3, game_over, game_start, bet_add, rating, bonus_win;
    /// Played in this order for the matches of one move. Further matches repeat the last one.
    std::vector<engine::SoundClipPtr> m_combinations;
    engine::WeakRef<engine::Toggle> m_toggleSound;
    /// The file that stores the switch. Without a name, nothing is stored.
    std::string m_file;

private:
    void onSoundSwitch(ZQEvent& e);
    void onAnimCombStart(ZQEvent& e);
    void onModelSwap(ZQEvent& e) { m_currentComb = 0; }
    void onAnimWin(ZQEvent& e) { play(&ZQVMatch3Sounds::game_win); }
    void onAnimChestScore(ZQEvent& e) { play(&ZQVMatch3Sounds::magic); }
    void onAnimInsteadStepsBomb(ZQEvent& e) { play(&ZQVMatch3Sounds::step_to_bomb); }

    std::size_t m_currentComb = 0;
};

}  // namespace ZQ::Match3
