#pragma once
#include <map>

#include "engine/Animation.h"
#include "engine/Component.h"
#include "engine/Sprite.h"

namespace engine {

/// Plays the states of an animation on its object and on those below it, in game time. What a state changed goes back
/// to how it was once another one begins.
class Animator : public Component {
public:
    /// Begins a state, at a fraction of its length. One that the animation doesn't have changes nothing.
    void play(std::string_view state, double from = 0);
    /// Ends it; what it changed goes back.
    void stop();
    bool playing() const { return playing_; }
    bool has(std::string_view state) const { return animation && animation->find(state).state; }

    /// Numbers and truth values that choose a state: setting "color" to 3 plays "color 3".
    void setNumber(std::string_view name, std::int64_t value);
    void setFlag(std::string_view name, bool value);
    std::int64_t number(std::string_view name) const;
    bool flag(std::string_view name) const { return number(name) != 0; }

    AnimationPtr animation;
    std::string pictures;  // stands before the pictures' names
    std::string state;     // played whenever the object is enabled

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
    /// Something about an object that the state changes: as it was before, and as the state left it.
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
    std::vector<Change> changes_;  // one for each track
    double time_ = 0;
    std::int64_t frame_ = -1;  // in which it began
    int turn_ = 0;             // grows with all that begins and ends
    bool playing_ = false;
    std::map<std::string, std::int64_t, std::less<>> values_;
};

}  // namespace engine
