#pragma once
#include <string_view>
#include <vector>

#include "engine/Geometry.h"

namespace engine {
class Object;
}

/// Finds the controls that a player who sees the screen can press.
namespace finger {

engine::Vec2 middle(engine::Object& object);
/// Returns those of the objects that a press in their middle would reach, without controls that can't be used now.
std::vector<engine::Object*> reached(const std::vector<engine::Object*>& objects);
/// Returns the same for all controls below the objects of that name.
std::vector<engine::Object*> controls(std::string_view below = "Canvas");

}  // namespace finger
