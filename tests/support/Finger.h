#pragma once
#include <string_view>
#include <vector>

#include "engine/Geometry.h"

namespace engine {
class Object;
}

/// What somebody can press who sees the screen.
namespace finger {

engine::Vec2 middle(engine::Object& object);
/// Those of the objects that a press in their middle reaches and that take it.
std::vector<engine::Object*> reached(const std::vector<engine::Object*>& objects);
/// All controls below an object of that name.
std::vector<engine::Object*> controls(std::string_view below = "Canvas");

}  // namespace finger
