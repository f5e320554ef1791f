#pragma once
#include "engine/Dropdown.h"
#include "ui/Themed.h"

/// A choice from a list, in the interface's look.
class ZQVDropdown : public ThemedByPointer<engine::Dropdown> {
public:
    // The text and the icon of the selected option. Setting one selects the first option that has it. If there is none,
    // nothing changes.
    std::string text() const;
    void text(const std::string& text);
    engine::SpritePtr icon() const;
    void icon(const engine::SpritePtr& icon);

    void clearCells() { clearOptions(); }
    void addCell(const std::string& text) { addOption({text, {}}); }
    void addCellWithPicture(const std::string& text, engine::SpritePtr sprite) { addOption({text, std::move(sprite)}); }

    bool m_useDropdownColorGlobal = false;

protected:
    bool tinted() const override { return m_useDropdownColorGlobal; }
    float pressedGrey() const override { return 0.35f; }
};
