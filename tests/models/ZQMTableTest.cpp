/*
 * Checks the models of tables, seats, rooms and categories: what they read from the server's XML
 * and its short strings, and whether seats, users and counts agree after changes. ids() and
 * seats() reduce a table to lists of numbers, so that one comparison covers it. written() turns
 * the local server's output into text and reads it back, which takes it through the client's own
 * parser. Users come from zqUser and are shared by id, so a rating that one table reads is seen
 * from outside it.
 */
#include "models/ZQMTable.h"

#include <fstream>
#include <sstream>

#include "core/ZQData.h"
#include "core/ZQLocalizator.h"
#include "localserver/Lobby.h"
#include "models/ZQMCategory.h"
#include "models/ZQMConvention.h"
#include "models/ZQMPlace.h"
#include "models/ZQMRoom.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserStat.h"
#include "tests/support/Online.h"

namespace {

using Ids = std::vector<std::int32_t>;

struct Tables : Client {
    static Ids ids(const ZQMTable::Users& users) {
        Ids list;
        for (const auto& user : users) list.push_back(user->m_id());
        return list;
    }
    /// The player's id on each seat; 0: nobody.
    static Ids seats(const ZQMTable& table) {
        Ids list;
        for (const auto& place : table.m_places) list.push_back(place->m_user ? place->m_user->m_id() : 0);
        return list;
    }
    /// The local server's data, as the client reads it.
    template <class Write>
    static ZQDataPtr written(Write&& write) {
        pugi::xml_document document;
        write(document.append_child("answer"));
        std::ostringstream text;
        document.save(text, "", pugi::format_raw | pugi::format_no_declaration);
        return zqDataFromString(text.str());
    }
};

TEST_F(Tables, ArePartsOfTheirPath) {
    ZQMTable table("durak2_podkidnoy", 3, 12);
    EXPECT_EQ(table.m_path(), "/durak2_podkidnoy/3/12");
    table.m_room(4);
    table.m_id(0);
    EXPECT_EQ(table.m_path(), "/durak2_podkidnoy/4/0");
    // A path has to split at its slashes into four parts: an empty one, the game, the room and the
    // table. These have too few or, with the slash at the end, too many, so an existing table
    // keeps its path and a new one stays at "//0/0".
    for (const char* path : {"", "/durak2_podkidnoy/3", "durak2_podkidnoy/3/12", "/durak2_podkidnoy/3/12/"}) {
        table.m_path(path);
        EXPECT_EQ(table.m_path(), "/durak2_podkidnoy/4/0") << path;
        EXPECT_EQ(ZQMTable(path).m_path(), "//0/0") << path;
    }
    const ZQMTable read("x/durak2_podkidnoy/03/12");
    EXPECT_EQ(read.m_path(), "x/durak2_podkidnoy/03/12");
    // A path that was read is kept as written, but a copy builds it anew from its parts, so 03
    // becomes 3 and the x is gone.
    EXPECT_EQ(ZQMTable(read).m_path(), "/durak2_podkidnoy/3/12");
    EXPECT_EQ(read.room()->path("."), "durak2_podkidnoy.3");
    EXPECT_EQ(ZQMTable().m_path(), "");
}

TEST_F(Tables, ReadTheServersDataOfARoom) {
    auto& lobby = house.server().service<localserver::Lobby>();
    for (const char* path : {"blackjack_sixdeck.1", "/roulette_europe/2"}) {
        ZQMRoom room(path);
        localserver::Room& real = *lobby.room(room.m_handle, room.m_id());
        room.updateTableModelsByData(written([&](pugi::xml_node answer) {
            for (const auto& [id, table] : real.tables) lobby.fillShort(answer, table);
        }));
        ASSERT_EQ(room.m_tables.size(), real.tables.size());
        for (const auto& [id, table] : real.tables) {
            const auto& read = *room.m_tables.at(id);
            EXPECT_EQ(read.m_path(), fmt::format("{}/{}", room.m_path, id));
            EXPECT_EQ(seats(read), Ids(table.places.begin(), table.places.end()));
            EXPECT_EQ(read.m_placeOccupied, table.seated());
            EXPECT_EQ(read.m_bet, table.bet);
            EXPECT_EQ(read.m_private, !table.password.empty());
            EXPECT_EQ(read.m_observe, table.observe);
            EXPECT_EQ(read.m_status, table.status);
            for (const auto& player : read.m_players) EXPECT_GT(player->stat(read.gameId())->m_rate, 0);

            ZQMTable full(room.m_handle, room.m_id(), id);
            full.updateTableModelByXmlData(
                written([&](pugi::xml_node answer) { lobby.fillFull(answer, table); })->node("table"));
            EXPECT_EQ(seats(full), seats(read));
            EXPECT_EQ(full.m_placeFree, read.m_placeFree);
            EXPECT_EQ(full.m_status, table.status);
            EXPECT_TRUE(full.m_convention()->dataExist("timebet"));
        }
        bool changed = false;
        localserver::Table& table = real.tables.begin()->second;
        table.places.assign(table.places.size(), 0);
        const auto push = [&] {
            return written([&](pugi::xml_node answer) { lobby.fillShort(answer, table); })->node(0);
        };
        const auto known = room.m_tables.begin()->second;
        // A wrong count in the client's table makes the next push a change. After that push the
        // table is up to date, so the same data again reports none.
        known->m_placeFree = 0;
        EXPECT_EQ(room.updateTableModelByData(push(), changed), known);
        EXPECT_TRUE(changed);
        room.updateTableModelByData(push(), changed);
        EXPECT_FALSE(changed);
    }
}

TEST_F(Tables, ReadSeatsInEveryForm) {
    ZQMTable table("durak2_podkidnoy", 3, 12);
    table.updateTableModelByXmlData(zqDataFromString(R"(<table places="4" players="3" observe="yes">
        <users>
          <user id="55" places="1,9,,x" rating_total="40" rating_game="1.5"/>
          <user id="56"><place id="2"/><place id="3"/></user>
          <user id="57" places="4"><place id="2"/><timer/></user>
          <user id="58"/>
        </users>
        <watchers><user id="60"/><user id="60"/></watchers>
        <game><exit><user id="70"/><user id="71"/></exit></game></table>)"));
    // Of "1,9,,x" only 1 is a seat at this table of four. For user 57 the places attribute goes
    // before the place node, so it sits on 4 and not on 2.
    EXPECT_EQ(seats(table), (Ids{55, 56, 56, 57}));
    EXPECT_EQ(ids(table.m_players), (Ids{55, 56, 57}));
    EXPECT_EQ(ids(table.m_watchers), (Ids{60}));
    EXPECT_EQ(table.m_placeFree, 0);
    EXPECT_EQ(table.m_placeOccupied, 4);
    EXPECT_TRUE(table.m_observe);
    EXPECT_EQ(zqUser(55)->m_rating(), 40);
    EXPECT_EQ(zqUser(55)->rate(table.gameId()), 1.5);

    table.updateTableModelByStringData2("7,7;9;1;1,2=55:=56:57:0=58;;8;100;50;2;1;yes;30;600;1.9,,3;;2.5", "3:vip");
    // In "1,2=55:=56:57:0=58" the seats stand before the equals sign. 55 gets two, 56 and 57 are
    // players without one, and 58, on the impossible seat 0, is left out.
    EXPECT_EQ(seats(table), (Ids{55, 55, 0, 0}));
    EXPECT_EQ(ids(table.m_players), (Ids{55, 56, 57}));
    EXPECT_EQ(ids(table.m_waiters), (Ids{7}));
    EXPECT_EQ(table.m_placeFree, 3);
    // The ratings "1.9,,3" go to the players in order: 55 gets 1.9, cut to 1, 56 gets none, and 57
    // gets 3.
    EXPECT_EQ(zqUser(55)->m_rating(), 1);
    EXPECT_EQ(zqUser(57)->m_rating(), 3);
    EXPECT_EQ(zqUser(55)->stat(table.gameId())->m_rate, 2.5);
    EXPECT_EQ(table.m_gameTime, 600);

    // A short description with missing fields changes nothing but the status.
    table.updateTableModelByStringData("1;2;3", "5");
    EXPECT_EQ(table.m_bet, 100);
    EXPECT_EQ(table.m_status, "5");
}

TEST_F(Tables, SurviveWrongNumbers) {
    // Without a number, or with 0, there is one seat, a negative number gives none, and a huge one
    // stops at 100, so a message can't ask for a table of any size.
    const std::pair<const char*, std::size_t> cases[] = {
        {"", 1}, {"places=\"0\"", 1}, {"places=\"-1\"", 0}, {"places=\"2147483647\"", 100}};
    for (const auto& [places, count] : cases) {
        ZQMTable table;
        table.updateTableModelByXmlData(zqDataFromString(fmt::format(
            "<table {} players=\"-2147483648\"><users><user id=\"5\" places=\"-2147483648\"/></users></table>",
            places)));
        EXPECT_EQ(table.m_places.size(), count) << places;
        EXPECT_TRUE(table.m_players.empty());
    }
    ZQMTable table("bura", 1, 1);
    table.updateTableModelByStringData("99999999999;3;-5;;;;99999999999;;;;;;;1500,1600;;1500", "");
    EXPECT_EQ(table.m_bet, INT32_MAX);
}

TEST_F(Tables, KeepUsersAndSeatsInStep) {
    ZQMTable table("bura", 1, 1);
    table.updateTableModelByXmlData(zqDataFromString(R"(<table places="4"/>)"));
    EXPECT_EQ(table.playerAdd(55, 2), zqUser(55));
    // Seats count from 1 to 4. One that another player holds, or that doesn't exist, gives null
    // and changes nothing.
    EXPECT_EQ(table.playerAdd(56, 2), nullptr);
    EXPECT_EQ(table.playerAdd(55, 5), nullptr);
    table.playerAdd(55, 3);
    table.playerAdd(56, 4);
    EXPECT_EQ(table.lastPlaceForPlayerWithId(55), table.placeById(3));
    EXPECT_EQ(table.m_placeFree, 1);
    // Two parts of the client that follow the same table report the same user.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(table.watcherAdd(60), zqUser(60));
        EXPECT_EQ(table.waiterAdd(61), zqUser(61));
    }
    // One removal is enough after two additions, since a user is listed once however often it is
    // reported.
    EXPECT_EQ(table.watcherDel(60), zqUser(60));
    EXPECT_EQ(table.user(60), nullptr);

    // The pairs are the old seat and the new one. From 0, 55, 55, 56 the seats 2, 3 and 4 go to 4,
    // 2 and 3, which gives 0, 55, 56, 55.
    table.changeOrder({{1, 1}, {2, 4}, {3, 2}, {4, 3}});
    EXPECT_EQ(seats(table), (Ids{0, 55, 56, 55}));
    // Two seats can't both move to 2, so this order is refused as a whole and the seats stay as
    // they were for the swap below.
    table.changeOrder({{1, 2}, {2, 2}, {3, 3}, {4, 4}});
    EXPECT_TRUE(table.swapPlace(table.placeById(1), table.placeById(3)));
    EXPECT_EQ(seats(table), (Ids{56, 55, 0, 55}));
    EXPECT_FALSE(table.swapPlace(table.placeById(1), std::make_shared<ZQMPlace>(2)));
    for (std::int32_t pid = 1; pid <= 4; ++pid) EXPECT_EQ(table.placeById(pid)->m_id(), pid);

    // 55 also sits on 4, so it stays a player until that seat is given up too.
    EXPECT_EQ(table.playerDelFromPlaceId(55, 2), zqUser(55));
    EXPECT_EQ(ids(table.m_players), (Ids{55, 56}));
    table.playerDelFromPlaceId(55, 4);
    EXPECT_EQ(ids(table.m_players), (Ids{56}));
    table.playerDel(56);
    EXPECT_EQ(seats(table), (Ids{0, 0, 0, 0}));
    for (int i = 0; i < 5; ++i) table.exiterAdd(70 + i);
    // Each user who is leaving still counts as a taken seat: 4 - 5 = -1. The count isn't held at
    // 0.
    EXPECT_EQ(table.m_placeFree, -1);
    EXPECT_EQ(table.m_placeOccupied, 5);
}

TEST_F(Tables, KeepTheServersDataOfUsers) {
    ZQMTable table("bura", 1, 1);
    table.updateTableModelByXmlData(zqDataFromString(
        R"(<table places="3"><users><user id="55" places="1,2"/><user id="56" places="3"/></users><game state="run"/></table>)"));
    const auto users = zqDataFromString(R"(<users>
        <user id="55" places="7" rating_total="40" rating_game="1.5"><timer turntime="30" roundtime="90"/></user>
        <user id="56"><place id="3"><timer turntime="20" roundtime="60"/></place><place id="8"/></user></users>)");
    table.updateUsersDataByXmlDataWithTimeUpdate(users, true);
    // The table goes by its own seats: the message says 7 for user 55, but the time arrives at
    // seat 2, where it sits.
    EXPECT_EQ(table.placeById(2)->m_currentTurnTime(), 30);
    EXPECT_EQ(table.placeById(3)->m_currentGameTime(), 60);
    EXPECT_EQ(zqUser(55)->m_rating(), 40);
    const auto full = table.toXmlFull();
    EXPECT_EQ(full->node("users")->nodeCount(), 2);
    // The nodes aren't copied: the table keeps the message's own and corrects places in it, so the
    // caller's data change as well.
    EXPECT_EQ(full->node("users")->node(0), users->node(0));
    EXPECT_EQ(users->node(0)->attr("places"), "1,2");
    EXPECT_EQ(full->attr("game.state"), "run");

    // A message without ratings leaves them as they are.
    table.updateUsersDataByXmlDataWithTimeUpdate(
        zqDataFromString(R"(<users><user id="55"><place id="1"/></user><user id="56" rating_total="7"/></users>)"),
        false);
    EXPECT_EQ(zqUser(55)->m_rating(), 40);
    EXPECT_EQ(zqUser(55)->stat(table.gameId())->m_rate, 1.5);
    EXPECT_EQ(zqUser(56)->m_rating(), 7);
}

TEST_F(Tables, CountSeatsDown) {
    ZQMPlace place(1, zqUser(5));
    place.setUpTurnTimerAndGameTimer(1, 1'000'000'000);
    // In milliseconds this time wouldn't fit into 32 bits; the copy must carry it whole.
    EXPECT_EQ(ZQMPlace(place).m_currentGameTime(), 1'000'000'000);
    // The timer is set in seconds and reduced in milliseconds: 1000 - 1500 is below zero and shows
    // as 0.
    place.reduceCurrentTurnTimer(1500);
    EXPECT_EQ(place.m_currentTurnTime(), 0);
    place.reduceCurrentTurnTimer(-1500);
    EXPECT_EQ(place.m_currentTurnTime(), 1);  // half a second below zero was kept
    // A long overrun isn't kept as a debt: after 9000, the 1000 given back shows at once as 1.
    place.reduceCurrentTurnTimer(9000);
    place.reduceCurrentTurnTimer(-1000);
    EXPECT_EQ(place.m_currentTurnTime(), 1);
    session().m_user = 5;
    EXPECT_TRUE(place.isMyPlace());
    place.clear();
    EXPECT_FALSE(place.isMyPlace());
}

TEST_F(Tables, RememberTheLastOneCreatedInARoom) {
    ZQMTable table("bura", 2, 9);
    table.readTableFromFile();
    EXPECT_TRUE(table.m_places.empty());
    table.updateTableModelByXmlData(zqDataFromString(R"(<table places="3" bet="500" chpr="250" chcn="2"/>)"));
    table.saveTableToFile();
    ZQMTable next("bura", 2, 0);
    next.readTableFromFile();
    // The file goes by user, game and room and not by the table's number, so a table with id 0
    // finds what table 9 saved.
    EXPECT_EQ(next.m_places.size(), 3u);
    EXPECT_EQ(next.m_placeFree, 3);
    EXPECT_EQ(next.m_bet, 500);
    session().m_user = 7;
    ZQMTable another("bura", 2, 0);
    another.readTableFromFile();
    EXPECT_EQ(another.m_bet, 0) << "somebody else's";
    session().m_user = 0;
    std::ofstream(house.data() /
                  fmt::format("userData/user0/app.{}.handle.bura.room.2", ZQApplication::app()->version()))
        << "<cut";
    next.readTableFromFile();
    EXPECT_EQ(next.m_bet, 500) << "kept when the file is damaged";
    ZQMTable elsewhere("../../bura", 2, 0);
    elsewhere.saveTableToFile();
    elsewhere.clean();
    EXPECT_EQ(elsewhere.m_path(), "//0/0");
}

TEST_F(Tables, RoomsKnowWhatTheirGameIsPlayedFor) {
    const ZQMRoom durak("durak2_podkidnoy.1"), poker(7, "pokers_texas"), unknown("/tarot/5"), wrong("a/b/c/d");
    EXPECT_EQ(durak.m_path, "/durak2_podkidnoy/1");
    EXPECT_EQ(durak.m_places, (Ids{2, 3, 4, 5, 6}));
    EXPECT_EQ(durak.m_bets.size(), 10u);
    EXPECT_EQ(poker.m_bets.front(), 5000);
    EXPECT_EQ(poker.m_name, "");
    EXPECT_EQ(unknown.m_name, ZQLocalizator::text("games.UnknownGame"));
    EXPECT_EQ(unknown.m_bets, unknown.m_chpr);
    EXPECT_EQ(wrong.m_handle, "");
    // A bare word isn't a path, but as a handle with the id 0 it is given back without a number.
    EXPECT_EQ(ZQMRoom("chat").path("."), "");
    EXPECT_EQ(ZQMRoom(0, "chat").path("."), "chat");
    EXPECT_TRUE(durak.isServer());
    EXPECT_EQ(durak.CompareTo(nullptr), 1);
    EXPECT_EQ(durak.CompareTo(&poker), -poker.CompareTo(&durak));
}

TEST_F(Tables, CategoriesHoldRoomsInOrder) {
    ZQMCategory root("main");
    const auto category = [](const char* key) {
        auto made = std::make_shared<ZQMCategory>();
        made->m_path = key;
        return made;
    };
    const auto room = [](const char* path, int users) {
        auto made = std::make_shared<ZQMRoom>(path);
        made->m_userCount = users;
        return made;
    };
    const auto slots = category("slots"), deep = category("deep");
    EXPECT_TRUE(root.subcategoryAdd(slots));
    EXPECT_FALSE(root.subcategoryAdd(category("slots")));
    EXPECT_TRUE(root.roomAdd(room("bura.2", 3)));
    // "bura.2" and "/bura/2" are the same room, so the second is refused and the first keeps its 3
    // users.
    EXPECT_FALSE(root.roomAddFixed(room("/bura/2", 9)));
    EXPECT_TRUE(slots->subcategoryAdd(deep));
    EXPECT_TRUE(deep->roomAdd(room("bura.1", 50)));
    slots->m_userCount = 4;
    EXPECT_EQ(root.m_order, (std::vector<std::string>{"slots", "/bura/2"}));
    EXPECT_EQ(root.subcategoryFind("slots.deep"), deep);
    EXPECT_EQ(root.subcategoryFind("slots.none"), nullptr);
    EXPECT_EQ(root.subcategoryFind(""), nullptr);
    EXPECT_EQ(root.roomDeepFind("/bura/1")->m_userCount, 50);
    EXPECT_EQ(root.allRooms().size(), 2u);
    // The slots count for 4 and the own room for 3. The 50 users of the room deeper down aren't
    // added, as a category's own count stands for what is in it.
    EXPECT_EQ(root.allUsers(), 7);
}

}  // namespace
