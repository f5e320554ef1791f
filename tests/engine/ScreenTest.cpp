/*
 * Tests drawing, window events and the window's size by running the real engine on an invisible
 * screen. Some functions of SDL are defined here again and answer from static variables, with
 * which a test plays an old graphics card, a stubborn desktop or a touch screen. The drawing tests
 * build a tree of objects, run a frame and compare pixels, partly against the same scene drawn as
 * a whole. The window tests push SDL events, which Screen::poll takes in and input().update() or a
 * frame then hands to the objects. The world is cleared before the screen is closed, as the
 * objects belong to what it shows.
 */
#include "engine/Screen.h"

#include <GL/gl.h>
#include <SDL.h>
#include <dlfcn.h>

#include "engine/Canvas.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Input.h"
#include "engine/Platform.h"
#include "engine/Pointer.h"
#include "engine/Text.h"
#include "engine/TextInput.h"
#include "tests/support/House.h"

#include <X11/Xlib.h>  // last, since it gives words like None a meaning of their own

/// Called in place of the next wait for an input method's answer, since no test waits for real time.
static std::function<void()> meanwhile;
extern "C" void SDL_Delay(Uint32) {
    // The function is taken out before it is called, so it runs once, and the waits after it pass
    // at once.
    if (meanwhile) std::exchange(meanwhile, nullptr)();
}

/// The touch screen's name as SDL tells it; null: none.
static const char* glass = nullptr;
extern "C" const char* SDL_GetTouchName(int) {
    return glass;
}
// Where the desktop says that the pointer is. A test moves it to play a desktop that knows more
// than the finger's events tell.
static SDL_Point desktopPointer;
extern "C" Uint32 SDL_GetGlobalMouseState(int* x, int* y) {
    *x = desktopPointer.x;
    *y = desktopPointer.y;
    return 0;
}

/// The name of SDL's video driver.
static const char* desktop = "offscreen";
extern "C" const char* SDL_GetCurrentVideoDriver() {
    return desktop;
}

/// Whether the graphics card is too old. Then a context can be created only if the processor draws.
static bool oldCard = false;
/// The size that the desktop has given the window; {0, 0}: the one that was asked for.
static SDL_Point given{};
extern "C" SDL_GLContext SDL_GL_CreateContext(SDL_Window* window) {
    if (oldCard && !std::getenv("LIBGL_ALWAYS_SOFTWARE")) {
        XErrorEvent refusal{};
        refusal.request_code = 150;  // a request of an X extension, such as GLX
        // Xlib hands out the current handler only when another is set, so it is swapped out and
        // put back at once. Calling it directly tells the engine of the refusal as Xlib would,
        // without a display.
        const XErrorHandler hears = XSetErrorHandler(nullptr);
        XSetErrorHandler(hears);
        hears(nullptr, &refusal);
        return nullptr;
    }
    // The definition here hides SDL's own, which is therefore looked up in the libraries that come
    // after this program.
    const auto real = reinterpret_cast<SDL_GLContext (*)(SDL_Window*)>(dlsym(RTLD_NEXT, "SDL_GL_CreateContext"));
    const SDL_GLContext context = real(window);
    // OpenGL starts a new context with a viewport of the window's size, so changing it here passes
    // for a window that got another size than it asked for.
    if (given.x) glViewport(0, 0, given.x, given.y);
    return context;
}

/// The pixels that the window keeps, whatever size SDL was asked for; {0, 0}: it takes that size.
static SDL_Point kept{};
extern "C" void SDL_GL_GetDrawableSize(SDL_Window* window, int* width, int* height) {
    SDL_GetWindowSize(window, width, height);
    // The width alone tells whether a size is set, so a kept size needs one above 0.
    if (!kept.x) return;
    *width = kept.x;
    *height = kept.y;
}

namespace {

using engine::Bitmap;
using engine::Color;
using engine::Object;

/// A screen of 100 × 100 pixels with a canvas over it.
struct ScreenTest : testing::Test {
    House house;
    Object* canvas = nullptr;
    Bitmap shown;

    void SetUp() override {
        ASSERT_TRUE(engine::Screen::open({"test", 100, 100, true}));
        canvas = Object::make("canvas");
        canvas->add<engine::Canvas>();
    }
    void TearDown() override {
        // The objects go while the screen is still open, so nothing that they give back on their
        // way out finds it gone.
        engine::world().clear();
        engine::Screen::close();
    }
    /// `at` is counted from the parent's lower left corner.
    static Object* put(Object* parent, engine::Rect at) {
        Object* object = Object::make("object", parent);
        // With both anchors and the pivot in the lower left corner, the position and the size
        // delta are plain pixels, whatever size the parent has.
        object->transform().setAnchors({0, 0}, {0, 0});
        object->transform().setPivot({0, 0});
        object->transform().setAnchoredPosition({at.x, at.y});
        object->transform().setSizeDelta({at.width, at.height});
        return object;
    }
    static Object* paint(Object* parent, engine::Rect at, const Color& color) {
        Object* object = put(parent, at);
        object->add<engine::Image>()->setColor(color);
        return object;
    }
    void look() {
        // The frame has to come first, since it brings the changes made to the objects into the
        // picture that is then copied.
        house.frame();
        shown = engine::Screen::picture();
    }
    /// The same scene, drawn as a whole: any change of the screen's size makes that necessary.
    static Bitmap wholePicture() {
        // The picture that is 90 pixels wide is thrown away. Going back to 100 is a second change
        // of size, so the one returned can't be pieced together from an earlier frame.
        engine::deviceInfo().width = 90;
        engine::Screen::picture();
        engine::deviceInfo().width = 100;
        return engine::Screen::picture();
    }
    /// Red, green and blue as hexadecimal digits, counted from the lower left.
    std::string at(int x, int y) {
        // The rows of a bitmap run downwards, so y is turned round: with a height of 100, y = 0
        // reads row 99.
        const std::uint8_t* pixel = shown.at(x, shown.height - 1 - y);
        return fmt::format("{:02x}{:02x}{:02x}", pixel[0], pixel[1], pixel[2]);
    }
};

constexpr Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1};

TEST_F(ScreenTest, DrawsInTheOrderOfTheTreeAndOfTheCanvases) {
    Object* below = paint(canvas, {10, 10, 40, 40}, red);
    paint(canvas, {30, 10, 40, 40}, green);
    Object* other = Object::make("other", canvas);
    // This canvas comes last in the tree, yet its order of -1 puts it behind the outer one.
    // Otherwise its blue would cover everything.
    other->add<engine::Canvas>()->order = -1;
    paint(other, {0, 0, 100, 100}, blue);
    look();
    EXPECT_EQ(at(20, 20), "ff0000");
    EXPECT_EQ(at(40, 20), "00ff00");
    EXPECT_EQ(at(80, 80), "0000ff");
    // A rectangle from 10 with a size of 40 covers the pixels 10 to 49, so both 9 and 50 still
    // show the blue behind it.
    EXPECT_EQ(at(9, 20) + at(10, 20) + at(10, 49) + at(10, 50), "0000ffff0000ff00000000ff");
    // Red is now drawn after green and wins where the two overlap, which is from 30 to 49 across.
    below->toFront();
    look();
    EXPECT_EQ(at(40, 20), "ff0000");
}

TEST_F(ScreenTest, ClipsMasksAndFades) {
    Object* clip = put(canvas, {10, 10, 40, 40});
    clip->add<engine::ClipRect>();
    // Places count from the parent's corner: the red begins at 10 + 20 = 30 and would reach 130,
    // but the clip ends it at 50.
    paint(clip, {20, 20, 100, 100}, red);
    Object* mask = put(canvas, {60, 60, 40, 40});
    mask->add<engine::SoftMask>()->setSprite(engine::sprites::find("kit/disc"));
    // The green is larger than the mask on all sides, so the disc alone decides what shows: the
    // middle at 80, 80 does, while 61, 61 lies in a corner outside the disc.
    paint(mask, {-20, -20, 100, 100}, green);
    Object* faded = put(canvas, {60, 0, 40, 40});
    faded->add<engine::CanvasGroup>()->setAlpha(0.5f);
    Object* inner = put(faded, {0, 0, 40, 40});
    // Nested groups multiply: 0.5 × 0.5 = 0.25, and a quarter of white over black is 64, or 40 in
    // hexadecimal.
    inner->add<engine::CanvasGroup>()->setAlpha(0.5f);
    paint(inner, {0, 0, 40, 40}, {1, 1, 1, 1});
    look();
    EXPECT_EQ(at(29, 40) + at(30, 40) + at(49, 49) + at(50, 49), "000000ff0000ff0000000000");
    EXPECT_EQ(at(80, 80) + at(61, 61) + at(55, 80), "00ff00000000000000");
    EXPECT_EQ(at(80, 20), "404040");

    // The next frame shows what has moved, faded or been switched off since.
    clip->transform().setAnchoredPosition(clip->transform().anchoredPosition() + engine::Vec2(0, 20));
    inner->get<engine::CanvasGroup>()->setAlpha(0);
    mask->get<engine::SoftMask>()->setEnabled(false);
    look();
    // The clip now spans 30 to 70 in height and the red in it starts at 50. So 49 is below the
    // red, 50 is its first row and 70 is the first one cut off.
    EXPECT_EQ(at(35, 49) + at(35, 50) + at(35, 70), "000000ff0000000000");
    // An alpha of 0 in the inner group is enough to hide the white. Without its mask, the green
    // fills the corner that the disc had left out.
    EXPECT_EQ(at(80, 20) + at(61, 61), "00000000ff00");
}

TEST_F(ScreenTest, BordersKeepTheirSizeInPicturesAndMasks) {
    Bitmap bitmap{12, 12, std::vector<std::uint8_t>(12 * 12 * 4, 255)};
    // Row 0 is the top one, so the rows 8 to 11 are the lowest four.
    for (int y = 8; y < 12; ++y)
        for (int x = 0; x < 4; ++x) bitmap.at(x, y)[3] = 0;  // the lower left corner is clear
    const auto made =
        std::make_shared<engine::Sprite>(*engine::Sprite::make(std::make_shared<engine::Texture>(bitmap)));
    // The border is as wide as the clear corner, so that corner should stay 4 × 4 pixels however
    // far the rest is stretched.
    made->border = engine::Vec4(4);
    paint(canvas, {0, 0, 60, 40}, green)->get<engine::Image>()->setSprite(made);
    Object* mask = put(canvas, {0, 50, 60, 40});
    mask->add<engine::SoftMask>()->setSprite(made);
    paint(mask, {-10, -10, 100, 100}, green);
    look();
    // Stretched as a whole, 12 pixels to 60 × 40, the clear corner would grow to 20 × 13.3 and
    // swallow the points at 16 across and 12 up. With a border they are green, and just 1, 1 is
    // clear.
    for (const int below : {0, 50}) {
        EXPECT_EQ(at(1, below + 1) + at(16, below + 1) + at(1, below + 12) + at(58, below + 38),
                  "00000000ff0000ff0000ff00");
        // The picture and the mask both end at 60. In the masked one the green itself goes on to
        // 90, so here it is the mask that cuts.
        EXPECT_EQ(at(61, below + 1), "000000");
    }
}

TEST_F(ScreenTest, PartialDrawingEqualsAWholeFrame) {
    std::vector<Object*> objects;
    for (int i = 0; i < 12; ++i) {
        const auto step = static_cast<float>(i);
        // Places between pixels and an alpha of 0.6 make mistakes visible: a strip that is drawn
        // twice, or not cleared before, gets another color.
        objects.push_back(paint(canvas, {step * 8, step * 7.3f, 20, 15.5f}, {step / 12, 1 - step / 12, 0.5f, 0.6f}));
    }
    Object* clip = put(canvas, {50, 5, 40, 40});
    clip->add<engine::ClipRect>();
    paint(clip, {-10, 20, 100, 100}, red);
    auto* text = put(canvas, {0, 50, 100, 50})->add<engine::Text>();
    text->setText("1");
    look();
    // The changes build on one another. The object switched off in the fourth comes back in the
    // seventh, and the clip has moved before it is destroyed.
    const std::function<void()> changes[] = {
        [&] {
            objects[2]->transform().setAnchoredPosition({70, 60});
        },
        [&] { objects[7]->get<engine::Image>()->setColor(blue); },
        [&] {
            objects[4]->transform().setAngles({0, 0, 30}), objects[11]->transform().setAnchoredPosition({3, 3});
        },
        [&] { objects[5]->setActive(false); },
        [&] { text->setText("234"); },
        [&] {
            clip->transform().setAnchoredPosition({45, 15});
        },
        [&] { objects[0]->toFront(), objects[5]->setActive(true); },
        [&] { clip->destroy(); },
    };
    for (std::size_t i = 0; i < std::size(changes); ++i) {
        changes[i]();
        look();
        // The partly drawn picture was copied by look() before the whole one is made, so the two
        // are independent. The whole drawing also gives the next change a correct picture to start
        // from.
        EXPECT_EQ(wholePicture().pixels, shown.pixels) << "after change " << i;
    }
}

TEST_F(ScreenTest, PartialDrawingOverLayersEqualsAWholeFrame) {
    // Plays the same 300 frames either way. Whole pictures would wipe out mistakes that partial
    // drawing carries from one frame to the next, so they can't be taken during the same run but
    // need one of their own.
    const auto film = [&](bool whole) {
        Object* scene = put(canvas, {0, 0, 100, 100});
        std::vector<Object*> layers;
        for (int i = 0; i < 8; ++i) {
            const float shade = static_cast<float>(i) / 8;
            layers.push_back(paint(scene, {0, 0, 100, 100}, {shade, 1 - shade, 0.5f, 0.4f}));
        }
        auto* text = put(scene, {0, 0, 100, 40})->add<engine::Text>();
        Object* moved = paint(scene, {0, 0, 60, 50.5f}, {1, 0.5f, 0, 0.7f});
        paint(scene, {10, 0, 20, 100}, {0, 0, 1, 0.3f});
        std::vector<Bitmap> pictures;
        for (int i = 0; i < 300; ++i) {
            // Both places jump by a remainder, so the object leaves one spot and covers another:
            // in frame 10 it is at 70 % 50 = 20 and 30 % 60 + 0.3 = 30.3.
            moved->transform().setAnchoredPosition(
                {static_cast<float>(i * 7 % 50), static_cast<float>(i * 3 % 60) + 0.3f});
            // This happens in the frames 10, 50 and so on up to 290, which gives the layers 0 to 7
            // their turn, one after the other.
            if (i % 40 == 10) layers[static_cast<std::size_t>(i / 40)]->get<engine::Image>()->setColor(green);
            if (i % 50 == 0) text->setText(std::to_string(i));
            // Layer 5 goes off in frame 60, on again in 150 and off in 240.
            if (i % 90 == 60) layers[5]->setActive(!layers[5]->active());
            look();
            pictures.push_back(whole ? wholePicture() : shown);
        }
        // The second film has to start from an empty canvas, or it would be drawn over the first
        // one's objects.
        scene->destroy();
        return pictures;
    };
    const std::vector<Bitmap> pieces = film(false), wholes = film(true);
    // Stops at the first frame that differs, since a mistake usually stays in those that follow.
    for (std::size_t i = 0; i < pieces.size(); ++i) ASSERT_EQ(pieces[i].pixels, wholes[i].pixels) << "frame " << i;
}

TEST_F(ScreenTest, DrawsAgainOnlyAfterAVisibleChange) {
    auto* image = paint(canvas, {0, 0, 40, 40}, red)->get<engine::Image>();
    put(canvas, {0, 50, 100, 50})->add<engine::Text>()->setText("Text");
    look();
    look();
    // Asking also takes the mark away. This call clears what building the scene has left, so the
    // next answer is about one idle frame.
    engine::world().takeVisibleChange();
    look();
    EXPECT_FALSE(engine::world().takeVisibleChange());
    image->setColor(blue);
    EXPECT_TRUE(engine::world().takeVisibleChange());
    // Setting the color that the image already has must not count as a change, or an idle game
    // would go on drawing.
    image->setColor(blue);
    EXPECT_FALSE(engine::world().takeVisibleChange());
}

/// Writes down presses, with the pointer's id and the place, and clicks. Counts the fingers that are over it.
class Pressed : public engine::Component,
                public engine::PointerDownHandler,
                public engine::PointerClickHandler,
                public engine::PointerEnterHandler,
                public engine::PointerExitHandler {
public:
    // The mouse has the id -1, for which the comparison adds 0. The fingers count from 0 and add
    // 1.
    void pointerEnter(engine::PointerEvent& event) override { over += event.id >= 0; }
    void pointerExit(engine::PointerEvent& event) override { over -= event.id >= 0; }
    void pointerDown(engine::PointerEvent& event) override {
        log += fmt::format("{} at {} {}, ", event.id, event.at.x, event.at.y);
    }
    void pointerClick(engine::PointerEvent&) override { log += "click, "; }
    std::string log;
    int over = 0;
};

TEST(WindowTest, ReportsMouseFingersAndKeys) {
    House house;
    setenv("SDL_VIDEODRIVER", "offscreen", 1);  // a window like any other, except that nobody sees it
    ASSERT_TRUE(engine::Screen::open({"test", 200, 100, false}));
    Object* canvas = Object::make("canvas");
    canvas->add<engine::Canvas>();
    Object* target = ScreenTest::put(canvas, {0, 0, 200, 100});
    target->add<engine::Image>();
    auto* pressed = target->add<Pressed>();
    house.frame();

    SDL_Event event{};
    // SDL counts from the top and the engine from the bottom: 10 in a window of 100 becomes 90.
    event.button = {.type = SDL_MOUSEBUTTONDOWN,
                    .timestamp = 0,
                    .windowID = 1,
                    .which = 0,
                    .button = SDL_BUTTON_LEFT,
                    .state = SDL_PRESSED,
                    .clicks = 1,
                    .padding1 = 0,
                    .x = 30,
                    .y = 10};
    SDL_PushEvent(&event);
    // SDL's names 70 and 71 arrive as the ids 0 and 1. Fingers come as fractions of the window:
    // 0.5 × 200 = 100 across, and 0.25 × 100 = 25 from the top, which is 75 from the bottom.
    for (const SDL_FingerID finger : {70, 71}) {
        event = {};
        event.tfinger = {.type = SDL_FINGERDOWN,
                         .timestamp = 0,
                         .touchId = 1,
                         .fingerId = finger,
                         .x = 0.5f,
                         .y = 0.25f,
                         .dx = 0,
                         .dy = 0,
                         .pressure = 1,
                         .windowID = 1};
        SDL_PushEvent(&event);
    }
    EXPECT_TRUE(engine::Screen::poll());
    engine::input().update();
    EXPECT_EQ(pressed->log, "-1 at 30 90, 0 at 100 75, 1 at 100 75, ");

    event = {};
    event.type = SDL_KEYDOWN;
    // Ctrl+C on a Russian keyboard.
    event.key.keysym = {.scancode = SDL_SCANCODE_C, .sym = 0x441, .mod = KMOD_CTRL, .unused = 0};
    SDL_PushEvent(&event);
    engine::Screen::poll();
    engine::input().update();
    // The key's symbol is a Cyrillic letter, so C can be recognized only by the key's place on the
    // keyboard.
    EXPECT_TRUE(engine::input().wentDown(engine::Key::C));

    engine::Screen::draw();
    event = {};
    event.type = SDL_QUIT;
    SDL_PushEvent(&event);
    EXPECT_FALSE(engine::Screen::poll());
    engine::world().clear();
    engine::Screen::close();
}

TEST(WindowTest, TypingAroundAPressReachesTheRightField) {
    House house;
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    ASSERT_TRUE(engine::Screen::open({"test", 200, 100, false}));
    Object* canvas = Object::make("canvas");
    canvas->add<engine::Canvas>();
    std::vector<engine::TextInput*> lines;
    for (const float below : {0.f, 50.f}) {
        Object* line = ScreenTest::put(canvas, {0, below, 200, 50});
        line->add<engine::Image>();
        lines.push_back(line->add<engine::TextInput>());
    }
    lines[1]->content = engine::TextInput::Content::Password;
    house.frame();

    const auto write = [](const char* text) {
        SDL_Event event{};
        event.type = SDL_TEXTINPUT;
        SDL_strlcpy(event.text.text, text, sizeof event.text.text);
        SDL_PushEvent(&event);
    };
    // A key goes down before the text, unlike in write(), which stands for what an input method
    // reports. After a press on another field, this difference decides which of the two gets the
    // text.
    const auto type = [&](const char* letter) {
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        SDL_PushEvent(&event);
        write(letter);
    };
    const auto pressOnPassword = [] {
        SDL_Event event{};
        event.type = SDL_MOUSEBUTTONDOWN;
        event.button.button = SDL_BUTTON_LEFT;
        // Ten pixels from the top is 90 from the bottom, which lies in the upper line, the one for
        // the password.
        event.button.x = event.button.y = 10;
        SDL_PushEvent(&event);
    };
    const auto written = [&] {
        // Text around a press may have to wait for the press to be handled, so it gets a second
        // frame to arrive.
        for (int frame = 0; frame < 2; ++frame) {
            engine::Screen::poll();
            engine::input().update();
        }
        return lines[0]->text() + "|" + lines[1]->text();
    };
    lines[0]->select();
    type("a");
    EXPECT_EQ(written(), "a|");
    EXPECT_STREQ(SDL_GetHint(SDL_HINT_IME_INTERNAL_EDITING), "1");
    pressOnPassword();
    type("b");
    EXPECT_EQ(written(), "a|b");

    lines[0]->select();
    pressOnPassword();
    write("한");  // composed before the press, but reported after it
    // This comes while the engine waits for the input method, and still belongs to the field that
    // was left.
    meanwhile = [&] { write("글"); };
    EXPECT_EQ(written(), "a한글|b");

    lines[0]->select();
    pressOnPassword();
    const auto hidden = [] { return SDL_GetHintBoolean(SDL_HINT_IME_INTERNAL_EDITING, SDL_TRUE) == SDL_FALSE; };
    // The hint is read during the wait, when the press has not yet moved on to the password. A
    // letter typed then, with its key, goes to the password and replaces what was in it.
    meanwhile = [&] {
        EXPECT_TRUE(hidden()) << "it may be a password's first letter";
        type("c");
    };
    EXPECT_EQ(written(), "a한글|c");
    EXPECT_TRUE(hidden()) << "nobody else reads a password";
    engine::world().clear();
    engine::Screen::close();
}

/// A window of 200 × 100 pixels with a mouse and a touch screen, where one press at a time counts.
struct TouchScreenTest : testing::Test {
    House house;
    Pressed* pressed = nullptr;

    void SetUp() override {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        ASSERT_TRUE(engine::Screen::open({"test", 200, 100, false}));
        engine::input().multiTouch = false;
        Object* canvas = Object::make("canvas");
        canvas->add<engine::Canvas>();
        Object* target = ScreenTest::put(canvas, {0, 0, 200, 100});
        target->add<engine::Image>();
        pressed = target->add<Pressed>();
        house.frame();
    }
    void TearDown() override {
        engine::world().clear();
        engine::Screen::close();
        // These variables outlive the fixture, so without this the next test would begin with this
        // one's touch screen and driver.
        glass = nullptr;
        desktop = "offscreen";
    }
    /// Pushes an event as SDL does, with places counted from the upper left. On Wayland, a finger is lifted with
    /// pressure only if the desktop has taken it.
    static void finger(SDL_EventType type, SDL_FingerID name, engine::Vec2 at, engine::Vec2 moved = {0, 0},
                       float pressure = 1) {
        SDL_Event event{};
        event.tfinger.type = type;
        event.tfinger.fingerId = name;
        // SDL tells of fingers in fractions of the window, here 200 × 100, so 50, 50 is sent as
        // 0.25, 0.5.
        event.tfinger.x = at.x / 200;
        event.tfinger.y = at.y / 100;
        event.tfinger.dx = moved.x / 200;
        event.tfinger.dy = moved.y / 100;
        event.tfinger.pressure = pressure;
        SDL_PushEvent(&event);
    }
    static void click(int x, int y) {
        SDL_Event event{};
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = x;
        event.button.y = y;
        // Both events are in the queue before anything is polled, so one frame hears of the press
        // and of its end.
        for (const SDL_EventType type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP}) {
            event.type = type;
            SDL_PushEvent(&event);
        }
    }
    /// Lets so many seconds pass. Returns what was pressed since the last call.
    std::string after(double seconds) {
        // Time passes in short frames with a poll before each, so that a finger counts as silent
        // because it sends nothing and not because nobody listened.
        for (double passed = 0; passed < seconds; passed += 0.05) {
            engine::Screen::poll();
            house.run(0.05);
        }
        return std::exchange(pressed->log, {});
    }
};

TEST_F(TouchScreenTest, AFingerWithoutAnEndBlocksOthersBriefly) {
    finger(SDL_FINGERDOWN, 70, {50, 50});
    EXPECT_EQ(after(2.5), "0 at 50 50, ");
    click(10, 10);
    finger(SDL_FINGERDOWN, 71, {100, 50});
    finger(SDL_FINGERUP, 71, {100, 50});
    EXPECT_EQ(after(0.5), "") << "it holds something still";
    // A finger that moves is still there, so the time for which it may block others starts again.
    finger(SDL_FINGERMOTION, 70, {51, 50});
    EXPECT_EQ(after(2.5), "");
    // The finger last moved about 2.5 seconds ago and still blocks this click. The one below comes
    // after about 3.1 seconds and counts, so the limit lies in between.
    click(10, 10);
    EXPECT_EQ(after(0.6), "");
    click(10, 10);
    EXPECT_EQ(after(0.1), "-1 at 10 90, click, ");
    finger(SDL_FINGERDOWN, 72, {100, 50});
    // Finger 70 was given up. Its late motion and end must neither disturb 72, which now has the
    // id 0, nor add a click.
    finger(SDL_FINGERMOTION, 70, {52, 50});
    finger(SDL_FINGERUP, 70, {52, 50});
    finger(SDL_FINGERUP, 72, {100, 50});
    EXPECT_EQ(after(0.1), "0 at 100 50, click, ") << "the first one down, beside who was given up";
    finger(SDL_FINGERDOWN, 73, {50, 50});
    // Long enough for 73 to be given up, so its motion below must not win the press back from 74.
    after(4);
    finger(SDL_FINGERDOWN, 74, {100, 50});
    finger(SDL_FINGERMOTION, 73, {51, 50});
    finger(SDL_FINGERUP, 74, {100, 50});
    EXPECT_EQ(after(0.1), "0 at 100 50, click, ");
    EXPECT_EQ(pressed->over, 0) << "nothing stays lit under who was given up";
}

TEST_F(TouchScreenTest, AFingerTakenByTheDesktopPressesNothing) {
    const auto downAt50 = [&] {
        finger(SDL_FINGERDOWN, 0, {50, 50});
        EXPECT_EQ(after(1), "0 at 50 50, ");
    };
    downAt50();
    // The end has a pressure of 1 after a second's rest, the sign of a finger that the desktop
    // took. So no click is logged before the next press.
    finger(SDL_FINGERUP, 0, {50, 50});
    finger(SDL_FINGERDOWN, 0, {150, 50});
    EXPECT_EQ(after(0.1), "0 at 150 50, ") << "on Wayland";
    // Without pressure this is an ordinary end, which gives the first click of the three. The two
    // taps after it end with pressure but within the frame they began in, and still click.
    finger(SDL_FINGERUP, 0, {150, 50}, {}, 0);
    finger(SDL_FINGERDOWN, 0, {50, 50});
    finger(SDL_FINGERUP, 0, {50, 50});
    finger(SDL_FINGERDOWN, 1, {50, 50});
    finger(SDL_FINGERUP, 1, {50, 50});
    EXPECT_EQ(after(0.1), "click, 0 at 50 50, click, 0 at 50 50, click, ") << "quick taps that one frame hears of";

    glass = "xwayland-touch:15";
    downAt50();
    // After a rest, one leap of 100 pixels without steps between stands for a new finger whose
    // start was never told. The old press ends without a click and a new one begins at 150.
    finger(SDL_FINGERMOTION, 0, {150, 50}, {100, 0});
    finger(SDL_FINGERUP, 0, {150, 50});
    EXPECT_EQ(after(0.1), "0 at 150 50, click, ");
    downAt50();
    // The desktop's pointer moves while the finger reports no motion, so the end belongs to
    // another touch and must not click.
    desktopPointer = {150, 50};
    finger(SDL_FINGERUP, 0, {50, 50});
    EXPECT_EQ(after(0.1), "") << "the next one didn't move";
    // With a name that isn't XWayland's, a pointer that moves during the press says nothing about
    // the finger, which clicks as usual.
    glass = "a real one";
    downAt50();
    desktopPointer = {50, 50};
    finger(SDL_FINGERUP, 0, {50, 50});
    EXPECT_EQ(after(0.1), "click, ") << "only the mouse moved";
}

TEST_F(TouchScreenTest, AFingerThatJumpsAfterARestKeepsItsId) {
    glass = "xwayland-touch:15";
    finger(SDL_FINGERDOWN, 0, {20, 50});
    EXPECT_EQ(after(1), "0 at 20 50, ");
    finger(SDL_FINGERMOTION, 0, {40, 50}, {20, 0});
    // This leap of 80 is as sudden as that of a new finger, but the smaller step just before it
    // shows a finger on its way.
    finger(SDL_FINGERMOTION, 0, {120, 50}, {80, 0});
    EXPECT_EQ(after(0.1), "") << "a screen tells of the way, too";
    // Two seconds pass without a poll. The finger may have moved meanwhile, so the leap of 100
    // that follows is no proof of a rest.
    house.run(2);
    finger(SDL_FINGERMOTION, 0, {20, 50}, {-100, 0});
    EXPECT_EQ(after(1), "") << "in a long frame nobody was heard";
    finger(SDL_FINGERUP, 0, {20, 50});
    EXPECT_EQ(after(0.1), "click, ");
}

TEST_F(TouchScreenTest, TurnsAsFarAsATilingDesktopAllows) {
    desktop = "x11";
    const auto width = [&](double seconds) {
        after(seconds);
        return engine::deviceInfo().width;
    };
    // The desktop sticks to 200 × 100 while the turned window asks for a width of 100. The engine
    // keeps to its wish for 0.3 seconds and has given in after 0.8.
    given = {200, 100};
    engine::Screen::turn(false);
    EXPECT_EQ(width(0.3), 100) << "it may be slow";
    EXPECT_EQ(width(0.5), 200);
    // Having given in once must not last: another turn asks for the upright size again.
    engine::Screen::turn(false);
    EXPECT_EQ(width(0.3), 100) << "the window may float by now";
    // Now the desktop grants what was asked for, so the width stays after the time to give in has
    // passed.
    given = {100, 200};
    EXPECT_EQ(width(1), 100);
}

TEST_F(TouchScreenTest, AnUnrotatedWindowMapsPressesRightly) {
    // The turn asks for an upright window, but the pixels stay 200 × 100. A press at 150 would lie
    // outside a width of 100, so it has to be placed by the pixels that there are.
    kept = {200, 100};
    engine::Screen::turn(false);
    click(150, 50);
    EXPECT_EQ(after(0.1), "-1 at 150 50, click, ");
}

TEST(WindowTest, OpensWithAnOldCardAndWithNoneThatWillDo) {
    House house;
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("MESA_GL_VERSION_OVERRIDE", "3.1", 1);
    setenv("MESA_GLSL_VERSION_OVERRIDE", "140", 1);
    // Mesa calls itself OpenGL 3.1 in both rounds. In the first, a context is also refused until
    // drawing by the processor is asked for. In the second, one can be had right away.
    for (const bool tooOld : {true, false}) {
        oldCard = tooOld;
        EXPECT_TRUE(engine::Screen::open({"test", 200, 100, false}));
        EXPECT_FALSE(std::getenv("LIBGL_ALWAYS_SOFTWARE")) << "a browser that the client opens has its card";
        engine::Screen::close();
    }
}

TEST(WindowTest, OpensAsItWasLeft) {
    House house;
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    const std::string file = house.data() / "device/window";
    SDL_Rect whole;
    /// Opens the window, gives it a new size if there is one, and closes it. Returns the size that it opened with.
    const auto open = [&](int width = 0, int height = 0) {
        EXPECT_TRUE(engine::Screen::open({"test", 300, 500, false, file}));
        // The bounds are known while SDL's video is running, so they are read after the window has
        // opened.
        SDL_GetDisplayBounds(0, &whole);
        SDL_Window* window = SDL_GetWindowFromID(1);
        // The size is noted before the window gets its new one, so it tells what the file from the
        // last time has led to.
        const std::string size = fmt::format("{}x{}", engine::deviceInfo().width, engine::deviceInfo().height);
        if (width) SDL_SetWindowSize(window, width, height);
        // A second in short frames lets the engine hear of the new size and keep it before the
        // window closes.
        for (int i = 0; i < 20; ++i) {
            engine::Screen::poll();
            house.run(0.05);
        }
        engine::Screen::close();
        return size;
    };
    const std::string first = open(400, 300);
    // With no file yet, the window takes 93 % of the screen both ways, rounded down: 1024 pixels
    // would give 952. The 300 × 500 that was asked for doesn't matter.
    EXPECT_EQ(first, fmt::format("{}x{}", whole.w * 93 / 100, whole.h * 93 / 100)) << "in the shape of its screen";
    // It opens as the last call left it and is then made as large as the screen, a size that the
    // next call must not find.
    EXPECT_EQ(open(whole.w, whole.h), "400x300");
    EXPECT_EQ(open(), "400x300") << "one that fills the screen is not asked for again";
    engine::writeFile(file, "20 -40 400 350 0");
    EXPECT_EQ(open(), "400x350") << "by an earlier version, which kept the place, too";
    // None of these gives a usable size: nothing, no numbers, one far too small, one too large for
    // an int, and one whose last number is out of range.
    for (const char* odd : {"", "nonsense", "3 4 0", "99999999999 300 0", "400 300 7"}) {
        engine::writeFile(file, odd);
        EXPECT_EQ(open(), first) << odd;
    }
    engine::writeFile(file, fmt::format("{} {} 0", 2 * whole.w, 2 * whole.h));
    EXPECT_EQ(open(), first) << "on a smaller screen";

    engine::writeFile(file, "300 450 0");
    EXPECT_TRUE(engine::Screen::open({"test", 300, 500, false, file}));
    // The height stays at 450 and the shape is turned on its side: 450 × 450 / 300 = 675.
    engine::Screen::turn(true);
    EXPECT_EQ(fmt::format("{}x{}", engine::deviceInfo().width, engine::deviceInfo().height), "675x450")
        << "a turned one";
    engine::Screen::close();
}

TEST(WindowTest, ADisplayThatDoesNotAnswerIsNone) {
    unsetenv("SDL_VIDEODRIVER");
    // Both variables name displays that don't exist, so Wayland and X11 fail alike. Opening has to
    // report that instead of going on with a window that nobody sees.
    setenv("WAYLAND_DISPLAY", "none", 1);
    setenv("DISPLAY", ":9999", 1);
    EXPECT_FALSE(engine::Screen::open({"test", 200, 100, false}));
    setenv("SDL_VIDEODRIVER", "x11", 1);  // as some people have it in their profile
    EXPECT_TRUE(engine::Screen::open({"test", 200, 100, true})) << "which asks no display";
    engine::Screen::close();
}

}  // namespace
