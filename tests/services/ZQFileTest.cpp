/*
 * Checks that texts, trees and pictures are saved and read back inside the data folder and nowhere
 * else, and that a failed save keeps the old contents. The tests go through two helpers that save
 * and load a plain text by its path. Each test first makes a House, since the paths are relative
 * to its data folder.
 */
#include "services/ZQFile.h"

#include "core/ZQData.h"
#include "engine/Sprite.h"
#include "tests/support/House.h"

namespace {

bool write(const std::string& path, const std::string& text) {
    ZQFileString file;
    file.contentStringSet(text);
    return file.save(path);
}
std::string read(const std::string& path) {
    ZQFileString file;
    // A file that can't be loaded reads as "none", which keeps it apart from an empty file, read
    // as "".
    return file.load(path) ? *file.contentString() : "none";
}

TEST(ZQFileTest, KeepsTheOldFileWhenAWriteFails) {
    House house;
    ASSERT_TRUE(write("user/one/name", "Anna"));
    // A folder has the name of the file that is written first.
    std::filesystem::create_directories(house.data() / "user/one/name.new/x");
    // The folder stands where the new file should be opened, and since it isn't empty, a plain
    // remove wouldn't clear it away either. The save fails before "name" is touched.
    EXPECT_FALSE(write("user/one/name", "Boris"));
    EXPECT_EQ(read("user/one/name"), "Anna");
    std::filesystem::remove_all(house.data() / "user/one/name.new");
    EXPECT_TRUE(write("user/one/name", ""));
    EXPECT_EQ(read("user/one/name"), "");
    EXPECT_EQ(read("user/two/name"), "none");
    EXPECT_FALSE(std::filesystem::exists(house.data() / "user/two"));
}

TEST(ZQFileTest, NeverLeavesTheDataFolder) {
    House house;
    const auto outside = house.data().parent_path() / "victim";
    // The length 3 matters: without it, the string would end at the zero byte and be the ordinary
    // name "a".
    for (const std::string& path : {std::string("../victim"), std::string("a/../../victim"), std::string("a//b"),
                                    outside.string(), std::string("a\0b", 3), std::string("..")}) {
        EXPECT_FALSE(write(path, "text")) << path;
        EXPECT_FALSE(ZQFile::isExist(path)) << path;
        ZQFile().remove(path);
    }
    EXPECT_FALSE(std::filesystem::exists(outside));

    ASSERT_TRUE(write("avatars/1", "x") && write("photos/1", "x") && write("setting", "x"));
    EXPECT_TRUE(ZQFile::deleteDir("avatars"));  // without a slash, this would mean the data folder itself
    EXPECT_FALSE(ZQFile::deleteDir("../"));
    EXPECT_FALSE(ZQFile::deleteDir("missing/"));
    // None of the three calls above has deleted it, though the first one returned true.
    EXPECT_TRUE(ZQFile::isExist("avatars/1"));
    EXPECT_TRUE(ZQFile::deleteDir("avatars/"));
    EXPECT_TRUE(ZQFile::deleteDir("photos/1"));
    EXPECT_FALSE(ZQFile::isExist("avatars/1") || ZQFile::isExist("photos/1"));
    EXPECT_EQ(read("setting"), "x");
}

TEST(ZQFileTest, KeepsTreesAndPictures) {
    House house;
    ZQFileData data;
    data.contentDataSet(zqDataFromString(R"(<data><user nick="Anna"/></data>)"));
    ASSERT_TRUE(data.save("tree"));
    ZQFileData again;
    ASSERT_TRUE(again.load("tree"));
    EXPECT_EQ(again.contentData()->attr("user.nick"), "Anna");

    engine::Bitmap bitmap{2, 1, {255, 0, 0, 255, 0, 0, 255, 255}};
    ZQFileImage picture;
    picture.contentImageSet(std::make_shared<engine::Texture>(bitmap));
    picture.contentSet("bytes");
    ASSERT_TRUE(picture.save("red.PNG"));  // another ending than ".png": the bytes as they are
    EXPECT_EQ(read("red.PNG"), "bytes");
    ASSERT_TRUE(picture.save("red.png"));
    ZQFileImage same;
    ASSERT_TRUE(same.load("red.png"));
    EXPECT_EQ(same.contentImage()->bitmap().pixels, bitmap.pixels);
    ASSERT_TRUE(write("gift.png", "<html/>"));  // an error page that a server has sent in place of an icon
    // The load runs before the second operand is read, so this also checks that a failed load
    // drops the picture loaded from red.png.
    EXPECT_FALSE(same.load("gift.png") || same.contentImage());
}

}  // namespace
