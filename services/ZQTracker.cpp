/*
 * Registers the device with the tracker script, reports usage events and sends the player's
 * reports to support. The id in m_id is the gate for events: trackInstall() takes it from storage
 * or asks the script for it, events go to the script only while it is there, and a failed answer
 * to an event clears it. Event reports travel through the session, while logs and support reports
 * use exchanges of their own, kept in m_exchanges. The addresses are static, and a support report
 * is refused while its address is empty.
 */
#include "services/ZQTracker.h"

#include "app/ZQApplication.h"
#include "core/Secrets.h"
#include "core/Utf16.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Services.h"
#include "services/ZQHttpData.h"
#include "services/ZQWebBridge.h"
#include "session/ZQSession.h"

using engine::Analytics;

namespace ZQ::Common {
namespace {

constexpr const char* fileId = "device.tracker.id";
constexpr const char* fileUrl = "device.tracker.url";

// Requires that the application object exists. userId() tests the pointer before it comes here, so
// it also works earlier.
const ZQApplication& app() {
    return *ZQApplication::app();
}

// Changes its own copy, so the caller's version stays as it is: "1.2.3" gives "1_2_3".
std::string underscored(std::string version) {
    std::replace(version.begin(), version.end(), '.', '_');
    return version;
}

// Null when the client does not run on the web, so callers test the result before they call the
// page.
ZQWebBridge* webHost() {
    return app().isWeb() ? app().webBridge() : nullptr;
}

// Without a session nothing is sent, cb is dropped and the result is false. The handler then does
// not run, so m_id keeps its value.
bool post(const ZQDataPtr& report, ZQCallbackPtr cb) {
    auto* session = app().session();
    return session && session->httpSend(ZQTracker::trackerUrl, report, std::move(cb));
}

/// The answer of an exchange; null if it failed.
ZQDataPtr answerOf(const ZQEvent& e) {
    // Event data of another type, an unfinished or failed exchange, a missing response and a
    // response marked as an error all end as null, so the handlers need a single test.
    auto* exchange = e.m_data.as<Http::ZQHttpData>();
    const ZQDataPtr answer =
        exchange && exchange->isFinish() && !exchange->isError() ? exchange->responseData() : nullptr;
    return answer && !answer->isError() ? answer : nullptr;
}

/// The name of a report that was sent, for the log.
std::string nameOf(const ZQEvent& e) {
    // Reads back the "cm" that report() wrote into the node "track" of the request.
    auto* exchange = e.m_data.as<Http::ZQHttpData>();
    const ZQDataPtr request = exchange ? exchange->requestData() : nullptr;
    return request ? request->attr("track.cm").value_or("") : "";
}

/// Describes the device for support. The last bracket is left open: callers close it.
std::string deviceText() {
    return fmt::format("LOG DESCRIPTION:\n\n[UTC:{}].[LOCAL:{}]\n[{}].[{}].[{}]\n[{}].[{}]\n[{}x{}.{}]\n[{}",
                       ZQCommon::nowUtcDateTime(), ZQCommon::nowDateTime(), app().targetName(), app().projectName(),
                       app().version(), app().platform(), app().device(), app().width(), app().height(), app().dpi(),
                       app().os());
}

/// <name><![CDATA[text]]></name>
std::string element(std::string_view name, std::string text) {
    constexpr std::string_view end = "]]>", apart = "]]]]><![CDATA[>";
    // A "]]>" inside the text would end the section early, so it is split over two sections:
    // "a]]>b" is read back as "a]]" and ">b". The replacement contains "]]>" itself, so the search
    // goes on behind it (from 1 to 16 in this example); otherwise the loop would find it again
    // without end.
    for (std::size_t at = 0; (at = text.find(end, at)) != std::string::npos; at += apart.size())
        text.replace(at, end.size(), apart);
    return fmt::format("<{0}><![CDATA[{1}]]></{0}>", name, text);
}

}  // namespace

std::int32_t ZQTracker::userId() {
    const auto* session = ZQApplication::app() ? app().session() : nullptr;
    return session && session->isLogon() ? session->id() : 0;
}

// Without a node "zq" the current settings stay. With one, both are replaced, and a missing "url"
// leaves trackerUrl empty, which sends trackInstall() to its fallbacks.
void ZQTracker::trackConfigure(const ZQDataPtr& tracker) {
    const ZQDataPtr settings = tracker ? tracker->node("zq") : nullptr;
    if (!settings) return;
    trackerDisable = !settings->attrBool("enable");
    trackerUrl = settings->attr("url").value_or("");
    logMsg("reconfig to '" + secrets::hideAddress(trackerUrl) + "'", "green");
}

/// Returns a new report with a node "track", and with a node "user" if a player is logged on.
ZQDataPtr ZQTracker::report(const std::string& cm, const std::int64_t* error) const {
    auto data = zqData("data");
    const auto track = data->nodeAdd("track");
    track->attrAdd("id", m_id);
    track->attrAdd("cm", cm);
    // The pointer separates "no error attribute" from an error of 0: the install report passes
    // null, the remove report the address of a 0.
    if (error) track->attrAdd("error", *error);
    track->attrAdd("code", app().code());
    track->attrAdd("device", app().system(true));
    track->attrAdd("project", app().projectId());
    track->attrAdd("version", app().version());
    track->attrAdd("interface", app().languageSystem());
    if (const std::int32_t user = userId()) data->attrAdd("user.id", user);
    return data;
}

// Settles the address first, then the id. An address that is already set wins over the stored one,
// and that one over the address built from s_urlCgi; if none is found, nothing is sent. A valid
// stored id ends the work without a request. Otherwise the script is asked for one, and
// onTrackInstall() finishes the registration.
void ZQTracker::trackInstall() {
    if (isInstalled()) return;
    if (trackerUrl.empty()) trackerUrl = app().readString(fileUrl).value_or("");
    if (trackerUrl.empty() && !Modules::Session::ZQSession::s_urlCgi.empty())
        trackerUrl = "https://" + Modules::Session::ZQSession::s_urlCgi + "/tracker.php";
    if (trackerUrl.empty()) {
        logMsg("tracker is disabled, url is invalid", "red");
        return;
    }
    logMsg("url is '" + secrets::hideAddress(trackerUrl) + "'");
    logMsg("tracker init...", "green");
    m_id = app().readString(fileId).value_or("");
    if (isValid()) {
        logMsg("tracker init ok", "green");
        return;
    }
    if (auto* page = webHost()) page->jsTrackInstall(app().system(true));
    post(report("install", nullptr), zqCallback(this, &ZQTracker::onTrackInstall));
}

void ZQTracker::onTrackInstall(ZQEvent& e) {
    // Several install reports can be under way, since m_id stays empty until an answer brings an
    // id. The first good answer sets it, and later ones stop here.
    if (isInstalled()) return;
    const ZQDataPtr answer = answerOf(e);
    if (answer) m_id = answer->attr("track.id").value_or("");
    if (!isValid()) {
        m_id.clear();
        logMsg("tracker init failed - send install failed", "red");
        return;
    }
    logMsg("tracker init ok", "green");
    // m_id was empty on entry, so a valid id proves that answerOf() found a good exchange, and
    // e.m_data needs no further test. The address is taken from that exchange because
    // trackConfigure() may have changed trackerUrl since the request.
    app().writeString(fileId, m_id);
    app().writeString(fileUrl, e.m_data.as<Http::ZQHttp>()->url());
}

// The id stays in place while the report is under way, so events still go out until
// onTrackRemove() clears it.
void ZQTracker::trackRemove() {
    if (!isInstalled()) return;
    constexpr std::int64_t none = 0;
    if (auto* page = webHost()) page->jsTrackRemove(app().system(true));
    post(report("remove", &none), zqCallback(this, &ZQTracker::onTrackRemove));
}

void ZQTracker::onTrackRemove(ZQEvent& e) {
    if (!isInstalled()) return;
    const bool good = answerOf(e) != nullptr;
    // The id in memory goes in either case, but the stored one is blanked only on success. After a
    // failure the next trackInstall() can therefore read the old id from storage and take it up
    // again.
    m_id.clear();
    logMsg(good ? "send remove ok" : "send remove failed", good ? "green" : "red");
    if (good) app().writeString(fileId, "");
}

void ZQTracker::trackLaunch() {
    constexpr std::int64_t shortest = 59;
    const std::int64_t now = ZQCommon::now();
    // The interval matters while there is no id, because isLaunched() is false then even if
    // m_launch is set. With m_launch at 1000, a call at 1059 is ignored and one at 1060 counts as
    // a new launch.
    if (isLaunched() || now - m_launch <= shortest) return;
    m_launch = now;
    trackEvent("app", "launch", "", 0);
}

void ZQTracker::trackShutdown() {
    if (!isLaunched()) return;
    // With 0, isLaunched() turns false, and the next trackLaunch() is no longer held back by the
    // time of this launch.
    m_launch = 0;
    trackEvent("app", "shutdown", "", 0);
}

void ZQTracker::trackScreen(const std::string& name) {
    // Screens leave a line in the log only; neither analytics nor the tracker script is told.
    logMsg("screen " + name);
}

void ZQTracker::mirrorRun(const std::string& action) const {
    // The version is part of the event's name: a launch of version 1.2.3 is logged as
    // "launch_1_2_3" with the text "launch application".
    Analytics::get().log(action + "_" + underscored(app().version()), action + " application", 1);
    logMsg("app " + action);
}

void ZQTracker::mirrorEvent(const std::string& category, const std::string& action, const std::string& info,
                            std::int64_t error) const {
    // The separator appears only if there is info: "shop" with error 5 gives "shop; error=5",
    // empty info gives "error=5".
    Analytics::get().log(action + "_" + underscored(app().version()),
                         fmt::format("{}{}error={}", info, info.empty() ? "" : "; ", error), 1);
    logMsg(category + " " + action);
}

void ZQTracker::mirrorBuy(const std::string& category, const std::string& action, const std::string&,
                          const std::string& name, const std::string& purchase, const std::string& currency,
                          const std::string& cash, const std::string& amount, std::int64_t error) const {
    // Only these two actions reach analytics, under their plain names without the version. Other
    // actions just leave a line in the log.
    if (action == "buy_cash" || action == "buy_free")
        Analytics::get().log(action,
                             fmt::format("name:{}; purchase:{}; currency:{}; cash:{}; amount:{}; error:{}", name,
                                         purchase, currency, cash, amount, error),
                             1);
    logMsg(category + " " + action + " " + purchase);
}

void ZQTracker::trackEvent(const std::string& category, const std::string& action, const std::string& info,
                           std::int64_t error) {
    // Comes before the test for the id, so analytics also gets the events of a device that is not
    // registered.
    mirrorEvent(category, action, info, error);
    if (!isInstalled()) return;
    if (auto* page = webHost()) page->jsTrackEvent(category, action + "_" + underscored(app().version()), info, error);
    // The dots are written even if info is empty, so the event of trackLaunch() arrives as
    // "app.launch." with error 0.
    post(report(category + "." + action + "." + info, &error), zqCallback(this, &ZQTracker::onTrackEvent));
}

void ZQTracker::trackBuy(const std::string& category, const std::string& action, const std::string& trId,
                         const std::string& name, const std::string& purchase, const std::string& currency,
                         const std::string& cash, const std::string& amount, std::int64_t error) {
    mirrorBuy(category, action, trId, name, purchase, currency, cash, amount, error);
    if (!isInstalled()) return;
    if (auto* page = webHost()) page->jsTrackBuy(category, action, trId, name, purchase, currency, cash, amount, error);
    const ZQDataPtr data = report(category + "." + action, &error);
    const auto buy = data->nodeAdd("buy");
    // The first pair spells out the type that the braces after it take on. The values are
    // references to the parameters, which outlast the loop, so the list copies no strings.
    for (const auto& [key, value] : {std::pair<const char*, const std::string&>{"tr", trId},
                                     {"purchase", purchase},
                                     {"currency", currency},
                                     {"cash", cash},
                                     {"amount", amount}})
        buy->attrAdd(key, value);
    post(data, zqCallback(this, &ZQTracker::onTrackEvent));
}

void ZQTracker::onTrackEvent(ZQEvent& e) {
    // An answer can arrive after the id was cleared by a removal or by another failed event. It is
    // ignored then, so it cannot bring the id back.
    if (!isInstalled()) return;
    const ZQDataPtr answer = answerOf(e);
    // Every answer has to name the id again, and that id replaces the current one. A failed
    // exchange, an answer without an id or a tracker disabled in the meantime clears it, and
    // events then go only to analytics until trackInstall() succeeds. The stored id is not touched
    // here.
    m_id = answer ? answer->attr("track.id").value_or("") : "";
    const bool good = isValid();
    if (!good) m_id.clear();
    logMsg(fmt::format("send '{}' event {}", nameOf(e), good ? "ok" : "failed"), good ? "green" : "red");
}

void ZQTracker::trackLog(const std::string& category, const std::string& ev, const std::string& info) {
    trackLog(category, ev, info, ZQCommon::logHistory(10));
}

void ZQTracker::trackLog(const std::string& category, const std::string& ev, const std::string& info,
                         const std::string& log) {
    // Stricter than the test in trackEvent(): a disabled tracker or an empty address stops the
    // report as well. Nothing is sent on the event bus in that case, so a listener must not count
    // on eventLogSent.
    if (!isValid()) return;
    constexpr std::int64_t none = 0;
    const ZQDataPtr data = report(ev, &none);
    const auto track = data->node("track");
    track->attrAdd("ct", category);
    track->attrAdd("app", app().projectName());
    track->attrAdd("info", info);
    // report() leaves the id out when nobody is logged on; here it is passed in any case, then as
    // 0.
    data->attrAdd("user.id", userId());
    // An empty log leaves out the whole text, the description of the device included.
    if (!log.empty())
        data->nodeAdd("log")->dataSet(ZQCommon::urlEncodeStd(
            fmt::format("{}]\nNAVIGATOR STACK:\n\n[windowName=]\n\nUSER DETAILS:\n\n[userID={}]\n{}\n\nLOG:\n\n{}",
                        deviceText(), userId(), app().local(), log)));
    const Exchange sent = exchange();
    // Set before the query starts, because onTrackLog() reads the name of the event from it.
    sent->m_context = ev;
    sent->queryStr(trackerUrl, data->toString(), zqCallback(this, &ZQTracker::onTrackLog));
}

void ZQTracker::onTrackLog(ZQEvent& e) {
    const auto* exchange = e.m_data.as<Http::ZQHttpString>();
    // The conditional yields a temporary optional, which this reference keeps alive to the end of
    // the method.
    const auto& text = exchange ? exchange->responseString() : std::nullopt;
    const ZQDataPtr answer = text ? zqDataFromString(*text) : nullptr;
    // Whether the id survives and whether the log was accepted are separate questions: an answer
    // without an error but also without "track.log_id" keeps the id, yet is reported as a failure.
    if (!answer || answer->isError()) m_id.clear();
    if (answer && answer->isAttr("track.log_id")) {
        eventSend(eventLogSent, answer->attr("track.url").value_or(""));
        return;
    }
    logMsg(fmt::format("send '{}' event failed", exchange ? exchange->context().as<std::string>("") : ""));
    eventSend(eventLogSent, this, 1);
}

void ZQTracker::supportConfigure(const ZQDataPtr& support) {
    // The two nodes are handled independently. A missing node keeps its old settings, while a node
    // that lacks an attribute empties that setting. Problems and complaints share one address.
    if (const ZQDataPtr path = support ? support->node("path") : nullptr) {
        supportMailUrl = path->attr("send_email").value_or("");
        supportProblemUrl = supportComplaintUrl = path->attr("send_problem").value_or("");
        supportLogUrl = path->attr("send_log").value_or("");
        chatBanUrl = path->attr("chat_ban").value_or("");
    }
    if (const ZQDataPtr email = support ? support->node("email") : nullptr) {
        supportMailBugReport = email->attr("bug_report").value_or("");
        supportMailFromDefault = email->attr("from_default").value_or("");
        supportMailBugReportCC = email->attr("bug_report_cc").value_or("");
    }
    for (const auto& [name, url] : {std::pair<const char*, const std::string&>{"email", supportMailUrl},
                                    {"problem", supportProblemUrl},
                                    {"complaint", supportComplaintUrl},
                                    {"log", supportLogUrl}})
        logMsg(fmt::format("support {} url is '{}'", name, secrets::hideAddress(url)), "green");
}

// The list shares ownership, so an exchange outlives the method that started it, which holds only
// a local pointer. The caller still has to set the context and start the query.
ZQTracker::Exchange ZQTracker::exchange() {
    std::erase_if(m_exchanges, [](const Exchange& old) { return old->isFinish(); });
    auto fresh = std::make_shared<Http::ZQHttpString>();
    m_exchanges.push_back(fresh);
    return fresh;
}

void ZQTracker::sendMailToSupport(const std::string& name, const std::string& emailFrom, const std::string& emailCc,
                                  const std::string& subject, const std::string& description, const std::string& logUrl,
                                  ZQCallbackPtr cb) {
    const auto isAddress = [](const std::string& text) { return utf16::length(text) > 5; };
    logMsg("send email to support...");
    const std::string& from = isAddress(emailFrom) ? emailFrom : supportMailFromDefault;
    const std::string cc = supportMailBugReport + (isAddress(emailCc) ? "," + emailCc : "");
    // For free text, which is URL-encoded before it goes into its section. The address fields use
    // element() directly.
    const auto encoded = [](const char* key, const std::string& text) {
        return element(key, ZQCommon::urlEncodeStd(text));
    };
    logMsg("send email to support, prepare...");
    std::string text = "<message>" + element("email_to", supportMailBugReport) + element("email_from", from) +
                       element("email_cc", cc) + element("reply_to", from) + encoded("name", name) +
                       encoded("subj", subject);
    logMsg("send email to support, make description...");
    text += encoded("descr", logUrl + "\n\n" + (description.empty() ? "no description" : description)) +
            encoded("info", app().description());
    logMsg("send email to support, make report...");
    text += encoded("body", ZQCommon::logHistory(350, 500'000)) + "</message>";
    if (supportMailUrl.empty()) {
        // The event has no name here, so the callback gets a nameless one with the code 1.
        callbackDelay(&ZQTracker::onReportRefused, zqEvent({}, 1, this, {}, std::move(cb)));
        return;
    }
    logMsg("send email to support, sending...");
    // The callback is attached to the exchange itself, so it gets the exchange's own event, not
    // the result that onReportSent() makes for the other reports.
    exchange()->queryStr(supportMailUrl, text, std::move(cb));
}

void ZQTracker::sendLogToSupport(const std::string& lines, ZQCallbackPtr cb) {
    logMsg("send log to support, sending " + lines + "...");
    sendReport(eventLogSent, supportLogUrl,
               fmt::format("{}]\n\nNAVIGATOR STACK:\n[path=unknown]\n\nUSER "
                           "DETAILS:\n[userID={}]\n[local={}]\n\nLOG:\n\n{}\n",
                           deviceText(), userId(), app().local(), ZQCommon::logHistory()),
               std::move(cb));
}

void ZQTracker::sendComplaintToSupport(const std::string& email, const std::string& guidlog, const std::string& message,
                                       std::int64_t uid, ZQCallbackPtr cb) {
    logMsg(fmt::format("send complaint to user {} to support, sending problem with log...", uid));
    // uid is the player complained about. Of these values only the message is URL-encoded.
    auto data = zqData("data");
    data->attrAdd("complaint.uid", uid);
    data->attrAdd("complaint.email", email);
    data->attrAdd("complaint.log", guidlog);
    data->attrAdd("complaint.message", ZQCommon::urlEncodeStd(message));
    sendReport(eventComplaintSent, supportComplaintUrl, data->toString(), std::move(cb));
}

void ZQTracker::sendProblemToSupport(const std::string& email, const std::string& guidlog, const std::string& message,
                                     ZQCallbackPtr cb) {
    logMsg("send problem to support, sending problem with log...");
    // supportConfigure() gives problems and complaints the same address, so the prefix "problem."
    // is what sets this report apart from a complaint.
    auto data = zqData("data");
    data->attrAdd("problem.email", email);
    data->attrAdd("problem.log", guidlog);
    data->attrAdd("problem.message", ZQCommon::urlEncodeStd(message));
    sendReport(eventProblemSent, supportProblemUrl, data->toString(), std::move(cb));
}

// Common path of logs, complaints and problems. The event's name travels as the context of the
// exchange, which lets one handler serve all three kinds. The session's key is joined to the
// address with nothing between them.
void ZQTracker::sendReport(const char* event, const std::string& url, const std::string& text, ZQCallbackPtr cb) {
    if (url.empty()) {
        callbackDelay(&ZQTracker::onReportRefused, zqEvent(event, 1, this, "", std::move(cb)));
        return;
    }
    const auto* session = app().session();
    const Exchange sent = exchange();
    sent->m_context = event;
    sent->queryStr(url + (session ? session->key() : ""), text, zqCallback(this, &ZQTracker::onReportSent),
                   std::move(cb));
}

void ZQTracker::onReportRefused(ZQEvent& e) {
    logMsg("support's address is not known yet");
    // m_info holds the caller's callback, which may be null. The code 1 is the same that
    // onReportSent() gives for a failure.
    if (const auto cb = e.m_info.share<ZQCallback>()) cb->execute(zqEvent(e.m_name, 1, this, e.m_data));
}

void ZQTracker::onReportSent(ZQEvent& e) {
    const auto* exchange = e.m_data.as<Http::ZQHttpString>();
    if (!exchange) return;
    const std::string event = exchange->context().as<std::string>("");
    // The context set by sendReport() tells the kind; whatever is neither a log nor a problem is
    // logged as a complaint.
    const char* kind = event == eventLogSent ? "log" : event == eventProblemSent ? "problem" : "complaint";
    const std::string text = exchange->responseString().value_or("");
    const ZQDataPtr answer = exchange->isError() ? nullptr : zqDataFromString(text);
    // Success needs an answer whose root is named "ok". A failed exchange is not parsed at all and
    // counts as an error.
    const bool good = answer && answer->isName("ok");
    logMsg(exchange->isError()
               ? fmt::format("send {} to support, error", kind)
               : fmt::format("send {} to support {}.\nthe answer is '{}'", kind, good ? "ok" : "error", text));
    // Held in a local pointer, since the callback may send another report, and exchange() then
    // drops finished exchanges, possibly this one.
    const ZQCallbackPtr cb = exchange->m_cbEvent;
    if (cb) cb->execute(zqEvent(event, good ? 0 : 1, this, good ? answer->attr("guid").value_or("") : ""));
}

}  // namespace ZQ::Common
