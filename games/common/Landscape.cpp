/*
 * Moves the parts of a table between an upright and a sideways position whenever its size changes.
 * The table decides which shape it has and tells each LandscapePlace below it, which then swaps
 * its stored position with the one in use.
 */
#include "games/common/Landscape.h"

#include "engine/Class.h"
#include "engine/Layout.h"

static const auto sideways = engine::Class<LandscapeTable>("LandscapeTable").field("least", &LandscapeTable::least);
static const auto declaration = engine::Class<LandscapePlace>("LandscapePlace")
                                    .field("anchor", &LandscapePlace::anchor)
                                    .field("fill", &LandscapePlace::fill)
                                    .field("gone", &LandscapePlace::gone);

void LandscapePlace::turn(bool sideways) {
    // Swapping twice for the same shape would bring back the wrong position, so repeated calls
    // must end here.
    if (std::exchange(sideways_, sideways) == sideways) return;
    if (gone) return object().setActive(!sideways);
    // The fields keep the position that isn't in use.
    engine::Transform& here = transform();
    // The upper offsets are negated because `fill` counts inwards: a right distance of 20 is an
    // offset of -20, and is read back as 20.
    const engine::Vec4 leftAnchor(here.anchorMin(), here.anchorMax()), leftFill(here.offsetMin(), -here.offsetMax());
    here.setAnchors({anchor.x, anchor.y}, {anchor.z, anchor.w});
    here.setOffsets({fill.x, fill.y}, {-fill.z, -fill.w});
    anchor = leftAnchor;
    fill = leftFill;
    if (auto* wishes = get<engine::LayoutElement>()) {
        wishes->ignore = sideways;
        wishes->changed();
    }
}

bool LandscapeTable::isLandscape() const {
    // With `least` at 600, a table of 1000 by 600 is landscape, but 1000 by 500 and a square
    // aren't.
    return transform().width() > transform().height() && transform().height() >= least;
}

void LandscapeTable::engineResized() {
    for (auto* part : object().findAll<LandscapePlace>()) part->turn(isLandscape());
}
