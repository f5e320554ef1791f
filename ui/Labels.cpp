/*
 * Small helpers for labels that a template may lack: each accepts a null label and then does
 * nothing. Texts are looked up by key at the time of the call.
 */
#include "ui/Labels.h"

#include "core/ZQLocalizator.h"
#include "engine/Button.h"
#include "ui/Waiting.h"
#include "ui/ZQVTweens.h"

void setTexts(std::initializer_list<LabelText> texts) {
    for (const auto& [label, key] : texts)
        if (label) label->setText(ZQLocalizator::text(key));
}

void showLoadingText(engine::Text* label) {
    const std::string wait = ZQLocalizator::text(Waiting::oneMoment);
    // A label that already shows this text is left alone, so repeated calls don't start the fade
    // again.
    if (!label || label->text() == wait) return;
    label->setText(wait);
    ZQVRectTransformAlphaExtension::setAlpha(*label, 0);
    // The label stays invisible for 0.3 seconds and is fully there after 0.5.
    ZQVAlphaTween::Begin(label->object(), 0.2f, 1)->delay = 0.3f;
}

void showButton(const engine::Text* label, bool show) {
    if (auto* button = label ? label->object().findAbove<engine::Button>() : nullptr) button->object().setActive(show);
}
