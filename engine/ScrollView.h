#pragma once
#include "engine/Component.h"
#include "engine/Pointer.h"
#include "engine/Signal.h"

namespace engine {

/// Moves a content that is larger than itself, by dragging and by the wheel. The virtual functions are there to be
/// extended.
class ScrollView : public Component,
                   public DragReadyHandler,
                   public DragBeginHandler,
                   public DragHandler,
                   public DragEndHandler,
                   public ScrollHandler {
public:
    enum class Movement { Elastic, Clamped };
    friend constexpr const char* names(Movement) { return "elastic clamped"; }

    Vec2 velocity() const { return velocity_; }
    void setVelocity(Vec2 velocity) { velocity_ = velocity; }
    /// 0 at the left and at the bottom, 1 at the other end.
    Vec2 normalizedPosition() const;
    void setNormalizedPosition(Vec2 position);
    bool dragging() const { return dragging_; }
    void stop() { velocity_ = Vec2(0); }
    /// Whether it scrolls so fast that a touch is only meant to stop it.
    virtual bool isFlinging() const;

    /// The nearest scroll view above an object that has more content above or below than it shows; null without one.
    static ScrollView* around(const Object& object);
    /// Gives a drag that was to be the object's to the nearest scroll view above it. Returns false if there is none.
    static bool take(const Object& from, PointerEvent& event);
    /// Called by a control on this view that begins to be dragged. If the finger goes more up or down than sideways,
    /// the view takes the drag. It always does so if no object has taken the press.
    void claim(PointerEvent& event);
    /// Scrolls the text input that the player is typing in into view. If it is higher than the view, this shows the
    /// line with the caret.
    void showWriting();

    Signal<Vec2> moved;

    void dragReady(PointerEvent& event) override;
    void dragBegin(PointerEvent& event) override;
    void drag(PointerEvent& event) override;
    void dragEnd(PointerEvent& event) override;
    void scroll(PointerEvent& event) override;

    WeakRef<Object> content;
    /// The object through which the content is seen; this one if not set.
    WeakRef<Object> viewport;
    bool horizontal = false, vertical = true, inertia = true;
    Movement movement = Movement::Elastic;
    /// `elasticity`: about how many seconds the content takes to spring back. `deceleration`: the share of its speed
    /// that is left after a second. `sensitivity`: a factor for the wheel.
    float elasticity = 0.1f, deceleration = 0.135f, sensitivity = 1;

protected:
    void engineEnabled() override;
    void engineDisabled() override;
    void engineLateUpdate() override;
    void engineResized() override;
    Rect viewRect() const;
    /// How the content, once it is moved by `by`, has to move to be back where it may be; 0 if it may stay there.
    Vec2 overshoot(Vec2 by) const;

private:
    Rect contentRect() const;
    /// Whether a part of the content is out of view.
    bool hasMore() const;
    /// Sets the content's anchored position in the directions in which the view scrolls.
    void moveTo(Vec2 position);
    Vec2 pointIn(const PointerEvent& event) const;

    Vec2 velocity_{0}, last_{0}, pressedAt_{0}, startedAt_{0};
    bool dragging_ = false;
};

}  // namespace engine
