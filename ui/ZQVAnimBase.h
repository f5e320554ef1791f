#pragma once
#include <optional>

#include "engine/Geometry.h"
#include "engine/WeakRef.h"

namespace ZQ::Modules::Navigator {

class ZQNavigatorBase;
class ZQVLayout;

/// One scene's part in a transition; the navigator updates it. This kind moves nothing but takes its time: so a covered
/// scene stays visible until the new one has arrived.
class ZQVAnimBase {
public:
    virtual ~ZQVAnimBase() = default;

    void zqStart();
    void zqStop() { onZqStop(); }
    /// Goes on by `dt` seconds. Returns whether it has ended.
    bool zqUpdate(float dt);

    virtual void onZqStart() {}
    virtual void onZqStop() {}
    virtual void onZqUpdate(float t) {}

    float curTime = 0, length = 1;
    void (ZQNavigatorBase::*onAnimFin)(ZQVAnimBase& anim) = nullptr;
    engine::WeakRef<ZQVLayout> m_layout;
};
class ZQVAnimNoAnim : public ZQVAnimBase {};

/// Slides the layout. Positions are in widths of the scenes' place. The bars slide too: they are transparent, and two
/// of them on top of each other couldn't be read.
class ZQVAnimSlide : public ZQVAnimBase {
public:
    ZQVAnimSlide(float start, float end) : start_(start), end_(end) {}
    /// Starts at the layout's present position.
    explicit ZQVAnimSlide(float end) : end_(end) {}
    void onZqStart() override;
    void onZqStop() override { onZqUpdate(1); }
    void onZqUpdate(float t) override;
    /// Puts the layout so many widths beside its place.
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
