/*
 * Fills a picker's wheel with rows made from key and text pairs, and reports the chosen row as a
 * text and its key. Items and selection may arrive before or after the start: both are stored, and
 * the rows are created as soon as there are items and the picker has started. A row's number is
 * also its index in m_elems, and preselection, typed letters and notifications all rely on that.
 */
#include "ui/ZQVSinglePicker.h"

#include "core/ZQCommon.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "ui/Picker.h"
#include "ui/ZQVFlag.h"

static const auto item = engine::Class<ZQVPickerItemString>("ZQVPickerItemString")
                             .base<ZQVScrollCell>()
                             .inSomeTemplate("caption", &ZQVPickerItemString::caption);
static const auto country = engine::Class<ZQVPickerItemCountry>("ZQVPickerItemCountry")
                                .base<ZQVPickerItemString>()
                                .inSomeTemplate("m_flag", &ZQVPickerItemCountry::m_flag);
// The strings are names of their own, such as "place" for place_ and "done" for m_done, so
// renaming a member needn't change them.
static const auto declaration = engine::Class<ZQVSinglePicker>("ZQVSinglePicker")
                                    .base<ZQVPickerBase>()
                                    .field("picker", &ZQVSinglePicker::picker)
                                    .field("place", &ZQVSinglePicker::place_)
                                    .field("holder", &ZQVSinglePicker::m_holder)
                                    .field("cell", &ZQVSinglePicker::m_cell)
                                    .field("done", &ZQVSinglePicker::m_done)
                                    .operation("onPickerItemChanged", &ZQVSinglePicker::onPickerItemChanged)
                                    .operation("onPickerItemStop", &ZQVSinglePicker::onPickerItemStop);

// The argument is moved on to the base class, so the text has to be read from m_context. A context
// of another type leaves the caption as it was.
void ZQVPickerItemString::setItem(engine::Value item) {
    ZQVScrollCell::setItem(std::move(item));
    const auto* shown = m_context.as<PickerItem>();
    if (caption && shown) caption->setText(shown->text);
}

void ZQVPickerItemCountry::setItem(engine::Value item) {
    ZQVPickerItemString::setItem(std::move(item));
    const auto* shown = m_context.as<PickerItem>();
    if (m_flag && shown) m_flag->setFlag(ZQCommon::stringToInt(shown->key));
}

// An empty list doesn't count as the first call, since m_elems stays empty. Before the start the
// items are only stored, and onStart() creates the rows.
void ZQVSinglePicker::setItems(const Items& items) {
    if (!m_elems.empty()) return;
    m_elems = items;
    if (isStarted()) fill();
}

void ZQVSinglePicker::onStart() {
    ZQVPickerBase::onStart();
    if (!m_elems.empty()) fill();
}

// Rows are added in the order of m_elems, which keeps row numbers and indices equal. The selection
// comes last, when the rows are there to be turned to.
void ZQVSinglePicker::fill() {
    if (!m_holder || !place_) return;
    for (const auto& [key, text] : m_elems)
        ZQVScrollCellHolder::add(*m_holder, m_cell, *place_, std::make_shared<PickerItem>(key, text));
    preselect();
}

// May be called before there are items: the key is kept, and fill() applies it.
void ZQVSinglePicker::selectedItem(const std::string& key) {
    m_selectedItem = key;
    if (isStarted() && !m_elems.empty()) preselect();
}

// With the keys "a", "b", "c" and the selected key "c", the wheel turns to row 2. An unknown key
// gives row 0, but m_selectedItem keeps that key.
void ZQVSinglePicker::preselect() {
    const auto found = std::find_if(m_elems.begin(), m_elems.end(),
                                    [&](const auto& element) { return element.first == m_selectedItem; });
    if (picker) picker->SetElementImmediate(found == m_elems.end() ? 0 : static_cast<int>(found - m_elems.begin()));
}

void ZQVSinglePicker::engineUpdate() {
    ZQVPickerBase::engineUpdate();
    // Searches only when the typed word has grown. A search in each frame would keep pulling the
    // wheel back while the player turns it.
    if (!picker || !word_.grows()) return;
    const auto found = std::find_if(m_elems.begin(), m_elems.end(),
                                    [this](const auto& element) { return word_.begins(element.second); });
    if (found == m_elems.end()) return;
    picker->SetElementImmediate(static_cast<int>(found - m_elems.begin()));
    m_done->select();  // so that Return takes it
}

void ZQVSinglePicker::notify(const OnSelectItemDelegate& listeners, int row) {
    if (row < 0 || row >= static_cast<int>(m_elems.size())) return;
    // Copies the pair, so that the strings stay valid even if a listener changes m_elems.
    // Listeners get the text first, the reverse of the pair's order.
    const auto [key, text] = m_elems[static_cast<std::size_t>(row)];
    listeners(text, key);
}
