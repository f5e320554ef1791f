// Films on slot machines. A scripted film takes the place of a real one and tells at which frame it is.
#include "core/ZQEventManager.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "slots/ZQES.h"
#include "slots/ZQVSlotVideo.h"
#include "tests/support/House.h"

namespace {

using namespace ZQ::Slot::Slots;

// The time stands still unless a test moves it with show() or the code under test with setTime(),
// so house.frame() meets exactly the frame that was set.
struct Film : engine::Video::Clip {
    bool prepared() const override { return ready; }
    void play() override { plays = true; }
    void pause() override { plays = false; }
    bool playing() const override { return plays; }
    // The frames run from 0 to 268 at 25 a second, which makes 10.76 seconds.
    double length() const override { return 269 / 25.0; }
    double time() const override { return at; }
    void setTime(double seconds) override { at = seconds; }
    engine::TexturePtr picture() const override { return nullptr; }
    void show(int frame) { at = frame / 25.0; }
    // Rounds, because a frame divided by 25 and multiplied again can end just below the whole
    // number, and the cast alone would then give the frame before.
    int frame() const { return static_cast<int>(std::lround(at * 25)); }

    bool ready = false, plays = false;
    double at = 0;
};

struct Films : engine::Video {
    std::unique_ptr<Clip> open(const std::string& name) override {
        // Without a slash, rfind() gives npos, and npos + 1 is 0, so the whole name stays.
        file = name.substr(name.rfind('/') + 1);
        auto film = std::make_unique<Film>();
        // Only borrowed: the caller owns the film, so the pointer is good just as long as the
        // caller keeps the one opened last.
        shown = film.get();
        return film;
    }
    std::string file;
    Film* shown = nullptr;
};

struct SlotVideo : testing::Test {
    SlotVideo() {
        auto made = std::make_unique<Films>();
        films = made.get();
        engine::Video::install(std::move(made));
        screen = engine::Object::make("Screen");
        picture = screen->add<engine::TextureRect>();
    }
    ~SlotVideo() override { engine::Video::install(nullptr); }

    House house;
    ZQ::Common::Events::ZQEventManager bus;
    Films* films;
    engine::Object* screen;
    engine::TextureRect* picture;
};

TEST_F(SlotVideo, ACharacterPlaysItsScenesAsOftenAsAsked) {
    auto* turtle = screen->add<ZQVSlotVideoTurtle>();
    house.frame();
    Film& film = *films->shown;
    EXPECT_EQ(film.frame(), 155) << "it greets";
    EXPECT_EQ(picture->color().a, 0) << "nothing is there to be seen yet";
    film.ready = true;
    house.frame();
    EXPECT_EQ(picture->color().a, 1);

    turtle->eventSend(ZQES::eSpinStart);
    // Each run begins at 43, and the frame after 103 sends the film back there. After the fifth
    // jump m_count is 1.
    for (int run = 1; run <= 5; ++run) {
        EXPECT_EQ(film.frame(), 43) << run;
        EXPECT_EQ(turtle->m_frameEnd, 103) << run;
        film.show(103);
        house.frame();
    }
    EXPECT_EQ(turtle->m_count, 1) << "from here on it does as it likes";
}

TEST_F(SlotVideo, APanelCoversItsReelUntilTheNextSpin) {
    auto* panel = screen->add<ZQVSlotVideo>();
    auto* reel = engine::Object::make("Reel")->add<ZQVObject>();
    panel->m_reel = reel;
    ZQVSlotVideo::m_clips = {"storm", "calm"};
    house.frame();
    // Clips count from 1: with two names, 3 opens nothing and 2 opens the second, "calm".
    panel->play(3);
    EXPECT_EQ(films->shown, nullptr);
    panel->play(2);
    EXPECT_EQ(films->file, "calm");
    house.frame();
    EXPECT_TRUE(reel->object().active());
    films->shown->ready = true;
    house.frame();
    EXPECT_FALSE(reel->object().active());
    films->shown->show(268);
    films->shown->ended();
    EXPECT_EQ(films->shown->frame(), 0);
    panel->eventSend(ZQES::eSpinStart);
    EXPECT_FALSE(films->shown->plays);
    EXPECT_EQ(picture->color().a, 0);
}

}  // namespace
