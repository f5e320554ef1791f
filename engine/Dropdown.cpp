/*
 * Shows the chosen option in a caption and lets the player pick another from a list. open() lays
 * an invisible cover over the canvas and puts a copy of `list` on it, fillList() makes a row for
 * each offered option, and placeList() fits the result to the screen. A tapped row calls close()
 * and then setValue(), which updates the caption and tells the listeners; the cover's own button
 * just closes. Rows and search refer to options by their index in options_, so the options should
 * stay as they are while the list is open.
 */
#include "engine/Dropdown.h"

#include "engine/Button.h"
#include "engine/Canvas.h"
#include "engine/Class.h"
#include "engine/Platform.h"
#include "engine/ScrollView.h"
#include "engine/TypeAhead.h"
#include "engine/World.h"

namespace engine {

static const auto declaration = Class<Dropdown>("engine::Dropdown")
                                    .base<Selectable>()
                                    .field("caption", &Dropdown::caption)
                                    .field("captionImage", &Dropdown::captionImage)
                                    .field("list", &Dropdown::list)
                                    .field("options", &Dropdown::options_)
                                    .field("value", &Dropdown::value_)
                                    .field("change", &Dropdown::change);

/// A row of the open list: chooses its option when it is tapped.
class DropdownItem : public Component, public PointerClickHandler, public SubmitHandler {
public:
    void pointerClick(PointerEvent& event) override {
        if (event.primary) submit();
    }
    void submit() override {
        if (!dropdown) return;
        // Closes first, so that listeners called by setValue() already find the list closed.
        // Picking the current option does no more than close, as setValue() ignores an unchanged
        // index.
        dropdown->close();
        dropdown->setValue(index);
    }

    WeakRef<Dropdown> dropdown;
    int index = 0;
};

/// While the list is open, letters lead to its first option that begins with them, and Return takes it.
class DropdownSearch : public Component {
public:
    WeakRef<Dropdown> dropdown;

protected:
    void engineUpdate() override {
        if (!dropdown || !word_.grows()) return;
        const auto rows = object().findAll<DropdownItem>();
        const auto found = std::find_if(rows.begin(), rows.end(), [this](const DropdownItem* row) {
            // Goes by the row's own index, since options that aren't offered have no row and the
            // positions differ.
            return word_.begins(dropdown->options()[static_cast<std::size_t>(row->index)].text);
        });
        if (found == rows.end()) return;
        const auto place = static_cast<float>(found - rows.begin()), last = static_cast<float>(rows.size() - 1);
        if (auto* scroll = ScrollView::around((*found)->object())) scroll->setNormalizedPosition({0, 1 - place / last});
        (*found)->get<Toggle>()->select();
    }

private:
    TypeAhead word_;
};

// Keeps the choice by index, not by text, and doesn't call `change`. With value_ 4 and three new
// options it becomes 2; without options it becomes 0, and showValue() empties the caption.
void Dropdown::setOptions(std::vector<Option> options) {
    options_ = std::move(options);
    value_ = std::clamp(value_, 0, std::max(0, static_cast<int>(options_.size()) - 1));
    showValue();
}

void Dropdown::addOption(Option option) {
    options_.push_back(std::move(option));
    // The first option added to an empty dropdown is the chosen one at once, since value_ is 0
    // then.
    showValue();
}

void Dropdown::clearOptions() {
    setOptions({});
}

void Dropdown::setValue(int index) {
    index = std::clamp(index, 0, std::max(0, static_cast<int>(options_.size()) - 1));
    if (index == value_) return;
    // Value and caption are up to date before the listeners run, so they can read the new state.
    value_ = index;
    showValue();
    change.call(object(), index);
    changed(index);
}

void Dropdown::showValue() {
    const bool any = value_ < static_cast<int>(options_.size());
    if (caption) caption->setText(any ? options_[value_].text : std::string());
    if (!captionImage) return;
    captionImage->setOverrideSprite(any ? options_[value_].image : nullptr);
    captionImage->object().setActive(captionImage->shownSprite() != nullptr);
}

void Dropdown::pointerClick(PointerEvent& event) {
    if (event.primary) submit();
}

void Dropdown::submit() {
    if (usable()) open();
}

void Dropdown::open() {
    const Canvas* canvas = Canvas::above(object());
    if (!list || !canvas || options_.empty()) return;
    opened_ = this;
    open_ = Object::make("DropdownCover", &canvas->object());
    open_->transform().setAnchors({0, 0}, {1, 1});
    open_->transform().setOffsets({0, 0}, {0, 0});
    open_->add<Image>()->setAlpha(0);
    open_->add<Button>()->clicked.connect(this, &Dropdown::close);
    open_->add<DropdownSearch>()->dropdown = this;

    // The copy starts beside the original to get its size and place there. Both are read before
    // the move and set again after it, because new anchors under another parent can change them.
    Object& shown = *list->clone(list->parent());
    const Vec2 size = shown.transform().size();
    const Vec3 position = shown.transform().worldPosition();
    shown.setParent(open_, true);
    shown.transform().setAnchors(Vec2(0.5f), Vec2(0.5f));
    shown.transform().setSize(size);
    shown.transform().setWorldPosition(position);
    fillList(shown);
    shown.setActive(true);
    placeList(shown, canvas->object());
}

// Uses the first toggle in the list as the pattern for all rows. If the second of three options
// isn't offered, the two rows carry the indices 0 and 2.
void Dropdown::fillList(Object& list) {
    auto* first = list.find<Toggle>();
    if (!first) return;
    Object& item = first->object();
    for (int i = 0; i < static_cast<int>(options_.size()); ++i) {
        if (!options_[i].offered) continue;
        Object& row = *item.clone(item.parent());
        row.setActive(true);
        if (auto* text = row.find<Text>()) text->setText(options_[i].text);
        if (Object* icon = row.find("Icon"))
            if (auto* image = icon->get<Image>()) {
                image->setOverrideSprite(options_[i].image);
                icon->setActive(image->shownSprite() != nullptr);
            }
        row.get<Toggle>()->setOnSilently(i == value_);
        auto* choice = row.add<DropdownItem>();
        choice->dropdown = this;
        choice->index = i;
    }
    // Has to be gone before placeList(), which open() calls right after and which would measure it
    // as a row.
    item.destroyNow();
}

/// Makes the list wide enough for its longest row and no higher than its rows. Keeps it clear of the screen's edges and
/// cut-outs, and scrolls to the chosen row.
void Dropdown::placeList(Object& list, const Object& canvas) {
    const Rect whole = canvas.transform().bounds(), &safe = deviceInfo().safeArea;
    const Rect screen = safe.width > 0 ? whole.cut(safe) : whole;
    const float unit = list.transform().worldScale().x, margin = 48 * unit;
    world().updateLayouts();
    float wider = 0;
    for (const Text* text : list.findAll<Text>())
        wider = std::max(wider, text->measure({}).x - text->transform().width());
    // Limits the growth to what the screen has left. With a screen 1000 wide, unit 2 and margin
    // 96, a list of width 300 grows by at most (1000 - 192) / 2 - 300 = 104.
    wider = std::min(wider, (screen.width - 2 * margin) / unit - list.transform().width());
    if (wider > 0) {
        list.transform().setWidth(list.transform().width() + wider);
        // The new width can change the heights that are read below.
        world().updateLayouts();
    }
    auto* scroll = list.find<ScrollView>();
    if (scroll && scroll->content) {
        const Object& view = scroll->viewport ? *scroll->viewport : scroll->object();
        // A view 400 high with content of 150 makes the list 250 lower. If the content is higher
        // than the view, the list keeps its height and scrolls.
        const float spare = view.transform().height() - scroll->content->transform().height();
        if (spare > 0) list.transform().setHeight(list.transform().height() - spare);
        // Counts the offered options before `end`, which turns an index in options_ into a row's
        // position.
        const auto rows = [this](std::size_t end) {
            return static_cast<float>(std::count_if(options_.begin(),
                                                    options_.begin() + static_cast<std::ptrdiff_t>(end),
                                                    [](const Option& option) { return option.offered; }));
        };
        // With value_ 0 the list scrolls to `likely` instead, which has to lie within options_.
        // With five rows and two above, the position is 1 - 2 / 4 = 0.5.
        const float all = rows(options_.size()), above = rows(static_cast<std::size_t>(value_ ? value_ : likely));
        scroll->setNormalizedPosition({0, all > 1 ? 1 - above / (all - 1) : 1});
    }
    const Rect own = transform().bounds(), now = list.transform().bounds();
    float up = 0, aside = 0;
    // A list that reaches below the screen moves on top of the dropdown if it fits there, or else
    // just up to the lower edge. With a screen from 0 to 1000, a dropdown from 100 to 160 and a
    // list 300 high that begins at -200, it rises by 360 and covers 160 to 460.
    if (now.y < screen.y) up = own.top() + now.height <= screen.top() ? own.top() - now.y : screen.y - now.y;
    // A widened list lines up with the dropdown's left side, unless its right side would then
    // enter the margin.
    if (wider > 0) aside = std::min(own.x, screen.right() - margin - now.width) - now.x;
    list.transform().setWorldPosition(list.transform().worldPosition() + Vec3(aside, up, 0));
}

void Dropdown::close() {
    if (!open_) return;
    // open_ is null before destroy() runs, so a nested close() returns at once.
    std::exchange(open_, nullptr)->destroy();
    opened_ = nullptr;
}

void Dropdown::engineEnabled() {
    Selectable::engineEnabled();
    // The original only serves as a pattern for open() and stays hidden.
    if (list) list->setActive(false);
    showValue();
}

void Dropdown::engineDisabled() {
    Selectable::engineDisabled();
    // The cover hangs on the canvas, not on this object, so it wouldn't disappear along with the
    // dropdown.
    close();
}

}  // namespace engine
