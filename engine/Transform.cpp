/*
 * Works out where the rectangles of a tree of objects lie, and caches the result. A setter that
 * changes something stores it and calls changed(), which marks the cached values of this object
 * and of those below it as stale. Nothing is computed until somebody reads: size() and toWorld()
 * call refresh(), which asks the parent first. Moves, turns and scalings leave the sizes valid,
 * while changes of anchors, pivot or size make those stale, too.
 */
#include "engine/Transform.h"

#include "engine/World.h"

namespace engine {

void Transform::setAnchors(Vec2 min, Vec2 max) {
    if (min == anchorMin_ && max == anchorMax_) return;
    anchorMin_ = min;
    anchorMax_ = max;
    changed();
}

void Transform::setPivot(Vec2 pivot) {
    if (pivot == pivot_) return;
    pivot_ = pivot;
    changed();
}

void Transform::setAnchoredPosition(Vec2 position) {
    if (position == anchored_) return;
    anchored_ = position;
    changed(false);
}

void Transform::setSizeDelta(Vec2 delta) {
    if (delta == sizeDelta_) return;
    sizeDelta_ = delta;
    changed();
}

void Transform::setOffsets(Vec2 min, Vec2 max) {
    setSizeDelta(max - min);
    // The pivot lies at its fraction of the way between the two offsets. With offsets 10 and -10
    // and a pivot of 0.5, the delta is -20 and the anchored position 10 - 20 * 0.5 = 0.
    setAnchoredPosition(min + (max - min) * pivot_);
}

Vec2 Transform::size() const {
    refresh();
    return size_;
}

void Transform::setSize(Vec2 size) {
    const Object* parent = owner_.parent();
    // Takes off what the anchors contribute: in a parent 200 wide, anchors at 0 and 1 give 200, so
    // a width of 150 needs a delta of -50.
    setSizeDelta(parent ? size - parent->transform().size() * (anchorMax_ - anchorMin_) : size);
}

Rect Transform::rect() const {
    const Vec2 size = this->size();
    return {-pivot_.x * size.x, -pivot_.y * size.y, size.x, size.y};
}

Vec2 Transform::anchorPoint() const {
    const Object* parent = owner_.parent();
    if (!parent) return Vec2(0);
    const Transform& place = parent->transform();
    // The point between the anchors at the pivot's fraction, seen from the parent's pivot: both
    // anchors at 1 in a parent 200 wide with pivot 0.5 give 200 * (1 - 0.5) = 100.
    return place.size() * (glm::mix(anchorMin_, anchorMax_, pivot_) - place.pivot_);
}

Vec3 Transform::position() const {
    return {anchorPoint() + anchored_, z_};
}

void Transform::setPosition(Vec3 position) {
    const Vec2 anchored = Vec2(position) - anchorPoint();
    if (anchored == anchored_ && position.z == z_) return;
    anchored_ = anchored;
    z_ = position.z;
    changed(false);
}

void Transform::setRotation(Quat rotation) {
    if (rotation == rotation_) return;
    rotation_ = rotation;
    changed(false);
}

void Transform::setScale(Vec3 scale) {
    if (scale == scale_) return;
    scale_ = scale;
    changed(false);
}

const Mat4& Transform::toWorld() const {
    refresh();
    return toWorld_;
}

void Transform::refresh() const {
    if (fresh_) return;
    // size() and toWorld() of the parent refresh that as well, so a fresh object has no stale one
    // above it. stale() relies on this.
    fresh_ = sizeFresh_ = true;
    const Object* parent = owner_.parent();
    size_ = sizeDelta_;
    if (parent) size_ += parent->transform().size() * (anchorMax_ - anchorMin_);
    Mat4 local = rotation_ == Quat(1, 0, 0, 0) ? Mat4(1) : glm::mat4_cast(rotation_);
    // Scaling the columns of the rotation makes the scale act before the turn, along the object's
    // own axes.
    for (int i = 0; i < 3; ++i) local[i] *= scale_[i];
    local[3] = Vec4(anchorPoint() + anchored_, z_, 1);
    toWorld_ = parent ? parent->transform().toWorld() * local : local;
}

void Transform::setWorldPosition(Vec3 position) {
    const Object* parent = owner_.parent();
    setPosition(parent ? parent->transform().localPoint(position) : position);
}

Quat Transform::worldRotation() const {
    const Object* parent = owner_.parent();
    return parent ? parent->transform().worldRotation() * rotation_ : rotation_;
}

void Transform::setWorldRotation(Quat rotation) {
    const Object* parent = owner_.parent();
    setRotation(parent ? glm::inverse(parent->transform().worldRotation()) * rotation : rotation);
}

Vec3 Transform::worldScale() const {
    const Object* parent = owner_.parent();
    return parent ? parent->transform().worldScale() * scale_ : scale_;
}

std::array<Vec3, 4> Transform::corners() const {
    const Rect r = rect();
    return {worldPoint({r.x, r.y, 0}), worldPoint({r.x, r.top(), 0}), worldPoint({r.right(), r.top(), 0}),
            worldPoint({r.right(), r.y, 0})};
}

namespace {
Rect around(const std::array<Vec3, 4>& corners) {
    Vec2 low(corners[0]), high(corners[0]);
    for (const Vec3& corner : corners) {
        low = glm::min(low, Vec2(corner));
        high = glm::max(high, Vec2(corner));
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}
}  // namespace

Rect Transform::bounds() const {
    return around(corners());
}

Rect Transform::boundsIn(const Transform& other) const {
    auto corners = this->corners();
    const Mat4 local = other.toLocal();
    // All four corners go through the world into the other's space before the box is drawn around
    // them, as a turned rectangle has other extremes there.
    for (Vec3& corner : corners) corner = Vec3(local * Vec4(corner, 1));
    return around(corners);
}

void Transform::copy(const Transform& other) {
    anchorMin_ = other.anchorMin_;
    anchorMax_ = other.anchorMax_;
    pivot_ = other.pivot_;
    anchored_ = other.anchored_;
    sizeDelta_ = other.sizeDelta_;
    z_ = other.z_;
    rotation_ = other.rotation_;
    scale_ = other.scale_;
    changed();
}

void Transform::changed(bool resized) {
    stale(resized);
    if (owner_.activeInTree_) {
        // the owner's hidden() may stay true, since drawing looks at the owner's rectangle anyway
        if (owner_.parent_) owner_.parent_->mayBeSeen();
        world().moved_ = true;
        world().visibleChanged();
    }
}

void Transform::stale(bool resized) {
    // Below a stale object all are stale already, so the walk can end here. A resize after a mere
    // move must still go on, because the sizes below count as fresh until then.
    if (!fresh_ && !(resized && sizeFresh_)) return;
    fresh_ = false;
    if (resized) {
        sizeFresh_ = false;
        owner_.hidden_ = false;
        // Further resizes before the next read end at the check above, so they do not queue the
        // object again.
        if (owner_.activeInTree_) owner_.queueSize();
    }
    for (Object* child : owner_.children_) child->transform_.stale(resized);
}

}  // namespace engine
