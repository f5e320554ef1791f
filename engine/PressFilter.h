#pragma once
#include <deque>
#include <optional>
#include <vector>

#include "engine/Clock.h"
#include "engine/Geometry.h"

namespace engine {

class Object;

/// What could be pressed where in the pictures of the last second, and what was. It takes a fifth of a second to see a
/// picture and to press: what changes meanwhile gets presses that were meant for another thing, and these must not buy,
/// bet or delete. So a press is heard if what it reaches
/// - has had its place for itself for 0.2 s, unless the player has just changed that himself, elsewhere;
/// - could be used there for 0.4 s, if he presses on at one place, and was last heard for something else;
/// - could be used there for 0.2 s where it costs something or can't be taken back (`Selectable::costly`), and for a
///   whole second if he presses on, as also what follows such a thing: unless it is the same button for the next thing,
///   and he has waited until it was lit, or for what it is told to be the same thing, and he has not. A control that
///   was itself told what it means is another one for the next.
/// What goes on under the same finger (`Selectable::alwaysPressable`) is always heard. Who presses a moment too early
/// what has come where nothing else was has waited for it: he presses on after 0.4 s, also where it costs something.
class PressFilter {
public:
    using Time = Clock::Time;

    /// Keeps what is in view. At the begin of a frame, before what was pressed since the last one is told.
    void look(Time now);
    /// From now on presses are told that were made after this moment.
    void polled(Time now) { made_ = now; }

    /// `slack` is how far a finger wanders that stays where it is.
    bool acceptsPress(Vec2 place, float slack);
    /// Answers the same, and remembers it.
    bool pressed(Vec2 place, float slack);
    /// He does something with what he presses there, and knows why the view changes.
    void acts(Vec2 place);
    /// The player moves what is in view himself, by the wheel or a drag, or stops it.
    void moved();
    /// Nothing is heard there until he has paused, or something elsewhere has heard him. Unless he has to pause, it
    /// ends by itself.
    void blockPresses(const Rect& where, bool untilPause = true) { rest_ = {where, made_, false, untilPause}; }
    /// The same so far around the press that is just doing something; nowhere if none is. What costs nothing may be
    /// heard.
    void blockHere(float way, bool onlyCostly, bool untilPause = true);
    /// The same around the last press, from when it was made. He need not pause.
    void blockAtLastPress(float way);

private:
    struct Thing {
        Vec2 corner{0}, along{0}, up{0};
        Rect clip;
        std::uint64_t control = 0, contentId = 0;  // only to compare; 0: nothing to press
        bool told = false;                         // what it means, by something above it
        bool usable = false, costly = false, alwaysPressable = false;

        bool covers(Vec2 place) const;
        friend bool operator==(const Thing&, const Thing&) = default;
    };
    struct Snapshot {
        std::vector<Thing> things;  // the lowest first
        Time since{};
        std::uint64_t poll = 0;  // the frame at whose begin it was first seen

        const Thing* at(Vec2 place) const;
    };
    struct Place {
        Vec2 at{0};
        Time time{};
        std::uint64_t awaited = 0;  // the meaning of what he pressed too early, and can't have mistaken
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
    std::optional<Place> last_, lastHeard_;  // of all presses, and of those that something heard
    Thing heard_;                            // by the last press that was
    // Until which frame he knows himself why something changes, and where he acted for that.
    std::uint64_t moved_ = 0, acted_ = 0;
    Vec2 actedAt_{0};
    std::optional<Rest> rest_;
};

}  // namespace engine
