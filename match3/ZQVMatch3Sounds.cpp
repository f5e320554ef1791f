/*
 * Turns board events into sounds, all played through one source by playOneShot(), which obeys the
 * player's switch. A clip is chosen by a pointer to a member, so play() and the table of whole
 * multipliers can pass clips around as values. m_currentComb counts through m_combinations during
 * a move, and the next eModelSwap sets it back. The switch is stored in a file as "1" or "0", and
 * is read again when ISounds::eventSwitch arrives.
 */
#include "match3/ZQVMatch3Sounds.h"

#include <algorithm>

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Toggle.h"
#include "match3/Match3Model.h"
#include "match3/Match3Window.h"
#include "services/ZQFile.h"
#include "ui/ISounds.h"

namespace ZQ::Match3 {

using S = ZQVMatch3Sounds;

static const auto declaration = engine::Class<S>("ZQ::Match3::ZQVMatch3Sounds")
                                    .base<ZQVObject>()
                                    .field("source", &S::source)
                                    .field("chest_is_down", &S::chest_is_down)
                                    .field("excellent", &S::excellent)
                                    .field("fantastic", &S::fantastic)
                                    .field("explosion", &S::explosion)
                                    .field("fall", &S::fall)
                                    .field("fall_end", &S::fall_end)
                                    .field("fall_long", &S::fall_long)
                                    .field("fall_all", &S::fall_all)
                                    .field("lightning", &S::lightning)
                                    .field("magic", &S::magic)
                                    .field("step_to_bomb", &S::step_to_bomb)
                                    .field("line", &S::line)
                                    .field("multi2", &S::multi2)
                                    .field("multi3", &S::multi3)
                                    .field("multi4", &S::multi4)
                                    .field("multi5", &S::multi5)
                                    .field("swap", &S::swap)
                                    .field("unswap", &S::unswap)
                                    .field("game_win", &S::game_win)
                                    .field("win1", &S::win1)
                                    .field("win2", &S::win2)
                                    .field("win3", &S::win3)
                                    .field("game_over", &S::game_over)
                                    .field("game_start", &S::game_start)
                                    .field("bet_add", &S::bet_add)
                                    .field("rating", &S::rating)
                                    .field("bonus_win", &S::bonus_win)
                                    .field("m_combinations", &S::m_combinations)
                                    .optional("m_toggleSound", &S::m_toggleSound)
                                    .field("m_file", &S::m_file)
                                    .operation("soundSwitch", &S::soundSwitch);

void ZQVMatch3Sounds::onCreate() {
    ZQVObject::onCreate();
    ZQEvent entered;
    // Calls the handler directly with an empty event to load the stored switch. This happens
    // before the window is checked, so the switch also works where there is no board.
    onSoundSwitch(entered);
    eventSign(ISounds::eventSwitch, &S::onSoundSwitch);
    const auto* window = m_context.as<Match3Window>();
    if (!window || !window->model()) return;
    const ZQEM& events = window->model()->events();
    eventSign(events.eAnimCombStart, &S::onAnimCombStart);
    eventSign(events.eModelSwap, &S::onModelSwap);
    eventSign(events.eAnimWin, &S::onAnimWin);
    eventSign(events.eAnimChestScore, &S::onAnimChestScore);
    eventSign(events.eAnimInsteadStepsBomb, &S::onAnimInsteadStepsBomb);
}

void ZQVMatch3Sounds::onSoundSwitch(ZQEvent&) {
    if (!m_toggleSound || m_file.empty()) return;
    ZQFileString kept;
    // If the file can't be loaded, as before the first save, the sound is on. Otherwise only the
    // exact content "1" turns it on.
    m_toggleSound->setOn(!kept.load(m_file) || kept.contentString() == "1");
}

bool ZQVMatch3Sounds::isOn() const {
    // A view without a toggle can't be muted here, so it counts as on.
    return !m_toggleSound || m_toggleSound->on();
}

// Stores the toggle's present state and doesn't flip it, so the toggle must have changed before
// this is called.
void ZQVMatch3Sounds::soundSwitch() {
    if (m_file.empty()) return;
    ZQFileString kept;
    kept.contentStringSet(isOn() ? "1" : "0");
    kept.save(m_file);
}

void ZQVMatch3Sounds::playOneShot(const engine::SoundClipPtr& clip) {
    // A clip that isn't set is simply silent. The switch is asked only when a clip starts, so
    // turning it off here doesn't stop one that is already playing.
    if (clip && isOn()) source->playOnce(clip);
}

void ZQVMatch3Sounds::onAnimCombStart(ZQEvent& e) {
    const auto* comb = e.m_data.as<ZQMMatch3Combination>();
    if (!comb) return;
    // The kind of match goes before its multiplier. Lightnings, bombs and lines return here, so
    // they don't move m_currentComb on.
    if (comb->m_type == ZQMMatch3Combination::LIGHTNING) return play(&S::lightning);
    if (comb->m_type == ZQMMatch3Combination::BOMB) return play(&S::explosion);
    if (comb->isTypeLine()) return play(&S::line);
    // Whole multipliers have their own sounds. Between them the sequence `m_combinations` goes on.
    static constexpr Clip whole[] = {&S::multi2, &S::multi3, &S::multi4, &S::multi5};
    const std::int32_t multi = comb->multi();
    // Equal only if the multiplier has no fraction: 3 takes the sound of a whole number, while 2.5
    // takes the next one of the sequence.
    if (comb->multiAsFloat() == static_cast<float>(multi)) {
        // 2 takes the first entry, and 5 or more the last: 7 is cut to 5, which gives index 3. A
        // multiplier of 1 makes no sound.
        if (multi > 1) play(whole[std::min(multi, 5) - 2]);
    } else if (!m_combinations.empty()) {
        // With three clips, the matches of a move play 0, 1, 2, 2 and so on. The check for an
        // empty list above also keeps size() - 1 from wrapping around.
        playOneShot(m_combinations[std::min(m_currentComb++, m_combinations.size() - 1)]);
    }
}

}  // namespace ZQ::Match3
