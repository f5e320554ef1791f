/*
 * Turns raw touches into taps and swipes. An active object passes its touches to its owner first,
 * and touchesEnded() then tells a tap by the time and point that touchesBegan() stored. The
 * recognizer measures from a start point of its own; moving and lifting both go through fire(),
 * which asks isSwipe() and calls the target.
 */
#include "game/table/ZQVActiveObject.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "game/table/ZQVGame.h"

static const auto declaration =
    engine::Class<ZQVActiveObject>("ZQ::Game::Common::ZQVActiveObject").base<ZQVGameObject>();

namespace ZQ::Game::Common {

void ZQVActiveObject::touchesBegan(Point point) {
    if (!m_active) return;
    if (m_owner) {
        // Taken before bringToFront() changes the order of the subviews.
        m_index = m_owner->indexOfSubview(this);
        m_owner->touchesBegan(*this, point);
    }
    bringToFront();
    m_now = ZQCommon::now();
    m_lastTouch = point;
}

void ZQVActiveObject::touchesMoved(Point point) {
    if (m_active && m_owner) m_owner->touchesMoved(*this, point);
}

void ZQVActiveObject::touchesEnded(Point point) {
    if (!m_active) return;
    // The owner's handler may destroy this object, so self is tested before a member is read
    // again.
    const engine::WeakRef<ZQVActiveObject> self(this);
    if (m_owner) m_owner->touchesEnded(*this, point);
    if (!self || ZQCommon::now() - m_now > 999) return;
    const Point moved = glm::abs(point - m_lastTouch);
    // A tap stays below 50 on both axes: (30, 49) counts, (50, 0) doesn't.
    if (moved.x >= 50 || moved.y >= 50) return;
    m_now = 0;
    m_lastTouch = Point(0);
    onTouch();
}

void ZQVActiveObject::touchesCancelled(Point point) {
    if (m_active && m_owner) m_owner->touchesCancelled(*this, point);
}

bool ZQVActiveObject::hitTest(engine::Vec3 point) const {
    return hitTestAux(point * ZQApplication::app()->scale());
}

bool ZQVActiveObject::hitTestAux(engine::Vec3 point) const {
    if (!m_active) return false;
    const engine::Vec3 local = transform().localPoint(point);
    const engine::Vec2 half = transform().size() / 2.0f;
    // Measured from the centre, edges included: a 100 by 60 view takes x from -50 to 50.
    return std::abs(local.x) <= half.x && std::abs(local.y) <= half.y;
}

void ZQVSvipeGestureRecognizer::touchesBegan(Point point) {
    startTouchPosition1 = point;
    startTouchTime = ZQCommon::now();
}

ZQVSvipeGestureRecognizer::Swipe ZQVSvipeGestureRecognizer::fire(Point point) {
    static constexpr struct {
        const char* log;
        void (ZQVActiveObject::*operation)();
    } swipes[] = {{"swipe down", &ZQVActiveObject::swipeDown},
                  {"swipe up", &ZQVActiveObject::swipeUp},
                  {"swipe left", &ZQVActiveObject::swipeLeft},
                  {"swipe right", &ZQVActiveObject::swipeRight}};
    const Swipe swipe = isSwipe(point);
    if (swipe != None) {
        logMsg(swipes[swipe - 1].log);
        // None is 0, so swipe - 1 finds the row; the rows must keep the enum's order.
        if (auto* target = m_target.get()) (target->*swipes[swipe - 1].operation)();
    }
    return swipe;
}

void ZQVSvipeGestureRecognizer::touchesMoved(Point point) {
    if (fire(point) != None) m_localSwipeActive = true;
    if (m_newSwipe && ZQCommon::now() - startTouchTime > 700) touchesBegan(point);
    m_newSwipe = false;
}

void ZQVSvipeGestureRecognizer::touchesEnded(Point point) {
    // Comes before the flag is cleared, so a swipe already recognised while moving isn't reported
    // twice.
    fire(point);
    m_localSwipeActive = false;
    startTouchTime = 0;
}

ZQVSvipeGestureRecognizer::Swipe ZQVSvipeGestureRecognizer::isSwipe(Point point) const {
    if (m_localSwipeActive) return None;
    const auto* app = ZQApplication::app();
    const float factor = app && app->isPhone() ? 1.0f : 1.5f;
    const Point way = point - startTouchPosition1, size = glm::abs(way);
    const std::int64_t time = ZQCommon::now() - startTouchTime;
    const Swipe across = way.x > 0 ? Right : Left, along = way.y < 0 ? Down : Up;
    if (m_isRound) {
        // Compares squared lengths. 60 * 60 / 2 is 1800, a way of about 42 on a phone; the factor
        // 1.5 makes it 2700, or about 52.
        const bool far = glm::dot(way, way) >= factor * (SWIPE_DRAG_HORIZ_MIN * SWIPE_DRAG_HORIZ_MIN / 2);
        return !far || time > 399 ? None : size.x > size.y ? across : along;
    }
    const auto straight = [&](float with, float against) {
        // On a phone (70, -20) within 699 passes as a swipe to the right, while (70, 80) fails
        // because it leans the other way.
        return with >= factor * SWIPE_DRAG_HORIZ_MIN && against <= SWIPE_DRAG_VERT_MAX && against < with && time <= 699;
    };
    if (m_isVertical) return straight(size.y, size.x) ? along : None;
    return straight(size.x, size.y) ? across : None;
}

}  // namespace ZQ::Game::Common
