#pragma once
#include <deque>
#include <optional>
#include <vector>

#include "engine/Clock.h"
#include "engine/Geometry.h"

namespace engine {

class Object;

/// Decides which presses count. It takes a fifth of a second to see a change and to react to it. A press in that time
/// was meant for what was there before, and must not buy, bet or delete. So this remembers what could be pressed where
/// during the last second, and what was pressed. A press on a control counts if
/// - no other usable control was at its place in the last 0.2 s. This doesn't hold if the player has just caused the
///   change, by a press elsewhere or by moving the view;
/// - the control could be used there for 0.4 s, if the player goes on pressing at one place and has last pressed
///   something else, or a costly control that was grey;
/// - the control could be used there for 0.2 s, if it is costly (`Selectable::costly`).
///
/// If the player goes on pressing there, and this control or the last one is costly, a whole second takes the place of
/// 0.4 s. It stays at 0.4 s
/// - for the same control, if it could be used at the last press and now serves for the next thing;
/// - for the same control, if it was grey at the last press and still serves for the same thing, as an object above it
///   says (`Object::setContentId`);
/// - after a press that came too early, on a control that has appeared where nothing else was: the player has waited.
///
/// A control that was itself given a content id counts as another control with each new id. These rules don't hold for
/// what goes on under the same finger (`Selectable::alwaysPressable`): a press on that counts, except where
/// blockPresses() and the like forbid it, and isn't remembered as the last one.
class PressFilter {
public:
    using Time = Clock::Time;

    /// Keeps what is in view. Called at the beginning of a frame, before the presses since the last one are handled.
    void look(Time now);
    /// Tells that the presses handled from now on were made after this moment.
    void polled(Time now) { made_ = now; }

    /// Whether a press at a place would count now. `slack` is how many pixels a finger may move while it stays at one
    /// place.
    bool acceptsPress(Vec2 place, float slack);
    /// The same for a press that was made: remembers it, and logs one that doesn't count.
    bool pressed(Vec2 place, float slack);
    /// To be called when a press at a place does something: the player then knows why the view changes.
    void acts(Vec2 place);
    /// To be called when the player moves the view, by the wheel or a drag, or stops it.
    void moved();
    /// Lets no press in this rectangle count until the player has paused, or until a press elsewhere has reached a
    /// control. Without `untilPause` it ends after a moment in any case.
    void blockPresses(const Rect& where, bool untilPause = true) { rest_ = {where, made_, false, untilPause}; }
    /// The same up to a distance of `way` around the press that is being handled; does nothing if there is none. With
    /// `onlyCostly`, only presses on costly controls don't count.
    void blockHere(float way, bool onlyCostly, bool untilPause = true);
    /// Blocks presses up to a distance of `way` around the last press, for a moment from when that was made. The player
    /// need not pause.
    void blockAtLastPress(float way);

private:
    /// A touchable graphic on the screen: one corner, the two edges from there, and what a press on it reaches.
    struct Thing {
        Vec2 corner{0}, along{0}, up{0};
        Rect clip;
        std::uint64_t control = 0, contentId = 0;  // for comparing only; 0: there is no control
        bool told = false;                         // whether an object above the control has set the content id
        bool usable = false, costly = false, alwaysPressable = false;

        bool covers(Vec2 place) const;
        friend bool operator==(const Thing&, const Thing&) = default;
    };
    struct Snapshot {
        std::vector<Thing> things;  // the lowest first
        Time since{};
        std::uint64_t poll = 0;  // number of the frame at whose beginning it was first seen

        const Thing* at(Vec2 place) const;
    };
    struct Place {
        Vec2 at{0};
        Time time{};
        // content id of a control that was pressed too early and can't have been mistaken; 0: none
        std::uint64_t awaited = 0;
    };
    struct Rest {
        Rect where;
        Time since;
        bool onlyCostly = false, untilPause = true;
    };

    bool rests(Vec2 place, const Thing* thing) const;
    bool isThere(Vec2 place, float slack, const Thing& thing) const;
    bool isAwaited(Vec2 place, const Thing& thing) const;

    std::deque<Snapshot> snapshots_;
    std::vector<Thing> spare_;
    std::uint64_t changes_ = 0, poll_ = 0;
    Time made_{};
    std::optional<Place> last_, lastHeard_;  // the last press, and the last one that reached a usable control
    Thing heard_;                            // what the last press that counted has reached
    // Until which frame the player expects changes: after moving the view, and after a press at `actedAt_`.
    std::uint64_t moved_ = 0, acted_ = 0;
    Vec2 actedAt_{0};
    std::optional<Rest> rest_;
};

}  // namespace engine
