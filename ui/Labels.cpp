#include "ui/Labels.h"

#include "core/ZQLocalizator.h"
#include "engine/Button.h"

void write(std::initializer_list<LabelText> texts) {
    for (const auto& [label, key] : texts)
        if (label) label->setText(ZQLocalizator::text(key));
}

void showButton(const engine::Text* label, bool show) {
    if (auto* button = label ? label->object().findAbove<engine::Button>() : nullptr) button->object().setActive(show);
}
