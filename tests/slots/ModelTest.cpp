// Tests the model of a machine: its description, the bet, what the server offers and what a spin has brought.
#include <fstream>

#include "core/ZQEvent.h"
#include "core/ZQLocalizator.h"
#include "game/adapters/ZQGameCentralized.h"
#include "game/table/LastStake.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotUtil.h"
#include "slots/ZQWSlot.h"
#include "tests/support/Online.h"

namespace {

using namespace ZQ::Slot::Slots;
using Adapter = ZQ::Game::ZQGameCentralizedSlot;

/// Five reels of three rows, five lines and the whole window; 7 is wild, 8 a scatter, 9 starts game 14.
constexpr const char* machine = R"(<slot>
  <lines><view><l type="line" color="0xFFFFFF" glow="0xFF8000" thickness="6" alpha="80"/></view><cap left="-10" right="10"/>
    <coordinates><l id="1" t_1="0,1.5" t_2="5,1.5"/><l id="2" t_1="0,2.5" t_2="5,2.5" cap="left"/></coordinates></lines>
  <positions>
    <p id="1" coords="6,7,8,9,10"/><p id="2" coords="11,12,13,14,15"/><p id="3" coords="1,2,3,4,5"/>
    <p id="4" coords="14,9,4"/><p id="5" coords="1,2,3,4,5,6,7,8,9,10,11,12,13,14,15"/>
  </positions>
  <groups><g id="1" positions="1"/><g id="2" positions="1,2,3"/><g id="3" positions="1,2,3" bet="25"/></groups>
  <drums>
    <d id="1" window="3" symbols="1,2,3,7,8,9"/><d id="2" window="3" symbols="1,2,3,7,8,9"/><d id="3" window="3" symbols="1,2,3,7,8,9"/>
    <d id="4" window="3" symbols="1,2,3,7,8,9"/><d id="5" window="3" symbols="1,2,3,7,8,9"/>
  </drums>
  <symbols><s id="1"/><s id="2"/><s id="3"/><s id="7" replace="1,2,3"/><s id="8"/><s id="9"/></symbols>
  <coins><c id="1" price="1" count="1"/><c id="2" price="2" count="1"/><c id="3" price="5" count="1"/><c id="4" price="10" count="1"/></coins>
  <combinations>
    <c id="1" pay="5:0" symbols="1:3" positions="except:3"/><c id="2" pay="50:0" symbols="1:5" positions="1,2,3"/>
    <c id="3" pay="0:10:2" symbols="8:3" positions="5"/><c id="4" pay="0:0" symbols="9:3" positions="1,2,3"/>
    <c id="5" pay="0:0" symbols="3:2" positions="4" booster="3"/>
  </combinations>
  <games><g id="14" info="" combinations="4"/><g id="2" info="" combinations="except:4"/></games>
</slot>)";

// Gives each test a fresh model of the description above and plays the server's part by sending it
// events directly. Player's set-up is wrapped because a fatal failure in it would only leave that
// function, and this one would go on without a player.
struct Machine : Player {
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        model = std::make_shared<ZQMSlotModel>("slots_gusar");
        ASSERT_TRUE(model->init(xml(machine)));
    }
    static ZQDataPtr xml(const std::string& text) { return zqDataFromString(text); }
    void hear(const char* event, const std::string& text) { model->eventSend(event, xml(text)); }
    void offer(const std::string& actions) {
        hear(Adapter::eventTurnOffer, "<place id=\"1\"><turn actions=\"" + actions + "\"/></place>");
    }
    // Each answer carries a game win of 7, which counts in what is paid but not in the win of the
    // spin itself.
    void answer(const std::string& turn) {
        hear(Adapter::eventTurnRecv, "<place><game win=\"7\" bet=\"3\"/><turn>" + turn + "</turn></place>");
    }

    // Tests replace it with a new model to stand for another visit or another machine.
    std::shared_ptr<ZQMSlotModel> model;
};

TEST_F(Machine, ReadsItsDescription) {
    EXPECT_EQ(model->comb(1)->lines(), (std::vector{1, 2, 4}));  // "except" always leaves out the last position, too
    // The pays of a symbol are gathered from its combinations: three of symbol 1 come from
    // combination 1, five from combination 2.
    EXPECT_EQ(model->symbolObject(1)->pay(3), 5);
    EXPECT_EQ(model->symbolObject(1)->pay(5), 50);
    EXPECT_TRUE(model->symbolObject(7)->isWild());
    EXPECT_TRUE(model->symbolObject(8)->isScatter() && model->comb(3)->isScatter());
    EXPECT_TRUE(model->symbolObject(9)->isBonus());
    EXPECT_EQ(model->comb(4)->bonusId(), ZQMSlotModel::BONUS_FREESPIN_QUEST);
    // Two games are described, but only game 14 counts as a bonus.
    EXPECT_EQ(model->bonusParams().size(), 1u);
    EXPECT_TRUE(model->position(4)->forMultiSymbol());
    // Cells are numbered from the lowest row, rows from the top.
    EXPECT_EQ(model->windowToPair(7)->x, 2);
    // Each row has five cells, so 11 is the first of the top row, 7 is on the second reel and 5
    // ends the lowest row.
    EXPECT_EQ(model->windowToPair(11)->y, 1);
    EXPECT_EQ(model->pairToPos(5, 3), 5);
    EXPECT_EQ(model->lines()->line(1)->pointCount(), 2);
    EXPECT_TRUE(model->lines()->line(2)->isLeft());
    // Five positions are described but only two lines have coordinates; asking for another gives
    // nothing.
    EXPECT_FALSE(model->lines()->line(3));
}

// Each case spoils one thing: a missing count, an unknown symbol, position or combination, a reel
// id used twice, a point with one coordinate, a missing section, an empty number.
TEST_F(Machine, RefusesABrokenDescription) {
    for (const auto& [good, bad] :
         std::initializer_list<std::pair<const char*, const char*>>{{"symbols=\"1:3\"", "symbols=\"1\""},
                                                                    {"symbols=\"1:3\"", "symbols=\"99:3\""},
                                                                    {"positions=\"5\"", "positions=\"6\""},
                                                                    {"<d id=\"2\"", "<d id=\"1\""},
                                                                    {"combinations=\"4\"", "combinations=\"44\""},
                                                                    {"t_1=\"0,1.5\"", "t_1=\"0\""},
                                                                    {"<coins>", "<money>"},
                                                                    {"coords=\"6,7,8,9,10\"", "coords=\"6,,8\""}}) {
        // A new copy each time, so the faults don't add up. Only the first match is replaced.
        std::string text = machine;
        text.replace(text.find(good), std::string_view(good).size(), bad);
        // The closing tag has to change too, or the text would be refused as malformed XML and not
        // for its missing coins.
        if (std::string_view(bad) == "<money>") text.replace(text.find("</coins>"), 8, "</money>");
        EXPECT_FALSE(std::make_shared<ZQMSlotModel>("slots_gusar")->init(xml(text))) << bad;
    }
    EXPECT_FALSE(std::make_shared<ZQMSlotModel>("slots_gusar")->init(nullptr));
}

TEST_F(Machine, CountsTheStake) {
    EXPECT_EQ(model->groupCurrent(), 3);
    model->coinCurrentSet(2);
    // Coin 2 is worth 2: times 25 that is 50. Group 2 has no factor, so its three positions count:
    // 2 x 3 = 6.
    EXPECT_EQ(model->betCurrent(), 50);  // this group has a factor of its own
    model->groupCurrentMinus();
    EXPECT_EQ(model->betCurrent(), 6);
    // The choice is kept for the next visit.
    model = std::make_shared<ZQMSlotModel>("slots_gusar");
    ASSERT_TRUE(model->init(xml(machine)));
    EXPECT_EQ(model->groupCurrent(), 2);
    // A number beyond the last group ends at the last one.
    model->groupCurrentSet(99);
    EXPECT_EQ(model->groupCurrent(), 3);
    // Another machine has fewer groups than the one that was played last.
    std::string small = machine;
    // Cuts from the second group up to the closing tag, which leaves group 1 alone.
    small.erase(small.find("<g id=\"2\" positions"), small.find("</groups>") - small.find("<g id=\"2\" positions"));
    const auto other = std::make_shared<ZQMSlotModel>("slots_pirates");
    ASSERT_TRUE(other->init(xml(small)));
    EXPECT_EQ(other->groupCurrent(), 1);
}

TEST_F(Machine, UnderstandsWhatIsOffered) {
    offer("bet,20");
    // Nothing with id 0 was offered, so 0 asks for a game of any id.
    EXPECT_TRUE(model->isActionBet() && model->isActionGamble(0) && !model->isActionBonus(0));
    EXPECT_EQ(model->getActionGamble(), 20);
    offer("round");
    EXPECT_TRUE(model->isActionFirstRound());
    offer("bet,1");
    EXPECT_TRUE(model->isActionBetAfterRound());
    EXPECT_FALSE(model->isActionGamble(0));
    offer("bet,9");
    // A bonus in the offer comes before the next bet, even though "bet" is there as well.
    EXPECT_FALSE(model->isActionBet());
    EXPECT_EQ(model->getFirstBonusInActions(), 9);
    hear(Adapter::eventTurnOffer, "<place/>");
    // An offer without a turn clears the actions; the old ones must not stay.
    EXPECT_EQ(model->actions(), "");
}

/// If it were told twice, the game would make the same move twice. After an answer or an error it waits for the next
/// offer.
TEST_F(Machine, TellsAGameOnceWhatItIsOffered) {
    recorder.listen(ZQES::eBonusTurnOffer);
    // Returns how many events this one offer caused, as each call takes what was recorded.
    const auto told = [&](int left) {
        hear(Adapter::eventTurnOffer,
             fmt::format(R"(<place><game freeround="{}"/><bonus id="14"><turn actions="end"/></bonus></place>)", left));
        EXPECT_EQ(model->freeround(), left);  // the rest of the offer always counts
        return recorder.take().size();
    };
    EXPECT_EQ(told(1), 1);
    EXPECT_EQ(told(2), 0);
    answer("");
    EXPECT_EQ(told(3), 1);
    hear(Adapter::eventTurnError, "<place/>");
    EXPECT_EQ(told(4), 1);
    // An offer without the bonus also ends the silence, so the next one is told again.
    offer("bet");
    EXPECT_EQ(told(5), 1);
}

TEST_F(Machine, KeepsTheStakeThatWasPlayedWhateverWasWon) {
    // Each call is a new visit with the given balance. It replaces the model, so the lines after a
    // call act on the machine visited last; 0 means that the description was refused.
    const auto bet = [&](std::int64_t balance, const char* handle = "slots_gusar") {
        session().m_balance = balance;
        model = std::make_shared<ZQMSlotModel>(handle);
        return model->init(xml(machine)) ? model->betCurrent() : 0;
    };
    const std::int64_t played = bet(100000);
    // Without this, the checks below would prove nothing: a rich player who has no kept stake must
    // get a higher bet.
    ASSERT_GT(bet(100000000), played);
    bet(100000);
    // The start of a spin is what keeps the stake; choosing a coin doesn't carry over to other
    // machines.
    model->eventSend(ZQES::eSpinStart);
    EXPECT_EQ(bet(100000000), played);
    EXPECT_EQ(bet(100000000, "slots_pirates"), played) << "no more at a machine that he doesn't know";
    model->coinCurrentSet(4);
    EXPECT_EQ(bet(100000000, "slots_snowqueen"), played) << "what he has only looked at";
    // The machine itself does remember the coin that was looked at: 10 x 25 = 250.
    EXPECT_EQ(bet(100000000, "slots_pirates"), 250);
    // A balance of 24900 doesn't cover that bet, so the model goes back to the stake that was
    // played.
    EXPECT_EQ(bet(24900, "slots_pirates"), played) << "what he can pay";
    // All machines and players on the device share the number of lines. With more lines, the same coin would cost more.
    model->groupCurrentSet(2);
    model->coinCurrentSet(4);
    // Coin 4 on three positions makes 10 x 3 = 30. With group 3 the same coin would cost 250, so
    // the model goes down to coin 1, which makes 25.
    const std::int32_t few = model->betCurrent();
    ASSERT_GT(bet(100000000, "slots_snowqueen"), 0);
    model->groupCurrentSet(3);
    EXPECT_LE(bet(100000000, "slots_pirates"), few);
    EXPECT_EQ(model->coinCurrent(), 1);
    // The bet is also kept over a restart, in the data folder. A damaged file there must do no harm.
    const std::filesystem::path files = house.data() / fmt::format("userData/user{}", session().id());
    ASSERT_TRUE(std::filesystem::exists(files / "slots_gusar.stake"));
    for (const char* broken : {"", "99", "-3", "many"}) {
        // The stream is a temporary and closes at the end of this line, so the file is complete
        // before the model reads it.
        std::ofstream(files / "slots_pirates.stake") << broken;
        EXPECT_EQ(bet(100000000, "slots_pirates"), played) << broken;
    }
    // The folder of stakes carries the player's id, so a new player must not be held to the bet of
    // the last one.
    session().close();
    house.run(1);
    ASSERT_TRUE(session().registrationVelmaro("boris", "secret", "Boris"));
    ASSERT_TRUE(house.until([] { return session().isValid(); }));
    EXPECT_GT(bet(100000000), played) << "another player's";
}

/// Games that were won on another device have the bet of that time, and the machine chooses the coin for it. A coin
/// that the player has chosen since then stays, even if something is left to play.
TEST_F(Machine, FindsTheCoinOfWhatIsLeftToPlay) {
    session().m_balance = 100000000;
    const auto left = [&](const char* actions, int bet) {
        // Clears the kept coin, so that each case starts without a choice of the player's own.
        keepStake("slots_gusar", 0);
        model = std::make_shared<ZQMSlotModel>("slots_gusar");
        EXPECT_TRUE(model->init(xml(machine)));
        hear(Adapter::eventTurnOffer,
             fmt::format(R"(<place><game bet="{}"/><turn actions="{}"/></place>)", bet, actions));
        return model->betCurrent();
    };
    // With only "bet" on offer nothing is left to play, and the bet of 50 in the game data is
    // ignored.
    EXPECT_EQ(left("bet", 50), 250);
    EXPECT_EQ(left("14", 50), 50);
    EXPECT_FALSE(model->isOtherStake());
    EXPECT_EQ(left("round", 10), 25) << "there is nothing lower";
    // The highest bet that isn't above the old one is taken: for 60 that is 50, not 125. As the
    // two differ, the stake counts as another one.
    EXPECT_EQ(left("round", 60), 50);
    EXPECT_TRUE(model->isOtherStake());
    model->coinCurrentSet(3);
    // The spin keeps coin 3, so the offer of 60 below no longer moves the bet from 5 x 25 = 125.
    model->eventSend(ZQES::eSpinStart);
    hear(Adapter::eventTurnOffer, R"(<place><game bet="60"/><turn actions="round"/></place>)");
    EXPECT_EQ(model->betCurrent(), 125);
    offer("bet");
    EXPECT_FALSE(model->isOtherStake());
    // The player can't pay their own bet just now, so the machine chooses a lower one. Free games must not save that
    // one.
    session().m_balance = 10000;
    model = std::make_shared<ZQMSlotModel>("slots_gusar");
    ASSERT_TRUE(model->init(xml(machine)));
    ASSERT_EQ(model->coinCurrent(), 1);
    // "round" makes the coming spin a free one; coin 1 is in use, yet coin 3 must still be the
    // kept one.
    offer("round");
    model->eventSend(ZQES::eSpinStart);
    EXPECT_EQ(keptStake("slots_gusar"), 3);
    // The highest bet counts for one spin, whatever that has won: the player's own choice stays.
    session().m_balance = 1000000;
    // The old bet of 250 is used for what is left, while the choice for the player's own spins
    // stays at 125.
    EXPECT_EQ(left("round", 250), 250);
    EXPECT_EQ(model->betChosen(), 125);
}

TEST_F(Machine, ReadsASpinAndLeavesOutWhatItDoesNotKnow) {
    model->coinCurrentSet(3);
    model->eventSend(ZQES::eSpinStart);
    answer(R"(<window cells="1:1,2:2;6:1,7:1,8:7,11:8,99:1,3:77" mult="2"/><rounds><round><combinations>
        <c id="3" position="5" cells="1,2,3" win="0"/><c id="77" position="1" cells="1" win="5"/><c id="4" position="1" cells="1,2,3" bonus="1"/>
        <c id="1" position="1" cells="6,7,8" win="5"/><c id="5" position="4" cells="14,9" win="2"/><c id="1" position="1" cells="6,99"/>
        </combinations></round></rounds><expanding win="10" comb="1"/>)");
    const auto result = model->result();
    ASSERT_TRUE(result && result->isAnswer());
    // Reels read from the top: cells 11, 6 and 1. Cell 99 lies outside the window and is dropped,
    // while the unknown symbol 77 leaves 0 in cell 3.
    EXPECT_EQ(result->reel(1), (std::vector{8, 1, 1}));
    EXPECT_EQ(result->symbol(8), 7);
    EXPECT_EQ(result->symbol(3), 0);
    std::vector<std::int32_t> ids;
    for (std::int32_t i = 0; i < result->combinationCount(); ++i) ids.push_back(result->combination(i)->id());
    // Combination 77 is unknown and the second combination 1 names cell 99, so neither is in the
    // list.
    EXPECT_EQ(ids, (std::vector{1, 5, 3, 4}));  // lines, scatters, games
    // The lines bring 5 + 2 and the expanding win 10; the paid win adds the 7 of the game.
    EXPECT_EQ(result->win(), 17);
    EXPECT_EQ(result->winPaid(), 24);
    EXPECT_EQ(result->posDouble(0), 14);
    // The index is the place in the sorted list, so 1 is combination 5, whose booster comes from
    // the description.
    EXPECT_EQ(result->combination(1)->boosterId(), 3);
}

// The first answer sets a window to fall back on. After that, a refusal and an answer without
// cells must both end the spin with a result, or the reels would have nothing to stop at.
TEST_F(Machine, ASpinWithoutAnAnswerStandsStill) {
    model->eventSend(ZQES::eSpinStart);
    answer(R"(<window cells="1:1,2:2,3:3"/>)");
    for (const bool refused : {true, false}) {
        model->eventSend(ZQES::eSpinStart);
        // The start of a spin drops the last result, so null means that the answer is still
        // awaited.
        EXPECT_FALSE(model->result());
        refused ? hear(Adapter::eventTurnError, "<place/>") : answer("<window/>");
        ASSERT_TRUE(model->result());
        EXPECT_FALSE(model->result()->isAnswer());
        EXPECT_EQ(model->result()->m_isRefused, refused);
        // Index 2 is the lowest row, so this is cell 3 of the earlier window.
        EXPECT_EQ(model->result()->reel(3)[2], 3);
        EXPECT_EQ(model->result()->win(), 0);
        EXPECT_GT(model->result()->reel(4)[0], 0);  // the other reels aren't empty
    }
}

TEST_F(Machine, ForgetsSpinsThatNobodySees) {
    answer("<window cells=\"1:1\"/>");
    const auto wins = model->m_wins;
    ZQWSlot::m_isBot = ZQWSlot::m_isAutoplay = true;
    answer("<window cells=\"1:2\"/>");
    // The flags are static and would otherwise stay on for the tests that follow. The spin still
    // gives a result; only the list of wins is left as it was.
    ZQWSlot::m_isBot = ZQWSlot::m_isAutoplay = false;
    EXPECT_EQ(model->result()->symbol(1), 2);
    EXPECT_EQ(model->m_wins, wins);
}

TEST_F(Machine, ReelsRingForWhatCanStillBeWon) {
    const auto window = [&](const std::string& cells) {
        answer("<window cells=\"" + cells + "\"/>");
        return model->result();
    };
    // Three of symbol 9 are needed on a line from the left. Reels 1 and 2 keep that open; with a
    // gap on reel 2 it is lost, so nothing rings.
    EXPECT_EQ(window("1:9,2:9")->stopSoundBonus(2, 0), 2);
    EXPECT_EQ(window("1:9,3:9")->stopSoundBonus(3, 0), 0);
    // Scatters count anywhere, but on the last reel two can't become three any more.
    EXPECT_EQ(window("1:8,5:8")->stopSoundScatter(5), 0);
    EXPECT_EQ(window("1:8,3:8,5:8")->stopSoundScatter(5), 3);
}

TEST(SlotNumbers, AreReadAtAGlance) {
    EXPECT_EQ(ZQMSlotUtil::points(1234567, false), "1,234,567");
    EXPECT_EQ(ZQMSlotUtil::points(-1234, false), "-1,234");
    // The object is never passed on, yet points follows its language: here a no-break space parts
    // the groups, so a number can't be torn over two lines.
    ZQLocalizator texts;
    texts.m_language = "ru";
    EXPECT_EQ(ZQMSlotUtil::points(-1234567, false), "-1\u00A0234\u00A0567");
    // One of the two calls gives an empty text for zero, the other "0".
    EXPECT_EQ(ZQMSlotUtil::points(0, false) + ZQMSlotUtil::points(0, true), "0");
    // Short sums are cut, not rounded: 999999 stays 999K and 2500000 becomes 2M.
    EXPECT_EQ(
        ZQMSlotUtil::moneyShort(999) + " " + ZQMSlotUtil::moneyShort(999999) + " " + ZQMSlotUtil::moneyShort(2500000),
        "999 999K 2M");
}

}  // namespace
