#pragma once
#include "engine/Input.h"
#include "engine/Object.h"
#include "engine/TextInput.h"

// The focus in a form with a login and a password.

/// Lets a computer's player type the login without a press on it. Without a focus it would be lost, and after Tab the
/// password would stand in its place for all to read.
inline void awaitLogin(engine::TextInput& login) {
    if (login.text().empty()) login.awaitText();
}

/// Handles the Tab key: leads to the login while that is empty, and from there on to the password.
inline void followTab(engine::TextInput& login, engine::TextInput& password) {
    if (!engine::input().wentDown(engine::Key::Tab)) return;
    if (login.text().empty() && !login.editing())
        login.beginEditing();
    else
        password.select();
}
