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

/// Receives what the player types while its object has the focus: text and keys in order, with the repeats of a key
/// that is held. It does so even while a "please wait" view or another one lies over it, since people look at the keys
/// as they type. Only Return doesn't reach it then, just as presses don't.
struct TypingHandler {
    virtual ~TypingHandler() = default;
    virtual void textTyped(std::string_view text) = 0;
    /// Returns true if it has used the key. Return submits otherwise.
    virtual bool keyTyped(Key key) = 0;
};

/// Turns what fingers, mouse and keyboard do into events for the scene. Screen feeds it, and so do Steps and tests.
class Input {
public:
    /// The pointer id of the mouse's left button; fingers have ids from 0 up.
    static constexpr int mouse = -1;

    // These queue what the player does; update() handles it.
    void press(int id, Vec2 at);
    void move(int id, Vec2 at);
    void release(int id, Vec2 at);
    void cancel(int id);
    /// `by` is in notches; up and right are positive.
    void wheel(Vec2 at, Vec2 by);
    void key(Key key, bool down);
    void text(std::string_view text);
    void update();
    /// Taps the middle of a control, for a key that stands for it. Does nothing while an object has the focus, or if
    /// something else lies over that place.
    void tap(const Object& control);
    /// To be called when something has moved: the next update() looks again at what lies under the mouse and the
    /// fingers.
    void sceneMoved() { sceneMoved_ = true; }

    bool isDown(Key key) const;
    bool wentDown(Key key) const;
    /// Text typed in this frame.
    const std::string& typed() const;

    /// The finger or mouse button that is down, wherever it is; null when none is.
    const PointerEvent* pointer() const;

    /// Whether a press at a place would count now: the player must have had time to see what lies there
    /// (engine/PressFilter.h).
    bool acceptsPress(Vec2 place, int id = 0) { return pressFilter_.acceptsPress(place, touchSlop(id)); }
    /// Ignores presses in a part of the screen where a player who goes on pressing still means what was there before.
    /// This ends when the player has paused, or when a press elsewhere has reached a control. Without `untilPause` it
    /// ends after a moment, even if the player goes on pressing.
    void blockPresses(const Rect& where, bool untilPause = true) { pressFilter_.blockPresses(where, untilPause); }
    /// Like blockPresses(), around the press that is being handled. For an answer to a question that lies over bets or
    /// prices: a player who goes on pressing hasn't looked at them. With `onlyCostly`, only controls that cost
    /// something are blocked.
    void blockAfterAnswer(bool onlyCostly = false) { pressFilter_.blockHere(nearby * touchSlop(0), onlyCostly); }
    /// Like blockAfterAnswer(), for a window that needs no answer and was closed by a press beside it or on its own
    /// button. The player may mean what lies there, so this ends after a moment without a pause.
    void blockAfterClose() { pressFilter_.blockHere(nearby * touchSlop(0), false, false); }
    /// Like blockAfterClose(), but around the last press, for a server's answer that comes later than that press. The
    /// time counts from the press: a player who has waited can press at once, and one who goes on pressing can after a
    /// moment.
    void blockAfterLateAnswer() { pressFilter_.blockAtLastPress(nearby * touchSlop(0)); }
    /// To be called while the player moves the view, as by scrolling: presses then need not wait for what has just
    /// moved.
    void movesView() { pressFilter_.moved(); }
    /// The place of the last press that counted.
    Vec2 lastPress() const { return lastPress_; }

    /// The object with the focus; null if there is none.
    Object* focused() const;
    void focus(Object* object);

    /// Returns the topmost touchable object at a place; null if there is none.
    Object* at(Vec2 place) const;
    /// Returns all touchable objects at a place, the topmost first.
    std::vector<Object*> allAt(Vec2 place) const;

    /// Two presses at one place within this time are a double press.
    static constexpr std::chrono::milliseconds secondPress{400};
    /// How many pixels a press may move before it becomes a drag. touchSlop() is the distance for a pointer: on fine
    /// screens, a finger may move further.
    int dragThreshold = 10;
    float touchSlop(int id) const;
    static constexpr float nearby = 5;  // a distance, in multiples of touchSlop(): about half a button
    /// If false, a finger that presses or drags something keeps the others out; one that merely rests on the screen
    /// doesn't.
    bool multiTouch = true;
    /// If false, nothing reaches the scene and presses are cancelled. isDown(), wentDown() and typed() still work.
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
        std::uint64_t contentId = 0;  // content id of the row that was pressed; 0 without one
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
