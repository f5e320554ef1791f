#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Action.h"
#include "engine/Geometry.h"
#include "engine/Tracked.h"

namespace engine {

/// An animation, read from a file of resources/animations: named states, each with tracks that change objects over time
/// and notices that call operations.
struct Animation : Tracked {
    enum class Kind { Picture, Move, Scale, Angle, Color, Alpha, Active, Number };
    enum class Ease { Linear, Smooth, In, Out };
    friend constexpr const char* names(Kind) { return "picture move scale angle color alpha active number"; }
    friend constexpr const char* names(Ease) { return "linear smooth in out"; }

    /// How one property of one object changes over time.
    struct Track {
        Kind kind{};
        Ease ease{};
        std::string of;  // path of the object below the animator's; empty for the animator's own
        // only for Kind::Number: the name of a float field. The first component that has one is changed
        std::string field;
        std::vector<double> at;
        std::vector<Vec4> to;
        std::vector<std::string> pictures;

        /// The value or picture at `time`, in seconds. Pictures and Kind::Active hold each value until the next one;
        /// the other kinds change towards it by `ease`.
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
        std::vector<Event> notices;  // sorted by `at`
    };
    /// A state that find() has found, and the number that stood for the "*" in its name, without leading zeros. The
    /// number is empty if the name matched exactly.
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
/// Returns resources/animations/NAME.xml; null if there is no such file or it has a mistake, which is logged.
AnimationPtr find(std::string_view name);
/// Reads an animation from XML. Returns null if it has mistakes, and adds a line for each to `problems`.
AnimationPtr read(std::string_view xml, std::vector<std::string>& problems);
}  // namespace animations

}  // namespace engine
