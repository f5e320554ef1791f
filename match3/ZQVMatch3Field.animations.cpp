/*
 * Turns the model's events into a queue of animations and plays them on the field's pieces. The
 * model has finished its calculation when these steps run, so they work from the boards stored in
 * each result, not from the model's current one. Steps of varying length are queued with the name
 * of an event that the animation sends when it is over; others are followed by a fixed pause. Each
 * level shows its combinations, then the falls, and the turn's end is queued last.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/ZQEvent.h"
#include "engine/Animator.h"
#include "engine/Graphic.h"
#include "engine/Parts.h"
#include "game/table/ZQVAnimHandler.h"
#include "match3/Match3Window.h"
#include "match3/ZQVMatch3Field.h"
#include "match3/ZQVMatch3Sounds.h"
#include "ui/ZQVTweenBase.h"

namespace ZQ::Match3 {

namespace {

// Makes the end event of one combination or level distinct: number 3 appends "3", so the end of
// one line is not taken for that of another.
std::string numbered(const std::string& event, std::int32_t number) {
    return event + std::to_string(number);
}

}  // namespace

// Events of the model.

void ZQVMatch3Field::onModelSwap(ZQEvent& e) {
    // Removing a single cell with a booster involves no second piece, so there is no swap to show.
    if (!m_model->m_isCellDel) m_animHandler->add([this] { animSwap(); }, m_model->events().eSwapEnd);
    animCombsAdd(e.m_data.share<ZQMMatch3CascadeResult>());
}

void ZQVMatch3Field::onModelCascadeResultFirst(ZQEvent& e) {
    // The combinations of the first level were queued by onModelSwap(), before the filled board
    // was known. Queueing them here too would show them and count their points twice.
    animFallsAdd(e.m_data.share<ZQMMatch3CascadeResult>());
}

void ZQVMatch3Field::onModelCascadeResult(ZQEvent& e) {
    animCombsAdd(e.m_data.share<ZQMMatch3CascadeResult>());
    animFallsAdd(e.m_data.share<ZQMMatch3CascadeResult>());
}

void ZQVMatch3Field::onModelTurnEnd(ZQEvent&) {
    // Queued rather than run now, since the falls and combinations before it have yet to play.
    m_animHandler->add([this] { animTurnEnd(); });
}

void ZQVMatch3Field::animCombsAdd(const ResultPtr& result) {
    const ZQEM& events = m_model->events();
    // The lambda holds a share of the result, which keeps its boards and combinations alive until
    // the step runs.
    m_animHandler->add([this, result] { eventSend(m_model->events().eAnimCascadeStart, result); });
    if (result->m_level > 1) m_animHandler->pause(200);
    // Lightnings come first, then runs, lines and bombs, whatever their order in the list.
    for (const auto& comb : result->m_combs)
        if (comb->m_type == ZQMMatch3Combination::LIGHTNING) {
            m_animHandler->add([this, comb] { animCombLightning(comb); }, events.eAnimLightningEnd);
            pointsAdd(*comb);
        }
    for (const auto& comb : result->m_combs)
        if (comb->isType1()) {
            // Runs send no end event of their own, so a fixed pause gives them time.
            m_animHandler->add([this, comb] { animCombType1(comb); });
            m_animHandler->pause(400);
            pointsAdd(*comb);
        }
    for (const auto& comb : result->m_combs)
        if (comb->isTypeLine()) {
            m_animHandler->add([this, comb] { animCombLine(comb); }, numbered(events.eAnimLineEnd, comb->m_id));
            pointsAdd(*comb);
        }
    for (const auto& comb : result->m_combs)
        if (comb->m_type == ZQMMatch3Combination::BOMB) {
            m_animHandler->add([this, comb] { animCombBomb(comb); }, numbered(events.eAnimExplosionEnd, comb->m_id));
            pointsAdd(*comb);
        }
}

void ZQVMatch3Field::animFallsAdd(const ResultPtr& result) {
    m_animHandler->add([this, result] { animFalls(result); },
                       numbered(m_model->events().eAnimCascadeFallEnd, result->m_level));
}

/// Counts the points of a queued combination. When they reach what the player needs, the queue pauses so that this can
/// be seen.
void ZQVMatch3Field::pointsAdd(const ZQMMatch3Combination& comb) {
    // The points are counted while steps are queued, ahead of what is on screen. With 40 so far,
    // 50 needed, a price of 0.5 and a score of 30, the sum goes from 40 to 55 and the pause is
    // added. Later combinations start above 50 and add none.
    const double before = m_points, needed = m_model->pointsToWin();
    m_points += m_model->m_price * comb.score();
    if (needed > 0 && before < needed && m_points >= needed) m_animHandler->pause(1800);
}

// Combinations that go off.

void ZQVMatch3Field::animCombType1(const Comb& comb) {
    eventSend(m_model->events().eAnimCombStart, comb);
    for (const std::int32_t coord : comb->m_coords) {
        ZQVMatch3Cell* cell = cellAt(coord);
        if (!cell) continue;
        // Comparing the board before with the board after tells whether a piece vanishes, changes
        // in place or makes way for a new one.
        const ZQMMatch3Cell left = comb->m_boardEmptiness->get(coord), before = comb->m_boardStart->get(coord);
        if (left.m_feature && before.m_feature == Freezing) {
            cell->setContent(left);  // the frozen piece changes in place, without vanishing
            continue;
        }
        if (left.m_feature) {
            // A piece with a feature is to stand here afterwards. The old one vanishes first and
            // carries its successor along, and its onDestroy creates that at the same place.
            cell->m_next = left;
            cell->onDestroy = [this](ZQVObject& gone) {
                const auto& old = static_cast<ZQVMatch3Cell&>(gone);
                createAndSetCell(old.m_next, old.m_posX, old.m_posY);
            };
        } else if (before.m_feature && before.m_feature != Freezing && comb->m_type != ZQMMatch3Combination::ONE_CELL) {
            continue;  // its own line or explosion removes it
        }
        cell->disappear();
    }
}

void ZQVMatch3Field::effect(const engine::WeakRef<ZQVMatch3Effect>& part, const char* state, engine::Vec2 place,
                            const Comb& comb, const std::string& end) {
    ZQVMatch3Effect* shown = copyOf(part);
    shown->transform().setPosition({place, 0});
    // The name is put together now, so the listener does not need the combination when the effect
    // ends.
    shown->onDestroy = [this, name = numbered(end, comb->m_id)](ZQVObject&) { eventSend(name); };
    shown->object().setActive(true);
    shown->bringToFront();
    auto* animator = shown->get<engine::Animator>();
    if (animator) animator->play(state);
    // Without a running clip nothing would end the effect, and its end event would not be sent.
    // Destroying it sends the event at once.
    if (!animator || !animator->playing()) shown->destroy();
}

void ZQVMatch3Field::animCombLine(const Comb& comb) {
    eventSend(m_model->events().eAnimCombStart, comb);
    for (const std::int32_t coord : comb->m_coords) {
        ZQVMatch3Cell* cell = cellAt(coord);
        if (!cell) continue;
        const ZQMMatch3Cell left = comb->m_boardEmptiness->get(coord);
        if (left.m_feature && !m_model->m_isInsteadSteps) {
            // On a slow device the piece may still be vanishing. Its onDestroy then creates the next one.
            if (!cell->onDestroy) cell->setContent(left);
        } else if (cell->m_content.m_feature != Bomb && cell->m_content.m_feature != Chest)
            cell->disappear();
    }
    const bool across = comb->m_type == ZQMMatch3Combination::HOR_LINE;
    // The midpoint of two opposite corner cells is the middle of the board, where a line is
    // centred along its length.
    const engine::Vec2 middle = (placeOf(0, 0) + placeOf(width() - 1, height() - 1)) / 2.f;
    // A row has no column and the other way round, so one of the two is -1. It is raised to 0 to
    // give placeOf() a valid cell, and that half of the result goes unused.
    const engine::Vec2 line = placeOf(std::max(0, comb->m_column), std::max(0, comb->m_row));
    effect(across ? m_lineHor : m_lineVert, across ? "hor" : "vert",
           across ? engine::Vec2(middle.x, line.y) : engine::Vec2(line.x, middle.y), comb,
           m_model->events().eAnimLineEnd);
}

void ZQVMatch3Field::animCombBomb(const Comb& comb) {
    eventSend(m_model->events().eAnimCombStart, comb);
    // The first coordinate is the bomb's own, so the order of the list matters here.
    const std::int32_t bomb = comb->m_coords.front();
    for (const std::int32_t coord : comb->m_coords) {
        const std::int32_t feature = comb->m_boardStart->get(coord).m_feature;
        ZQVMatch3Cell* cell = cellAt(coord);
        // The bomb itself goes, but other bombs within reach wait for their own explosions, and
        // chests stay.
        if (cell && (coord == bomb || (feature != Bomb && feature != Chest))) cell->disappear();
    }
    // Coordinates count row by row: on a board 8 wide, 19 is column 3 in row 2.
    effect(m_explosion, "explosion", placeOf(bomb % width(), bomb / width()), comb,
           m_model->events().eAnimExplosionEnd);
}

void ZQVMatch3Field::animCombLightning(const Comb& comb) {
    eventSend(m_model->events().eAnimCombStart, comb);
    // The first coordinate is the lightning's own cell, from which the bullets start.
    ZQVMatch3Cell* from = cellAt(comb->m_coords.front());
    m_cellsNearLightning.clear();
    std::vector<engine::WeakRef<ZQVMatch3Cell>> far;
    for (const std::int32_t coord : comb->m_coords) {
        ZQVMatch3Cell* cell = cellAt(coord);
        if (!from || !cell || cell == from || comb->m_boardStart->get(coord).m_feature == Chest) continue;
        const float distance = std::hypot(static_cast<float>(cell->m_posX - from->m_posX),
                                          static_cast<float>(cell->m_posY - from->m_posY));
        // Pieces up to 2 cells away are near. Of the rest, those beyond 4 go to the front of the
        // list: an offset of (3, 0) is 3 away and goes to the back, (3, 4) is 5 away and goes to
        // the front.
        if (distance <= 2)
            m_cellsNearLightning.emplace_back(cell);
        else
            far.insert(distance > 4 ? far.begin() : far.end(), cell);
    }
    // The queued step is ended by the lightning's end event, so that is sent even when there is no
    // piece to show.
    if (!from) return callLater(&ZQVMatch3Field::lightningEnd, 0.5f);
    from->disappear();
    // Bullets fly to the far pieces first, and from there back to those near the lightning.
    while (m_cellsNearLightning.size() > far.size()) {
        far.push_back(m_cellsNearLightning.back());
        m_cellsNearLightning.pop_back();
    }
    // One for every piece to be hit, not for every bullet, since a bullet may make two flights.
    m_countTweensLightning = static_cast<std::int32_t>(far.size() + m_cellsNearLightning.size());
    if (!m_countTweensLightning) return callLater(&ZQVMatch3Field::lightningEnd, 0.5f);
    for (std::size_t i = 0; i < far.size(); ++i) {
        ZQVMatch3Effect* bullet = copyOf(m_bullet);
        const engine::Vec2 place = placeOf(from->m_posX, from->m_posY);
        bullet->transform().setPosition({place, 0});
        bullet->object().setActive(true);
        bullet->bringToFront();
        // There may be fewer near pieces than far ones; the bullets left over have no second
        // target.
        const engine::WeakRef<ZQVMatch3Cell> next = i < m_cellsNearLightning.size() ? m_cellsNearLightning[i] : nullptr;
        fire(*bullet, *from, *far[i], [this, next, hit = far[i]](ZQVObject& ob) {
            auto& arrived = static_cast<ZQVMatch3Effect&>(ob);
            bulletArrived();
            if (!next || !hit) return arrived.destroy();
            fire(arrived, *hit, *next, [this](ZQVObject& last) {
                bulletArrived();
                static_cast<ZQVMatch3Effect&>(last).destroy();
            });
        });
    }
}

void ZQVMatch3Field::fire(ZQVMatch3Effect& bullet, const ZQVMatch3Cell& from, ZQVMatch3Cell& to, Listener arrived) {
    const auto across = static_cast<float>(to.m_posX - from.m_posX), down = static_cast<float>(to.m_posY - from.m_posY);
    // Rows count downwards but angles turn upwards, hence the minus: a target 3 rows above has
    // `down` = -3 and gives 90 degrees. The time grows with the distance, so bullets keep the same
    // speed.
    const float angle = std::atan2(-down, across), seconds = std::hypot(across, down) * TIME_LIGHTNING_CELL;
    bullet.rotateTo(angle * 180 / std::numbers::pi_v<float>);
    if (auto* animator = bullet.get<engine::Animator>()) {
        animator->setFlag("start", false);
        animator->setFlag("start", true);
    }
    const engine::Vec2 end = placeOf(to.m_posX, to.m_posY);
    bullet.onMoveEnd = std::move(arrived);
    bullet.moveTo(end.x, end.y, seconds, 0.1f, ZQVTweenMethod::Linear);
    // Adds the 0.1 seconds by which the flight is delayed, so that the piece vanishes when the
    // bullet reaches it.
    to.disappear(seconds + 0.1f);
}

void ZQVMatch3Field::bulletArrived() {
    // The last arrival leaves half a second before the lightning counts as over.
    if (--m_countTweensLightning == 0) callLater(&ZQVMatch3Field::lightningEnd, 0.5f);
}

void ZQVMatch3Field::lightningEnd() {
    eventSend(m_model->events().eAnimLightningEnd);
}

// Falling pieces.

void ZQVMatch3Field::fallTo(ZQVMatch3Cell& cell, std::int32_t y, std::int32_t rows, bool isNew) {
    const engine::Vec2 to = placeOf(cell.m_posX, y);
    // Counted up here and down on landing. The piece that brings it back to 0 ends the fall of the
    // whole level.
    ++m_countTweensFall;
    cell.onMoveEnd = [this, isNew](ZQVObject& fallen) {
        auto& landed = static_cast<ZQVMatch3Cell&>(fallen);
        landed.onMoveEnd = nullptr;
        putCell(landed, landed.m_posX, landed.m_posY);
        if (--m_countTweensFall == 0) animFallsEnd(isNew);
    };
    // From 6 rows on, pieces fall faster: 5 rows take 5 times TIME_FALL_CELL, but 6 rows take 4
    // times.
    cell.moveTo(to.x, to.y, TIME_FALL_CELL * static_cast<float>(rows) / (rows < 6 ? 1 : 1.5f), 0,
                ZQVTweenMethod::EaseInOut);
    // The piece is entered at its new place while it is still falling, so that the field already
    // matches the filled board.
    setCell(cell, cell.m_posX, y);
}

void ZQVMatch3Field::animFalls(const ResultPtr& result) {
    m_countTweensFall = 0;
    m_lastResult = result;
    std::int32_t most = 0;
    for (std::int32_t x = 0; x < width(); ++x) {
        std::int32_t holes = 0;
        // Goes from the bottom up, so that a place has been vacated before the piece above is
        // entered there. With rows 5 and 6 empty, the piece in row 4 finds two holes and moves to
        // row 6.
        for (std::int32_t y = height() - 1; y >= 0; --y) {
            if (!result->m_boardEmptiness->occupied(x, y)) {
                ++holes;
            } else if (ZQVMatch3Cell* cell = getCell(x, y); cell && holes) {
                cell->bringToFront();
                fallTo(*cell, y + holes, holes, false);
            }
        }
        // New pieces start stacked above the board: with 3 holes they begin in rows -3, -2 and -1
        // and land in 0, 1 and 2, so each falls 3 rows.
        for (std::int32_t i = 0; i < holes; ++i) {
            ZQVMatch3Cell* cell = createCell(result->m_boardFill->get(x, i), x, i - holes);
            // The piece was created at its starting row above the board; its position must be the
            // row where it will land.
            cell->setPosition(x, i);
            fallTo(*cell, i, holes, true);
        }
        most = std::max(most, holes);
    }
    m_match3->sounds()->play(most < 4 ? &ZQVMatch3Sounds::fall : &ZQVMatch3Sounds::fall_long);
    // Ends the level if no landing does, for instance when nothing has to fall. The time is one
    // row longer than a fall over the full height, so regular landings come first.
    callLater(&ZQVMatch3Field::animFallsTerminate, TIME_FALL_CELL * static_cast<float>(height() + 1));
}

void ZQVMatch3Field::animFallsEnd(bool isNew) {
    // The end event is about to be sent here, so the timer must not send it again.
    cancelCalls(&ZQVMatch3Field::animFallsTerminate);
    if (isNew) m_match3->sounds()->play(&ZQVMatch3Sounds::fall_end);
    eventSend(numbered(m_model->events().eAnimCascadeFallEnd, m_lastResult->m_level));
}

void ZQVMatch3Field::animFallsTerminate() {
    // A piece that lands after this brings the count to -1, not 0, and so does not end the level a
    // second time.
    m_countTweensFall = 0;
    if (m_model && m_lastResult) eventSend(numbered(m_model->events().eAnimCascadeFallEnd, m_lastResult->m_level));
}

void ZQVMatch3Field::fallDownAll() {
    // Reset even if the board is empty, since the next round counts its points from 0.
    m_points = 0;
    if (std::none_of(m_cells.begin(), m_cells.end(), [](const auto& cell) { return cell != nullptr; })) return;
    m_match3->sounds()->play(&ZQVMatch3Sounds::fall_all);
    const float down = cellHeight() * static_cast<float>(height() + 1);
    const Match3Rules& rules = m_model->rules();
    eachCell([&](ZQVMatch3Cell& cell) {
        // A piece that leaves the board must not report a landing or a finished swap.
        cell.onMoveEnd = nullptr;
        cell.moveTo(cell.x(), cell.y() - down, TIME_FALL_CELL * static_cast<float>(height()) * rules.fallOut, 0,
                    ZQVTweenMethod::EaseInOut);
        cell.destroyWithDelay(rules.fallenAfter);
    });
}

void ZQVMatch3Field::fallIn() const {
    eachCell([](ZQVMatch3Cell& cell) { cell.fallIn(); });
}

// The end of a move and of a round.

void ZQVMatch3Field::animTurnEnd() {
    // The player may move again just when moves are left and no chest has reached the bottom.
    m_model->state().set(m_model->m_step && !m_model->isChestDown() ? MState::Wait : MState::Nogame);
    if (m_model->isChestDown())
        m_model->calcInsteadSteps();
    else
        turnEndSend();
}

void ZQVMatch3Field::turnEndSend() {
    eventSend(m_model->events().eAnimTurnEnd, m_model->m_step);
    eventSend(m_model->events().eAnimProgressMulti, m_model->m_multi);
}

void ZQVMatch3Field::onAnimTurnEnd(ZQEvent&) {
    // With moves left the board stays for the next turn; without any it is cleared.
    if (!m_model->m_step) onGameEnd();
}

void ZQVMatch3Field::onGameEnd() {
    callLater(&ZQVMatch3Field::fallDownAll, 1);
}

void ZQVMatch3Field::onModelInsteadStepsResult(ZQEvent& e) {
    const auto result = e.m_data.share<ZQMMatch3CascadeResult>();
    const ZQEM& events = m_model->events();
    // Drops what is still queued, so that the closing sequence starts from an empty queue.
    m_animHandler->clear();
    m_animHandler->pause(1000);
    m_animHandler->add([this] { animChestDown(); }, events.eAnimChestEnd);
    m_animHandler->pause(2300);
    // Every left-over move turns one piece into a bomb, one after another, before any combination
    // goes off.
    for (const std::int32_t coord : result->m_insteadSteps) {
        m_animHandler->add([this, coord] { animStepBomb(coord); });
        m_animHandler->pause(800);
    }
    m_animHandler->pause(1500);
    m_animHandler->add([this] { animStepBombEnd(); });
    for (const auto& comb : result->m_combs)
        if (comb->isTypeLine()) {
            // No points are added to `m_points` in this sequence, so the pause for reaching the
            // needed points does not occur here.
            m_animHandler->add([this, comb] { animCombLine(comb); }, numbered(events.eAnimLineEnd, comb->m_id));
            m_animHandler->pause(200);
        } else {
            // Queued without an end event: the next combination follows after the fixed pause,
            // whether or not the explosion is over.
            m_animHandler->add([this, comb] { animCombBomb(comb); });
            m_animHandler->pause(1000);
        }
    m_animHandler->add([this] { turnEndSend(); });
}

void ZQVMatch3Field::animChestDown() {
    bool isDown = false;
    for (std::int32_t x = 0; x < width(); ++x) isDown = isDown || m_model->get(x, height() - 1).m_feature == Chest;
    if (isDown) {
        m_model->state().set(MState::Chest);
        eventSend(m_model->events().eAnimChestTitle);
    } else {
        // Boosters change only this client's board. So the server may report the chest as down while it is still on its
        // way here.
        m_model->state().set(MState::InsteadSteps);
        // There is no chest to open, so the event that the queued step names is sent right away
        // and the sequence can go on.
        eventSend(m_model->events().eAnimChestEnd);
    }
}

void ZQVMatch3Field::onAnimChestScore(ZQEvent&) {
    for (std::int32_t x = 0; x < width(); ++x) {
        ZQVMatch3Cell* cell = getCell(x, height() - 1);
        if (!cell || m_model->get(x, height() - 1).m_feature != Chest) continue;
        // Without a shadow on screen the chest opens where it lies, with no growing or rising.
        if (m_shadow && m_shadow->object().parent()) {
            cell->object().setParent(m_shadow->object().parent(), true);
            cell->bringToFront();
            cell->scaleTo(1.4f, 1.4f, 1, 0, ZQVTweenMethod::EaseInOut);
            cell->moveTo(cell->x(), cell->y() + std::floor(cellHeight() / 3), 0.9f, 0, ZQVTweenMethod::EaseInOut);
        }
        cell->disappear();
    }
}

void ZQVMatch3Field::onAnimChestEnd(ZQEvent&) {
    if (m_shadow) m_shadow->hide();
}

void ZQVMatch3Field::animStepBomb(std::int32_t coord) {
    ZQVMatch3Cell* cell = cellAt(coord);
    if (!cell) return;
    // The old piece vanishes first. Its listener then creates a bomb of the same colour, already
    // entered at that place, and lets it fly in from the start point.
    cell->onDestroy = [this](ZQVObject& gone) {
        const auto& old = static_cast<ZQVMatch3Cell&>(gone);
        eventSend(m_model->events().eAnimInsteadStepsBomb);
        ZQVMatch3Cell* bomb = createAndSetCell({old.m_content.m_color, Bomb}, old.m_posX, old.m_posY);
        const engine::Vec2 to = placeOf(old.m_posX, old.m_posY);
        bomb->bringToFront();
        // Without a time the bomb jumps to the start point; the timed move below brings it back to
        // its place within 0.7 seconds.
        bomb->moveTo(m_startBombInsteadSteps.x, m_startBombInsteadSteps.y);
        bomb->scaleTo(0.01f, 0.01f);
        bomb->scaleTo(1, 1, 0.1f, 0.2f, ZQVTweenMethod::EaseInOut);
        bomb->moveTo(to.x, to.y, 0.7f, 0, ZQVTweenMethod::EaseInOut);
        if (m_mask) m_mask->setEnabled(false);  // the bomb comes from outside the board
    };
    cell->disappear();
}

void ZQVMatch3Field::animStepBombEnd() {
    // Every arriving bomb switches the mask off. It comes back on once, after the last of them and
    // before the lines and explosions begin.
    if (m_mask) m_mask->setEnabled(true);
    eventSend(m_model->events().eAnimInsteadStepsBombEnd);
}

}  // namespace ZQ::Match3
