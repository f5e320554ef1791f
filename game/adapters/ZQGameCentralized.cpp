/*
 * Carries turns from the adapter to a game and moves from the game back to the adapter. The root
 * methods call the game's own hook first and then update the model, if there is one, with the
 * model's seats. In the other direction the root is cast to the adapter needed, and a missing or
 * different root gives false. The slot game turns offers and received moves into events, and takes
 * its moves from an event. A move that can't be sent may wait in kept_ until the next offers have
 * been handled.
 */
#include "game/adapters/ZQGameCentralized.h"

#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "game/adapters/ZQAdapterCasino.h"
#include "game/table/IZQVGame.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGamePlace.h"
#include "ui/ZQNavigatorBase.h"

namespace ZQ::Game {

void TurnGame::rootTurnOffer(const ZQDataPtr& data, const Place& place) {
    onTurnOffer(0, data, place);
    if (m_model) m_model->turnOffer(modelPlace(place));
}

void TurnGame::rootTurnOffers(const ZQDataPtr& data, const Places& places) {
    onTurnOffers(0, data, places);
    ZQMGamePlaces offered;
    // Seats unknown to the model are left out, so this list can be shorter than the one the hook
    // received.
    for (const auto& place : places)
        if (auto seat = modelPlace(place)) offered.push_back(std::move(seat));
    if (m_model) m_model->turnOffers(offered);
}

void TurnGame::rootTurnOfferCancel(std::int64_t error, const Place& place) {
    onTurnOfferCancel(error, place);
    // The model takes a success flag where the hook takes an error code, so error 0 becomes true.
    if (m_model) m_model->turnOfferCancel(!error, modelPlace(place));
}

void TurnGame::rootTurnMake(std::int64_t error, const ZQDataPtr& data, const Place& place) {
    onTurnMake(error, data, place);
    if (m_model && place) m_model->turnMake(!error, modelPlace(place));
}

// For a move without a known seat: the model learns only that a move was made.
void TurnGame::rootTurnMake(const ZQDataPtr& data) {
    onTurnMake(0, data);
    if (m_model) m_model->turnMake(true);
}

bool TurnGame::gameTurnMake(const ZQDataPtr& data) {
    auto* root = dynamic_cast<IZQAdapterCasinoCentralized*>(m_root.get());
    // False means that the move wasn't passed on or was refused; makeOrKeep depends on this to
    // decide whether to keep it.
    return root && root->gameTurnMake(data);
}

bool ZQGameCentralizedCasino::gamePlaceJoin(const ZQDataPtr& place) {
    auto* root = dynamic_cast<ZQAdapterCasino*>(m_root.get());
    return root && root->gamePlaceJoin(place);
}
bool ZQGameCentralizedCasino::gamePlaceLeave(const ZQDataPtr& place) {
    auto* root = dynamic_cast<ZQAdapterCasino*>(m_root.get());
    return root && root->gamePlaceLeave(place);
}

bool ZQGameCentralizedSlot::onCreate() {
    // A move left from an earlier run of the game must not be sent in the new one.
    kept_ = nullptr;
    return TurnGame::onCreate() && eventSign(eventTurnSend, &ZQGameCentralizedSlot::onTurnSend);
}

void ZQGameCentralizedSlot::onDestroy() {
    eventUnsign(eventTurnSend, &ZQGameCentralizedSlot::onTurnSend);
    TurnGame::onDestroy();
}

void ZQGameCentralizedSlot::onHardButton() {
    logMsg("onHardButton");
    // An open sheet takes the button press for itself; only when there is none to close does the
    // scene go back.
    if (m_view && m_view->closeSheet()) return;
    if (auto* navigator = ZQNavigatorBase::navigator()) navigator->sceneBack(false);
}

void ZQGameCentralizedSlot::onAnalyseTableData(const ZQDataPtr& data) {
    eventSend(eventContext, data);
}

// The seat must not be null, as both callers check before they ask.
bool ZQGameCentralizedSlot::isOwn(const ZQMGamePlacePtr& place) const {
    if (place->isMyPlace()) return true;
    logErr("Only one player in slot");
    return false;
}

void ZQGameCentralizedSlot::onTurnOffers(std::int64_t, const ZQDataPtr& data, const Places& places) {
    const ZQDataPtr users = data ? data->node("users") : nullptr;
    for (std::int32_t i = 0; users && i < users->nodeCount(); ++i) {
        const ZQDataPtr user = users->node(i), place = user->node("place");
        const auto at = static_cast<std::size_t>(i);
        // Users and seats are matched by their position in the two lists, so entry 2 belongs to
        // places[2]. An entry beyond the end of `places` is skipped.
        const auto seat = at < places.size() ? modelPlace(places[at]) : nullptr;
        if (!user->isName("user") || !place || !seat || !(place->isNode("turn") || place->isNode("bonus"))) continue;
        if (!isOwn(seat)) return;
        if (!place->isNode("bonus")) kept_ = nullptr;  // the kept move was for a side game, which is over
        eventSend(eventTurnOffer, place);
    }
    // Runs after the loop, so an ordinary turn has already discarded an outdated move, while a
    // bonus offer lets it be sent now.
    makeKept();
}

void ZQGameCentralizedSlot::makeOrKeep(const ZQDataPtr& turn) {
    // There is room for one move: a later one that fails replaces the one kept before, and a
    // success empties the place.
    kept_ = gameTurnMake(turn) ? nullptr : turn;
}

void ZQGameCentralizedSlot::makeKept() {
    // kept_ is emptied before the new attempt, and makeOrKeep fills it again if that fails too, so
    // the move waits for another offer.
    if (const auto turn = std::exchange(kept_, nullptr)) makeOrKeep(turn);
}

void ZQGameCentralizedSlot::onTurnMake(std::int64_t error, const ZQDataPtr& data, const Place& moved) {
    if (error) {
        logErr("ERROR in ZQASlotTemplate::onTurnMake");
        eventSend(eventTurnError, {}, error);
        return;
    }
    for (std::int32_t i = 0; data && m_model && i < data->nodeCount(); ++i) {
        const ZQDataPtr user = data->node(i), place = user->node("place");
        if (!user->isName("user") || !place || !place->isNode("turn")) continue;
        const auto seat = m_model->placeById(place->attrInt("id"));
        // Only the entry for the seat that moved is passed on. Without a known seat, every entry
        // is skipped.
        if (!seat || !moved || seat->m_id() != moved->m_id()) continue;
        if (!isOwn(seat)) return;
        eventSend(eventTurnRecv, place);
    }
}

/// Swapped pieces, a throw of the dice and the end of a side game wait for a late offer, since the player can't press
/// again there. Other moves don't wait: a second press must not become a second move.
void ZQGameCentralizedSlot::onTurnSend(ZQEvent& e) {
    const auto turn = e.m_data.share<ZQData>();
    const auto action = turn ? turn->attr("action") : std::nullopt;
    // A turn without an action compares unequal to all three words, so it is tried once and not
    // kept.
    action == "swap" || action == "dice" || action == "end" ? makeOrKeep(turn) : void(gameTurnMake(turn));
}

}  // namespace ZQ::Game
