#pragma once
#include "engine/Component.h"
#include "engine/Pointer.h"
#include "engine/Signal.h"

namespace engine {

/// Moves a content larger than itself by dragging and wheel. The hooks are there to be extended.
class ScrollView : public Component,
                   public DragReadyHandler,
                   public DragBeginHandler,
                   public DragHandler,
                   public DragEndHandler,
                   public ScrollHandler {
public:
    enum class Movement { Free, Elastic, Clamped };
    friend constexpr const char* names(Movement) { return "free elastic clamped"; }

    Vec2 velocity() const { return velocity_; }
    void setVelocity(Vec2 velocity) { velocity_ = velocity; }
    /// 0 at the left and at the bottom, 1 at the other end.
    Vec2 normalizedPosition() const;
    void setNormalizedPosition(Vec2 position);
    bool dragging() const { return dragging_; }
    void stop() { velocity_ = Vec2(0); }
    /// So fast that who touches it wants it to stop, and not what happens to lie there.
    virtual bool isFlinging() const;

    /// The nearest around an object that has more above or below than it shows; null without one.
    static ScrollView* around(const Object& object);
    /// Lets the nearest around an object have a drag that was to be the object's; false when there is none.
    static bool take(const Object& from, PointerEvent& event);
    /// Called by what lies on it and begins to be dragged: who goes up or down means the page.
    void claim(PointerEvent& event);
    /// Brings into view what somebody writes in; of what is higher than the page, the line with the caret.
    void showWriting();

    Signal<Vec2> moved;

    void dragReady(PointerEvent& event) override;
    void dragBegin(PointerEvent& event) override;
    void drag(PointerEvent& event) override;
    void dragEnd(PointerEvent& event) override;
    void scroll(PointerEvent& event) override;

    WeakRef<Object> content;
    /// What the content is seen through; the own object when not set.
    WeakRef<Object> viewport;
    bool horizontal = false, vertical = true, inertia = true;
    Movement movement = Movement::Elastic;
    float elasticity = 0.1f, deceleration = 0.135f, sensitivity = 1;

protected:
    void engineEnabled() override;
    void engineDisabled() override;
    void engineLateUpdate() override;
    void engineResized() override;
    Rect viewRect() const;
    /// What brings the content, moved by `by`, back to where it may be.
    Vec2 overshoot(Vec2 by) const;

private:
    Rect contentRect() const;
    /// Not all is in view.
    bool hasMore() const;
    Vec2 pointIn(const PointerEvent& event) const;
    void moveTo(Vec2 position);

    Vec2 velocity_{0}, last_{0}, pressedAt_{0}, startedAt_{0};
    bool dragging_ = false;
};

}  // namespace engine
