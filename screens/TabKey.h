#pragma once
#include "engine/Input.h"
#include "engine/Object.h"
#include "engine/TextInput.h"

/// Handles the Tab key in a form: leads to the login while that is empty, and from there on to the password.
inline void followTab(engine::TextInput& login, engine::TextInput& password) {
    if (!engine::input().wentDown(engine::Key::Tab)) return;
    if (login.text().empty() && !login.editing())
        login.beginEditing();
    else
        password.select();
}
