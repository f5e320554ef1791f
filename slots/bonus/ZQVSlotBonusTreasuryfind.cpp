/*
 * Runs a bonus game in which the player opens cells, sees what a treasure is worth and then
 * collects it or searches on. A click sends an action to the server and reveals nothing itself.
 * The reply reaches made, which stores the cell and its win, starts the cell's animation and, when
 * the game is over, the timers that lead through gameOver to gameEnd. Buttons, brightness and
 * attempts are set in offered from the turn's history. m_pos and m_win carry the latest pick to
 * the delayed calls, which take no arguments.
 */
#include "slots/bonus/ZQVSlotBonusTreasuryfind.h"

#include <cmath>
#include <random>

#include "engine/Animator.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "game/table/ZQGameButton.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotUtil.h"

namespace ZQ::Slot::Bonus {

using Treasuryfind = ZQVSlotBonusTreasuryfind;

static const auto declaration = engine::Class<Treasuryfind>("ZQ::Slot::Bonus::ZQVSlotBonusTreasuryfind")
                                    .base<SideGame>()
                                    .field("m_buttons", &Treasuryfind::m_buttons)
                                    .field("m_treasureImage", &Treasuryfind::m_treasureImage)
                                    .field("m_treasureSprite", &Treasuryfind::m_treasureSprite)
                                    .field("m_scores", &Treasuryfind::m_scores)
                                    .field("m_btnCollect", &Treasuryfind::m_btnCollect)
                                    .field("m_btnDecline", &Treasuryfind::m_btnDecline)
                                    .field("m_txtAttempts", &Treasuryfind::m_txtAttempts)
                                    .field("m_txtAttemptsTitle", &Treasuryfind::m_txtAttemptsTitle)
                                    .field("m_gameover", &Treasuryfind::m_gameover)
                                    .field("m_attempts", &Treasuryfind::m_attempts)
                                    .field("m_min", &Treasuryfind::m_min)
                                    .field("m_max", &Treasuryfind::m_max)
                                    .operation("selectCell", &Treasuryfind::selectCell)
                                    .operation("collect", &Treasuryfind::collect)
                                    .operation("decline", &Treasuryfind::decline);

Treasuryfind::ZQVSlotBonusTreasuryfind() {
    m_id = Slots::ZQMSlotModel::BONUS_TYPE_TREASURYFIND;
}

void Treasuryfind::prepare() {
    highlight_.buttons = m_buttons;
    highlight_.reset(true);
    flashTime_ = 0.5f;
    engine::setText(m_btnCollect->object().find<engine::Text>(), own("bonus_collect"));
    engine::setText(m_btnDecline->object().find<engine::Text>(), own("bonus_decline"));
    m_txtAttemptsTitle->setText(localizable("slots.bonus_left") + ":");
}

void Treasuryfind::showAttempts(std::int32_t left) {
    m_attemptsCurrent = left;
    m_txtAttempts->setText(std::to_string(left));
}

// Cells count from 1, and the clip names and the positions in the server's history use the same
// numbers.
void Treasuryfind::boxEnable(bool e) {
    for (std::int32_t pos = 1; pos <= cells(); ++pos)
        if (auto* button = cell(pos)) button->enable(e, false);
}

/// Shows a cell bright, or darker if its treasure was left behind.
void Treasuryfind::light(std::int32_t pos, bool bright) {
    const engine::Color color = bright ? engine::Color{} : engine::Color{0.5f, 0.5f, 0.5f, 1};
    if (const auto* button = cell(pos); button && button->m_image) button->m_image->setColor(color);
    if (engine::Image* treasure = at(m_treasureImage, pos)) treasure->setColor(color);
}

void Treasuryfind::closeAll() {
    boxEnable(false);
    m_btnCollect->enable(false);
    m_btnDecline->enable(false);
    for (std::int32_t pos = 1; pos <= cells(); ++pos) {
        const auto* button = cell(pos);
        auto* anim = button ? button->object().find<engine::Animator>() : nullptr;
        if (anim) anim->play("normal" + std::to_string(pos));
        light(pos, true);
    }
    for (const auto& score : m_scores) engine::setActive(score, false);
}

void Treasuryfind::begin() {
    m_win = m_pos = 0;
    showAttempts(m_attempts);
    m_gameover->setActive(false);
    show();
    closeAll();
    sounds().playBonusSuperLoop(0.5f);
}

void Treasuryfind::offered(const ZQData& turn) {
    const bool select = m_actions == "select";
    // While a new treasure is still being revealed, showFound enables the two buttons later. With
    // no reveal under way nothing else would, so it is done here.
    if (!isCallPending(&Treasuryfind::showFound)) offerFound();
    boxEnable(select);
    const auto history = pairs(turn.attrStr("history"));
    for (std::size_t i = 0; i < history.size(); ++i) {
        const std::int32_t pos = history[i][0];
        // The newest treasure stays bright and at full size while the player can still decide
        // about it. Once another cell has to be chosen, it too counts as left behind, and is
        // dimmed and shrunk like the earlier ones.
        const bool last = !select && i + 1 == history.size();
        auto* button = cell(pos);
        if (!button) continue;
        button->enable(false);
        light(pos, last);
        if (engine::Text* score = at(m_scores, pos)) score->transform().setScale(engine::Vec3(last ? 1 : 0.7f));
    }
    // Counted from the history and not from m_attemptsCurrent, so it also holds for a game that is
    // resumed: 3 attempts and 2 opened cells leave 1.
    showAttempts(std::max<std::int32_t>(0, m_attempts - static_cast<std::int32_t>(history.size())));
}

/// Enables the choice between keeping and searching on, now that the player has seen what they have found.
void Treasuryfind::offerFound() {
    if (offers("collect")) m_btnCollect->enable(true);
    if (offers("decline")) m_btnDecline->enable(true);
}

void Treasuryfind::showFound() {
    animScore(m_pos, m_win);
    offerFound();
}

// Restores cells that are already open. The time 1 starts each clip at its end, so the scores
// appear without a delay. The entries are taken in order, which leaves the last pick in m_pos and
// m_win.
void Treasuryfind::first(const ZQData& turn) {
    for (const auto& pick : pairs(turn.attrStr("history"))) {
        m_pos = pick[0];
        m_win = pick[2];
        animCell(1, m_pos, m_win);
    }
}

// Lowers the number at once, without waiting for the reply. The next call of offered sets it again
// from the history.
void Treasuryfind::selectCell(std::int32_t pos) {
    chosen(m_buttons);
    showAttempts(m_attemptsCurrent - 1);
    send("select", {{"pos", std::to_string(pos)}});
}

// Both buttons go off before the action is sent, so that one treasure cannot get two answers.
void Treasuryfind::choose(const char* action) {
    m_btnCollect->enable(false);
    m_btnDecline->enable(false);
    send(action);
}

void Treasuryfind::collect() {
    choose("collect");
    sounds().playBonusSuperAttemptWin(false);
}

void Treasuryfind::decline() {
    choose("decline");
    sounds().playBonusSuperAttemptLose(false);
}

void Treasuryfind::made(const ZQData& turn) {
    const bool select = turn.attrStr("action") == "select";
    if (select) {
        m_win = turn.attrLong("win");
        m_pos = turn.attrInt("pos");
        animCell(0, m_pos, m_win);
    }
    // After a pick the end waits 2 seconds longer, because the score appears only 1 second after
    // the cell's animation starts. Other actions leave m_win as it was, so gameOver shows the win
    // of the latest pick.
    if (turn.attrStr("game") == "end") callLater(&Treasuryfind::gameOver, select ? 3.5f : 1.5f);
}

// Places the win, counted in whole bets, between m_min and m_max, and rounds up to fifths of that
// range. With limits of 0 and 100, a win of 5000 at a bet of 100 is half the range, so 2.5 becomes
// size 3. At a bet of 50, a win of 2500 also gives 3, but loses 1 and ends as 2.
std::int32_t Treasuryfind::sizeOf(std::int64_t win, std::int64_t bet) const {
    bet = std::max<std::int64_t>(1, bet);
    // An empty range would mean a division by zero below.
    if (m_max <= m_min) return 1;
    const double part = static_cast<double>(win / bet - m_min) / (m_max - m_min);
    // The part may reach 2 and not just 1, so that a huge win can make up for the sizes a small
    // bet loses. With the same limits, 200 times a bet of 40 gives 10 - 3 = 7, which is cut to 5.
    const double size = std::ceil(std::clamp(part, -1., 2.) * 5) - (bet <= 40 ? 3 : bet < 100 ? 1 : 0);
    return static_cast<std::int32_t>(std::clamp(size, 1., 5.));
}

void Treasuryfind::animCell(float normalizedTime, std::int32_t pos, std::int64_t win) {
    const auto* button = cell(pos);
    if (!button) return;
    sounds().playBonusSuperTurn(false);
    if (engine::Image* treasure = at(m_treasureImage, pos); treasure && !m_treasureSprite.empty()) {
        // Chosen by numbers that the server keeps, so that a player who comes back finds the same treasure there.
        std::mt19937 luck(static_cast<std::uint32_t>(win + pos));
        // The standard fixes the output of mt19937 for a given seed, but not that of its
        // distributions, so a plain remainder keeps the choice the same on every platform. The
        // check for an empty list above also prevents a remainder by zero.
        treasure->setSprite(m_treasureSprite[luck() % std::min<std::size_t>(4, m_treasureSprite.size())]);
    }
    if (auto* anim = button->object().find<engine::Animator>())
        anim->play("anim" + std::to_string(pos) + "_" + std::to_string(sizeOf(win, model().bet())), normalizedTime);
    if (normalizedTime > 0)
        animScore(pos, win);
    else
        callLater(&Treasuryfind::showFound, 1);
}

void Treasuryfind::animScore(std::int32_t pos, std::int64_t win) {
    engine::Text* score = at(m_scores, pos);
    if (!score) return;
    score->object().setActive(true);
    score->setText(Slots::ZQMSlotUtil::points(win, false));
    if (auto* anim = score->get<engine::Animator>()) anim->play("score_anim");
}

// Leaves the cells open behind the win for 3 seconds. Only then does gameEnd reset them and pass
// m_win to finish.
void Treasuryfind::gameOver() {
    showWin(*m_gameover, m_win);
    sounds().stopBonusSuperLoop();
    sounds().playBonusSuperWin(false);
    callLater(&Treasuryfind::gameEnd, 3);
}

void Treasuryfind::gameEnd() {
    closeAll();
    finish(m_win);
}

}  // namespace ZQ::Slot::Bonus
