/*
 * Declares the fields of the rules modal and fills its texts, the rules themselves among them. The
 * way back is in the header, where the context returns to the registration form untouched.
 */
#include "screens/ZQVModalRules.h"

#include "engine/Class.h"
#include "ui/Labels.h"

static const auto declaration = engine::Class<ZQVModalRules>("ZQVModalRules")
                                    .base<EntryModal>()
                                    .field("TitleLabel", &ZQVModalRules::TitleLabel)
                                    .field("WebViewLabel", &ZQVModalRules::WebViewLabel)
                                    .field("infoBackLabel", &ZQVModalRules::infoBackLabel);

void ZQVModalRules::onAwake() {
    setTexts({{TitleLabel, "enter.titleHello"}, {WebViewLabel, "help.textRules"}, {infoBackLabel, "enter.back"}});
}
