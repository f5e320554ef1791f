/*
 * Plays the roulette table's effects through static calls that go to the instance that woke last,
 * and do nothing when there is none or its sound is off. The main source holds one effect at a
 * time, a second one plays over it, and a third is only made silent or audible. Fades work by
 * repeated calls on the main source, so a new effect has to cancel them first.
 */
#include "games/roulette/AudioManager.h"

#include "engine/Class.h"

namespace ZQ::Game::Roulette::Content {

static const auto declaration = engine::Class<AudioManager>("ZQ::Game::Roulette::Content::AudioManager")
                                    .field("m_chip", &AudioManager::m_chip)
                                    .field("m_collect", &AudioManager::m_collect)
                                    .field("m_pressBut", &AudioManager::m_pressBut)
                                    .field("m_win", &AudioManager::m_win)
                                    .field("m_ballRolling", &AudioManager::m_ballRolling)
                                    .field("m_ballStopping", &AudioManager::m_ballStopping)
                                    .field("m_audioSourceLoop", &AudioManager::m_audioSourceLoop)
                                    .field("m_audioSource", &AudioManager::m_audioSource)
                                    .field("m_audioSourceOver", &AudioManager::m_audioSourceOver)
                                    .operation("switchOn", &AudioManager::switchOn);

void AudioManager::play(Clip clip, float volume) {
    if (!current_ || !current_->m_isOn || !(current_->*clip)) return;
    // A fade that is still running would otherwise lower the volume of the new clip and stop or
    // replace it.
    current_->cancelCalls();
    current_->m_audioSource->clip = current_->*clip;
    current_->m_audioSource->setVolume(volume);
    current_->m_audioSource->play();
}

void AudioManager::playOver(Clip clip) {
    if (!current_ || !current_->m_isOn) return;
    current_->m_audioSourceOver->clip = current_->*clip;
    current_->m_audioSourceOver->play();
}

void AudioManager::PlayRepeat() {
    // The two clips use different sources, so the chip doesn't cut off the button.
    PlayPressButton();
    playOver(&AudioManager::m_chip);
}

void AudioManager::switchOn(bool on) {
    if (!on) {
        cancelCalls();
        m_audioSource->stop();
        m_audioSourceOver->stop();
    }
    TableSounds::switchOn(on);
    // The loop isn't stopped but muted, so switching on only has to raise its volume.
    m_audioSourceLoop->setVolume(on ? 0.5f : 0);
}

void AudioManager::BallRolling() {
    play(&AudioManager::m_ballRolling, 0.8f);
}

void AudioManager::BallStopping() {
    if (!current_ || !current_->m_isOn) return;
    current_->m_audioSource->setVolume(0.75f);
    // From 0.75 the volume falls by 0.1 a call, to 0.05 at the seventh, where the stopping clip
    // takes over. Starting that clip also ends the repetition.
    current_->callRepeatedly(&AudioManager::BallRollingDecrease, 0, 0.05f);
}

void AudioManager::BallRollingDecrease() {
    m_audioSource->setVolume(m_audioSource->volume - 0.1f);
    if (m_audioSource->volume < 0.1f) play(&AudioManager::m_ballStopping, 0.8f);
}

}  // namespace ZQ::Game::Roulette::Content
