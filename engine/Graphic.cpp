/*
 * Keeps the state that decides how objects are drawn, clipped, masked and faded, and tells the
 * world when the picture must be made anew. A setter returns early if nothing changes; otherwise
 * it stores the value first and reports afterwards. The running ClipRects are counted, so that
 * graphics look for one above them only while the count isn't 0.
 */
#include "engine/Graphic.h"

#include "engine/Class.h"
#include "engine/Painter.h"
#include "engine/Selectable.h"
#include "engine/World.h"

namespace engine {

// These are in Painter.cpp, which knows the drawing order.
void updateClipping();
bool belowClip(const Object& object);

namespace {

const Class<Graphic> graphic =
    Class<Graphic>("engine::Graphic").field("color", &Graphic::color_).field("touchable", &Graphic::touchable);
const Class<ClipRect> clip = Class<ClipRect>("engine::ClipRect").field("padding", &ClipRect::padding);
const Class<SoftMask> mask = Class<SoftMask>("engine::SoftMask").field("sprite", &SoftMask::sprite_);
const Class<CanvasGroup> group = Class<CanvasGroup>("engine::CanvasGroup")
                                     .field("alpha", &CanvasGroup::alpha_)
                                     .field("interactable", &CanvasGroup::interactable_)
                                     .field("touchable", &CanvasGroup::touchable);

int clips = 0;  // how many ClipRects are running

// The first call registers updateClipping(), and it stays registered when the count falls back to
// 0.
void clipsChanged(int by) {
    static bool followed = false;
    if (!std::exchange(followed, true)) world().addAfterLayout(&updateClipping);
    clips += by;
    world().placesChanged();
    world().visibleChanged();
}

}  // namespace

void Graphic::setColor(const Color& color) {
    if (color == color_) return;
    color_ = color;
    changed();
}

void Graphic::setTint(const Color& tint) {
    if (tint == tint_) return;
    tint_ = tint;
    changed();
}

// The signal goes out last, so a receiver that reads culled() gets the new value.
void Graphic::setCulled(bool culled) {
    if (culled == culled_) return;
    culled_ = culled;
    world().visibleChanged();
    cullChanged(culled);
}

// A change before the graphic runs isn't lost, because engineEnabled() calls this too.
void Graphic::changed() {
    if (running()) world().visibleChanged();
}

void Graphic::engineEnabled() {
    // Sets the fields without setCulled(), so true isn't sent here. A later setCulled(false) then
    // counts as a change and sends false.
    if (clips > 0 && belowClip(object())) clipped_ = culled_ = true;
    object().mayBeSeen();
    world().placesChanged();
    changed();
}

void Graphic::engineDisabled() {
    world().visibleChanged();
}

void ClipRect::engineEnabled() {
    clipsChanged(1);
}
void ClipRect::engineDisabled() {
    clipsChanged(-1);
}

void SoftMask::setSprite(SpritePtr sprite) {
    if (sprite == sprite_) return;
    sprite_ = std::move(sprite);
    drawOrderChanged();
    if (running()) world().visibleChanged();
}
void SoftMask::engineEnabled() {
    world().visibleChanged();
}
void SoftMask::engineDisabled() {
    world().visibleChanged();
}

void CanvasGroup::setAlpha(float alpha) {
    if (alpha == alpha_) return;
    alpha_ = alpha;
    drawOrderChanged();
    if (running()) world().visibleChanged();
}

// The field is stored before the controls are told, so they can read the new value in
// groupsChanged().
void CanvasGroup::setInteractable(bool interactable) {
    if (interactable == interactable_) return;
    interactable_ = interactable;
    for (Selectable* control : object().findAll<Selectable>()) control->groupsChanged();
}

}  // namespace engine
