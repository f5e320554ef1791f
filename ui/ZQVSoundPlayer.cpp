/*
 * Plays named clips through two sources, one for one-shot sounds and one for a single loop that
 * ends after a set time. On creation it reads the stored switch, then clones the sound storages
 * that the project's name calls for. A request looks up its clip in the storage of its kind, and
 * is dropped silently if the storage or the clip is absent or the sound is off. Delayed sounds
 * wait in routines, and the loop's end is a scheduled call, so stopping has to deal with these as
 * well as with the sources.
 */
#include "ui/ZQVSoundPlayer.h"

#include "engine/Class.h"
#include "services/ZQFile.h"
#include "ui/ZQVSoundStorage.h"

static const auto silent = engine::Class<ZQAbstractSoundPlayer>("ZQAbstractSoundPlayer").base<ZQVObject>();
static const auto player =
    engine::Class<ZQVSoundPlayer>("ZQVSoundPlayer")
        .base<ZQVObject>()
        .field("sourceOneShot", &ZQVSoundPlayer::sourceOneShot)
        .field("sourceLoop", &ZQVSoundPlayer::sourceLoop)
        .inSomeTemplate("m_soundLobbyStoragePrefab", &ZQVSoundPlayer::m_soundLobbyStoragePrefab)
        .inSomeTemplate("m_soundGameBaseStoragePrefab", &ZQVSoundPlayer::m_soundGameBaseStoragePrefab)
        .inSomeTemplate("m_soundCardStoragePrefab", &ZQVSoundPlayer::m_soundCardStoragePrefab)
        .inSomeTemplate("m_soundBilliardsStoragePrefab", &ZQVSoundPlayer::m_soundBilliardsStoragePrefab)
        .inSomeTemplate("m_soundPokerStoragePrefab", &ZQVSoundPlayer::m_soundPokerStoragePrefab)
        .inSomeTemplate("m_soundNardiStoragePrefab", &ZQVSoundPlayer::m_soundNardiStoragePrefab)
        .inSomeTemplate("m_soundDominoStoragePrefab", &ZQVSoundPlayer::m_soundDominoStoragePrefab);

/// The templates of the storages, indexed by Kind.
static constexpr ZQVSoundPlayer::Prefab ZQVSoundPlayer::*prefabs[] = {
    &ZQVSoundPlayer::m_soundLobbyStoragePrefab, &ZQVSoundPlayer::m_soundGameBaseStoragePrefab,
    &ZQVSoundPlayer::m_soundCardStoragePrefab,  &ZQVSoundPlayer::m_soundBilliardsStoragePrefab,
    &ZQVSoundPlayer::m_soundPokerStoragePrefab, &ZQVSoundPlayer::m_soundNardiStoragePrefab,
    &ZQVSoundPlayer::m_soundDominoStoragePrefab};

/// The files of the sound switches: the profile's, and that of each game. "1" means on. The switch that the application
/// stores for each player is another one, and there "1" means off.
static constexpr const char *soundSwitchValue = "common/sound/switch/value",
                            *gameSwitches[] = {"slot/sound/switch/value", "match3/sound/switch/value",
                                               "blackjack_sound_on", "roulette_sound_on"};

// Without a stored switch the sound is on. With one, only the content "1" means on.
void ZQVSoundPlayer::onCreate() {
    ZQFileString file;
    m_isOn = !file.load(soundSwitchValue) || file.contentString() == "1";
    // Older versions switched only the profile's sounds off. A game without a switch of its own follows them.
    for (const char* game : gameSwitches)
        if (!m_isOn && !ZQFile::isExist(game)) file.save(game);
    // The context carries the project's name. If it holds no string, no storages are created here.
    if (const auto* project = context().as<std::string>()) setProject(*project);
}

// Upper and lower case count in the comparison, and the order of the rows matters: a name with
// both "zq" and "poker" gets all seven kinds, because "zq" stands before "poker".
void ZQVSoundPlayer::setProject(const std::string& projectName) {
    using Kinds = std::vector<Kind>;
    // The lists are static because the table below, static too, keeps pointers to them.
    static const Kinds all{Lobby, GameBase, Card, Billiards, Poker, Nardi, Domino}, slot{Lobby}, board{Lobby, GameBase},
        cards{Lobby, GameBase, Card}, domino{Lobby, GameBase, Domino}, nardi{Lobby, GameBase, Nardi},
        poker{Lobby, GameBase, Poker};
    // The first word that the target's name contains decides.
    static const std::pair<const char*, const Kinds*> projects[] = {
        {"club", &all},      {"zq", &all},        {"cards", &cards},   {"bridge", &cards},   {"bura", &cards},
        {"debertz", &cards}, {"devatka", &cards}, {"domino", &domino}, {"durak", &cards},    {"joker", &cards},
        {"nardi", &nardi},   {"poker", &poker},   {"pref", &cards},    {"shahmati", &board}, {"shashki", &board},
        {"slot", &slot},     {"tysacha", &cards}, {"", &all}};
    for (const auto& [word, kinds] : projects) {
        if (projectName.find(word) == std::string::npos) continue;
        for (const Kind kind : *kinds) instantiateSoundStorage(kind);
        return;
    }
}

// The clone is placed under this player's object. A kind that has no template, or has its storage
// already, is skipped, so repeated calls create no second one.
void ZQVSoundPlayer::instantiateSoundStorage(Kind kind) {
    const engine::Object* prefab = (this->*prefabs[kind]).object();
    if (prefab && !m_soundStorages[kind]) m_soundStorages[kind] = prefab->clone(&object())->get<ISoundStorage>();
}

// Unloads the audio data only. The storage keeps its slot, so instantiateSoundStorage() won't
// create it anew, and its clips can still be found by name.
void ZQVSoundPlayer::unloadSoundStorage(Kind kind) {
    if (auto* storage = m_soundStorages[kind].get()) storage->unloadAudioData();
}

// Writes the same value to the profile's file and to those of the games, replacing what a game had
// stored for itself. The event goes out last, when m_isOn and the files agree.
void ZQVSoundPlayer::soundSwitch(bool isOn) {
    m_isOn = isOn;
    ZQFileString file;
    file.contentStringSet(isOn ? "1" : "0");
    file.save(soundSwitchValue);
    for (const char* game : gameSwitches) file.save(game);
    eventSend(eventSwitch);
}

// The lookup gives null for an unknown name, and playOneShot() ignores a null clip.
void ZQVSoundPlayer::play(Kind kind, const char* clip, float delay, float volume) {
    if (const auto* storage = m_soundStorages[kind].get()) playOneShot(storage->getAudioClip(clip), delay, volume);
}

void ZQVSoundPlayer::playOneShot(const engine::SoundClipPtr& clip, float delay, float volume) {
    if (!clip || !m_isOn) return;
    if (delay != 0)
        run(doPlayOneShotAfterDelay(clip, delay, volume));
    else
        sourceOneShot->playOnce(clip, volume);
}

// The clip is taken by value: the routine outlives the call, and a reference could dangle after
// the wait.
engine::Routine ZQVSoundPlayer::doPlayOneShotAfterDelay(engine::SoundClipPtr clip, float delay, float volume) {
    co_await engine::seconds(delay);
    sourceOneShot->playOnce(clip, volume);
}

void ZQVSoundPlayer::playTimeout(float duration, float) {
    if (const auto* storage = m_soundStorages[GameBase].get()) playLoop(storage->getAudioClip("time_out"), duration);
}

// The loop source is shared, so the clip's name is checked first. A loop of another clip plays on.
void ZQVSoundPlayer::stopTimeout() {
    if (engine::nameOf(sourceLoop->clip) == "time_out") stopLoop();
}

// A loop that is playing wins. If one was started for 10 seconds, a call for 5 seconds in the
// meantime changes neither its clip nor its end.
void ZQVSoundPlayer::playLoop(const engine::SoundClipPtr& clip, float duration) {
    if (duration <= 0 || !clip || !m_isOn || sourceLoop->playing()) return;
    sourceLoop->loop = true;
    sourceLoop->clip = clip;
    sourceLoop->play();
    callLater(&ZQVSoundPlayer::stopLoop, duration);
}

// Cancels the scheduled stop too, or it would cut a later loop short. For example, a 10-second
// loop stopped after 3 seconds leaves a call due at second 10, which would end a loop begun at
// second 5 halfway through its own 10 seconds.
void ZQVSoundPlayer::stopLoop() {
    cancelCalls(&ZQVSoundPlayer::stopLoop);
    sourceLoop->stop();
}

void ZQVSoundPlayer::stop() {
    // Ends the routines first, so that no delayed sound starts after the sources have been
    // silenced.
    stopRoutines();
    stopLoop();
    // Disabling the source also stops the one-shot sounds. Its stop() would let them play on.
    sourceOneShot->setEnabled(false);
    sourceOneShot->setEnabled(true);
}
