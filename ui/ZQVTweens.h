#pragma once
#include "ui/ZQVTweenBase.h"

/// Base of the tweens of one value. Begin() starts from the present value.
template <class Self, class T>
class ZQVValueTween : public ZQVTweenBase {
public:
    static Self* Begin(engine::Object& go, float duration, const T& to) {
        auto* tween = ZQVTweenBase::Begin<Self>(go, duration);
        tween->from = tween->value();
        tween->to = to;
        tween->applyWithoutDuration();
        return tween;
    }

    void OnUpdate(float factor, bool) override { self().value(from * (1 - factor) + to * factor); }
    void SetStartToCurrentValue() override { from = self().value(); }
    void SetEndToCurrentValue() override { to = self().value(); }
    void SetCurrentValueToStart() { self().value(from); }
    void SetCurrentValueToEnd() { self().value(to); }

    T from{1}, to{1};

private:
    Self& self() { return static_cast<Self&>(*this); }
};

class ZQVPositionTween : public ZQVValueTween<ZQVPositionTween, engine::Vec3> {
public:
    ZQVPositionTween() { from = to = engine::Vec3(0); }
    using ZQVValueTween::Begin;
    static ZQVPositionTween* Begin(engine::Object& go, float duration, const engine::Vec3& pos, bool worldSpace);
    engine::Vec3 value() const;
    void value(const engine::Vec3& position);

    bool worldSpace = false;
};

class ZQVScaleTween : public ZQVValueTween<ZQVScaleTween, engine::Vec3> {
public:
    engine::Vec3 value() const { return transform().scale(); }
    void value(const engine::Vec3& scale) { transform().setScale(scale); }
};

/// Turns the object. The three angles, in degrees, change each by itself. With `quaternionLerp` it turns as a whole,
/// the shorter way round.
class ZQVRotationTween : public ZQVValueTween<ZQVRotationTween, engine::Vec3> {
public:
    ZQVRotationTween() { from = to = engine::Vec3(0); }
    static ZQVRotationTween* Begin(engine::Object& go, float duration, const engine::Quat& rot);
    void OnUpdate(float factor, bool isFinished) override;
    engine::Vec3 value() const { return transform().angles(); }
    void value(const engine::Vec3& angles) { transform().setAngles(angles); }

    bool quaternionLerp = false;
};

/// Fades the whole subtree.
class ZQVAlphaTween : public ZQVValueTween<ZQVAlphaTween, float> {
public:
    void OnUpdate(float factor, bool isFinished) override;
    float value() const;
    void value(float alpha);
};

/// Lets a row of a list grow or shrink.
class ZQVLayoutPrefHeightTween : public ZQVValueTween<ZQVLayoutPrefHeightTween, float> {
public:
    ZQVLayoutPrefHeightTween() { from = to = 0; }
    float value() const;
    void value(float height);
};

/// The opacity of an object with everything below it.
class ZQVRectTransformAlphaExtension {
public:
    ZQVRectTransformAlphaExtension() = delete;
    static float setAlpha(engine::Object& trans, float newAlpha);
    static float setAlpha(engine::Component& gr, float newAlpha) { return setAlpha(gr.object(), newAlpha); }
    static float getAlpha(const engine::Object& trans);
    static float getAlpha(const engine::Component& gr) { return getAlpha(gr.object()); }
};
