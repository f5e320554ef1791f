#include "match3/ZQAMatch3.h"

#include <fmt/format.h>
#include <map>

#include "app/ZQApplication.h"
#include "core/ZQCallback.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "game/table/IZQVGame.h"
#include "game/table/LastStake.h"
#include "game/table/ResumeHint.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGameContext.h"
#include "match3/ZQMMatch3Convention.h"
#include "screens/IZQVGameWindow.h"
#include "services/ZQHttpData.h"
#include "services/ZQVGameStorage.h"
#include "session/ZQSession.h"

static const ZQGame::Adapter<ZQ::Game::Match3::ZQAMatch3> match3Adapter("ZQAMatch3");

namespace ZQ::Game::Match3 {

/// A request to the script. A lost move is sent again, since without it all later moves would count for nothing. This
/// goes on for a minute, and at least for three tries, as one answer may take 40 s. If no other request waits then,
/// this one rests until the player's next action gives it another minute.
struct ZQAMatch3::Question : ZQObject {
    Question(ZQAMatch3& game, ZQDataPtr request, Answer answer)
        : game(&game), request(std::move(request)), answer(answer) {
        eventSign(uniqueEvent("again"), &Question::again);
        eventSign(uniqueEvent("slow"), &Question::slow);
    }
    bool isMove() const { return answer == &ZQAMatch3::onScriptStep; }
    void begin() {
        begun = ZQCommon::now();
        if (std::exchange(isTried, true)) return;
        eventSchedule(uniqueEvent("slow"), 1, 0, 3000);
        send();
    }
    void send() {
        eventUnschedule(uniqueEvent("again"));
        ++tries;
        isAsked = true;
        const std::string url = fmt::format("https://{}/match3.php", ZQSession::getUrlCgi());
        if (!ZQApplication::app()->session()->httpSend(url, request, zqCallback(this, &Question::on))) end(nullptr);
    }
    void again(ZQEvent&) {
        if (game) send();
    }
    void slow(ZQEvent&) {
        isSlow = true;
        eventSend(eScriptSlow, true);
    }
    void on(ZQEvent& e) {
        auto* http = e.m_data.as<ZQHttpData>();
        const ZQDataPtr data = e.isOk() && http ? http->responseData() : nullptr;
        end(data && data->isError() && isMove() ? nullptr : data);
    }
    void end(const ZQDataPtr& data) {
        if (!std::exchange(isAsked, false)) return;
        const bool isLost = !data && isMove();
        if (isLost && (tries < 3 || ZQCommon::now() - begun < 60000)) {
            eventSchedule(uniqueEvent("again"), 1, 0, 1000);
            return;
        }
        if (std::exchange(isSlow, false)) eventSend(eScriptSlow, false);
        if (!game) return;
        if (isLost && game->m_questions.size() == 1)
            isTried = false;
        else
            game->answered(data);
    }
    engine::WeakRef<ZQAMatch3> game;
    ZQDataPtr request;
    Answer answer;
    std::int64_t begun = 0;
    int tries = 0;
    bool isTried = false, isAsked = false, isSlow = false;
};

namespace {

/// The bet that the player chose during the game `logId` for the next one. It outlives the visit to the table. `logId`
/// is empty until the server has answered the start of the game.
struct NextBet {
    std::string logId;
    std::int32_t coinId = 0;
};

NextBet& nextBet() {
    static auto& bets = *new std::map<std::int32_t, NextBet>;
    return bets[ZQApplication::app()->session()->id()];
}

}  // namespace

void ZQAMatch3::betKeep() const {
    if (canPay(m_coinId)) keepStake(gameHandle(), m_coinId);
    nextBet() = {};
}

std::int32_t ZQAMatch3::betNext() const {
    const NextBet& next = nextBet();
    return (next.coinId && next.logId == m_logId ? next.coinId : m_coinId) - 1;
}

void ZQAMatch3::betNextSet(std::int32_t i) const {
    nextBet() = {m_logId, i + 1};
}

bool ZQAMatch3::onCreate() {
    logMsg("ZQAMatch3::onCreate");
    betFind(keptStake(gameHandle()));
    m_model = std::make_shared<ZQMGame>();
    m_view = m_window->LoadGameView();
    m_isFirstTurnOffer = true;
    m_isInitScript = m_isWithoutBoard = false;
    m_firstOffer = m_initInfo = nullptr;
    // Requests from before the connection broke get no answer. They are sent again, one after the other.
    for (const auto& question : m_questions) {
        question->game = this;
        question->isTried = false;
    }
    ask(request("init"), &ZQAMatch3::onScriptInit);
    eventSign(eGameStartSend, &ZQAMatch3::onGameStart);
    eventSign(eventTurnRecv, &ZQAMatch3::onTurnRecv);
    eventSign(eventTurnError, &ZQAMatch3::onTurnError);
    eventSign(Match3Rules::game().events.eModelTurnEnd, &ZQAMatch3::onTurnEnd);
    eventSign(eGameFinishSend, &ZQAMatch3::onGameFinish);
    return ZQGameCentralizedSlot::onCreate();
}

void ZQAMatch3::onDestroy() {
    // When the player comes back, only the moves among the open requests still count.
    std::erase_if(m_questions, [](const auto& question) { return !question->isMove(); });
    eventUnsignAll();
    ZQGameCentralizedSlot::onDestroy();
}

std::shared_ptr<Common::ZQMGameConvention> ZQAMatch3::onConventionReceive(const ZQDataPtr& data) {
    logMsg("ZQAMatch3::onConventionReceive");
    auto rules = std::make_shared<ZQMMatch3Convention>(gameHandle());
    rules->loadConvention(data);
    return rules;
}

ZQMGameContextPtr ZQAMatch3::onContextReceive(const ZQDataPtr& data) {
    logMsg("ZQAMatch3::onContextReceive");
    auto context = std::make_shared<ZQMGameContext>();
    context->load(nullptr, data);
    return context;
}

// This table has no options, so it is created without a form.
void ZQAMatch3::onEnterAsCreator(std::int64_t, const Table&, const ZQDataPtr&) {
    logMsg("ZQAMatch3::onEnterAsCreator");
    gameApplyConvention(std::make_shared<ZQMMatch3Convention>(gameHandle()));
}

bool ZQAMatch3::canPay(std::int32_t coinId) const {
    return coinId > 0 && coinId <= betCount &&
           bets(coinId - 1) * 100 <= static_cast<double>(ZQApplication::app()->session()->m_balance);
}

void ZQAMatch3::betFind(std::int32_t coinId) {
    if (canPay(coinId)) betSet(coinId - 1);
}

void ZQAMatch3::betSetFromAmount(std::int64_t hundredths) {
    for (std::int32_t i = 0; i < betCount; ++i)
        if (static_cast<std::int64_t>(bets(i) * 100) == hundredths) return betSet(i);
}

// The table on the game server.

void ZQAMatch3::onTurnOffers(std::int64_t, const ZQDataPtr& data, const Places&) {
    makeKept();
    if (!m_isFirstTurnOffer) return;
    m_isFirstTurnOffer = false;
    m_firstOffer = data ? data->node("users.user.place.turn") : nullptr;
    lookAtFirstOffer();
}

void ZQAMatch3::lookAtFirstOffer() {
    if (!m_isInitScript || !m_firstOffer) return;
    const ZQDataPtr offer = std::exchange(m_firstOffer, nullptr);
    const std::string actions = offer->attr("actions").value_or("");
    if (actions.find("finish") != std::string::npos) {
        betSetFromAmount(offer->attrLong("bet"));
        replace();
    } else if (actions.find("start") != std::string::npos) {
        betFind(nextBet().coinId);  // the game in which the player chose it ended while they were away, or never began
        eventSend(eFirstTurnOfferStart, actions);
    }
}

void ZQAMatch3::replace() {
    if (!m_initInfo) return failed("Script data is invalid");
    m_isWithoutBoard = false;
    eventSend(eScriptReplace, m_initInfo);
}

void ZQAMatch3::failed(const std::string& why) {
    m_isWithoutBoard = true;
    eventSend(eScriptError, why);
}

void ZQAMatch3::sendTurn(const char* action) {
    m_turn = action;
    const auto turn = zqData("turn");
    turn->attrAdd("place", 1);
    turn->attrAdd("action", action);
    if (m_turn == "start") turn->attrAdd("coins", m_coinId);
    makeOrKeep(turn);
}

void ZQAMatch3::onGameStart(ZQEvent&) {
    if (m_isWithoutBoard) return ask(request("init"), &ZQAMatch3::onScriptInit);
    betKeep();
    m_logId.clear();
    sendTurn("start");
}

void ZQAMatch3::onTurnRecv(ZQEvent& e) {
    const auto* place = e.m_data.as<ZQData>();
    const ZQDataPtr turn = place ? place->node("turn") : nullptr;
    if (!turn) return;
    logIdSet(turn->attr("log_id").value_or(""));
    const std::string action = turn->attr("action").value_or("");
    if (action == "start") {
        const ZQDataPtr data = request("start");
        data->attrAdd("user.coin_id", m_coinId);
        ask(data, &ZQAMatch3::onScriptStart);
    } else if (action == "finish") {
        eventSend(eServerFinishEnd);
    }
}

void ZQAMatch3::onTurnError(ZQEvent& e) {
    // If the server refuses to finish a game, the next visit finishes it. The table leaves a little later, since it
    // can't be destroyed while it handles its own event.
    if (m_turn == "finish")
        callbackDelay(&ZQAMatch3::onLeave);
    else
        eventSend(eServerStartError, {}, e.m_error);
}

/// Leaves a game that the server has refused to finish. If it was won, a note says that it is waiting, since the next
/// visit pays the win.
void ZQAMatch3::onLeave(ZQEvent&) {
    if (m_modelMatch3 && m_modelMatch3->m_score >= pointWin) ResumeHint::showFor(gameHandle());
    gameDrop();
}

void ZQAMatch3::logIdSet(const std::string& logId) {
    m_logId = ZQMCachedColors::m_logId = logId;
    ZQMCalcIndex::logIdSet(logId);
    if (nextBet().logId.empty()) nextBet().logId = logId;
}

// The script.

ZQDataPtr ZQAMatch3::request(const char* act) const {
    const auto data = zqData("data");
    data->attrAdd("user.act", act);
    if (std::string_view(act) != "init") data->attrAdd("user.log_id", m_logId);
    data->attrAdd("user.key", ZQApplication::app()->session()->m_key);
    data->attrAdd("user.handle", gameHandle());
    return data;
}

void ZQAMatch3::ask(const ZQDataPtr& request, Answer answer) {
    const std::string act = request->attr("user.act").value_or("");
    logMsg(fmt::format("{} sendData={}", act == "init" ? "initFromScript end" : act, request->toString()));
    m_questions.push_back(std::make_shared<Question>(*this, request, answer));
    m_questions.front()->begin();
}

void ZQAMatch3::answered(const ZQDataPtr& answer) {
    const auto question = m_questions.front();
    std::string act = question->request->attr("user.act").value_or(" ");
    act.front() = static_cast<char>(std::toupper(act.front()));
    logMsg(fmt::format("onScript{}={}", act, answer ? answer->toString() : ""));
    (this->*question->answer)(answer, *question);
    if (m_questions.empty() || m_questions.front() != question) return;
    m_questions.pop_front();
    if (!m_questions.empty()) m_questions.front()->begin();
}

void ZQAMatch3::onScriptInit(const ZQDataPtr& answer, const Question&) {
    if (const ZQDataPtr rating = answer ? answer->node("rating") : nullptr) m_rating.parse(*rating);
    m_steps.clear();
    m_initInfo = answer ? answer->node("info") : nullptr;
    m_isHeard = true;
    m_scoreHeard = m_initInfo ? m_initInfo->attrInt("score") : 0;
    const std::int32_t user = ZQApplication::app()->session()->m_user;
    ZQMCachedColors::m_userId = user;
    ZQMCalcIndex::userIdSet(user);
    if (m_initInfo && m_initInfo->attr("state") == "game") logIdSet(m_initInfo->attr("log_id").value_or(""));
    m_isInitScript = true;
    if (m_isWithoutBoard) return replace();
    lookAtFirstOffer();
}

void ZQAMatch3::onScriptStart(const ZQDataPtr& answer, const Question&) {
    if (const ZQDataPtr rating = answer ? answer->node("rating") : nullptr) m_rating.parse(*rating);
    m_isHeard = true;
    m_scoreHeard = 0;
    if (const ZQDataPtr info = answer ? answer->node("info") : nullptr)
        eventSend(eScriptStartEnd, info);
    else
        failed(answer && answer->isName("error") ? fmt::format("Script error id={}", answer->error())
                                                 : "Script data is invalid");
}

void ZQAMatch3::onTurnEnd(ZQEvent&) {
    if (!m_modelMatch3) return;
    if (!m_isHeard) return scoreSet();
    const ZQMMatch3Model& model = *m_modelMatch3;
    const auto [fx, fy, sx, sy] = model.m_swap;
    const std::int32_t step = model.m_steps - model.m_step;
    if (step == 1) m_steps.clear();
    m_steps += fmt::format("{}{}:{},{},{},{}", m_steps.empty() ? "" : ";", step, fx, fy, sx, sy);

    const auto data = zqData("data");
    data->attrAdd("user.step", step);
    data->attrAdd("user.score", model.m_score);
    data->attrAdd("user.score_step", model.m_scoreStep);
    data->attrAdd("user.board_finish", model.m_board.toString());
    data->attrAdd("user.board_start", model.m_boardStart.toString());
    const ZQDataPtr common = request("step")->node("user");
    for (const auto& attribute : common->m_attrs) data->attrAdd("user." + attribute.key, attribute.value);
    data->attrAdd("user.fx", fx);
    data->attrAdd("user.fy", fy);
    data->attrAdd("user.sx", sx);
    data->attrAdd("user.sy", sy);
    data->attrAdd("user.index_color", model.m_indexStep);
    ask(data, &ZQAMatch3::onScriptStep);
}

void ZQAMatch3::onScriptStep(const ZQDataPtr& answer, const Question& question) {
    // If a repeated move is refused, the script had accepted it before, and only the answer was lost.
    if (answer && (question.tries > 1 || answer->attr("ok").value_or("") != "0")) {
        m_scoreHeard = question.request->attrLong("user.score");
        return;
    }
    logErr("onScriptStep with error=" + (answer ? answer->toString() : ""));
    m_isHeard = false;
    std::erase_if(m_questions, [&](const auto& other) { return other->isMove() && other.get() != &question; });
    scoreSet();
}

/// Resets the points to those that the script knows, since only these are paid.
void ZQAMatch3::scoreSet() {
    if (m_modelMatch3) m_modelMatch3->m_score = m_scoreHeard;
}

void ZQAMatch3::onGameFinish(ZQEvent&) {
    if (!m_modelMatch3) return;
    const std::int64_t score = m_modelMatch3->m_score;
    const ZQDataPtr data = request("finish");
    data->attrAdd("user.score", score >= pointWin ? score : 0);
    data->attrAdd("user.steps", m_steps);
    data->attrAdd("user.board_finish", m_modelMatch3->m_board.toString());
    ask(data, &ZQAMatch3::onScriptFinish);
}

void ZQAMatch3::onScriptFinish(const ZQDataPtr& answer, const Question&) {
    if (const ZQDataPtr rating = answer ? answer->node("rating") : nullptr) m_rating.parse(*rating);
    sendTurn("finish");
}

}  // namespace ZQ::Game::Match3
