/*
 * Switches parts of a table between two placements, or hides them, depending on whether the table
 * is wider than high.
 */
#include "games/roulette/Sideways.h"

#include "engine/Class.h"

namespace ZQ::Game::Roulette {

static const auto table = engine::Class<SidewaysTable>("ZQ::Game::Roulette::SidewaysTable");
static const auto declaration = engine::Class<SidewaysPlace>("ZQ::Game::Roulette::SidewaysPlace")
                                    .field("anchor", &SidewaysPlace::anchor)
                                    .field("fill", &SidewaysPlace::fill)
                                    .field("gone", &SidewaysPlace::gone);

void SidewaysPlace::turn(bool sideways) {
    // The placements are swapped, so a second call with the same value would put the wrong one
    // back.
    if (std::exchange(sideways_, sideways) == sideways) return;
    if (gone) return object().setActive(!sideways);
    // The fields keep the place that is not taken.
    engine::Placement& here = place();
    // Copied before the setters overwrite them. The upper offsets change sign both ways: a fill.z
    // of 10 is set as -10 and read back as 10.
    const engine::Vec4 leftAnchor(here.anchorMin(), here.anchorMax()), leftFill(here.offsetMin(), -here.offsetMax());
    here.setAnchors({anchor.x, anchor.y}, {anchor.z, anchor.w});
    here.setOffsets({fill.x, fill.y}, {-fill.z, -fill.w});
    anchor = leftAnchor;
    fill = leftFill;
}

void SidewaysTable::engineResized() {
    const bool sideways = place().width() > place().height();
    for (auto* part : object().findAll<SidewaysPlace>()) part->turn(sideways);
}

}  // namespace ZQ::Game::Roulette
