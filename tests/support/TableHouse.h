#pragma once
#include "app/StartOptions.h"
#include "engine/Clock.h"
#include "engine/Http.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/Steps.h"
#include "engine/Template.h"
#include "game/table/ZQVGame.h"
#include "games/blackjack/ZQMBlackjack.h"
#include "localserver/Tables.h"
#include "models/ZQMUser.h"
#include "session/ZQSession.h"
#include "tests/support/Online.h"

/// A guest in a room with a single table. Gives access to what the server knows of the table.
struct TableHouse : testing::Test {
    /// `game` is the game's handle, `view` the name of its view.
    TableHouse(const char* game, const char* view) : game_(game), view_(view) {}

    static constexpr const char* sit = "tap TableCell/ButtonPlay";
    static constexpr const char* leave = "tap backButton\nwait ZQVGameVoteExit\ntap buttonOk";

    void SetUp() override {
        house.server();
        engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
        startOptions().logon = "guest";
        engine::templates::find("Canvas")->clone();
        ASSERT_EQ(house.steps(fmt::format(R"(
            wait ZQSLobby 20
            server "still on; table_del all room={0}.1; table_set 41 room={0}.1 free=3 bet=2000"
            wait {0}/iconCount
            tap {0}
            wait ZQSRoom
            gone ZQSLobby)",
                                          game_)),
                  "");
    }

    /// Lets time pass without a frame. Unlike in sleep(), nothing tells the client.
    void standStill(double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.02) {
            house.server().poll();
            engine::Network::poll();
            engine::Clock::advance(std::chrono::milliseconds(20));
        }
    }
    /// Keeps the client in the background for so many seconds.
    void sleep(double seconds) {
        engine::loop().pause(true);
        standStill(seconds);
        engine::loop().pause(false);
    }

    localserver::Table& table() { return *house.server().service<localserver::Lobby>().table(41); }
    std::int64_t money() {
        return house.server().service<localserver::People>().find(ZQMUser::zqMe()->m_id())->balance;
    }
    /// The server's data about a seat.
    pugi::xml_document book(int seat) {
        pugi::xml_document book;
        house.server().service<localserver::Tables>().game(table()).fillPlace(book.append_child("place"), table(),
                                                                              seat);
        return book;
    }
    static bool isSeen(const char* name) { return !engine::Steps::find(name).empty(); }
    static bool isOnline() { return ZQApplication::app()->session()->isOpen(); }
    ZQMGame* game() const {
        const auto views = engine::Steps::find(view_);
        auto* view = views.empty() ? nullptr : views.front()->get<ZQVGame>();
        return view ? view->m_model().get() : nullptr;
    }

    House house;

private:
    const char *game_, *view_;
};

struct BlackjackHouse : TableHouse {
    BlackjackHouse() : TableHouse("blackjack_sixdeck", "BlackjackGame") {}
    ZQMBlackjack* model() const { return dynamic_cast<ZQMBlackjack*>(game()); }
};
