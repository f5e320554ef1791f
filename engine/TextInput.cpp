#include "engine/TextInput.h"

#include <cmath>

#include "engine/Class.h"
#include "engine/Glyphs.h"
#include "engine/Image.h"
#include "engine/Platform.h"
#include "engine/ScrollView.h"
#include "engine/Utf8.h"
#include "engine/World.h"

namespace engine {

static const auto declaration = Class<TextInput>("engine::TextInput")
                                    .base<Selectable>()
                                    .field("text", &TextInput::text_)
                                    .field("label", &TextInput::label)
                                    .optional("placeholder", &TextInput::placeholder)
                                    .field("content", &TextInput::content)
                                    .field("limit", &TextInput::limit)
                                    .field("lines", &TextInput::lines)
                                    .field("readOnly", &TextInput::readOnly)
                                    .field("endOnFocusLoss", &TextInput::endOnFocusLoss)
                                    .field("caretColor", &TextInput::caretColor)
                                    .field("ownCaretColor", &TextInput::ownCaretColor)
                                    .field("caretWidth", &TextInput::caretWidth)
                                    .field("selectionColor", &TextInput::selectionColor)
                                    .field("change", &TextInput::change)
                                    .field("submit", &TextInput::submitted);

namespace {

constexpr std::size_t longestPaste = 4096;  // the clipboard may hold a book

int length(const std::string& text) {
    return static_cast<int>(std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; }));
}

/// As much of a text as the limit allows, counted in UTF-16 units as servers do.
std::u32string_view within(int limit, std::u32string_view text) {
    std::size_t end = 0;
    for (int left = limit; end < text.size(); ++end)
        if ((left -= text[end] > 0xFFFF ? 2 : 1) < 0) break;
    return text.substr(0, end);
}

std::string caretName(const Object& input) {
    return input.name() + " Input Caret";
}

bool isDigit(char32_t c) {
    return c >= '0' && c <= '9';
}
bool isLetter(char32_t c) {
    return (c | 0x20) >= 'a' && (c | 0x20) <= 'z';
}

bool isBlank(char32_t c) {
    return c == ' ' || c == '\t' || c == 0xA0;
}
/// Whether the character belongs to a word, which a double press selects.
bool isWord(char32_t c) {
    return isLetter(c) || isDigit(c) || c == '_' || c >= 0xC0;
}

bool fits(TextInput::Content content, const std::string& text, int place, char32_t c) {
    switch (content) {
        case TextInput::Content::Whole: return isDigit(c) || (c == '-' && place == 0);
        case TextInput::Content::Decimal:
            return isDigit(c) || (c == '-' && place == 0) || (c == '.' && text.find('.') == std::string::npos);
        case TextInput::Content::Letters: return isLetter(c) || c >= 0xC0;
        case TextInput::Content::Email:
            return isLetter(c) || isDigit(c) || c >= 0xC0 ||
                   std::u32string_view(U"@.!#$%&'*+-/=?^_`{|}~").find(c) != std::u32string_view::npos;
        default: return true;
    }
}

}  // namespace

void TextInput::setText(std::string text) {
    if (!lines) std::erase(text, '\n');
    if (limit > 0) text = toUtf8(within(limit, toCharacters(text)));
    if (text == text_) return;
    text_ = std::move(text);
    written_ = false;
    tellChange();
}

void TextInput::tellChange() {
    untold_ = false;
    const int end = engine::length(text_);
    caret_ = std::min(caret_, end);
    anchor_ = std::min(anchor_, end);
    showText();
    const std::string text = text_;  // callbacks may change text_
    change.call(object(), text);
    changed(text);
}

void TextInput::tellEnd() {
    const std::string text = text_;
    submitted.call(object(), text);
    ended(text);
}

void TextInput::beginEditing() {
    if (editing_ || readOnly || !usable()) return;
    if (input().focused() != &object()) return select();
    editing_ = true;
    written_ = false;
    caretToEnd();
}

void TextInput::endEditing() {
    if (!editing_) return;
    editing_ = false;
    anchor_ = caret_;
    showCaret();
}

void TextInput::awaitText() {
    const Object* focused = input().focused();
    const auto* line = focused ? focused->get<TextInput>() : nullptr;
    if (deviceInfo().kind != DeviceInfo::Kind::Desktop || (line && line->editing())) return;
    select();
    endEditing();
}

/// The input has the focus, but no caret, as after awaitText() or a submit: if the player types on, editing begins.
void TextInput::goOn() {
    if (editing_ || readOnly || !usable()) return;
    editing_ = true;
    moveCaret(caret_, false);
}

void TextInput::submit() {
    if (!editing_) return beginEditing();
    dropBlanks();
    endEditing();
    tellEnd();
}

void TextInput::dropBlanks() {
    if (lines || content == Content::Password) return;
    const std::u32string all = toCharacters(text_);
    const auto begin = std::find_if_not(all.begin(), all.end(), isBlank);
    const auto end = std::find_if_not(all.rbegin(), std::make_reverse_iterator(begin), isBlank).base();
    setText(toUtf8(std::u32string(begin, end)));
}

void TextInput::focusGained() {
    beginEditing();
    Selectable::focusGained();
}

void TextInput::focusLost() {
    const bool ends = editing_ && endOnFocusLoss;
    if (editing_) dropBlanks();
    endEditing();
    Selectable::focusLost();
    if (ends) tellEnd();
}

void TextInput::pointerDown(PointerEvent& event) {
    const bool before = editing_;
    Selectable::pointerDown(event);
    if (!event.primary || !usable()) return;
    beginEditing();
    began_ = editing_ && !before;
    if (!editing_) return;
    caretBefore_ = caret_;
    anchorBefore_ = anchor_;
    const Clock::Time now = Clock::elapsed();
    const bool again =
        now - pressed_ < Input::secondPress && glm::distance(event.at, pressedAt_) <= input().touchSlop(event.id);
    presses_ = again ? presses_ + 1 : 1;
    pressed_ = now;
    pressedAt_ = event.at;
    if (content == Content::Password) return moveCaret(placeAt(event.at), false);
    if (presses_ > 2) return selectAll();
    moveCaret(placeAt(event.at), input().isDown(Key::Shift));
    if (presses_ == 2) selectWord();
}

/// If the press has moved the page, the player didn't want to write here: the focus goes if that press brought it, else
/// the caret returns to its place.
void TextInput::pointerUp(PointerEvent& event) {
    Selectable::pointerUp(event);
    const bool began = std::exchange(began_, false);
    if (!event.dragging || event.dragged == &object()) return;
    presses_ = 0;
    if (began) return input().focus(nullptr);
    moveCaret(anchorBefore_, false);
    moveCaret(caretBefore_, true);
}

void TextInput::pointerClick(PointerEvent&) {}  // or what lies around it would take the click

/// A finger selects text only where the player is already editing; elsewhere it moves the page. If the input has
/// several lines, it also moves the page there when it goes up or down.
void TextInput::dragReady(PointerEvent& event) {
    page_ = nullptr;
    if (event.id < 0) return;
    if (editing_ && !began_) {
        page_ = lines ? ScrollView::around(object()) : nullptr;
        if (page_) page_->dragReady(event);
        return;
    }
    ScrollView::take(object(), event);
}

void TextInput::dragBegin(PointerEvent& event) {
    if (page_) page_->claim(event);
}

void TextInput::drag(PointerEvent& event) {
    if (event.primary && editing_ && content != Content::Password) moveCaret(placeAt(event.at), true);
}

static bool commanded() {
    return input().isDown(Key::Control) || input().isDown(Key::Command);
}

void TextInput::textTyped(std::string_view text) {
    // A shortcut may come with text: Ctrl+A with a letter on a Russian keyboard, others with a blank.
    if (commanded()) return;
    goOn();
    insert(toCharacters(text));
    keepInView();
}

bool TextInput::keyTyped(Key key) {
    const bool selecting = input().isDown(Key::Shift);
    const bool command = commanded();
    if ((key >= Key::Backspace && key <= Key::End) || (command && key >= Key::A)) goOn();
    if (!editing_) return false;
    const int from = std::min(caret_, anchor_), to = std::max(caret_, anchor_);
    const bool any = from != to;
    switch (key) {
        case Key::Return:
            if (!lines) return false;
            insert(U"\n");
            break;
        case Key::Backspace: erase(any ? from : placeBy(from, -1), to); break;
        case Key::Delete: erase(from, any ? to : placeBy(to, 1)); break;
        case Key::Left: moveCaret(any && !selecting ? from : placeBy(caret_, -1), selecting); break;
        case Key::Right: moveCaret(any && !selecting ? to : placeBy(caret_, 1), selecting); break;
        case Key::Up: moveCaret(placeBeside(-1), selecting); break;
        case Key::Down: moveCaret(placeBeside(1), selecting); break;
        case Key::Home: moveCaret(command ? 0 : edgeOfLine(-1), selecting); break;
        case Key::End: moveCaret(command ? engine::length(text_) : edgeOfLine(1), selecting); break;
        case Key::A:
            if (command) selectAll();
            return true;
        case Key::C:
        case Key::X:
            if (!command || !any || content == Content::Password) break;
            setClipboard(selection());
            if (key == Key::C) return true;
            erase(from, to);
            break;
        case Key::V:
            if (command) insert(std::u32string_view(toCharacters(clipboard())).substr(0, longestPaste));
            break;
        default: return false;
    }
    keepInView();
    return true;
}

/// Keeps the caret in view if the page around shows only a part of the text.
void TextInput::keepInView() {
    if (auto* page = ScrollView::around(object())) page->showWriting();
}

void TextInput::insert(std::u32string_view characters) {
    const std::string before = text_;
    const bool pasted = characters.size() > 1;
    for (char32_t character : characters) {
        if (!editing_) break;  // a validator may have ended it
        character = allowed(character, pasted);
        if (!character) continue;
        std::u32string all = toCharacters(text_);
        const int from = std::min(caret_, anchor_), selected = std::abs(caret_ - anchor_);
        all.replace(static_cast<std::size_t>(from), static_cast<std::size_t>(selected), 1, character);
        if (limit > 0 && within(limit, all).size() < all.size()) break;
        text_ = toUtf8(all);
        caret_ = anchor_ = from + 1;
        untold_ = written_ = true;
    }
    if (untold_ && text_ != before)
        tellChange();
    else
        showCaret();
    untold_ = false;
}

char32_t TextInput::allowed(char32_t character, bool pasted) {
    // pasted cells of a table have tabs between them
    if (character == '\t' && content != Content::Password) character = ' ';
    if (character == '\r' || (character == '\n' && !lines)) return 0;
    if ((character < 0x20 && character != '\n') || character == 0x7F) return 0;
    if (content == Content::Decimal && character == ',') character = '.';
    const int place = std::min(caret_, anchor_);
    if (!fits(content, text_, place, character)) return 0;
    if (pasted && character == '\n') return character;
    for (const Validator& validator : std::vector(validators_)) {
        Tracked* receiver = validator.receiver;
        if (receiver && character)
            character = (receiver->*validator.validate)(std::string(text_), std::min(caret_, anchor_), character);
    }
    return character;
}

/// The next place for the caret in the direction of `step`. There is none before an invisible character, where a key
/// would seem to do nothing, and none within characters that the label shows as one.
int TextInput::placeBy(int place, int step) const {
    const std::u32string all = toCharacters(text_);
    const int end = static_cast<int>(all.size());
    do place += step;
    while (place > 0 && place < end && content != Content::Password &&
           (!isPlace(place) || glyphs::isUnseen(all[static_cast<std::size_t>(place)])));
    return place;
}

void TextInput::erase(int from, int to) {
    std::u32string all = toCharacters(text_);
    from = std::max(from, 0);
    to = std::min(to, static_cast<int>(all.size()));
    if (from >= to) return;
    all.erase(static_cast<std::size_t>(from), static_cast<std::size_t>(to - from));
    text_ = toUtf8(all);
    caret_ = anchor_ = from;
    written_ = true;
    tellChange();
}

std::string TextInput::selection() const {
    const auto from = static_cast<std::size_t>(std::min(caret_, anchor_));
    return toUtf8(
        std::u32string_view(toCharacters(text_)).substr(from, static_cast<std::size_t>(std::abs(caret_ - anchor_))));
}

void TextInput::caretToEnd() {
    moveCaret(engine::length(text_), false);
}
void TextInput::selectAll() {
    anchor_ = 0;
    moveCaret(engine::length(text_), true);
}

void TextInput::selectWord() {
    const std::u32string all = toCharacters(text_);
    auto from = static_cast<std::size_t>(caret_), to = from;
    while (from > 0 && isWord(all[from - 1]) && isPlace(static_cast<int>(from) - 1)) --from;
    while (to < all.size() && isWord(all[to]) && isPlace(static_cast<int>(to) + 1)) ++to;
    anchor_ = static_cast<int>(from);
    moveCaret(static_cast<int>(to), true);
}

/// In a password that the player hasn't changed yet, all stays selected. If a single key could change one unseen
/// character of it, that would lock the player out.
void TextInput::moveCaret(int place, bool selecting) {
    const int end = engine::length(text_);
    const bool isWhole = content == Content::Password && !written_;
    caret_ = isWhole ? end : std::clamp(place, 0, end);
    if (isWhole)
        anchor_ = 0;
    else if (!selecting)
        anchor_ = caret_;
    showCaret();
}

namespace {
/// The character's place that is nearest to a point: in the point's line first, and behind characters without a width.
int nearest(const std::vector<Vec2>& places, Vec2 point, float lineHeight) {
    int best = 0;
    float least = INFINITY;
    for (std::size_t i = 0; i < places.size(); ++i) {
        const float below = places[i].y - point.y, above = point.y - places[i].y - lineHeight;
        const float distance = std::max({below, above, 0.f}) * 1000 + std::abs(places[i].x - point.x);
        if (distance > least) continue;
        least = distance;
        best = static_cast<int>(i);
    }
    return best;
}
}  // namespace

int TextInput::placeAt(Vec2 screen) const {
    if (!label) return 0;
    return fromLabel(
        nearest(label->characterPlaces(), Vec2(label->transform().localPoint(Vec3(screen, 0))), label->lineHeight()));
}

/// Whether the caret may stand there. It can't within characters that the label shows as one.
bool TextInput::isPlace(int place) const {
    return begins_.empty() || std::binary_search(begins_.begin(), begins_.end(), place);
}

/// Returns where the caret's place in the text is among the label's characters.
int TextInput::toLabel(int place) const {
    if (begins_.empty()) return place;
    return static_cast<int>(std::lower_bound(begins_.begin(), begins_.end(), place) - begins_.begin());
}

int TextInput::fromLabel(int place) const {
    if (begins_.empty()) return place;
    return begins_[std::min(static_cast<std::size_t>(place), begins_.size() - 1)];
}

/// The place `lines` below the caret's.
int TextInput::placeBeside(int lines) const {
    const auto places = label ? label->characterPlaces() : std::vector<Vec2>();
    const auto caret = static_cast<std::size_t>(toLabel(caret_));
    if (caret >= places.size()) return caret_;
    const float height = label->lineHeight();
    return fromLabel(nearest(places, places[caret] + Vec2(0, height * (0.5f - static_cast<float>(lines))), height));
}

/// Where the caret's line ends in that direction.
int TextInput::edgeOfLine(int step) const {
    const auto places = label ? label->characterPlaces() : std::vector<Vec2>();
    const int count = static_cast<int>(places.size());
    int edge = toLabel(caret_);
    if (edge >= count) return caret_;
    const float line = places[static_cast<std::size_t>(edge)].y;
    for (int next = edge + step; next >= 0 && next < count && places[static_cast<std::size_t>(next)].y == line;
         next += step)
        edge = next;
    return fromLabel(edge);
}

void TextInput::showText() {
    if (placeholder) placeholder->setEnabled(text_.empty());
    begins_.clear();
    if (label) {
        label->tags = false;
        Tracked* receiver = show_.first;
        if (content == Content::Password)
            label->setText(toUtf8(std::u32string(toCharacters(text_).size(), U'•')));
        else if (receiver)
            begins_ = (receiver->*show_.second)(std::string(text_));
        else
            label->setText(text_);
    }
    // The label may show the characters on both sides of the caret as one now.
    caret_ = fromLabel(toLabel(caret_));
    anchor_ = fromLabel(toLabel(anchor_));
    showCaret();
}

void TextInput::showCaret() {
    touched_ = world().realTime();
    if (!editing_ || !label) {
        if (marks_) marks_->setActive(false);
        if (label && scrolled_ != Vec2(0)) scrollTo({});
        return;
    }
    if (!marks_) {
        marks_ = Object::make(caretName(object()), &object());
        marks_->transform().setPivot(transform().pivot());
        marks_->transform().setAnchors({0, 0}, {1, 1});
        marks_->transform().setOffsets({0, 0}, {0, 0});
        const Object* text = &label->object();  // above the background, below the text
        while (text->parent() && text->parent() != &object()) text = text->parent();
        if (text->parent()) marks_->setSiblingIndex(text->siblingIndex());
    }
    marks_->setActive(true);
    auto places = label->characterPlaces();
    if (places.empty()) return;
    scrollTo(places);
    places = label->characterPlaces();  // they are seen from the pivot, which has moved

    const float height = label->lineHeight();
    const auto index = [&](int place) { return std::min(static_cast<std::size_t>(toLabel(place)), places.size() - 1); };
    const auto from = index(std::min(caret_, anchor_)), to = index(std::max(caret_, anchor_));
    const Vec2 caret = places[index(caret_)];
    std::size_t shown = 0;
    showMark(shown++, {caret.x, caret.y, caretWidth, height}, ownCaretColor ? caretColor : label->color());
    for (std::size_t begin = from; begin < to;) {
        std::size_t end = begin + 1;
        while (end < to && places[end].y == places[begin].y) ++end;
        const bool wraps = places[end].y != places[begin].y;  // the line's last character has no place behind it
        const float right = wraps ? places[end - 1].x + height / 3 : places[end].x;
        showMark(shown++, {places[begin].x, places[begin].y, right - places[begin].x, height}, selectionColor);
        begin = end;
    }
    for (; shown < marks_->children().size(); ++shown) marks_->children()[shown]->setActive(false);
}

const Transform& TextInput::caretPlace() const {
    const bool shown = marks_ && !marks_->children().empty();
    return (shown ? *marks_->children()[0] : object()).transform();
}

/// Moves the label so that the caret is in view, or back to its own position if `places` is empty.
void TextInput::scrollTo(const std::vector<Vec2>& places) {
    Transform& place = label->transform();
    Vec2 by(0);
    if (!places.empty() && label->object().parent()) {
        const Rect view = label->object().parent()->transform().rect();
        const Vec2 home = Vec2(place.position()) - scrolled_;
        const Vec2 caret = home + places[std::min(static_cast<std::size_t>(toLabel(caret_)), places.size() - 1)];
        const Vec2 end = home + places.back();
        by = scrolled_;
        if (lines) {
            const float height = label->lineHeight();
            by.y = std::clamp(by.y, view.y - caret.y, std::max(view.y - caret.y, view.top() - caret.y - height));
            by.y = std::clamp(by.y, 0.f, std::max(0.f, view.y - end.y));
        } else {
            const float right = view.right() - caretWidth;
            by.x = std::clamp(by.x, std::min(view.x - caret.x, right - caret.x), right - caret.x);
            by.x = std::clamp(by.x, std::min(0.f, right - end.x), 0.f);
        }
    }
    // Only the edge where the text begins is moved: clipping must see that the label still reaches into view.
    const Vec2 step = by - scrolled_;
    if (step != Vec2(0)) place.setOffsets(place.offsetMin() + Vec2(step.x, 0), place.offsetMax() + Vec2(0, step.y));
    scrolled_ = by;
}

/// Shows a mark: the caret, or a line of the selection. `rect` is seen from the label's pivot, and is cut to the
/// rectangle of the label's parent.
void TextInput::showMark(std::size_t index, Rect rect, const Color& color) {
    while (marks_->children().size() <= index) {
        Object* mark = Object::make("Mark", marks_);
        mark->transform().setPivot({0, 0});
        mark->add<Image>()->touchable = false;
    }
    const Vec2 corner(transform().localPoint(label->transform().worldPoint({rect.x, rect.y, 0})));
    rect = Rect{corner.x, corner.y, rect.width, rect.height}.cut(
        label->object().parent()->transform().boundsIn(transform()));
    Object& mark = *marks_->children()[index];
    mark.setActive(true);
    mark.transform().setSize({rect.width, rect.height});
    mark.transform().setPosition({rect.x, rect.y, 0});
    auto* image = mark.get<Image>();
    image->setColor(color);
    image->setEnabled(true);
}

void TextInput::engineEnabled() {
    Selectable::engineEnabled();
    marks_ = object().child(caretName(object()));  // a clone of an input that was being edited has them already
    showText();
}

void TextInput::engineDisabled() {
    endEditing();
    Selectable::engineDisabled();
}

/// After a change of size there may be room for text that was out of view.
void TextInput::engineResized() {
    if (editing_) showCaret();
}

void TextInput::engineUpdate() {
    if (!editing_ || !marks_ || marks_->children().empty()) return;
    const double since = world().realTime() - touched_;
    marks_->children()[0]->get<Image>()->setEnabled(std::fmod(since, 1.0) < 0.55);
}

}  // namespace engine
