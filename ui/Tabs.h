#pragma once
#include <initializer_list>

#include "engine/Object.h"

/// Shows one of a view's pages, or of the marks on its tabs, and hides the others. Objects that a template lacks may be
/// null.
inline void showOnly(const engine::Object* shown, std::initializer_list<engine::Object*> all) {
    for (engine::Object* object : all)
        if (object) object->setActive(object == shown);
}
