/*
 * Plays one state of an animation at a time on objects of the scene. play() looks the state up,
 * begin() notes how each tracked property looks, and show() works out every property from that
 * first look and the time. engineUpdate() drives advance(), which calls notices through notify()
 * and goes on to another round or the next state. current_ and the tracks in changes_ point into
 * `animation`, which has to outlive their use.
 */
#include "engine/Animator.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/World.h"

namespace engine {

static const Class<Animator> declaration = Class<Animator>("engine::Animator")
                                               .field("animation", &Animator::animation)
                                               .field("pictures", &Animator::pictures)
                                               .field("state", &Animator::state);

// Fills in the number that a state was found with: "card *" and "3" give "card 3". Only the first
// star is replaced.
static std::string withNumber(std::string name, const std::string& number) {
    if (const std::size_t star = name.find('*'); star != std::string::npos) name.replace(star, 1, number);
    return name;
}

static float* numberOf(Object& object, std::string_view name) {
    for (Component* component : object.components())
        if (const FieldInfo* field = component->classInfo().field(name))
            if (float* number = field->number(*component)) return number;
    return nullptr;
}

// Reads a property in the layout that setLook() writes, so that goBack() can compare and restore
// it. Without the needed component it returns an empty Look, and setLook() changes nothing there
// either.
Animator::Look Animator::look(Object& object, const Animation::Track& track) {
    const Transform& place = object.transform();
    const Animation::Kind kind = track.kind;
    switch (kind) {
        case Animation::Kind::Picture:
            if (const auto* image = object.get<Image>()) return {Vec4(0), image->sprite()};
            break;
        case Animation::Kind::Move: return {Vec4(place.anchoredPosition(), 0, 0), {}};
        case Animation::Kind::Scale: return {Vec4(place.scale(), 0), {}};
        case Animation::Kind::Angle: {
            const Quat turn = place.rotation();
            return {Vec4(turn.x, turn.y, turn.z, turn.w), {}};
        }
        case Animation::Kind::Color:
        case Animation::Kind::Alpha:
            // A CanvasGroup goes before a Graphic, as in setLook(). With another order here, the
            // alpha of one would be written to the other.
            if (const auto* group = object.get<CanvasGroup>(); group && kind == Animation::Kind::Alpha)
                return {Vec4(group->alpha()), {}};
            if (const auto* graphic = object.get<Graphic>()) {
                const Color& color = graphic->color();
                return {kind == Animation::Kind::Color ? Vec4(color.r, color.g, color.b, color.a) : Vec4(color.a), {}};
            }
            break;
        case Animation::Kind::Active: return {Vec4(object.active() ? 1 : 0), {}};
        case Animation::Kind::Number:
            if (const float* number = numberOf(object, track.field)) return {Vec4(*number), {}};
            break;
    }
    return {};
}

void Animator::setLook(Object& object, const Animation::Track& track, const Look& look) {
    const Vec4& n = look.numbers;
    Transform& place = object.transform();
    switch (track.kind) {
        case Animation::Kind::Picture:
            if (auto* image = object.get<Image>()) image->setSprite(look.picture);
            break;
        case Animation::Kind::Move: place.setAnchoredPosition({n.x, n.y}); break;
        case Animation::Kind::Scale: place.setScale(Vec3(n)); break;
        case Animation::Kind::Angle: place.setRotation(Quat(n.w, n.x, n.y, n.z)); break;
        case Animation::Kind::Color:
            if (auto* graphic = object.get<Graphic>()) graphic->setColor({n.x, n.y, n.z, n.w});
            break;
        case Animation::Kind::Alpha:
            if (auto* group = object.get<CanvasGroup>())
                group->setAlpha(n.x);
            else if (auto* graphic = object.get<Graphic>())
                graphic->setAlpha(n.x);
            break;
        case Animation::Kind::Active: object.setActive(n.x != 0); break;
        case Animation::Kind::Number:
            if (float* number = numberOf(object, track.field)) *number = n.x;
            break;
    }
}

void Animator::play(std::string_view state, double from) {
    if (const Animation::Found found = animation ? animation->find(state) : Animation::Found(); found.state)
        begin(found, std::clamp(from, 0., 1.) * found.state->length);
}

void Animator::stop() {
    ++turn_;
    playing_ = false;
    goBack();
}

void Animator::setNumber(std::string_view name, std::int64_t value) {
    values_.insert_or_assign(std::string(name), value);
    play(fmt::format("{} {}", name, value));
}

void Animator::setFlag(std::string_view name, bool value) {
    values_.insert_or_assign(std::string(name), value);
    play(fmt::format("{} {}", name, value));
}

std::int64_t Animator::number(std::string_view name) const {
    const auto found = values_.find(name);
    return found == values_.end() ? 0 : found->second;
}

void Animator::begin(const Animation::Found& found, double time) {
    ++turn_;
    // A state that begins again keeps the looks noted the first time. A move by 10 from x = 5 then
    // starts at 5 again; noting them anew at its end would start it at 15.
    if (found.state != current_) {
        goBack();
        current_ = found.state;
        for (const auto& track : current_->tracks) {
            Object* object = track.of.empty() ? &this->object() : this->object().findPath(track.of);
            const Look before = object ? look(*object, track) : Look();
            // An entry is added even if the object isn't found, since show() pairs changes_[i]
            // with tracks[i] by position.
            changes_.push_back({object, &track, before, before});
        }
    }
    number_ = found.number;
    playing_ = true;
    time_ = time;
    frame_ = world().frameNumber();
    show(time);
}

// Empties changes_ before it restores anything, so that code set off by setLook() finds no state
// and no changes to undo a second time.
void Animator::goBack() {
    current_ = nullptr;
    // Values that other code has changed since then stay as they are.
    for (const Change& change : std::exchange(changes_, {}))
        if (change.object && look(*change.object, *change.track) == change.last)
            setLook(*change.object, *change.track, change.before);
}

void Animator::show(double time) {
    const int turn = turn_;  // setLook() may switch an object on or off, whose code may begin another state
    for (std::size_t i = 0; turn == turn_ && i < changes_.size(); ++i) {
        const Animation::Track& track = current_->tracks[i];
        Change& change = changes_[i];
        if (!change.object) continue;
        // Starts from the look before the state, not from the last one shown, so that steps don't
        // add up.
        Look next = change.before;
        if (track.kind == Animation::Kind::Picture) {
            next.picture = sprites::find(pictures + withNumber(track.picture(time), number_));
        } else {
            const Vec4 value = track.value(time);
            switch (track.kind) {
                // The last two numbers stay 0, as look() returns them. Otherwise goBack() would
                // take the property for one that other code has changed, and not restore it.
                case Animation::Kind::Move: next.numbers += Vec4(value.x, value.y, 0, 0); break;
                case Animation::Kind::Scale: next.numbers *= value; break;
                case Animation::Kind::Angle: {
                    const Vec4 n = next.numbers;
                    const Quat turned = Quat(n.w, n.x, n.y, n.z) * fromAngles({0, 0, value.x});
                    next.numbers = {turned.x, turned.y, turned.z, turned.w};
                    break;
                }
                default: next.numbers = value;
            }
        }
        // Noted before setLook(), because code that it sets off may begin another state. goBack()
        // then compares with this value, and changes_ is emptied, so `change` must not be used
        // afterwards.
        change.last = next;
        setLook(*change.object, track, next);
    }
}

/// Calls the notices between two moments of the state; those at `to` itself only if `end`. Returns false if one of them
/// has begun or stopped a state.
bool Animator::notify(double from, double to, bool end) {
    const int turn = turn_;
    const Animation::State& state = *current_;
    for (const auto& notice : state.notices) {
        // A notice at `to` is left for the next step, which starts there, so it is called once: of
        // the steps 0 to 0.5 and 0.5 to 1, the second calls one at 0.5. After the end of a state
        // no such step follows.
        if (notice.at < from || notice.at > to || (notice.at == to && !end)) continue;
        show(notice.at);
        if (turn == turn_) notice.call.call(object());
        if (turn != turn_) return false;
    }
    return true;
}

void Animator::advance(double seconds) {
    while (playing_) {
        // One step may cross several ends. With length 1, time 0.9 and 0.3 seconds, it plays to 1,
        // calls the notices up to there and carries 0.2 over into the next round or state.
        const double to = time_ + seconds, length = current_->length;
        const bool end = to >= length;
        const double from = std::exchange(time_, end ? length : to);
        if (!notify(from, time_, end)) return;
        if (!end) return show(time_);
        seconds = to - length;
        if (current_->loop) {
            time_ = 0;
        } else if (!current_->next.empty()) {
            begin(animation->find(withNumber(current_->next, number_)), 0);
        } else {
            // current_ and changes_ stay, so the last look holds until stop() or another state
            // takes it back.
            playing_ = false;
            show(length);
        }
    }
}

void Animator::engineEnabled() {
    if (!state.empty()) play(state);
}

void Animator::engineUpdate() {
    // A state stands still in the frame in which it begins. So states that begin in one frame stay in step, whichever
    // animator is updated first.
    if (playing_ && frame_ != world().frameNumber()) advance(world().gameDelta());
}

}  // namespace engine
