/*
 * Plays a bonus in two picks: a box gives free games, then a tile gives their multiplier. A pick
 * is only sent by selectBox() or selectMulty(); made() stores the prize from the answering turn
 * and animates the button. offered() decides from m_actions and "step_bonus" which row is open.
 * The tiles stay hidden until introMulty() starts their entrance and multyShow() reveals them.
 * When the turn offers "end", gameEnd() is scheduled late enough for the result to be read.
 */
#include "slots/bonus/ZQVSlotBonusFreespinAndMulti.h"

#include "core/ZQCommon.h"
#include "engine/Animator.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "game/table/ZQGameButton.h"
#include "slots/ZQMSlotModel.h"

namespace ZQ::Slot::Bonus {

using FreespinAndMulti = ZQVSlotBonusFreespinAndMulti;

static const auto declaration =
    engine::Class<FreespinAndMulti>("ZQ::Slot::Bonus::ZQVSlotBonusFreespinAndMulti")
        .base<SideGame>()
        .field("m_headText", &FreespinAndMulti::m_headText)
        .field("m_boxes", &FreespinAndMulti::m_boxes)
        .field("m_multipliers", &FreespinAndMulti::m_multipliers)
        .field("m_multipliersAnimators", &FreespinAndMulti::m_multipliersAnimators)
        .optional("m_multipliersPreviousBlockAnim", &FreespinAndMulti::m_multipliersPreviousBlockAnim)
        .operation("selectBox", &FreespinAndMulti::selectBox)
        .operation("selectMulty", &FreespinAndMulti::selectMulty);
// The link is optional because engineAwake() looks for the game above the connector when none is
// set.
static const auto connector = engine::Class<ZQVSlotBonusConnector>("ZQ::Slot::Bonus::ZQVSlotBonusConnector")
                                  .optional("m_bonusFreespinAndMulti", &ZQVSlotBonusConnector::m_bonusFreespinAndMulti)
                                  .operation("multyShow", &ZQVSlotBonusConnector::multyShow);

FreespinAndMulti::ZQVSlotBonusFreespinAndMulti() {
    m_id = Slots::ZQMSlotModel::BONUS_TYPE_FREESPIN_MULTI;
}

// Boxes and tiles share one highlight list, boxes first. The list has to be filled before reset()
// runs on it.
void FreespinAndMulti::prepare() {
    highlight_.buttons = m_boxes;
    highlight_.buttons.insert(highlight_.buttons.end(), m_multipliers.begin(), m_multipliers.end());
    highlight_.reset(true);
    flashTime_ = 0.5f;
}

// The image gets the default colour both when locking and when unlocking, so a tint from an
// earlier state doesn't stay. A button without an image is only switched.
void FreespinAndMulti::enable(const Buttons& buttons, bool on) {
    for (const auto& button : buttons) {
        button->enable(on);
        if (button->m_image) button->m_image->setColor({});
    }
}

// Both rows start locked, and offered() opens the right one. show() comes before the buttons are
// switched, since a hidden button wouldn't change its look.
void FreespinAndMulti::begin() {
    engine::setActive(m_multipliersPreviousBlockAnim, false);
    show();
    m_headText->setText(own("bonus_boxes_head"));
    sounds().playBonusLoop(0.5f);
    enable(m_boxes, false);
    enable(m_multipliers, false);
    for (const auto& box : m_boxes) {
        if (auto* anim = box->object().find<engine::Animator>()) anim->stop();
        engine::setText(box->object().find<engine::Text>(), "");
    }
    for (const auto& tile : m_multipliers) {
        if (auto* anim = tile->object().find<engine::Animator>()) anim->stop();
        engine::setText(tile->object().find<engine::Text>(), "");
        tile->setActive(false);
    }
}

void FreespinAndMulti::offered(const ZQData& turn) {
    if (m_actions == "select") {
        // In step 2 the tiles are enabled here while still inactive, so they can't be seen until
        // multyShow(). The 1.8 seconds before introMulty() leave the opened box in view.
        const bool tiles = turn.attrInt("step_bonus") == 2;
        enable(m_boxes, !tiles);
        enable(m_multipliers, tiles);
        if (!tiles) return;
        m_headText->setText(own("bonus_multy_head"));
        callLater(&FreespinAndMulti::introMulty, 1.8f);
    } else if (m_actions == "continue") {
        send("continue");
    } else if (m_actions == "end") {
        callLater(&FreespinAndMulti::gameEnd, 4.5f);
    }
}

/// Shows the first step of a game that was left after it: the history "3;5,10,15,20,10" opens box 3 again.
void FreespinAndMulti::first(const ZQData& turn) {
    // In step 1 no box has been opened yet, so there is nothing to restore unless the game is
    // already over.
    if (turn.attrInt("step_bonus") != 2 && m_actions != "end") return;
    const auto parts = ZQCommon::stringToArray(turn.attrStr("history").value_or(""), ";");
    if (parts.size() < 2) return;
    const auto opened = numbers(parts[0]), all = numbers(parts[1]);
    // Positions count from 1, so the range is checked before one is subtracted. In the example
    // above, box 3 reads index 2 and gives 15 free games.
    if (opened.empty() || opened[0] < 1 || opened[0] > std::ssize(all)) return;
    m_winFreespins = all[static_cast<std::size_t>(opened[0] - 1)];
    animBox(opened[0]);
    if (m_actions == "end") m_headText->setText(own("bonus_final_head_freespins") + std::to_string(m_winFreespins));
}

// The prize is stored before the animation starts, because animBox() and animMulty() write the
// stored numbers on the button.
void FreespinAndMulti::made(const ZQData& turn) {
    if (turn.attrStr("action") != "select") return;
    const std::int32_t pos = turn.attrInt("pos");
    if (turn.attrInt("step_bonus") == 1) {
        m_winFreespins = turn.attrInt("win_freespins");
        animBox(pos);
    } else if (turn.attrInt("step_bonus") == 2) {
        m_winMulty = turn.attrInt("win_multiplicator");
        animMulty(pos);
    }
}

void FreespinAndMulti::selectBox(std::int32_t pos) {
    chosen(m_boxes);
    send("select", {{"pos", std::to_string(pos)}});
}

void FreespinAndMulti::selectMulty(std::int32_t pos) {
    chosen(m_multipliers);
    send("select", {{"pos", std::to_string(pos)}});
}

// Needs m_winFreespins to be set already, which both made() and first() do. The sound plays even
// if no box matches the position.
void FreespinAndMulti::animBox(std::int32_t pos) {
    if (const auto* box = at(m_boxes, pos)) {
        if (auto* anim = box->object().find<engine::Animator>()) anim->play("anim_box");
        engine::setText(box->object().find<engine::Text>(), std::to_string(m_winFreespins));
    }
    sounds().playBonusAttempt(false);
}

void FreespinAndMulti::introMulty() {
    engine::setActive(m_multipliersPreviousBlockAnim, true);
    bool comes = false;
    for (const auto& anim : m_multipliersAnimators) {
        anim->play("anim_intro_multy");
        // The tiles must be revealed by exactly one route. If at least one entrance animation
        // runs, the connector is expected to call multyShow(); with no animators, or none playing,
        // introMulty() calls it itself, or the tiles would stay hidden.
        comes = comes || anim->playing();
    }
    sounds().playBonusTurn(false);
    if (!comes) multyShow();  // otherwise the entrance animation calls it
}

void FreespinAndMulti::multyShow() {
    for (const auto& tile : m_multipliers) tile->setActive(true);
    // Enabled a second time because the call in offered() reached tiles that were still inactive.
    enable(m_multipliers, true);
    engine::setActive(m_multipliersPreviousBlockAnim, false);
}

// With 15 free games and a multiplier of 3, the tile shows "x3" and the headline gives both 15 and
// 3.
void FreespinAndMulti::animMulty(std::int32_t pos) {
    if (const auto* tile = at(m_multipliers, pos)) {
        if (auto* anim = tile->object().find<engine::Animator>()) anim->play("anim_multy");
        engine::setText(tile->object().find<engine::Text>(), "x" + std::to_string(m_winMulty));
    }
    m_headText->setText(own("bonus_final_head_freespins") + std::to_string(m_winFreespins) + " " +
                        own("bonus_final_head_multiplier") + std::to_string(m_winMulty));
    sounds().playBonusAttemptWin(false);
}

void FreespinAndMulti::gameEnd() {
    send("end");
    finish();
}

void FreespinAndMulti::ended() {
    engine::setActive(m_multipliersPreviousBlockAnim, false);
    sounds().stopBonusLoop();
}

}  // namespace ZQ::Slot::Bonus
