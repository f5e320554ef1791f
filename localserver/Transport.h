#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>

namespace localserver {

using SocketId = std::uint64_t;
using RequestId = std::uint64_t;

struct HttpRequest {
    RequestId id = 0;
    std::string method;
    std::string path;
    std::string query;
    std::map<std::string, std::string> headers;  // names in lower case
    std::string body;
    bool secure = false;

    std::string header(const std::string& name) const;
};

struct HttpAnswer {
    int status = 200;
    std::string type = "text/xml; charset=utf-8";
    std::string body;
    std::optional<std::size_t> cutAt = {};  // the connection breaks after this many bytes of the body
};

struct Certificate {
    std::string pem;
    std::string key;
};

/// A new self-signed certificate for this machine.
Certificate makeCertificate();

/// HTTP and WebSocket, plain and over TLS, all on one port of this machine. It runs only inside poll() and wait() and
/// knows nothing of what it carries.
class Transport {
public:
    struct Handler {
        virtual ~Handler() = default;
        virtual void onRequest(HttpRequest request) = 0;  // answered now or later through answer()
        virtual bool lets(const std::string& path) = 0;   // whether a socket may open; else it gets an HTTP answer
        virtual void onOpen(SocketId socket, const std::string& path) = 0;
        virtual void onMessage(SocketId socket, std::string bytes) = 0;
        virtual void onClose(SocketId socket) = 0;
    };

    Transport(Handler& handler, int port, const Certificate& certificate);
    ~Transport();

    int port() const;
    bool poll();  // whether anything happened
    void wait(int milliseconds);

    void answer(RequestId request, HttpAnswer answer);
    void send(SocketId socket, std::string bytes);
    void close(SocketId socket, int code);  // after everything that was sent
    void drop(SocketId socket);             // at once, without a close frame

private:
    struct Inner;
    std::unique_ptr<Inner> inner_;
};

}  // namespace localserver
