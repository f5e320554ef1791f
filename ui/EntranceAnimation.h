#pragma once
#include "engine/Component.h"

namespace engine {
class Text;
}

/// How things arrive on the screen, where they would else be there from one picture to the next. Whoever reads a label
/// finds the end at once, and so does who hides it. Only for what can't be pressed: a control that changes its size
/// loses presses.
class EntranceAnimation : public engine::Component {
public:
    /// From so many times its size to its own, with a `swing` beyond that.
    static void popIn(engine::Object& what, float from, float swing = 0);
    /// Writes money, nothing below 0. Chips that come are counted up, fast first; what goes is gone at once. What came
    /// while nobody saw the label is old. True where they are.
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
    double seen_ = 0;  // since then
};
