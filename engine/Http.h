#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/WeakRef.h"

namespace engine {

/// One HTTP exchange. It completes once, on the main loop, and never after abort() or its own end.
class HttpRequest : public Tracked, public std::enable_shared_from_this<HttpRequest> {
public:
    enum class State { New, Running, Finished, Failed, TimedOut, Aborted };

    static std::shared_ptr<HttpRequest> make(std::string method, std::string url);
    ~HttpRequest() override;

    // Before send():
    std::string method, url;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;
    std::string proxy;
    /// Changes nothing at the other side, so it may go over a connection that is open already, where it may arrive
    /// twice. A body without it gets a connection of its own.
    bool question = false;
    /// Seconds; 0: none. Exchanges of the client set their own: "Time limits" in docs/connection.md.
    double connectTimeout = 5, timeout = 40;
    int idleTimeout = 0;                   // seconds without a byte that end it; 0: any number
    std::size_t largestAnswer = 64 << 20;  // a longer one is a failure
    /// For many questions at a time: so many of them run at each host while they come quickly, else half as many. The
    /// others wait for their turn, and all wait for a host that can't be reached, as long as one may take to connect.
    /// What goes silent with a broken line is asked once more. 0: none of this.
    int atOnce = 0;

    template <class T>
    void send(T* receiver, void (T::*completed)(HttpRequest&)) {
        start(receiver, static_cast<Completion>(completed));
    }
    /// For those who look at done() instead.
    void send() { start(nullptr, nullptr); }
    void abort();

    State state() const { return state_; }
    bool done() const { return state_ > State::Running; }
    /// An answer came, whatever its status.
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

/// Moves all HTTP and WebSocket traffic; called at the start of every frame.
class Network {
public:
    static void poll();
    /// A further certificate (PEM file) to trust.
    static void trust(std::string certificateFile);
    /// The machine slept: connections that were kept open may lead nowhere, so what is asked now opens new ones.
    static void distrust();
    /// Something was asked less than two seconds ago and is not answered: made time must not run faster than life.
    static bool waiting();
};

}  // namespace engine
