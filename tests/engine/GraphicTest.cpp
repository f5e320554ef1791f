#include "engine/Canvas.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Painter.h"
#include "engine/Platform.h"
#include "tests/support/House.h"

namespace {

using engine::Image;
using engine::Object;
using engine::Vec2;

/// Writes down what a graphic's `cullChanged` says.
struct Notices : engine::Tracked {
    explicit Notices(engine::Graphic& graphic) { graphic.cullChanged.connect(this, &Notices::take); }
    void take(bool hidden) { told += hidden ? "hidden " : "visible "; }
    std::string read() { return std::exchange(told, {}); }
    std::string told;
};

struct ClipRectTest : testing::Test {
    House house;
    Object* window = Object::make("window");
    Object* content = Object::make("content", window);
    std::vector<std::unique_ptr<Notices>> notices;

    ClipRectTest() {
        window->transform().setSizeDelta({100, 100});
        window->add<engine::ClipRect>();
    }
    /// Adds a row below the last one. Each is as high as the window, and the first one fills it.
    Image* addRow() {
        Object* row = Object::make("row", content);
        row->transform().setAnchoredPosition({0, -100.f * static_cast<float>(notices.size())});
        auto* image = row->add<Image>();
        notices.push_back(std::make_unique<Notices>(*image));
        return image;
    }
};

TEST_F(ClipRectTest, TellsEachRowWhenItComesIntoViewAndWhenItLeaves) {
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(addRow()->culled());
    house.frame();
    EXPECT_EQ(notices[0]->read(), "visible ");
    EXPECT_EQ(notices[1]->read() + notices[2]->read(), "");

    content->transform().setAnchoredPosition({0, 150});
    house.frame();
    EXPECT_EQ(notices[0]->read(), "hidden ");
    EXPECT_EQ(notices[1]->read(), "visible ");
    EXPECT_EQ(notices[2]->read(), "visible ");

    // Nothing is reported about an inactive row. Once it is active again, it is reported anew.
    content->setActive(false);
    house.frame();
    content->setActive(true);
    house.frame();
    EXPECT_EQ(notices[1]->read(), "visible ");

    // It is also reported if a press has already computed the draw order in this frame.
    window->get<engine::ClipRect>()->setEnabled(false);
    engine::drawOrder();
    house.frame();
    EXPECT_EQ(notices[0]->read(), "visible ");
}

TEST_F(ClipRectTest, ARowMadeFromANoticeIsSeenInTheSameFrame) {
    struct Maker : engine::Tracked {
        void make(bool hidden) {
            if (!hidden) made = test->addRow();
        }
        ClipRectTest* test = nullptr;
        Image* made = nullptr;
    } maker;
    maker.test = this;
    addRow()->cullChanged.connect(&maker, &Maker::make);
    notices.clear();  // so that the next row lies at the top again
    house.frame();
    ASSERT_TRUE(maker.made);
    EXPECT_FALSE(maker.made->culled());
}

TEST_F(ClipRectTest, AClipWithinAClipShowsWhatBothShow) {
    content->transform().setSizeDelta({100, 100});
    content->transform().setAnchoredPosition({0, -80});
    content->add<engine::ClipRect>();
    Image* above = addRow();
    above->transform().setSizeDelta({100, 20});
    above->transform().setAnchoredPosition({0, 70});
    house.frame();
    EXPECT_TRUE(above->culled());
    above->transform().setAnchoredPosition({0, 45});
    house.frame();
    EXPECT_FALSE(above->culled());
}

TEST(CanvasTest, FitsItsReferenceToTheScreen) {
    House house;
    auto& machine = engine::deviceInfo();
    machine.width = 576;
    machine.height = 2048;
    Object* root = Object::make("root");
    auto* scaler = root->add<engine::CanvasScaler>();
    auto* canvas = root->add<engine::Canvas>();
    Object* child = Object::make("child", root);
    child->transform().setAnchors({0, 0}, {0, 0});
    child->transform().setPivot({0, 0});
    EXPECT_EQ(canvas->scale(), 0.5f);
    EXPECT_EQ(root->transform().size(), Vec2(1152, 4096));
    EXPECT_EQ(child->transform().bounds(), (engine::Rect{0, 0, 50, 50}));

    scaler->setMatch(1);
    EXPECT_EQ(root->transform().size(), Vec2(576, 2048));
    scaler->setMatch(0.5f);
    EXPECT_NEAR(canvas->scale(), std::sqrt(0.5f), 1e-5f);
    scaler->setReference({1, 1});
    scaler->setMatch(0);
    EXPECT_EQ(canvas->scale(), 576);

    scaler->setReference({1152, 2048});
    machine.width = 2304;
    house.frame();
    EXPECT_EQ(canvas->scale(), 2);

    // A very wide screen shows as much from top to bottom as one of 19.5:9.
    scaler->setReference({1170, 2048});
    for (const int width : {2340, 2560, 5120}) {
        machine.width = width;
        machine.height = 1080;
        house.frame();
        EXPECT_EQ(root->transform().size().y, 540) << width;
    }
}

}  // namespace
