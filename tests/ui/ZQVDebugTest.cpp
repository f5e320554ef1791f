/*
 * Checks the log panel, which swipes open and close, and the frame that DrawBounds puts around an
 * area. Touches go in through engine::input(), each followed by a house frame, and the result is
 * read from ZQVDebug's static state, such as dolog and mInstance. The steps of the first test
 * build on each other: the log is filled first, and the panel must be open before it can scroll or
 * close.
 */
#include "ui/ZQVDebug.h"

#include "core/ZQCommon.h"
#include "engine/Input.h"
#include "engine/Platform.h"
#include "engine/Text.h"
#include "tests/support/House.h"

namespace {

TEST(LogPanel, ComesAndGoesBySwipesFromTheEdge) {
    House house;
    const auto swipe = [&](engine::Vec2 from, engine::Vec2 to) {
        engine::input().press(0, from);
        house.frame();
        engine::input().move(0, to);
        house.frame();
        engine::input().release(0, to);
        house.frame();
        return ZQVDebug::dolog;
    };
    ZQCommon::m_logQueue.emplace();
    ZQCommon::m_logScreen = true;
    for (int i = 0; i < 250; ++i) ZQCommon::log(fmt::format("line {} <b>", i));
    ZQCommon::logFlush();
    // The newest 201 of the 250 lines stay, numbers 49 to 249, with the newest at the top.
    EXPECT_EQ(ZQVDebug::mLines.size(), 201u);

    EXPECT_FALSE(swipe({25, 500}, {300, 500}));
    // A swipe of exactly 100 isn't enough, one of 101 is. The swipe above fails although it is
    // longer, since it begins at x 25, too far from the edge.
    EXPECT_FALSE(swipe({10, 500}, {110, 500}));
    EXPECT_TRUE(swipe({10, 500}, {111, 500}));
    const auto& lines = ZQVDebug::mInstance->lines;
    const auto transform = [&] { return lines->transform().anchoredPosition().y; };
    EXPECT_LT(lines->text().find("line 249 <b>"), lines->text().find("line 49 <b>"));
    EXPECT_EQ(lines->text().find("line 48 "), std::string::npos);
    // Where the finger comes down decides: a drag at x 300 leaves the text in place, the same drag
    // at x 100 scrolls it.
    EXPECT_TRUE(swipe({300, 500}, {300, 900}));
    EXPECT_EQ(transform(), 0);
    EXPECT_TRUE(swipe({100, 500}, {100, 900}));
    EXPECT_GT(transform(), 300);
    EXPECT_FALSE(swipe({200, 500}, {10, 500}));
    EXPECT_FALSE(ZQVDebug::mInstance->panel->active());
}

TEST(LogPanel, FramesWhatATesterLooksForOnce) {
    House house;
    const engine::Rect bounds{100, 200, 300, 50};
    ZQVDebug::DrawBounds(bounds);
    const auto shown = [] {
        const auto& all = ZQVDebug::mInstance->object().children();
        return std::count_if(all.begin(), all.end(), [](const auto& o) { return o->active(); });
    };
    const engine::Rect drawn = ZQVDebug::mInstance->object().children().back()->transform().bounds();
    EXPECT_NEAR(drawn.x, bounds.x, 0.1);
    EXPECT_NEAR(drawn.top(), bounds.top(), 0.1);
    EXPECT_NEAR(drawn.right(), bounds.right(), 0.1);
    EXPECT_EQ(shown(), 1);
    // The frame isn't permanent: without another DrawBounds it is gone after two frames.
    for (int i = 0; i < 2; ++i) house.frame();
    EXPECT_EQ(shown(), 0);
}

}  // namespace
