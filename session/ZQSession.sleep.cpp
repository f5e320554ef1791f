// Logging out, going to sleep with the client, and coming back after a sleep or a loss.
#include "session/ZQSession.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "core/ZQStateMachine2.h"

namespace ZQ::Modules::Session {
namespace {
const char* yes(bool value) {
    return value ? "yes" : "no";
}
}  // namespace

void ZQSession::onSleep(ZQEvent&) {
    logMsg("sleep event receved");
    sleep(false, false);
}

void ZQSession::onWake(ZQEvent&) {
    logMsg("wake event receved");
    wake(true, true);
}

void ZQSession::sleep(bool a, bool f) {
    logMsg(fmt::format("sleep active={} foreground={}", yes(a), yes(f)));
    if (a || f || m_state->pathBegin("ptSleep") || !m_state->pathIsRun() || m_state->pathIsRun("ptSleep")) return;
    // A wake or a reconnect under way is given up. It begins again when the client wakes.
    for (const char* path : {"ptWake", "ptReconnect"})
        if (m_state->pathFail(path, ZQError::errorSessionSleepWhileWake) &&
            (m_state->pathBegin("ptSleepContinue") || m_state->pathBegin("ptSleep")))
            return;
    interrupt(ZQError::errorSessionSleep, eventSleep);
}

void ZQSession::wake(bool a, bool f) {
    logMsg(fmt::format("wake active={} foreground={}", yes(a), yes(f)));
    if (a && f) m_state->pathBegin("ptWake");
}

bool ZQSession::shutdown() {
    m_state->pathFail(1);
    return m_state->pathBegin("ptShutdown");
}

bool ZQSession::logoutQuery() {
    if (!m_state->conditionWork("ctLogoutQuery")) return false;
    logMsg(fmt::format("logout user = {}...", m_user));
    eventSend(eventLogoutTry, this);
    nextServerSend();  // sends what the player pressed last
    return sendProxy("cmd_ctr", "/session/user/logout", credentials(), zqCallback(this, &ZQSession::onLogoutQuery),
                     false);
}

void ZQSession::onLogoutQuery(ZQEvent& e) {
    if (!m_state->conditionIsWork("ctLogoutQuery")) return;
    logMsg(fmt::format("logout error={}", e.m_error));
    m_state->conditionDone("ctLogoutQuery");
    track("app", "leave", e.m_error);  // not earlier: the end of the session drops what is under way
    eventSend(eventLogout, this);
}

/// Sends what the player pressed last. The server isn't told about the sleep: it notices the closed socket.
bool ZQSession::sleepQuery() {
    if (!m_state->conditionWork("ctSleepQuery")) return false;
    logMsg("sleep query...");
    nextServerSend();
    onSleepQuery();
    return true;
}

void ZQSession::onSleepQuery() {
    if (!m_state->conditionIsWork("ctSleepQuery")) return;
    logMsg("sleep error=0");
    m_state->conditionDone("ctSleepQuery");
}

bool ZQSession::wakeQuery() {
    if (!m_state->conditionWork("ctWakeQuery")) return false;
    const bool tooLong = m_sleepTime > 0 && ZQCommon::now() - m_sleepTime > m_sleepTimeout;
    if (!tooLong) {
        logMsg("wake query...");
        clean();
        if (isRun() || start(20))
            return sendProxy("cmd_ctr", "/session/user/wake", credentials(), zqCallback(this, &ZQSession::onWakeQuery),
                             true);
    }
    m_state->conditionFail("ctWakeQuery", ZQError::errorSessionWake);
    return false;
}

void ZQSession::onWakeQuery(ZQEvent& e) {
    if (!m_state->conditionIsWork("ctWakeQuery")) return;
    logMsg(fmt::format("wake error={}", e.m_error));
    e.isError() ? m_state->conditionFail("ctWakeQuery", ZQError::errorSessionWake)
                : m_state->conditionDone("ctWakeQuery");
}

bool ZQSession::restoreQuery() {
    if (!m_state->conditionWork("ctRestoreQuery")) return false;
    logMsg("restore query...");
    clean();
    return sendProxy("cmd_ctr", "/session/user/wake", credentials(), zqCallback(this, &ZQSession::onRestoreQuery),
                     true);
}

void ZQSession::onRestoreQuery(ZQEvent& e) {
    if (!m_state->conditionIsWork("ctRestoreQuery")) return;
    logMsg(fmt::format("restore error={}", e.m_error));
    e.isError() ? m_state->conditionFail("ctRestoreQuery", ZQError::errorSessionRestore)
                : m_state->conditionDone("ctRestoreQuery");
}

}  // namespace ZQ::Modules::Session
