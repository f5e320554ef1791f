/*
 * Settles the symbol for the free games in three forms: a wheel, a door, and an object without a
 * view. The two views take the symbol from the offer, play their animation and finish with
 * sendEnd(), after which SideGame hands the symbol to the machine. The form without a view answers
 * the offer at once, waits for the machine's own offer and its window, asks for the freezing, and
 * reports the end when that is over.
 */
#include "slots/bonus/ZQVSlotBonusExpanding.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Animator.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/World.h"
#include "game/adapters/ZQGameCentralized.h"
#include "game/table/ZQGameButton.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotBonusOrGambleResult.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQWSlot.h"

namespace ZQ::Slot::Bonus {

using Slots::ZQMSlotModel;
using Wheel = ZQVSlotBonusExpandingRoulette;
using Door = ZQVSlotBonusExpandingAnim;
using Relay = ZQVSlotBonusExpandingAnimChangeSymbol;
using Freezing = ZQMSlotBonusExpandingFreezing;

static const auto wheel = engine::Class<Wheel>("ZQ::Slot::Bonus::ZQVSlotBonusExpandingRoulette")
                              .base<SideGame>()
                              .field("m_animRing", &Wheel::m_animRing)
                              .field("m_reel", &Wheel::m_reel)
                              .field("m_btnSpin", &Wheel::m_btnSpin)
                              .field("m_imageSymbol", &Wheel::m_imageSymbol)
                              .field("m_info", &Wheel::m_info)
                              .optional("m_infoBack", &Wheel::m_infoBack)
                              .operation("spin", &Wheel::spin);
static const auto door = engine::Class<Door>("ZQ::Slot::Bonus::ZQVSlotBonusExpandingAnim")
                             .base<SideGame>()
                             .field("m_imageSymbol", &Door::m_imageSymbol)
                             .field("m_animator", &Door::m_animator)
                             .field("m_symbols", &Door::m_symbols)
                             .operation("symbolShow", &Door::symbolShow)
                             .operation("symbolResize", &Door::symbolResize)
                             .operation("playFreespinIn", &Door::playFreespinIn);
static const auto relay = engine::Class<Relay>("ZQ::Slot::Bonus::ZQVSlotBonusExpandingAnimChangeSymbol")
                              .optional("m_bonus", &Relay::m_bonus)
                              .operation("SymbolShow", &Relay::SymbolShow)
                              .operation("symbolResize", &Relay::symbolResize)
                              .operation("playFreespinIn", &Relay::playFreespinIn);

Expanding::Expanding() {
    m_id = ZQMSlotModel::BONUS_TYPE_EXPANDING;
}

void Expanding::offered(const ZQData& turn) {
    m_symbolExpanding = turn.attrInt("symbol_expanding");
}

// The move goes out first, as send() clears the flag for the machine's offer, which must follow
// this move. The symbol is handed over here because ended() sets it to 0 before the result is
// sent.
void Expanding::sendEnd() {
    send("end");
    finish(0, m_symbolExpanding);
}

void Wheel::begin() {
    show();
    m_animRing->stop();
    wheel_.set(0);
    m_info->setText(localizable("slots.game_press_spin"));
    engine::setActive(m_infoBack, true);
    m_slot->linesShow(false);
    m_btnSpin->setActive(true);
    // A symbol above 0 means that the offer came before this call. Otherwise offered() enables the
    // button.
    m_btnSpin->enable(m_symbolExpanding > 0);
}

void Wheel::offered(const ZQData& turn) {
    Expanding::offered(turn);
    m_btnSpin->enable(true);
}

void Wheel::spin() {
    m_btnSpin->setActive(false);
    // If the offer named no symbol, one is drawn here and kept, so that the wheel, the ring and
    // the result agree. Each number from 2 to 10 has a sector.
    if (m_symbolExpanding <= 0) m_symbolExpanding = ZQCommon::getRnd(2, 10);
    // BrakingWheel::spin() starts from the current angle, so the wheel is put back to 0 to make
    // each run equally long.
    wheel_.set(0);
    // Symbol 9 is in sector 4 and rests at 4 * 36 = 144 degrees: full speed up to 504, then
    // braking towards 864, which is 144 after two turns. Symbol 10 has two sectors, and the first
    // is used.
    wheel_.spin(sectorOf(m_symbols, m_symbolExpanding));
    m_info->setText(localizable("slots.game_spinning"));
    sounds().playRoulette();
}

// turn() is true in a single frame, so the ring is scheduled once for each spin.
void Wheel::engineUpdate() {
    if (wheel_.turn(engine::world().gameDelta())) callLater(&Wheel::openRing, 1.5f);
}

// The end is sent 3.5 seconds after the ring opens, thus 5 seconds after the wheel came to rest.
void Wheel::openRing() {
    m_imageSymbol->setSprite(m_slot->symbol(m_symbolExpanding));
    m_animRing->play("ring");
    callLater(&Wheel::playFreespinIn, 0.5f);
    callLater(&Wheel::sendEnd, 3.5f);
}

void Wheel::ended() {
    Expanding::ended();
    m_animRing->stop();
}

void Door::begin() {
    show();
    showPicture(0);
    m_slot->linesShow(false);
}

void Door::offered(const ZQData& turn) {
    Expanding::offered(turn);
    // Must be settled before the door plays, since its clip calls symbolShow(), which reads the
    // symbol.
    if (m_symbolExpanding <= 0) m_symbolExpanding = ZQCommon::getRnd(3, 7);
    m_animator->play("door");
    // symbolResize() is what schedules sendEnd(). Without this call, a door that doesn't play
    // would leave the game unfinished.
    if (!m_animator->playing()) symbolResize();  // otherwise the door's clip calls it
}

void Door::showPicture(std::int32_t symbol) {
    // A number without an image leaves the present picture in place.
    if (symbol >= 0 && symbol < std::ssize(m_symbols))
        m_imageSymbol->setSprite(m_symbols[static_cast<std::size_t>(symbol)]);
}

void Door::symbolShow() {
    showPicture(m_symbolExpanding);
}

void Door::symbolResize() {
    m_animator->play("symbol_resize");
    callLater(&Door::sendEnd, 5);
}

Freezing::ZQMSlotBonusExpandingFreezing() : m_id(ZQMSlotModel::BONUS_TYPE_EXPANDING) {
    eventSign(ZQES::eBonusTurnOffer, &Freezing::onBonusTurnOffer);
    eventSign(ZQES::eTurnOfferEnd, &Freezing::onTurnOffer);
    eventSign(ZQES::eFreezeEnd, &Freezing::onFreezeEnd);
}

void Freezing::clear() {
    eventUnsignAll();
}

void Freezing::onBonusTurnOffer(ZQEvent& e) {
    const auto* bonus = e.m_data.as<ZQData>();
    if (!bonus || bonus->attrInt("id") != m_id) return;
    m_symbolExpanding = bonus->attrInt("turn.symbol_expanding");
    // Set before the move is sent, so that onTurnOffer() accepts the offer that answers it.
    playing_ = true;
    const auto turn = zqData("turn");
    turn->attrAdd("place", 1);
    turn->attrAdd("action", "end");
    eventSend(ZQ::Game::ZQGameCentralizedSlot::eventTurnSend, turn);
}

/// The first event belongs to this game's own offer. The machine's offer follows the move.
void Freezing::onTurnOffer(ZQEvent& e) {
    const auto* place = e.m_data.as<ZQData>();
    if (!playing_ || !place || place->isNode("bonus")) return;
    // Further offers to the machine are ignored until this game is offered again.
    playing_ = false;
    waits_ = true;
    freeze();
}

/// A game that was left is offered before the machine can be seen, so the freezing may have waited for this.
void Freezing::onWindowCreated() {
    ready_ = true;
    freeze();
}

// Called from both sides, and whichever comes last sends the event. `waits_` is cleared only once
// `ready_` is true, so an early offer isn't lost, and each offer freezes once.
void Freezing::freeze() {
    if (ready_ && std::exchange(waits_, false)) eventSend(ZQES::eFreeze, m_symbolExpanding);
}

// The game itself wins nothing; the symbol travels as the result's data.
void Freezing::onFreezeEnd(ZQEvent&) {
    eventSend(ZQES::eBonusEnd, std::make_shared<Slots::ZQMSlotBonusOrGambleResult>(m_id, 0, m_symbolExpanding));
}

}  // namespace ZQ::Slot::Bonus
