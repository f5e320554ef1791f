/*
 * Compares the device's screen with the one last seen, and refits the instances or raises a signal
 * when it differs. All instances share one list and one record: engineAwake() enters an instance,
 * engineDestroyed() takes it out, and the front entry does the comparing in engineUpdate(). When
 * the front entry goes, the next one takes over with the record intact.
 */
#include "ui/ZQVSafeArea.h"

#include "engine/Class.h"
#include "engine/Platform.h"

static const engine::Class<ZQVSafeArea> declaration("ZQVSafeArea");

using engine::Vec2;

namespace {

/// The screen as it was last seen.
struct Seen {
    engine::DeviceInfo::Orientation orientation;
    Vec2 resolution, safeArea;
};
std::optional<Seen> last;

Vec2 resolution() {
    return {engine::deviceInfo().width, engine::deviceInfo().height};
}

engine::Rect safeArea() {
    const engine::Rect& area = engine::deviceInfo().safeArea;
    // An empty area would collapse the child to nothing, so the full screen is used instead.
    return area.width > 0 && area.height > 0 ? area : engine::Rect{0, 0, resolution().x, resolution().y};
}

Vec2 safeSize() {
    return {safeArea().width, safeArea().height};
}

}  // namespace

void ZQVSafeArea::engineAwake() {
    helpers.push_back(this);
    safeAreaTransform = object().child("SafeArea");
    if (!last) last = {engine::deviceInfo().orientation(), resolution(), safeSize()};
}

void ZQVSafeArea::engineDestroyed() {
    std::erase(helpers, this);
}

void ZQVSafeArea::ApplySafeArea() {
    if (!safeAreaTransform) return;
    const engine::Rect area = safeArea();
    // Anchors are fractions of the screen: at 1000 by 2000, an area at (0, 100) of 1000 by 1800
    // gives (0, 0.05) and (1, 0.95).
    safeAreaTransform->transform().setAnchors(Vec2(area.x, area.y) / resolution(),
                                              Vec2(area.right(), area.top()) / resolution());
}

void ZQVSafeArea::engineUpdate() {
    if (helpers.front() != this) return;
    using Orientation = engine::DeviceInfo::Orientation;
    const Orientation orientation = engine::deviceInfo().orientation();
    if (engine::deviceInfo().kind != engine::DeviceInfo::Kind::Phone) {
        // The exchange stores the new size and yields the old one, so each change is announced
        // once.
        if (std::exchange(last->resolution, resolution()) == resolution()) return;
        m_isLandscape = resolution().y < resolution().x;
        onResolutionChange();
        return;
    }
    if (std::exchange(last->orientation, orientation) != orientation) {
        last->resolution = resolution();
        m_isLandscape = orientation == Orientation::LandscapeLeft || orientation == Orientation::LandscapeRight;
        onOrientationChange();
    }
    if (std::exchange(last->safeArea, safeSize()) == safeSize()) return;
    for (ZQVSafeArea* helper : helpers) helper->ApplySafeArea();
}

Vec2 ZQVSafeArea::GetCanvasSize() {
    return helpers.empty() ? Vec2(0) : helpers.front()->transform().size();
}

Vec2 ZQVSafeArea::GetSafeAreaSize() {
    // Takes the first instance that has found its child; without one, the canvas size is the
    // answer.
    for (const ZQVSafeArea* helper : helpers)
        if (helper->safeAreaTransform) return helper->safeAreaTransform->transform().size();
    return GetCanvasSize();
}
