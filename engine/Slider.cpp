/*
 * Turns presses and drags into a value between two ends and lays out the fill and the handle to
 * show it. A press, a drag or a release ends in follow(), which measures the pointer along the
 * parent of the handle and hands the result to setValue(). pointerDown() and pointerUp() go by the
 * page_ that dragReady() set last: with a scroll view around, the press leaves the value alone and
 * a release without a drag sets it.
 */
#include "engine/Slider.h"

#include <cmath>

#include "engine/Class.h"
#include "engine/ScrollView.h"

namespace engine {

static const auto declaration = Class<Slider>("engine::Slider")
                                    .base<Selectable>()
                                    .field("value", &Slider::value_)
                                    .field("low", &Slider::low)
                                    .field("high", &Slider::high)
                                    .field("whole", &Slider::whole)
                                    .field("vertical", &Slider::vertical)
                                    .optional("fill", &Slider::fillArea)
                                    .inSomeTemplate("handle", &Slider::handle)
                                    .field("change", &Slider::change);

float Slider::fit(float value) const {
    // std::clamp() needs ordered ends; with high below low, the value becomes low.
    value = std::clamp(value, low, std::max(low, high));
    return whole ? std::round(value) : value;
}

void Slider::setValue(float value) {
    value = fit(value);
    // An equal value tells nobody, so a listener may set the same value again without an endless
    // loop.
    if (value == value_) return;
    value_ = value;
    show();
    change.call(object(), value);
    changed(value);
}

float Slider::normalized() const {
    // The field value_ can be written without fit(), hence the clamp. From 10 to 20, a value of 15
    // gives 0.5; an empty range gives 0.
    return high > low ? std::clamp((value_ - low) / (high - low), 0.f, 1.f) : 0;
}

void Slider::show() {
    // As an index, false is x and true is y.
    const int axis = vertical;
    const float part = normalized();
    if (fillArea) {
        Vec2 min(0), max(1);
        max[axis] = part;
        fillArea->transform().setAnchors(min, max);
    }
    if (handle) {
        Vec2 min = handle->transform().anchorMin(), max = handle->transform().anchorMax();
        min[axis] = max[axis] = part;
        handle->transform().setAnchors(min, max);
    }
}

void Slider::pointerDown(PointerEvent& event) {
    Selectable::pointerDown(event);
    if (!event.primary || !usable()) return;
    grip_ = 0;
    if (handle) {
        const Vec2 place(handle->transform().localPoint(Vec3(event.at, 0)));
        const Rect rect = handle->transform().rect();
        if (rect.contains(place)) {
            // follow() subtracts this, so a handle pressed 5 units right of its middle stays where
            // it is until the pointer moves.
            grip_ = (place - rect.center())[vertical];
            return;
        }
    }
    if (!page_) follow(event);
}

void Slider::pointerUp(PointerEvent& event) {
    Selectable::pointerUp(event);
    if (page_ && !event.cancelled && !event.dragging && usable()) follow(event);
}

void Slider::dragReady(PointerEvent& event) {
    page_ = event.id < 0 || vertical ? nullptr : ScrollView::around(object());
    event.dragsAtOnce = !page_;
    if (page_) page_->dragReady(event);
}

void Slider::dragBegin(PointerEvent& event) {
    if (page_) page_->claim(event);
}

void Slider::drag(PointerEvent& event) {
    if (event.primary && usable()) follow(event);
}

void Slider::follow(const PointerEvent& event) {
    const Object* moving = handle ? handle : fillArea;
    if (!moving || !moving->parent()) return;
    const Transform& range = moving->parent()->transform();
    const Rect rect = range.rect();
    const Vec2 place(range.localPoint(Vec3(event.at, 0)));
    const float length = vertical ? rect.height : rect.width;
    const float way = vertical ? place.y - rect.y : place.x - rect.x;
    // With a length of 200, a way of 60, a grip of 10 and ends 0 and 10, this is 50 / 200 of the
    // range: 2.5. A range without length changes nothing.
    if (length > 0) setValue(low + (high - low) * std::clamp((way - grip_) / length, 0.f, 1.f));
}

void Slider::engineEnabled() {
    Selectable::engineEnabled();
    // Written directly, not by setValue(): a stored value outside the ends is corrected without
    // calling the listeners.
    value_ = fit(value_);
    show();
}

}  // namespace engine
