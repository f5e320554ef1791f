/*
 * Runs the roulette table on screen: it sets up the layout and its pieces on entry, passes stake
 * and wheel events to the bet spaces, and undoes its global settings on leaving. Events carry a
 * place's id, which the shared layout object turns into a bet space. Time scale, frame rate and
 * cutouts belong to the whole client, so they are switched in one function that remembers the
 * lobby's values. Entry has to publish the layout before it creates the pieces, and leaving has to
 * unsign the handlers before the model is dropped.
 */
#include "games/roulette/ZQVRoulette.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/ZQData.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/World.h"
#include "game/table/TableTip.h"
#include "games/roulette/AudioManager.h"
#include "games/roulette/ChipStack.h"
#include "games/roulette/Felt.h"
#include "games/roulette/Wheel.h"
#include "games/roulette/ZQER.h"
#include "games/roulette/ZQMRoulette.h"
#include "games/roulette/ZQRouletteCommonModule.h"
#include "games/roulette/ZQVRouletteBetSpace.h"
#include "ui/Errors.h"

namespace ZQ::Game::Roulette {

using namespace Content;

static const auto declaration = engine::Class<ZQVRoulette>("ZQ::Game::Roulette::ZQVRoulette").base<ZQVGame>();
static const auto prefabs = engine::Class<ZQVRoulettePrefabs>("ZQ::Game::Roulette::ZQVRoulettePrefabs")
                                .base<ZQVObject>()
                                .field("m_chipStack", &ZQVRoulettePrefabs::m_chipStack)
                                .field("m_parentTableChips", &ZQVRoulettePrefabs::m_parentTableChips)
                                .field("m_chipsCasino", &ZQVRoulettePrefabs::m_chipsCasino)
                                .field("m_placerMy", &ZQVRoulettePrefabs::m_placerMy)
                                .field("m_marker", &ZQVRoulettePrefabs::m_marker)
                                .field("m_number6", &ZQVRoulettePrefabs::m_number6)
                                .field("m_chipPrefabs", &ZQVRoulettePrefabs::m_chipPrefabs)
                                .field("m_chipOtherPrefabs", &ZQVRoulettePrefabs::m_chipOtherPrefabs)
                                .field("m_resultText", &ZQVRoulettePrefabs::m_resultText)
                                .field("m_redHistoryText", &ZQVRoulettePrefabs::m_redHistoryText)
                                .field("m_blackHistoryText", &ZQVRoulettePrefabs::m_blackHistoryText)
                                .field("m_zeroHistoryText", &ZQVRoulettePrefabs::m_zeroHistoryText);

void ZQVRoulettePrefabs::take() {
    m_this = this;
    // The map is filled from the scene, so `space()` finds a place only after this has run. If two
    // spaces share an id, the later one replaces the earlier.
    for (auto* space : object().findAll<ZQVRouletteBetSpace>()) m_spaces[space->m_id] = space;
}

ZQVRouletteBetSpace* ZQVRoulettePrefabs::space(std::int32_t id) const {
    const auto found = m_spaces.find(id);
    return found == m_spaces.end() ? nullptr : found->second.get();
}

void ZQVRoulette::tableTime(bool on) {
    // Only a real change gets through. A second "on" would save 3 and 30 as the lobby's values,
    // and a second "off" could overwrite what has been set since. A covered table can't switch on,
    // but it can still switch off.
    if (tableTime_ == on || (on && covered_)) return;
    tableTime_ = on;
    if (m_roulette) m_roulette->m_isInView = on;
    auto& world = engine::world();
    if (on) {
        lobbyTimeScale_ = world.timeScale();
        lobbyFrameRate_ = world.frameRate();
    }
    world.setTimeScale(on ? 3 : lobbyTimeScale_);
    world.setFrameRate(on ? 30 : lobbyFrameRate_);
    on ? ZQVRoot::hideCutouts() : ZQVRoot::showCutouts();
}

void ZQVRoulette::onEnter() {
    // Set before `tableTime`, which tells the model whether it is in view.
    m_roulette = dynamic_cast<ZQMRoulette*>(m_model().get());
    if (!m_roulette || !m_window) return;
    tableTime(true);
    // Under a scene that covers the table, objects don't awake by themselves.
    m_window->find<ZQVRoulettePrefabs>()->take();
    // This comes after `take()`, because a bet space's `onCreate` follows `self()` to the template
    // of its chip stack.
    for (auto* piece : m_window->findAll<TablePiece>()) piece->create(m_roulette);
    m_window->find<Felt>()->stack();
    lightUp();
    if (!covered_) eventSend(ZQER::eBalanceGameStart);
    eventSign(ZQER::eStakeAddMy, &ZQVRoulette::onStakeAddMy);
    eventSign(ZQER::eStakeAddOther, &ZQVRoulette::onStakeAddOther);
    eventSign(ZQER::eWheelStop, &ZQVRoulette::onWheelStop);
}

void ZQVRoulette::lightUp() {
    const auto* module = ZQRouletteCommonModule::current();
    if (!module) return;
    const bool desk = ZQApplication::app()->isPc();
    // A lamp without a template, or whose place the window lacks, is left out and the others are
    // still added.
    const auto light = [this](const engine::Template<engine::Image>& lamp, const char* over, float intensity) {
        engine::Object* place = m_window->find(over);
        if (!lamp || !place) return;
        auto* beam = lamp.object()->clone(place)->get<engine::Image>();
        beam->setAlpha(intensity);
        beam->object().toBack();
    };
    light(module->m_directionLight, "Scene", desk ? 0.4f : 0.7f);
    light(module->m_wheelLight, "Wheel", 0.6f);
    light(module->m_chipSelectorLight, "Coins", desk ? 0.6f : 0.8f);
}

void ZQVRoulette::onEnterAsWatcher() {
    onEnter();
    // `onEnter` gives up without a window, so the window is tested again here.
    if (auto* info = m_window ? m_window->find<ZQVRouletteInfo>() : nullptr) info->clearAndHide();
}

void ZQVRoulette::onShowGame() {
    if (!m_roulette) return;
    // This also makes up for an entry under a covering scene, when `onEnter` could not switch the
    // table's time on.
    tableTime(true);
    if (auto* wheel = m_window ? m_window->find<Wheel>() : nullptr) wheel->catchUp();
}

void ZQVRoulette::onHideGame() {
    tableTime(false);
}

void ZQVRoulette::onDestroy() {
    // Comes before the test of the model, so that the lobby gets its time scale and frame rate
    // back even if there is no model, and while `m_roulette` can still be told that it is out of
    // view.
    tableTime(false);
    if (!m_roulette) return;
    eventSend(ZQER::eBalanceGameEnd);
    eventUnsign(ZQER::eStakeAddMy, &ZQVRoulette::onStakeAddMy);
    eventUnsign(ZQER::eStakeAddOther, &ZQVRoulette::onStakeAddOther);
    eventUnsign(ZQER::eWheelStop, &ZQVRoulette::onWheelStop);
    // Dropped last, since `onWheelStop` reads it without a test. The null also ends a repeated
    // call at the test above, so that one entry sends `eBalanceGameEnd` only once.
    m_roulette = nullptr;
}

ZQVRouletteBetSpace* ZQVRoulette::spaceOf(const ZQEvent& e) const {
    const auto* layout = ZQVRoulettePrefabs::self();
    // Null if there is no layout or it lacks the id; the stake handlers then do nothing.
    return layout ? layout->space(static_cast<std::int32_t>(e.m_data.as<std::int64_t>(0))) : nullptr;
}

void ZQVRoulette::onStakeAddMy(ZQEvent& e) {
    if (auto* space = spaceOf(e)) space->addStakeForMyPlace();
}
void ZQVRoulette::onStakeAddOther(ZQEvent& e) {
    if (auto* space = spaceOf(e)) space->addStakeForOtherPlace();
}

void ZQVRoulette::onWheelStop(ZQEvent&) {
    const auto* layout = ZQVRoulettePrefabs::self();
    // The marker goes to the place that covers the winning number alone, not to wider places such
    // as a colour. If no place does, the id is 1.
    const std::int32_t id = m_roulette->m_desc.positionIdForNumber(m_roulette->m_numberLastOnRoulette);
    if (auto* space = layout ? layout->space(id) : nullptr; space && space->m_chipStack)
        space->m_chipStack->placeMaker();
}

bool ZQVRoulette::closeSheet() {
    auto* limits = m_window ? m_window->find<ZQVRouletteMinMaxTable>() : nullptr;
    // A limits table that is missing or inactive counts as closed, and false tells the caller that
    // there was nothing to close.
    if (!limits || !limits->object().active()) return false;
    limits->onClick();
    return true;
}

void ZQVRoulette::refused(std::int64_t error, const ZQDataPtr& turn) {
    constexpr std::int64_t tooPoor = ZQError::errorGameNotEnoughMoney, notNow = ZQError::errorGameNotYourTurn;
    // Every error but "not your turn" is shown, lack of money with a text of its own. "Not your
    // turn" is shown just for a refused "add" while the model is still open; for other turns it is
    // dropped silently.
    if (error != notNow)
        TableTip::showText(*this, error == tooPoor ? localizable("roulette.game.nomoney") : errorText(error));
    // The table already shows that no more bets are taken.
    else if (m_roulette && m_roulette->isOpen() && turn && turn->attr("action") == "add")
        TableTip::showText(*this, localizable("roulette.game.refused"));
}

}  // namespace ZQ::Game::Roulette
