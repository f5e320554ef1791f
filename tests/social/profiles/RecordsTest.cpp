/*
 * Fills cloned row templates with hand-built statistics and games, then checks the text and
 * opacity the cells end up with, including for a null statistic and a null player.
 */
#include "engine/Image.h"
#include "engine/Text.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserHistory.h"
#include "models/ZQMUserStat.h"
#include "social/profiles/ZQVStatCell.h"
#include "tests/support/Online.h"

namespace {

struct Records : Player {
    template <class Row>
    static Row* row(const std::string& name) {
        return engine::templates::find(name)->clone()->get<Row>();
    }
};

TEST_F(Records, OddRowsLieOnADarkGroundAndWhatIsMissingShowsSo) {
    auto* view = row<ZQVStatCell>("StatRow");
    auto stat = ZQMUserStat::zqStat(0, 54);
    stat->m_win = 3;
    // A rate of -0.7 must read "0", neither "-1" nor "-0".
    stat->m_rate = -0.7;
    view->setStat(stat, 1);
    EXPECT_EQ(view->m_win->text() + " " + view->m_rate->text(), "3 0");
    EXPECT_FLOAT_EQ(view->m_ground->color().a, 0.1f);
    // The same cell is refilled, so the 3 and the odd row's 0.1 ground must both be replaced.
    view->setStat(nullptr, 2);
    EXPECT_EQ(view->m_win->text() + view->m_rate->text(), "--");
    EXPECT_FLOAT_EQ(view->m_ground->color().a, 0);
    EXPECT_FLOAT_EQ(view->m_game->color().a, 0);
}

TEST_F(Records, AGameTellsWhatItBroughtAndWhoWon) {
    const auto first = ZQMUser::zqUser(1001), second = ZQMUser::zqUser(1002);
    first->m_nick("<b>Ann");
    second->m_nick("Bob");
    auto* view = row<ZQVHistoryCell>("HistoryRow");
    const struct {
        int bet, win;
        double before, after;
        // Expected texts are differences: win 80 on bet 50 gives +30, and 100 to 101.5 gives
        // +1.50. Only gains are bold; zero keeps a plus sign.
        const char *won, *risen;
    } games[] = {{50, 0, 100, 97, "-50", "-3.00"},
                 {50, 50, 100, 100, "+0", "+0.00"},
                 {50, 80, 100, 101.5, "<b>+30</b>", "<b>+1.50</b>"}};
    for (const auto& g : games) {
        auto game = std::make_shared<ZQMUserGame>();
        game->m_bet = g.bet;
        game->m_win = g.win;
        game->m_rate_before = g.before;
        game->m_rate_after = g.after;
        // The null in the middle must leave no gap or extra comma in the names.
        game->m_users = {first, nullptr, second};
        game->m_winners = {second};
        view->setHistory(game, 1);
        EXPECT_EQ(view->m_win->text(), g.won);
        EXPECT_EQ(view->m_rateWin->text(), g.risen);
    }
    // The names must still hold after the first player's event reaches the cell, which shows the
    // last game.
    recorder.eventSend(first->eventMinimal());
    EXPECT_EQ(view->m_players->text(), "<\u200Bb>Ann, <b>Bob</b>");  // a tag in a nick is shown as text
}

}  // namespace
