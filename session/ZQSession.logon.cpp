// Registration, every kind of logon, and what their answers bring.
#include "session/ZQSession.h"
#include "app/ZQApplication.h"
#include "core/Secrets.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "core/ZQLocalizator.h"
#include "core/ZQStateMachine2.h"
#include "models/ZQMUser.h"
#include "models/ZQStorage.h"

namespace ZQ::Modules::Session {
namespace {

/// The client's error codes for the server's 1001, 1002 and 1003. Other codes stay as they are.
using Refusals = std::int64_t[3];

std::int64_t translate(std::int64_t error, const Refusals& refusals) {
    return error >= 1001 && error <= 1003 ? refusals[error - 1001] : error;
}

constexpr Refusals registerRefusals = {ZQError::errorSessionRegister, ZQError::errorSessionLoginPassword,
                                       ZQError::errorUserBlock};

}  // namespace

/// A kind of logon. Its `action` is the name of the path's context, and the action that is sent to the server.
struct ZQSession::Kind {
    const char* action;
    const char* condition;
    const char* event;
    const char *trackedOk, *trackedError;
    Refusals refusals;
};

const ZQSession::Kind ZQSession::kinds[] = {
    {"logon_guest",
     "ctLogonGuestQuery",
     "/event/session/logon/guest",
     "login_guest",
     "login_guest",
     {ZQError::errorSessionLogonGuest, ZQError::errorSessionLogonGuest, ZQError::errorSessionLogonGuest}},
    {"logon_quick",
     "ctLogonQuickQuery",
     "/event/session/logon/quick",
     "logon_quick",
     "login_quick",
     {ZQError::errorSessionLogonQuick, ZQError::errorSessionLogonQuick, ZQError::errorUserBlock}},
    {"logon_gamecenter",
     "ctLogonGamecenterQuery",
     "/event/session/logon/gamecenter",
     "logon_gamecenter",
     "login_gamecenter",
     {ZQError::errorSessionLogonGamecenter, ZQError::errorSessionLogonGamecenter, ZQError::errorUserBlock}},
    {"logon_velmaro",
     "ctLogonVelmaroQuery",
     "/event/session/logon/velmaro",
     "logon_velmaro",
     "login_velmaro",
     {ZQError::errorSessionLogonVelmaro, ZQError::errorSessionLoginPassword, ZQError::errorUserBlock}},
    {"logon_last",
     "ctLogonLastQuery",
     "/event/session/logon/last",
     "logon_last",
     "login_last",
     {ZQError::errorSessionLogonLast, ZQError::errorSessionLoginPassword, ZQError::errorUserBlock}},
    {"logon_external",
     "ctLogonExternalQuery",
     "/event/session/logon/external",
     "logon_external",
     "logon_external",
     {ZQError::errorSessionLogonExternal, ZQError::errorSessionLogonExternal, ZQError::errorUserBlock}},
    {"logon_session",
     "ctLogonSessionQuery",
     "/event/session/logon/session",
     "logon_session",
     "logon_session",
     {ZQError::errorSessionLogonExternal, ZQError::errorSessionLogonExternal, ZQError::errorUserBlock}},
};

bool ZQSession::begin(const char* path, const char* context, Attributes attributes, const ZQDataPtr& child) {
    if (clearing_) return false;
    const auto data = zqData(context);
    for (const auto& [name, value] : attributes) data->attrAdd(name, value);
    if (child) data->nodeAdd(child);
    return m_state->pathBegin(path, data);
}

bool ZQSession::registrationVelmaro(const std::string& login, const std::string& password,
                                    const std::optional<std::string>& nick) {
    return !login.empty() && !password.empty() &&
           begin("ptRegister", "registration_velmaro",
                 {{"login", login}, {"password", password}, {"nick", nick.value_or("")}});
}

bool ZQSession::logonVelmaro(const std::string& login, const std::string& password) {
    return !login.empty() && !password.empty() &&
           begin("ptLogonVelmaro", "logon_velmaro", {{"login", login}, {"password", password}});
}

bool ZQSession::logonLast(const std::string& login, const std::string& password) {
    return !login.empty() && !password.empty() &&
           begin("ptLogonLast", "logon_last", {{"login", login}, {"password", password}});
}

bool ZQSession::logonGuest() {
    return begin("ptLogonGuest", "logon_guest", {{"guest", "guest"}});
}

bool ZQSession::logonQuick(const std::string& quick) {
    return begin("ptLogonQuick", "logon_quick", {{"quick", quick}});
}

bool ZQSession::logonGameCenter(const std::string& quick, const std::string& gcid) {
    return begin("ptLogonGamecenter", "logon_gamecenter", {{"quick", quick}, {"gcid", gcid}});
}

bool ZQSession::logonSecret(const std::string& social, const std::string& token, const std::string& socid) {
    return begin("ptLogonSecret", "logon_external", {{"social", social}, {"token", token}, {"socid", socid}});
}

bool ZQSession::logonExternal(const std::string& secret) {
    return begin("ptLogonExternal", "logon_external", {{"secret", secret}});
}

bool ZQSession::logonSession(const std::string& proxyUrlHttp, const std::string& proxyUrlSock, const std::string& user,
                             const std::string& key, const std::string& sid, const std::string& hsh,
                             const ZQDataPtr& locator) {
    return begin(
        "ptLogonSession", "logon_session",
        {{"http", proxyUrlHttp}, {"sock", proxyUrlSock}, {"id", user}, {"key", key}, {"sid", sid}, {"hsh", hsh}},
        locator);
}

/// The client's data about itself and its place for a registration or logon.
ZQDataPtr ZQSession::introduction() const {
    const auto* app = ZQApplication::app();
    const auto data = zqData("data");
    const auto session = data->nodeAdd("session");
    session->attrAdd("url", "");
    session->attrAdd("code", app->code());
    session->attrAdd("device", app->system(true));
    session->attrAdd("partner", app->partner());
    session->attrAdd("friend", app->friend_());
    session->attrAdd("project", app->projectId());
    session->attrAdd("name", app->projectName());
    session->attrAdd("version", app->version());
    session->attrAdd("language", m_localLanguage);
    session->attrAdd("country", m_localCountry);
    session->attrAdd("city", m_localCity);
    return data;
}

bool ZQSession::registrationQuery(const ZQDataPtr& registration) {
    if (!registration || !registration->isName("registration_velmaro")) return false;
    if (!m_state->conditionWork("ctRegisterQuery")) return false;
    eventSend("/event/session/register/try", this);
    const auto data = introduction();
    const auto user = data->nodeAdd("user");
    for (const char* name : {"login", "password", "nick"})
        user->attrAdd(name, ZQCommon::urlEncode(registration->attr(name).value_or("")));
    const auto code = data->nodeAdd("code");
    for (const char* name : {"check", "value", "hash"}) code->attrAdd(name, "0");
    return sendProxy("cmd_ctr", "/session/user/register", data, zqCallback(this, &ZQSession::onRegistrationQuery),
                     true);
}

void ZQSession::onRegistrationQuery(ZQEvent& e) {
    const auto* r = e.m_data.as<ZQSessionRequest>();
    if (!r || !m_state->conditionIsWork("ctRegisterQuery")) return;
    logMsg(fmt::format("registration error={}", r->error()));
    const auto answer = r->msg();
    std::int64_t error = r->error();
    if (!error && (!answer || answer->attrInt("user.id") < 1)) error = 1;
    if (error) {
        error = translate(error, registerRefusals);
        track("auth", "registration_velmaro", error);
        eventSend("/event/session/register", this, error);
        m_state->conditionFail("ctRegisterQuery", error);
        return;
    }
    takeAnswer(*r, *answer);
    track("auth", "register_velmaro");
    m_state->conditionDone("ctRegisterQuery");
    raiseLoaded();
}

bool ZQSession::logonQuery(const ZQDataPtr& logon) {
    const auto* kind = std::find_if(std::begin(kinds), std::end(kinds),
                                    [&](const Kind& kind) { return logon && logon->isName(kind.action); });
    if (kind == std::end(kinds) || !m_state->conditionWork(kind->condition)) return false;
    if (logon->isName("logon_session")) {
        const std::string http = logon->attr("http").value_or(""), sock = logon->attr("sock").value_or("");
        if (proxyUrlHttp() != http || proxyUrlSock() != sock) {
            logMsg(fmt::format("invalid proxy '{}' / '{}'\n need '{}' / '{}'", secrets::hideAddress(proxyUrlHttp()),
                               secrets::hideAddress(proxyUrlSock()), secrets::hideAddress(http),
                               secrets::hideAddress(sock)));
            m_state->conditionFail(kind->condition, ZQError::errorSessionLogonKey);
            return false;
        }
    }
    eventSend("/event/session/logon/try", this);
    eventSend(std::string(kind->event) + "/try", this);
    const auto data = introduction();
    const auto user = data->nodeAdd("user");
    for (const char* name : {"login", "password", "quick", "gcid", "secret", "id", "key", "sid", "hsh"}) {
        if (!logon->isAttr(name)) continue;
        std::string value = *logon->attr(name);
        if (name == std::string_view("gcid")) value = ZQCommon::xorEncode3(value, logon->attr("quick").value_or(""), 4);
        user->attrAdd(name, ZQCommon::urlEncode(value));
    }
    if (logon->isAttr("guest")) user->attrAdd("guest", "");
    user->attrAdd("action", logon->name());
    return sendProxy("cmd_ctr", "/session/user/logon", data, zqCallback(this, &ZQSession::onLogonQuery), true);
}

void ZQSession::onLogonQuery(ZQEvent& e) {
    logMsg(fmt::format("logon error={}", e.m_error), "blue");
    const auto r = e.m_data.share<ZQSessionRequest>();
    const std::string action = r && r->cmd() ? r->cmd()->attr("user.action").value_or("") : "";
    const auto* kind =
        std::find_if(std::begin(kinds), std::end(kinds), [&](const Kind& k) { return action == k.action; });
    if (kind == std::end(kinds) || !m_state->conditionIsWork(kind->condition)) return;
    const auto answer = r->msg();
    std::int64_t error = e.m_error;
    const auto has = [&](const char* name) { return answer && !answer->attr(name).value_or("").empty(); };
    if (!error && !(has("session.hsh") && has("session.sid") && has("session.key") && answer->attrInt("user.id") > 0))
        error = 1;
    if (error) {
        error = translate(error, kind->refusals);
        track("auth", kind->trackedError, error);
        eventSend(kind->event, this, error);
        eventSend("/event/session/logon", this, error);
        m_state->conditionFail(kind->condition, error);
        return;
    }
    takeAnswer(*r, *answer);
    track("auth", kind->trackedOk);
    eventSend(kind->event, this);
    eventSend("/event/session/logon", this);
    m_state->conditionDone(kind->condition);
    if (!m_open) return;  // a handler of these events has closed the session
    const auto me = ZQMUser::zqMe();
    // Data that is kept for longer may be from the last session, or from when another player looked at this one's
    // profile. So it is loaded again.
    me->firstShortLoaded = false;
    me->m_update[ZQMUser::dataPhotoList] = 0;
    me->gamesExpire();
    me->setStat(answer->node("rates"));
    me->setAwards(answer->node("awards"));
    me->setGifts(answer->node("gifts"));
    raiseLoaded();
}

void ZQSession::raiseLoaded() {
    for (const char* event : {eventProfileLoad, eventProfileUpdate, eventBalanceLoad, eventBalanceUpdate})
        eventSend(event, this);
}

void ZQSession::takeAnswer(const ZQSessionRequest& request, const ZQData& answer) {
    const auto text = [&](const char* name) { return answer.attr(name).value_or(""); };
    m_version = text("project.version");
    m_hsh = text("session.hsh");
    m_sid = text("session.sid");
    m_key = text("session.key");
    secrets::keep(m_key);  // also hidden in the log after the session's end, as long as the client runs
    m_user = answer.attrInt("user.id");
    m_guest = request.cmd()->isAttr("user.guest");
    m_balance = ZQCommon::balanceDecode(text("user.balance"), m_key);
    logMsg(fmt::format("logon ok, user={} balance={}", m_user, m_balance));
    takeProfile(*answer.node("user"));

    keepLast(*ZQMUser::zqMe());
    m_location.clear();
    for (const char* name : {"location.handle", "location.room", "location.table"}) {
        const std::string step = text(name);
        if (step.empty()) break;
        m_location += "/" + step;
    }
}

/// Copies the profile to zqMe(). The session itself keeps the place, the time of registration and the levels.
void ZQSession::takeProfile(const ZQData& user) {
    const auto text = [&](const char* name) { return user.attr(name).value_or(""); };
    const auto decoded = [&](const char* name) { return ZQCommon::urlDecode(text(name)); };
    m_localLanguage = user.attrInt("place_language");
    m_localCountry = user.attrInt("place_country");
    m_localCity = user.attrInt("place_city");

    const auto me = ZQMUser::zqMe();
    me->m_login(decoded("login"));
    me->m_password(decoded("password"));
    me->m_nick(decoded("nick"));
    const std::string registered = text("register");
    m_regtime = registered.size() > 11 ? registered.substr(11) : "";
    me->m_enterFirst(ZQCommon::localDateTime(registered));
    me->m_enterLast(ZQCommon::nowDateTime());
    me->m_gender(user.attrInt("gender"));
    me->m_birthday(text("birthday"));
    me->m_avatar(user.attrInt("avatar"));
    me->m_color(text("color"));
    me->m_status(user.attrInt("status"));
    setRating(user.attrInt("rating"));
    me->m_language(user.attrInt("language"));
    me->m_languageGeo(m_localLanguage);
    me->m_country(user.attrInt("country"));
    me->m_countryGeo(m_localCountry);
    me->m_city(text("place_city"));
    me->m_cityGeo(m_localCity);
    me->m_cityGeoName = decoded(ZQLocalizator::isLanguage("ru") ? "place_city_ru" : "place_city_en");
    me->m_online(true);
    me->m_projectAuth(ZQCommon::stringToInt(ZQApplication::app()->projectId()));
}

/// Stores the account for the next start of the client. Each logon is remembered until the player says otherwise.
void ZQSession::keepLast(const ZQMUser& user) {
    auto* app = ZQApplication::app();
    app->setRemember(true);
    app->lastId(user.m_id());
    app->lastLogin(user.m_login());
    app->lastPassword(user.m_password());
    app->lastNick(user.m_nick());
    app->lastAvatar(user.m_avatarUrlDownloadBig());
    app->lastDate(user.m_enterLast());
    app->lastSave();
}

/// Stores a changed profile only if this account is stored: a player who wants to be forgotten stays so.
void ZQSession::renewLast() const {
    if (ZQApplication::app()->isLast(m_user)) keepLast(*ZQMUser::zqMe());
}

}  // namespace ZQ::Modules::Session
