#pragma once
#include <initializer_list>
#include <string_view>

#include "engine/Text.h"

/// A label and the key of its text.
struct LabelText {
    const engine::WeakRef<engine::Text>& label;
    std::string_view key;
};

/// Labels that a template left out are skipped.
void setTexts(std::initializer_list<LabelText> texts);

/// Writes that something is loading, on the label that later says if there is nothing to show. It fades in after a
/// moment: most things are there before.
void showLoadingText(engine::Text* label);

/// Shows or hides the button that a label stands on.
void showButton(const engine::Text* label, bool show);
