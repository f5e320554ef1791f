/*
 * Shows one large title at a time over a shadow. pop() grows the title, then popOut() waits,
 * shrinks and hides it, and sends the event named in Pop::end. The board's animations continue on
 * these events, so pop() sends the event at once if the title doesn't exist. m_current is the
 * title shown last, and pop(), popOut(), end() and paid() all work on it.
 */
#include "match3/ZQVMatch3Title.h"

#include <algorithm>

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "match3/Match3Model.h"
#include "match3/Match3Window.h"
#include "ui/Celebration.h"
#include "ui/EntranceAnimation.h"
#include "ui/ZQVTweenBase.h"

namespace ZQ::Match3 {

static const auto declaration = engine::Class<ZQVMatch3Title>("ZQ::Match3::ZQVMatch3Title")
                                    .base<ZQVObject>()
                                    .field("m_titles", &ZQVMatch3Title::m_titles)
                                    .field("m_shadow", &ZQVMatch3Title::m_shadow)
                                    .inSomeTemplate("m_gamewin", &ZQVMatch3Title::m_gamewin)
                                    .optional("m_gameover", &ZQVMatch3Title::m_gameover)
                                    .optional("m_youwin", &ZQVMatch3Title::m_youwin)
                                    .optional("m_bigwin", &ZQVMatch3Title::m_bigwin)
                                    .optional("m_megawin", &ZQVMatch3Title::m_megawin)
                                    .optional("m_celebration", &ZQVMatch3Title::m_celebration)
                                    .optional("m_sum", &ZQVMatch3Title::m_sum)
                                    .optional("m_chestisdown", &ZQVMatch3Title::m_chestisdown);

void ZQVMatch3Title::onCreate() {
    ZQVObject::onCreate();
    m_match3 = m_context.as<Match3Window>();
    if (!m_match3 || !m_match3->model()) return;
    for (const auto& title : m_titles)
        if (title) title->hide();
    for (const auto& title : {m_shadow, m_gamewin, m_gameover, m_youwin, m_bigwin, m_megawin, m_chestisdown})
        if (title) title->hide();
    const ZQEM& events = m_match3->model()->events();
    eventSign(events.eAnimProgressMulti, &ZQVMatch3Title::onAnimProgressMulti);
    eventSign(events.eAnimWin, &ZQVMatch3Title::onAnimWin);
    eventSign(events.eAnimChestTitle, &ZQVMatch3Title::onAnimChestTitle);
    eventSign(events.eAnimTurnEnd, &ZQVMatch3Title::onAnimTurnEnd);
}

void ZQVMatch3Title::pop(const engine::WeakRef<ZQVObject>& title, ZQVMatch3Sounds::Clip sound, const Pop& pop) {
    // Played before the title is checked, so a missing title still has its sound.
    if (sound) m_match3->sounds()->play(sound);
    if (!title || title->isRetire()) return void(eventSend(pop.end));
    if (m_current && m_current != title) m_current->hide();
    m_current = title;
    // Each new title starts without the celebration and the sum. Whoever wants them must therefore
    // set them after pop(), as titleShow() and paid() do.
    if (m_celebration) m_celebration->object().setActive(false);
    engine::setText(m_sum, "");
    title->show();
    m_shadow->show();
    title->scaleTo(0.2f, 0.2f);
    m_shadow->alphaTo(0, 0, 0);
    m_shadow->alphaTo(1, 0.4f, 0);
    // The settings are captured by value, because the caller's object is gone by the time the
    // title has grown.
    title->onScaleEnd = [this, pop](ZQVObject&) { popOut(pop); };
    title->scaleTo(1, 1, 0.4f, 0, ZQVTweenMethod::EaseInOut);
}

void ZQVMatch3Title::popOut(const Pop& pop) {
    m_current->onScaleEnd = [this, end = pop.end](ZQVObject& gone) {
        gone.onScaleEnd = nullptr;
        gone.hide();
        m_shadow->hide();
        eventSend(end);
    };
    // The shadow has its own timing. Unless a caller sets shadowDelay, it takes the value of
    // delay, so both start to go together.
    m_shadow->alphaTo(0, pop.shadowOut, pop.shadowDelay);
    m_current->scaleTo(0.1f, 0.1f, pop.out, pop.delay,
                       pop.bounces ? ZQVTweenMethod::BounceOut : ZQVTweenMethod::EaseInOut);
}

void ZQVMatch3Title::end() {
    if (!m_current) return;
    // Without its handler the running tween can no longer start popOut() or send the end event, so
    // a title that is ended early sends nothing.
    m_current->onScaleEnd = nullptr;
    m_current->hide();
    m_shadow->hide();
}

void ZQVMatch3Title::onAnimChestTitle(ZQEvent&) {
    // The end of this title starts the next step: eAnimChestScore makes the chest's number rise
    // and plays its sound.
    pop(m_chestisdown, &ZQVMatch3Sounds::chest_is_down,
        {.delay = stay(), .end = m_match3->model()->events().eAnimChestScore});
}

void ZQVMatch3Title::onAnimWin(ZQEvent&) {
    // In the stand-alone game the title stays 1.5 seconds, so the shadow begins to fade 0.1
    // seconds earlier. In a slot machine's round both take 1.4.
    pop(m_gamewin, nullptr, {.delay = stay(), .shadowDelay = 1.4f, .end = m_match3->model()->events().eAnimWinEnd});
}

void ZQVMatch3Title::onAnimProgressMulti(ZQEvent& e) {
    const Match3Model& model = *m_match3->model();
    const std::string& end = model.events().eAnimProgressMultiEnd;
    // The event carries the multiplier: 4 gives index 0 and 5 gives index 1. Anything smaller, or
    // no value at all, wraps around to a huge index and fails the range check below.
    const auto index = static_cast<std::size_t>(e.m_data.as<std::int64_t>(0) - 4);
    // Once the stand-alone game has no steps left, this title is skipped in favour of the result.
    // The end event is still sent, because the animation waits for it.
    if ((m_gameover && model.m_step < 1) || index >= m_titles.size()) return void(eventSend(end));
    // A higher multiplier stays longer: 0.6 seconds if m_multi is 4, 0.7 if it is 5.
    pop(m_titles[index], index ? &ZQVMatch3Sounds::fantastic : &ZQVMatch3Sounds::excellent,
        {.delay = static_cast<float>(model.m_multi) * 0.1f + 0.2f, .end = end});
}

void ZQVMatch3Title::onAnimTurnEnd(ZQEvent&) {
    // Only the stand-alone game has m_gameover, so a slot machine's round ends without a result
    // title.
    if (m_gameover && !m_match3->model()->m_step) callLater(&ZQVMatch3Title::titleShow, 0.6f);
}

void ZQVMatch3Title::titleShow() {
    const Match3Model& model = *m_match3->model();
    // The result depends on how many times the goal was reached. A win of 500 with 200 needed
    // gives 2.5: the big win's title, win2, and a celebration at 2.5 / 3, about 0.83. From 3 times
    // on it is at its full strength of 1.
    const double times = model.win() / model.pointsToWin();
    if (times >= 1) {
        pop(times >= 3   ? m_megawin
            : times >= 2 ? m_bigwin
                         : m_youwin,
            times >= 3   ? &ZQVMatch3Sounds::win3
            : times >= 2 ? &ZQVMatch3Sounds::win2
                         : &ZQVMatch3Sounds::win1,
            {.out = 0.3f, .delay = 1.7f, .shadowOut = 0.3f, .end = eTitleShowEnd});
        // Must follow pop(), which switches the celebration off.
        if (m_celebration) m_celebration->begin(static_cast<float>(std::min(times, 3.0) / 3));
    } else {
        pop(m_gameover, &ZQVMatch3Sounds::game_over,
            {.out = 0.5f, .shadowOut = 0.3f, .bounces = true, .end = eTitleShowEnd});
    }
}

void ZQVMatch3Title::paid(const std::string& sum) {
    // A scale of exactly 1 means that the title has grown and not yet begun to shrink. Then
    // popOut() starts its wait anew. A title that is still growing, shrinking or already hidden is
    // shown from the beginning.
    if (m_current && m_current->object().active() && m_current->transform().scale().x == 1)
        popOut({.out = 0.3f, .delay = 1.3f, .shadowOut = 0.3f, .end = eTitleShowEnd});
    else
        titleShow();
    // Set last, because titleShow() clears the sum through pop().
    engine::setText(m_sum, sum);
    if (m_sum) EntranceAnimation::popIn(m_sum->object(), 1.9f, 1);
}

}  // namespace ZQ::Match3
