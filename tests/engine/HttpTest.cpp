/*
 * Sends HTTP requests and opens web sockets, mostly to small servers on this machine whose
 * handlers decide what is answered, when, and whether at all. The tests then wait with until() or
 * networkUntil() for a condition, and check states, callbacks and the number of connections.
 * getaddrinfo() and getifaddrs() are defined here for the whole program, so that a test can make a
 * look-up slow, give a name two addresses or change the addresses this machine appears to have.
 * Variables set by the tests steer these two functions, and other names go to the real ones.
 */
#include "engine/Http.h"

#include <arpa/inet.h>
#include <dlfcn.h>
#include <ifaddrs.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <unistd.h>

#include <atomic>
#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <set>
#include <thread>

#include "engine/Clock.h"
#include "engine/WebSocket.h"
#include "engine/World.h"
#include "tests/support/TinyServer.h"

namespace {

constexpr std::chrono::milliseconds lookUp(500);  // how long looking up "two.test" takes, a name with two addresses

/// Looking up "slow.test" takes until the test sets `released`, or 20 seconds.
struct SlowName {
    // Look-ups run in other threads than the test, so the fields below are read and written under
    // this lock.
    std::mutex mutex;
    std::condition_variable changed;
    // Look-ups begun and look-ups ended. The difference is the number still blocked.
    int asked = 0, answered = 0;
    bool released = false;
} slowName;

// Set before a request is sent and reset only after it is done, so it does not change during a
// look-up.
const char* ownIpv6 = nullptr;          // the only address that this machine seems to have; null: its real ones
std::atomic<int> addressesAskedFor{0};  // address family asked for when "kind" or "kind.test" was last looked up

}  // namespace

// A function of the program itself goes before the one of the C library, so the network code calls
// this one. RTLD_NEXT finds the library's version, which answers unless a test has set `ownIpv6`.
extern "C" int getifaddrs(ifaddrs** all) {
    static const auto real = reinterpret_cast<decltype(&getifaddrs)>(dlsym(RTLD_NEXT, "getifaddrs"));
    if (!ownIpv6) return real(all);
    struct Own {
        ifaddrs entry;
        sockaddr_in6 address;
    };
    // The entry comes first in a single block, so freeing the entry frees the address too. The
    // zeros matter: `ifa_next` is null, which ends the list after this entry.
    auto* own = static_cast<Own*>(std::calloc(1, sizeof(Own)));  // freeifaddrs() frees it
    own->address.sin6_family = AF_INET6;
    inet_pton(AF_INET6, ownIpv6, &own->address.sin6_addr);
    own->entry.ifa_addr = reinterpret_cast<sockaddr*>(&own->address);
    *all = &own->entry;
    return 0;
}

// Chooses by name: "slow.test" blocks, names that begin with "kind" are only noted and then fail,
// "two.test" gets two addresses, and the rest goes to the C library.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** answer) {
    if (name && std::string_view(name) == "slow.test") {
        std::unique_lock lock(slowName.mutex);
        ++slowName.asked;
        slowName.changed.notify_all();
        // Waiting gives up the lock, so several look-ups can block here at the same time. The
        // limit of 20 seconds lets the threads end even if a test fails before it sets `released`.
        slowName.changed.wait_for(lock, std::chrono::seconds(20), [] { return slowName.released; });
        ++slowName.answered;
        slowName.changed.notify_all();
        // Even a released look-up ends in an error, so nobody ever connects to "slow.test".
        return EAI_AGAIN;
    }
    if (name && std::string_view(name).starts_with("kind")) {
        addressesAskedFor = hints->ai_family;
        return EAI_NONAME;
    }
    static const auto real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    // `name` may be null when only a service is looked up.
    if (!name || std::string_view(name) != "two.test") return real(name, service, hints, answer);
    std::this_thread::sleep_for(lookUp);
    for (const char* address : {"127.0.0.2", "127.0.0.1"}) {
        if (const int error = real(address, service, hints, answer)) return error;
        // The next result is written to the end of the list so far, which joins the two. This
        // counts on one entry per numeric address, as hints with a socket type give.
        answer = &(*answer)->ai_next;
    }
    return 0;
}

namespace {

using engine::HttpRequest;
using engine::Network;
using State = HttpRequest::State;

// Counts the answers and can act on each. The count goes up before `then` runs, so a handler can
// tell the first answer from the second. Nothing may follow `then`, because a handler may delete
// this receiver.
struct Receiver : engine::Tracked {
    void onDone(HttpRequest& request) {
        ++calls;
        if (then) then(request);
    }
    int calls = 0;
    std::function<void(HttpRequest&)> then;
};

// Takes no interest in a socket except for its failures.
struct Nobody : engine::WebSocket::Listener {
    void socketOpened(engine::WebSocket&) override {}
    void socketMessage(engine::WebSocket&, std::string_view, bool) override {}
    void socketClosed(engine::WebSocket&, int, const std::string&) override {}
    void socketFailed(engine::WebSocket&, const std::string&) override { ++failures; }
    int failures = 0;
};

// Sends the whole request back as the body, so that a test can read in the answer what the server
// received. An empty request means that there is nothing to answer yet. HEAD gets a length of 5
// but no body, as HTTP demands, and a client that waited for those 5 bytes would hang.
void answerPlainly(TinyServer::Peer& peer) {
    const std::string request = peer.request();
    if (!request.empty())
        peer.out +=
            fmt::format("HTTP/1.1 200 OK\r\nX-Kind: echo\r\nContent-Length: {}\r\n\r\n{}",
                        request.starts_with("HEAD") ? 5 : request.size(), request.starts_with("HEAD") ? "" : request);
}

TEST(HttpTest, SendsWhatItWasGivenAndBringsTheAnswerOnce) {
    TinyServer server(answerPlainly);
    Receiver receiver;
    // The explicit length keeps the zero byte, at which a C string would end: the body is 'a', 0,
    // 'b', 0xff.
    const std::string bytes("a\0b\xff", 4);
    auto post = HttpRequest::make("POST", server.url("http", "/a pack?x=1"));
    // The false length of 99 must not decide how much is sent, as the body has 4 bytes. The header
    // without a value has to arrive all the same.
    post->headers = {{"Content-Type", "text/xml"}, {"X-Empty", ""}, {"Content-Length", "99"}};
    post->body = bytes;
    post->send(&receiver, &Receiver::onDone);
    EXPECT_TRUE(Network::waiting());
    ASSERT_TRUE(server.until([&] { return post->done(); }));
    EXPECT_FALSE(Network::waiting());
    EXPECT_TRUE(post->ok());
    EXPECT_EQ(post->status, 200);
    EXPECT_EQ(post->answerHeaders["x-kind"], "echo");
    // The space in the path is escaped, while the question mark and what follows stay as they are.
    EXPECT_THAT(post->answer, testing::StartsWith("POST /a%20pack?x=1 HTTP/1.1\r\n"));
    EXPECT_THAT(post->answer, testing::HasSubstr("Content-Type: text/xml\r\nX-Empty:\r\n"));
    EXPECT_THAT(post->answer, testing::EndsWith("\r\n\r\n" + bytes));

    for (const char* method : {"GET", "PUT", "HEAD"}) {
        auto request = HttpRequest::make(method, server.url());
        if (*method == 'P') request->body = "new";
        request->send(&receiver, &Receiver::onDone);
        ASSERT_TRUE(server.until([&] { return request->done(); }));
        EXPECT_TRUE(request->ok()) << request->error;
        EXPECT_THAT(request->answer, testing::StartsWith(*method == 'H' ? "" : method));
    }
    // One for the POST and one for each of the three methods, so no answer came twice.
    EXPECT_EQ(receiver.calls, 4);
}

TEST(HttpTest, AsksForPacketsThatPassEverywhere) {
    int largest = 0;
    TinyServer server([&](TinyServer::Peer& peer) {
        socklen_t size = sizeof largest;
        // Read at the server's end, where the limit reflects what the client announced.
        // Connections within one machine would otherwise allow far larger segments.
        getsockopt(peer.socket, IPPROTO_TCP, TCP_MAXSEG, &largest, &size);
        answerPlainly(peer);
    });
    auto request = HttpRequest::make("GET", server.url());
    request->send();
    ASSERT_TRUE(server.until([&] { return request->ok(); }));
    EXPECT_LE(largest, 1220);
}

// Goes through ways to fail and expects the same of each: the right state, one callback that does
// not come from within send(), an error text and an empty answer.
TEST(HttpTest, EveryFailureEndsInItsStateAndCompletesLater) {
    TinyServer server([](TinyServer::Peer& peer) {
        const std::string request = peer.request();
        // Promises 10 bytes and closes after 5. The five that arrived must not be passed on as an
        // answer.
        if (request.starts_with("GET /cut")) peer.out = "HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n12345";
        // One byte more than the `largestAnswer` of 8 that is set below.
        if (request.starts_with("GET /long")) peer.out = "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\n123456789";
        if (request.starts_with("GET /file")) peer.out = "HTTP/1.1 302 Found\r\nLocation: file:///etc/hostname\r\n\r\n";
        // "/silent" stays open without an answer, so only the time limit can end that request.
        if (!request.starts_with("GET /silent") && !request.empty()) peer.close = true;
    });
    std::string closed;
    {
        // This server is gone after the block, so nothing listens at its address any more and
        // connecting fails.
        const TinyServer once(answerPlainly);
        closed = once.url();
    }
    const struct {
        std::string url;
        State state;
        double timeout = 10;
    } cases[] = {{closed, State::Failed},
                 {"no address", State::Failed},
                 {"file:///etc/hostname", State::Failed},
                 {server.url("http", "/file"), State::Failed},
                 {server.url("http", "/cut"), State::Failed},
                 {server.url("http", "/long"), State::Failed},
                 {server.url("http", "/silent"), State::TimedOut, 0.02}};
    for (const auto& [url, state, timeout] : cases) {
        Receiver receiver;
        auto request = HttpRequest::make("GET", url);
        request->timeout = timeout;
        request->largestAnswer = 8;
        request->send(&receiver, &Receiver::onDone);
        // Even an address that can be refused at once is reported later, so a caller can finish
        // its own work after send() before the callback runs.
        EXPECT_EQ(receiver.calls, 0) << url;
        ASSERT_TRUE(server.until([&] { return request->done(); })) << url;
        EXPECT_EQ(request->state(), state) << url;
        EXPECT_EQ(receiver.calls, 1) << url;
        EXPECT_FALSE(request->error.empty()) << url;
        EXPECT_EQ(request->answer, "") << url;
    }
}

// The limit covers the whole exchange. "/around" redirects each request after 20 ms, so each step
// is well within the 50 ms, but the third one passes it: 20, 40, 60. "/trickle" sends byte after
// byte without an end. Neither a new step nor new data may start the time again.
TEST(HttpTest, TheTimeOfAnExchangeHoldsWhateverTheHostDoes) {
    using Clock = std::chrono::steady_clock;
    std::optional<Clock::time_point> due;
    bool trickles = false;
    TinyServer server([&](TinyServer::Peer& peer) {
        const std::string request = peer.request();
        // Adds a byte each time the handler runs, once the trickle has begun. It stays on, so
        // "/trickle" has to be the last path.
        if (trickles) peer.out += "x";
        if (request.starts_with("POST /trickle")) {
            peer.out = "HTTP/1.1 200 OK\r\n\r\n";
            trickles = true;
        } else if (!request.empty()) {
            due = Clock::now() + std::chrono::milliseconds(20);
        }
        // The handler also runs when no request has come, which is how the delayed redirect gets
        // sent.
        if (!due || Clock::now() < *due) return;
        due.reset();
        // Status 307 keeps the method and the body, so the client sends its POST again.
        peer.out = "HTTP/1.1 307 Elsewhere\r\nLocation: /further\r\nContent-Length: 0\r\n\r\n";
    });
    for (const char* path : {"/around", "/trickle"}) {
        auto request = HttpRequest::make("POST", server.url("http", path));
        request->body = "report";
        request->timeout = 0.05;
        request->send();
        ASSERT_TRUE(server.until([&] { return request->done(); })) << path;
        EXPECT_EQ(request->state(), State::TimedOut) << path;
    }
}

TEST(HttpTest, MadeTimeCountsToo) {
    TinyServer server([](TinyServer::Peer&) {});
    // Holds the engine's clock, so that the test can let 41 seconds pass without waiting for them.
    engine::Clock::hold();
    auto request = HttpRequest::make("GET", server.url());
    request->send();
    // Lets the request begin at the held time, before the clock moves.
    Network::poll();
    engine::Clock::advance(std::chrono::seconds(39));
    Network::poll();
    // The usual limit lies between 39 and 41 seconds, and it is noticed only when the network is
    // polled.
    EXPECT_FALSE(request->done());
    engine::Clock::advance(std::chrono::seconds(2));
    Network::poll();
    EXPECT_EQ(request->state(), State::TimedOut);
}

// With one request at a time, "/a" goes out and the others queue. "/e" is sent a frame later and
// so overtakes those that wait, while "/c" and "/d" of the same frame keep their order, and "/b"
// is aborted before its turn. That makes "aecd".
TEST(HttpTest, LimitsParallelRequestsLatestFirst) {
    Receiver receiver;
    std::string asked;
    std::set<TinyServer::Peer*> waiting;
    bool silent = true;
    TinyServer server([&](TinyServer::Peer& peer) {
        if (const std::string request = peer.request(); !request.empty()) {
            // In "GET /a" the letter of the path is at place 5.
            asked += request.at(5);
            waiting.insert(&peer);
        }
        // Requests that came during the silence are answered later, so their peers are remembered.
        // Erasing a peer makes sure that it gets one answer per request.
        if (!silent && waiting.erase(&peer)) peer.out = "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n";
    });
    std::vector<std::shared_ptr<HttpRequest>> requests;
    for (const char* path : {"/a", "/b", "/c", "/d", "/e"}) {
        if (*(path + 1) == 'e') engine::world().frame(0);
        requests.push_back(HttpRequest::make("GET", server.url("http", path)));
        requests.back()->atOnce = 1;
        requests.back()->send(&receiver, &Receiver::onDone);
    }
    requests[1]->abort();
    // "/a" must have arrived before the server begins to answer, so that the order of the rest is
    // settled in the queue.
    ASSERT_TRUE(server.until([&] { return !asked.empty(); }));
    silent = false;
    ASSERT_TRUE(server.until([&] { return receiver.calls == 4; }));
    EXPECT_EQ(asked, "aecd");
    // Each request waited for the one before it, so a single connection served all four.
    EXPECT_EQ(server.accepted, 1);
}

TEST(HttpTest, AnUnansweredRequestDelaysOthersBriefly) {
    Receiver receiver;
    std::string asked;
    TinyServer server([&](TinyServer::Peer& peer) {
        const std::string request = peer.request();
        if (request.empty()) return;
        asked += request.at(5);
        // "/a" never gets an answer, so it keeps its place until its `idleTimeout` of one second
        // at the latest. After that "/b" and "/c" must still be sent.
        if (asked.back() != 'a') peer.out = "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n";
    });
    std::vector<std::shared_ptr<HttpRequest>> requests;
    for (const char* path : {"/a", "/b", "/c"}) {
        requests.push_back(HttpRequest::make("GET", server.url("http", path)));
        requests.back()->atOnce = 1;
        requests.back()->idleTimeout = 1;
        requests.back()->send(&receiver, &Receiver::onDone);
    }
    // The third call is the one that reports the failure of "/a".
    EXPECT_TRUE(server.until([&] { return receiver.calls == 3; }));
    EXPECT_EQ(asked, "abc");
    EXPECT_EQ(requests[0]->state(), State::TimedOut);
}

TEST(HttpTest, ConnectionsThatWentSilentAreNotUsedAgain) {
    std::set<const TinyServer::Peer*> open, silent;
    TinyServer server([&](TinyServer::Peer& peer) {
        open.insert(&peer);
        if (!silent.contains(&peer)) answerPlainly(peer);
    });
    auto one = HttpRequest::make("GET", server.url()), other = HttpRequest::make("GET", server.url());
    const auto done = [&] { return one->done() && other->done(); };
    // Both are under way at once, so two connections are opened and stay open afterwards.
    one->send();
    other->send();
    ASSERT_TRUE(server.until(done));
    ASSERT_EQ(open.size(), 2u);
    // A copy: connections opened later are not in it and do get answers.
    silent = open;
    one->timeout = other->timeout = 0.05;
    one->send();
    ASSERT_TRUE(server.until(done));
    EXPECT_EQ(one->state(), State::TimedOut);
    // Both old connections are silent now, so this request can succeed only over a new one. The
    // time-out of `one` has to count against the connection of `other` as well.
    other->timeout = 10;
    other->idleTimeout = 2;
    other->send();
    ASSERT_TRUE(server.until(done));
    EXPECT_TRUE(other->ok());
}

// An open connection may be closed by the server just as a request goes out, and then the client
// cannot know whether a POST was carried out. One marked as a question can be repeated without
// harm, so it may use the open connection, while others get a new one.
TEST(HttpTest, OnlyQuestionsGoOverAConnectionThatIsOpen) {
    TinyServer server(answerPlainly);
    const auto post = [&](bool question) {
        auto request = HttpRequest::make("POST", server.url());
        request->body = "who was here last?";
        request->question = question;
        request->send();
        return server.until([&] { return request->ok(); });
    };
    ASSERT_TRUE(post(true) && post(true));
    EXPECT_EQ(server.accepted, 1);
    ASSERT_TRUE(post(false));
    // The connection of the two questions was still open, yet the last POST did not use it.
    EXPECT_EQ(server.accepted, 2);
}

TEST(HttpTest, NoAnswerFollowsAnAbortOrADeadReceiver) {
    TinyServer server(answerPlainly);
    Receiver receiver;
    auto aborted = HttpRequest::make("GET", server.url()), kept = HttpRequest::make("GET", server.url()),
         other = HttpRequest::make("GET", server.url());
    aborted->send(&receiver, &Receiver::onDone);
    aborted->abort();
    // The pointer is gone at the end of this line, and the request with it, so its receiver must
    // hear nothing.
    HttpRequest::make("GET", server.url())->send(&receiver, &Receiver::onDone);  // nothing keeps this request

    auto dying = std::make_unique<Receiver>();
    // Runs inside the callback of `kept` and takes away both the request and the receiver that are
    // in use. The network code must not touch either of them after the handler returns.
    dying->then = [&](HttpRequest&) {
        other->abort();  // its answer may be there already
        kept.reset();
        dying.reset();
    };
    kept->send(dying.get(), &Receiver::onDone);
    other->send(&receiver, &Receiver::onDone);
    ASSERT_TRUE(server.until([&] { return !dying; }));
    EXPECT_EQ(other->state(), State::Aborted);

    auto orphan = HttpRequest::make("GET", server.url());
    {
        // The receiver dies before the answer comes. The request still has to reach its end, only
        // without a callback.
        Receiver brief;
        orphan->send(&brief, &Receiver::onDone);
    }
    receiver.then = [&](HttpRequest& request) {
        // `calls` is already 1 when the first answer is handled, so the request is sent once more
        // and the second answer ends it.
        if (receiver.calls == 1) request.send(&receiver, &Receiver::onDone);  // again, from its own handler
    };
    auto again = HttpRequest::make("GET", server.url());
    again->send(&receiver, &Receiver::onDone);
    // The two calls are both from `again`. One from the aborted or the dropped request would spoil
    // the count.
    ASSERT_TRUE(server.until([&] { return orphan->done() && receiver.calls == 2; }));
    EXPECT_TRUE(again->ok());
    EXPECT_EQ(aborted->state(), State::Aborted);
}

TEST(HttpTest, AnAbortDoesNotWaitForTheLookUpOfAName) {
    Nobody nobody;
    auto request = HttpRequest::make("GET", "http://slow.test/"), late = HttpRequest::make("GET", "http://slow.test/");
    // `connectTimeout` includes the look-up of the name, here and for the web socket. Otherwise
    // both would wait until the name is released.
    late->connectTimeout = 0.2;
    request->send();
    late->send();
    engine::WebSocket socket(nobody);
    socket.connectTimeout = 0.2;
    socket.open("ws://slow.test/");
    // All three look-ups must have begun, or the abort could come before there is one to wait for.
    ASSERT_TRUE(networkUntil([&] {
        const std::lock_guard lock(slowName.mutex);
        return slowName.asked == 3;
    }));
    request->abort();
    EXPECT_TRUE(networkUntil([&] { return late->done() && nobody.failures == 1; }));
    EXPECT_EQ(late->state(), State::TimedOut);

    std::unique_lock lock(slowName.mutex);
    // None of the look-ups has ended, so the abort and both time-outs came while they were still
    // blocked.
    EXPECT_EQ(slowName.answered, 0);
    slowName.released = true;
    slowName.changed.notify_all();
    // The threads of the look-ups still use `slowName`, so the test lets them finish before it
    // ends.
    slowName.changed.wait(lock, [] { return slowName.answered == 3; });
}

TEST(HttpTest, OnlyWhoHasAnIpv6AddressAsksForOthers) {
    // Sends one request while this machine seems to have only the address `own`, and returns the
    // error text.
    const auto ask = [](const char* own, const char* url) {
        ownIpv6 = own;
        auto request = HttpRequest::make("GET", url);
        request->send();
        EXPECT_TRUE(networkUntil([&] { return request->done(); }));
        ownIpv6 = nullptr;
        return request->error;
    };
    const int ipv6 = socket(AF_INET6, SOCK_DGRAM, 0);  // fails if the kernel has no IPv6
    setenv("http_proxy", "", 1);                       // an empty value: no proxy
    // The loopback address ::1 and the link-local fe80::7 lead nowhere beyond the machine or its
    // link, so IPv4 alone is asked for. With fd66::7 both kinds are, provided that the kernel has
    // IPv6.
    for (const auto& [own, kind] : {std::pair("::1", AF_INET), std::pair("fe80::7", AF_INET),
                                    std::pair("fd66::7", ipv6 < 0 ? AF_INET : AF_UNSPEC)}) {
        ask(own, "http://kind.test/");
        EXPECT_EQ(addressesAskedFor, kind) << own;
    }
    // Such an address needs no look-up, so the rule for names must not keep it from being tried.
    // The error names it, which shows that it was.
    EXPECT_THAT(ask("::1", "http://[::1]:1/"), testing::HasSubstr("::1"));  // an IPv6 address itself is tried
    ask("::1", "http://kind/");  // a name without a dot may be this machine's
    EXPECT_EQ(addressesAskedFor, ipv6 < 0 ? AF_INET : AF_UNSPEC);
    close(ipv6);
}

TEST(HttpTest, AWebSocketGoesOnToTheNextAddressOfItsName) {
    TinyServer server([](TinyServer::Peer&) {});
    const std::string port = server.url().substr(17);
    // At the first address the queue of connections is full, so the next client gets no answer.
    sockaddr_in address{AF_INET, htons(static_cast<std::uint16_t>(std::stoi(port))), {inet_addr("127.0.0.2")}, {}};
    const int silent = socket(AF_INET, SOCK_STREAM, 0), first = socket(AF_INET, SOCK_STREAM, 0);
    ASSERT_EQ(bind(silent, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    ASSERT_EQ(listen(silent, 0), 0);
    ASSERT_EQ(connect(first, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    Nobody nobody;
    engine::WebSocket socket(nobody);
    // If the first try fails for lack of time, the second has four times as much. At least 500 +
    // 450 = 950 ms must pass in the first, and 500 + 1800 = 2300 ms in the second; 450 instead of
    // 500 leaves a margin for timers.
    for (const int patience : {1, 4}) {  // a busy machine gets more time
        socket.connectTimeout = patience;
        const auto begun = std::chrono::steady_clock::now();
        socket.open("ws://two.test:" + port);
        server.until([&] { return server.accepted || nobody.failures; });
        if (server.accepted) {
            // The first address got half of `connectTimeout`, not counting the look-up.
            EXPECT_GE(std::chrono::steady_clock::now() - begun, lookUp + std::chrono::milliseconds(450 * patience));
            break;
        }
        nobody.failures = 0;
    }
    EXPECT_EQ(server.accepted, 1);
    close(first);
    close(silent);
}

// The order counts: the server is refused first, and accepted only after trust() has been given
// the file.
TEST(HttpTest, OnlyTrustedCertificatesAreAccepted) {
    const std::string file = testing::TempDir() + fmt::format("certificate-{}.pem", getpid());
    TinyServer server(answerPlainly, file);
    const auto ask = [&](const std::string& url) {
        auto request = HttpRequest::make("GET", url);
        request->send();
        EXPECT_TRUE(server.until([&] { return request->done(); }));
        return request->ok();
    };
    EXPECT_FALSE(ask(server.url("https")));
    Network::trust(file);
    EXPECT_TRUE(ask(server.url("https")));
    std::string wrongName = server.url("https");
    // The same port under another name. Trusting a certificate must not make it valid for a name
    // that it does not contain.
    wrongName.replace(wrongName.find("127.0.0.1"), 9, "localhost");
    EXPECT_FALSE(ask(wrongName));
    std::filesystem::remove(file);
}

TEST(HttpTest, AProxyIsAskedInPlaceOfTheServer) {
    TinyServer proxy(answerPlainly);
    auto request = HttpRequest::make("GET", "http://far.test/page");
    request->proxy = proxy.url();
    request->send();
    ASSERT_TRUE(proxy.until([&] { return request->done(); }));
    // A proxy gets the full address in the first line, where a server gets only the path. The host
    // "far.test" need not exist, as the client never connects to it.
    EXPECT_THAT(request->answer, testing::StartsWith("GET http://far.test/page HTTP/1.1"));
}

}  // namespace
