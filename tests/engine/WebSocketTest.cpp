/*
 * Runs a WebSocket client against a TinyServer whose handler speaks the protocol by hand, byte for
 * byte. shakeHands() answers the upgrade request, frame() builds what the server sends, and
 * takeFrame() reads what the client sent. Listener turns each callback into a short string, and
 * the tests wait with until() for such a string and then compare the list. Handlers run again and
 * again for one peer, so they act on what has arrived so far and leave the rest for the next run.
 */
#include "engine/WebSocket.h"

#include <openssl/evp.h>
#include <openssl/sha.h>
#include <unistd.h>

#include <filesystem>
#include <thread>

#include "engine/Http.h"
#include "tests/support/TinyServer.h"

namespace {

using engine::WebSocket;

/// Writes down what it hears.
struct Listener : WebSocket::Listener {
    void socketOpened(WebSocket& socket) override { hear("opened", socket); }
    // Copies the data before hear(), so that `then` can already read `last`. Up to 19 bytes appear
    // in the note itself; 300000 bytes of binary data become "binary:long".
    void socketMessage(WebSocket& socket, std::string_view data, bool binary) override {
        last = data;
        hear(fmt::format("{}:{}", binary ? "binary" : "text", data.size() < 20 ? data : "long"), socket);
    }
    void socketClosed(WebSocket& socket, int code, const std::string& reason) override {
        hear(fmt::format("closed:{}:{}", code, reason), socket);
    }
    void socketFailed(WebSocket& socket, const std::string& error) override { hear("failed:" + error, socket); }
    // Notes the event first and calls `then` last, because `then` may destroy the socket. Nothing
    // here may touch `socket` after that call.
    void hear(const std::string& what, WebSocket& socket) {
        heard.push_back(what);
        if (then) then(what, socket);
    }
    bool has(std::string_view start) const {
        return std::any_of(heard.begin(), heard.end(), [&](const auto& what) { return what.starts_with(start); });
    }
    std::vector<std::string> heard;
    std::string last;
    std::function<void(const std::string&, WebSocket&)> then;
};

// Builds an unmasked frame, as a server sends it; `head` is the whole first byte. Data under 126
// bytes has its size in the second byte. Longer data has the marker 127 there and then eight bytes
// of size, highest first: 300000 becomes 00 00 00 00 00 04 93 e0.
std::string frame(int head, std::string_view data) {
    std::string bytes(1, static_cast<char>(head));
    if (data.size() < 126) {
        bytes += static_cast<char>(data.size());
    } else {
        bytes += '\x7f';
        for (int shift = 56; shift >= 0; shift -= 8) bytes += static_cast<char>(data.size() >> shift);
    }
    return bytes + std::string(data);
}
// The top bit, 0x80, marks the last frame of a message and the low four bits give its kind. So
// 0x01 begins a text that goes on, and 0x80 alone ends it.
constexpr int text = 0x81, binary = 0x82, bye = 0x88, ping = 0x89, pong = 0x8A;

/// Takes a whole frame that the client has sent. Returns its first byte and its data, unmasked; nothing while it is
/// incomplete.
std::optional<std::pair<int, std::string>> takeFrame(std::string& in) {
    // Reads 0 beyond the end, so the header can be worked out before it is known to be complete.
    const auto byte = [&](std::size_t i) { return i < in.size() ? static_cast<unsigned char>(in[i]) : 0u; };
    std::size_t size = byte(1) & 127, head = 2;
    const std::size_t more = size == 127 ? 8 : size == 126 ? 2 : 0;
    // 126 and 127 are markers and not sizes, so the sum of the following bytes has to start at
    // zero.
    if (more) size = 0;
    for (std::size_t i = 0; i < more; ++i) size = size << 8 | byte(head++);
    // The four bytes after the size are the mask. A header that was cut short may give too small a
    // size, but `head` already counts all its bytes, so the frame is still found incomplete.
    if (in.size() < head + 4 + size || in.size() < 2) return {};
    std::string data = in.substr(head + 4, size);
    for (std::size_t i = 0; i < size; ++i) data[i] ^= in[head + i % 4];
    const int first = static_cast<int>(byte(0));
    // Removes this frame alone. Callers loop until nothing comes back, as several frames may have
    // arrived together.
    in.erase(0, head + 4 + size);
    return std::pair(first, data);
}

/// Answers the client's handshake, with `more` right behind the answer. Returns whether this call did it.
bool shakeHands(TinyServer::Peer& peer, const std::string& more = {}) {
    const std::string request = peer.request();
    const std::size_t key = request.find("Sec-WebSocket-Key: ");
    if (key == std::string::npos) return false;
    // The header name with its colon and blank has 19 characters, and the key is 16 bytes in
    // Base64, which makes 24.
    const std::string secret = request.substr(key + 19, 24) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    // 20 bytes of digest give 28 characters of Base64, and EVP_EncodeBlock adds a zero byte, which
    // lets `accept` be read as a C string.
    unsigned char digest[20], accept[29];
    SHA1(reinterpret_cast<const unsigned char*>(secret.data()), secret.size(), digest);
    EVP_EncodeBlock(accept, digest, 20);
    peer.out += fmt::format(
        "HTTP/1.1 101 Switching Protocols\r\nupgrade: WebSocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: "
        "{}\r\n\r\n{}",
        reinterpret_cast<const char*>(accept), more);
    return true;
}

TEST(WebSocketTest, ExchangesMessagesHoweverTheyAreCut) {
    std::vector<std::pair<int, std::string>> got;
    // A text in two frames with a ping between them has to arrive as one "hello", and the ping has
    // to be answered meanwhile. The empty binary message counts as a message too.
    std::string parts = frame(0x01, "hel") + frame(ping, "are you there") + frame(0x80, "lo") + frame(binary, "") +
                        frame(binary, std::string(300000, 'x'));
    TinyServer server([&](TinyServer::Peer& peer) {
        shakeHands(peer, frame(text, "first"));
        if (!got.empty() && !parts.empty()) {  // a few bytes a time, then the rest
            peer.out += parts.substr(0, 3);
            parts.erase(0, 3);
            // The small frames take 26 bytes and the header of the large one 10, so `parts` starts
            // with 300036. Twelve slices of three bytes cut through all the headers; the
            // thirteenth leaves 299997, and the rest follows at once.
            if (parts.size() < 300000) peer.out += std::exchange(parts, {});
        }
        while (auto one = takeFrame(peer.in)) got.push_back(*one);
    });
    Listener listener;
    WebSocket socket(listener);
    EXPECT_FALSE(socket.send("too early"));
    socket.open(server.url("ws", "/chat?a=b"));
    EXPECT_EQ(socket.state(), WebSocket::State::Connecting);
    ASSERT_TRUE(server.until([&] { return listener.has("text:first"); }));
    const std::string large(3'000'000, 'y');  // more than a socket takes at once
    EXPECT_TRUE(socket.send("question", false));
    EXPECT_TRUE(socket.send(large));
    EXPECT_TRUE(engine::Network::waiting());
    ASSERT_TRUE(server.until([&] { return listener.has("binary:long") && got.size() == 3; }));
    EXPECT_FALSE(engine::Network::waiting());
    EXPECT_THAT(listener.heard, testing::ElementsAre("opened", "text:first", "text:hello", "binary:", "binary:long"));
    EXPECT_EQ(listener.last.size(), 300000u);
    // The pong carries the ping's data. Its place among the client's own messages depends on
    // timing, so the order is left open.
    EXPECT_THAT(got, testing::UnorderedElementsAre(std::pair(text, std::string("question")), std::pair(binary, large),
                                                   std::pair(0x8a, std::string("are you there"))));
}

TEST(WebSocketTest, ReportsHowAConnectionEnded) {
    // The data of a bye starts with its code, high byte first: 03 e8 is 1000 and 0f a1 is 4001. A
    // bye without data is reported as 1005. The last case announces 127 * 2^32 bytes and must fail
    // on its header alone; its length is given because the literal contains zeros.
    const struct {
        std::string bytes;
        bool cut;
        std::string heard;
    } cases[] = {{frame(text, "last") + frame(bye, "\x03\xe8"), false, "closed:1000:"},
                 {frame(bye, "\x0f\xa1go home"), true, "closed:4001:go home"},
                 {frame(bye, ""), false, "closed:1005:"},
                 {"", true, "failed:the connection was cut"},
                 {frame(0x83, "no such kind"), false, "failed:a broken frame"},
                 {std::string("\x82\x7f\0\0\0\x7f\0\0\0\0too long", 18), false, "failed:a broken frame"}};
    for (const auto& [bytes, cut, heard] : cases) {
        TinyServer server([&](TinyServer::Peer& peer) {
            if (shakeHands(peer, bytes)) peer.close = cut;
        });
        Listener listener;
        WebSocket socket(listener);
        socket.open(server.url("ws"));
        ASSERT_TRUE(server.until([&] { return socket.state() == WebSocket::State::Closed; }))
            << heard << " but " << testing::PrintToString(listener.heard);
        EXPECT_THAT(listener.heard.back(), testing::StartsWith(heard));
        // A message right before the bye still has to be delivered.
        EXPECT_EQ(listener.has("text:last"), bytes.find("last") != std::string::npos);
    }
}

TEST(WebSocketTest, RefusesWhatIsNoHandshakeAndWaitsOnlySoLong) {
    for (const char* answer : {"HTTP/1.1 404 Not Found\r\n\r\n",
                               "HTTP/1.1 101 Hi\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
                               "Sec-WebSocket-Accept: AAAAAAAAAAAAAAAAAAAAAAAAAAA=\r\n\r\n",
                               "HTTP/1.1 101 never ends"}) {
        TinyServer server([&](TinyServer::Peer& peer) {
            if (!peer.request().empty()) peer.out = answer;
        });
        Listener listener;
        WebSocket socket(listener);
        // The answers that end with a line break are complete and must be refused for their
        // content, long before ten seconds are over. The third never completes its headers, so the
        // short timeout has to end it.
        socket.connectTimeout = std::string_view(answer).ends_with("\n") ? 10 : 0.02;
        socket.open(server.url("ws"));
        ASSERT_TRUE(server.until([&] { return !listener.heard.empty(); })) << answer;
        EXPECT_THAT(listener.heard, testing::ElementsAre(testing::StartsWith("failed:")));
        EXPECT_EQ(socket.state(), WebSocket::State::Closed);
    }
    Listener listener;
    WebSocket socket(listener);
    socket.open("ftp://127.0.0.1/");
    // Even an address that can't work is reported later and not from inside open().
    EXPECT_TRUE(listener.heard.empty());
    EXPECT_TRUE(networkUntil([&] { return listener.has("failed:"); }));
}

TEST(WebSocketTest, ASlowConnectionHasTimeForEachStep) {
    using Clock = std::chrono::steady_clock;
    std::chrono::milliseconds slow(600);
    const std::string file = testing::TempDir() + fmt::format("slow-{}.pem", getpid());
    Clock::time_point greeted;
    TinyServer server(
        [&](TinyServer::Peer& peer) {
            // Holds back the handshake until `slow` has passed since `greeted`, which the test
            // sets anew in each try.
            if (peer.in.empty() || Clock::now() - greeted < slow) return;
            shakeHands(peer);
        },
        file);
    engine::Network::trust(file);
    // The connections below have to succeed without the file.
    std::filesystem::remove(file);
    Listener listener;
    WebSocket socket(listener);
    // If the machine stands still for a moment, one try may fail. A busy one gets more time with each try.
    for (int tries = 1; tries <= 6 && !listener.has("opened"); ++tries) {
        // In the first try the limit is 1 second and each delay 0.6. One delay fits and two, 1.2
        // seconds, don't, so the try succeeds only if the time starts again with each step.
        socket.connectTimeout = tries;
        slow = std::chrono::milliseconds(tries * 600);  // two of them take longer than `connectTimeout`
        // Forgets the failure of an earlier try, so that the last check sees one try alone.
        listener.heard.clear();
        socket.open(server.url("wss"));
        engine::Network::poll();
        std::this_thread::sleep_for(slow);  // for TCP's answer
        const auto begun = Clock::now();
        networkUntil([&] { return Clock::now() - begun > slow; });  // the server doesn't answer TLS yet
        greeted = Clock::now();
        ASSERT_TRUE(server.until([&] { return !listener.heard.empty(); }));
    }
    EXPECT_THAT(listener.heard, testing::ElementsAre("opened"));
}

TEST(WebSocketTest, ClosedInOrderAndNothingArrivesLater) {
    std::vector<std::pair<int, std::string>> got;
    bool gone = false;
    TinyServer server([&](TinyServer::Peer& peer) {
        // Both messages leave together, so "two" may already be with the client when the listener
        // closes the socket at "one". It must not be heard, and neither may the server's late text
        // or its bye.
        shakeHands(peer, frame(text, "one") + frame(text, "two"));
        while (auto one = takeFrame(peer.in)) {
            got.push_back(*one);
            peer.out += frame(text, "too late") + frame(bye, one->second);
        }
        gone = gone || peer.gone;
    });
    Listener listener;
    WebSocket socket(listener);
    listener.then = [](const std::string& what, WebSocket& socket) {
        if (what == "text:one") socket.close(1000, "enough");
    };
    socket.open(server.url("ws"));
    ASSERT_TRUE(server.until([&] { return gone; }));
    EXPECT_THAT(listener.heard, testing::ElementsAre("opened", "text:one"));
    // The literal is split because the "e" of "enough" would otherwise be read as part of the hex
    // number.
    EXPECT_THAT(got, testing::ElementsAre(std::pair(bye, std::string("\x03\xe8"
                                                                     "enough"))));
}

TEST(WebSocketTest, AListenerMayDestroyOrReopenItInAnyCall) {
    for (const std::string when : {"opened", "text:hello", "closed:1000:", "failed:"}) {
        for (const bool reopen : {false, true}) {
            int connections = 0;
            TinyServer server([&](TinyServer::Peer& peer) {
                // Without a bye the cut connection counts as a failure; with one it counts as
                // closed.
                if (!shakeHands(peer, frame(text, "hello") + (when == "failed:" ? "" : frame(bye, "\x03\xe8")))) return;
                peer.close = true;
                ++connections;
            });
            Listener listener;
            auto socket = std::make_unique<WebSocket>(listener);
            bool done = false;
            listener.then = [&](const std::string& what, WebSocket&) {
                // Acts once. A reopened socket goes through the same events, and would otherwise
                // be opened again and again.
                if (done || !what.starts_with(when)) return;
                done = true;
                if (reopen)
                    socket->open(server.url("ws"));
                else
                    socket.reset();
            };
            socket->open(server.url("ws"));
            ASSERT_TRUE(server.until([&] { return done && (!reopen || connections == 2); })) << when;
        }
    }
}

TEST(WebSocketTest, PingsNoticeADeadServer) {
    int pings = 0;
    constexpr int answered = 20;
    TinyServer server([&](TinyServer::Peer& peer) {
        // Looks at the bytes before it calls request(), which would take the WebSocket handshake
        // away from shakeHands().
        if (peer.in.starts_with("GET /page") && !peer.request().empty())
            peer.out = "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n";
        shakeHands(peer);
        while (auto one = takeFrame(peer.in))
            if (one->first == ping && ++pings <= answered) peer.out += frame(pong, one->second);
    });
    const auto page = engine::HttpRequest::make("GET", server.url("http", "/page"));
    const auto ask = [&] {
        page->send();
        return server.until([&] { return page->ok(); });
    };
    // Both requests must share one connection. The WebSocket then makes the second, and the
    // request after its failure the third.
    ASSERT_TRUE(ask() && ask());
    EXPECT_EQ(server.accepted, 1);
    Listener listener;
    WebSocket socket(listener);
    socket.pingInterval = 0.001;
    socket.open(server.url("ws"));
    ASSERT_TRUE(server.until([&] { return listener.has("failed:no answer to pings"); }));
    EXPECT_GT(pings, answered);
    // Requests go the same way, so their open connection may be as dead: a new one is opened.
    ASSERT_TRUE(ask());
    EXPECT_EQ(server.accepted, 3);
}

TEST(WebSocketTest, GoesThroughAProxy) {
    std::string asked;
    TinyServer proxy([&](TinyServer::Peer& peer) {
        // The proxy plays the far server as well: once CONNECT is answered, the handshake comes
        // over the same connection. The name far.test therefore never has to be resolved.
        if (peer.in.starts_with("CONNECT")) {
            asked = peer.request();
            peer.out = "HTTP/1.1 200 Go on\r\n\r\n";
        }
        shakeHands(peer, frame(text, "through"));
    });
    Listener listener;
    WebSocket socket(listener);
    socket.proxy = proxy.url();
    socket.open("ws://far.test:81/");
    EXPECT_TRUE(proxy.until([&] { return listener.has("text:through"); }));
    EXPECT_THAT(asked, testing::StartsWith("CONNECT far.test:81 HTTP/1.1"));
}

TEST(WebSocketTest, SpeaksTlsWithTrustedServersOnly) {
    const std::string file = testing::TempDir() + fmt::format("certificate-{}.pem", getpid());
    std::size_t come = 0;
    // Held by pointer, so that the server can vanish in the middle of the test.
    auto tiny = std::make_unique<TinyServer>(
        [&](TinyServer::Peer& peer) {
            shakeHands(peer, frame(text, "secret"));
            while (auto one = takeFrame(peer.in)) come += one->second.size();
        },
        file);
    TinyServer& server = *tiny;
    Listener listener;
    WebSocket socket(listener);
    socket.open(server.url("wss"));
    ASSERT_TRUE(server.until([&] { return listener.has("failed:"); }));
    engine::Network::trust(file);
    // The same socket is opened again after its failure, and now the certificate is known.
    socket.open(server.url("wss"));
    ASSERT_TRUE(server.until([&] { return listener.has("text:secret"); }));
    for (int i = 0; i < 10; ++i) EXPECT_TRUE(socket.send(std::string(500'000, 'z')));
    EXPECT_TRUE(server.until([&] { return come == 5'000'000; }));
    tiny.reset();
    for (int i = 0; i < 10; ++i) socket.send("into a dead connection");  // no signal ends the program
    // Asks for the whole text, since the list already holds a "failed:" from the first try.
    EXPECT_TRUE(networkUntil([&] { return listener.has("failed:the connection was cut"); }));
    std::filesystem::remove(file);
}

}  // namespace
