/*
 * Stands between the server's messages and the model of a roulette table. Data about seats
 * refreshes them first, and only then does the model hear of an offer or a made move. In the other
 * direction the model raises eTurnSend, and a turn that isn't accepted for sending goes back to
 * the model to be held. A refused move is reported both to the model and to the view.
 */
#include "games/roulette/ZQARoulette.h"

#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "game/table/IZQVGame.h"
#include "games/roulette/ZQER.h"
#include "games/roulette/ZQMRoulette.h"
#include "games/roulette/ZQMRouletteConvention.h"
#include "games/roulette/ZQVRoulette.h"
#include "models/ZQMPlace.h"
#include "screens/IZQVGameWindow.h"
#include "services/ZQVGameStorage.h"

static const ZQGame::Adapter<ZQARoulette> rouletteAdapter("ZQARoulette");

namespace ZQ::Game::Roulette {

bool ZQARoulette::onCreate() {
    if (m_model) m_model->destroy();
    // The same object serves again after a reconnect. What the model's onCreate() doesn't reset,
    // such as m_lastStakes, survives that way.
    if (!visit_) visit_ = std::make_shared<ZQMRoulette>();
    m_model = visit_;
    m_view = m_window->LoadGameView();
    eventSign(ZQER::eTurnSend, &ZQARoulette::onTurnSend);
    return ZQGameCentralizedCasino::onCreate();
}

ZQMRoulette* ZQARoulette::model() const {
    return dynamic_cast<ZQMRoulette*>(m_model.get());
}

std::shared_ptr<ZQ::Game::Common::ZQMGameConvention> ZQARoulette::onConventionReceive(const ZQDataPtr& data) {
    auto rules = std::make_shared<ZQMRouletteConvention>(gameHandle());
    rules->loadConvention(data);
    return rules;
}

ZQMGameContextPtr ZQARoulette::onContextReceive(const ZQDataPtr& data) {
    auto context = std::make_shared<ZQMRouletteContext>();
    context->load(nullptr, data);
    return context;
}

void ZQARoulette::onTurnSend(ZQEvent& e) {
    const auto turn = e.m_data.share<ZQData>();
    if (!gameTurnMake(turn) && model()) model()->onTurnHeld(turn);
}

void ZQARoulette::onTurnOffers(std::int64_t, const ZQDataPtr& data, const Places& places) {
    const ZQDataPtr users = data ? data->node("users") : nullptr;
    for (std::int32_t i = 0; model() && users && i < users->nodeCount(); ++i) {
        const ZQDataPtr place = users->node(i)->node("place");
        const auto at = static_cast<std::size_t>(i);
        // Users and places are matched by their index, so a user beyond the end of the places, or
        // one without a seat, is skipped.
        const auto seat = place && at < places.size() && places[at] ? model()->seat(places[at]->m_id()) : nullptr;
        if (!seat) continue;
        seat->updatePlaceModelByXmlData(place);
        // The offer follows the update of the seat, because waitsFor() reads the seat's m_bet.
        if (seat->isMyPlace() && place->isAttr("turn.actions")) model()->onTurnOfferForActions(place);
    }
}

void ZQARoulette::onTurnMake(std::int64_t, const ZQDataPtr& data) {
    // Messages on other paths are ignored here.
    if (model() && data && data->attr("path").value_or("").find("change_state") != std::string::npos)
        model()->onChangeState(data);
}

void ZQARoulette::onTurnMake(std::int64_t error, const ZQDataPtr& data, const Place& moved) {
    if (!model()) return;
    if (error) {
        model()->onTurnRefused(data);
        if (auto* table = dynamic_cast<ZQVRoulette*>(m_view.get())) table->refused(error, data);
        return;
    }
    if (!data) return logErr("onTurnMake data = null");
    const auto eachSeat = [&](const std::function<void(const ZQDataPtr&, ZQMRoulettePlace&)>& step) {
        for (std::int32_t i = 0; i < data->nodeCount(); ++i) {
            const ZQDataPtr place = data->node(i)->isName("user") ? data->node(i)->node("place") : nullptr;
            if (const auto seat = place ? model()->seat(place->attrInt("id")) : nullptr) step(place, *seat);
        }
    };
    // Two passes: the bets and wins of the seats in the message are up to date before the move
    // itself is applied and its events are raised.
    eachSeat([](const ZQDataPtr& place, ZQMRoulettePlace& seat) { seat.updatePlaceModelByXmlData(place); });
    eachSeat([&](const ZQDataPtr& place, ZQMRoulettePlace& seat) {
        // The message can describe several seats, but just the one that moved, and that carries a
        // turn, counts as a move.
        if (!moved || seat.m_id() != moved->m_id() || !place->isNode("turn")) return;
        seat.isMyPlace() ? model()->onTurnMakeMy(place) : model()->onTurnMakeOther(place);
    });
}

}  // namespace ZQ::Game::Roulette
