/*
 * Tests what the engine gets from the operating system: the language, the data folder, writing
 * files and opening web addresses. The fixture makes a folder named after the process id before a
 * test and removes it afterwards. The tests steer the engine from outside, through environment
 * variables, a link to a device and a script that poses as a system program. The count of fsync
 * calls is never set back, so the number expected of it holds if nothing was synced earlier in the
 * process.
 */
#include "engine/Platform.h"

#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

static int synced = 0;
/// Only counts the calls. No test has a power cut, so nothing has to reach the disk, which takes time.
extern "C" int fsync(int) {
    ++synced;
    return 0;
}

namespace {

namespace fs = std::filesystem;

struct PlatformTest : testing::Test {
    PlatformTest() { fs::create_directories(folder); }
    ~PlatformTest() override { fs::remove_all(folder); }
    const fs::path folder = fs::path(testing::TempDir()) / fmt::format("platform-{}", getpid());
};

TEST_F(PlatformTest, ReadsTheLanguageFromTheEnvironment) {
    // An empty LC_ALL counts as unset. LC_MESSAGES then goes before LANG, so the answer is "ru"
    // and not "de".
    setenv("LC_ALL", "", 1);
    setenv("LC_MESSAGES", "ru_RU.UTF-8", 1);
    setenv("LANG", "de_DE.UTF-8", 1);
    unsetenv("LANGUAGE");
    EXPECT_EQ(engine::deviceInfo().language, "ru");
}

TEST_F(PlatformTest, TheDataFolderIsItsOwnersAlone) {
    // Without a mask, a folder made with the usual permissions would be open to everybody, so
    // owner_all below has to come from the engine.
    umask(0);
    setenv("XDG_DATA_HOME", (folder / "share").c_str(), 1);
    ASSERT_TRUE(engine::useDataFolder(engine::standardDataFolder("client")));
    EXPECT_EQ(engine::deviceInfo().dataFolder, (folder / "share/client").string());
    EXPECT_EQ(fs::status(folder / "share/client").permissions(), fs::perms::owner_all);
    // A plain file now stands where a parent folder would be needed, so the folder below it can't
    // be made.
    std::ofstream(folder / "file") << "x";
    EXPECT_FALSE(engine::useDataFolder((folder / "file/below").string()));
    EXPECT_FALSE(engine::useDataFolder(""));
    unsetenv("XDG_DATA_HOME");
    unsetenv("HOME");
    EXPECT_TRUE(fs::path(engine::standardDataFolder("client")).is_absolute());
}

TEST_F(PlatformTest, ANewFileIsOnTheDiskBeforeItHasItsName) {
    const std::string file = (folder / "new/file").string();
    ASSERT_TRUE(engine::writeFile(file, "one"));
    EXPECT_EQ(synced, 1);
    ASSERT_TRUE(engine::writeFile(file, "two"));
    EXPECT_EQ(synced, 1) << "the system itself sees to files that are replaced";
    ASSERT_TRUE(engine::writeFile(file + "2", "three", false));
    EXPECT_EQ(synced, 1) << "what can be had again waits for no disk";
}

TEST_F(PlatformTest, AFullDiskLeavesTheFileAsItWas) {
    const std::string file = (folder / "file").string();
    ASSERT_TRUE(engine::writeFile(file, "one"));
    // Writing to /dev/full fails as on a full disk. The test relies on new content going to the
    // name with ".new" first, so that the failure comes before "one" is touched.
    fs::create_symlink("/dev/full", file + ".new");
    EXPECT_FALSE(engine::writeFile(file, "two"));
    std::string content;
    EXPECT_TRUE(std::ifstream(file) >> content);
    EXPECT_EQ(content, "one");
}

TEST_F(PlatformTest, OpensAddressesAsAnArgumentAndNothingElse) {
    const fs::path program = folder / "xdg-open", wrote = folder / "wrote";
    // The script notes how many arguments it got and the first one. It renames the finished note,
    // so the loop that waits for it can't read half of it.
    std::ofstream(program) << "#!/bin/sh\nprintf '%s|' \"$#\" \"$1\" > " << wrote << ".part\nmv " << wrote << ".part "
                           << wrote << "\n";
    fs::permissions(program, fs::perms::owner_all);
    setenv("PATH", (folder.string() + ":" + std::getenv("PATH")).c_str(), 1);
    for (const char* bad : {"", "file:///etc/passwd", "javascript:alert(1)", "--help", "/bin/sh", "http", "http:x",
                            "https://a\nb", "market:details"})
        EXPECT_FALSE(engine::openAddress(bad)) << bad;
    // The scheme may be in capitals, and what a shell would act on has to arrive unchanged, as one
    // argument.
    const std::string address = "HTTPS://example.test/?a=$(touch pwned)&b='\";c";
    engine::deviceInfo().headless = true;
    EXPECT_FALSE(engine::openAddress(address));
    engine::deviceInfo().headless = false;
    ASSERT_TRUE(engine::openAddress(address));
    while (!fs::exists(wrote)) std::this_thread::yield();
    std::ifstream file(wrote);
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(file), {}), "1|" + address + "|");

    // The folder is now the whole PATH, so once the script is removed there is no program left to
    // start.
    setenv("PATH", folder.c_str(), 1);
    fs::remove(program);
    EXPECT_FALSE(engine::openAddress(address));
}

}  // namespace
