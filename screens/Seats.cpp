/*
 * Collects the places for seats by their names, smallest table first, so index 0 holds the group
 * for 2 seats.
 */
#include "screens/Seats.h"

std::vector<placeGroup> findPlaceGroups(const engine::Object* root) {
    std::vector<placeGroup> groups;
    const engine::Object* places = root ? root->child("Places") : nullptr;
    for (int seats = 2; places && seats <= 10; ++seats) {
        engine::Object* parent = places->child(fmt::format("Places {}", seats));
        // The first gap ends the search: without "Places 4", "Places 5" isn't looked for.
        if (!parent) break;
        placeGroup& group = groups.emplace_back();
        group.placeGroupParent = parent;
        for (int seat = 1; seat <= seats; ++seat)
            group.place.emplace_back(parent->child(fmt::format("Place {}", seat)));
    }
    return groups;
}
