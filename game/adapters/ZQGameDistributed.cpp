/*
 * Passes the server's messages on to a game and its table model, and the game's requests back
 * through the standard adapter. Its core is voting: a proposal is sent, waits in sent_ for the
 * server's approval, becomes m_subject while votes come in, and is cleared when the vote closes or
 * drops, after which the next queued proposal goes out. Beside that, m_recovered decides whether
 * the game's state may be stored. The users' ids are taken when a table is analysed or a game
 * begins, and results are made out to those ids.
 */
#include "game/adapters/ZQGameDistributed.h"

#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "game/adapters/ZQAdapterStandard.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGamePlace.h"
#include "game/table/ZQMGameResult.h"
#include "game/table/ZQMGameUser.h"
#include "models/ZQMPlace.h"

namespace ZQ::Game {

// Null if the game has no adapter or one of another kind. Callers must check this; callAdapter()
// then does nothing.
static ZQAdapterStandard* standard(const ZQAGame& game) {
    return dynamic_cast<ZQAdapterStandard*>(game.m_root.get());
}
static void callAdapter(const ZQAGame& game, void (ZQAdapterStandard::*operation)()) {
    if (auto* adapter = standard(game)) (adapter->*operation)();
}

void ZQGameCentralizedBase::rootSurrenderOffer(std::int64_t error) {
    onSurrenderOffer(error);
    if (!error && m_model) m_model->surrenderOffer();
}

// The model also hears of a failed offer, as false. rootSurrenderOffer() tells it only of a
// successful one.
void ZQGameCentralizedBase::rootDrawOffer(std::int64_t error, const Place& place) {
    onDrawOffer(error, place);
    if (m_model) m_model->drawOffer(!error);
}

void ZQGameCentralizedBase::rootDrawVote(std::int64_t error, const Place& place, bool vote) {
    onDrawVote(error, place, vote);
    if (!error && m_model) m_model->drawVote(modelPlace(place), vote);
}

void ZQGameCentralizedBase::gameAccept() {
    callAdapter(*this, &ZQAdapterStandard::gameAccept);
}
void ZQGameCentralizedBase::gameSurrender() {
    callAdapter(*this, &ZQAdapterStandard::gameVotingSurrender);
}
void ZQGameCentralizedBase::gameDraw() {
    callAdapter(*this, &ZQAdapterStandard::gameVotingDraw);
}
void ZQGameCentralizedBase::gameRoundAccept() {
    callAdapter(*this, &ZQAdapterStandard::gameRoundAccept);
}
void ZQGameCentralizedBase::gameRoundDecline() {
    callAdapter(*this, &ZQAdapterStandard::gameRoundDecline);
}
void ZQGameCentralizedBase::gameVotingAccept() {
    callAdapter(*this, &ZQAdapterStandard::gameVotingAccept);
}
void ZQGameCentralizedBase::gameVotingDecline() {
    callAdapter(*this, &ZQAdapterStandard::gameVotingDecline);
}
void ZQGameCentralizedBase::gameTurnOfferCancel(const Place& place) {
    if (auto* adapter = standard(*this)) adapter->gameTurnOfferCancel(place);
}

ZQMGameRoundResultPtr ZQGameCentralizedBase::onRoundResultReceive(const ZQDataPtr&) {
    auto result = Common::ZQMGameRoundResult::result();
    if (!m_model) return result;
    // Seats without a user get no line. The total is the game's score plus the round's: 40 and 15
    // give 55.
    for (const auto& seat : m_model->m_places)
        if (seat->m_user)
            result->add(seat->m_user->m_user, seat->m_scoreRound, "", seat->m_scoreGame + seat->m_scoreRound, "");
    return result;
}

// Replaces a proposal that is still waiting, with its timer. With seats 1, 2, 3 and this client on
// seat 3, the first two ticks only remove seats 1 and 2, and the third proposes.
void ZQGameCommandChain::voteWithResponsibles(std::function<void()> propose, std::vector<std::int32_t> seats) {
    closeVoting();
    reaction_ = std::move(propose);
    m_responsibles = {seats.begin(), seats.end()};
    const std::string tick = uniqueEvent("voting_timeout");
    eventSign(tick, &ZQGameCommandChain::onTimeout);
    eventSchedule(tick, 0, 2000, 0);
}

void ZQGameCommandChain::closeVoting() {
    eventUnsignAll();
    eventUnscheduleAll();
    reaction_ = nullptr;
}

// The reaction is copied first because closeVoting() clears it, and run last because it may start
// another wait. If the seats run out before this client's turn comes, the timer ends without a
// proposal.
void ZQGameCommandChain::onTimeout(ZQEvent&) {
    std::function<void()> propose;
    if (!m_responsibles.empty()) {
        if (m_responsibles.front() == place) propose = reaction_;
        m_responsibles.pop_front();
    }
    if (propose || m_responsibles.empty()) closeVoting();
    if (propose) propose();
}

ZQAdapterStandard* ZQGameDistributedBase::root() const {
    return standard(*this);
}

void ZQGameDistributedBase::onDestroy() {
    // A waiting reaction holds a plain pointer to this game, so the chain is given up together
    // with it.
    responsibles_ = nullptr;
    queued_.clear();
    sent_.clear();
    uids_.clear();
    m_subject.clear();
    ZQAGame::onDestroy();
}

// Keeps the ids apart from the model, so results still name a user who has left the seat since. An
// empty seat is entered with 0.
void ZQGameDistributedBase::updatePlacesUids() {
    uids_.clear();
    if (!m_model) return;
    for (const auto& seat : m_model->m_places) uids_[seat->m_id()] = seat->m_user ? seat->m_user->m_id() : 0;
}

void ZQGameDistributedBase::onAnalyseTableData(const ZQDataPtr& data) {
    ZQAGame::onAnalyseTableData(data);
    // Only a player can propose. For others the pointer stays null, and proposeInTurn() then has
    // nobody to wait for.
    responsibles_ = m_joinType == playerType ? std::make_shared<ZQGameCommandChain>(m_myPlace) : nullptr;
    if (const ZQDataPtr stored = data ? data->node("data") : nullptr) {
        m_recoverID = stored->attrInt("id");
        // Until the restored game is shown to match the server's copy, gameSaveRecoverData() keeps
        // its state here and sends nothing, so a half-restored game can't overwrite the stored
        // one.
        m_recovered = false;
        state_ = nullptr;
        onLoadRecoverData(0, stored);
        if (m_model) m_model->loadRecoverData(0, stored, false);
    }
    updatePlacesUids();
}

void ZQGameDistributedBase::rootGameBegin(std::int64_t error, const ZQDataPtr& data) {
    m_misser = false;
    ZQAGame::rootGameBegin(error, data);
    updatePlacesUids();
    // A new game has no earlier state to match, so it may be saved from the start.
    m_recovered = true;
    m_recoverID = 0;
}

void ZQGameDistributedBase::rootReceive(std::int64_t error, const ZQDataPtr& data) {
    onReceive(error, data);
    if (m_model) m_model->receive(error, data);
}

void ZQGameDistributedBase::rootTurnTimeIsUpForPlace(const Place& place) {
    onTurnTimeIsUpForPlace(place);
    if (m_model) m_model->turnTimeIsUpForPlace(modelPlace(place));
}

// Here the model is told before the game, the reverse of rootTurnTimeIsUpForPlace().
void ZQGameDistributedBase::rootGameTimeIsUpForPlace(const Place& place) {
    if (m_model) m_model->gameTimeIsUpForPlace(modelPlace(place));
    onGameTimeIsUpForPlace(place);
}

void ZQGameDistributedBase::rootRandom(std::int64_t error, const std::string& data) {
    onRandom(error, data);
    if (m_model) m_model->random(error, data);
}

void ZQGameDistributedBase::rootShuffle(std::int64_t error, const std::string& data) {
    onShuffle(error, data);
    if (m_model) m_model->shuffle(error, data);
}

// The state that the server keeps for players who come back.

void ZQGameDistributedBase::gameSaveRecoverData(const ZQDataPtr& data) {
    // Remembered even when it isn't sent: rootLoadRecoverData() compares it with the server's
    // copy.
    state_ = data;
    if (m_joinType != playerType || !m_recovered) return;
    if (auto* adapter = root()) adapter->gameSaveRecoverData(data);
    // A state that is saved also cancels a proposal still waiting for its turn.
    if (responsibles_) responsibles_->closeVoting();
}

void ZQGameDistributedBase::rootSaveRecoverData(std::int64_t error, std::int32_t sid) {
    // Nothing to do if `sid` is the state loaded last or this game already matches the server's.
    // Otherwise the stored state is requested again.
    if (sid == m_recoverID || m_recovered) return;
    logMsg("The stored game is newer than this one");
    if (auto* adapter = root()) adapter->gameLoadRecoverData();
    if (m_model) m_model->saveRecoverData(error, sid);
}

void ZQGameDistributedBase::rootLoadRecoverData(std::int64_t error, const ZQDataPtr& data) {
    const ZQDataPtr stored = data ? data->node("data") : nullptr;
    // A match lets this client save again. It is checked before the data is loaded, since loading
    // may change the game's state.
    if (state_ && !m_recovered && stored && onVerifyData(state_, stored->node("RecoverData"))) m_recovered = true;
    onLoadRecoverData(error, stored);
    if (m_model) m_model->loadRecoverData(error, stored, true);
}

// Proposals.

namespace {
using Model = Common::ZQMGame;
using Seat = const ZQMGamePlacePtr&;

/// Something to vote on. `name` is the game's word for it, `sent` the server's. The model runs `before` and `after`
/// around a proposal, or the other two operations if the proposal is about a seat.
struct Subject {
    std::string_view name, sent;
    void (Model::*before)();
    void (Model::*after)();
    void (Model::*beforeSeat)(Seat);
    void (Model::*afterSeat)(Seat);
};
// Each row fills exactly one pair of operations. propose() relies on this: it takes the pair for
// seats whenever the other is null.
constexpr Subject subjects[] = {
    {"miss", "voting_miss", nullptr, nullptr, &Model::onSendMissBefore, &Model::onSendMissAfter},
    {"player_drop", "player_drop", nullptr, nullptr, &Model::onSendPlayerDropBefore, &Model::onSendPlayerDropAfter},
    {"place_drop", "place_drop", nullptr, nullptr, &Model::onSendPlaceDropBefore, &Model::onSendPlaceDropAfter},
    {"surrender", "surrender", nullptr, nullptr, &Model::onSendSurrenderBefore, &Model::onSendSurrenderAfter},
    {"draw", "draw", &Model::onSendDrawBefore, &Model::onSendDrawAfter, nullptr, nullptr},
    {"round_end", "round_end", &Model::onSendRoundEndBefore, &Model::onSendRoundEndAfter, nullptr, nullptr},
    {"game_end", "finish", &Model::onSendGameEndBefore, &Model::onSendGameEndAfter, nullptr, nullptr}};

/// The game's word for one of the server's. Empty if the client doesn't know it.
std::string ownWord(const std::string& sent) {
    for (const Subject& subject : subjects)
        if (subject.sent == sent) return std::string(subject.name);
    // This subject has no row because propose() can't send it; it only arrives from the server.
    return sent == "round_begin" ? sent : "";
}
}  // namespace

// Needs m_model, which the callers check. A seat unknown to uids_ gets the id 0.
ZQDataPtr ZQGameDistributedBase::resultOf(const ZQMGamePlacePtr& seat, std::int32_t fee) const {
    const auto user = zqData("user");
    const auto uid = uids_.find(seat->m_id());
    user->attrAdd("id", uid == uids_.end() ? 0 : uid->second);
    user->attrAdd("score", seat->m_scoreGame);
    // Multiplied in 64 bits before the division, which drops the fraction: a win of 250 with a fee
    // of 11 gives 250 * 89 / 100 = 222.
    user->attrAdd("win", std::int64_t{m_model->getWinForPlace(seat)} * (100 - fee) / 100);
    return user;
}

ZQDataPtr ZQGameDistributedBase::makeResultsData(bool commission) const {
    auto result = zqData("result");
    // A fee below 1 is replaced by 11 percent.
    const std::int32_t fee = !commission ? 0 : gameFee() >= 1 ? gameFee() : 11;
    if (m_model)
        for (const auto& seat : m_model->m_places) result->nodeAdd(resultOf(seat, fee));
    return result;
}

// Does nothing without a model, for an unknown name, or if the subject needs a seat and `pid`
// names none.
void ZQGameDistributedBase::propose(const std::string& name, std::int32_t pid) {
    const auto* subject =
        std::find_if(std::begin(subjects), std::end(subjects), [&](auto& s) { return s.name == name; });
    const auto seat = m_model ? m_model->placeById(pid) : nullptr;
    if (!m_model || subject == std::end(subjects) || (subject->beforeSeat && !seat)) return;
    subject->before ? ((*m_model).*subject->before)() : ((*m_model).*subject->beforeSeat)(seat);
    ZQDataPtr about;
    if (name == "place_drop") {
        about = zqData("place");
        about->attrAdd("id", pid);
    } else if (name == "miss" || name == "player_drop") {
        about = resultOf(seat, 0);
    } else {
        about = makeResultsData(false);
        if (name == "surrender") about->attrAdd("surrender", pid);
    }
    about = onSend(name, pid, about);
    // Only a proposal that the adapter took is noted, so that sent_ stays in step with the
    // server's answers.
    if (auto* adapter = about ? root() : nullptr; adapter && adapter->gameVoting(std::string(subject->sent), about))
        sent_.push_back({name, pid});
    // Runs even if onSend() returned null or nothing was sent, so the model's two operations stay
    // paired.
    subject->after ? ((*m_model).*subject->after)() : ((*m_model).*subject->afterSeat)(seat);
}

void ZQGameDistributedBase::proposeInTurn(const std::string& subject) {
    if (onIsResponsible()) return propose(subject);
    if (responsibles_) responsibles_->voteWithResponsibles([this, subject] { propose(subject); }, onResponsibles());
}

void ZQGameDistributedBase::rootVotingRequestApproved(std::int64_t error) {
    constexpr std::int64_t alreadyActivated = 9011003;
    if (sent_.empty()) return;
    // Answers carry no subject. They are matched to the proposals by order, the oldest first.
    const Proposal proposal = sent_.front();
    sent_.pop_front();
    // Another vote is running. The proposal is kept until closed() calls revote(); after other
    // errors it is dropped.
    if (error == alreadyActivated) queued_.push_back(proposal);
    if (error) return logMsg(fmt::format("rootVotingRequestApproved {} {}", proposal.subject, error));
    m_subject = proposal.subject;
    missTry_ = m_subject == "miss";
    onVotingStarted(m_subject);
    if (m_model) m_model->votingStarted(m_subject);
}

// Votes.

void ZQGameDistributedBase::gameAccept() {
    callAdapter(*this, &ZQAdapterStandard::gameAccept);
}
void ZQGameDistributedBase::gameVotingAccept() {
    callAdapter(*this, &ZQAdapterStandard::gameVotingAccept);
}
void ZQGameDistributedBase::gameVotingDecline() {
    callAdapter(*this, &ZQAdapterStandard::gameVotingDecline);
}

/// The seat that a proposal is about, or null.
ZQMGamePlacePtr ZQGameDistributedBase::seatAbout(const std::string& subject, const ZQDataPtr& about) const {
    // The id means different things: a seat's for "place_drop", a user's for "miss" and
    // "player_drop".
    if (!m_model || !about) return nullptr;
    if (subject == "place_drop") return m_model->placeById(about->attrInt("id"));
    return subject == "miss" || subject == "player_drop" ? m_model->placeByUserId(about->attrInt("id")) : nullptr;
}

void ZQGameDistributedBase::rootVoting(const std::string& sent, const ZQDataPtr& about) {
    const std::string subject = ownWord(sent);
    if (subject.empty()) return logMsg("receiveCmdVotingRequest  invalid voting subject! " + sent);
    m_subject = subject;
    // The start of a round is not compared with this client's state; it goes to the game as an
    // offer to accept.
    if (m_subject == "round_begin") return rootRoundOffer();
    if (m_misser) return;
    const bool agrees = onVerifyRequest(m_subject, about);
    agrees ? gameVotingAccept() : gameVotingDecline();
    const auto seat = seatAbout(m_subject, about);
    // Proposals that carry results concern no single seat, so the model isn't told of this
    // client's answer here.
    if (!seat) return;
    agrees ? m_model->votingAccept(m_subject, seat) : m_model->votingFailed(m_subject);
}

void ZQGameDistributedBase::rootVotingVote(std::int64_t error, const Place& place, bool vote) {
    if (error) return logMsg(fmt::format("rootVotingVote {}", error));
    // One vote against tells the model of the failure, but m_subject stays until the server closes
    // the vote.
    if (!vote) {
        if (m_model) m_model->votingFailed(m_subject);
        return;
    }
    onVotingAccept(m_subject, place);
    if (m_model) m_model->votingAccept(m_subject, modelPlace(place));
    if (m_subject == "round_begin") rootRoundAccept(0, place);
}

void ZQGameDistributedBase::rootVotingClose(std::int32_t result) {
    // A copy, because the calls below may change m_subject.
    const std::string subject = m_subject;
    if (result == 1) {
        onVotingSuccessful(subject);
        if (m_model) m_model->votingSuccessful(subject);
        // Set only if this client proposed the miss, and before closed() clears missTry_. It lasts
        // until rootGameBegin().
        m_misser = m_misser || missTry_;
        if (subject == "round_begin") rootRoundBegin(0, nullptr);
        if (subject == "round_end") rootRoundEnd(nullptr);
    } else {
        onVotingFailed(subject);
        if (m_model) m_model->votingFailed(subject);
    }
    closed();
}

// A dropped vote neither succeeds nor fails: no handler is told, and the next proposal follows.
void ZQGameDistributedBase::rootVotingDrop(std::int64_t) {
    closed();
}

void ZQGameDistributedBase::closed() {
    missTry_ = false;
    // Must come before revote(), so that a new proposal doesn't start under the old subject.
    m_subject.clear();
    revote();
}

// Sends one proposal per closed vote. If yet another vote is running by then, it joins the end of
// the queue again.
void ZQGameDistributedBase::revote() {
    if (queued_.empty()) return;
    const Proposal next = queued_.front();
    queued_.pop_front();
    propose(next.subject, next.place);
}

}  // namespace ZQ::Game
