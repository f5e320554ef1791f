#pragma once
#include <bitset>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Clock.h"
#include "engine/Pointer.h"
#include "engine/PressFilter.h"

namespace engine {

/// Keys the client asks for; letters and digits come as text.
enum class Key {
    Back,
    Return,
    Tab,
    Space,
    Backspace,
    Delete,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    Command,
    Shift,
    Control,
    A,
    C,
    V,
    X
};

/// What has the focus is told what is typed, in order and with the repeats of a key that is held; also while a wait or
/// another view lies over it, since whoever writes looks at the keys. Return has to wait as touches do.
struct TypingHandler {
    virtual ~TypingHandler() = default;
    virtual void textTyped(std::string_view text) = 0;
    /// True when it did something with the key; Return submits otherwise.
    virtual bool keyTyped(Key key) = 0;
};

/// Turns what fingers, mouse and keyboard do into events for the scene. The window feeds it; so do the steps runner and
/// tests.
class Input {
public:
    /// The id of its pointer; those of fingers begin with 0.
    static constexpr int mouse = -1;

    // What happened since the last frame; carried out by update().
    void press(int id, Vec2 at);
    void move(int id, Vec2 at);
    void release(int id, Vec2 at);
    void cancel(int id);
    /// By notches; up and right are positive.
    void wheel(Vec2 at, Vec2 by);
    void key(Key key, bool down);
    void text(std::string_view text);
    void update();
    /// A key taps the middle of a control, as a finger does. Not while something has the focus, or lies over it there.
    void tap(const Object& control);
    /// What lies under a resting mouse or finger may be another thing now.
    void sceneMoved() { sceneMoved_ = true; }

    bool isDown(Key key) const;
    bool wentDown(Key key) const;
    /// Text typed in this frame.
    const std::string& typed() const;

    /// The finger or mouse button that is down, wherever it is; null when none is.
    const PointerEvent* pointer() const;

    /// Whether a press there would reach what its maker has seen (engine/PressFilter.h).
    bool acceptsPress(Vec2 place, int id = 0) { return pressFilter_.acceptsPress(place, touchSlop(id)); }
    /// Who presses on in this part of the screen means what was there until now: nothing is heard there until he has
    /// paused, or something elsewhere has heard him. Without `untilPause` it is soon over, however he goes on.
    void blockPresses(const Rect& where, bool untilPause = true) { pressFilter_.blockPresses(where, untilPause); }
    /// The same around what he is just pressing, where he answers a question over bets or prices: who presses on hasn't
    /// looked at them. `onlyCostly`: only what costs something has to wait for that.
    void blockAfterAnswer(bool onlyCostly = false) { pressFilter_.blockHere(nearby * touchSlop(0), onlyCostly); }
    /// The same where he closes what needs no answer, by a press beside it or its own button. He may mean what lies
    /// there, and need not pause for it.
    void blockAfterClose() { pressFilter_.blockHere(nearby * touchSlop(0), false, false); }
    /// The same where the answer has come later than the press: from that one on, so that who has waited is heard at
    /// once, and who presses on soon.
    void blockAfterLateAnswer() { pressFilter_.blockAtLastPress(nearby * touchSlop(0)); }
    /// The player moves what is in view himself.
    void movesView() { pressFilter_.moved(); }
    /// Where the last press was that was heard.
    Vec2 lastPress() const { return lastPress_; }

    /// The object with the focus.
    Object* focused() const;
    void focus(Object* object);

    /// The topmost touchable thing at a place, and all of them, top first.
    Object* at(Vec2 place) const;
    std::vector<Object*> allAt(Vec2 place) const;

    /// Another press at the same place within this time belongs to the one before.
    static constexpr std::chrono::milliseconds secondPress{400};
    /// Pixels a press may wander before it is a drag; a finger's does so on any screen.
    int dragThreshold = 10;
    float touchSlop(int id) const;
    static constexpr float nearby = 5;  // times the slack: about half a button
    /// When off, a finger that presses or drags something keeps the others out; one that merely rests does not.
    bool multiTouch = true;
    /// When off, nothing reaches the scene and what is pressed is let go; keys can still be asked for.
    bool enabled = true;

private:
    struct InputEvent {
        enum Kind { Press, Move, Release, Cancel, Wheel, KeyDown, KeyUp, Typed } kind;
        int id = 0;
        Vec2 at{0}, by{0};
        Key key{};
        std::string text{};
    };
    struct Pointer {
        PointerEvent event;
        std::vector<WeakRef<Object>> entered;
        WeakRef<Object> clickable;
        std::uint64_t contentId = 0;  // the row's, when it was pressed
        bool down = false;
    };

    void dispatch(const InputEvent& happening);
    void pressed(int id, Vec2 at);
    void moved(Pointer& pointer, Vec2 at);
    void dragged(Pointer& pointer);
    void released(Pointer& pointer, bool cancelled);
    void takePress(Pointer& pointer);
    void takeLostPress(Pointer& pointer);
    void enter(Pointer& pointer, Object* over);
    Object* listening() const;
    void keyPressed(Key key);
    void lookUnderPointers();

    std::vector<InputEvent> inputEvents_;
    std::map<int, Pointer> pointers_;
    std::bitset<32> down_, wentDown_;
    std::string typed_;
    WeakRef<Object> focused_;
    bool sceneMoved_ = false;
    Vec2 lastPress_{0};
    PressFilter pressFilter_;
};

Input& input();

}  // namespace engine
