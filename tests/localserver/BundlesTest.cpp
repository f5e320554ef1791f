/*
 * Gives a server a folder with two numbered bundles and checks which one is announced, what GET
 * and HEAD answer, and that a path can't climb out of the folder.
 */
#include "Visitor.h"

#include <unistd.h>

#include <filesystem>
#include <fstream>

using namespace localserver;

TEST(BundlesTest, ServesTheNewestAndNothingElse) {
    const auto folder = std::filesystem::path(testing::TempDir()) / fmt::format("bundles-{}", getpid());
    std::filesystem::create_directories(folder / "bundles");
    // As text, lobby_11 sorts before lobby_2, so the numbers have to be compared for 11 to be the
    // newest.
    for (const char* name : {"lobby_2", "lobby_11"}) std::ofstream(folder / "bundles" / name) << "bundle " << name;
    std::ofstream(folder / "secret") << "secret";

    Options options;
    options.assets = folder / "bundles";
    Server server(options);
    Visitor visitor(server);
    EXPECT_NE(visitor.http("GET", "/bundles.xml?ABCDEFGH").find(R"(lobby="11")"), std::string::npos);
    EXPECT_TRUE(visitor.http("GET", "/android/lobby_11").ends_with("bundle lobby_11"));
    const std::string head = visitor.http("HEAD", "/android/lobby_11");
    // HEAD tells the length without sending the body: "bundle lobby_11" has 7 + 8 = 15 bytes.
    EXPECT_NE(head.find("Content-Length: 15"), std::string::npos);
    EXPECT_TRUE(head.ends_with("\r\n\r\n"));
    EXPECT_NE(visitor.http("GET", "/android/../secret").find("404"), std::string::npos);
    std::filesystem::remove_all(folder);
}
