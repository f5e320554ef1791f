/*
 * Sails a ship along numbered cells by the server's dice and shows what each throw pays. dice
 * sends the throw, and made queues the answer in m_animHandler: the die, the marks on the way,
 * then driveChip. From there engineUpdate moves the ship cell by cell and hands over to scoreAnim,
 * after which buttonAnim offers the next throw or leads through gameOver to gameEnd. The marks and
 * the movement both start from m_chipCurrent, which counts from 1.
 */
#include "slots/bonus/ZQVSlotBonusRacegame.h"

#include <cmath>

#include "engine/Animator.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/World.h"
#include "game/table/ZQVAnimHandler.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotUtil.h"

namespace ZQ::Slot::Bonus {

using Racegame = ZQVSlotBonusRacegame;
using Slots::ZQMSlotUtil;

static const auto declaration = engine::Class<Racegame>("ZQ::Slot::Bonus::ZQVSlotBonusRacegame")
                                    .base<SideGame>()
                                    .field("m_count", &Racegame::m_count)
                                    .field("m_attempts", &Racegame::m_attempts)
                                    .field("m_points", &Racegame::m_points)
                                    .field("m_wayAnimator", &Racegame::m_wayAnimator)
                                    .field("m_chip", &Racegame::m_chip)
                                    .field("m_diceAnimator", &Racegame::m_diceAnimator)
                                    .field("m_scaleChip", &Racegame::m_scaleChip)
                                    .field("m_speed", &Racegame::m_speed)
                                    .field("m_score", &Racegame::m_score)
                                    .field("m_txtAttempts", &Racegame::m_txtAttempts)
                                    .field("m_txtWin", &Racegame::m_txtWin)
                                    .field("m_txtAttemptsTitle", &Racegame::m_txtAttemptsTitle)
                                    .field("m_txtWinTitle", &Racegame::m_txtWinTitle)
                                    .field("m_gameover", &Racegame::m_gameover)
                                    .operation("dice", &Racegame::dice);

Racegame::ZQVSlotBonusRacegame() {
    m_id = Slots::ZQMSlotModel::BONUS_TYPE_RACEGAME;
}

void Racegame::prepare() {
    m_animHandler = get<Common::ZQVAnimHandler>();
    m_btn = object().find<engine::Button>();
    engine::setActive(m_btn, false);
    m_gameover->setActive(false);
    m_txtAttemptsTitle->setText(localizable("slots.bonus_left"));
    m_txtWinTitle->setText(localizable("slots.bonus_win"));
}

void Racegame::showAttempts(std::int32_t left) {
    m_attemptsCurrent = left;
    m_txtAttempts->setText(std::to_string(left));
}

void Racegame::begin() {
    // Steps left in the queue from an earlier game would otherwise run on in this one.
    m_animHandler->clear();
    m_isMove = false;
    m_win = 0;
    m_txtWin->setText("");
    showAttempts(m_attempts);
    show();
    m_gameover->setActive(false);
    m_score->object().setActive(false);
    m_chip->object().setActive(false);
    engine::setActive(m_btn, false);
    for (const auto& mark : m_wayAnimator) engine::setActive(mark, false);
    sounds().playBonusLoop(0.5f);
}

void Racegame::offerThrow() {
    engine::setActive(m_btn, true);
    if (auto* anim = m_btn ? m_btn->get<engine::Animator>() : nullptr) anim->play("arrow_anim");
}

void Racegame::offered(const ZQData& turn) {
    // The history has one pair for each throw, so with 5 attempts and 2 pairs 3 are left.
    if (m_actions == "dice")
        showAttempts(m_attempts - static_cast<std::int32_t>(pairs(turn.attrStr("history")).size()));
}

void Racegame::first(const ZQData& turn) {
    if (m_actions != "dice") return;
    offerThrow();
    m_chipCurrent = 1;
    // The ship's place is replayed from the throws and clamped after each one: from cell 1, throws
    // of 3 and 5 lead to 4 and then 9 on a track that long. std::clamp needs an m_count of at
    // least 1.
    for (const auto& thrown : pairs(turn.attrStr("history")))
        m_chipCurrent = std::clamp(m_chipCurrent + thrown[0], 1, m_count);
    m_win = turn.attrStr("game") == "start" ? 0 : turn.attrLong("win");
    m_txtWin->setText(ZQMSlotUtil::points(m_win, false));
    callLater(&Racegame::showChip, 0.25f);
}

void Racegame::showChip() {
    m_chip->object().setActive(true);
    stepChip(-1);
}

// A num below 1 keeps the current cell and only puts the ship there, as showChip does with -1.
void Racegame::stepChip(std::int32_t num) {
    if (num > 0) m_chipCurrent = num;
    if (const engine::Object* cell = at(m_points, m_chipCurrent))
        m_chip->transform().setPosition(cell->transform().position());
}

void Racegame::dice() {
    sounds().playDice();
    diceAnim(0);
    showAttempts(m_attemptsCurrent - 1);
    if (auto* anim = m_btn ? m_btn->get<engine::Animator>() : nullptr) anim->stop();
    engine::setActive(m_btn, false);
    send("dice");
}

void Racegame::diceAnim(std::int32_t num) {
    m_diceAnimator->play(num < 1 ? "dice anim" : std::to_string(num));
}

void Racegame::made(const ZQData& turn) {
    if (!turn.isAttr("diceres")) return;
    const std::int32_t thrown = turn.attrInt("diceres");
    m_curCellWin = turn.attrLong("curpay");
    m_win = turn.attrLong("win");
    // Only the counter is cleared, not its text. buttonAnim reads it and ends the game instead of
    // offering a throw, even if attempts were left.
    if (turn.attrStr("game") == "end") m_attemptsCurrent = 0;
    m_animHandler->pause(1500);  // the die rolls for a while, even if the result is known at once
    m_animHandler->add(*this, &Racegame::diceAnim, thrown);
    m_animHandler->pause(1000);
    m_animHandler->add(*this, &Racegame::wayAnim, thrown);
    m_animHandler->pause(1200);
    // wayStop has to come before driveChip. Its cells are worked out from m_chipCurrent, so once
    // the ship had moved on, it would stop other marks than wayAnim started.
    m_animHandler->add(*this, &Racegame::wayStop, thrown);
    m_animHandler->add(*this, &Racegame::driveChip, thrown);
}

void Racegame::way(std::int32_t plus, bool on) {
    // From cell 4 a throw of 3 marks 5, 6 and 7; with an m_count of 6 it marks only 5 and 6.
    for (std::int32_t cell = m_chipCurrent + 1; cell <= std::min(m_count, m_chipCurrent + plus); ++cell) {
        engine::Animator* mark = at(m_wayAnimator, cell);
        if (!mark) continue;
        mark->object().setActive(on);
        on ? mark->play("way_anim") : mark->stop();
    }
}

void Racegame::driveChip(std::int32_t plus) {
    // The size of m_points is a limit too, because engineUpdate goes straight to the place after
    // the current one. A ship with nowhere to go skips the movement, but the score still follows
    // and keeps the game going.
    m_chipEnd = std::min({m_count, static_cast<std::int32_t>(m_points.size()), m_chipCurrent + plus});
    if (m_chipEnd <= m_chipCurrent) return scoreAnim();
    m_isMove = true;
    sounds().playBonusTurn(false);
}

void Racegame::engineUpdate() {
    if (!m_isMove) return;
    using engine::Vec2;
    // At a speed of 300, a frame of 0.016 seconds gives 4.8, rounded to a step of 5.
    const float step = std::nearbyint(engine::world().gameDelta() * m_speed);
    const Vec2 from(m_chip->transform().position()), to(at(m_points, m_chipCurrent + 1)->transform().position());
    const float distance = glm::length(to - from);
    const bool left = from.x > to.x;
    // A negative x scale mirrors the ship while the next cell lies to its left; scoreAnim reads
    // the direction back from that sign.
    m_chip->transform().setScale({left ? -m_scaleChip : m_scaleChip, m_scaleChip, 1});
    // The first test keeps the division below from dividing by zero when two cells share a place.
    if (distance > 0 && step < distance) {
        m_chip->transform().setPosition({from + (to - from) * (step / distance), 0});
        return;
    }
    stepChip(m_chipCurrent + 1);
    if (m_chipCurrent < m_chipEnd) return;
    m_isMove = false;
    scoreAnim();
}

void Racegame::scoreAnim() {
    // The text belongs to the ship and must not be mirrored with it, so its parent is mirrored back. The text's own
    // scale is set by its animation.
    engine::Transform& facing = m_score->object().parent()->transform();
    const float side = m_chip->transform().scale().x < 0 ? -1 : 1;
    facing.setScale({side, 1, 1});
    m_score->setText(ZQMSlotUtil::points(m_curCellWin, false));
    m_score->object().setActive(true);
    // Beside the map's edge the sum moves inwards, and stays in the window also where its animation makes it largest.
    constexpr float largest = 1.15f, margin = 12;
    const engine::Transform& map = m_chip->object().parent()->transform();
    const engine::Rect window = transform().boundsIn(map);
    // With a text 100 wide in a wider parent, half is 1.15 × 100 / 2 + 12 = 69.5. If the window
    // starts at 0 and the ship is at 30, the sum goes to 69.5. std::max keeps the upper limit from
    // falling below the lower one in a narrow window, which std::clamp doesn't allow.
    const float half = largest * std::min(m_score->measure({}).x, facing.width()) / 2 + margin,
                ship = m_chip->transform().boundsIn(map).center().x,
                inside = std::clamp(ship, window.x + half, std::max(window.x + half, window.right() - half));
    // Inside a mirrored ship x runs the other way, so the shift of 39.5 from that example becomes
    // -39.5.
    facing.setAnchoredPosition({side * (inside - ship), facing.anchoredPosition().y});
    if (auto* anim = m_score->get<engine::Animator>()) anim->play("score_anim");
    sounds().playBonusAttemptWin(true);
    callLater(&Racegame::buttonAnim, 2);
}

void Racegame::buttonAnim() {
    m_score->object().setActive(false);
    m_txtWin->setText(ZQMSlotUtil::points(m_win, false));
    if (m_attemptsCurrent >= 1) return offerThrow();
    // At the last cell the ship's animation gets 5 seconds before gameOver stops it; elsewhere the
    // wait is 1 second.
    const bool arrived = m_chipCurrent >= m_count;
    if (arrived) m_chip->play("ship_anim1");
    callLater(&Racegame::gameOver, arrived ? 5 : 1);
}

void Racegame::gameOver() {
    m_chip->stop();
    showWin(*m_gameover, m_win);
    sounds().stopBonusLoop();
    sounds().playBonusWin(0, false);
    callLater(&Racegame::gameEnd, 3);
}

void Racegame::gameEnd() {
    finish(m_win);
    stepChip(1);
}

}  // namespace ZQ::Slot::Bonus
