/*
 * Gives the parts of a table a second place for when it is wider than high. Each resize passes the
 * table's shape to the SidewaysPlace components below it, and those react only when the shape
 * differs from the last one they were told.
 */
#include "games/common/Sideways.h"

#include "engine/Class.h"
#include "engine/Layout.h"

static const auto sideways = engine::Class<SidewaysTable>("SidewaysTable").field("least", &SidewaysTable::least);
static const auto declaration = engine::Class<SidewaysPlace>("SidewaysPlace")
                                    .field("anchor", &SidewaysPlace::anchor)
                                    .field("fill", &SidewaysPlace::fill)
                                    .field("gone", &SidewaysPlace::gone);

void SidewaysPlace::turn(bool sideways) {
    if (std::exchange(sideways_, sideways) == sideways) return;
    // A part that is gone is only hidden and shown again; its anchors and distances are neither
    // read nor swapped.
    if (gone) return object().setActive(!sideways);
    // The fields keep the place that is not taken.
    engine::Placement& here = place();
    // Must be read before the setters below overwrite it, or the way back would be lost.
    const engine::Vec4 leftAnchor(here.anchorMin(), here.anchorMax()), leftFill(here.offsetMin(), -here.offsetMax());
    here.setAnchors({anchor.x, anchor.y}, {anchor.z, anchor.w});
    here.setOffsets({fill.x, fill.y}, {-fill.z, -fill.w});
    anchor = leftAnchor;
    fill = leftFill;
    if (auto* wishes = get<engine::LayoutElement>()) {
        // Turning back clears the flag, so the parent's layout arranges the object again.
        wishes->ignore = sideways;
        wishes->changed();
    }
}

bool SidewaysTable::isSideways() const {
    // Both conditions are needed: a low table can be much wider than high and still stay upright.
    return place().width() > place().height() && place().height() >= least;
}

void SidewaysTable::engineResized() {
    for (auto* part : object().findAll<SidewaysPlace>()) part->turn(isSideways());
}
