/*
 * Describes the two binding components under fixed names, field by field, so that their actions
 * can be reached by string. The descriptions are static objects, built by their initialisers
 * without a call from elsewhere.
 */
#include "engine/PointerActions.h"

#include "engine/Class.h"

namespace engine {

static const auto press = Class<PressActions>("engine::PressActions")
                              .field("enter", &PressActions::enter)
                              .field("exit", &PressActions::exit)
                              .field("down", &PressActions::down)
                              .field("move", &PressActions::move)
                              .field("up", &PressActions::up)
                              .field("cancel", &PressActions::cancel);
// The names "drag" and "drop" stand for `moved` and `dropped`, since the class already has methods
// called drag() and drop().
static const auto drag = Class<DragActions>("engine::DragActions")
                             .field("begin", &DragActions::begin)
                             .field("drag", &DragActions::moved)
                             .field("end", &DragActions::end)
                             .field("drop", &DragActions::dropped);

}  // namespace engine
