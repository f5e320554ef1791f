#pragma once
#include "engine/Signal.h"
#include "engine/TypeAhead.h"
#include "ui/ZQVPickerBase.h"
#include "ui/ZQVScrollCell.h"

class Picker;
class ZQVFlag;

/// An item on a picker's wheel.
class PickerItem : public engine::Tracked {
public:
    PickerItem(std::string key, std::string text) : key(std::move(key)), text(std::move(text)) {}
    const std::string key, text;
};

/// A row that shows its item's text.
class ZQVPickerItemString : public ZQVScrollCell {
public:
    void setItem(engine::Value item) override;

    engine::WeakRef<engine::Text> caption;
};

/// A row that shows the text and the flag of a country. The item's key is the country's number.
class ZQVPickerItemCountry : public ZQVPickerItemString {
public:
    void setItem(engine::Value item) override;

    engine::WeakRef<ZQVFlag> m_flag;
};

/// A wheel of texts to choose from, each with its key. Typed letters turn it to the first text that begins with them,
/// and Return takes that.
class ZQVSinglePicker : public ZQVPickerBase {
public:
    /// Called with the text and its key.
    using OnSelectItemDelegate = engine::Signal<const std::string&, const std::string&>;
    using Items = std::vector<std::pair<std::string, std::string>>;

    /// Sets the keys and texts, in the order of the wheel. Only the first call counts.
    void setItems(const Items& items);
    const std::string& selectedItem() const { return m_selectedItem; }
    /// Selects the text with this key, or the first one if there is none.
    void selectedItem(const std::string& key);

    void onStart() override;
    void onPickerItemChanged(int row) { notify(onSelectItem, row); }
    void onPickerItemStop(int row) { notify(onSelectStopItem, row); }

    engine::WeakRef<Picker> picker;
    engine::WeakRef<engine::Button> m_done;
    engine::WeakRef<engine::Object> place_;
    engine::WeakRef<ZQVObject> m_holder, m_cell;
    Items m_elems;
    OnSelectItemDelegate onSelectItem, onSelectStopItem;
    std::string m_selectedItem;

protected:
    void engineUpdate() override;

private:
    void fill();
    void preselect();
    void notify(const OnSelectItemDelegate& listeners, int row);

    engine::TypeAhead word_;
};
