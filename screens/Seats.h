#pragma once
#include <array>
#include <string_view>
#include <vector>

#include "engine/Template.h"
#include "ui/ZQVObject.h"

/// The places for the seats around a table's picture, clockwise, for tables with this many seats.
struct placeGroup {
    engine::WeakRef<engine::Object> placeGroupParent;
    std::vector<engine::WeakRef<engine::Object>> place;
};

/// Finds the groups for 2, 3, 4… seats below an object: "Places", in it "Places 2", in that "Place 1".
std::vector<placeGroup> findPlaceGroups(const engine::Object* root);

/// At which corner of the table each seat stands, for 2 to 10 seats.
using SeatCorners = std::array<std::string_view, 9>;
inline constexpr SeatCorners seatsAround{"TL BR",
                                         "TL BR BL",
                                         "TL TR BR BL",
                                         "TL TL TR BR BL",
                                         "TL TL TR BR BR BL",
                                         "TL TL TR TR BR BR BL",
                                         "TL TL TR TR BR BR BL BL",
                                         "TL TL TL TR TR BR BR BL BL",
                                         "TL TL TL TR TR BR BR BR BL BL"};

/// Base of the views with seats. A seat's look depends on the corner of the table at which it stands.
template <class View>
class Seated : public View {
public:
    engine::Template<ZQVObject> TLprefab, TRprefab, BLprefab, BRprefab;

protected:
    /// The look of seat `nom`, counted from 0. With up to 5 groups of seats, all have one look.
    const engine::Template<ZQVObject>& seatAt(const SeatCorners& corners, std::size_t groups, int placeCount,
                                              int nom) const {
        if (groups <= 5) return TRprefab;
        const auto row = static_cast<std::size_t>(placeCount - 2), at = static_cast<std::size_t>(nom) * 3;
        if (row >= corners.size() || at >= corners[row].size()) return TLprefab;
        const std::string_view corner = corners[row].substr(at, 2);
        return corner == "TR" ? TRprefab : corner == "BL" ? BLprefab : corner == "BR" ? BRprefab : TLprefab;
    }
    /// Empties the seat and puts a copy of a look there.
    static engine::Object* furnish(engine::Object& seat, const engine::Template<ZQVObject>& look) {
        while (!seat.children().empty()) seat.children().back()->destroyNow();
        auto* view = look ? look->instantiate<ZQVObject>(&seat) : nullptr;
        return view ? &view->object() : nullptr;
    }
};
