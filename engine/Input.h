#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/Pointer.h"

namespace engine {

/// Keys the client asks for; letters and digits come as text.
enum class Key { Back, Return, Tab, Backspace, Delete, Left, Right, Up, Down, Home, End, Command, Shift, Control, A, C, V, X };

/// Turns what fingers, mouse and keyboard do into events for the scene. The window feeds it; so do the steps runner and
/// tests.
class Input {
public:
    // What happened since the last frame; carried out by update().
    void press(int id, Vec2 at);
    void move(int id, Vec2 at);
    void release(int id, Vec2 at);
    void cancel(int id);
    void wheel(Vec2 at, Vec2 by);
    void key(Key key, bool down);
    void text(std::string_view text);
    void update();

    bool isDown(Key key) const;
    bool wentDown(Key key) const;
    bool wentUp(Key key) const;
    /// Text typed in this frame.
    const std::string& typed() const;

    /// The object with the focus.
    Object* focused() const;
    void focus(Object* object);

    /// The topmost touchable thing at a place, and all of them, top first.
    Object* at(Vec2 place) const;
    std::vector<Object*> allAt(Vec2 place) const;

    /// Pixels a press may wander before it is a drag.
    int dragThreshold = 10;
    bool multiTouch = true;
    bool enabled = true;
};

Input& input();

}  // namespace engine
