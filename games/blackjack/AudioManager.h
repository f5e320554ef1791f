#pragma once
#include "games/common/TableSounds.h"

namespace ZQ::Game::Blackjack::Common {

/// The table's own sounds and the player's switch for them, which is stored on the device. There are two sources: one
/// plays at once, the other after a delay, and each helps out while the other is busy. A third sound replaces one of
/// the two.
class AudioManager : public TableSounds {
public:
    using Clip = engine::SoundClipPtr AudioManager::*;
    static void play(Clip clip, float delay = 0);

    AudioManager() : TableSounds("blackjack_sound_on") {}

    engine::SoundClipPtr m_bet, m_clearBets, m_clearCards, m_placeCard, m_placeCards, m_stand, m_flyDealer, m_toggleBet;
    engine::WeakRef<engine::SoundSource> m_audioSourceWithDelay;

protected:
    void engineAwake() override { current_ = this; }

private:
    static inline engine::WeakRef<AudioManager> current_;
};

}  // namespace ZQ::Game::Blackjack::Common

using ZQ::Game::Blackjack::Common::AudioManager;
