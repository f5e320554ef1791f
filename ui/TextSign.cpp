/*
 * Sets the sign's visibility again in each late update; a missing text component counts as an
 * empty text.
 */
#include "ui/TextSign.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Text.h"

static const auto declaration = engine::Class<TextSign>("TextSign").field("sign", &TextSign::sign);

void TextSign::engineLateUpdate() {
    const auto* text = get<engine::Text>();
    engine::setActive(sign, text && !text->text().empty());
}
