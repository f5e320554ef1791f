/*
 * Supplies the concrete tweens with the reading and writing of their property. The shared template
 * mixes from and to in OnUpdate() and hands the result to the value() that writes, while the
 * value() that reads gives the starting point when a tween begins. Opacity goes through a
 * CanvasGroup, which is added on the first write if the object has none.
 */
#include "ui/ZQVTweens.h"

#include "engine/Class.h"
#include "engine/Graphic.h"
#include "engine/Layout.h"

template <class T>
static engine::Class<T> describe(const char* name) {
    return engine::Class<T>(name).template base<ZQVTweenBase>().field("from", &T::from).field("to", &T::to);
}
static const auto position =
    describe<ZQVPositionTween>("ZQVPositionTween").field("worldSpace", &ZQVPositionTween::worldSpace);
static const auto scale = describe<ZQVScaleTween>("ZQVScaleTween");
static const auto rotation =
    describe<ZQVRotationTween>("ZQVRotationTween").field("quaternionLerp", &ZQVRotationTween::quaternionLerp);
static const auto alpha = describe<ZQVAlphaTween>("ZQVAlphaTween");
static const auto height = describe<ZQVLayoutPrefHeightTween>("ZQVLayoutPrefHeightTween");

ZQVPositionTween* ZQVPositionTween::Begin(engine::Object& go, float duration, const engine::Vec3& pos,
                                          bool worldSpace) {
    // worldSpace must be set first, because the Begin() below reads the start position through
    // value(). That call finds this same tween again and restarts it.
    ZQVTweenBase::Begin<ZQVPositionTween>(go, duration)->worldSpace = worldSpace;
    return Begin(go, duration, pos);
}

engine::Vec3 ZQVPositionTween::value() const {
    return worldSpace ? transform().worldPosition() : transform().position();
}

void ZQVPositionTween::value(const engine::Vec3& position) {
    worldSpace ? transform().setWorldPosition(position) : transform().setPosition(position);
}

ZQVRotationTween* ZQVRotationTween::Begin(engine::Object& go, float duration, const engine::Quat& rot) {
    return ZQVValueTween::Begin(go, duration, engine::toAngles(rot));
}

void ZQVRotationTween::OnUpdate(float factor, bool isFinished) {
    // Clamped because an animation curve may overshoot.
    const float part = std::clamp(factor, 0.f, 1.f);
    // From 350 to 10 degrees about one axis, the slerp turns 20 degrees, whereas mixing the angles
    // passes through 180 halfway.
    if (quaternionLerp)
        transform().setRotation(glm::slerp(engine::fromAngles(from), engine::fromAngles(to), part));
    else
        ZQVValueTween::OnUpdate(part, isFinished);
}

// Keeps the opacity between from and to even if the curve overshoots.
void ZQVAlphaTween::OnUpdate(float factor, bool isFinished) {
    ZQVValueTween::OnUpdate(std::clamp(factor, 0.f, 1.f), isFinished);
}

float ZQVAlphaTween::value() const {
    return ZQVRectTransformAlphaExtension::getAlpha(object());
}

void ZQVAlphaTween::value(float alpha) {
    ZQVRectTransformAlphaExtension::setAlpha(object(), alpha);
}

float ZQVLayoutPrefHeightTween::value() const {
    const auto* element = get<engine::LayoutElement>();
    // Without a layout element the tween starts from 0 and its writes do nothing.
    return element ? element->preferred.y : 0;
}

void ZQVLayoutPrefHeightTween::value(float height) {
    if (auto* element = get<engine::LayoutElement>()) element->setPreferred({element->preferred.x, height});
}

float ZQVRectTransformAlphaExtension::setAlpha(engine::Object& trans, float newAlpha) {
    auto* group = trans.get<engine::CanvasGroup>();
    if (!group) group = trans.add<engine::CanvasGroup>();
    group->setAlpha(newAlpha);
    return group->alpha();
}

float ZQVRectTransformAlphaExtension::getAlpha(const engine::Object& trans) {
    const auto* group = trans.get<engine::CanvasGroup>();
    // An object without a group counts as opaque, and reading adds none.
    return group ? group->alpha() : 1;
}
