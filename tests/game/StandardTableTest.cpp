// Tables of card, domino and board games: those whose rules the server runs, and those that run in the players'
// clients.
#include "core/ZQData.h"
#include "game/adapters/ZQAdapterStandard.h"
#include "game/adapters/ZQGameDistributed.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGameContext.h"
#include "game/table/ZQMGameConvention.h"
#include "localserver/Server.h"
#include "models/ZQMPlace.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "services/ZQVGameStorage.h"
#include "tests/support/Online.h"

namespace {

using localserver::Call;

// The hooks below append words that end in a space, so a single comparison at the end of a test
// checks both which hooks ran and in which order. The string outlives a test, which is why join()
// clears it.
std::string said;  // what was reported to the games

/// Every seat wins 30 million chips.
struct Rich : ZQMGame {
    // The amount comes back as the win attribute of a proposed result:
    // AGameShapesWhatItProposesAndWhoDoes expects "tired 30000000 ".
    std::int32_t onGetWinForPlace(const ZQMGamePlacePtr&) override { return 30'000'000; }
};

// Holds the overrides that both kinds of table share. Base is the centralized or the distributed
// game class, so the same model, rules and context run under either.
template <class Base>
struct Small : Base {
    bool onCreate() override {
        // The model is set before the base's onCreate() runs, so the base already finds it in
        // place.
        this->m_model = std::make_shared<Rich>();
        return Base::onCreate();
    }
    std::shared_ptr<ZQMGameConvention> onConventionReceive(const ZQDataPtr& data) override {
        auto rules = std::make_shared<ZQMGameConvention>("small");
        rules->loadConvention(data);
        return rules;
    }
    ZQMGameContextPtr onContextReceive(const ZQDataPtr& data) override {
        auto context = std::make_shared<ZQMGameContext>();
        context->load(nullptr, data);
        return context;
    }
    // The error number is part of the word: an offer without an error gives "offer0 ", and a game
    // that is called off gives "begin9100001 ".
    void onGameBeginOffer(std::int64_t error) override { said += fmt::format("offer{} ", error); }
    void onGameBegin(std::int64_t error, const ZQDataPtr&) override { said += fmt::format("begin{} ", error); }
};

struct Served : Small<ZQGameCentralizedBase> {
    void onTurnOffer(std::int64_t, const ZQDataPtr&, const Place& place) override {
        said += fmt::format("turn@{} ", place->m_id());
    }
    using ZQGameCentralizedBase::onTurnMake;
    // Declaring this overload alone would hide the base's other onTurnMake() overloads. The using
    // declaration above keeps them visible.
    void onTurnMake(std::int64_t, const ZQDataPtr&) override { said += "nobody moved "; }
    // A yes without an error is logged as "draw+0 ", a no as "draw-0 ".
    void onDrawVote(std::int64_t error, const Place&, bool vote) override {
        said += fmt::format("draw{}{} ", vote ? "+" : "-", error);
    }
};
// Decides what a distributed game leaves to its client: how to vote on a subject, what a proposal
// contains and which seat proposes. Tests steer the last of these through line.
struct Shared : Small<ZQGameDistributedBase> {
    void onReceive(std::int64_t, const ZQDataPtr& data) override { said += "got " + data->name() + " "; }
    // Refusing this one subject makes the client answer voting_decline. The test pushes it as
    // "Surrender" and still expects the refusal.
    bool onVerifyRequest(const std::string& subject, const ZQDataPtr&) override { return subject != "surrender"; }
    void onVotingSuccessful(const std::string& subject) override { said += subject + " agreed "; }
    void onRandom(std::int64_t error, const std::string& data) override {
        said += fmt::format("random{}:{} ", error, data);
    }
    ZQDataPtr onSend(const std::string& subject, std::int32_t, const ZQDataPtr& about) override {
        // Other subjects pass through unchanged. The attribute is added to the node that was
        // handed in, and that same node is returned.
        if (subject == "game_end") about->attrAdd("reason", "tired");
        return about;
    }
    // With an empty line this client proposes at once. Otherwise onResponsibles() gives the seats
    // in the order in which they get their chance.
    bool onIsResponsible() override { return line.empty(); }
    std::vector<std::int32_t> onResponsibles() override { return line; }
    std::vector<std::int32_t> line;
};
// These objects exist before the tests run. Their names are the ones that join() writes into
// m_gameAdapterName, so the strings have to match.
const ZQGame::Adapter<Served> served("Served");
const ZQGame::Adapter<Shared> shared("Shared");

struct StandardTable : Player {
    // The last two numbers are the ones join() gives to ZQMTable. Requests and pushes for the
    // table both go through this prefix.
    static constexpr const char* path = "/blackjack_sixdeck/1/1007/";

    // Takes the client from its first request to game_ready. The answers are registered before the
    // game is loaded, and users has to be filled before the call. A failed ASSERT leaves just this
    // function, so callers wrap it in ASSERT_NO_FATAL_FAILURE.
    void join(const char* game) {
        said.clear();
        auto* known =
            const_cast<ZQGame*>(dynamic_cast<const ZQGame*>(ZQVGameStorage::getGameDescription("blackjack_sixdeck")));
        // The name has to be in the description before createGame() below, so that the same game
        // can run as either kind of table.
        known->m_gameAdapterName = game;
        answer("client_ready",
               R"(<user id="ME" game_id="1" intention="1" game_version="1.2"/><convention places="3"/>)");
        answer("context",
               R"(<table places="3" ttm="20" rtm="60"><users>USERS</users><game state="game_wait"/></table>)");
        answer("waiter_to_player", R"(<user id="ME" places="3"/>)");
        // For these words the test needs to know that the request came, so an empty answer will
        // do.
        for (const char* word : {"game_ready", "game_accept", "draw_accept", "voting_accept", "voting_decline", "game",
                                 "turn_make", "round_accept"})
            answer(word, "");
        table = std::make_shared<ZQMTable>("blackjack_sixdeck", 1, 1007);
        adapter = std::make_shared<ZQAdapterStandard>("blackjack_sixdeck");
        ASSERT_TRUE(adapter->createGame(table, nullptr));
        adapter->m_game->gameLoaded();
        ASSERT_TRUE(house.until([&] { return asked("game_ready"); })) << requests;
    }
    void TearDown() override {
        // A join() that failed early may have left no adapter.
        if (adapter) adapter->destroy();
    }
    // Registering a word again replaces its answer, as the two answers to "random" show. The word
    // is logged before the error check, so a refused request counts as asked too.
    void answer(const std::string& word, std::string xml) {
        house.server().on(path + word, [this, word, xml](Call& call) {
            requests += word + " ";
            // The exchange puts zero back, so an error set for a word is spent on one request and
            // the next one gets the normal answer.
            if (const int error = std::exchange(errors[word], 0)) {
                call.error = error;
                return;
            }
            // The placeholders are filled in a copy at the time of the request, so the template
            // stays intact for the next one. The first occurrence of each name is replaced.
            std::string text = xml;
            for (const auto& [name, value] : {std::pair("ME", me()), std::pair("USERS", users)})
                if (const auto at = text.find(name); at != std::string::npos)
                    text.replace(at, std::strlen(name), value);
            call.answer.append_buffer(text.data(), text.size());
        });
    }
    static std::string me() { return std::to_string(ZQMUser::zqMe()->m_id()); }
    // The trailing space marks the end of a word: looking for "game " doesn't match the
    // "game_ready " that join() has caused.
    bool asked(const std::string& word) const { return requests.find(word + " ") != std::string::npos; }
    void push(const std::string& word, const std::string& xml = {}) {
        house.server().control("push " + std::string(path) + word + " " + xml);
        // Gives the client time to receive and handle the message before the test goes on.
        house.run(1.1);
    }

    std::string users, requests;
    std::map<std::string, int> errors;
    std::shared_ptr<ZQMTable> table;
    std::shared_ptr<ZQAdapterStandard> adapter;
};

TEST_F(StandardTable, PlayersSitInTheServersOrderAndMoveUp) {
    // The numbers 5 and 2 are there to be ignored: the two users get the first two seats in the
    // order of the list, and the player the third.
    users = R"(<user id="1001" places="5"/><user id="1002" places="2"/>)";
    ASSERT_NO_FATAL_FAILURE(join("Served"));
    const auto seats = [&] {
        std::string text;
        for (const auto& seat : table->m_places)
            text += seat->m_user ? std::to_string(seat->m_user->m_id()) + " " : "- ";
        return text;
    };
    EXPECT_EQ(seats(), "1001 1002 " + me() + " ");
    // The offer has to be open when user 1001 leaves, since the test expects that departure to end
    // it with an error.
    push("game_offer");
    push("table_update", R"(<player_del><user id="1001"/></player_del>)");
    EXPECT_EQ(seats(), "1002 " + me() + " - ");
    EXPECT_EQ(said, "offer0 begin9100001 ") << "the game that was offered is off";
}

TEST_F(StandardTable, ARoundIsAcceptedPlayedAndItsDrawIsVotedOn) {
    ASSERT_NO_FATAL_FAILURE(join("Served"));
    auto* game = dynamic_cast<Served*>(adapter->m_game.get());
    const auto turn = zqData("turn");
    push("game_offer");
    game->gameAccept();
    push("game_begin");
    // Made before any offer, this move must not be sent. The two pushes that follow leave enough
    // time for a wrong request to show up.
    game->gameTurnMake(turn);
    push("round_offer");
    game->gameRoundAccept();
    push("round_begin", "<users/><game/>");
    EXPECT_TRUE(adapter->isRoundRun());
    EXPECT_FALSE(asked("turn_make")) << "nobody has offered a turn";
    push("turn_offer", "<user id='" + me() + "'/>");
    game->gameTurnMake(turn);
    push("draw_request", R"(<user id="1001"/>)");
    // At a served table this vote goes out as draw_accept, not as voting_accept.
    game->gameVotingAccept();
    house.run(1);
    EXPECT_TRUE(asked("game_accept") && asked("round_accept") && asked("turn_make") && asked("draw_accept"))
        << requests;
    push("turn_make", "<user id='" + me() + "'/>");

    // The answer to a move comes after the next offer, which stays open.
    const std::string offer = "<user id='" + me() + "'/>";
    push("turn_offer", offer);
    house.server().control(fmt::format("late 3000 path={}turn_make times=1", path));
    EXPECT_TRUE(game->gameTurnMake(turn));
    push("turn_offer", offer);
    house.run(3);
    // By now 4.1 seconds have passed since the first move, 1.1 in push() and 3 here. Had the late
    // answer closed the second offer, this call would return false.
    EXPECT_TRUE(game->gameTurnMake(turn));
    push("round_end", "<users/>");
    EXPECT_FALSE(adapter->isRoundRun());
    EXPECT_TRUE(adapter->isGameRun());
    EXPECT_EQ(said, "offer0 begin0 turn@1 draw+0 nobody moved turn@1 turn@1 ");
}

TEST_F(StandardTable, ClientsTellEachOtherAndVote) {
    ASSERT_NO_FATAL_FAILURE(join("Shared"));
    auto* game = dynamic_cast<Shared*>(adapter->m_game.get());
    game->gameSendSurrender();  // too early: nothing is sent, now or later
    push("game_begin");
    push("game", "<data><card/></data>");
    int addressee = 0;
    // Replaces the empty answer from join() to read whom the client's own message is addressed to.
    house.server().on(std::string(path) + "game",
                      [&](Call& call) { addressee = call.data.child("data").attribute("id").as_int(); });
    adapter->gameSend(zqData("card"), ZQMUser(1001));
    house.run(1);
    EXPECT_EQ(addressee, 1001);
    push("voting_request", R"(<user><data subject="Surrender"><result/></data></user>)");
    // The result 0 means the vote failed, so no "surrender agreed " may appear in the log.
    push("voting_close", R"(<data result="0"/>)");
    EXPECT_TRUE(asked("voting_decline")) << requests;

    // Another player's proposal came first: the client's own one follows when that vote is closed.
    int proposals = 0;
    // The first proposal is refused with an error and later ones pass, so the counter shows when
    // the client tries again.
    house.server().on(std::string(path) + "voting_request",
                      [&](Call& call) { call.error = ++proposals == 1 ? 9011003 : 0; });
    game->gameSendDraw();
    push("voting_request", R"(<user><data subject="round_end"><result/></data></user>)");
    EXPECT_TRUE(asked("voting_accept")) << requests;
    // The count stays at 1 while the other player's vote is open. Closing that vote triggers the
    // second attempt.
    EXPECT_EQ(proposals, 1);
    push("voting_close", R"(<data result="1"/>)");
    EXPECT_EQ(proposals, 2);
    push("voting_close", R"(<data result="1"/>)");
    EXPECT_EQ(said, "begin0 got card round_end agreed draw agreed ");
}

TEST_F(StandardTable, ByTheServersNumbersOneMayHoldTwoSeats) {
    ASSERT_NO_FATAL_FAILURE(join("Shared"));
    // The third message repeats seat 2 and must not add a seat, so two are expected. One
    // player_del then frees one of them, not both.
    for (const char* seat : {"1", "2", "2"})
        push("table_update", fmt::format(R"(<player_add><user id="1001" places="{}"/></player_add>)", seat));
    EXPECT_EQ(table->placesForPlayerWithId(1001).size(), 2);
    push("table_update", R"(<player_del><user id="1001"/></player_del>)");
    EXPECT_EQ(table->placesForPlayerWithId(1001).size(), 1);
}

TEST_F(StandardTable, AGameShapesWhatItProposesAndWhoDoes) {
    ASSERT_NO_FATAL_FAILURE(join("Shared"));
    auto* game = dynamic_cast<Shared*>(adapter->m_game.get());
    push("game_begin");
    std::string proposed;
    house.server().on(std::string(path) + "voting_request", [&](Call& call) {
        const auto result = call.data.child("data").child("result");
        proposed +=
            fmt::format("{} {} ", result.attribute("reason").value(), result.child("user").attribute("win").as_llong());
    });
    // The player sits in seat 3 here, second in line. Nothing may go out in the first second, and
    // as seat 1 stays silent, the proposal has come after three.
    game->line = {1, 3};
    game->gameSendGameEnd();
    house.run(1);
    EXPECT_EQ(proposed, "") << "seat 1 comes first";
    house.run(2);
    EXPECT_EQ(proposed, "tired 30000000 ");

    // The client doesn't vote on an unknown subject, and ignores an answer without numbers.
    push("voting_close", R"(<data result="0"/>)");
    push("voting_request", R"(<user><data subject="dance"><result/></data></user>)");
    EXPECT_FALSE(asked("voting_accept") || asked("voting_decline")) << requests;
    answer("random", "<empty/>");
    adapter->gameRandom(5, 36);
    house.run(1);
    answer("random", R"(<data array="1,2"/>)");
    adapter->gameRandom(5, 36);
    house.run(1);
    // Of the two requests for random numbers, the one answered with "<empty/>" leaves no trace in
    // the log.
    EXPECT_EQ(said, "begin0 random0:1,2 ");
}

}  // namespace
