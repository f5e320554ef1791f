#include "engine/PressFilter.h"

#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/Painter.h"
#include "engine/Selectable.h"
#include "engine/World.h"

namespace engine {
namespace {

using std::chrono::milliseconds;
using std::chrono::seconds;

constexpr milliseconds reaction{200}, again{400}, calm{800}, pause{1200};
constexpr seconds againCostly{1}, pressesOn{2};
constexpr std::uint64_t effect = 2;                           // frames until the player sees what a press did
constexpr PressFilter::Time soon = PressFilter::Time::max();  // the time of the next frame, which isn't known yet

std::string refusal;  // the rule that acceptsPress() has refused a press by, for the log

bool refuse(std::string rule) {
    refusal = std::move(rule);
    return false;
}

/// The names from the root down to the control that a press there would reach.
std::string controlAt(Vec2 place) {
    const Object* object = input().at(place);
    while (object && !object->get<PointerClickHandler>() && !object->get<PointerDownHandler>())
        object = object->parent();
    std::string path;
    for (; object; object = object->parent()) path = path.empty() ? object->name() : object->name() + "/" + path;
    return path;
}

}  // namespace

bool PressFilter::Thing::covers(Vec2 place) const {
    if (!clip.contains(place)) return false;
    const Vec2 way = place - corner;
    const float area = along.x * up.y - along.y * up.x;
    if (area == 0) return false;
    const float x = (way.x * up.y - way.y * up.x) / area, y = (along.x * way.y - along.y * way.x) / area;
    return x >= 0 && x < 1 && y >= 0 && y < 1;
}

const PressFilter::Thing* PressFilter::Snapshot::at(Vec2 place) const {
    for (auto thing = things.rbegin(); thing != things.rend(); ++thing)
        if (thing->covers(place)) return &*thing;
    return nullptr;
}

void PressFilter::look(Time now) {
    const bool drawn = now != soon;
    if (drawn) ++poll_;
    const std::uint64_t seen = drawn ? poll_ : poll_ + 1;
    // If acceptsPress() took the last snapshot between two frames, it is in view from now on, unless more has changed
    // since.
    if (!snapshots_.empty() && snapshots_.back().since == soon) {
        if (world().visibleChanges() == changes_) {
            if (drawn) snapshots_.back().since = now;
            snapshots_.back().poll = seen;
            return;
        }
        spare_ = std::move(snapshots_.back().things);
        snapshots_.pop_back();
    } else if (world().visibleChanges() == changes_) {
        return;
    }
    changes_ = world().visibleChanges();
    spare_.clear();
    for (const Drawn& drawn : lastDrawOrder()) {
        if (!drawn.graphic->touchable || !drawn.onCanvas || drawn.untouchable || drawn.graphic->culled()) continue;
        const Transform& place = drawn.graphic->transform();
        const Rect own = place.rect();
        const Mat4& m = place.toWorld();
        Thing& thing = spare_.emplace_back();
        thing.corner = Vec2(m * Vec4(own.x, own.y, 0, 1));
        thing.along = Vec2(m[0]) * own.width;
        thing.up = Vec2(m[1]) * own.height;
        constexpr float far = 1e6f;
        thing.clip = drawn.clipped ? drawn.clip : Rect{-far, -far, 2 * far, 2 * far};
        if (drawn.mask) thing.clip = thing.clip.cut(drawn.mask->transform().bounds());
        const Selectable* control = drawn.control;
        thing.control = drawn.pressed == drawn.row ? drawn.contentId : reinterpret_cast<std::uintptr_t>(drawn.pressed);
        thing.contentId = drawn.contentId;
        thing.told = drawn.row && drawn.row != drawn.pressed;
        thing.usable =
            drawn.contentId && (!control || (control->running() && control->state() != Selectable::State::Disabled));
        thing.costly = control && control->costly;
        thing.alwaysPressable = control && control->alwaysPressable;
    }
    if (!snapshots_.empty() && snapshots_.back().things == spare_) return;
    snapshots_.push_back({std::move(spare_), now, seen});
    spare_.clear();
    while (snapshots_.size() > 1 && snapshots_[1].since < made_ - againCostly) {
        spare_ = std::move(snapshots_.front().things);
        snapshots_.pop_front();
    }
}

/// Whether the player goes on pressing at one place: near the last press, or near the last one that reached a control.
/// For a costly control a longer way counts as near, since a finger may wander there from the next control.
bool PressFilter::isThere(Vec2 place, float slack, const Thing& thing) const {
    const auto isNear = [&](const std::optional<Place>& before) {
        if (!before || made_ - before->time > pressesOn) return false;
        const float way = glm::distance(place, before->at);
        return way <= 2 * slack || (way <= Input::nearby * slack && (thing.costly || thing.covers(before->at)));
    };
    return isNear(last_) || isNear(lastHeard_);
}

/// Whether nothing else could be meant there lately: no other control was at this place, not even a grey one.
bool PressFilter::isAwaited(Vec2 place, const Thing& thing) const {
    for (std::size_t i = snapshots_.size(); i-- > 0;) {
        const Thing* there = snapshots_[i].at(place);
        if (there && there->contentId && there->contentId != thing.contentId) return false;
        if (made_ - snapshots_[i].since >= again) break;
    }
    return true;
}

bool PressFilter::rests(Vec2 place, const Thing* thing) const {
    return rest_ && rest_->where.contains(place) && made_ - rest_->since < pause &&
           (!rest_->onlyCostly || (thing && thing->costly));
}

bool PressFilter::acceptsPress(Vec2 place, float slack) {
    if (snapshots_.empty() || world().visibleChanges() != changes_) look(soon);
    const Thing* thing = snapshots_.back().at(place);
    if (rests(place, thing)) return refuse("presses are blocked here for a while");
    if (!thing || !thing->usable || thing->alwaysPressable) return true;
    const bool there = isThere(place, slack, *thing);
    Time own = thing->costly ? Time(reaction) : Time(0);
    const bool early = heard_.costly && !heard_.usable, same = heard_.contentId == thing->contentId;
    if (there && (early || !same)) {
        // A player who goes on pressing a control expects to use it again for the next thing. If it was grey at the
        // last press, that only holds while it has the same content id, set by an object above it.
        const bool known = (last_ && last_->awaited == thing->contentId) ||
                           (heard_.control == thing->control && (!early || (same && thing->told)));
        own = (thing->costly || heard_.costly) && !known ? Time(againCostly) : Time(again);
    } else if (there && heard_.alwaysPressable) {
        own = std::max(own, Time(reaction));
    }
    const std::uint64_t acted = glm::distance(place, actedAt_) > 2 * slack && !there ? acted_ : 0;
    for (std::size_t i = snapshots_.size() - 1; i-- > 0;) {
        const Snapshot& next = snapshots_[i + 1];
        const Time gone = made_ - next.since;  // below 0: it was changed after the press
        if (gone >= own && gone >= reaction) break;
        const Thing* before = snapshots_[i].at(place);
        if (before && before->usable && before->contentId == thing->contentId) continue;
        const auto inMs = [](Time time) { return std::chrono::duration_cast<milliseconds>(time).count(); };
        const auto age = inMs(std::max(gone, Time(0)));
        if (own > Time(0) && gone < own)
            return refuse(
                fmt::format("usable for {} ms, needs {} ms{}", age, inMs(own), thing->costly ? " (costly)" : ""));
        // Moving the view brings other controls here, but none of them gets another meaning by that.
        const bool renewed = before && before->control == thing->control;
        if (before && before->usable && gone < reaction && next.poll > (renewed ? acted : std::max(moved_, acted)))
            return refuse(fmt::format("something else was here {} ms ago", age));
    }
    return true;
}

bool PressFilter::pressed(Vec2 place, float slack) {
    const bool heard = acceptsPress(place, slack);
    const Thing* thing = snapshots_.back().at(place);
    if (!heard && thing && thing->usable) logInfo("Press on {} refused: {}", controlAt(place), refusal);
    const bool bySomething = heard && thing && thing->usable;
    const bool rested = rests(place, thing);
    if (rested) {
        // After a calm wait, a press on something without a price doesn't prolong the block.
        const bool free = thing && thing->usable && !thing->costly;
        if (rest_->untilPause && (!free || made_ - rest_->since < calm)) rest_->since = made_;
    } else if (bySomething && rest_ && !rest_->where.contains(place)) {
        rest_.reset();
    }
    std::uint64_t awaited = 0;
    if (!heard && !rested &&
        (isThere(place, slack, *thing) ? last_ && last_->awaited == thing->contentId : isAwaited(place, *thing)))
        awaited = thing->contentId;
    last_ = {place, made_, awaited};
    if (bySomething) lastHeard_ = last_;
    if (!heard) return false;
    // A control that is always pressable isn't remembered: "Spin" after "Stop" then counts as pressed before. Only
    // after a press on a grey "Stop" the player has to see the next "Spin" first. A press on another grey button means
    // that button.
    if (!thing || !thing->alwaysPressable) {
        heard_ = thing ? *thing : Thing();
    } else {
        heard_.alwaysPressable = !thing->usable;
    }
    acts(place);
    return true;
}

void PressFilter::acts(Vec2 place) {
    acted_ = poll_ + effect;
    actedAt_ = place;
}

void PressFilter::moved() {
    moved_ = poll_ + effect;
    last_.reset();
    lastHeard_.reset();
}

static Rect around(Vec2 place, float way) {
    return {place.x - way, place.y - way, 2 * way, 2 * way};
}

void PressFilter::blockHere(float way, bool onlyCostly, bool untilPause) {
    if (acted_ == poll_ + effect) rest_ = {around(actedAt_, way), made_, onlyCostly, untilPause};
}

void PressFilter::blockAtLastPress(float way) {
    if (last_) rest_ = {around(last_->at, way), last_->time, false, false};
}

}  // namespace engine
