#pragma once
#include <array>

#include "engine/Sound.h"
#include "engine/Template.h"
#include "ui/ISounds.h"
#include "ui/ZQVObject.h"

namespace ZQ::Common::Sound {
class ISoundStorage;
class ZQVSoundStorage;
}  // namespace ZQ::Common::Sound

/// Plays the sounds of the build target that it is created for, and remembers whether the player wants to hear any.
class ZQVSoundPlayer : public ZQVObject, public ISounds {
public:
    void onCreate() override;

    void soundSwitch(bool isOn) override;
    bool isOn() const override { return m_isOn; }
    void playTimeout(float duration, float volume) override;
    void stopTimeout() override;
    void play(Kind kind, const char* clip, float delay, float volume) override;

    void playOneShot(const engine::SoundClipPtr& clip, float delay, float volume);
    /// Plays the clip again and again for `duration` seconds, unless a loop plays already.
    void playLoop(const engine::SoundClipPtr& clip, float duration);
    void stopLoop();
    void stop();

    /// Creates the storages of the kinds that the target's games need.
    void setProject(const std::string& projectName);
    void instantiateSoundStorage(Kind kind);
    void unloadSoundStorage(Kind kind);

    engine::WeakRef<engine::SoundSource> sourceOneShot, sourceLoop;
    using Prefab = engine::Template<ZQ::Common::Sound::ZQVSoundStorage>;
    Prefab m_soundLobbyStoragePrefab, m_soundGameBaseStoragePrefab, m_soundCardStoragePrefab,
        m_soundBilliardsStoragePrefab, m_soundPokerStoragePrefab, m_soundNardiStoragePrefab, m_soundDominoStoragePrefab;
    std::array<engine::WeakRef<ZQ::Common::Sound::ISoundStorage>, 7> m_soundStorages;  // by kind
    bool m_isOn = true;

private:
    engine::Routine doPlayOneShotAfterDelay(engine::SoundClipPtr clip, float delay, float volume);
};

/// Plays nothing.
class ZQAbstractSoundPlayer : public ZQVObject, public ISounds {
public:
    void soundSwitch(bool) override {}
    bool isOn() const override { return true; }
    void playTimeout(float, float) override {}
    void stopTimeout() override {}
    void play(Kind, const char*, float, float) override {}
};
