#include "engine/Sound.h"

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "engine/Class.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/Resources.h"
#include "engine/World.h"

namespace {

namespace fs = std::filesystem;
using engine::Object;
using engine::world;

/// A folder with the sounds "bank/tone", a steady 16-bit stereo level of 1000 for half a second, and "bank/knock", the
/// same for a tenth.
struct SoundTest : testing::Test {
    SoundTest() {
        fs::create_directories(folder / "sounds/bank");
        write("tone", 16000);
        write("knock", 3200);
        engine::resources::setFolder(folder.string());
        source = Object::make("a")->add<engine::SoundSource>();
    }
    void write(const std::string& name, std::uint32_t samples) const {
        std::ofstream file(folder / "sounds/bank" / (name + ".wav"), std::ios::binary);
        const auto number = [&](std::uint32_t value, int bytes) {
            for (int i = 0; i < bytes; ++i) file.put(static_cast<char>(value >> 8 * i));
        };
        const std::uint32_t size = samples * 4;
        file << "RIFF", number(36 + size, 4), file << "WAVEfmt ", number(16, 4), number(1, 2), number(2, 2);
        number(32000, 4), number(32000 * 4, 4), number(4, 2), number(16, 2), file << "data", number(size, 4);
        for (std::uint32_t i = 0; i < size / 2; ++i) number(1000, 2);
    }
    /// From now on, what a device would play is written to a file, which this returns.
    std::ifstream record() const {
        const fs::path heard = folder / "heard";
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", heard.c_str(), 1);
        setenv("SDL_DISKAUDIODELAY", "1", 1);
        engine::lengthOf(engine::soundClip("bank/tone"));  // opens the device
        return std::ifstream(heard, std::ios::binary);
    }
    ~SoundTest() override {
        world().clear();
        fs::remove_all(folder);
    }
    const fs::path folder = fs::path(testing::TempDir()) / fmt::format("sound-{}", getpid());
    engine::SoundSource* source;
};

TEST_F(SoundTest, WithoutADeviceItStillSaysWhatWouldPlay) {
    engine::deviceInfo().headless = true;
    EXPECT_FALSE(engine::soundClip("bank/none"));
    source->play();
    EXPECT_FALSE(source->playing());
    source->clip = engine::soundClip("bank/tone");
    EXPECT_EQ(engine::nameOf(source->clip), "tone");
    EXPECT_FLOAT_EQ(engine::lengthOf(source->clip), 0.5f);

    source->play(0.25f);
    EXPECT_TRUE(source->playing());
    for (int i = 0; i < 3; ++i) world().frame(0.125f);
    EXPECT_FLOAT_EQ(source->position(), 0.125f);
    source->pause();
    world().frame(1);
    EXPECT_FALSE(source->playing());
    source->play();
    world().frame(0.25f);
    EXPECT_FLOAT_EQ(source->position(), 0.375f);
    world().frame(0.125f);
    EXPECT_FALSE(source->playing());

    source->loop = true;
    source->play();
    source->setPosition(0.25f);
    world().frame(0.75f);
    EXPECT_TRUE(source->playing());
    EXPECT_FLOAT_EQ(source->position(), 0);
    source->object().setActive(false);
    EXPECT_FALSE(source->playing());
    source->play();
    EXPECT_FALSE(source->playing());
}

TEST_F(SoundTest, MixesAllPlayingSounds) {
    std::ifstream file = record();
    source->clip = engine::soundClip("bank/tone");
    source->volume = 0.5f;
    source->loop = true;
    source->play();
    source->playOnce(source->clip);
    source->playOnce(source->clip, 0.5f);
    std::int16_t loudest = 0, last = 0;
    std::vector<int> falls;  // by how much the level falls from one sample to the next; negative: it rises
    const auto listen = [&](const std::function<bool()>& enough) {
        const auto latest = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        while (!enough()) {
            if (std::chrono::steady_clock::now() > latest) return void(ADD_FAILURE() << "heard last: " << last);
            file.clear();
            std::int16_t level = 0;
            while (file.read(reinterpret_cast<char*>(&level), 2)) {
                if (level != last) falls.push_back(last - level);
                loudest = std::max(loudest, last = level);
            }
        }
    };
    listen([&] { return loudest > 0 && last == 500; });  // the loop alone goes on
    EXPECT_EQ(loudest, 1250);
    engine::loop().pause(true);
    listen([&] { return last == 0; });
    engine::loop().pause(false);
    listen([&] { return last == 500; });
    // A new volume and a cut-off end change the level quickly, but not so suddenly that it clicks.
    falls.clear();
    source->setVolume(0.125f);
    listen([&] { return last == 125; });
    source->setVolume(0.5f);
    listen([&] { return last == 500; });
    source->object().setActive(false);
    source->object().setActive(true);
    source->play();
    source->stop();
    listen([&] { return last == 0; });
    EXPECT_THAT(falls, testing::SizeIs(testing::Gt(90)));
    EXPECT_THAT(falls, testing::Each(testing::AllOf(testing::Gt(-20), testing::Lt(20))));
}

/// A short sound is a little higher or lower each time, and so shorter or longer. A sound that is long enough for a
/// note stays in tune.
TEST_F(SoundTest, AKnockIsNeverTwiceTheSame) {
    std::ifstream file = record();
    const auto samples = [&](const char* clip) {
        source->playOnce(engine::soundClip(clip));
        const auto latest = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        int count = 0;
        for (bool over = false; !over && std::chrono::steady_clock::now() < latest; file.clear())
            for (std::int16_t level = 0; !over && file.read(reinterpret_cast<char*>(&level), 2);) {
                over = count && !level;
                count += level != 0;
            }
        return count / 2;
    };
    std::set<int> lengths;
    for (int i = 0; i < 5; ++i) lengths.insert(samples("bank/knock"));
    EXPECT_THAT(lengths, testing::SizeIs(testing::Gt(2)));
    EXPECT_THAT(lengths, testing::Each(testing::AllOf(testing::Gt(3040), testing::Lt(3370))));
    EXPECT_EQ(samples("bank/tone"), 16000);
}

}  // namespace
