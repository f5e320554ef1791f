/*
 * Separates looking up a clip by name from the component that holds the clips. The player works
 * through the interface, while templates fill the list from which the component builds its map.
 */
#pragma once
#include <map>
#include <vector>

#include "engine/Sound.h"

namespace ZQ::Common::Sound {

/// Sound clips by their names.
class ISoundStorage {
public:
    virtual ~ISoundStorage() = default;
    /// Loads the clips, so that the first play needn't wait for them.
    virtual void loadAudioData() = 0;
    virtual void unloadAudioData() = 0;
    // Null if there is no clip of that name.
    virtual engine::SoundClipPtr getAudioClip(const std::string& name) const = 0;
};

/// A template's list of clips.
class ZQVSoundStorage : public engine::Component, public ISoundStorage {
public:
    void loadAudioData() override;
    void unloadAudioData() override;
    engine::SoundClipPtr getAudioClip(const std::string& name) const override;

    std::vector<engine::SoundClipPtr> m_audioClips;
    // Built from m_audioClips on waking. A clip added to the list later can't be found by name.
    std::map<std::string, engine::SoundClipPtr> m_audioDictionary;

protected:
    void engineAwake() override;
};

// The types from here on add no behaviour. They only give the storage of each kind a class name of
// its own.
class ZQVLobbySoundStorage : public ZQVSoundStorage {};
class ZQVGameBaseSoundStorage : public ZQVSoundStorage {};
class ZQVCardSoundStorage : public ZQVSoundStorage {};
class ZQVBilliardsSoundStorage : public ZQVSoundStorage {};
class ZQVPokerSoundStorage : public ZQVSoundStorage {};
class ZQVNardiSoundStorage : public ZQVSoundStorage {};
class ZQVDominoSoundStorage : public ZQVSoundStorage {};

}  // namespace ZQ::Common::Sound

using ZQ::Common::Sound::ISoundStorage;
using ZQ::Common::Sound::ZQVSoundStorage;
