#pragma once
#include <initializer_list>
#include <string_view>

#include "engine/Text.h"

/// A label and the key of what it says.
struct LabelText {
    const engine::WeakRef<engine::Text>& label;
    std::string_view key;
};

/// Labels that a template left out are skipped.
void setTexts(std::initializer_list<LabelText> texts);

/// Says that something is on its way, in the place that says later when there is nothing. Most things come before it is
/// seen.
void showLoadingText(engine::Text* label);

/// Shows or hides the button that a label stands on.
void showButton(const engine::Text* label, bool show);
