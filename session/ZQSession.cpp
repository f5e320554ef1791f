/*
 * Runs a client session as a state machine: one table says which steps lead from state to state,
 * another maps each step to a member function. The constructor feeds both to the machine, which
 * calls back through onStep(), onPathBegin() and onPathEnd(). On a tick, onUpdate() reads the
 * socket, moves answered requests from the query queues to the ready queues, delivers them and
 * sends waiting ones. Time-outs and losses fail the running path first and then begin ptClose or
 * ptLost. Callbacks may end the session at these points, so loops recheck the shared queues.
 */
#include "session/ZQSession.h"

#include "app/StartOptions.h"
#include "app/ZQApplication.h"
#include "core/Secrets.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "core/ZQStateMachine2.h"
#include "engine/Loop.h"
#include "services/ZQHttpData.h"
#include "services/ZQPush.h"
#include "services/ZQTracker.h"
#include "services/ZQWebBridge.h"
#include "session/ZQHttpPack.h"
#include "session/ZQSocketPack.h"

namespace ZQ::Modules::Session {

/// A condition of the state machine and the function that works on it. `runWith` gets the context of the running path.
struct ZQSession::Step {
    const char* condition;
    // Exactly one of `run` and `runWith` is set in an entry. onStep() tests `run` first and calls
    // `runWith` if it is null.
    bool (ZQSession::*run)();
    bool (ZQSession::*runWith)(const ZQDataPtr&) = nullptr;
};

// The constructor registers every entry with the machine, so a condition named in a path needs an
// entry here. The seven logon conditions share logonQuery().
const ZQSession::Step ZQSession::steps[] = {
    {"ctSessionOpen", &ZQSession::sessionOpen},
    {"ctSessionCreate", &ZQSession::sessionCreate},
    {"ctSessionRestore", &ZQSession::sessionRestore},
    {"ctSessionSleep", &ZQSession::sessionSleep},
    {"ctSessionWake", &ZQSession::sessionWake},
    {"ctSessionReady", &ZQSession::sessionReady},
    {"ctSessionShutdown", &ZQSession::sessionShutdown},
    {"ctSessionLost", &ZQSession::sessionLost},
    {"ctSessionClose", &ZQSession::sessionClose},
    {"ctGlobalQuery", &ZQSession::globalQuery},
    {"ctLocatorQuery", &ZQSession::locatorQuery},
    {"ctLastQuery", nullptr, &ZQSession::lastQuery},
    {"ctRemindQuery", nullptr, &ZQSession::remindQuery},
    {"ctSecretQuery", nullptr, &ZQSession::secretQuery},
    {"ctRegisterQuery", nullptr, &ZQSession::registrationQuery},
    {"ctLogonGuestQuery", nullptr, &ZQSession::logonQuery},
    {"ctLogonVelmaroQuery", nullptr, &ZQSession::logonQuery},
    {"ctLogonQuickQuery", nullptr, &ZQSession::logonQuery},
    {"ctLogonGamecenterQuery", nullptr, &ZQSession::logonQuery},
    {"ctLogonExternalQuery", nullptr, &ZQSession::logonQuery},
    {"ctLogonSessionQuery", nullptr, &ZQSession::logonQuery},
    {"ctLogonLastQuery", nullptr, &ZQSession::logonQuery},
    {"ctBalanceQuery", &ZQSession::balanceQuery},
    {"ctTopStarsQuery", &ZQSession::topStarsQuery},
    {"ctProfileQuery", &ZQSession::profileLoad},
    {"ctLogoutQuery", &ZQSession::logoutQuery},
    {"ctSleepQuery", &ZQSession::sleepQuery},
    {"ctWakeQuery", &ZQSession::wakeQuery},
    {"ctRestoreQuery", &ZQSession::restoreQuery},
    {"ctSocketOpen", &ZQSession::socketOpen},
    {"ctSocketConnect", &ZQSession::socketConnect},
    {"ctSocketDisconnect", &ZQSession::socketDisconnect},
    {"ctSocketReconnect", &ZQSession::socketReconnect},
    {"ctSocketClose", &ZQSession::socketClose},
};

/// A path of the state machine: its steps, its states, the event sent when it begins, and what is called when it ends.
struct ZQSession::Path {
    const char* name;
    std::string steps;
    std::int64_t timeout;
    // The path may begin in any of these states; each becomes a separate pathAdd() with the same
    // target `to`.
    std::vector<const char*> from;
    const char* to;
    // Null if the beginning of the path is not announced.
    const char* begun;
    // A plain function pointer, so the lambdas stored here can't capture anything. Null if nothing
    // has to follow the path.
    void (*ended)(ZQSession& session, std::int64_t error);
};

const std::vector<ZQSession::Path>& ZQSession::paths() {
    // For example, asked("ctLastQuery") gives
    // "ctGlobalQuery+5:5000;ctLocatorQuery+5:5000;ctLastQuery+1:10000".
    const auto asked = [](const char* query) {
        return fmt::format("ctGlobalQuery+5:5000;ctLocatorQuery+5:5000;{}+1:10000", query);
    };
    // `discovery` replaces the number after the colon in both discovery steps. `before` is put
    // directly in front of ctSocketOpen, so it has to bring its own semicolon, as
    // "ctSecretQuery+1:15000;" does.
    const auto logon = [](const char* query, int discovery = 5000, const char* before = "") {
        return fmt::format(
            "ctSessionOpen;ctGlobalQuery+5:{0};ctLocatorQuery+5:{0};{1}ctSocketOpen;"
            "ctSocketConnect+5:5000*500;{2};ctTopStarsQuery;ctSessionReady;ctSessionCreate",
            discovery, before, query);
    };
    // These helpers are static because the captureless callbacks in the table can use them only
    // then.
    static const auto close = [](ZQSession& session) { session.m_state->pathBegin("ptClose"); };
    static const auto created = [](ZQSession& session, std::int64_t error) {
        if (error) session.interrupt(error, eventCreate, eventOpen);
    };
    // Whatever made the path fail, the listeners get errorSessionSleep.
    static const auto slept = [](ZQSession& session, std::int64_t error) {
        if (error) session.interrupt(ZQError::errorSessionSleep, eventSleep, eventExpire);
    };
    constexpr const char *closed = "stClose", *open = "stOpen", *asleep = "stSleep";
    constexpr const char *disconnected = "stDisconnect", *reconnecting = "stReconnect";
    constexpr const char *createTry = eventCreateTry, *sleepTry = eventSleepTry;
    // Built at the first call and kept, since the onPath functions search it again for every path.
    // ptClose starts from all five states that the constructor sets up, so closing is possible in
    // each of them.
    static const std::vector<Path> paths = {
        {"ptClose",
         "ctSocketClose;ctSessionClose",
         15000,
         {closed, open, asleep, disconnected, reconnecting},
         closed,
         nullptr,
         nullptr},
        {"ptLast",
         asked("ctLastQuery"),
         15000,
         {closed},
         closed,
         "/event/session/last/try",
         [](ZQSession& session, std::int64_t error) {
             // Only a failure is reported here, while ptRemind and ptSecret send their event in
             // both cases. All three then close the session, because they opened it just to ask
             // one question.
             if (error) session.eventSend(eventLast, {}, error);
             close(session);
         }},
        {"ptRemind",
         asked("ctRemindQuery"),
         15000,
         {closed},
         closed,
         "/event/session/remind/try",
         [](ZQSession& session, std::int64_t error) {
             session.eventSend(eventRemind, &session, error);
             close(session);
         }},
        {"ptSecret",
         asked("ctSecretQuery"),
         15000,
         {closed},
         closed,
         eventSecretTry,
         [](ZQSession& session, std::int64_t error) {
             session.eventSend(eventSecret, &session, error);
             close(session);
         }},
        {"ptRegister", logon("ctRegisterQuery"), 35000, {closed}, open, createTry, created},
        {"ptLogonGuest", logon("ctLogonGuestQuery"), 35000, {closed}, open, createTry, created},
        {"ptLogonVelmaro", logon("ctLogonVelmaroQuery"), 35000, {closed}, open, createTry, created},
        {"ptLogonQuick", logon("ctLogonQuickQuery"), 35000, {closed}, open, createTry, created},
        {"ptLogonGamecenter", logon("ctLogonGamecenterQuery"), 35000, {closed}, open, createTry, created},
        {"ptLogonSecret",
         logon("ctLogonExternalQuery", 5000, "ctSecretQuery+1:15000;"),
         35000,
         {closed},
         open,
         createTry,
         created},
        {"ptLogonExternal", logon("ctLogonExternalQuery", 15000), 35000, {closed}, open, createTry, created},
        {"ptLogonSession", logon("ctLogonSessionQuery", 15000), 35000, {closed}, open, createTry, created},
        {"ptLogonLast", logon("ctLogonLastQuery", 15000), 35000, {closed}, open, createTry, created},
        {"ptShutdown",
         "ctLogoutQuery;ctSocketClose;ctSessionShutdown;ctSessionClose",
         15000,
         {open},
         closed,
         "/event/session/shutdown/try",
         [](ZQSession& session, std::int64_t error) {
             // A successful path has already closed the socket and the session in its own steps.
             // After a failure those steps may not have run, so the session is given up as lost.
             session.eventSend(eventShutdown, &session, error);
             if (error) session.lost(error);
         }},
        {"ptSleep", "ctSleepQuery;ctSocketClose;ctSessionSleep", 15000, {open}, asleep, sleepTry, slept},
        {"ptSleepContinue", "ctSocketClose;ctSessionSleep", 15000, {asleep, disconnected}, asleep, sleepTry, slept},
        {"ptWake",
         "ctSocketOpen;ctSocketConnect+16:5000*1000;ctWakeQuery;ctProfileQuery;ctBalanceQuery;ctSessionReady;"
         "ctSessionWake",
         15000,
         {asleep},
         open,
         eventWakeTry,
         [](ZQSession& session, std::int64_t error) {
             if (error == ZQError::errorSessionSleepWhileWake)  // the client went to sleep again meanwhile
                 session.eventSend(eventWake, &session, error);
             else if (error)
                 session.interrupt(ZQError::errorSessionWake, eventWake, eventExpire);
         }},
        {"ptDisconnect",
         "ctSocketDisconnect",
         25000,
         {open},
         disconnected,
         eventDisconnectTry,
         [](ZQSession& session, std::int64_t error) {
             // Sent without the error even if disconnecting failed. The error only decides whether
             // the session is closed or a reconnect is tried.
             session.eventSend(eventDisconnect, &session);
             session.m_state->pathBegin(error ? "ptClose" : "ptReconnect");
         }},
        {"ptReconnect",
         "ctSocketReconnect+11:17000.1000*2500;ctRestoreQuery;ctSessionReady;ctSessionRestore",
         25000,
         {disconnected},
         open,
         eventReconnectTry,
         [](ZQSession& session, std::int64_t error) {
             session.eventSend(eventReconnect, &session, error);
             if (error && error != ZQError::errorSessionSleepWhileWake)
                 session.lost(3);  // if the client fell asleep meanwhile, the next wake reconnects
         }},
        {"ptLost",
         "ctSocketClose;ctSessionLost;ctSessionClose",
         15000,
         {open, asleep, disconnected, reconnecting},
         closed,
         nullptr,
         [](ZQSession& session, std::int64_t error) {
             // If the steps of ptLost fail, ptClose still brings the machine to stClose.
             if (error) close(session);
         }},
    };
    return paths;
}

ZQSession::ZQSession()
    : m_state(std::make_shared<ZQStateMachine2>("ZQSession.machine")), m_locatorData(zqData("locator")) {
    m_state->create();
    m_state->defaultTimeout(25000);
    m_state->stateDefault("stClose");
    for (const char* state : {"stOpen", "stSleep", "stDisconnect", "stReconnect"}) m_state->stateNew(state);
    // Every condition gets the same handler. onStep() finds the right function by the condition's
    // name.
    for (const Step& step : steps) m_state->conditionNew(step.condition, this, &ZQSession::onStep);
    for (const Path& path : paths()) {
        m_state->pathNew(path.name, path.steps, this, &ZQSession::onPathBegin, this, &ZQSession::onPathEnd,
                         path.timeout);
        for (const char* state : path.from) m_state->pathAdd(path.name, state, path.to);
    }
    // The loop keeps these two hooks, so they hold a weak reference. Once the session is gone,
    // they answer 0 and false, which means that nothing is awaited.
    const engine::WeakRef<ZQSession> self(this);
    engine::loop().unanswered = [self] { return self ? self->awaited() : 0; };
    engine::loop().finish = [self] { return self && self->finish(); };
}

ZQSession::~ZQSession() = default;

void ZQSession::onStep(ZQEvent& e) {
    logMsg(m_state->trace(e));
    const std::string condition = e.m_info.as<std::string>("");
    // Notices about a condition that isn't running are traced and otherwise ignored, so a step
    // isn't started by them.
    if (!m_state->conditionIsRun(condition)) return;
    for (const Step& step : steps) {
        if (condition != step.condition) continue;
        step.run ? (this->*step.run)() : (this->*step.runWith)(e.m_data.share<ZQData>());
        return;
    }
}

void ZQSession::onPathBegin(ZQEvent& e) {
    logMsg(m_state->trace(e));
    const std::string name = e.m_info.as<std::string>("");
    if (!m_state->pathIsRun(name)) return;
    for (const Path& path : paths())
        if (name == path.name && path.begun) eventSend(path.begun, this);
}

void ZQSession::onPathEnd(ZQEvent& e) {
    logMsg(m_state->trace(e));
    const std::string name = e.m_info.as<std::string>("");
    // The opposite test to onPathBegin(): a path that still runs hasn't ended.
    if (m_state->pathIsRun(name)) return;
    // An HTTP exchange that this path leaves unanswered would time out later and end the next session.
    if (const auto http = m_stepHttp; http && std::erase(m_buzyHttp, http)) takeBack(http);
    // The callback comes last because it may begin another path. The exchange of the old path has
    // to be settled before the new one starts to ask.
    for (const Path& path : paths())
        if (name == path.name && path.ended) path.ended(*this, e.m_error);
}

bool ZQSession::onCreate() {
    logMsg("create...");
    if (!ZQObjectUpdate::onCreate()) {
        logMsg("create failed");
        return false;
    }
    logMsg("event signing...");
    eventSign(ZQApplication::eventWake, &ZQSession::onWake);
    eventSign(ZQApplication::eventSleep, &ZQSession::onSleep);
    logMsg("event signed");
    logMsg("http pool initing...");
    // The pools hold base pointers, so the concrete type can't be deduced from them. The
    // std::type_identity argument only carries that type. m_freeHttp ends up with ten objects,
    // five of each kind.
    const auto fill = []<class T>(auto& pool, int count, std::type_identity<T>) {
        for (int i = 0; i < count; ++i) {
            pool.push_back(std::make_shared<T>());
            pool.back()->create();
        }
    };
    fill(m_freeHttp, 5, std::type_identity<ZQHttpString>());
    fill(m_freeHttp, 5, std::type_identity<ZQHttpData>());
    fill(m_freeProxy, 10, std::type_identity<ZQHttpPack>());
    logMsg("http pool ok");
    logMsg("global url finding...");
    const auto* app = ZQApplication::app();
    const std::string& server = startOptions().server;
    // An address from the web page goes before the one from the start options. Without either, the
    // saved or built-in addresses remain. Both calls must precede globalConfigLoad(), since
    // globalUrl() wipes the saved lists.
    if (app->isWeb() && !ZQWebBridge::m_global.empty())
        globalUrl(ZQWebBridge::m_global);
    else if (!server.empty())
        globalUrl(server + "/locator/locator.xml");
    logMsg("global url ok");
    logMsg("global loading...");
    // The result is not checked on purpose of the flow: after globalUrl() the list of locators is
    // empty, so the update returns false, yet the given address has been merged and the first
    // global query can use it.
    globalConfigLoad();
    logMsg("global loaded");
    logMsg("create ok");
    ZQPush::signPush();
    return true;
}

void ZQSession::onDestroy() {
    logMsg("destroy...");
    // Has to come before clean(), which empties the queue of waiting requests.
    nextServerSend();  // sends what the player pressed last
    clean();
    // Needs the state machine, which is therefore destroyed near the end.
    close();
    eventUnsignAll();
    eventUnscheduleAll();
    for (const auto& http : m_freeHttp) http->destroy();
    for (const auto& http : m_freeProxy) http->destroy();
    m_freeHttp.clear();
    m_buzyHttp.clear();
    m_freeProxy.clear();
    m_buzyProxy.clear();
    m_lastPack = nullptr;
    m_state->destroy();
    ZQObjectUpdate::onDestroy();
    logMsg("destroy ok");
}

bool ZQSession::onStart() {
    logMsg("start...");
    const bool ok = ZQObjectUpdate::onStart();
    logMsg(ok ? "start ok" : "start failed");
    return ok;
}

void ZQSession::onStop() {
    logMsg("stop...");
    ZQObjectUpdate::onStop();
    logMsg("stop ok");
}

void ZQSession::onPause() {
    sleep(false, false);
}

void ZQSession::onResume() {
    wake(true, true);
}

void ZQSession::onUpdate(std::int64_t now) {
    // The local copy keeps the socket alive if its update() leads to m_socket being replaced or
    // reset.
    if (const auto socket = m_socket) socket->update();
    // A long gap since the last tick means that the client itself stood still. m_freezeTime
    // remembers the moment, so that expire() can still take it into account some ticks later.
    frozen_ = m_timeLastPeriod > m_freezeTimeout;
    if (frozen_) m_freezeTime = now;
    // Reading comes before the time-out checks, so that an answer which has already arrived saves
    // its request.
    if (isConnect()) receive();
    // Returns at once after expire(), which may end the session and change the list that this loop
    // walks through.
    for (const auto& http : m_buzyHttp)
        if (http->isTimeout(m_requestTimeout, now))
            return expire("timeout http " + secrets::hideAddress(http->url()), now);
    // False means that the session has just been ended, so the rest of the tick is skipped.
    if (!release(m_prxRequestQuery, m_prxRequestReady, "proxy", now)) return;
    deliver(m_prxRequestReady, m_prxRequest);
    while (nextProxySend()) {
    }
    if (!release(m_srvRequestQuery, m_srvRequestReady, "server", now)) return;
    deliver(m_srvRequestReady, m_srvRequest);
    nextServerSend();
    tellRounds();
    // Only an open session is watched for silence. A silence of exactly m_pingTimeout is still
    // accepted.
    const std::int64_t silence = now - m_pingTime;
    if (!isActive() || silence <= m_pingTimeout) return;
    logMsg(fmt::format("timeout ping {}", silence));
    // Looks at this tick alone, while expire() also counts a freeze of the recent past.
    frozen_ ? timeout(true) : lost(ZQError::errorSessionLost);
}

/// Handles what the channel has received. An answer without a request ends the session, and with it the channel.
void ZQSession::receive() {
    // Handling a request may close or replace the channel. The copy keeps the old one alive, and
    // comparing it with m_socket stops both loops, so the remaining requests of a pack are then
    // dropped.
    const auto socket = m_socket;
    while (socket && socket == m_socket && socket->hasMessages()) {
        const auto pack = socket->receive();
        for (const auto& r : pack->m_request)
            if (socket == m_socket && (r->isServer() || r->isProxy())) onServerRecv(r);
    }
    if (finishing_ || m_state->pathIsRun("ptShutdown")) releaseSaved();
}

/// While the client logs out or ends: delivers the answer to a profile save even if earlier requests are unanswered, so
/// that this device stores a new password. Pending profile loads are dropped, since their answers would bring the old
/// password back.
void ZQSession::releaseSaved() {
    const auto saved = std::ranges::find_if(
        m_srvRequestQuery, [](const auto& r) { return r->complete() && r->path() == pathProfileSave; });
    if (saved == m_srvRequestQuery.end()) return;
    // Copied into `ready` before the erase, which would invalidate the iterator and might release
    // the request.
    m_srvRequestReady.push_back(*saved);
    m_srvRequestQuery.erase(saved);
    std::erase_if(m_srvRequestQuery, [](const auto& r) { return r->path() == pathProfileLoad; });
}

/// Moves answered requests to `ready`, in the order in which they were sent. If the first one has waited too long, ends
/// the session and returns false.
bool ZQSession::release(Requests& query, Requests& ready, const char* channel, std::int64_t now) {
    // Suppose A is answered, B is not and C is. A moves to `ready`, B stops the loop, and C stays
    // behind B although it is complete. The next call moves both if B has been answered by then.
    // Only the first request is checked for its waiting time, so C's turn comes when it reaches
    // the front.
    while (!query.empty()) {
        const auto r = query.front();
        if (r->complete()) {
            query.pop_front();
            ready.push_back(r);
        } else if (r->timeout(now) >= m_commandTimeout) {
            expire(fmt::format("timeout {} {}", channel, r->path().value_or("")), now);
            return false;
        } else {
            break;
        }
    }
    return true;
}

/// Callbacks may end the session, which empties `ready`.
void ZQSession::deliver(Requests& ready, RequestTable& table) {
    while (!ready.empty()) {
        // Taken out of the queue before anything is called, so a callback that empties or extends
        // `ready` can't disturb this request.
        const auto r = ready.front();
        ready.pop_front();
        // A command of the server may have the same id as a request of the client.
        if (const auto entry = table.find(r->m_id()); entry != table.end() && entry->second == r) table.erase(entry);
        // A callback takes precedence over the event named by the path. A request with neither
        // ends here silently.
        if (r->cb())
            r->cb()->execute(zqEvent("", r->error(), this, r));
        else if (r->path())
            eventSend(*r->path(), r, r->error());
    }
}

/// Ends the session after a time-out: as the client's fault if it has just been frozen, else as a lost connection.
void ZQSession::expire(const std::string& what, std::int64_t now) {
    logMsg(what);
    // The condition reads as (frozen_ or recently frozen). If m_freezePeriod were 5000 and the
    // last freeze at 10000, a time-out at 14000 would count as the client's fault and one at 16000
    // as a lost connection.
    frozen_ || now - m_freezeTime < m_freezePeriod ? timeout(true) : lost(ZQError::errorSessionLost);
}

std::int64_t ZQSession::awaited() const {
    // An answer that has arrived is read at the next tick. Simulated time has to go on until then.
    if (m_srvRequestQuery.empty() || (m_socket && m_socket->isRead())) return 0;
    // The oldest request is the one that the next deliveries depend on, since release() keeps the
    // order.
    return m_srvRequestQuery.front()->uniqueId();
}

/// Runs after the window was closed. Saves what the player has changed about themselves, one change after the other,
/// and stores it on this device. All other requests are dropped without calling anybody, else a game would play on.
/// Returns false when nothing is left to wait for.
bool ZQSession::finish() {
    // The first call alone sends what is waiting, because the filter below would otherwise drop
    // it.
    if (!std::exchange(finishing_, true)) nextServerSend();  // sends what the player pressed last
    if (!isConnect()) return false;
    m_socket->update();
    receive();
    // Runs after receive(), which may have moved a save to the ready queue. Requests without a
    // path are dropped too, since an empty optional differs from pathProfileSave.
    for (Requests* requests : {&m_srvRequestWait, &m_srvRequestQuery, &m_srvRequestReady})
        std::erase_if(*requests, [](const auto& r) { return r->path() != pathProfileSave; });
    deliver(m_srvRequestReady, m_srvRequest);
    nextServerSend();
    // The connection is asked about again because a delivered callback may have closed it.
    return isConnect() && !m_srvRequestQuery.empty();
}

void ZQSession::track(const std::string& category, const std::string& action, std::int64_t error) const {
    ZQApplication::app()->tracker()->trackEvent(category, action, "", error);
}

void ZQSession::close() {
    // Fails the running path first, so that its own end can report the failure before ptClose
    // begins.
    m_state->pathFail(1);
    m_state->pathBegin("ptClose");
}

// `freeze` changes only the text in the log. The event and the closing are the same in both cases.
bool ZQSession::timeout(bool freeze) {
    m_state->pathFail(ZQError::errorUserTimeout);
    logErr(freeze ? "user is freezed" : "user is timeouted");
    eventSend(eventTimeout, this);
    return m_state->pathBegin("ptClose");
}

bool ZQSession::lost(std::int64_t error) {
    logErr("session is lost");
    // Failing a path may call lost() again from its end. If ptReconnect runs and losses_ is 0, its
    // end calls lost(3), which raises losses_ to 1, sends eventLost and begins ptLost. Back here 1
    // differs from 0, so the event isn't sent twice and the inner result is returned.
    const std::int64_t before = losses_;
    // Read before pathFail(), because the end of the path may close the session and reset m_user.
    const bool entering = m_user < 1;
    // A failed logon is reported by the end of its path, and the player keeps what they typed.
    if (m_state->pathFail(error) && entering) return false;
    if (losses_ != before) return lostBegan_;  // the path's end has already sent eventLost
    ++losses_;
    // Listeners get errorSessionLost whatever `error` was; that one goes to the failed path.
    eventSend(eventLost, this, ZQError::errorSessionLost);
    return lostBegan_ = m_state->pathBegin("ptLost");
}

bool ZQSession::interrupt(std::int64_t error) {
    m_state->pathFail(error);
    return m_state->pathBegin("ptClose");
}

bool ZQSession::interrupt(std::int64_t error, const std::string& event1) {
    m_state->pathFail(error);
    eventSend(event1, this, error);
    return m_state->pathBegin("ptClose");
}

// Both events carry the same error and are sent before ptClose begins. A failed logon thus reports
// eventCreate first and eventOpen second.
bool ZQSession::interrupt(std::int64_t error, const std::string& event1, const std::string& event2) {
    m_state->pathFail(error);
    eventSend(event1, this, error);
    eventSend(event2, this, error);
    return m_state->pathBegin("ptClose");
}

// Only announces the ban. Unlike block(), kill() and drop(), it neither fails the running path nor
// closes the session.
bool ZQSession::ban() {
    logErr("user is baned");
    eventSend(eventBan, this);
    return true;
}

bool ZQSession::block() {
    logErr("user is blocked");
    m_state->pathFail(ZQError::errorUserBlock);
    eventSend(eventBlock, this);
    return m_state->pathBegin("ptClose");
}

bool ZQSession::kill() {
    logErr("user is killed");
    m_state->pathFail(ZQError::errorUserKill);
    eventSend(eventKill, this);
    return m_state->pathBegin("ptClose");
}

bool ZQSession::drop() {
    logErr("user is droped");
    m_state->pathFail(ZQError::errorUserDrop);
    eventSend(eventDrop, this);
    return m_state->pathBegin("ptClose");
}

bool ZQSession::message(const ZQDataPtr& message) {
    eventSend("/event/session/message", message);
    return true;
}

void ZQSession::clear() {
    // Handlers of these events may close the session too, which calls this again.
    if (std::exchange(clearing_, true)) return;
    // m_valid is reset before the event goes out, so eventShutdown is sent once at most for a
    // session. It is left out if nobody was logged on.
    if (std::exchange(m_valid, false) && m_open && m_user > 0) eventSend(eventShutdown, this);
    // Sent while the user's data is still there, since the lines below wipe it.
    eventSend(eventClose, this);
    stop();
    m_pingTime = m_sleepTime = m_freezeTime = m_balance = 0;
    for (std::string* text : {&m_hsh, &m_sid, &m_key, &m_location, &m_regtime, &m_quick, &m_gcid}) text->clear();
    m_seq = m_user = m_level = m_levelNext = m_levelNextProgress = 0;
    m_guest = false;
    rounds_.clear();
    clean();
    // Released at the very end, so that nested calls are ignored during the whole cleanup.
    m_open = clearing_ = false;
}

// Drops the requests without calling their callbacks or sending their events.
void ZQSession::cleanRequests() {
    for (RequestTable* table : {&m_prxRequest, &m_srvRequest}) table->clear();
    for (Requests* queue : {&m_prxRequestWait, &m_prxRequestQuery, &m_prxRequestReady, &m_srvRequestWait,
                            &m_srvRequestQuery, &m_srvRequestReady})
        queue->clear();
    m_prxRequestCount = m_srvRequestCount = 0;
}

// Unlike clear(), it keeps the user, the keys and the state, and drops just the traffic and its
// times.
void ZQSession::clean() {
    cleanRequests();
    m_pingTime = m_sleepTime = m_freezeTime = m_querySend = m_queryRecv = m_late = 0;
    // std::exchange empties the member first, so the loop walks through a separate list even if
    // takeBack() changes m_buzyHttp.
    for (const auto& http : std::exchange(m_buzyHttp, {})) takeBack(http);
    for (const auto& http : std::exchange(m_buzyProxy, {})) takeBack(http);
}

bool ZQSession::isActive() const {
    return m_state->stateIsCurrent("stOpen");
}

bool ZQSession::isSleep() const {
    return m_state->stateIsCurrent("stSleep");
}

bool ZQSession::isConnect() const {
    return m_socket && m_socket->isConnect();
}

bool ZQSession::isExpire() const {
    // Without an open session and a logged-on user there is nothing that could still be valid.
    if (!m_open || m_user < 1) return true;
    // A sleep time of 0 means that the session isn't asleep, so it doesn't expire.
    return m_sleepTime && ZQCommon::now() - m_sleepTime > m_sleepTimeout;
}

// Null unless the session is valid and in stOpen. The tree is built anew at each call and holds a
// clone of the locator data, so callers may change it, as infoUrlParam() does.
ZQDataPtr ZQSession::info() {
    if (!isValid() || !isActive()) return nullptr;
    const auto* app = ZQApplication::app();
    const auto user = zqData("user");
    user->attrAdd("id", m_user);
    user->attrAdd("proxy.http", proxyUrlHttp());
    user->attrAdd("proxy.sock", proxyUrlSock());
    user->attrAdd("session.code", app->code());
    user->attrAdd("session.device", app->system(true));
    user->attrAdd("session.partner", app->partner());
    user->attrAdd("session.key", m_key);
    user->attrAdd("session.sid", m_sid);
    user->attrAdd("session.hsh", m_hsh);
    user->nodeAdd(m_locatorData->clone());
    return user;
}

std::optional<std::string> ZQSession::infoUrlParam(const std::optional<std::string>& context) {
    const auto user = info();
    if (!user) return {};
    if (context) user->attrAdd("context", *context);
    return ZQCommon::urlEncode(user->toString());
}

std::string ZQSession::signMake(std::int32_t len, std::int32_t seq, const std::string& sid, const std::string& key) {
    return ZQSessionPack::signMake(len, seq, sid, key);
}

bool ZQSession::signCheck(std::int32_t len, std::int32_t seq, const std::string& sid, const std::string& key,
                          const std::string& sign) {
    return ZQSessionPack::signCheck(len, seq, sid, key, sign);
}

}  // namespace ZQ::Modules::Session
