/*
 * Drives two bars from the board's animation events: the multiplier of the match that goes off,
 * and the points on the way to the goal. Both views sign their events in onCreate(), and only if
 * their context is a window with a model. The points view keeps its own running sum, which grows
 * match by match while the animations play, and is capped by what the model has already counted.
 * When that sum crosses the goal it sends eAnimWin.
 */
#include "match3/ZQVMatch3Progress.h"

#include <algorithm>
#include <cmath>

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "match3/Match3Model.h"
#include "match3/Match3Window.h"
#include "match3/ZQVMatch3Title.h"
#include "ui/ZQVTweenBase.h"

namespace ZQ::Match3 {

static const auto progress = engine::Class<ZQVMatch3Progress>("ZQ::Match3::ZQVMatch3Progress")
                                 .base<ZQVObject>()
                                 .field("m_scaler", &ZQVMatch3Progress::m_scaler)
                                 .field("m_multies", &ZQVMatch3Progress::m_multies);
static const auto progressWin = engine::Class<ZQVMatch3ProgressWin>("ZQ::Match3::ZQVMatch3ProgressWin")
                                    .base<ZQVObject>()
                                    .field("m_txtPoints", &ZQVMatch3ProgressWin::m_txtPoints)
                                    .field("m_txtGoal", &ZQVMatch3ProgressWin::m_txtGoal)
                                    .field("m_cursor", &ZQVMatch3ProgressWin::m_cursor)
                                    .field("m_animCursor", &ZQVMatch3ProgressWin::m_animCursor)
                                    .field("m_animBack", &ZQVMatch3ProgressWin::m_animBack)
                                    .field("m_backs", &ZQVMatch3ProgressWin::m_backs);

// The multiplier.

void ZQVMatch3Progress::onCreate() {
    ZQVObject::onCreate();
    hideProgress();
    const auto* window = m_context.as<Match3Window>();
    if (!window || !window->model()) return;
    const ZQEM& events = window->model()->events();
    eventSign(events.eAnimCombStart, &ZQVMatch3Progress::onAnimCombStart);
    eventSign(events.eAnimProgressMultiEnd, &ZQVMatch3Progress::onHide);
    eventSign(events.eAnimChestTitle, &ZQVMatch3Progress::onHide);
}

void ZQVMatch3Progress::hideProgress() {
    hide();
    for (const auto& mark : m_multies)
        if (mark) mark->hide();
}

void ZQVMatch3Progress::onAnimCombStart(ZQEvent& e) {
    if (const auto* comb = e.m_data.as<ZQMMatch3Combination>()) animTo(comb->multiAsFloat());
}

void ZQVMatch3Progress::animTo(float multi) {
    hideProgress();
    // A multiplier below 1 leaves everything hidden, because hideProgress() has already run.
    if (multi < 1) return;
    multi = std::min(multi, 5.f);
    const auto whole = static_cast<std::size_t>(multi);
    show();
    // At exactly 1 the bar would have no width, so the scaler is switched off.
    m_scaler->setActive(multi > 1);
    // The right anchor maps 1 to 5 onto 0 to 1: a multiplier of 3 gives (3 - 1) * 0.25 = 0.5, half
    // of the bar.
    m_scaler->transform().setAnchors(m_scaler->transform().anchorMin(), {(multi - 1) * 0.25f, 1});
    // The marks begin at 2, so 3.5 has the whole part 3 and takes m_multies[1]. A whole part of 1,
    // or one beyond the list, has no mark.
    ZQVObject* mark = whole > 1 && whole - 2 < m_multies.size() ? m_multies[whole - 2].get() : nullptr;
    if (!mark) return;
    mark->show();
    // Only an exact whole number makes its mark pulse. For 3.5 the mark of 3 is just shown.
    if (multi != static_cast<float>(whole)) return;
    mark->scaleTo(0.2f, 0.2f);
    mark->onScaleEnd = [](ZQVObject& grown) {
        // Cleared before the mark shrinks to 0.6, or the end of that tween would call this handler
        // again.
        grown.onScaleEnd = nullptr;
        grown.scaleTo(0.6f, 0.6f, 0.1f, 0, ZQVTweenMethod::EaseInOut);
    };
    mark->scaleTo(1, 1, 0.25f, 0, ZQVTweenMethod::EaseInOut);
}

// The points that the player needs.

void ZQVMatch3ProgressWin::onCreate() {
    ZQVObject::onCreate();
    // The anchors from the layout are the cursor's place at zero points. showPoints() adds its
    // offset to them and not to the present anchors, so repeated calls don't add up.
    m_cursorAnchorMin = m_cursor->transform().anchorMin();
    m_cursorAnchorMax = m_cursor->transform().anchorMax();
    const auto* window = m_context.as<Match3Window>();
    if (!window || !window->model()) return;
    m_model = window->model();
    // Needs m_model, because showPoints() asks it for the goal.
    reset();
    const ZQEM& events = m_model->events();
    eventSign(events.eAnimCombStart, &ZQVMatch3ProgressWin::onAnimCombStart);
    eventSign(events.eAnimTurnEnd, &ZQVMatch3ProgressWin::onAnimTurnEnd);
    eventSign(ZQVMatch3Title::eTitleShowEnd, &ZQVMatch3ProgressWin::onTitleShowEnd);
}

void ZQVMatch3ProgressWin::reset() {
    m_points = 0;
    showPoints();
}

// Takes over the model's whole win at once. Unlike onAnimCombStart(), it sends no eAnimWin, even
// if the goal is already reached.
void ZQVMatch3ProgressWin::pointsSet() {
    m_points = m_model->win();
    showPoints();
}

void ZQVMatch3ProgressWin::showPoints() {
    const double needed = m_model->pointsToWin();
    const bool isReached = needed > 0 && m_points >= needed;
    // The goal lies in the middle of the bar. With 200 needed, 100 points give 0.25, 300 give
    // 0.75, and 400 or more give 1. Without a goal the cursor stays at the start.
    const auto climbed = static_cast<float>(needed > 0 ? std::min(m_points / needed, 2.0) / 2 : 0);
    m_cursor->transform().setAnchors(m_cursorAnchorMin + engine::Vec2(climbed, 0),
                                     m_cursorAnchorMax + engine::Vec2(climbed, 0));
    // In each half of the bar, the cursor's pivot moves from its left to its right edge, which keeps the cursor inside
    // that half. The goal's text stands in the other half.
    m_cursor->transform().setPivot({isReached ? climbed * 2 - 1 : climbed * 2, 0.5f});
    // The absolute value drops the sign that an earlier call left, so the text can change sides
    // any number of times.
    const engine::Vec2 beside = glm::abs(m_txtGoal->transform().anchoredPosition());
    m_txtGoal->transform().setAnchoredPosition(isReached ? -beside : beside);
    m_txtGoal->align = isReached ? engine::Align::Right : engine::Align::Left;
    m_txtPoints->setText(Match3Window::points(m_points));
    m_animCursor->setActive(isReached);
    m_animBack->setActive(isReached);
    for (const auto& back : m_backs)
        if (back) back->setColor(isReached ? engine::Color{} : engine::Color{0.7f, 0.7f, 0.7f, 1});
}

void ZQVMatch3ProgressWin::onAnimCombStart(ZQEvent& e) {
    const auto* comb = e.m_data.as<ZQMMatch3Combination>();
    if (!comb) return;
    const double before = m_points, needed = m_model->pointsToWin();
    // The model may count less than the sum of the matches shown, so its win is the upper limit:
    // 40 points plus 2 * 30 would be 100, but with a win of 90 the bar stops at 90.
    m_points = std::min(m_points + m_model->m_price * comb->score(), m_model->win());
    showPoints();
    // Sent only by the match that crosses the goal. With 200 needed, a step from 180 to 210 sends
    // it, and the next match, which starts at 210, doesn't.
    if (needed > 0 && before < needed && m_points >= needed) eventSend(m_model->events().eAnimWin);
}

void ZQVMatch3ProgressWin::onAnimTurnEnd(ZQEvent&) {
    m_txtPoints->setText(Match3Window::points(m_model->win()));
}

}  // namespace ZQ::Match3
