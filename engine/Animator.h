#pragma once
#include <map>

#include "engine/Animation.h"
#include "engine/Component.h"
#include "engine/Sprite.h"

namespace engine {

/// Plays the states of an animation on its object and on those below it, in game time. When another state begins, what
/// the last one changed goes back to how it was, except what other code has changed since.
class Animator : public Component {
public:
    /// Begins a state at a fraction of its length, from 0 to 1. Does nothing if the animation has no such state.
    void play(std::string_view state, double from = 0);
    /// Ends the state; what it changed goes back to how it was.
    void stop();
    bool playing() const { return playing_; }
    bool has(std::string_view state) const { return animation && animation->find(state).state; }

    /// Named values that choose a state: setNumber("color", 3) plays the state "color 3", setFlag("open", true) plays
    /// "open true". A value that was never set is 0 or false.
    void setNumber(std::string_view name, std::int64_t value);
    void setFlag(std::string_view name, bool value);
    std::int64_t number(std::string_view name) const;
    bool flag(std::string_view name) const { return number(name) != 0; }

    AnimationPtr animation;
    std::string pictures;  // put before the name of each picture
    std::string state;     // begins whenever this component is enabled; empty: none does

protected:
    void engineEnabled() override;
    void engineUpdate() override;
    void engineDestroyed() override { ++turn_; }

private:
    struct Look {
        Vec4 numbers{0};
        SpritePtr picture;
        friend bool operator==(const Look&, const Look&) = default;
    };
    /// A property that the current state changes: as it was before the state, and as the state has last set it.
    struct Change {
        WeakRef<Object> object;
        const Animation::Track* track;
        Look before, last;
    };
    static Look look(Object& object, const Animation::Track& track);
    static void setLook(Object& object, const Animation::Track& track, const Look& look);

    void begin(const Animation::Found& found, double time);
    void goBack();
    void show(double time);
    bool notify(double from, double to, bool end);
    void advance(double seconds);

    const Animation::State* current_ = nullptr;
    std::string number_;
    std::vector<Change> changes_;  // one for each track of the current state
    double time_ = 0;
    std::int64_t frame_ = -1;  // number of the frame in which the state began
    // grows whenever a state begins or stops, so that show() and notify() see when code they called has done so
    int turn_ = 0;
    bool playing_ = false;
    std::map<std::string, std::int64_t, std::less<>> values_;
};

}  // namespace engine
