// The match-3 round of a slot machine, through the whole client.
#include "engine/Button.h"
#include "engine/Text.h"
#include "game/table/ZQGameToggle.h"
#include "localserver/People.h"
#include "match3/ZQVMatch3Boosters.h"
#include "match3/ZQVMatch3Cell.h"
#include "match3/ZQVMatch3Field.h"
#include "match3/ZQVMatch3Score.h"
#include "match3/ZQVMatch3Sounds.h"
#include "screens/ZQVNavigator.h"
#include "slots/match3/ZQWMatch3.h"
#include "tests/support/Online.h"
#include "ui/ZQVSceneBase.h"

using namespace ZQ::Slot::Match3;

namespace {

// Drives a round the way a player does: spin orders the outcome and starts the machine, begin
// waits for the board, and play makes the moves. The window and the model are looked up afresh on
// each call, since a broken connection replaces the window. A reference taken from model() or
// round() therefore must not be kept across a drop.
struct Match3Round : Player {
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        enter();
    }
    void enter() {
        ASSERT_EQ(house.steps("wait ZQSLobby 20\ntap slots\ntap slots_paradise\n"
                              "wait SlotsParadise 20\nready btnSpin"),
                  "");
    }
    static ZQWMatch3* find() {
        // Gives null while the last scene has no such window. After a drop a test therefore checks
        // find() itself before it uses round() or model(), which follow the pointer at once.
        return ZQApplication::app()->navigator()->LastSceneInStack()->object().find<ZQWMatch3>();
    }
    static const ZQMMatch3Model& round() { return find()->round(); }
    static Match3Model& model() { return *find()->model(); }
    localserver::Person& player() { return *house.server().service<localserver::People>().find(session().m_user); }
    void spin(const char* order) {
        const auto isReady = [button = ZQApplication::app()->navigator()->LastSceneInStack()->object().find(
                                  "btnSpin")] { return button->get<engine::Button>()->interactable(); };
        ASSERT_TRUE(house.until(isReady, 60));
        // The order has to reach the server before the tap, because it decides what this very spin
        // brings.
        house.server().control(order);
        ASSERT_EQ(house.steps("gone GreatWin\ntap btnSpin"), "");
        // Waits until the button is blocked again. Without this, a wait for a ready button right
        // after spin could end at once, on the state from before the tap took effect.
        ASSERT_TRUE(house.until([&] { return !isReady(); }));
    }
    void begin() {
        ASSERT_TRUE(house.until([] { return find()->object().activeInTree() && model().state().isWait(); }, 60));
    }
    static std::string shown(const char* name) {
        return ZQApplication::app()->navigator()->LastSceneInStack()->object().find(name)->find<engine::Text>()->text();
    }
    /// Plays to the end, and returns what the round says it has won.
    std::int64_t play() {
        while (model().m_step) {
            const auto swap = model().possibleMoves(true);
            const std::int32_t step = model().m_step;
            if (!swap) ADD_FAILURE() << "no move: " << model().m_board.toString();
            // ADD_FAILURE records the failure but doesn't leave the function, and ASSERT macros
            // can't be used in one that returns a value, so the way out is a line of its own.
            if (!swap) return 0;
            // Cells are 90 apart, and rows count against the drag's second number. A swap of (2,3)
            // with (2,4) becomes "drag Cell_2_3 0 -90", one of (2,3) with (3,3) "drag Cell_2_3 90
            // 0".
            EXPECT_EQ(house.steps(fmt::format("drag Cell_{}_{} {} {}", swap->fx, swap->fy, (swap->sx - swap->fx) * 90,
                                              (swap->fy - swap->sy) * 90)),
                      "");
            // The step is counted while the swap may still be running, so the next drag also waits
            // for the Swap state to end. After the last step that isn't waited for, as no drag
            // follows.
            const bool isOver = house.until(
                [&] { return model().m_step < step && (!model().state().is(MState::Swap) || !model().m_step); }, 60);
            EXPECT_TRUE(isOver);
            if (!isOver) return 0;
        }
        EXPECT_TRUE(house.until([] { return !find()->object().activeInTree(); }, 120));
        return static_cast<std::int64_t>(model().win());
    }
};

}  // namespace

TEST_F(Match3Round, ABonusPaysWhatItShows) {
    ASSERT_NO_FATAL_FAILURE(spin("bonus 19"));
    ASSERT_NO_FATAL_FAILURE(begin());
    EXPECT_TRUE(round().isBonus());
    house.server().control("offers 6000");  // the player is faster than the offers
    // Taken when the round already waits for a move, so the price of the spin is no part of the
    // difference.
    const std::int64_t before = player().balance;
    const std::int64_t won = play();
    EXPECT_GT(won, 0);
    // The server counts in hundredths of what the round shows: a win of 250 adds 25000 to the
    // balance.
    EXPECT_EQ(player().balance, before + won * 100);
    EXPECT_EQ(house.steps("ready btnSpin"), "");
    EXPECT_THAT(house.server().protocolErrors(), testing::IsEmpty());
}

TEST_F(Match3Round, BeginsFromNumbersWithoutAServer) {
    recorder.listen(ZQWMatch3::eInitWindowEnd);
    // Six numbers start a new round, eight go on with one, and seven are refused, which the empty
    // text marks. In the second list the 7 points at 20 chips give 140, with 3 moves left.
    const struct {
        std::vector<std::int32_t> numbers;
        const char* says;
    } cases[] = {{{5, 6, 4, 20, 10, 10}, "You have 10 moves"},
                 {{5, 6, 4, 20, 3, 10, 7, 2}, "140 points. 3 moves"},
                 {{5, 6, 4, 20, 3, 10, 7}, ""}};
    for (const auto& [numbers, says] : cases) {
        find()->hide();
        find()->initMatch3(19, numbers);
        EXPECT_EQ(recorder.take().size(), *says ? 1u : 0u);
        EXPECT_EQ(find()->isShow(), *says != 0);
        EXPECT_THAT(find()->m_txtPoints->text(), testing::StartsWith(says));
        if (*says) {
            // The first two numbers are the columns and the rows: on a board of 5 by 6, (4,5) is
            // the last cell and (5,5) is outside.
            EXPECT_TRUE(find()->field()->getCell(4, 5));
            EXPECT_FALSE(find()->field()->getCell(5, 5));
        }
    }
    find()->initMatch3(19, {-1, 21, 4, 20, 10, 10, 0, INT32_MIN});
    EXPECT_TRUE(find()->field()->getCell(6, 6)) << "the usual board, for a size that can't be";
    EXPECT_FALSE(find()->field()->getCell(0, 7));
    // A point is worth 20 chips, also those of a chest.
    find()->initMatch3(19, cases[1].numbers);
    const auto match = std::make_shared<ZQMMatch3Combination>(model().rules(), 1, ZQMMatch3Combination::TRIPLET);
    match->m_coords = {0, 1, 2};
    find()->eventSend(model().events().eAnimCombStart, match);
    EXPECT_EQ(find()->m_txtPoints->text(), "160 points. 3 moves.");
    model().m_chestScoreResult = 30;
    find()->eventSend(model().events().eAnimChestEnd);
    // The triplet brought one point, 140 + 20 = 160; the chest's 30 points add 600, which makes
    // 760.
    EXPECT_THAT(find()->m_txtPoints->text(), testing::StartsWith("760 points"));
}

TEST_F(Match3Round, BothSidesAgreeRoundAfterRound) {
    int doubled = 0, lost = 0;
    recorder.listen(ZQWMatch3::eResult);
    // Double-ups go on until one is won and one is lost.
    for (int number = 0; number < 12 || (number < 200 && !(doubled && lost)); ++number) {
        SCOPED_TRACE(number);
        // Rounds 2, 5, 8 and 11 of the first twelve are double-ups, and from 12 on each round is
        // one.
        const bool isDouble = number % 3 == 2 || number > 11;
        if (isDouble) {
            ASSERT_NO_FATAL_FAILURE(spin("combination 9"));
            ASSERT_EQ(house.steps("ready btnGamble\ntap btnGamble"), "");
        } else {
            ASSERT_NO_FATAL_FAILURE(spin("bonus 19"));
        }
        ASSERT_NO_FATAL_FAILURE(begin());
        if (number == 2) {
            const engine::WeakRef left(find());  // the next window may get its address
            ASSERT_EQ(house.steps("server \"drop\""), "");
            ASSERT_TRUE(house.until([&] { return find() && find() != left; }, 60));
            ASSERT_NO_FATAL_FAILURE(begin());
        }
        EXPECT_EQ(round().isGamble(), isDouble);
        if (isDouble) {
            // The blanks around the number keep it from being found inside a longer one, such as
            // 500 in 1,500.
            EXPECT_THAT(find()->m_txtPoints->text(),
                        testing::HasSubstr(" " + Match3Window::points(round().m_doublewin) + " "));
        }
        const std::int64_t before = player().balance;
        std::int64_t won = play();
        // A double-up pays only if its goal is reached. With a goal of 200, a win of 150 counts as
        // 0 and a win of 200 is paid in full.
        if (isDouble && static_cast<double>(won) < round().m_doublewin) won = 0;
        if (isDouble) won ? ++doubled : ++lost;
        EXPECT_EQ(player().balance, before + won * 100);
        EXPECT_EQ(session().m_balance, player().balance);
        EXPECT_EQ(recorder.last.as<std::int64_t>(-1), won);
        EXPECT_EQ(find()->object().find<ZQVMatch3Popup>()->m_txt2->text(),
                  won ? Match3Window::points(static_cast<double>(won)) : "GAME OVER");
    }
    EXPECT_GT(doubled, 0);
    EXPECT_GT(lost, 0);
    EXPECT_THAT(house.server().protocolErrors(), testing::IsEmpty());
}

// The connection breaks, and a booster was won before the round.
TEST_F(Match3Round, GoesOnWhereItWasLeft) {
    ASSERT_NO_FATAL_FAILURE(spin("combination 3"));
    EXPECT_EQ(house.steps("ready btnSpin"), "");
    EXPECT_EQ(model().boosterCount(Match3Model::CellDel), 1);
    // The count depends on who is logged in at the time of the call. The own id must be back
    // before the next spin, as the boosters and player() go by it.
    const auto own = std::exchange(session().m_user, 7);
    EXPECT_EQ(model().boosterCount(Match3Model::CellDel), 0) << "it belongs to who won it";
    session().m_user = own;
    ASSERT_NO_FATAL_FAILURE(spin("bonus 19"));
    ASSERT_NO_FATAL_FAILURE(begin());
    const engine::WeakRef before(find());
    ASSERT_EQ(house.steps("server \"drop\""), "");
    ASSERT_TRUE(house.until([&] { return find() && find() != before; }, 60));
    ASSERT_NO_FATAL_FAILURE(begin());
    EXPECT_EQ(model().m_step, 5);
    // A piece that is taken away leaves nothing behind, whatever it could do.
    const ZQMMatch3Cell line{model().get(3, 3).m_color, VertLine};
    model().setCell(3, 3, line);
    find()->field()->getCell(3, 3)->setContent(line);
    ASSERT_EQ(house.steps("expect Boosters/Cell \"1\"\ntap Boosters/Cell\ntap Cell_3_3\nexpect txtSteps \"4\""), "");
    EXPECT_EQ(model().boosterCount(Match3Model::CellDel), 0);
    ASSERT_TRUE(house.until([] { return model().state().isWait(); }, 60));
    const auto pieces = find()->field()->object().findAll<ZQVMatch3Cell>();
    // A full board is 7 × 7 = 49 active pieces. Fewer would be a gap, more a piece left over from
    // the removal.
    EXPECT_EQ(std::count_if(pieces.begin(), pieces.end(), [](auto* piece) { return piece->object().active(); }), 49);
    const std::int64_t start = player().balance;
    play();
    EXPECT_GT(player().balance, start);

    EXPECT_EQ(house.steps("wait btnSpin"), "");
    EXPECT_EQ(shown("txtCellDel"), "");

    // A booster that was chosen too late for one round isn't used up by the first touch in the next.
    find()->m_boosters->m_toggles.front()->isOn(true);
    ASSERT_NO_FATAL_FAILURE(spin("bonus 19"));
    ASSERT_NO_FATAL_FAILURE(begin());
    EXPECT_EQ(find()->m_boosters->toggleOn(), 0);
}

// The highest bet is for one spin and for the round that this wins, also after the connection was lost.
TEST_F(Match3Round, TheHighestBetOpensAllBoosters) {
    // The first highest bet has to be over before "bonus 19" is ordered, or it could take that
    // order. The balance of 10000000 is shown as 100,000, in the same hundredths as a win.
    ASSERT_EQ(
        house.steps("server \"balance 10000000; combination 15\"\nexpect Money/Balance \"100,000\"\ntap btnBetMax\n"
                    "wait btnStop\nready btnSpin\ngone GreatWin\nserver \"bonus 19\"\ntap btnBetMax"),
        "");
    // Toggles count from 0 and boosters from 1, hence the - 1. The window is looked up in the
    // lambda, so it also serves after the drop.
    const auto isOpen = [] { return find()->m_boosters->m_toggles[Match3Model::SwapFar - 1]->isEnable(); };
    ASSERT_NO_FATAL_FAILURE(begin());
    EXPECT_TRUE(isOpen());
    const engine::WeakRef before(find());
    ASSERT_EQ(house.steps("server \"drop\""), "");
    ASSERT_TRUE(house.until([&] { return find() && find() != before; }, 60));
    ASSERT_NO_FATAL_FAILURE(begin());
    EXPECT_TRUE(isOpen());
    play();
    EXPECT_EQ(house.steps("ready btnSpin\nexpect Money/Bet \"100\""), "");
}

// A piece that was chosen before the booster isn't chosen any more, and a swap that matches nothing uses up no booster.
TEST_F(Match3Round, ABoosterIsUsedOnlyAsThePlayerSeesIt) {
    EXPECT_FALSE(find()->isBoosterOpen(Match3Model::SwapFar)) << "a higher stake opens it";
    house.server().control("balance 1000000");
    for (int i = 0; i < 4; ++i) ASSERT_EQ(house.steps("ready Stake/Bet/Plus\ntap Stake/Bet/Plus"), "");
    ASSERT_NO_FATAL_FAILURE(spin("combination 15"));
    ASSERT_NO_FATAL_FAILURE(spin("bonus 19"));
    ASSERT_NO_FATAL_FAILURE(begin());
    const std::int32_t had = model().boosterCount(Match3Model::SwapFar);
    ASSERT_GT(had, 0);
    const auto cell = [](Swap swap, bool second) {
        return second ? fmt::format("tap Cell_{}_{}\n", swap.sx, swap.sy)
                      : fmt::format("tap Cell_{}_{}\n", swap.fx, swap.fy);
    };
    const auto rests = [] { return model().state().isWait(); };
    // After the booster was switched on and off, a tap on a neighbour of the piece that was chosen before chooses the
    // neighbour as the first one.
    const auto near = model().possibleMoves();
    ASSERT_TRUE(near);
    ASSERT_EQ(house.steps(cell(*near, false) + "tap Boosters/Far\ntap Boosters/Far\n" + cell(*near, true)), "");
    // Had the first piece stayed chosen, the tap on its neighbour would have made a swap and left
    // 4 steps.
    EXPECT_EQ(model().m_step, 5);

    // The booster is switched on once for both swaps below, so the one in vain must also leave it
    // on.
    ASSERT_EQ(house.steps(cell(*near, true) + "tap Boosters/Far"), "");
    // Finds a piece that would match the two below its new place, and two pieces of one colour.
    ZQMMatch3Board board = model().m_board;
    std::optional<Swap> matches, vain;
    // One number runs through all pairs of cells as four digits of base 7: at = 1233 gives fx 1,
    // fy 1, sx 4, sy 3.
    for (std::int32_t at = 0; at < 49 * 49; ++at) {
        const Swap swap{at % 7, at / 7 % 7, at / 49 % 7, at / 343};
        const ZQMMatch3Cell from = board.get(swap.fx, swap.fy), to = board.get(swap.sx, swap.sy);
        // Columns at least 3 apart rule out a cell with itself and a swap of neighbours, which
        // would work without the booster.
        if (from.m_feature || to.m_feature || std::abs(swap.fx - swap.sx) < 3) continue;
        const auto same = [&](std::int32_t y) { return board.get(swap.fx, swap.fy + y).m_color == to.m_color; };
        if (from.m_color == to.m_color)
            vain = swap;
        else if (same(1) && same(2))
            matches = swap;
    }
    ASSERT_TRUE(matches && vain);
    ASSERT_EQ(house.steps(cell(*vain, false) + cell(*vain, true)), "");
    house.run(1);
    EXPECT_TRUE(rests());
    EXPECT_EQ(model().m_step, 5);
    EXPECT_EQ(model().boosterCount(Match3Model::SwapFar), had);
    ASSERT_EQ(house.steps(cell(*matches, false) + cell(*matches, true)), "");
    EXPECT_TRUE(house.until([&] { return model().m_step == 4 && rests(); }, 60));
    EXPECT_EQ(model().boosterCount(Match3Model::SwapFar), had - 1);
    const std::int64_t before = player().balance;
    const std::int64_t won = play();
    EXPECT_EQ(player().balance, before + won * 100);
}

TEST_F(Match3Round, AChestIsSeenUntilItIsOpen) {
    ASSERT_EQ(house.steps("ready btnSpin\ntap More/Sound"), "");
    ASSERT_NO_FATAL_FAILURE(spin("bonus 19"));
    ASSERT_NO_FATAL_FAILURE(begin());
    EXPECT_FALSE(find()->sounds()->isOn()) << "the machine's switch is off";
    // The search relies on the board of "bonus 19" having a chest in row 0.
    std::int32_t x = 0;
    while (model().get(x, 0).m_feature != Chest) ++x;
    // A lightning removes the piece it is swapped with, but never a chest.
    const std::int32_t next = x ? x - 1 : 1;
    model().setCell(next, 0, {7, Lightning});
    find()->field()->getCell(next, 0)->setContent({7, Lightning});
    ASSERT_EQ(house.steps(fmt::format("tap Cell_{}_0\ntap Cell_{}_0", x, next)), "");
    ASSERT_TRUE(house.until([] { return model().m_step == 4 && model().state().isWait(); }, 60));
    const auto pieces = find()->field()->object().findAll<ZQVMatch3Cell>();
    EXPECT_TRUE(std::any_of(pieces.begin(), pieces.end(), [](auto* piece) {
        return piece->object().active() && piece->m_content.m_feature == Chest;
    }));

    house.run(2);

    // The score of a chest is shown over the board, in whatever column the chest came down.
    model().m_chestScoreResult = 30000;
    const engine::Transform& board = find()->field()->transform();
    for (const std::int32_t column : {0, 6}) {
        // One chest in the last row, at the left edge and then at the right, where a text centred
        // on its column could reach over the side.
        for (std::int32_t i = 0; i < 7; ++i) model().setCell(i, 6, {1, i == column ? Chest : None});
        find()->eventSend(model().events().eAnimChestScore);
        house.run(1);
        const auto texts = find()->m_score->object().findAll<engine::Text>();
        const auto shown = std::find_if(texts.rbegin(), texts.rend(), [](auto* text) { return !text->text().empty(); });
        ASSERT_NE(shown, texts.rend());
        const engine::Transform& text = (*shown)->transform();
        const float half = (*shown)->measure({}).x / 2;
        // Both ends of the text and both sides of the board are turned into world points, because
        // local ones of different parents can't be compared.
        EXPECT_GE(text.worldPoint({-half, 0, 0}).x, board.worldPoint({-board.width() / 2, 0, 0}).x) << column;
        EXPECT_LE(text.worldPoint({half, 0, 0}).x, board.worldPoint({board.width() / 2, 0, 0}).x) << column;
        house.run(4);
    }
}
