// Plays slot machines through the whole client: a hundred spins with random presses, and what happens to players.
#include <random>

#include "app/StartOptions.h"
#include "app/ZQApplication.h"
#include "core/ZQData.h"
#include "engine/Image.h"
#include "engine/Input.h"
#include "engine/Object.h"
#include "engine/Platform.h"
#include "engine/Steps.h"
#include "engine/Template.h"
#include "engine/Transform.h"
#include "engine/World.h"
#include "game/adapters/ZQGameCentralized.h"
#include "game/table/ZQGameButton.h"
#include "game/table/ZQMGameConvention.h"
#include "localserver/People.h"
#include "models/ZQMUser.h"
#include "screens/ZQVNews.h"
#include "session/ZQSession.h"
#include "slots/GreatWin.h"
#include "slots/ZQASlotTemplate.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotSpinResult.h"
#include "slots/ZQMSlotUtil.h"
#include "slots/ZQVSlotAnims.h"
#include "slots/ZQVSlotPanels.h"
#include "slots/ZQVSlotReel.h"
#include "slots/ZQVSlotSounds.h"
#include "slots/ZQWSlot.h"
#include "tests/support/Finger.h"
#include "tests/support/House.h"
#include "tests/support/Machines.h"
#include "ui/ISounds.h"
#include "ui/ZQVModalManager.h"

namespace {

// The test parameter is the machine's name, which enter() passes to machines::enter. The
// constructor sets up the server, the device and the guest logon but enters no machine, so each
// test begins with enter(), or walks there itself and sets `view`.
struct SlotRobot : testing::TestWithParam<std::string> {
    SlotRobot() {
        house.server();
        engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
        engine::templates::find("Canvas")->clone();
        startOptions().logon = "guest";
    }

    // The machine is looked up anew at each call, because leaving it or losing the connection
    // replaces its view. A pointer from here is good only until then. The result is null while no
    // such view exists, so code that runs during such a change must check it.
    ZQWSlot* machine() {
        const auto found = engine::Steps::find(view);
        return found.empty() ? nullptr : found.front()->get<ZQWSlot>();
    }
    // Stores where the machine's view is found. machine() and moves() depend on it, and an empty
    // `view` means that entering has failed.
    bool enter() {
        view = machines::enter(house, GetParam());
        return !view.empty();
    }

    /// The controls that move the game on: "Spin", or those of a side game.
    std::vector<engine::Object*> moves() {
        // The list names what to leave out, not what to take, so a control that a side game brings
        // along counts as a move without being named here.
        std::vector<engine::Object*> moves;
        for (auto* control : finger::controls(view)) {
            const std::string& name = control->name();
            const bool aside = name == "btnInfo" || name == "Sound" || name == "ToBank" || name == "Minus" ||
                               name == "Plus" || name == "btnBetMax" || name == "backButton";
            // An empty result means that the machine is busy and offers nothing to go on with. The
            // robot and QuickSlot wait on just that.
            if (!aside) moves.push_back(control);
        }
        return moves;
    }

    /// The symbols in the window, reel by reel from the top, as a player sees them.
    std::string window(ZQWSlot& machine) {
        std::string seen;
        for (const auto& part : machine.m_reels) {
            const auto* reel = dynamic_cast<const ZQVSlotReel*>(part.get());
            const engine::Rect column = reel->transform().bounds();
            // Keyed by the negative height, because a map runs from the smallest key up. Cells at
            // heights 100, 0 and -100 get the keys -100, 0 and 100, so the top one is read first.
            // Cells whose middle lies outside the reel's column, and those without a sprite, are
            // left out.
            std::map<float, std::string> rows;
            for (const auto& cell : reel->m_slots)
                if (const engine::Vec2 at = finger::middle(cell->object()); column.contains(at) && cell->shownSprite())
                    rows[-at.y] = cell->shownSprite()->name;
            // Only what follows the last underscore of the sprite's name is kept, so "symbol_7"
            // gives "7 ". A name without an underscore is taken whole, since npos + 1 is 0.
            for (const auto& [y, name] : rows) seen += name.substr(name.rfind('_') + 1) + " ";
        }
        return seen;
    }
    // Writes the server's result in the same form as the other window(): reels from left to right,
    // symbols from the top, a space after each. The two strings can thus be compared directly.
    // Reels are numbered from 1 here, so the loop includes reelCount().
    static std::string window(const ZQ::Slot::Slots::ZQMSlotSpinResult& result) {
        std::string said;
        for (std::int32_t reel = 1; reel <= result.reelCount(); ++reel)
            for (const std::int32_t symbol : result.reel(reel)) said += std::to_string(symbol) + " ";
        return said;
    }

    // Presses at the place where the object is, not on the object itself, so whatever lies there
    // gets the press. The place is taken once, and the release goes there even if the object moves
    // or vanishes in the 0.05 seconds between. No time passes after the release, so callers run
    // the house on for as long as the effect needs.
    void press(engine::Object& object) {
        const engine::Vec2 at = finger::middle(object);
        engine::input().press(0, at);
        house.run(0.05);
        engine::input().release(0, at);
    }

    House house;
    std::string view;
    // The fixed seed gives the same presses in each run, so a failure can be repeated. The tests
    // take remainders of the raw numbers and use no distribution, whose results may differ between
    // standard libraries.
    std::mt19937 luck{7};
};

// Each pass waits until the game can go on, plays a match-3 round or presses one random control,
// and then compares the client with the server if the machine is at rest. It needs no knowledge of
// the machine's own side games.
TEST_P(SlotRobot, PlaysAHundredSpins) {
    ASSERT_TRUE(enter());
    auto& people = house.server().service<localserver::People>();
    // This is the server's own record of the player. The loop tops it up, and compares its balance
    // with what the client believes.
    localserver::Person* player = people.find(static_cast<int>(ZQMUser::zqMe()->m_id()));
    ASSERT_TRUE(player);
    std::string done;
    // The limit of 3000 counts passes, including those that end early by `continue`, so that a
    // machine that stops spinning can't hold the test forever. The loop also ends if the machine's
    // view vanishes, which the assertion after the loop reports.
    for (int i = 0; i < 3000 && machine() && machine()->m_spins < 100; ++i) {
        // Many free games take their time.
        ASSERT_TRUE(house.until([&] { return machines::match3(machine()) || !moves().empty(); }, 600))
            << "nothing goes on after " << done;
        // A match-3 round is played by its own helper, and the pass ends there without a random
        // press.
        if (const auto* round = machines::match3(machine())) {
            machines::play(house, *round);
            continue;
        }
        // Side games come more often than they would by chance.
        if (const auto& games = machine()->m_modelSlot->bonusParams(); !games.empty() && luck() % 10 == 0) {
            // About one pass in ten orders one of the machine's own bonus games. A machine without
            // any skips the draw altogether, because the condition stops at the empty list.
            ASSERT_EQ(house.steps(fmt::format("server \"bonus {}\"", games[luck() % games.size()]->id())), "");
        }
        // Takes all controls, not only moves(), so the stake, the sound and the pay table are also
        // changed at random and at awkward moments. "ToBank" and "backButton" are passed over; the
        // latter would leave the machine.
        const auto all = finger::controls(view);
        if (all.empty()) continue;
        engine::Object& chosen = *all[luck() % all.size()];
        if (chosen.name() == "ToBank" || chosen.name() == "backButton") continue;
        // Keeps roughly the last 400 characters of the pressed names for the failure messages.
        // With 450 characters the first 50 are dropped before the new name is added.
        done = done.substr(done.size() < 400 ? 0 : done.size() - 400) + " " + chosen.name();
        press(chosen);
        // Between 0 and 1.9 seconds pass, so the next press may come in the middle of a spin as
        // well as after it.
        house.run(static_cast<double>(luck() % 20) / 10);
        // The question lies over the machine, so it is answered before going on. Remainders 1 and
        // 2 say yes and 0 says no, which makes yes twice as likely.
        if (!engine::Steps::find("ZQVModalYesNo").empty()) {
            ASSERT_EQ(house.steps(luck() % 3 ? "tap yesButton" : "tap noButton"), "");
        }
        // Balances are in hundredths of a chip. Below 1,000 chips the player gets 10,000 more, so
        // that the random bets don't run dry.
        if (player->balance < 100000) people.pay(*player, 1000000);
        ZQWSlot* slot = machine();
        // The window can be compared only while nothing moves. A turning machine, a disabled
        // "Spin" or a machine without a result yet ends the pass here.
        if (!slot || slot->isSpinOrStopping() || !slot->m_btnSpin->isEnable() || !slot->m_modelSlot->result()) continue;
        if (slot->m_modelSlot->freeroundAll()) continue;  // an expanding symbol may have filled its reels
        EXPECT_EQ(window(*slot), window(*slot->m_modelSlot->result())) << done;
        // The client may show a win later than the server books it, so it has two seconds to reach
        // the server's balance.
        EXPECT_TRUE(house.until([&] { return ZQApplication::app()->session()->balance() == player->balance; }, 2));
    }
    ASSERT_TRUE(machine()) << done;
    EXPECT_GE(machine()->m_spins, 100) << done;
    // The window and the balance can be right although the client has sent something out of turn,
    // so the server's own list of complaints is checked too.
    EXPECT_THAT(house.server().protocolErrors(), testing::IsEmpty());
}

/// With ZQWSlot::m_isBot, "Auto" shows only the spins that win a game.
struct QuickSlot : SlotRobot {};
TEST_P(QuickSlot, SpinsByItself) {
#ifdef NDEBUG
    GTEST_SKIP() << "Only ./test --checked has the switch.";
#endif
    ASSERT_TRUE(enter());
    // Holds a finger on one of the numbers for 3.2 seconds. On the balance this turns the switch
    // on, and on the bet it turns it off again.
    const auto rest = [&](const char* number) {
        const engine::Vec2 at = finger::middle(*engine::Steps::find(number).front());
        engine::input().press(0, at);
        house.run(3.2);
        engine::input().release(0, at);
    };
    rest("Money/Balance");
    EXPECT_TRUE(ZQWSlot::m_isBot);
    EXPECT_EQ(house.steps("tap toggleAutospin"), "");
    // More than 30 spins in 60 seconds leave under two seconds for each. A lost spin at normal
    // speed takes longer than that, as the test of the waiting times below shows.
    EXPECT_TRUE(house.until([&] { return machine()->m_spins > 30; }, 60));
    rest("Money/Bet");
    // The switch is a static member and outlives this machine, so it has to be off again before
    // other tests run in the same process.
    EXPECT_FALSE(ZQWSlot::m_isBot);
    // "Auto" may have ended by itself meanwhile, and a tap would then switch it on again.
    if (machine()->isAutoplay()) {
        EXPECT_EQ(house.steps("tap toggleAutospin"), "");
    }
    EXPECT_TRUE(house.until([&] { return !moves().empty(); }, 60));
}

// Adds the questions that the scripted tests ask most. Their scripts use the names and bets of one
// particular machine, so this suite runs with that machine only.
struct SlotPlayer : SlotRobot {
    bool ready() { return machine() && machine()->m_btnSpin->isEnable(); }
    // First waits for the reels to start and only then for them to stand. Without the first wait,
    // a machine that hasn't begun to turn yet would count as stopped.
    bool stops() {
        return house.until([&] { return machine()->isSpinOrStopping(); }) &&
               house.until([&] { return !machine()->isSpinOrStopping(); });
    }
    static bool sees(const char* name) { return !engine::Steps::find(name).empty(); }
    /// Wins free games, and waits until the first one runs. `order` is the server's command for what they win.
    void winFreeGames(const std::string& order) {
        // The first spin is ordered to win the free games. What they win is ordered only once they
        // are due, so the order can't be used up by the spin before them. A failed ASSERT ends
        // only this helper, so callers wrap it in ASSERT_NO_FATAL_FAILURE to stop as well.
        ASSERT_EQ(house.steps("server \"bonus 0\"\nready btnSpin\ntap btnSpin"), "");
        ASSERT_TRUE(house.until([&] { return machine()->m_modelSlot->isActionRound(); }));
        ASSERT_EQ(house.steps(fmt::format("server \"{}\"\nwait Night 30", order)), "");
    }
};
TEST_P(SlotPlayer, SeesTheBetLeaveTheBalance) {
    ASSERT_TRUE(enter());
    // The balance falls while the reels turn for a spin that the server refuses, and once more later.
    EXPECT_EQ(house.steps("server \"error 9001005 path=/slots_gusar times=1\"\ntap btnSpin\n"
                          "server \"balance 5000\"\nexpect Popup \"Not enough chips\"\n"
                          "server \"balance 700\"\nexpect Money/Balance \"7\"\n"
                          "server \"balance 70000\"\nexpect Money/Balance \"700\""),
              "");
    ASSERT_EQ(house.steps("server \"error 9001005 path=/slots_gusar\"\ntap toggleAutospin"), "");
    house.run(15);
    // One spin is the refused tap above and the other is the first that "Auto" began. A third
    // would mean that "Auto" had gone on after the refusal.
    EXPECT_EQ(machine()->m_spins, 2) << "a refusal ends \"Auto\"";
}
/// The balance is also right before the first spin.
TEST_P(SlotPlayer, SeesThatNothingIsLeft) {
    ASSERT_TRUE(enter());
    ASSERT_EQ(house.steps("server \"balance 0\""), "");
    EXPECT_TRUE(house.until([&] { return machine()->m_txtBalance->text() == "0"; }, 5));
}
/// The balance still pulses from the last win when the next spin takes its bet.
TEST_P(SlotPlayer, KeepsThePaidBetOffTheBalance) {
    ASSERT_TRUE(enter());
    // This combination wins, and the win sets off the pulse that the test needs.
    ASSERT_EQ(house.steps("server \"combination 7\"\ntap btnSpin"), "");
    const auto* chips = machine()->m_txtBalance.get();
    // A scale below 0.9 means that the number is in the midst of its pulse.
    ASSERT_TRUE(house.until([&] { return chips->transform().scale().x < 0.9f; }, 20));
    EXPECT_FALSE(machine()->isSpinOrStopping()) << "that would give away the win";
    // Calls the machine directly and not through a finger, so the spin begins at this very moment
    // of the pulse.
    machine()->spin();
    // Read right after the bet was taken. For the next second, 20 steps of 0.05, the rest of the
    // pulse must not write another number over it.
    const std::string left = chips->text();
    for (int i = 0; i < 20; ++i) {
        house.run(0.05);
        EXPECT_EQ(chips->text(), left);
    }
}
TEST_P(SlotPlayer, GoesOnAtOnceAfterALostConnection) {
    ASSERT_TRUE(enter());
    // The bet is moved away from the default first. Otherwise the check after the reconnection
    // couldn't tell a remembered bet from a fresh one.
    ASSERT_EQ(house.steps("tap Stake/Bet/Minus\nexpect Money/Bet \"40\"\n"
                          "server \"drop\"\ngone SlotsGusar\nwait backload/backButton 0\nwait SlotsGusar 40"),
              "");
    EXPECT_TRUE(house.until([&] { return ready(); }, 1));
    EXPECT_EQ(house.steps("expect Money/Bet \"40\""), "");  // not the bet that a new player gets
    EXPECT_EQ(house.steps("server \"combination 7\"\ntap btnSpin\nexpect Info \"points won\"\nready btnSpin"), "");
    // The player leaves and returns at once, and the connection breaks before the server has confirmed that they left.
    ASSERT_EQ(house.steps("server \"line 3000\"\ntap backButton\ngone ZQSGame\ntap slots_gusar\n"
                          "wait ZQSGame\nserver \"line 0; drop\"\nwait SlotsGusar 40\nready btnSpin"),
              "");
    // Whatever is still to come from the broken visit has three seconds to show itself before the
    // next spin is tried.
    house.run(3);
    EXPECT_EQ(house.steps("server \"combination 7\"\ntap btnSpin\nexpect Info \"points won\""), "");
}
/// Whichever button began the spin, "Stop" turns back into "Spin" when the last reel stands.
TEST_P(SlotPlayer, BuysNothingByAStopThatComesTooLate) {
    ASSERT_TRUE(enter());
    ASSERT_EQ(house.steps("server \"balance 90000000\"\nexpect Money/Balance \"900,000\""), "");
    // Plays one losing spin and presses "Spin" once more after it, then returns how many spins
    // that press bought. `beginning` is the button that starts the first spin, `stops` says
    // whether "Stop" is tapped, `late` is the wait in seconds after "Spin" is back, and `slow` is
    // a pause in milliseconds in which no frame is drawn.
    const auto spinsAfter = [&](const char* beginning, bool stops, double late, int slow = 0) {
        EXPECT_EQ(house.steps(fmt::format("server \"combination 0 2\"\nready {0}\ntap {0}\nwait btnStop", beginning)),
                  "");
        if (stops) house.steps("tap btnStop");
        const int before = machine()->m_spins;
        EXPECT_TRUE(house.until([&] { return ready(); }));
        // The clock jumps ahead without a frame, as on a device that stalls. A guard that only
        // compared times would believe that "Spin" had been visible for 300 milliseconds.
        engine::Clock::advance(std::chrono::milliseconds(slow));
        house.run(late);
        press(machine()->m_btnSpin->object());
        house.run(0.1);
        const int bought = machine()->m_spins - before;
        // If the press has bought a spin, that one must end before the next trial, and the extra
        // second keeps the trials' presses apart.
        EXPECT_TRUE(house.until([&] { return ready(); }));
        house.run(1);
        return bought;
    };
    // Without a "Stop", a press after 0.1 seconds is still taken as meant for "Stop", and one
    // after 0.25 seconds as a wish to spin. Both buttons that begin a spin must keep to this.
    for (const char* beginning : {"btnSpin", "btnBetMax"}) {
        EXPECT_EQ(spinsAfter(beginning, false, 0), 0);
        EXPECT_EQ(spinsAfter(beginning, false, 0.1), 0);
        EXPECT_EQ(spinsAfter(beginning, false, 0, 300), 0) << "a weak machine hasn't shown it yet";
        EXPECT_EQ(spinsAfter(beginning, false, 0.25), 1);
        EXPECT_EQ(spinsAfter(beginning, true, 0), 1) << "who has stopped it wants the next one";
    }
}
/// The last reel is about to stop by itself. "Stop" then does nothing any more, and a double click on it buys no spin.
TEST_P(SlotPlayer, BuysNothingByADoubleClickOnAStopThatComesTooLate) {
    ASSERT_TRUE(enter());
    for (const double apart : {0.15, 0.35}) {
        ASSERT_EQ(house.steps("server \"combination 0 2\"\nready btnSpin\ntap btnSpin\nwait btnStop"), "");
        const int before = machine()->m_spins;
        // Four reels stand and the last still turns, which is the moment when "Stop" has nothing
        // left to do.
        ASSERT_TRUE(house.until([&] { return machine()->m_reelStopCount == 4; }));
        press(machine()->m_btnStop->object());
        // press() itself holds for 0.05 seconds, so taking that off leaves exactly `apart` between
        // the beginnings of the two presses: 0.05 + 0.10 = 0.15.
        house.run(apart - 0.05);
        // "Spin" is already back and enabled, so it isn't a disabled button that keeps the second
        // press from buying.
        EXPECT_TRUE(ready());
        press(machine()->m_btnSpin->object());
        house.run(0.5);
        EXPECT_EQ(machine()->m_spins, before) << apart;
        // Half a second later the same press does buy, so the protection ends by itself.
        press(machine()->m_btnSpin->object());
        house.run(0.1);
        EXPECT_EQ(machine()->m_spins, before + 1) << "he has seen it";
        ASSERT_TRUE(house.until([&] { return ready(); }));
        house.run(3);
    }
}
TEST_P(SlotPlayer, WaitsTwoSecondsForALostSpinAndOneWhereHeStopsIt) {
    ASSERT_TRUE(enter());
    for (const bool stops : {false, true}) {
        ASSERT_EQ(house.steps("server \"combination 0\"\nready btnSpin\ntap btnSpin\nwait btnStop"), "");
        if (stops) press(machine()->m_btnStop->object());
        // Time is taken once "Stop" is visible, or once it has been pressed and released. The 0.05
        // seconds of the press are therefore not part of the shorter span.
        const double begun = engine::world().gameTime();
        ASSERT_TRUE(house.until([&] { return ready(); }));
        EXPECT_NEAR(engine::world().gameTime() - begun, stops ? 0.9 : 2.2, 0.1);
        house.run(1);
    }
}
TEST_P(SlotPlayer, SeesNoReelEnd) {
    ASSERT_TRUE(enter());
    ASSERT_EQ(house.steps("server \"combination 0\"\nready btnSpin\ntap btnSpin"), "");
    for (int frame = 0; frame < 200; ++frame) {
        house.frame();
        for (const auto& part : machine()->m_reels) {
            const auto* reel = dynamic_cast<const ZQVSlotReel*>(part.get());
            const engine::Rect column = reel->transform().bounds();
            float covered = 0;
            // Adds up how much of the column each cell covers. Cells of 100 in a column of 300
            // that have moved by 40 cover 60 + 100 + 100 + 40 = 300. A gap makes the sum smaller
            // and an overlap makes it larger.
            for (const auto& cell : reel->m_slots) covered += column.cut(cell->transform().bounds()).height;
            ASSERT_NEAR(covered, column.height, 1) << "frame " << frame;
        }
    }
}
TEST_P(SlotPlayer, SpinsAndStopsByTheSpaceBar) {
    ASSERT_TRUE(enter());
    using engine::Key;
    // Strikes the key without a frame between down and up, and returns the number of spins 0.1
    // seconds later. The same key must spin, stop or do nothing, depending on the state of the
    // machine.
    const auto strike = [&] {
        engine::input().key(Key::Space, true);
        engine::input().key(Key::Space, false);
        house.run(0.1);
        return machine()->m_spins;
    };
    ASSERT_EQ(house.steps("server \"combination 0 2\"\nready btnSpin"), "");
    house.run(1);
    EXPECT_EQ(strike(), 1);
    EXPECT_EQ(house.steps("ready btnStop"), "");
    // The count stays at 1 because this strike was a "Stop", which the disabled button confirms.
    EXPECT_EQ(strike(), 1);
    EXPECT_FALSE(machine()->m_btnStop->isEnable());
    ASSERT_TRUE(house.until([&] { return ready(); }));
    house.run(1);
    auto* modals = ZQVModalManager::manager();
    modals->modalShow("ZQVModalNews", {}, true);  // a press beside it closes it
    house.run(1);
    // The strike must neither spin the covered machine nor, as the check below shows, close what
    // lies over it.
    EXPECT_EQ(strike(), 1) << "something lies over it";
    house.run(1);
    EXPECT_TRUE(modals->isModal<ZQVModalNews>());
    modals->modalHide<ZQVModalNews>(true);
    house.run(2);
    // Repeats the key for 8 seconds without ever letting it go, which is longer than a spin takes.
    for (int i = 0; i < 200; ++i) {  // a key that is held comes again and again
        engine::input().key(Key::Space, true);
        house.run(0.04);
    }
    // The held key has begun one spin, the second in all. Its repeats neither bought another nor
    // left the machine turning.
    EXPECT_EQ(machine()->m_spins, 2);
    EXPECT_TRUE(ready());
}
/// Wins of 375, 1,500 and 7,500 for a bet of 100, and 375 again for a player who has only 1,900 chips left.
TEST_P(SlotPlayer, SeesTheWholeWinOverTheReelsAtOnce) {
    ASSERT_TRUE(enter());
    const ZQ::Slot::Slots::ZQVSlotAnims& shown = *machine()->m_anims;
    float last = 0;
    // The columns are the chips, the combination, whether the sum is shown large and whether that
    // is the grander form. The format adds two zeros, so 2000 stands for 2,000 chips. The first
    // two rows win the same, but only the second is shown large, so the player's chips count too.
    for (const auto& [chips, combination, great, feast] : {std::tuple{5000, 14, false, false},
                                                           {2000, 14, true, false},
                                                           {50000, 20, true, false},
                                                           {50000, 21, true, true}}) {
        ASSERT_EQ(house.steps(fmt::format("server \"balance {}00; combination {}\"\nready btnSpin\ntap btnSpin", chips,
                                          combination)),
                  "");
        ASSERT_TRUE(stops());
        ASSERT_EQ(sees("GreatWin"), great) << combination;
        EXPECT_EQ(sees("GreatWin/Feast"), feast) << combination;
        if (great) {
            EXPECT_EQ(shown.m_greatWin->m_number->text(),
                      ZQ::Slot::Slots::ZQMSlotUtil::points(machine()->m_modelSlot->result()->winPaid(), false));
            // Measures in steps of 0.05 seconds how long the sum stays. The grander one must
            // outlast the one before it by more than 0.3 seconds, so `last` depends on the order
            // of the rows: the grander row has to follow a plain large one.
            float seconds = 0.05f;
            for (; sees("GreatWin"); seconds += 0.05f) house.run(0.05);
            EXPECT_GT(seconds, feast ? last + 0.3f : 1.4f);
            EXPECT_LT(seconds, 4.1f);
            last = seconds;
        }
        // The line below the reels counts up, so the test waits until it has reached the number
        // that m_txtWin holds.
        ASSERT_TRUE(house.until([&] { return shown.m_txtInfo->text() == shown.m_txtWin->text() + " points won."; }));
        EXPECT_EQ(shown.m_txtInfo->style(), "gold");
    }
}
/// A press on "Spin" takes the sum away and buys nothing, nor does its second half if it was a double click.
TEST_P(SlotPlayer, TakesAGreatWinAwayBySpin) {
    ASSERT_TRUE(enter());
    // Runs once with reels that stop by themselves and once with "Stop", because after a "Stop"
    // the next press on "Spin" is otherwise taken at once.
    for (const char* stop : {"", "\ntap btnStop"}) {
        ASSERT_EQ(
            house.steps("server \"balance 5000000; combination 21\"\nready btnSpin\ntap btnSpin" + std::string(stop)),
            "");
        ASSERT_TRUE(stops());
        const auto spins = machine()->m_spins;
        // Both presses end within about 0.1 seconds. They are too early to be an answer to the
        // sum, so it stays.
        for (int i = 0; i < 2; ++i) {  // before the sum can have been seen
            press(machine()->m_btnSpin->object());
            EXPECT_TRUE(sees("GreatWin")) << stop;
        }
        house.run(0.5);
        // The first press takes the sum away. The second follows 0.05 seconds later and counts as
        // the other half of a double click.
        for (int i = 0; i < 2; ++i) {
            press(machine()->m_btnSpin->object());
            house.run(0.05);
            EXPECT_FALSE(sees("GreatWin")) << stop;
        }
        EXPECT_EQ(machine()->m_spins, spins) << stop;
    }
    const auto spins = machine()->m_spins;
    EXPECT_EQ(house.steps("server \"combination 21 9\"\ntap btnSpin\nwait GreatWin\ntap btnBetMax"), "");
    house.run(1);
    EXPECT_FALSE(sees("GreatWin"));
    // The only new spin is the one begun by "btnSpin". The tap on "btnBetMax" took the sum away
    // and didn't spend the highest bet.
    EXPECT_EQ(machine()->m_spins, spins + 1);
}
/// "Auto" and free games wait until the sum has gone, and "Spin" can't be pressed meanwhile. The same holds where
/// "Auto" was switched on while the sum was shown.
TEST_P(SlotPlayer, SeesAGreatWinBeforeTheNextGameBegins) {
    ASSERT_TRUE(enter());
    // Checks at each frame that the sum is shown that no spin has begun and "Spin" is disabled,
    // and then expects the next spin within three seconds. `why` tells in a failure which of the
    // situations it was.
    const auto waits = [&](const char* why) {
        ASSERT_EQ(house.steps("wait GreatWin 40"), "") << why;
        const auto spins = machine()->m_spins;
        for (; sees("GreatWin"); house.frame()) ASSERT_TRUE(machine()->m_spins == spins && !ready()) << why;
        EXPECT_TRUE(house.until([&] { return machine()->m_spins > spins; }, 3)) << why;
    };
    ASSERT_EQ(
        house.steps("server \"balance 5000000; combination 21 3\"\ntap btnSpin\nwait GreatWin\ntap toggleAutospin"),
        "");
    waits("switched on");
    waits("automatic");
    ASSERT_EQ(house.steps("wait GreatWin\ntap toggleAutospin"), "");
    // Six seconds are longer than a sum stays. With "Auto" off, the machine must then wait for the
    // player.
    house.run(6);
    EXPECT_TRUE(ready()) << "switched off";
    ASSERT_NO_FATAL_FAILURE(winFreeGames("combination 21 30"));
    waits("a free game");
}
/// After the last free game, the first press leads to the result of all, whatever that game has won. "Auto" waits for
/// it, too.
TEST_P(SlotPlayer, SeesTheResultOfFreeGamesBeforeASpinCosts) {
    ASSERT_TRUE(enter());
    // The three ways to begin a spin are called on the machine itself, so the outcome doesn't
    // depend on where a finger lands. Each must lead to the result first.
    const std::function<void()> presses[] = {[&] { machine()->pressSpin(); }, [&] { machine()->onBetMax(); },
                                             [&] { machine()->m_toggleAutospin->setOn(true); }};
    for (const auto& press : presses) {
        for (const int last : {8, 21}) {
            // The distance from the start of the array tells which way was tried, from 0 to 2, and
            // `last` tells what the free games win.
            SCOPED_TRACE(fmt::format("{} {}", &press - presses, last));
            ASSERT_EQ(house.steps("server \"balance 5000000; bonus 0\"\nready btnSpin\ntap btnSpin\nwait btnStop"), "");
            ASSERT_TRUE(house.until([&] { return machine()->m_modelSlot->result() != nullptr; }));
            ASSERT_EQ(house.steps(fmt::format("server \"combination {} 10\"", last)), "");
            // The free games are over and "Spin" is enabled, but their result hasn't been shown
            // yet. All that follows depends on catching this state.
            ASSERT_TRUE(house.until([&] { return machine()->m_modelSlot->isActionBetAfterRound() && ready(); }, 100));
            const auto spins = machine()->m_spins;
            EXPECT_FALSE(sees("Popup"));
            // What comes next loses, so a large sum on the screen can only be that of the free
            // games.
            ASSERT_EQ(house.steps("server \"combination 0 9\""), "");
            press();
            house.run(0.1);
            EXPECT_TRUE(sees("Popup") && sees("GreatWin"));
            house.run(2.5);
            EXPECT_TRUE(sees("GreatWin"));
            // The count is the same although the sum has been visible for over two seconds: the
            // press was spent on showing the result.
            EXPECT_EQ(machine()->m_spins, spins);
            const bool isAuto = machine()->isAutoplay();
            EXPECT_EQ(house.steps("gone GreatWin"), "");
            house.run(1);
            // Once the sum has gone, "Auto" begins exactly one spin by itself. After the two
            // buttons the machine waits for another press.
            EXPECT_EQ(machine()->m_spins, spins + (isAuto ? 1 : 0));
            if (isAuto) {
                EXPECT_EQ(house.steps("tap toggleAutospin"), "");
            }
        }
    }
}
/// After a double-up the sum is shown if the player has doubled the win, but not if they only took it back.
TEST_P(SlotPlayer, SeesADoubledWinOverTheReels) {
    ASSERT_TRUE(enter());
    // The number serves both as the server's card and as the choice of the case. With 0 the player
    // guesses nothing and takes the win back. With 40 the guess "Red" is right and doubles it.
    for (const int card : {0, 40}) {
        ASSERT_EQ(house.steps(fmt::format("ready btnSpin\nserver \"combination 21; card {}\"\ntap btnSpin\n"
                                          "wait GreatWin\ntap btnGamble",
                                          card)),
                  "");
        house.run(0.1);
        EXPECT_FALSE(sees("GreatWin"));
        const std::string guess = card ? "ready SlotRedOrBlackClassic/Red\ntap SlotRedOrBlackClassic/Red\n" : "";
        ASSERT_EQ(house.steps(guess + "ready SlotRedOrBlackClassic/Take/Button\n"
                                      "tap SlotRedOrBlackClassic/Take/Button\ngone SlotRedOrBlackClassic"),
                  "");
        house.run(0.1);
        EXPECT_EQ(sees("GreatWin"), card != 0);
    }
}
/// The sum of the free games is shown large. Their light goes out soon after the last one, or at once when the player
/// pays for the next spin.
TEST_P(SlotPlayer, SeesFreeGamesInTheirOwnLight) {
    ASSERT_TRUE(enter());
    // The first pass lets the light go out by itself. The second pays for the next spin while it
    // still shines.
    for (const bool waits : {true, false}) {
        ASSERT_FALSE(sees("Night"));
        ASSERT_NO_FATAL_FAILURE(winFreeGames("combination 8"));
        ASSERT_TRUE(house.until([&] { return machine()->m_modelSlot->freeroundWin() > 0; }, 20));
        ASSERT_EQ(house.steps("server \"combination 0 9\"\nwait Popup 100\nwait GreatWin"), "");
        EXPECT_TRUE(sees("Night"));
        if (waits) {
            house.run(3.5);
            EXPECT_FALSE(sees("Night"));
            EXPECT_TRUE(sees("Border"));
        }
        // Without the wait, the first tap only takes the sum away and the second one pays for the
        // spin. After the wait one tap is enough.
        ASSERT_EQ(
            house.steps(std::string("server \"combination 0\"\ntap ") + (waits ? "btnSpin" : "btnSpin\ntap btnSpin")),
            "");
        house.run(0.3);
        EXPECT_FALSE(sees("Night"));
        EXPECT_FALSE(sees("Border"));
        ASSERT_TRUE(house.until([&] { return machine()->m_reelStopCount > 0; }));
        EXPECT_FALSE(sees("GreatWin"));
    }
}
TEST_P(SlotPlayer, BuysNothingByRepeatedPressesAfterFreeGames) {
    ASSERT_TRUE(enter());
    ASSERT_NO_FATAL_FAILURE(winFreeGames("combination 0 30"));
    // One pass takes 0.4 seconds, 0.05 for the press and 0.35 after it, so 0.8 seconds make two
    // presses. This is the rhythm of a player who keeps tapping.
    const auto pressesOn = [&](double seconds) {
        for (int i = 0; i < seconds / 0.4; ++i) {
            press(machine()->m_btnSpin->object());
            house.run(0.35);
        }
    };
    while (!ready()) pressesOn(0.4);
    const auto spins = machine()->m_spins;
    EXPECT_EQ(machine()->m_modelSlot->freeround(), 0);
    // These two presses go on in the same rhythm, so the player may not have noticed yet that
    // spins cost again.
    pressesOn(0.8);
    EXPECT_EQ(machine()->m_spins, spins);
    house.run(0.5);
    // Now 0.85 seconds have passed since the last release. A press after such a pause is a
    // decision, and buys.
    press(machine()->m_btnSpin->object());
    house.run(0.1);
    EXPECT_EQ(machine()->m_spins, spins + 1) << "he has seen that they are over";
}
/// Some servers offer a double-up right after free games. It may lose their win, which isn't told any more then.
TEST_P(SlotPlayer, ReadsNoResultOfFreeGamesAfterADoubleUp) {
    ASSERT_TRUE(enter());
    ASSERT_NO_FATAL_FAILURE(winFreeGames("combination 8 10"));
    ASSERT_TRUE(house.until([&] { return machine()->m_modelSlot->isActionBetAfterRound() && ready(); }, 100));
    // The events are sent to the machine directly, so the double-up begins and ends for it without
    // the server offering one.
    machine()->eventSend(ZQES::eGambleStart);
    machine()->eventSend(ZQES::eGambleEnd);
    house.run(3);
    const auto spins = machine()->m_spins;
    EXPECT_EQ(house.steps("tap btnSpin"), "");
    house.run(0.1);
    // Without the double-up, this first press would have shown the result of the free games and
    // bought nothing.
    EXPECT_EQ(machine()->m_spins, spins + 1);
}
TEST_P(SlotPlayer, SeesWhatFreeGamesHaveWonWhilePressingOn) {
    ASSERT_TRUE(enter());
    ASSERT_NO_FATAL_FAILURE(winFreeGames("combination 8 10"));
    const auto presses = [&] {
        press(machine()->m_btnSpin->object());
        house.run(0.35);
    };
    while (!sees("Popup")) presses();
    const auto spins = machine()->m_spins;
    // Three more presses follow at the same pace. They must neither take the sum away, which is
    // checked before each of them, nor buy a spin.
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(sees("GreatWin"));
        presses();
    }
    EXPECT_EQ(machine()->m_spins, spins);
}
TEST_P(SlotPlayer, KeepsTheCoinWhileItCanBePaid) {
    // Leaves the machine for the list, comes back and checks the bet found there. It returns the
    // steps' error text, which is empty if all went well.
    const auto again = [&](const char* stake) {
        return house.steps(
            fmt::format("tap backButton\nwait ZQSCategory\ngone ZQSGame\ntap slots_gusar\n"
                        "wait SlotsGusar 20\nexpect Money/Bet \"{}\"\nready btnSpin",
                        stake));
    };
    ASSERT_TRUE(enter());
    ASSERT_EQ(house.steps("tap Stake/Bet/Minus\nexpect Money/Bet \"40\""), "");
    EXPECT_EQ(again("40"), "");
    // 4000 is exactly 40 chips, so the bet of 40 can just be paid and stays. With 39 chips it
    // falls to 20.
    ASSERT_EQ(house.steps("server \"balance 4000\"\nexpect Money/Balance \"40\""), "");
    EXPECT_EQ(again("40"), "");
    EXPECT_EQ(house.steps("server \"combination 7\"\ntap btnSpin\nexpect Info \"points won\"\nready btnSpin"), "");
    ASSERT_EQ(house.steps("server \"balance 3900\"\nexpect Money/Balance \"39\""), "");
    EXPECT_EQ(again("20"), "");
    ASSERT_EQ(house.steps("server \"balance 500000\"\nexpect Money/Balance \"5,000\""), "");
    // The lower bet was only a makeshift. With chips enough, the player's own choice of 40 is
    // back, so it mustn't have been overwritten by 20.
    EXPECT_EQ(again("40"), "");
    // The coin is also kept over a logout.
    ASSERT_EQ(
        house.steps("tap backButton\nwait ZQSCategory\ngone ZQSGame\ntap backButton\nwait ZQSLobby\ngone ZQSCategory\n"
                    "key back\nwait ZQVModalExit\ntap yesButton\nwait ZQSLogonLast\ngone ZQSLobby\n"
                    "tap logonButton"),
        "");
    EXPECT_TRUE(enter());
    EXPECT_EQ(house.steps("expect Money/Bet \"40\""), "");
}
/// The highest bet is for one spin, whatever this wins and wherever the player goes meanwhile. Then their own bet is
/// back.
TEST_P(SlotPlayer, PaysTheHighestBetOnce) {
    ASSERT_TRUE(enter());
    ASSERT_EQ(house.steps("tap Stake/Lines/Minus\ntap Stake/Bet/Minus"), "");
    // Joins the bet, the bet per line and the number of lines as the player reads them.
    const auto stake = [&] {
        const ZQWSlot& slot = *machine();
        return slot.m_txtBet->text() + "," + slot.m_txtBetLine->text() + "," + slot.m_txtLines->text();
    };
    // The parts belong together: 2 on each of 15 lines makes 30, and 100 on each of 20 lines makes
    // 2,000.
    const std::string own = "30,2,15", highest = "2,000,100,20";
    // Proves both what is shown and what is taken: a losing spin must bring 50,000 chips down to
    // 49,970, not to 48,000.
    const auto paysHisOwn = [&] {
        EXPECT_TRUE(house.until([&] { return ready(); }, 300));
        EXPECT_EQ(stake(), own);
        EXPECT_EQ(house.steps("server \"balance 5000000; combination 0\"\nexpect Money/Balance \"50,000\"\n"
                              "ready btnSpin\ntap btnSpin\nexpect Money/Balance \"49,970\"\nready btnSpin"),
                  "");
    };
    const std::string back = "\ntap backButton\nwait ZQSCategory\ngone ZQSGame\ntap slots_gusar\nwait SlotsGusar 20",
                      lost = "server \"drop\"\ngone SlotsGusar\nwait SlotsGusar 40";
    // Each case names what the server does with the highest bet and what happens to the player
    // meanwhile: nothing special, a lost connection, a return, a refusal, or free games with and
    // without a return.
    const struct {
        const char* comes;
        std::string meanwhile;
        bool isLeft = false;  // free games are left to play, for that bet
    } cases[] = {
        {"combination 7", "wait btnStop"},
        {"combination 0", lost},
        {"combination 0", back},
        {"error 9001005 path=/slots_gusar times=1", "server \"balance 50000\"\nexpect Popup \"for that spin\""},
        {"bonus 0", "server \"combination 0 40\"\nwait Freegame 30", true},
        {"bonus 0", "server \"combination 0 40\"\nwait Freegame 30" + back + "\nwait btnSpin", true}};
    for (const auto& [comes, meanwhile, isLeft] : cases) {
        SCOPED_TRACE(comes + meanwhile);
        ASSERT_EQ(house.steps(fmt::format("server \"balance 5000000; {}\"\nexpect Money/Balance \"50,000\"\n"
                                          "tap btnBetMax\nexpect Money/Balance \"48,000\"\nhold Backdrop 0.5",
                                          comes)),
                  "");
        EXPECT_EQ(stake(), highest);
        ASSERT_EQ(house.steps(meanwhile), "");
        if (isLeft) {
            // Free games won by the highest bet are played for that bet, so the display must keep
            // it until they are over.
            EXPECT_TRUE(house.until([&] { return machine()->isSpinOrStopping(); }, 10));
            EXPECT_EQ(stake(), highest);
        }
        EXPECT_TRUE(house.until([&] { return ready(); }, 300));
        // The model keeps the bet of the last spin while the display is already back to the
        // player's own. The two must not be mixed up, or that spin's win would be measured by the
        // wrong bet.
        EXPECT_EQ(machine()->m_modelSlot->bet(), 2000) << "by which its win is shown";
        paysHisOwn();
    }
    // "Auto" goes on with the player's own bet.
    ASSERT_EQ(
        house.steps("server \"balance 5000000; combination 0 9\"\nexpect Money/Balance \"50,000\"\ntap btnBetMax\n"
                    "tap toggleAutospin\nexpect Money/Balance \"48,000\"\nexpect Money/Balance \"47,970\"\n"
                    "tap toggleAutospin"),
        "");
    paysHisOwn();
    const int spins = machine()->m_spins;
    // 500 chips can't pay 2,000. The client says so and begins no spin, and the next one is again
    // for the player's own bet.
    EXPECT_EQ(house.steps("server \"balance 50000\"\nexpect Money/Balance \"500\"\ntap btnBetMax\n"
                          "expect Popup \"for that spin\""),
              "");
    house.run(1);
    EXPECT_EQ(machine()->m_spins, spins);
    paysHisOwn();
}
/// The client asks if the spin takes more than a fifth of the player's chips. One "yes" holds until they spin with
/// their own bet.
TEST_P(SlotPlayer, IsAskedBeforeASpinThatTakesMuch) {
    ASSERT_TRUE(enter());
    const auto spins = [this] { return machine()->m_spins; };
    // A fifth of 9,701 chips is 1,940.2, so a bet of 2,000 is asked about. Both "no" and the back
    // key must leave without a spin.
    ASSERT_EQ(house.steps("server \"balance 970100; combination 0 20\"\nexpect Money/Balance \"9,701\"\n"
                          "tap btnBetMax\nexpect ZQVModalYesNo \"2,000?\"\nexpect ZQVModalYesNo \"9,701 chips\"\n"
                          "tap noButton\ngone ZQVModalYesNo\ntap btnBetMax\nwait ZQVModalYesNo\nkey back\n"
                          "gone ZQVModalYesNo"),
              "");
    house.run(1);
    EXPECT_EQ(spins(), 0);
    ASSERT_EQ(house.steps("tap btnBetMax\ntap yesButton\ngone ZQVModalYesNo\nexpect Money/Balance \"7,701\"\n"
                          "ready btnSpin\ntap btnBetMax\nexpect Money/Balance \"5,701\"\ngone ZQVModalYesNo 0\n"
                          "ready btnSpin\ntap btnSpin\nready btnSpin\ntap btnBetMax\nwait ZQVModalYesNo"),
              "");
    // Two spins were for the highest bet, only the first of them after a question, and one was for
    // the player's own bet. That one used up the "yes", so the question is open again here.
    EXPECT_EQ(spins(), 3);
    // The balance falls below the bet before the player answers.
    ASSERT_EQ(house.steps("server \"balance 150000\"\nexpect Money/Balance \"1,500\"\ntap yesButton\n"
                          "expect Popup \"for that spin\"\nserver \"balance 500000\"\nexpect Money/Balance \"5,000\"\n"
                          "tap btnBetMax\nexpect ZQVModalYesNo \"5,000 chips\"\ntap noButton\ngone ZQVModalYesNo"),
              "");
    // Neither the "yes" that came too late nor the "no" after it has begun a spin.
    EXPECT_EQ(spins(), 3);
    // After a lost connection the machine's view is a new one, and the question is gone.
    EXPECT_EQ(house.steps("tap btnSpin\nready btnSpin\ntap btnBetMax\nwait ZQVModalYesNo\nserver \"drop\"\n"
                          "gone SlotsGusar\nwait SlotsGusar 40\ngone ZQVModalYesNo 0\nready btnSpin"),
              "");
    // The count starts again at 0 in the new view. A spin here would mean that the unanswered
    // question had been taken for a "yes".
    EXPECT_EQ(spins(), 0);
}
/// All machines share the number of lines, which the player changes at another machine meanwhile.
TEST_P(SlotPlayer, ReadsTheBetOfTheFreeGames) {
    ASSERT_TRUE(enter());
    ASSERT_EQ(house.steps("tap Stake/Bet/Minus\nexpect Money/Bet \"40\""), "");
    ASSERT_NO_FATAL_FAILURE(winFreeGames("combination 8 10"));
    ASSERT_TRUE(house.until(
        [&] {
            // Waits for a win that is multiplied, so a display that forgot the multiplier couldn't
            // pass by chance.
            const auto& result = machine()->m_modelSlot->result();
            return result && result->win() > 0 && result->multiplicator() > 1;
        },
        30));
    ASSERT_EQ(house.steps("tap backButton\nwait ZQSCategory\ngone ZQSGame\ntap slots_pirates\nwait SlotsPirates 20\n"
                          "ready btnSpin\ntap Stake/Lines/Minus\ntap backButton\nwait ZQSCategory\ngone ZQSGame\n"
                          "server \"offers 3000\"\ntap slots_gusar\nwait SlotsGusar 20\nexpect Info \"points won\""),
              "");
    const ZQWSlot& slot = *machine();
    // Copied while the server still holds back its next offer, since the running free games will
    // change the text.
    const std::string won = slot.m_anims->m_txtWin->text();
    ASSERT_TRUE(house.until([&] { return slot.m_modelSlot->isActionRound(); }));
    EXPECT_EQ(won, ZQ::Slot::Slots::ZQMSlotUtil::points(slot.m_modelSlot->win(), false));
    house.run(0.1);
    const auto stake = [&] {
        return slot.m_txtBet->text() + "," + slot.m_txtBetLine->text() + "," + slot.m_txtLines->text();
    };
    // The free games keep the bet of 40, won with 2 on each of 20 lines. The line fields stay
    // empty, because the player's setting is 15 lines by now and wouldn't match.
    EXPECT_EQ(stake(), "40,,");
    ASSERT_EQ(house.steps("server \"offers 0\""), "");
    ASSERT_TRUE(house.until([&] { return slot.m_btnBetMax->isEnable(); }, 300));
    // With the free games over, the shared setting counts again: 2 on each of 15 lines makes 30.
    EXPECT_EQ(stake(), "30,2,15");
}
/// 110 points can't be divided equally among 20 lines, and the next spin may be for fewer lines.
TEST_P(SlotPlayer, ReadsAllThatASymbolHasWonOnItsReels) {
    ASSERT_TRUE(enter());
    // The result is made by hand and given to the display, with a win from the expanding symbol
    // only. No spin and no server take part in it.
    const auto result = std::make_shared<ZQ::Slot::Slots::ZQMSlotSpinResult>(machine()->m_modelSlot);
    result->m_winExpanding = 110;
    machine()->m_anims->m_result = result;
    machine()->m_anims->showSymbolExpandingLines();
    EXPECT_EQ(house.steps("expect Info \"44 points won\""), "");
    // Changes the setting in the middle of the count. The sum must still end at 110. A share per
    // line rounded down to 5 would end at 100 with 20 lines.
    machine()->m_modelSlot->groupCurrentSet(1);
    EXPECT_EQ(house.steps("expect Info \"110 points won\""), "");
    // The player needn't wait until the points are counted.
    machine()->m_anims->showSymbolExpandingLines();
    house.run(0.5);
    EXPECT_EQ(house.steps("tap btnSpin"), "");
    house.run(0.5);
    EXPECT_EQ(machine()->m_anims->m_txtInfo->text(), "spin...");
}
/// The counter goes away with the result of the free games. If the server sends none, the offer of a paid spin hides
/// it, or that spin itself.
TEST_P(SlotPlayer, ReadsThatFreeGamesRun) {
    ASSERT_TRUE(enter());
    // Sends one or more offers of a turn and tells whether the counter is shown after the last.
    // The game's numbers are the same in each offer, so only the actions and what came before
    // decide. The calls build on each other, and their order matters.
    const auto counts = [&](std::initializer_list<const char*> offers) {
        for (const char* actions : offers)
            machine()->eventSend(
                ZQ::Game::ZQGameCentralizedSlot::eventTurnOffer,
                zqDataFromString(fmt::format(
                    R"(<place><game freeround="0" allround="10" mult="2"/><turn actions="{}"/></place>)", actions)));
        return machine()->m_freegames->isShow();
    };
    EXPECT_FALSE(counts({"bet"})) << "they were over when he left";
    EXPECT_TRUE(counts({"round", "15"}));
    EXPECT_FALSE(counts({"", "bet"})) << "the last one has won a bonus game";
    EXPECT_TRUE(counts({"round", "bet"}));
    machine()->spin();
    EXPECT_FALSE(machine()->m_freegames->isShow()) << "he didn't wait for their result";
}
TEST_P(SlotPlayer, ReadsTheSumOfAllFreeGames) {
    ASSERT_TRUE(enter());
    // The balance is 0, so the test also shows that free games go on without any chips.
    ASSERT_NO_FATAL_FAILURE(winFreeGames("balance 0; combination 8"));
    ASSERT_TRUE(house.until([&] { return machine()->m_modelSlot->freeroundWin() > 0; }, 20));
    // From here on nothing more is won, so the last game's own win can't be mistaken for the sum.
    ASSERT_EQ(house.steps("server \"combination 0 30\""), "");
    ASSERT_TRUE(house.until([&] { return machine()->m_modelSlot->isActionBetAfterRound() && ready(); }, 100));
    ASSERT_EQ(house.steps("expect Info \"Free Games Result\""), "");
    const auto& shown = *machine()->m_anims;
    EXPECT_NE(shown.m_txtWin->text(), "0");
    EXPECT_EQ(shown.m_txtInfo->text(), "Free Games Result: " + shown.m_txtWin->text() + " points");
}
/// The sum is also shown if the last free game wins a side game.
TEST_P(SlotPlayer, ShowsTheFreeGamesSumAfterTheLastGame) {
    ASSERT_TRUE(enter());
    ASSERT_NO_FATAL_FAILURE(winFreeGames("combination 0 30"));
    // freeround() is 0 once the free games are over, so at 1 the order for the side game comes
    // just in time for the last of them.
    ASSERT_TRUE(house.until([&] { return machine()->m_modelSlot->freeround() == 1; }, 100));
    ASSERT_EQ(house.steps("server \"bonus 15; draws 3,0,4,0,8,0\"\nwait SlotMultiRoulette 30\n"
                          "tap SlotMultiRoulette/btnSpin\ngone SlotMultiRoulette 60\n"
                          "expect Popup \"The free games are over\"\nexpect Info \"Free Games Result\""),
              "");
    EXPECT_GT(machine()->m_modelSlot->win(), 0);
    // The sum of all free games includes the side game's win, so it can't be smaller than that.
    EXPECT_GE(machine()->m_modelSlot->freeroundWin(), machine()->m_modelSlot->win());
}
/// The notices above and below the reels agree, also after a side game that has won something.
TEST_P(SlotPlayer, ReadsTheSameFreeGamesNoticeAfterAReturn) {
    ASSERT_TRUE(enter());
    ASSERT_NO_FATAL_FAILURE(winFreeGames("combination 8 10"));
    ASSERT_TRUE(house.until([&] { return machine()->m_modelSlot->freeroundWin() > 0; }, 30));
    // Three detours that make the machine build its notices anew or interrupt them: leaving and
    // returning, a lost connection and a side game.
    for (const char* away :
         {"tap backButton\nwait ZQSCategory\ngone ZQSGame\ntap slots_gusar", "server \"drop\"\ngone SlotsGusar",
          "server \"bonus 15; draws 3,0,4,0,8,0\"\nwait SlotMultiRoulette 30\ntap SlotMultiRoulette/btnSpin\n"
          "gone SlotMultiRoulette 60"}) {
        ASSERT_EQ(house.steps(std::string(away) + "\nwait SlotsGusar 40"), "");
        ASSERT_TRUE(house.until([&] { return machine()->isSpinOrStopping(); }));
        EXPECT_TRUE(machine()->m_freegames->isShow()) << away;
        EXPECT_FALSE(engine::Steps::find("Night").empty()) << away;
        const std::string& won = machine()->m_freegames->m_txtWin->text();
        // An empty text would make the comparison below nearly meaningless, since "win: " with
        // nothing after it would do.
        EXPECT_NE(won, "") << away;
        EXPECT_THAT(machine()->m_anims->m_txtInfo->text(), testing::EndsWith("win: " + won)) << away;
    }
}
TEST_P(SlotPlayer, ClosesThePayTableByBack) {
    ASSERT_TRUE(enter());
    EXPECT_EQ(house.steps("tap btnInfo\nwait Pays\nkey back\ngone Pays\nready btnSpin"), "");
    EXPECT_EQ(house.steps("tap btnInfo\nwait Pays\ntap Pays/backButton\ngone Pays\nready btnSpin"), "");
    house.run(1);  // two presses in quick succession ask whether to leave the client
    EXPECT_EQ(house.steps("key back\nwait ZQSCategory\ngone SlotsGusar"), "");
}
TEST_P(SlotPlayer, LeavesWithinRepeatedPresses) {
    ASSERT_TRUE(enter());
    ASSERT_EQ(house.steps("tap btnInfo\nwait Pays"), "");
    // Only the place is kept, because the button goes away with the pay table. The later presses
    // land on whatever is there then, and one of them leaves the machine.
    const auto back = finger::middle(*engine::Steps::find("Pays/backButton").at(0));
    for (int i = 0; i < 4; ++i) {
        engine::input().press(0, back);
        house.frame();
        engine::input().release(0, back);
        house.run(0.5);
    }
    EXPECT_EQ(house.steps("wait ZQSCategory\ngone SlotsGusar"), "");
}
/// While the pay table is open, neither "Auto" nor a game that was won goes on.
TEST_P(SlotPlayer, ReadsThePayTableWithoutATimeLimit) {
    ASSERT_TRUE(enter());
    // Counts the openings of won games on the screen, both those of side games and those of free
    // games.
    const auto plays = [&] {
        return engine::Steps::find("SlotGuests").size() + engine::Steps::find("Freegame").size();
    };
    const struct {
        const char *comes, *close;
        std::int32_t spins;
        std::size_t games;
    } cases[] = {{"combination 0", "key back", 1, 0},
                 {"bonus 0", "tap Pays/backButton", 1, 1},
                 {"bonus 14", "tap Pays/Close", 0, 1}};
    // The last two columns tell what goes on once the table is closed: how many spins begin and
    // how many openings are shown. The losing spin lets "Auto" begin the next one, "bonus 0"
    // starts a free game with its notice, and "bonus 14" opens a game without a spin.
    for (const auto& [comes, close, spins, games] : cases) {
        SCOPED_TRACE(comes);
        ASSERT_EQ(
            house.steps(fmt::format("ready btnSpin\nserver \"{}\"\ntap toggleAutospin\ntap btnInfo\nwait Pays", comes)),
            "");
        // The spin that "Auto" began before the table opened is already counted, so 15 seconds of
        // reading must not add to it.
        const std::int32_t before = machine()->m_spins;
        house.run(15);
        EXPECT_EQ(machine()->m_spins, before);
        EXPECT_EQ(plays(), 0);
        EXPECT_EQ(house.steps(fmt::format("server \"combination 0 40\"\n{}\ngone Pays 1", close)), "");
        EXPECT_TRUE(house.until([&] { return machine()->m_spins == before + spins && plays() == games; }, 2));
        if (machine()->isAutoplay()) {
            EXPECT_EQ(house.steps("tap toggleAutospin"), "");
        }
        house.until([&] { return ready(); }, 300);
    }
}
/// A spin that the player has already bought goes on below the pay table.
TEST_P(SlotPlayer, OpensThePayTableRightAfterTheHighestBet) {
    ASSERT_TRUE(enter());
    ASSERT_EQ(house.steps("server \"balance 90000000; combination 0\"\nexpect Money/Balance \"900,000\"\ntap "
                          "btnBetMax\ntap btnInfo\nwait Pays"),
              "");
    // The highest bet has been bought although the table opened right after it. It must be this
    // one spin only.
    EXPECT_EQ(machine()->m_spins, 1);
    house.run(5);
    EXPECT_EQ(house.steps("wait Pays 0\ntap Pays/Close\nready btnSpin"), "");
}
/// The server's rules hold, whatever the device has stored. If the server refuses to let the player in or to begin, the
/// way leads back to the list of machines.
TEST_P(SlotPlayer, PlaysByTheHousesRules) {
    ASSERT_EQ(house.steps("wait ZQSLobby 20"), "");
    ZQMGameConvention rules(GetParam());
    // An absurd bet is stored on the device. The machine must neither use it nor replace it, which
    // the two checks at the end tell apart.
    rules.m_bet = 100000000;
    rules.storeConvention(rules.saveConvention());
    EXPECT_EQ(house.steps("tap slots\nwait ZQSCategory\ngone ZQSLobby"), "");
    for (const char* word : {"apply_convention", "game_ready"})
        EXPECT_EQ(house.steps(fmt::format("server \"refuse {} 9001005\"\ntap slots_gusar\nwait ZQSError\ngone ZQSGame\n"
                                          "tap backButton\nwait ZQSCategory\ngone ZQSError",
                                          word)),
                  "");
    EXPECT_EQ(house.steps("tap slots_gusar\nwait SlotsGusar"), "");
    // This test walks to the machine by itself and doesn't call enter(), so machine() has to be
    // told where to look.
    view = "SlotsGusar";
    EXPECT_EQ(machine()->object().findAbove<ZQVSlotTemplate>()->m_adapterHelper()->gameBet(), 100);
    EXPECT_EQ(rules.restoreConvention()->attrInt("bet"), 100000000) << "nobody reads them, and nobody writes them";
}
/// The player must have as many chips as a double-up risks. After a loss, the win is also gone when they come back to
/// the machine.
TEST_P(SlotPlayer, DoublesTheRestOfAWin) {
    ASSERT_TRUE(enter());
    // With 99 chips the double-up is refused, and with 9,900 it is allowed. The guess "Red" loses
    // against card 1. After the loss no game is open, so leaving shows no hint, and the machine
    // must not bring the lost win back.
    EXPECT_EQ(house.steps(R"(
server "combination 8; card 1"
tap btnSpin
ready btnGamble
server "balance 9900"
expect Money/Balance "99"
tap btnGamble
expect Popup "as many chips"
server "balance 990000"
expect Money/Balance "9,900"
tap btnGamble
ready SlotRedOrBlackClassic/Red
wait SlotRedOrBlackClassic/Black/Frame
tap SlotRedOrBlackClassic/Red
gone SlotRedOrBlackClassic
tap backButton
wait ZQSCategory
gone ZQSGame
gone ResumeHint 0.1
tap slots_gusar
wait SlotsGusar 20
expect Info "No win")"),
              "");
}
TEST_P(SlotPlayer, ReadsWhereAnOpenGameWaits) {
    ASSERT_TRUE(enter());
    // The player leaves three times. With the game open, the hint names where it waits. With a
    // guess still unanswered, nothing is promised. With 24 chips the hint stays away, because the
    // machine couldn't be entered again.
    EXPECT_EQ(house.steps(R"(
server "combination 8; card 40"
tap btnSpin
ready btnGamble
tap btnGamble
ready SlotRedOrBlackClassic/Red
tap backButton
expect ResumeHint "Hussars"
gone ZQSGame
tap slots_gusar
wait SlotRedOrBlackClassic/Red 20
gone ResumeHint 0.5
# What his last guess has come to is not known yet.
ready SlotRedOrBlackClassic/Red
server "line 500"
tap SlotRedOrBlackClassic/Red
tap backButton
gone ZQSGame
gone ResumeHint 0.1
server "line 0"
tap slots_gusar
wait SlotRedOrBlackClassic/Red 20
# With so little he couldn't come back for it.
server "balance 2400"
expect Money/Balance "24"
tap backButton
gone ZQSGame
gone ResumeHint 0.1)"),
              "");
}
/// Once started, the wheels turn three times by themselves. Here they win 10 bets, 4 bets and nothing.
TEST_P(SlotPlayer, FindsTheBonusWheelsUnchangedAfterAReturn) {
    ASSERT_TRUE(enter());
    const std::int64_t bet = machine()->m_modelSlot->betCurrent();
    // Compares the sum on the wheels with an amount in the form in which the machine writes it. It
    // is false, not an error, while the wheels aren't on the screen, so it can be used for
    // waiting.
    const auto shows = [](std::int64_t chips) {
        const auto found = engine::Steps::find("SlotMultiRoulette/Won/Number");
        return !found.empty() &&
               found.front()->get<engine::Text>()->text() == ZQ::Slot::Slots::ZQMSlotUtil::points(chips, true);
    };
    ASSERT_EQ(house.steps(R"(
server "bonus 15; draws 3,1,1,2,0,0"
tap btnSpin
wait SlotMultiRoulette 30
ready SlotMultiRoulette/btnSpin
tap backButton
expect ResumeHint "game is waiting"
gone ZQSGame
tap slots_gusar
wait SlotMultiRoulette 20
ready SlotMultiRoulette/btnSpin
# What comes of this move is not known yet.
server "line 500"
tap SlotMultiRoulette/btnSpin
tap backButton
gone ZQSGame
gone ResumeHint 0.1
server "line 0"
tap slots_gusar
wait SlotMultiRoulette 20
expect SlotMultiRoulette/info "Spin 1")"),
              "");
    // The server has already settled the first turn, but the returning player must see it from the
    // start, with nothing won yet.
    EXPECT_TRUE(shows(0));
    EXPECT_TRUE(house.until([&] { return shows(10 * bet); }, 20));
    // With so few chips the player can't come back, but the game isn't paid out either.
    ASSERT_EQ(house.steps(R"(
expect SlotMultiRoulette/info "Spin 2"
server "balance 2400"
expect Money/Balance "24"
tap backButton
expect ResumeHint "once you have 25 chips"
gone ZQSGame
server "balance 990000")"),
              "");
    // The client must have heard of the new chips before the tap, or it would still go by the 24
    // it knew.
    ASSERT_TRUE(house.until([] { return ZQApplication::app()->session()->balance() == 990000; }));
    ASSERT_EQ(house.steps("tap slots_gusar\nwait SlotMultiRoulette 20\nexpect SlotMultiRoulette/info \"Spin 2\""), "");
    EXPECT_TRUE(shows(10 * bet));
    // The sum adds up over the turns: 10 bets from the first and 4 from the second make 14.
    EXPECT_TRUE(house.until([&] { return shows(14 * bet); }, 20));
    // The last spin is paid before its wheels stand still.
    EXPECT_EQ(house.steps(R"(
expect SlotMultiRoulette/info "Spin 3"
tap backButton
gone ZQSGame
gone ResumeHint 0.1)"),
              "");
}
TEST_P(SlotPlayer, ReadsThatFreeGamesWaitForChips) {
    ASSERT_TRUE(enter());
    EXPECT_EQ(house.steps(R"(
server "bonus 0"
tap btnSpin)"),
              "");
    // Waits until the machine knows of the free games, then leaves and checks the hint. The client
    // can only announce what it has been told.
    const auto leaves = [&](const char* note) {
        EXPECT_TRUE(house.until([&] { return machine() && machine()->hasFreeGames(); }, 20));
        EXPECT_EQ(house.steps(fmt::format("tap backButton\nwait ZQSCategory\n{}\ngone ZQSGame", note)), "");
    };
    leaves("expect ResumeHint \"Come back to continue\"");
    EXPECT_EQ(house.steps("tap slots_gusar\nwait SlotsGusar 20\nserver \"balance 0\""), "");
    // 2500 is the 25 chips that the hint speaks of. The test waits until the client itself knows
    // that the player has less.
    ASSERT_TRUE(house.until([] { return ZQApplication::app()->session()->balance() < 2500; }));
    leaves("expect ResumeHint \"once you have 25 chips\"");
}
TEST_P(SlotPlayer, SeesThatFreeGamesEndAuto) {
    ASSERT_TRUE(enter());
    const engine::Toggle& toggle = *machine()->m_toggleAutospin;
    const auto* look = toggle.get<engine::CanvasGroup>();
    ASSERT_TRUE(look);
    ASSERT_EQ(house.steps("server \"bonus 0\"\ntap toggleAutospin"), "");
    // The free games are won but the first hasn't begun, so the switch still looks as usual.
    ASSERT_TRUE(
        house.until([&] { return machine()->m_modelSlot->isActionRound() && !machine()->isSpinOrStopping(); }, 20));
    EXPECT_EQ(look->alpha(), 1);
    EXPECT_EQ(house.steps("server \"combination 0 10\"\ntap toggleAutospin"), "");
    house.run(0.1);
    // The switch must be both off and unusable while the free games run. Its faded look tells the
    // player so, and it comes back when they are over.
    EXPECT_FALSE(toggle.on() || toggle.usable());
    EXPECT_LT(look->alpha(), 0.5f);
    ASSERT_TRUE(house.until([&] { return ready(); }, 300));
    EXPECT_EQ(look->alpha(), 1);
}
TEST_P(SlotPlayer, EachSwitchAnswersAtOnce) {
    ASSERT_TRUE(enter());
    ASSERT_EQ(house.steps("tap backButton\nwait ZQSCategory\ngone ZQSGame\ntap slots_gusar\nwait SlotsGusar 20\n"
                          "tap toggleAutospin"),
              "");
    EXPECT_TRUE(house.until([&] { return machine()->m_spins > 0; }, 5));
    house.run(0.5);
    // The sound must be running before it is switched off, or the check after the tap would prove
    // nothing.
    EXPECT_TRUE(machine()->m_sounds->sourceFade->playing());
    EXPECT_EQ(house.steps("tap Sound"), "");
    house.run(0.05);
    EXPECT_FALSE(machine()->m_sounds->sourceFade->playing());
    EXPECT_EQ(house.steps("tap backButton\nwait ZQSCategory\ngone ZQSGame\ntap slots_gusar\nwait SlotsGusar 20"), "");
    EXPECT_FALSE(machine()->m_sounds->isOn());
    // The switch belongs to the whole client. Turned on from outside, it must reach the machine
    // that is already open.
    ZQApplication::app()->sounds()->soundSwitch(true);
    EXPECT_TRUE(machine()->m_sounds->isOn());
}
TEST_P(SlotPlayer, SparesThePhonesBatteryOnlyAtTheMachine) {
    // The platform is set before entering, because the application must exist for it and the
    // machine sets its frame rate for the visit.
    ASSERT_TRUE(house.until([] { return ZQApplication::app() && ZQApplication::app()->isOpen(); }));
    ZQApplication::app()->m_platform = "and";
    ASSERT_TRUE(enter());
    EXPECT_EQ(engine::world().frameRate(), 30);
    EXPECT_EQ(house.steps("tap backButton\ngone ZQSGame"), "");
    EXPECT_EQ(engine::world().frameRate(), -1);
}
TEST_P(SlotPlayer, FindsFilledReelsAfterAReturn) {
    ASSERT_TRUE(enter());
    ZQWSlot& slot = *machine();
    slot.m_modelSlot->m_symbolExpanding = 3;
    // The event's reels are numbered from 1, so this fills the one at the front of m_reels.
    slot.eventSend(ZQ::Slot::Slots::ZQES::eShowExpanding, 1);
    house.run(0.5);
    // The view is switched off in the middle of the filling and on again two seconds later. All
    // three rows must show the expanding symbol then, with no cell left half done.
    slot.object().setActive(false);
    house.run(2);
    slot.object().setActive(true);
    const auto* reel = dynamic_cast<const ZQVSlotReel*>(slot.m_reels.front().get());
    for (std::size_t row = 0; row < 3; ++row) EXPECT_EQ(reel->m_slots[row]->shownSprite(), slot.symbolExpanding(3));
}
/// On a tablet a machine's tile lies where the machine has the button that costs most.
TEST(Tablet, RepeatedPressesOnATileBuyNothing) {
    House house;
    house.server();
    engine::deviceInfo().width = 2048;
    engine::deviceInfo().height = 1536;
    engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
    engine::templates::find("Canvas")->clone();
    startOptions().logon = "guest";
    ASSERT_EQ(house.steps("wait ZQSLobby 20\ntap slots\nwait ZQSCategory\ngone ZQSLobby\nwait slots_mystery"), "");
    const auto slot = [] {
        const auto found = engine::Steps::find("SlotsMystery");
        return found.empty() ? nullptr : found.front()->get<ZQWSlot>();
    };
    // One point that lies on the machine's tile in the list and, once the machine is open, on the
    // button for the highest bet.
    const engine::Vec2 place{1580, 430};
    // Presses the same point every 0.25 seconds, 30 times at most. `seen` grows after each pass
    // that finds the machine open, so stopping at 5 means that at least four presses came after it
    // had appeared.
    for (int i = 0, seen = 0; i < 30 && seen < 5; ++i, seen += slot() ? 1 : 0) {
        engine::input().press(0, place);
        house.run(0.05);
        engine::input().release(0, place);
        house.run(0.2);
    }
    house.run(1);
    ASSERT_TRUE(slot());
    // Makes sure that the presses really lay on the button. Otherwise the count of 0 below would
    // say nothing about it.
    EXPECT_TRUE(slot()->m_btnBetMax->transform().bounds().contains(place));
    EXPECT_EQ(slot()->m_spins, 0);
}
INSTANTIATE_TEST_SUITE_P(Machines, SlotPlayer, testing::Values("slots_gusar"),
                         [](const auto& machine) { return machine.param; });

// Each fixture is a suite of its own, so a derived one needs its own list of machines. The
// machine's name becomes part of the test's name, for which GoogleTest takes only letters, digits
// and underscores.
INSTANTIATE_TEST_SUITE_P(Machines, QuickSlot, testing::Values("slots_gusar"),
                         [](const auto& machine) { return machine.param; });

// The robot knows no machine by name, so it can play every one that machines::all() lists.
INSTANTIATE_TEST_SUITE_P(Machines, SlotRobot, testing::ValuesIn(machines::all()),
                         [](const auto& machine) { return machine.param; });

}  // namespace
