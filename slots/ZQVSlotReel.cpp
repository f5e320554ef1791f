/*
 * One reel of a slot machine: it turns a ring of cells, stops it on the symbols of the result and
 * shows how the cells look in between. Events move the state on, and engineUpdate() does the
 * turning, frame by frame. A spin waits, pulls up a little, runs down, takes in the final symbols,
 * slows, overshoots, springs back and then sends eReelStop. m_slots holds the visible cells first
 * and two spare ones after them, and top_ holds for the same index the distance from the reel's
 * upper edge, growing downwards. Both lists must keep the same length and ring order.
 */
#include "slots/ZQVSlotReel.h"

#include <cmath>

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/World.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotBonusOrGambleResult.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQVSlotSounds.h"
#include "slots/ZQWSlot.h"

namespace ZQ::Slot::Slots {

static const auto declaration = engine::Class<ZQVSlotReel>("ZQ::Slot::Slots::ZQVSlotReel")
                                    .base<ZQVObject>()
                                    .field("m_id", &ZQVSlotReel::m_id)
                                    .field("m_slots", &ZQVSlotReel::m_slots)
                                    .optional("m_slot", &ZQVSlotReel::m_slot)
                                    .field("m_speed", &ZQVSlotReel::m_speed)
                                    .field("m_startDelay", &ZQVSlotReel::m_startDelay)
                                    .field("m_stoppingDelay", &ZQVSlotReel::m_stoppingDelay);

void ZQVSlotReel::onCreate() {
    ZQVObject::onCreate();
    if (!m_slot) m_slot = object().findAbove<ZQWSlot>();
    m_model = m_slot->m_modelSlot;
    if (m_slots.empty()) {  // a reel without cells turns too, since the machine waits for each reel
        engine::Object* cell = engine::Object::make("slot", &object());
        cell->setActive(false);
        m_slots.emplace_back(cell->add<engine::Image>());
    }
    // Taken before the spare cells are added: from here on rows_ is the number of visible cells,
    // and m_slots has two more.
    rows_ = m_slots.size();
    firstPictures();
    for (int spare = 0; spare < 2; ++spare) {
        engine::Object* copy = m_slots.back()->object().clone(&object());
        m_slots.emplace_back(copy->get<engine::Image>());
        m_slots.back()->setSprite(spriteCreate(-1));
        m_slots.back()->setOverrideSprite(spriteCreate(-1));
    }
    // Needs the spare cells to be there, since it gives them a place too. It also sets row_, which
    // all the movement depends on.
    settle();
    eventSign(ZQES::eLinesChange, &ZQVSlotReel::onLinesChange);
    eventSign(ZQES::eSpinStart, &ZQVSlotReel::onSpinStart);
    eventSign(ZQES::eSpinResult, &ZQVSlotReel::onSpinResult);
    eventSign(ZQES::eSpinStop, &ZQVSlotReel::onSpinStop);
    eventSign(ZQES::eAnimActive, &ZQVSlotReel::onAnimActive);
    eventSign(ZQES::eAnimStart, &ZQVSlotReel::onAnimStart);
    eventSign(ZQES::eAnimStop, &ZQVSlotReel::onAnimStop);
    eventSign(ZQES::eAnimPassive, &ZQVSlotReel::onAnimPassive);
    eventSign(ZQES::eShowShadow, &ZQVSlotReel::onShowShadow);
    eventSign(ZQES::eShowExpanding, &ZQVSlotReel::onShowExpanding);
    for (const char* begins : {ZQES::eMatch3InitEnd, ZQES::eGambleStart, ZQES::eBonusStart})
        eventSign(begins, &ZQVSlotReel::onNormal);
    eventSign(ZQES::eBonusEnd, &ZQVSlotReel::onBonusOrGambleEnd);
}

// Images

const std::vector<std::int32_t>& ZQVSlotReel::column() const {
    // Without a result the callers get an empty column. They limit their loops by its size, so
    // they need no check of their own.
    static const std::vector<std::int32_t> none;
    return m_model->result() ? m_model->result()->reel(m_id) : none;
}

std::int32_t ZQVSlotReel::randomSymbol() const {
    const auto* strip = m_model->reel(m_id);
    // A strip with fewer than two symbols has nothing between 1 and symbolCount() - 1 to draw
    // from, so symbol 1 is used.
    return strip && strip->symbolCount() > 1 ? strip->symbol(ZQCommon::getRnd(1, strip->symbolCount() - 1)) : 1;
}

// The sprite is fetched once and kept. A new bet clears it in onSpinStart(), and
// onBonusOrGambleEnd() replaces it.
engine::SpritePtr ZQVSlotReel::spriteExpanding() {
    const std::int32_t symbol = m_model->symbolExpanding();
    if (!m_spriteExpanding && symbol > 0) m_spriteExpanding = m_slot->symbolExpanding(symbol);
    return m_spriteExpanding;
}

engine::SpritePtr ZQVSlotReel::picture(std::int32_t symbol, bool small) {
    // Anything below 1 asks for a random symbol. The draw comes before the test for the expanding
    // symbol, so a random cell gets the expanding picture as well.
    if (symbol < 1) symbol = randomSymbol();
    if (symbol == m_model->symbolExpanding())
        if (const auto expanding = spriteExpanding()) return expanding;
    return small ? m_slot->symbolSmall(symbol) : m_slot->symbol(symbol);
}

void ZQVSlotReel::firstPictures() {
    const auto& shown = column();
    for (std::size_t k = 0; k < rows_; ++k) {
        // The symbol is drawn once and used for both sprites. A row that the result lacks, or that
        // holds 0, gets a random one.
        const std::int32_t symbol = k < shown.size() && shown[k] ? shown[k] : randomSymbol();
        m_slots[k]->setSprite(spriteCreate(symbol));
        m_slots[k]->setOverrideSprite(spriteCreate(symbol));
    }
}

// How cells look

const engine::Color& ZQVSlotReel::normal() const {
    return m_slot->materialSpriteReels();
}

const engine::Color& ZQVSlotReel::tinted() const {
    return m_slot->materialSpriteTint();
}

void ZQVSlotReel::showCell(std::size_t cell, const engine::Color& look) {
    m_slots[cell]->setEnabled(true);
    m_slots[cell]->setColor(look);
}

void ZQVSlotReel::showAll(const engine::Color& look) {
    for (std::size_t k = 0; k < rows_; ++k) showCell(k, look);
}

void ZQVSlotReel::showAt(ZQEvent& e, bool shown) {
    const auto* at = m_model->windowToPair(static_cast<std::int32_t>(e.m_data.as<std::int64_t>(0)));
    // Columns and rows count from 1, so the pair x 2, y 3 means m_slots[2] of reel 2. The other
    // reels get the same event and ignore it, and the upper limit keeps the spare cells out.
    if (at && at->x == m_id && at->y >= 1 && at->y <= static_cast<std::int32_t>(rows_))
        m_slots[static_cast<std::size_t>(at->y - 1)]->setEnabled(shown);
}

/// On a machine that pays all ways, fewer lines mean that only the middle row of the last reels counts. Their other
/// cells are tinted.
void ZQVSlotReel::makeTintIfLinesAll() {
    const std::int32_t lines = m_model->linesCurrent();
    if (!m_model->isLinesAll() || lines > 243) return;
    // With three rows, each whole reel multiplies the ways by 3. At 27 lines reels 1 to 3 count
    // whole, and from reel 4 on only the cell at rows_ / 2 does, which is index 1 of 3. At 243
    // five reels are whole.
    const std::int32_t whole = lines <= 3 ? 1 : lines <= 9 ? 2 : lines <= 27 ? 3 : lines <= 81 ? 4 : 5;
    for (std::size_t k = 0; k < rows_; ++k) showCell(k, m_id <= whole || k == rows_ / 2 ? normal() : tinted());
}

void ZQVSlotReel::onAnimActive(ZQEvent&) {
    // The general look goes first, because makeTintIfLinesAll() then sets some or all cells its
    // own way. The other way round its tint would be lost.
    showAll(tinted());
    makeTintIfLinesAll();
}

void ZQVSlotReel::onAnimPassive(ZQEvent&) {
    showAll(normal());
    makeTintIfLinesAll();
}

void ZQVSlotReel::onShowShadow(ZQEvent& e) {
    const auto symbol = static_cast<std::int32_t>(e.m_data.as<std::int64_t>(0));
    const auto& shown = column();
    for (std::size_t k = 0; k < std::min(rows_, shown.size()); ++k) {
        // The event's symbol gets its expanding picture and the others their shadow. A cell
        // without such a picture keeps its image and is tinted instead.
        const auto picture = shown[k] == symbol ? m_slot->symbolExpanding(symbol) : m_slot->symbolShadow(shown[k]);
        showCell(k, picture ? normal() : tinted());
        if (!picture) continue;
        m_slots[k]->setSprite(picture);
        m_slots[k]->setOverrideSprite(picture);
    }
}

void ZQVSlotReel::onShowExpanding(ZQEvent& e) {
    // All reels hear the event, and its number names the one that is meant.
    if (e.m_data.as<std::int64_t>(0) != m_id) return;
    expanded_ = 0;
    callLater(&ZQVSlotReel::expand, 0.4f);
}

/// Expands row by row, by delayed calls, which go on while another scene covers the machine.
void ZQVSlotReel::expand() {
    // Rows that already show the symbol are passed over without a delay. If the column is 5, 7, 5
    // and 5 expands, the first call covers the middle row, and the second finds nothing left and
    // ends the chain.
    const auto& shown = column();
    while (expanded_ < std::min(rows_, shown.size()) && shown[expanded_] == m_model->symbolExpanding()) ++expanded_;
    if (expanded_ >= rows_) return;
    addToExpanding(expanded_++);
    callLater(&ZQVSlotReel::expand, 0.3f);
}

void ZQVSlotReel::addToExpanding(std::size_t row) {
    const auto picture = m_slot->symbolExpanding(m_model->symbolExpanding());
    showCell(row, normal());
    m_slots[row]->setSprite(picture);
    m_slots[row]->setOverrideSprite(picture);
    m_slot->m_sounds->playExpanding();
}

void ZQVSlotReel::onBonusOrGambleEnd(ZQEvent& e) {
    const auto* result = e.m_data.as<ZQMSlotBonusOrGambleResult>();
    const std::int32_t symbol = m_model->symbolExpanding();
    // Assigned directly, because spriteExpanding() would keep a sprite it already has.
    if (result && result->id() == ZQMSlotModel::BONUS_TYPE_EXPANDING && symbol > 0)
        m_spriteExpanding = m_slot->symbolExpanding(symbol);
}

// A spin

void ZQVSlotReel::onSpinStart(ZQEvent&) {
    // Signed anew for each spin, since onStopping() unsigns itself.
    eventSign(ZQES::eStopping, &ZQVSlotReel::onStopping);
    // The expanding picture survives from one free round to the next and is dropped only by a bet.
    if (m_model->isActionBet()) m_spriteExpanding = nullptr;
    m_reelStop.clear();
    // Calls left from the last spin would disturb this one: they could change the images of moving
    // cells, or begin or stop the reel at the wrong time.
    cancelCalls(&ZQVSlotReel::spinStopAfterDelay);
    cancelCalls(&ZQVSlotReel::startSpin);
    cancelCalls(&ZQVSlotReel::startStopping);
    cancelCalls(&ZQVSlotReel::expand);
    stops_ = false;
    show();
    showAll(normal());
    m_state = StateSpin::Waitspin;
    // The reels start one after another: with a delay of 0.1, reel 1 starts without delay and reel
    // 3 after 0.2 seconds.
    callLater(&ZQVSlotReel::startSpin, m_startDelay * static_cast<float>(m_id - 1));
}

void ZQVSlotReel::startSpin() {
    showAll(normal());
    if (const auto last = m_model->resultPrev()) {
        const auto& shown = last->reel(m_id);
        for (std::size_t k = 0; k < std::min(rows_, shown.size()); ++k) prepareNext(k, shown[k]);
    }
    m_PreSpinPx = 0;
    m_state = StateSpin::Prespin;
}

/// Shows a moving cell, for which there are smaller and simpler images.
void ZQVSlotReel::prepareNext(std::size_t cell, std::int32_t symbol) {
    // If both sprites are there, the moving image is already waiting behind the override sprite,
    // and taking that one away uncovers it. Otherwise the image is made now.
    if (m_slots[cell]->sprite() && m_slots[cell]->overrideSprite())
        m_slots[cell]->setOverrideSprite(nullptr);
    else
        m_slots[cell]->setSprite(spriteSmallCreate(symbol));
}

void ZQVSlotReel::onStopping(ZQEvent& e) {
    // Only the first eStopping of a spin counts. A second one would schedule another stop.
    eventUnsign(ZQES::eStopping, &ZQVSlotReel::onStopping);
    const bool quick = e.m_data.as<bool>(false);
    // With a delay of 0.4, reel 3 begins to stop after 0.8 seconds, or after 0.4 in a quick stop.
    callLater(&ZQVSlotReel::startStopping, static_cast<float>(m_id - 1) * m_stoppingDelay / (quick ? 2 : 1));
}

void ZQVSlotReel::engineUpdate() {
    if (m_state == StateSpin::None || m_state == StateSpin::Waitspin) return;
    // The flag is taken only while the reel runs down. A stop that comes during the pull upwards
    // stays set until then.
    if (m_state == StateSpin::Basespin && std::exchange(stops_, false)) m_state = StateSpin::Filling;
    float speed = m_speed;
    switch (m_state) {
        case StateSpin::Prespin: speed = m_speed * 0.5f; break;
        case StateSpin::Damping:
            // The speed falls with the way that is left, but not below a third of m_speed or 300,
            // so the reel surely arrives. With speed 1500 and 100 of 400 pixels done it is 1125,
            // and close to the end 500.
            speed = std::max(
                {std::nearbyint(m_speed * (m_dampingLength - m_dampingPx) / m_dampingLength), m_speed / 3, 300.f});
            break;
        case StateSpin::Postspin: speed = std::nearbyint(m_speed * 0.3f); break;
        default: break;
    }
    // Two cells that pass the lower edge in one step would take their symbols in the wrong order, so a step is a row at
    // most.
    const StateSpin state = m_state;
    // When the state changes, the rest of the way is dropped, since it was measured at the old
    // state's speed and may point the other way.
    for (float way = std::nearbyint(engine::world().gameDelta() * speed); way > 0 && m_state == state;) {
        const float step = std::min(way, std::floor(row_));
        way -= step;
        turn(step);
    }
    placeCells();
}

void ZQVSlotReel::turn(float step) {
    const bool up = m_state == StateSpin::Prespin || m_state == StateSpin::Postspin;
    // Without symbols to take in, a reel in this state doesn't move.
    if (m_state == StateSpin::Filling && m_reelStop.empty()) return;
    // For three rows of 100 pixels, end is 300 and back is 500. A cell at 290 that moves 20 passes
    // the edge at 310 and comes in again at -190.
    const float end = row_ * static_cast<float>(rows_), back = row_ * static_cast<float>(rows_ + 2);
    for (std::size_t i = 0; i < m_slots.size(); ++i) {
        top_[i] += up ? -step : step;
        // Cells change places only while running or filling. In the other states top_ may run past
        // the edges, and placeCells() corrects just the drawing.
        if (top_[i] <= end || (m_state != StateSpin::Basespin && m_state != StateSpin::Filling)) continue;
        top_[i] -= back;
        if (m_state == StateSpin::Basespin) {
            wrap(i);
            continue;
        }
        // Symbols are taken from the back, because the first cell to come in ends up lowest. With
        // three of them, fill() gets rows 3, 2 and 1.
        const std::int32_t symbol = m_reelStop.back();
        m_reelStop.pop_back();
        fill(i, symbol, static_cast<std::int32_t>(m_reelStop.size()) + 1);
        if (!m_reelStop.empty()) continue;
        m_indexLast = i;
        // The last symbol belongs on the first row, so its distance above the edge is the way
        // still to go: 190 for a cell at -190. The minimum of 1 keeps engineUpdate() from dividing
        // by zero.
        m_dampingLength = std::max(1.f, -top_[i]);
        m_dampingPx = 0;
        m_state = StateSpin::Damping;
    }
    switch (m_state) {
        case StateSpin::Prespin:
            if ((m_PreSpinPx += step) >= m_preOtkat) m_state = StateSpin::Basespin;
            break;
        case StateSpin::Damping:
            m_dampingPx += step;
            // The first row runs past its place by m_postOtkat before the reel turns back.
            if (top_[m_indexLast] > m_postOtkat) m_state = StateSpin::Postspin;
            break;
        case StateSpin::Postspin:
            if (top_[m_indexLast] >= 0) break;
            m_state = StateSpin::None;
            // Makes the cell on the first row index 0 again, and the two cells before it in the
            // ring become the spares. top_ isn't rotated, since settle() writes it anew and
            // removes the last few pixels of error.
            std::rotate(m_slots.begin(), m_slots.begin() + static_cast<std::ptrdiff_t>(m_indexLast), m_slots.end());
            settle();
            for (std::size_t k = 0; k < std::min(rows_, column().size()); ++k)
                settled(k, column()[k], static_cast<std::int32_t>(k) + 1);
            // Sent last, when the cells and their images are in their final order.
            eventSend(ZQES::eReelStop, m_id);
            break;
        default: break;
    }
}

void ZQVSlotReel::wrap(std::size_t cell) {
    engine::Image& image = *m_slots[cell];
    // A cell switches between its two images each time it passes the edge, so a new one is made
    // only every second time.
    image.setOverrideSprite(image.overrideSprite() ? nullptr : spriteSmallCreate(-1));
}

void ZQVSlotReel::fill(std::size_t cell, std::int32_t symbol, std::int32_t) {
    // The final symbol goes on the override sprite while the cell moves, and settled() sets the
    // sprite behind it once the reel rests.
    m_slots[cell]->setOverrideSprite(spriteCreate(symbol));
}

void ZQVSlotReel::settled(std::size_t cell, std::int32_t symbol, std::int32_t) {
    m_slots[cell]->setSprite(spriteCreate(symbol));
}

/// Puts every visible cell on its row, and the two hidden ones above the first.
void ZQVSlotReel::settle() {
    row_ = transform().height() / static_cast<float>(rows_);
    top_.resize(m_slots.size());
    for (std::size_t k = 0; k < rows_; ++k) top_[k] = row_ * static_cast<float>(k);
    // The first spare lies two rows above the edge and the second one row, so each index is
    // followed by the cell below it. turn() relies on this order.
    top_[rows_] = -2 * row_;
    top_[rows_ + 1] = -row_;
    placeCells();
}

/// Places the cells' images. The strip is a ring: what leaves at one edge comes in at the other, also when the reel
/// springs back.
void ZQVSlotReel::placeCells() {
    const engine::Rect own = transform().rect();
    const float end = row_ * static_cast<float>(rows_), round = end + 2 * row_;
    for (std::size_t i = 0; i < m_slots.size(); ++i) {
        const float height = row_ * static_cast<float>(rowsOf(i));
        float top = top_[i];
        // Only cells one row high are moved round the ring, and top_ itself isn't changed. With
        // rows of 100 and a ring of 500, a cell at -210 is drawn at 290.
        if (height == row_) top += top > end ? -round : top < -2 * row_ ? round : 0;
        engine::Transform& cell = m_slots[i]->transform();
        cell.setSize({own.width, height});
        // The position is the cell's centre and counts upwards, while top_ counts downwards, hence
        // the subtraction.
        cell.setPosition({own.center().x, own.top() - top - height / 2, 0});
    }
}

void ZQVSlotReel::engineResized() {
    // Before the first settle() there is no row height to scale from, and the division below would
    // fail.
    if (!isCreate() || row_ <= 0) return;
    const float height = transform().height() / static_cast<float>(rows_);
    // Scaling each distance keeps a turning reel at the same point: when a row grows from 100 to
    // 150, a cell at 250 goes to 375.
    for (float& top : top_) top *= height / row_;
    row_ = height;
    placeCells();
}

/// The reels rest now. Prepares the images of the next spin behind the visible ones.
void ZQVSlotReel::spinStopAfterDelay() {
    if (!m_model->result()) return;
    const auto& shown = column();
    // Only the sprite behind is changed, so the resting picture stays. In the next spin
    // prepareNext() just has to uncover it.
    for (std::size_t k = 0; k < std::min(rows_, shown.size()); ++k) m_slots[k]->setSprite(spriteSmallCreate(shown[k]));
    for (std::size_t spare = rows_; spare < m_slots.size(); ++spare) {
        m_slots[spare]->setSprite(spriteSmallCreate(-1));
        m_slots[spare]->setOverrideSprite(spriteSmallCreate(-1));
    }
    makeTintIfLinesAll();
}

}  // namespace ZQ::Slot::Slots
