// Recording new tracks for a wheel: nothing decides beforehand on which number the ball stops.
#include <set>

#include "core/ZQCommon.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "games/roulette/Wheel.h"
#include "tests/support/Online.h"

namespace {

using namespace ZQ::Game::Roulette::Content;

// Lets the wheel run without a given number and collects what it writes to the log, which is the
// only way the recorded track gets out.
struct RouletteRecording : Client {
    RouletteRecording() {
        Wheel::isFatal = false;
        told.clear();
        engine::setLog([](const std::string& line, bool) {
            // Splits at the first equals sign: "a=b=c" is kept as "b=c" under "a". Lines without
            // one are ignored, and a later spin overwrites the values of the one before.
            const std::size_t at = line.find('=');
            if (at != std::string::npos) told[line.substr(0, at)] = line.substr(at + 1);
        });
    }
    // Both settings are global and would otherwise reach the tests that run later in the same
    // process.
    ~RouletteRecording() override {
        Wheel::isFatal = true;
        engine::setLog(nullptr);
    }
    // Static because the log handler captures nothing. It therefore outlives a test, and the
    // constructor empties it.
    static inline std::map<std::string, std::string> told;
};

TEST_F(RouletteRecording, EndsOnTheNumberThatItTells) {
    auto* wheel = engine::templates::find("RouletteWheel")->clone()->get<Wheel>();
    house.frame();
    engine::world().setTimeScale(30);
    std::set<int> numbers;
    for (int i = 0; i < 5; ++i) {
        wheel->betStop(0);
        ASSERT_TRUE(house.until([&] { return wheel->rests(); }, 5));
        numbers.insert(wheel->m_number);

        Spins::Track track;
        const auto samples = static_cast<std::size_t>(ZQCommon::stringToInt(told["m_countSpinning"]) / 4);
        for (const std::string& item : ZQCommon::stringToArray(told["ballStr"], ";")) {
            const auto at = ZQCommon::stringToArray(item, ":");
            // Items without exactly three parts are skipped, such as an empty one behind a closing
            // semicolon.
            if (at.size() == 3)
                track.ball.emplace_back(ZQCommon::stringToDouble(at[0]), ZQCommon::stringToDouble(at[1]),
                                        ZQCommon::stringToDouble(at[2]));
        }
        for (const std::string& item : ZQCommon::stringToArray(told["wheelStr"], ";"))
            track.wheel.push_back(static_cast<float>(ZQCommon::stringToDouble(item)));
        // This also protects the index `samples - 100` below: the type is unsigned, and a smaller
        // count would wrap around to a huge one.
        ASSERT_GT(samples, 400u);
        ASSERT_GE(track.ball.size(), samples);
        // The ball must lie on the told number at the last sample and already 99 samples earlier.
        // With 450 samples these are the indices 449 and 350.
        for (const std::size_t last : {samples - 1, samples - 100})
            EXPECT_EQ(Wheel::numberAt(track.ball[last], track.wheel[last]), wheel->m_number);
    }
    // Five spins that all ended on one number would mean that something does decide it beforehand.
    EXPECT_GT(numbers.size(), 1u);
}

}  // namespace
