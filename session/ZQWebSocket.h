#pragma once
#include <deque>

#include "core/ZQObject.h"
#include "engine/WebSocket.h"

namespace ZQ::Common::Sockets {

/// The bytes of one message.
class ZQSocketData : public ZQObject {
public:
    /// Copies the first `length` bytes, and adds a zero byte if `end`. Returns false if there are none, and copies
    /// nothing.
    virtual bool load(std::string_view bytes, std::int32_t length, bool end);
    /// Copies all bytes and adds a zero byte.
    virtual bool loadBytes(std::string_view bytes);
    virtual bool complete() const { return m_data.has_value(); }

    std::optional<std::string> m_data;
    engine::Value m_object;
};
using ZQSocketDataPtr = std::shared_ptr<ZQSocketData>;

/// Opens WebSocket connections, one after the other. Received messages wait in a queue. Opening and closing are
/// reported as events at the event bus's next update, with this object as data and the connection's number as info.
class ZQWebSocket : public ZQObject, private engine::WebSocket::Listener {
public:
    static constexpr const char* eventConnect = "/event/socket/connect";
    static constexpr const char* eventDisconnect = "/event/socket/disconnect";
    static constexpr std::int64_t errorNone = 0, errorUnknown = 1;
    static constexpr std::int32_t stateNone = 0, stateConnecting = 2, stateConnected = 3;

    ZQWebSocket() : m_socket(*this) {}
    bool onCreate() override;
    void onDestroy() override;

    virtual ZQSocketDataPtr makeReadData(std::string_view bytes, std::int32_t length);
    virtual ZQSocketDataPtr makeWriteData(std::string_view bytes, std::int32_t length);
    virtual void onRead(const ZQSocketDataPtr& data) {}
    virtual void onWrite(const ZQSocketDataPtr& data) {}

    const std::string& host() const { return m_host; }
    std::int32_t state() const { return m_state; }
    /// How many connections there have been. The number tells late events of earlier connections from new ones.
    std::int64_t connection() const { return m_connection; }
    /// Begins to connect. False if that isn't possible; else the result comes as an event.
    bool connect(const std::string& host);
    bool reconnect();
    /// disconnect(), lost() and clean() drop messages that weren't read yet. If the other side closes, they are kept.
    void disconnect();
    void lost();
    /// Sends no event.
    void clean();

    ZQSocketDataPtr read();
    bool isRead() const { return !m_readQueue.empty(); }
    void write(const ZQSocketDataPtr& data);

    bool isConnect() const { return m_state == stateConnected; }
    bool isAlive() const { return isConnect(); }
    bool isConnecting() const { return m_state == stateConnecting; }
    bool isDisconnect() const { return m_state == stateNone; }
    bool isError() const { return m_error != errorNone; }
    bool isLost() const { return isDisconnect() && isError(); }

    std::int32_t m_state = stateNone;
    engine::WebSocket m_socket;
    std::deque<ZQSocketDataPtr> m_readQueue;
    std::string m_host;
    std::int64_t m_error = errorNone;

private:
    void socketOpened(engine::WebSocket& socket) override;
    void socketMessage(engine::WebSocket& socket, std::string_view data, bool binary) override;
    void socketClosed(engine::WebSocket& socket, int code, const std::string& reason) override;
    void socketFailed(engine::WebSocket& socket, const std::string& error) override;
    void notify(const char* event);
    /// Closes the socket. Sends eventDisconnect if it was open, else eventConnect with the error.
    void end(std::int64_t error);

    std::int64_t m_connection = 0;
};

}  // namespace ZQ::Common::Sockets

using ZQ::Common::Sockets::ZQSocketData;
using ZQ::Common::Sockets::ZQSocketDataPtr;
using ZQ::Common::Sockets::ZQWebSocket;
