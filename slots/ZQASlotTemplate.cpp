/*
 * Runs the table of a slot machine. The adapter makes the model, the rules and the context, and
 * the view puts the machine on the game layer once the player is seated. The coin passes between
 * them: removeMachine() stores it in the adapter, and onEnterAsPlayer() gives it to the next
 * machine.
 */
#include "slots/ZQASlotTemplate.h"

#include "core/ZQData.h"
#include "engine/Class.h"
#include "game/table/ResumeHint.h"
#include "game/table/ZQMGameContext.h"
#include "game/table/ZQMGamePlace.h"
#include "game/table/ZQMGameUser.h"
#include "screens/IZQVGameWindow.h"
#include "screens/ZQSCategory.h"
#include "services/ZQVGameStorage.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQVSlotPanels.h"
#include "slots/ZQWSlot.h"

static const ZQGame::Adapter<ZQASlotTemplate> slotAdapter("ZQASlotTemplate");

namespace ZQ::Game::Slots {

static const auto view = engine::Class<ZQVSlotTemplate>("ZQ::Game::Slots::ZQVSlotTemplate")
                             .base<ZQVGame>()
                             .optional("m_machine", &ZQVSlotTemplate::m_machine);

bool ZQASlotTemplate::onCreate() {
    // m_model is emptied before the old model is destroyed, so code that destroy() runs doesn't
    // find it there.
    if (const auto model = std::exchange(m_model, nullptr)) model->destroy();
    m_model = std::make_shared<ZQMSlotTemplate>();
    m_view = m_window->LoadGameView();
    return ZQGameCentralizedSlot::onCreate();
}

/// This table has no options, so it is created without a form.
void ZQASlotTemplate::onEnterAsCreator(std::int64_t, const Table&, const ZQDataPtr&) {
    gameApplyConvention(std::make_shared<ZQMSlotTemplateConvention>(gameHandle()));
}

std::shared_ptr<ZQMGameConvention> ZQASlotTemplate::onConventionReceive(const ZQDataPtr& data) {
    auto rules = std::make_shared<ZQMSlotTemplateConvention>(gameHandle());
    // The constructor has already set the defaults, and the received data is read over them.
    rules->loadConvention(data);
    return rules;
}

ZQMGameContextPtr ZQASlotTemplate::onContextReceive(const ZQDataPtr& data) {
    auto context = std::make_shared<Common::ZQMGameContext>();
    context->load(nullptr, data);
    return context;
}

ZQMGamePlacePtr ZQMSlotTemplate::placeNew(const std::shared_ptr<ZQMPlace>& place) {
    auto seat = ZQMGame::placeNew(place);
    // The base may give no seat, and then null is passed on.
    if (seat) seat->m_game = this;
    return seat;
}

ZQMSlotTemplateConvention::ZQMSlotTemplateConvention(std::string name) : ZQMGameConvention(std::move(name)) {
    // Each list gets a single entry, which leaves nothing to choose. They are filled before
    // useDefault() so that it finds them complete.
    m_betsList = {100};
    m_timesList = {localizable("game.game_speed_normal", "Normal")};
    m_timeTurnList = m_timeGameList = {0};
    useDefault();
}

ZQDataPtr ZQMSlotTemplateConvention::saveConvention() const {
    ZQDataPtr data = ZQMGameConvention::saveConvention();
    if (!data) return data;
    data->attrAdd("swapsides", 1);
    data->attrAdd("insurance", 0);
    data->attrAdd("team_size", 1);
    data->attrAdd("teams", "");
    return data;
}

void ZQVSlotTemplate::onEnterAsPlayer() {
    // This comes first for two reasons: entering again must not leave two machines, and the old
    // machine's coin must be stored before the new one asks for it below.
    removeMachine();
    if (!m_machine) return;
    m_slot = m_machine->instantiate<ZQ::Slot::Slots::ZQWSlot>(m_gameLayer);
    if (!m_slot) return;
    m_slot->initTemplate(*this);
    const auto* game = dynamic_cast<ZQASlotTemplate*>(m_adapterHelper());
    // A stored 0 means that there is nothing to restore, and the new machine's coin stays as it
    // is.
    if (game && game->m_coin) m_slot->m_modelSlot->m_coinCurrent = game->m_coin;
}

/// Tells the player if a game waits for their return. A double-up doesn't wait if they have too few chips to come back:
/// the server pays its bet back. Other games wait even then, and so do free games, which go on by themselves when the
/// player is back.
void ZQVSlotTemplate::leaving() {
    // This is a game's type id, or 0 if none waits or there is no machine. Free games are asked
    // about only at 0. Without a machine both branches give false, so m_slot is not used below.
    const std::int32_t game = m_slot ? m_slot->waitingGame() : 0;
    const bool isPaidBack = ZQMSlotModel::isGambleID(game) && !ZQSCategory::isFare();
    if (game ? !isPaidBack : m_slot && m_slot->hasFreeGames()) ResumeHint::showFor(m_slot->m_modelSlot->handle());
}

bool ZQVSlotTemplate::closeSheet() {
    return m_slot && m_slot->closeSheet();
}

void ZQVSlotTemplate::removeMachine() {
    if (!m_slot) return;
    // The coin is read before retire(), while the machine's model is still at hand.
    if (auto* game = dynamic_cast<ZQASlotTemplate*>(m_adapterHelper()))
        game->m_coin = m_slot->m_modelSlot->m_coinCurrent;
    m_slot->retire(true);
    // With m_slot empty a second call does nothing, so leaving the table and then destroying the
    // view is fine.
    m_slot = nullptr;
}

void ZQVSlotTemplate::onDestroy() {
    // The machine goes before the base is torn down, because removeMachine() still needs the
    // adapter.
    removeMachine();
    ZQVGame::onDestroy();
}

}  // namespace ZQ::Game::Slots
