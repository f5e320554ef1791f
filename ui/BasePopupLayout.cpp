/*
 * Fits a popup to the screen again on every engineUpdate(), so a changed field or screen size
 * takes effect at the next update without a call from outside. NotificationLayout adds nothing to
 * this but a class name of its own.
 */
#include "ui/BasePopupLayout.h"

#include "engine/Class.h"
#include "engine/Platform.h"

static const auto popup = engine::Class<BasePopupLayout>("BasePopupLayout")
                              .field("desiredWithd", &BasePopupLayout::desiredWithd)
                              .field("desiredHeight", &BasePopupLayout::desiredHeight)
                              .field("xMargins", &BasePopupLayout::xMargins)
                              .field("yMargins", &BasePopupLayout::yMargins);
static const auto notification = engine::Class<NotificationLayout>("NotificationLayout").base<BasePopupLayout>();

void BasePopupLayout::engineUpdate() {
    // The margins are added, so a negative one leaves a gap: a width of 1080 with xMargins of -40
    // allows at most 1000.
    const engine::Vec2 most =
        engine::Vec2(engine::deviceInfo().width, engine::deviceInfo().height) + 2.f * engine::Vec2(xMargins, yMargins);
    // Each axis is limited by itself, so a popup that is too wide keeps its desired height.
    transform().setSize(glm::min(engine::Vec2(desiredWithd, desiredHeight), most));
    transform().setAnchoredPosition({0, yMargins});
}
