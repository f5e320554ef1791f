#pragma once
#include <map>

#include "engine/Sound.h"
#include "engine/Toggle.h"
#include "ui/ZQVObject.h"

namespace ZQ::Slot::Slots {

/// The sounds of one machine, and the player's switch for them, which the device stores for all machines. There are
/// three sources: effects, one that can fade out, and a loop. The loop is the machine's own or that of the game under
/// way, and a little quieter while the reels turn.
///
/// A clip that the template leaves out is the machine's own, "HANDLE/NAME", else the one that all machines share,
/// "slots/NAME". If there is neither, nothing plays.
class ZQVSlotSounds : public ZQVObject {
public:
    using Clip = engine::SoundClipPtr;

    void onCreate() override;

    static std::string soundSwitchValue() { return "slot/sound/switch/value"; }
    bool isOn() const { return !m_toggleSound || m_toggleSound->on(); }
    /// Called when the player has touched the switch.
    void soundSwitch();

    // Effects. `prevStop` first stops what still plays.
    void playOneShot(const Clip& clip, bool prevStop = false);
    void playBet() { playOneShot(bet); }
    void playBetMax() { playOneShot(bet_max); }
    void playRoulette() { playOneShot(roulette); }
    void playDoubleClick() { playOneShot(double_click); }
    void playDoubleOpen() { playOneShot(double_open); }
    void playBonusAttempt(bool prevStop) { playOneShot(bonus_attempt, prevStop); }
    void playBonusAttemptWin(bool prevStop) { playOneShot(bonus_attempt_win, prevStop); }
    void playBonusAttemptLose(bool prevStop) { playOneShot(bonus_attempt_empty); }
    void playBonusEnd(bool prevStop) { playOneShot(bonus_end, prevStop); }
    void playBonusLose(bool prevStop) { playOneShot(bonus_lose, prevStop); }
    void playBonusShoot(bool prevStop) { playOneShot(bonus_shoot, prevStop); }
    void playBonusShootTarget(bool prevStop) { playOneShot(bonus_shoot_target, prevStop); }
    void playBonusShootMiss(bool prevStop) { playOneShot(bonus_shoot_miss, prevStop); }
    void playBonusSuperWin(bool prevStop) { playOneShot(bonus_win_super, prevStop); }
    void playBonusTurn(bool prevStop) { playOneShot(bonus_turn, prevStop); }
    void playBonusSuperAttemptWin(bool prevStop) { playOneShot(bonus_attempt_win_super, prevStop); }
    void playBonusSuperAttemptLose(bool prevStop) { playOneShot(bonus_attempt_empty_super, prevStop); }
    void playBonusSuperTurn(bool prevStop) { playOneShot(bonus_turn_super, prevStop); }
    void playExpanding() { playOneShot(expanding); }
    void playClick() { playOneShot(click); }
    void playDice() { playOneShot(dice); }
    void playRGBChangeColors() { playOneShot(rgb_change_colors); }
    void playRGBCoffinEmpty() { playOneShot(rgb_coffin_empty); }
    void playRGBCoffinShuffle() { playOneShot(rgb_coffin_shuffle); }
    void playRGBCoffinStart() { playOneShot(rgb_coffin_start); }
    void playDoubleLose() { playOneShot(double_lose); }
    void playDoubleContinue() { playOneShot(double_continue); }
    void playDoubleExit() { playOneShot(double_exit, true); }
    void playLinePriz() { playOneShot(line_priz); }
    void playLineSelect() { playOneShot(line_select); }
    void playLineWin() { playOneShot(line_win); }
    void playLineBonus() { playOneShot(line_bonus ? line_bonus : line_win); }
    /// Plays the machine's only sound of this kind, or the id-th of its list.
    void playBonusWin(std::int32_t id, bool prevStop);
    void playFreespinStop();
    void playFreespinResult() { playOneShot(free_spin_result); }
    void playReelStop();
    /// Plays one of the first `range` numbered sounds, at random.
    void reelStop(std::int32_t range);
    void playReelBonusStop(std::int32_t num);
    void playReelScatterStop(std::int32_t num);

    // These return the length of the sound, in seconds.
    float playDoubleWin();
    float playFreespin();
    float playFreespinIn();
    float freespinInLength() const { return engine::lengthOf(free_spin_in); }
    float playBonusIn(std::int32_t bonusId);
    float bonusInLength() const { return engine::lengthOf(bonus_in); }

    /// Plays the sound for a win of this size, 1 to 3. It goes on over the music of the next spin, which begins at once
    /// if the machine plays by itself.
    void playSizeWin(std::int32_t num);

    // The sound of the turning reels, which can fade out. stop() also stops the effects.
    void playReelSpin(std::int32_t num, bool autoplay);
    void fadeReelSpin();
    void playFade();
    void stop();

    // The loop. playSlotLoop() keeps the last volume if `volume` is 0 or less.
    void playSlotLoop(float volume);
    void stopSlotLoop();
    void playDoubleLoop(float volume) { playLoop(double_loop, volume); }
    /// Continues the double-up's loop after `delay` seconds, louder by 0.2 each time.
    void continueDoubleLoop(float delay);
    void continueDoubleLoopLocal();
    void stopDoubleLoop(bool startSlotLoop);
    void playBonusLoop(float volume) { playLoop(bonus_loop, volume); }
    void stopBonusLoop();
    void playBonusSuperLoop(float volume) { playLoop(bonus_loop_super, volume); }
    void stopBonusSuperLoop() { stopBonusLoop(); }

    // The sounds of winning combinations, by the combinations' ids. No sound plays twice at the same time.
    bool isCombinationsRepeat() const { return !m_combinationsRepeat.empty(); }
    bool isCombinationsOnce() const { return !m_combinationsOnce.empty(); }
    bool isCombinationSoundRepeat(std::int32_t id) const { return m_combinationsRepeat.contains(id); }
    bool isCombinationSoundOnce(std::int32_t id) const { return m_combinationsOnce.contains(id); }
    std::optional<std::string> combinationSoundOnceName(std::int32_t id) const;
    std::optional<std::string> combinationSoundRepeatName(std::int32_t id) const;
    void playCombinationOnce(std::int32_t id);
    void playCombinationRepeat(std::int32_t id);
    void playCombinationOnceForName(const std::string& name);
    void playCombinationRepeatForName(const std::string& name);
    void playOneShotCombination(const Clip& clip, bool prevStop);

    void freespinSoundIdSet(std::int32_t id) { m_freespinSoundId = id; }

    engine::WeakRef<engine::SoundSource> source, sourceFade, sourceDoubleLoop;
    engine::WeakRef<engine::Toggle> m_toggleSound;

    Clip bet, bet_max, bonus_attempt, bonus_end, bonus_loop, bonus_loop_super, bonus_win, bonus_win_super, bonus_lose,
        bonus_in, bonus_attempt_win, bonus_attempt_empty, bonus_turn, bonus_attempt_win_super,
        bonus_attempt_empty_super, bonus_turn_super, bonus_shoot, bonus_shoot_target, bonus_shoot_miss, click,
        double_loop, double_lose, double_win, double_continue, double_exit, double_click, double_open, expanding,
        free_spin, free_spin_in, free_spin_stop, free_spin_result, line_priz, line_select, line_bonus, line_win,
        reel_bonusstop_1, reel_bonusstop_2, reel_bonusstop_3, reel_scatterstop_1, reel_scatterstop_2,
        reel_scatterstop_3, reel_spin_1, reel_spin_2, reel_spin_3, reel_spin_4, reel_spin_5, slot_loop, reel_stop,
        reel_stop_1, reel_stop_2, reel_stop_3, reel_stop_4, reel_stop_5, roulette, rgb_change_colors, rgb_coffin_empty,
        rgb_coffin_shuffle, rgb_coffin_start, dice, win_1, win_2, win_3;
    /// The names of these clips say when they play. In `bonus_in_array`, "text-9" introduces game 9. In
    /// `combination_array`, "key_3_4" repeats for the combinations 3 and 4, and "key_3-1" is one of the sounds that
    /// play once for 3. The clips of the other two are chosen by their place in the list.
    std::vector<Clip> bonus_in_array, bonus_win_array, free_spin_array, combination_array;

    std::map<std::int32_t, Clip> m_combinationsRepeat;
    std::map<std::int32_t, std::vector<Clip>> m_combinationsOnce;
    Clip m_clipFade;
    float m_volumeSlotLoop = 0, m_volumeLoopBeforeOff = 0;
    std::int32_t m_freespinSoundId = 0;
    bool m_isSpin = false;
    float m_fadeTimePrev = 0;
    static constexpr float m_fadeLength = 2;

protected:
    void engineUpdate() override;

private:
    void onSoundSwitch(ZQEvent& e);
    void onSpinStart(ZQEvent& e) { m_isSpin = true; }
    void onSpinStop(ZQEvent& e) { m_isSpin = false; }
    void onBonusEnd(ZQEvent& e);
    void sortCombinations();
    void playLoop(const Clip& clip, float volume);
    void playCombination(const Clip& clip);
    void fade();
    void levelLoop();
    float playFor(const Clip& clip, float without);

    std::map<std::string, double> sounding_;  // when each combination's sound ends, by its key
    float thirtieths_ = 0;                    // thirtieths of a second since the loop's volume last changed
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQVSlotSounds;
