#include "ui/ZQVObject.h"
#include "core/ZQEvent.h"
#include "ui/ZQVTweens.h"

using Method = ZQVTweenMethod;

namespace {

/// Empties the slot. Its tween may go on, but doesn't report its end any more.
template <class Tween>
void empty(engine::WeakRef<Tween>& slot) {
    if (slot) slot->RemoveOnFinished();
    slot = nullptr;
}

/// Takes a copy of the listener, since the call may replace it, or destroy the view.
void notify(ZQVObject& view, ZQVObject::Listener listener) {
    if (listener) listener(view);
}

template <class Tween>
void start(engine::WeakRef<Tween>& slot, Tween* tween, float delay, Method method, ZQVObject* view,
           void (ZQVObject::*end)()) {
    tween->delay = delay;
    tween->steeperCurves = true;
    tween->method = method;
    tween->AddOnFinished(view, end);
    slot = tween;
    if (view->isAwake()) return;
    // A view that only stands in for a missing part never awakes, so its tweens don't run. But their end is still
    // reported, since other code may wait for it.
    tween->cancelCalls(&ZQVTweenBase::arriveUnseen);
    tween->callLater(&ZQVTweenBase::arriveUnseen, delay + tween->duration);
}

engine::Quat turned(float angle) {
    return engine::fromAngles({0, 0, angle});
}

}  // namespace

void ZQVObject::alphaBegin() {
    empty(m_ta);
    notify(*this, onAlphaBegin);
}

void ZQVObject::alphaEnd() {
    empty(m_ta);
    notify(*this, onAlphaEnd);
}

void ZQVObject::alphaTo(float alpha, float duration, float delay) {
    alphaBegin();
    if (object().destroying()) return alphaEnd();
    start(m_ta, ZQVAlphaTween::Begin(object(), duration, alpha), delay, Method::EaseIn, this, &ZQVObject::alphaEnd);
}

void ZQVObject::moveBegin() {
    empty(m_tp);
    notify(*this, onMoveBegin);
}

void ZQVObject::moveEnd() {
    empty(m_tp);
    notify(*this, onMoveEnd);
}

void ZQVObject::moveTo(float x, float y) {
    transform().setPosition({x, y, 0});
}

void ZQVObject::moveTo(float x, float y, float duration, float delay, Method method) {
    moveBegin();
    const engine::Vec3 target(x, y, 0);
    auto* running = get<ZQVPositionTween>();
    if (!running || !running->running() || duration <= 0) {
        start(m_tp, ZQVPositionTween::Begin(object(), duration, target), delay, method, this, &ZQVObject::moveEnd);
        return;
    }
    // Leads the running tween to the new target without a jump: `from` is set as if the view had always been on the way
    // there and were now at its present position. Only the symmetrical easing allows that from its second half on. The
    // others begin here.
    float factor = running->method == Method::EaseInOut ? running->tweenFactor() : 0;
    if (factor > 0.5f) factor = 1 - factor;
    const float done = running->eased(factor);
    const engine::Vec3 here = transform().position();
    running->tweenFactor(factor);
    running->from = here - done / (1 - done) * (target - here);
    running->to = target;
    running->duration = duration / (1 - done);
    running->AddOnFinished(this, &ZQVObject::moveEnd);
}

void ZQVObject::move(float x, float y) {
    moveBegin();
    moveTo(this->x() + x, this->y() + y);
    moveEnd();
}

void ZQVObject::move(float x, float y, float duration, float delay) {
    moveBegin();
    const engine::Vec3 here = transform().position();
    start(m_tp, ZQVPositionTween::Begin(object(), duration, {here.x + x, here.y + y, 0}), delay, Method::EaseInOut,
          this, &ZQVObject::moveEnd);
}

void ZQVObject::rotateBegin() {
    empty(m_tr);
    notify(*this, onRotateBegin);
}

void ZQVObject::rotateBegin(float delay) {
    if (delay <= 0) return rotateBegin();
    empty(m_tr);
    const std::string name = fmt::format("ZQVObjectRotateBegin{}-{}", uniqueId(), ++m_ctr);
    eventSign<ZQVObject>(name, &ZQVObject::rotateBegin);
    eventSchedule(name, 1, 1, static_cast<std::int64_t>(delay * 1000), this);
}

void ZQVObject::rotateBegin(ZQEvent& e) {
    eventUnschedule(e.m_name);
    eventUnsign<ZQVObject>(e.m_name, &ZQVObject::rotateBegin);
    notify(*this, onRotateBegin);
}

void ZQVObject::rotateEnd() {
    empty(m_tr);
    notify(*this, onRotateEnd);
}

void ZQVObject::rotateTo(float a) {
    rotateBegin();
    transform().setWorldRotation(turned(a));
    rotateEnd();
}

void ZQVObject::rotateTo(float a, float duration, float delay, Method method) {
    rotateBegin(delay);
    start(m_tr, ZQVRotationTween::Begin(object(), duration, turned(a)), delay, method, this, &ZQVObject::rotateEnd);
    m_tr->quaternionLerp = true;
}

void ZQVObject::rotate(float a) {
    transform().setWorldRotation(turned(rotation() + a));
}

void ZQVObject::rotate(float a, float duration, float delay) {
    rotateBy(a, duration, delay, Method::EaseInOut);
}

void ZQVObject::rotate2(float a, float duration, float delay) {
    rotateBy(a, duration, delay, Method::EaseIn);
}

void ZQVObject::rotateBy(float a, float duration, float delay, Method method) {
    rotateBegin(delay);
    start(m_tr, ZQVRotationTween::Begin(object(), duration, turned(rotation() + a)), delay, method, this,
          &ZQVObject::rotateEnd);
}

void ZQVObject::scaleBegin() {
    empty(m_ts);
    notify(*this, onScaleBegin);
}

void ZQVObject::scaleEnd() {
    empty(m_ts);
    notify(*this, onScaleEnd);
}

void ZQVObject::scaleTo(float w, float h) {
    ZQVScaleTween::Begin(object(), 0, {w, h, 1});
}

void ZQVObject::scaleTo(float w, float h, float duration, float delay, Method method) {
    scaleBegin();
    start(m_ts, ZQVScaleTween::Begin(object(), duration, {w, h, 1}), delay, method, this, &ZQVObject::scaleEnd);
}

void ZQVObject::scale(float w, float h) {
    ZQVScaleTween::Begin(object(), 0, transform().scale() + engine::Vec3(w, h, 0));
}

void ZQVObject::scale(float w, float h, float duration, float delay) {
    scaleBegin();
    start(m_ts, ZQVScaleTween::Begin(object(), duration, transform().scale() + engine::Vec3(w, h, 0)), delay,
          Method::EaseInOut, this, &ZQVObject::scaleEnd);
}
