#pragma once
#include "games/common/TableSounds.h"

namespace ZQ::Game::Roulette::Content {

/// The table's own sounds and the player's switch for them, which is stored on the device. Only one effect plays at a
/// time, but chips that are collected or bet again are heard over it. The ball's sounds fade into each other.
class AudioManager : public TableSounds {
public:
    using Clip = engine::SoundClipPtr AudioManager::*;

    AudioManager() : TableSounds("roulette_sound_on") {}
    static AudioManager* getInstance() { return current_; }
    static void PlayChip() { play(&AudioManager::m_chip); }
    static void PlayCollect() { playOver(&AudioManager::m_collect); }
    static void PlayRepeat();
    static void PlayWin() { play(&AudioManager::m_win); }
    static void BallRolling();
    static void BallStopping();
    static void soundStop(float timeDecrease) {
        if (current_) current_->TableSounds::soundStop(timeDecrease);
    }
    static void PlayPressButton() { play(&AudioManager::m_pressBut); }
    void switchOn(bool on) override;

    engine::SoundClipPtr m_chip, m_collect, m_pressBut, m_win, m_ballRolling, m_ballStopping;
    engine::WeakRef<engine::SoundSource> m_audioSourceLoop, m_audioSourceOver;

protected:
    void engineAwake() override { current_ = this; }

private:
    static void play(Clip clip, float volume = 1);
    static void playOver(Clip clip);
    void BallRollingDecrease();

    static inline engine::WeakRef<AudioManager> current_;
};

}  // namespace ZQ::Game::Roulette::Content
