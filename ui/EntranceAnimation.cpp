#include "ui/EntranceAnimation.h"

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "engine/World.h"

static const engine::Class<EntranceAnimation> declaration("EntranceAnimation");

namespace {
// Seconds of real time, since a table may have a time of its own.
constexpr double landingTime = 0.35, countingTime = 0.7, longCountingTime = 1.4;
constexpr double settling = 0.5;  // seconds after a label was shown in which it still gets its first values
}  // namespace

EntranceAnimation& EntranceAnimation::of(engine::Object& what) {
    auto* known = what.get<EntranceAnimation>();
    return known ? *known : *what.add<EntranceAnimation>();
}

void EntranceAnimation::engineEnabled() {
    seen_ = engine::world().realTime();
}

void EntranceAnimation::engineDisabled() {
    transform().setScale(engine::Vec3(1));
    if (auto* label = get<engine::Text>()) label->drawInstead("");
    shown_ = money_;
}

void EntranceAnimation::popIn(engine::Object& what, float from, float swing) {
    if (!what.activeInTree()) return;
    EntranceAnimation& self = of(what);
    self.stopRoutine("landing");
    self.run(self.landing(from, swing), "landing");
}

engine::Routine EntranceAnimation::landing(float from, float swing) {
    const double begun = engine::world().realTime();
    for (double left = 1; left > 0; left = 1 - (engine::world().realTime() - begun) / landingTime) {
        const auto rest = static_cast<float>(left);
        transform().setScale(engine::Vec3(1 + (from - 1) * rest * rest * (rest - swing * (1 - rest))));
        co_await engine::nextFrame();
    }
    transform().setScale(engine::Vec3(1));
}

bool EntranceAnimation::isKnown() const {
    return running() && engine::world().realTime() - seen_ > settling;
}

bool EntranceAnimation::countUp(engine::Text* label, std::int64_t money) {
    if (!label) return false;
    EntranceAnimation& self = of(label->object());
    label->setText(money < 0 ? "" : ZQCommon::moneyFormatted3(money));
    const std::int64_t before = std::exchange(self.money_, money);
    if (money == before) return false;
    self.stopRoutine("counting");
    // If the text is the same, setText() keeps what drawInstead() shows. Large sums that differ only by hundredths of a
    // chip have the same text.
    label->drawInstead("");
    const std::int64_t from = std::exchange(self.shown_, money);
    if (before < 0 || money < before || !self.isKnown()) return false;
    self.run(self.counting(from), "counting");
    return true;
}

engine::Routine EntranceAnimation::counting(std::int64_t from) {
    const double begun = engine::world().realTime();
    const std::int64_t unit = money_ % 100 ? 1 : 100;  // only whole chips, unless the sum has hundredths
    // a large win is counted for longer
    const double time = money_ - from > from / 4 ? longCountingTime : countingTime;
    for (double left = 1; left > 0; left = 1 - (engine::world().realTime() - begun) / time) {
        const double missing = static_cast<double>(money_ - from) * left * left * left;
        shown_ = money_ - ZQCommon::toLong(missing) / unit * unit;
        get<engine::Text>()->drawInstead(ZQCommon::moneyFormatted3(shown_));
        co_await engine::nextFrame();
    }
    shown_ = money_;
    get<engine::Text>()->drawInstead("");
}
