/*
 * Makes PNG and JPEG files in memory and checks which of them Bitmap::decode reads, refuses,
 * shrinks or turns upright. The bytes come from Bitmap's own writers, from libpng or from
 * hand-written JPEG markers, and are then cut or patched at offsets that hold only for these
 * layouts. The second argument of decode is the longest side to shrink to, and the third limits
 * the pixels it may go through. The last tests cover parts, turns, scaling and the lookup of
 * sprites.
 */
#include "engine/Sprite.h"

#include <png.h>

namespace {

using engine::Bitmap;

// All six pixels start white and opaque. Filling only three bytes leaves the alpha at 255, so (0,
// 0) and (2, 1) stay opaque, while (2, 0) becomes half clear.
Bitmap corners() {
    Bitmap bitmap{3, 2, std::vector<std::uint8_t>(24, 255)};
    std::fill_n(bitmap.at(0, 0), 3, 10);
    std::fill_n(bitmap.at(2, 1), 3, 90);
    bitmap.at(2, 0)[3] = 128;
    return bitmap;
}

TEST(BitmapTest, ComesBackFromItsFiles) {
    const Bitmap bitmap = corners();
    const auto png = Bitmap::decode(bitmap.png());
    ASSERT_TRUE(png);
    EXPECT_EQ(png->width, 3);
    EXPECT_EQ(png->pixels, bitmap.pixels);
    const auto jpeg = Bitmap::decode(bitmap.jpeg());
    ASSERT_TRUE(jpeg);
    EXPECT_EQ(std::pair(jpeg->width, jpeg->height), std::pair(3, 2));
}

TEST(BitmapTest, ABrokenOrHugeFileIsNone) {
    auto file = corners().png();
    EXPECT_FALSE(Bitmap::decode({}));
    EXPECT_FALSE(Bitmap::decode(std::span(file).first(40)));
    file[16] = 0x10;  // 268 million pixels wide
    EXPECT_FALSE(Bitmap::decode(file));
    const std::string text = "<html>404</html>";
    EXPECT_FALSE(Bitmap::decode({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()}));
    auto jpeg = corners().jpeg();
    for (const std::size_t size : {3u, 20u, 100u}) EXPECT_FALSE(Bitmap::decode(std::span(jpeg).first(size)));
}

TEST(BitmapTest, RejectsHugeImagesThatMayNotShrink) {
    const Bitmap huge{8400, 84, std::vector<std::uint8_t>(8400 * 84 * 4, 90)};
    auto png = huge.png(), small = corners().png(), jpeg = corners().jpeg();
    // A chunk where the size usually stands. Read as a size, it would say 1 × 1.
    const std::uint8_t chunk[] = {0, 0, 0, 8, 'a', 'b', 'C', 'd', 0, 0, 0, 1, 0, 0, 0, 1, 0xfe, 0xff, 0xbc, 0xdc};
    // Behind the 8-byte signature, the chunk's length and name fill bytes 8 to 15, and its two
    // ones fall on 16 to 23. The real header moves back by 20 bytes.
    png.insert(png.begin() + 8, std::begin(chunk), std::end(chunk));
    EXPECT_FALSE(Bitmap::decode(png));
    EXPECT_FALSE(Bitmap::decode(huge.jpeg()));
    for (const auto& file : {huge.png(), huge.jpeg()}) {
        const auto shrunk = Bitmap::decode(file, 1024);
        ASSERT_TRUE(shrunk);
        EXPECT_EQ(std::pair(shrunk->width, shrunk->height), std::pair(1024, 10));
        EXPECT_EQ(shrunk->pixels[0], 90);
    }
    // The picture has 8400 × 84 = 705,600 pixels, more than the 600,000 allowed, so leave to
    // shrink doesn't save it.
    EXPECT_FALSE(Bitmap::decode(huge.jpeg(), 1024, 600'000));
    // A JPEG marker without a length.
    jpeg.insert(jpeg.begin() + 2, {0xff, 0x01});
    EXPECT_TRUE(Bitmap::decode(jpeg));
    EXPECT_EQ(Bitmap::decode(corners().png(), 1024)->width, 3);
}

/// A square grey PNG in which each line is lighter than the one above. With one bit for each pixel, even an enormous
/// one is a file of some kilobytes.
std::vector<std::uint8_t> greyPng(png_uint_32 side, int bits, int interlace = PNG_INTERLACE_NONE) {
    std::vector<std::uint8_t> file;
    png_structp writer = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(writer);
    const auto write = [](png_structp writer, png_bytep bytes, std::size_t size) {
        auto& file = *static_cast<std::vector<std::uint8_t>*>(png_get_io_ptr(writer));
        file.insert(file.end(), bytes, bytes + size);
    };
    png_set_write_fn(writer, &file, write, nullptr);
    png_set_IHDR(writer, info, side, side, bits, PNG_COLOR_TYPE_GRAY, interlace, PNG_COMPRESSION_TYPE_DEFAULT,
                 PNG_FILTER_TYPE_DEFAULT);
    png_write_info(writer, info);
    // Interlacing takes 7 passes, and libpng wants all lines in full on each. The extra byte
    // covers sides that don't fill whole bytes: 9 pixels of 1 bit need 2, but 9 / 8 is 1. In 16
    // bits both bytes of a pixel are equal, so the upper one is still row * 10.
    for (int passes = png_set_interlace_handling(writer); passes > 0; --passes)
        for (png_uint_32 row = 0; row < side; ++row)
            png_write_row(writer, std::vector(side * bits / 8 + 1, static_cast<std::uint8_t>(row * 10)).data());
    png_write_end(writer, info);
    png_destroy_write_struct(&writer, &info);
    return file;
}

TEST(BitmapTest, ASmallFileWithAnEnormousPictureIsNone) {
    EXPECT_TRUE(Bitmap::decode(greyPng(1024, 1), 1024));
    // 16384 × 16384 are 268 million pixels, or 1 GiB at four bytes each, which shrinking to 1024
    // doesn't excuse.
    EXPECT_FALSE(Bitmap::decode(greyPng(16384, 1), 1024));
}

TEST(BitmapTest, APngIsItsLinesAndNothingBehindThem) {
    for (png_uint_32 side = 1; side < 10; ++side)
        for (const int bits : {8, 16})
            for (const int interlace : {PNG_INTERLACE_NONE, PNG_INTERLACE_ADAM7}) {
                SCOPED_TRACE(fmt::format("{} {} {}", side, bits, interlace));
                const auto file = greyPng(side, bits, interlace);
                auto picture = Bitmap::decode(file);
                ASSERT_TRUE(picture);
                for (int row = 0; row < picture->height; ++row)
                    EXPECT_EQ(*picture->at(picture->width - 1, row), row * 10);
                // The last chunk takes 12 bytes, and the checksums of the lines before it take 8.
                EXPECT_TRUE(Bitmap::decode(std::span(file).first(file.size() - 18)));
                // Cutting 18 bytes takes the last chunk and 6 of the 8 checksum bytes, so the
                // lines stay whole. Cutting 28 goes 8 bytes further, into the compressed lines.
                EXPECT_FALSE(Bitmap::decode(std::span(file).first(file.size() - 28)));
            }
}

/// A grey progressive JPEG of 8 × 8 pixels in so many scans, which all hold no data.
std::vector<std::uint8_t> greyJpeg(int scans) {
    using namespace std::string_literals;
    // A Huffman table with a single code, one bit long, that stands for 0. Without the s suffix
    // the literals would end at their first zero byte.
    const auto codes = [](char kind) { return "\xff\xc4\0\x14"s + kind + '\1' + std::string(16, '\0'); };
    // The first scan sets the block's mean level, and each further one, 11 bytes long, goes over
    // the other 63 coefficients. So 400 scans take less than 5 kB.
    std::string file = "\xff\xd8\xff\xdb\0\x43\0"s + std::string(64, '\1') +
                       "\xff\xc2\0\x0b\x08\0\x08\0\x08\1\1\x11\0"s + codes('\0') + codes('\x10') +
                       "\xff\xda\0\x08\1\1\0\0\0\0\x7f"s;
    while (--scans > 0) file += "\xff\xda\0\x08\1\1\0\1\x3f\0\x7f"s;
    file += "\xff\xd9";
    return {file.begin(), file.end()};
}

TEST(BitmapTest, AFileThatGoesOverItsPixelsWithoutEndIsNone) {
    EXPECT_TRUE(Bitmap::decode(greyJpeg(18), 8, 256));
    EXPECT_FALSE(Bitmap::decode(greyJpeg(400), 8, 256));
    EXPECT_TRUE(Bitmap::decode(greyJpeg(400), 8)) << "a small one may take its time";
    EXPECT_FALSE(Bitmap::decode(greyJpeg(1), 8, 64)) << "all of it is unpacked first";
    auto arithmetic = greyJpeg(1);
    // The opening marker takes 2 bytes and the quantization table 69, so the frame marker starts
    // at 71 and 72 holds its kind: 0xca means progressive with arithmetic coding.
    arithmetic[72] = 0xca;
    EXPECT_FALSE(Bitmap::decode(arithmetic)) << "its code makes much work with few bytes";

    auto second = greyJpeg(1);
    constexpr std::uint8_t head[] = {0xff, 0xc0, 0, 11, 8, 0, 8, 0, 8, 1, 1, 0x11, 0};
    // The single byte of scan data before the end marker gives way to a baseline head of the same
    // size. If that head counted, 64 pixels would seem to fit the limit of 64.
    second.insert(second.erase(second.end() - 3), std::begin(head), std::end(head));
    EXPECT_FALSE(Bitmap::decode(second, 8, 64)) << "a second head says nothing about the first";

    auto hidden = greyJpeg(400);
    constexpr std::uint8_t restarts[] = {0xff, 0xdd, 0, 4, 0, 1}, noLength[] = {0xff, 2, 0xff, 0xff};
    hidden[77] = 16;  // the height
    // Byte 139 lies right behind the first scan. Taken for a length, 0xffff would jump over all
    // the other scans, but here it is only filling before the next marker. This insertion comes
    // before the one at 2, which moves everything behind it by 6 bytes.
    hidden.insert(hidden.begin() + 139, std::begin(noLength), std::end(noLength));
    hidden.insert(hidden.begin() + 2, std::begin(restarts), std::end(restarts));
    EXPECT_FALSE(Bitmap::decode(hidden, 8, 512)) << "what has no length hides nothing";
}

void addPart(std::vector<std::uint8_t>& jpeg, const std::string& part) {
    // The length counts its own two bytes but not the marker. Its upper byte is fixed at 0, so a
    // part may have at most 253 bytes. The last part added stands first in the file.
    const std::string head = std::string("\xff\xe1\0", 3) + static_cast<char>(part.size() + 2) + part;
    jpeg.insert(jpeg.begin() + 2, head.begin(), head.end());
}

/// Adds what a phone writes about a photo: how it was held, in the byte order 'I' or 'M', and a small preview image.
void addHeld(std::vector<std::uint8_t>& jpeg, char order, int held) {
    using namespace std::string_literals;
    const auto number = [order](int bytes, int value) {
        std::string text;
        for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> 8 * (order == 'I' ? i : bytes - 1 - i));
        return text;
    };
    // A directory of two entries: a filler, then tag 0x112, the orientation, as one 16-bit value.
    // The closing bytes look like the start of a scan, so a reader must pass the part by its
    // length.
    addPart(jpeg, "Exif\0\0"s + order + order + number(2, 42) + number(4, 8) + number(2, 2) + std::string(12, '\1') +
                      number(2, 0x112) + number(2, 3) + number(4, 1) + number(2, held) +
                      "\0\0\0\0\0\0\xff\xda\xff\xda"s);
}

TEST(BitmapTest, APhotoStandsUprightHoweverTheCameraWasHeld) {
    Bitmap picture{32, 16, std::vector<std::uint8_t>(32 * 16 * 4, 200)};
    for (int y = 0; y < 8; ++y) std::fill_n(picture.at(0, y), 16 * 4, 0);
    for (const char order : {'I', 'M'})
        for (int held = 1; held <= 8; ++held) {
            SCOPED_TRACE(fmt::format("{}{}", order, held));
            auto file = picture.jpeg();
            addHeld(file, order, held);
            auto seen = Bitmap::decode(file, 32, 32 * 16);
            ASSERT_TRUE(seen);
            EXPECT_EQ(seen->width, held > 4 ? 16 : 32);
            // The dark corner, clockwise from the upper left.
            const int corner = (held - 1) % 4, right = corner == 1 || corner == 2, below = corner > 1;
            // The middle of the dark quarter. For 6, right is 1 and below is 0, so in 16 × 32
            // pixels it is 4 * 3 = 12 across and 8 * 1 = 8 down. JPEG is lossy, hence the margin
            // up to 50.
            EXPECT_LT(*seen->at(seen->width / 4 * (1 + 2 * right), seen->height / 4 * (1 + 2 * below)), 50);
        }
}

TEST(BitmapTest, OnlyTheFirstPartAboutTheCameraSaysHowItWasHeld) {
    auto file = Bitmap{32, 16, std::vector<std::uint8_t>(32 * 16 * 4, 200)}.jpeg();
    addPart(file, "about something else");
    addHeld(file, 'M', 6);
    addPart(file, "about something else");
    EXPECT_EQ(Bitmap::decode(file)->width, 16);
    // 0 is no valid orientation, but its part now stands before the one with 6 and settles the
    // matter, so nothing is turned.
    addHeld(file, 'M', 0);
    EXPECT_EQ(Bitmap::decode(file)->width, 32);
}

TEST(BitmapTest, PartsTurnsAndScales) {
    Bitmap bitmap = corners();
    EXPECT_EQ(bitmap.part(2, 1, 5, 5).pixels, std::vector<std::uint8_t>({90, 90, 90, 255}));
    Bitmap turned = bitmap.turned(1);
    EXPECT_EQ(std::pair(turned.width, turned.height), std::pair(2, 3));
    // A positive turn is clockwise: (0, 0) goes to the upper right, (1, 0), and (2, 1) goes to (0,
    // 2).
    EXPECT_EQ(turned.at(1, 0)[0], 10);
    EXPECT_EQ(turned.at(0, 2)[0], 90);
    EXPECT_EQ(turned.turned(-1).pixels, bitmap.pixels);
    Bitmap half{4, 1, {0, 0, 0, 255, 0, 0, 0, 255, 200, 200, 200, 0, 200, 200, 200, 0}};
    half = half.scaled(2, 1);
    EXPECT_EQ(half.at(0, 0)[0], 0);  // transparent pixels add no colour
    EXPECT_GT(half.at(0, 0)[3], half.at(1, 0)[3]);
}

TEST(SpritesTest, AreFoundWithoutRegardToCaseWithTheirSizeAndBorders) {
    const auto sprite = engine::sprites::find("KIT/Panel");
    ASSERT_TRUE(sprite);
    EXPECT_EQ(sprite->name, "kit/panel");
    EXPECT_GT(sprite->size.x, sprite->border.x + sprite->border.z);
    EXPECT_GT(sprite->border.x, 0);
    EXPECT_FALSE(engine::sprites::find("kit/nothing"));
    EXPECT_THAT(engine::sprites::names("kit"), testing::Contains("kit/panel"));
    // The sprite's part of the texture holds its pixels.
    const auto disc = engine::sprites::find("kit/disc");
    Bitmap whole = disc->texture->bitmap();
    const engine::Vec2 middle = disc->part.center();
    // The part counts y from the bottom and the bitmap counts rows from the top, so y is
    // subtracted from the height.
    EXPECT_EQ(whole.at(static_cast<int>(middle.x), whole.height - static_cast<int>(middle.y))[3], 255);
}

}  // namespace
