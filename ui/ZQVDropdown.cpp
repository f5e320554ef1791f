/*
 * Selects options by their text or icon instead of their number. Both setters go through choose()
 * with their own comparison, while the getters read what the caption shows.
 */
#include "ui/ZQVDropdown.h"

#include "engine/Class.h"

static const auto declaration = engine::Class<ZQVDropdown>("ZQVDropdown")
                                    .base<engine::Dropdown>()
                                    .optional("m_normal", &ZQVDropdown::m_normal)
                                    .optional("m_highlighted", &ZQVDropdown::m_highlighted)
                                    .optional("m_pressed", &ZQVDropdown::m_pressed)
                                    .optional("m_disabled", &ZQVDropdown::m_disabled)
                                    .field("m_useDropdownColorGlobal", &ZQVDropdown::m_useDropdownColorGlobal)
                                    .field("m_textColorGlobal", &ZQVDropdown::m_textColorGlobal);

template <class Matches>
static void choose(ZQVDropdown& dropdown, Matches&& matches) {
    const auto& options = dropdown.options();
    const auto found = std::find_if(options.begin(), options.end(), matches);
    if (found == options.end()) return;
    // The distance from the first option is its number, so among equal options the first wins.
    dropdown.setValue(static_cast<int>(found - options.begin()));
    dropdown.showValue();
}

std::string ZQVDropdown::text() const {
    // Read from the caption, not the option list, so without a caption the text is empty even if
    // an option is selected.
    return caption ? caption->text() : std::string();
}
void ZQVDropdown::text(const std::string& text) {
    choose(*this, [&](const Option& option) { return option.text == text; });
}

engine::SpritePtr ZQVDropdown::icon() const {
    return captionImage ? captionImage->overrideSprite() : nullptr;
}
void ZQVDropdown::icon(const engine::SpritePtr& icon) {
    // Compares the sprite pointers, not the pictures. Null finds the first option without an
    // image, such as one from addCell().
    choose(*this, [&](const Option& option) { return option.image == icon; });
}
