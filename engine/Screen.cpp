#include "engine/Screen.h"

#include <GL/gl.h>
#include <SDL.h>
#include <dlfcn.h>
#include <link.h>

#include <chrono>
#include <fstream>

#include "engine/Gpu.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/Painter.h"
#include "engine/Platform.h"
#include "engine/TextInput.h"
#include "engine/World.h"

#include <X11/Xlib.h>  // last, since it gives words like None a meaning of their own

#ifdef __SANITIZE_ADDRESS__
/// For the thread-local data of libraries loaded later, such as the driver, the leak check relies on a guess that makes
/// it crash now and then. Without it that data is found all the same. From GCC 13 on the checks also watch the stack
/// after a return, with which some tests take four times as long.
extern "C" const char* __asan_default_options() {
    return "intercept_tls_get_addr=0:detect_stack_use_after_return=0";
}
/// The D-Bus library keeps its memory until the end.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libdbus-1";
}
#endif

namespace engine {
namespace {

struct Finger {
    SDL_FingerID name;
    int id;             // its pointer id: the lowest free one, from 0 up
    Clock::Time heard;  // when it last did something
    SDL_Point pointer;  // only through Xwayland: where the desktop's pointer was then
};

/// A window's size, and whether it is maximised. While it is, the desktop doesn't tell how large the window will be
/// afterwards.
struct Size {
    SDL_Point size{};
    bool maximised = false;

    friend bool operator==(const Size& a, const Size& b) {
        return a.size.x == b.size.x && a.size.y == b.size.y && a.maximised == b.maximised;
    }
};

struct Window {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    bool headless = false;
    std::vector<Finger> fingers;  // those that are down: neither lifted by SDL nor given up at a later press
    // `polled`: when poll() was last called; `allTold`: the time before. Input from before `allTold` has been passed
    // on.
    Clock::Time polled{}, allTold{};
    Painter painter;
    std::chrono::steady_clock::time_point drawn;  // when the window was last drawn
    SDL_Point unturned{}, turned{};               // the window's size before it was last turned, and after
    SDL_Point before{};                           // the size to go back to if the desktop refuses to turn it
    int doubts = 0;                               // how many more times noticeRefusal() looks for that
    Clock::Time doubted{};                        // when that was last done
    SDL_Rect caret{};                             // the caret's rectangle, as last sent to the input method
    std::string sizeFile;                         // Options::sizeFile; empty: nothing is kept
    Size kept, current;                           // `kept`: as it is in the file; `current`: as it was last seen
    Clock::Time changed{};                        // when `current` last changed
};
Window* screen = nullptr;

/// Keeps the driver loaded until the end. Otherwise the leak check reports what the driver still holds then.
void keepDriverLoaded() {
#ifdef __SANITIZE_ADDRESS__
    constexpr int how = RTLD_LAZY | RTLD_NODELETE;
    dlopen("libEGL.so.1", how);
    link_map* driver = nullptr;
    void* const egl = dlopen("libEGL_mesa.so.0", how);
    if (!egl || dlinfo(egl, RTLD_DI_LINKMAP, &driver) != 0) return;
    const std::string path = driver->l_name;
    dlopen((path.substr(0, path.rfind('/') + 1) + "dri/swrast_dri.so").c_str(), how);
#endif
}

/// Sets an environment variable while it lives, unless it is set already. So the browser that the client opens doesn't
/// inherit it.
class Variable {
public:
    Variable(const char* name, const std::string& value) : name_(std::getenv(name) ? nullptr : name) {
        if (name_) setenv(name_, value.c_str(), 1);
    }
    Variable(const Variable&) = delete;
    Variable& operator=(const Variable&) = delete;
    ~Variable() {
        if (name_) unsetenv(name_);
    }

private:
    const char* const name_;
};

/// Some X servers offer GLX and refuse its contexts, as behind `ssh -X`. Xlib would end the client before it can go on
/// without a graphics card.
bool opening = false;
XErrorHandler heardBefore = nullptr;
int onXError(Display* display, XErrorEvent* error) {
    constexpr int extensions = 128;
    return opening && error->request_code >= extensions ? 0 : heardBefore(display, error);
}

void takeSize() {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(screen->window, &width, &height);
    if (width <= 0 || height <= 0) return;
    deviceInfo().width = width;
    deviceInfo().height = height;
    world().visibleChanged();
}

/// From the window's units, counted from above, to screen pixels, counted from below.
Vec2 place(float x, float y) {
    int width = 1, height = 1;
    SDL_GetWindowSize(screen->window, &width, &height);
    return {x * static_cast<float>(deviceInfo().width) / static_cast<float>(std::max(1, width)),
            static_cast<float>(deviceInfo().height) -
                y * static_cast<float>(deviceInfo().height) / static_cast<float>(std::max(1, height))};
}

/// From screen pixels back to the window's units.
SDL_Rect windowRect(const Rect& rect) {
    int width = 1, height = 1;
    SDL_GetWindowSize(screen->window, &width, &height);
    const Vec2 scale = Vec2(width, height) / Vec2(std::max(1, deviceInfo().width), std::max(1, deviceInfo().height));
    const Vec2 corner = Vec2(rect.x, static_cast<float>(deviceInfo().height) - rect.top()) * scale;
    const Vec2 size = Vec2(rect.width, rect.height) * scale;
    return {static_cast<int>(corner.x), static_cast<int>(corner.y), static_cast<int>(size.x), static_cast<int>(size.y)};
}

/// The text input that the player is typing in; null if there is none.
const TextInput* line() {
    const Object* focused = input().focused();
    const auto* line = focused ? focused->get<TextInput>() : nullptr;
    return line && line->editing() ? line : nullptr;
}

/// Tells the input method where the caret is. Beside it, the method shows the text that is being composed, but no
/// password.
void tellCaret() {
    if (!line()) return;
    SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, line()->content == TextInput::Content::Password ? "0" : "1");
    const SDL_Rect caret = windowRect(line()->caretBounds());
    if (!SDL_RectEquals(&caret, &screen->caret)) SDL_SetTextInputRect(&caret);
    screen->caret = caret;
}

/// Passes on what an input method has written, for the input in which it was composed. If a key was pressed, too, the
/// text may have been typed since: then this does nothing and returns false.
bool takeComposed() {
    if (SDL_HasEvent(SDL_KEYDOWN)) return false;
    SDL_Event text;
    while (SDL_PeepEvents(&text, 1, SDL_GETEVENT, SDL_TEXTINPUT, SDL_TEXTINPUT) > 0) input().text(text.text.text);
    return true;
}

/// Called before a press, so that the text that is still being composed doesn't move on to the next input: the input
/// method writes it down, or drops it.
void endComposing() {
    if (!line() || !takeComposed()) return;  // stopping would also drop letters that weren't taken yet
    SDL_StopTextInput();
    SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "0");  // the next input may hold a password
    SDL_StartTextInput();
    // The input method answers from another process, and only if it has something to write.
    for (int wait = 0; wait < 3 && !SDL_HasEvent(SDL_TEXTINPUT) && !SDL_HasEvent(SDL_KEYDOWN); ++wait) {
        SDL_Delay(10);
        SDL_PumpEvents();
    }
    takeComposed();
}

std::optional<Key> keyOf(const SDL_Keysym& pressed) {
    SDL_Keycode code = pressed.sym;
    // On a Russian keyboard the key of Ctrl+C has a Russian letter, but the same place.
    if (code > 0x7F && !(code & SDLK_SCANCODE_MASK) && pressed.scancode >= SDL_SCANCODE_A &&
        pressed.scancode <= SDL_SCANCODE_Z)
        code = SDLK_a + (pressed.scancode - SDL_SCANCODE_A);
    static constexpr std::pair<SDL_Keycode, Key> keys[] = {{SDLK_ESCAPE, Key::Back},
                                                           {SDLK_AC_BACK, Key::Back},
                                                           {SDLK_RETURN, Key::Return},
                                                           {SDLK_KP_ENTER, Key::Return},
                                                           {SDLK_TAB, Key::Tab},
                                                           {SDLK_SPACE, Key::Space},
                                                           {SDLK_BACKSPACE, Key::Backspace},
                                                           {SDLK_DELETE, Key::Delete},
                                                           {SDLK_LEFT, Key::Left},
                                                           {SDLK_RIGHT, Key::Right},
                                                           {SDLK_UP, Key::Up},
                                                           {SDLK_DOWN, Key::Down},
                                                           {SDLK_HOME, Key::Home},
                                                           {SDLK_END, Key::End},
                                                           {SDLK_LGUI, Key::Command},
                                                           {SDLK_RGUI, Key::Command},
                                                           {SDLK_LSHIFT, Key::Shift},
                                                           {SDLK_RSHIFT, Key::Shift},
                                                           {SDLK_LCTRL, Key::Control},
                                                           {SDLK_RCTRL, Key::Control},
                                                           {SDLK_a, Key::A},
                                                           {SDLK_c, Key::C},
                                                           {SDLK_v, Key::V},
                                                           {SDLK_x, Key::X}};
    for (const auto& [sdl, key] : keys)
        if (sdl == code) return key;
    return std::nullopt;
}

/// SDL doesn't tell that the desktop took a finger for a gesture of its own, nor always that one was lifted while the
/// mouse clicked. So the next press cancels fingers that have done nothing for long. Not sooner: a player may hold a
/// piece still for two seconds, and touch the screen with the palm.
void giveUpLostFingers() {
    static constexpr std::chrono::seconds longestRest{3};
    std::erase_if(screen->fingers, [](const Finger& finger) {
        const bool lost = screen->allTold - finger.heard >= longestRest;
        if (lost) input().cancel(finger.id);
        return lost;
    });
}

int freeId() {
    const auto& fingers = screen->fingers;
    int id = 0;
    while (std::any_of(fingers.begin(), fingers.end(), [id](const Finger& finger) { return finger.id == id; })) ++id;
    return id;
}

void beforePress() {
    endComposing();
    giveUpLostFingers();
}

/// Whether the desktop took this finger for a gesture. On Wayland SDL then lifts it at its old place, just before it
/// tells of the next one.
bool wasTaken(const SDL_TouchFingerEvent& lifted) {
    SDL_Event next;
    return lifted.pressure > 0 && SDL_PeepEvents(&next, 1, SDL_PEEKEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) > 0 &&
           next.type == SDL_FINGERDOWN && next.tfinger.fingerId == lifted.fingerId;
}

/// Whether this event comes from another finger than before. If the desktop took a finger for a gesture, Xwayland
/// doesn't lift it, and reports the next finger as if it were the same. A far jump after a rest shows that: a finger
/// that has held something still doesn't jump. If the new finger only taps, the desktop's pointer shows it: it follows
/// the first finger, and is far from where it was.
bool isAnother(Finger& finger, const SDL_TouchFingerEvent& event) {
    const char* glass = SDL_GetTouchName(0);
    if (!glass || !std::string_view(glass).starts_with("xwayland")) return false;
    constexpr std::chrono::milliseconds rest{700};
    const SDL_Point before = finger.pointer;
    SDL_GetGlobalMouseState(&finger.pointer.x, &finger.pointer.y);
    Vec2 way = Vec2(event.dx, event.dy) * Vec2(deviceInfo().width, deviceInfo().height);
    if (event.type == SDL_FINGERUP && &finger == &screen->fingers.front())
        way = Vec2(finger.pointer.x - before.x, finger.pointer.y - before.y);
    return screen->allTold - finger.heard > rest && glm::length(way) > Input::nearby * input().touchSlop(0);
}

void takeFinger(const SDL_TouchFingerEvent& event) {
    const Vec2 at = Vec2(event.x, 1 - event.y) * Vec2(deviceInfo().width, deviceInfo().height);
    if (event.type == SDL_FINGERDOWN) beforePress();
    auto& fingers = screen->fingers;
    auto finger =
        std::find_if(fingers.begin(), fingers.end(), [&](const Finger& it) { return it.name == event.fingerId; });
    const bool known = finger != fingers.end();
    if (!known) finger = fingers.insert(finger, {event.fingerId, freeId(), {}, {}});
    const bool another = isAnother(*finger, event);
    const int id = finger->id;
    finger->heard = screen->polled;
    if (event.type == SDL_FINGERUP) {
        another || wasTaken(event) ? input().cancel(id) : input().release(id, at);
        fingers.erase(finger);
    } else if (event.type == SDL_FINGERDOWN || another) {
        if (another) beforePress();
        input().press(id, at);
    } else if (known) {
        input().move(id, at);
    } else {
        fingers.erase(finger);  // this finger was given up, and stays ignored
    }
}

void take(const SDL_Event& event) {
    switch (event.type) {
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) takeSize();
            if (event.window.event == SDL_WINDOWEVENT_EXPOSED) world().visibleChanged();
            if (event.window.event == SDL_WINDOWEVENT_LEAVE && !SDL_GetMouseState(nullptr, nullptr))
                input().move(Input::mouse, Vec2(-1e6f));  // over nothing
            break;
        case SDL_MOUSEMOTION:
            input().move(Input::mouse, place(static_cast<float>(event.motion.x), static_cast<float>(event.motion.y)));
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            if (event.button.button != SDL_BUTTON_LEFT) break;
            const Vec2 at = place(static_cast<float>(event.button.x), static_cast<float>(event.button.y));
            if (event.type == SDL_MOUSEBUTTONDOWN) beforePress();
            SDL_CaptureMouse(event.type == SDL_MOUSEBUTTONDOWN ? SDL_TRUE : SDL_FALSE);
            event.type == SDL_MOUSEBUTTONDOWN ? input().press(Input::mouse, at) : input().release(Input::mouse, at);
            break;
        }
        case SDL_MOUSEWHEEL:
            input().wheel(place(static_cast<float>(event.wheel.mouseX), static_cast<float>(event.wheel.mouseY)),
                          {event.wheel.preciseX, event.wheel.preciseY});
            break;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: takeFinger(event.tfinger); break;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            if (const auto key = keyOf(event.key.keysym)) input().key(*key, event.type == SDL_KEYDOWN);
            break;
        case SDL_TEXTINPUT: input().text(event.text.text); break;
        default: break;
    }
}

/// A tiling desktop on X11 may refuse a size, while SDL goes by the size that it asked for. Only a new context has the
/// real one. This looks several times, since a slow desktop takes a while to obey.
void noticeRefusal() {
    constexpr std::chrono::milliseconds pause(100);
    if (!screen->doubts || screen->polled - screen->doubted < pause) return;
    screen->doubted = screen->polled;
    const SDL_GLContext context = SDL_GL_CreateContext(screen->window);
    int now[4] = {};
    glGetIntegerv(GL_VIEWPORT, now);
    SDL_GL_MakeCurrent(screen->window, screen->context);
    SDL_GL_DeleteContext(context);
    const SDL_Point& before = screen->before;
    if (now[2] != before.x || now[3] != before.y)
        screen->doubts = 0;
    else if (!--screen->doubts)
        SDL_SetWindowSize(screen->window, before.x, before.y);
}

constexpr float framed = 0.93f;  // the share of a desktop that a window may fill, so that its frame fits, too

/// The size, made smaller if the window and its frame don't fit on the display's desktop.
SDL_Point fitted(SDL_Point size, int display) {
    SDL_Rect desktop;
    if (SDL_GetDisplayUsableBounds(display, &desktop) != 0) return size;
    const auto width = static_cast<float>(size.x), height = static_cast<float>(size.y);
    const float fit = std::min(
        {1.f, framed * static_cast<float>(desktop.w) / width, framed * static_cast<float>(desktop.h) / height});
    return {static_cast<int>(width * fit), static_cast<int>(height * fit)};
}

std::optional<Size> readSize(const std::string& path) {
    constexpr int least = 100, most = 16384;
    const auto read = [&](auto&... values) { return bool((std::ifstream(path) >> ... >> values)); };
    Size left;
    auto& [width, height] = left.size;
    int place = 0;  // earlier versions wrote the window's place before its size
    if (!(read(place, place, width, height, left.maximised) || read(width, height, left.maximised)) ||
        std::min(width, height) < least || std::max(width, height) > most)
        return std::nullopt;
    return left;
}

/// The window's size at the start: as the player left it, or in the shape of its screen if no size is kept yet. Without
/// a `sizeFile` it is the size that `options` names. It is made smaller if the desktop is.
Size firstSize(const Screen::Options& options) {
    Size first{{options.width, options.height}};
    SDL_Rect desktop;
    if (options.headless || SDL_GetDisplayUsableBounds(0, &desktop) != 0) return first;
    if (const auto left = readSize(options.sizeFile))
        first = *left;
    else if (!options.sizeFile.empty())
        first.size = fitted({desktop.w, desktop.h}, 0);
    if (first.size.x > desktop.w || first.size.y > desktop.h) first.size = fitted(first.size, 0);
    return first;
}

/// Saves the window's size. It does so at once, since a computer may be switched off while windows are open. The
/// desktop reports a change bit by bit, so a size counts once it has lasted for a moment. Nor does it tell that a
/// window fills the whole screen: that size isn't saved, and the window opens as it was before.
void keepSize() {
    constexpr std::chrono::milliseconds moment{300};
    const Uint32 flags = SDL_GetWindowFlags(screen->window);
    if (screen->sizeFile.empty() || flags & (SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED)) return;
    Size now;
    SDL_GetWindowSize(screen->window, &now.size.x, &now.size.y);
    now.maximised = flags & SDL_WINDOW_MAXIMIZED;
    if (!(now == screen->current)) {
        screen->current = now;
        screen->changed = screen->polled;
    }
    SDL_Rect whole;
    if (screen->polled - screen->changed < moment ||
        (SDL_GetDisplayBounds(SDL_GetWindowDisplayIndex(screen->window), &whole) == 0 && now.size.x == whole.w &&
         now.size.y == whole.h))
        return;
    if (now.maximised) now.size = screen->kept.size;
    if (now == screen->kept) return;
    screen->kept = now;
    writeFile(screen->sizeFile, fmt::format("{} {} {:d}\n", now.size.x, now.size.y, now.maximised), false);
}

/// Opens the window hidden, and shows it once it can be drawn on: a desktop that just starts would lose a window that
/// is given up for another.
bool openWindow(const Screen::Options& options) {
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 1);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_FLAGS, SDL_GL_CONTEXT_FORWARD_COMPATIBLE_FLAG);  // a core profile
    screen = new Window;
    screen->headless = options.headless;
    screen->sizeFile = options.sizeFile;
    const auto [size, maximised] = screen->kept = firstSize(options);
    const Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_HIDDEN;
    constexpr int middle = SDL_WINDOWPOS_CENTERED;
    screen->window = SDL_CreateWindow(options.title.c_str(), middle, middle, size.x, size.y, flags);
    if (screen->window) screen->context = SDL_GL_CreateContext(screen->window);
    if (!screen->context || !gpu::open()) return false;
    if (options.headless) return true;
    SDL_ShowWindow(screen->window);
    if (maximised) SDL_MaximizeWindow(screen->window);  // Wayland ends a client whose first frame has another size
    return true;
}

}  // namespace

bool Screen::open(const Options& options) {
    if (screen) return true;
    keepDriverLoaded();
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // the first click after another window counts
    SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");      // else nobody shows what is being composed
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // so that Ctrl+C ends the wait for a display that doesn't answer
    // Else SDL turns a window that a desktop has tiled, and its picture is cut off.
    SDL_SetHint(SDL_HINT_VIDEO_WAYLAND_PREFER_LIBDECOR, "1");
    // By itself SDL draws off the screen if no display answers.
    const char* asked = std::getenv(SDL_HINT_VIDEODRIVER);
    const char* drivers = options.headless ? "offscreen" : asked && *asked ? asked : "x11,wayland";
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, drivers, SDL_HINT_OVERRIDE);
    const Variable name("SDL_VIDEO_X11_WMCLASS", options.title);  // what desktops call the program, on Wayland, too
    if (!heardBefore) heardBefore = XSetErrorHandler(onXError);
    opening = true;
    bool opened = openWindow(options);
    if (!opened && screen) {
        // The graphics card knows too little, or a remote desktop has no GLX: then the processor draws.
        close();
        SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
        const Variable processor("LIBGL_ALWAYS_SOFTWARE", "1");
        opened = openWindow(options);
    }
    opening = false;
    if (!opened) {
        logError("there is nothing to draw {}: {}", screen ? "with" : "on", SDL_GetError());
        close();
        return false;
    }
    SDL_GL_SetSwapInterval(1);
    if (options.headless) {
        deviceInfo().width = options.width;
        deviceInfo().height = options.height;
    } else {
        takeSize();
        SDL_StartTextInput();
    }
    return true;
}

void Screen::close() {
    if (!screen) return;
    gpu::close();
    if (screen->context) SDL_GL_DeleteContext(screen->context);
    if (screen->window) SDL_DestroyWindow(screen->window);
    delete std::exchange(screen, nullptr);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Screen::hide() {
    if (screen && !screen->headless) SDL_HideWindow(screen->window);
}

bool Screen::poll() {
    bool open = true;
    if (screen) screen->allTold = std::exchange(screen->polled, Clock::elapsed());
    if (screen && !screen->headless) {
        tellCaret();
        noticeRefusal();
    }
    SDL_Event event;
    while (screen && SDL_PollEvent(&event)) {
        if (event.type == SDL_QUIT) open = false;
        if (!screen->headless) take(event);
    }
    if (screen && !screen->headless) keepSize();
    return open;
}

bool Screen::visible() {
    if (deviceInfo().headless) return true;
    return screen &&
           (screen->headless || !(SDL_GetWindowFlags(screen->window) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN)));
}

float Screen::density() {
    int points = 0;
    if (screen && !screen->headless) SDL_GetWindowSize(screen->window, &points, nullptr);
    return points > 0 ? static_cast<float>(deviceInfo().width) / static_cast<float>(points) : 1;
}

void Screen::turn(bool landscape) {
    DeviceInfo& m = deviceInfo();
    if (landscape == (m.width > m.height)) return;
    if (screen && !screen->headless) {
        const auto size = [] {
            SDL_Point size{};
            SDL_GetWindowSize(screen->window, &size.x, &size.y);
            return size;
        };
        const int display = SDL_GetWindowDisplayIndex(screen->window);
        const bool maximised = SDL_GetWindowFlags(screen->window) & SDL_WINDOW_MAXIMIZED;
        const SDL_Point now = size();
        // A window that is turned back gets its earlier size: else each turn would make it smaller.
        const bool back = now.x == screen->turned.x && now.y == screen->turned.y;
        // A portrait window without an earlier size keeps its height and gets wider.
        const bool grown = landscape && !screen->sizeFile.empty();
        const SDL_Point next = back    ? screen->unturned
                               : grown ? fitted({now.y * now.y / now.x, now.y}, display)
                                       : fitted({now.y, now.x}, display);
        if (maximised) SDL_RestoreWindow(screen->window);  // the desktop gives a maximised window no other size
        SDL_SetWindowSize(screen->window, next.x, next.y);
        screen->unturned = maximised ? fitted(now, display) : now;
        screen->turned = size();
        screen->before = now;
        screen->doubts = std::string_view(SDL_GetCurrentVideoDriver()) == "x11" ? 4 : 0;
        screen->doubted = Clock::elapsed();
        takeSize();
        // On Wayland a window that fills half of the desktop keeps its size, but SDL takes it for turned. A window that
        // was maximised turns a moment later.
        if (!maximised && landscape != (m.width > m.height)) SDL_SetWindowSize(screen->window, now.x, now.y);
        return;
    }
    std::swap(m.width, m.height);
    world().visibleChanged();
}

void Screen::keepLit(bool lit) {
    lit ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}

void Screen::draw() {
    if (!screen || screen->headless) return;
    // Without a graphics card every pixel is the processor's work: there every second frame is enough.
    constexpr std::chrono::milliseconds pause(28);
    const auto now = std::chrono::steady_clock::now();
    if (gpu::isSoftwareRenderer() && now - screen->drawn < pause) return;
    if (!world().takeVisibleChange()) return;
    screen->drawn = now;
    const int width = deviceInfo().width, height = deviceInfo().height;
    screen->painter.paint(width, height);
    screen->painter.draw(width, height);
    gpu::show();
    SDL_GL_SwapWindow(screen->window);
}

Bitmap Screen::picture() {
    if (!screen) return {};
    const int width = deviceInfo().width, height = deviceInfo().height;
    // twice: texts whose scale has changed find their pixels with the second call
    screen->painter.paint(width, height);
    screen->painter.paint(width, height);
    screen->painter.draw(width, height);
    return gpu::readPixels();
}

}  // namespace engine
