/*
 * Draws the chips on one place as one layer per seat, built from the model's stakes, and sends the
 * layers off after a spin. Between spins redraw() rebuilds them from the model. A win runs through
 * timed calls: multiplyAndWinToPlayers() stores the multiplier, multiplyStakes() rebuilds the pile
 * with it, then flyToMy() and flyToOther() start the flights. fly() and landed() keep the number
 * of layers under way in flying_, and redraw() does nothing until it is 0 again. initStack() has
 * to come first, since it sets the model and sizes layers_.
 */
#include "games/roulette/ChipStack.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "game/table/ZQVGamePlace.h"
#include "games/roulette/AudioManager.h"
#include "games/roulette/ZQER.h"
#include "games/roulette/ZQMRoulette.h"
#include "games/roulette/ZQMRouletteConvention.h"
#include "games/roulette/ZQVRoulette.h"
#include "ui/EntranceAnimation.h"
#include "ui/ZQVTweens.h"

namespace ZQ::Game::Roulette::Content {

static const auto declaration = engine::Class<ChipStack>("ZQ::Game::Roulette::Content::ChipStack").base<ZQVObject>();

void ChipStack::initStack(ZQMRoulette& model, std::int32_t posId) {
    m_model = &model;
    m_posId = posId;
    const auto rules = std::dynamic_pointer_cast<ZQMRouletteConvention>(model.m_convention);
    hideBet_ = rules && rules->m_hideBet > 0;
    layers_.resize(ZQMRoulette::seatCount);
    setValueAll(1);
    eventSign(ZQER::eStakeDel, &ChipStack::onStakesDel);
    eventSign(ZQER::eStakesDelAll, &ChipStack::onStakesDelAll);
    eventSign(ZQER::eShowWinEnd, &ChipStack::onShowWinEnd);
}

// Ids count from 1, layers from 0. Without a seat the result is layers_.size(), which matches no
// layer, so callers test for it before they index.
std::size_t ChipStack::seatMy() const {
    const auto my = m_model->seatMy();
    return my ? static_cast<std::size_t>(my->m_id() - 1) : layers_.size();
}

// The layer keeps its view, so the next chip() reuses it.
void ChipStack::clear(Layer& layer) {
    for (const auto& chip : layer.chips)
        if (chip) chip->destroy();
    layer.chips.clear();
    layer.units = 0;
}

void ChipStack::clear() {
    for (Layer& layer : layers_) clear(layer);
    m_valueMy = 0;
}

/// Adds a chip to a layer. Layers get their view with the first chip, since few places have any.
void ChipStack::chip(Layer& layer, const engine::Object* prefab, std::int64_t units, bool told) {
    if (!prefab) return;
    if (!layer.view) layer.view = CreateChildrenGameObject(&object())->add<ZQVObject>();
    engine::Object* chip = prefab->clone(&layer.view->object());
    chip->setActive(true);
    const engine::Vec2 cell = ZQVRoulettePrefabs::self()->cell();
    // Fits the chip into the cell: in one of 60 by 50 the limits are 43.5 and 36, so it becomes 36
    // high and 33.84 wide.
    const float height = std::min(cell.y * 0.87f, cell.x * 0.6f);
    chip->transform().setSize({height * 0.94f, height});
    if (auto* text = chip->find<engine::Text>())
        text->setText(told ? ZQCommon::moneyFormattedPokerShort(m_model->money(units) / 100) : "");
    layer.chips.emplace_back(chip);
    // The whole layer's units, not this chip's, so they are set and not added. bet() compares them
    // to see whose stake has grown.
    layer.units = units;
}

/// Puts the player's own chips on top.
void ChipStack::restack() {
    // Runs on through all layers: after two chips at 0 and 9, the next layer starts at 18.
    float height = 0;
    const auto lay = [&](Layer& layer) {
        for (const auto& chip : layer.chips) {
            if (!chip) continue;
            chip->transform().setPosition({0, height, 0});
            height += 9;
        }
        if (layer.view) layer.view->bringToFront();
    };
    const std::size_t my = seatMy();
    for (std::size_t seat = 0; seat < layers_.size(); ++seat)
        if (seat != my) lay(layers_[seat]);
    if (my < layers_.size()) lay(layers_[my]);
}

void ChipStack::setValueOther(std::int32_t multi) {
    const auto* layout = ZQVRoulettePrefabs::self();
    const auto stakes = m_model->stakes(m_posId);
    for (std::size_t seat = 0; seat < layers_.size(); ++seat) {
        if (seat == seatMy()) continue;
        clear(layers_[seat]);
        // Widened first, so that the product is computed in 64 bits.
        const std::int64_t units = std::int64_t{multi} * stakes[seat];
        if (units == 0 || seat >= layout->m_chipOtherPrefabs.size()) continue;
        // A multiplier below 9 gives as many chips, any higher one gives 10. Each shows the full
        // sum: at 36 there are 10 chips, all with 36 times the stake.
        for (std::int32_t i = 0; i < (multi < 9 ? multi : 10); ++i)
            chip(layers_[seat], layout->m_chipOtherPrefabs[seat], units, !hideBet_);
    }
    restack();
}

void ChipStack::setValueMy(std::int32_t multi) {
    // Set before the seat is checked, so getValueMy() is up to date even if no pile can be drawn.
    m_valueMy = multi * (m_model->isOnShow() ? m_model->stakesMy(m_posId) : m_model->chipsMy(m_posId));
    if (seatMy() >= layers_.size()) return;
    Layer& layer = layers_[seatMy()];
    clear(layer);
    const auto& prefabs = ZQVRoulettePrefabs::self()->m_chipPrefabs;
    constexpr std::size_t highest = 50;  // chips in a pile, whatever the server sends
    std::int64_t rest = m_valueMy;
    // Takes the dearest coin as often as it fits, then the next: with coins of 1, 5 and 25, a
    // value of 36 becomes 25, 5, 5, 1. A price below 1 is skipped, since it would never use up the
    // rest.
    for (std::size_t coin = prefabs.size(); coin > 0 && rest > 0 && layer.chips.size() < highest;) {
        const auto* worth = m_model->m_desc.coin(static_cast<std::int32_t>(coin));
        if (!worth || worth->m_price < 1 || worth->m_price > rest) {
            --coin;
            continue;
        }
        rest -= worth->m_price;
        chip(layer, prefabs[coin - 1], m_valueMy, true);
    }
    // Reached if the coins can't make up the value, or if the pile is full before they do. The
    // chips laid so far stay.
    if (rest > 0) logErr("Impossible value");
    restack();
}

void ChipStack::setValueAll(std::int32_t multi) {
    setValueOther(multi);
    setValueMy(multi);
}

void ChipStack::redraw() {
    if (flying_ > 0 || !m_model || m_model->isOnShow()) return;
    // fly() moves the views and not the chips, so the views go back to the place's origin.
    for (Layer& layer : layers_)
        if (layer.view) layer.view->transform().setPosition({0, 0, 0});
    setValueAll(1);
}

void ChipStack::bet() {
    // The copy keeps the old units for comparison. If redraw() does nothing, they are equal and no
    // chip drops. A layer whose units have grown holds at least one chip, so back() exists.
    const Layers before = layers_;
    redraw();
    for (std::size_t seat = 0; seat < layers_.size(); ++seat)
        if (layers_[seat].units > before[seat].units) EntranceAnimation::popIn(*layers_[seat].chips.back(), 1.7f);
}

void ChipStack::onStakesDel(ZQEvent& e) {
    if (e.m_data.as<std::int64_t>(0) == m_posId) redraw();
}

void ChipStack::placeMaker() {
    destroyMarker();
    const auto* layout = ZQVRoulettePrefabs::self();
    if (!layout || !layout->m_marker) return;
    m_marker = layout->m_marker->clone(&object());
    m_marker->setActive(true);
    m_marker->transform().setSize(layout->cell());
    callLater(&ChipStack::destroyMarker, 8);
}

// Does nothing without a marker, so placeMaker() and its timer can both call it.
void ChipStack::destroyMarker() {
    if (m_marker) m_marker->destroy();
    m_marker = nullptr;
}

// The end of a spin.

void ChipStack::fly(Layer& layer, engine::Vec2 to, float duration, float delay) {
    // A layer with nothing to show isn't counted, because no landing would take it off flying_
    // again.
    if (!layer.view || layer.chips.empty()) return;
    // The layer must be an element of layers_. The callback keeps its index, and a weak reference
    // to the stack, which may be gone when the move ends.
    const auto at = static_cast<std::size_t>(&layer - layers_.data());
    ++flying_;
    layer.view->onMoveEnd = [self = engine::WeakRef<ChipStack>(this), at](ZQVObject&) {
        if (self) self->landed(at);
    };
    // The view is a child of this object, so the target in the world is converted to local
    // coordinates.
    const engine::Vec3 there = object().transform().localPoint(engine::Vec3(to, 0));
    layer.view->moveTo(there.x, there.y, duration, delay, ZQVTweenMethod::EaseInOut);
}

void ChipStack::landed(std::size_t layer) {
    clear(layers_[layer]);
    layers_[layer].view->transform().setPosition({0, 0, 0});
    // Counted down before redraw(), which would otherwise refuse even after the last landing. With
    // three layers under way, the first two landings only clear their own layer.
    --flying_;
    redraw();
}

std::int64_t ChipStack::multiplyAndWinToPlayers(std::int32_t multiplier, std::int32_t index) {
    m_multiplier = multiplier;
    m_indexWin = index;
    const std::int64_t all = m_model->stakesMy(m_posId) + m_model->stakesOther(m_posId);
    // An empty place starts no timer. Otherwise the own pile leaves after 1.5 + 0.6 = 2.1, the
    // others' after 2.3 plus a delay of 0.1.
    if (all > 0) callLater(&ChipStack::multiplyStakes, 1.5f);
    return all;
}

void ChipStack::multiplyStakes() {
    // Checked again, since stakes and state may have changed during the wait. While the show is
    // on, setValueMy() counts stakesMy().
    if (m_model->stakesMy(m_posId) + m_model->stakesOther(m_posId) == 0 || !m_model->isOnShow()) return;
    setValueAll(m_multiplier);
    AudioManager::PlayCollect();
    callLater(&ChipStack::flyToMy, 0.6f);
    callLater(&ChipStack::flyToOther, 0.8f);
}

/// The directions keep several winning piles from landing on each other.
void ChipStack::flyToMy() {
    static constexpr engine::Vec2 directions[] = {{-1, -1}, {1, 1}, {1, -1}, {-1, 1}};
    const auto* layout = ZQVRoulettePrefabs::self();
    if (seatMy() >= layers_.size() || !layout || !layout->m_placerMy) return;
    // Four directions at two distances give eight targets: index 1 lands at (20, 20) from the
    // placer, index 5 at (40, 40). From 8 on they repeat. The index must not be negative.
    const float distance = m_indexWin < 4 ? 20 : 40;
    fly(layers_[seatMy()],
        engine::Vec2(layout->m_placerMy->transform().worldPosition()) + directions[m_indexWin % 4] * distance, 1.3f, 0);
}

void ChipStack::flyToOther() {
    const auto* table = object().findAbove<ZQVRoulette>();
    for (std::size_t seat = 0; table && seat < layers_.size(); ++seat) {
        if (seat == seatMy()) continue;
        // Places are keyed by seat id, which counts from 1. A seat without a place has no target,
        // so its chips just vanish.
        const auto place = table->m_places.find(static_cast<std::int32_t>(seat + 1));
        if (place == table->m_places.end() || !place->second) {
            clear(layers_[seat]);
            continue;
        }
        const engine::Vec2 scatter(ZQCommon::getRnd(-15, 15), ZQCommon::getRnd(-30, 30));
        fly(layers_[seat], engine::Vec2(place->second->object().transform().worldPosition()) + scatter, 1.2f, 0.1f);
    }
}

void ChipStack::flyToCasino() {
    const auto* layout = ZQVRoulettePrefabs::self();
    if (!layout || !layout->m_chipsCasino) return;
    // Drawn once for all layers, so that the pile stays together on its way.
    const engine::Vec2 scatter(ZQCommon::getRnd(-15, 15), ZQCommon::getRnd(-15, 15));
    for (Layer& layer : layers_)
        fly(layer, engine::Vec2(layout->m_chipsCasino->transform().worldPosition()) + scatter, 1, 0.1f);
}

}  // namespace ZQ::Game::Roulette::Content
