#pragma once
#include <string>
#include <vector>

#include "engine/Image.h"
#include "engine/Selectable.h"
#include "engine/Text.h"
#include "engine/Toggle.h"

namespace engine {

/// Shows the chosen one of a list of options, and the list while one chooses.
class Dropdown : public Selectable, public PointerClickHandler, public SubmitHandler {
public:
    struct Option {
        std::string text;
        SpritePtr image;
        /// Stands in the list; else it keeps its number, and can only be shown.
        bool offered = true;
    };
    /// In templates an option is its text.
    friend bool readField(Option& option, std::string_view text, Component&) {
        option.text = text;
        return true;
    }

    const std::vector<Option>& options() const { return options_; }
    void setOptions(std::vector<Option> options);
    void addOption(Option option);
    void clearOptions();
    void offer(int index, bool offered) { options_.at(static_cast<std::size_t>(index)).offered = offered; }
    int value() const { return value_; }
    void setValue(int index);
    void showValue();
    /// The one whose list is open; its list covers all others.
    static Dropdown* opened() { return opened_; }
    void open();
    void close();

    Signal<int> changed;
    Action change;

    void pointerClick(PointerEvent& event) override;
    void submit() override;

    WeakRef<Text> caption;
    WeakRef<Image> captionImage;
    /// The list's template, inactive below the control; the first Toggle in it is the template of an item.
    WeakRef<Object> list;

    std::vector<Option> options_;
    int value_ = 0;
    /// Where the list opens while its first option is chosen, which says that nothing is.
    int likely = 0;

protected:
    void engineEnabled() override;
    void engineDisabled() override;

private:
    friend class DropdownItem;
    void fillList(Object& list);
    void placeList(Object& list, const Object& canvas);

    static inline WeakRef<Dropdown> opened_;
    WeakRef<Object> open_;  // covers the screen below the list, so that a tap beside it closes it
};

}  // namespace engine
