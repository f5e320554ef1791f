#pragma once
#include <functional>
#include <list>
#include <string>
#include <string_view>

#include "engine/Http.h"

struct ssl_ctx_st;
struct ssl_st;

/// A server inside the test that sends exactly the bytes it is told to. It has a port of this machine, and runs in the
/// test's own loop.
class TinyServer {
public:
    struct Peer {
        std::string in;      // received and not yet taken
        std::string out;     // still to be sent
        bool close = false;  // whether to close the connection once `out` is sent
        bool gone = false;
        int socket = -1;
        ssl_st* tls = nullptr;

        /// Takes a whole HTTP request; empty while it is incomplete.
        std::string request();
    };

    /// With a `certificateFile` the server speaks TLS, and writes its own certificate there.
    explicit TinyServer(std::function<void(Peer&)> handler, const std::string& certificateFile = {});
    ~TinyServer();
    std::string url(std::string_view scheme = "http", std::string_view path = "/") const;

    /// Runs the server and the client's connections until the condition holds. False if it doesn't within ten seconds.
    bool until(const std::function<bool()>& condition);
    int accepted = 0;

private:
    void poll();
    void move(Peer& peer);
    std::function<void(Peer&)> handler_;
    std::list<Peer> peers_;
    ssl_ctx_st* tls_ = nullptr;
    int socket_, port_ = 0;
};

/// The same without a server: runs only the client's connections.
bool networkUntil(const std::function<bool()>& condition);
