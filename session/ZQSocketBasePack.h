#pragma once
#include <deque>

#include "core/ZQObjectUpdate.h"
#include "engine/Value.h"

namespace ZQ::Common::Sockets {

class ZQWebSocket;

/// A channel over one WebSocket: it has its own state, tells its owner of it at once, and hands on what has arrived at
/// each update. This one carries texts.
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

    /// Whether the opening has begun; its outcome comes as the connect event.
    bool connect(const std::string& url);
    /// To the same address.
    bool reconnect();
    void disconnect();
    void close() { disconnect(); }
    void lost();
    void clean();

    bool sendStr(const std::string& text);
    /// The oldest; callers ask hasMessages() first.
    std::string receiveStr();
    bool hasMessages() const { return !m_queue.empty(); }
    bool isConnect() const;
    bool isConnected() const { return m_state == stateConnect; }
    bool error() const { return m_error != errorNone; }
    /// Something has arrived that the next update will hand on.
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
    /// Every channel hears the events of every connection.
    bool isOwn(const ZQEvent& e) const;
    /// Settles an opening, and tells the owner.
    void connected(const ZQEvent& e, std::int64_t updatePeriod);

private:
    bool isIdle() const { return m_state == stateNone || m_state == stateLost || m_state == stateDisconnect; }
    void readAll();
};

}  // namespace ZQ::Common::Sockets

using ZQ::Common::Sockets::ZQSocketBasePack;
