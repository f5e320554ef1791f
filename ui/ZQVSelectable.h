#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/Toggle.h"
#include "ui/Themed.h"

namespace engine {
class ClipRect;
class Image;
class Text;
}  // namespace engine

/// The data of a group's entry: its index, its value and its caption.
class ZQVSelection : public engine::Component {
public:
    const std::string& text() const { return m_textStr; }
    void text(const std::string& text);
    bool interactable() const { return m_toggle && m_toggle->interactable(); }
    void interactable(bool interactable);

    int m_index = 0;
    /// If the template leaves it empty, it is the index as a decimal number.
    std::string m_value;
    engine::WeakRef<engine::Text> m_text;
    engine::WeakRef<engine::Toggle> m_toggle;
    std::string m_textStr;

protected:
    void engineAwake() override;
};

/// An entry of a group: an option's row, a tab.
class ZQVSelectable : public ThemedByPointer<engine::Toggle> {
public:
    std::string m_value() const { return m_select ? m_select->m_value : std::string(); }
    void m_value(const std::string& value);
    int m_index() const { return m_select ? m_select->m_index : 0; }
    void m_index(int index);

    engine::WeakRef<ZQVSelection> m_select;
    bool m_useSelectableColorGlobal = false;
    engine::WeakRef<engine::Image> m_selection;

protected:
    bool tinted() const override { return m_useSelectableColorGlobal; }
    void prepare() override;
    void engineAwake() override;
};

/// Entries of which one is chosen, each with a page if the template has as many.
class ZQVSelectableGroup : public engine::ToggleGroup {
public:
    void register_(ZQVSelection& selection);
    // If there is no such entry, that is logged as an error, and nothing changes.
    void setText(const std::string& text, int index);
    void setText(const std::string& text, const std::string& value);
    void setInteractable(bool interactable);
    int getSelectableCount() const { return static_cast<int>(m_toggles.size()); }
    ZQVSelection* getSelectable(int index) const;
    ZQVSelection* getSelectable(const std::string& value) const;
    /// Null, -1 or an empty text while nothing is selected.
    ZQVSelection* selected() const;
    int selectedIndex() const;
    std::string selectedValue() const;
    void setSelected(int index);
    void setSelected(const std::string& value);
    void onPageSelect(int);

    /// The entries by index. If the template lists none, the toggles below the group are taken, in their order.
    std::vector<engine::WeakRef<ZQVSelection>> m_toggles;
    std::map<std::string, engine::WeakRef<ZQVSelection>> m_toggleDictionary;
    /// The clips of the pages. An enabled one hides its page.
    std::vector<engine::WeakRef<engine::ClipRect>> m_pages;

protected:
    void engineAwake() override;
};
