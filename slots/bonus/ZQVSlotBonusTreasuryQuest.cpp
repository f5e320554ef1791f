/*
 * Aims a cannon at ships and shows each shot as the server reports it. onBtnPress locks the
 * controls and sends the shot; the answer comes through offered while the game goes on, and
 * through made for the shot that ends it. Either way animCell flies the ball, onBallEnd shows the
 * hit or the splash, and afterHit unlocks the controls unless that was the last shot. m_isReplace
 * tells a board that must be restored from one whose newest shot must be played.
 */
#include "slots/bonus/ZQVSlotBonusTreasuryQuest.h"

#include <cmath>

#include "engine/Animator.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/Pointer.h"
#include "game/table/ZQGameButton.h"
#include "slots/ZQMSlotModel.h"
#include "ui/ZQVTweenBase.h"

namespace ZQ::Slot::Bonus {

using TreasuryQuest = ZQVSlotBonusTreasuryQuest;

static const auto declaration = engine::Class<TreasuryQuest>("ZQ::Slot::Bonus::ZQVSlotBonusTreasuryQuest")
                                    .base<SideGame>()
                                    .field("m_buttons", &TreasuryQuest::m_buttons)
                                    .field("m_buttonsAnim", &TreasuryQuest::m_buttonsAnim)
                                    .field("m_watersAnim", &TreasuryQuest::m_watersAnim)
                                    .field("m_wins", &TreasuryQuest::m_wins)
                                    .field("m_placersShip", &TreasuryQuest::m_placersShip)
                                    .field("m_placersWater", &TreasuryQuest::m_placersWater)
                                    .field("m_placersGun", &TreasuryQuest::m_placersGun)
                                    .field("m_guns", &TreasuryQuest::m_guns)
                                    .field("m_wicks", &TreasuryQuest::m_wicks)
                                    .field("m_gunBlock", &TreasuryQuest::m_gunBlock)
                                    .field("m_ball", &TreasuryQuest::m_ball)
                                    .field("m_infoText", &TreasuryQuest::m_infoText)
                                    .optional("m_bgBonus", &TreasuryQuest::m_bgBonus)
                                    .operation("onBtnPress", &TreasuryQuest::onBtnPress)
                                    .operation("onPointerMove", &TreasuryQuest::onPointerMove);

TreasuryQuest::ZQVSlotBonusTreasuryQuest() {
    m_id = Slots::ZQMSlotModel::BONUS_TREASURY_QUEST;
}

void TreasuryQuest::prepare() {
    highlight_.buttons = m_buttons;
    btnEnable(false);
    highlight_.reset(true);
}

void TreasuryQuest::btnEnable(bool on) {
    for (const auto& button : m_buttons) button->enable(on);
}

void TreasuryQuest::begin() {
    engine::setActive(m_bgBonus, true);
    // m_isReplace stays set until the first turn, so that offered draws earlier shots at once
    // instead of firing them.
    m_isReplace = m_isResolveGunRotate = true;
    m_isLastHit = false;
    m_infoText->setText("");
    show();
    sounds().playBonusLoop(0.4f);
    for (const auto& button : m_buttons) button->setActive(true);
    btnEnable(false);
    for (const auto& anims : {m_buttonsAnim, m_watersAnim})
        for (const auto& anim : anims) engine::setActive(anim, false);
    for (const auto& win : m_wins) engine::setActive(win, false);
    for (const auto& wick : m_wicks) engine::setActive(wick, false);
    m_ball->hide();
    // 6 is the middle of the directions 0 to 12 and stands for 90 degrees.
    m_mousePos = 6;
    gunShow();
}

void TreasuryQuest::gunShow() {
    // Directions count from 0 but the places in m_guns from 1, hence d + 1.
    for (std::int32_t d = 0; d < std::ssize(m_guns); ++d) engine::setActive(at(m_guns, d + 1), d == m_mousePos);
}

std::int32_t TreasuryQuest::direction(engine::Vec2 pointer, float cannon) {
    const float angle = std::abs(std::atan2(pointer.y, pointer.x - cannon)) * 180 / 3.14159265f;
    // The range from 60 to 120 degrees makes 12 steps of 5: 90 gives 6, 72 gives 2.4 and so 2, and
    // a flat 45 is clamped to 0.
    return static_cast<std::int32_t>(std::nearbyint((std::clamp(angle, 60.f, 120.f) - 60) / 60 * 12));
}

void TreasuryQuest::onPointerMove(engine::PointerEvent& event) {
    if (m_isResolveGunRotate) gunRotate(event.at);
}

void TreasuryQuest::gunRotate(engine::Vec2 pointer) {
    const std::int32_t now = direction(pointer, m_gunBlock->transform().bounds().center().x);
    if (now == m_mousePos) return;
    m_mousePos = now;
    gunShow();
}

void TreasuryQuest::showWin(std::int32_t pos, std::int32_t win) {
    engine::Text* text = at(m_wins, pos);
    if (!text) return;
    text->setText(std::to_string(win));
    text->object().setActive(true);
}

void TreasuryQuest::offered(const ZQData& turn) {
    const std::string game = turn.attrStr("game").value_or("");
    const auto history = pairs(turn.attrStr("history"));
    if (m_actions == "end") {
        // The game can be ended only now. One that was left after its last shot has nothing more to show.
        send("end");
        // Once a shot was played since begin, m_isReplace is false and the exit is left to the
        // timer set in made.
        if (m_isReplace) bonusExit();
    } else if (game == "start") {
        m_attemptCurrent = 1;
        m_isReplace = false;
        btnEnable(true);
        writeInfoSteps();
    } else if (game == "continue" && !history.empty()) {
        m_pos = history.back()[0];
        m_win = history.back()[1];
        // After 2 shots this is attempt 3, as long as m_attempts allows it.
        m_attemptCurrent = std::min(m_attempts, static_cast<std::int32_t>(history.size()) + 1);
        // std::exchange clears the flag as it reads it, so the board is restored at most once
        // after begin. Later offers are taken as a new shot, the last pair in the history.
        if (!std::exchange(m_isReplace, false)) {
            btnEnable(false);
            return animCell();
        }
        btnEnable(true);
        for (const auto& shot : history) {
            // A miss leaves no wreck and no sum to restore.
            if (shot[1] <= 0) continue;
            sink(shot[0], 1);
            showWin(shot[0], shot[1]);
        }
        writeInfoSteps();
    }
}

void TreasuryQuest::onBtnPress(std::int32_t pos) {
    m_pos = pos;
    // A finger hasn't moved over the sea before it touches a ship, so the cannon may still point elsewhere.
    if (const auto* ship = at(m_buttons, pos)) gunRotate(ship->transform().bounds().center());
    // animCell still needs m_mousePos for the muzzle, so pointer moves are ignored from here until
    // afterHit.
    m_isResolveGunRotate = false;
    engine::setActive(at(m_wicks, m_mousePos + 1), true);
    btnEnable(false);
    send("select", {{"pos", std::to_string(pos)}});
}

void TreasuryQuest::made(const ZQData& turn) {
    if (turn.attrStr("game") != "end" || !turn.isAttr("pos")) return;
    m_pos = turn.attrInt("pos");
    m_win = turn.attrInt("content");
    m_attemptCurrent = std::min(m_attempts, m_attemptCurrent + 1);
    // Set before animCell, which may call afterHit directly; there it keeps the controls locked.
    m_isLastHit = true;
    m_isReplace = false;
    animCell();
    callLater(&TreasuryQuest::bonusExit, 5);
}

void TreasuryQuest::animCell() {
    for (const auto& wick : m_wicks) engine::setActive(wick, false);
    const engine::Object *to = at(m_win >= 1 ? m_placersShip : m_placersWater, m_pos),
                         *from = at(m_placersGun, m_mousePos + 1);
    // Without both ends there is no flight whose end could go on with the turn, so afterHit is
    // called at once.
    if (!to || !from) return afterHit();
    const engine::Vec3 start = from->transform().position(), end = to->transform().position();
    // The ball is first put at the muzzle in full size; then it flies off and shrinks to a
    // twentieth.
    m_ball->moveTo(start.x, start.y);
    m_ball->scaleTo(1, 1);
    m_ball->show();
    sounds().playBonusShoot(false);
    m_ball->onMoveEnd = [this](ZQVObject&) { onBallEnd(); };
    m_ball->moveTo(end.x, end.y, 1, 0.01f, ZQVTweenMethod::EaseOut);
    m_ball->scaleTo(0.05f, 0.05f, 1, 0.01f, ZQVTweenMethod::EaseOut);
    m_gunBlock->play("gun" + std::to_string(m_mousePos + 1));
}

// A ship sunk just now is played from 0, one restored from the history from 1.
void TreasuryQuest::sink(std::int32_t pos, double from) {
    if (auto* ship = at(m_buttons, pos)) ship->setActive(false);
    engine::Animator* wreck = at(m_buttonsAnim, pos);
    engine::setActive(wreck, true);
    if (wreck) wreck->play("anim" + std::to_string(pos), from);
}

void TreasuryQuest::onBallEnd() {
    m_ball->hide();
    if (m_win < 1) {
        engine::Animator* water = at(m_watersAnim, m_pos);
        engine::setActive(water, true);
        if (water) water->play("water");
        sounds().playBonusShootMiss(false);
        return callLater(&TreasuryQuest::afterHit, 2);
    }
    // A hit and a miss both wait 2 seconds before afterHit; after a hit the sum appears at that
    // moment.
    sink(m_pos, 0);
    sounds().playBonusShootTarget(false);
    callLater(&TreasuryQuest::animWin, 2);
}

void TreasuryQuest::animWin() {
    showWin(m_pos, m_win);
    afterHit();
}

void TreasuryQuest::afterHit() {
    for (const auto& water : m_watersAnim) engine::setActive(water, false);
    writeInfoSteps();
    // After the last shot the controls stay locked until bonusExit comes from its timer.
    if (m_isLastHit) return;
    btnEnable(true);
    m_isResolveGunRotate = true;
}

void TreasuryQuest::writeInfoSteps() {
    m_infoText->setText(localizable("slots.slots_piracyattack.attempt") + " " + std::to_string(m_attemptCurrent) + " " +
                        localizable("slots.slots_piracyattack.from") + " " + std::to_string(m_attempts));
}

void TreasuryQuest::ended() {
    sounds().stopBonusLoop();
    engine::setActive(m_bgBonus, false);
}

}  // namespace ZQ::Slot::Bonus
