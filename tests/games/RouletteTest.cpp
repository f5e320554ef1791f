// A roulette table that gets more messages than usual, or fewer, or faster. tests/e2e plays the usual round.
#include "core/ZQData.h"
#include "engine/Input.h"
#include "engine/Toggle.h"
#include "game/table/TableTip.h"
#include "games/roulette/AudioManager.h"
#include "games/roulette/CameraManager.h"
#include "games/roulette/ChipStack.h"
#include "games/roulette/Wheel.h"
#include "games/roulette/ZQARoulette.h"
#include "games/roulette/ZQER.h"
#include "games/roulette/ZQMRoulette.h"
#include "games/roulette/ZQMRouletteConvention.h"
#include "games/roulette/ZQVRoulette.h"
#include "games/roulette/ZQVRouletteBetSpace.h"
#include "games/roulette/ZQVRouletteControls.h"
#include "games/roulette/ZQVRoulettePiece.h"
#include "games/roulette/ZQVRoulettePlace.h"
#include "localserver/Server.h"
#include "models/ZQMPlace.h"
#include "models/ZQMUser.h"
#include "screens/ZQVNavigator.h"
#include "tests/support/Online.h"
#include "tests/support/TableGame.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"
#include "ui/ZQVSoundPlayer.h"

namespace {

using namespace ZQ::Game::Roulette;
using Content::Spins;
using Content::Wheel;

// Bad text is reported together with its content, but the test goes on with whatever was parsed,
// since this is EXPECT and not ASSERT.
ZQDataPtr xml(const std::string& text) {
    auto data = zqData("data");
    EXPECT_TRUE(data->fromString(text)) << text;
    return data;
}

// A track is recorded once per index and reused for every number: plusAngle adds a fixed turn to
// the whole wheel so that the same ball path ends in another pocket. The test reads the result
// back through numberAt, so both functions have to agree.
TEST(RouletteWheel, EveryTrackEndsOnEveryNumberThatIsDrawn) {
    for (int index = 0; index < Spins::count; ++index) {
        const auto& track = Spins::track(index);
        ASSERT_EQ(track.ball.size(), track.wheel.size());
        // Only x and z count, which is the distance from the axis seen from above. The hundredth
        // allows for rounding.
        for (const engine::Vec3& ball : track.ball)
            EXPECT_LE(glm::distance(engine::Vec2(ball.x, ball.z), Spins::axis), Spins::rimRadius + 0.01f);
        // Two samples are checked, the last one and the one at four fifths of the track, so the
        // ball must already lie in its final pocket during the last fifth. A track needs at least
        // one sample, because size() - 1 is unsigned.
        for (int number = 0; number < Spins::pockets; ++number)
            for (const std::size_t last : {track.wheel.size() - 1, track.wheel.size() * 4 / 5})
                EXPECT_EQ(Wheel::numberAt(track.ball[last], track.wheel[last] + Wheel::plusAngle(index, number)),
                          number)
                    << "track " << index;
    }
    // The loop above would still pass if plusAngle and numberAt changed together; this fixed angle
    // would not.
    EXPECT_FLOAT_EQ(Wheel::plusAngle(4, 17), 87.56757f);
}

/// The game at its table, without the window that usually holds it.
struct Game : ZQARoulette {
    std::shared_ptr<ZQMTable> m_table;
    // The convention and the model are put in place first, and the model gets the same convention
    // object that the game holds. The qualified call then goes straight to
    // ZQGameCentralizedCasino, past any onCreate of ZQARoulette.
    bool onCreate() override {
        m_convention = std::make_shared<ZQMRouletteConvention>("roulette_europe");
        m_model = std::make_shared<ZQMRoulette>();
        m_model->m_convention = m_convention;
        return ZQGameCentralizedCasino::onCreate();
    }
    bool onIsGameRun() const override { return true; }
    // m_view is set before rootCreate, so the view is already known to whatever runs during
    // creation.
    void open(engine::Object& view, IZQAdapterCommon& table) {
        m_view = view.get<ZQVRoulette>();
        rootCreate(&table);
    }
};

/// The player sits on the first seat of four.
struct Roulette : Player {
    // Builds the table from the inside out: seats and players, then the view under the current
    // scene, then the game on that view, and last the context of an open round. If the base set-up
    // fails, the macro returns here and game and view stay empty.
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        game = std::make_shared<Game>();
        game->m_table = std::make_shared<ZQMTable>("roulette_europe", 1, 1007);
        for (int seat = 1; seat <= 4; ++seat) game->m_table->m_places.push_back(std::make_shared<ZQMPlace>(seat));
        // Seat 1 belongs to the player of this client and seat 2 to user 900. Seats 3 and 4 exist
        // but are empty.
        game->m_table->playerAdd(ZQMUser::zqMe()->m_id(), 1);
        game->m_table->playerAdd(900, 2);
        view = engine::templates::find("RouletteGame")
                   ->clone(&ZQApplication::app()->navigator()->LastSceneInStack()->object());
        game->open(*view, adapter);
        game->m_joinType = Game::playerType;
        enter(R"(<data><game><roulette state="bet_start" history="17,37,5" timerspin="20"/></game></data>)");
    }
    // Both checks are needed because SetUp may have stopped early. The game goes before the view
    // it works on, and a last frame runs once both are gone.
    void TearDown() override {
        if (game) game->rootDestroy();
        game.reset();
        if (view) view->destroyNow();
        house.frame();
    }
    // Loads the table's context as the server would send it on arrival and enters with it in one
    // of the two roles. The frame afterwards lets the view take it in before the test looks. To
    // enter again, a test leaves first.
    void enter(const std::string& context, bool watches = false) {
        auto data = std::make_shared<ZQMRouletteContext>();
        data->load(game->m_table, xml("<table>" + context + "</table>"));
        watches ? game->m_model->enterAsWatcher(data) : game->m_model->enterAsPlayer(data);
        house.frame();
    }
    ZQMRoulette& table() const { return *game->model(); }
    // Sends a change of state with 9 seconds on the timer. The history starts with the latest
    // number, so by default the ball lands on 17.
    void state(const std::string& state, const std::string& history = "17,17,37") {
        table().onChangeState(xml(fmt::format(
            R"(<command><game><roulette state="{}" timerspin="9" history="{}"/></game></command>)", state, history)));
    }
    // Reports a move that the table has accepted. The model has separate entries for the own seat
    // and for other seats; for seat 1 this is also the answer to a turn the client has sent. The
    // turn is given as raw attributes.
    void move(int seat, const std::string& turn) {
        const auto place = xml(fmt::format(R"(<place id="{}"><turn {}/></place>)", seat, turn));
        seat == 1 ? table().onTurnMakeMy(place) : table().onTurnMakeOther(place);
    }
    // Tells seat 1 which actions it may take now, as a comma-separated list. Many tests depend on
    // whether this comes before or after a touch or a move.
    void offer(const std::string& actions) {
        table().onTurnOfferForActions(xml(fmt::format(R"(<place id="1"><turn actions="{}"/></place>)", actions)));
    }
    /// Returns the last move that is sent to the server during `step`; empty if there is none.
    std::string sent(const std::function<void()>& step) {
        EventRecorder server;
        server.listen(ZQER::eTurnSend);
        step();
        // This is overwritten on every call, also with null when the step sends nothing. A test
        // that needs an earlier turn has to copy it before the next call.
        last = server.last.share<ZQData>();
        // Action and stakes are joined by a space, giving "add 18:10". A turn without stakes keeps
        // the space, which is why tests expect "spin " and "del_all ".
        return last ? *last->attr("action") + " " + last->attr("stakes").value_or("") : "";
    }
    // Only the press itself is delivered, without the pointer entering or leaving the place. Tests
    // about lighting send those events too.
    std::string touch(int place) {
        return sent([place] {
            engine::PointerEvent event;
            ZQVRoulettePrefabs::self()->space(place)->pointerDown(event);
        });
    }
    // Hands a turn back to the game with an error code, as if the server had turned it down, and
    // returns what the client sends in response.
    std::string refuse(const ZQDataPtr& turn) {
        return sent([&] { game->onTurnMake(9001005, turn, nullptr); });
    }

    /// Returns the message that the table shows, and hides it; empty if there is none.
    static std::string tip() {
        // The message is hidden after reading so that a second call doesn't find the same one
        // again.
        auto* said = ZQVModalManager::manager()->modalGet<TableTip>();
        const std::string text = said ? said->m_message->text() : "";
        if (said) said->hideModal();
        return text;
    }

    // The turn from the latest call of sent(), or null. Tests pass it back to refuse it or to
    // report it as held.
    ZQDataPtr last;

    QuietAdapter adapter;
    std::shared_ptr<Game> game;
    // The scene holds the clone as its child, so this reference is weak and TearDown checks it
    // before use.
    engine::WeakRef<engine::Object> view;
};

TEST_F(Roulette, StakesOfTheNextRoundWaitWhileTheLastOneIsShown) {
    move(1, R"(action="add" stakes="18:2147483647")");
    // The largest 32-bit stake has to be kept as one number. Splitting it into single chips would
    // take forever, and one more unit would overflow an int.
    EXPECT_EQ(table().stakesMy(18), 2147483647) << "of a faulty server, and not a chip for each";
    move(1, R"(action="del_all")");
    move(1, R"(action="add" stakes="18:5,152:20")");
    move(2, R"(action="add" stakes="18:3,999:7")");
    move(INT32_MAX, R"(action="add" stakes="18:3")");  // a seat that isn't there
    state("bet_stop");
    // A repeated state must not store the stakes a second time, nor replace them with something
    // else. The expected total stays 5 + 20 = 25.
    state("bet_stop");  // the same state again
    EXPECT_EQ(table().m_lastStakes, "18:5,152:20");
    EXPECT_EQ(table().m_lastStakesInCoins, 25);
    EXPECT_EQ(table().m_numberLastOnRoulette, 17);
    // This move comes after the bets have closed but before the next round opens, so it still
    // belongs to the round being shown and counts at once.
    move(2, R"(action="add" stakes="20:2")");
    EXPECT_EQ(table().stakesOther(20), 2) << "told late";
    state("spin_stop");
    state("bet_start");
    // The next round is open on the server while the ball still runs here. The move has to be held
    // back, with neither a chip nor a sound, until the result has been shown.
    move(2, R"(action="add" stakes="1:4")");
    const auto* sounds = Content::AudioManager::getInstance();
    EXPECT_EQ(sounds->m_audioSource->clip, sounds->m_ballRolling) << "no chip is heard that isn't seen";
    EXPECT_EQ(table().stakesMy(18), 5) << "which still lies under the ball";
    EXPECT_EQ(table().stakesOther(1), 0);
    // 14 seconds are enough for the spin and its result. Then the old stakes on 18 and 20 go and
    // the waiting 4 on place 1 appear.
    house.run(14);
    EXPECT_EQ(table().stakesMy(18), 0);
    EXPECT_EQ(table().stakesOther(1), 4);
    EXPECT_EQ(table().stakesOther(20), 0);
    EXPECT_EQ(view->find<Wheel>()->numberAtBall(), 17);
}

TEST_F(Roulette, ATouchBetsWhatThePlaceAndThePurseAllow) {
    // SetUp enters with 20 seconds left, and the strip grows with the time that has passed.
    const auto* bar = view->findPath("Timer/Track/Strip");
    EXPECT_NEAR(bar->transform().width(), bar->parent()->transform().width() / 3, 1) << "10 of 30 s are over";
    struct Case {
        const char* why;
        int coin, place, lies;
        bool clears;
        const char* sent;
    };
    // Coin 3 is worth 10 units and coin 1 is worth 1. With 15 lying on place 18, a coin of 10 is
    // cut to 5 because the limit there is 20. Clearing takes the whole pile, whatever coin is
    // chosen.
    for (const Case& test : std::initializer_list<Case>{{"10 units", 3, 18, 0, false, "add 18:10"},
                                                        {"up to the limit of 20", 3, 18, 15, false, "add 18:5"},
                                                        {"which is reached", 1, 18, 20, false, ""},
                                                        {"the smallest coin on red", 1, 152, 0, false, "add 152:1"},
                                                        {"all come off at once", 1, 152, 30, true, "del 152:30"},
                                                        {"none lie there", 1, 152, 0, true, ""}}) {
        // Each case starts from an empty felt: first the chips still waiting or under way are
        // dropped, then those the server has confirmed.
        table().m_chips.forget();
        move(1, R"(action="del_all")");
        if (test.lies) move(1, fmt::format(R"(action="add" stakes="{}:{}")", test.place, test.lies));
        // The offer comes after the stakes are laid and is still unused when the place is touched,
        // so a permitted bet leaves at once and sent() can see it.
        offer("add,del,spin");
        table().coinIdSet(test.coin);
        table().m_isDelPosition = test.clears;
        EXPECT_EQ(touch(test.place), test.sent) << test.why;
    }
}

TEST_F(Roulette, AnOfferOpensTheBetsWhateverTheRoundIsCalled) {
    // The list names seat 9, which this table of four doesn't have. That entry must not upset the
    // handling of seat 1.
    const auto offers =
        xml(R"(<command><users><user><place id="1"/></user><user><place id="9"/></user></users></command>)");
    game->onTurnOffers(0, offers, {nullptr});
    state("bet_stop");
    // An offer that arrives after "bet_stop" must not open the bets, not even once the spin is
    // over.
    offer("add");  // too late
    state("spin_stop");
    house.run(14);
    EXPECT_EQ(touch(18), "");
    state("bet_stop");
    house.run(14);
    state("bet_stop");  // the same state again
    // "soon" is a state name used nowhere else here. The offer alone has to be enough to open the
    // bets.
    for (const char* round : {"bet_start", "soon"}) {
        state(round);
        offer("add");
        EXPECT_EQ(touch(18), "add 18:10") << round;
        // Confirming the chip and then clearing the felt leaves nothing under way, so the second
        // pass can send its own chip.
        move(1, R"(action="add" stakes="18:10")");
        move(1, R"(action="del_all")");
    }
}

/// A player who sits down as the bets end may get the table only after it has sent "bet_stop", and so misses that.
TEST_F(Roulette, AChipThatWasTooLateIsNoBetOfTheNextRound) {
    for (const bool told : {true, false}) {
        state("spin_start");
        house.run(3);
        // There was no offer, so the chip lies on the felt without having been sent.
        touch(18);
        EXPECT_EQ(table().chipsMy(18), 10);
        if (told) {
            state("bet_stop");
            EXPECT_EQ(tip(), "Your last bet came too late. You have your chips back.");
        }
        state("spin_stop");
        // The bets are over, so this touch adds nothing, and the late chip must be gone as well,
        // whether or not "bet_stop" was seen.
        touch(18);
        EXPECT_EQ(table().chipsMy(18), 0) << told;
        house.run(14);
        state("bet_start");
        // An offer sends waiting chips. If the late one had survived, it would leave here as a bet
        // of the new round.
        EXPECT_EQ(sent([&] { offer("add"); }), "") << told;
    }
}

TEST_F(Roulette, ChipsTakenOffTooLateReturnWithANotice) {
    offer("add,del");
    touch(18);
    move(1, R"(action="add" stakes="18:10")");
    state("spin_start");
    table().m_isDelPosition = true;
    // The pile disappears from the player's count at once, before the server has agreed. When
    // "bet_stop" comes first, the confirmed 10 have to return.
    touch(18);
    EXPECT_EQ(table().chipsMy(18), 0);
    state("bet_stop");
    EXPECT_EQ(tip(), "Too late: your chips stay where they were.");
    EXPECT_EQ(table().chipsMy(18), 10);
}

TEST_F(Roulette, ABetBetweenTwoOffersLeavesWithTheNext) {
    table().coinIdSet(1);
    // Chips laid without an offer are collected per place in the order of the first touch. Coins
    // of 1 on 18, 1 and 18 become the single turn "18:2,1:1".
    for (const int place : {18, 1, 18}) EXPECT_EQ(touch(place), "") << "nothing is offered yet";
    EXPECT_EQ(table().chipsMy(18), 2);
    EXPECT_EQ(ZQVRoulettePrefabs::self()->space(18)->m_chipStack->getValueMy(), 2);
    EXPECT_EQ(sent([&] { offer("add"); }), "add 18:2,1:1");
    const auto first = last;
    EXPECT_EQ(touch(20), "");
    // The first turn is still unanswered, so this offer sends nothing. It isn't lost, though: the
    // answer below releases the chip on 20 without another offer.
    EXPECT_EQ(sent([&] { offer("add"); }), "") << "it overtakes the answer";
    EXPECT_EQ(sent([&] { move(1, R"(action="add" stakes="18:2,1:1")"); }), "add 20:1");

    // The minus first takes back chips that weren't sent yet, then those that lie on the felt.
    touch(22);
    // From here a touch takes chips off. Place 22 holds only an unsent chip, which vanishes
    // without a word to the server. Place 18 holds two confirmed ones, whose removal has to be
    // asked for and waits behind the bet on 20.
    table().m_isDelPosition = true;
    EXPECT_EQ(touch(22), "");
    EXPECT_EQ(table().chipsMy(22), 0);
    EXPECT_EQ(touch(18), "") << "chips are still on their way";
    EXPECT_EQ(table().chipsMy(18), 0);
    // The refused turn isn't the one under way, so the chip on 20 must stay.
    EXPECT_EQ(refuse(xml(R"(<turn action="del"/>)")), "") << "of something else";
    EXPECT_EQ(table().chipsMy(20), 1);
    // The answer alone doesn't release the removal, because the last offer allowed only "add". The
    // next one includes "del".
    EXPECT_EQ(sent([&] { move(1, R"(action="add" stakes="20:1")"); }), "");
    EXPECT_EQ(sent([&] { offer("add,del,del_all"); }), "del 18:2");
    // A held turn counts as not sent. The removal goes back to waiting and leaves again with the
    // following offer.
    table().onTurnHeld(last);
    EXPECT_EQ(sent([&] { offer("add,del,del_all"); }), "del 18:2") << "the first time it could not leave";
    // Kept because the next call of sent() replaces `last`, and both turns are refused below.
    const auto del = last;
    EXPECT_EQ(sent([&] { table().chipsDelAll(); }), "del_all ");
    EXPECT_EQ(table().chips(), 0);
    refuse(last);
    refuse(del);
    // Both removals are undone: 2 on place 18, 1 on place 1 and 1 on place 20 make 4 again.
    EXPECT_EQ(table().chips(), 4) << "nothing came off";
    EXPECT_FALSE(table().m_chips.isBusy());
}

TEST_F(Roulette, DropsAnOwnChipOnItsPile) {
    // Finds chips in mid-drop by their scale, which is above 1 until they land, and joins their
    // labels into one number. A second falling chip would show: 50 and 15 together would read 515.
    const auto dropping = [] {
        int chips = 0;
        for (const auto* text : ZQVRoulettePrefabs::self()->space(18)->m_chipStack->object().findAll<engine::Text>()) {
            const auto* chip = text->object().parent();
            if (chip->transform().scale().x > 1) chips = 10 * chips + std::stoi(text->text());
        }
        return chips;
    };
    move(3, R"(action="add" stakes="18:4")");
    house.run(1);
    // The pile of seat 3 has had a second to land, so only the own chip is falling. One unit is
    // labelled 5, so 10 units read 50 and the 3 units of seat 2 read 15.
    touch(18);
    EXPECT_EQ(dropping(), 50);
    house.run(1);
    move(2, R"(action="add" stakes="18:3")");
    EXPECT_EQ(dropping(), 15) << "below the own one, and less than another's";
}

TEST_F(Roulette, AnOfferThatKnowsNothingOfTheLastChipEndsNoClear) {
    table().coinIdSet(1);
    offer("add");
    EXPECT_EQ(touch(18), "add 18:1");
    // The chip on 18 has already been sent, so it can't simply be dropped. The clear has to wait
    // for an offer that allows "del_all".
    EXPECT_EQ(sent([&] { table().chipsDelAll(); }), "");
    EXPECT_EQ(sent([&] { offer("add"); }), "") << "made before the chip was heard of";
    EXPECT_EQ(table().chips(), 0);
    // A chip laid after the clear queues behind it. It may leave neither with the clear nor before
    // the answer to the first chip.
    EXPECT_EQ(touch(20), "");
    EXPECT_EQ(sent([&] { offer("add,del,del_all"); }), "del_all ");
    EXPECT_EQ(sent([&] { move(1, R"(action="add" stakes="18:1")"); }), "add 20:1") << "one after the other";
}

TEST_F(Roulette, ABetThatCannotBePaidIsRemovedAtOnce) {
    table().coinIdSet(3);  // 10 units
    ZQApplication::app()->session()->m_balance = table().money(40);
    // Nothing is offered yet, so four bets of 10 lie unsent and use up the 40 exactly.
    for (const int place : {2, 3, 4, 5}) touch(place);
    ZQApplication::app()->session()->m_balance = table().money(25);
    // Only as many bets leave as the balance covers: places 2 and 3 cost 20 of 25, and a third
    // would make 30. The rest stay waiting.
    EXPECT_EQ(sent([&] { offer("add"); }), "add 2:10,3:10");
    ZQApplication::app()->session()->m_balance = table().money(5);
    move(1, R"(action="add" stakes="2:10,3:10")");
    // The first waiting bet is sent even though 5 units don't cover it, which leaves the verdict
    // to the server. Its refusal then removes both this bet and the one on place 5, leaving the 20
    // that were confirmed.
    EXPECT_EQ(sent([&] { offer("add"); }), "add 4:10") << "the server says that there is no money";
    EXPECT_EQ(refuse(last), "");
    EXPECT_EQ(table().chips(), 20);
    EXPECT_EQ(touch(5), "");
    table().coinIdSet(1);
    EXPECT_EQ(touch(5), "add 5:1");
}

TEST_F(Roulette, TheLastBetsAreRepeatedWholeOrNotAtAll) {
    move(1, R"(action="add" stakes="18:5,152:20")");
    state("bet_stop");
    house.run(14);
    state("bet_start");
    offer("add");
    // Sets the balance just before each try. The stakes of the last round cost 25, so 24 must send
    // nothing at all, and the failed try must not use up the offer.
    const auto repeat = [&](std::int64_t units) {
        ZQApplication::app()->session()->m_balance = table().money(units);
        return sent([&] { view->find<ZQVRouletteButtons>()->repeatBets(); });
    };
    EXPECT_EQ(repeat(24), "");
    EXPECT_EQ(repeat(25), "add 18:5,152:20");
}

TEST_F(Roulette, SpinWaitsForTheChipsThatLieThereAndForNoOthers) {
    auto* buttons = view->find<ZQVRouletteButtons>();
    const auto isLit = [&] { return buttons->m_spin->interactable(); };
    const auto press = [&] { return sent([&] { buttons->Spin(); }); };
    // The seat's total bet is set before the move is reported, so the button is judged by the new
    // total.
    const auto taken = [&](const char* turn, int bet) {
        table().seatMy()->m_bet = bet;
        return sent([&] { move(1, turn); });
    };
    // The chip is laid without any offer. The button follows the chips on the felt, sent or not.
    table().chipsAdd(18, 1);
    EXPECT_TRUE(isLit());
    table().chipsDelAll();
    EXPECT_FALSE(isLit()) << "taken back before it was offered";
    offer("add");
    EXPECT_FALSE(isLit());
    touch(18);
    EXPECT_TRUE(isLit());
    // The chip on 18 is still under way, so the press is remembered and the button goes dark. It
    // takes both the answer to the chip and an offer with "spin" to send it.
    EXPECT_EQ(press(), "");
    EXPECT_FALSE(isLit());
    EXPECT_EQ(sent([&] { offer("add"); }), "") << "made before the chip was heard of";
    EXPECT_EQ(taken(R"(action="add" stakes="18:10")", 10), "") << "before the next offer";
    EXPECT_EQ(sent([&] { offer("add,del,del_all,spin"); }), "spin ");
    taken(R"(action="spin")", 10);
    offer("add,del,del_all");
    EXPECT_FALSE(isLit());
    touch(20);
    EXPECT_FALSE(isLit()) << "he has said so";
    taken(R"(action="add" stakes="20:10")", 20);
    offer("add,del,del_all");
    EXPECT_FALSE(isLit());

    // After taking all chips off, the player can bet and press "Spin" again. A further chip cancels a press that still
    // waits.
    table().chipsDelAll();
    taken(R"(action="del_all")", 0);
    offer("add");
    touch(18);
    EXPECT_TRUE(isLit());
    press();
    touch(20);
    EXPECT_TRUE(isLit());
    taken(R"(action="add" stakes="18:10")", 10);
    // The offer would allow the spin, but the chip on 20 leaves instead. This shows that the
    // earlier press was cancelled and not just delayed.
    EXPECT_EQ(sent([&] { offer("add,del,del_all,spin"); }), "add 20:10");
    const auto chip = last;
    press();
    // The press was waiting for this chip. Its refusal cancels the press too, but 10 units still
    // lie on 18, so the player may press again and the unused "spin" of the last offer applies.
    refuse(chip);
    EXPECT_TRUE(isLit()) << "for what is left";
    EXPECT_EQ(press(), "spin ") << "no other offer comes";
    refuse(last);
    EXPECT_TRUE(isLit());

    // An offer without "spin" leaves the button as the last offer left it.
    for (const bool lies : {true, false}) {
        // The first pass follows an offer that had "spin", with chips already lying. The second
        // starts from a cleared felt and an offer of only "add". The same steps therefore end with
        // the button lit in one and dark in the other.
        if (!lies) {
            table().chipsDelAll();
            taken(R"(action="del_all")", 0);
            offer("add");
        }
        touch(20);
        press();
        taken(R"(action="add" stakes="20:10")", 20);
        EXPECT_EQ(sent([&] { offer("add,del,del_all"); }), "");
        EXPECT_EQ(isLit(), lies);
    }
}

TEST_F(Roulette, APlaceIsLitUntilTheServerHasAnswered) {
    // Lists which of three places are lit. Place 52 covers the numbers 7 and 10, whose own places
    // are 8 and 11.
    const auto lit = [&] {
        std::string places;
        for (const int place : {8, 11, 52})
            if (ZQVRoulettePrefabs::self()->space(place)->m_light->object().active())
                places += std::to_string(place) + " ";
        return places;
    };
    // The pointer leaves again after the press, so any light that remains is due to the chip and
    // not to hovering.
    const auto tap = [&](int place) {
        engine::PointerEvent event;
        auto* space = ZQVRoulettePrefabs::self()->space(place);
        space->pointerEnter(event);
        space->pointerDown(event);
        space->pointerExit(event);
    };
    offer("add,del");
    tap(52);
    EXPECT_EQ(lit(), "8 11 52 ") << "7 and 10";
    // This chip waits behind the one on 52. The answer to 52 puts out 52 and 11, but place 8 stays
    // lit for its own chip.
    tap(8);
    move(1, R"(action="add" stakes="52:10")");
    EXPECT_EQ(lit(), "8 ");
    EXPECT_EQ(sent([&] { offer("add,del"); }), "add 8:10");
    refuse(last);
    EXPECT_EQ(lit(), "");
    tap(8);
    state("spin_start");
    state("bet_stop");
    EXPECT_EQ(lit(), "");
    EXPECT_EQ(table().stakesMy(8), 0);
}

TEST_F(Roulette, AFingerThatSlidesOnLightsOnlyWhereItsChipLies) {
    // From here the test goes through the engine's input and not through touch(), because it
    // matters which place receives the pointer while a finger moves.
    offer("add,del");
    const auto spot = [](int place) { return ZQVRoulettePrefabs::self()->space(place)->transform().bounds().center(); };
    const auto lit = [](int place) { return ZQVRoulettePrefabs::self()->space(place)->m_light->object().active(); };
    house.run(1);
    engine::input().press(0, spot(8));
    house.run(0.1);
    EXPECT_TRUE(lit(8));
    engine::input().move(0, spot(20));
    house.run(0.1);
    EXPECT_FALSE(lit(20));
    engine::input().release(0, spot(20));
    house.run(0.1);
    EXPECT_EQ(table().chipsMy(8), 10);
    EXPECT_EQ(table().chipsMy(20), 0);

    engine::input().press(0, engine::Vec2(1));  // beside the felt
    engine::input().move(0, spot(20));
    house.run(0.1);
    EXPECT_FALSE(lit(20)) << "no chip comes to lie there";
    engine::input().release(0, spot(20));
    house.run(0.1);
    // Pointer -1 is the mouse. It hovers without a press, so it lights a place where a sliding
    // finger must not.
    engine::input().move(-1, spot(20));
    house.run(0.1);
    EXPECT_TRUE(lit(20)) << "a mouse shows what a press would mean";
}

TEST_F(Roulette, TheFeltRestsWhileThePlayerBets) {
    const auto spin = [&] { view->find<ZQVRouletteButtons>()->Spin(); };
    // Starts a fresh round, runs `before`, and announces the last bets. The camera has to be still
    // 0.7 seconds later; then `soon` runs, and the result tells whether it moves after another
    // half second.
    const auto moves = [&](
                           const std::function<void()>& before, const std::function<void()>& soon = [] {}) {
        table().leaveAsPlayer();
        enter(R"(<data><game><roulette state="bet_start" history="17,37,5" timerspin="20"/></game></data>)");
        house.run(1);
        before();
        state("spin_start");
        house.run(0.7);
        EXPECT_FALSE(Content::CameraManager::isMoving());
        soon();
        house.run(0.5);
        return Content::CameraManager::isMoving();
    };
    EXPECT_FALSE(moves([] {}));
    EXPECT_FALSE(moves([&] {
        spin();
        touch(18);
    })) << "he bets on";
    EXPECT_FALSE(moves(spin, [&] { touch(18); })) << "he bets on after all";
    EXPECT_TRUE(moves(spin));
    offer("add");
    // The felt is out of place after the camera has moved, so the first touch does nothing. Half a
    // second after the offer it works, and sends 10 and not 20, so the first touch left no chip
    // behind.
    EXPECT_EQ(touch(18), "");
    house.run(0.5);
    EXPECT_EQ(touch(18), "add 18:10");
}

TEST_F(Roulette, AChipThatTheTableDoesntTakeIsNotGoneWithoutAWord) {
    constexpr std::int64_t notNow = 9002025;
    const auto refused = [&] {
        // A copy, because the turn is refused under a different code than in refuse(), one that
        // makes the table explain itself.
        const auto turn = last;
        game->onTurnMake(notNow, turn, nullptr);
        return tip();
    };
    offer("add,spin");
    EXPECT_EQ(touch(18), "add 18:10");
    EXPECT_EQ(refused(), "This bet isn't allowed here.");
    EXPECT_EQ(touch(18), "add 18:10");
    state("bet_stop");
    // Clears the message that "bet_stop" brought for the chip still under way, so that the next
    // line sees only what the refusal adds.
    tip();
    EXPECT_EQ(refused(), "") << "that the bets are over stands there";
}

TEST_F(Roulette, TheFeltLiesOnItsSideWhereThereIsMoreWidth) {
    const auto at = [](const engine::Component& part) { return part.transform().bounds().center(); };
    const auto* places = ZQVRoulettePrefabs::self();
    // With both anchors in one point, setSize gives the view exactly this size, whatever its
    // parent measures.
    view->transform().setAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    // The wide size comes twice, so the felt has to turn back as well. From place 4 to place 7 the
    // way leads right when lying and down when upright, as y grows upwards.
    for (const engine::Vec2 size : {engine::Vec2(1800, 760), engine::Vec2(900, 1900), engine::Vec2(1800, 760)}) {
        view->transform().setSize(size);
        house.run(0.1);
        const engine::Vec2 way = at(*places->space(7)) - at(*places->space(4));  // from 3 to 6
        EXPECT_EQ(way.x > 1, size.x > size.y);
        EXPECT_EQ(way.y < -1, size.x < size.y);
        EXPECT_LT(glm::distance(at(*places->space(18)->m_chipStack), at(*places->space(18))), 1);
        if (size.x > size.y) {
            EXPECT_GT(view->find("TipPlace")->transform().bounds().y, places->space(4)->transform().bounds().top())
                << "a press would reach the numbers below a word from the table";
        }
    }
    const engine::Transform& wheel = view->find<Content::CameraManager>()->m_wheel->transform();
    // Walks the height in small steps, because the wheel's size depends on the room that is left.
    // It must either be scaled away or be at least about 150 high, with nothing in between.
    for (float height = 400; height < 1000; height += 25) {
        view->transform().setSize({1280, height});
        house.run(0.1);
        const float seen = wheel.scale().y * wheel.size().y;
        EXPECT_TRUE(seen < 1 || seen > 149) << "no larger than a stamp: " << seen;
    }
    view->transform().setSize({1980, 1100});
    Content::CameraManager::Spin();
    house.run(1);
    EXPECT_GT(wheel.bounds().height, 0.9f * view->find("Scene")->transform().bounds().height);
}

TEST_F(Roulette, ATableEnteredDuringASpinShowsItsNumber) {
    table().leaveAsPlayer();
    enter(R"(<data><users><user><place id="2"><game bet="5" win="0" stakes="18:5"/></place></user></users>
             <game><roulette state="bet_stop" history="32,17,37" timerspin="0"/></game></data>)");
    // The stakes of a seat come with the context, not with a move, and must be on the felt
    // although the bets are already closed.
    EXPECT_EQ(table().stakesOther(18), 5);
    EXPECT_FALSE(view->find<Wheel>()->rests());
    house.run(10);
    EXPECT_EQ(view->find<Wheel>()->numberAtBall(), 32);
}

TEST_F(Roulette, AsksForBetsAfterTheResultWasRead) {
    const auto* text = view->find("Info")->find<engine::Text>();
    table().seatMy()->m_bet = 5;
    move(1, R"(action="add" stakes="18:5")");
    state("bet_stop");
    state("spin_stop");
    table().seatMy()->m_bet = 0;
    // A long wait before the bets reopen must not use up the result: "Landed on 17" has to be
    // shown first even then, and the request for bets only after it.
    house.run(30);
    state("bet_start");
    // Other players' chips don't change the text.
    for (const char* line : {"Landed on 17", "Place your bets"}) {
        move(2, R"(action="add" stakes="20:5")");
        move(2, R"(action="del" stakes="20:5")");
        EXPECT_THAT(text->text(), testing::StartsWith(line));
        house.run(2);
    }
}

/// The server opens the next bets while a long spin still runs.
TEST_F(Roulette, AsksForNoBetsWhileTheBallRuns) {
    const auto* text = view->find("Info")->find<engine::Text>();
    const auto* wheel = view->find<Wheel>();
    for (int round = 0; round < 2; ++round) {  // the second one begins right after the first
        for (const char* next : {"bet_stop", "spin_stop", "bet_start"}) state(next);
        // Checks every frame until the wheel rests, since a wrong text might flash up for just one
        // of them.
        for (; !wheel->rests(); house.frame()) ASSERT_THAT(text->text(), testing::StartsWith("No more bets"));
        ASSERT_TRUE(house.until([this] { return table().canAdd(); }));
    }
    house.run(2);
    EXPECT_THAT(text->text(), testing::StartsWith("Landed on 17"));
}

TEST_F(Roulette, SaysWhatTheTableWaitsForAfterSpin) {
    const auto* text = view->find("Info")->find<engine::Text>();
    move(1, R"(action="spin")");
    EXPECT_THAT(text->text(), testing::StartsWith("Waiting for the other players"));
    state("spin_start");
    EXPECT_THAT(text->text(), testing::StartsWith("Last bets"));
    state("bet_stop");
    EXPECT_THAT(text->text(), testing::StartsWith("No more bets"));
}

TEST_F(Roulette, ShowsTheOwnBetsAfterAReturn) {
    table().leaveAsPlayer();
    enter(R"(<data><users><user><place id="1"><game bet="5" win="0" stakes="18:5"/></place></user></users>
             <game><roulette state="bet_start" history="32,17,37" timerspin="9"/></game></data>)");
    offer("add,del");
    EXPECT_THAT(view->find("Info")->find<engine::Text>()->text(), testing::HasSubstr("Your bets"));
}

TEST_F(Roulette, AReturnDuringTheLastBetsSkipsTheOldNumber) {
    move(1, R"(action="add" stakes="18:5")");
    state("bet_stop");
    house.run(0.5);
    // The view is hidden half a second into the spin, and three states pass meanwhile. On return
    // nothing of that spin may be replayed, or the touch would come too early to bet.
    game->m_view->hideGame();
    for (const char* next : {"spin_stop", "bet_start", "spin_start"}) state(next);
    game->m_view->showGame();
    offer("add");
    house.run(0.6);
    EXPECT_EQ(touch(18), "add 18:10");
}

TEST_F(Roulette, AsksForBetsAfterAMissedSpin) {
    const auto* text = view->find("Info")->find<engine::Text>();
    for (const bool back : {false, true}) {  // whether the player is back before the bets open
        state("bet_stop");
        house.run(0.5);
        game->m_view->hideGame();
        state("spin_stop");
        if (back) game->m_view->showGame();
        house.run(back ? 1 : 0);
        EXPECT_THAT(text->text(), testing::HasSubstr("No more bets"));
        state("bet_start");
        if (!back) game->m_view->showGame();
        // Compared as a whole and without any wait: the number of the missed spin must not come
        // first, whichever side of "bet_start" the player returned on.
        EXPECT_EQ(text->text(), "Place your bets");
        offer("add");
        house.run(0.6);
        EXPECT_EQ(touch(18), "add 18:10");
    }
}

TEST_F(Roulette, ChipsFromOutsideShowExceptWhileAWinIsAwaited) {
    // Sets the balance on the local server in hundredths, so 7000 is sent as 700000, and returns
    // what the table displays a second later.
    const auto shown = [&](int chips) {
        house.server().control(fmt::format("balance {}00", chips));
        house.run(1);
        return view->findPath("balance/txtBalance")->get<engine::Text>()->text();
    };
    EXPECT_EQ(shown(7000), "7,000.00");
    state("spin_start");
    EXPECT_EQ(shown(7100), "7,100.00");
    state("bet_stop");
    // From "bet_stop" until the result has been shown the display keeps its old value, as a higher
    // balance would give away the win. The held 8,000 appears once the 14 seconds are over.
    EXPECT_EQ(shown(8000), "7,100.00");
    state("spin_stop");
    EXPECT_EQ(shown(8000), "7,100.00");
    house.run(14);
    EXPECT_EQ(shown(8000), "8,000.00");
    EXPECT_EQ(shown(8100), "8,100.00");
}

TEST_F(Roulette, ASpinJoinedLateEndsWhenBetsOpen) {
    for (const bool late : {false, true}) {
        if (late) {
            table().leaveAsPlayer();
            enter(R"(<data><game><roulette state="bet_stop" history="17,37,5"/></game></data>)");
        } else {
            state("spin_start");
            // Leaving briefly before the ball runs must not count as joining late. This player
            // sees the spin to its end, and only then can bet.
            game->m_view->hideGame();
            game->m_view->showGame();
            state("bet_stop");
        }
        house.run(5);
        state("spin_stop");
        house.run(1);
        EXPECT_FALSE(view->find<Wheel>()->rests());
        state("bet_start");
        // One who came in the middle has the spin cut off as soon as the bets open. For the other
        // the wheel is still turning at this moment.
        EXPECT_EQ(view->find<Wheel>()->rests(), late);
        EXPECT_EQ(table().canAdd(), late);
    }
}

TEST_F(Roulette, ASpinThatEndedBeforeTheTableWasFirstSeenIsOver) {
    for (const char* seen : {"bet_start", "spin_start"}) {
        table().leaveAsPlayer();
        // The view is switched off before entering, so a whole spin passes before it is ever seen.
        // Once switched on, it has to accept a bet within 0.7 seconds and not play that spin
        // first.
        view->setActive(false);
        enter(R"(<data><game><roulette state="bet_start" history="17,37,5" timerspin="20"/></game></data>)");
        for (const char* next : {"bet_stop", "spin_stop", seen}) state(next);
        offer("add");
        view->setActive(true);
        house.run(0.7);
        EXPECT_EQ(touch(18), "add 18:10") << seen;
    }
}

TEST_F(Roulette, APressBesideTheLimitsClosesThemAndBetsNothing) {
    offer("add");
    house.run(1);
    auto* limits = view->find("Limits");
    const auto open = [&] {
        view->find<ZQVRouletteMinMax>()->onClick();
        house.run(1.5);
        EXPECT_TRUE(limits->activeInTree());
    };
    // The press aims at place 18 while the limits are open, so a press that went through to the
    // felt would be noticed as a bet.
    const auto at = ZQVRoulettePrefabs::self()->space(18)->transform().bounds().center();
    const auto press = [&] {
        return sent([&] {
            engine::input().press(0, at);
            house.frame();
            engine::input().release(0, at);
            house.frame();
        });
    };
    open();
    EXPECT_EQ(press(), "");
    EXPECT_FALSE(limits->active());
    // A quick second press is swallowed as well. Only after a pause does the same spot bet again.
    EXPECT_EQ(press(), "") << "who presses on";
    house.run(1.5);
    EXPECT_EQ(press(), "add 18:10");

    open();
    // The hard button closes the open limits first and must not go on to ask about leaving the
    // game.
    game->rootHardButton();
    EXPECT_FALSE(limits->active());
    EXPECT_FALSE(ZQVModalManager::manager()->isModal("ZQVGameVoteExit"));
}

TEST_F(Roulette, TheChipBesideANameTellsWhatItsPlayerStakesNow) {
    const auto says = [&] {
        const auto* seat = dynamic_cast<Place::ZQVRoulettePlace*>(view->get<ZQVRoulette>()->m_places.at(2).get());
        return seat->m_chipForDefineColor->find<engine::Text>()->text();
    };
    const auto stakes = [&](int units) {
        return fmt::format(R"(<place id="2"><game bet="{}" win="0"/></place>)", units);
    };
    const auto add = [&] {
        table().seat(2)->updatePlaceModelByXmlData(xml(stakes(4)));
        move(2, R"(action="add" stakes="18:4")");
        EXPECT_EQ(says(), "20");
    };
    // Hides the fixture's state() because here the message also carries the bet of seat 2, which
    // the server resets to 0 along with the new state.
    const auto state = [&](const char* word, int units) {
        table().onChangeState(
            xml("<command><users><user>" + stakes(units) +
                fmt::format(R"(</user></users><game><roulette state="{}" history="17"/></game></command>)", word)));
    };
    add();
    state("bet_stop", 4);
    state("bet_start", 0);
    EXPECT_EQ(says(), "20") << "while the ball runs";
    house.run(14);
    EXPECT_EQ(says(), "");
    add();
    // No ball is running this time, so the bet of 0 takes effect at once and needn't wait for a
    // result.
    state("spin_start", 0);
    EXPECT_EQ(says(), "") << "in the next round";
    add();
    const auto seat = game->m_table->placeById(2);
    // The game is told that the seat is left before the table forgets user 900, and told of the
    // arrival only after 901 is seated. The chip of the first must not pass to the second.
    game->rootPlayerDelFromPlace(seat, nullptr);
    game->m_table->playerDelFromPlace(900, seat);
    game->m_table->playerAdd(901, 2);
    game->rootPlayerAddToPlace(seat, nullptr);
    EXPECT_EQ(says(), "") << "of somebody else";
}

TEST_F(Roulette, CollectedChipsSoundOverTheWin) {
    auto* sounds = Content::AudioManager::getInstance();
    Content::AudioManager::PlayWin();
    house.run(0.1);
    // Collecting plays on a second source, so the win's clip neither stops nor gets replaced. The
    // switch has to silence both.
    Content::AudioManager::PlayCollect();
    EXPECT_EQ(sounds->m_audioSource->clip, sounds->m_win);
    EXPECT_TRUE(sounds->m_audioSource->playing() && sounds->m_audioSourceOver->playing());
    auto* toggle = view->find("toggle_sound")->get<engine::Toggle>();
    toggle->setOn(false);
    EXPECT_FALSE(sounds->m_audioSource->playing() || sounds->m_audioSourceOver->playing());
    // The toggle is set to on without notice, so that only a remembered setting can turn it off
    // again when onCreate runs.
    toggle->setOnSilently(true);
    view->find<TableSoundSwitch>()->onCreate();
    EXPECT_FALSE(toggle->on()) << "at the next visit, too";
    view->add<ZQVSoundPlayer>()->soundSwitch(true);
    EXPECT_TRUE(sounds->m_isOn) << "turned in the profile";
}

TEST_F(Roulette, TheTimeToBetRunsOnWhileTheClientStandsStill) {
    // One frame that lasts 10 seconds has to count in full. 10 of 30 seconds were over at the
    // start, so with the second after it about 21 have passed, well beyond the 19 asked for.
    engine::world().frame(10);
    house.run(1);
    EXPECT_GT(view->find<ZQVRouletteTimer>()->m_timer->transform().anchorMax().x, 19 / 30.f);
}

TEST_F(Roulette, GivesBackTheTimeItFound) {
    // The table runs the world's clock at 3 while it is in view and must put back 1 whenever it is
    // hidden or left, as the rest of the application shares that clock.
    EXPECT_EQ(engine::world().timeScale(), 3);
    game->m_view->hideGame();
    EXPECT_EQ(engine::world().timeScale(), 1);
    // Meanwhile the server makes the player a watcher.
    table().leaveAsPlayer();
    // Entering as a watcher while hidden must not speed the clock up. That waits until the view is
    // shown.
    enter("", true);
    EXPECT_EQ(engine::world().timeScale(), 1);
    game->m_view->showGame();
    EXPECT_EQ(engine::world().timeScale(), 3);
    table().leaveAsWatcher();
    EXPECT_EQ(engine::world().timeScale(), 1);
}

}  // namespace
