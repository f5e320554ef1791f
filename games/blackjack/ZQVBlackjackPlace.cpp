/*
 * Shows one blackjack box: its cards, and a badge for each of its hands with the total and short
 * tips such as a bust or a win. The seat finds its model and lays out the cards already dealt in
 * initPlace, then follows the table's events; the badges listen to many of the same events and
 * read the model themselves. Handlers compare the box in the event with their own. A delayed call
 * also serves as a flag: while it is pending, the usual change of shading or total is held back,
 * so that it doesn't get ahead of a flying card.
 */
#include "games/blackjack/ZQVBlackjackPlace.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "game/table/ZQMGameUser.h"
#include "game/table/ZQVGamePlaceParts.h"
#include "game/table/ZQVGameUser.h"
#include "games/blackjack/BlackjackHand.h"
#include "games/blackjack/ZQEB.h"
#include "games/blackjack/ZQMBlackjack.h"
#include "games/blackjack/ZQVBlackjack.h"
#include "games/common/Landscape.h"
#include "social/profiles/ZQVUser.h"
#include "ui/EntranceAnimation.h"

using namespace ZQ::Game::Blackjack;

static const auto seat =
    engine::Class<ZQVBlackjackPlace>("ZQ::Game::Blackjack::ZQVBlackjackPlace").base<ZQVGamePlace>();
static const auto placeInfo = engine::Class<ZQVBlackjackPlaceInfo>("ZQ::Game::Blackjack::ZQVBlackjackPlaceInfo")
                                  .base<ZQVBlackjackPiece>()
                                  .field("m_txt", &ZQVBlackjackPlaceInfo::m_txt)
                                  .field("m_tip", &ZQVBlackjackPlaceInfo::m_tip)
                                  .field("m_tipObject", &ZQVBlackjackPlaceInfo::m_tipObject)
                                  .field("m_image", &ZQVBlackjackPlaceInfo::m_image)
                                  .field("m_split", &ZQVBlackjackPlaceInfo::m_split);

namespace ZQ::Game::Blackjack {

void ZQVBlackjackPlace::onStart() {
    ZQVGamePlace::onStart();
    initPlace();
}

void ZQVBlackjackPlace::initPlace() {
    m_blackjackPlace = std::dynamic_pointer_cast<ZQMBlackjackPlace>(model());
    auto* table = dynamic_cast<ZQVBlackjack*>(m_game());
    const auto* layout = ZQVBlackjackPrefabs::self();
    // After an early return here or below, m_hand stays null and no event is signed. That is why
    // other methods test m_hand before they work with the cards.
    if (!m_blackjackPlace || !table || !layout) return logWrn("initPlace m_blackjackPlace undefined", "orange");
    m_blackjack = m_blackjackPlace->m_blackjack;
    // Boxes are numbered from 1, so box 3 uses entry 2. Number 0 would wrap round to a huge index,
    // which the range check turns away.
    const auto at = static_cast<std::size_t>(m_blackjackPlace->m_id() - 1);
    if (at >= layout->m_hands.size() || at >= layout->m_handsSplit.size()) return;
    const auto make = [&](engine::WeakRef<BlackjackHand>& view, const auto& hand, engine::Object& rectangle,
                          const std::string& cards) {
        // The hand is emptied first because deal adds every card in the string; cards left from
        // before would otherwise lie there twice.
        hand->cleanImmediate();
        if (!view) view = BlackjackHand::hand(hand, *table, rectangle, this);
        deal(cards, hand);
        view->layAnew(true);  // they have lain there before
    };
    make(m_hand, m_blackjackPlace->m_hand, *layout->m_hands[at], m_blackjackPlace->m_cards);
    make(m_handSplit, m_blackjackPlace->m_handSplit, *layout->m_handsSplit[at], m_blackjackPlace->m_cardsSplit);
    handShadow();
    lightBlackjack();
    // The handlers use m_blackjackPlace and its hands without a test, so they are signed only once
    // the model and both views are in place.
    eventSign(ZQEB::eChangeState, &ZQVBlackjackPlace::onChangeState);
    for (const char* card : {ZQEB::eHit, ZQEB::eDoubleDown}) eventSign(card, &ZQVBlackjackPlace::onCard);
    eventSign(ZQEB::eShowWinForPlace, &ZQVBlackjackPlace::onShowWinForPlace);
    eventSign(ZQEB::eShowWinForPlaceSplit, &ZQVBlackjackPlace::onShowWinForPlaceSplit);
    eventSign(ZQEB::eShowWinEnd, &ZQVBlackjackPlace::onShowWinEnd);
}

/// On a landscape table there is room beside the player's name. A press there counts for the box, and the mark of the
/// player's own name lies only below the name.
void ZQVBlackjackPlace::engineLateUpdate() {
    const ZQVGameUser* player = m_placeBase ? m_placeBase->m_user.get() : nullptr;
    const ZQVUser* user = player ? player->m_user.get() : nullptr;
    const auto* table = object().findAbove<LandscapeTable>();
    if (!table || !user || !user->touchButton || !user->nick()) return;
    constexpr float margin = 16;
    // Free width between the end of the name and the right edge, less the margin. With the edge at
    // 200 and the name ending at 120 it is 64, so in landscape the right offset becomes -64. A
    // long name gives a negative value, which counts as 0.
    const float beside =
        user->transform().rect().right() - user->nick()->transform().boundsIn(user->transform()).right() - margin;
    const engine::Vec2 end(table->isLandscape() ? -std::max(0.f, beside) : 0, 0);
    user->touchButton->transform().setOffsets({0, 0}, end);
    m_placeBase->m_own->transform().setOffsets({0, 0}, end);
}

// Draws each card by its number and sends it from the deck to the end of the hand, each one
// `pause` later than the last: with 0.25 three cards start at 0, 0.25 and 0.5. Without a pause all
// start at once, as initPlace needs for cards that are already on the table.
void ZQVBlackjackPlace::deal(const std::string& cards, const std::shared_ptr<ZQMCardHand>& hand, float pause) {
    float delay = 0;
    for (const auto& id : ZQCommon::stringToArray(cards, ",")) {
        m_blackjack->draw(ZQCommon::stringToInt(id))->move(m_blackjack->m_deck, hand, ZQMCard::atEnd, delay);
        delay += pause;
    }
}

void ZQVBlackjackPlace::getCardsFromDeck() {
    if (!m_hand || !m_blackjackPlace->isOccupy()) return;
    deal(m_blackjackPlace->m_cards, m_blackjackPlace->m_hand, ZQVBlackjack::cardPause);
    // A blackjack has two cards. The second starts one pause after the first and needs one flight
    // to arrive, so the light doesn't appear before it.
    callLater(&ZQVBlackjackPlace::lightBlackjack, ZQVBlackjack::cardPause + ZQVBlackjack::cardFlight);
}

static constexpr const char* light = "BlackjackLight";

void ZQVBlackjackPlace::lightBlackjack() {
    const auto& box = *m_blackjackPlace;
    // A hand that came from a split gets no light, nor does a blackjack in another player's box.
    if (!m_hand || !box.isMyPlace() || !box.isBlackjack() || box.isSplit()) return;
    // The search by name keeps a repeated call from putting a second light on the same card.
    for (const auto* card : m_hand->pieces())
        if (card && !card->object().child(light)) engine::templates::find(light)->clone(&card->object());
}

// True means dark, for the first and the second hand in turn. The lights of a blackjack go out
// with the first hand and come back with it.
void ZQVBlackjackPlace::shade(bool hand, bool split) {
    if (m_hand) {
        m_hand->cardsPropertyShadowed(nullptr, hand);
        for (const auto* card : m_hand->pieces())
            if (auto* shown = card ? card->object().child(light) : nullptr) shown->setActive(!hand);
    }
    if (m_handSplit) m_handSplit->cardsPropertyShadowed(nullptr, split);
}

void ZQVBlackjackPlace::handShadow() {
    if (!m_hand) return;
    const bool turn = m_blackjackPlace->m_isTurnGame, split = m_blackjackPlace->m_split;
    // A card is still on its way to one of the hands, so the shading stays until the delayed call
    // comes. Only a second hand whose turn has begun is lit at once.
    if (isCallPending(&ZQVBlackjackPlace::handShadow)) {
        if (turn && split) m_handSplit->cardsPropertyShadowed(nullptr, false);
        return;
    }
    // A blackjack shines until the boxes are paid.
    shade((!turn || split) && !m_blackjackPlace->isBlackjack(), !turn || !split);
}

/// A hand is lit until its last card lies there.
void ZQVBlackjackPlace::onCard(ZQEvent& e) {
    if (e.m_data.as<std::int64_t>(0) == m_blackjackPlace->m_id())
        callLater(&ZQVBlackjackPlace::handShadow, ZQVBlackjack::cardFlight);
}

void ZQVBlackjackPlace::showWin() {
    // The call may come after a delay, when the round has moved on; then no win is announced any
    // more.
    if (m_blackjack && m_blackjack->m_state == ZQMBlackjack::ZQBlackjackStateFinish)
        eventSend(ZQEB::eShowWinForPlace, m_blackjackPlace->m_id());
}
void ZQVBlackjackPlace::showWinSplit() {
    if (m_blackjack && m_blackjack->m_state == ZQMBlackjack::ZQBlackjackStateFinish)
        eventSend(ZQEB::eShowWinForPlaceSplit, m_blackjackPlace->m_id());
}

// The cards stay through the end of a round and are cleared only when betting starts again.
void ZQVBlackjackPlace::onChangeState(ZQEvent&) {
    if (!m_blackjack || m_blackjack->m_state != ZQMBlackjack::ZQBlackjackStateBet) return;
    m_blackjackPlace->m_hand->cleanImmediate();
    m_blackjackPlace->m_handSplit->cleanImmediate();
}

void ZQVBlackjackPlace::onShowWinForPlace(ZQEvent& e) {
    // The box named in the event lights its first hand and any other box goes dark. The second
    // hand is dark in either case, since its win has an event of its own.
    shade(e.m_data.as<std::int64_t>(0) != m_blackjackPlace->m_id(), true);
}
void ZQVBlackjackPlace::onShowWinForPlaceSplit(ZQEvent& e) {
    shade(true, e.m_data.as<std::int64_t>(0) != m_blackjackPlace->m_id());
}

// The totals.

void ZQVBlackjackPlaceInfo::onCreate() {
    ZQVBlackjackPiece::onCreate();
    engine::setText(m_tip, "");
    object().setActive(false);
    // Must be read before setState, which may widen the badge to 260 for a blackjack; that width
    // would then be kept for numbers too.
    size_ = transform().size();
    setState();
    eventSign(ZQEB::eChangeState, &ZQVBlackjackPlaceInfo::onChangeState);
    eventSign(ZQEB::eTurnOfferGame, &ZQVBlackjackPlaceInfo::onTurn);
    eventSign(ZQEB::eSplit, &ZQVBlackjackPlaceInfo::onSplit);
    eventSign(ZQEB::eHit, &ZQVBlackjackPlaceInfo::onHit);
    eventSign(ZQEB::eStand, &ZQVBlackjackPlaceInfo::onStand);
    eventSign(ZQEB::eDoubleDown, &ZQVBlackjackPlaceInfo::onDoubleDown);
    eventSign(ZQEB::eShowWinForPlace, &ZQVBlackjackPlaceInfo::onShowWinForPlace);
    // When the second hand's win is shown, the first hand's badge only lets its tip fade and keeps
    // its shading. The choice is made here once, so m_split has to be set before onCreate.
    eventSign(ZQEB::eShowWinForPlaceSplit,
              m_split ? &ZQVBlackjackPlaceInfo::onShowWinForPlaceSplit : &ZQVBlackjackPlaceInfo::onNextWord);
    eventSign(ZQEB::eShowWinEnd, &ZQVBlackjackPlaceInfo::onShowWinEnd);
}

const std::string& ZQVBlackjackPlaceInfo::totals(const ZQMBlackjackPlace& box) const {
    return m_split ? box.m_weightsSplit : box.m_weights;
}
std::string ZQVBlackjackPlaceInfo::total(const ZQMBlackjackPlace& box) const {
    return m_split ? box.m_weightsSplit : box.weight();
}

/// The totals of a deal fade in while its last card is still flying, face up. Shown from the beginning, they would give
/// the cards away.
void ZQVBlackjackPlaceInfo::onChangeState(ZQEvent&) {
    // Noted before setState, which may switch the badge on. Only a badge that was hidden fades in;
    // one already showing just gets its new text.
    const bool shown = object().active();
    setState();
    if (!shown && object().active()) appear(0.5f);
}

/// After a split, too, the totals fade in while the last card is still flying.
void ZQVBlackjackPlaceInfo::onSplit(ZQEvent& e) {
    setState();
    if (boxOf(e)) appear(0.5f);
}

void ZQVBlackjackPlaceInfo::setState() {
    const auto state = m_model->m_state;
    const auto box = this->box();
    // While a card is flying to this hand the old total stays, since the new one would give the
    // card away. The pending landed calls setState itself.
    if (state == ZQMBlackjack::ZQBlackjackStateNone || isCallPending(&ZQVBlackjackPlaceInfo::landed)) return;
    if (state == ZQMBlackjack::ZQBlackjackStateBet || !box || totals(*box).empty()) {
        engine::setText(m_tip, "");
        object().setActive(false);
        return;
    }
    object().setActive(true);
    const bool plays = state == ZQMBlackjack::ZQBlackjackStateGame;
    const bool best = !m_split && box->isBlackjack();
    // The box's m_split tells which hand is being played, so only the badge with the same value is
    // lit during the turn.
    const bool lit = best || (plays && box->m_isTurnGame && box->m_split == m_split);
    shadow(!lit);
    transform().setSize({best ? 260 : size_.x, size_.y});  // wider for a word than for a number
    // A hand that has been played shows the one total that counts. One that is still to be played shows all its totals.
    const bool open = lit || (plays && m_placeId > m_model->placeTurnGameId()) || box->isBlackjack();
    // Totals are separated by a slash: "18/8" is cut to "18". In "19" no slash is found, and the
    // whole text remains.
    engine::setText(m_txt, open ? total(*box) : totals(*box).substr(0, totals(*box).find('/')));
}

void ZQVBlackjackPlaceInfo::shadow(bool shaded) {
    if (m_image) m_image->setTint(shaded ? engine::Color(0.7f, 0.7f, 0.7f, 1) : engine::Color());
    if (m_txt) m_txt->setTint(shaded ? engine::Color(0.75f, 0.75f, 0.75f, 1) : engine::Color());
}

void ZQVBlackjackPlaceInfo::fitTip() {
    if (!m_tipObject) return;
    // The width is set before scaling, so the parent's width is divided by the scale. With a
    // parent of 180 and a scale of 0.5 the tip gets 360; with 250 it would be 500 and is held to
    // 440.
    const float room = object().parent()->transform().width() / m_tipObject->transform().scale().x;
    m_tipObject->transform().setWidth(std::min(440.f, room));
}

void ZQVBlackjackPlaceInfo::tip(const std::string& key, float duration, float delay, bool won) {
    if (m_tip) m_tip->setStyle(won ? "win" : "lost");
    engine::setText(m_tip, localizable(key));
    fitTip();
    if (m_tip) EntranceAnimation::popIn(m_tip->object(), 0.4f, won ? 4 : 1.7f);
    if (!m_tipObject) return;
    // The callback of an earlier tip is removed before the alpha is reset, or it could empty the
    // text that was just set.
    m_tipObject->onAlphaEnd = nullptr;
    m_tipObject->alphaTo(1, 0, 0);
    // Once faded, the tip is emptied and made opaque again for the next one. The callback is set
    // only while a tip is up, and onNextWord relies on that.
    m_tipObject->onAlphaEnd = [this](ZQVObject& faded) {
        engine::setText(m_tip, "");
        faded.onAlphaEnd = nullptr;
        faded.alphaTo(1, 0, 0);
    };
    m_tipObject->alphaTo(0, duration, delay);
}

std::shared_ptr<ZQMBlackjackPlace> ZQVBlackjackPlaceInfo::played(const ZQEvent& e) const {
    auto box = boxOf(e);
    return box && box->m_split == m_split ? box : nullptr;
}

void ZQVBlackjackPlaceInfo::onHit(ZQEvent& e) {
    if (played(e)) callLater(&ZQVBlackjackPlaceInfo::landed, ZQVBlackjack::cardFlight);
}
void ZQVBlackjackPlaceInfo::landed() {
    // The total is brought up to date before the bust tip appears. A total of 22 is a bust, 21
    // isn't.
    setState();
    if (const auto box = this->box(); box && ZQCommon::stringToInt(totals(*box)) > 21)
        tip("blackjack.game.bust", 1.5f, 0.4f);
}
void ZQVBlackjackPlaceInfo::onStand(ZQEvent& e) {
    if (!played(e)) return;
    setState();  // only one of two possible totals counts now
    tip("blackjack.game.stand", 1.5f, 0.4f);
}
void ZQVBlackjackPlaceInfo::onDoubleDown(ZQEvent& e) {
    if (!played(e)) return;
    tip("blackjack.game.double", 1.5f, 0.4f);
    // The doubled bet brings one card, which is handled like a hit. If it busts the hand, that tip
    // replaces this one.
    onHit(e);
}

/// The tip of the box's other hand may overlap this one, which therefore fades.
void ZQVBlackjackPlaceInfo::onNextWord(ZQEvent& e) {
    if (boxOf(e) && m_tipObject && m_tipObject->onAlphaEnd) m_tipObject->alphaTo(0, 0.15f, 0);
}

void ZQVBlackjackPlaceInfo::showWin(ZQEvent& e, bool split) {
    if (m_model->m_state != ZQMBlackjack::ZQBlackjackStateFinish) return;
    const auto box = split == m_split ? boxOf(e) : nullptr;
    shadow(!box);
    if (!box) return onNextWord(e);
    // The win includes the stake: with a bet of 10, a win of 25 is a win, 10 a push, and 0 gives
    // no tip. An empty bet, 0 against 0, isn't a push because at least 1 is needed.
    const std::int32_t bet = split ? box->m_betSplit : box->m_bet, win = split ? box->m_winBetSplit : box->m_winBet;
    if (win > bet)
        tip("blackjack.game.win", 1.8f, 0.7f, true);
    else if (win == bet && win >= 1)
        tip("blackjack.game.push", 1.8f, 0.7f);
}

}  // namespace ZQ::Game::Blackjack
