/*
 * Checks how a competition model turns the attributes of its messages into fields, and how the
 * state machine of a space is walked in and out. The fixture holds one model for game 54, and
 * about() writes messages for that game, so that a test names only the attributes it cares for.
 * The Win and the Rate side keep separate fields. In the test of the own standing the messages
 * build on each other: what one leaves out stays as an earlier one set it, so their order matters.
 */
#include "models/ZQMCompetition.h"

#include "core/ZQData.h"
#include "core/ZQStateMachine2.h"
#include "models/ZQMSpace.h"
#include "models/ZQMUser.h"
#include "tests/support/Online.h"

namespace {

struct Competition : Client {
    static ZQDataPtr about(const char* name, const std::string& rest) {
        return zqDataFromString(fmt::format(R"(<competition game="54" name="{}" {}/>)", name, rest));
    }
    ZQMCompetition model{"blackjack_sixdeck", 20};
};

TEST_F(Competition, ReadsBothSides) {
    EXPECT_EQ(model.run(about(
                  "win", R"(id="4" progress="3:5" duration="1000:61000" chart="3:1057:12.5:4:10:40;1:2" list="")")),
              "win");
    EXPECT_EQ(model.m_progressWin, "3/5");
    EXPECT_EQ(model.m_procentWin, 60);
    EXPECT_EQ(model.m_durationWin, 60000);
    EXPECT_GT(model.m_updateTimeWin, 0);
    EXPECT_EQ(model.m_updateTimeRate, 0);
    // The second row, 1:2, has too few fields and is dropped.
    ASSERT_EQ(model.m_topChartWin.size(), 1u);
    const auto& row = *model.m_topChartWin[0];
    EXPECT_EQ(row.m_user, zqUser(1057));
    EXPECT_EQ(row.m_rate, 12.5);
    EXPECT_EQ(row.m_progress, "4/10");
    EXPECT_EQ(row.m_procent, 40);
    EXPECT_EQ(zqCompUser("3:1057:12.5:40", &model)->m_procent, 40);

    EXPECT_EQ(model.update(zqDataFromString(R"(<competition game="48" name="win" id="9"/>)")), "");
    EXPECT_EQ(model.update(about("other", R"(id="9")")), "other");
    EXPECT_EQ(model.m_idWin, 4);
}

TEST_F(Competition, KnowsTheOwnStanding) {
    // The place in the chart, 4, is taken for a user at 100 percent. At 99 the plain place, 9, is
    // taken, and there a place attribute, 6, goes before it.
    const std::tuple<const char*, int> places[] = {{R"(user_progress="2:5:100")", 4},
                                                   {R"(user_progress="2:5:99")", 9},
                                                   {R"(user_progress="2:5:99" place="6")", 6}};
    for (const auto& [own, place] : places) {
        model.update(
            about("rate", fmt::format(R"(prize="250" user_value="1.5" user_place="9" user_place_chart="4" {})", own)));
        EXPECT_EQ(model.m_selfPlaceRate, place) << own;
    }
    EXPECT_EQ(model.m_prizeRate, 2);
    EXPECT_EQ(model.m_selfProgressRate, "2/5");
    model.info(about("rate", R"(value="7" progress="1:2:50" complete="9:0" status="run")"));
    EXPECT_EQ(model.m_selfValueRate, 7);
    EXPECT_EQ(model.m_selfProcentRate, 50);
    // complete goes before progress, and a goal of 0 gives 0 percent instead of a division by
    // zero.
    EXPECT_EQ(model.m_progressRate, "9/0");
    EXPECT_EQ(model.m_procentRate, 0);
    model.info(about("rate", R"(complete="2147483647:1")"));
    // 2147483647 * 100 doesn't fit into 32 bits, so the percentage stops at the largest value.
    EXPECT_EQ(model.m_procentRate, INT32_MAX);
    model.end(about("rate", ""));
    EXPECT_EQ(model.m_selfProgressRate, "0/5") << "as it is shown";
    EXPECT_EQ(model.m_selfProcentRate, 50);
    model.result(about("rate", R"(prize="9900" user_value="3" user_place="2" chart="1:5:2:3")"));
    EXPECT_EQ(model.m_lastPrizeRate, 99);
    EXPECT_EQ(model.m_selfLastPlaceRate, 2);
    EXPECT_EQ(model.m_topChartLastRate.size(), 1u);
    EXPECT_TRUE(model.m_topChartRate.empty());
}

TEST_F(Competition, SpacesAreLeftFromTheInside) {
    ZQMSpaceSlot space;
    ASSERT_TRUE(space.create());
    auto& machine = *space.m_state;
    // The path waits for its conditions one after another, so the list has to name them in the
    // order in which they run.
    const auto go = [&](const char* path, std::initializer_list<const char*> conditions) {
        EXPECT_TRUE(machine.pathBegin(path)) << path;
        for (const char* condition : conditions) {
            EXPECT_TRUE(house.until([&] { return machine.conditionIsRun(condition); })) << condition;
            EXPECT_TRUE(machine.conditionWork(condition) && machine.conditionDone(condition));
        }
        return machine.stateCurrent().value_or("");
    };
    EXPECT_EQ(go("ptSpaceEnter", {"ctSpaceEnter"}), "stSpaceEntered");
    EXPECT_EQ(go("ptRoomEnter", {"ctRoomEnter"}), "stRoomEntered");
    EXPECT_EQ(go("ptTableEnter", {"ctTableEnter"}), "stTableEntered");
    EXPECT_EQ(go("ptSpaceLeave", {"ctTableLeave", "ctRoomLeave", "ctSpaceLeave"}), "stSpaceLeaved");
    space.destroy();
    EXPECT_EQ(space.m_state, nullptr);
}

}  // namespace
