#pragma once
#include <string>

#include "engine/Value.h"

/// What the player reads: `why` is a text's key, an error's code, or nothing.
std::string errorText(const engine::Value& why);

/// Tells the player that something did not work, in the error scene, or over a modal in a modal. However many say so at
/// once, the first is told. A view with a wait says it with Waiting::fail().
void showError(const engine::Value& why = {});

/// The same below what is open, for the end of a session, which takes all modals along.
void showErrorScene(const engine::Value& why);
