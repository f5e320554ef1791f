/*
 * Lets numbers pop up over the board by copying a hidden template object. bubble() makes, colours
 * and places a copy, and the event handlers choose what it says and animate it through chained
 * onScaleEnd handlers. A match's number destroys itself and then sends eAnimCombScoreEnd. A
 * chest's number sends eAnimChestEnd through chestShown(), but stays on the board until shortly
 * after the turn has ended.
 */
#include "match3/ZQVMatch3Score.h"

#include <algorithm>

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "match3/Match3Window.h"
#include "match3/ZQVMatch3Field.h"
#include "ui/ZQVTweenBase.h"

namespace ZQ::Match3 {

static const auto declaration = engine::Class<ZQVMatch3Score>("ZQ::Match3::ZQVMatch3Score")
                                    .base<ZQVObject>()
                                    .field("m_points", &ZQVMatch3Score::m_points);

constexpr float largest = 1.3f;  // the scale of a chest's points

void ZQVMatch3Score::onCreate() {
    ZQVObject::onCreate();
    m_match3 = m_context.as<Match3Window>();
    // The template itself stays inactive. bubble() activates only the copies.
    m_points->object().setActive(false);
    if (!m_match3 || !m_match3->model()) return;
    const ZQEM& events = m_match3->model()->events();
    eventSign(events.eAnimCombStart, &ZQVMatch3Score::onAnimCombStart);
    eventSign(events.eAnimChestScore, &ZQVMatch3Score::onAnimChestScore);
    eventSign(events.eAnimTurnEnd, &ZQVMatch3Score::onAnimTurnEnd);
}

/// Shows a text over a place of the board, which may lie between pieces. Null if the template has no text to copy.
ZQVObject* ZQVMatch3Score::bubble(const std::string& text, std::int32_t color, engine::Vec2 cell) {
    const ZQVMatch3Field& field = *m_match3->field();
    if (!m_points->object().find<engine::Text>()) return nullptr;
    engine::Object* copy = m_points->object().clone(m_points->object().parent());
    auto* label = copy->find<engine::Text>();
    const auto& colors = m_match3->model()->rules().COLORS_BIN;
    // Zero, negative and too large colours fall back to entry 1, so COLORS_BIN needs at least two
    // entries.
    const auto at = color > 0 && static_cast<std::size_t>(color) < colors.size() ? static_cast<std::size_t>(color) : 1;
    engine::Color tint;
    engine::readColor(colors[at], tint);
    label->setText(text);
    label->setColor(tint);
    const engine::Vec2 first = field.placeOf(0, 0);
    // Rows count downwards while y grows upwards, hence the minus. With cells of 100 by 100, the
    // cell (1.5, 2) lies 150 to the right of the first piece and 200 below it.
    const engine::Vec3 place(first.x + cell.x * field.cellWidth(), first.y - cell.y * field.cellHeight(), 0);
    // The place is computed in the space of the cells' parent. The copy has the parent of m_points
    // instead, so it goes through world coordinates.
    copy->transform().setWorldPosition(field.m_cell->object().parent()->transform().worldPoint(place));
    copy->setActive(true);
    return copy->get<ZQVObject>();
}

void ZQVMatch3Score::onAnimCombStart(ZQEvent& e) {
    auto* comb = e.m_data.as<ZQMMatch3Combination>();
    if (!comb || !comb->score()) return;
    using Comb = ZQMMatch3Combination;
    const bool isLightning = comb->m_type == Comb::LIGHTNING, isBomb = comb->m_type == Comb::BOMB;
    std::vector<std::int32_t> coords = comb->m_coords;
    // Sorting puts the two ends of a line first and last. Lightnings and bombs keep their order,
    // because their first coordinates are read by position below.
    if (!isLightning && !isBomb) std::sort(coords.begin(), coords.end());
    const Match3Model& model = *m_match3->model();
    const auto place = [&](std::int32_t coord) {
        // A coordinate counts the cells row by row: on a board 8 wide, 17 is column 1, row 2.
        return engine::Vec2(static_cast<float>(coord % model.m_width), static_cast<float>(coord / model.m_width));
    };
    // The number is centred between the first coordinate and this one. A row of four in columns 2
    // to 5 gives 3.5, between two pieces. For a bomb both are the same, so its first coordinate is
    // the centre.
    const std::int32_t other = isLightning ? coords[1] : isBomb ? coords.front() : coords.back();
    const std::int32_t tinted = isLightning ? other : coords.front();
    const auto* cell = m_match3->field()->getCell(tinted % model.m_width, tinted / model.m_width);
    // The offset starts the number below the centre, and the move then lifts it by 0.75 of a cell.
    // It ends 0.375 above the centre of a line or lightning, and on the centre of a bomb.
    ZQVObject* points = bubble(m_match3->moneyShort(model.m_price * comb->score()), cell ? cell->m_content.m_color : 1,
                               (place(coords.front()) + place(other)) / 2.f + engine::Vec2(0, isBomb ? 0.75f : 0.375f));
    if (!points) return;
    points->scaleTo(0.2f, 0.2f);
    points->move(0, 0.75f * m_match3->field()->cellHeight(), 0.25f, 0);
    // The first end handler installs the second. The tween that follows goes from scale 1 to 1, so
    // it only holds the number for another 0.3 seconds before it is destroyed.
    points->onScaleEnd = [this](ZQVObject& grown) {
        grown.onScaleEnd = [this](ZQVObject& shown) {
            shown.object().destroy();
            eventSend(m_match3->model()->events().eAnimCombScoreEnd);
        };
        grown.scaleTo(1, 1, 0.1f, 0.2f, ZQVTweenMethod::EaseInOut);
    };
    points->scaleTo(1, 1, 0.3f, 0, ZQVTweenMethod::EaseInOut);
}

void ZQVMatch3Score::onAnimChestScore(ZQEvent&) {
    const Match3Model& model = *m_match3->model();
    const ZQVMatch3Field& field = *m_match3->field();
    // Looks for the chest in the bottom row only, from the left.
    std::int32_t x = 0;
    while (x < model.m_width && model.get(x, model.m_height - 1).m_feature != Chest) ++x;
    if (x == model.m_width) return;
    ZQVObject* points = bubble(Match3Window::points(model.m_price * static_cast<double>(model.m_chestScoreResult)), 1,
                               {static_cast<float>(x), static_cast<float>(model.m_height) - 0.75f});
    // Without a text there is nothing to animate, but the waiting queue must still go on.
    if (!points) return chestShown();
    m_chestScore = points;
    const engine::Vec2 cell(field.cellWidth(), field.cellHeight());
    // Keeps the whole text over the board. Above the first or the last column it would leave the screen.
    const auto* label = points->object().find<engine::Text>();
    // Half the text's width at its largest scale, in cells. A text 200 wide at scale 1, over cells
    // 100 wide, gives 0.65 * 200 / 100 = 1.3.
    const float half = largest / 2 * label->transform().scale().x * label->measure({}).x / cell.x;
    // The board's right edge lies half a cell beyond the centre of the last column. The other 0.2
    // leaves room for the move to the right below. With 8 columns and a half width of 1.3, the
    // limit is column 6.
    const float most = static_cast<float>(model.m_width) - half - 0.7f;
    const auto column = static_cast<float>(x);
    // Shifts the text by the difference between the allowed column and the chest's. With a half
    // width of 1.3, a chest in column 0 moves its text 0.8 cells to the right. If the text is too
    // wide for both limits, the left one wins.
    points->transform().setPosition(
        points->transform().position() +
        engine::Vec3((std::max(half - 0.5f, std::min(column, most)) - column) * cell.x, 0, 0));
    points->scaleTo(0.01f, 0.01f);
    points->move(0.2f * cell.x, 0.75f * cell.y, 0.3f, 0.5f);
    points->onScaleEnd = [this, cell](ZQVObject& grown) {
        grown.onScaleEnd = [this](ZQVObject& settled) {
            settled.onScaleEnd = nullptr;
            chestShown();
        };
        grown.move(0, 0.2f * cell.y, 0.3f, 2);
        grown.scaleTo(0.6f, 0.6f, 0.3f, 2, ZQVTweenMethod::EaseInOut);
    };
    points->scaleTo(largest, largest, 0.3f, 0.5f, ZQVTweenMethod::EaseInOut);
}

/// Sends the event that the field's animation queue waits for.
void ZQVMatch3Score::chestShown() {
    // The state is set before the event goes out, so that a receiver already finds InsteadSteps.
    m_match3->model()->state().set(MState::InsteadSteps);
    eventSend(m_match3->model()->events().eAnimChestEnd);
}

// The chest's number outlives its animation, so the end of the turn removes it, after a delay.
void ZQVMatch3Score::onAnimTurnEnd(ZQEvent&) {
    callLater(&ZQVMatch3Score::chestScoreDel, 1);
}

void ZQVMatch3Score::chestScoreDel() {
    if (m_chestScore) m_chestScore->object().destroy();
}

}  // namespace ZQ::Match3
