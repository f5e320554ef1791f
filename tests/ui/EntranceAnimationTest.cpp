/*
 * Checks how a label counts up to a new sum and how an object pops in. The fixture puts a text
 * under a scene and measures an animation by running frames until the world's counter of visible
 * changes stands still. The first test leads one label through a series of sums whose order
 * matters, because each is judged against the one before.
 */
#include "ui/EntranceAnimation.h"

#include "engine/Class.h"
#include "engine/Text.h"
#include "tests/support/House.h"

namespace {

struct Arriving : testing::Test {
    Arriving() { label->object().setParent(scene); }
    /// For how many seconds the view still changes, up to 2.
    double moves() {
        int frames = 0;
        // A label at rest still costs one frame, which gives 1 / 60, about 0.017 seconds. That is
        // why the tests compare with 0.1 and not with 0.
        for (std::uint64_t before = 0; frames < 120 && before != engine::world().visibleChanges(); ++frames) {
            before = engine::world().visibleChanges();
            house.frame();
        }
        return frames / 60.0;
    }
    House house;
    engine::Object* scene = engine::Object::make("scene");
    engine::Text* label = engine::Object::make("label")->add<engine::Text>();
};

TEST_F(Arriving, ChipsThatComeAreCountedUpAndOthersAreGoneAtOnce) {
    const auto write = [&](std::int64_t money, const char* text) {
        EntranceAnimation::countUp(label, money);
        // The text is final at once; only the picture counts.
        EXPECT_EQ(label->text(), text) << "whoever reads it finds the end";
    };
    write(500000, "5,000.00");
    EXPECT_LT(moves(), 0.1) << "the first sum is no news";
    house.run(1);
    write(600000, "6,000.00");
    EXPECT_NEAR(moves(), 0.7, 0.1);
    // From 6,000 to 9,000 is a gain of a half, while the step before was a gain of a fifth.
    write(900000, "9,000.00");
    EXPECT_NEAR(moves(), 1.4, 0.1) << "half as much again";
    write(950000, "9,500.00");
    house.run(0.1);
    write(950000, "9,500.00");
    EXPECT_GT(moves(), 0.4) << "told twice it goes on";
    write(980000, "9,800.00");
    house.run(0.1);
    write(979000, "9,790.00");
    EXPECT_LT(moves(), 0.1) << "a bet is gone in the middle of it";
    // A sum that changed while another scene was in view isn't counted up.
    scene->setActive(false);
    house.run(1);
    scene->setActive(true);
    write(5000000, "50,000");
    EXPECT_LT(moves(), 0.1);
    house.run(1);
    write(5100000, "51,000");
    house.run(0.1);
    scene->setActive(false);
    scene->setActive(true);
    EXPECT_LT(moves(), 0.1) << "who hides it finds the end there";
    write(-1, "");
}

TEST_F(Arriving, EndsInTheOwnSizeAlsoAfterHiding) {
    const auto size = [&] { return label->transform().scale().x; };
    EntranceAnimation::popIn(label->object(), 0.4f, 2);
    EXPECT_FLOAT_EQ(size(), 0.4f);
    // The scale has to overshoot 1 on its way and be back at exactly 1 within 30 frames, half a
    // second.
    float largest = 0;
    for (int i = 0; i < 30; ++i) {
        house.frame();
        largest = std::max(largest, size());
    }
    EXPECT_GT(largest, 1.05f);
    EXPECT_EQ(size(), 1);
    EXPECT_LT(moves(), 0.1) << "at rest it costs nothing";
    EntranceAnimation::popIn(label->object(), 2);
    house.frame();
    EXPECT_GT(size(), 1);
    // Hiding in the middle must set the final size at once, or the label would return with the
    // scale it was hidden at.
    scene->setActive(false);
    EXPECT_EQ(size(), 1);
    scene->setActive(true);
    house.frame();
    EXPECT_EQ(size(), 1);
}

}  // namespace
