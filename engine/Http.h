#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/WeakRef.h"

namespace engine {

/// An HTTP request and its answer. After send() the receiver is called once, on the main loop; never after abort(), or
/// once the request is destroyed.
class HttpRequest : public Tracked, public std::enable_shared_from_this<HttpRequest> {
public:
    enum class State { New, Running, Finished, Failed, TimedOut, Aborted };

    static std::shared_ptr<HttpRequest> make(std::string method, std::string url);
    ~HttpRequest() override;

    // Set these before send():
    std::string method, url;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;
    std::string proxy;
    /// Whether the request changes nothing on the server. Then it may use a connection that is already open, over which
    /// it may be sent twice. Without this, everything but a plain GET or HEAD opens a new connection.
    bool question = false;
    /// Time limits in seconds: `connectTimeout` for each step of connecting, `timeout` for the whole exchange (0:
    /// none). The client's exchanges set their own: see "Time limits" in docs/connection.md.
    double connectTimeout = 5, timeout = 40;
    int idleTimeout = 0;                   // seconds without a byte after which it times out; 0: none
    std::size_t largestAnswer = 64 << 20;  // bytes; a longer answer is a failure
    /// For many requests at a time, such as images: how many of them run together. The others wait for their turn,
    /// those of the latest frame first. 0: it runs at once, and isn't counted.
    int atOnce = 0;

    template <class T>
    void send(T* receiver, void (T::*completed)(HttpRequest&)) {
        start(receiver, static_cast<Completion>(completed));
    }
    /// Sends without a receiver, for callers that look at done() instead.
    void send() { start(nullptr, nullptr); }
    void abort();

    State state() const { return state_; }
    bool done() const { return state_ > State::Running; }
    /// Whether an answer came, whatever its status.
    bool ok() const { return state_ == State::Finished; }
    int status = 0;
    std::map<std::string, std::string> answerHeaders;  // names in lower case
    std::string answer;
    std::string error;
    /// How much of the answer has come, 0 to 1; 0 while its length is not known.
    double progress() const;

private:
    using Completion = void (Tracked::*)(HttpRequest&);
    struct Transfer;
    HttpRequest() = default;
    void start(Tracked* receiver, Completion completed);
    void complete(State state, std::string why);

    WeakRef<Tracked> receiver_;
    Completion completed_ = nullptr;
    State state_ = State::New;
    std::unique_ptr<Transfer> transfer_;
};

/// Moves all HTTP and WebSocket traffic. poll() is called at the start of every frame, and while the client is paused.
class Network {
public:
    static void poll();
    /// Also trusts the certificates in a PEM file.
    static void trust(std::string certificateFile);
    /// To be called when open connections may be dead, as after the machine has slept: new requests then open new ones.
    static void distrust();
    /// Whether something was asked in the last two seconds and is still unanswered. Simulated time must not run faster
    /// than real time then.
    static bool waiting();
};

}  // namespace engine
