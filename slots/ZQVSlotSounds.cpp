/*
 * Plays the sounds of a slot machine through three sources, so that each kind can be stopped
 * alone: source for single effects, sourceFade for the reel spin, sourceDoubleLoop for background
 * loops and winning combinations. onCreate() fills the empty clip fields, restores the saved
 * switch and sorts the combination clips by symbol id, which the combination methods need. After
 * that, engineUpdate() fades out the spin sound and adjusts the loop's volume in each frame.
 * Methods that start a sound test isOn() first, while loops are still set up when the sound is
 * off, ready to be resumed.
 */
#include "slots/ZQVSlotSounds.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/World.h"
#include "services/ZQFile.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotBonusOrGambleResult.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQWSlot.h"
#include "ui/ISounds.h"

namespace ZQ::Slot::Slots {

namespace {

using Clip = ZQVSlotSounds::Clip;

// Each row ties a file name to the member that holds its clip. The table serves twice, for
// declaring the fields and for loading clips in onCreate(), so a new single clip needs a row here
// to get both.
constexpr struct {
    const char* name;
    Clip ZQVSlotSounds::*clip;
} clips[] = {{"bet", &ZQVSlotSounds::bet},
             {"bet_max", &ZQVSlotSounds::bet_max},
             {"bonus_attempt", &ZQVSlotSounds::bonus_attempt},
             {"bonus_end", &ZQVSlotSounds::bonus_end},
             {"bonus_loop", &ZQVSlotSounds::bonus_loop},
             {"bonus_loop_super", &ZQVSlotSounds::bonus_loop_super},
             {"bonus_win", &ZQVSlotSounds::bonus_win},
             {"bonus_win_super", &ZQVSlotSounds::bonus_win_super},
             {"bonus_lose", &ZQVSlotSounds::bonus_lose},
             {"bonus_in", &ZQVSlotSounds::bonus_in},
             {"bonus_attempt_win", &ZQVSlotSounds::bonus_attempt_win},
             {"bonus_attempt_empty", &ZQVSlotSounds::bonus_attempt_empty},
             {"bonus_turn", &ZQVSlotSounds::bonus_turn},
             {"bonus_attempt_win_super", &ZQVSlotSounds::bonus_attempt_win_super},
             {"bonus_attempt_empty_super", &ZQVSlotSounds::bonus_attempt_empty_super},
             {"bonus_turn_super", &ZQVSlotSounds::bonus_turn_super},
             {"bonus_shoot", &ZQVSlotSounds::bonus_shoot},
             {"bonus_shoot_target", &ZQVSlotSounds::bonus_shoot_target},
             {"bonus_shoot_miss", &ZQVSlotSounds::bonus_shoot_miss},
             {"click", &ZQVSlotSounds::click},
             {"double_loop", &ZQVSlotSounds::double_loop},
             {"double_lose", &ZQVSlotSounds::double_lose},
             {"double_win", &ZQVSlotSounds::double_win},
             {"double_continue", &ZQVSlotSounds::double_continue},
             {"double_exit", &ZQVSlotSounds::double_exit},
             {"double_click", &ZQVSlotSounds::double_click},
             {"double_open", &ZQVSlotSounds::double_open},
             {"expanding", &ZQVSlotSounds::expanding},
             {"free_spin", &ZQVSlotSounds::free_spin},
             {"free_spin_in", &ZQVSlotSounds::free_spin_in},
             {"free_spin_stop", &ZQVSlotSounds::free_spin_stop},
             {"free_spin_result", &ZQVSlotSounds::free_spin_result},
             {"line_priz", &ZQVSlotSounds::line_priz},
             {"line_select", &ZQVSlotSounds::line_select},
             {"line_bonus", &ZQVSlotSounds::line_bonus},
             {"line_win", &ZQVSlotSounds::line_win},
             {"reel_bonusstop_1", &ZQVSlotSounds::reel_bonusstop_1},
             {"reel_bonusstop_2", &ZQVSlotSounds::reel_bonusstop_2},
             {"reel_bonusstop_3", &ZQVSlotSounds::reel_bonusstop_3},
             {"reel_scatterstop_1", &ZQVSlotSounds::reel_scatterstop_1},
             {"reel_scatterstop_2", &ZQVSlotSounds::reel_scatterstop_2},
             {"reel_scatterstop_3", &ZQVSlotSounds::reel_scatterstop_3},
             {"reel_spin_1", &ZQVSlotSounds::reel_spin_1},
             {"reel_spin_2", &ZQVSlotSounds::reel_spin_2},
             {"reel_spin_3", &ZQVSlotSounds::reel_spin_3},
             {"reel_spin_4", &ZQVSlotSounds::reel_spin_4},
             {"reel_spin_5", &ZQVSlotSounds::reel_spin_5},
             {"slot_loop", &ZQVSlotSounds::slot_loop},
             {"reel_stop", &ZQVSlotSounds::reel_stop},
             {"reel_stop_1", &ZQVSlotSounds::reel_stop_1},
             {"reel_stop_2", &ZQVSlotSounds::reel_stop_2},
             {"reel_stop_3", &ZQVSlotSounds::reel_stop_3},
             {"reel_stop_4", &ZQVSlotSounds::reel_stop_4},
             {"reel_stop_5", &ZQVSlotSounds::reel_stop_5},
             {"roulette", &ZQVSlotSounds::roulette},
             {"rgb_change_colors", &ZQVSlotSounds::rgb_change_colors},
             {"rgb_coffin_empty", &ZQVSlotSounds::rgb_coffin_empty},
             {"rgb_coffin_shuffle", &ZQVSlotSounds::rgb_coffin_shuffle},
             {"rgb_coffin_start", &ZQVSlotSounds::rgb_coffin_start},
             {"dice", &ZQVSlotSounds::dice},
             {"win_1", &ZQVSlotSounds::win_1},
             {"win_2", &ZQVSlotSounds::win_2},
             {"win_3", &ZQVSlotSounds::win_3}};

// A lambda, because the loop over the table can't be part of one chained expression. It runs once,
// during static initialisation.
const auto declaration = [] {
    engine::Class<ZQVSlotSounds> made("ZQ::Slot::Slots::ZQVSlotSounds");
    made.base<ZQVObject>()
        .field("source", &ZQVSlotSounds::source)
        .field("sourceFade", &ZQVSlotSounds::sourceFade)
        .field("sourceDoubleLoop", &ZQVSlotSounds::sourceDoubleLoop)
        .optional("m_toggleSound", &ZQVSlotSounds::m_toggleSound)
        .field("m_volumeSlotLoop", &ZQVSlotSounds::m_volumeSlotLoop)
        .field("bonus_in_array", &ZQVSlotSounds::bonus_in_array)
        .field("bonus_win_array", &ZQVSlotSounds::bonus_win_array)
        .field("free_spin_array", &ZQVSlotSounds::free_spin_array)
        .field("combination_array", &ZQVSlotSounds::combination_array)
        .operation("soundSwitch", &ZQVSlotSounds::soundSwitch)
        .operation("playClick", &ZQVSlotSounds::playClick)
        .operation("playDoubleOpen", &ZQVSlotSounds::playDoubleOpen)
        .operation("playBonusAttemptLose", &ZQVSlotSounds::playBonusAttemptLose)
        .operation("playRGBCoffinEmpty", &ZQVSlotSounds::playRGBCoffinEmpty)
        .operation("playRGBCoffinStart", &ZQVSlotSounds::playRGBCoffinStart)
        .operation("playLinePriz", &ZQVSlotSounds::playLinePriz)
        .operation("playLineSelect", &ZQVSlotSounds::playLineSelect)
        .operation("playCombinationOnceForName", &ZQVSlotSounds::playCombinationOnceForName)
        .operation("playCombinationRepeatForName", &ZQVSlotSounds::playCombinationRepeatForName);
    for (const auto& [name, clip] : clips) made.field(name, clip);
    return made;
}();

/// The clip's name up to "-". Variants of one sound differ only after it.
std::string keyOf(const Clip& clip) {
    // Without a "-", find() gives npos and substr() keeps the whole name. "x_3_4-2" gives "x_3_4",
    // and "x_3" stays as it is.
    const std::string_view name = engine::nameOf(clip);
    return std::string(name.substr(0, name.find('-')));
}

}  // namespace

void ZQVSlotSounds::onCreate() {
    ZQVObject::onCreate();
    // A machine's own sounds lie under its name, the others are the same for all.
    const auto* slot = get<ZQWSlot>();
    const std::string own = slot && slot->m_modelSlot ? slot->m_modelSlot->handle() + "/" : "";
    for (const auto& [name, clip] : clips) {
        // A clip that is already set is kept. Otherwise the machine's folder is tried first, then
        // the shared one: "name/bet", then "slots/bet".
        if (!(this->*clip) && !own.empty()) this->*clip = engine::soundClip(own + name);
        if (!(this->*clip)) this->*clip = engine::soundClip(std::string("slots/") + name);
    }
    ZQEvent entered;
    // The handler doesn't read its event, so an empty one is enough to bring the toggle to the
    // saved state at the start.
    onSoundSwitch(entered);
    sortCombinations();
    eventSign(ZQES::eSpinStart, &ZQVSlotSounds::onSpinStart);
    eventSign(ZQES::eSpinStop, &ZQVSlotSounds::onSpinStop);
    eventSign(ZQES::eBonusEnd, &ZQVSlotSounds::onBonusEnd);
    eventSign(ISounds::eventSwitch, &ZQVSlotSounds::onSoundSwitch);
}

// Files each clip under every id in its name. "x_3_7-2" has a variant mark, so it joins the lists
// of ids 3 and 7 in m_combinationsOnce; "x_3" has none and becomes the repeating clip of id 3. A
// later repeating clip with the same id replaces the earlier one, while variants add up. A second
// call would enter the variants twice.
void ZQVSlotSounds::sortCombinations() {
    for (const Clip& clip : combination_array) {
        const std::string key = keyOf(clip);
        const auto ids = ZQCommon::stringToArray(key, "_");
        // Part 0 is the word before the first "_", not an id.
        for (std::size_t i = 1; i < ids.size(); ++i) {
            const std::int32_t id = ZQCommon::stringToInt(ids[i]);
            if (key == engine::nameOf(clip))
                m_combinationsRepeat[id] = clip;
            else
                m_combinationsOnce[id].push_back(clip);
        }
    }
}

void ZQVSlotSounds::onSoundSwitch(ZQEvent&) {
    ZQFileString kept;
    // If nothing can be loaded, as before the first save, the sound counts as on.
    if (m_toggleSound) m_toggleSound->setOn(!kept.load(soundSwitchValue()) || kept.contentString() == "1");
}

void ZQVSlotSounds::soundSwitch() {
    ZQFileString kept;
    kept.contentStringSet(isOn() ? "1" : "0");
    kept.save(soundSwitchValue());
    // stop() leaves the loop source alone; levelLoop() mutes that one, so it can go on from its
    // place later.
    if (!isOn()) return stop();
    // Starts a loop that was chosen while the sound was off and therefore never played.
    if (sourceDoubleLoop->clip && !sourceDoubleLoop->playing()) sourceDoubleLoop->play();
}

void ZQVSlotSounds::onBonusEnd(ZQEvent& e) {
    const auto* result = e.m_data.as<ZQMSlotBonusOrGambleResult>();
    // Kept for playFreespin(), which uses it as a number counted from 1 into free_spin_array.
    if (result && result->id() == ZQMSlotModel::BONUS_FREESPIN_QUEST)
        m_freespinSoundId = static_cast<std::int32_t>(result->data().as<std::int64_t>(0));
}

/// Stops the source's clip, and the effects that play over it.
static void silence(engine::SoundSource& source) {
    // Enabled again at once, so that the source can take the next sound.
    source.setEnabled(false);
    source.setEnabled(true);
}

void ZQVSlotSounds::playOneShot(const Clip& clip, bool prevStop) {
    // An empty clip is ignored, so callers may pass sounds that this machine doesn't have.
    if (!clip || !isOn()) return;
    if (prevStop) silence(*source);
    source->playOnce(clip);
}

float ZQVSlotSounds::playFor(const Clip& clip, float without) {
    playOneShot(clip);
    // The length is returned even when the sound is off, so a caller that waits for it keeps the
    // same pace. `without` is the time to wait when there is no clip.
    return clip ? engine::lengthOf(clip) : without;
}

void ZQVSlotSounds::playBonusWin(std::int32_t id, bool prevStop) {
    // A single bonus_win takes precedence over the array. Ids count from 1, so id 3 plays element
    // 2, and an id outside the array plays nothing.
    if (bonus_win)
        playOneShot(bonus_win, prevStop);
    else if (id >= 1 && id <= std::ssize(bonus_win_array))
        playOneShot(bonus_win_array[static_cast<std::size_t>(id - 1)], prevStop);
}

float ZQVSlotSounds::playDoubleWin() {
    return playFor(double_win, 0);
}

float ZQVSlotSounds::playFreespin() {
    const bool own = m_freespinSoundId >= 1 && m_freespinSoundId <= std::ssize(free_spin_array);
    return playFor(own ? free_spin_array[static_cast<std::size_t>(m_freespinSoundId - 1)] : free_spin, 0.1f);
}

float ZQVSlotSounds::playFreespinIn() {
    return playFor(free_spin_in, 0.1f);
}

void ZQVSlotSounds::playFreespinStop() {
    if (free_spin_stop)
        playOneShot(free_spin_stop);
    else
        playReelStop();
}

void ZQVSlotSounds::playReelStop() {
    std::int32_t range = 0;
    for (const Clip& clip : {reel_stop_1, reel_stop_2, reel_stop_3, reel_stop_4, reel_stop_5}) {
        // Counts only up to the first gap: with clips 1, 2 and 4 set, range is 2 and clip 4 is not
        // used.
        if (!clip) break;
        ++range;
    }
    if (range)
        reelStop(range);
    else
        playOneShot(reel_stop);
}

void ZQVSlotSounds::reelStop(std::int32_t range) {
    const Clip numbered[] = {reel_stop_1, reel_stop_2, reel_stop_3, reel_stop_4, reel_stop_5};
    // The clamp keeps at least one clip to choose from and never more than the five in the array.
    // The index relies on getRnd(n) staying below n.
    playOneShot(numbered[ZQCommon::getRnd(std::clamp(range, 1, 5))]);
}

void ZQVSlotSounds::playReelBonusStop(std::int32_t num) {
    // The temporary array lives until the end of the whole expression, so a reference to its
    // element stays valid during the call.
    if (num >= 1 && num <= 3) playOneShot(std::array{reel_bonusstop_1, reel_bonusstop_2, reel_bonusstop_3}[num - 1]);
}

void ZQVSlotSounds::playReelScatterStop(std::int32_t num) {
    if (num >= 1 && num <= 3)
        playOneShot(std::array{reel_scatterstop_1, reel_scatterstop_2, reel_scatterstop_3}[num - 1]);
}

float ZQVSlotSounds::playBonusIn(std::int32_t bonusId) {
    if (bonusId < 0) return 0;
    // Id 0 means the common clip, which also replaces the numbered ones wherever it is set.
    if (bonusId == 0 || bonus_in) return playFor(bonus_in, 0);
    for (const Clip& clip : bonus_in_array) {
        const auto parts = ZQCommon::stringToArray(engine::nameOf(clip), "-");
        // Here the part after "-" is the bonus id, not a variant: "x-4" is played for bonus 4.
        if (parts.size() > 1 && ZQCommon::stringToInt(parts[1]) == bonusId) return playFor(clip, 0);
    }
    return 0;
}

void ZQVSlotSounds::playSizeWin(std::int32_t num) {
    if (num >= 1 && num <= 3) playOneShot(std::array{win_1, win_2, win_3}[num - 1]);
}

void ZQVSlotSounds::playReelSpin(std::int32_t num, bool) {
    // 0 stands for a free spin, which sounds on the other source and so leaves sourceFade as it
    // is.
    if (num == 0) {
        playFreespin();
        return;
    }
    if (num < 1 || num > 5) return;
    sourceFade->stop();
    sourceFade->clip = std::array{reel_spin_1, reel_spin_2, reel_spin_3, reel_spin_4, reel_spin_5}[num - 1];
    // Ends a fade that is still under way; otherwise fade() would begin to lower the new sound at
    // once.
    m_clipFade = nullptr;
    playFade();
}

void ZQVSlotSounds::fadeReelSpin() {
    if (!sourceFade->clip) return;
    // Only marks the fade as wanted; fade() carries it out frame by frame. The position is noted
    // so that its first step counts from this moment and not from the start of the clip.
    m_clipFade = sourceFade->clip;
    m_fadeTimePrev = sourceFade->position();
}

void ZQVSlotSounds::playFade() {
    if (!isOn()) return;
    // An earlier fade may have left the source almost silent, so the volume is set anew.
    sourceFade->setVolume(0.9f);
    sourceFade->play();
    m_fadeTimePrev = sourceFade->position();
}

void ZQVSlotSounds::stop() {
    silence(*source);
    silence(*sourceFade);
}

void ZQVSlotSounds::playSlotLoop(float volume) {
    // A volume of 0 or less, such as the -1 passed by the stop methods, keeps the one used last,
    // or 0.5 if there is none.
    if (volume > 0) m_volumeSlotLoop = volume;
    if (m_volumeSlotLoop <= 0) m_volumeSlotLoop = 0.5f;
    if (!slot_loop) return;
    sourceDoubleLoop->clip = slot_loop;
    // Starts almost silent: 0.5 gives 0.015. That is under the 0.1 at which levelLoop() raises the
    // volume, so the loop gets its full level on an update with the sound on.
    sourceDoubleLoop->setVolume(m_volumeSlotLoop * 0.03f);
    sourceDoubleLoop->loop = true;
    if (isOn()) sourceDoubleLoop->play();
}

void ZQVSlotSounds::stopSlotLoop() {
    if (!sourceDoubleLoop->clip) return;
    // Drops a waiting continueDoubleLoopLocal(), which would otherwise start the source again
    // after this stop. The clip itself stays set.
    cancelCalls();
    sourceDoubleLoop->stop();
}

void ZQVSlotSounds::playLoop(const Clip& clip, float volume) {
    stopSlotLoop();
    if (!clip) return;
    sourceDoubleLoop->clip = clip;
    sourceDoubleLoop->setVolume(volume);
    sourceDoubleLoop->loop = true;
    if (isOn()) sourceDoubleLoop->play();
}

void ZQVSlotSounds::continueDoubleLoop(float delay) {
    if (!isOn()) return;
    // Without a delay the loop goes on at once. With one, it is silent until the delayed call.
    if (delay <= 0) return continueDoubleLoopLocal();
    sourceDoubleLoop->stop();
    callLater(&ZQVSlotSounds::continueDoubleLoopLocal, delay);
}

void ZQVSlotSounds::continueDoubleLoopLocal() {
    // Tested again, since the sound may have been switched off during the delay.
    if (!isOn()) return;
    if (!sourceDoubleLoop->clip) {
        sourceDoubleLoop->clip = double_loop;
        sourceDoubleLoop->setVolume(0.2f);
    }
    // Every call makes the loop louder by 0.2. From a cleared clip the first gives 0.2 + 0.2 =
    // 0.4, and the next 0.6 if nothing else has changed the volume.
    sourceDoubleLoop->setVolume(sourceDoubleLoop->volume + 0.2f);
    sourceDoubleLoop->loop = true;
    sourceDoubleLoop->play();
}

void ZQVSlotSounds::stopDoubleLoop(bool startSlotLoop) {
    // Must come before the clip is cleared, because stopSlotLoop() returns early without one.
    // Clearing it makes the next continueDoubleLoopLocal() begin again with double_loop at its
    // starting volume.
    stopSlotLoop();
    sourceDoubleLoop->clip = nullptr;
    if (startSlotLoop) playSlotLoop(-1);
}

void ZQVSlotSounds::stopBonusLoop() {
    if (!sourceDoubleLoop->clip) return;
    stopSlotLoop();
    playSlotLoop(-1);
}

std::optional<std::string> ZQVSlotSounds::combinationSoundOnceName(std::int32_t id) const {
    const auto found = m_combinationsOnce.find(id);
    if (found == m_combinationsOnce.end()) return {};
    // A list comes into being only when a clip is added to it, so it has a first element. The name
    // has no variant mark and can be passed to playCombinationOnceForName().
    return keyOf(found->second.front());
}

std::optional<std::string> ZQVSlotSounds::combinationSoundRepeatName(std::int32_t id) const {
    const auto found = m_combinationsRepeat.find(id);
    if (found == m_combinationsRepeat.end()) return {};
    return keyOf(found->second);
}

void ZQVSlotSounds::playCombinationOnce(std::int32_t id) {
    const auto found = m_combinationsOnce.find(id);
    if (found == m_combinationsOnce.end()) return;
    playCombination(found->second[static_cast<std::size_t>(ZQCommon::getRnd(std::ssize(found->second)))]);
}

void ZQVSlotSounds::playCombinationRepeat(std::int32_t id) {
    const auto found = m_combinationsRepeat.find(id);
    if (found != m_combinationsRepeat.end()) playCombination(found->second);
}

// Plays a combination unless one with the same key is still sounding, so several wins with one
// symbol at the same time are heard once. Variants share a key and block each other too. A clip of
// 2 seconds begun at time 10 sets the end to 12: a call at 11 is ignored, one at 12 plays.
void ZQVSlotSounds::playCombination(const Clip& clip) {
    // A reference, so that the new end time is written back to the map. A key met for the first
    // time starts at 0.
    double& end = sounding_[keyOf(clip)];
    const double now = engine::world().gameTime();
    if (now < end) return;
    end = now + engine::lengthOf(clip);
    playOneShotCombination(clip, false);
}

void ZQVSlotSounds::playCombinationOnceForName(const std::string& name) {
    const auto parts = ZQCommon::stringToArray(name, "_");
    // Only the first id is used. For a name with several, such as "x_3_7", that is enough, as its
    // clip is filed under each of them.
    if (parts.size() > 1) playCombinationOnce(ZQCommon::stringToInt(parts[1]));
}

void ZQVSlotSounds::playCombinationRepeatForName(const std::string& name) {
    const auto parts = ZQCommon::stringToArray(name, "_");
    if (parts.size() > 1) playCombinationRepeat(ZQCommon::stringToInt(parts[1]));
}

void ZQVSlotSounds::playOneShotCombination(const Clip& clip, bool prevStop) {
    if (!clip || !isOn()) return;
    if (prevStop) {
        sourceDoubleLoop->stop();
        // Without its clip the loop can't be resumed by soundSwitch().
        sourceDoubleLoop->clip = nullptr;
    }
    // Played on the loop's source, so silencing `source` for another effect doesn't cut it off.
    sourceDoubleLoop->playOnce(clip);
}

void ZQVSlotSounds::engineUpdate() {
    if (!isCreate()) return;
    fade();
    if (sourceDoubleLoop->playing()) levelLoop();
}

void ZQVSlotSounds::fade() {
    if (!m_clipFade || !sourceFade->playing()) return;
    const float now = sourceFade->position();
    // Measured by the clip's position, not by the clock. With m_fadeLength 2, a step of 0.1 in the
    // clip takes 0.05 off the volume.
    sourceFade->setVolume(sourceFade->volume - (now - m_fadeTimePrev) / m_fadeLength);
    m_fadeTimePrev = now;
    // Once stopped, the source is no longer playing, and the test above ends the fade.
    if (sourceFade->volume < 0.02f) sourceFade->stop();
}

/// While the sound is off, the loop plays on at volume 0.
void ZQVSlotSounds::levelLoop() {
    engine::SoundSource& loop = *sourceDoubleLoop;
    if (!isOn()) {
        m_volumeLoopBeforeOff = loop.volume;
        if (loop.volume > 0) loop.setVolume(0);
        return;
    }
    // So low a volume means that the loop was muted or has just been started by playSlotLoop(). It
    // returns to the remembered volume, or to m_volumeSlotLoop if that is 0.
    if (loop.volume <= 0.1f) {
        if (m_volumeLoopBeforeOff == 0) m_volumeLoopBeforeOff = m_volumeSlotLoop;
        loop.setVolume(m_volumeLoopBeforeOff);
    }
    // Takes one step for each thirtieth of a second of game time and keeps the remainder, so the
    // speed of the change doesn't depend on the frame rate. At 60 frames a second, every second
    // frame takes a step.
    for (thirtieths_ += engine::world().gameDelta() * 30; thirtieths_ >= 1; --thirtieths_) {
        // Lowers the loop during a spin and lifts it afterwards. With m_volumeSlotLoop at 0.6, a
        // spin takes 0.6 to 0.54, which is under the limit of 0.55, and stops there. Later 0.54
        // rises to 0.594 and then to about 0.653, where it stays. Only slot_loop is lifted; other
        // loops keep the lowered volume.
        if (m_isSpin && loop.volume >= m_volumeSlotLoop - 0.05f)
            loop.setVolume(loop.volume * 0.9f);
        else if (!m_isSpin && loop.volume < m_volumeSlotLoop && loop.clip == slot_loop)
            loop.setVolume(loop.volume * 1.1f);
    }
}

}  // namespace ZQ::Slot::Slots
