// Commands that the server sends on its own.
#include "session/ZQSession.h"
#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "core/ZQStateMachine2.h"
#include "models/ZQMTop.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserStat.h"
#include "services/ZQTracker.h"
#include "services/ZQWebBridge.h"

namespace ZQ::Modules::Session {

/// Returns the command if the session is open and no path runs, else null. A command with an error then ends the
/// session. With `early`, a command without an error is also returned as soon as it is known who is logged on.
const ZQSessionRequest* ZQSession::accept(const ZQEvent& e, const char* line, bool early) {
    const auto* r = e.m_data.as<ZQSessionRequest>();
    const bool atRest = isActive() && !m_state->pathIsRun();
    if (!r || !(atRest || (early && m_user > 0 && e.isOk()))) return nullptr;
    logMsg(line);
    if (e.isOk()) return r;
    lost(3);
    return nullptr;
}

void ZQSession::onPing(ZQEvent& e) {
    const auto* r = e.m_data.as<ZQSessionRequest>();
    if (!r) return;
    pong(r->cmd()->attrLong("timer.value"));
    m_pingTime = ZQCommon::now();
}

void ZQSession::pong(std::int64_t value) {
    const auto data = zqData("data");
    data->attrAdd("timer.value", value);
    sendServer("/lobby/pong", data, this, &ZQSession::onPong);
}

void ZQSession::onPong(ZQEvent& e) {
    const auto* r = e.m_data.as<ZQSessionRequest>();
    const auto answer = r ? r->msg() : nullptr;
    m_late = answer ? std::max<std::int64_t>(0, answer->attrLong("timer.late")) : 0;
    logMsg(fmt::format("ping latency={}ms", m_late));
}

void ZQSession::onBalanceUpdate(ZQEvent& e) {
    const auto* r = accept(e, "balance update notification", true);
    if (!r) return;
    const std::int64_t before = m_balance;
    m_balanceTime = r->m_timeMsg;
    m_balance = ZQCommon::balanceDecode(r->cmd()->attr("user.balance").value_or(""), m_key);
    logMsg(fmt::format("balance = {}", m_balance));
    const bool more = m_balance > before;
    eventSend(eventBalanceUpdate, this);
    eventSend(eventBalanceRise, more ? engine::Value(this) : engine::Value());
}

void ZQSession::onStatusUpdate(ZQEvent& e) {
    if (const auto* r = accept(e, "status update notification", true)) takeStatus(r->cmd()->attrInt("status.id"));
}

void ZQSession::takeStatus(std::int32_t status) {
    const auto me = ZQMUser::zqMe();
    me->m_status(status);
    eventSend(me->eventMinimal(), me);  // a table may show this player
    eventSend(eventStatusUpdate, this);
}

void ZQSession::onRatingUpdate(ZQEvent& e) {
    const auto* r = accept(e, "rating update notification");
    if (!r) return;
    keepRound([user = r->cmd()->node("user")] {
        const auto me = ZQMUser::zqMe();
        me->gamesExpire();
        const std::int32_t game = user ? user->attrInt("game_id") : 0;
        if (const auto top = ZQMTop::zqTop(ZQConfig::handle(game))) top->m_last = 0;
        if (const auto stat = me->stat(game)) stat->update(user);
    });
    tellRounds();
}

bool ZQSession::isRoundShown() {
    const auto answer = eventSend("ZQ_EVENT_ROUND_ASK");
    return answer && answer->isError();
}

void ZQSession::afterRound(std::function<void()> write) {
    isRoundShown() ? keepRound(std::move(write)) : write();
}

void ZQSession::keepRound(std::function<void()> write) {
    roundsTime_ = ZQCommon::now();
    rounds_.push_back(std::move(write));
}

/// The server counts a round before its table has turned the last card, or before the ball has fallen. The players'
/// records learn of it afterwards, or after `longestShow` if the table never shows the round to its end.
void ZQSession::tellRounds() {
    constexpr std::int64_t longestShow = 20'000;
    if (rounds_.empty() || (isRoundShown() && ZQCommon::now() - roundsTime_ < longestShow)) return;
    for (const auto& write : std::exchange(rounds_, {})) write();
    eventSend(eventRatingUpdate, this);
}

void ZQSession::onTopUpdate(ZQEvent& e) {
    if (e.isError()) lost(3);
}

void ZQSession::onAvatarRefresh(ZQEvent& e) {
    const auto* r = e.m_data.as<ZQSessionRequest>();
    if (!r || !isActive() || m_state->pathIsRun()) return;
    logMsg("avatar refresh notification", "blue");
    for (const char* name : {"user.avatar", "ok.user.avatar"}) {
        if (!r->cmd()->isAttr(name)) continue;
        ZQMUser::zqMe()->m_avatar(r->cmd()->attrInt(name));
        break;
    }
    eventSend(eventAvatarRefresh, this, e.m_error);
}

void ZQSession::onBan(ZQEvent& e) {
    if (accept(e, "user ban/unban notification")) ban();
}

void ZQSession::onBlock(ZQEvent& e) {
    if (accept(e, "user block/unblock notification")) block();
}

void ZQSession::onKill(ZQEvent& e) {
    if (accept(e, "user kill notification")) kill();
}

void ZQSession::onDrop(ZQEvent& e) {
    const bool failed = e.isError() && isActive() && !m_state->pathIsRun();
    if (accept(e, "user drop notification")) drop();
    auto* web = ZQApplication::app()->webBridge();
    if (failed && web) web->shutdownSession();
}

void ZQSession::onTimeout(ZQEvent& e) {
    if (accept(e, "user timeout notification")) timeout(false);
}

void ZQSession::onMessage(ZQEvent& e) {
    if (const auto* r = accept(e, "global message notification")) message(r->cmd());
}

void ZQSession::onLog(ZQEvent& e) {
    const auto* r = e.m_data.as<ZQSessionRequest>();
    if (!r) return;
    logMsg(fmt::format("tracklog requested '{}' log lines", r->cmd()->attr("track.log.lines").value_or("")));
    track("log", "tracklog");
    ZQApplication::app()->tracker()->sendLogToSupport("all", nullptr);
}

}  // namespace ZQ::Modules::Session
