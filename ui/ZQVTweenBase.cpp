/*
 * Runs a factor between 0 and 1 over time and hands its eased value to the derived class. Each
 * engine update goes through update(), which advances mFactor by a signed rate, then Sample(),
 * eased() and the virtual OnUpdate(). The sign of mAmountPerDelta is the direction, so playing,
 * toggling and ping-pong change only that. A tween that plays once ends in finish(); the static
 * current, shared by all tweens, keeps those calls from nesting.
 */
#include "ui/ZQVTweenBase.h"

#include <cmath>

#include "engine/Class.h"
#include "engine/World.h"

static const engine::Class<ZQVTweenBase> declaration = engine::Class<ZQVTweenBase>("ZQVTweenBase")
                                                           .field("method", &ZQVTweenBase::method)
                                                           .field("style", &ZQVTweenBase::style)
                                                           .field("ignoreTimeScale", &ZQVTweenBase::ignoreTimeScale)
                                                           .field("delay", &ZQVTweenBase::delay)
                                                           .field("duration", &ZQVTweenBase::duration)
                                                           .field("steeperCurves", &ZQVTweenBase::steeperCurves)
                                                           .field("tweenGroup", &ZQVTweenBase::tweenGroup)
                                                           .field("destroyOnFinished", &ZQVTweenBase::destroyOnFinished)
                                                           .optional("eventReceiver", &ZQVTweenBase::eventReceiver)
                                                           .field("callWhenFinished", &ZQVTweenBase::callWhenFinished)
                                                           .operation("PlayForward", &ZQVTweenBase::PlayForward)
                                                           .operation("PlayReverse", &ZQVTweenBase::PlayReverse)
                                                           .operation("Toggle", &ZQVTweenBase::Toggle);

// Recomputes the rate only when duration has changed, and keeps its sign so that the direction
// survives. A duration of 0.5 gives 2 per second, or -2 in reverse; 0 or less gives 1000.
float ZQVTweenBase::amountPerDelta() {
    if (duration != mDuration) {
        mDuration = duration;
        mAmountPerDelta = std::copysign(duration > 0 ? 1 / duration : 1000, mAmountPerDelta);
    }
    return mAmountPerDelta;
}

void ZQVTweenBase::tweenFactor(float factor) {
    mFactor = std::clamp(factor, 0.f, 1.f);
}

void ZQVTweenBase::restart(float duration) {
    mStarted = false;
    this->duration = duration;
    mFactor = 0;
    mAmountPerDelta = std::abs(amountPerDelta());
    style = Once;
    animationCurve = nullptr;
    eventReceiver = nullptr;
    callWhenFinished.clear();
    setEnabled(true);
}

void ZQVTweenBase::applyWithoutDuration() {
    if (duration > 0) return;
    Sample(1, true);
    setEnabled(false);
}

void ZQVTweenBase::update() {
    const auto& world = engine::world();
    const double time = ignoreTimeScale ? world.realTime() : world.gameTime();
    // The delay counts from the first update, and again after each disabling, which clears
    // mStarted.
    if (!mStarted) {
        mStarted = true;
        mStartTime = time + delay;
    }
    if (time < mStartTime) return;
    mFactor += amountPerDelta() * (ignoreTimeScale ? world.realDelta() : world.gameDelta());
    const auto fraction = [](float value) { return value - std::floor(value); };
    if (style == Loop) {
        if (mFactor > 1) mFactor = fraction(mFactor);
    } else if (style == PingPong) {
        if (mFactor > 1 || mFactor < 0) {
            // Reflects the overshoot: 1.25 becomes 0.75 and -0.25 becomes 0.25, and the rate turns
            // round.
            mFactor = mFactor > 1 ? 1 - fraction(mFactor) : fraction(-mFactor);
            mAmountPerDelta = -mAmountPerDelta;
        }
    } else if (duration == 0 || mFactor > 1 || mFactor < 0) {
        tweenFactor(mFactor);
        Sample(mFactor, true);
        finish();
        // A listener may have reversed or restarted the tween.
        if (duration == 0 || (mFactor == 1 && mAmountPerDelta > 0) || (mFactor == 0 && mAmountPerDelta < 0))
            setEnabled(false);
        return;
    }
    Sample(mFactor, false);
}

void ZQVTweenBase::finish() {
    if (current) return;
    current = this;
    // Listeners added during the calls go into the emptied onFinished and wait for the next end.
    // The loop walks a copy, since a listener may erase entries from mTemp, and the lookup skips
    // those erased.
    mTemp = std::exchange(onFinished, {});
    const auto listed = mTemp;
    for (const auto& finish : listed)
        if (std::find(mTemp.begin(), mTemp.end(), finish) != mTemp.end())
            if (engine::Tracked* receiver = finish.receiver) (receiver->*finish.handler)();
    // Puts lasting listeners back; add() drops one that registered itself again meanwhile.
    for (const auto& finish : std::exchange(mTemp, {}))
        if (!finish.once) add(finish);
    if (eventReceiver && !callWhenFinished.empty()) {
        const auto components = eventReceiver->components();
        for (auto* component : components)
            if (const auto* operation = component->classInfo().operation(callWhenFinished))
                operation->call(*component, this);
    }
    if (destroyOnFinished) object().destroy();
    current = nullptr;
}

void ZQVTweenBase::arriveUnseen() {
    if (!enabled() || running()) return;
    Sample(1, true);
    // Disabled before the listeners run, so one that starts the tween again leaves it enabled.
    setEnabled(false);
    finish();
}

// Equality ignores once, so adding a known pair again keeps its earlier once flag.
void ZQVTweenBase::add(const Finish& finish) {
    if (std::find(onFinished.begin(), onFinished.end(), finish) == onFinished.end()) onFinished.push_back(finish);
}

void ZQVTweenBase::RemoveOnFinished() {
    onFinished.clear();
    mTemp.clear();
}

void ZQVTweenBase::Sample(float factor, bool isFinished) {
    OnUpdate(eased(factor), isFinished);
}

float ZQVTweenBase::eased(float factor) const {
    constexpr float quarter = 1.5707964f, full = 6.2831855f;
    float v = std::clamp(factor, 0.f, 1.f);
    switch (method) {
        case Linear: break;
        case EaseIn:
            v = 1 - std::sin((1 - v) * quarter);
            if (steeperCurves) v *= v;
            break;
        case EaseOut:
            v = std::sin(v * quarter);
            if (steeperCurves) v = 1 - (1 - v) * (1 - v);
            break;
        case EaseInOut:
            v -= std::sin(v * full) / full;
            if (steeperCurves) {
                // Squares the doubled distance to the nearer end: for a factor of 0.25, v is about
                // 0.091, side -0.818 and rest 0.182, which gives about 0.017.
                const float side = v * 2 - 1, rest = 1 - std::abs(side);
                v = std::copysign(1 - rest * rest, side) * 0.5f + 0.5f;
            }
            break;
        // BounceLogic() bounces as it nears 1; mirroring it for BounceOut puts the bounces at the
        // start.
        case BounceIn: v = BounceLogic(v); break;
        case BounceOut: v = 1 - BounceLogic(1 - v); break;
    }
    // The curve's result isn't clamped, so it may pass 0 or 1.
    return animationCurve ? animationCurve(v) : v;
}

float ZQVTweenBase::BounceLogic(float val) {
    struct Arc {
        float end, middle, height;
    };
    // Parabolas that meet at 1: a value of 0.5 falls in the second and gives about 0.766. The last
    // end is 2 so that 1 itself is still covered.
    static constexpr Arc arcs[] = {
        {0.363636f, 0, 0}, {0.727272f, 0.545454f, 0.75f}, {0.90909f, 0.818181f, 0.9375f}, {2, 0.9545454f, 0.984375f}};
    for (const auto& [end, middle, height] : arcs)
        if (val < end) return 7.5625f * (val - middle) * (val - middle) + height;
    return 1;
}

// Continues from the present factor, so reversing at 0.4 runs back from there. The direct update()
// takes the first step at once, unless a delay holds it.
void ZQVTweenBase::Play(bool forward) {
    mAmountPerDelta = std::abs(amountPerDelta()) * (forward ? 1.f : -1.f);
    setEnabled(true);
    update();
}

void ZQVTweenBase::ResetToBeginning() {
    mStarted = false;
    // The beginning depends on the direction: a reversed tween starts at 1.
    mFactor = amountPerDelta() < 0 ? 1 : 0;
    Sample(mFactor, false);
}

void ZQVTweenBase::Toggle() {
    // At 0 there is nothing to run back to, so it goes forwards whatever the sign was.
    mAmountPerDelta = mFactor > 0 ? -amountPerDelta() : std::abs(amountPerDelta());
    setEnabled(true);
}
