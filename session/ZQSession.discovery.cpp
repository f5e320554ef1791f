// Finding the server: the global list names locators, a locator names the proxies and the other hosts.
#include "session/ZQSession.h"
#include "app/ZQApplication.h"
#include "core/Secrets.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "core/ZQLocalizator.h"
#include "core/ZQStateMachine2.h"
#include "engine/Http.h"
#include "services/ZQHttpData.h"
#include "services/ZQTracker.h"

namespace ZQ::Modules::Session {
namespace {

// The name under which globalConfigSave() stores both address lists and globalConfigLoad() finds
// them at the next start.
constexpr const char* configFile = "app.global.config";
constexpr std::int64_t connectTimeout = 5000;
constexpr std::int64_t errorEmergency = ZQError::errorSessionEmergency;

// Writes the form that globalConfigUpdate() reads: a root "d" with the lists "gs" and "ls", whose
// entries "g" and "l" hold an encoded address in "u". An empty vector still gives its list node,
// just without entries.
std::string configText(const std::vector<std::string>& globals, const std::vector<std::string>& locators) {
    const auto d = zqData("d");
    const auto add = [&](const char* list, const char* name, const std::vector<std::string>& urls) {
        const auto node = d->nodeAdd(list);
        for (const auto& url : urls) {
            const auto entry = zqData(name);
            entry->attrAdd("u", ZQCommon::urlEncode(url));
            node->nodeAdd(entry);
        }
    };
    add("gs", "g", globals);
    add("ls", "l", locators);
    return d->toString();
}

std::int32_t indexOf(const std::vector<std::string>& list, const std::string& text) {
    const auto found = std::find(list.begin(), list.end(), text);
    return found == list.end() ? -1 : static_cast<std::int32_t>(found - list.begin());
}

/// Adds the addresses that `urls` doesn't have yet, in their order: at the front if `top`, else at the end.
void merge(std::vector<std::string>& urls, const ZQDataPtr& list, const char* name, bool top) {
    constexpr std::size_t shortest = 10;
    // Collected apart, so that the new addresses keep their order at the front too. With {A, B}
    // known and {C, B, D} received, `top` gives {C, D, A, B}, otherwise the result is {A, B, C,
    // D}.
    std::vector<std::string> fresh;
    // A missing list counts as an empty one.
    for (const auto& node : list ? list->m_nodes : std::vector<ZQDataPtr>()) {
        const std::string url = node->isName(name) ? ZQCommon::urlDecode(node->attr("u").value_or("")) : "";
        if (url.size() >= shortest && indexOf(urls, url) < 0 && indexOf(fresh, url) < 0) fresh.push_back(url);
    }
    urls.insert(top ? urls.begin() : urls.end(), fresh.begin(), fresh.end());
}

/// Moves the first address to the end: if it doesn't answer today, it may do so tomorrow. In a hotel's network every
/// host name may lead to the page where guests sign in, so later requests look up their host names again.
void rotate(std::vector<std::string>& urls) {
    engine::Network::distrust();
    if (!urls.empty()) std::rotate(urls.begin(), urls.begin() + 1, urls.end());
}

// Removes at most one address per call, the one that was first before the rotation. {A, B, C, D,
// E, F} becomes {B, C, D, E, F, A} and then loses A, while a list of five or fewer is merely
// rotated. Returns false if no address is left.
bool reconfig(std::vector<std::string>& urls) {
    rotate(urls);
    if (urls.size() > 5) urls.pop_back();
    return !urls.empty();
}

}  // namespace

// The addresses for a start without usable saved ones. globalUrl() replaces them.
std::string ZQSession::s_globalConfig = configText({"https://images.tables.example/locator/locator.xml"},
                                                   {"https://info.tables.example/tools/locator.php"});

// Forgets all known addresses, the saved ones included, and makes `globalUrl` the single starting
// point. With an empty argument no address is left and the result is false. The locators are
// unknown until the global list has been loaded from there.
bool ZQSession::globalUrl(const std::string& globalUrl) {
    s_globalConfig.clear();
    ZQApplication::app()->writeString(configFile, "");
    m_globalUrl.clear();
    m_locatorUrl.clear();
    if (globalUrl.empty()) return false;
    s_globalConfig = configText({globalUrl}, {});
    return true;
}

bool ZQSession::globalConfigLoad() {
    const auto text = ZQApplication::app()->readString(configFile);
    // The built-in text is read only if the saved one is missing or doesn't yield both lists.
    return (text && globalConfigUpdate(*text, false)) || globalConfigUpdate(s_globalConfig, false);
}

bool ZQSession::globalConfigSave() const {
    return ZQApplication::app()->writeString(configFile, configText(m_globalUrl, m_locatorUrl));
}

// Adds to the lists and removes nothing. Returns false if one of them is still empty, but keeps
// what it has merged until then, which the next call can complete.
bool ZQSession::globalConfigUpdate(const std::string& cfg, bool top) {
    const auto d = zqDataFromString(cfg);
    if (!d || !d->isName("d")) return false;
    merge(m_globalUrl, d->node("gs"), "g", top);
    merge(m_locatorUrl, d->node("ls"), "l", top);
    if (m_globalUrl.empty() || m_locatorUrl.empty()) return false;
    globalConfigSave();
    return true;
}

std::int32_t ZQSession::globalFind(const std::string& glob) const {
    return indexOf(m_globalUrl, glob);
}
std::int32_t ZQSession::locatorFind(const std::string& locator) const {
    return indexOf(m_locatorUrl, locator);
}
bool ZQSession::isGlobalExpire() const {
    // The queries set the time to 0 to have the list asked for again. isLocatorExpire() works in
    // the same way.
    return ZQCommon::now() - m_globalTime > m_globalTimeout;
}
bool ZQSession::isLocatorExpire() const {
    return ZQCommon::now() - m_locatorTime > m_locatorTimeout;
}
bool ZQSession::globalReconfig() {
    return reconfig(m_globalUrl);
}
bool ZQSession::locatorReconfig() {
    return reconfig(m_locatorUrl);
}

bool ZQSession::globalQuery() {
    logMsg("global query...");
    if (!m_state->conditionWork("ctGlobalQuery")) return false;
    eventSend("/event/session/global/try", this);
    // A list that is still fresh completes the condition at once without a request.
    if (isGlobalExpire()) {
        m_globalTime = m_globalError = 0;
        // ptLogonSession doesn't ask, since the other instance hands over its locator data. The
        // time is then set as if an answer had come.
        if (!m_state->pathIsRun("ptLogonSession") && !m_globalUrl.empty())
            return ask(globalCurrent(), nullptr, &ZQSession::onGlobalQuery, connectTimeout);
        m_globalTime = ZQCommon::now();
    }
    eventSend("/event/session/global", this);
    return m_state->conditionDone("ctGlobalQuery");
}

void ZQSession::onGlobalQuery(ZQEvent& e) {
    auto* http = e.m_data.as<ZQHttpData>();
    // An answer that comes after the condition has ended is ignored, so it can't change the lists
    // or complete a later step.
    if (!http || !m_state->conditionIsWork("ctGlobalQuery")) return;
    logMsg(fmt::format("global query, error={}", http->error()));
    // New addresses go behind the known ones, so those that have worked stay in front.
    const bool usable = !http->isError() && globalConfigUpdate(http->responseString().value_or(""), false);
    if (!usable) rotate(m_globalUrl);
    // 0 makes the next path ask again, and after the rotation it asks another address if there is
    // one.
    m_globalTime = usable ? ZQCommon::now() : 0;
    // Without an answer the addresses known from earlier will do.
    const bool goesOn = !m_globalUrl.empty() && !m_locatorUrl.empty();
    // Suppose the request fails with {G1, G2} and {L1} known. The list becomes {G2, G1}, the error
    // is 0 and the path goes on to L1. Only if a list is empty does the step fail, with 1 for an
    // HTTP error and errorEmergency for an unusable answer.
    m_globalError = goesOn ? 0 : http->isError() ? 1 : errorEmergency;
    const std::int64_t error = m_globalError;
    track("app", "global", error);
    eventSend("/event/session/global", this, error);
    error ? m_state->conditionFail("ctGlobalQuery", error) : m_state->conditionDone("ctGlobalQuery");
}

// m_proxyId is left alone, and since the proxy lists are empty now, isProxySelect() is false until
// a new choice is made.
void ZQSession::locatorClear() {
    m_locatorTime = m_locatorError = 0;
    m_locatorData = zqData("locator");
    m_localCountry = m_localCity = m_localLanguage = 0;
    m_localIp = "0.0.0.0";
    m_announceShow = m_emergencyShow = false;
    m_announcePeriod = 0;
    m_proxyUrlHttp.clear();
    m_proxyUrlSock.clear();
}

/// The session data that another instance of the client has handed to logonSession(), while that logon runs; else null.
ZQDataPtr ZQSession::handedOver() const {
    auto context =
        m_state->pathIsRun("ptLogonSession") ? m_state->pathContext("ptLogonSession").share<ZQData>() : nullptr;
    return context && context->isName("logon_session") ? context : nullptr;
}

// The common end of the step for handed-over, cached and newly received data.
bool ZQSession::finishLocator(std::int64_t error) {
    m_locatorError = error;
    if (error)
        m_locatorTime = 0;
    else if (isLocatorExpire())
        m_locatorTime = ZQCommon::now();
    eventSend(eventLocator, this, error);
    if (!error) return m_state->conditionDone("ctLocatorQuery");
    m_state->conditionFail("ctLocatorQuery", error);
    return false;
}

bool ZQSession::locatorQuery() {
    logMsg("locator query...");
    if (!m_state->conditionWork("ctLocatorQuery")) return false;
    eventSend("/event/session/locator/try", this);
    const auto context = handedOver();
    // The dotted name follows the tree that onLocatorQuery() builds: "locator" holds "resp", which
    // holds the "ok" answer.
    if (const auto ok = context ? context->node("locator.resp.ok") : nullptr) {
        locatorClear();
        // The handed-over session belongs to one particular proxy, so exactly that one has to be
        // in the list. Another one won't do, and the step fails.
        if (!locatorConfig(ok) ||
            proxySelect(context->attr("http").value_or(""), context->attr("sock").value_or("")) < 0)
            return finishLocator(errorEmergency);
        m_locatorData = context->node("locator")->clone();
    } else if (isLocatorExpire()) {
        // If no locator address is known, the code falls through to the end with empty proxy
        // lists. proxySelect() then returns -1 and the step fails with errorEmergency.
        locatorClear();
        if (!m_locatorUrl.empty()) {
            const auto* app = ZQApplication::app();
            const auto data = zqData("data");
            const auto client = data->nodeAdd("client");
            client->attrAdd("url", "");
            client->attrAdd("device", app->system(true));
            client->attrAdd("code", app->code());
            client->attrAdd("partner", app->partner());
            client->attrAdd("project", app->projectId());
            client->attrAdd("version", app->version());
            client->attrAdd("interface", ZQLocalizator::language());
            return ask(locatorCurrent(), data, &ZQSession::onLocatorQuery, connectTimeout);
        }
    }
    // With cached data the proxy chosen earlier is kept, and a new one is drawn only if there is
    // none.
    return finishLocator(isProxySelect() || proxySelect() >= 0 ? 0 : errorEmergency);
}

void ZQSession::onLocatorQuery(ZQEvent& e) {
    auto* http = e.m_data.as<ZQHttpData>();
    if (!http) return;
    logMsg(fmt::format("locator query, error={}", http->error()));
    if (!m_state->conditionIsWork("ctLocatorQuery")) return;
    std::int64_t error = http->error();
    const auto answer = error ? nullptr : http->responseData();
    if (answer) {
        // Read before the answer is judged, so that even a server that refuses this client can
        // tell it where to find an update.
        const std::string update = ZQCommon::urlDecode(answer->attr("config.update.url").value_or(""));
        if (!update.empty()) ZQApplication::app()->projectUpdateUrl(update);
        if (answer->isName("ok")) {
            const auto context = handedOver();
            const bool chosen = locatorConfig(answer) && (context ? proxySelect(context->attr("http").value_or(""),
                                                                                context->attr("sock").value_or(""))
                                                                  : proxySelect()) >= 0;
            if (!chosen) error = errorEmergency;
        } else if (answer->isName("error")) {
            // A refusal has to end as an error. A code of 0 or below, such as -3, first becomes 0
            // and then errorEmergency.
            error = std::max(answer->error(), 0);
            if (!error) error = errorEmergency;
        } else {
            error = ZQError::errorSessionNetwork;
        }
    }
    track("app", "locator", error);
    if (!error) {
        // Keeps the request and the answer together in the form that info() passes on and
        // locatorQuery() reads from another instance.
        m_locatorData = zqData("locator");
        m_locatorData->nodeAdd("reqv")->nodeAdd(http->requestData()->clone());
        m_locatorData->nodeAdd("resp")->nodeAdd(answer->clone());
        // Stores the addresses in their present order, so that the next start begins with those that answer. Failures
        // don't store it: without a network no address answers, which says nothing about them.
        globalConfigSave();
        finishLocator(0);
        return;
    }
    // An answer named "error" shows that the address works, so it keeps its place. Any other
    // failure lets the next attempt use another address.
    if (!answer || !answer->isName("error")) rotate(m_locatorUrl);
    if (error == errorEmergency || error == ZQError::errorSessionVersion) {
        // The server itself refuses this client: asking again is no use.
        m_locatorTime = 0;
        m_locatorError = error;
        eventSend(eventLocator, this, error);
        // Fails the whole path instead of the condition, so that no further attempts follow.
        m_state->pathFail(error);
        return;
    }
    // While attempts are left, a network error stays what it is and the step may be repeated. On
    // the last one it is reported as errorEmergency.
    const bool last = m_state->conditionAttemptsLeft("ctLocatorQuery") == 0;
    finishLocator(last && error == ZQError::errorSessionNetwork ? errorEmergency : error);
}

// Returns false and changes nothing unless the answer is "ok" and has both "client" and "config".
// The proxies are appended, so locatorClear() has to run before it, else old ones would stay in
// the lists.
bool ZQSession::locatorConfig(const ZQDataPtr& data) {
    const auto client = data && data->isName("ok") ? data->node("client") : nullptr;
    const auto config = client ? data->node("config") : nullptr;
    if (!config) return false;
    auto* app = ZQApplication::app();
    m_localIp = client->attr("ip").value_or("0.0.0.0");
    m_localCountry = client->attrInt("country");
    m_localCity = client->attrInt("city");
    m_localLanguage = client->attrInt("language");
    app->localIP(m_localIp);
    app->localCountry(ZQCommon::countryById(m_localCountry));
    app->localCity(std::to_string(m_localCity));
    app->localLanguage(ZQCommon::languageById(m_localLanguage));

    // A project may have switches of its own, whose names end in its id. They take precedence.
    const auto show = [&](const std::string& name) {
        // With a project id of 12, show("emergency") first reads "show.emergency12" and takes
        // "show.emergency" if that is missing or empty.
        const std::string own = config->attr("show." + name + app->projectId()).value_or("");
        return own.empty() ? config->attr("show." + name).value_or("") : own;
    };
    m_announceShow = show("announce") == "yes";
    m_announcePeriod = ZQCommon::stringToLong(show("announce_period"));
    m_emergencyShow = show("emergency") == "yes";

    if (const auto connect = config->node("connect")) {
        for (const auto& proxy : connect->m_nodes) {
            if (!proxy->isName("proxy")) continue;
            // Both lists grow together, even if an attribute is missing, because one index has to
            // name the same proxy in both.
            m_proxyUrlHttp.push_back(proxy->attr("cgi").value_or(""));
            m_proxyUrlSock.push_back(proxy->attr("sock").value_or(""));
        }
    }
    logMsg(fmt::format("locator ip={} country={} city={} language={}", m_localIp, m_localCountry, m_localCity,
                       m_localLanguage));
    constexpr std::pair<const char*, std::string*> hosts[] = {
        {"urls.auth", &s_urlAuth}, {"urls.cgi", &s_urlCgi}, {"urls.img", &s_urlImg}, {"urls.ps", &s_urlPs}};
    const auto named = [&](const auto& host) { return config->isAttr(host.first); };
    // The hosts are replaced only if the answer names all four. Even then a value of fewer than 4
    // characters leaves its old host in place.
    if (std::all_of(std::begin(hosts), std::end(hosts), named))
        for (const auto& [name, host] : hosts)
            if (const std::string value = *config->attr(name); value.size() >= 4) *host = value;
    auto* tracker = app->tracker();
    // The tracker gets its settings before the install and the launch are reported to it.
    tracker->trackConfigure(config->node("tracker"));
    tracker->supportConfigure(config->node("support"));
    tracker->trackInstall();
    tracker->trackLaunch();
    return true;
}

bool ZQSession::isProxySelect() const {
    // The shorter list counts, so the index is valid in both.
    const auto count = static_cast<std::int32_t>(std::min(m_proxyUrlHttp.size(), m_proxyUrlSock.size()));
    return m_proxyId >= 0 && m_proxyId < count;
}

// Draws a random proxy and tries to avoid the current one. After 20 draws without luck the last
// one stands, which may be the current one again. A single proxy is taken without drawing, and an
// empty list gives -1.
std::int32_t ZQSession::proxySelect() {
    const auto count = static_cast<std::int32_t>(m_proxyUrlHttp.size());
    const std::int32_t current = m_proxyId;
    m_proxyId = count ? 0 : -1;
    for (int draws = 0; count > 1 && draws < 20; ++draws) {
        m_proxyId = ZQCommon::getRnd(0, count);
        if (isProxySelect() && m_proxyId != current) break;
    }
    if (count && !isProxySelect()) m_proxyId = 0;
    const std::string host = proxyUrlHttp();
    logMsg(fmt::format("proxy selected id = '{}'{}{}", m_proxyId, count ? " name = " : "",
                       host.size() > 8 ? host.substr(8, 3) : ""));
    return m_proxyId;
}

std::int32_t ZQSession::proxySelectNotCurrent() {
    if (m_proxyUrlHttp.empty()) {
        logMsg("cant select proxy - no proxy urls in config");
        return m_proxyId = -1;
    }
    const std::int32_t current = m_proxyId;
    // With a single proxy each call returns 0. If that is the current one, the tries run out and
    // it stays selected.
    for (int tries = 0; tries < 20 && proxySelect() == current;) ++tries;
    return m_proxyId;
}

// Both addresses must match at the same index. Without a match nothing remains selected and the
// result is -1, so a previous choice is lost.
std::int32_t ZQSession::proxySelect(const std::string& proxyUrlHttp, const std::string& proxyUrlSock) {
    logMsg(fmt::format("proxy selecting '{}' and '{}'", secrets::hideAddress(proxyUrlHttp),
                       secrets::hideAddress(proxyUrlSock)));
    m_proxyId = -1;
    for (std::size_t i = 0; i < m_proxyUrlHttp.size() && m_proxyId < 0; ++i)
        if (m_proxyUrlHttp[i] == proxyUrlHttp && m_proxyUrlSock[i] == proxyUrlSock)
            m_proxyId = static_cast<std::int32_t>(i);
    if (m_proxyId >= 0)
        logMsg(fmt::format("proxy selected id = '{}'", m_proxyId));
    else
        logMsg(m_proxyUrlHttp.empty() ? "cant select proxy - no proxy urls in config"
                                      : "cant select proxy - no appropriate urls");
    return m_proxyId;
}

}  // namespace ZQ::Modules::Session
