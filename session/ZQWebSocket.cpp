/*
 * Runs one connection at a time over the engine's socket and queues its binary messages until
 * read() takes them. The socket's callbacks change m_state at once, but the owner learns of it
 * through delayed events that notify() marks with the connection's number. Failures and closures
 * from the other side go through end(), which keeps unread messages; disconnect() and lost() go
 * through clean(), which drops them. A new connect() needs stateNone, which both ways restore.
 */
#include "session/ZQWebSocket.h"

#include "core/ZQEvent.h"

namespace ZQ::Common::Sockets {
namespace {

constexpr double pingInterval = 2;
constexpr int normalClosure = 1000;
constexpr std::pair<int, const char*> closeNames[] = {
    {normalClosure, "NormalClosure"}, {1001, "GoingAway"},         {1002, "ProtocolError"}, {1004, "Reserved"},
    {1005, "NoStatusCode"},           {1006, "ClosedAbnormally"},  {1007, "DataError"},     {1008, "PolicyError"},
    {1009, "TooBigMessage"},          {1010, "ExtensionExpected"}, {1011, "WrongRequest"},  {1015, "TLSHandshakeError"},
};

}  // namespace

bool ZQSocketData::load(std::string_view bytes, std::int32_t length, bool end) {
    // A length beyond the end is cut to what is there. With "abcd", length 2 and `end`, the result
    // is "ab" and a zero byte.
    if (bytes.empty() || length < 1) return false;
    m_data = std::string(bytes.substr(0, static_cast<std::size_t>(length)));
    if (end) *m_data += '\0';
    return true;
}

bool ZQSocketData::loadBytes(std::string_view bytes) {
    // Even an empty text becomes one zero byte, so it counts as complete and can be written.
    m_data = std::string(bytes) + '\0';
    return true;
}

bool ZQWebSocket::onCreate() {
    if (!ZQObject::onCreate()) return false;
    eventUnsignAll();
    return true;
}

void ZQWebSocket::onDestroy() {
    disconnect();
    ZQObject::onDestroy();
}

ZQSocketDataPtr ZQWebSocket::makeReadData(std::string_view bytes, std::int32_t length) {
    auto data = std::make_shared<ZQSocketData>();
    return data->load(bytes, length, false) ? data : nullptr;
}

ZQSocketDataPtr ZQWebSocket::makeWriteData(std::string_view bytes, std::int32_t length) {
    auto data = std::make_shared<ZQSocketData>();
    return data->load(bytes, length, true) ? data : nullptr;
}

bool ZQWebSocket::connect(const std::string& host) {
    logMsg("connect...", "blue");
    if (host.empty() || m_state != stateNone) {
        logMsg(host.empty() ? "connect failed: invalid host" : "connect failed: busy", "blue");
        return false;
    }
    m_host = host;
    m_error = errorNone;
    m_state = stateConnecting;
    m_readQueue.clear();
    // Raised before opening, so that each event of this connection carries the new number.
    ++m_connection;
    m_socket.pingInterval = pingInterval;
    m_socket.open(host);
    return true;
}

bool ZQWebSocket::reconnect() {
    logMsg("try to reconnect " + m_host, "blue");
    // Before the first connect() the address is empty, and this returns false.
    return connect(std::string(m_host));
}

void ZQWebSocket::notify(const char* event) {
    // The number is stored now, not at delivery: a connect() in between must not make an old event
    // look new.
    if (const auto e = eventDelay(event, this, m_error)) e->m_info = m_connection;
}

void ZQWebSocket::end(std::int64_t error) {
    // Read before the state is reset, because it decides which event is sent.
    const bool opened = m_state == stateConnected;
    m_socket.close();
    m_state = stateNone;
    m_error = error;
    notify(opened ? eventDisconnect : eventConnect);
}

void ZQWebSocket::disconnect() {
    if (m_state == stateNone) return;
    logMsg("disconnect...", "blue");
    // clean() resets the error, but the event should still carry it.
    const std::int64_t error = m_error;
    clean();
    m_error = error;
    logMsg("disconnected ok", "blue");
    notify(eventDisconnect);
}

void ZQWebSocket::lost() {
    if (m_state == stateNone) return;
    logMsg("lost...", "blue");
    clean();
    m_error = errorUnknown;
    logMsg("lost ok", "blue");
    notify(eventDisconnect);
}

void ZQWebSocket::clean() {
    m_socket.close();
    m_readQueue.clear();
    m_state = stateNone;
    m_error = errorNone;
    logMsg("cleaned ok", "blue");
}

ZQSocketDataPtr ZQWebSocket::read() {
    ZQSocketDataPtr data;
    if (isRead()) {
        data = std::move(m_readQueue.front());
        m_readQueue.pop_front();
    }
    // Called even if the queue was empty, so an override has to expect null.
    onRead(data);
    return data;
}

void ZQWebSocket::write(const ZQSocketDataPtr& data) {
    // Runs before the checks: an override also sees data that is not sent afterwards.
    onWrite(data);
    if (m_state != stateConnected || !data || !data->complete()) return;
    if (m_socket.send(*data->m_data)) return;
    logMsg("write error - the other side has stopped reading", "blue");
    end(errorUnknown);
}

void ZQWebSocket::socketOpened(engine::WebSocket&) {
    m_error = errorNone;
    m_state = stateConnected;
    logMsg("connect ok", "blue");
    notify(eventConnect);
}

/// Logs only the size: a message may begin in the middle of a secret. ZQSocketPack logs the text of whole packs.
void ZQWebSocket::socketMessage(engine::WebSocket&, std::string_view bytes, bool binary) {
    // Text messages are ignored; only binary ones carry data here.
    if (!binary) return;
    if (auto data = makeReadData(bytes, static_cast<std::int32_t>(bytes.size()))) {
        logMsg(fmt::format("read {}b", bytes.size()), "yellow");
        m_readQueue.push_back(std::move(data));
    } else {
        logMsg("read error - an empty message");
        // An empty message ends the connection with an error, while the messages queued before it
        // stay readable.
        end(errorUnknown);
    }
}

void ZQWebSocket::socketClosed(engine::WebSocket&, int code, const std::string& reason) {
    for (const auto& [known, name] : closeNames)
        if (known == code) logMsg(fmt::format("disconnect - {} - '{}'", name, reason));
    // Code 1000 counts as a normal end only once the connection was open. While connecting, it
    // gives eventConnect with errorUnknown; code 1006 on an open connection gives eventDisconnect
    // with errorUnknown.
    end(m_state == stateConnected && code == normalClosure ? m_error : errorUnknown);
}

void ZQWebSocket::socketFailed(engine::WebSocket&, const std::string& error) {
    logMsg(fmt::format("{} - '{}'", m_state == stateConnected ? "error" : "connect failed", error), "blue");
    end(errorUnknown);
}

}  // namespace ZQ::Common::Sockets
