#pragma once
#include <optional>

#include "engine/Geometry.h"
#include "engine/WeakRef.h"

namespace ZQ::Modules::Navigator {

class ZQNavigatorBase;
class ZQVLayout;

/// One scene's part in a transition, driven by the navigator. Nothing moves in this kind, but it takes its time: a
/// covered scene stays in view until the new one stands.
class ZQVAnimBase {
public:
    virtual ~ZQVAnimBase() = default;

    void zqStart();
    void zqStop() { onZqStop(); }
    /// Whether it is at its end.
    bool zqUpdate(float dt);

    virtual void onZqStart() {}
    virtual void onZqStop() {}
    virtual void onZqUpdate(float t) {}

    float curTime = 0, length = 1;
    void (ZQNavigatorBase::*onAnimFin)(ZQVAnimBase& anim) = nullptr;
    engine::WeakRef<ZQVLayout> m_layout;
};
class ZQVAnimNoAnim : public ZQVAnimBase {};

/// Moves the layout by widths of the place that scenes stand in; with its bars, which are of glass: over those of the
/// other scene neither could be read.
class ZQVAnimSlide : public ZQVAnimBase {
public:
    ZQVAnimSlide(float start, float end) : start_(start), end_(end) {}
    /// From where the layout is.
    explicit ZQVAnimSlide(float end) : end_(end) {}
    void onZqStart() override;
    void onZqStop() override { onZqUpdate(1); }
    void onZqUpdate(float t) override;
    /// Stands the layout so many widths beside its place.
    static void put(ZQVLayout& layout, float widths);
    static float beside(const ZQVLayout& layout);

private:
    std::optional<float> start_;
    float end_;
};
struct ZQVAnimFromRightToCenter : ZQVAnimSlide {
    ZQVAnimFromRightToCenter() : ZQVAnimSlide(1, 0) {}
};
struct ZQVAnimFromCenterToRight : ZQVAnimSlide {
    ZQVAnimFromCenterToRight() : ZQVAnimSlide(1) {}
};
struct ZQVAnimFromCenterToLeft : ZQVAnimSlide {
    ZQVAnimFromCenterToLeft() : ZQVAnimSlide(-1) {}
};
struct ZQVAnimFromLeftToCenter : ZQVAnimSlide {
    ZQVAnimFromLeftToCenter() : ZQVAnimSlide(-1, 0) {}
};

}  // namespace ZQ::Modules::Navigator
