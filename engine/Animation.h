#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Action.h"
#include "engine/Geometry.h"
#include "engine/Tracked.h"

namespace engine {

/// A file of resources/animations: states by name, each with what it changes and tells in the course of time.
struct Animation : Tracked {
    enum class Kind { Picture, Move, Scale, Angle, Color, Alpha, Active, Number };
    enum class Ease { Linear, Smooth, In, Out };
    friend constexpr const char* names(Kind) { return "picture move scale angle color alpha active number"; }
    friend constexpr const char* names(Ease) { return "linear smooth in out"; }

    /// How one thing about one object changes.
    struct Track {
        Kind kind{};
        Ease ease{};
        std::string of;     // the object below; empty for the own one
        std::string field;  // for a number: of the first component that has such a one
        std::vector<double> at;
        std::vector<Vec4> to;
        std::vector<std::string> pictures;

        /// Its value at a moment; a picture's and an "active"'s holds until the next one.
        Vec4 value(double time) const;
        const std::string& picture(double time) const;

    private:
        std::size_t step(double time) const;
    };
    struct Event {
        double at = 0;
        Action call;
    };
    struct State {
        std::vector<std::string> names;
        double length = 0;
        bool loop = false;
        std::string next;
        std::vector<Track> tracks;
        std::vector<Event> notices;  // by their moments
    };
    /// A state, and the number that stood for the "*" of its name.
    struct Found {
        const State* state = nullptr;
        std::string number;
    };

    Found find(std::string_view name) const;

    std::vector<State> states;
};
using AnimationPtr = std::shared_ptr<const Animation>;

bool readField(AnimationPtr& field, std::string_view text, Component& owner);

namespace animations {
/// "NAME" of resources/animations/NAME.xml; null when there is none or something in it is wrong, which is logged.
AnimationPtr find(std::string_view name);
/// Reads one from a text; `problems` gets a line for each mistake.
AnimationPtr read(std::string_view xml, std::vector<std::string>& problems);
}  // namespace animations

}  // namespace engine
