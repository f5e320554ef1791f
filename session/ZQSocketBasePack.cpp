/*
 * Keeps the state of one WebSocket channel and turns the socket's events into its own. connect()
 * and reconnect() only begin; the outcome arrives later in onConnect() or onDisconnect(), which
 * onCreate() has to register first. Each update drains the socket's queue through readAll() into
 * onReceive(), which stores the text for receiveStr() and sends eventMessage. m_state decides what
 * a closed connection means: a planned reconnect, a loss or a normal end.
 */
#include "session/ZQSocketBasePack.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "session/ZQWebSocket.h"

namespace ZQ::Common::Sockets {

ZQSocketBasePack::ZQSocketBasePack() : m_socket(std::make_shared<ZQWebSocket>()) {}

bool ZQSocketBasePack::onCreate() {
    if (!ZQObjectUpdate::onCreate() || !m_socket->create()) return false;
    eventUnsignAll();
    eventSign(ZQWebSocket::eventConnect, &ZQSocketBasePack::onConnect);
    eventSign(ZQWebSocket::eventDisconnect, &ZQSocketBasePack::onDisconnect);
    return true;
}

void ZQSocketBasePack::onDestroy() {
    disconnect();
    m_socket->destroy();
    ZQObjectUpdate::onDestroy();
}

bool ZQSocketBasePack::connect(const std::string& url) {
    if (!isIdle()) return false;
    m_state = stateConnect;
    m_error = errorNone;
    logMsg("try to connect...");
    // The socket refuses to connect unless it is closed. The disconnect event this causes keeps
    // the old connection's number, so isOwn() drops it once connect() has raised the number.
    m_socket->disconnect();
    if (m_socket->connect(url)) return true;
    m_error = errorUnknown;
    m_state = stateLost;
    logMsg("connect error");
    return false;
}

bool ZQSocketBasePack::reconnect() {
    if (!isIdle()) return false;
    logMsg("try to reconnect...");
    m_state = stateReconnect;
    m_error = errorNone;
    if (!m_socket->isDisconnect()) {
        logMsg("reconnect failed");
        m_socket->disconnect();  // its disconnect event opens the connection again
        return true;
    }
    if (m_socket->reconnect()) return true;
    m_error = errorUnknown;
    m_state = stateLost;
    logMsg("reconnect error");
    return false;
}

void ZQSocketBasePack::disconnect() {
    m_error = errorNone;
    m_state = stateDisconnect;
    logMsg("disconnect...");
    if (m_socket->isConnect()) m_socket->disconnect();
}

void ZQSocketBasePack::lost() {
    logMsg("looks like connection lost");
    m_state = stateLost;
    m_error = errorUnknown;
    // The socket reports this closing later. onDisconnect() then finds stateLost and sends
    // eventLost.
    m_socket->lost();
}

void ZQSocketBasePack::clean() {
    m_error = errorNone;
    m_request.clear();
    m_response.clear();
    m_state = stateNone;
    stop();
    m_queue.clear();
}

bool ZQSocketBasePack::sendStr(const std::string& text) {
    if (!m_socket->isConnect()) return false;
    m_request = text;
    logMsg("pack sent -\n" + text);
    const auto data = std::make_shared<ZQSocketData>();
    data->loadBytes(text);
    // If the socket can't take the bytes it closes, and the failure comes as a disconnect event.
    // True therefore doesn't mean that the text was sent.
    m_socket->write(data);
    return true;
}

std::string ZQSocketBasePack::receiveStr() {
    std::string text = m_queue.front().as<std::string>("");
    m_queue.pop_front();
    return text;
}

bool ZQSocketBasePack::isConnect() const {
    return m_socket->isConnect();
}

bool ZQSocketBasePack::isRead() const {
    return m_socket->isRead();
}

bool ZQSocketBasePack::isOwn(const ZQEvent& e) const {
    // The number matters as much as the pointer: after a second connect() it is 2, and a late
    // event that carries 1 is ignored.
    return e.m_data.as<ZQWebSocket>() == m_socket.get() && e.m_info == engine::Value(m_socket->connection());
}

void ZQSocketBasePack::connected(const ZQEvent& e, std::int64_t updatePeriod) {
    m_error = e.isError() ? errorUnknown : errorNone;
    m_state = e.isError() ? stateLost : stateConnect;
    logMsg(e.isError() ? "connect/reconnect error" : "connect ok");
    if (e.isOk()) {
        start(updatePeriod);
        // Half a pack from an earlier connection must not run into the first bytes of this one.
        m_response.clear();
        m_queue.clear();
    }
    const auto self = weak_from_this().lock();  // a handler may release this object
    eventSend(eventConnect, this, m_error);
}

void ZQSocketBasePack::onConnect(ZQEvent& e) {
    if (isOwn(e)) connected(e, 200);
}

void ZQSocketBasePack::onDisconnect(ZQEvent& e) {
    if (!isOwn(e)) return;
    const auto self = weak_from_this().lock();  // a handler may release this object
    readAll();                                  // what the other side sent before it closed
    if (m_state == stateReconnect) {
        m_error = errorNone;
        m_state = stateConnect;
        logMsg("connection close, reconnect...");
        if (m_socket->reconnect()) return;
        logMsg("connection reconnect failed");
        m_state = stateLost;
    }
    // Also reached if readAll() above met a broken pack and called lost(). The socket was closed
    // already and sends no further event, so the loss is reported here.
    if (m_state == stateLost) {
        logMsg("connection close");
        m_error = errorUnknown;
        eventSend(eventLost, this, e.m_error);
        return;
    }
    logMsg("connection lost");
    m_state = stateDisconnect;
    m_error = e.isError() ? errorUnknown : errorNone;
    // A close with code 1000 carries no error and gives eventDisconnect, as does our own
    // disconnect(). Other closures give eventLost.
    eventSend(e.isError() ? eventLost : eventDisconnect, this, e.m_error);
}

void ZQSocketBasePack::onUpdate(std::int64_t) {
    if (m_socket->isConnect()) readAll();
}

void ZQSocketBasePack::readAll() {
    // isRead() is asked again each round because a message's handler may disconnect, which empties
    // the queue.
    while (m_socket->isRead())
        if (const auto data = m_socket->read()) onReceive(*data->m_data);
}

void ZQSocketBasePack::onReceive(std::string_view bytes) {
    const std::string text = ZQCommon::bytesToString(bytes);
    m_queue.emplace_back(text);
    logMsg("Pack received:" + text);
    eventSend(eventMessage, this, m_error);
}

}  // namespace ZQ::Common::Sockets
