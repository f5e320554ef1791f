// The own account while the session is open: balance, stars, profile, and addresses that belong to it.
#include "session/ZQSession.h"
#include "app/ZQApplication.h"
#include "core/Utf16.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "core/ZQStateMachine2.h"
#include "models/ZQMUser.h"
#include "models/ZQStorage.h"

namespace ZQ::Modules::Session {

/// Whether a query may be sent now. If the running path waits for this condition, marks it as being worked on. At other
/// times a query is always allowed.
bool ZQSession::claim(const char* condition) {
    return !m_state->conditionIsRun(condition) || m_state->conditionWork(condition);
}

void ZQSession::settle(const char* condition, std::int64_t error) {
    if (!m_state->conditionIsWork(condition)) {
        if (error) lost(3);
    } else if (error) {
        m_state->conditionFail(condition, error);
    } else {
        m_state->conditionDone(condition);
    }
}

std::int64_t ZQSession::balance(bool query) {
    if (query) balanceQuery();
    return m_balance;
}

bool ZQSession::balanceQuery() {
    if (!claim("ctBalanceQuery")) return false;
    eventSend("/event/session/balance/load/try", this);
    logMsg("balance query");
    const auto data = zqData("data");
    data->attrAdd("user.id", m_user);
    return sendServer("/bankerfun/balance_get", data, this, &ZQSession::onBalanceQuery);
}

void ZQSession::onBalanceQuery(ZQEvent& e) {
    const auto* r = e.m_data.as<ZQSessionRequest>();
    if (!r) return;
    const std::int32_t error = r->error();
    // This answer may have waited for earlier ones, while the server announced a newer balance.
    if (!error && r->m_timeMsg > m_balanceTime)
        m_balance = ZQCommon::balanceDecode(r->msg()->attr("user.balance").value_or(""), m_key);
    eventSend(eventBalanceLoad, this, error);
    eventSend(eventBalanceUpdate, this, error);
    logMsg(error ? fmt::format("open session failed - balance query error = {}", error)
                 : fmt::format("balance query ok = {}", m_balance));
    settle("ctBalanceQuery", error ? 1 : 0);
}

bool ZQSession::topStarsQuery() {
    if (!claim("ctTopStarsQuery")) return false;
    logMsg("top stars query...");
    const auto data = zqData("data");
    data->attrAdd("top.game", 0);
    return sendServer("/gamer/top_stars", data, this, &ZQSession::onTopStarsQuery);
}

void ZQSession::onTopStarsQuery(ZQEvent& e) {
    const auto* r = e.m_data.as<ZQSessionRequest>();
    if (!r) return;
    if (r->isError()) {
        logMsg(fmt::format("top stars query failed - error = {}", r->error()));
    } else {
        const auto games = r->msg()->node("games");
        if (games) ZQMUser::zqMe()->setStars(games);
        logMsg(fmt::format("top stars query ok = {} games loaded", games ? games->nodeCount() : 0));
    }
    settle("ctTopStarsQuery", r->isError() ? 1 : 0);
}

bool ZQSession::profileLoad() {
    constexpr const char* condition = "ctProfileQuery";
    if (m_user < 1 || m_state->conditionIsWork(condition) || !claim(condition)) return false;
    logMsg("profile load...");
    eventSend("/event/session/profile/load/try", this);
    const auto data = zqData("data");
    data->attrAdd("user.id", m_user);
    return sendProxy(pathProfileLoad, data, this, &ZQSession::onProfileLoad, true);
}

void ZQSession::onProfileLoad(ZQEvent& e) {
    const auto* r = e.m_data.as<ZQSessionRequest>();
    if (!r) return;
    const std::int32_t error = r->error();
    logMsg(fmt::format("profile load error={}", error));
    const auto user = error || !r->msg() ? nullptr : r->msg()->node("user");
    if (user) {
        logMsg("profile load ok");
        const auto me = ZQMUser::zqMe();
        const auto shown = [&me] { return std::pair(me->m_nick(), me->m_status()); };
        const auto before = shown();
        takeProfile(*user);
        if (shown() != before) eventSend(me->eventMinimal(), me);
        renewLast();
    }
    eventSend(eventProfileLoad, this, error);
    eventSend(eventProfileUpdate, this, error);
    settle("ctProfileQuery", error);
}

/// Asks only for the status. Unlike profileLoad(), a refusal doesn't end the session.
void ZQSession::statusQuery() {
    const auto data = zqData("data");
    data->attrAdd("user.id", m_user);
    sendProxy(pathProfileLoad, data, this, &ZQSession::onStatusQuery, true);
}

void ZQSession::onStatusQuery(ZQEvent& e) {
    const auto* r = e.m_data.as<ZQSessionRequest>();
    const auto user = r && r->isOk() && r->msg() ? r->msg()->node("user") : nullptr;
    const auto me = ZQMUser::zqMe();
    if (!user || me->m_update[ZQMUser::dataStatus] >= r->m_timeCmd) return;  // a newer status arrived meanwhile
    if (const std::int32_t status = user->attrInt("status"); status != me->m_status()) takeStatus(status);
}

bool ZQSession::profileSave(const std::optional<std::string>& login, const std::optional<std::string>& password,
                            const std::optional<std::string>& nick, std::int32_t gender,
                            const std::optional<std::string>& birthday, std::int32_t language, std::int32_t country,
                            std::int32_t avatar, const std::optional<std::string>& color) {
    if (m_user < 1 || (login && utf16::length(*login) < 3) || (password && password->empty()) ||
        (nick && nick->empty()))
        return false;
    logMsg("profile save...");
    const auto me = ZQMUser::zqMe();
    const auto data = zqData("data");
    const auto user = data->nodeAdd("user");
    user->attrAdd("login", ZQCommon::urlEncode(login.value_or(me->m_login())));
    user->attrAdd("password", ZQCommon::urlEncode(password.value_or(me->m_password())));
    user->attrAdd("nick", ZQCommon::urlEncode(nick.value_or(me->m_nick())));
    user->attrAdd("gender", gender >= 1 && gender <= 3 ? gender : me->m_gender());
    user->attrAdd("birthday", birthday.value_or(me->m_birthday()));
    user->attrAdd("language", language >= 1 ? language : me->m_language());
    user->attrAdd("country", country >= 1 ? country : me->m_country());
    user->attrAdd("avatar", avatar >= 0 ? avatar : me->m_avatar());
    user->attrAdd("color", color ? *color : me->m_color().empty() ? "FFFFFF" : me->m_color());
    eventSend("/event/session/profile/save/try", this);
    return sendProxy(pathProfileSave, data, this, &ZQSession::onProfileSave, true);
}

/// The answer is empty: after a success, what was sent is now the profile.
void ZQSession::onProfileSave(ZQEvent& e) {
    const auto* r = e.m_data.as<ZQSessionRequest>();
    if (!r) return;
    if (const auto user = r->isOk() && m_user > 0 ? r->cmd()->node("user") : nullptr) {
        const auto text = [&](const char* name) { return ZQCommon::urlDecode(user->attr(name).value_or("")); };
        const auto me = ZQMUser::zqMe();
        me->m_login(text("login"));
        me->m_password(text("password"));
        me->m_nick(text("nick"));
        me->m_gender(user->attrInt("gender"));
        me->m_birthday(user->attr("birthday").value_or(""));
        me->m_language(user->attrInt("language"));
        me->m_country(user->attrInt("country"));
        me->m_avatar(user->attrInt("avatar"));
        me->m_color(user->attr("color").value_or(""));
        for (const auto& event : {me->eventMinimal(), me->eventUpdate()}) eventSend(event, me);
        renewLast();
    }
    const std::int32_t error = r->error();
    eventSend(eventProfileSave, this, error);
    eventSend(eventProfileUpdate, this, error);
}

void ZQSession::setRating(std::int32_t rating) {
    constexpr std::int32_t top = 30;
    constexpr auto threshold = [](std::int32_t level) {
        constexpr std::int32_t first[] = {0, 30, 200, 500, 1000, 5000, 10000, 20000, 50000, 100000};
        return level < 10 ? first[level] : (level - 7) * 50000;
    };
    m_level = top;
    while (m_level > 0 && threshold(m_level) > rating) --m_level;
    m_levelNext = rating < 0 ? 0 : std::min(m_level + 1, top);
    m_levelNextProgress = 0;
    if (m_level < m_levelNext) {
        const std::int32_t next = threshold(m_levelNext);
        m_levelNextProgress = 100 - (next - rating) * 100 / (next - threshold(m_level));
    }
    ZQMUser::zqMe()->m_rating(rating);
}

std::optional<std::string> ZQSession::photoUrlUpload() const {
    return m_user < 1 ? std::nullopt : std::optional(getDefaultPhotoUrlUpload(m_key));
}

std::optional<std::string> ZQSession::photoUrlDel(const std::string& images) const {
    return m_user < 1 ? std::nullopt : std::optional(getDefaultPhotoUrlDel(m_key, images));
}

std::string ZQSession::getDefaultPhotoUrlUpload(const std::string& key) {
    return fmt::format("https://{}/tools/adduserpic.php?AddUserpic&key={}&type=0", s_urlImg, key);
}

std::string ZQSession::getDefaultPhotoUrlDel(const std::string& key, const std::string& images) {
    return fmt::format("https://{}/tools/adduserpic.php?DelUserpic&images={}&key={}", s_urlImg, images, key);
}

namespace {
std::string pictureAddress(const char* what, std::int32_t id) {
    const bool phone = ZQApplication::app()->isPhone();
    return fmt::format("https://{}/apple/{}/{}/{}_{}_{}.png?", ZQSession::s_urlImg, what, phone ? "iphone" : "ipad",
                       what, id, phone ? 120 : 240);
}
}  // namespace

std::string ZQSession::urlAward(std::int32_t aid) {
    return pictureAddress("award", aid);
}
std::string ZQSession::urlGift(std::int32_t gid) {
    return pictureAddress("gift", gid);
}

}  // namespace ZQ::Modules::Session
