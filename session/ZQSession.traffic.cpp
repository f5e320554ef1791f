// Sends requests and receives answers: packs over the WebSocket, one HTTP exchange for each request to the proxy, and
// plain HTTP.
#include "session/ZQSession.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "core/ZQStateMachine2.h"
#include "services/ZQHttpData.h"
#include "session/ZQHttpPack.h"
#include "session/ZQSocketPack.h"

namespace ZQ::Modules::Session {

// The calls below pass the request on until it reaches queue(), so true means that it waits, not
// that it was sent.
bool ZQSession::sendServer(std::string type, std::string path, const ZQDataPtr& data, ZQCallbackPtr callback) {
    return sendProxy(std::move(type), std::move(path), data, std::move(callback), true);
}

bool ZQSession::sendServer(const ZQSessionRequestPtr& r) {
    queue(r, m_srvRequestCount, m_srvRequest, m_srvRequestWait);
    return true;
}

bool ZQSession::sendProxy(std::string type, std::string path, const ZQDataPtr& data, ZQCallbackPtr callback,
                          bool websocket) {
    const auto r = zqRequest(std::move(type), std::move(path), data);
    // Without a callback, the answer would become an event on the bus. An empty one swallows it.
    r->cb(callback ? std::move(callback) : std::make_shared<ZQCallback>());
    return sendProxy(r, websocket);
}

bool ZQSession::sendProxy(const ZQSessionRequestPtr& r, bool websocket) {
    if (websocket) return sendServer(r);
    queue(r, m_prxRequestCount, m_prxRequest, m_prxRequestWait);
    return true;
}

// The id is set first because the table is keyed by it, and onServerRecv() finds the request of an
// answer there. Server and proxy requests are counted separately, so the same id can occur in both
// tables.
void ZQSession::queue(const ZQSessionRequestPtr& r, std::int32_t& count, RequestTable& table, Requests& wait) {
    r->m_id(++count);
    table[r->m_id()] = r;
    wait.push_back(r);
}

/// Sends all waiting requests in as few packs as the proxy allows: each request to the proxy begins a new pack. Without
/// a connection they go on waiting, because the time for an answer runs from the moment of sending.
bool ZQSession::nextServerSend() {
    // With A, B, a proxy request P and then C waiting, the loop sends A and B in one pack, and the
    // last line sends P and C in another.
    ZQSessionPackPtr pack;
    while (!m_srvRequestWait.empty() && isConnect()) {
        const auto r = m_srvRequestWait.front();
        if (pack && r->isProxy()) {
            // r is still at the head of the waiting list here, so a failed send leaves it for a
            // later call.
            if (!m_socket->send(pack)) return false;
            pack = nullptr;
        }
        if (!pack) pack = zqPack();
        m_srvRequestWait.pop_front();
        r->m_timeCmd = ZQCommon::now();
        m_srvRequestQuery.push_back(r);
        pack->requestAdd(r);
    }
    return pack && m_socket && m_socket->send(pack);
}

namespace {
// The random word makes the addresses differ, so that a cache doesn't answer with an earlier
// result.
std::string proxyAddress(const ZQSession& session) {
    return fmt::format("{}?rndwrd={}&", session.proxyUrlHttp(), ZQCommon::getRndWord(8));
}
}  // namespace

// Looks at the waiting, the sent and the answered requests, so a save counts until it has left the
// ready list too.
bool ZQSession::savesProfile() const {
    const auto saves = [](const auto& r) { return r->path() == pathProfileSave; };
    return std::ranges::any_of(m_srvRequestWait, saves) || std::ranges::any_of(m_srvRequestQuery, saves) ||
           std::ranges::any_of(m_srvRequestReady, saves);
}

/// A logout waits until this device has stored a new password.
bool ZQSession::nextProxySend() {
    if (m_prxRequestWait.empty() || (m_state->pathIsRun("ptShutdown") && savesProfile())) return false;
    const auto r = m_prxRequestWait.front();
    m_prxRequestWait.pop_front();
    r->m_timeCmd = ZQCommon::now();
    m_prxRequestQuery.push_back(r);
    std::shared_ptr<ZQHttpPack> http;
    if (m_freeProxy.empty()) {
        http = std::make_shared<ZQHttpPack>();
        http->create();
    } else {
        http = m_freeProxy.front();
        m_freeProxy.pop_front();
    }
    // Listed as busy before the query starts, since onProxyRecv() ignores an answer whose exchange
    // isn't in this list.
    m_buzyProxy.push_back(http);
    const auto pack = zqPack();
    pack->requestAdd(r);
    http->queryPack(proxyAddress(*this), pack, zqCallback(this, &ZQSession::onProxyRecv));
    return true;
}

void ZQSession::onProxyRecv(ZQEvent& e) {
    const auto found = std::find_if(m_buzyProxy.begin(), m_buzyProxy.end(),
                                    [&](const auto& http) { return http.get() == e.m_sender.as<ZQHttpPack>(); });
    const auto r = e.m_data.share<ZQSessionRequest>();
    if (found == m_buzyProxy.end() || !r) return;
    const auto http = *found;
    m_buzyProxy.erase(found);
    r->complete(true);
    r->m_timeMsg = ZQCommon::now();
    takeBack(http);
    // Answers may arrive in any order but are passed on in the order of sending. If the second of
    // three comes first, nothing moves; once the first is there, both move and the third stays.
    while (!m_prxRequestQuery.empty() && m_prxRequestQuery.front()->complete()) {
        m_prxRequestReady.push_back(m_prxRequestQuery.front());
        m_prxRequestQuery.pop_front();
    }
}

// The time rises strictly: starting from 0, two messages at clock time 5000 get 5000 and 5001, and
// if the clock then falls back to 4000, the next gets 5002. An element that is neither a command
// nor a message is ignored.
void ZQSession::onServerRecv(const ZQSessionRequestPtr& r) {
    // Each message gets a time of its own. By it, a table tells which commands an answer includes already.
    const std::int64_t now = m_heardTime = std::max(ZQCommon::now(), m_heardTime + 1);
    if (r->isCmd()) {
        r->m_timeCmd = r->m_timeMsg = now;
        onServerCmd(r);
    } else if (r->isMsg()) {
        const auto entry = m_srvRequest.find(r->m_id());
        const auto asked = entry == m_srvRequest.end() ? nullptr : entry->second;
        if (asked) {
            asked->msgSet(r->msg(true));
            asked->m_timeMsg = now;
        }
        // An answer whose id isn't in the table arrives there as null, which onServerMsg() treats
        // as a loss.
        onServerMsg(asked);
    }
}

/// The server's commands that the session handles itself. All others become events named like their path.
struct ZQSession::Push {
    const char* path;
    void (ZQSession::*handler)(ZQEvent&);
};

const ZQSession::Push ZQSession::pushes[] = {
    {"/bankerfun/balance_update", &ZQSession::onBalanceUpdate},
    {"/lobby/status", &ZQSession::onStatusUpdate},
    {"/gamer/stat_rating_update", &ZQSession::onRatingUpdate},
    {"/gamer/top_update", &ZQSession::onTopUpdate},
    {"/lobby/ping", &ZQSession::onPing},
    {"/lobby/avatar_refresh", &ZQSession::onAvatarRefresh},
    {"/lobby/user_ban", &ZQSession::onBan},
    {"/lobby/user_block", &ZQSession::onBlock},
    {"/lobby/user_kill", &ZQSession::onKill},
    {"/lobby/lobby_drop", &ZQSession::onDrop},
    {"/lobby/lobby_timeout", &ZQSession::onTimeout},
    {"/lobby/tracklog", &ZQSession::onLog},
    {"/chat/global_message", &ZQSession::onMessage},
};

// A server's command waits for no answer, so it goes straight to the ready list, even past
// requests that are still unanswered.
void ZQSession::onServerCmd(const ZQSessionRequestPtr& r) {
    for (const Push& push : pushes)
        if (r->path() == push.path) r->cb(zqCallback(this, push.handler));
    r->complete(true);
    m_srvRequestReady.push_back(r);
}

void ZQSession::onServerMsg(const ZQSessionRequestPtr& r) {
    if (!r) {
        logMsg("server answer failed - invalid server answer");
        lost(1);
        return;
    }
    r->complete(true);
    // As in onProxyRecv(), one missing answer holds back the later ones, which keeps the order of
    // the requests.
    while (!m_srvRequestQuery.empty() && m_srvRequestQuery.front()->complete()) {
        m_srvRequestReady.push_back(m_srvRequestQuery.front());
        m_srvRequestQuery.pop_front();
    }
}

template <class T>
std::shared_ptr<T> ZQSession::lend(const ZQCallbackPtr& cb) {
    std::shared_ptr<T> http;
    // Exactly this class: ZQHttpData is also a ZQHttpString, but treats a text that is no tree as a failure.
    const auto idle =
        std::find_if(m_freeHttp.begin(), m_freeHttp.end(), [](const auto& free) { return typeid(*free) == typeid(T); });
    if (idle != m_freeHttp.end()) {
        http = std::static_pointer_cast<T>(*idle);
        m_freeHttp.erase(idle);
    } else {
        http = std::make_shared<T>();
        http->create();
    }
    // The busy list holds the exchange while it runs and lets onHttpRecv() recognise it; the
    // caller's callback travels in m_context. The timeout is set anew on each loan: a request
    // timeout of 30000 gives 24000.
    m_buzyHttp.push_back(http);
    http->m_context = cb;
    // A silent host fails its exchange, long before the session would end because of it.
    http->m_timeout = m_requestTimeout * 4 / 5;
    return http;
}

bool ZQSession::httpSend(const std::string& url, ZQCallbackPtr cb) {
    return httpSend(url, ZQDataPtr(), std::move(cb));
}

bool ZQSession::httpSend(const std::string& url, const ZQDataPtr& data, ZQCallbackPtr cb) {
    if (url.empty()) return false;
    return lend<ZQHttpData>(cb)->queryData(url, data, zqCallback(this, &ZQSession::onHttpRecv));
}

bool ZQSession::ask(const std::string& url, const ZQDataPtr& data, void (ZQSession::*answered)(ZQEvent&),
                    std::int64_t connectTimeout) {
    const auto http = lend<ZQHttpData>(zqCallback(this, answered));
    // Remembers the exchange of the current step until takeBack() forgets it. A connectTimeout of
    // 4000 gives the whole exchange 12000, in place of the timeout from lend().
    m_stepHttp = http;
    if (connectTimeout) {  // a question to a global list or a locator
        http->m_question = true;
        http->m_timeoutConnect = connectTimeout;
        // Enough for four round trips on a slow connection. Another address may still answer before the path times out.
        http->m_timeout = connectTimeout + 8000;
    }
    return http->queryData(url, data, zqCallback(this, &ZQSession::onHttpRecv));
}

bool ZQSession::httpSend(const std::string& url, const std::optional<std::string>& data, ZQCallbackPtr cb) {
    if (url.empty()) return false;
    return lend<ZQHttpString>(cb)->queryStr(url, data, zqCallback(this, &ZQSession::onHttpRecv));
}

void ZQSession::onHttpRecv(ZQEvent& e) {
    const auto found = std::find_if(m_buzyHttp.begin(), m_buzyHttp.end(),
                                    [&](const auto& http) { return http.get() == e.m_sender.as<ZQHttp>(); });
    if (found == m_buzyHttp.end()) return;
    const auto http = *found;
    // Off the busy list but not yet free, so a request that the callback starts can't borrow this
    // exchange. Cleaning has to wait until after the callback, which is given the exchange to read
    // the answer.
    m_buzyHttp.erase(found);
    if (const auto cb = http->m_context.share<ZQCallback>())
        cb->execute(zqEvent(ZQHttp::eventAnswReceive, http->error(), http, http));
    takeBack(http);
}

void ZQSession::takeBack(const std::shared_ptr<ZQHttp>& http) {
    http->clean();
    // The callback may have begun another step's exchange already; then m_stepHttp points to that
    // one and must stay.
    if (m_stepHttp == http) m_stepHttp = nullptr;
    // Up to 32 idle exchanges are kept; a further one is let go.
    if (m_freeHttp.size() > 31) return;
    m_freeHttp.push_back(http);
}

void ZQSession::takeBack(const std::shared_ptr<ZQHttpPack>& http) {
    http->clean();
    if (m_freeProxy.size() < 10) m_freeProxy.push_back(http);
}

bool ZQSession::sessionQuery() {
    if (!isActive()) return false;
    const std::int64_t now = ZQCommon::now(), passed = now - m_queryRecv;
    // Sent but not yet answered: a second query is not begun beside the first.
    if (m_querySend && !m_queryRecv) return true;
    // After an answer the next query waits for m_queryPeriod, or only for m_queryWait if requests
    // are waiting. With 1000 and 200, an answer 300 ago allows a query if something waits,
    // otherwise not before 1000. Before the first query both times are 0, so it goes out at once.
    if (m_queryRecv && passed < m_queryPeriod && (m_srvRequestWait.empty() || passed < m_queryWait)) return true;
    eventSend("/event/session/query/try", this);
    m_querySend = now;
    m_queryRecv = 0;
    const auto data = zqData("data");
    const auto query = data->nodeAdd("query");
    query->attrAdd("wait", m_queryWait);
    // The requests move to the sent list, where onServerMsg() completes them when their answers
    // come inside the query's answer.
    for (const auto& r : std::exchange(m_srvRequestWait, {})) {
        m_srvRequestQuery.push_back(r);
        query->m_nodes.push_back(r->cmd());
    }
    return sendProxy("/session/query", data, this, &ZQSession::onSessionQuery, false);
}

void ZQSession::onSessionQuery(ZQEvent& e) {
    // Set on a failure too, since 0 would mean that the query is still under way.
    m_queryRecv = ZQCommon::now();
    const auto r = e.m_data.share<ZQSessionRequest>();
    const auto answer = r && e.isOk() ? r->msg() : nullptr;
    if (!answer || !answer->isName("ok")) {
        logMsg(e.isError() ? "query failed - unknown error" : "query failed - answer error");
        eventSend("/event/session/query", this, ZQError::errorSessionLost);
        lost(3);
        return;
    }
    eventSend("/event/session/query", this, r->error());
    for (const auto& node : answer->m_nodes) {
        // Handling a node may end the session; the remaining ones are then dropped.
        if (!m_open) return;
        onServerRecv(zqRequest(node));
    }
}

}  // namespace ZQ::Modules::Session
