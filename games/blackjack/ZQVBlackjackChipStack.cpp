/*
 * Draws one bet of a box as cloned chip objects and moves them as the round goes on. The kind of
 * pile decides which events it signs and which fields of the box it reads. Showing a value throws
 * away the old chips, stops waiting calls and any flight, and builds the pile anew from the model
 * or from a given amount. A flight sets `onMoveEnd`, which doubles as the sign that the pile is
 * under way; on landing the chips are cleared and the empty pile goes home.
 */
#include "games/blackjack/ZQVBlackjackChipStack.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "game/table/ZQVGamePlace.h"
#include "games/blackjack/AudioManager.h"
#include "games/blackjack/BoxBoard.h"
#include "games/blackjack/ZQEB.h"
#include "games/blackjack/ZQMBlackjack.h"
#include "games/blackjack/ZQMBlackjackConvention.h"
#include "games/blackjack/ZQVBlackjack.h"
#include "ui/EntranceAnimation.h"
#include "ui/ZQVTweens.h"

using namespace ZQ::Game::Blackjack;

static const auto declaration = engine::Class<ZQVBlackjackChipStack>("ZQ::Game::Blackjack::ZQVBlackjackChipStack")
                                    .base<ZQVBlackjackPiece>()
                                    .field("m_stake", &ZQVBlackjackChipStack::m_stake);

namespace ZQ::Game::Blackjack {

using Box = ZQMBlackjackPlace;

/// The differences between the four piles.
struct ZQVBlackjackChipStack::Kind {
    // Pointers to members let the same handlers read the right field of a box for each pile.
    std::int32_t Box::*stake;
    std::int32_t Box::*win;
    std::string Box::*total;
    bool split, insurance;
    float pause, dealerSound;  // seconds before the pile flies, and before its sound
};

const ZQVBlackjackChipStack::Kind& ZQVBlackjackChipStack::kind() const {
    // The rows follow the order of `Stake`, whose value is the index: `InsuranceSplit` is 3 and
    // takes the last one.
    static const Kind kinds[] = {
        {&Box::m_bet, &Box::m_winBet, &Box::m_weights, false, false, 0, 0.1f},
        {&Box::m_betSplit, &Box::m_winBetSplit, &Box::m_weightsSplit, true, false, 0, 0.1f},
        {&Box::m_insurance, &Box::m_winInsurance, &Box::m_weights, false, true, 0, 0.2f},
        {&Box::m_insuranceSplit, &Box::m_winInsuranceSplit, &Box::m_weightsSplit, true, true, 0.6f, 0.1f}};
    return kinds[static_cast<std::size_t>(m_stake)];
}

/// Shows the chips anew: a table that was entered under another scene had no templates for them yet.
void ZQVBlackjackChipStack::onStart() {
    if (m_model) setValue(-1);
}

// `m_stake` must be set before this runs, because the events are chosen by it here.
void ZQVBlackjackChipStack::onCreate() {
    ZQVBlackjackPiece::onCreate();
    setValue(-1);
    for (const char* bets : {ZQEB::eBetAdd, ZQEB::eBetDel, ZQEB::eBetClear})
        eventSign(bets, &ZQVBlackjackChipStack::onBetChange);
    if (m_stake == Stake::Bet) eventSign(ZQEB::eChips, &ZQVBlackjackChipStack::onChips);
    eventSign(ZQEB::eChangeState, &ZQVBlackjackChipStack::onChangeState);
    if (m_stake == Stake::Bet) eventSign(ZQEB::eHit, &ZQVBlackjackChipStack::onHit);
    if (!kind().insurance) eventSign(ZQEB::eSplit, &ZQVBlackjackChipStack::onBetChange);
    if (!kind().insurance) eventSign(ZQEB::eDoubleDown, &ZQVBlackjackChipStack::onDoubleDown);
    eventSign(ZQEB::eInsurance, &ZQVBlackjackChipStack::onInsurance);
    if (m_stake == Stake::BetSplit) eventSign(ZQEB::eShowWinForPlacesStart, &ZQVBlackjackChipStack::onShowWins);
    // The two hands of a box show their results at different times, so each pile waits for the
    // event of its own hand.
    eventSign(kind().split ? ZQEB::eShowWinForPlaceSplit : ZQEB::eShowWinForPlace, &ZQVBlackjackChipStack::onShowWin);
}

void ZQVBlackjackChipStack::clear() {
    m_value = 0;
    for (const auto& chip : m_chips)
        if (chip) chip->destroy();
    m_chips.clear();
}

/// A bet lies in the middle below its hand, and makes room for an insurance where there is little.
engine::Vec2 ZQVBlackjackChipStack::home() const {
    const engine::Vec2 middle = engine::Vec2(transform().position()) - transform().anchoredPosition();
    const float width = transform().width(), room = object().parent()->transform().width();
    // With a width of 50 in 130 of room, this is min(80, 40) = 40. The insurance lies at -40 and
    // the bet moves to 54 - 40 = 14, which leaves a gap of 4 between them. In 200 of room it is
    // 75, and the bet stays in the middle.
    const float aside = std::min(1.6f * width, (room - width) / 2);
    if (kind().insurance) return middle - engine::Vec2(aside, 0);
    const auto box = this->box();
    const bool insured = box && (kind().split ? box->m_insuranceSplit : box->m_insurance) > 0;
    return middle + engine::Vec2(insured ? std::max(0.f, width + 4 - aside) : 0, 0);
}

void ZQVBlackjackChipStack::settle() {
    // A flying pile just gets a new target, so its landing still clears the chips. Moving it home
    // here would break off the flight.
    if (!onMoveEnd)
        glideHome(0);
    else if (m_tp)
        m_tp->to = engine::Vec3(toDealer_ ? dealer() : player(), 0);
}

void ZQVBlackjackChipStack::glideHome(float duration) {
    const engine::Vec2 there = home();
    moveTo(there.x, there.y, duration, 0, ZQVTweenMethod::EaseInOut);
}

/// Puts the pile back in its place, also out of a flight.
void ZQVBlackjackChipStack::goHome() {
    // Waiting calls go too, or a flight planned for the old chips would carry off the new ones.
    // The callback is dropped before the move, since it belongs to a landing and clears the pile.
    cancelCalls();
    onMoveEnd = nullptr;
    glideHome(0);
}

/// Whether the first hand is over 21. The dealer has its chips already then.
bool ZQVBlackjackChipStack::isBust(const ZQMBlackjackPlace& box) const {
    // The weights may be from the last round while bets are open, so they don't count then. Of
    // "12/22" the first total, 12, decides; without a slash `substr` keeps the whole text.
    return m_model->m_state != ZQMBlackjack::ZQBlackjackStateBet &&
           ZQCommon::stringToInt(box.m_weights.substr(0, box.m_weights.find('/'))) > 21;
}

void ZQVBlackjackChipStack::setValue(std::int64_t value) {
    clear();
    goHome();
    const auto box = this->box();
    const auto* prefabs = ZQVBlackjackPrefabs::self();
    if (!box || !prefabs) return;
    // A given amount wins, even 0. Otherwise the main bet includes moves that the server hasn't
    // confirmed, or is empty for a hand over 21, and the other piles read their field of the box.
    m_value = value >= 0 ? value : m_stake != Stake::Bet ? (*box).*kind().stake : isBust(*box) ? 0 : box->chips();
    const auto rules = std::dynamic_pointer_cast<ZQMBlackjackConvention>(m_model->m_convention);
    // Amounts in other players' boxes are left blank if the table's rules hide bets.
    const bool mine = box->isMyPlace() || !box->m_user, told = mine || !rules || rules->m_hideBet <= 0;
    const auto& templates = mine ? prefabs->m_chipPrefabs : prefabs->m_chipOtherPrefabs;
    const auto& coins = m_model->m_coins;
    constexpr std::size_t highest = 50;  // chips in a pile, whatever the server sends
    std::int64_t rest = m_value;
    for (std::size_t coin = coins.size(); coin > 0 && rest > 0 && m_chips.size() < highest;) {
        const std::int32_t worth = coins[coin - 1];
        // Takes the largest coin that fits and goes down from there, so the coins must be in
        // rising order. With 5, 25 and 100, an amount of 132 gives 100, 25, 5 and one more 5: the
        // smallest coin is laid even for a rest below its worth, so that no small amount is
        // invisible.
        if (worth <= 0 || (worth > rest && coin > 1)) {
            --coin;
            continue;
        }
        rest -= worth;
        // The player's own chips look different for each coin, those of others for each box.
        const std::size_t at = mine ? coin - 1 : static_cast<std::size_t>(m_placeId - 1);
        if (at >= templates.size() || !templates[at]) return;
        engine::Object* chip = templates[at]->clone(&object());
        chip->setActive(true);
        chip->transform().setPosition({0, 9 * static_cast<float>(m_chips.size()), 0});
        chip->transform().setSize(transform().size());
        // Every chip carries the amount of the whole pile, so the one on top tells it.
        if (auto* text = chip->find<engine::Text>()) text->setText(told ? money(m_value) : "");
        m_chips.emplace_back(chip);
    }
}

void ZQVBlackjackChipStack::fly(engine::Vec2 to, float delay) {
    object().toFront();
    if (auto* hand = object().findAbove<HandPlace>()) hand->object().toFront();  // over the cards of the other one
    // Set before the delay begins, so a pile that still waits to leave counts as flying already.
    onMoveEnd = [this](ZQVObject&) {
        clear();
        goHome();
    };
    moveTo(to.x, to.y, 0.7f, delay, ZQVTweenMethod::EaseInOut);
}

void ZQVBlackjackChipStack::flyToDealer() {
    const auto* prefabs = ZQVBlackjackPrefabs::self();
    // `toDealer_` keeps its value after the landing, so it means something only together with
    // `onMoveEnd`. The check keeps a second event from starting the flight and its sound again.
    const bool flies = onMoveEnd && toDealer_;
    if (flies || m_chips.empty() || !prefabs || !prefabs->m_handDealer) return;
    AudioManager::play(&AudioManager::m_flyDealer, kind().dealerSound);
    toDealer_ = true;
    fly(dealer(), 0);
}

engine::Vec2 ZQVBlackjackChipStack::dealer() const {
    const auto& there = ZQVBlackjackPrefabs::self()->m_handDealer->transform();
    return engine::Vec2(object().parent()->transform().localPoint(there.worldPosition()));
}

/// The player's picture, at the left end of their name.
engine::Vec2 ZQVBlackjackChipStack::player() const {
    const auto* seat = table()->relativePlayerPlacer(m_placeId);
    if (!seat) return engine::Vec2(transform().position());
    const engine::Rect name = seat->transform().rect();
    const engine::Vec3 picture(name.x + name.height / 2, name.center().y, 0);
    return engine::Vec2(object().parent()->transform().localPoint(seat->transform().worldPoint(picture)));
}

void ZQVBlackjackChipStack::flyToMe() {
    AudioManager::play(&AudioManager::m_clearBets, 0.5f);
    // Set before the flight, since `settle()` picks the target by it.
    toDealer_ = false;
    fly(player(), 0.5f);
}

void ZQVBlackjackChipStack::change(std::int64_t value) {
    const std::int64_t before = m_value;
    setValue(value);
    // The last chip is the top one. A pile that stays equal or shrinks is shown without the
    // animation.
    if (m_value > before && !m_chips.empty()) EntranceAnimation::popIn(*m_chips.back(), 1.7f);
}

/// Does nothing if the server only confirms chips that lie there already.
void ZQVBlackjackChipStack::onBetChange(ZQEvent& e) {
    const auto box = boxOf(e);
    if (box && !(e.m_name == ZQEB::eBetAdd && m_stake == Stake::Bet && box->chips() == m_value)) change();
}

void ZQVBlackjackChipStack::onChips(ZQEvent&) {
    const auto box = this->box();
    if (box && m_model->m_state == ZQMBlackjack::ZQBlackjackStateBet && box->chips() != m_value) change();
}

void ZQVBlackjackChipStack::onChangeState(ZQEvent&) {
    const auto state = m_model->m_state;
    // The main bet keeps its chips when the game begins; the other piles are read anew from the
    // box.
    if (state == ZQMBlackjack::ZQBlackjackStateBet ||
        (state == ZQMBlackjack::ZQBlackjackStateGame && m_stake != Stake::Bet))
        setValue(-1);
}

void ZQVBlackjackChipStack::onHit(ZQEvent& e) {
    // The total is known before the card has landed, so the chips wait for the card.
    if (const auto box = boxOf(e); box && isBust(*box))
        callLater(&ZQVBlackjackChipStack::flyToDealer, ZQVBlackjack::cardFlight);
}

void ZQVBlackjackChipStack::onDoubleDown(ZQEvent& e) {
    const auto box = boxOf(e);
    // After a split, only the pile of the hand that is being played doubles.
    if (!box || box->m_split != kind().split) return;
    // Doubles what is shown, not the model's amount: 100 becomes 200, and an empty pile stays
    // empty.
    change(2 * m_value);
    if (ZQCommon::stringToInt((*box).*kind().total) > 21)
        callLater(&ZQVBlackjackChipStack::flyToDealer, ZQVBlackjack::cardFlight);
}

void ZQVBlackjackChipStack::onInsurance(ZQEvent& e) {
    // The insurance pile shows its new chips, while the bet of the same hand slides aside, as
    // `home()` now leaves room for them.
    if (const auto box = boxOf(e); box && box->m_split == kind().split) kind().insurance ? change() : glideHome(0.3f);
}

/// A second hand over 21 isn't paid in a turn of its own, so its chips go to the dealer at once.
void ZQVBlackjackChipStack::onShowWins(ZQEvent&) {
    if (const auto box = this->box(); box && ZQCommon::stringToInt(box->m_weightsSplit) > 21) flyToDealer();
}

void ZQVBlackjackChipStack::onShowWin(ZQEvent& e) {
    const auto box = boxOf(e);
    if (!box || m_model->m_state != ZQMBlackjack::ZQBlackjackStateFinish) return;
    const std::int32_t stake = (*box).*kind().stake, win = (*box).*kind().win;
    // The stake itself flies to the dealer, so the chips are left as they are.
    if (win <= 0) return callLater(&ZQVBlackjackChipStack::flyToDealer, kind().pause);
    // Must come before the flight is planned below, because it cancels the pile's waiting calls.
    setValue(win);
    // A bet that just comes back makes no sound here: a stake of 100 with a win of 100 is silent,
    // and with 200 it isn't.
    if (kind().insurance || win > stake) AudioManager::play(&AudioManager::m_bet);
    callLater(&ZQVBlackjackChipStack::flyToMe, kind().pause);
}

}  // namespace ZQ::Game::Blackjack
