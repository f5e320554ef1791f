/*
 * Plays the blackjack table's sounds through two sources. Callers use the static play, which
 * reaches the instance that last set itself as current_ when it awoke. Without such an instance,
 * or while its switch is off, play does nothing.
 */
#include "games/blackjack/AudioManager.h"

#include "engine/Class.h"

static const auto declaration = engine::Class<AudioManager>("ZQ::Game::Blackjack::Common::AudioManager")
                                    .field("m_bet", &AudioManager::m_bet)
                                    .field("m_clearBets", &AudioManager::m_clearBets)
                                    .field("m_clearCards", &AudioManager::m_clearCards)
                                    .field("m_placeCard", &AudioManager::m_placeCard)
                                    .field("m_placeCards", &AudioManager::m_placeCards)
                                    .field("m_stand", &AudioManager::m_stand)
                                    .field("m_flyDealer", &AudioManager::m_flyDealer)
                                    .field("m_toggleBet", &AudioManager::m_toggleBet)
                                    .field("m_audioSource", &AudioManager::m_audioSource)
                                    .field("m_audioSourceWithDelay", &AudioManager::m_audioSourceWithDelay)
                                    .operation("switchOn", &AudioManager::switchOn);

// A clip is named by its member, so callers need no instance; a clip that isn't set is skipped.
void AudioManager::play(Clip clip, float delay) {
    if (!current_ || !current_->m_isOn || !(current_->*clip)) return;
    current_->cancelCalls();
    engine::SoundSource *source = current_->m_audioSource, *other = current_->m_audioSourceWithDelay;
    if (delay > 0) std::swap(source, other);
    if (!source || !other) return;
    // A delayed sound prefers the second source. If that one is busy and the first is idle, the
    // first takes the sound, still with its delay. If both are busy, the preferred one changes its
    // clip.
    if (source->playing() && !other->playing()) source = other;
    source->clip = current_->*clip;
    source->setVolume(1);
    source->play(delay);
}
