// The slot machines' side games with players who press too fast, leave in the middle or lose the connection.
#include <random>

#include "app/StartOptions.h"
#include "app/ZQApplication.h"
#include "core/ZQData.h"
#include "engine/Animator.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Input.h"
#include "engine/Object.h"
#include "engine/Platform.h"
#include "engine/Steps.h"
#include "engine/Template.h"
#include "engine/Transform.h"
#include "game/adapters/ZQGameCentralized.h"
#include "game/table/WinWeight.h"
#include "game/table/ZQGameButton.h"
#include "localserver/Lobby.h"
#include "localserver/People.h"
#include "screens/ZQVNavigator.h"
#include "session/ZQSession.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotSpinResult.h"
#include "slots/ZQVSlotSounds.h"
#include "slots/ZQVSlotState.h"
#include "slots/ZQWSlot.h"
#include "slots/bonus/ZQVSlotBonusFreespinAndMultiOnRoulette.h"
#include "slots/bonus/ZQVSlotBonusRacegame.h"
#include "slots/bonus/ZQVSlotBonusTreasuryQuest.h"
#include "slots/bonus/ZQVSlotBonusTreasuryfind.h"
#include "slots/bonus/ZQVSlotGambleCardColor.h"
#include "tests/support/Finger.h"
#include "tests/support/House.h"
#include "tests/support/Machines.h"
#include "tests/support/Online.h"

namespace {

using namespace ZQ::Slot::Bonus;
using ZQ::Slot::Slots::ZQMSlotModel;

/// A guest at a slot machine.
struct Seated {
    // The screen's size and kind are set before the Canvas is cloned, so whatever reads them while
    // the scene is built finds the requested device. The default is a phone held upright; tests
    // about a phone held sideways pass a width larger than the height. ASSERT_ macros can't be
    // used in a constructor, so a failed entry is recorded by EXPECT_NE and the test goes on with
    // an empty machine name.
    explicit Seated(const std::string& handle, engine::Vec2 size = {1152, 2048}) {
        house.server();
        engine::deviceInfo().width = static_cast<int>(size.x);
        engine::deviceInfo().height = static_cast<int>(size.y);
        engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
        engine::templates::find("Canvas")->clone();
        startOptions().logon = "guest";
        machine = machines::enter(house, handle);
        EXPECT_NE(machine, "");
        // Steps that bring the guest back to the same machine, for tests that have left it. They
        // begin at the list of machines, so a test first taps backButton and waits until ZQSGame
        // is gone.
        tile = fmt::format("tap {}\nwait {} 20", handle, machine);
    }

    // Looks the machine up by name on every call instead of keeping a pointer, because leaving or
    // a lost connection takes the object away and coming back makes another one. Null means that
    // the machine isn't on the screen at the moment, so a pointer from an earlier call must not be
    // used across a visit to the list.
    ZQWSlot* slot() const {
        const auto found = engine::Steps::find(machine);
        return found.empty() ? nullptr : found.front()->get<ZQWSlot>();
    }
    /// The side game that is shown; null if there is none.
    SideGame* game() const {
        // Without a machine there is no game either, so tests can poll this while the player is
        // away.
        if (!slot()) return nullptr;
        // A machine holds its side games as children even when they are hidden, so finding one
        // isn't enough; isShow() picks the one that is being played.
        for (auto* one : slot()->object().findAll<SideGame>(false))
            if (one->isShow()) return one;
        return nullptr;
    }
    /// Presses whatever can be pressed, a second apart, until the game is over.
    void playOn(int seconds) {
        // Asks for the game anew each second, since it may close by itself between two presses.
        // The loop also ends when the time is used up, and then the check below it fails.
        for (int second = 0; second < seconds && game(); ++second) {
            // Takes the first control on offer. If there is none, for example during an animation,
            // the second simply passes. Press and release come without a frame between them, which
            // is the shortest tap there can be.
            const auto moves = finger::controls(game()->object().name());
            if (!moves.empty()) {
                engine::input().press(0, finger::middle(*moves.front()));
                engine::input().release(0, finger::middle(*moves.front()));
            }
            house.run(1);
        }
        EXPECT_FALSE(game());
        EXPECT_TRUE(slot());  // a move that the server refuses costs the seat
    }

    ZQ::Slot::Match3::ZQWMatch3* round() const { return machines::match3(slot()); }
    /// Waits for a match-3 round, and plays it to its end.
    void playRound() {
        // A failed ASSERT_ leaves this method but not the test that called it. A caller that must
        // stop then has to wrap the call in ASSERT_NO_FATAL_FAILURE, as the Disturbed test does.
        ASSERT_TRUE(house.until([&] { return round() != nullptr; }, 60));
        while (round()) machines::play(house, *round());
    }

    House house;
    std::string machine, tile;
};

// Steps from a resting machine to the offer to double a win. They wait for an earlier GreatWin to
// go first, so the same text can be used several times in one test. It begins and ends with a line
// break, so further steps can be appended directly. Card 40 is set for the first guess; a test
// that wants another card for the next guess sets it after the first answer.
constexpr const char* doubleUp = R"(
gone GreatWin
server "combination 8; card 40"
ready btnSpin
tap btnSpin
ready btnGamble
tap btnGamble
)";

// Red is guessed three times. The cards 40 and 39 are the aces of hearts and diamonds and win; 13
// is the ace of spades and loses. Each new guess is made as soon as Take is ready, which is the
// earliest moment for a quick player.
TEST(SideGames, ShowEveryCardToAQuickPlayer) {
    Seated seat("slots_piracyattack");
    // steps() gives back an empty string if all went through. Comparing with "" instead of testing
    // a bool puts the returned text into the failure message.
    ASSERT_EQ(seat.house.steps(std::string(doubleUp) + R"(
ready SlotRedOrBlack/Red
tap SlotRedOrBlack/Red
ready SlotRedOrBlack/Take/Button
server "card 39"
tap SlotRedOrBlack/Red
ready SlotRedOrBlack/Take/Button
server "card 13"
tap SlotRedOrBlack/Red)"),
              "");
    auto* game = dynamic_cast<ZQ::Slot::Gamble::ZQVSlotGambleCardColor*>(seat.game());
    ASSERT_TRUE(game);
    // The win falls to 0 when the answer to the losing guess is taken in. The times below count
    // from this moment, not from the tap.
    ASSERT_TRUE(seat.house.until([&] { return game->m_lastWin == 0; }, 2));
    seat.house.run(0.5);
    EXPECT_TRUE(game->m_card->object().active());  // the card that has lost can be seen
    // Now 2.2 seconds have passed since the loss, enough for the card to have moved from the table
    // to the row of earlier cards.
    seat.house.run(1.7);
    // The row has the newest card first: spades from the third guess, diamonds from the second,
    // hearts from the first. The three places that are still unused show a card's back.
    std::vector<std::string> cards;
    for (const auto& card : game->m_history) cards.push_back(card->sprite()->name);
    EXPECT_THAT(cards, testing::ElementsAre("bonus/ace_spades", "bonus/ace_diamonds", "bonus/ace_hearts", "cards/back",
                                            "cards/back", "cards/back"));
    // The machine's own sound comes back.
    EXPECT_EQ(seat.house.steps("gone SlotRedOrBlack\nready btnSpin"), "");
    // Playing alone would not prove much, because the same source could still be playing the side
    // game's music. So the clip is compared as well.
    const auto& sounds = *seat.slot()->m_sounds;
    EXPECT_TRUE(sounds.sourceDoubleLoop->playing());
    EXPECT_EQ(sounds.sourceDoubleLoop->clip, sounds.slot_loop);
}

TEST(SideGames, ShowACardThatComesLateAndTheLastOneOfASeries) {
    Seated seat("slots_piracyattack");
    // The server is told to keep silent once, so the guess below gets no answer from it. The test
    // then plays the server's part and decides itself when the answer comes.
    ASSERT_EQ(seat.house.steps(std::string(doubleUp) + "ready SlotRedOrBlack/Red\nserver \"silent times=1\""), "");
    auto* game = dynamic_cast<ZQ::Slot::Gamble::ZQVSlotGambleCardColor*>(seat.game());
    ASSERT_TRUE(game);
    // Hands an event straight to the game, as if it had come from the server, with the bonus node
    // built from text.
    const auto say = [&](const char* event, const char* bonus) { game->eventSend(event, zqDataFromString(bonus)); };
    game->onRed();
    // Three seconds without an answer are longer than the whole time a card is shown. If that time
    // were counted from the press, the late card would be gone at once.
    seat.house.run(3);
    say(ZQES::eBonusTurnMake, R"(<bonus id="2"><turn action="deal" card="40" win="800"/></bonus>)");
    // The offer holds "exit" and nothing else, so this was the last card of the series. It follows
    // the card without a pause, and must not take the card off the table.
    say(ZQES::eBonusTurnOffer, R"(<bonus id="2"><turn actions="exit" bet="800"/></bonus>)");
    seat.house.run(1.8);
    EXPECT_TRUE(game->m_card->object().active());
    EXPECT_EQ(game->m_txt_win->text(), "");  // the win can't be doubled any more
    EXPECT_EQ(game->m_txt_info->text(), game->localizable("slots.game_only_take"));
    // Together with the 1.8 seconds above this makes 2.2 since the answer, the same time after
    // which the quick player's card has moved on.
    seat.house.run(0.4);
    EXPECT_FALSE(game->m_card->object().active());
}

// Plays three gambles in one visit, and each has its own message: taking the win without a guess,
// taking it after one doubling, and taking it after two. Each doubleUp sets card 40 again, so the
// first guess on red wins each time; card 39 makes the second one win too.
TEST(SideGames, SayDoubledOnlyOfWhatWas) {
    Seated seat("slots_piracyattack");
    EXPECT_EQ(seat.house.steps(std::string(doubleUp) + R"(
ready SlotRedOrBlack/Take/Button
tap SlotRedOrBlack/Take/Button
gone SlotRedOrBlack
expect Info "points won.")" + doubleUp +
                               R"(
ready SlotRedOrBlack/Red
tap SlotRedOrBlack/Red
ready SlotRedOrBlack/Take/Button
tap SlotRedOrBlack/Take/Button
gone SlotRedOrBlack
expect Info "Doubled to ")" + doubleUp +
                               R"(
ready SlotRedOrBlack/Red
tap SlotRedOrBlack/Red
ready SlotRedOrBlack/Take/Button
server "card 39"
tap SlotRedOrBlack/Red
ready SlotRedOrBlack/Take/Button
tap SlotRedOrBlack/Take/Button
gone SlotRedOrBlack
expect Info " became ")"),
              "");
}

/// If they stayed bright on a slow connection, the press would seem to be lost.
TEST(SideGames, AreDarkFromAPressToItsAnswer) {
    // One row for each kind of control. The second control is one that can be pressed after the
    // first has been answered; an empty string means that the row has just one to try, and the
    // inner loop skips it.
    const struct {
        const char* machine;
        std::int32_t game;
        const char *first, *second;
    } cases[] = {{"slots_pirates", ZQMSlotModel::BONUS_TYPE_TREASURE, "SlotChests/Place1/Box", "SlotChests/Place2/Box"},
                 {"slots_treasuryfind", ZQMSlotModel::BONUS_TYPE_FREESPIN_MULTI, "Chests/Box1", "Tiles/Tile1"},
                 {"slots_treasuryfind", ZQMSlotModel::BONUS_TYPE_TREASURYFIND, "SlotDig/Place1/Cell", ""}};
    for (const auto& [machine, game, first, second] : cases) {
        Seated seat(machine);
        ASSERT_EQ(seat.house.steps(fmt::format("server \"bonus {}\"\ntap btnSpin\nwait {} 20", game, first)), "");
        for (const std::string control : {first, second}) {
            if (control.empty()) continue;
            SCOPED_TRACE(control);
            // The line is slowed after the control is ready and before it is tapped, so the delay
            // falls on the answer to this press. It has to outlast the 0.3 seconds below, or the
            // answer could be there before the test looks for the dark.
            ASSERT_EQ(seat.house.steps("ready " + control + "\nserver \"line 700\"\ntap " + control), "");
            // The image is looked up once, before the wait. The checks below then follow this same
            // picture, even if the control can no longer be found by its name. Dark means that its
            // red is below full.
            const engine::WeakRef<engine::Image> picture(
                engine::Steps::find(control).front()->get<ZQ::Slot::Common::ZQGameButton>()->m_image);
            const auto isDark = [&] { return picture->color().r < 1; };
            seat.house.run(0.3);
            EXPECT_TRUE(isDark());
            EXPECT_TRUE(seat.house.until([&] { return !isDark(); }, 3));
            // The line is made fast again before the next control, which otherwise would be
            // reached over the slow one.
            ASSERT_EQ(seat.house.steps("server \"line 0\""), "");
        }
    }
}

/// "Spin for 2,000", which spins at once, lies where the game had its last button.
TEST(SideGames, LeaveNoLargestStakeToASecondPress) {
    Seated seat("slots_piracyattack", {2048, 1152});
    ASSERT_EQ(seat.house.steps("server \"balance 5000000\"\n" + std::string(doubleUp) + R"(
ready SlotRedOrBlack/Red
tap SlotRedOrBlack/Red
ready SlotRedOrBlack/Take/Button)"),
              "");
    // The place is remembered as a point on the screen, because the button itself goes away with
    // the game while the thumb stays where it was.
    const engine::Vec2 take = finger::middle(*engine::Steps::find("SlotRedOrBlack/Take/Button").front());
    auto& largest = *seat.slot()->m_btnBetMax;
    const int before = seat.slot()->m_spins;
    // Presses go on through the end of the game until the stake button has been seen enabled six
    // times, or for 30 presses at most. While it stays enabled, five presses land on it: two
    // followed by a pause of 0.45 seconds and three by one of 0.9. So neither a fast rhythm nor a
    // slower one may buy a spin.
    for (int i = 0, seen = 0; i < 30 && seen < 6; ++i, seen += largest.isEnable() ? 1 : 0) {
        engine::input().press(0, take);
        engine::input().release(0, take);
        seat.house.run(seen < 3 ? 0.45 : 0.9);
    }
    seat.house.run(0.5);
    // Makes sure that the presses really met an enabled button at this place; otherwise the
    // unchanged number of spins would prove nothing.
    EXPECT_TRUE(largest.isEnable() && largest.transform().bounds().contains(take));
    EXPECT_EQ(seat.slot()->m_spins, before);
    // The server counts in hundredths of what the player sees: 1234500 is shown as 12,345. The
    // 5000000 at the start of this test are therefore 50,000.
    EXPECT_EQ(seat.house.steps("server \"balance 1234500\"\nexpect Money/Balance \"12,345\""), "");
}

/// On a phone held sideways the question's "Spin" lies over some of the machine's buttons.
TEST(SlotMachines, TakeASlippedThumbForNoAnswer) {
    Seated seat("slots_gusar", {2340, 1080});
    ASSERT_EQ(seat.house.steps("ready btnBetMax\ntap btnBetMax\nwait ZQVModalYesNo"), "");
    seat.house.run(0.5);
    // cut() gives the part that two rectangles share, here the question's "Spin" and the machine's
    // panel below it. The width is checked afterwards, since without a real overlap the test would
    // press somewhere else.
    const engine::Rect yes = engine::Steps::find("yesButton").front()->transform().bounds(),
                       both = yes.cut(seat.slot()->m_panel->transform().bounds());
    ASSERT_GT(both.width, 100);
    // Ten units inside the upper right corner of the shared part, so the point belongs to both.
    const engine::Vec2 slipped{both.right() - 10, both.top() - 10};
    // Half a second after the question has opened, a press here is still not accepted, because it
    // may have been meant for the button underneath.
    EXPECT_FALSE(engine::input().acceptsPress(slipped));
    // A player who means "Spin" presses again.
    for (int i = 0; i < 3; ++i) {
        engine::input().press(0, slipped);
        engine::input().release(0, slipped);
        seat.house.run(0.5);
    }
    // The limit of 0 means that the question has to be closed already. Exactly one spin shows both
    // sides of the rule: the repeated presses do answer in the end, and the ones left over don't
    // buy a second spin.
    EXPECT_EQ(seat.house.steps("gone ZQVModalYesNo 0"), "");
    EXPECT_EQ(seat.slot()->m_spins, 1);
}

/// "Spin" lies where the game had "Collect".
TEST(SideGames, CollectingTwiceBuysNoSpin) {
    Seated seat("slots_mystery", {1280, 800});
    ASSERT_EQ(seat.house.steps(R"(
server "combination 8; card 1"
ready btnSpin
tap btnSpin
ready btnGamble
tap btnGamble
ready SlotHighCard/Card2
tap SlotHighCard/Card2
ready SlotHighCard/No)"),
              "");
    seat.house.run(0.5);
    const engine::Rect spin = seat.slot()->m_btnSpin->transform().bounds();
    // The centre of what "Collect" and the machine's "Spin" have in common, so that one thumb that
    // doesn't move can hit both.
    const engine::Vec2 place = engine::Steps::find("SlotHighCard/No").front()->transform().bounds().cut(spin).center();
    const int before = seat.slot()->m_spins;
    // The first press collects, and 0.6 seconds later "Spin" is enabled under the thumb. The
    // second press falls on it then and must have no effect. The expectation inside the loop
    // proves that the button could have been pressed, so the unchanged count isn't due to a
    // disabled button.
    for (const double after : {0.6, 0.1}) {
        engine::input().press(0, place);
        engine::input().release(0, place);
        seat.house.run(after);
        EXPECT_TRUE(seat.slot()->m_btnSpin->isEnable() && spin.contains(place));
    }
    EXPECT_EQ(seat.slot()->m_spins, before);
}

/// "Stop" is pale as long as there is nothing to stop.
TEST(SideGames, ShowThatTheWheelsAreNotStoppedYet) {
    Seated seat("slots_piracyattack");
    ASSERT_EQ(seat.house.steps("server \"bonus 9\"\ntap btnSpin\nwait SlotFreespinWheels 20"), "");
    // The alpha is read from the group around the button's words. The pointer stays in use after
    // the tap, as the same game remains open.
    const auto* words = engine::Steps::find("SlotFreespinWheels/btnStop/Row").front()->get<engine::CanvasGroup>();
    EXPECT_LT(words->alpha(), 0.5f);
    // Once the wheels have been set turning and "Stop" can be pressed, its words must be fully
    // opaque.
    ASSERT_EQ(seat.house.steps("ready SlotFreespinWheels/btnSpin\ntap SlotFreespinWheels/btnSpin\n"
                               "ready SlotFreespinWheels/btnStop"),
              "");
    EXPECT_EQ(words->alpha(), 1);
}

/// They show the result of a move first, however soon the server answers.
TEST(SideGames, ShowWhatCameBeforeTheyGoOn) {
    {
        // Each part has its own guest and house, and the braces end one visit before the next
        // begins. In this one, the score of the first place has to be visible by the time the next
        // decision is offered.
        Seated seat("slots_treasuryfind");
        ASSERT_EQ(seat.house.steps("server \"bonus 8\"\ntap btnSpin\nwait SlotDig 20\nready SlotDig/Place1/Cell\n"
                                   "tap SlotDig/Place1/Cell\nready SlotDig/Decline"),
                  "");
        EXPECT_TRUE(dynamic_cast<ZQVSlotBonusTreasuryfind&>(*seat.game()).m_scores.front()->object().active());
    }
    {
        Seated seat("slots_pirates");
        ASSERT_EQ(seat.house.steps(std::string(doubleUp) + "ready Colours/Red\ntap Colours/Red"), "");
        const auto& stake = dynamic_cast<ZQ::Slot::Gamble::CardGamble&>(*seat.game()).m_txt_bet;
        const std::string before = stake->text();
        // The stake's text changes when the answer has been taken in. At that very moment the card
        // must already lie face up, so its cover must not be found.
        ASSERT_TRUE(seat.house.until([&] { return stake->text() != before; }));
        EXPECT_TRUE(engine::Steps::find("Card1/Cover").empty()) << "the card shows its back";
    }
    Seated seat("slots_pirates");
    ASSERT_EQ(seat.house.steps(
                  "server \"bonus 7\"\ntap btnSpin\nwait SlotRace/Throw 20\nready SlotRace/Throw\ntap SlotRace/Throw"),
              "");
    // The throw was answered without any delay set on the line, yet a second later the dice must
    // still be rolling.
    seat.house.run(1);
    EXPECT_TRUE(dynamic_cast<ZQVSlotBonusRacegame&>(*seat.game()).m_diceAnimator->playing()) << "it rolls";
}

TEST(SideGames, DarkenTheTreasureThatWasLeft) {
    Seated seat("slots_treasuryfind");
    // Two draws are fixed, so that the game goes on after the first place and ends with the
    // second, where "Collect" appears.
    ASSERT_EQ(seat.house.steps(R"(
server "bonus 8; draws 4,1"
tap btnSpin
wait SlotDig 20
ready SlotDig/Place1/Cell
tap SlotDig/Place1/Cell
ready SlotDig/Decline)"),
              "");
    auto* game = dynamic_cast<ZQVSlotBonusTreasuryfind*>(seat.game());
    ASSERT_TRUE(game);
    // Follows the picture of the first place, which is the treasure that the player declines. Its
    // red is 1 while it can still be taken.
    const auto light = [&] { return game->m_treasureImage.front()->color().r; };
    EXPECT_EQ(light(), 1);
    ASSERT_EQ(seat.house.steps("tap SlotDig/Decline\nready SlotDig/Place2/Cell"), "");
    EXPECT_LT(light(), 1);
    // Opening the second place must not light the first one up again, so it is checked once more
    // at the end of the game.
    ASSERT_EQ(seat.house.steps("tap SlotDig/Place2/Cell\nready SlotDig/Collect"), "");
    EXPECT_LT(light(), 1);
}

/// The light of free games says that a spin costs nothing, but the player may buy the next spin as soon as the last
/// free game is over.
TEST(SideGames, LeaveNoLightOfFreeGamesOverOnesThatCost) {
    Seated seat("slots_mystery");
    const auto shown = [](const char* name) { return !engine::Steps::find(name).empty(); };
    // The combination is set when the night has already fallen, so it applies to the free games
    // and not to the spin that won them.
    ASSERT_EQ(seat.house.steps("server \"bonus 12; draws 0\"\nready btnSpin\ntap btnSpin\nwait Night 60\n"
                               "server \"combination 9 9\""),
              "");
    // An enabled "Spin" marks the end of the last free game. The light may stay for a moment: it
    // is still there after 2.5 seconds and has to be gone after 3.5.
    ASSERT_TRUE(seat.house.until([&] { return seat.slot()->m_btnSpin->isEnable(); }, 200));
    seat.house.run(2.5);
    EXPECT_TRUE(shown("Night"));
    seat.house.run(1);
    EXPECT_FALSE(shown("Night"));
    EXPECT_TRUE(shown("Freegame")) << "it still shows its wins";
}

/// A press leads from the last free game to the result of all, also while the wins of that game are still being
/// counted.
TEST(SideGames, KeepSayingWhatAllFreeGamesHaveWon) {
    Seated seat("slots_paradise");
    ASSERT_EQ(seat.house.steps("server \"balance 5000000; bonus 12; draws 1\"\ntap btnSpin\n"
                               "ready SlotSymbolWheel/btnSpin\nserver \"combination 6 40\"\n"
                               "tap SlotSymbolWheel/btnSpin"),
              "");
    const ZQMSlotModel& model = *seat.slot()->m_modelSlot;
    // Both are needed: the model says that the next move is a bet after the round, and the button
    // says that the player can already press.
    ASSERT_TRUE(
        seat.house.until([&] { return model.isActionBetAfterRound() && seat.slot()->m_btnSpin->isEnable(); }, 300));
    // Without an expanding win there would be nothing left to count, and the press below would not
    // interrupt anything.
    ASSERT_GT(model.result()->winExpanding(), 0);
    // The tap comes while GreatWin is still shown. "Result" has to appear at once, and a second
    // later the counting must not have written over it.
    ASSERT_EQ(seat.house.steps("wait GreatWin 20\ntap btnSpin\nexpect Info \"Result\""), "");
    seat.house.run(1);
    EXPECT_EQ(seat.house.steps("expect Info \"Result\""), "");
}
/// The sign is larger, the more the win means to the player, and the win isn't shown again afterwards.
TEST(SideGames, ShowHowMuchTheyHaveWon) {
    Seated seat("slots_treasuryfind");
    float last = 0;
    // The draw stays the same while the balance shrinks from 100,000 to 200, so the same kind of
    // find means more to the player each time. The two zeros in the format turn the shown amount
    // into the server's hundredths.
    for (const int chips : {100'000, 2'000, 200}) {
        ASSERT_EQ(seat.house.steps(fmt::format("server \"balance {}00; bonus 8; draws 1\"\nready btnSpin\ntap btnSpin\n"
                                               "wait SlotDig 20\nready SlotDig/Place1/Cell\ntap SlotDig/Place1/Cell\n"
                                               "ready SlotDig/Collect\ntap SlotDig/Collect\nwait SlotDig/gameover",
                                               chips)),
                  "");
        const auto& sign = *dynamic_cast<ZQVSlotBonusTreasuryfind*>(seat.game())->m_gameover;
        // Strictly larger than in the pass before; the first pass is compared with 0. The
        // celebration is expected at a balance of 200 and at neither of the larger ones.
        EXPECT_GT(sign.transform().scale().x, last) << chips;
        EXPECT_EQ(engine::Steps::find("SlotDig/Celebration").empty(), chips > 200);
        last = sign.transform().scale().x;
        ASSERT_EQ(seat.house.steps("gone SlotDig\nexpect Info \"points won\""), "");
        EXPECT_TRUE(engine::Steps::find("GreatWin").empty());
        EXPECT_TRUE(engine::Steps::find("Celebration").empty());
    }
}
TEST(SideGames, KeepASumBesideTheMapInTheWindow) {
    Seated seat("slots_pirates");
    // A huge balance and the largest stake make the sum as long as a number can reasonably get,
    // which is what could push it over the window's edge.
    ASSERT_EQ(seat.house.steps("server \"balance 1000000000; bonus 7; draws 5,5\"\ntap btnBetMax"), "");
    for (int stop = 0; stop < 2; ++stop) {  // at the right edge, then at the left
        ASSERT_EQ(
            seat.house.steps("ready SlotRace/Throw\ntap SlotRace/Throw\ngone SlotRace/Throw\nwait SlotRace/Score 20"),
            "");
        seat.house.run(0.6);
        const auto& sum = *dynamic_cast<ZQVSlotBonusRacegame*>(seat.game())->m_score;
        const engine::Rect place = sum.transform().bounds(), window = seat.game()->transform().bounds();
        // The text can be wider than its box, so the box's bounds don't tell where it ends. Half
        // the measured width is scaled from the box's own units to the screen's: a text of 300 in
        // a box of 200 that covers 100 on the screen reaches 75 to each side.
        const float half = sum.measure({}).x / 2 * place.width / sum.transform().width();
        EXPECT_GT(place.center().x - half, window.x) << sum.text();
        EXPECT_LT(place.center().x + half, window.right()) << sum.text();
    }
}
/// The round's own window has already shown the sum. Only a great win could be shown again, so this plays until one
/// comes.
TEST(SideGames, ShowTheSumOfAMatch3RoundOnce) {
    Seated seat("slots_paradise");
    const auto& model = *seat.slot()->m_modelSlot;
    float weight = 0;
    // The wins of a round aren't fixed, so up to 20 rounds are played until one weighs more than
    // Great. Every round is checked on the way.
    for (int rounds = 0; rounds < 20 && weight <= winWeight::Great; ++rounds) {
        ASSERT_EQ(seat.house.steps("server \"balance 20000; bonus 19\"\nready btnSpin\ntap btnSpin"), "");
        seat.playRound();
        ASSERT_EQ(seat.house.steps("expect Info \"points won\""), "");
        weight = model.weight(model.win());
        EXPECT_TRUE(engine::Steps::find("GreatWin").empty()) << model.win();
    }
    // Fails if no round was great enough, because then the missing GreatWin would say nothing
    // about the rule.
    EXPECT_GT(weight, winWeight::Great);
}
TEST(SideGames, LeaveWhatWasFoundAsItWas) {
    Seated seat("slots_treasuryfind");
    ASSERT_EQ(seat.house.steps("server \"bonus 8; draws 4,1,2\"\ntap btnSpin\nwait SlotDig 20"), "");
    // Describes all visible treasures by picture and size in one string, so a single comparison
    // notices one that is missing, added, swapped or scaled. Two decimals keep tiny differences in
    // the scale out of it. The game is looked up on each call, since every visit brings another
    // object.
    const auto found = [&] {
        std::string names;
        for (const auto& treasure : dynamic_cast<ZQVSlotBonusTreasuryfind*>(seat.game())->m_treasureImage)
            if (treasure->object().active())
                names += fmt::format("{} {:.2f} ", treasure->sprite()->name, treasure->transform().scale().x);
        return names;
    };
    for (int place = 1; place <= 2; ++place) {
        ASSERT_EQ(seat.house.steps(fmt::format("ready SlotDig/Place{0}/Cell\ntap SlotDig/Place{0}/Cell\n"
                                               "ready SlotDig/Decline",
                                               place)),
                  "");
        // Lets the animation of the find come to rest. A size taken in the middle of it could not
        // be compared with the one after a return.
        seat.house.run(1);
        const std::string before = found();
        // Four returns in a row, because a small change on each visit, such as a scale applied
        // again, would add up. Afterwards the find is declined and the same is tried with two
        // places open.
        for (int visit = 0; visit < 4; ++visit) {
            ASSERT_EQ(seat.house.steps("tap backButton\nwait ZQSCategory\ngone ZQSGame\n" + seat.tile +
                                       "\nready SlotDig/Decline"),
                      "");
            EXPECT_EQ(found(), before);
        }
        ASSERT_EQ(seat.house.steps("tap SlotDig/Decline"), "");
    }
}

TEST(SideGames, LeaveTheWrecksOfShipsThatWereHit) {
    Seated seat("slots_piracyattack");
    ASSERT_EQ(seat.house.steps("server \"bonus 13; draws 1\"\ntap btnSpin\nwait SlotCannon 30\n"
                               "ready SlotCannon/Place1/Ship\ntap SlotCannon/Place1/Ship\nwait SlotCannon/Place1/Win"),
              "");
    // Tells whether the first ship's animation is visible and at what height, and checks on the
    // way that the second ship has none yet. EXPECT_ is used because ASSERT_ can't leave a lambda
    // that returns a value.
    const auto wreck = [&] {
        const auto& all = dynamic_cast<ZQVSlotBonusTreasuryQuest*>(seat.game())->m_buttonsAnim;
        EXPECT_FALSE(all[1]->object().active());
        return std::pair(all[0]->object().active(), all[0]->object().transform().bounds().center().y);
    };
    const auto before = wreck();
    EXPECT_TRUE(before.first);
    // Waiting for the second ship means that the game has been restored and is ready for the next
    // shot before the wreck is compared.
    ASSERT_EQ(seat.house.steps("tap backButton\nwait ZQSCategory\ngone ZQSGame\n" + seat.tile +
                               "\nready SlotCannon/Place2/Ship"),
              "");
    EXPECT_EQ(wreck(), before);
}

TEST(SideGames, WriteForPeopleWhereverTheShipSails) {
    Seated seat("slots_pirates");
    ASSERT_EQ(seat.house.steps(R"(
server "bonus 7; draws 6"
tap btnSpin
wait SlotRace/Throw 20
ready SlotRace/Throw
tap SlotRace/Throw
wait SlotRace/Score 20)"),
              "");
    seat.house.run(1);
    const auto* race = dynamic_cast<ZQVSlotBonusRacegame*>(seat.game());
    ASSERT_TRUE(race);
    // A condition for the check that follows: at this stop the ship is mirrored, so anything that
    // took over its scale would be mirrored too.
    EXPECT_LT(race->m_chip->transform().scale().x, 0);
    const engine::Transform& score = race->m_score->transform();
    // The score's own x axis must still point to the right on the screen, whatever its parents do.
    // Looking at its local scale alone would miss a mirrored parent.
    EXPECT_GT(score.worldPoint({1, 0, 0}).x, score.worldPoint({0, 0, 0}).x);
}

TEST(SideGames, AimTheCannonWhereverItStands) {
    Seated seat("slots_piracyattack", {2048, 1152});
    ASSERT_EQ(seat.house.steps("server \"bonus 13\"\ntap btnSpin\nwait SlotCannon 20\nready SlotCannon/Place1/Ship"),
              "");
    auto* game = dynamic_cast<ZQVSlotBonusTreasuryQuest*>(seat.game());
    ASSERT_TRUE(game);
    // The first and the fourth ship have to draw the aim to different sides of 6. The look comes
    // 0.1 seconds after each press, when the aim must already have turned.
    EXPECT_EQ(seat.house.steps("tap SlotCannon/Place1/Ship"), "");
    seat.house.run(0.1);
    EXPECT_GT(game->m_mousePos, 6);
    EXPECT_EQ(seat.house.steps("ready SlotCannon/Place4/Ship\ntap SlotCannon/Place4/Ship"), "");
    seat.house.run(0.1);
    EXPECT_LT(game->m_mousePos, 6);
}

/// The client makes the last move by itself as soon as it is offered.
TEST(SideGames, AreNotSaidToWaitWhileTheyEnd) {
    Seated seat("slots_piracyattack");
    ASSERT_EQ(seat.house.steps("server \"bonus 13\"\ntap btnSpin\nwait SlotCannon 30"), "");
    // The offers after the first three ships come at once. The one after the fourth is delayed, so
    // the test can catch the moment when "end" arrives and leave the machine right then.
    for (int ship = 1; ship <= 4; ++ship)
        ASSERT_EQ(seat.house.steps(fmt::format("ready SlotCannon/Place{0}/Ship\nserver \"offers {1}\"\n"
                                               "tap SlotCannon/Place{0}/Ship",
                                               ship, ship < 4 ? 0 : 4000)),
                  "");
    // From here on the player has nothing left to do in this game, so no ResumeHint may appear on
    // leaving.
    ASSERT_TRUE(seat.house.until([&] { return seat.game()->m_actions == "end"; }));
    EXPECT_EQ(seat.house.steps("tap backButton\ngone ZQSGame\ngone ResumeHint 0.1"), "");
}

/// Also before the game begins, and when the server refuses a move, which ends the visit to the machine.
TEST(SideGames, AreSaidToWaitOnceTheyAreWon) {
    Seated seat("slots_piracyattack");
    ASSERT_EQ(seat.house.steps("server \"bonus 13\"\ntap btnSpin"), "");
    // The bonus is already known to the model and the reels have stopped, but no step has waited
    // for the game to open. Leaving now covers a game that is won and not yet begun.
    ASSERT_TRUE(seat.house.until(
        [&] { return seat.slot()->m_modelSlot->isActionBonus(0) && !seat.slot()->isSpinOrStopping(); }, 20));
    // The hint has to appear on leaving, go once the player is back and the first ship is ready,
    // and come again when the refused move has ended the visit.
    EXPECT_EQ(seat.house.steps("tap backButton\nexpect ResumeHint \"game is waiting\"\ngone ZQSGame\n" + seat.tile + R"(
expect Info "Bonus!"
ready SlotCannon/Place1/Ship
gone ResumeHint
server "refuse turn_make 9001005"
tap SlotCannon/Place1/Ship
gone ZQSGame
expect ResumeHint "game is waiting")"),
              "");
}

TEST(SlotMachines, GiveTheirReelsTheRoomOfAPad) {
    Seated seat("slots_gusar", {2048, 1536});
    const engine::Rect reels = engine::Steps::find("Cabinet/Window").front()->transform().bounds(),
                       spin = seat.slot()->m_btnSpin->transform().bounds();
    // Of the width of 2048 the reels must take more than 1228.
    EXPECT_GT(reels.width, 0.6f * 2048);
    EXPECT_GT(spin.width, 200);
    ASSERT_EQ(seat.house.steps("tap btnInfo\nwait Pays/Close"), "");
    const auto bounds = [](const char* name) { return engine::Steps::find(name).front()->transform().bounds(); };
    // The table of wins is checked on the same screen: a text there must not run under the button
    // that closes it.
    EXPECT_FALSE(bounds("Pays/Wild/Text").overlaps(bounds("Pays/Close")));
}

/// A player who presses on where the tile was may mean the machine's "Spin" there. "Auto" or "Spin for 2,000" there
/// would be pressed blindly, so those presses don't count.
TEST(SlotMachines, AcceptRepeatedPressesOnTheirTile) {
    Seated seat("slots_mystery", {2340, 1080});
    const auto bounds = [](const char* name) { return engine::Steps::find(name).front()->transform().bounds(); };
    for (const char* button : {"btnSpin", "toggleAutospin", "btnBetMax"}) {
        // Taken before leaving, because the button can't be looked up once the machine is gone.
        const engine::Rect there = bounds(button);
        ASSERT_EQ(seat.house.steps("server \"combination 0\"\ntap backButton\nwait ZQSCategory\ngone ZQSGame"), "");
        seat.house.run(3);
        // The part of the tile that lies where the button was. A thumb pressing here hits the tile
        // first and then, once the machine is open, the button.
        const engine::Rect both = bounds("slots_mystery").cut(there);
        ASSERT_GT(both.width, 20);
        for (int i = 0; i < 5; ++i) {
            engine::input().press(0, both.center());
            engine::input().release(0, both.center());
            seat.house.run(0.5);
        }
        ASSERT_TRUE(seat.slot());
        // The count starts anew with each visit, or the second and third button would inherit the
        // spin of the first. std::string makes this a comparison of texts; two char pointers would
        // compare addresses.
        EXPECT_EQ(seat.slot()->m_spins > 0, button == std::string("btnSpin"));
        // Waits until the spin bought in this pass is over, so that the next pass starts from a
        // resting machine.
        ASSERT_EQ(seat.house.steps("ready btnSpin"), "");
    }
}

/// A game comes to its end even if its template lacks a part that would move.
TEST(SideGames, EndWithoutWhatWouldMove) {
    // Each row names a machine, the id of one of its games and the field of that game that is to
    // lose its moving part.
    const struct {
        const char* machine;
        std::int32_t game;
        const char* part;
    } cases[] = {{"slots_piracyattack", ZQMSlotModel::BONUS_TREASURY_QUEST, "m_ball"},
                 {"slots_mystery", ZQMSlotModel::BONUS_TYPE_EXPANDING, "m_animator"},
                 {"slots_treasuryfind", ZQMSlotModel::BONUS_TYPE_FREESPIN_MULTI, "m_multipliersAnimators"},
                 {"slots_treasuryfind", ZQMSlotModel::BONUS_TYPE_TREASURYFIND, "m_scores"}};
    for (const auto& [machine, id, part] : cases) {
        SCOPED_TRACE(part);
        Seated seat(machine);
        for (auto* game : seat.slot()->object().findAll<SideGame>()) {
            // Fields are found by name through the class information. Games with another id, and
            // classes that don't have the field, are left as they are.
            const engine::FieldInfo* field = game->m_id == id ? game->classInfo().field(part) : nullptr;
            if (!field) continue;
            field->clear(*game);
            // The field isn't left null: it is bound to a new object that has the right name and,
            // if the field asks for a component, a bare one of that kind. So the game's code runs
            // as usual but meets something with no content. The parent is inactive, which keeps
            // the new object out of the picture.
            engine::Object* hidden = engine::Object::make("stand-ins", &game->object());
            hidden->setActive(false);
            engine::Object* standIn = engine::Object::make(part, hidden);
            if (field->kind()) standIn->add(*engine::ClassInfo::of(*field->kind()));
            field->bind(*game, standIn);
        }
        ASSERT_EQ(seat.house.steps(fmt::format("server \"bonus {}\"\ntap btnSpin", id)), "");
        ASSERT_TRUE(seat.house.until([&] { return seat.game(); }, 30));
        // Passes if the game closes within 90 seconds and the seat is kept, although nothing on
        // the bare part can report that a movement is over.
        seat.playOn(90);
    }
}

/// A game's animations may be over before its next move is offered.
TEST(SideGames, EndWhenOffersAreLate) {
    const std::pair<const char*, std::int32_t> cases[] = {{"slots_mystery", ZQMSlotModel::BONUS_RGB},
                                                          {"slots_pirates", ZQMSlotModel::BONUS_TYPE_RACEGAME},
                                                          {"slots_snowqueen", ZQMSlotModel::BONUS_TYPE_FREESPIN_MULTI}};
    for (const auto& [machine, id] : cases) {
        SCOPED_TRACE(machine);
        Seated seat(machine);
        // The offers are delayed only after the spin has begun, which "gone btnSpin" shows. The
        // delay is then in force for the moves of the game itself.
        const std::string spin = fmt::format("server \"bonus {}\"\ntap btnSpin\ngone btnSpin\n", id);
        ASSERT_EQ(seat.house.steps(spin + "server \"offers 9000\""), "");
        ASSERT_TRUE(seat.house.until([&] { return seat.game(); }, 30));
        seat.playOn(90);
    }
}

/// A match-3 round is over a few seconds after its last move. Whatever comes next begins with the next offer.
TEST(SideGames, GoOnAfterAMatch3RoundThoughTheOfferIsLate) {
    Seated seat("slots_paradise");
    // The round is first won by a spin that was paid for, then by a free game, where the machine
    // has to go on with the remaining free games instead of coming to rest.
    for (const bool free : {false, true}) {
        SCOPED_TRACE(free);
        const auto rests = [&] { return seat.slot()->m_btnSpin->isEnable(); };
        ASSERT_EQ(seat.house.steps(free ? "server \"bonus 12; draws 8\"\ntap btnSpin\nready SlotSymbolWheel/btnSpin\n"
                                          "tap SlotSymbolWheel/btnSpin\ngone SlotSymbolWheel 30\nserver \"bonus 19\""
                                        : "server \"bonus 19\"\ntap btnSpin"),
                  "");
        ASSERT_TRUE(seat.house.until([&] { return seat.round() != nullptr; }, 60));
        // Set while the round is on the screen. The offer that follows the round's last move is
        // then held back long after the round has closed.
        ASSERT_EQ(seat.house.steps("server \"combination 0 40; offers 60000\""), "");
        seat.playRound();
        // The round is over but the next offer is still out, so the machine must not let the
        // player spin yet.
        EXPECT_FALSE(rests());
        ASSERT_EQ(seat.house.steps("server \"offers 0\""), "");
        // With the offer there, the machine has to play whatever free games are left by itself;
        // freeround() of 0 shows that none is pending.
        EXPECT_TRUE(seat.house.until(rests, 200));
        EXPECT_EQ(seat.slot()->m_modelSlot->freeround(), 0);
    }
}

/// One spin can win two games. The second begins after the first, and free games after both.
TEST(SideGames, BeginOneAfterAnother) {
    // The games are listed in the order in which the server names them, and the views in the order
    // in which they have to open. The two orders differ where free games are won together with
    // another game: in the first row "12 19" the wheel that belongs to 12 still opens first, and
    // in the second it follows Match3.
    const struct {
        const char *machine, *games, *views[2];
    } cases[] = {{"slots_paradise", "12 19", {"SlotSymbolWheel", "Match3"}},
                 {"slots_paradise", "19 12", {"Match3", "SlotSymbolWheel"}},
                 {"slots_pirates", "7 3", {"SlotRace", "SlotChests"}},
                 {"slots_snowqueen", "12 9", {"Lightning", "SlotFreespinWheelsUneven"}}};
    for (const auto& [machine, games, views] : cases) {
        SCOPED_TRACE(fmt::format("{} {}", machine, games));
        Seated seat(machine);
        ASSERT_EQ(seat.house.steps(fmt::format("server \"bonus {}\"\ntap btnSpin", games)), "");
        for (const char* view : views) {
            // The combination for the free games is set once a view is open, so it can't replace
            // the result of the spin that won both games.
            ASSERT_EQ(seat.house.steps(fmt::format("wait {} 30\nserver \"combination 0 60\"", view)), "");
            // A match-3 round isn't a SideGame, so game() doesn't see it and playOn() would report
            // success at once. It needs its own way of playing.
            seat.round() ? seat.playRound() : seat.playOn(90);
        }
        EXPECT_TRUE(seat.house.until([&] { return seat.slot()->m_btnSpin->isEnable(); }, 300));
        EXPECT_EQ(seat.slot()->m_modelSlot->freeround(), 0);
    }
}

/// A game that was left in the middle may reach its end twice. The second time it must not ask the server for anything.
TEST(SideGames, EndOnceThoughOffersAreLate) {
    Seated seat("slots_piracyattack");
    ASSERT_EQ(seat.house.steps("server \"bonus 9\"\ntap btnSpin\ngone btnSpin\nserver \"offers 5000\""), "");
    ASSERT_TRUE(seat.house.until([&] { return seat.game(); }, 30));
    // Long enough for the delayed offer to arrive and the game to get going before the player
    // leaves it.
    seat.house.run(7);
    ASSERT_EQ(seat.house.steps("tap backButton\nwait ZQSCategory\ngone ZQSGame\nserver \"offers 12000\"\n" + seat.tile),
              "");
    ASSERT_TRUE(seat.house.until([&] { return seat.game(); }, 30));
    // Listens from the second visit on. An error while leaving the first one would not be counted.
    EventRecorder recorder;
    recorder.listen(ZQGameCentralizedSlot::eventTurnError);
    const auto* wheels = dynamic_cast<ZQVSlotBonusFreespinAndMultiOnRoulette*>(seat.game());
    // A win on the wheel without any press by the test shows that the wheels have turned by
    // themselves.
    ASSERT_TRUE(wheels && seat.house.until([&] { return wheels->m_winMulty > 0; }));
    EXPECT_FALSE(wheels->m_btnSpin->isEnable());  // they turn by themselves, and once
    seat.playOn(120);
    // Longer than the delay of the offers, so that the reply to a superfluous request would have
    // arrived before the recorder is read.
    seat.house.run(15);
    EXPECT_THAT(recorder.take(), testing::IsEmpty());
}

/// Offers every move of a side game twice, as a server may do for a player who has come back.
struct Echo : ZQObject {
    explicit Echo(localserver::Server& server) : server(server) {
        eventSign(ZQGameCentralizedSlot::eventTurnOffer, &Echo::hear);
    }
    void hear(ZQEvent& e) {
        const auto* place = e.m_data.as<ZQData>();
        // The repeated offer comes back through this same handler, so the flag lets every second
        // one pass without an echo; otherwise the echo would answer itself forever. First offer:
        // the old value is false, the offer is sent again and the flag is true. Its echo: the old
        // value is true, nothing is sent and the flag is false again. Offers that aren't for a
        // bonus are sorted out first and don't touch the flag.
        if (!place->isNode("bonus") || std::exchange(isSecond, !isSecond)) return;
        const std::int32_t user = ZQApplication::app()->session()->m_user;
        // The server knows the guest's table as text, while the lobby wants a number; its path is
        // needed to address the push.
        const std::string& table = server.service<localserver::People>().find(user)->table;
        server.control(fmt::format(R"(push {}/turn_offer <users><user id="{}">{}</user></users>)",
                                   server.service<localserver::Lobby>().table(std::stoi(table))->path(), user,
                                   place->toString()));
    }
    // A reference, so the server has to outlive the Echo. In the test the Echo is declared after
    // the guest whose house owns the server, and is therefore destroyed first.
    localserver::Server& server;
    bool isSecond = false;
};

struct Disturbed : testing::TestWithParam<std::string> {};

/// Each game comes to its end even if the player presses twice, is offered a move twice, opens another scene over it,
/// loses the connection or leaves.
TEST_P(Disturbed, EndsEachOfItsGames) {
    Seated seat(GetParam());
    House& house = seat.house;
    const Echo echo(house.server());
    // A fixed seed gives the same order of moves and disturbances on each run, so a failure can be
    // repeated.
    std::mt19937 luck{11};
    std::vector<std::int32_t> games;
    // Match-3 rounds are left out because they aren't side games in the sense of game(). They can
    // still turn up during free games, and the loop below plays them then.
    for (const auto& game : seat.slot()->m_modelSlot->bonusParams())
        if (game->id() != ZQMSlotModel::BONUS_TYPE_MATCH3 && game->id() != ZQMSlotModel::GAMBLE_TYPE_MATCH3)
            games.push_back(game->id());
    // A diary of what was done to the current game. It is printed with every failure and starts
    // afresh with each new game.
    std::string done;
    // Every game is begun six times. A pass through the loop does one thing: play a round, begin a
    // game, disturb it or press a control. So the count goes up where a game begins and not in the
    // loop's head.
    for (std::size_t begun = 0; begun < 6 * games.size();) {
        // A free game may win another one. The sum of all comes after the last one's lines.
        const auto rests = [&] {
            const auto* slot = seat.slot();
            return slot && !seat.game() && slot->m_btnBetMax->isEnable() && !slot->m_state->isAnimActive() &&
                   !slot->m_state->isWinNone();
        };
        ASSERT_TRUE(house.until([&] { return seat.game() || seat.round() || rests(); }, 300)) << done;
        if (seat.round()) {  // a free game may win one
            ASSERT_NO_FATAL_FAILURE(seat.playRound()) << done;
            continue;
        }
        if (rests()) {
            // Goes through the games in turn: with three of them, the counts 0 to 5 give 0, 1, 2,
            // 0, 1, 2.
            const std::int32_t id = games[begun++ % games.size()];
            done = fmt::format("game {}:", id);
            const std::string spin = fmt::format("gone GreatWin\nserver \"bonus {}\"\ntap btnSpin\ngone btnSpin", id);
            // A gamble can't be ordered from the server like a bonus; it needs a win first, which
            // doubleUp provides.
            ASSERT_EQ(house.steps(ZQMSlotModel::isGambleID(id) ? doubleUp : spin), "") << done;
            continue;
        }
        // Each press or idle pass adds to the diary, so its length also ends the test if a game
        // keeps offering moves and never finishes.
        ASSERT_LT(done.size(), 4000u) << done;
        // Between 0 and 1.4 seconds, so that moves fall before, into and after the animations.
        house.run(static_cast<double>(luck() % 15) / 10);
        const auto disturbance = luck() % 40;
        // The game may have ended during the wait above. Then the next pass decides anew what to
        // do.
        if (!seat.game()) continue;
        // Of 40 possible values one opens another scene, one drops the connection and one leaves.
        // The other 37 play on, so a game usually gets through several moves between two
        // disturbances.
        if (disturbance == 0) {
            done += " covered";
            ZQApplication::app()->navigator()->gotoScene("ZQSCommunication");
            ASSERT_EQ(house.steps("wait ZQSCommunication"), "") << done;
            house.run(1 + static_cast<double>(luck() % 8));
            ASSERT_EQ(house.steps("key back\ngone ZQSCommunication"), "") << done;
        } else if (disturbance == 1) {
            done += " drop";
            // After the drop the machine has to disappear and then come back without any help from
            // the player.
            ASSERT_EQ(house.steps(fmt::format("server \"drop\"\ngone {0}\nwait {0} 40", seat.machine)), "") << done;
        } else if (disturbance == 2) {
            done += " leave";
            ASSERT_EQ(house.steps("tap backButton\nwait ZQSCategory\ngone ZQSGame\n" + seat.tile), "") << done;
        } else if (const auto moves = finger::controls(seat.game()->object().name()); !moves.empty()) {
            engine::Object& chosen = *moves[luck() % moves.size()];
            done += " " + chosen.parent()->name() + "/" + chosen.name();
            // The point is kept because the control may be gone after the first press; the second
            // one then falls on whatever lies there.
            const engine::Vec2 at = finger::middle(chosen);
            // Starting at 0 gives two presses, starting at 1 gives one. Four times out of five the
            // finger is down for 0.05 seconds, otherwise for 2, during which the game goes on
            // under it.
            for (unsigned press = luck() % 2; press < 2; ++press) {
                engine::input().press(0, at);
                house.run(luck() % 5 ? 0.05 : 2);
                engine::input().release(0, at);
            }
        } else {
            // Nothing can be pressed right now. The dot records the idle pass and counts towards
            // the limit of the diary.
            done += ".";
        }
    }
}

// Makes one test for each machine and names it after the handle, so a failure shows the machine at
// once. GoogleTest accepts letters, digits and underscores in such names, and each name may occur
// once.
INSTANTIATE_TEST_SUITE_P(Machines, Disturbed, testing::ValuesIn(machines::all()),
                         [](const auto& machine) { return machine.param; });

}  // namespace
