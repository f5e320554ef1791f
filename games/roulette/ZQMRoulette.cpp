/*
 * Follows the rounds of a roulette table and keeps what lies on the felt, seat by seat. A context
 * fills the table on entering; then state changes, offers and answered moves update it, and events
 * tell the views. The player's own chips wait in m_chips and join the stakes when the server
 * confirms them. When betting stops, the stakes move from stakes_ to shown_ and stay there until
 * eShowWinEnd, while new bets gather in stakes_. A state change sets the state first, then reads
 * the seats, and raises eChangeState last.
 */
#include "games/roulette/ZQMRoulette.h"

#include <numeric>

#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Resources.h"
#include "game/table/ZQMGameConvention.h"
#include "games/roulette/ZQER.h"
#include "models/ZQMPlace.h"

void ZQMRouletteContext::doLoad(const std::shared_ptr<ZQMTable>&, const ZQDataPtr& data) {
    m_dataRoulette = data ? data->node("data.game.roulette") : nullptr;
}

void ZQMRoulettePlace::updatePlaceModelByXmlData(const ZQDataPtr& data) {
    // For an empty seat, or while the game isn't running, the old values stay. m_roulette is set
    // by placeNew().
    if (!isOccupy() || !m_roulette || !m_roulette->isGameRun()) return;
    const ZQDataPtr game = data->node("game");
    if (!game) return;
    m_bet = game->attrInt("bet");
    m_win = game->attrInt("win");
    const auto told = data->attr("turn.state");
    // The model's own state counts only if the message names none. The last bet is taken over at
    // bet_stop and spin_stop, the last win at spin_stop alone, so while the ball runs lastWin() is
    // still that of an earlier round.
    const auto state = told ? ZQMRoulette::stateFromString(*told) : m_roulette->m_state;
    if (state == ZQMRoulette::ZQRouletteStateBetStop || state == ZQMRoulette::ZQRouletteStateSpinStop)
        m_lastBet = m_bet;
    if (state == ZQMRoulette::ZQRouletteStateSpinStop) m_lastWin = m_win;
}

namespace ZQ::Game::Roulette {

bool ZQMRoulette::onCreate() {
    m_desc.init(zqDataFromResource(fmt::format("xml/roulette/{}_model", m_convention ? m_convention->m_name : "")));
    if (m_desc.positions().empty()) logErr("the table has no places to bet on");
    // This must come after m_desc is read, since the stakes get a row for each of its places.
    // m_lastStakes isn't reset here, so "repeat" still works after a reconnect.
    stakesClear();
    m_isWheelSpin = m_isStakesMadeOrShowWin = m_isDelPosition = false;
    m_actions.clear();
    m_chips.forget();
    forgetDone();
    offerDue_ = spun_ = wantsWheel_ = false;
    m_state = m_prevState = ZQRouletteStateNone;
    eventSign(ZQER::eWheelSpin, &ZQMRoulette::onWheelSpin);
    eventSign(ZQER::eWheelStop, &ZQMRoulette::onWheelStop);
    eventSign(ZQER::eShowWinEnd, &ZQMRoulette::onShowWinEnd);
    return true;
}

void ZQMRoulette::onDestroy() {
    eventUnsign(ZQER::eWheelSpin, &ZQMRoulette::onWheelSpin);
    eventUnsign(ZQER::eWheelStop, &ZQMRoulette::onWheelStop);
    eventUnsign(ZQER::eShowWinEnd, &ZQMRoulette::onShowWinEnd);
    ZQMGame::onDestroy();
}

ZQMGamePlacePtr ZQMRoulette::placeNew(const std::shared_ptr<ZQMPlace>& place) {
    auto seat = place ? std::make_shared<ZQMRoulettePlace>(place->m_id(), place, place->m_user)
                      : std::make_shared<ZQMRoulettePlace>();
    // Both pointers lead to this model. Without m_roulette the seat would ignore the server's
    // data.
    seat->m_game = this;
    seat->m_roulette = this;
    return seat;
}

ZQMRoulette::Seat ZQMRoulette::seatMy() const {
    const auto my = std::dynamic_pointer_cast<ZQMRoulettePlace>(placeMy());
    // Callers subtract one from the id to get an index, so a seat with an id below 1 counts as
    // none.
    return my && my->m_id() >= 1 ? my : nullptr;
}

std::int64_t ZQMRoulette::money(std::int64_t units) const {
    return m_convention ? units * m_convention->m_bet : 0;
}

// The stakes.

ZQMRoulette::Stakes ZQMRoulette::emptyStakes() const {
    Stakes stakes;
    // A row holds one number per seat, and seat 3 is at index 2.
    for (const auto& [id, position] : m_desc.positions()) stakes[id].resize(seatCount);
    return stakes;
}

void ZQMRoulette::stakesClear() {
    stakes_ = emptyStakes();
    shown_.clear();
    onShow_ = false;
}

std::vector<std::int32_t> ZQMRoulette::stakes(std::int32_t posId) const {
    const Stakes& table = onShow_ ? shown_ : stakes_;
    const auto found = table.find(posId);
    // An unknown place gives a row of zeros, so callers can index by seat without a check.
    return found == table.end() ? std::vector<std::int32_t>(seatCount) : found->second;
}

std::int32_t ZQMRoulette::stakesMy(std::int32_t posId) const {
    const auto my = seatMy();
    const auto all = stakes(posId);
    // Without a seat the index is seatCount, which lies past the row, and the result is 0.
    const auto at = my ? static_cast<std::size_t>(my->m_id() - 1) : seatCount;
    return at < all.size() ? all[at] : 0;
}

std::int32_t ZQMRoulette::stakesOther(std::int32_t posId) const {
    const auto all = stakes(posId);
    // With a row of 5, 0, 20, 0 and the player on seat 1, the others have 25 - 5 = 20.
    return std::accumulate(all.begin(), all.end(), 0) - stakesMy(posId);
}

/// Splits "18:5" into a place and units. Returns nothing if there is no colon after the place.
static std::optional<std::pair<std::int32_t, std::int32_t>> stakeOf(const std::string& text) {
    const auto colon = text.find(':');
    if (colon == std::string::npos || colon == 0) return std::nullopt;
    return std::pair(ZQCommon::stringToInt(text.substr(0, colon)), ZQCommon::stringToInt(text.substr(colon + 1)));
}

// The seat must be from 1 to seatCount, as it isn't checked here; both callers see to that. A
// piece that can't be split ends the reading, but stakes added before it stay. Places that the
// felt doesn't have are skipped.
void ZQMRoulette::stakesAdd(std::int32_t seat, const std::string& stakes, bool mine) {
    for (const auto& text : ZQCommon::stringToArray(stakes, ",")) {
        const auto stake = stakeOf(text);
        if (!stake) return logWrn("!!! stakes=null !!!", "orange");
        const auto position = stakesNow().find(stake->first);
        if (position == stakesNow().end()) continue;
        position->second[static_cast<std::size_t>(seat - 1)] += stake->second;
        eventSend(mine ? ZQER::eStakeAddMy : ZQER::eStakeAddOther, std::int64_t{stake->first});
    }
}

// Must run while onShow_ is false, since stakesMy() would otherwise read the round on show. Own
// stakes of 5 on place 18 and 20 on place 152 give "18:5,152:20" and a sum of 25.
void ZQMRoulette::noteLastStakes() {
    std::string stakes;
    std::int64_t sum = 0;
    for (const auto& [id, position] : stakes_) {
        const std::int32_t mine = stakesMy(id);
        if (mine < 1) continue;
        stakes += fmt::format("{}{}:{}", stakes.empty() ? "" : ",", id, mine);
        sum += mine;
    }
    // A round without a bet keeps the older stakes for "repeat".
    if (stakes.empty()) return;
    m_lastStakes = stakes;
    m_lastStakesInCoins = sum;
}

void ZQMRoulette::onShowWinEnd(ZQEvent&) {
    // Ends the show: from here stakes() reads stakes_ again, which may already hold bets on the
    // next number.
    m_isStakesMadeOrShowWin = onShow_ = false;
    shown_.clear();
    m_payout = {lastWin(), lastBet()};
    balance();
}

/// Asks for a bet once the table has shown the last number. The server may have opened the next bets before. Under
/// another scene the ball stands still, so it asks at once. At a table for one player no time runs.
std::string ZQMRoulette::waitsFor() const {
    const auto my = seatMy();
    const bool open = my && isAction("add", m_isInView) && m_timerSpin > 0;
    // m_bet is still 0 while the first chips wait for the server's answer, so isBusy() keeps the
    // player from being asked again.
    return open && my->m_bet == 0 && !isBusy() ? "roulette.game.make_yourbet" : "";
}

// The coins, and what is offered.

std::int32_t ZQMRoulette::coinUnits(std::int32_t id) const {
    const auto* coin = m_desc.coin(id);
    return coin ? coin->m_price : 0;
}

bool ZQMRoulette::isAction(std::string_view word, bool showWinEndCheck) const {
    return m_actions.find(word) != std::string::npos && !(showWinEndCheck && m_isStakesMadeOrShowWin);
}

bool ZQMRoulette::isOpen() const {
    // At bet_start and spin_start bets count as open even before an offer has arrived.
    return !m_actions.empty() || m_state == ZQRouletteStateBetStart || m_state == ZQRouletteStateSpinStart;
}

bool ZQMRoulette::canMove(std::string_view word) const {
    // Before the first offer each move is allowed and waits in m_chips. Once there is an offer, it
    // decides by its words.
    return seatMy() && isOpen() && !m_isStakesMadeOrShowWin && (m_actions.empty() || isAction(word, false));
}

// The player's chips.

std::int64_t ZQMRoulette::lying() const {
    std::int64_t units = 0;
    // The place ids are the same in stakes_ and shown_, so this also works while stakesMy() reads
    // the round on show.
    for (const auto& [id, position] : stakes_) units += stakesMy(id);
    return units;
}

void ZQMRoulette::chipsAdd(std::int32_t posId, std::int32_t units) {
    m_chips.add(posId, units);
    touched();
}

void ZQMRoulette::chipsDel(std::int32_t posId) {
    // chipsMy() includes moves that aren't confirmed: with 20 confirmed and 5 waiting, 25 come
    // off.
    m_chips.takeOff(posId, chipsMy(posId));
    touched();
}

void ZQMRoulette::chipsDelAll() {
    m_chips.takeAllOff(lying());
    touched();
}

void ZQMRoulette::chipsRepeat() {
    for (const auto& text : ZQCommon::stringToArray(m_lastStakes, ","))
        if (const auto stake = stakeOf(text)) m_chips.add(stake->first, stake->second);
    // Called once after the loop, so that the repeated bets are all noted before any is sent. They
    // are added to chips that already lie there.
    touched();
}

void ZQMRoulette::touched() {
    // Touching the chips takes back an earlier "Spin", along with the wish to see the wheel.
    forgetDone();
    wantsWheel_ = false;
    sendChips(false);
}

/// The server's words for the kinds of ChipMoves. Roulette doesn't ask for places.
static constexpr const char* words[] = {"", "add", "del", "del_all"};

/// The moves as "18:5,152:20", with each place once.
static std::string stakesText(const ChipMoves::Moves& moves) {
    // A list rather than a map keeps the places in the order in which they were first touched.
    // Moves of 5 and 10 units on place 18 become "18:15".
    std::vector<std::pair<std::int32_t, std::int64_t>> stakes;
    for (const auto& move : moves) {
        const auto same = std::find_if(stakes.begin(), stakes.end(), [&](auto& s) { return s.first == move.place; });
        if (same == stakes.end())
            stakes.emplace_back(move.place, std::abs(move.units));
        else
            same->second += move.units;
    }
    std::string text;
    for (const auto& [place, units] : stakes) text += fmt::format("{}{}:{}", text.empty() ? "" : ",", place, units);
    return text;
}

// m_chips decides what can leave, from the purse and the server's offer. The kinds index `words`,
// so that table has to follow the order of the enum. eChips is raised even if nothing was sent,
// because the player's chips may have changed.
void ZQMRoulette::sendChips(bool offered) {
    m_chips.leave(
        purse(), offered, [this](ChipMoves::Kind kind) { return isAction(words[kind], false); },
        [this](const ChipMoves::Moves& moves, const ZQDataPtr& turn) {
            // A batch is sent under the kind of its first move, and clearing needs no places.
            const auto kind = moves.front().kind;
            send(turn, words[kind], kind == ChipMoves::clear ? "" : stakesText(moves));
        });
    eventSend(ZQER::eChips);
}

// The turn leaves through an event. If the game object can't pass it on, it comes back through
// onTurnHeld().
void ZQMRoulette::send(const ZQDataPtr& turn, const char* action, const std::string& stakes) {
    turn->attrAdd("place", seatMy() ? seatMy()->m_id() : 0);
    turn->attrAdd("action", action);
    if (!stakes.empty()) turn->attrAdd("stakes", stakes);
    eventSend(ZQER::eTurnSend, turn);
}

void ZQMRoulette::sendDone() {
    // Set before the server answers; onTurnRefused() takes it back if the spin is refused.
    spun_ = true;
    send(zqData("turn"), "spin", "");
}

void ZQMRoulette::tellButtons() {
    eventSend(isSettled() ? ZQER::eTurnOfferMy : ZQER::eChips, this);
}

// Messages of the server.

ZQMRoulette::ZQRouletteState ZQMRoulette::stateFromString(const std::string& text) {
    // A missing or unknown word gives ZQRouletteStateNone.
    return text == "spin_start"  ? ZQRouletteStateSpinStart
           : text == "bet_stop"  ? ZQRouletteStateBetStop
           : text == "spin_stop" ? ZQRouletteStateSpinStop
           : text == "bet_start" ? ZQRouletteStateBetStart
                                 : ZQRouletteStateNone;
}

void ZQMRoulette::readNumbers(const ZQDataPtr& node) {
    m_history.clear();
    for (const auto& number : ZQCommon::stringToArray(node->attr("history").value_or(""), ","))
        m_history.push_back(ZQCommon::stringToInt(number));
    const std::int32_t last = m_history.empty() ? 0 : m_history.front();
    // Zero comes as 37 and is kept here as 0: "37,12" gives 0 and "12,37" gives 12. An empty
    // history gives 0 too.
    m_numberLastOnRoulette = last >= 1 && last <= 36 ? last : 0;
}

// The state decides what becomes of the stakes. With bet_stop and a history they go on show; with
// bet_stop alone, or with spin_stop, they are noted for "repeat" and dropped; otherwise they stay
// as open bets.
void ZQMRoulette::onContext(const ZQMGameContextPtr& given) {
    const auto context = std::dynamic_pointer_cast<ZQMRouletteContext>(given);
    // This also ends an old show, so that stakesAdd() below fills stakes_ and noteLastStakes()
    // reads from it.
    stakesClear();
    if (!context) return;
    const ZQDataPtr& node = context->m_dataRoulette;
    m_state = node ? stateFromString(node->attr("state").value_or("")) : ZQRouletteStateNone;
    const bool told = node && node->isAttr("history");
    if (told) {
        readNumbers(node);
        m_timerSpin = node->attrInt("timerspin");
    }
    // The stakes of a spin that is over, or whose number isn't known, are no longer shown.
    const bool spins = m_state == ZQRouletteStateBetStop;
    const bool lies = m_state != ZQRouletteStateSpinStop && (!spins || told);
    for (std::int32_t id = 1; id <= static_cast<std::int32_t>(seatCount); ++id) {
        const auto place = seat(id);
        const auto element = context->m_dataUsers.find(id);
        if (!place || element == context->m_dataUsers.end()) continue;
        // Relies on m_state being set above, as the seat falls back on it.
        place->updatePlaceModelByXmlData(element->second);
        stakesAdd(id, element->second->attr("game.stakes").value_or(""), place->isMyPlace());
    }
    // The stakes are noted before the next lines drop them or move them away.
    if (spins || m_state == ZQRouletteStateSpinStop) noteLastStakes();
    if (!lies) stakes_ = emptyStakes();
    // Both flags stay set until eShowWinEnd arrives.
    m_isStakesMadeOrShowWin = onShow_ = spins && told;
    if (onShow_) shown_ = std::exchange(stakes_, emptyStakes());
    if (spins && !told) m_state = ZQRouletteStateSpinStop;  // the wheel rests: there is no number to spin for
    eventSend(ZQER::eChangeState, this);
}

void ZQMRoulette::onChangeState(const ZQDataPtr& data) {
    const ZQDataPtr node = data->node("game.roulette");
    if (!node) return;
    const auto state = stateFromString(node->attr("state").value_or(""));
    const bool changed = state != m_state;
    if (changed) {
        m_prevState = std::exchange(m_state, state);
        forgetDone();
        offerDue_ = spun_ = false;
        // The wish to see the wheel outlives a change of state only if that change leads to
        // spin_start.
        wantsWheel_ = wantsWheel_ && state == ZQRouletteStateSpinStart;
    }
    // Moves that were offered for these bets, even late, must not open the next ones.
    if (m_state == ZQRouletteStateBetStop || m_state == ZQRouletteStateSpinStop) m_actions.clear();
    if (m_state == ZQRouletteStateBetStop) {
        readNumbers(node);
        if (changed) {  // a repeated message must not start the wheel, whose end would open the bets
            m_isStakesMadeOrShowWin = true;
            // The last round may still be on show. Ending it here makes the lines below read the
            // stakes of the round that has just closed.
            onShow_ = false;
            // Moves that came too late are dropped before the stakes of this spin are shown.
            if (m_chips.isBusy()) eventSend(ZQER::eTooLate, m_chips.cost() > 0);
            m_chips.forget();
            eventSend(ZQER::eChips);
            // After the exchange stakes_ is empty, so the bets for "repeat" have to be noted
            // first.
            noteLastStakes();
            shown_ = std::exchange(stakes_, emptyStakes());
            onShow_ = true;
        }
    } else if (changed && m_state == ZQRouletteStateSpinStop) {
        // A player who sat down as the bets ended may not have been told so.
        m_chips.forget();
        eventSend(ZQER::eChips);
    }
    m_timerSpin = node->attrInt("timerspin");
    const ZQDataPtr users = data->node("users");
    for (std::int32_t i = 0; users && i < users->nodeCount(); ++i) {
        const ZQDataPtr place = users->node(i)->node("place");
        // m_state is already the new one here, so the seat takes over its last bet or win for the
        // right moment of the round.
        if (const auto told = place ? seat(place->attrInt("id")) : nullptr) told->updatePlaceModelByXmlData(place);
    }
    // Sent last, so that listeners find the numbers, timer, stakes and seats up to date.
    if (changed) eventSend(ZQER::eChangeState, this);
}

void ZQMRoulette::onTurnOfferForActions(const ZQDataPtr& data) {
    m_actions = data->attr("turn.actions").value_or("");
    m_timerSpin = data->attrInt("turn.timerspin");
    offerDue_ = false;
    // A player who has taken everything off can bet again.
    if (isAction("spin", false) || lying() == 0) spun_ = false;
    m_chips.offered();
    // Waiting chips go out before isSettled() is asked and before the buttons hear of the offer.
    sendChips(true);
    if (isSettled() && !isAction("spin", false)) forgetDone();
    eventSend(ZQER::eTurnOfferMy, this);
    doneSettled();
    eventSend(ZQER::eUpdateTimerSpin, std::int64_t{m_timerSpin});
}

void ZQMRoulette::onTurnRefused(const ZQDataPtr& turn) {
    wantsWheel_ = false;
    // If m_chips takes the refusal as its own, what is left may be sent again at once. Otherwise a
    // refused "spin" reopens the betting for the player.
    if (m_chips.refused(turn, purse()))
        sendChips(true);
    else if (turn && turn->attr("action") == "spin")
        offerDue_ = spun_ = false;
    doneSettled();
    // The old offer still holds, so the buttons are told of it again.
    if (!m_actions.empty()) eventSend(ZQER::eTurnOfferMy, this);
}

void ZQMRoulette::onTurnMakeMy(const ZQDataPtr& data) {
    turnMade(data, true);
}
void ZQMRoulette::onTurnMakeOther(const ZQDataPtr& data) {
    turnMade(data, false);
}

void ZQMRoulette::turnMade(const ZQDataPtr& data, bool mine) {
    const std::int32_t id = data->attrInt("id");
    const std::string action = data->attr("turn.action").value_or(""), stakes = data->attr("turn.stakes").value_or("");
    // Id 0 turns into a huge index here, so the next line rejects it just like an id above 4.
    const auto at = static_cast<std::size_t>(id - 1);
    if (at >= seatCount) return;
    offerDue_ = offerDue_ || mine;
    if (action == "spin" && mine) {
        // A spin changes no stakes, so nothing below applies to it.
        spun_ = true;
        return void(eventSend(ZQER::eTurnMakeSpin, this));
    }
    // The move is confirmed before the stakes change. Otherwise chipsMy() would count it twice
    // when the events below are raised.
    for (const auto kind : {ChipMoves::put, ChipMoves::take, ChipMoves::clear})
        if (mine && action == words[kind]) m_chips.confirmed(kind);
    if (action == "add") {
        stakesAdd(id, stakes, mine);
    } else if (action == "del_all") {
        // stakesNow() picks the round: while the ball runs, the stakes on show are changed, not
        // those for the next number.
        for (auto& [position, units] : stakesNow()) units[at] = 0;
        eventSend(ZQER::eStakesDelAll, std::int64_t{id});
    } else if (action == "del") {
        // Only the place matters here. The seat's stake on it becomes 0, whatever number of units
        // the message names.
        const auto stake = stakeOf(stakes);
        if (!stake) return logWrn("!!! stakes=null !!!", "orange");
        if (const auto position = stakesNow().find(stake->first); position != stakesNow().end())
            position->second[at] = 0;
        eventSend(ZQER::eStakeDel, std::int64_t{stake->first});
    }
    if (!mine) return;
    balance();
    // With this move answered, the next waiting ones may go. An answer isn't a new offer, hence
    // false.
    sendChips(false);
}

}  // namespace ZQ::Game::Roulette
