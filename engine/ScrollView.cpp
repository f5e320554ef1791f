#include "engine/ScrollView.h"

#include <cmath>

#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/TextInput.h"
#include "engine/World.h"

namespace engine {
namespace {

constexpr float wheelStep = 120;      // units for a notch
constexpr float longestDelta = 0.1f;  // seconds; a longer frame counts as this, so that it flings nothing away
constexpr float still = 1;            // units a second
constexpr float fast = 100, slow = 25;
constexpr float exact = 0.01f;  // units; smaller differences come from rounding
constexpr float least = 1;      // units; if less than this is out of view, nothing can be dragged

/// How far the content follows a finger that pulls it `over` beyond its end.
float rubber(float over, float view) {
    if (view <= 0) return 0;
    return (1 - 1 / (std::abs(over) * 0.55f / view + 1)) * view * (over < 0 ? -1.f : 1.f);
}

}  // namespace

static const auto declaration = Class<ScrollView>("engine::ScrollView")
                                    .optional("content", &ScrollView::content)
                                    .optional("viewport", &ScrollView::viewport)
                                    .field("horizontal", &ScrollView::horizontal)
                                    .field("vertical", &ScrollView::vertical)
                                    .field("inertia", &ScrollView::inertia)
                                    .field("movement", &ScrollView::movement)
                                    .field("elasticity", &ScrollView::elasticity)
                                    .field("deceleration", &ScrollView::deceleration)
                                    .field("sensitivity", &ScrollView::sensitivity);

Rect ScrollView::viewRect() const {
    return (viewport ? viewport->transform() : transform()).rect();
}

/// The content's rectangle as the view sees it. Content smaller than the view counts as large as the view, and is held
/// by its pivot.
Rect ScrollView::contentRect() const {
    const Rect view = viewRect();
    Rect rect = content->transform().boundsIn(viewport ? viewport->transform() : transform());
    const Vec2 pivot = content->transform().pivot();
    if (const float room = view.width - rect.width; room > 0) rect.x -= room * pivot.x, rect.width = view.width;
    if (const float room = view.height - rect.height; room > 0) rect.y -= room * pivot.y, rect.height = view.height;
    return rect;
}

bool ScrollView::hasMore() const {
    if (!content) return false;
    const Rect view = viewRect(), rect = contentRect();
    return (horizontal && rect.width > view.width + least) || (vertical && rect.height > view.height + least);
}

Vec2 ScrollView::overshoot(Vec2 by) const {
    Vec2 back(0);
    if (!content) return back;
    const Rect view = viewRect(), rect = contentRect();
    const float left = rect.x + by.x, right = rect.right() + by.x, bottom = rect.y + by.y, top = rect.top() + by.y;
    if (horizontal) back.x = left > view.x ? view.x - left : right < view.right() ? view.right() - right : 0;
    if (vertical) back.y = top < view.top() ? view.top() - top : bottom > view.y ? view.y - bottom : 0;
    for (int axis = 0; axis < 2; ++axis)
        if (std::abs(back[axis]) < exact) back[axis] = 0;
    return back;
}

void ScrollView::moveTo(Vec2 position) {
    const Vec2 now = content->transform().anchoredPosition();
    content->transform().setAnchoredPosition({horizontal ? position.x : now.x, vertical ? position.y : now.y});
}

Vec2 ScrollView::normalizedPosition() const {
    Vec2 position(0);
    if (!content) return position;
    const Rect view = viewRect(), rect = contentRect();
    const Vec2 hidden(rect.width - view.width, rect.height - view.height);
    if (hidden.x > 0) position.x = (view.x - rect.x) / hidden.x;
    if (hidden.y > 0) position.y = (view.y - rect.y) / hidden.y;
    return position;
}

void ScrollView::setNormalizedPosition(Vec2 position) {
    if (!content) return;
    world().updateLayouts();  // what was just added to the content counts
    const Rect view = viewRect(), rect = contentRect();
    const Vec2 hidden(rect.width - view.width, rect.height - view.height);
    const Vec2 by = Vec2(view.x, view.y) - position * hidden - Vec2(rect.x, rect.y);
    moveTo(content->transform().anchoredPosition() + by);
    velocity_ = Vec2(0);
}

Vec2 ScrollView::pointIn(const PointerEvent& event) const {
    return Vec2((viewport ? viewport->transform() : transform()).localPoint(Vec3(event.at, 0)));
}

/// Springing back from beyond an end doesn't count: the player already sees the place that they want.
bool ScrollView::isFlinging() const {
    const Vec2 back = overshoot(Vec2(0));
    return (back.x == 0 && std::abs(velocity_.x) > fast) || (back.y == 0 && std::abs(velocity_.y) > fast);
}

ScrollView* ScrollView::around(const Object& object) {
    for (const Object* above = object.parent(); above; above = above->parent())
        if (auto* page = above->get<ScrollView>(); page && page->running() && page->vertical && page->content &&
                                                   page->contentRect().height > page->viewRect().height + exact)
            return page;
    return nullptr;
}

bool ScrollView::take(const Object& from, PointerEvent& event) {
    for (Object* above = from.parent(); above; above = above->parent())
        if (auto* page = above->get<ScrollView>(); page && page->running()) {
            event.dragged = above;
            page->dragReady(event);
            return true;
        }
    return false;
}

void ScrollView::claim(PointerEvent& event) {
    const Vec2 way = glm::abs(event.at - event.press);
    // A drag to the side stays with the control that has taken the press.
    if (event.pressed && way.x >= way.y) return;
    event.dragged = &object();
    dragBegin(event);
}

/// If all is in view, only a scroll view further up can want the drag. If there is none, a press may wander further and
/// still counts.
void ScrollView::dragReady(PointerEvent& event) {
    if (!event.primary) return;
    event.stops = isFlinging();
    stop();
    if (hasMore()) return;
    for (Object* above = object().parent(); above; above = above->parent()) {
        auto* page = above->get<ScrollView>();
        if (!page || !page->running() || !page->hasMore()) continue;
        event.dragged = above;
        return page->dragReady(event);
    }
    event.wanders = true;
}

void ScrollView::dragBegin(PointerEvent& event) {
    if (!event.primary || !content) return;
    dragging_ = true;
    pressedAt_ = pointIn(event);
    startedAt_ = content->transform().anchoredPosition();
}

void ScrollView::drag(PointerEvent& event) {
    if (!dragging_ || !event.primary || !content) return;
    Vec2 position = startedAt_ + pointIn(event) - pressedAt_;
    const Vec2 back = overshoot(position - content->transform().anchoredPosition());
    position += back;
    if (movement == Movement::Elastic) {
        const Rect view = viewRect();
        position -= Vec2(rubber(back.x, view.width), rubber(back.y, view.height));
    }
    moveTo(position);
}

void ScrollView::dragEnd(PointerEvent& event) {
    if (event.primary) dragging_ = false;
}

void ScrollView::scroll(PointerEvent& event) {
    if (!content) return;
    Vec2 by = event.scrolled * Vec2(-1);
    if (horizontal && !vertical && by.x == 0) by.x = -by.y;
    by *= wheelStep * sensitivity;
    stop();
    moveTo(content->transform().anchoredPosition() + by + overshoot(by));
}

void ScrollView::engineEnabled() {
    if (content) last_ = content->transform().anchoredPosition();
}

void ScrollView::engineDisabled() {
    dragging_ = false;
    stop();
}

/// The content may depend on the height that is seen. A keyboard on the screen takes half of it, so the text input that
/// the player is typing in comes back into view.
void ScrollView::engineResized() {
    if (content) world().layoutChanged(*content);
    if (vertical) callLater(&ScrollView::showWriting, 0);  // the content has not been laid out yet
}

void ScrollView::showWriting() {
    const Object* focused = input().focused();
    const TextInput* line = focused ? focused->get<TextInput>() : nullptr;
    if (!content || !line || !line->editing() || !focused->isBelow(content)) return;
    const Transform& window = viewport ? viewport->transform() : transform();
    const Rect view = viewRect();
    Rect shown = line->transform().boundsIn(window);
    if (shown.height > view.height) {  // the caret's line then, with room around it
        const Rect caret = line->caretPlace().boundsIn(window);
        shown = Rect{caret.x, caret.y - caret.height / 2, caret.width, caret.height * 2}.cut(shown);
    }
    const Vec2 by(0, std::min(std::max(view.y - shown.y, 0.f), view.top() - shown.top()));
    stop();
    moveTo(content->transform().anchoredPosition() + by + overshoot(by));
}

void ScrollView::engineLateUpdate() {
    const float delta = std::min(world().realDelta(), longestDelta);
    if (!content || delta <= 0) return;
    const Vec2 before = content->transform().anchoredPosition();
    if (!dragging_) {
        Vec2 position = before;
        const Vec2 back = overshoot(Vec2(0));
        for (int axis = 0; axis < 2; ++axis) {
            float& velocity = velocity_[axis];
            if (movement == Movement::Elastic && back[axis] != 0) {
                const float target = before[axis] + back[axis];
                position[axis] = smoothDamp(before[axis], target, velocity, elasticity, delta);
                if (std::abs(velocity) < still) {
                    velocity = 0;
                    if (std::abs(target - position[axis]) < still) position[axis] = target;
                }
            } else if (inertia) {
                velocity *= std::pow(deceleration, delta);
                if (std::abs(velocity) < still) velocity = 0;
                position[axis] += velocity * delta;
            } else {
                velocity = 0;
            }
        }
        if (movement == Movement::Clamped) {
            const Vec2 stopped = overshoot(position - before);
            position += stopped;
            for (int axis = 0; axis < 2; ++axis)
                if (stopped[axis] != 0) velocity_[axis] = 0;
        }
        if (glm::length(velocity_) > slow) input().movesView();  // it still moves because of the player's drag
        moveTo(position);
    } else {
        if (inertia) velocity_ = glm::mix(velocity_, (before - last_) / delta, std::min(1.f, delta * 10));
        // A finger never pulls the content this far beyond its end, so the content has become shorter during the drag.
        // The drag goes on from its new end.
        const Vec2 back = overshoot(Vec2(0)), far = glm::abs(back);
        if (const Rect view = viewRect(); far.x >= view.width || far.y >= view.height) {
            startedAt_ += back;
            moveTo(before + back);
        }
    }
    if (content->transform().anchoredPosition() == last_) return;
    last_ = content->transform().anchoredPosition();
    moved(normalizedPosition());
}

}  // namespace engine
