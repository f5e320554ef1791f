/*
 * Checks the small marks beside a player's name: rating stars, flags, project icons and status
 * looks. Some tests build a bare object tree from markup, others use the client's templates, and
 * all compare the names of active objects or of sprites with expected ones. The last test stages
 * nothing and reads the table of status looks directly.
 */
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "social/profiles/StatusLook.h"
#include "social/profiles/ZQVProject.h"
#include "social/profiles/ZQVRating.h"
#include "tests/support/Stage.h"
#include "ui/ZQVFlag.h"

namespace {

struct Marks : Stage {
    /// The names and texts of the active marks.
    static std::string shown(const ZQVRating& rating) {
        std::string shown;
        for (const engine::Object* mark : rating.object().children()) {
            if (!mark->active()) continue;
            shown += mark->name() + " ";
            // The number of a level lies two objects below its mark, so the text is searched for
            // in the whole branch.
            if (auto* text = mark->find<engine::Text>()) shown += text->text() + " ";
        }
        return shown;
    }
    static std::string marks(const std::string& kind) {
        std::string xml = "<object name=\"Rating\"><" + kind + "/>";
        for (const char* mark :
             {"noRate", "silverRate1", "silverRate2", "silverRate3", "goldRate1", "goldRate2", "goldRate3"})
            xml += fmt::format("<object name=\"{}\"/>", mark);
        return xml + "<object name=\"level\"><object name=\"levelLabel\"><Text/></object></object></object>";
    }
};

TEST_F(Marks, AnAwaitedNameKeepsItsPlaceAmongTheBest) {
    engine::Object* view =
        put(R"(<use template="BestUser" name="best"><set at="Words"><object name="rate"/></set></use>)");
    const auto* rate = view->find("rate");
    const auto before = rate->transform().bounds();
    // The name is hidden as it is while the client waits for it. The rate must not move into the
    // gap when the next frame lays the row out.
    view->find("nick")->setActive(false);
    house.frame();
    EXPECT_EQ(rate->transform().bounds(), before);
}

TEST_F(Marks, StarsOrTheLevel) {
    auto* rating = put(marks("ZQVRating"))->find<ZQVRating>();
    const struct {
        int stars, level;
        const char* shown;
    } cases[] = {{0, -1, ""},
                 {1, -1, "silverRate1 "},
                 {3, -1, "silverRate1 silverRate2 silverRate3 "},
                 {5, -1, "goldRate1 goldRate2 "},
                 {6, 7, "level 7 "},
                 {7, -1, ""}};
    for (const auto& c : cases) {
        rating->setRating(c.stars, 1234.5, c.level);
        EXPECT_EQ(shown(*rating), c.shown) << c.stars;
    }
    // A template without a level mark falls back to the three gold stars, even if a level is
    // given.
    rating->m_level = nullptr;
    rating->setRating(6, 1234.5, 7);
    EXPECT_EQ(shown(*rating), "goldRate1 goldRate2 goldRate3 ");
}

TEST_F(Marks, OneMarkWithTheRate) {
    auto* rating = put(marks("ZQVRating2"))->find<ZQVRating>();
    rating->m_level->setActive(false);
    for (engine::Object* mark : rating->object().children())
        if (!mark->find<engine::Text>()) mark->add<engine::Text>();
    // Only the first mark of the colour is used here, and the rate is cut, not rounded: 1234.9
    // becomes 1234.
    rating->setRating(4, 1234.9, 7);
    EXPECT_EQ(shown(*rating), "goldRate1 1234 ");
    rating->setRating(0, 15.2, -1);
    EXPECT_EQ(shown(*rating), "noRate 15 ");
}

TEST_F(Marks, AMissingPictureIsReplacedByTheCommonOne) {
    auto* flag = put(R"(<use template="Flag" name="f"/>)")->find<ZQVFlag>();
    flag->setFlag(142);
    EXPECT_EQ(flag->m_mainFlag->shownSprite()->name, "flag/c142");
    flag->setFlag(9999);
    EXPECT_EQ(flag->m_mainFlag->shownSprite()->name, "icons/globe");

    auto* project = put(R"(<use template="Project" name="p"/>)")->find<ZQVProject>();
    const int phone = 119, web = 1;
    project->setProject(phone);
    EXPECT_THAT(project->m_tex->shownSprite()->name, testing::StartsWith("projects/"));
    EXPECT_TRUE(project->m_back->object().active());
    // Without a picture of its own, a project gets the common icon and loses the badge behind it.
    project->setProject(web);
    EXPECT_EQ(project->m_tex->shownSprite()->name, "unknown/ui_project_icon_none");
    EXPECT_FALSE(project->m_back->object().active());
}

TEST_F(Marks, EveryStatusHasItsSprites) {
    // Statuses 4 and 6 have no look. The loop also tries one number below the range and one above
    // it.
    const std::vector<int> looks{0, 1, 2, 3, 5, 7, 8, 9, 10};
    for (int status = -1; status < 12; ++status) {
        const auto* look = StatusLook::of(status);
        ASSERT_EQ(look != nullptr, std::find(looks.begin(), looks.end(), status) != looks.end()) << status;
        if (!look) continue;
        EXPECT_TRUE(look->icon() && look->icon("statusFrames") && look->badge()) << status;
        EXPECT_EQ(look->icon("statusStars") != nullptr, status > 1) << status;
        // Status 2 is the one look without these two frames.
        EXPECT_EQ(look->frame("hl") && look->frame("down"), status != 2) << status;
    }
    EXPECT_EQ(StatusLook::ofTable("10:5:x"), StatusLook::of(10));
    // Status 1 has a look, but the text lacks the further fields, so it gives none.
    EXPECT_EQ(StatusLook::ofTable("1"), nullptr);
}

}  // namespace
