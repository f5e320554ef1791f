/*
 * Ties toggles to entries that carry an index, a value and a text, and lets a group address them
 * by index or by value. On awake, an entry finds its toggle and registers its value with the group
 * around it, while the group gathers its toggles into a list if the template gave none. Lookups by
 * index use that list, lookups by value use the dictionary. The current selection isn't stored
 * here: it is read from the active toggle each time, and selecting means switching a toggle on.
 */
#include "ui/ZQVSelectable.h"

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Text.h"

static const auto selectable = engine::Class<ZQVSelectable>("ZQVSelectable")
                                   .base<engine::Toggle>()
                                   .optional("m_normal", &ZQVSelectable::m_normal)
                                   .optional("m_highlighted", &ZQVSelectable::m_highlighted)
                                   .optional("m_pressed", &ZQVSelectable::m_pressed)
                                   .optional("m_disabled", &ZQVSelectable::m_disabled)
                                   .field("m_useSelectableColorGlobal", &ZQVSelectable::m_useSelectableColorGlobal)
                                   .field("m_textColorGlobal", &ZQVSelectable::m_textColorGlobal)
                                   .optional("m_selection", &ZQVSelectable::m_selection);
static const auto selection = engine::Class<ZQVSelection>("ZQVSelection")
                                  .field("m_index", &ZQVSelection::m_index)
                                  .field("m_value", &ZQVSelection::m_value)
                                  .inSomeTemplate("m_text", &ZQVSelection::m_text)
                                  .optional("m_toggle", &ZQVSelection::m_toggle)
                                  .field("m_textStr", &ZQVSelection::m_textStr);
static const auto group = engine::Class<ZQVSelectableGroup>("ZQVSelectableGroup")
                              .base<engine::ToggleGroup>()
                              .field("m_toggles", &ZQVSelectableGroup::m_toggles)
                              .field("m_pages", &ZQVSelectableGroup::m_pages)
                              .operation("onPageSelect", &ZQVSelectableGroup::onPageSelect);

void ZQVSelection::text(const std::string& text) {
    m_textStr = text;
    if (m_text) m_text->setText(text);
}

void ZQVSelection::interactable(bool interactable) {
    if (m_toggle) m_toggle->setInteractable(interactable);
}

void ZQVSelection::engineAwake() {
    if (!m_toggle) m_toggle = get<engine::Toggle>();
    // An empty m_textStr leaves the text that the template has.
    if (m_text && !m_textStr.empty()) m_text->setText(m_textStr);
    if (!m_toggle) return;
    if (auto* group = dynamic_cast<ZQVSelectableGroup*>(m_toggle->groupAround())) group->register_(*this);
}

void ZQVSelectable::m_value(const std::string& value) {
    // Without a ZQVSelection beside the toggle the value is dropped silently; the same goes for
    // the index below.
    if (m_select) m_select->m_value = value;
}

void ZQVSelectable::m_index(int index) {
    if (m_select) m_select->m_index = index;
}

void ZQVSelectable::prepare() {
    Themed::prepare();
    // White at 15 percent opacity, applied after the base's own preparation.
    if (m_useSelectableColorGlobal && m_selection) m_selection->setColor({1, 1, 1, 0.15f});
}

void ZQVSelectable::engineAwake() {
    m_select = get<ZQVSelection>();
    ThemedByPointer::engineAwake();
}

void ZQVSelectableGroup::engineAwake() {
    // A list from the template wins, and its entries keep the indices they were given there.
    if (!m_toggles.empty()) return;
    for (engine::Toggle* toggle : toggles()) {
        auto* entry = toggle->get<ZQVSelection>();
        if (!entry) continue;
        // The count before the entry is added is its position: the first gets 0, the second 1.
        // Toggles without a ZQVSelection are skipped and take no number.
        entry->m_index = getSelectableCount();
        m_toggles.emplace_back(entry);
    }
}

void ZQVSelectableGroup::register_(ZQVSelection& selection) {
    // An entry without a value is known by its index as text, so index 2 becomes "2".
    if (selection.m_value.empty()) selection.m_value = std::to_string(selection.m_index);
    // With two equal values the first entry stays. The key is taken once: changing m_value later
    // doesn't move the entry in the dictionary.
    m_toggleDictionary.try_emplace(selection.m_value, &selection);
}

ZQVSelection* ZQVSelectableGroup::getSelectable(int index) const {
    if (index >= 0 && index < getSelectableCount()) return m_toggles[static_cast<std::size_t>(index)];
    // Asking for a missing entry is logged and gives null, which the callers here treat as nothing
    // to do. So setSelected(-1) leaves the selection as it is.
    ZQCommon::log(object().name(), fmt::format("there is no entry at {}", index), "red");
    return nullptr;
}

ZQVSelection* ZQVSelectableGroup::getSelectable(const std::string& value) const {
    // Finds only entries that have registered, so an entry that hasn't awoken yet is missing here
    // even if the list holds it.
    const auto found = m_toggleDictionary.find(value);
    if (found != m_toggleDictionary.end()) return found->second;
    ZQCommon::log(object().name(), fmt::format("there is no entry '{}'", value), "red");
    return nullptr;
}

void ZQVSelectableGroup::setText(const std::string& text, int index) {
    if (auto* entry = getSelectable(index)) entry->text(text);
}
void ZQVSelectableGroup::setText(const std::string& text, const std::string& value) {
    if (auto* entry = getSelectable(value)) entry->text(text);
}

void ZQVSelectableGroup::setInteractable(bool interactable) {
    for (ZQVSelection* entry : m_toggles)
        if (entry) entry->interactable(interactable);
}

ZQVSelection* ZQVSelectableGroup::selected() const {
    const engine::Toggle* toggle = active();
    return toggle ? toggle->get<ZQVSelection>() : nullptr;
}
int ZQVSelectableGroup::selectedIndex() const {
    const ZQVSelection* entry = selected();
    // -1 stands for no active toggle, or for one that has no entry.
    return entry ? entry->m_index : -1;
}
std::string ZQVSelectableGroup::selectedValue() const {
    const ZQVSelection* entry = selected();
    return entry ? entry->m_value : std::string();
}

static void turnOn(ZQVSelection* entry) {
    if (entry && entry->m_toggle) entry->m_toggle->setOn(true);
}
void ZQVSelectableGroup::setSelected(int index) {
    turnOn(getSelectable(index));
}
void ZQVSelectableGroup::setSelected(const std::string& value) {
    turnOn(getSelectable(value));
}

void ZQVSelectableGroup::onPageSelect(int) {
    // Pages and entries belong together by position, so nothing is switched unless their numbers
    // agree.
    if (m_pages.empty() || m_pages.size() != m_toggles.size()) return;
    // The argument is ignored; the active toggle decides.
    const std::string value = selectedValue();
    for (std::size_t i = 0; i < m_pages.size(); ++i) {
        engine::ClipRect* mask = m_pages[i];
        if (!mask) continue;
        // Matches a page's position with the selected value, so the values must be positions as
        // text. With "1" selected, page 1 is shown, and pages 0 and 2 are hidden.
        const bool hidden = std::to_string(i) != value;
        // The mask is on for hidden pages and off for the shown one.
        mask->setEnabled(hidden);
        // Hidden pages go behind, which leaves the shown one in front of them.
        if (hidden) mask->object().toBack();
    }
}
