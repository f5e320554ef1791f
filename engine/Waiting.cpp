// Stand-ins until the input and the platform land; theirs win over these.
#include "engine/Input.h"
#include "engine/Platform.h"

#define STANDIN [[gnu::weak]]

namespace engine {
STANDIN Machine& machine() {
    static Machine machine;
    return machine;
}
STANDIN Input& input() {
    static Input input;
    return input;
}
STANDIN void Input::press(int, Vec2) {}
STANDIN void Input::move(int, Vec2) {}
STANDIN void Input::release(int, Vec2) {}
STANDIN void Input::wheel(Vec2, Vec2) {}
STANDIN void Input::key(Key, bool) {}
STANDIN void Input::text(std::string_view) {}
}  // namespace engine
