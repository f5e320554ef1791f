/*
 * Checks how game bundles reach the client: the catalogue says what exists, a download fetches a
 * bundle with the modules it needs, and a kept copy serves later starts. The AssetStorage tests
 * run a whole client against the house's local server, make it fail on purpose, and read the
 * results from the events a Listener collects. The Archives tests work on single bundles and their
 * files on disk without a client. The last test looks up names in a module's configuration alone.
 */
#include "services/ZQAssetStorage.h"

#include <fstream>

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "core/ZQLocalizator.h"
#include "engine/Bundles.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "localserver/Server.h"
#include "services/ZQModule.h"
#include "services/ZQVGameStorage.h"
#include "services/ZQVPrefabStorage.h"
#include "services/ZQVSpriteStorage.h"
#include "tests/support/Bundles.h"
#include "tests/support/TinyServer.h"
#include "ui/ZQVObject.h"

namespace {

namespace fs = std::filesystem;

/// Writes down the events of the asset storage.
struct Listener : ZQObject {
    // Sizes and downloads go into separate lists, so a size request does not disturb the count
    // that loaded() relies on.
    Listener() {
        eventSign(ZQAssetStorage::eventLoad, &Listener::onLoad);
        eventSign(ZQAssetStorage::eventSize, &Listener::onSize);
    }
    void onLoad(ZQEvent& e) { loads.push_back(e.isOk() ? e.m_data.as<std::string>("") : "error"); }
    // "?" marks data that is not text, which keeps it apart from the empty text sent when a size
    // could not be found.
    void onSize(ZQEvent& e) { sizes.push_back(e.m_data.as<std::string>("?")); }
    std::vector<std::string> loads, sizes;
};

// Calls house.server() before a test can open a client. A test may open a second client on the
// same house, which then finds the files the first one kept.
struct AssetStorage : testing::Test {
    AssetStorage() { house.server(); }

    /// Starts the client. With `catalogue`, it knows the bundles of the tests.
    ZQAssetStorage* open(bool catalogue = true) {
        // The catalogue has to be on offer before the Canvas is cloned, because the client asks
        // for it while starting.
        if (catalogue) offerBundles(house);
        engine::templates::find("Canvas")->clone();
        EXPECT_TRUE(house.until([] { return ZQApplication::app() && ZQApplication::app()->isOpen(); }, 30));
        // Made only once the client is open. On a second open, emplace destroys the old listener,
        // so the lists begin empty again.
        listener.emplace();
        return ZQApplication::app()->assets();
    }
    /// Waits for the end of a download. Returns the bundle's name or "error".
    std::string loaded() {
        // Must be called after the download was requested but before its event arrives, since only
        // events beyond this count end the wait. The extra run of 0.5 gives a surplus second event
        // time to show up, and the check after it allows exactly one.
        const std::size_t before = listener->loads.size();
        EXPECT_TRUE(house.until([&] { return listener->loads.size() > before; }));
        house.run(0.5);
        EXPECT_EQ(listener->loads.size(), before + 1);
        return listener->loads.back();
    }
    House house;
    // Declared after house and therefore destroyed before it.
    std::optional<Listener> listener;
};

// Follows one game from catalogue to restart. The first client has to download it, the second must
// manage with what is on disk.
TEST_F(AssetStorage, AGameComesWithWhatItNeedsAndIsThereAfterARestart) {
    auto* assets = open();
    EXPECT_TRUE(assets->hasAvailableAsset("slots_test", "game"));
    EXPECT_TRUE(assets->hasAvailableAsset("ZQSTestOnly", "Scene"));
    // Names are compared with their case here, although the scene is later stored under the
    // lower-case key "zqstestonly".
    EXPECT_FALSE(assets->hasAvailableAsset("zqstestonly", "scene"));
    EXPECT_FALSE(assets->hasCachedGame("slots_test"));
    assets->getSizeGame("slots_test");
    ASSERT_TRUE(house.until([&] { return !listener->sizes.empty(); }));
    EXPECT_GT(ZQCommon::stringToInt(listener->sizes[0]), 1024);

    assets->downloadGame("slots_test");
    // The second request joins the first: loaded() fails if two events come.
    assets->downloadGame("slots_test");  // pressed twice
    EXPECT_EQ(loaded(), "slots_test");
    EXPECT_EQ(ZQLocalizator::text("bundled.hello"), "Good day");
    EXPECT_TRUE(ZQVSpriteStorage::getSprite("Marks", "STAR"));
    EXPECT_TRUE(ZQVPrefabStorage::m_instance->m_scenes.at("zqstestonly"));
    EXPECT_TRUE(ZQVPrefabStorage::m_instance->m_modals.contains("window")) << "of the module inside the module";
    auto* game = ZQVGameStorage::getGameDescription("slots_test");
    ASSERT_TRUE(game && game->GameWindow);
    EXPECT_TRUE(game->GameWindow->find<engine::Image>("Star")->sprite());
    EXPECT_THAT(engine::templates::problems(), testing::IsEmpty());

    // Ends the first client. From here the server refuses anything under /android, so the second
    // client can only succeed with kept bundles.
    ZQVRoot::current()->object().destroyNow();
    house.server().control("http 500 path=/android");
    assets = open();
    // Being kept on disk does not make a game included; that takes another downloadGame, which now
    // loads it without the server.
    EXPECT_FALSE(ZQVGameStorage::isIncludedGame("slots_test"));
    EXPECT_TRUE(assets->hasCachedGame("slots_test"));
    assets->downloadGame("slots_test");
    EXPECT_EQ(loaded(), "slots_test");
    EXPECT_TRUE(ZQVGameStorage::isIncludedGame("slots_test"));
}

TEST_F(AssetStorage, AFailedDownloadReportsAnError) {
    auto* assets = open();
    // One answer breaks off and the other is a 404, each for one request only. After either, the
    // queue must be empty and "common" not cached, or the next attempt would wait behind a dead
    // entry or trust a broken module.
    for (const char* fault : {"cut 700 path=/android times=1", "http 404 path=/android times=1"}) {
        house.server().control(fault);
        assets->downloadGame("slots_test");
        EXPECT_EQ(loaded(), "error") << fault;
        EXPECT_TRUE(assets->m_downloadQueue.empty());
        EXPECT_FALSE(assets->cachedModule("common"));
    }
    assets->downloadScene("ZQSNowhere");
    // Two events came from the two faults above. The error for the unknown scene must arrive
    // later, so the count is still 2 right after the call.
    EXPECT_EQ(listener->loads.size(), 2u) << "who asks is not called inside of asking";
    EXPECT_EQ(loaded(), "error");
    assets->downloadSpritePack("absent");
    EXPECT_EQ(loaded(), "error");
    house.server().control("http 404 path=/android times=1");
    assets->getSizeGame("slots_test");
    ASSERT_TRUE(house.until([&] { return !listener->sizes.empty(); }));
    // A failed size request still sends its event, with empty text, so whoever waits for it is not
    // left hanging.
    EXPECT_EQ(listener->sizes[0], "");
    // Another attempt succeeds.
    assets->downloadGame("slots_test");
    EXPECT_EQ(loaded(), "slots_test");
}

TEST_F(AssetStorage, AStartThatLacksTheListOfBundlesIsTriedAgain) {
    // Two failures in a row, so the client has to ask at least a third time before it knows the
    // game.
    house.server().control("http 500 path=/bundles.xml times=2");
    EXPECT_TRUE(open()->hasAvailableAsset("slots_test", "game"));
    ZQVRoot::current()->object().destroyNow();
    house.server().control("silent path=/bundles.xml times=1");
    // The check sits in open(), which expects the client to be open before its wait ends, even
    // though one request is never answered.
    open();
}

TEST_F(AssetStorage, WithoutACatalogueTheClientHasWhatItShips) {
    auto* assets = open(false);
    EXPECT_FALSE(assets->hasAvailableAsset("slots_test", "game"));
    EXPECT_FALSE(assets->hasCachedGame("slots_test"));
    EXPECT_TRUE(ZQVSpriteStorage::getSprite("theme", "ui_theme_color_default"));
}

// The order of the rows counts. For client 1.5, a row 1.4 without B that follows 1.0 keeps B at 3,
// while the same rows reversed give 0. An exact row wins with 7, and "1.50" is not taken for
// "1.5".
TEST_F(AssetStorage, TakesTheVersionForThisClientOrTheNearestBefore) {
    auto* assets = open(false);
    ZQApplication::app()->m_version = "1.5";
    for (const auto& [rows, version] : {std::pair{R"(<r v="1.0" B="3"/><r v="1.4"/>)", 3},
                                        {R"(<r v="1.4"/><r v="1.0" B="3"/>)", 0},
                                        {R"(<r v="1.5" B="7"/><r v="1.4" B="6"/>)", 7},
                                        {R"(<r v="1.50" B="9"/><r v="0" B="8"/><r v="2" B="5"/>)", 0}}) {
        // Replaces the catalogue directly, so each case starts from its own rows and no server is
        // involved.
        assets->m_bundles = zqDataFromString(fmt::format("<b><android>{}</android></b>", rows));
        EXPECT_EQ(assets->bundleVersion("B"), version) << rows;
    }
}

TEST(Archives, TellHowMuchHasComeAndEndWithTheConnection) {
    House house;
    const std::string whole = readBundleFile("common_3");
    TinyServer server([&](TinyServer::Peer& peer) {
        if (peer.request().empty()) return;
        // Announces the full length but sends half of the body and leaves the connection open, so
        // the download stays at one half.
        peer.out = fmt::format("HTTP/1.1 200 OK\r\nContent-Length: {}\r\n\r\n", whole.size());
        peer.out += whole.substr(0, whole.size() / 2);
    });
    const auto bundle = engine::Bundle::fetch(server.url(), 1);
    // Comparing with exactly 0.5 works only for an even size, because size / 2 rounds down.
    EXPECT_TRUE(server.until([&] { return bundle->progress() == 0.5; }));
    EXPECT_FALSE(bundle->done());
    EXPECT_FALSE(engine::Bundle::kept(server.url()));
}

TEST(Archives, OnlyWhatIsWholeIsKeptAndItIsReadWhenAskedFor) {
    House house;
    const std::string url = house.server().address() + "/android/common_3";
    // Asks again under the same address and version each time; whether the kept file is used or
    // replaced is up to the bundle code, and the caller looks at the result.
    const auto fetch = [&] {
        const auto bundle = engine::Bundle::fetch(url, 3);
        EXPECT_TRUE(house.until([&] { return bundle->done(); }));
        EXPECT_EQ(bundle->error(), "");
        return bundle;
    };
    fetch();
    EXPECT_TRUE(engine::Bundle::kept(url));
    fs::path kept;
    // One bundle has been fetched into this house, so the single regular file found is its kept
    // copy.
    for (const auto& entry : fs::recursive_directory_iterator(house.data() / "bundles"))
        if (entry.is_regular_file()) kept = entry;
    const auto put = [&](std::size_t at, const std::string& bytes) {
        // Opening for both reading and writing overwrites bytes in place and keeps the length,
        // where an ofstream would empty the file. The temporary closes at the end of the
        // statement, so the change is on disk for the next read.
        std::fstream(kept, std::ios::in | std::ios::out | std::ios::binary).seekp(static_cast<long>(at)) << bytes;
    };
    const std::string whole = readBundleFile("common_3");
    // The offset comes from the source archive and is used in the kept file, which relies on both
    // having the same layout.
    const std::size_t text = whole.find("<object");

    put(text, std::string(20, '\0'));  // as after a power cut
    fetch()->open("again");
    // The text is intact again, so the fetch noticed the zeros and replaced the file instead of
    // opening it as it was.
    EXPECT_TRUE(engine::resources::read("again:templates/commonModule")->starts_with("<object"));
    // This time the file changes after it was opened, and the next read shows the change: contents
    // come from disk on request and are not held in memory.
    put(text, "<changed");
    EXPECT_TRUE(engine::resources::read("again:templates/commonModule")->starts_with("<changed"));

    fs::rename(kept, kept.string() + ".new");
    EXPECT_FALSE(engine::Bundle::kept(url)) << "left by a client that was ended while it wrote";
    // A leftover under a slightly different name than the bundle's own; the next fetch must clear
    // it away as well.
    fs::rename(kept.string() + ".new", kept.string() + "9.new");
    fetch();
    EXPECT_FALSE(fs::exists(kept.string() + "9.new"));
}

TEST(Archives, OnlyWholeArchivesAreRead) {
    const std::string whole = readBundleFile("common_3");
    const auto files = engine::readArchive(whole);
    ASSERT_TRUE(files);
    EXPECT_TRUE(files->contains("templates/commonModule"));
    // Nothing at all, part of a header, a single 512-byte block and half of the archive: none may
    // pass as a shorter but valid archive.
    for (const std::size_t size : {std::size_t(0), std::size_t(100), std::size_t(512), whole.size() / 2})
        EXPECT_FALSE(engine::readArchive(std::string_view(whole).substr(0, size))) << size;
    std::string wrong = whole;
    // The size field of a tar header starts at byte 124 and holds octal digits. With eleven
    // digits, a 7 at index 3 stands for 7 * 8^7, so the entry claims at least 14,680,064 bytes.
    wrong[124 + 3] = '7';  // a huge size
    EXPECT_FALSE(engine::readArchive(wrong));
}

TEST(Modules, GamesAreFoundByHandleBundleOrDescription) {
    House house;
    auto* module = engine::Object::make("Modules")->add<ZQModule>();
    // Each element is a bundle, and its attributes are asset names with their kinds as values.
    module->config(zqDataFromString(R"(<assets><slots_gusar a="Game"/><other ZQSlotsLabDescription="Game"/>
                                       <third Roulette="Game" ZQSRoom="Scene"/></assets>)"));
    struct Case {
        const char *name, *kind, *bundle;
        bool available;
    };
    // slots_gusar is found by the bundle's own name, slots_lab through the attribute
    // ZQSlotsLabDescription. Roulette shows that a bundle can be found while the asset does not
    // count as available. The kind is matched without regard to case, but a scene is not found as
    // a modal.
    for (const Case& c : {Case{"slots_gusar", "game", "slots_gusar", true},
                          {"slots_lab", "Game", "other", true},
                          {"Roulette", "game", "third", false},
                          {"ZQSRoom", "SCENE", "third", true},
                          {"ZQSRoom", "modal", "", false},
                          {"ZQSRoom", "sound", "", false}}) {
        EXPECT_EQ(module->assetName(c.name, c.kind), c.bundle) << c.name;
        EXPECT_EQ(module->hasAvailableAsset(c.name, c.kind), c.available) << c.name;
    }
}

}  // namespace
