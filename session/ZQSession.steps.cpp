// The steps of paths that open, keep and close the session and its WebSocket.
#include "session/ZQSession.h"
#include "app/ZQApplication.h"
#include "core/Secrets.h"
#include "core/ZQCommon.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "core/ZQStateMachine2.h"
#include "services/ZQWebBridge.h"
#include "session/ZQSocketPack.h"

namespace ZQ::Modules::Session {
namespace {
constexpr std::int64_t errorConnection = ZQError::errorSessionConnection;
}

// Gives up unless conditionWork() lets the step run, as the steps below do. conditionDone() can
// run the following steps before it returns, so the members are set ahead of it. If the session is
// open already, the step is simply done.
bool ZQSession::sessionOpen() {
    if (!m_state->conditionWork("ctSessionOpen")) return false;
    if (!m_open) {
        if (!start(20)) {
            logMsg("start updates failed");
            return false;
        }
        cleanRequests();  // drops what was asked while nobody was logged on
        // From here on, connectionLost() and sessionClose() treat the session as open. m_valid
        // stays false until sessionReady() sets it.
        m_open = true;
        m_valid = false;
    }
    return m_state->conditionDone("ctSessionOpen");
}

bool ZQSession::sessionCreate() {
    if (!m_state->conditionWork("ctSessionCreate")) return false;
    logMsg(fmt::format("create ok for user {}", m_user));
    const auto* app = ZQApplication::app();
    tokenQuery();
    linkQuickQuery(app->code());
    linkGcidQuery(app->code(), app->gcId());
    eventSend(eventCreate, this);
    return m_state->conditionDone("ctSessionCreate");
}

/// conditionDone() runs the rest of the path and calls handlers, which may have closed the session again.
bool ZQSession::sessionReady() {
    if (!m_state->conditionWork("ctSessionReady")) return false;
    const bool registered = m_state->conditionIsDone("ctRegisterQuery");
    std::string kind = registered ? "velmaro" : "logon";
    // There is no break, so the last name whose query is done wins: with both ctLogonQuickQuery
    // and ctLogonSessionQuery done, kind ends as "session". If none is done, the default from
    // above stays.
    for (const char* name : {"Guest", "Velmaro", "Quick", "Gamecenter", "External", "Session", "Last"})
        if (m_state->conditionIsDone(fmt::format("ctLogon{}Query", name)))
            kind = static_cast<char>(std::tolower(*name)) + std::string(name + 1);
    m_pingTime = ZQCommon::now();
    m_state->conditionDone("ctSessionReady");
    // If a handler closed the session meanwhile, it must not be marked valid or announced as open.
    if (!isActive() || !m_open) return false;
    m_valid = true;
    logMsg(fmt::format("ready for user {}", m_user));
    // Emptied before the events go out, so a location is announced at most once, and one that a
    // handler stores meanwhile is kept for later.
    const std::string location = std::exchange(m_location, {});
    eventSend(eventOpen, this);
    if (!location.empty() && m_valid) eventSend(eventLocation, location);
    track("app", "enter");
    if (!ZQApplication::app()->isWeb()) return true;
    auto* web = ZQApplication::app()->webBridge();
    registered ? web->jsRegisterUser(m_user, m_key, kind) : web->jsLogonUser(m_user, m_key, kind);
    return true;
}

bool ZQSession::sessionRestore() {
    if (!m_state->conditionWork("ctSessionRestore")) return false;
    logMsg(fmt::format("restore ok for user {}", m_user));
    eventSend("/event/session/restore", this);
    track("connection", "restore");
    // The server hasn't announced what changed while the connection was down.
    balanceQuery();
    statusQuery();
    return m_state->conditionDone("ctSessionRestore");
}

bool ZQSession::sessionSleep() {
    if (!m_state->conditionWork("ctSessionSleep")) return false;
    logMsg(fmt::format("sleep ok for user {}", m_user));
    stop();
    clean();
    // Set before the event, so a handler of eventSleep can read it. sessionWake() puts it back to
    // 0 before its own event.
    m_sleepTime = ZQCommon::now();
    eventSend(eventSleep, this);
    track("app", "sleep");
    return m_state->conditionDone("ctSessionSleep");
}

bool ZQSession::sessionWake() {
    if (!m_state->conditionWork("ctSessionWake")) return false;
    logMsg(fmt::format("wake ok for user {}", m_user));
    m_sleepTime = 0;
    eventSend(eventWake, this);
    track("app", "wake");
    return m_state->conditionDone("ctSessionWake");
}

bool ZQSession::sessionShutdown() {
    return m_state->conditionWork("ctSessionShutdown") && m_state->conditionDone("ctSessionShutdown");
}

bool ZQSession::sessionLost() {
    return m_state->conditionWork("ctSessionLost") && m_state->conditionDone("ctSessionLost");
}

// A session that isn't open has nothing to clear, yet the step still counts as done, so the path
// can go on.
bool ZQSession::sessionClose() {
    if (!m_state->conditionWork("ctSessionClose")) return false;
    if (m_open) clear();
    return m_state->conditionDone("ctSessionClose");
}

// Creates the socket object and signs up for its events; the connection itself is made by
// socketConnect(). A socket that still exists makes the step fail, so socketClose() has to run
// first.
bool ZQSession::socketOpen() {
    if (!m_state->conditionWork("ctSocketOpen")) return false;
    if (!m_socket) {
        m_socket = std::make_shared<ZQSocketPack>();
        if (m_socket->create()) {
            eventSign(ZQSocketPack::eventConnect, &ZQSession::onSocketConnect);
            eventSign(ZQSocketPack::eventDisconnect, &ZQSession::onSocketDisconnect);
            eventSign(ZQSocketPack::eventLost, &ZQSession::onSocketLost);
            logMsg("socket open ok");
            return m_state->conditionDone("ctSocketOpen");
        }
    }
    m_state->conditionFail("ctSocketOpen", errorConnection);
    return false;
}

bool ZQSession::socketConnect() {
    if (!m_state->conditionWork("ctSocketConnect")) return false;
    // A client that wakes or takes over a session needs the proxy that knows it. Others try another proxy each time.
    if (!m_state->pathIsRun("ptWake") && !m_state->pathIsRun("ptLogonSession")) proxySelect();
    logMsg(fmt::format("socket connect to '{}' try...", secrets::hideAddress(proxyUrlSock())), "green");
    eventSend("/event/session/socket/connect/try", this);
    // True means only that the attempt has begun. The condition stays at work until
    // onSocketConnect() settles it; a refusal right here fails it at once.
    if (m_socket && m_socket->connect(proxyUrlSock())) return true;
    eventSend("/event/session/socket/connect", this, errorConnection);
    m_state->conditionFail("ctSocketConnect", errorConnection);
    return false;
}

bool ZQSession::socketDisconnect() {
    if (!m_state->conditionWork("ctSocketDisconnect")) return false;
    logMsg("socket disconnected");
    eventSend("/event/session/socket/disconnect", this, errorConnection);
    track("connection", "disconnect");
    return m_state->conditionDone("ctSocketDisconnect");
}

// Tries again on the existing socket object, without choosing a proxy here. As in socketConnect(),
// a true result leaves the condition at work for onSocketConnect().
bool ZQSession::socketReconnect() {
    if (!m_state->conditionWork("ctSocketReconnect")) return false;
    logMsg("socket reconnect try...");
    clean();
    eventSend("/event/session/socket/reconnect/try", this);
    if (m_socket && m_socket->reconnect()) return true;
    logMsg("socket reconnect failed");
    eventSend("/event/session/socket/reconnect", this, errorConnection);
    m_state->conditionFail("ctSocketReconnect", errorConnection);
    return false;
}

bool ZQSession::socketClose() {
    if (!m_state->conditionWork("ctSocketClose")) return false;
    // m_socket is emptied before destroy(), so events that the dying socket may still send fail
    // isOwn() and can't start connectionLost(). Without a socket the step succeeds too.
    if (const auto socket = std::exchange(m_socket, nullptr)) socket->destroy();
    logMsg("socket close ok");
    eventSend("/event/session/socket/close", this);
    return m_state->conditionDone("ctSocketClose");
}

// An event from a socket that was closed or replaced may still arrive. Comparing its address with
// the current socket filters it out.
bool ZQSession::isOwn(const ZQEvent& e) const {
    return m_socket && e.m_data.as<ZQSocketPack>() == m_socket.get();
}

void ZQSession::onSocketConnect(ZQEvent& e) {
    if (!isOwn(e)) return;
    // The event doesn't tell a connect from a reconnect; the condition at work does. If neither is
    // at work, no step waits for the result and it is dropped.
    const bool first = m_state->conditionIsWork("ctSocketConnect");
    const char* condition = first ? "ctSocketConnect" : "ctSocketReconnect";
    if (!m_state->conditionIsWork(condition)) return;
    const std::string what = first ? "connect" : "reconnect";
    const std::string event = "/event/session/socket/" + what;
    if (e.isError()) {
        logMsg(fmt::format("socket {} failed, error={}", what, e.m_error));
        eventSend(event, this, errorConnection);
        m_state->conditionFail(condition, errorConnection);
        return;
    }
    logMsg(fmt::format("socket {} ok", what));
    eventSend(event, this);
    m_state->conditionDone(condition);
    track("connection", what);  // not earlier: the next step may drop what is under way
}

/// The server has closed the socket properly.
void ZQSession::onSocketDisconnect(ZQEvent& e) {
    if (!isOwn(e)) return;
    logMsg("socket disconnect");
    connectionLost();
}

void ZQSession::onSocketLost(ZQEvent& e) {
    if (!isOwn(e)) return;
    logMsg("socket connection lost");
    connectionLost();
}

/// First handles what the server sent before the connection broke: it may be the reason. A wake, a reconnect or a
/// logout that was under way is tried again while its path has time.
void ZQSession::connectionLost() {
    // Holding the pointer keeps the old socket alive, so a new one can't get the same address and
    // confuse the comparison below. Callbacks run on delivery may close the session or replace the
    // socket; then there is nothing left to recover.
    const auto socket = m_socket;
    receive();
    deliver(m_srvRequestReady, m_srvRequest);
    if (!m_open || socket != m_socket) return;
    // An active session hands the loss to the path ptDisconnect. If it isn't active, or that path
    // can't begin, the path under way has to step back instead.
    if (isActive() && m_state->pathBegin("ptDisconnect")) return;
    cleanRequests();
    // ptShutdown goes back to asking for the logout, ptWake to the connect step, and any other
    // path to the reconnect.
    const char* again = m_state->pathIsRun("ptShutdown") ? "ctLogoutQuery"
                        : m_state->pathIsRun("ptWake")   ? "ctSocketConnect"
                                                         : "ctSocketReconnect";
    if (!m_state->pathBack(again)) lost(3);
}

}  // namespace ZQ::Modules::Session
