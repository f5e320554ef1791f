#pragma once
#include "engine/Component.h"

namespace engine {
class Text;
}

/// Animates things that would otherwise appear or change from one frame to the next. A label has its final text at
/// once, and hiding an object ends its animation. Only for things that can't be pressed: a control that changes its
/// size loses presses.
class EntranceAnimation : public engine::Component {
public:
    /// Scales the object from `from` times its size to its own. With a `swing` above 0 it goes a little beyond its own
    /// size before it settles.
    static void popIn(engine::Object& what, float from, float swing = 0);
    /// Writes a sum on the label; nothing if it is below 0. A larger sum than before is counted up, fast at first. A
    /// smaller one is shown at once, and so is any change while the label isn't visible, or has only just appeared.
    /// Returns whether the sum is counted up.
    static bool countUp(engine::Text* label, std::int64_t money);

protected:
    void engineEnabled() override;
    void engineDisabled() override;

private:
    static EntranceAnimation& of(engine::Object& what);
    engine::Routine landing(float from, float swing);
    engine::Routine counting(std::int64_t from);
    bool isKnown() const;

    std::int64_t money_ = -1, shown_ = -1;
    double seen_ = 0;  // when it was last shown, in real time
};
