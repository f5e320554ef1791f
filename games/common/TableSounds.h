#pragma once
#include "engine/Sound.h"

/// What the sounds of tables with chips have in common: the player's switch for them, which the device keeps, and a
/// source that fades out.
class TableSounds : public engine::Component {
public:
    /// `file` is where the device keeps the switch.
    explicit TableSounds(const char* file) : file_(file) {}
    virtual void switchOn(bool on);
    /// At once, or faded out: 1 takes 5 % off each time, less takes more.
    void soundStop(float timeDecrease);

    engine::WeakRef<engine::SoundSource> m_audioSource;
    bool m_isOn = true;

private:
    void soundStopping();

    const char* file_;
    float m_timeDecrease = 0;
};
