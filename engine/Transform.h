#pragma once
#include <array>

#include "engine/Geometry.h"

namespace engine {

class Object;

/// Where an object is: a rectangle that hangs on anchors in its parent's rectangle, and is turned and scaled about its
/// pivot. Every value that is read after a change is up to date, on inactive objects and templates, too.
class Transform {
public:
    explicit Transform(Object& owner) : owner_(owner) {}
    Transform(const Transform&) = delete;

    // Anchors are fractions of the parent's rectangle, the pivot is one of the object's own.
    Vec2 anchorMin() const { return anchorMin_; }
    Vec2 anchorMax() const { return anchorMax_; }
    Vec2 pivot() const { return pivot_; }
    void setAnchors(Vec2 min, Vec2 max);
    void setPivot(Vec2 pivot);

    /// anchoredPosition() is the pivot's place seen from the anchors. sizeDelta() is how much larger the object is than
    /// the distance between its anchors.
    Vec2 anchoredPosition() const { return anchored_; }
    Vec2 sizeDelta() const { return sizeDelta_; }
    void setAnchoredPosition(Vec2 position);
    void setSizeDelta(Vec2 delta);

    /// The distances of the lower left and the upper right corner from their anchors.
    Vec2 offsetMin() const { return anchored_ - sizeDelta_ * pivot_; }
    Vec2 offsetMax() const { return anchored_ + sizeDelta_ * (Vec2(1) - pivot_); }
    void setOffsets(Vec2 min, Vec2 max);

    /// The object's size, wherever its anchors are.
    Vec2 size() const;
    float width() const { return size().x; }
    float height() const { return size().y; }
    void setSize(Vec2 size);
    void setWidth(float width) { setSize({width, size().y}); }
    void setHeight(float height) { setSize({size().x, height}); }
    /// The object's own rectangle, seen from its pivot.
    Rect rect() const;

    // Seen from the parent's pivot.
    Vec3 position() const;
    void setPosition(Vec3 position);
    Quat rotation() const { return rotation_; }
    void setRotation(Quat rotation);
    Vec3 angles() const { return toAngles(rotation_); }
    void setAngles(Vec3 degrees) { setRotation(fromAngles(degrees)); }
    Vec3 scale() const { return scale_; }
    void setScale(Vec3 scale);

    // In the world; on a canvas its units are screen pixels, the origin is bottom left.
    const Mat4& toWorld() const;
    Mat4 toLocal() const { return glm::inverse(toWorld()); }
    Vec3 worldPosition() const { return Vec3(toWorld()[3]); }
    void setWorldPosition(Vec3 position);
    Quat worldRotation() const;
    void setWorldRotation(Quat rotation);
    Vec3 worldScale() const;
    Vec3 worldPoint(Vec3 local) const { return Vec3(toWorld() * Vec4(local, 1)); }
    Vec3 localPoint(Vec3 world) const { return Vec3(toLocal() * Vec4(world, 1)); }
    /// Bottom left, top left, top right, bottom right.
    std::array<Vec3, 4> corners() const;
    /// The smallest upright rectangle around this one, in the world or seen from another's pivot.
    Rect bounds() const;
    Rect boundsIn(const Transform& other) const;

    void copy(const Transform& other);

private:
    friend class Object;
    friend class World;
    void changed(bool resized = true);
    void stale(bool resized);
    void refresh() const;
    Vec2 anchorPoint() const;

    Object& owner_;
    Vec2 anchorMin_{0.5f}, anchorMax_{0.5f}, pivot_{0.5f}, anchored_{0}, sizeDelta_{100};
    float z_ = 0;
    Quat rotation_{1, 0, 0, 0};
    Vec3 scale_{1};
    // Cached values that follow from the fields above and the parents. If those of an object are out of date (not
    // `fresh_`), so are those of all objects below it. The same holds for sizes.
    mutable bool fresh_ = false, sizeFresh_ = false;
    mutable Vec2 size_{0};
    mutable Mat4 toWorld_{1};
};

}  // namespace engine
