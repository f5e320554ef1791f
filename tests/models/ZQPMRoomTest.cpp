/*
 * Checks how the tables of a room are arranged, changed and filtered for display. A ZQPMRoom puts
 * tables into a list of places, in one column or in three, and its methods answer with the index
 * of the place they touched, or -1 when nothing was done. Its filters are made when a room model
 * is set; each steps through a cycle of states whose first lets all tables pass. The chosen states
 * are saved for each player and game and read back by the next ZQPMRoom.
 */
#include "models/ZQPMRoom.h"

#include "core/ZQCommon.h"
#include "models/ZQMPlace.h"
#include "models/ZQMRoom.h"
#include "models/ZQMTable.h"
#include "models/ZQPMFilter.h"
#include "tests/support/Online.h"

namespace {

struct RoomView : Client {
    // Each call makes a new object, so calling it twice with one id also proves that the room
    // finds tables by id and not by pointer.
    static ZQPMRoom::Table table(std::int32_t id, std::int32_t bet = 100, std::int32_t free = 1,
                                 const char* status = "1") {
        auto made = std::make_shared<ZQMTable>("bura", 1, id);
        made->m_bet = bet;
        made->m_placeFree = free;
        made->m_status = status;
        return made;
    }
    // Lists the ids in the order of their places and writes "-" for an empty place, so gaps in the
    // columns are visible.
    static std::string shown(const ZQPMRoom& room) {
        std::string ids;
        for (const auto& table : room.m_presentationTables->m_presentedTables)
            ids += table ? std::to_string(table->m_id()) + " " : "- ";
        return ids;
    }
};

TEST_F(RoomView, OneColumnBeginsWithTheMostInvitingTables) {
    ZQPMRoom room(ZQPMRoom::oneColumn);
    auto fuller = table(5);
    fuller->m_placeOccupied = 3;
    room.fill({table(1, 100, 0), table(2, 100, 3), table(3, 900, 1), table(4, 100, 3, "5:club;"), fuller, table(6),
               table(7)});
    // Table 4 leads with its special status. Then come the tables with one free seat, headed by 5,
    // where three players sit already; 2 with three free seats follows, and the full table 1 is
    // last. The higher stake of table 3 wins it nothing over 5.
    EXPECT_EQ(shown(room), "4 5 3 6 7 2 1 ");
    EXPECT_EQ(room.removeFromPresentationModel(table(5)), 1);
    EXPECT_EQ(room.removeFromPresentationModel(table(5)), -1);
    EXPECT_EQ(room.updateInPresentationModel(table(5)), -1);
    // An added table isn't sorted in: 8 takes place 1, which table 5 left, and 9 goes behind the
    // seven places.
    EXPECT_EQ(room.addToPresentationModel(table(8)), 1);
    EXPECT_EQ(room.addToPresentationModel(table(8)), -1);
    EXPECT_EQ(room.addToPresentationModel(table(9)), 7);
    EXPECT_TRUE(room.rememberSelection(table(8)));
    EXPECT_EQ(room.tableSelect()->m_id(), 8);
    EXPECT_EQ(ZQPMRoom(9).addToPresentationModel(table(8)), -1);
}

TEST_F(RoomView, ThreeColumnsByStakes) {
    ZQPMRoom room(ZQPMRoom::threeColumns);
    room.fill({table(1, 49999), table(2, 100), table(3, 200), table(4, 50000)});
    // The places run row by row, so index % 3 is the column. Stakes up to 49999 go to the first,
    // 50000 to 200000 to the second and higher ones to the third. Within a column the highest
    // stake is on top.
    EXPECT_EQ(shown(room), "1 4 - 3 - - 2 - - ");
    EXPECT_EQ(room.addToPresentationModel(table(5, 200001)), 2);
    // Index 9 is the first column's fourth row, below the tables 1, 3 and 2.
    EXPECT_EQ(room.addToPresentationModel(table(6, 200)), 9);
    EXPECT_EQ(room.addToPresentationModel(table(7, 200000)), 4);
    ZQPMRoom::Tables many;
    for (int i = 1; i <= 60; ++i) many.push_back(table(i));
    room.fill(many);
    // All sixty tables belong in the first column, which holds fifty. The other two columns stay
    // empty but still take up places, hence 3 * 50 = 150.
    EXPECT_EQ(room.m_presentationTables->m_presentedTables.size(), 150u);
    EXPECT_EQ(room.m_presentationTables->count(), 50);
}

TEST_F(RoomView, FiltersAreKeptForEachPlayerAndGame) {
    session().m_user = 77;
    const auto bura = std::make_shared<ZQMRoom>("bura.1");
    ZQPMRoom room(ZQPMRoom::oneColumn);
    room.m_room(bura);
    ASSERT_EQ(room.m_filters.size(), 3u);
    ZQPMFilter &places = *room.m_filters[0], &free = *room.m_filters[1], &bets = *room.m_filters[2];
    EXPECT_FALSE(room.isFilter());
    // Two steps lead from the open state to the second choice, three seats.
    for (int i = 0; i < 2; ++i) room.changeFilter(places);
    EXPECT_EQ(places.getName(), "3 seats");
    const auto three = table(1, 20000, 0), dear = table(2, 500000);
    for (int i = 1; i <= 3; ++i) three->m_places.push_back(std::make_shared<ZQMPlace>(i));
    dear->m_places = three->m_places;
    // Table 3 has no seats in its list, so the filter for three seats drops it.
    bura->m_tables = {{1, three}, {2, dear}, {3, table(3)}};
    EXPECT_EQ(room.filter(bura->m_tables), (ZQPMRoom::Tables{three, dear}));
    for (int i = 0; i < 2; ++i) room.changeFilter(bets);
    EXPECT_EQ(bets.getName(), "200-5000");
    // Stakes are kept in hundredths of what the name shows. 20000 is 200 and passes, while 500000
    // is 5000 and doesn't: the lower end belongs to the range, the upper doesn't.
    EXPECT_EQ(room.filter(bura->m_tables), (ZQPMRoom::Tables{three}));
    room.changeFilter(free);
    EXPECT_TRUE(room.filter(bura->m_tables).empty());
    // Only the filter for free seats is reset, so the states that get saved are 2, 0 and 2.
    room.dropFilter(free);
    room.saveFilter();

    ZQPMRoom again(ZQPMRoom::oneColumn);
    again.m_room(bura);
    EXPECT_EQ(again.m_filters[0]->m_currentStateOfTheContent, 2);
    // The key is made of the player's id, the game's name and the filter's index; 2 is the filter
    // for bets.
    EXPECT_EQ(ZQApplication::app()->readString("userData/user77/burafilter2"), "2");
    // The filter has no state 9, so reading it back must leave the filter open.
    ZQApplication::app()->writeString("userData/user77/burafilter2", "9");
    again.readFilter();
    EXPECT_FALSE(again.m_filters[2]->isFilter());
    // From state 2 two more steps lead through 3 back to 0, so the cycle has four states.
    for (int i = 0; i < 2; ++i) room.changeFilter(places);
    EXPECT_FALSE(places.isFilter());
    EXPECT_EQ(places.getName(), "Any seats");
}

TEST_F(RoomView, GamesHaveFiltersOfTheirOwn) {
    // The names of a filter's states. Then, for each state after the first, the custom fields of a table that passes.
    using Names = std::vector<std::string>;
    const std::tuple<const char*, Names, Names> games[] = {
        {"nardid", {"With or without mars", "With mars", "Without mars"}, {"M", "-"}},
        {"nardik", {"Any score", "Up to 1", "Up to 3", "Up to 5", "Up to 7"}, {"1", "3", "5", "7"}},
        {"preference", {"Any kind", "Sochi", "Petersburg", "Rostov"}, {"1", "2", "3"}},
        {"thousand", {"Any rules", "With penalties", "Golden round"}, {"1,0", "0,1"}},
        {"ugolki", {"Any camp", "3 × 3", "4 × 3", "Corner"}, {"1", "2", "3"}}};
    for (const auto& [handle, names, customs] : games) {
        ZQPMRoom room(ZQPMRoom::oneColumn);
        const auto model = std::make_shared<ZQMRoom>(1, handle);
        room.m_room(model);
        auto& filter = *room.m_filters[0];
        const auto fits = [&](const std::string& custom) {
            const auto made = table(1);
            made->m_expandCustom = custom;
            // A table carries its custom fields both whole and split, "1,0" and the parts 1 and 0,
            // so both are set here.
            made->m_customs2 = ZQCommon::stringToArray(custom, ",");
            return filter.isSatisfy(*made);
        };
        ASSERT_EQ(filter.m_content.size(), names.size()) << handle;
        // The filter is moved on in the loop's own step, which keeps it level with the index of
        // the expected name.
        for (std::size_t state = 0; state < names.size(); ++state, room.changeFilter(filter)) {
            EXPECT_EQ(filter.getName(), names[state]);
            // The match is exact: "Up to 3" takes a table marked 3 and refuses one marked 1. A
            // table without custom fields passes only in the first state.
            for (std::size_t i = 0; i < customs.size(); ++i)
                EXPECT_EQ(fits(customs[i]), state == 0 || state == i + 1) << handle << state << customs[i];
            EXPECT_EQ(fits(""), state == 0);
        }
    }
    ZQPMFilterShashkiTimes times({1500, 60});
    times.m_currentStateOfTheContent = 1;
    EXPECT_EQ(times.getName(), "Superblitz");
}

TEST_F(RoomView, BetsFollowTheMarsFilter) {
    ZQPMFilterNardidBets bets({100, 200});
    const auto bet = [&] { return bets.m_content[bets.m_currentStateOfTheContent]; };
    // The selected state is moved first, and only then is the list of bets exchanged.
    const auto move = [&](int from, int to) {
        bets.changeBetStateWhenMoveFromPreviousStateToCurrentState(from, to);
        bets.changeBetContent(to);
        return bet();
    };
    bets.changeBetContent(0);
    // While mars is left open, both the plain bets and their doubles are offered, after 0 for any
    // bet. The double of 100 is 200, which is there already, so only 400 is new.
    EXPECT_EQ(bets.m_content, (std::vector<engine::Value>{0, 100, 200, 400}));
    bets.m_currentStateOfTheContent = 1;
    // Choosing games with mars doubles the bet of 100 to 200, and leaving them halves it again.
    EXPECT_EQ(move(0, 1), 200);
    EXPECT_EQ(move(1, 2), 100);
    EXPECT_EQ(move(2, 0), 100);
    bets.m_currentStateOfTheContent = 3;
    // 400 exists only as a double, so without mars the choice falls back to 200.
    EXPECT_EQ(move(0, 2), 200);
    EXPECT_EQ(bets.getName(), "Bet 2");
}

}  // namespace
