/*
 * Checks which sounds a project loads, how the timeout warning runs, and how the sound switch is
 * stored and obeyed. Each player is cloned from the Canvas template and created for a project
 * name, and what one player stores is found by the next, as after a restart. Only the last test
 * opens an audio output; it reads the samples back from a file.
 */
#include "ui/ZQVSoundPlayer.h"

#include <fstream>

#include "engine/Platform.h"
#include "services/ZQFile.h"
#include "tests/support/House.h"

namespace {

struct Sounds : testing::Test {
    ZQVSoundPlayer* player(const std::string& project) {
        auto* made = engine::templates::find("Canvas")->find("Sounds")->clone()->get<ZQVSoundPlayer>();
        made->create(project);
        return made;
    }
    House house;
};

TEST_F(Sounds, ATargetHasTheKindsThatItsGamesNeed) {
    // A letter for each kind: lobby, tables, cards, billiards, poker, nardi, dominoes.
    const std::pair<const char*, std::string_view> projects[] = {
        {"club_slots", "ltcbpnd"}, {"durak_poker", "ltc"}, {"poker", "ltp"}, {"nardi", "ltn"},
        {"domino", "ltd"},         {"shashki", "lt"},      {"slots", "l"},   {"something else", "ltcbpnd"}};
    for (const auto& [project, wanted] : projects) {
        std::string kinds;
        const auto* made = player(project);
        // The place in m_soundStorages is the kind, and the letters stand in the same order. A
        // kind that the project doesn't need is null.
        for (std::size_t kind = 0; kind < made->m_soundStorages.size(); ++kind)
            if (made->m_soundStorages[kind]) kinds += "ltcbpnd"[kind];
        EXPECT_EQ(kinds, wanted) << project;
    }
}

TEST_F(Sounds, TheWarningEndsWithItsTimeOrWhenStopped) {
    auto* sounds = player("club");
    const auto& loop = sounds->sourceLoop;
    sounds->playTimeout(2, 1);
    house.run(1);
    // Asking again while the warning runs doesn't lengthen it: it still plays 1.9 seconds after
    // the first call and is silent at 2.1.
    sounds->playTimeout(2, 1);
    house.run(0.9);
    EXPECT_TRUE(loop->playing());
    house.run(0.2);
    EXPECT_FALSE(loop->playing());

    sounds->playTimeout(2, 1);
    sounds->stopTimeout();
    EXPECT_FALSE(loop->playing());
    sounds->playTimeout(2, 1);
    house.run(1);  // the timer of the stopped warning doesn't end this one
    EXPECT_TRUE(loop->playing());
    sounds->stop();
    sounds->soundSwitch(false);
    sounds->playTimeout(2, 1);
    EXPECT_FALSE(loop->playing());
    EXPECT_FALSE(player("club")->isOn());  // kept for the next start
    sounds->soundSwitch(true);
    EXPECT_TRUE(player("club")->isOn());
}

TEST_F(Sounds, GamesFollowASwitchThatIsOlderThanTheirs) {
    ZQFileString file;
    file.contentStringSet("0");
    file.save("common/sound/switch/value");
    file.contentStringSet("1");
    file.save("roulette_sound_on");
    // Creating a player hands the common switch on to the games. Blackjack has no value yet and
    // takes the "0", while roulette keeps its "1".
    player("club");
    EXPECT_TRUE(file.load("blackjack_sound_on") && file.contentString() == "0");
    EXPECT_TRUE(file.load("roulette_sound_on") && file.contentString() == "1") << "it has one of its own";
}

TEST_F(Sounds, AShotIsHeardAfterItsDelay) {
    const auto heard = house.data() / "heard";
    // Set before the player is made, so that SDL finds these values when the output is opened.
    setenv("SDL_AUDIODRIVER", "disk", 1);  // writes to a file what a device would play
    setenv("SDL_DISKAUDIOFILE", heard.c_str(), 1);
    setenv("SDL_DISKAUDIODELAY", "1", 1);
    engine::deviceInfo().headless = false;
    auto* sounds = player("slots");
    sounds->playMessage(0.5f);
    sounds->soundSwitch(false);  // too late for the message that is already scheduled
    // This one comes after the switch and must stay silent; if it played, the first listening
    // would hear it.
    sounds->playMessage(0);
    house.run(0.4);
    std::ifstream file(heard, std::ios::binary);
    int loudest = 0;
    const auto listen = [&](int samples) {
        for (std::int16_t level = 0; samples > 0 && loudest < 3000;) {
            // The file is still being written, so reaching its end is no failure: the state is
            // cleared and reading goes on until enough samples came or one was loud.
            file.clear();
            for (; samples > 0 && file.read(reinterpret_cast<char*>(&level), 2); --samples)
                loudest = std::max<int>(loudest, level);
        }
    };
    listen(200'000);
    EXPECT_EQ(loudest, 0);
    // 0.4 and 0.2 seconds together pass the delay of 0.5. Reading goes on where the silent part
    // stopped.
    house.run(0.2);
    listen(50'000'000);
    EXPECT_GE(loudest, 3000);
}

}  // namespace
