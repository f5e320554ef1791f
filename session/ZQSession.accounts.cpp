// Questions about accounts while nobody is logged on, and what links an account to this device.
#include "session/ZQSession.h"
#include "app/ZQApplication.h"
#include "core/Secrets.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "core/ZQLocalizator.h"
#include "core/ZQStateMachine2.h"
#include "models/ZQMUser.h"
#include "services/ZQFile.h"
#include "services/ZQHttpData.h"
#include "services/ZQPush.h"
#include "session/ZQHttpPack.h"

namespace ZQ::Modules::Session {

bool ZQSession::lastQuick(const std::string& quick) {
    return begin("ptLast", "last_quick", {{"quick", quick}});
}

bool ZQSession::lastGcid(const std::string& quick, const std::string& gcid) {
    return begin("ptLast", "last_gcid", {{"quick", quick}, {"gcid", gcid}});
}

bool ZQSession::remind(const std::string& email) {
    return begin("ptRemind", "remind", {{"email", email}});
}

bool ZQSession::secret(const std::string& social, const std::string& token, const std::string& socid) {
    return begin("ptSecret", "secret", {{"social", social}, {"token", token}, {"socid", socid}});
}

bool ZQSession::lastQuery(const ZQDataPtr& data) {
    return data && data->isAttr("quick") && lastGcidQuery(*data->attr("quick"), data->attr("gcid").value_or(""));
}

/// The tick does not run while the session is closed, so this request has an exchange of its own.
bool ZQSession::lastGcidQuery(const std::string& quick, const std::string& gcid) {
    if (!m_state->conditionWork("ctLastQuery")) return false;
    if (quick.empty() || proxySelect() < 0) {
        m_state->conditionFail("ctLastQuery", 1);
        return false;
    }
    m_quick = quick;
    m_gcid = gcid;
    logMsg(fmt::format("last quick/gcid {}/{}", secrets::hint(quick), secrets::hint(gcid)));
    const auto data = zqData("data");
    data->attrAdd("user.quick", ZQCommon::urlEncode(quick));
    if (!gcid.empty()) data->attrAdd("user.gcid", ZQCommon::urlEncode(ZQCommon::xorEncode3(gcid, quick, 4)));
    const auto pack = zqPack();
    pack->requestAdd(zqRequest("cmd_ctr", "/session/user/last", data));
    m_lastPack = std::make_shared<ZQHttpPack>();
    m_lastPack->create();
    m_lastPack->m_question = true;
    return m_lastPack->queryPack(fmt::format("{}?rndwrd={}&", proxyUrlHttp(), ZQCommon::getRndWord(8)), pack,
                                 zqCallback(this, &ZQSession::onLastGcid));
}

void ZQSession::onLastGcid(ZQEvent& e) {
    const auto r = e.m_data.share<ZQSessionRequest>();
    if (!m_lastPack || e.m_sender.as<ZQHttpPack>() != m_lastPack.get() || !r) return;
    m_lastPack = nullptr;
    r->m_timeMsg = ZQCommon::now();
    r->complete(true);
    if (!m_state->conditionIsWork("ctLastQuery")) return;
    logMsg(fmt::format("last error={}", r->error()));
    auto answer = r->isError() ? nullptr : r->msg(true);
    if (const auto ok = answer ? answer->node("ok") : nullptr) answer = ok;
    if (!answer) {
        m_state->conditionFail("ctLastQuery", 1);
        return;
    }
    const auto text = [&](const char* name) { return ZQCommon::urlDecode(answer->attr(name).value_or("")); };
    const auto user = ZQMUser::zqUser();
    user->m_id(answer->attrInt("user.id"));
    user->m_login(text("user.login"));
    user->m_password(text("user.password"));
    user->m_nick(text("user.nick"));
    user->m_avatar(answer->attrInt("user.avatar"));
    user->m_enterLast("");
    if (user->m_id() < 1 || user->m_login().empty() || user->m_password().empty() || user->m_nick().empty()) {
        logMsg("last not found");
        m_state->conditionFail("ctLastQuery", 1);
        return;
    }
    logMsg(fmt::format("last uid={} nick={}", user->m_id(), user->m_nick()));
    keepLast(*user);
    m_state->conditionDone("ctLastQuery");
    eventSend(eventLast, user);
}

bool ZQSession::remindQuery(const ZQDataPtr& remind) {
    if (!m_state->conditionWork("ctRemindQuery")) return false;
    const std::string email = ZQCommon::urlEncode(remind ? remind->attr("email").value_or("") : "");
    if (email.empty()) {
        m_state->conditionFail("ctRemindQuery", 1);
        return false;
    }
    logMsg("remind password query...");
    const auto data = zqData("data");
    data->attrAdd("email", email);
    return ask(fmt::format("https://{}/passremind.php?RemindPasswd&email={}", s_urlCgi, email), data,
               &ZQSession::onRemindQuery);
}

void ZQSession::onRemindQuery(ZQEvent& e) {
    auto* http = e.m_data.as<ZQHttpData>();
    if (!http || !m_state->conditionIsWork("ctRemindQuery")) return;
    if (http->isError()) {
        logMsg("remind password failed, error=1");
        m_state->conditionFail("ctRemindQuery", 1);
        return;
    }
    // A refusal counts as success too: it may mean that no account has this address, and nobody may find that out here.
    logMsg(http->responseData()->isName("error") ? "remind password failed" : "remind password ok");
    m_state->conditionDone("ctRemindQuery");
}

bool ZQSession::secretQuery(const ZQDataPtr& secret) {
    if (!m_state->conditionWork("ctSecretQuery")) return false;
    const auto data = zqData("data");
    for (const char* name : {"social", "token", "socid"}) {
        const std::string value = secret ? secret->attr(name).value_or("") : "";
        if (value.empty()) {
            m_state->conditionFail("ctSecretQuery", 1);
            return false;
        }
        data->attrAdd(std::string("user.") + name, value);
    }
    data->attrAdd("user.project", ZQApplication::app()->projectId());
    logMsg(fmt::format("secret key query {}/{}...", *secret->attr("social"), *secret->attr("socid")));
    eventSend(eventSecretTry, this);
    return ask(fmt::format("https://{}/auth/index.php", s_urlAuth), data, &ZQSession::onSecretQuery);
}

void ZQSession::onSecretQuery(ZQEvent& e) {
    auto* http = e.m_data.as<ZQHttpData>();
    if (!http || !m_state->conditionIsWork("ctSecretQuery")) return;
    const std::string social = http->requestData()->attr("user.social").value_or("");
    const auto answer = http->isError() ? nullptr : http->responseData();
    const std::string key = answer && answer->isName("ok") ? answer->attr("user.external_key").value_or("") : "";
    if (key.empty()) {
        if (!answer) track("auth", fmt::format("login_{}_error", social), 1);
        logErr(answer && answer->isName("ok") ? "secret key not found"
                                              : fmt::format("secret key error={}", http->error()));
        m_state->conditionFail("ctSecretQuery", 1);
        return;
    }
    track("auth", "login_" + social);
    logMsg("secret key ok");
    // The logon later on this path sends only the secret key.
    const std::string path = m_state->pathCurrent().value_or("");
    const auto context = m_state->pathContext(path).share<ZQData>();
    if (context && context->isName("logon_external")) {
        for (const char* name : {"social", "token", "socid"}) context->attrDel(name);
        context->attrAdd("secret", key);
    }
    m_state->conditionDone("ctSecretQuery");
}

/// The session's keys and the player's id. Requests that wake the session, log out or link the account carry them.
ZQDataPtr ZQSession::credentials() const {
    const auto data = zqData("data");
    data->attrAdd("session.hsh", m_hsh);
    data->attrAdd("session.sid", m_sid);
    data->attrAdd("session.key", m_key);
    data->attrAdd("user.id", m_user);
    return data;
}

namespace {
// Names of small files that remember which accounts are linked to this device. A file holds the linked user's id, or a
// negative count (see link()). quickMarker() uses only the beginning of the device's code: the whole code opens the
// account, and anybody who lists the folder can read the names.
std::string quickMarker(const std::string& quick) {
    return "user.link.quick." + ZQCommon::urlEncode(quick.substr(0, 4));
}
/// Earlier versions put the whole code into the file's name.
void renameQuickMarker(const std::string& quick) {
    const std::string before = "user.link.quick." + ZQCommon::urlEncode(quick);
    const auto* app = ZQApplication::app();
    const auto held = app->readString(before);
    if (held && app->writeString(quickMarker(quick), *held)) ZQFile().remove(before);
}
std::string gcidMarker(const std::string& gcid) {
    return "user.link.gcid." + ZQCommon::urlEncode(gcid);
}
}  // namespace

bool ZQSession::linkQuickQuery(const std::string& quick) {
    if (quick.empty() || m_user < 1) return false;
    logMsg("link quick " + secrets::hint(quick));
    renameQuickMarker(quick);
    return link(quickMarker(quick), quick, "", &ZQSession::onLinkQuick);
}

bool ZQSession::linkGcidQuery(const std::string& quick, const std::string& gcid) {
    if (quick.empty() || gcid.empty() || m_user < 1) return false;
    logMsg(fmt::format("link quick/gcid {}/{}", secrets::hint(quick), secrets::hint(gcid)));
    return link(gcidMarker(gcid), quick, gcid, &ZQSession::onLinkGcid);
}

/// Sends the request only while the marker is missing or empty. Until the server confirms the link, the marker holds a
/// negative count. Each later call raises it; from 0 on the device counts as linked.
bool ZQSession::link(const std::string& marker, const std::string& quick, const std::string& gcid,
                     void (ZQSession::*answered)(ZQEvent&)) {
    auto* app = ZQApplication::app();
    const auto held = app->readString(marker);
    if (held && !held->empty()) {
        const std::int32_t count = ZQCommon::stringToInt(*held);
        if (count >= 0) return true;
        app->writeString(marker, std::to_string(count + 1));
        return false;
    }
    if (!held) app->writeString(marker, "-10");
    const auto data = credentials();
    data->attrAdd("user.quick", ZQCommon::urlEncode(quick));
    if (!gcid.empty()) data->attrAdd("user.gcid", ZQCommon::urlEncode(ZQCommon::xorEncode3(gcid, quick, 4)));
    return sendProxy("cmd_ctp", "/session/user/link", data, zqCallback(this, answered), true);
}

void ZQSession::onLinkQuick(ZQEvent& e) {
    const auto* r = e.m_data.as<ZQSessionRequest>();
    if (!r) return;
    const std::string quick = ZQCommon::urlDecode(r->cmd()->attr("user.quick").value_or(""));
    logMsg(fmt::format("link quick {} error={}", secrets::hint(quick), r->error()));
    linked(quickMarker(quick), *r);
}

void ZQSession::onLinkGcid(ZQEvent& e) {
    const auto* r = e.m_data.as<ZQSessionRequest>();
    if (!r) return;
    const std::string quick = ZQCommon::urlDecode(r->cmd()->attr("user.quick").value_or(""));
    const std::string gcid = ZQCommon::xorDecode3(ZQCommon::urlDecode(r->cmd()->attr("user.gcid").value_or("")), quick);
    logMsg(fmt::format("link gcid {} error={}", secrets::hint(gcid), r->error()));
    linked(gcidMarker(gcid), *r);
}

void ZQSession::linked(const std::string& marker, const ZQSessionRequest& request) {
    auto* app = ZQApplication::app();
    if (request.isOk()) {
        app->writeString(marker, request.cmd()->attr("user.id").value_or(""));
        return;
    }
    const std::int32_t count = ZQCommon::stringToInt(app->readString(marker).value_or(""));
    if (count < 0) app->writeString(marker, std::to_string(count + 1));
}

bool ZQSession::tokenQuery() {
    if (ZQPush::m_token.empty()) {
        logMsg("token query failed - no token");
        return false;
    }
    logMsg("token query...");
    const auto* app = ZQApplication::app();
    const auto data = credentials();
    data->attrAdd("user.guest", "0");
    data->attrAdd("user.project", app->projectId());
    data->attrAdd("user.code", app->code());
    data->attrAdd("user.partner", app->partner());
    data->attrAdd("user.language", ZQLocalizator::language());
    data->attrAdd("user.token", ZQCommon::urlEncode(ZQPush::m_token));
    if (ZQPush::m_refUrl.size() > 1) data->attrAdd("user.ref_url", ZQCommon::urlEncode(ZQPush::m_refUrl));
    return httpSend(fmt::format("https://{}/social/push.php", s_urlAuth), data,
                    zqCallback(this, &ZQSession::onTokenQuery));
}

void ZQSession::onTokenQuery(ZQEvent& e) {
    auto* http = e.m_data.as<ZQHttpData>();
    if (!http) return;
    logMsg(http->isError() ? "token query failed - connection error"
                           : "token query complete: " + http->responseData()->toString());
}

}  // namespace ZQ::Modules::Session
