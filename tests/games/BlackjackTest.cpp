// A blackjack table that gets more messages than usual, or fewer, or faster. tests/e2e plays the usual round.
#include <filesystem>
#include <fstream>
#include <set>

#include "core/ZQData.h"
#include "engine/Platform.h"
#include "engine/Text.h"
#include "game/cards/ZQVCard.h"
#include "game/cards/ZQVCardDeck.h"
#include "game/table/TableTip.h"
#include "games/blackjack/AudioManager.h"
#include "games/blackjack/BlackjackHand.h"
#include "games/blackjack/ZQABlackjack.h"
#include "games/blackjack/ZQEB.h"
#include "games/blackjack/ZQMBlackjack.h"
#include "games/blackjack/ZQMBlackjackConvention.h"
#include "games/blackjack/ZQVBlackjack.h"
#include "games/blackjack/ZQVBlackjackChipStack.h"
#include "games/blackjack/ZQVBlackjackControls.h"
#include "games/blackjack/ZQVBlackjackPiece.h"
#include "games/blackjack/ZQVBlackjackPlace.h"
#include "localserver/Server.h"
#include "models/ZQMPlace.h"
#include "models/ZQMUser.h"
#include "screens/ZQVNavigator.h"
#include "tests/support/Online.h"
#include "tests/support/TableGame.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"
#include "ui/ZQVTweens.h"

namespace {

using namespace ZQ::Game::Blackjack;

// A parse error is recorded with the offending text, but the test goes on. The returned node
// stands for the root element of the text, so a caller can read attributes such as `id` from it
// directly.
ZQDataPtr xml(const std::string& text) {
    auto data = zqData("data");
    EXPECT_TRUE(data->fromString(text)) << text;
    return data;
}

/// The game at its table, without the window that usually holds it.
struct Game : ZQABlackjack {
    // Tests seat and remove players here during a round. The game isn't told by that and needs its
    // own call each time.
    std::shared_ptr<ZQMTable> m_table;
    // The same convention object goes to the game and to the model, so a price that a test sets
    // through `m_convention` counts in both. The call names ZQGameCentralizedCasino, so any
    // `onCreate` of ZQABlackjack itself is passed over.
    bool onCreate() override {
        m_convention = std::make_shared<ZQMBlackjackConvention>("blackjack_sixdeck");
        m_model = std::make_shared<ZQMBlackjack>();
        m_model->m_convention = m_convention;
        return ZQGameCentralizedCasino::onCreate();
    }
    bool onIsGameRun() const override { return true; }
    // The view is stored before `rootCreate`, so it is there when creation begins.
    void open(engine::Object& view, IZQAdapterCommon& table) {
        m_view = view.get<ZQVBlackjack>();
        rootCreate(&table);
    }
};

/// Records the moves that are sent to the server.
struct Sent : ZQObject {
    // Listening begins with construction. Tests therefore create a Sent just before the step they
    // examine, and earlier moves stay out of `moves`.
    Sent() { eventSign(ZQEB::eTurnSend, &Sent::hear); }
    // Writes each move as "place action coins, ". A move without coins reads as 0, as in "1 deal
    // 0, ". The action is dereferenced, so it has to be there.
    void hear(ZQEvent& e) {
        const auto turn = e.m_data.share<ZQData>();
        moves += fmt::format("{} {} {}, ", turn->attrInt("place"), *turn->attr("action"), turn->attrInt("coins"));
    }
    // In the order of sending, with a trailing ", " after each move. An empty string means that
    // nothing was sent.
    std::string moves;
};

// Seats the test's player at boxes 1 and 2 of a three-box table and leaves box 3 free. No round
// runs by itself: a test plays the server through `state`, `offer` and `move`, lets time pass with
// `house`, and then looks at the model, the view or the moves sent.
struct Blackjack : Player {
    void SetUp() override {
        // If the base set-up fails, no game is built. That is why TearDown asks whether there is a
        // game and a view.
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        game = std::make_shared<Game>();
        game->m_table = std::make_shared<ZQMTable>("blackjack_sixdeck", 1, 1007);
        for (int box = 1; box <= 3; ++box) game->m_table->m_places.push_back(std::make_shared<ZQMPlace>(box));
        // One user holds two boxes, so messages about either box are about his own hands, and box
        // 3 can still be joined or given to a neighbour.
        for (int box = 1; box <= 2; ++box) game->m_table->playerAdd(ZQMUser::zqMe()->m_id(), box);
        view = engine::templates::find("BlackjackGame")
                   ->clone(&ZQApplication::app()->navigator()->LastSceneInStack()->object());
        game->open(*view, adapter);
        game->m_joinType = Game::playerType;
        // An empty context: there is no round yet, and each test passes on its own first state.
        enter("");
    }
    // The game goes before the view it works on, and a last frame runs when both are gone.
    void TearDown() override {
        if (game) game->rootDestroy();
        game.reset();
        if (view) view->destroyNow();
        house.frame();
    }
    // Enters in the way a player does who joins or comes back. `context` is what the server tells
    // about a round under way, and the frame lets the view take it up.
    void enter(const std::string& context) {
        auto data = std::make_shared<ZQMBlackjackContext>();
        data->load(game->m_table, xml("<table>" + context + "</table>"));
        game->m_model->enterAsPlayer(data);
        house.frame();
    }
    ZQMBlackjack& table() const { return *game->model(); }
    /// Passes on a new state of the game, with the `place` elements of the boxes.
    void state(const std::string& game, const std::string& boxes) {
        // Boxes and round travel in one command. With an empty `boxes` the command names no place
        // at all, which differs from naming a place with a bet of 0.
        table().onChangeState(
            xml("<command><users><user>" + boxes + "</user></users><game><blackjack " + game + "/></game></command>"));
    }
    /// Passes on a move. `box` is the `place` element with the move and the box's state after it.
    void move(const std::string& box) const {
        // `box` needs an `id`, since the model to update is looked up by it.
        const auto element = xml(box);
        // The box's model is updated first, so the handler of the move already finds the bets and
        // totals that hold after it.
        table().box(element->attrInt("id"))->updatePlaceModelByXmlData(element, false);
        table().onTurnMake(element);
    }
    /// The chips at a path such as "Box1/Bet".
    ZQVBlackjackChipStack& stake(const char* place) const {
        // The path has to exist and lead to a chip stack, because nothing is checked before the
        // dereference.
        return *view->findPath(place)->get<ZQVBlackjackChipStack>();
    }
    // Offers the turn to one box. `actions` is a comma-separated list and may be empty. An offer
    // to a split hand needs `split_hit` and is written out by the tests themselves.
    void offer(int box, const std::string& actions) {
        table().onTurnOffer(xml(
            fmt::format(R"(<command><users><user><place id="{}"><turn actions="{}"/></place></user></users></command>)",
                        box, actions)));
    }
    // Box 1, box 2 and the dealer, separated by spaces, as in "7,46 17,31 0,39". Without cards
    // just the two spaces are left. Split hands aren't included.
    std::string hands() const {
        return fmt::format("{} {} {}", table().box(1)->m_hand->toString(), table().box(2)->m_hand->toString(),
                           table().m_handDealer->toString());
    }

    // Declared before `game`, which keeps a pointer to it: members are destroyed in reverse order,
    // so the adapter outlives the game.
    QuietAdapter adapter;
    std::shared_ptr<Game> game;
    // Weak, because the scene owns the object. It becomes null when the object is destroyed.
    engine::WeakRef<engine::Object> view;
    // The usual bets: 10 on box 1 and 20 on box 2. Many expected values below come from these two.
    const std::string bets =
        R"(<place id="1"><game all_bet="10" bet="10"/></place><place id="2"><game all_bet="20" bet="20"/></place>)";
    // The same bets after the deal, with totals of 16 and 11. Box 1 can go bust with one more
    // card, box 2 can't.
    const std::string dealt = R"(<place id="1"><game all_bet="10" bet="10"/><cards deal="7,46" weights="16"/></place>
        <place id="2"><game all_bet="20" bet="20"/><cards deal="17,31" weights="11"/></place>)";
};

TEST_F(Blackjack, EveryCardTheServerNamesReachesItsHandOnce) {
    state(R"(state="bet" timerspin="30" deck="12")", bets);
    // The shoe goes from 12 to 6 because six cards are dealt, two to each box and two to the
    // dealer. An eighth of 12 is only 1, so more cards have to fly than the drawn shoe holds.
    const std::string play = R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="6")";
    state(play, dealt);
    state(play, dealt);  // the same state again
    house.run(1);
    EXPECT_EQ(hands(), "7,46 17,31 0,39") << "though the shoe on screen shows an eighth of what is left";
    // A neighbour's move comes with the last move of each player.
    game->m_table->playerAdd(900, 3);
    game->rootPlayerAddToPlace(game->m_table->placeById(3), nullptr);
    // The message also repeats box 1's hit with card 46, which has lain in that hand since the
    // deal. Only the move of the place given as the last argument may count, otherwise box 1 would
    // get 46 twice.
    game->onTurnMake(0, xml(R"(<users><user><place id="1"><turn action="hit" card="46"/></place></user>
        <user><place id="3"><turn action="stand"/></place></user></users>)"),
                     game->m_table->placeById(3));
    house.run(1);
    EXPECT_EQ(hands(), "7,46 17,31 0,39");

    // The dealer's first entry changes from 0 to 6 and a third card follows. The 6 has to replace
    // the 0 in its position and not be added behind it.
    state(R"(state="finish" dealer_cards="6,39,2" dealer_weights="19" deck="5")", dealt);
    house.run(2);
    EXPECT_EQ(hands(), "7,46 17,31 6,39,2");
    state(R"(state="bet" timerspin="30" deck="5")", "");
    std::string tooMany;
    // 50,000 cards for one hand. An ace counts at least 1, so 21 of them already make 21, and the
    // hands stop there instead of growing with the message.
    for (int i = 0; i < 50'000; ++i) tooMany += "1,";
    state(R"(state="game" dealer_cards=")" + tooMany + "\"",
          R"(<place id="1"><game bet="10"/><cards deal=")" + tooMany + R"("/></place>)");
    house.run(5);
    EXPECT_EQ(table().m_handDealer->m_cards.size(), 21u) << "all aces";
    EXPECT_EQ(table().box(1)->m_hand->m_cards.size(), 21u);
    // A new betting phase empties the hands, even those that were cut off at 21 cards.
    state(R"(state="bet" timerspin="30" deck="5")", "");
    house.run(1);
    EXPECT_EQ(hands(), "  ");
    state(R"(state="finish" deck="5")", "");  // a round without cards
    house.run(1);
    // A reference to the member, so the later checks read the current value and not a copy from
    // this moment.
    const auto& lies = view->findPath("Box1/Bet")->get<ZQVBlackjackChipStack>()->m_value;
    EXPECT_EQ(lies, 0) << "nor do old chips lie there";
    state(R"(state="bet" timerspin="30" deck="5")", bets);
    EXPECT_EQ(lies, 10);
    // The move comes without an update of the box, so `clear_bet` alone has to take the chips off
    // the table.
    table().onTurnMake(xml(R"(<place id="1"><turn action="clear_bet"/></place>)"));
    EXPECT_EQ(lies, 0);
}

TEST_F(Blackjack, AFinishThatOvertakesTheDealShowsTheWins) {
    recorder.listen(ZQEB::eShowWinForPlace);
    recorder.listen(ZQEB::eShowWinEnd);
    // Three states follow each other without a frame between them. When the finish arrives, no
    // dealt card has had time to fly, and the wins have to wait for the cards.
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    state(R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294")", dealt);
    // Box 2 is named twice: once with its bet and cards, once with its win of 40. Both elements
    // have to be taken in.
    state(R"(state="finish" dealer_cards="6,39" dealer_weights="18" deck="294")",
          dealt + R"(<place id="2"><win bet="40"/></place>)");
    ASSERT_TRUE(house.until([this] { return recorder.heard.size() == 1; }));
    // Wins are shown box by box. After 1.4 more the second one still hasn't begun.
    house.run(1.4);
    EXPECT_EQ(recorder.heard.size(), 1) << "this server doesn't say that it pays faster";
    ASSERT_TRUE(house.until([this] { return recorder.heard.size() == 2; }));
    EXPECT_EQ(view->findPath("Box2/Bet")->get<ZQVBlackjackChipStack>()->m_value, 40) << "not the 20 that he bet";
    // Runs well past the end, so the list below would also show an event that came twice. It has
    // to be one per box and then the end, in that order.
    house.run(6);
    EXPECT_EQ(table().m_handDealer->toString(), "6,39");
    EXPECT_THAT(recorder.take(), testing::ElementsAre(std::string(ZQEB::eShowWinForPlace) + "=0",
                                                      std::string(ZQEB::eShowWinForPlace) + "=0",
                                                      std::string(ZQEB::eShowWinEnd) + "=0"));
}

TEST_F(Blackjack, ABoxTakesChipsUpToItsLimit) {
    recorder.listen(ZQEB::eTurnSend);
    auto* felt = view->findPath("Box1/Felt")->get<ZQVBlackjackPlaceButton>();
    // Clicks the felt with `lies` on the box, coin `coin` chosen and the removal mode as given.
    // Returns the action and amount sent, or "" if nothing was.
    const auto touch = [&](int lies, int coin, bool removes) {
        state(R"(state="bet" timerspin="30" deck="300")",
              fmt::format(R"(<place id="1"><game all_bet="{0}" bet="{0}"/></place>)", lies));
        offer(1, "bet_add,bet_del,clear_bet,deal");
        table().coinIdSet(coin);
        table().m_isDelPosition = removes;
        // Without this the unanswered chip of the previous call would still count towards the box
        // and spoil the amounts.
        table().box(1)->m_chips.forget();
        recorder.take();
        felt->click();
        // `recorder.last` keeps its value after `take()`. Whether anything was heard has to be
        // asked first, or a click without effect would return the move of the call before.
        const auto sent = recorder.take().empty() ? nullptr : recorder.last.share<ZQData>();
        return sent ? fmt::format("{} {}", *sent->attr("action"), sent->attrInt("coins")) : "";
    };
    // Coin 3 is worth 20.
    EXPECT_EQ(touch(0, 3, false), "bet_add 20");
    EXPECT_EQ(touch(80, 4, false), "bet_add 20") << "no more than the largest coin";
    EXPECT_EQ(touch(100, 1, false), "");
    // The amount taken depends on what lies there and not only on the coin chosen: with coin 3, 72
    // gives up 2 while 70 gives up 20.
    EXPECT_EQ(touch(72, 3, true), "bet_del 2");
    EXPECT_EQ(touch(70, 3, true), "bet_del 20");
    EXPECT_EQ(touch(37, 3, true), "bet_del 2") << "what no coins make up";
    EXPECT_EQ(touch(0, 3, true), "") << "nor does it put any there";
    recorder.listen(ZQEB::ePlaceJoinSend);
    // The last `touch` left the removal mode on. In that mode a click on a free box must not ask
    // for a seat.
    view->findPath("Box3/Felt")->get<ZQVBlackjackPlaceButton>()->click();
    EXPECT_THAT(recorder.take(), testing::IsEmpty()) << "or take a free box";
}

TEST_F(Blackjack, AFreeBoxMayBeTakenBySomebodyFaster) {
    const auto* shine = view->findPath("Box3/Felt/shine");
    auto* felt = view->findPath("Box3/Felt")->get<ZQVBlackjackPlaceButton>();
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    const auto all = static_cast<std::int32_t>(session().balance());
    // One more than the player owns. The model shares this convention, so the click already meets
    // the new price.
    game->m_convention->m_bet = all + 1;
    felt->click();
    EXPECT_FALSE(shine->active()) << "it can't be paid";
    // Exactly what he owns is enough.
    game->m_convention->m_bet = all;
    recorder.listen(ZQEB::ePlaceJoinSend);
    // The second click comes before any answer to the first. It lays another chip but must not ask
    // for the seat again: one request, and 20 + 20 = 40 on the box.
    felt->click();
    felt->click();
    EXPECT_EQ(recorder.take().size(), 1u);
    EXPECT_TRUE(shine->active());
    EXPECT_EQ(view->findPath("Box3/Bet")->get<ZQVBlackjackChipStack>()->m_value, 40);
    for (int box = 1; box <= 2; ++box) table().box(box)->reset();
    // Chips on a box that isn't his yet can be taken back one by one: 40 becomes 20.
    table().m_isDelPosition = true;
    felt->click();
    EXPECT_EQ(view->findPath("Box3/Bet")->get<ZQVBlackjackChipStack>()->m_value, 20) << "before the box is his";
    table().m_isDelPosition = false;
    // The neighbour is entered at the table first and then announced to the game. The player's
    // waiting chips and the highlight have to go, because his request can no longer succeed.
    game->m_table->playerAdd(900, 3);
    game->rootPlayerAddToPlace(game->m_table->placeById(3), nullptr);
    EXPECT_FALSE(shine->active());
    EXPECT_EQ(view->findPath("Box3/Bet")->get<ZQVBlackjackChipStack>()->m_value, 0);
    felt->click();
    EXPECT_EQ(view->findPath("Box3/Bet")->get<ZQVBlackjackChipStack>()->m_value, 0) << "somebody else's";
    auto* said = ZQVModalManager::manager()->modalGet<TableTip>();
    // An assertion that ends the test, since the next line dereferences the tip.
    ASSERT_NE(said, nullptr);
    EXPECT_NE(said->m_message->text().find("plays here"), std::string::npos) << said->m_message->text();

    const auto taken = game->m_table->placeById(3);
    // On leaving, the order is the reverse of sitting down: the game hears of it while the table
    // still knows who sits there.
    game->rootPlayerDelFromPlace(taken, nullptr);
    game->m_table->playerDelFromPlace(900, taken);
    house.frame();
    recorder.take();
    // The request from before must not block this one. Losing the box to the neighbour has to end
    // the waiting for an answer.
    felt->click();
    EXPECT_EQ(recorder.take().size(), 1u) << "free again";
}

TEST_F(Blackjack, RepeatTakesBackWhatLiesAndBetsAsBefore) {
    const std::string nothing = R"(<place id="1"><game all_bet="0" bet="0"/></place>)";
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    // The bets that go into a game, 10 and 20, are the ones that "Repeat" lays again.
    state(R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294")", dealt);
    state(R"(state="bet" timerspin="30" deck="294")",
          nothing + R"(<place id="2"><game all_bet="50" bet="50"/></place>)");
    Sent sent;
    offer(1, "bet_add");
    offer(2, "bet_add,bet_del,clear_bet,deal");
    // Box 1 is empty and just gets its 10. Box 2 holds 50 instead of 20, so it is cleared before
    // 20 is bet, and the clearing has to be sent first.
    view->find<ZQVBlackjackButtons>()->repeatBets();
    EXPECT_EQ(sent.moves, "1 bet_add 10, 2 clear_bet 0, 2 bet_add 20, ");
}

TEST_F(Blackjack, RepeatLooksAtEachBoxByItself) {
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    state(R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294")", dealt);
    // Starts a betting phase with the given purse and chips on the boxes, presses "Repeat" and
    // returns the moves. No state "game" is passed on, so 10 and 20 stay the bets to repeat in
    // every call.
    const auto repeated = [&](int purse, int first, int second) {
        state(R"(state="finish" deck="294")", "");
        state(R"(state="bet" timerspin="30" deck="294")",
              fmt::format(R"(<place id="1"><game all_bet="{0}" bet="{0}"/></place>
                  <place id="2"><game all_bet="{1}" bet="{1}"/></place>)",
                          first, second));
        offer(1, "bet_add,clear_bet");
        offer(2, "bet_add,clear_bet");
        // `money` turns chips into the unit of the balance. It is set after the states and offers
        // and just before the press, so this is the purse that counts.
        session().m_balance = table().money(purse);
        Sent sent;
        view->find<ZQVBlackjackButtons>()->repeatBets();
        return sent.moves;
    };
    // Box 1 takes 10 of the 11. Box 2 would need 20 but has 8 + 1 = 9, so its 8 stay where they
    // are.
    EXPECT_EQ(repeated(11, 0, 8), "1 bet_add 10, ") << "8 lie there, and 1 is left";
    // Exactly enough: 12 + 2 - 10 = 4 is left after box 1, and 4 + 16 = 20 pays for box 2.
    EXPECT_EQ(repeated(12, 2, 16), "1 clear_bet 0, 1 bet_add 10, 2 clear_bet 0, 2 bet_add 20, ");
    // One chip less: 11 + 2 - 10 = 3, and 3 + 16 = 19 isn't enough for 20. Box 2 must not be
    // cleared then, or the player would lose the bet he has.
    EXPECT_EQ(repeated(11, 2, 16), "1 clear_bet 0, 1 bet_add 10, ");
    // Box 1 can't be paid from 5 + 2 = 7, but that doesn't stop box 2, where 5 + 16 = 21 covers
    // 20.
    EXPECT_EQ(repeated(5, 2, 16), "2 clear_bet 0, 2 bet_add 20, ");
    EXPECT_EQ(repeated(0, 2, 8), "");
    EXPECT_FALSE(table().isBusy());
    // Single chips are paid in turn, too: those on their way to the first box are spent.
    session().m_balance = table().money(25);
    for (const int box : {1, 2}) {
        Sent sent;
        // Two chips are laid before the box has an offer. For box 1 they go out together as one
        // move of 20. That counts against the 25, so just one chip of 10 follows for box 2.
        for (int i = 0; i < 2; ++i) table().box(box)->m_chips.add(box, 10);
        offer(box, "bet_add");
        EXPECT_EQ(sent.moves, box == 1 ? "1 bet_add 20, " : "2 bet_add 10, ");
    }
}

TEST_F(Blackjack, ALowCoinIsFoundAgainAtTablesForTheSamePrice) {
    // Asks for the coin as at a fresh start. The large balance rules out that a coin is left out
    // for want of money, and an id of 0 makes `coinId` look for the remembered one.
    const auto lit = [&] {
        session().m_balance = 100'000'000;
        table().m_coinIdCurrent = 0;
        return table().coinId();
    };
    const auto& rules = std::dynamic_pointer_cast<ZQMBlackjackConvention>(game->m_convention);
    rules->setBets(5000);
    EXPECT_EQ(lit(), 3);
    // Coin 2 lies below the usual 3 and is remembered. Coin 4 is chosen later but lies above it,
    // so it doesn't replace the 2.
    table().coinIdSet(2);
    table().coinIdSet(4);
    EXPECT_EQ(lit(), 2);
    // The memory belongs to the price: what was chosen at 5000 says nothing at 500.
    rules->setBets(500);
    EXPECT_EQ(lit(), 3) << "other coins";
    rules->setBets(0);
    EXPECT_EQ(lit(), 1) << "no price";
    rules->setBets(5000);
    const auto player = house.data() / fmt::format("userData/user{}", session().id());
    int files = 0;
    // Nothing, zero, a negative number, a word, and a number too large for 32 bits. Each has to
    // lead back to the usual coin.
    for (const char* broken : {"", "0", "-7", "many", "99999999999"}) {
        for (const auto& file : std::filesystem::directory_iterator(player))
            if (file.path().extension() == ".stake") std::ofstream(file.path()) << broken, ++files;
        EXPECT_EQ(lit(), 3) << broken;
    }
    // If no file had been found, the loop above would have passed without breaking anything.
    EXPECT_GT(files, 0);
    // Leaves a remembered coin 1 behind, so the last check would fail if the next player inherited
    // it.
    table().coinIdSet(1);
    session().close();
    house.run(1);
    ASSERT_TRUE(session().registrationVelmaro("boris", "secret", "Boris"));
    // Registration is answered later, and the new player's id has to be known before his coin is
    // looked up.
    ASSERT_TRUE(house.until([] { return session().isValid(); }));
    EXPECT_EQ(lit(), 3) << "another player's";
}

TEST_F(Blackjack, DealWaitsForTheChipsThatLieThereAndForNoOthers) {
    auto* buttons = view->find<ZQVBlackjackButtons>();
    auto& box = *table().box(1);
    const std::string free = R"(<place id="1"><game all_bet="0" bet="0"/></place>)";
    // Lives outside the lambda because the last round leaves it over the table until the end of
    // the test.
    engine::Object* cover = nullptr;
    /// Bets, presses "Deal" and does `meanwhile` before the server has taken the chip. Returns the moves sent from the
    /// press on.
    const auto dealt = [&](const std::function<void()>& meanwhile) {
        // A finish followed by a betting state gives each call a fresh round with an empty box.
        state(R"(state="finish" deck="300")", "");
        state(R"(state="bet" timerspin="30" deck="300")", free);
        // The chip is laid before the server offers anything. It can't be sent yet, but "Deal" may
        // be pressed for it already.
        table().chipsAdd(box, 10);
        EXPECT_TRUE(buttons->m_deal->interactable());
        table().chipsClear();
        EXPECT_FALSE(buttons->m_deal->interactable()) << "taken back before it was offered";
        offer(1, "bet_add");
        EXPECT_FALSE(buttons->m_deal->interactable());
        // With the offer there the chip is sent at once. `Sent` is created only afterwards and
        // doesn't record it.
        table().chipsAdd(box, 10);
        EXPECT_TRUE(buttons->m_deal->interactable());
        Sent sent;
        // The chip is still on its way, so this press only notes the wish. "Deal" goes dark, while
        // "Clear" stays usable to change one's mind.
        buttons->deal();
        EXPECT_FALSE(buttons->m_deal->interactable());
        EXPECT_TRUE(buttons->m_clear->interactable());
        meanwhile();
        move(R"(<place id="1"><game all_bet="10" bet="10"/><turn action="bet_add"/></place>)");
        EXPECT_THAT(sent.moves, testing::Not(testing::HasSubstr("deal"))) << "before the next offer";
        // The first offer that contains `deal` releases the waiting press. The second checks that
        // it was used up by that.
        for (int i = 0; i < 2; ++i) offer(1, "bet_add,bet_del,clear_bet,deal");
        return sent.moves;
    };
    EXPECT_EQ(dealt([] {}), "1 deal 0, ") << "once";
    // "Clear" withdraws the waiting press. Afterwards 10 lie there again, exactly as when "Deal"
    // was pressed, so comparing amounts alone wouldn't show that the wish is out of date.
    EXPECT_EQ(dealt([&] {
                  table().chipsClear();
                  move(R"(<place id="1"><game all_bet="10" bet="10"/><turn action="bet_add"/></place>)");
                  offer(1, "bet_add,bet_del,clear_bet,deal");
                  move(R"(<place id="1"><game all_bet="0" bet="0"/><turn action="clear_bet"/></place>)");
                  table().chipsAdd(box, 10);
                  offer(1, "bet_add");
              }),
              "1 clear_bet 0, 1 bet_add 10, ")
        << "as much, but he has thought of something else meanwhile";
    // A new betting state also ends the wait.
    EXPECT_EQ(dealt([&] { state(R"(state="bet" timerspin="30" deck="300")", free); }), "");
    EXPECT_EQ(dealt([&] {
                  // A fully transparent image over the view for a single frame is enough to drop
                  // the waiting press. The button itself stays ready for a new one.
                  cover = engine::templates::read(R"(<object name="Cover" fill="0 0 0 0"><Image/></object>)", "Cover")
                              ->clone(view->parent());
                  house.frame();
              }),
              "");
    EXPECT_TRUE(buttons->m_deal->interactable());
    cover->destroyNow();
}

TEST_F(Blackjack, DealIsForgottenWhereAChipWasRefused) {
    auto* buttons = view->find<ZQVBlackjackButtons>();
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    offer(1, "bet_add,bet_del,clear_bet,deal");
    recorder.listen(ZQEB::eTurnSend);
    table().chipsAdd(*table().box(1), 10);
    // Kept now, because `recorder.last` changes with the next move sent.
    const auto chip = recorder.last.share<ZQData>();
    buttons->deal();
    recorder.take();
    // The press was waiting for this chip. When the chip is refused, nothing may be dealt in its
    // place, although the 10 and 20 from before still lie there.
    table().onTurnRefused(chip);
    EXPECT_THAT(recorder.take(), testing::IsEmpty());
    EXPECT_TRUE(buttons->m_deal->interactable()) << "for what is left";
    // Now no chip is under way, so the press goes out at once, one move for each of the two boxes.
    buttons->deal();
    EXPECT_EQ(recorder.take().size(), 2u) << "no other offer comes";
    // Refuses the last of the two moves. Its box can be dealt again, so the button has to come
    // back.
    game->onTurnMake(9002025, recorder.last.share<ZQData>(), nullptr);
    EXPECT_TRUE(buttons->m_deal->interactable()) << "only the other box is dealt";

    // A bet that is taken back before the server has it: what became of "Clear" is known with the next offers.
    Sent sent;
    state(R"(state="finish" deck="300")", "");
    state(R"(state="bet" timerspin="30" deck="300")", R"(<place id="1"><game all_bet="0" bet="0"/></place>)");
    offer(1, "bet_add");
    table().chipsAdd(*table().box(1), 10);
    // The chip is neither taken nor refused yet, so it is open whether there will be anything to
    // clear.
    table().chipsClear();
    // The chip was refused, so the clearing has nothing left to do and isn't sent.
    table().onTurnRefused(recorder.last.share<ZQData>());
    EXPECT_FALSE(table().isBusy()) << "nothing lies there";
    table().chipsAdd(*table().box(1), 10);
    table().chipsClear();
    // This time the chip was taken, so it has to be cleared after all: one `clear_bet` follows the
    // second chip.
    move(R"(<place id="1"><game all_bet="10" bet="10"/><turn action="bet_add"/></place>)");
    offer(3, "");
    offer(1, "bet_add,bet_del,clear_bet,deal");
    EXPECT_EQ(sent.moves, "1 bet_add 10, 1 bet_add 10, 1 clear_bet 0, ") << "another player's offer says nothing of it";
}

TEST_F(Blackjack, RepeatNeedsABoxOfTheLastBet) {
    state(R"(state="bet" timerspin="30" deck="300")", R"(<place id="1"><game all_bet="10" bet="10"/></place>)");
    // Only box 1 had a bet when the game began. The 50 on box 2 in the next state are new and no
    // part of the last bet.
    state(R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294")", "");
    state(R"(state="bet" timerspin="30" deck="294")", R"(<place id="2"><game all_bet="50" bet="50"/></place>)");
    const auto* repeat = view->findPath("Buttons/repeat")->get<engine::Button>();
    const auto pressed = [&] {
        offer(1, "bet_add");
        offer(2, "bet_add,bet_del,clear_bet,deal");
        Sent sent;
        view->find<ZQVBlackjackButtons>()->repeatBets();
        return sent.moves;
    };
    EXPECT_EQ(pressed(), "1 bet_add 10, ") << "what he has just laid elsewhere stays";
    // Drops the chip that the first press sent, so box 1 is left without a move under way.
    table().box(1)->m_chips.forget();
    const auto left = game->m_table->placeById(1);
    game->rootPlayerDelFromPlace(left, nullptr);
    game->m_table->playerDelFromPlace(ZQMUser::zqMe()->m_id(), left);
    // Box 1 was the only one with a last bet, and it is no longer his. Nothing can be repeated
    // although box 2 is still in his hands.
    EXPECT_EQ(pressed(), "");
    EXPECT_FALSE(repeat->interactable());
}

TEST_F(Blackjack, AHandIsPlayedByWhatHasBeenSeen) {
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    state(R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294")", dealt);
    offer(1, "hit,stand");
    const auto* hit = view->findPath("Buttons/hit")->get<engine::Button>();
    EXPECT_TRUE(hit->interactable());
    // The card is announced and the next offer follows at once. The buttons wait until the card
    // has landed, so nobody decides on a hand he can't see yet.
    table().onTurnMake(xml(R"(<place id="1"><turn action="hit" card="7"/></place>)"));
    offer(1, "hit,stand");
    EXPECT_FALSE(hit->interactable()) << "the card is on its way";
    house.run(0.65);
    EXPECT_TRUE(hit->interactable());
    recorder.listen(ZQEB::eTurnSend);
    view->find<ZQVBlackjackButtons>()->hit();
    // The whole move is compared: it carries action and place, and no coins.
    EXPECT_EQ(recorder.last.share<ZQData>()->toString(), R"(<turn action="hit" place="1"/>)");
    table().onTurnMake(xml(R"(<place id="1"><turn action="hit" card="9"/></place>)"));
    house.run(1);
    EXPECT_FALSE(hit->interactable()) << "that offer is used up";
    // No card is flying to box 2, so its offer takes effect without a wait.
    offer(2, "hit,stand");
    EXPECT_TRUE(hit->interactable()) << "they were there already";
    // An offer without a turn, for a box that isn't his, has to switch the buttons off.
    table().onTurnOffer(xml(R"(<command><users><user><place id="3"/></user></users></command>)"));
    EXPECT_FALSE(hit->interactable()) << "somebody else is on turn";
}

TEST_F(Blackjack, TheTimeToBetRunsOnWhileTheClientStandsStill) {
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    // One single frame that lasts 10, as after a pause of the whole program. The strip has to jump
    // to 10 of 30, a third of its way, rather than count this as one short frame.
    engine::world().frame(10);
    house.run(0.3);
    EXPECT_NEAR(view->find<ZQVBlackjackTimer>()->m_strip->transform().anchorMax().x, 10 / 30.f, 0.01f);
}

TEST_F(Blackjack, ReportsACardOnceItLies) {
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    state(R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294")", dealt);
    offer(1, "hit,stand");
    house.run(2);
    const auto hit = xml(R"(<place id="1"><game all_bet="10" bet="10"/><cards deal="7,46,9" weights="26"/>
        <turn action="hit" card="9"/></place>)");
    // The model knows the total of 26 from here on, while the card has yet to fly. The checks in
    // the loop are about this gap.
    table().box(1)->updatePlaceModelByXmlData(hit, false);
    table().onTurnMake(hit);
    const auto* sounds = view->find<AudioManager>();
    // A set, because a clip is met in many frames but should count once.
    std::set<engine::SoundClipPtr> heard;
    const auto read = [this](const char* place) { return view->findPath(place)->get<engine::Text>()->text(); };
    // Looks at the first card of the hand and takes it to stand for the others.
    const auto isLit = [this](const char* hand) { return !view->findPath(hand)->find<ZQVCard>()->m_shadowed; };
    EXPECT_FALSE(isLit("Box2/Hand"));
    for (int i = 0; i < 60; ++i) {
        house.frame();
        // About halfway, box 2 gets its turn. Box 1 still shows 16 and stays lit until its card
        // lies, so for a moment both hands are lit.
        if (i == 30) {
            offer(2, "hit,stand");
            EXPECT_EQ(read("Box1/Total/txt") + read("Box1/Total/Tip/Text"), "16") << "the card is on its way";
            EXPECT_TRUE(isLit("Box1/Hand") && isLit("Box2/Hand")) << "the next one plays already";
        }
        // A clip counts as heard once its source has moved past the start. Two sources are watched
        // because sounds may come from either.
        for (const auto* source : {sounds->m_audioSource.get(), sounds->m_audioSourceWithDelay.get()})
            if (source->position() > 0) heard.insert(source->clip);
    }
    EXPECT_THAT(heard, testing::UnorderedElementsAre(sounds->m_placeCard, sounds->m_flyDealer));
    // Number and word are read as one string: "26" and then "Bust". In the check for 21 below, the
    // number has to stand alone without a word.
    EXPECT_EQ(read("Box1/Total/txt") + read("Box1/Total/Tip/Text"), "26Bust");
    EXPECT_FALSE(isLit("Box1/Hand"));

    const auto best =
        xml(R"(<place id="2"><cards deal="17,31,10" weights="21"/><turn action="hit" card="10"/></place>)");
    table().box(2)->updatePlaceModelByXmlData(best, false);
    table().onTurnMake(best);
    house.run(1);
    EXPECT_EQ(read("Box2/Total/txt") + read("Box2/Total/Tip/Text"), "21");
}

TEST_F(Blackjack, ASplitHandIsLitWithItsTotal) {
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    state(R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294")", dealt);
    offer(1, "split");
    // The pair is divided between two hands, and each gets a new card. The split hand has two
    // possible totals, 18 and 8, and shows both as "18/8".
    move(R"(<place id="1"><game all_bet="20" bet="10" bet_split="10"/><turn action="split"/>
        <cards deal="7,9" weights="17" deal_split="46,1" weights_split="18,8"/></place>)");
    offer(1, "hit,stand");
    house.run(2);
    const auto isLit = [this](const char* hand) { return !view->findPath(hand)->find<ZQVCard>()->m_shadowed; };
    EXPECT_TRUE(isLit("Box1/Hand") && !isLit("Box1/HandSplit"));
    move(R"(<place id="1"><turn action="hit" card="4"/>
        <cards deal="7,9,4" weights="21" deal_split="46,1" weights_split="18,8"/></place>)");
    // `split_hit` passes the turn to the second hand. It comes right after the hit, so the first
    // hand stays lit until the 4 has landed.
    table().onTurnOffer(xml(R"(<command><users><user><place id="1"><turn actions="hit,stand" split_hit="1"/>
        </place></user></users></command>)"));
    EXPECT_TRUE(isLit("Box1/Hand") && isLit("Box1/HandSplit")) << "the card is on its way";
    house.run(1);
    EXPECT_TRUE(!isLit("Box1/Hand") && isLit("Box1/HandSplit"));
    const auto* total = view->findPath("Box1/TotalSplit/txt")->get<engine::Text>();
    EXPECT_EQ(total->text(), "18/8");
    // Changes the size of the screen and runs one frame, in which the layout follows.
    const auto turn = [this](int width, int height) {
        engine::deviceInfo().width = width;
        engine::deviceInfo().height = height;
        house.frame();
    };
    turn(540, 1170);
    // After "stand" a single total is left, so "18/8" has to shrink to "18" in the upright layout
    // as well.
    move(R"(<place id="1"><turn action="stand" split_hit="1"/>
        <cards deal="7,9,4" weights="21" deal_split="46,1" weights_split="18"/></place>)");
    EXPECT_EQ(total->text(), "18");
    turn(1170, 540);
    // The 1 leaves room for rounding.
    EXPECT_LE(view->findPath("Box1/TotalSplit/Tip")->transform().bounds().width,
              view->findPath("Box1/Second/Texts")->transform().bounds().width + 1);
}

TEST_F(Blackjack, ThePlayersOwnBlackjackIsLitOnceItLies) {
    game->m_table->playerAdd(900, 3);
    game->rootPlayerAddToPlace(game->m_table->placeById(3), nullptr);
    // Counts the lit cards of each box: "200" means two in box 1 and none in the others. A card
    // without a light counts as dark.
    const auto lit = [this] {
        std::string hands;
        for (const char* hand : {"Box1/Hand", "Box2/Hand", "Box3/Hand"}) {
            std::size_t lights = 0;
            for (const auto* card : view->findPath(hand)->findAll<ZQVCard>()) {
                const auto* light = card->object().child("BlackjackLight");
                lights += light && light->active();
            }
            hands += std::to_string(lights);
        }
        return hands;
    };
    const std::string best = R"(<place id="{}"><game all_bet="10" bet="10"/>
        <cards deal="13,12" weights="21" blackjack="{}"/></place>)";
    // Three copies take their values in pairs of box and blackjack: 1 and 1, 2 and 0, 3 and 1. All
    // hold the same cards with 21, so only the mark and the owner differ. The pattern is put
    // together at run time, hence `fmt::runtime`.
    const std::string boxes = fmt::format(fmt::runtime(best + best + best), 1, 1, 2, 0, 3, 1);
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    state(R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294")", boxes);
    house.run(0.4);
    EXPECT_EQ(lit(), "000") << "the cards are on their way";
    house.run(1);
    EXPECT_EQ(lit(), "200") << "neither a split hand's 21 nor a neighbour's blackjack";
    state(R"(state="finish" dealer_cards="6,39,2" dealer_weights="19" deck="294")", boxes);
    house.run(1);
    EXPECT_EQ(lit(), "200");
    // The lights last through the finish and go out with the end of the payout.
    table().eventSend(ZQEB::eShowWinEnd);
    EXPECT_EQ(lit(), "000");
    // The next round brings no blackjack, so none of the old lights may return with the new cards.
    state(R"(state="bet" timerspin="30" deck="5")", bets);
    state(R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294")", dealt);
    house.run(1);
    EXPECT_EQ(lit(), "000");
}

TEST_F(Blackjack, ABustBoxShowsNoChipsAfterAReturn) {
    // Leaves and enters again, so the view is built from the context alone, without the moves that
    // led there.
    table().leaveAsPlayer();
    enter(R"(<data><users><user>
        <place id="1"><game all_bet="10" bet="10"/><cards deal="7,46,9" weights="26"/></place>
        <place id="2"><game all_bet="20" bet="20"/><cards deal="17,31" weights="11"/></place></user></users>
        <game><blackjack state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294"/></game></data>)");
    // A total of 26 has lost already. No card flies on a return that could clear the chips later,
    // so they must be missing from the start.
    EXPECT_EQ(stake("Box1/Bet").m_value, 0);
    EXPECT_EQ(stake("Box2/Bet").m_value, 20);
}

TEST_F(Blackjack, ShowsTheHandsToANewcomerDuringThePayout) {
    table().leaveAsPlayer();
    enter("<data><users><user>" + dealt + R"(</user></users>
        <game><blackjack state="finish" dealer_cards="6,39" dealer_weights="18" deck="294"/></game></data>)");
    house.run(1);
    EXPECT_EQ(hands(), "7,46 17,31 6,39");
    EXPECT_EQ(view->findPath("Box1/Total/txt")->get<engine::Text>()->text(), "16");
    // The 10 and 20 on the boxes make 300.00 in the player's money.
    EXPECT_EQ(view->findPath("info/txt")->get<engine::Text>()->text(), "Your bets: 300.00\nPayout: 0.00");
    // The label may keep its text while it is hidden, so the text counts only while the label can
    // be seen.
    const auto dealer = [this] {
        const auto* info = view->find<ZQVBlackjackDealerInfo>();
        return ZQVRectTransformAlphaExtension::getAlpha(info->m_txtObj->object()) > 0 ? info->m_txt->text() : "";
    };
    EXPECT_EQ(dealer(), "18");
    state(R"(state="bet" timerspin="30" deck="294")", "");
    house.run(1);
    EXPECT_EQ(hands(), "  ");
    EXPECT_EQ(dealer(), "");

    table().leaveAsPlayer();
    // The mark `blackjack` decides the wording: the total is 21, but the word is shown in its
    // place.
    enter("<data><users><user>" + dealt + R"(</user></users>
        <game><blackjack state="finish" dealer_cards="13,39" dealer_weights="21" blackjack="1"/></game></data>)");
    house.run(1);
    EXPECT_EQ(dealer(), "BLACKJACK");
}

TEST_F(Blackjack, TheTotalsStandThereUntilTheNextBet) {
    const auto* text = view->findPath("info/txt")->get<engine::Text>();
    // Plays a round from the deal to the next offer and returns the text of the table. `dealer`
    // holds the attributes of the dealer's final hand.
    const auto ends = [&](const std::string& boxes, const char* dealer) {
        state(R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294")", boxes);
        state(fmt::format(R"(state="finish" dealer_cards="6,39" {})", dealer), "");
        house.run(1);
        EXPECT_THAT(text->text(), testing::EndsWith("\n")) << "nothing is told before the dealer's cards";
        state(R"(state="bet" timerspin="30" deck="294")", "");
        offer(1, "bet_add");
        house.run(1);
        return text->text();
    };
    EXPECT_EQ(ends(dealt, R"(dealer_weights="18")"), "You: 16, 11. Dealer: 18.");
    house.run(10);
    // One box with two hands: 26 is reported as bust, and of 18 and 8 the higher one is told.
    const std::string split = R"(<place id="1"><game all_bet="20" bet="10" bet_split="10"/>
        <cards deal="7,46,9" deal_split="7,12" weights="26" weights_split="18,8"/></place>)";
    EXPECT_EQ(ends(split, R"(dealer_weights="23")"), "You: bust, 18. Dealer: bust.");
    // 1 has passed inside `ends` and 13 pass here, so the result still stands at 14 and is gone at
    // 16. Had the previous result's time run on, it would have ended this one early.
    house.run(13);
    EXPECT_THAT(text->text(), testing::HasSubstr("You")) << "each result has its own time";
    house.run(2);
    EXPECT_THAT(text->text(), testing::HasSubstr("Place your bets"));
    const std::string best =
        R"(<place id="1"><game all_bet="10" bet="10"/><cards deal="13,9" weights="21" blackjack="1"/></place>)";
    EXPECT_EQ(ends(best, R"(dealer_weights="21" blackjack="1")"), "You: blackjack. Dealer: blackjack.");
    const std::string bust =
        R"(<place id="1"><game all_bet="10" bet="10"/><cards deal="7,46,9" weights="26"/></place>)";
    // The player's hand alone decides this round, so the dealer isn't mentioned although his 23 is
    // bust, too.
    EXPECT_EQ(ends(bust, R"(dealer_weights="23")"), "You: bust.") << "a bust dealer doesn't save the player";
    // Laying a chip ends the result at once, and taking it back doesn't bring the result back.
    table().chipsAdd(*table().box(1), 10);
    table().chipsClear();
    EXPECT_THAT(text->text(), testing::HasSubstr("Place your bets"));
    EXPECT_THAT(ends("", R"(dealer_weights="18")"), testing::HasSubstr("Place your bets")) << "the player had no bet";
}

TEST_F(Blackjack, AsksForBetsOnlyWhileSomebodyHasNone) {
    const auto asks = [this] {
        house.frame();
        return view->findPath("info/txt")->get<engine::Text>()->text().find("Place your bets") != std::string::npos;
    };
    state(R"(state="bet" timerspin="30" deck="300")", "");
    EXPECT_TRUE(asks());
    // No offer was passed on, so the chip is known only to the client. It already counts as a bet.
    table().chipsAdd(*table().box(1), 10);
    EXPECT_FALSE(asks()) << "his chip lies there, however late the server confirms it";
    table().chipsClear();
    EXPECT_TRUE(asks());
    state(R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294")", "");
    EXPECT_FALSE(asks()) << "others play, and he is late";
}

TEST_F(Blackjack, ChipsFromOutsideShowDuringTheBets) {
    const auto shown = [&](int chips) {
        // The control command counts in hundredths: 7000 chips are sent as 700000 and shown as
        // 7,000.00.
        house.server().control(fmt::format("balance {}00", chips));
        house.run(1);
        return view->findPath("balance/txtBalance")->get<engine::Text>()->text();
    };
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    EXPECT_EQ(shown(7000), "7,000.00");
    state(R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294")", dealt);
    // The new balance is held back during the game, because showing it would give the result away.
    EXPECT_EQ(shown(8000), "7,000.00") << "it may be a win, which is paid before the dealer shows his cards";
}

TEST_F(Blackjack, ATableBuiltUnderASceneIsCompleteWhenSeen) {
    table().leaveAsPlayer();
    // The state, a split and a hit all reach a view that is switched off. When it is switched on,
    // cards and chips have to be where those moves leave them.
    view->setActive(false);
    enter("<data><users><user>" + dealt + R"(</user></users>
        <game><blackjack state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294"/></game></data>)");
    move(R"(<place id="2"><game all_bet="40" bet="20" bet_split="20"/><turn action="split"/>
        <cards deal="17,9" weights="14" deal_split="31,3" weights_split="9"/></place>)");
    move(R"(<place id="1"><cards deal="7,46,2" weights="19"/><turn action="hit" card="2"/></place>)");
    view->setActive(true);
    house.run(1);
    EXPECT_EQ(hands(), "7,46,2 17,9 0,39");
    EXPECT_EQ(table().box(2)->m_handSplit->toString(), "31,3");
    const auto& shoe = *view->get<ZQVBlackjack>()->m_deck;
    // Every card still under the shoe must be one of its own. One more would be a dealt card that
    // never reached its hand.
    EXPECT_EQ(shoe.object().findAll<ZQVCard>().size(), shoe.m_cardViews.size()) << "nothing stays on it";
    // Stakes of 10, 20 and 20 each need a single coin.
    for (const char* place : {"Box1/Bet", "Box2/Bet", "Box2/BetSplit"})
        EXPECT_EQ(stake(place).m_chips.size(), 1u) << place;
}

TEST_F(Blackjack, TheLostChipsOfASplitStayAwayWhenAnotherBoxSplits) {
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    state(R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294")", dealt);
    house.run(1);
    move(R"(<place id="1"><game all_bet="20" bet="10" bet_split="10"/><turn action="split"/>
        <cards deal="7,9" weights="17" deal_split="46,10" weights_split="18"/></place>)");
    EXPECT_EQ(stake("Box1/BetSplit").m_value, 10);
    // The second hand is doubled to 20 and goes to 27 with the same card. The chips show the 20
    // until that card lies, and only then are they lost.
    move(R"(<place id="1"><game all_bet="30" bet="10" bet_split="20"/>
        <turn action="double_down" card="8" split_hit="1"/>
        <cards deal="7,9" weights="17" deal_split="46,10,8" weights_split="27"/></place>)");
    EXPECT_EQ(stake("Box1/BetSplit").m_value, 20);
    house.run(2);
    EXPECT_EQ(stake("Box1/BetSplit").m_value, 0);
    // Another box's split must not lay out box 1's lost stake again, though the model still has a
    // `bet_split` of 20 for it.
    move(R"(<place id="2"><game all_bet="40" bet="20" bet_split="20"/><turn action="split"/>
        <cards deal="17,9" weights="14" deal_split="31,3" weights_split="9"/></place>)");
    EXPECT_EQ(stake("Box1/BetSplit").m_value, 0);
    EXPECT_EQ(stake("Box2/BetSplit").m_value, 20);
    house.run(1);
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    // Taken before a frame has run: the new bet has to be in its final place at once.
    const engine::Rect next = stake("Box2/Bet").transform().bounds();
    house.run(1);
    EXPECT_EQ(stake("Box2/Bet").transform().bounds(), next) << "new bets don't glide behind the old cards";
}

TEST_F(Blackjack, ALongHandInANarrowBoxStaysLegible) {
    // The width of one card in a box of 160 by 320. Going from two cards to six may cost less than
    // a fifth of it.
    const auto width = [](int cards) { return BlackjackHand::cardWidth({160, 320}, cards); };
    EXPECT_GT(width(6), 0.8f * width(2));
}

TEST_F(Blackjack, ASplitShowsLossesBeforeWinsOneAtATime) {
    // Plays box 1 as a split with 10 on each hand. The first stands at 17 against the dealer's 16
    // and wins 20. `total` and `win` decide how the second one ends.
    const auto finish = [this](int total, const char* win) {
        state(R"(state="bet" timerspin="30" deck="300")", bets);
        state(R"(state="game" dealer_cards="0,39" dealer_weights="11,1" deck="294")", dealt);
        house.run(1);
        move(R"(<place id="1"><game all_bet="20" bet="10" bet_split="10"/><turn action="split"/>
            <cards deal="7,9" weights="17" deal_split="46,10" weights_split="18"/></place>)");
        move(fmt::format(R"(<place id="1"><game all_bet="20" bet="10" bet_split="10"/>
            <turn action="hit" card="4" split_hit="1"/>
            <cards deal="7,9" weights="17" deal_split="46,10,4" weights_split="{}"/></place>)",
                         total));
        house.run(1);
        EXPECT_EQ(stake("Box1/BetSplit").m_value, 10);
        state(R"(state="finish" dealer_cards="6,39" dealer_weights="16" deck="294")",
              fmt::format(R"(<place id="1"><game all_bet="20" win="20"/><win bet="20" bet_split="{}"/></place>)", win));
    };
    // The word counts only while its label can be seen, since hidden labels may keep an old one.
    const auto word = [this](const char* total) {
        const auto* info = view->findPath(total)->get<ZQVBlackjackPlaceInfo>();
        return ZQVRectTransformAlphaExtension::getAlpha(info->m_tipObject->object()) > 0 ? info->m_tip->text() : "";
    };
    // The second hand is bust. By the time the first hand's win is shown, the loss has had its
    // turn, and the lost chips are gone soon after.
    finish(26, "0");
    ASSERT_TRUE(house.until([&] { return word("Box1/Total") == "Win!"; }));
    EXPECT_EQ(table().m_payout.win, 20) << "the next bets may begin now";
    house.run(0.8);
    EXPECT_EQ(stake("Box1/BetSplit").m_value, 0);

    // Now both hands win. The split hand comes first, and the other has to stay without a word
    // until its own turn.
    finish(21, "20");
    ASSERT_TRUE(house.until([&] { return word("Box1/TotalSplit") == "Win!"; }));
    house.run(0.2);
    EXPECT_EQ(word("Box1/Total"), "");
    EXPECT_EQ(word("Box1/TotalSplit"), "Win!");
}

TEST_F(Blackjack, APileIsMadeOfTheLargestCoinsAndAlwaysComesHome) {
    auto* pile = view->findPath("Box2/Bet")->get<ZQVBlackjackChipStack>();
    // The place at rest, to which each flight below has to lead back.
    const engine::Vec2 home = pile->transform().anchoredPosition();
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    pile->setValue(137);
    EXPECT_EQ(pile->m_chips.size(), 7u) << "100, 20, 10, 2, 2, 2, and a last 2 for the rest of 1";
    // The largest 32-bit number on both boxes. The pile stops at 50 coins, and the sum of the
    // bets, 4,294,967,294, has to be counted in 64 bits.
    state(R"(state="bet" timerspin="30" deck="300")",
          R"(<place id="1"><game all_bet="2147483647" win="2147483647"/></place>
        <place id="2"><game all_bet="2147483647" bet="2147483647"/></place>)");
    EXPECT_EQ(pile->m_chips.size(), 50u) << "a faulty server";
    EXPECT_EQ(table().allBet(), 2 * 2147483647LL);
    state(R"(state="bet" timerspin="30" deck="300")", bets);
    pile->flyToDealer();
    house.run(0.3);
    EXPECT_NE(pile->transform().anchoredPosition(), home);
    // Setting a value during a flight ends it and puts the pile back. With -1 the 20 stay, and the
    // end of the broken-off flight must not clear them later.
    pile->setValue(-1);
    EXPECT_EQ(pile->transform().anchoredPosition(), home);
    house.run(1);
    EXPECT_EQ(pile->m_value, 20) << "a flight that was ended clears nothing";
    // Left alone, the flight clears the pile on arrival and then returns it to its place, ready
    // for the next bet.
    pile->flyToDealer();
    house.run(1);
    EXPECT_EQ(pile->m_value, 0);
    EXPECT_EQ(pile->transform().anchoredPosition(), home);
    pile->setValue(40);
    pile->flyToMe();
    house.run(1.15);
    const engine::Rect name = view->findPath("Box2/Place1")->transform().bounds();
    // The picture is taken as the square at the left end of the name plate, so its centre lies
    // half the plate's height from the left edge.
    EXPECT_LT(glm::distance(pile->transform().bounds().center(), {name.x + name.height / 2, name.center().y}), 9)
        << "winnings go to the player's picture";
}

}  // namespace
