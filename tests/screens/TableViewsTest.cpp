// How tables look in a room's list and in the large view.
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Text.h"
#include "localserver/People.h"
#include "models/ZQMPlace.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "screens/ZQVBigTable.h"
#include "screens/ZQVModalTablePassword.h"
#include "screens/ZQVNavigator.h"
#include "screens/ZQVQuickTableCell.h"
#include "screens/ZQVQuickUserPlace.h"
#include "screens/ZQVTableInfo.h"
#include "social/profiles/ZQVUser.h"
#include "tests/support/Online.h"
#include "ui/ZQVModalManager.h"

namespace {

// Builds table models by hand and gives them to views cloned from templates, so that no room has
// to be entered first. What a view shows is read back as text made from the names of its active
// objects, so one comparison covers both what must be there and what must not.
struct TableViews : Player {
    /// A table with players 1001, 1002… on the first seats.
    static std::shared_ptr<ZQMTable> table(int seats, int players, const std::string& handle = "blackjack_sixdeck") {
        auto made = std::make_shared<ZQMTable>(handle, 1, 7);
        for (int seat = 1; seat <= seats; ++seat) made->m_places.push_back(std::make_shared<ZQMPlace>(seat));
        // Player n gets the id 1000 + n and seat n, and seats count from 1: table(3, 2) has 1001
        // on seat 1, 1002 on seat 2 and nobody on seat 3. Callers keep the number of players at or
        // below that of the seats.
        for (int player = 1; player <= players; ++player) made->playerAdd(1000 + player, player);
        // Comes after the loop, once everybody sits, because the views choose their buttons by
        // m_placeFree.
        made->updatePlaceFree();
        made->m_status = "1:ordinary";
        return made;
    }
    template <class View>
    static View* make(const char* name) {
        return engine::templates::find(name)->clone()->get<View>();
    }
    static std::vector<ZQVQuickUserPlace*> seats(const ZQVQuickTableCell& cell) {
        return cell.object().findAll<ZQVQuickUserPlace>();
    }
    static std::string shown(std::initializer_list<engine::Object*> objects) {
        std::string names;
        // A null pointer is passed over like an inactive object. The names keep the order of the
        // list and each is followed by a space, which is why the expected texts end in one.
        for (const engine::Object* object : objects)
            if (object && object->active()) names += object->name() + " ";
        return names;
    }
    static std::string buttons(const ZQVQuickTableCell& cell) {
        return shown({cell.m_ButtonPlay, cell.m_ButtonPlayPass, cell.m_ButtonWatch, cell.m_ButtonWatchPass,
                      cell.m_ButtonLock, cell.m_watchersImage});
    }
};

TEST_F(TableViews, SeatsStandAtTheirCorners) {
    const auto* cell = make<ZQVQuickTableCell>("TableCell");
    auto* big = make<ZQVBigTable>("BigTable");
    const_cast<ZQVQuickTableCell*>(cell)->findPlaces();
    // Tells the prefabs apart by address, so what counts is which member getPlacePrefab refers to
    // and not what it holds. Seats count from 0 here, unlike in `table`.
    const auto corners = [](const auto& view, int seats) {
        std::string text;
        for (int seat = 0; seat < seats; ++seat) {
            const auto* look = &view.getPlacePrefab(seats, seat);
            text += look == &view.TLprefab   ? "TL "
                    : look == &view.TRprefab ? "TR "
                    : look == &view.BLprefab ? "BL "
                                             : "BR ";
        }
        return text;
    };
    EXPECT_EQ(corners(*cell, 1), "TL ");
    EXPECT_EQ(corners(*cell, 5), "TL TL BR BR BL ");
    EXPECT_EQ(corners(*cell, 7), "TL TL TR TR BR BR BL ");
    EXPECT_EQ(corners(*cell, 10), "TL TL TL TR TR BR BR BL BL BL ");
    EXPECT_EQ(corners(*big, 5), "TL TL TR BR BL ");
    EXPECT_EQ(corners(*big, 10), "TL TL TL TR TR BR BR BR BL BL ");
    // Ten seats are the most that have an arrangement of their own. With eleven, each seat gets
    // the same prefab.
    EXPECT_EQ(corners(*big, 11), "TL TL TL TL TL TL TL TL TL TL TL ");
    big->m_back10 = &big->object();
    EXPECT_EQ(corners(*big, 3), "TL TL TR ");
    EXPECT_EQ(corners(*big, 6), "TL TL TR BR BR BL ");
    big->places.resize(4);
    EXPECT_EQ(corners(*big, 2), "TR TR ");
}

TEST_F(TableViews, CellsShowWhoSitsThereAndWhatCanBeDone) {
    auto* cell = make<ZQVQuickTableCell>("TableCell");
    // A server may send numbers of seats that no table has.
    for (const int count : {3, 10, 0, 11, 1}) {
        // The same cell takes all the tables in turn, so seats left over from the one before would
        // be counted too, as when 0 follows 10. The 1 after the 11 shows that a refused number
        // doesn't spoil the cell. The minimum keeps players from outnumbering seats.
        cell->setItem(table(count, std::min(count, 2)));
        EXPECT_EQ(seats(*cell).size(), count > 10 ? 0 : count);
    }
    cell->setItem(table(3, 2));
    EXPECT_TRUE(seats(*cell)[0]->m_face->object().active());
    EXPECT_FALSE(seats(*cell)[2]->m_face->object().active());
    EXPECT_TRUE(seats(*cell)[2]->m_man->m_free->active());

    // Each case starts from a fresh table, so changes don't add up. The change is made on the
    // model behind the cell's back, and update(false) then makes the cell look at it again.
    const auto with = [&](auto change) {
        cell->setItem(table(3, 2));
        change(*cell->m_table);
        cell->update(false);
        return buttons(*cell);
    };
    const std::int64_t money = session().balance();
    // A bet that equals the balance can still be played. One more takes the play button away but
    // leaves the sign for watchers.
    EXPECT_EQ(with([&](ZQMTable& t) { t.m_bet = static_cast<int>(money); }), "ButtonPlay watchersImage ");
    EXPECT_EQ(with([&](ZQMTable& t) { t.m_bet = static_cast<int>(money) + 1; }), "watchersImage ");
    EXPECT_EQ(with([](ZQMTable& t) { t.m_private = true; }), "ButtonPlayPass watchersImage ");
    // With no free place, watching is what remains. A private table asks for the password there
    // too, and one that doesn't let itself be observed shows the lock.
    EXPECT_EQ(with([](ZQMTable& t) { t.m_placeFree = 0, t.m_status = "5:club"; }), "ButtonWatch ");
    EXPECT_EQ(with([](ZQMTable& t) { t.m_placeFree = 0, t.m_status = "5:club", t.m_private = true; }),
              "ButtonWatchPass ");
    EXPECT_EQ(with([](ZQMTable& t) { t.m_placeFree = 0, t.m_status = "5:club", t.m_observe = false; }), "ButtonLock ");

    cell->setItem({});
    EXPECT_FALSE(cell->object().active());
}

TEST_F(TableViews, SmallCellsShowFriendsFirstAndThatThereAreMore) {
    // One seat of the cell, with the object's name left open. It is filled in at run time four
    // times, which needs fmt::runtime because the format is no compile-time constant.
    const std::string seat =
        R"(<object name="{}"><ZQVQuickUserPlace m_manPlace="." m_manPrefab="template:SeatSign"/></object>)";
    auto* cell = engine::templates::read(
                     "<object name=\"Small\"><ZQVQuickTableCell/>" + fmt::format(fmt::runtime(seat), "one") +
                         fmt::format(fmt::runtime(seat), "two") + fmt::format(fmt::runtime(seat), "placePlus") +
                         fmt::format(fmt::runtime(seat), "placePlusFree") + "</object>",
                     "Small")
                     ->clone()
                     ->get<ZQVQuickTableCell>();
    // Three players and a free seat meet a cell with two ordinary places. The friend is entry 2 of
    // m_players and still has to appear in the first place.
    const auto crowd = table(4, 3);
    crowd->m_players[2]->m_relation(ZQMUser::relationFriend);
    cell->setItem(crowd);
    EXPECT_TRUE(seats(*cell)[0]->m_man->m_friend->active());
    EXPECT_TRUE(cell->placePlus->m_man->m_plus->active());
    EXPECT_TRUE(cell->placePlusFree->m_man->m_free->active());
    // The fourth player takes the last seat. There are still more players than places, so the plus
    // stays, while the sign for a free seat goes.
    crowd->playerAdd(1004, 4);
    cell->update(true);
    EXPECT_TRUE(cell->placePlus->m_man->m_plus->active());
    EXPECT_FALSE(cell->placePlusFree->m_man->object().active());
}

TEST_F(TableViews, LargeTablesInviteAskOrStayClosed) {
    auto* view = make<ZQVBigTable>("BigTable");
    // The names are joined without a separator, so "Places 3" also proves that no second group is
    // active, and an empty text means that none is.
    const auto groups = [view] {
        std::string names;
        for (const auto& group : view->places)
            if (group.placeGroupParent->active()) names += group.placeGroupParent->name();
        return names;
    };
    const auto quick = table(3, 1);
    quick->m_bet = 2000;
    quick->m_turnTime = 90;
    view->setTableModel(quick);
    // The bet is kept in hundredths and the time in seconds: 2000 becomes "20" and 90 becomes
    // "01:30".
    EXPECT_EQ(view->m_betLabel->text() + " " + view->m_timeLabel->text(), "20 01:30");
    EXPECT_EQ(groups(), "Places 3");
    EXPECT_EQ(view->placeButtonType(), 1);
    view->m_table->m_private = true;
    // The types build on each other: 1 for a free seat, 2 once the table is private, and 3 when it
    // is full, even though it is still private then.
    EXPECT_EQ(view->placeButtonType(), 2);
    view->m_table->m_placeFree = 0;
    EXPECT_EQ(view->placeButtonType(), 3);
    // A casino game is also played alone.
    view->setTableModel(table(1, 0));
    EXPECT_EQ(groups(), "Places 2");
    view->setTableModel(table(1, 0, "bura"));
    EXPECT_EQ(groups(), "");
    // No group fits eleven seats, and the view then shows none instead of the nearest one.
    view->setTableModel(table(11, 0));
    EXPECT_EQ(groups(), "");
    view->setTableModel(nullptr);
    EXPECT_EQ(view->table_type(), ZQVBigTable::Empty);
}

TEST_F(TableViews, ANameThatComesWhileNobodyLooksHasItsRoom) {
    auto* view = make<ZQVBigTable>("BigTable");
    const auto seated = table(3, 0);
    // The id is taken from the people that the local server knows, because the name has to come
    // from there.
    seated->playerAdd(house.server().service<localserver::People>().all().begin()->first, 1);
    view->transform().setSize({800, 600});
    view->setTableModel(seated);
    house.frame();
    // The one frame before lets the view start on its table. The name then arrives while the view
    // is inactive, so its width has to be made up for once the view is shown again.
    view->object().setActive(false);
    house.run(2);
    view->object().setActive(true);
    house.run(0.1);
    const auto* nick = view->finds<ZQVUser>().front()->nick();
    EXPECT_NE(nick->text(), "");
    EXPECT_GT(nick->transform().size().x, 0);
}

TEST_F(TableViews, TheGamesTableIsNotChangedByThePanel) {
    // Puts the answer about joining off far beyond the length of this test, so that it can't
    // interfere with the table.
    house.server().control("late 60000 path=/lobby/table_join");
    ZQApplication::app()->navigator()->gotoScene("ZQSGame", table(3, 0));
    auto* panel = make<ZQVTableInfo>("TableInfo");
    const auto played = table(3, 2);
    panel->createTableInfo(played, nullptr);
    // The panel isn't ready within createTableInfo itself, but one frame later. The update below
    // is sent only after that.
    EXPECT_FALSE(panel->m_isInTableInfo);
    house.frame();
    ASSERT_TRUE(panel->m_isInTableInfo);
    auto update = zqData("cmd_stc");
    update->attrAdd("player_del.user.id", 1001);
    panel->eventSend(
        played->m_path() + "/table_update",
        std::make_shared<ZQSessionRequest>(0, "cmd_stc", played->m_path() + "/table_update", update, nullptr));
    // Panel and game share one table object. If the panel applied the update to it, the count
    // would be 1 already and the game would find the player gone before its own turn.
    EXPECT_EQ(played->m_players.size(), 2);
    // The table belongs to the game, which may handle the update later than the panel.
    played->playerDel(1001);
    house.run(0.1);
    EXPECT_EQ(panel->m_bigTable->m_table, played);
    EXPECT_EQ(panel->m_bigTable->placeButtonType(), 4) << "merely free";
}

TEST_F(TableViews, ThePasswordTravelsEncoded) {
    auto* manager = ZQVModalManager::manager();
    auto* question = manager->modalShow<ZQVModalTablePassword>();
    const auto locked = table(3, 0);
    locked->m_wantToWatch = true;
    question->m_table = locked;
    std::shared_ptr<ZQMTable> opened;
    question->onJoinPressDelegate = [&](const auto& t) { opened = t; };
    // The steps return an empty text when each of them worked. The button says "Watch" because of
    // m_wantToWatch, which is set before the question gets its table.
    EXPECT_EQ(house.steps("expect joinButton \"Watch\"\ntype PasswordInputField \"a b&\"\ntap joinButton\ngone "
                          "ZQVModalTablePassword"),
              "");
    EXPECT_EQ(opened, locked);
    // The password is percent-encoded: the space becomes %20 and the ampersand %26, so neither can
    // break up a request.
    EXPECT_EQ(locked->m_password, "a%20b%26");
    EXPECT_FALSE(manager->isModal<ZQVModalTablePassword>());
}

}  // namespace
