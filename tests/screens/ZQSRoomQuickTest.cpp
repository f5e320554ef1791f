/*
 * Plays through a room's list of tables, their details, joining and coming back, with a local
 * server that is told what to do. Tests send it commands as text through `say`, and what follows
 * from them reaches the client only while `house.run`, `house.frame` or `house.until` moves time
 * on. After that they compare the models, the cells and the newest scene. `Details` adds a record
 * of the client's requests, and `Phone` repeats checks of the layout on two screens. Bets and
 * balances are in hundredths of a chip, so 2500 means 25 chips.
 */
#include "screens/ZQSRoomQuick.h"

#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "engine/Input.h"
#include "engine/Platform.h"
#include "engine/ScrollView.h"
#include "engine/Steps.h"
#include "engine/Text.h"
#include "localserver/Lobby.h"
#include "models/ZQMRoom.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "models/ZQPMRoom.h"
#include "screens/ZQSGame.h"
#include "screens/ZQSTableInfo.h"
#include "screens/ZQVBigTable.h"
#include "screens/ZQVNavigator.h"
#include "screens/ZQVQuickCollection.h"
#include "screens/ZQVQuickTableCell.h"
#include "screens/ZQVTableInfo.h"
#include "social/profiles/ZQVUser.h"
#include "tests/support/Finger.h"
#include "tests/support/Online.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVTweens.h"

namespace {

/// A player who looks at a room whose tables change only on command.
struct Room : Player {
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        // Stops the server's own changes. The second that follows lets those that are already on
        // their way arrive.
        say("still on");
        house.run(1);
    }
    // For commands that answer with a plain "ok". A refused one is reported with its text and the
    // test goes on.
    void say(const std::string& command) { EXPECT_EQ(house.server().control(command), "ok\n") << command; }
    static ZQVNavigator& navigator() { return *ZQApplication::app()->navigator(); }
    template <class Scene>
    static Scene* top() {
        return dynamic_cast<Scene*>(navigator().LastSceneInStack());
    }
    static std::string topName() { return top<ZQVSceneBase>()->object().name(); }

    void enter() {
        navigator().gotoScene("ZQSRoom", std::make_shared<ZQMRoom>("blackjack_sixdeck.1"));
        // The scene is on top before the server has answered. Only m_isInRoom tells that its
        // tables are there, so `room` is set after that. A test that opens the room without this
        // method has to set it itself.
        ASSERT_TRUE(house.until([] { return top<ZQSRoomQuick>() && top<ZQSRoomQuick>()->m_isInRoom; }));
        room = top<ZQSRoomQuick>();
        house.run(0.5);
    }
    // Gives null for a table that the client doesn't know, which is how tests wait for one to come
    // or go. Needs `room` to be set.
    std::shared_ptr<ZQMTable> table(int id) const {
        const auto found = room->m_room->m_tables.find(id);
        return found == room->m_room->m_tables.end() ? nullptr : found->second;
    }
    /// Leaves only the tables given here.
    void furnish(std::initializer_list<std::string> tables) {
        // Clears the room first, so an empty list leaves it without tables. Each entry starts with
        // the number of the table, followed by what differs from a usual one.
        say("table_del all room=blackjack_sixdeck.1");
        for (const auto& table : tables) say(fmt::format("table_set {} room=blackjack_sixdeck.1", table));
    }
    // Lists the tables in the order of the view. A dash marks a position that is kept although its
    // table has gone.
    std::string positions() const {
        std::string ids;
        for (const auto& table : room->m_proom->m_presentationTables->m_presentedTables)
            ids += table ? std::to_string(table->m_id()) + " " : "- ";
        return ids;
    }
    ZQSRoomQuick* room = nullptr;
};

TEST_F(Room, FollowsItsTables) {
    furnish({"30 free=1 bet=1000 status=1:ordinary", "31 free=3 bet=1000 status=1:ordinary",
             "32 free=2 bet=1000 status=1:ordinary"});
    enter();
    // Tables with fewer free seats come first: 30 has one, 32 has two and 31 has three.
    EXPECT_EQ(positions(), "30 32 31 ");
    // The last table takes the place of one that goes.
    say("table_del 30");
    ASSERT_TRUE(house.until([&] { return !table(30); }));
    EXPECT_EQ(positions(), "31 32 - ");
    // Says once more that 30 is gone. The client has no such table any longer and must not move
    // another one for it.
    say(R"(push /blackjack_sixdeck/1/room_update <table_del><table id="30"/></table_del>)");
    house.run(1);
    room->m_collection->onCellTouch(table(32), nullptr);
    EXPECT_EQ(room->TableInfo->m_table, table(32));

    say("table_set 33 free=3 bet=100000000 status=1:ordinary");
    say("table_set 32 free=1");
    ASSERT_TRUE(house.until([&] { return table(33) && table(32)->m_placeFree == 1; }));
    // The new table fills the gap at the end. Table 32 now has fewer free seats than 31 but keeps
    // its position, as changes don't sort the list again.
    EXPECT_EQ(positions(), "31 32 33 ");
    EXPECT_TRUE(room->JoinButton->active());

    say("table_del 32");
    ASSERT_TRUE(house.until([&] { return !table(32); }));
    EXPECT_EQ(positions(), "31 33 - ");
    // Table 33 has moved into the position of 32, and the cell there must show it. The panel was
    // about 32 and must become empty instead of following the cell to 33.
    const auto* moved = dynamic_cast<ZQVQuickTableCell*>(room->m_collection->places[1]->getCell());
    EXPECT_EQ(moved->m_table, table(33));
    EXPECT_EQ(room->TableInfo->m_table, nullptr);
    EXPECT_FALSE(room->JoinButton->active());
    say("table_set 34 free=3 bet=1000");
    ASSERT_TRUE(house.until([&] { return table(34) != nullptr; }));
    EXPECT_EQ(positions(), "31 33 34 ");

    // A player who has less than the bet isn't let in.
    room->m_collection->onCellTouch(table(33), nullptr);
    EXPECT_TRUE(room->JoinLockButton->active());
    // The lock leads to the notice about the balance, not to the table. The bet of 100000000
    // appears there as 1M chips.
    room->onJoin();
    EXPECT_EQ(topName(), "ZQSBalance scene");
    EXPECT_EQ(house.steps("expect ZQSBalance \"1M chips\""), "");
}

TEST_F(Room, KnowsWhatTheServerKnowsAfterALivelyWhile) {
    enter();
    for (int id = 31; id < 39; ++id) say(fmt::format("table_set {}", id));  // more than are in view
    // The filter is on while the server changes its tables for 20 seconds, so tables come and go
    // in the view and in the model at different times. It is taken off before the comparison.
    room->onSuitableTouch();
    say("still off");
    house.run(20);
    say("still on");
    house.run(1);
    room->onSuitableLongTouch();
    house.run(0.1);
    std::string known;
    // Written in the form of the server's own list, so that the two texts can be compared as a
    // whole.
    for (const auto& [id, table] : room->m_room->m_tables)
        known += fmt::format("{}: {} of {} seats taken, bet {}\n", id, table->m_placeOccupied, table->m_places.size(),
                             table->m_bet);
    // The server also tells passwords and whether watching is allowed, which the text above leaves
    // out. Every occurrence is cut out before comparing.
    std::string told = house.server().control("tables room=blackjack_sixdeck.1");
    for (const char* more : {", password 1234", ", no watching"})
        for (std::size_t at; (at = told.find(more)) != std::string::npos;) told.erase(at, std::strlen(more));
    EXPECT_EQ(known, told);
    // Each cell in view shows the table of its position.
    int seen = 0;
    for (std::size_t pos = 0; pos < room->m_collection->places.size(); ++pos) {
        const auto* cell = dynamic_cast<ZQVQuickTableCell*>(room->m_collection->places[pos]->getCell());
        // Positions out of view have no cell, or one that isn't active, and are skipped.
        if (!cell || !cell->object().activeInTree()) continue;
        EXPECT_EQ(cell->m_table, room->m_proom->m_presentationTables->m_presentedTables[pos]) << pos;
        ++seen;
    }
    EXPECT_GT(seen, 2);
    // There have to be fewer cells than positions. Otherwise the loop would say nothing about
    // cells that are used again for other tables.
    EXPECT_LT(seen, static_cast<int>(room->m_collection->places.size()));
}

TEST_F(Room, FiltersMoveOnlyWhatTheyConcern) {
    furnish({"31 free=3 bet=1000 status=1:ordinary", "32 free=0 bet=1000 status=1:ordinary"});
    enter();
    EXPECT_EQ(positions(), "31 32 ");
    room->onSuitableTouch();
    // The filter hides the full table 32. Once a seat becomes free there, it is added at the end
    // and 31 stays where it is.
    EXPECT_EQ(positions(), "31 ");
    say("table_set 32 free=1");
    ASSERT_TRUE(house.until([&] { return table(32)->m_placeFree == 1; }));
    EXPECT_EQ(positions(), "31 32 ");
    say("table_set 31 free=0;table_set 32 free=0");
    ASSERT_TRUE(house.until([&] { return table(32)->m_placeFree == 0; }));
    // Tables that drop out of the filter while it is on leave gaps. With nothing but gaps, the
    // invitation has to appear as in an empty room.
    EXPECT_EQ(positions(), "- - ");
    EXPECT_TRUE(room->CollectionInvitationLabel->object().active());
    room->onSuitableLongTouch();
    EXPECT_EQ(positions(), "31 32 ");
    EXPECT_FALSE(room->CollectionInvitationLabel->object().active());
}

TEST_F(Room, ShowsItsTablesWhereOnlyGapsWereLeft) {
    furnish({});
    // Tables 101 to 129 have one free seat and the other eleven have two, so the first group fills
    // the start of the list. Those are the ones deleted below, one after another.
    for (int id = 101; id <= 140; ++id)
        say(fmt::format("table_set {} room=blackjack_sixdeck.1 free={} bet=1000 status=1:ordinary", id,
                        id < 130 ? 1 : 2));
    enter();
    const auto inView = [&] { return engine::Steps::find("TableCell").size(); };
    ASSERT_GT(inView(), 2u);
    // The limits make sure that the list is longer than the view, since otherwise there would be
    // no gaps out of sight.
    ASSERT_LT(inView(), 20u);
    for (int id = 101; id < 130; ++id) {
        say(fmt::format("table_del {}", id));
        house.run(0.1);
        // Holds after each deletion and not just at the end, as the view must not be empty even
        // for a while.
        EXPECT_GT(inView(), 0u) << id;
    }
}

TEST_F(Room, ClosesUpWhereItIsDrawnToNothingButGaps) {
    furnish({});
    for (int id = 101; id <= 160; ++id)
        say(fmt::format("table_set {} room=blackjack_sixdeck.1 free=2 bet=1000 status=1:ordinary", id));
    enter();
    house.run(2);
    const auto& shown = room->m_proom->m_presentationTables->m_presentedTables;
    std::vector<int> gone;
    // The numbers are collected first because `shown` is the live list, which changes with each
    // deletion. Of 60 tables this takes positions 24 to 56, leaving the first 24 and the last
    // three with a long stretch between them.
    for (std::size_t pos = 24; pos < shown.size() - 3; ++pos) gone.push_back(shown[pos]->m_id());
    for (const int id : gone) say(fmt::format("table_del {}", id));
    house.run(0.5);
    engine::ScrollView& list = *room->CellCollectionPlace;
    for (const float from : {0.9f, 0.7f, 0.5f, 0.3f, 0.1f}) {
        // Jumps to five places in the list, also into the stretch where the tables were. Within
        // 0.2 seconds some table has to be in view at each.
        list.setNormalizedPosition({0, from});
        house.run(0.2);
        EXPECT_GT(engine::Steps::find("TableCell").size(), 0u) << from;
    }
}

TEST_F(Room, MovesNothingUnderTheFingerAsItFillsTheGaps) {
    // Once in the middle of the list, with the finger moving by 50, and once at position 0, with
    // the finger just resting.
    for (const float from : {0.5f, 0.f}) {
        furnish({});
        for (int id = 101; id <= 140; ++id)
            say(fmt::format("table_set {} room=blackjack_sixdeck.1 free=2 bet=1000 status=1:ordinary", id));
        enter();
        house.run(2);
        engine::ScrollView& list = *room->CellCollectionPlace;
        list.setNormalizedPosition({0, from});
        house.frame();
        const engine::Vec2 finger = list.object().transform().bounds().center();
        // The upper edge of the whole content on the screen. It moves if the list is shifted under
        // the finger.
        const auto drawn = [&] { return list.content->transform().bounds().top(); };
        engine::input().press(0, finger);
        house.run(0.1);
        engine::input().move(0, finger + engine::Vec2(0, from * 100));
        house.run(0.1);
        const float before = drawn();
        // Collected before the first deletion, since the cells are given other tables as soon as
        // theirs are gone.
        std::vector<int> inView;
        for (const auto* cell : engine::Steps::find("TableCell"))
            inView.push_back(cell->find<ZQVQuickTableCell>()->m_table->m_id());
        for (const int id : inView) {
            say(fmt::format("table_del {}", id));
            house.run(0.1);
        }
        // Compared just for the middle. At position 0 the content is allowed to move as the list
        // gets shorter.
        if (from > 0) {
            EXPECT_NEAR(drawn(), before, 1);
        }
        engine::input().release(0, finger);
        house.run(1);
        // After the release the list may close its gaps, and tables have to be in view again.
        EXPECT_GT(engine::Steps::find("TableCell").size(), 2u) << from;
        // Leaves the room, so that the next round enters one with new tables.
        navigator().sceneBack(true);
    }
}

/// The last table moves to the place of one that has just gone. A press that was meant for that one must not count,
/// also while the list still glides.
TEST_F(Room, APressOnATableThatHasJustGoneOpensNoOther) {
    furnish({});
    for (int id = 101; id <= 140; ++id)
        say(fmt::format("table_set {} room=blackjack_sixdeck.1 free=2 bet=1000 status=1:ordinary", id));
    enter();
    for (const bool glides : {false, true}) {
        if (glides) {
            ASSERT_EQ(house.steps("drag TableCell[4] 0 300"), "");
            // By now the finger is off, but the list hasn't come to rest.
            house.run(1.3);
        }
        // The cell is kept by reference and its place is read once. After the deletion the same
        // cell shows another table at that place.
        const auto& cell = *engine::Steps::find("TableCell").at(4)->get<ZQVQuickTableCell>();
        const engine::Vec2 at = finger::middle(cell.object());
        ASSERT_TRUE(engine::input().acceptsPress(at));
        const int gone = cell.m_table->m_id();
        say(fmt::format("table_del {}", gone));
        ASSERT_TRUE(house.until([&] { return !table(gone); }));
        house.run(0.1);
        // Makes sure that another table has moved in. With an empty cell, the refusal below would
        // prove nothing.
        ASSERT_NE(cell.m_table, nullptr);
        EXPECT_FALSE(engine::input().acceptsPress(at)) << glides;
        house.run(0.2);
        // The refusal lasts only a moment. After that a press is meant for the table that can now
        // be seen.
        EXPECT_TRUE(engine::input().acceptsPress(at)) << glides;
    }
}

TEST_F(Room, OffersNothingAtATableThatAFilterHides) {
    furnish({"31 free=3 bet=1000 status=1:ordinary", "32 free=0 bet=1000 status=1:ordinary"});
    enter();
    room->m_collection->onCellTouch(table(32), nullptr);
    room->onSuitableTouch();
    // The panel must not offer a table that isn't in the list. The choice is remembered, though,
    // and comes back with the table when the filter is taken off.
    EXPECT_EQ(room->TableInfo->m_table, nullptr);
    EXPECT_FALSE(room->JoinLockButton->active());
    room->onSuitableLongTouch();
    EXPECT_EQ(room->TableInfo->m_table, table(32));
    // Closing the panel ends the choice for good, so switching the filter on and off doesn't bring
    // it back.
    room->closeTableInfo();
    room->onSuitableTouch();
    room->onSuitableLongTouch();
    EXPECT_EQ(room->TableInfo->m_table, nullptr);
}

TEST_F(Room, FramesOneTableAlsoForWhoComesBackFromAnother) {
    furnish({"31 free=3 bet=1000 status=1:ordinary", "32 free=3 bet=1000 status=1:ordinary"});
    enter();
    const auto framed = [this] {
        // The frames fade in and out, so the alpha is read after half a second. Two numbers in the
        // text would mean that an old frame has stayed.
        house.run(0.5);
        std::string ids;
        for (const auto* cell : room->m_collection->finds<ZQVQuickTableCell>())
            if (ZQVRectTransformAlphaExtension::getAlpha(*cell->BackShine) > 0)
                ids += std::to_string(cell->m_table->m_id()) + " ";
        return ids;
    };
    const auto touch = [this](std::size_t at) { room->m_collection->finds<ZQVQuickTableCell>().at(at)->onCellTouch(); };
    touch(0);
    EXPECT_EQ(framed(), "31 ");
    room->onJoin();
    house.run(3);
    navigator().sceneBack(false);
    ASSERT_TRUE(house.until([&] { return room->m_isInRoom; }));
    // The frame of 31 survives the visit to the table. It must also be known to the collection, or
    // touching 32 would leave both framed.
    EXPECT_EQ(framed(), "31 ");
    touch(1);
    EXPECT_EQ(framed(), "32 ");
}

TEST_F(Room, ThatWasLeftBeforeItWasFilledWaitsOn) {
    // Slows the connection down so much that the room is left before its tables have come.
    say("line 3000");
    navigator().gotoScene("ZQSRoom", std::make_shared<ZQMRoom>("blackjack_sixdeck.1"));
    house.run(1);
    // Set by hand, because `enter` would wait until the room is filled.
    room = top<ZQSRoomQuick>();
    navigator().gotoScene("ZQSBank");
    house.run(1);
    navigator().sceneBack(false);
    // The state that must not be seen: the content is shown although the room isn't filled yet.
    const auto isEmptyInView = [this] { return !room->m_isInRoom && room->m_layout->mainContentPlace->active(); };
    for (int i = 0; i < 40; ++i) {
        // Looks at each frame on the way back, since an empty room might flash up for just one of
        // them.
        house.frame();
        EXPECT_FALSE(isEmptyInView()) << i;
    }
    EXPECT_TRUE(house.until([this] { return room->m_isInRoom; }));
    EXPECT_TRUE(room->m_layout->mainContentPlace->active());
}

TEST_F(Room, KeepsItsPlaceForWhoComesBackFromATable) {
    enter();
    auto& content = room->CellCollectionPlace->content->transform();
    content.setAnchoredPosition({content.anchoredPosition().x, 300});
    house.run(0.5);
    // Read after half a second, as the list may still correct the 300 that it was given.
    const float place = content.anchoredPosition().y;
    ASSERT_GT(place, 100);
    room->onQuickPlay();
    house.run(3);
    ASSERT_EQ(topName(), "ZQSGame scene");
    // Delays the answers a little, so that the list has to wait for its tables on the way back and
    // could lose its place meanwhile.
    say("line 100");
    navigator().sceneBack(false);
    house.run(3);
    EXPECT_TRUE(room->m_isInRoom);
    EXPECT_NEAR(content.anchoredPosition().y, place, 1);
}

TEST_F(Room, SendsThePoorToTheirBalanceOnceInAWhile) {
    // One hundredth short of the 25 chips that the room asks for.
    say("balance 2499");
    ASSERT_TRUE(house.until([] { return session().balance() == 2499; }));
    navigator().gotoScene("ZQSRoom", std::make_shared<ZQMRoom>("blackjack_sixdeck.1"));
    EXPECT_EQ(topName(), "ZQSBalance scene");
    house.run(1);
    navigator().sceneBack(false);
    // Going back from the notice leads into the room. The notice doesn't come a second time, or
    // the player could not get past it.
    EXPECT_TRUE(house.until([] { return top<ZQSRoomQuick>() && top<ZQSRoomQuick>()->m_isInRoom; }));
    EXPECT_THAT(top<ZQSRoomQuick>()->TableInfo->roomInfoLabel->text(), testing::HasSubstr("Blackjack"));
    furnish({});
    // In an empty room, somebody with so little money is offered chips and led to the bank.
    EXPECT_EQ(house.steps("expect CollectionInvitationCreateButton \"Get chips\"\n"
                          "tap CollectionInvitationCreateButton\nwait ZQSBank"),
              "");
}

/// The player's last chips may lie on the table that they come from, and are back a moment later.
TEST_F(Room, AllowsPlayingOnceTheChipsAreBack) {
    say("balance 0");
    ASSERT_TRUE(house.until([] { return session().balance() == 0; }));
    navigator().gotoScene("ZQSRoom", std::make_shared<ZQMRoom>("blackjack_sixdeck.1"));
    EXPECT_EQ(house.steps("expect ZQSBalance \"Running low\""), "");
    // Still one too few, so the notice has to stay.
    say("balance 2499");
    house.run(2);
    auto* question = ZQVModalManager::manager()->modalShow("ZQVModalExit", {}, true);
    // Enough now, but a question lies over the notice, and the scene must not change beneath it.
    // The way into the room is open once the question is hidden.
    say("balance 2500");
    house.run(2);
    EXPECT_EQ(topName(), "ZQSBalance scene") << "under a question";
    ZQVModalManager::manager()->modalHide(question);
    EXPECT_TRUE(house.until([] { return top<ZQSRoomQuick>() && top<ZQSRoomQuick>()->m_isInRoom; }));
}

TEST_F(Room, IsOpenToWhatThePlayerHasNow) {
    furnish({"31 free=3 bet=2000", "32 free=3 bet=1000000", "33 free=0 bet=2000"});
    enter();
    room->m_collection->onCellTouch(table(33), nullptr);
    EXPECT_TRUE(room->JoinLockButton->active());
    // The lock has two reasons. Table 33 has no free seat, while 32 asks for more than the player
    // has, and the label has to name the right one.
    EXPECT_EQ(room->JoinLockButtonLabel->text(), "No free seats");
    room->m_collection->onCellTouch(table(32), nullptr);
    EXPECT_TRUE(room->JoinLockButton->active());
    EXPECT_EQ(room->JoinLockButtonLabel->text(), "Too few chips");
    // Exactly the bet is enough. The table isn't touched again, so the panel has to follow the
    // balance by itself, and so have the details below.
    say("balance 1000000");
    ASSERT_TRUE(house.until([] { return session().balance() == 1000000; }));
    EXPECT_TRUE(room->JoinButton->active());
    room->onTableInfo();
    ASSERT_TRUE(house.until([] { return top<ZQSTableInfo>() && top<ZQSTableInfo>()->m_isInTableInfo; }));
    EXPECT_TRUE(top<ZQSTableInfo>()->JoinButton->active());
    say("balance 999999");
    ASSERT_TRUE(house.until([] { return session().balance() == 999999; }));
    EXPECT_TRUE(top<ZQSTableInfo>()->JoinLockButton->active());
    navigator().sceneBack(false);
    ASSERT_TRUE(house.until([&] { return room->m_isInRoom; }));

    // "Play now" asks for a table like the last one, unless the player only watched there or has less than 20 bets.
    const auto isAt = [&] {
        // Gives the table of the game that has opened, or 0 if none has, and returns to the room
        // for the next case.
        house.run(3);
        const int id = top<ZQSGame>() ? top<ZQSGame>()->m_table->m_id() : 0;
        navigator().sceneBack(false);
        house.run(2);
        return id;
    };
    const auto has = [&](std::int64_t money) {
        say(fmt::format("balance {}", money));
        return house.until([&] { return session().balance() == money; });
    };
    room->onWatch();
    // The player was at 32 only to watch, so the quick play that follows leads to the cheaper 31.
    EXPECT_EQ(isAt(), 32);
    ASSERT_TRUE(has(1000000));
    room->onQuickPlay();
    EXPECT_EQ(isAt(), 31);
    room->onJoin();
    EXPECT_EQ(isAt(), 32);
    // Twenty bets of 1000000 are 20000000. With exactly that, the last table counts, and with one
    // less it doesn't.
    ASSERT_TRUE(has(20000000));
    room->onQuickPlay();
    EXPECT_EQ(isAt(), 32);
    ASSERT_TRUE(has(19999999));
    room->onQuickPlay();
    EXPECT_EQ(isAt(), 31);
}

TEST_F(Room, AWrongLetterInAPasswordLosesNoTable) {
    furnish({"31 free=3 bet=2000 password=ace", "32 free=3 bet=2000"});
    enter();
    room->m_collection->onCellPlayPassTouch(table(31));
    // The way that each wrong password has to take: the error, back to the room, and from the
    // panel to the question again. It ends with the question open, so the next attempt can type at
    // once.
    const char* const back =
        "wait ZQSError\nexpect errorText \"Check the password\"\ngone ZQSGame\ntap closeButton\nwait ZQSRoom\n"
        "gone ZQSError\ntap JoinPassButton\nwait ZQVModalTablePassword";
    EXPECT_EQ(house.steps(std::string("wait ZQVModalTablePassword\ntap joinButton\n") + back), "") << "without any";
    EXPECT_EQ(house.steps(std::string("type PasswordInputField \"acr\"\nsubmit\n") + back), "");
    // The right password leads to the table, which shows that the failed attempts have left it in
    // the panel.
    EXPECT_EQ(house.steps("type PasswordInputField \"ace\"\nsubmit\nwait BlackjackPlayers_3 20"), "");
    EXPECT_EQ(top<ZQSGame>()->m_table->m_id(), 31);
}

TEST_F(Room, ACancelledPasswordKeepsTheTableInThePanel) {
    furnish({"31 free=3 bet=2000 password=ace", "32 free=3 bet=2000"});
    enter();
    // The panel is about 32 when the password for 31 is asked. Cancelling must leave 32 there, and
    // the join button has to lead to that table.
    room->m_collection->onCellTouch(table(32), nullptr);
    room->m_collection->onCellPlayPassTouch(table(31));
    bool leaves = false;
    // Notes the request without stopping it: the part before the comma remembers a match, and the
    // true after it lets the request pass. Set before the steps so that none is missed.
    house.server().watch([&](const std::string& path) { return leaves |= path == "/lobby/room_leave", true; });
    ASSERT_EQ(house.steps("wait ZQVModalTablePassword\nkey back\ngone ZQVModalTablePassword\ntap JoinButton\n"
                          "wait BlackjackPlayers_3 20"),
              "");
    EXPECT_EQ(top<ZQSGame>()->m_table->m_id(), 32);
    EXPECT_TRUE(house.until([&] { return leaves; })) << "the room would go on telling him of its tables";
}

TEST_F(Room, ThatCannotBeEnteredLeadsBack) {
    say("error 7 path=/lobby/room_enter times=1");
    const int scenes = navigator().sceneCount();
    navigator().gotoScene("ZQSRoom", std::make_shared<ZQMRoom>("blackjack_sixdeck.1"));
    ASSERT_TRUE(house.until([] { return topName() == "ZQSError scene"; }));
    // The error takes the place of the room instead of lying over it, so closing it can't lead
    // back into a room that wasn't entered.
    EXPECT_EQ(navigator().sceneCount(), scenes + 1);
    EXPECT_EQ(top<ZQVSceneBase>()->context().as<std::int64_t>(0), 20008);
}

TEST_F(Room, ThatRefusesItsTablesIsEnteredAgain) {
    furnish({"31 free=3 bet=1000"});
    enter();
    room->m_collection->onCellTouch(table(31), nullptr);
    room->onTableInfo();
    ASSERT_TRUE(house.until([] { return top<ZQSTableInfo>() && top<ZQSTableInfo>()->m_isInTableInfo; }));
    // Coming back from the details, the client first asks for the tables of the room that it is
    // still in. This is refused once, so it has to enter again.
    say("error 7 path=/lobby/room_info2 times=1");
    navigator().sceneBack(false);
    ASSERT_TRUE(house.until([&] { return room->m_isInRoom; }));
    // A new table tells more than m_isInRoom: it arrives only if the server counts the player
    // among those it informs.
    say("table_set 32 free=2 room=blackjack_sixdeck.1");
    EXPECT_TRUE(house.until([&] { return !!table(32); }));
}

TEST_F(Room, OfAGameThatTheClientLacksLeadsToTheLobby) {
    // Waits for the lobby first, so that the same name at the end means that the client has come
    // back to it.
    ASSERT_TRUE(house.until([] { return topName() == "ZQSLobby scene"; }));
    navigator().gotoScene("ZQSRoom", std::make_shared<ZQMRoom>("bura.1"));
    house.run(2);
    EXPECT_EQ(topName(), "ZQSLobby scene");
    // The client must find out by itself that it lacks the game, without asking the server for
    // anything that is out of place.
    EXPECT_THAT(house.server().protocolErrors(), testing::IsEmpty());
}

TEST_F(Room, LateAnswersChangeNothing) {
    say("error 7 path=/lobby/room_enter times=1");
    navigator().gotoScene("ZQSRoom", std::make_shared<ZQMRoom>("blackjack_sixdeck.1"));
    // The second scene opens before the refusal has arrived. The error belongs to a room that the
    // player has left and must not cover the new scene.
    navigator().gotoScene("ZQSTablePassword", std::make_shared<ZQMTable>("blackjack_sixdeck", 1, 5));
    house.run(3);
    EXPECT_EQ(topName(), "ZQSTablePassword scene");
}

TEST_F(Room, ATableThatIsGoneOffersNothing) {
    furnish({"31 free=3 bet=1000 password=ace"});
    enter();
    room->m_collection->onCellTouch(table(31), nullptr);
    house.run(2);  // the panel has asked about the table, too
    // Meant for the request of the details. As it works just once, the panel's own request has to
    // be over by now.
    say("error 7 path=/lobby/table_info2 times=1");
    room->onTableInfo();
    ASSERT_TRUE(house.until([] { return top<ZQSTableInfo>() && top<ZQSTableInfo>()->m_isDeletedTable; }));
    EXPECT_FALSE(top<ZQSTableInfo>()->JoinPassButton->active());
    EXPECT_FALSE(top<ZQSTableInfo>()->WatchPassButton->active());

    // The table goes while the player types its password.
    navigator().sceneBack(false);
    ASSERT_TRUE(house.until([&] { return room->m_isInRoom; }));
    room->onTableInfo();
    // The table goes between typing and submitting. The client still has to answer the password
    // with an error instead of waiting for a table that isn't there.
    ASSERT_EQ(house.steps("tap JoinPassButton\ntype PasswordInputField \"ace\"\nserver \"table_del 31\"\n"
                          "wait Gone\nsubmit\nwait ZQSError"),
              "");
}

TEST_F(Room, NoWaitOutlivesALostConnection) {
    furnish({"31 free=3 bet=1000"});
    enter();
    room->m_collection->onCellTouch(table(31), nullptr);
    // Cuts the connection and gives the client a second to notice. True once it is connected again
    // and shows no waiting window, which it must manage within 30 seconds.
    const auto endsWaiting = [this] {
        say("drop");
        house.run(1);
        return house.until([] { return session().isConnect() && !ZQVModalManager::manager()->isModalWaitShow(); }, 30);
    };
    EXPECT_TRUE(endsWaiting());
    EXPECT_TRUE(house.until([&] { return room->m_isInRoom; }));
    room->onTableInfo();
    ASSERT_TRUE(house.until([] { return top<ZQSTableInfo>() && top<ZQSTableInfo>()->m_isInTableInfo; }));
    EXPECT_TRUE(endsWaiting());
    // The table ends while the client, just woken, asks about it.
    bool asked = false;
    house.server().watch([&](const std::string& path) { return asked |= path.starts_with("/lobby/table_info"), true; });
    // Leaves half a second between request and answer for the table to be deleted in. Waking up
    // makes the client ask.
    say("late 500 path=/lobby/table_info");
    ASSERT_EQ(house.steps("key pause\nkey resume"), "");
    ASSERT_TRUE(house.until([&] { return asked; }));
    say("table_del 31");
    EXPECT_TRUE(house.until([] { return top<ZQSTableInfo>()->m_isDeletedTable; }));
    // Lets the late answer come in as well while the table already counts as deleted.
    house.run(1);
}

/// Checks that the details of a table change with it, from wherever they are opened.
struct Details : Room {
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Room::SetUp());
        // The tests return to the lobby with scenePopTo, so it has to be there before other scenes
        // are put on top.
        ASSERT_TRUE(house.until([] { return topName() == "ZQSLobby scene"; }));
        furnish({"31 free=3 bet=1000"});
    }
    // Changes table 31 on the server and waits up to three seconds for the open details to show
    // it. `free` has to differ from the number that they show already, or the wait would end at
    // once and prove nothing.
    bool follow(int free) {
        const auto* info = top<ZQSTableInfo>();
        if (!info || !house.until([&] { return info->m_isInTableInfo; })) return false;
        house.run(2);  // the scene below is closed by now
        say(fmt::format("table_set 31 free={} room=blackjack_sixdeck.1", free));
        return house.until([&] { return info->m_table->m_placeFree == free; }, 3);
    }
    bool isInRoom() {
        // Asks the server and not the client. The two seconds let a request to enter or leave
        // arrive first.
        house.run(2);
        return !house.server().service<localserver::Lobby>().room("blackjack_sixdeck", 1)->guests.empty();
    }
    /// The client's requests about rooms and tables since the last call.
    std::string asked() { return std::exchange(asked_, {}); }
    void listen() {
        house.server().watch([this](const std::string& path) {
            // Keeps the last part of the path: "/lobby/room_enter" becomes "room_enter " with a
            // space that separates the entries.
            const std::string word = path.substr(path.rfind('/') + 1) + " ";
            const bool counts = word.starts_with("room_enter") || word.starts_with("room_leave") ||
                                word.starts_with("room_info") || word.starts_with("table_info");
            // The same request twice in a row is recorded once, so the expected texts tell the
            // order and not how often the client asks.
            if (counts && !asked_.ends_with(word)) asked_ += word;
            return true;
        });
    }

private:
    std::string asked_;
};

TEST_F(Details, FollowTheServerWhoeverOpensThem) {
    enter();
    room->m_collection->onCellTouch(table(31), nullptr);
    room->TableInfo->m_bigTable->onTableInfo();
    EXPECT_TRUE(follow(2)) << "from the drawing of the table";
    navigator().sceneBack(false);
    ASSERT_TRUE(house.until([&] { return room->m_isInRoom; }));
    say("table_set 32 free=3 bet=1000 room=blackjack_sixdeck.1");
    // Opens the details with nothing but the table. They have to find out its room themselves to
    // be told of changes.
    navigator().gotoScene("ZQSTableInfo", table(31));
    EXPECT_TRUE(follow(1)) << "without a word about the room";
    say("table_set 32 free=2 room=blackjack_sixdeck.1");
    house.run(1);
    // The room's updates concern all its tables. With the 2 of table 32 here, the details would
    // have taken over the wrong one.
    EXPECT_EQ(top<ZQSTableInfo>()->m_table->m_placeFree, 1) << "another table changed";
    navigator().scenePopTo({"ZQSLobby"});
    // Jumping to the lobby past the room must still tell the server that the player has left.
    EXPECT_FALSE(isInRoom());

    // As from the profile of a player who sits there.
    navigator().passToLocation("blackjack_sixdeck.1.31");
    EXPECT_TRUE(follow(3)) << "past the room";
    navigator().sceneBack(false);
    ASSERT_TRUE(house.until([] { return top<ZQSRoomQuick>() && top<ZQSRoomQuick>()->m_isInRoom; }));
    // The room lies beneath the details all the same, and going back fills it with its own name.
    EXPECT_EQ(top<ZQSRoomQuick>()->TableInfo->roomInfoLabel->text(), "Room - Blackjack");
    navigator().scenePopTo({"ZQSLobby"});
    EXPECT_FALSE(isInRoom());
}

TEST_F(Details, EnterTheRoomAgainAfterAnOpenTable) {
    enter();
    room->m_collection->onCellTouch(table(31), nullptr);
    house.run(2);
    listen();
    room->onTableInfo();
    ASSERT_TRUE(house.until([] { return top<ZQSTableInfo>() && top<ZQSTableInfo>()->m_isInTableInfo; }));
    house.run(1);
    // The player is still in the room, so only the table is asked about.
    EXPECT_EQ(asked(), "table_info2 ");
    top<ZQSTableInfo>()->onJoin();
    house.run(3);
    ASSERT_EQ(topName(), "ZQSGame scene");
    // Drops what joining the table has caused.
    asked();
    navigator().sceneBack(false);
    house.run(3);
    // Playing has ended the stay in the room, so the details have to enter it again before they
    // ask about their table.
    EXPECT_EQ(asked(), "room_enter table_info2 ");
    navigator().sceneBack(false);
    house.run(3);
    // The details have already entered the room. Here its list is enough, and room_enter would be
    // one request too many.
    EXPECT_EQ(asked(), "room_info2 table_info2 ");
    EXPECT_TRUE(isInRoom());
    navigator().sceneBack(false);
    EXPECT_FALSE(isInRoom());
    EXPECT_EQ(asked(), "room_leave ");
}

/// The server says meanwhile that the player has come to the table, or has left it.
TEST_F(Details, SlideOutAndInAsTheyWere) {
    // Looks at 40 frames one by one, as a button that changes for a moment during the slide would
    // escape a single look at the end.
    const auto staysOpen = [this](const TableScene& scene) {
        for (int i = 0; i < 40; ++i) {
            house.frame();
            if (!scene.JoinButton->active() || scene.JoinLockButton->active()) return false;
        }
        return true;
    };
    enter();
    const auto before = room->m_layout;
    navigator().passToLocation("blackjack_sixdeck.1.31");
    house.frame();
    EXPECT_TRUE(before) << "what he comes from slides out, too";
    ASSERT_TRUE(house.until([] { return top<ZQSTableInfo>() && top<ZQSTableInfo>()->m_isInTableInfo; }));
    house.run(1);
    const auto* info = top<ZQSTableInfo>();
    top<ZQSTableInfo>()->onJoin();
    EXPECT_TRUE(staysOpen(*info));
    house.run(3);
    ASSERT_EQ(topName(), "ZQSGame scene");
    navigator().sceneBack(false);
    // The details stayed beneath the game. They have to slide in with an open join button even
    // before the server has answered again.
    EXPECT_TRUE(staysOpen(*info));

    navigator().sceneBack(false);
    ASSERT_TRUE(house.until([] { return top<ZQSRoomQuick>() && top<ZQSRoomQuick>()->m_isInRoom; }));
    // Taken anew, because `room` still points to the one that was entered at the beginning.
    room = top<ZQSRoomQuick>();
    room->m_collection->onCellTouch(table(31), nullptr);
    house.run(1);
    room->onJoin();
    EXPECT_TRUE(staysOpen(*room));
}

/// Back in the room, the client waits for the server, and two presses of the back key during a wait end the client.
/// Those of a player who just wanted to go back quickly don't.
TEST_F(Details, GoingBackTwiceStaysInTheClient) {
    enter();
    room->m_collection->onCellTouch(table(31), nullptr);
    house.run(2);
    room->onTableInfo();
    ASSERT_TRUE(house.until([] { return top<ZQSTableInfo>() && top<ZQSTableInfo>()->m_isInTableInfo; }));
    house.run(1);
    // With both answers held back, the client is sure to wait in the room, whichever way it asks.
    say("late 5000 path=/lobby/room_info2");
    say("late 5000 path=/lobby/room_enter");
    // Presses the key the given number of times, with one frame each for down and up and then 0.3
    // seconds. Whether the client has ended is read from its log.
    const auto ends = [this](int presses) {
        for (int i = 0; i < presses; ++i) {
            for (const bool down : {true, false}) {
                engine::input().key(engine::Key::Back, down);
                house.frame();
            }
            house.run(0.3);
        }
        return ZQCommon::logHistory().find("application exit") != std::string::npos;
    };
    // The first press leaves the details and the other four fall into the wait. They follow so
    // closely that they count as part of the same wish to go back.
    EXPECT_FALSE(ends(5));
    EXPECT_TRUE(ZQVModalManager::manager()->isModalWaitShow());
    house.run(0.5);
    // After a pause of half a second the presses are meant for the wait itself. The first one
    // still does nothing, and the second ends the client.
    EXPECT_FALSE(ends(1));
    EXPECT_TRUE(ends(1));
}

TEST_F(Details, NeedARoomThatTheServerKnows) {
    // The server never answers this request, and the connection is lost while the client waits.
    // After connecting again it has to send the request once more.
    say("silent path=/lobby/room_enter times=1");
    navigator().gotoScene("ZQSRoom", std::make_shared<ZQMRoom>("blackjack_sixdeck.1"));
    house.run(2);
    say("drop");
    ASSERT_TRUE(house.until([] { return top<ZQSRoomQuick>()->m_isInRoom; }, 30));
    // The client's view alone isn't enough: the server has to count the player as a guest, too.
    EXPECT_TRUE(isInRoom());
}

TEST_F(Room, ALargeWindowShowsMoreTables) {
    furnish({"31", "32", "33", "34", "35", "36", "37"});
    enter();
    for (const auto& [width, height, seen] : {std::tuple(1280, 800, 6), {1920, 1080, 7}, {1366, 688, 3}}) {
        engine::deviceInfo().width = width;
        engine::deviceInfo().height = height;
        house.run(0.5);
        const engine::Rect list = room->CellCollectionPlace->transform().bounds();
        const auto tables = room->m_collection->finds<ZQVQuickTableCell>();
        // Counts the cells whose lower edge lies within the list, with a tolerance of 1. A cell
        // that is cut off at the bottom doesn't count.
        EXPECT_EQ(std::ranges::count_if(tables, [&](auto* cell) { return cell->transform().bounds().y > list.y - 1; }),
                  seen)
            << width;
        EXPECT_EQ(house.steps("tap Filter1\nhold Filter1 1.2"), "") << width;
    }
}

/// A phone held upright, and one held sideways with a cut-out outside its safe area.
struct Phone : Room, testing::WithParamInterface<std::pair<engine::Vec2, engine::Rect>> {
    // Done in the constructor because that runs before SetUp, so the first scene is already laid
    // out for this screen.
    Phone() {
        auto& machine = engine::deviceInfo();
        machine.kind = engine::DeviceInfo::Kind::Phone;
        machine.dpi = 460;
        machine.width = static_cast<int>(GetParam().first.x);
        machine.height = static_cast<int>(GetParam().first.y);
        machine.safeArea = GetParam().second;
    }
};
// Sideways, the safe area starts at 141 and is 2250 wide, which leaves another 141 of the 2532 on
// the right. In height it goes from 63 up to the edge at 1170.
INSTANTIATE_TEST_SUITE_P(Long, Phone,
                         testing::Values(std::pair(engine::Vec2(1080, 2520), engine::Rect()),
                                         std::pair(engine::Vec2(2532, 1170), engine::Rect{141, 63, 2250, 1107})),
                         [](const auto& held) { return held.index ? "Sideways" : "Upright"; });

TEST_P(Phone, HasRoomForARoom) {
    furnish({"31 seats=4 free=0 bet=1000"});
    enter();
    room->m_collection->onCellTouch(table(31), nullptr);
    house.run(3);  // the players' names have come
    const auto bounds = [](const engine::Component& view, const char* name) {
        return view.object().find(name)->transform().bounds();
    };
    // Compares only the left and right edges, with a tolerance of 1 for rounding. Heights are
    // checked separately where they matter.
    const auto isInside = [](const engine::Rect& inner, const engine::Rect& outer) {
        return inner.x > outer.x - 1 && inner.right() < outer.right() + 1;
    };
    EXPECT_TRUE(isInside(bounds(*room, "WrapperPlace"), room->transform().bounds()));
    EXPECT_FALSE(bounds(*room->m_layout, "bankButton").overlaps(bounds(*room->m_layout, "ratingButton")));
    const auto& drawing = *room->TableInfo->m_bigTable;
    for (const auto* user : drawing.finds<ZQVUser>()) {
        const engine::Rect nick = user->nick()->transform().bounds();
        EXPECT_TRUE(isInside(nick, drawing.transform().bounds())) << user->nick()->text();
        // Each name has to stay below the upper edge of the panel and above the group "Ways", so
        // that neither cuts it off or covers it.
        EXPECT_LT(nick.top(), room->TableInfo->transform().bounds().top()) << user->nick()->text();
        EXPECT_GT(nick.y, bounds(*room->TableInfo, "Ways").top()) << user->nick()->text();
    }
    room->showTop2Tab();
    house.run(2);
    const engine::Object& best = *room->top2Tab;
    // The list of the best must have room for more than two rows the size of the player's own.
    EXPECT_GT(best.find("Rows")->transform().bounds().height, 2 * best.find("myCell")->transform().bounds().height);
}

TEST_P(Phone, HasRoomForThreeInARow) {
    ASSERT_EQ(house.steps("wait ZQSLobby 20\ntap slots_d3avozivo\nwait Match3Window 20\ngone ZQSLobby"), "");
    const auto& game = top<ZQVSceneBase>()->object();
    const auto height = static_cast<float>(engine::deviceInfo().height);
    // Both have to lie on the screen in full height, from 0 at the bottom to the height of the
    // device.
    for (const char* name : {"tfPoints", "buttonStart"}) {
        const engine::Rect place = game.find(name)->transform().bounds();
        EXPECT_GE(place.y, 0) << name;
        EXPECT_LE(place.top(), height) << name;
    }
}

}  // namespace
