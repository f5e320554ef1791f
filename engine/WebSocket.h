#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/Tracked.h"

namespace engine {

/// A WebSocket connection as a browser has it, plus pings, a proxy and socket options. Its listener is called on the
/// main loop. After close() or another open(), nothing more comes from the old connection.
class WebSocket : public Tracked {
public:
    enum class State { Closed, Connecting, Open };
    class Listener {
    public:
        virtual ~Listener() = default;
        virtual void socketOpened(WebSocket& socket) = 0;
        virtual void socketMessage(WebSocket& socket, std::string_view data, bool binary) = 0;
        /// The server has closed the connection in order; `code` is 1000 to 4999.
        virtual void socketClosed(WebSocket& socket, int code, const std::string& reason) = 0;
        virtual void socketFailed(WebSocket& socket, const std::string& error) = 0;
    };

    explicit WebSocket(Listener& listener);
    ~WebSocket() override;

    double connectTimeout = 5;  // seconds for each answer on the way to an open connection; 0: none
    double pingInterval = 0;    // seconds; four unanswered pings are a failure; 0: no pings
    std::string proxy;
    bool noDelay = true;

    /// Opens a ws or wss address, and closes the connection there was. The listener hears of the outcome later, never
    /// inside this call.
    void open(const std::string& url);
    /// Closes the connection at once, without calling the listener. If it was open, the server still gets `code` and
    /// `reason`.
    void close(int code = 1000, std::string_view reason = {});
    /// Returns false if there is no open connection, or if the server has long stopped reading.
    bool send(std::string_view data, bool binary = true);
    State state() const;

private:
    struct Connection;
    Listener& listener_;
    std::unique_ptr<Connection> connection_;
};

}  // namespace engine
