/*
 * Handles one betting place of the felt: touches become bets or removals in the model, and the
 * model's events come back as chips and lights. A touch never changes the chip stack directly; the
 * stack follows when an event shows that the model's amount differs. Lights are counted, because
 * places overlap and several can light the same number at once. When the wheel stops, each place
 * decides by its own cells whether its chips are multiplied or go to the casino.
 */
#include "games/roulette/ZQVRouletteBetSpace.h"

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Parts.h"
#include "games/roulette/AudioManager.h"
#include "games/roulette/CameraManager.h"
#include "games/roulette/ChipStack.h"
#include "games/roulette/ZQER.h"
#include "games/roulette/ZQMRoulette.h"
#include "games/roulette/ZQVRoulette.h"

namespace ZQ::Game::Roulette::Content {

static const auto declaration = engine::Class<ZQVRouletteBetSpace>("ZQ::Game::Roulette::Content::ZQVRouletteBetSpace")
                                    .base<ZQVRoulettePiece>()
                                    .field("m_id", &ZQVRouletteBetSpace::m_id)
                                    .field("m_light", &ZQVRouletteBetSpace::m_light);

void ZQVRouletteBetSpace::onCreate() {
    ZQVRoulettePiece::onCreate();
    const auto* layout = ZQVRoulettePrefabs::self();
    engine::Object* stack = layout->m_chipStack->object().clone(layout->m_parentTableChips);
    stack->setActive(true);
    // The stack has another parent than this place, so it is pinned to the middle of the place's
    // anchors: 0.2 and 0.4 give 0.3.
    const engine::Vec2 middle = (transform().anchorMin() + transform().anchorMax()) / 2.f;
    stack->transform().setAnchors(middle, middle);
    stack->transform().setAnchoredPosition({0, 0});
    m_chipStack = stack->get<ChipStack>();
    m_chipStack->initStack(*m_model, m_id);
    // Signed after the stack exists, because both handlers use `m_chipStack`.
    eventSign(ZQER::eChips, &ZQVRouletteBetSpace::onChips);
    eventSign(ZQER::eWheelStop, &ZQVRouletteBetSpace::onWheelStop);
}

const ZQMRoulettePosition* ZQVRouletteBetSpace::position() const {
    return m_model ? m_model->m_desc.position(m_id) : nullptr;
}

void ZQVRouletteBetSpace::light(bool on) {
    // If two lit places cover this one, the count is 2; when one goes dark it falls to 1 and the
    // light stays on.
    lights_ += on ? 1 : -1;
    engine::setActive(m_light.get(), lights_ > 0);
}

void ZQVRouletteBetSpace::highlightPosition(bool h) {
    // Repeated calls with the same value must stop here, or the counts in `light` would no longer
    // return to zero.
    if (std::exchange(highlighted_, h) == h) return;
    light(h);
    const auto* position = this->position();
    const auto* layout = ZQVRoulettePrefabs::self();
    // A place for a single number finds itself here too, so it counts 2 when lit and gives both
    // back when it goes dark.
    for (std::size_t i = 0; position && layout && i < position->m_cells.size(); ++i)
        if (auto* cell = layout->space(m_model->m_desc.positionIdForNumber(position->m_cells[i]))) cell->light(h);
}

void ZQVRouletteBetSpace::pointerEnter(engine::PointerEvent& event) {
    if (!m_model || CameraManager::isMoving()) return;
    // A chip lies where the finger came down, and nowhere if that was beside the felt. A sliding finger lights no other
    // place.
    const bool slides = engine::input().pointer() == &event && event.at != event.press;
    if (slides && event.pressed != &object()) return;
    // Lights up only where a touch could do something: where chips can be taken off in removal
    // mode, otherwise while bets can be added.
    if (m_model->m_isDelPosition ? m_model->canDel(m_id) : m_model->canAdd()) highlightPosition(true);
}

void ZQVRouletteBetSpace::pointerDown(engine::PointerEvent&) {
    // While the felt moves, a finger hits another place than the player meant.
    if (!m_model || !m_model->seatMy() || CameraManager::isMoving()) return;
    if (!m_model->m_isDelPosition) return add();
    if (!m_model->canDel(m_id)) return;
    AudioManager::PlayChip();
    m_model->chipsDel(m_id);
}

void ZQVRouletteBetSpace::onChips(ZQEvent&) {
    if (!m_model->isOnShow() && m_chipStack->getValueMy() != m_model->chipsMy(m_id)) m_chipStack->bet();
    const bool busy = m_model->m_chips.isBusy(m_id);
    // Reacts to changes of the busy state alone, so that other chip events don't darken a place
    // under the finger. `pointerExit` reads `busy_` to keep an unconfirmed place lit.
    if (std::exchange(busy_, busy) != busy) highlightPosition(busy);
}

void ZQVRouletteBetSpace::add() {
    const auto* position = this->position();
    if (!position || !m_model->canAdd()) return;
    std::int64_t price = m_model->priceCurrent();
    const std::int64_t mine = m_model->chipsMy(m_id);
    if (price < position->m_min) return say(localizable("roulette.game.limit_min") + " " + money(position->m_min));
    // A coin that goes over the maximum is cut to what still fits. With a maximum of 100 and 80
    // already there, a coin of 50 makes 130, so the limit is shown and 20 is bet. If 100 lie
    // there, nothing is left to add.
    if (mine + price > position->m_max) {
        say(localizable("roulette.game.limit_max") + " " + money(position->m_max));
        price = position->m_max - mine;
        if (price <= 0) return;
    }
    // Tested after the cut, so the player needs money only for the part that is really bet.
    if (!m_model->canPay(price)) return say(localizable("roulette.game.nomoney"));
    AudioManager::PlayChip();
    m_model->chipsAdd(m_id, static_cast<std::int32_t>(price));
}

void ZQVRouletteBetSpace::addStakeForMyPlace() {
    if (m_chipStack->getValueMy() != m_model->chipsMy(m_id)) m_chipStack->bet();  // else it lies there already
}

void ZQVRouletteBetSpace::addStakeForOtherPlace() {
    if (m_model->isOnShow()) return;  // a bet of the next round appears once the last one has been shown
    AudioManager::PlayChip();
    m_chipStack->bet();
}

void ZQVRouletteBetSpace::onWheelStop(ZQEvent&) {
    flightOfChips(m_model->m_numberLastOnRoulette);
}

std::int64_t ZQVRouletteBetSpace::flightOfChips(std::int32_t numberOnRoulette) {
    const auto* position = this->position();
    if (!position || !m_chipStack) return 0;
    // The factor is 36 shared among the covered numbers: 36 for one, 18 for two, 2 for eighteen. A
    // place that covers the number has at least one cell, so the divisor is never zero. The second
    // argument numbers the winning places in the order in which they are handled.
    if (position->covers(numberOnRoulette))
        return m_chipStack->multiplyAndWinToPlayers(36 / static_cast<std::int32_t>(position->m_cells.size()),
                                                    m_countWinStack++);
    m_chipStack->flyToCasino();
    return 0;
}

}  // namespace ZQ::Game::Roulette::Content
