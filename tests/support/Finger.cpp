/*
 * Works out what a press would really hit, without pressing anything. The input system is asked
 * what lies at an object's middle, and the object counts if the hit is the object itself or
 * something inside it. `controls` gathers candidates by name and puts them through the same test.
 */
#include "tests/support/Finger.h"

#include "engine/Input.h"
#include "engine/Object.h"
#include "engine/Platform.h"
#include "engine/Selectable.h"
#include "engine/Steps.h"
#include "engine/Transform.h"

namespace finger {

engine::Vec2 middle(engine::Object& object) {
    return object.transform().bounds().center();
}

std::vector<engine::Object*> reached(const std::vector<engine::Object*>& objects) {
    const engine::Rect screen{0, 0, static_cast<float>(engine::deviceInfo().width),
                              static_cast<float>(engine::deviceInfo().height)};
    std::vector<engine::Object*> reached;
    for (auto* object : objects) {
        // Objects that aren't controls stay in; only a control that can't be used now is dropped.
        const auto* control = object->get<engine::Selectable>();
        if (control && !control->usable()) continue;
        const engine::Vec2 at = middle(*object);
        // Climbs from the hit towards the root. A label on a button leads to the button, while a
        // panel from another branch that covers it leads past the root to null. A middle off the
        // screen starts at null and is dropped.
        const engine::Object* top = screen.contains(at) ? engine::input().at(at) : nullptr;
        while (top && top != object) top = top->parent();
        if (top) reached.push_back(object);
    }
    return reached;
}

std::vector<engine::Object*> controls(std::string_view below) {
    std::vector<engine::Object*> objects;
    for (auto* root : engine::Steps::find(below))
        for (auto* control : root->findAll<engine::Selectable>(false)) objects.push_back(&control->object());
    return reached(objects);
}

}  // namespace finger
