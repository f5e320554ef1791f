#pragma once
#include <functional>
#include <list>
#include <string>
#include <string_view>

#include "engine/Http.h"

struct ssl_ctx_st;
struct ssl_st;

/// A server inside the test that says exactly the bytes it is told to, on a port of this machine, polled in the test's
/// own loop.
class TinyServer {
public:
    struct Peer {
        std::string in;      // what came and was not taken yet
        std::string out;     // what is still to be sent
        bool close = false;  // once all is sent
        bool gone = false;
        int socket = -1;
        ssl_st* tls = nullptr;

        /// Takes a whole HTTP request, or nothing while it is not there.
        std::string request();
    };

    /// With a certificate of its own, written to `certificateFile`, it speaks TLS.
    explicit TinyServer(std::function<void(Peer&)> handler, const std::string& certificateFile = {});
    ~TinyServer();
    std::string url(std::string_view scheme = "http", std::string_view path = "/") const;

    /// Moves both sides until the condition holds; false when it doesn't in ten seconds.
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

/// Moves the client's side alone.
bool networkUntil(const std::function<bool()>& condition);
