#pragma once
#include <string>
#include <vector>

#include "engine/Image.h"
#include "engine/Selectable.h"
#include "engine/Text.h"
#include "engine/Toggle.h"

namespace engine {

/// Shows the chosen option, and opens the list of all options to choose another.
class Dropdown : public Selectable, public PointerClickHandler, public SubmitHandler {
public:
    struct Option {
        std::string text;
        SpritePtr image;
        /// Whether the list shows it. If not, it keeps its index, and only code can choose it.
        bool offered = true;
    };
    /// Templates write an option as its text.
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
    /// The dropdown whose list is open; null if none is. The open list covers all other dropdowns.
    static Dropdown* opened() { return opened_; }
    void open();
    void close();

    Signal<int> changed;
    Action change;

    void pointerClick(PointerEvent& event) override;
    void submit() override;

    WeakRef<Text> caption;
    WeakRef<Image> captionImage;
    /// The list's template, inactive below the control. The first Toggle in it is the template of a row.
    WeakRef<Object> list;

    std::vector<Option> options_;
    int value_ = 0;
    /// Index of the option that the list scrolls to while option 0 is chosen, which stands for "nothing chosen".
    int likely = 0;

protected:
    void engineEnabled() override;
    void engineDisabled() override;

private:
    friend class DropdownItem;
    void fillList(Object& list);
    void placeList(Object& list, const Object& canvas);

    static inline WeakRef<Dropdown> opened_;
    WeakRef<Object> open_;  // the cover of the whole screen that holds the open list; a tap on it closes the list
};

}  // namespace engine
