/*
 * Checks the match-3 model without a window: its text form, single swaps, chests, the order of its
 * events, and whole games played side by side with the server's rules. deal() loads a known board
 * into the model, and Listener, signed on to that model's events, collects their names and cascade
 * results. The long test at the end gives the model and the server's board the same pieces and
 * swaps, and compares text and score after each move.
 */
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"
#include "localserver/Match3Rules.h"
#include "match3/ZQMMatch3Model.h"
#include "tests/support/House.h"

using namespace ZQ::Game::Match3;
namespace peer = localserver::match3;

namespace {

constexpr std::int32_t side = 7, moves = 5;

/// A board of which only the upper rows are given. The rows below them match nothing.
ZQMMatch3Board board(std::string text) {
    // One given row has no semicolon and counts as one, so six filler rows follow. They alternate
    // 4 and 2 with a shift, so no equal pieces touch.
    for (auto rows = std::count(text.begin(), text.end(), ';') + 1; rows < side; ++rows)
        text += rows % 2 ? ";4,2,4,2,4,2,4" : ";2,4,2,4,2,4,2";
    return ZQMMatch3Board(side, side, text);
}

struct Listener : ZQObject {
    explicit Listener(const ZQEM& events) {
        for (const auto& name :
             {events.eModelSwap, events.eModelCascadeResultFirst, events.eModelCascadeResult, events.eModelTurnEnd})
            eventSign(name, &Listener::on);
    }
    void on(ZQEvent& e) {
        // Drops the slash and the six characters after it, which leaves names such as "Swap".
        told += e.m_name.substr(e.m_name.rfind('/') + 7) + " ";
        // Events without a cascade result add only their name.
        if (const auto result = e.m_data.share<ZQMMatch3CascadeResult>()) results.push_back(result);
    }
    std::string told;
    std::vector<std::shared_ptr<ZQMMatch3CascadeResult>> results;
};

struct BoardTest : testing::Test {
    void deal(const std::string& text, std::vector<std::int32_t> colors = {5, 6}) {
        model.initBaseParam(side, side, 4, moves);
        model.initParam(2, moves, 0, board(text), std::move(colors), {});
    }
    // Declared first, so it is built before the bus and the model and destroyed after them.
    House house;
    ZQEventManager bus;
    ZQMMatch3Model model;
};

}  // namespace

TEST(MatchTextTest, ReadsAndWritesBoards) {
    // The fourth column and the fourth row fall off, "12" is read as 1 and 2, and a missing or
    // unreadable cell becomes 0.
    const ZQMMatch3Board read(3, 3, "1,403,0,9;12;904,x,705;1,1,1");
    EXPECT_EQ(read.toString(), "1,403,0;1,2,0;904,0,705");
    EXPECT_EQ(read.get(-1, 0).m_color, ZQMMatch3Cell::NOT_CELL);

    // An artifact stays where it lies, and out of every copy.
    ZQMMatch3Board board = read;
    board.artifactAdd(0, 0, 5);
    board.swap(0, 0, 1, 0);
    board.clear();
    EXPECT_EQ(board.artifact(0, 0), 5);
    // One sum checks two places: the swap didn't carry the artifact along, and a copied board has
    // none.
    EXPECT_EQ(board.artifact(1, 0) + ZQMMatch3Board(board).artifact(0, 0), 0);
    for (const std::int32_t plain : {10, 100, 1003, 1004, 45}) EXPECT_EQ(ZQMMatch3Cell::fromValue(plain).m_feature, 0);
}

// `left` is what the upper rows hold before anything falls, `points` what the first level is worth.
TEST_F(BoardTest, EveryMatchLeavesWhatItShould) {
    // In "four" the swap lifts the 1 from the second row into a row of four. These vanish, and a
    // 102 stays where the swapped piece came to lie. A null `left` marks a swap that has to be
    // refused.
    const struct {
        const char* what;
        const char* board;
        Swap swap;
        const char* left;
        std::int32_t points;
    } cases[] = {
        {"three", "1,1,5,1,6,5,6", {3, 0, 2, 0}, "0,0,0,5,6,5,6", 2},
        {"four", "1,1,5,1,6,5,6;5,6,1,6,5,6,5", {2, 1, 2, 0}, "0,0,102,0,6,5,6;5,6,5,6,5,6,5", 3},
        {"five", "1,1,5,1,1,6,5;5,6,1,6,5,6,5", {2, 1, 2, 0}, "0,0,904,0,0,6,5;5,6,5,6,5,6,5", 4},
        {"a corner",
         "1,1,5,1,6,5,6;5,6,1,6,5,6,5;6,5,1,5,6,5,6",
         {3, 0, 2, 0},
         "0,0,103,5,6,5,6;5,6,0,6,5,6,5;6,5,0,5,6,5,6",
         5},
        {"on both sides", "1,1,5,1,5,5,6", {3, 0, 2, 0}, "0,0,0,0,0,0,6", 8},
        {"a row in it", "1,1,5,101,6,5,6;5,6,5,6,5,6,5", {3, 0, 2, 0}, "0,0,0,0,0,0,0;5,6,5,6,5,6,5", 8},
        {"a row that meets a column",
         "1,1,5,101,6,502,6;5,6,5,6,5,6,5",
         {3, 0, 2, 0},
         "0,0,0,0,0,0,0;5,6,5,6,5,0,5",
         14},
        {"a bomb in it", "1,1,5,103,6,5,6;5,6,5,6,5,6,5", {3, 0, 2, 0}, "0,0,0,0,6,5,6;5,0,0,0,5,6,5", 10},
        {"two bombs", "1,1,5,103,6,5,6;5,6,5,603,5,6,5", {3, 0, 2, 0}, "0,0,0,0,0,5,6;5,0,0,0,0,6,5;2,4,0,0,0", 18},
        {"a lightning", "904,1,5,1,6,5,1", {0, 0, 1, 0}, "0,0,5,0,6,5,0", 6},
        {"ice", "1,106,5,1,6,5,6", {3, 0, 2, 0}, "0,1,0,5,6,5,6", 2},
        {"nothing", "1,1,5,6,1,5,6", {3, 0, 4, 0}, nullptr, 0},
        {"two lightnings", "904,904,5,6,1,5,6", {0, 0, 1, 0}, nullptr, 0},
        {"no neighbours", "1,1,5,6,1,5,6", {4, 0, 2, 0}, nullptr, 0},
        {"beside the board", "1,1,5,1,6,5,6", {0, 0, -1, 0}, nullptr, 0},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        // Each case changes the board, so it is dealt anew.
        deal(one.board);
        Listener heard(model.events());
        const std::string before = model.m_board.toString();
        EXPECT_EQ(model.swapBalls(one.swap, true, true), one.left != nullptr);
        if (!one.left) {
            // A refused swap leaves the board as it was and sends no event.
            EXPECT_EQ(model.m_board.toString(), before);
            EXPECT_EQ(heard.told, "");
            continue;
        }
        ASSERT_FALSE(heard.results.empty());
        std::int32_t points = 0;
        for (const auto& comb : heard.results.front()->m_combs) points += comb->score();
        // The board after the first level, with its gaps still open. The comparison is cut to the
        // length of `left`, so rows that a case doesn't name aren't checked.
        EXPECT_EQ(heard.results.front()->m_boardEmptiness->toString().substr(0, std::string(one.left).size()),
                  one.left);
        EXPECT_EQ(points, one.points);
        // A swap costs one move, however many matches it sets off.
        EXPECT_EQ(model.m_step, moves - 1);
    }
}

TEST_F(BoardTest, ChestsOpenInTheBottomRow) {
    deal("1,1,5,1,6,5,6");
    model.m_chestScore = 40;
    // One row above the bottom nothing opens yet; in the last row it does.
    model.setCell(3, side - 2, {ZQMMatch3Cell::chestColor, Chest});
    model.chestCheck();
    EXPECT_FALSE(model.isChestDown());
    model.setCell(2, side - 1, {ZQMMatch3Cell::chestColor, Chest});
    model.chestCheck();
    EXPECT_TRUE(model.isChestDown());
    // The chest's worth isn't fixed here, only its bounds and that it comes in tens.
    EXPECT_EQ(model.m_score % 10, 0);
    EXPECT_TRUE(model.m_score >= 10 && model.m_score <= 60) << model.m_score;
}

TEST_F(BoardTest, ReportsEachLevelOnce) {
    deal("1,1,5,1,6,5,6", {4, 4, 4, 1, 3, 1});
    Listener heard(model.events());
    ASSERT_TRUE(model.swapBalls({3, 0, 2, 0}, true, true));
    // Forty characters reach just into "TurnEnd". A level reported twice would push that name
    // further back.
    EXPECT_EQ(heard.told.substr(0, 40), "Swap CascadeResultFirst CascadeResult Tu");
    EXPECT_FALSE(heard.results.front()->m_boardFill);
}

// A list with one colour would match for ever, and on a board without moves any neighbours may be swapped.
TEST_F(BoardTest, NothingHoldsTheGameUp) {
    deal("1,1,5,1,6,5,6", {1});
    // What matters is that this returns at all, though each piece that falls in has the same
    // colour.
    EXPECT_TRUE(model.swapBalls({3, 0, 2, 0}, true, true));
    deal("1,3,1,3,1,3,1;3,1,3,1,3,1,3;1,3,1,3,1,3,1;4,2,4,2,4,2,4;2,4,2,4,2,4,2;4,2,4,2,4,2,4;2,4,2,4,2,4,2");
    if (!model.possibleMoves()) {
        EXPECT_TRUE(model.playerSwap({0, 0, 1, 0}));
    }
    // Without a given board the model deals its own, which has to offer a move.
    model.initParam(1, moves, 0, std::nullopt, {}, {});
    EXPECT_TRUE(model.possibleMoves());
    model.initParam(1, moves, 0, std::nullopt, {2}, {});
}

/// The swap that brings most at once, for a player who looks at the whole board.
std::optional<Swap> carefulMove(const peer::Board& board) {
    std::optional<Swap> best;
    int most = 0;
    // Looking right and down covers each pair of neighbours once. A neighbour outside the board is
    // worth 0.
    for (int x = 0; x < side; ++x)
        for (int y = 0; y < side; ++y)
            for (const Swap& swap : {Swap{x, y, x + 1, y}, Swap{x, y, x, y + 1}}) {
                const peer::Spot from{x, y}, to{swap.sx, swap.sy};
                const int worth = board.holds(to) ? board.worth(from, to) : 0;
                // A tie keeps the first swap found, and worth 0 is never chosen, so the result is
                // empty if no swap scores.
                if (worth <= most) continue;
                most = worth;
                best = swap;
            }
    return best;
}

// A careful player gets back 92 % of their bets.
TEST_F(BoardTest, BothSidesPlayAlikeAndTheHouseKeepsItsShare) {
    // A fixed seed, so that a failure can be repeated.
    std::mt19937 luck(7);
    std::uniform_int_distribution<int> color(1, 4), rank(0, 9);
    constexpr int games = 6000;
    int back = 0;
    for (int number = 0; number < games; ++number) {
        peer::Board other(peer::game, side, side);
        other.deal(luck, 4);
        std::vector<std::int32_t> list(150), variants;
        for (auto& one : list) one = color(luck);
        // Ten equal ranks pick from two 0s, seven 1s and one 2: 20, 70 and 10 percent.
        for (int i = 0; i < moves; ++i)
            variants.push_back(std::array{0, 0, 1, 1, 1, 1, 1, 1, 1, 2}[static_cast<std::size_t>(rank(luck))]);
        ZQMCalcIndex::logIdSet(std::to_string(73100 + number));
        model.initBaseParam(side, side, 4, moves);
        // The model gets the server's board as text and the same list, so both start alike and
        // refill alike.
        model.initParam(1, moves, 0, ZQMMatch3Board(side, side, other.text()), list, variants);
        while (model.m_step) {
            // carefulMove() doesn't count matches that go off only after the swap.
            auto best = carefulMove(other);
            if (!best) best = model.possibleMoves();
            ASSERT_TRUE(best);
            ASSERT_TRUE(other.allows({best->fx, best->fy}, {best->sx, best->sy}));
            ASSERT_TRUE(model.playerSwap(*best));
            // The server's side is told how far the model has got in the list, and has to reach
            // the same score for the move.
            EXPECT_EQ(other.play({best->fx, best->fy}, {best->sx, best->sy}, list, model.m_indexStep),
                      model.m_scoreStep);
            // Stops at the first difference, as later moves would only repeat it.
            ASSERT_EQ(other.text(), model.m_board.toString());
        }
        // Below 100 points nothing is paid. A stake is worth 100 points too, so 552,000 points
        // over 6,000 games are a share of 0.92.
        if (model.m_score >= 100) back += static_cast<int>(model.m_score);
    }
    const double share = static_cast<double>(back) / games / 100;
    EXPECT_NEAR(share, 0.92, 0.03);
}
