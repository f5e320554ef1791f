/*
 * Connects the blackjack model and view with the shared casino adapter. Turns and requests to join
 * or leave a box come in as events and are passed on to that adapter; conventions, contexts,
 * offers and results come back through the overridden methods and go to the model. A turn that
 * can't be passed on is handed to the model as held, and a refused one as refused. The model is
 * reached through model(), which may be null.
 */
#include "games/blackjack/ZQABlackjack.h"

#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "game/table/IZQVGame.h"
#include "game/table/TableTip.h"
#include "game/table/ZQMGameUser.h"
#include "games/blackjack/ZQEB.h"
#include "games/blackjack/ZQMBlackjack.h"
#include "games/blackjack/ZQMBlackjackConvention.h"
#include "games/blackjack/ZQVBlackjack.h"
#include "models/ZQMPlace.h"
#include "models/ZQMUser.h"
#include "screens/IZQVGameWindow.h"
#include "services/ZQVGameStorage.h"
#include "ui/Errors.h"

static const ZQGame::Adapter<ZQABlackjack> blackjackAdapter("ZQABlackjack");

namespace ZQ::Game::Blackjack {

bool ZQABlackjack::onCreate() {
    if (m_model) m_model->destroy();
    // The model is made once and kept in visit_. When the adapter is created again, the model is
    // destroyed as the current one and then put in place again as the same object.
    if (!visit_) visit_ = std::make_shared<ZQMBlackjack>();
    m_model = visit_;
    m_view = m_window->LoadGameView();
    eventSign(ZQEB::eTurnSend, &ZQABlackjack::onTurnSend);
    eventSign(ZQEB::ePlaceJoinSend, &ZQABlackjack::onPlaceJoinSend);
    eventSign(ZQEB::ePlaceLeaveSend, &ZQABlackjack::onPlaceLeaveSend);
    return ZQGameCentralizedCasino::onCreate();
}

// Null if there is no model yet or it is of another type, so callers check it.
ZQMBlackjack* ZQABlackjack::model() const {
    return dynamic_cast<ZQMBlackjack*>(m_model.get());
}

std::shared_ptr<ZQ::Game::Common::ZQMGameConvention> ZQABlackjack::onConventionReceive(const ZQDataPtr& data) {
    auto rules = std::make_shared<ZQMBlackjackConvention>(gameHandle());
    rules->loadConvention(data);
    return rules;
}

ZQMGameContextPtr ZQABlackjack::onContextReceive(const ZQDataPtr& data) {
    auto context = std::make_shared<ZQMBlackjackContext>();
    context->load(nullptr, data);
    return context;
}

void ZQABlackjack::onTurnSend(ZQEvent& e) {
    const auto turn = e.m_data.share<ZQData>();
    // gameTurnMake returns false if the turn wasn't taken on; the model then gets the same data to
    // deal with.
    if (!gameTurnMake(turn) && model()) model()->onTurnHeld(turn);
}
void ZQABlackjack::onPlaceJoinSend(ZQEvent& e) {
    const auto box = e.m_data.share<ZQData>();
    if (!gamePlaceJoin(box) && model()) model()->onTurnHeld(box);
}
void ZQABlackjack::onPlaceLeaveSend(ZQEvent& e) {
    gamePlaceLeave(e.m_data.share<ZQData>());
}

void ZQABlackjack::onTurnOffers(std::int64_t, const ZQDataPtr& data, const Places&) {
    if (model()) model()->onTurnOffer(data);
}

void ZQABlackjack::onTurnMake(std::int64_t, const ZQDataPtr& data) {
    // This overload handles changes of state alone; a missing path counts as empty and is passed
    // over. Players' moves come through the overload with a place.
    if (model() && data->attr("path").value_or("").find("change_state") != std::string::npos)
        model()->onChangeState(data);
}

void ZQABlackjack::onTurnMake(std::int64_t error, const ZQDataPtr& data, const Place& moved) {
    if (error) return failed(error, data);
    if (!data || !model()) return logErr("onTurnMake data = null");
    // Runs a step for each place whose box the model knows. Nodes other than "user", users without
    // a place and unknown ids are skipped.
    const auto eachBox = [&](const std::function<void(const ZQDataPtr&, ZQMBlackjackPlace&)>& step) {
        for (std::int32_t i = 0; i < data->nodeCount(); ++i) {
            const ZQDataPtr place = data->node(i)->isName("user") ? data->node(i)->node("place") : nullptr;
            if (const auto box = place ? model()->box(place->attrInt("id")) : nullptr) step(place, *box);
        }
    };
    // Updates all boxes first: the move reads their new data.
    eachBox([](const ZQDataPtr& place, ZQMBlackjackPlace& box) { box.updatePlaceModelByXmlData(place, false); });
    if (!moved) return;  // the other players' moves in these data are old and were played before
    eachBox([&](const ZQDataPtr& place, ZQMBlackjackPlace& box) {
        // One player may hold several boxes, so the user is compared, not the place. If either
        // side has no user, it counts as a match. Boxes without a "turn" node were updated above
        // but play no move.
        const bool same = !moved->m_user || !box.m_user || box.m_user->m_id() == moved->m_user->m_id();
        if (same && place->isNode("turn")) model()->onTurnMake(place);
    });
}

/// If a code begins with 7, its last three digits tell what is wrong. The player isn't told about moves that came too
/// late.
void ZQABlackjack::failed(std::int64_t error, const ZQDataPtr& turn) {
    std::string code = std::to_string(error);
    // For example, 7123022 becomes 022, which means too little money here. 9002025 begins with 9
    // and is compared as a whole.
    if (code.size() >= 3 && code.front() == '7') code = code.substr(code.size() - 3);
    const bool late = code == "001" || code == "002" || code == "9002025";
    const bool money = code == "9001005" || code == "022" || code == "050" || code == "053";
    if (!late) modalShow(money ? localizable("blackjack.game.nomoney") : errorText(error));
    // The model and the event's listeners learn of each refusal, including the late ones that show
    // no text.
    if (model()) model()->onTurnRefused(turn);
    eventSend(ZQEB::eErrorTurn, error);
}

void ZQABlackjack::modalShow(const std::string& text) {
    // Shows a tip on the table; without a blackjack view the text is dropped.
    if (auto* table = dynamic_cast<ZQVBlackjack*>(m_view.get())) TableTip::showText(*table, text);
}

}  // namespace ZQ::Game::Blackjack
