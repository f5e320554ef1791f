/*
 * Panels around a slot machine that turn its events into texts and pictures: notices, the count of
 * free games, the boosters of the match-3 round, and the preview of a line under the pointer. The
 * three panels built on SlotPanel take the machine and its model when they are created, then sign
 * handlers for events. What they show is read from the model or the round at that moment, so an
 * event mostly says when to look again. The notice and the count of free games hear some of the
 * same events, and one may open as the other closes.
 */
#include "slots/ZQVSlotPanels.h"

#include "core/FilledText.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "slots/IMatch3Round.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotUtil.h"
#include "slots/ZQVSlotLines.h"
#include "slots/ZQWSlot.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVTweenBase.h"

namespace ZQ::Slot::Slots {

// m_slot is optional because onCreate() looks for the machine among the objects above when the
// template sets none.
static const auto panel =
    engine::Class<SlotPanel>("ZQ::Slot::Slots::SlotPanel").base<ZQVObject>().optional("m_slot", &SlotPanel::m_slot);
static const auto popup = engine::Class<ZQVSlotPopup>("ZQ::Slot::Slots::ZQVSlotPopup")
                              .base<SlotPanel>()
                              .inSomeTemplate("m_text", &ZQVSlotPopup::m_text)
                              .optional("m_backInfo", &ZQVSlotPopup::m_backInfo)
                              .optional("m_backWin", &ZQVSlotPopup::m_backWin)
                              .optional("m_backLose", &ZQVSlotPopup::m_backLose)
                              .operation("hidePopup", &ZQVSlotPopup::hidePopup)
                              .operation("bank", &ZQVSlotPopup::bank);
static const auto freegame = engine::Class<ZQVSlotFreegame>("ZQ::Slot::Slots::ZQVSlotFreegame")
                                 .base<SlotPanel>()
                                 .optional("m_txtFreespinCurrent", &ZQVSlotFreegame::m_txtFreespinCurrent)
                                 .optional("m_txtFreespinAll", &ZQVSlotFreegame::m_txtFreespinAll)
                                 .optional("m_txtMulti", &ZQVSlotFreegame::m_txtMulti)
                                 .optional("m_multi", &ZQVSlotFreegame::m_multi)
                                 .optional("m_txtWin", &ZQVSlotFreegame::m_txtWin);
static const auto boosters = engine::Class<ZQVSlotBoosters>("ZQ::Slot::Slots::ZQVSlotBoosters")
                                 .base<SlotPanel>()
                                 .inSomeTemplate("m_cellDel", &ZQVSlotBoosters::m_cellDel)
                                 .inSomeTemplate("m_line", &ZQVSlotBoosters::m_line)
                                 .inSomeTemplate("m_bomb", &ZQVSlotBoosters::m_bomb)
                                 .inSomeTemplate("m_lightning", &ZQVSlotBoosters::m_lightning)
                                 .inSomeTemplate("m_cellAny", &ZQVSlotBoosters::m_cellAny)
                                 .inSomeTemplate("m_steps", &ZQVSlotBoosters::m_steps)
                                 .inSomeTemplate("m_txtCellDel", &ZQVSlotBoosters::m_txtCellDel)
                                 .inSomeTemplate("m_txtLine", &ZQVSlotBoosters::m_txtLine)
                                 .inSomeTemplate("m_txtBomb", &ZQVSlotBoosters::m_txtBomb)
                                 .inSomeTemplate("m_txtLightning", &ZQVSlotBoosters::m_txtLightning)
                                 .inSomeTemplate("m_txtCellAny", &ZQVSlotBoosters::m_txtCellAny)
                                 .inSomeTemplate("m_txtSteps", &ZQVSlotBoosters::m_txtSteps)
                                 .field("m_glow", &ZQVSlotBoosters::m_glow);
static const auto cap = engine::Class<ZQVSlotCapOver>("ZQ::Slot::Slots::ZQVSlotCapOver")
                            .field("m_id", &ZQVSlotCapOver::m_id)
                            .operation("onPointerEnter", &ZQVSlotCapOver::onPointerEnter)
                            .operation("onPointerExit", &ZQVSlotCapOver::onPointerExit);

// Derived panels call this first, since their own set-up and handlers use m_slot and m_model. A
// machine set by the template takes precedence over one found above. With neither, m_model stays
// empty.
void SlotPanel::onCreate() {
    ZQVObject::onCreate();
    if (!m_slot) m_slot = object().findAbove<ZQWSlot>();
    if (m_slot) m_model = m_slot->m_modelSlot;
}

// eFreespinFirst and ePopupFreespinResult also reach ZQVSlotFreegame: the first opens both panels,
// the second opens this one for the result while the other one hides.
void ZQVSlotPopup::onCreate() {
    SlotPanel::onCreate();
    eventSign(ZQES::eBalanceLessBet, &ZQVSlotPopup::onBalanceLessBet);
    eventSign(ZQES::eBalanceLessWin, &ZQVSlotPopup::onBalanceLessWin);
    eventSign(ZQES::eFreespinFirst, &ZQVSlotPopup::onFreespinFirst);
    eventSign(ZQES::ePopupFreespinResult, &ZQVSlotPopup::onFeatureWin);
    eventSign(ZQES::eSpinStart, &ZQVSlotPopup::onSpinStart);
}

// Every notice goes through here. It hides the machine's lines, and hidePopup() brings them back,
// so the two methods must stay a pair. The background passed as back is switched on and the other
// ones off, which clears what the last notice left.
void ZQVSlotPopup::say(const std::string& text, engine::Object* back, bool button, float seconds) {
    m_slot->linesShow(false);
    show();
    engine::setText(m_text, text);
    if (const auto* way = object().find<engine::Button>()) way->object().setActive(button);
    for (const auto& other : {m_backInfo, m_backWin, m_backLose}) engine::setActive(other, other.get() == back);
    // The timer of an earlier notice must go first. Otherwise a notice of 10 seconds that is
    // replaced after 8 by one of 5 seconds would close the new one after only 2.
    cancelCalls();
    callLater(&ZQVSlotPopup::hidePopup, seconds);
}

/// A player who could pay their own bet has tried the highest one. There is no bet to lower then, so the text is
/// another one.
void ZQVSlotPopup::onBalanceLessBet(ZQEvent& e) {
    // With a chosen bet of 500, an event that carries 300 gives the text about too little money,
    // while 500 or more gives the one about the highest bet.
    const bool own = e.m_data.as<std::int64_t>(0) < m_model->betChosen();
    say(localizable(own ? "slots.not_enough_money" : "slots.not_enough_for_highest"), m_backInfo, true, 10);
}

void ZQVSlotPopup::onBalanceLessWin(ZQEvent&) {
    say(localizable("slots.not_enough_to_double"), m_backInfo, true, 10);
}

void ZQVSlotPopup::onFreespinFirst(ZQEvent&) {
    // #CR# becomes a line break, so each translation can choose where its text breaks. The button
    // is off here, and the notice goes after 5 seconds.
    say(filledText("slots.freespin_in", {{"#freespins#", std::to_string(m_model->freeroundAll())},
                                         {"#multi#", std::to_string(m_model->multiplicator())},
                                         {"#CR#", "\n"}}),
        m_backInfo, false, 5);
}

// A win of at least 1 is told on any machine, with its own words if the handle contains
// slots_snowqueen. Without a win only that machine says something. On the others nothing opens,
// and the lines stay as they are.
void ZQVSlotPopup::onFeatureWin(ZQEvent&) {
    const std::int64_t win = m_model->freeroundWin();
    const bool queen = m_model->handle().find("slots_snowqueen") != std::string::npos;
    if (win >= 1 && queen) {
        say(filledText("slots.say_queen_won", {{"#win#", ZQMSlotUtil::points(win, false)}}), m_backWin, false, 5);
    } else if (win >= 1) {
        say(filledText("slots.freespin_result", {{"#win#", ZQMSlotUtil::points(win, true)}, {"#CR#", "\n"}}), m_backWin,
            false, 5);
    } else if (queen) {
        say(localizable("slots.say_queen_lost"), m_backLose, false, 5);
    }
}

void ZQVSlotPopup::hidePopup() {
    // The timer and the start of a spin both lead here, often with no notice open. Leaving early
    // keeps such a call from switching the lines on when say() hasn't hidden them.
    if (isRetire() || !isShow()) return;
    m_slot->linesShow(true);
    hide();
    cancelCalls();
}

void ZQVSlotPopup::bank() {
    // Without a navigator the call does nothing.
    if (auto* navigator = ZQNavigatorBase::navigator()) navigator->gotoScene("ZQSBank");
}

void ZQVSlotFreegame::onCreate() {
    SlotPanel::onCreate();
    // Empties the texts, so that what the template holds isn't seen before the first counts
    // arrive.
    for (const auto& text : {m_txtFreespinCurrent, m_txtFreespinAll, m_txtMulti, m_txtWin}) engine::setText(text, "");
    eventSign(ZQES::eFreespinFirst, &ZQVSlotFreegame::onFreespinFirst);
    eventSign(ZQES::eFreespinResult, &ZQVSlotFreegame::onFreespinResult);
    eventSign(ZQES::eAnimPassive, &ZQVSlotFreegame::onAnimPassive);
    // The end of a bonus uses the same handler as eAnimPassive, because both need just the win
    // written again.
    eventSign(ZQES::eBonusEnd, &ZQVSlotFreegame::onAnimPassive);
    eventSign(ZQES::ePopupFreespinResult, &ZQVSlotFreegame::onPopupFreespinsResult);
    eventSign(ZQES::eSpinStart, &ZQVSlotFreegame::onSpinStart);
}

// For the fourth of 10 free games with multiplier 3 this writes 4, 10 and 3 and shows m_multi. It
// opens the panel too, so callers needn't do that first.
void ZQVSlotFreegame::showCounts(std::int64_t current) {
    show();
    if (current == 1) engine::setText(m_txtWin, "");  // it still shows the win of the last free games
    engine::setText(m_txtFreespinCurrent, std::to_string(current));
    engine::setText(m_txtFreespinAll, std::to_string(m_model->freeroundAll()));
    engine::setText(m_txtMulti, std::to_string(m_model->multiplicator()));
    engine::setActive(m_multi, m_model->multiplicator() > 1);
}

void ZQVSlotFreegame::onFreespinFirst(ZQEvent&) {
    showCounts(1);
}

// Picks what the panel shows after a result. The first round is left to onFreespinFirst(), which
// has written 1 already. A bet that doesn't follow a round closes the panel. In between, the
// current game is the total less freeround(): of 10 with 7 left it is 3, and with all 10 left the
// 0 is raised to 1.
void ZQVSlotFreegame::showOffered() {
    if (m_model->isActionFirstRound()) return;
    if (m_model->isActionBet() && !m_model->isActionPrevRound()) return hidePopup();
    if (!m_model->isActionBetAfterRound())
        return showCounts(std::max<std::int64_t>(1, std::int64_t{m_model->freeroundAll()} - m_model->freeround()));
    show();
    // After the last round the current number is made equal to the total, as in 10 of 10, by
    // copying the text that is already there.
    if (m_txtFreespinAll) engine::setText(m_txtFreespinCurrent, m_txtFreespinAll->text());
}

/// Hides the panel also if a paid spin begins and ePopupFreespinResult has never come.
void ZQVSlotFreegame::onSpinStart(ZQEvent&) {
    if (!m_model->isActionRound()) hidePopup();
}

void ZQVSlotFreegame::resume() {
    // The order matters: showWin() writes only while the panel is shown, and showOffered() is what
    // may show it. The check for a total above 0 prevents a display such as 1 of 0.
    if (m_model->freeroundAll() > 0) showOffered();
    showWin();
}

void ZQVSlotFreegame::showWin() {
    if (isShow()) engine::setText(m_txtWin, ZQMSlotUtil::points(m_model->freeroundWin(), true));
}

void ZQVSlotFreegame::hidePopup() {
    if (isRetire() || !isShow()) return;
    hide();
    cancelCalls();
}

// The reference is weak and the cast is made anew on each call, so the result is null once the
// object is gone or if it isn't a match-3 round. Callers check it before use.
const IMatch3Round* ZQVSlotBoosters::round() const {
    return dynamic_cast<const IMatch3Round*>(match3_.get());
}

void ZQVSlotBoosters::onCreate() {
    SlotPanel::onCreate();
    match3_ = m_slot ? m_slot->m_match3Bonus : nullptr;
    // A machine without a match-3 round switches the whole panel off and signs no events.
    if (!round()) return object().setActive(false);
    boosterSet();
    eventSign(ZQES::eBoosterAddAnim, &ZQVSlotBoosters::onBoosterAddAnim);
    // Each of these may change the coin or the boosters held, so they share one handler that
    // redraws all six.
    for (const char* event : {ZQES::eSpinStart, ZQES::eBetChange, ZQES::eMatch3BonusResult, ZQES::eMatch3GambleResult})
        eventSign(event, &ZQVSlotBoosters::onChange);
}

// Ids begin at 1, so id 3 is all[2], the bomb. The order here must match the one in count(), or a
// number would stand beside the wrong picture. Other ids give null.
engine::Image* ZQVSlotBoosters::image(std::int32_t id) const {
    const engine::WeakRef<engine::Image> all[] = {m_cellDel, m_line, m_bomb, m_lightning, m_cellAny, m_steps};
    return id >= 1 && id <= 6 ? all[id - 1].get() : nullptr;
}

engine::Text* ZQVSlotBoosters::count(std::int32_t id) const {
    const engine::WeakRef<engine::Text> all[] = {m_txtCellDel,   m_txtLine,    m_txtBomb,
                                                 m_txtLightning, m_txtCellAny, m_txtSteps};
    return id >= 1 && id <= 6 ? all[id - 1].get() : nullptr;
}

void ZQVSlotBoosters::boosterSet() {
    if (!round()) return;
    for (std::int32_t id = 1; id <= 6; ++id) {
        // With coin 3, boosters 1 to 3 are open. One of them that is held shows its count and the
        // default colour, and one that isn't held gets m_glow. Boosters 4 to 6 are faint and show
        // no count, even if the player holds some.
        const bool open = m_model->coinCurrent() >= id;
        const std::int32_t held = round()->boosterCount(id);
        const bool usable = open && held >= 1;
        engine::setText(count(id), usable ? std::to_string(held) : "");
        engine::Image* picture = image(id);
        if (!picture) continue;
        picture->setColor(usable ? engine::Color{} : open ? m_glow : engine::Color{1, 1, 1, 0.35f});
        // 0.43 is also the size at which the animation in onBoosterAddAnim() ends, so the two
        // values must change together.
        if (usable) picture->transform().setScale(engine::Vec3(0.43f));
    }
}

/// The booster's image shrinks, shines and grows. Then its count goes up by one.
void ZQVSlotBoosters::onBoosterAddAnim(ZQEvent& e) {
    // The combination is shared with the steps below, which still need it after the event is over.
    // An id outside 1 to 6, or a picture without a ZQVObject to move it, ends the matter here.
    const auto comb = e.m_data.share<ZQMSlotSpinResultComb>();
    engine::Image* picture = comb ? image(comb->boosterId()) : nullptr;
    auto* moved = picture ? picture->get<ZQVObject>() : nullptr;
    if (!moved) return;
    const auto scale = [](ZQVObject& o, float to, float delay) {
        o.scaleTo(to, to, 0.3f, delay, ZQVTweenMethod::EaseInOut);
    };
    // The panel is held weakly, as it may be gone by the time the last step writes the count.
    moved->onScaleEnd = [=, self = engine::WeakRef(this)](ZQVObject& o) {
        if (auto* shining = o.get<engine::Image>()) shining->setColor({});
        o.onScaleEnd = [=](ZQVObject& o) {
            o.onScaleEnd = [=](ZQVObject& o) {
                o.onScaleEnd = nullptr;
                if (self) engine::setText(self->count(comb->boosterId()), std::to_string(comb->boosters()));
            };
            scale(o, 0.43f, 0);
        };
        scale(o, 0.8f, 0);
    };
    // The first step waits 0.5 seconds and shrinks to 0.3. With two more steps of 0.3 seconds, to
    // 0.8 and then to 0.43, the whole takes about 1.4 seconds.
    scale(*moved, 0.3f, 0.5f);
}

void ZQVSlotCapOver::engineStart() {
    m_lines = object().findAbove<ZQVSlotLines>();
}

void ZQVSlotCapOver::onPointerEnter() {
    // No preview starts while the reels turn or stop.
    if (m_lines && m_lines->m_slot && !m_lines->m_slot->isSpinOrStopping()) m_lines->showLineNormal(m_id);
}

void ZQVSlotCapOver::onPointerExit() {
    // There is no check for a spin here, so a preview that was opened before the spin began is
    // still removed when the pointer leaves.
    if (m_lines) m_lines->deleteLinesNormal();
}

}  // namespace ZQ::Slot::Slots
