/*
 * Checks a quest that is read from a tree and led through its stages, and the keyed collections
 * beside it. The fixture starts the event bus before a test uses the quest. The quest is filled by
 * fromData and set going by create; from then on, ending the steps of a path clears the way to the
 * next stage.
 */
#include "services/ZQQuest.h"

#include "core/ZQCommon.h"
#include "core/ZQEventManager.h"
#include "core/ZQStateMachine2.h"

namespace {

using namespace ZQ::Common::Quest;

// Three moves in a row: start to play by "go", play to exit by "win" and "again", exit to done by
// "leave". Only p2 has two steps, so it shows the change of steps within a path.
constexpr const char* journey = R"(<quest name="journey" begin="0" end="0"><machine>
    <steps><step name="go"/><step name="win"/><step name="again"/><step name="leave"/></steps>
    <stages><stage name="start"/><stage name="play"/><stage name="exit"/><stage name="done"/></stages>
    <pathes><path name="p1" steps="go"/><path name="p2" steps="win;again"/><path name="p3" steps="leave"/></pathes>
    <moves><move name="1" path="p1" from="start" to="play"/><move name="2" path="p2" from="play" to="exit"/>
    <move name="3" path="p3" from="exit" to="done"/></moves></machine></quest>)";

struct QuestTest : testing::Test {
    QuestTest() {
        bus.create();
        bus.start(1);
    }
    ZQEventManager bus;
    ZQQuest quest{"journey"};
};

TEST_F(QuestTest, LeadsFromStageToStageAsStepsAreCompleted) {
    ASSERT_TRUE(quest.fromData(zqDataFromString(journey)));
    ASSERT_TRUE(quest.create());
    // create has already passed the first stage with its only step, "go", and the quest stands in
    // "play" with "win" begun.
    EXPECT_TRUE(quest.stage("start")->isEnd());
    EXPECT_EQ(quest.stageCurrent(), "play");
    EXPECT_EQ(quest.stepCurrent(), "win");
    EXPECT_EQ(quest.pathCurrent(), "p2");
    EXPECT_FALSE(quest.stepBegin() || quest.stageEnd() || quest.end(ZQCommon::now())) << "not yet";
    EXPECT_TRUE(quest.stepEnd());
    EXPECT_FALSE(quest.stepEnd()) << "the next has not begun";
    EXPECT_TRUE(quest.stepBegin() && quest.stepEnd());
    EXPECT_FALSE(quest.stepBegin()) << "no path runs";
    EXPECT_TRUE(quest.stageEnd());
    EXPECT_TRUE(quest.end(ZQCommon::now()));
    EXPECT_TRUE(quest.isEnd() && quest.m_machine->stateIsCurrent("done"));

    ZQQuest copy("");
    ASSERT_TRUE(copy.fromData(quest.toData()));
    EXPECT_EQ(copy.toData()->toString(), quest.toData()->toString());
    EXPECT_FALSE(copy.fromData(quest.toData())) << "its names are taken";
}

TEST_F(QuestTest, CollectionsKeepOrderAndForgetEmptyKeys) {
    using Text = std::shared_ptr<std::string>;
    const Text a = std::make_shared<std::string>("a"), b = std::make_shared<std::string>("b");
    // The flag tells whether a key holds a single value: "one" refuses a second value for "k",
    // "many" takes it.
    ZQQuestDatas<std::string, Text> one(32, true), many(32, false);
    EXPECT_TRUE(one.add("k", a));
    EXPECT_FALSE(one.add("k", b));
    EXPECT_TRUE(many.add("k", a) && many.add("k", b) && many.add("l", a));
    // Only the same value under the same key is refused. Under "l", the same a was taken.
    EXPECT_FALSE(many.add("k", a));
    EXPECT_EQ(many.count(), 3);
    EXPECT_EQ(many.pop("k"), a);
    EXPECT_EQ(many.count("k"), 1);
    EXPECT_EQ(many.get(0), b);
    // After the pop, two values are left, b and the a of "l", so 2 is just past the end.
    EXPECT_FALSE(many.del(2));
    EXPECT_EQ(many.rem(b), b);
    EXPECT_FALSE(many.contain("k"));
    EXPECT_FALSE(many.rem(b) || many.find("k") || one.pop("x"));
}

}  // namespace
