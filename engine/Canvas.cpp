/*
 * Fits outermost canvases to the screen, which a single poll watches for a change of size.
 * Canvases are in the shared list only while enabled, so the poll meets no disabled one. fit()
 * does the placing; the scaler supplies its numbers and calls it again when they change.
 */
#include "engine/Canvas.h"

#include "engine/Class.h"
#include "engine/Platform.h"
#include "engine/World.h"

namespace engine {
namespace {

const Class<Canvas> canvas = Class<Canvas>("engine::Canvas").field("order", &Canvas::order);
const Class<CanvasScaler> scaler = Class<CanvasScaler>("engine::CanvasScaler")
                                       .field("reference", &CanvasScaler::reference_)
                                       .field("match", &CanvasScaler::match_);

std::vector<Canvas*> canvases;

}  // namespace

Canvas* Canvas::above(const Object& object) {
    return object.findAbove<Canvas>();
}

float Canvas::usableWidth() {
    // A window of 3000 by 1000 counts as about 2167 wide, since 1000 * 19.5 / 9 is less than 3000.
    constexpr float widest = 19.5f / 9;
    const Vec2 screen(deviceInfo().width, deviceInfo().height);
    return std::min(screen.x, screen.y * widest);
}

float Canvas::scale() const {
    const Object* parent = object().parent();
    const Canvas* outer = parent ? above(*parent) : nullptr;
    return outer ? outer->scale() : transform().worldScale().x;
}

void Canvas::engineAwake() {
    fit();
}

void Canvas::followScreen() {
    static Vec2 known(0);
    const Vec2 screen(deviceInfo().width, deviceInfo().height);
    // The new size is stored and the old one returned, so later polls end here until the size
    // changes again.
    if (std::exchange(known, screen) == screen) return;
    for (Canvas* canvas : canvases) canvas->fit();
}

void Canvas::engineEnabled() {
    static bool followed = false;
    if (!std::exchange(followed, true)) world().addPoll(&Canvas::followScreen);
    canvases.push_back(this);
    // The screen may have changed while the canvas was not in the list.
    fit();
    world().visibleChanged();
}

void Canvas::engineDisabled() {
    std::erase(canvases, this);
    world().visibleChanged();
}

void Canvas::fit() {
    const Object* parent = object().parent();
    if (parent && above(*parent)) return;  // a canvas below another one only changes the drawing order
    // At least one pixel each way keeps the scale above zero; the size is divided by it below.
    const Vec2 screen = glm::max(Vec2(deviceInfo().width, deviceInfo().height), Vec2(1));
    float scale = 1;
    if (const auto* scaler = get<CanvasScaler>(); scaler && scaler->enabled()) {
        const Vec2 counted(std::max(usableWidth(), 1.f), screen.y);
        // The ratios are multiplied, not added: with a match of 0.5, a screen twice as wide and half as high keeps its
        // scale.
        const Vec2 ratio = counted / glm::max(scaler->reference(), Vec2(1));
        const float match = std::clamp(scaler->match(), 0.f, 1.f);
        // With match 0 and a reference of 1152 by 2048, a screen of 576 by 1024 gives 0.5.
        scale = std::pow(ratio.x, 1 - match) * std::pow(ratio.y, match);
    }
    Transform& place = this->transform();
    place.setAnchors(Vec2(0.5f), Vec2(0.5f));
    place.setPivot(Vec2(0.5f));
    place.setScale(Vec3(scale));
    place.setSizeDelta(screen / scale);
    place.setWorldPosition({screen / 2.f, 0});
}

void CanvasScaler::setReference(Vec2 size) {
    reference_ = size;
    fit();
}

void CanvasScaler::setMatch(float match) {
    match_ = match;
    fit();
}

void CanvasScaler::engineEnabled() {
    fit();
}

void CanvasScaler::fit() {
    if (auto* canvas = get<Canvas>()) canvas->fit();
}

}  // namespace engine
