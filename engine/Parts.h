#pragma once
#include "engine/Object.h"
#include "engine/Text.h"

// For parts that a template may leave out: these do nothing if the part is null.
namespace engine {

inline void setText(Text* label, std::string text) {
    if (label) label->setText(std::move(text));
}

inline void setActive(Object* object, bool active) {
    if (object) object->setActive(active);
}

inline void setActive(const Component* part, bool active) {
    if (part) part->object().setActive(active);
}

}  // namespace engine
