/*
 * Keeps the table in step with the server and queues the player's chips until they may be sent.
 * onContext fills the model on entry; after that onChangeState, onTurnOffer and onTurnMake move it
 * on, with m_state deciding how each message is read. The player's chip actions change a box's
 * m_chips at once, then pass through touched to sendChips, which sends what the server's offer and
 * the shared balance allow. Answers come back through onTurnMake, or through onTurnRefused and
 * onTurnHeld. offerDue_ marks that a bet of the player was answered and a fresh offer is still to
 * come.
 */
#include "games/blackjack/ZQMBlackjack.h"

#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "game/table/ZQMGameUser.h"
#include "games/blackjack/AudioManager.h"
#include "games/blackjack/ZQEB.h"
#include "games/blackjack/ZQMBlackjackConvention.h"
#include "games/blackjack/ZQMBlackjackDeck.h"
#include "models/ZQMPlace.h"

void ZQMBlackjackContext::doLoad(const std::shared_ptr<ZQMTable>&, const ZQDataPtr& data) {
    // With a null node onContext keeps the state, dealer and shoe as they are, but still fills the
    // boxes.
    m_dataBlackjack = data ? data->node("data.game.blackjack") : nullptr;
}

namespace ZQ::Game::Blackjack {

bool ZQMBlackjack::onCreate() {
    m_isDelPosition = m_isTaken = false;
    m_deck = ZQMBlackjackDeck::deckBlackjack(m_deckLength);
    m_deck->m_id(2);
    m_deck->m_nullify = true;
    // One back stands for eight cards, so a full shoe of 312 shows 39.
    m_deck->fill(m_deckLength / 8);
    m_trash = std::make_shared<ZQMCardTrash>();
    m_handDealer = std::make_shared<ZQMCardHand>();
    m_handDealer->m_id(101);
    m_handDealer->m_sort = ZQMCardHand::CardSortNone;
    // The old state is kept in m_prevState so that onContext can tell whether the bets closed
    // while the player was away. m_prevBets is left alone for the same reason: "repeat" must
    // survive a reconnection.
    m_prevState = std::exchange(m_state, ZQBlackjackStateNone);
    m_dealerCards.clear();
    m_dealerWeights.clear();
    forgetDeal();
    offerDue_ = false;
    ZQMCard::setSuitsOrder("1,2,3,4");
    ZQMCard::setValuesOrder("2,3,4,5,6,7,8,9,10,J,Q,K,A");
    return true;
}

void ZQMBlackjack::onDestroy() {
    // The piles exist only after onCreate, hence the checks.
    if (m_deck) m_deck->clean();
    if (m_trash) m_trash->clean();
    ZQMGame::onDestroy();
}

ZQMGamePlacePtr ZQMBlackjack::placeNew(const std::shared_ptr<ZQMPlace>& place) {
    auto box = place ? std::make_shared<ZQMBlackjackPlace>(place->m_id(), place, place->m_user)
                     : std::make_shared<ZQMBlackjackPlace>();
    box->m_game = this;
    return box;
}

std::vector<ZQMBlackjack::Box> ZQMBlackjack::boxes() const {
    std::vector<Box> boxes;
    // Box numbers start at 1, and a number without a box is skipped. The ascending order matters
    // to callers: placeTurnGameId returns the lowest match, and chipsRepeat spends the balance in
    // this order.
    for (std::int32_t id = 1; id <= boxCount; ++id)
        if (auto found = box(id)) boxes.push_back(std::move(found));
    return boxes;
}

std::int64_t ZQMBlackjack::allBet() const {
    std::int64_t sum = 0;
    // Boxes of other players, and free ones, add nothing.
    for (const auto& box : boxes()) sum += box->isMyPlace() ? box->m_allBet : 0;
    return sum;
}
std::int64_t ZQMBlackjack::allWin() const {
    std::int64_t sum = 0;
    for (const auto& box : boxes()) sum += box->isMyPlace() ? box->m_win : 0;
    return sum;
}

std::int32_t ZQMBlackjack::placeTurnGameId() const {
    for (const auto& box : boxes())
        if (box->m_isTurnGame) return box->m_id();
    return -1;
}

bool ZQMBlackjack::isAction(std::string_view word) const {
    const auto all = boxes();
    return std::any_of(all.begin(), all.end(), [&](const auto& box) { return box->isAction(word); });
}

std::string ZQMBlackjack::waitsFor() const {
    // The result is a text key, or empty when nothing is expected of the player. Chips that are
    // still unconfirmed count as a bet through hasBet, so the reminder goes as soon as a chip is
    // put down.
    if (m_state == ZQBlackjackStateGame) return isAction("stand") ? "blackjack.game.log_yourturn" : "";
    return m_state == ZQBlackjackStateBet && placeMy() && !hasBet() ? "blackjack.game.make_yourbet" : "";
}

std::int32_t ZQMBlackjack::chipPrice() const {
    return m_convention ? m_convention->m_chipPrice : 0;
}

void ZQMBlackjack::coinIdSet(std::int32_t id) {
    ChipGame::coinIdSet(id);
    AudioManager::play(&AudioManager::m_toggleBet);
}

std::int32_t ZQMBlackjack::coinUnits(std::int32_t id) const {
    // Coin ids start at 1. An id of 0 becomes -1, which turns into a huge unsigned number, fails
    // the range check and gives 0 units.
    const auto at = static_cast<std::size_t>(id - 1);
    return at < m_coins.size() ? m_coins[at] : 0;
}

void ZQMBlackjack::deckFill(std::int32_t count) {
    // A negative count stands for m_deckCurrent. The division drops the rest: 100 cards show 12
    // backs, and 7 cards show none.
    m_deck->fill((count < 0 ? m_deckCurrent : count) / 8);
}

ZQMCardPtr ZQMBlackjack::draw(std::int32_t cid) {
    // The shoe holds one back for eight cards, so it can run out of backs long before the server
    // runs out of cards. A card is added then so that there is one to use.
    if (m_deck->m_cards.empty()) m_deck->cardAdd(ZQMCard::card());
    return m_deck->cardUse(cid);
}

ZQMBlackjack::ZQBlackjackState ZQMBlackjack::stateFromString(const std::optional<std::string>& text) {
    // A missing text equals none of the words, so it gives ZQBlackjackStateNone just as an unknown
    // word does.
    return text == "bet"      ? ZQBlackjackStateBet
           : text == "game"   ? ZQBlackjackStateGame
           : text == "finish" ? ZQBlackjackStateFinish
                              : ZQBlackjackStateNone;
}

std::string ZQMBlackjack::cardsOf(const std::string& told) {
    constexpr int most = 21;  // aces that count one
    // The loop stops at the 21st comma, and the text before it holds 21 numbers. With fewer commas
    // `end` is npos and the text is returned whole, so "5,17,30" stays as it is.
    std::size_t end = told.find(',');
    for (int cards = 1; cards < most && end != told.npos; ++cards) end = told.find(',', end + 1);
    return told.substr(0, end);
}

void ZQMBlackjack::readDealer(const ZQDataPtr& node) {
    // m_state must already be the new one when this is called, since it decides whether the timer
    // is read and whether the dealer's hand is emptied.
    if (m_state == ZQBlackjackStateBet) m_timerSpin = node->attrInt("timerspin");
    m_weightBlackjack = node->attrInt("blackjack");
    if (auto weights = node->attr("dealer_weights")) {
        // Weights told as "7,17" are kept as "7/17".
        std::replace(weights->begin(), weights->end(), ',', '/');
        m_dealerWeights = *weights;
    }
    if (auto cards = node->attr("dealer_cards")) m_dealerCards = cardsOf(*cards);
    // The server tells thousandths of a second: 800 gives 0.8, while 5000 is cut to resultTime,
    // 1.5. Without the attribute resultTime is used.
    const float next = static_cast<float>(node->attrInt("payment")) / 1000;
    m_nextPayment = node->isAttr("payment") ? std::clamp(next, 0.f, resultTime) : resultTime;
    // This comes last, so dealer's cards that arrive during the bets are dropped along with those
    // of the round before. In the other states a missing attribute keeps the earlier value.
    if (m_state == ZQBlackjackStateBet) {
        m_dealerWeights.clear();
        m_dealerCards.clear();
    }
}

void ZQMBlackjack::onContext(const ZQMGameContextPtr& given) {
    // The coins are worked out again from the current rules: with an m_chipCount of 2 they come to
    // 2, 10, 20, 50 and 100 units. Without rules each is worth 0.
    m_coins.clear();
    for (const std::int32_t price : m_coinPrices)
        m_coins.push_back(m_convention ? ZQCommon::toInt(static_cast<double>(price) * m_convention->m_chipCount) : 0);
    const auto context = std::dynamic_pointer_cast<ZQMBlackjackContext>(given);
    if (!context) return;
    if (const auto& node = context->m_dataBlackjack) {
        m_state = stateFromString(node->attr("state"));
        readDealer(node);
        if (node->isAttr("deck")) {
            // A count outside the shoe is cut to its limits, so 400 is taken as 312.
            m_deckCurrent = std::clamp(node->attrInt("deck"), 0, m_deckLength);
            deckFill();
        }
    }
    for (const auto& box : boxes()) {
        const auto element = context->m_dataUsers.find(box->m_id());
        if (element == context->m_dataUsers.end()) continue;
        box->updatePlaceModelByXmlData(element->second, true);
        // The turn has passed on from the box just before this one. If boxes 1, 2 and 3 are all
        // flagged, 2 clears 1 and 3 clears 2, which leaves only 3.
        const auto before = this->box(box->m_id() - 1);
        if (box->m_isTurnGame && before) before->m_isTurnGame = false;
    }
    // The cards were dealt while the player was away.
    if (m_prevState == ZQBlackjackStateBet && m_state != ZQBlackjackStateBet && allBet() > 0) noteBets();
}

void ZQMBlackjack::noteBets() {
    // The array counts from 0 and the boxes from 1. A 0 means that there is nothing to repeat on
    // that box.
    for (const auto& box : boxes()) m_prevBets[box->m_id() - 1] = box->isMyPlace() ? box->m_allBet : 0;
}

void ZQMBlackjack::onPlayerEnter(const ZQMGameUserPtr&, const ZQMGamePlacePtr& place) {
    // Settles the join that chipsAdd asked for, so that the chips waiting behind it can follow.
    const auto taken = box(place->m_id());
    if (!taken) return;
    // If another player took the box first, the player's chips there go back.
    taken->isMyPlace() ? taken->m_chips.confirmed(ChipMoves::join) : taken->m_chips.forget();
    eventSend(ZQEB::eChips);
}

void ZQMBlackjack::onPlayerLeave(const ZQMGameUserPtr&, const ZQMGamePlacePtr& place) {
    // Outside the bets the box keeps its cards and bet, because the round on it is still being
    // played.
    if (const auto left = box(place->m_id()); left && m_state == ZQBlackjackStateBet) {
        left->reset();
        eventSend(ZQEB::eBetClear, left->m_id());
    }
    eventSend(ZQEB::ePlaceLeave, place->m_id());
}

// The player's chips.

bool ZQMBlackjack::isBusy() const {
    const auto all = boxes();
    return std::any_of(all.begin(), all.end(), [](const auto& box) { return box->m_chips.isBusy(); });
}

std::int64_t ZQMBlackjack::chips() const {
    std::int64_t sum = 0;
    for (const auto& box : boxes())
        if ((box->isMyPlace() || !box->m_user) && !box->m_isDealt) sum += box->chips();
    return sum;
}

void ZQMBlackjack::touched() {
    // Any change to the chips withdraws a deal that was asked for earlier, so the betting doesn't
    // end on a layout the player has since altered.
    forgetDeal();
    AudioManager::play(&AudioManager::m_bet);
    sendChips(false);
}

void ZQMBlackjack::chipsAdd(ZQMBlackjackPlace& box, std::int64_t units) {
    // The request for the box must be queued before its chips. Once the box is busy a second coin
    // doesn't ask again.
    if (!box.m_user && !box.m_chips.isBusy()) box.m_chips.ask(box.m_id());
    box.m_chips.add(box.m_id(), units);
    touched();
}

void ZQMBlackjack::chipsDel(ZQMBlackjackPlace& box, std::int64_t units) {
    // From here until the next bets isDelLeft returns false: the player is really using the mode
    // for taking chips off.
    m_isTaken = true;
    box.m_chips.takeOff(box.m_id(), units);
    touched();
}

bool ZQMBlackjack::isDelLeft() const {
    const auto all = boxes();
    return m_isDelPosition && !m_isTaken && std::none_of(all.begin(), all.end(), [](const auto& box) {
               return (box->isMyPlace() || !box->m_user) && box->chips() > 0;
           });
}

/// Also clears boxes for which the server doesn't offer it yet: the chips have only just been put down.
void ZQMBlackjack::chipsClear() {
    for (const auto& box : boxes())
        if (box->m_chips.isBusy() || (box->isMyPlace() && !box->m_isDealt)) box->m_chips.takeAllOff(box->m_bet);
    touched();
}

bool ZQMBlackjack::canRepeat(const ZQMBlackjackPlace& box) const {
    return box.isMyPlace() && box.canBet() && m_prevBets[box.m_id() - 1] > 0;
}

bool ZQMBlackjack::canRepeat() const {
    const auto all = boxes();
    return std::any_of(all.begin(), all.end(), [this](const auto& box) { return canRepeat(*box); });
}

bool ZQMBlackjack::chipsRepeat() {
    std::int64_t funds = purse();
    // What the queued moves cost is taken off first, so the same chips aren't spent twice.
    for (const auto& box : boxes()) funds -= box->m_chips.cost();
    bool paid = true;
    for (const auto& box : boxes()) {
        if (!canRepeat(*box)) continue;
        const std::int32_t bet = m_prevBets[box->m_id() - 1];
        // Only the difference must be paid. With funds of 100 and former bets of 60, 30 and 50 on
        // empty boxes, the first two leave 10, the third is skipped and the result is false. If 20
        // already lie on the first box, it needs only 40 more.
        const std::int64_t more = bet - box->chips();
        if (more > funds) {
            paid = false;
            continue;
        }
        funds -= more;
        // Everything is taken off before the bet is added, so the box ends with exactly its former
        // bet and not with the sum of both.
        box->m_chips.takeAllOff(box->m_bet);
        box->m_chips.add(box->m_id(), bet);
    }
    // If no chips are under way there is nothing to send, and an earlier deal isn't withdrawn.
    if (isBusy()) touched();
    return paid;
}

ZQDataPtr ZQMBlackjack::turn(const char* action, std::int32_t box) {
    auto data = zqData("turn");
    data->attrAdd("action", action);
    data->attrAdd("place", box);
    return data;
}

void ZQMBlackjack::sendDone() {
    for (const auto& box : boxes()) {
        if (!box->isMyPlace()) continue;
        // m_allBet is the bet the server has confirmed, so this should run only once the queued
        // chips are settled.
        if (box->m_allBet == 0) {
            const auto left = zqData("place");
            left->attrAdd("id", box->m_id());
            eventSend(ZQEB::ePlaceLeaveSend, left);
        } else if (!std::exchange(box->m_isDealt, true)) {
            eventSend(ZQEB::eTurnSend, turn("deal", box->m_id()));
        }
    }
}

void ZQMBlackjack::tellButtons() {
    eventSend(isSettled() ? ZQEB::eErrorTurn : ZQEB::eChips);
}

/// All boxes share the player's balance, so chips that are on their way to one box can't be bet on another.
void ZQMBlackjack::sendChips(bool offered) {
    // Indexed by ChipMoves::Kind, so the order must follow that enumeration. A join has its own
    // event and needs no word.
    static constexpr const char* words[] = {"", "bet_add", "bet_del", "clear_bet"};
    for (const auto& box : boxes()) {
        // The box's own chips under way are added here and taken off again in the loop, which
        // leaves the purse less what is under way to the others. With 100 in the purse, 30 under
        // way to box 1 and 20 to box 2, box 1 may use 80 and box 2 may use 70.
        std::int64_t funds = purse() + box->m_chips.underWay();
        for (const auto& other : boxes()) funds -= other->m_chips.underWay();
        box->m_chips.leave(
            funds, offered && box->m_isOffered,
            [&](ChipMoves::Kind kind) { return kind == ChipMoves::join || box->isAction(words[kind]); },
            [&](const ChipMoves::Moves& moves, const ZQDataPtr& turn) {
                // The moves of one batch go out as a single turn, and the first one's kind stands
                // for them all.
                const auto kind = moves.front().kind;
                if (kind == ChipMoves::join) {
                    turn->attrAdd("id", box->m_id());
                    eventSend(ZQEB::ePlaceJoinSend, turn);
                    return;
                }
                std::int64_t coins = 0;
                // The action tells the direction, so the sizes are summed without signs: moves of
                // 5 and 10 units go out as 15 coins. A clear sends no amount.
                for (const auto& move : moves) coins += std::abs(move.units);
                turn->attrAdd("place", box->m_id());
                if (kind != ChipMoves::clear) turn->attrAdd("coins", coins);
                turn->attrAdd("action", words[kind]);
                eventSend(ZQEB::eTurnSend, turn);
            });
    }
    eventSend(ZQEB::eChips);
}

void ZQMBlackjack::forgetChips() {
    for (const auto& box : boxes()) box->m_chips.forget();
    eventSend(ZQEB::eChips);
}

void ZQMBlackjack::onTurnHeld(const ZQDataPtr& turn) {
    for (const auto& box : boxes()) box->m_chips.held(turn);
}

void ZQMBlackjack::onTurnRefused(const ZQDataPtr& turn) {
    bool chips = false;
    // The call stands before `||` so that every box is asked. The other way round, the first match
    // would keep the later boxes from hearing of the refusal.
    for (const auto& box : boxes()) chips = box->m_chips.refused(turn, purse()) || chips;
    if (chips)
        sendChips(true);
    else if (const auto refused = turn ? box(turn->attrInt("place")) : nullptr)
        refused->m_isDealt = offerDue_ = false;
    doneSettled();
}

void ZQMBlackjack::balance() {
    eventSend(ZQEB::eBalanceGame, -1);
}

/// Calls `step` for each box element below the users of a command.
static void eachBox(const ZQDataPtr& data, const std::function<void(const ZQDataPtr&)>& step) {
    // A command without users calls no step.
    const ZQDataPtr users = data->node("users");
    for (std::int32_t i = 0; users && i < users->nodeCount(); ++i) {
        const ZQDataPtr user = users->node(i);
        for (std::int32_t k = 0; k < user->nodeCount(); ++k)
            if (user->node(k)->isName("place")) step(user->node(k));
    }
}

void ZQMBlackjack::onChangeState(const ZQDataPtr& data) {
    forgetDeal();
    offerDue_ = false;
    const ZQDataPtr node = data->node("game.blackjack");
    if (node) {
        // A repeated message with the same state must not forget chips or reset boxes, so that
        // work is done only on a real change.
        if (const auto state = stateFromString(node->attr("state")); state != m_state) {
            forgetChips();
            m_prevState = m_state;
            m_state = state;
            if (state == ZQBlackjackStateBet) {
                m_isTaken = false;
                // Not every server lists the boxes without bets.
                for (const auto& box : boxes()) box->reset();
            } else if (state == ZQBlackjackStateGame) {
                // Done before the boxes take in this message, so what is noted are the bets as
                // they stood when the betting closed.
                noteBets();
            }
        }
        // Must follow the change of m_state, which readDealer goes by.
        readDealer(node);
        if (node->isAttr("deck")) {
            m_deckCurrent = std::clamp(node->attrInt("deck"), 0, m_deckLength);
            // During the bets only the number is stored, and the shoe on show stays as it is.
            if (m_state != ZQBlackjackStateBet) deckFill();
        }
        if (node->attrInt("redeal") == 1) eventSend(ZQEB::eDeckShuffle);
    }
    eachBox(data, [&](const ZQDataPtr& element) {
        const auto changed = box(element->attrInt("id"));
        if (!changed) return;
        // The old offer is dropped first, so actions that this message doesn't name can't linger
        // on the box. Boxes that aren't listed keep theirs.
        changed->m_actions.clear();
        changed->m_isOffered = false;
        changed->updatePlaceModelByXmlData(element, false);
    });
    if (m_state == ZQBlackjackStateBet) balance();
    eventSend(ZQEB::eChangeState, this);
}

void ZQMBlackjack::onTurnOffer(const ZQDataPtr& data) {
    // During play an offer replaces the one before it for all boxes, so only those listed below
    // end up with the turn.
    if (m_state == ZQBlackjackStateGame)
        for (const auto& box : boxes()) {
            box->m_isTurnGame = false;
            box->m_actions.clear();
        }
    // A pass of its own, because offerDue_ must be right before the second pass sends events whose
    // listeners may look at it.
    bool mine = false;
    eachBox(data, [&](const ZQDataPtr& element) {
        const auto offered = box(element->attrInt("id"));
        mine = mine || (offered && offered->isMyPlace());
    });
    offerDue_ = offerDue_ && !mine;
    eachBox(data, [&](const ZQDataPtr& element) {
        const auto offered = box(element->attrInt("id"));
        if (!offered) return;
        if (m_state == ZQBlackjackStateGame) offered->m_isTurnGame = true;
        offered->updatePlaceModelByXmlData(element, false);
        if (m_state == ZQBlackjackStateGame)
            eventSend(ZQEB::eTurnOfferGame, offered->m_id());
        else if (m_state == ZQBlackjackStateBet)
            eventSend(ZQEB::eTurnOfferBet, offered->m_id());
    });
    if (mine && m_state == ZQBlackjackStateGame) balance();  // the player may have bought chips before their turn
    if (!mine || m_state != ZQBlackjackStateBet) return;
    // The order matters: every box learns of the offer, then the waiting chips go out, and only
    // then may a requested deal be carried out.
    for (const auto& box : boxes()) box->m_chips.offered();
    sendChips(true);
    doneSettled();
}

void ZQMBlackjack::moved(const char* event, std::int32_t id) {
    eventSend(event, id);
    balance();
}

/// A hand without a view gets no single cards: it is dealt whole once it is shown.
void ZQMBlackjack::drawTo(const ZQMCard::Pile& hand, std::int32_t cid) {
    if (hand->m_view) draw(cid)->move(m_deck, hand);
}

void ZQMBlackjack::onTurnMake(const ZQDataPtr& element) {
    const auto box = this->box(element->attrInt("id"));
    if (!box) return;
    // A message without an action falls through to the last branch and only refreshes the balance.
    const std::string action = element->attr("turn.action").value_or("");
    // The offer is used up. The next turn may be another box's, or the dealer's.
    if (m_state == ZQBlackjackStateGame && !element->isAttr("turn.actions")) box->m_actions.clear();
    const auto second = [](const std::string& cards) {
        const auto ids = ZQCommon::stringToArray(cards, ",");
        // The second number of a hand: "12,25" gives 25. A hand of fewer than two cards gives 0,
        // which the split below takes as not known.
        return ids.size() < 2 ? 0 : ZQCommon::stringToInt(ids[1]);
    };
    // Once the box plays its split hand, new cards go there.
    const auto hit = [&] { drawTo(box->m_split ? box->m_handSplit : box->m_hand, element->attrInt("turn.card")); };
    if (action == "bet_add" || action == "bet_del" || action == "clear_bet") {
        const auto kind = action == "bet_add"   ? ChipMoves::put
                          : action == "bet_del" ? ChipMoves::take
                                                : ChipMoves::clear;
        box->m_allBet = element->attrInt("game.all_bet");
        // not every server sends the bet that is left when chips were taken off
        box->m_bet = std::min(box->m_bet, box->m_allBet);
        // The confirmed moves leave the queue before sendChips below, which would otherwise still
        // count them as under way.
        box->m_chips.confirmed(kind);
        // After an answer to the player's own bet the server's next offer is awaited. onTurnOffer
        // ends the wait when an offer includes one of the player's boxes.
        offerDue_ = offerDue_ || box->isMyPlace();
        // the player's own chips sound when they are touched
        if (!box->isMyPlace()) AudioManager::play(&AudioManager::m_bet);
        moved(kind == ChipMoves::put    ? ZQEB::eBetAdd
              : kind == ChipMoves::take ? ZQEB::eBetDel
                                        : ZQEB::eBetClear,
              box->m_id());
        // The confirmed bet may have changed what the other boxes can use. False is passed since
        // this answer is newer than the last offer.
        sendChips(false);
    } else if (action == "hit") {
        hit();
        AudioManager::play(&AudioManager::m_placeCard, 0.5f);
        moved(ZQEB::eHit, box->m_id());
    } else if (action == "stand") {
        AudioManager::play(&AudioManager::m_stand);
        moved(ZQEB::eStand, box->m_id());
    } else if (action == "double_down") {
        hit();
        AudioManager::play(&AudioManager::m_bet);
        AudioManager::play(&AudioManager::m_placeCard, 0.5f);
        moved(ZQEB::eDoubleDown, box->m_id());
    } else if (action == "insurance") {
        AudioManager::play(&AudioManager::m_bet);
        moved(ZQEB::eInsurance, box->m_id());
    } else if (action == "split") {
        const std::int32_t first = second(box->m_cards), other = second(box->m_cardsSplit);
        // Without two cards on show there is nothing to move, and without both new numbers the
        // hands can't be completed. The cards then stay where they are.
        if (box->m_hand->cardCount() < 2 || !first || !other) return balance();
        // The second card must leave before the new ones are drawn. With m_cards "8,21" and
        // m_cardsSplit "34,5", the first hand then draws 21 and the split hand 5.
        box->m_hand->cardAt(1)->move(box->m_hand, box->m_handSplit);
        drawTo(box->m_hand, first);
        drawTo(box->m_handSplit, other);
        AudioManager::play(&AudioManager::m_bet);
        AudioManager::play(&AudioManager::m_placeCards, 0.5f);
        moved(ZQEB::eSplit, box->m_id());
    } else {
        balance();
    }
}

// A missing code is read as an empty text.
ZQMBlackjackCoin::ZQMBlackjackCoin(const ZQData& data)
    : m_code(data.attr("code").value_or("")),
      m_id(data.attrInt("id")),
      m_price(data.attrInt("price")),
      m_count(data.attrInt("count")) {}

// The data must not be null. Cells told as "1,2,3" become a list of three numbers, and the data
// itself is kept in m_data.
ZQMBlackjackPosition::ZQMBlackjackPosition(const ZQDataPtr& data)
    : m_data(data),
      m_code(data->attr("code").value_or("")),
      m_id(data->attrInt("id")),
      m_cells(ZQCommon::arrayToListInt(ZQCommon::stringToArray(data->attr("cells").value_or(""), ","))),
      m_pay(data->attrInt("pay")),
      m_min(data->attrInt("min")),
      m_max(data->attrInt("max")) {}

}  // namespace ZQ::Game::Blackjack
