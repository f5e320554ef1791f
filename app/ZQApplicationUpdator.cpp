/*
 * Watches the root view's type, screen, orientation, scale and logical size, and schedules the
 * application's screen event when one of them differs from the last update. onCreate takes the
 * first values and signs up for that event, so the first update reports only real changes.
 */
#include "app/ZQApplicationUpdator.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"

namespace ZQ::Common {
namespace {
// The tables are indexed by the number of the value, so their order must match the enumerations.
constexpr const char* types[] = {"ZQTTypeUnknown", "ZQTTypePhone", "ZQTTypePad", "ZQTTypePc"};
constexpr const char* screens[] = {"ZQTScreenUnknown", "ZQTScreenOrdinary", "ZQTScreenWide", "ZQTScreenLong"};
constexpr const char* orientations[] = {"ZQTOrientationUnknown", "ZQTOrientationUniversal", "ZQTOrientationLandscape",
                                        "ZQTOrientationPortrait"};
}  // namespace

bool ZQApplicationUpdator::onCreate() {
    // The root view must exist by now, whereas onUpdate copes without one.
    const ZQVRoot* root = ZQApplication::root();
    m_type = root->type();
    m_screen = root->screen();
    m_orientation = root->orientation();
    m_scale = root->scale();
    m_width = root->widthLogical();
    m_height = root->heightLogical();
    eventSign(ZQApplication::eventScreen, &ZQApplicationUpdator::onScreen);
    return true;
}

void ZQApplicationUpdator::onUpdate(std::int64_t) {
    const ZQVRoot* root = ZQApplication::root();
    if (!root) return;
    bool changed = false;
    // Compares one value with the one seen before and stores the new one. An orientation going
    // from 2 to 3 is logged as ZQTOrientationLandscape != ZQTOrientationPortrait; without a table
    // the bare numbers are logged.
    const auto watch = [&](const char* what, auto& seen, auto now, const char* const* names) {
        if (seen == now) return;
        if (names)
            logMsg(fmt::format("screen is changing {} {} != {}", what, names[static_cast<int>(seen)],
                               names[static_cast<int>(now)]));
        else
            logMsg(fmt::format("screen is changing {} {} != {}", what, seen, now));
        seen = now;
        changed = true;
    };
    watch("type", m_type, static_cast<int>(root->type()), types);
    watch("screen", m_screen, static_cast<int>(root->screen()), screens);
    watch("orientation", m_orientation, static_cast<int>(root->orientation()), orientations);
    watch("scale", m_scale, root->scale(), nullptr);
    watch("widthLogical", m_width, root->widthLogical(), nullptr);
    watch("heightLogical", m_height, root->heightLogical(), nullptr);
    if (!changed) return;
    logMsg("screen is changing...", "blue");
    // The pending event is dropped first, so a run of changes, such as a window being resized,
    // leaves one scheduled event instead of one per update.
    eventUnschedule(ZQApplication::eventScreen);
    eventSchedule(ZQApplication::eventScreen, 1, 0, 750, ZQApplication::app());
}

void ZQApplicationUpdator::onScreen(ZQEvent&) {
    logMsg("screen was changed", "red");
}

}  // namespace ZQ::Common
