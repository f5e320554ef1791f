#include "engine/Input.h"

#include "engine/Painter.h"
#include "engine/Platform.h"
#include "engine/Selectable.h"
#include "engine/World.h"

namespace engine {
namespace {

constexpr float fingerSlack = 1 / 20.f;  // inches that a finger may move in a press; a tap moves by half of that

std::size_t bit(Key key) {
    return static_cast<std::size_t>(key);
}

/// The first object, from here upwards, with a running component that is a Handler; null if there is none.
template <class Handler>
Object* nearest(Object* from) {
    for (Object* object = from; object; object = object->parent())
        for (const Component* component : object->components())
            if (component->running() && dynamic_cast<const Handler*>(component)) return object;
    return nullptr;
}

/// Calls `step` on every running component of the object that is a Handler. Each call may destroy any of them, since
/// their memory lasts until the end of the frame. Objects that are being destroyed aren't called.
template <class Handler, class... Parameters, class... Args>
void notify(Object* object, void (Handler::*step)(Parameters...), Args&&... args) {
    for (const Object* above = object; above; above = above->parent())
        if (above->destroying()) return;
    if (!object) return;
    const auto components = object->components();
    for (Component* component : components)
        if (auto* handler = component->running() ? dynamic_cast<Handler*>(component) : nullptr)
            (handler->*step)(args...);
}

/// Whether a place on the screen lies in an object's rectangle, which may be turned in space.
bool covers(const Object& object, Vec2 place) {
    const Mat4 toLocal = object.transform().toLocal();
    const Vec4 at = toLocal * Vec4(place, 0, 1), along = toLocal[2];
    return object.transform().rect().contains(Vec2(at) - (along.z != 0 ? Vec2(along) * (at.z / along.z) : Vec2(0)));
}

bool groupsLetTouch(const Object& object) {
    for (const Object* above = &object; above; above = above->parent())
        if (const auto* group = above->get<CanvasGroup>(); group && group->enabled() && !group->touchable) return false;
    return true;
}

/// The touchable objects at a place, the topmost first; only that one unless `all`.
std::vector<Object*> search(Vec2 place, bool all) {
    const std::vector<Drawn>& drawn = drawOrder();
    std::vector<Object*> found;
    for (auto it = drawn.rbegin(); it != drawn.rend() && (all || found.empty()); ++it) {
        Object& object = it->graphic->object();
        if (it->graphic->touchable && it->onCanvas && (!it->clipped || it->clip.contains(place)) &&
            covers(object, place) && (!it->mask || covers(it->mask->object(), place)) && groupsLetTouch(object))
            found.push_back(&object);
    }
    return found;
}

/// The content id of the row around a control; 0 without one.
std::uint64_t meaningOf(const Object* control) {
    for (; control; control = control->parent())
        if (control->hasContentId()) return control->contentId();
    return 0;
}

/// Whether another object lies over this one at a place. False if this one isn't there.
bool covered(const Object& object, Vec2 place) {
    const auto there = search(place, true);
    const auto own = [&](const Object* found) { return found == &object || found->isBelow(&object); };
    return std::any_of(there.begin(), there.end(), own) && !own(there.front());
}

const bool polled = [] {
    world().addPoll([] { input().update(); });
    world().addAfterLayout([] { input().sceneMoved(); });
    return true;
}();

}  // namespace

Input& input() {
    static Input* input = new Input;  // outlives what still asks for it at the end of the program
    return *input;
}

void Input::press(int id, Vec2 at) {
    inputEvents_.push_back({InputEvent::Press, id, at});
}
void Input::move(int id, Vec2 at) {
    // Of several moves in a row only the last place counts.
    if (!inputEvents_.empty() && inputEvents_.back().kind == InputEvent::Move && inputEvents_.back().id == id)
        inputEvents_.back().at = at;
    else
        inputEvents_.push_back({InputEvent::Move, id, at});
}
void Input::release(int id, Vec2 at) {
    inputEvents_.push_back({InputEvent::Release, id, at});
}
void Input::cancel(int id) {
    inputEvents_.push_back({InputEvent::Cancel, id});
}
void Input::wheel(Vec2 at, Vec2 by) {
    inputEvents_.push_back({InputEvent::Wheel, mouse, at, by});
}
void Input::key(Key key, bool down) {
    inputEvents_.push_back({down ? InputEvent::KeyDown : InputEvent::KeyUp, 0, {}, {}, key});
}
void Input::text(std::string_view text) {
    inputEvents_.push_back({InputEvent::Typed, 0, {}, {}, {}, std::string(text)});
}

bool Input::isDown(Key key) const {
    return down_[bit(key)];
}
bool Input::wentDown(Key key) const {
    return wentDown_[bit(key)];
}
const std::string& Input::typed() const {
    return typed_;
}

Object* Input::at(Vec2 place) const {
    const auto found = search(place, false);
    return found.empty() ? nullptr : found.front();
}

std::vector<Object*> Input::allAt(Vec2 place) const {
    return search(place, true);
}

/// A finger that presses something comes before one that rests.
const PointerEvent* Input::pointer() const {
    const PointerEvent* resting = nullptr;
    for (const auto& [id, pointer] : pointers_) {
        if (!pointer.down || !pointer.event.primary) continue;
        if (pointer.event.pressed || pointer.event.dragging) return &pointer.event;
        resting = &pointer.event;
    }
    return resting;
}

Object* Input::focused() const {
    return focused_;
}

void Input::focus(Object* object) {
    if (object == focused_) return;
    const WeakRef<Object> before = std::exchange(focused_, object);
    notify(before, &FocusHandler::focusLost);
    if (focused_ == object) notify(object, &FocusHandler::focusGained);
}

float Input::touchSlop(int id) const {
    return std::max(static_cast<float>(dragThreshold), id < 0 ? 0 : deviceInfo().dpi * fingerSlack);
}

void Input::tap(const Object& control) {
    constexpr int aKey = 1000;  // beyond the ids of all fingers
    const Vec2 middle = control.transform().bounds().center();
    const Object* there = at(middle);
    if (focused_ || !there || (there != &control && !there->isBelow(&control))) return;
    press(aKey, middle);
    release(aKey, middle);
}

void Input::update() {
    const Clock::Time now = Clock::elapsed();
    pressFilter_.look(now);
    wentDown_.reset();
    typed_.clear();
    if (!enabled)
        for (auto& [id, pointer] : pointers_) released(pointer, true);
    // At Tab a view moves the focus to the next input, in its own update. What came after that key waits for the next
    // frame, or it would be typed into the input before.
    auto happened = std::exchange(inputEvents_, {});
    auto next = happened.begin();
    while (next != happened.end() && !wentDown(Key::Tab)) dispatch(*next++);
    inputEvents_.insert(inputEvents_.begin(), next, happened.end());
    if (inputEvents_.empty()) pressFilter_.polled(now);
    // Only the mouse stays known while it isn't pressed.
    std::erase_if(pointers_, [](const auto& entry) { return !entry.second.down && entry.first != mouse; });
    if (std::exchange(sceneMoved_, false) && enabled) lookUnderPointers();
}

void Input::lookUnderPointers() {
    for (auto& [id, pointer] : pointers_) {
        if (pointer.down) {
            takeLostPress(pointer);
            continue;
        }
        Object* over = at(pointer.event.at);
        // A click has left the object, though the mouse is still over it. It is entered again only when the mouse
        // moves.
        if (over == pointer.event.over) continue;
        pointer.event.over = over;
        enter(pointer, over);
    }
}

void Input::dispatch(const InputEvent& happening) {
    const auto known = pointers_.find(happening.id);
    switch (happening.kind) {
        case InputEvent::Press:
            if (enabled) pressed(happening.id, happening.at);
            break;
        case InputEvent::Move:
            if (enabled && (happening.id == mouse || (known != pointers_.end() && known->second.down))) {
                pointers_[happening.id].event.id = happening.id;
                moved(pointers_[happening.id], happening.at);
            }
            break;
        case InputEvent::Release:
            if (known == pointers_.end() || !known->second.down) break;
            if (happening.at != known->second.event.at)
                moved(known->second, happening.at);
            else
                known->second.event.over = at(happening.at);
            takeLostPress(known->second);
            released(known->second, false);
            break;
        case InputEvent::Cancel:
            if (known != pointers_.end()) released(known->second, true);
            break;
        case InputEvent::Wheel: {
            if (!enabled) break;
            PointerEvent event;
            event.id = mouse;
            event.at = event.press = happening.at;
            event.scrolled = happening.by;
            event.over = at(happening.at);
            pressFilter_.moved();
            notify(nearest<ScrollHandler>(event.over), &ScrollHandler::scroll, event);
            break;
        }
        case InputEvent::KeyDown: keyPressed(happening.key); break;
        case InputEvent::KeyUp: down_.reset(bit(happening.key)); break;
        case InputEvent::Typed:
            typed_ += happening.text;
            if (enabled) notify(focused_, &TypingHandler::textTyped, std::string_view(happening.text));
            break;
    }
}

void Input::pressed(int id, Vec2 at) {
    const bool heard = id < mouse || pressFilter_.pressed(at, touchSlop(id));
    if (!multiTouch)
        for (auto& [other, pointer] : pointers_) {
            if (other == id || !pointer.down) continue;
            if (pointer.event.pressed || pointer.event.dragging) return;
            pointer.clickable = pointer.event.dragged = nullptr;  // or two fingers would press or drag at a time
        }
    Pointer& pointer = pointers_[id];
    released(pointer, true);  // in case the end of its last press got lost
    PointerEvent& event = pointer.event;
    event.id = id;
    event.primary = id >= mouse;
    event.press = event.at = at;
    event.moved = Vec2(0);
    event.over = this->at(at);
    if (heard) lastPress_ = at;
    event.dragging = event.dragsAtOnce = event.wanders = event.stops = false;
    pointer.down = true;
    enter(pointer, event.over);

    Object* over = event.over;
    // If something covers the input that the player types in, a press on it leaves the focus there.
    const Object* chosen = nearest<FocusHandler>(over);
    if (heard && event.primary && chosen != focused_ && (chosen || listening())) focus(nullptr);
    over = event.over;  // code that the lost focus has called may have destroyed it
    pointer.clickable = nullptr;
    event.dragged = nearest<DragHandler>(over);
    notify(event.dragged, &DragReadyHandler::dragReady, event);
    if (!heard && event.dragsAtOnce) event.dragged = nullptr;  // such a drag would act like a press
    if (event.stops) pressFilter_.moved();
    if (!heard || event.stops) return;
    Object* clickable = nearest<PointerClickHandler>(over);
    const auto* control = clickable ? clickable->get<Selectable>() : nullptr;
    // A press on a grey costly control was meant for what stood there before. So it must not count, even if the control
    // becomes usable before the finger is lifted.
    if (control && control->costly && !control->usable()) return;
    pointer.clickable = clickable;
    pointer.contentId = meaningOf(pointer.clickable);
    event.pressed = nearest<PointerDownHandler>(over);
    notify(event.pressed, &PointerDownHandler::pointerDown, event);
}

void Input::moved(Pointer& pointer, Vec2 at) {
    PointerEvent& event = pointer.event;
    event.moved = at - event.at;
    event.at = at;
    event.over = this->at(at);
    enter(pointer, event.over);
    notify(nearest<PointerMoveHandler>(event.pressed ? event.pressed : event.over), &PointerMoveHandler::pointerMove,
           event);
    if (pointer.down && event.dragged) dragged(pointer);
}

void Input::dragged(Pointer& pointer) {
    PointerEvent& event = pointer.event;
    if (!event.dragging) {
        const Vec2 at = event.at;
        const float way = glm::distance(event.press, at);
        const float least = event.dragsAtOnce ? 0 : touchSlop(event.id) * (event.wanders ? nearby : 1);
        if (way <= least) return;
        event.dragging = true;
        // The drag begins where the threshold was passed, however far a single move went.
        event.at = glm::mix(event.press, at, least / way);
        notify(event.dragged, &DragBeginHandler::dragBegin, event);
        event.at = at;
        pointer.clickable = nullptr;
        if (event.pressed != event.dragged) takePress(pointer);
    }
    pressFilter_.moved();
    notify(event.dragged, &DragHandler::drag, event);
}

/// Tells the pressed object that its press is cancelled.
void Input::takePress(Pointer& pointer) {
    pointer.clickable = nullptr;
    pointer.event.cancelled = true;
    notify(std::exchange(pointer.event.pressed, nullptr), &PointerUpHandler::pointerUp, pointer.event);
    pointer.event.cancelled = false;
}

/// Cancels a press when the pressed object has gone, or when something covers it, such as a "please wait" view or the
/// next scene. A drag goes on.
void Input::takeLostPress(Pointer& pointer) {
    PointerEvent& event = pointer.event;
    if (!event.pressed || event.dragging) return;
    if (event.pressed->activeInTree() && !covered(*event.pressed, event.press)) return;
    if (event.dragged == event.pressed) event.dragged = nullptr;
    takePress(pointer);
    enter(pointer, at(event.at));
}

void Input::released(Pointer& pointer, bool cancelled) {
    if (!pointer.down) return;
    pointer.down = false;
    PointerEvent& event = pointer.event;
    event.cancelled = cancelled;
    if (!cancelled && (event.pressed || pointer.clickable)) pressFilter_.acts(event.press);
    notify(event.pressed, &PointerUpHandler::pointerUp, event);
    if (!cancelled) {
        if (pointer.clickable && nearest<PointerClickHandler>(event.over) == pointer.clickable &&
            meaningOf(pointer.clickable) == pointer.contentId)
            notify(pointer.clickable, &PointerClickHandler::pointerClick, event);
        if (event.dragging) notify(nearest<DropHandler>(event.over), &DropHandler::drop, event);
    }
    if (event.dragging) notify(event.dragged, &DragEndHandler::dragEnd, event);
    event.pressed = event.dragged = nullptr;
    event.dragging = event.cancelled = false;
    enter(pointer, nullptr);
}

/// Notifies the objects that the pointer has left, then those that it has entered, each time the innermost first.
void Input::enter(Pointer& pointer, Object* over) {
    if (pointer.event.id < mouse) return;  // of the mouse, only the left button's pointer does this
    std::vector<WeakRef<Object>> now;
    for (Object* object = over; object; object = object->parent())
        if (object->get<PointerEnterHandler>() || object->get<PointerExitHandler>()) now.emplace_back(object);
    const auto before = std::exchange(pointer.entered, now);
    const auto isIn = [](const WeakRef<Object>& object, const auto& list) {
        return std::find(list.begin(), list.end(), object) != list.end();
    };
    for (const auto& object : before)
        if (!isIn(object, now)) notify(object, &PointerExitHandler::pointerExit, pointer.event);
    for (const auto& object : now)
        if (!isIn(object, before)) notify(object, &PointerEnterHandler::pointerEnter, pointer.event);
}

/// The object with the focus. Null if a "please wait" view or another scene covers it, or if it is off the screen and
/// no text input.
Object* Input::listening() const {
    if (!enabled || !focused_) return nullptr;
    const Rect screen{0, 0, static_cast<float>(deviceInfo().width), static_cast<float>(deviceInfo().height)};
    const Rect bounds = focused_->transform().bounds();
    if (!bounds.overlaps(screen) && !focused_->get<TypingHandler>()) return nullptr;
    return covered(*focused_, bounds.cut(screen).center()) ? nullptr : focused_.get();
}

void Input::keyPressed(Key key) {
    const bool repeated = down_[bit(key)];
    down_.set(bit(key));
    if (!repeated) wentDown_.set(bit(key));
    const WeakRef<Object> focused = key == Key::Return ? listening() : focused_.get();
    if (!focused || !enabled) return;
    if (auto* typing = focused->get<TypingHandler>(); typing && typing->keyTyped(key)) return;
    if (key == Key::Return && !repeated) notify(focused, &SubmitHandler::submit);
}

}  // namespace engine
