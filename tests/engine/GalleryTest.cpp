#include "engine/Template.h"
#include "tests/support/House.h"

/// The gallery holds every control of the kit: one walk through it uses them as a player does.
TEST(Gallery, IsUsedLikeAPerson) {
    House house;
    engine::templates::find("Gallery")->clone();
    EXPECT_EQ(house.steps(R"(
        type Login "Мария"
        expect Login "Мария"
        expect Language "English"
        drag Pages 0 700
        tap Language
        tap "DropdownCover/Item[3]"
        expect Language "Українська"
        gone DropdownCover
    )"),
              "");
}
