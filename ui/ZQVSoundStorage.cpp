/*
 * Keeps a template's clips in a map by name, and loads or unloads their audio data together.
 * Waking builds the map and then loads the data, so lookups find nothing before that.
 */
#include "ui/ZQVSoundStorage.h"

#include "engine/Class.h"

namespace ZQ::Common::Sound {

using engine::Class;
static const auto storage =
    Class<ZQVSoundStorage>("ZQVSoundStorage").field("m_audioClips", &ZQVSoundStorage::m_audioClips);
static const auto lobby = Class<ZQVLobbySoundStorage>("ZQVLobbySoundStorage").base<ZQVSoundStorage>();
static const auto gameBase = Class<ZQVGameBaseSoundStorage>("ZQVGameBaseSoundStorage").base<ZQVSoundStorage>();
static const auto card = Class<ZQVCardSoundStorage>("ZQVCardSoundStorage").base<ZQVSoundStorage>();
static const auto billiards = Class<ZQVBilliardsSoundStorage>("ZQVBilliardsSoundStorage").base<ZQVSoundStorage>();
static const auto poker = Class<ZQVPokerSoundStorage>("ZQVPokerSoundStorage").base<ZQVSoundStorage>();
static const auto nardi = Class<ZQVNardiSoundStorage>("ZQVNardiSoundStorage").base<ZQVSoundStorage>();
static const auto domino = Class<ZQVDominoSoundStorage>("ZQVDominoSoundStorage").base<ZQVSoundStorage>();

// Empty places in the list are skipped. If two clips have the same name, the first stays in the
// map, since emplace() doesn't replace an entry.
void ZQVSoundStorage::engineAwake() {
    for (const auto& clip : m_audioClips)
        if (clip) m_audioDictionary.emplace(engine::nameOf(clip), clip);
    loadAudioData();
}

// Goes through the list, not the map, so clips with a repeated name are loaded too.
void ZQVSoundStorage::loadAudioData() {
    for (const auto& clip : m_audioClips) engine::loadSound(clip);
}

void ZQVSoundStorage::unloadAudioData() {
    for (const auto& clip : m_audioClips) engine::unloadSound(clip);
}

// Gives null for an unknown name, which the sound player takes as nothing to play.
engine::SoundClipPtr ZQVSoundStorage::getAudioClip(const std::string& name) const {
    const auto found = m_audioDictionary.find(name);
    return found == m_audioDictionary.end() ? nullptr : found->second;
}

}  // namespace ZQ::Common::Sound
