#pragma once
#include "engine/Component.h"
#include "engine/Signal.h"

class Celebration;
namespace engine {
class CanvasGroup;
class Text;
}  // namespace engine

namespace ZQ::Slot::Slots {

/// The sum of a great win, large over the reels. From winWeight::Feast on, light turns and chips fall around it, over
/// the whole machine but its controls.
class GreatWin : public engine::Component {
public:
    /// Shows the sum, the longer the more it weighs: for `least` seconds up to 4, which takes about a hundred bets.
    /// Replaces the last one.
    void show(std::int64_t win, float weight, float least = 1.5f);
    void end();
    bool isOn() const { return length_ > 0; }

    /// Raised when a sum has appeared, and when it has gone.
    engine::Signal<> changed;

    /// The body is active while the sum is shown.
    engine::WeakRef<engine::Object> m_body, m_feast, m_sum;
    engine::WeakRef<engine::CanvasGroup> m_fade;
    engine::WeakRef<engine::Text> m_number;
    engine::WeakRef<Celebration> m_celebration;

protected:
    void engineUpdate() override;

private:
    void draw() const;

    float passed_ = 0, length_ = 0;  // seconds since the sum appeared, and in all; no length: there is no sum
};

}  // namespace ZQ::Slot::Slots
