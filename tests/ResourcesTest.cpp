/*
 * Runs the project's Python tools and the play script as processes of their own and compares what
 * they write with what is expected. The Resources tests build a small source tree under the
 * temporary folder, call make() to run the tool on it and then look at its messages or its output;
 * calling make() again on a changed tree shows how the output follows its sources. The last test
 * instead generates descriptions and compares them with the stored ones.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>

namespace {

namespace fs = std::filesystem;

std::string textOf(const fs::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

/// Runs tools/resources.py on a source tree of a few files: resources/, and folders with resources beside the code.
struct Resources : testing::Test {
    void SetUp() override {
        write("resources/xml/shared.xml", "shared");
        write("games/snap/Snap.cpp", "");
        write("games/snap/xml/snap/cards.xml", "cards");
    }
    void TearDown() override { fs::remove_all(house); }

    void write(const std::string& path, const std::string& text) {
        fs::create_directories((house / path).parent_path());
        std::ofstream(house / path) << text;
    }
    /// Runs the tool and returns its messages; empty if all is well.
    std::string make() {
        // The first path is the output, the others are searched for sources. popen reads only the
        // standard output, so errors are sent there too.
        const std::string command = "cd \"" + house.string() +
                                    "\" && /usr/bin/python3 \"" HOUSE
                                    "/tools/resources.py\" out/resources resources games slots 2>&1";
        std::string said;
        FILE* pipe = popen(command.c_str(), "r");
        for (char line[512]; fgets(line, sizeof line, pipe);) said += line;
        // Success and silence must go together: a failure without a message is wrong, and so is a
        // warning from a run that succeeds.
        EXPECT_EQ(pclose(pipe) == 0, said.empty());
        return said;
    }
    /// Every file that the tool has made, as "path: text".
    std::vector<std::string> made() {
        std::vector<std::string> files;
        const fs::path out = house / "out/resources";
        for (const auto& entry : fs::recursive_directory_iterator(out)) {
            if (!entry.is_regular_file()) continue;
            files.push_back(fs::relative(entry.path(), out).string() + ": " + textOf(entry.path()));
        }
        return files;
    }

    // The process number keeps test processes that run side by side out of each other's trees.
    const fs::path house = fs::temp_directory_path() / ("resources" + std::to_string(getpid()));
};

TEST_F(Resources, AreWhatAllShareAndWhatLiesBesideTheCode) {
    using testing::UnorderedElementsAre;
    EXPECT_EQ(make(), "");
    EXPECT_THAT(made(), UnorderedElementsAre("xml/shared.xml: shared", "xml/snap/cards.xml: cards"));

    write("games/snap/xml/snap/cards.xml", "other cards");
    write("slots/machines/owl/animations/owl/blink.anim", "blink");
    EXPECT_EQ(make(), "");
    EXPECT_THAT(made(), UnorderedElementsAre("xml/shared.xml: shared", "xml/snap/cards.xml: other cards",
                                             "animations/owl/blink.anim: blink"));

    // What has lost its source must also leave the output.
    fs::remove_all(house / "slots");
    fs::remove(house / "games/snap/xml/snap/cards.xml");
    EXPECT_EQ(make(), "");
    EXPECT_THAT(made(), UnorderedElementsAre("xml/shared.xml: shared"));
}

TEST_F(Resources, TwoFilesOfOneNameEndTheBuild) {
    const std::string clash = "error: two files of one name: ";
    // The ending makes no difference: shared.json clashes with shared.xml. For the templates below
    // not even the folder does: parts/Card and scenes/Card clash.
    write("games/owl/xml/shared.json", "");
    EXPECT_EQ(make(), clash + "games/owl/xml/shared.json and resources/xml/shared.xml\n");
    fs::remove(house / "games/owl/xml/shared.json");

    write("games/owl/templates/parts/Card.xml", "");
    write("games/snap/templates/scenes/Card.xml", "");
    EXPECT_EQ(make(), clash + "games/owl/templates/parts/Card.xml and games/snap/templates/scenes/Card.xml\n");
    EXPECT_NE(make(), "") << "also when nothing changed since";
}

TEST_F(Resources, ALoopLastsAsItSaysAndRingsOnOverItsBeginning) {
    write("resources/sounds/bank.txt", "hum 0.5 1: tone A3 0.5 1 1");
    EXPECT_EQ(make(), "");
    const std::string wave = textOf(house / "out/resources/sounds/bank/hum.wav");
    constexpr std::size_t head = 44, second = 2 * 32000;
    // One second of 32000 samples with 2 bytes each is 64000, so the file has 64044 bytes. The
    // copy below relies on this size.
    ASSERT_EQ(wave.size(), head + second);
    std::vector<std::int16_t> samples(second / 2);
    std::memcpy(samples.data(), wave.data() + head, second);
    EXPECT_GT(*std::max_element(samples.begin(), samples.begin() + 1000), 1000);  // the end of its only note
}

TEST_F(Resources, AreFoundByAScriptThatIsStartedThroughALink) {
    fs::create_symlink(HOUSE "/play", house / "tables");
    // Without both variables the script stops at its message instead of looking for a window
    // system. The link lies outside the source tree, so the script must follow it to find its
    // files.
    FILE* pipe = popen(("env -u DISPLAY -u WAYLAND_DISPLAY \"" + (house / "tables").string() + "\" 2>&1").c_str(), "r");
    char line[512] = "";
    EXPECT_TRUE(fgets(line, sizeof line, pipe));
    pclose(pipe);
    EXPECT_THAT(line, testing::StartsWith("There is no display"));
}

/// tools/slot_machines.py writes these descriptions. A change by hand would be lost when it runs the next time.
TEST(SlotMachines, AreWhatTheirTableSays) {
    const fs::path out = fs::temp_directory_path() / ("machines" + std::to_string(getpid()));
    ASSERT_EQ(std::system(("\"" HOUSE "/tools/slot_machines.py\" \"" + out.string() + "\"").c_str()), 0);
    for (const auto& made : fs::recursive_directory_iterator(out)) {
        if (!made.is_regular_file()) continue;
        const fs::path name = fs::relative(made.path(), out);
        // Comparing inside EXPECT_TRUE keeps both whole texts out of the message. The loop goes
        // over what the tool makes, so a stored file that it doesn't make isn't compared.
        EXPECT_TRUE(textOf(made.path()) == textOf(fs::path(HOUSE) / name)) << name;
    }
    fs::remove_all(out);
}

}  // namespace
