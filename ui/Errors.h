#pragma once
#include <string>

#include "engine/Value.h"

/// The text that the player reads. `why` is a text's key, an error's code, or nothing.
std::string errorText(const engine::Value& why);

/// Tells the player that something did not work: in a modal if one is open, else in the error scene. If several errors
/// come at once, the first one is shown. A view that waits calls Waiting::fail() instead.
void showError(const engine::Value& why = {});

/// The same, but always in the error scene. Used at the end of a session, which closes all modals.
void showErrorScene(const engine::Value& why);
