/*
 * Drives an image through downloads, uploads, shrinking, turning and reading a file, mostly
 * against a local server. The fixture sets the answer for a path, keeps the requests that come in,
 * and makes callbacks that write the error into a Listener. A test starts a request, lets
 * house.until() run until the Listener has heard, and then looks at the image. Pictures from
 * numbered() show by their pixel values which part of them has arrived where.
 */
#include "services/ZQImage.h"

#include <random>

#include "app/ZQVRoot.h"
#include "engine/Clock.h"
#include "engine/Sprite.h"
#include "localserver/Server.h"
#include "tests/support/Online.h"
#include "tests/support/TinyServer.h"

namespace {

/// Each pixel's red value tells its place: 16 × row + column, with rows from the top.
engine::Bitmap numbered(int width, int height) {
    // Filling with 255 makes the pixels opaque. Only the red bytes are overwritten below.
    engine::Bitmap bitmap{width, height, std::vector<std::uint8_t>(static_cast<std::size_t>(width * height * 4), 255)};
    // The numbers differ up to 16 columns and 16 rows. Column 16 of row 0 would get the same
    // number as column 0 of row 1.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) *bitmap.at(x, y) = static_cast<std::uint8_t>(16 * y + x);
    return bitmap;
}
std::string png(const engine::Bitmap& bitmap) {
    const auto bytes = bitmap.png();
    return {bytes.begin(), bytes.end()};
}

struct Listener : engine::Tracked {
    // Errors are added to a list, so a test can tell two reports from one, and no report from the
    // error 0.
    void hear(ZQEvent& e) { errors.push_back(e.m_error); }
    std::vector<std::int64_t> errors;
};

struct ZQImageTest : Client {
    void page(const std::string& path, int status, std::string body) {
        // The handler copies status and body, because page() has returned long before a request
        // comes, and reaches the list of requests through this. Calling page() again for the same
        // path replaces its answer.
        house.server().onHttp(path, [=, this](const localserver::HttpRequest& request) {
            sent.push_back(request);
            return localserver::HttpAnswer{status, "image/png", body, {}};
        });
    }
    std::string address(const std::string& path) { return house.server().address() + path; }
    ZQCallbackPtr notify(Listener& who) { return zqCallback(&who, &Listener::hear); }

    std::vector<localserver::HttpRequest> sent;
    std::shared_ptr<ZQImage> image = ZQImage::imageEmpty();
    Listener first, second;
    // Until this time, the server in HasTimeForAnUploadByItsLength keeps silent.
    engine::Clock::Time answers{};
};

TEST_F(ZQImageTest, DownloadsForTheLatestCallerOnly) {
    page("/good", 200, png(numbered(3, 2)));
    page("/gone", 404, png(numbered(3, 2)));
    page("/page", 200, "<html/>");
    image->fromHttp(address("/gone"), notify(first));
    // This takes the image over while the first download is still under way. The first listener
    // must have heard nothing even at the end of the test.
    image->fromHttp(address("/good"), notify(second));
    ASSERT_TRUE(house.until([&] { return !second.errors.empty(); }));
    EXPECT_EQ(second.errors, std::vector<std::int64_t>{0});
    EXPECT_EQ(image->image()->width(), 3);
    page("/huge", 200, png({3000, 1500, std::vector<std::uint8_t>(3000 * 1500 * 4, 255)}));
    image->fromHttp(address("/huge"), nullptr);
    // There is no callback to wait for. The image may still be the old one, 3 wide, or be empty
    // for a while, so the condition waits out both.
    ASSERT_TRUE(house.until([&] { return image->image() && image->image()->width() > 3; }));
    EXPECT_EQ(image->image()->width(), 1024);
    // The first has a good picture with the status 404, the second the status 200 without a
    // picture. So the status and the contents must each be enough to fail, and the picture from
    // before must go.
    for (const char* path : {"/gone", "/page"}) {
        second.errors.clear();
        image->fromHttp(address(path), notify(second));
        ASSERT_TRUE(house.until([&] { return !second.errors.empty(); }));
        EXPECT_EQ(second.errors, std::vector<std::int64_t>{1}) << path;
        EXPECT_FALSE(image->image()) << path;
    }
    EXPECT_TRUE(first.errors.empty());
}

TEST_F(ZQImageTest, DownloadsOverASlowConnection) {
    std::string picture = png(numbered(3, 2));
    picture = fmt::format("HTTP/1.1 200 OK\r\nContent-Length: {}\r\n\r\n", picture.size()) + picture;
    // This sent hides the fixture's list of requests. It counts the bytes handed to the peer, and
    // come is how far the test allows it to go.
    std::size_t sent = 0, come = 0;
    TinyServer server([&](TinyServer::Peer& peer) {
        if (peer.in.empty()) return;
        peer.out += picture.substr(sent, come - sent);
        sent = come;
    });
    image->fromHttp(server.url(), notify(first));
    for (int part = 1; part <= 5; ++part) {
        // Dividing last makes the fifth part end exactly at the size. With size / 5 * part, the
        // remainder would be lost.
        come = picture.size() * part / 5;
        ASSERT_TRUE(server.until([&] { return sent == come; }));
        // Five pauses of 25 s make 125 s in all. A limit on the whole download that is shorter
        // than this would end it, though bytes keep coming.
        engine::Clock::advance(std::chrono::seconds(25));
    }
    ASSERT_TRUE(house.until([&] { return !first.errors.empty(); }));
    EXPECT_EQ(first.errors, std::vector<std::int64_t>{0});
}

TEST_F(ZQImageTest, LoadsOnceWhatManyShow) {
    page("/stock", 200, png(numbered(3, 2)));
    auto other = ZQImage::imageEmpty(), third = ZQImage::imageEmpty();
    image->fromHttpShared(address("/stock"), notify(first));
    other->fromHttpShared(address("/stock"), notify(second));
    image = nullptr;  // the first caller is gone
    ASSERT_TRUE(house.until([&] { return !second.errors.empty(); }));
    EXPECT_TRUE(first.errors.empty());
    third->fromHttpShared(address("/stock"), notify(second));
    // There is no wait before this check: other still holds the texture, so the callback runs
    // inside fromHttpShared.
    EXPECT_EQ(second.errors, (std::vector<std::int64_t>{0, 0}));
    EXPECT_EQ(third->image(), other->image());
    EXPECT_EQ(sent.size(), 1u);

    // With the last holder gone, the next call has to ask the server again, and gets the 404 set
    // here instead of the old texture.
    other = third = nullptr;  // no image holds the texture any more
    page("/stock", 404, "");
    other = ZQImage::imageEmpty();
    other->fromHttpShared(address("/stock"), notify(second));
    ASSERT_TRUE(house.until([&] { return second.errors.size() == 3; }));
    EXPECT_EQ(second.errors.back(), 1);
}

TEST_F(ZQImageTest, SendsTheSquareInTheMiddleAsAForm) {
    page("/upload", 200, R"(<ok id="12" url="a.png"/>)");
    image->imageSet(std::make_shared<engine::Texture>(numbered(7, 5)));
    ASSERT_TRUE(image->toHttp(address("/upload?key=secret"), notify(first), true));
    // One upload is still running, so another is refused, and its callback isn't called.
    EXPECT_FALSE(image->toHttp(address("/upload"), notify(second), false));
    ASSERT_TRUE(house.until([&] { return !first.errors.empty(); }));
    EXPECT_TRUE(second.errors.empty());
    EXPECT_EQ(image->id(), 12);
    EXPECT_EQ(image->url(), "a.png");

    ASSERT_EQ(sent.size(), 1u);
    const std::string& body = sent[0].body;
    const std::string boundary = "--L013BBYERYAYPSRISMGVUONLCFV";
    // The two dashes stand before the boundary in the body but don't belong to its name, so
    // substr(2) drops them.
    EXPECT_EQ(sent[0].header("content-type"), "multipart/form-data; boundary=" + boundary.substr(2));
    EXPECT_TRUE(
        body.starts_with("\r\n" + boundary + "\r\nContent-Disposition: form-data; name=\"Filedata\"; filename=\""));
    // The picture lies between the empty line that ends the part's head and the closing boundary.
    // If that boundary is missing, end is npos, and std::min below keeps the view inside the body.
    const std::size_t begin = body.find("\r\n\r\n") + 4, end = body.find("\r\n" + boundary + "--\r\n");
    const auto picture = engine::Bitmap::decode(
        {reinterpret_cast<const std::uint8_t*>(body.data()) + begin, std::min(end, body.size()) - begin});
    ASSERT_TRUE(picture);
    // The shorter side is 5, but the square's side is 4. Columns 1 to 4 of the seven are in it:
    // one is left out on the left, two on the right.
    EXPECT_EQ(picture->width, 4);
    EXPECT_EQ(picture->height, 4);
    EXPECT_EQ(picture->pixels[0], 16 + 1);  // row 1, column 1: the lowest row is in the square, the highest is not
}

TEST_F(ZQImageTest, ReportsAnUploadsResult) {
    image->imageSet(std::make_shared<engine::Texture>(numbered(2, 2)));
    struct Case {
        int status;
        const char* answer;
        std::int64_t error;
    };
    // With the status 200 the tree decides: an error gives its code, or 1 if it has none, and
    // "done" is a success. A body that is no tree and the status 500 give 1 as well.
    for (const Case& c : {Case{200, R"(<error code="7"/>)", 7},
                          {200, "<error/>", 1},
                          {200, "<done/>", 0},
                          {200, "no tree", 1},
                          {500, "<html/>", 1}}) {
        page("/upload", c.status, c.answer);
        first.errors.clear();
        ASSERT_TRUE(image->toHttp(address("/upload"), notify(first), false));
        ASSERT_TRUE(house.until([&] { return !first.errors.empty(); }));
        EXPECT_EQ(first.errors[0], c.error) << c.answer;
    }
}

/// A photo that takes 130 s at 64 kbit/s arrives. A tiny one, which should arrive at once, times out.
TEST_F(ZQImageTest, HasTimeForAnUploadByItsLength) {
    TinyServer server([&](TinyServer::Peer& peer) {
        if (engine::Clock::elapsed() < answers || peer.request().empty()) return;
        peer.out = "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\n<ok/>";
    });
    std::minstd_rand noise(1);  // noise, which no format makes shorter
    for (const int side : {512, 2}) {
        engine::Bitmap photo = {side, side, std::vector<std::uint8_t>(static_cast<std::size_t>(side * side * 4), 255)};
        for (std::uint8_t& byte : photo.pixels) byte = static_cast<std::uint8_t>(noise() >> 8);
        image->imageSet(std::make_shared<engine::Texture>(std::move(photo)));
        answers = engine::Clock::elapsed() + std::chrono::seconds(150);
        first.errors.clear();
        ASSERT_TRUE(image->toHttp(server.url(), notify(first), false));
        ASSERT_TRUE(server.until([&] { return server.accepted > 0; }));
        // After three steps 120 s have passed and the server is still silent. The fourth makes it
        // 160 s, past the 150 s, so only an upload that is still waiting then gets the answer.
        for (int part = 0; part < 4; ++part) {
            engine::Clock::advance(std::chrono::seconds(40));
            house.frame();
        }
        // The comma runs a frame of the client in each round of the server and then gives the
        // condition.
        ASSERT_TRUE(server.until([&] { return house.frame(), !first.errors.empty(); }));
        // The comparison gives 1, the error expected for the tiny photo, and 0 for the large one.
        EXPECT_EQ(first.errors[0], side == 2) << side;
    }
}

TEST_F(ZQImageTest, ShrinksOverSeveralFrames) {
    page("/wide", 200, png({400, 200, std::vector<std::uint8_t>(400 * 200 * 4, 200)}));
    image->fromHttp(address("/wide"), nullptr);
    ASSERT_TRUE(house.until([&] { return image->image() != nullptr; }));
    const auto before = image->image();
    image->m_imgSize = {20, 10};
    ZQApplication::root()->run(image->downscaleImage());
    house.frame();
    // After a single frame the old texture is still shown. It is replaced only when the smaller
    // one is complete.
    EXPECT_EQ(image->image(), before);
    house.run(1);
    const int height = image->image()->height();
    EXPECT_TRUE(height >= 10 && height <= 60) << height;  // depends on the kind of device
    EXPECT_EQ(image->image()->width(), 2 * height);
    const auto& pixels = image->image()->bitmap().pixels;
    // Averaging equal values gives the same value, so anything but 200 would mean a wrong weight
    // or a byte read from elsewhere.
    EXPECT_EQ(pixels, std::vector<std::uint8_t>(pixels.size(), 200));
}

TEST_F(ZQImageTest, TurnsClockwiseAndReadsFiles) {
    image->imageSet(std::make_shared<engine::Texture>(numbered(3, 2)));
    image->rotate();
    EXPECT_EQ(image->image()->width(), 2);
    // The turned picture is 2 wide and 3 high, so this is the red byte of row 2, column 0.
    EXPECT_EQ(image->image()->bitmap().pixels[(2 * 2 + 0) * 4], 16 + 2);  // lower left: was lower right
    // The result is true although the file is missing. The failure comes through the callback,
    // before the call returns.
    EXPECT_TRUE(image->fromFile("missing.png", notify(first)));
    EXPECT_EQ(first.errors, std::vector<std::int64_t>{1});
    EXPECT_FALSE(image->image());
}

}  // namespace
