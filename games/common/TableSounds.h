#pragma once
#include "engine/Sound.h"
#include "games/common/TablePiece.h"

/// Base of the sounds of tables with chips: the player's switch for them, which is stored on the device, and a source
/// that fades out.
class TableSounds : public engine::Component {
public:
    /// `file` is where the switch is stored on the device.
    explicit TableSounds(const char* file) : file_(file) {}
    const char* file() const { return file_; }
    virtual void switchOn(bool on);
    /// Stops the sound: with 0 at once, else by fading. 1 takes 5 % off at each step, less takes more.
    void soundStop(float timeDecrease);

    engine::WeakRef<engine::SoundSource> m_audioSource;
    bool m_isOn = true;

private:
    void soundStopping();

    const char* file_;
    float m_timeDecrease = 0;
};

/// The player's switch for the table's sounds, below its TableSounds. Stays as the template has it until the player has
/// chosen.
class TableSoundSwitch : public TablePiece {
public:
    void onCreate() override;

private:
    void onSwitch(ZQEvent& e);
};
