#pragma once
#include <deque>

#include "core/ZQObjectUpdate.h"
#include "engine/Value.h"

namespace ZQ::Common::Sockets {

class ZQWebSocket;

/// A channel over one WebSocket. It sends an event as soon as its state changes, and reads what has arrived at each
/// update. This class carries texts.
class ZQSocketBasePack : public ZQObjectUpdate, public std::enable_shared_from_this<ZQSocketBasePack> {
public:
    static constexpr const char* eventConnect = "/event/socketpack/connect";
    static constexpr const char* eventDisconnect = "/event/socketpack/disconnect";
    static constexpr const char* eventLost = "/event/socketpack/lost";
    static constexpr const char* eventMessage = "/event/socketpack/message";
    static constexpr std::int32_t stateNone = 0;
    static constexpr std::int32_t stateConnect = 1;  // connecting, and then connected
    static constexpr std::int32_t stateBind = 2;
    static constexpr std::int32_t stateRun = 3;
    static constexpr std::int32_t stateLost = 4;
    static constexpr std::int32_t stateDisconnect = 5;
    static constexpr std::int32_t stateReconnect = 6;
    static constexpr std::int32_t errorNone = 0, errorUnknown = 1;

    ZQSocketBasePack();
    bool onCreate() override;
    void onDestroy() override;
    void onUpdate(std::int64_t now) override;

    /// Begins to connect. False if that isn't possible; else the result comes as eventConnect.
    bool connect(const std::string& url);
    /// Connects to the same address again.
    bool reconnect();
    void disconnect();
    void close() { disconnect(); }
    void lost();
    void clean();

    bool sendStr(const std::string& text);
    /// Removes and returns the oldest message. Call it only if hasMessages() is true.
    std::string receiveStr();
    bool hasMessages() const { return !m_queue.empty(); }
    bool isConnect() const;
    bool isConnected() const { return m_state == stateConnect; }
    bool error() const { return m_error != errorNone; }
    /// Whether something has arrived that the next update will read.
    bool isRead() const;

    virtual void onConnect(ZQEvent& e);
    virtual void onDisconnect(ZQEvent& e);
    virtual void onReceive(std::string_view bytes);

    std::deque<engine::Value> m_queue;
    std::string m_request, m_response;
    std::int32_t m_state = stateNone;
    std::shared_ptr<ZQWebSocket> m_socket;
    std::int32_t m_error = errorNone;

protected:
    /// Whether the event is from this channel's present connection: each channel receives the events of all of them.
    bool isOwn(const ZQEvent& e) const;
    /// Stores whether connecting succeeded, and sends eventConnect.
    void connected(const ZQEvent& e, std::int64_t updatePeriod);

private:
    bool isIdle() const { return m_state == stateNone || m_state == stateLost || m_state == stateDisconnect; }
    void readAll();
};

}  // namespace ZQ::Common::Sockets

using ZQ::Common::Sockets::ZQSocketBasePack;
