/*
 * Lets three coffin values be matched with coloured lights, then turns a wheel to the colour and
 * multiplier that the server reports. begin starts a chain of delayed calls that opens the coffins
 * and sends the opening move; the "spin" offer brings the values and sets off the lights. The
 * order picked last, m_LightSelect, is what onSpin sends and what showResult later needs to tell
 * the coffins apart. engineUpdate drives both the lights and the wheel, and gameEnd closes the
 * game.
 */
#include "slots/bonus/ZQVSlotBonusRGB.h"

#include "core/ZQCommon.h"
#include "engine/Animator.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/World.h"
#include "slots/ZQMSlotModel.h"
#include "ui/ZQVTweenBase.h"

namespace ZQ::Slot::Bonus {

using RGB = ZQVSlotBonusRGB;

static const auto declaration = engine::Class<RGB>("ZQ::Slot::Bonus::ZQVSlotBonusRGB")
                                    .base<SideGame>()
                                    .optional("m_bgBonus", &RGB::m_bgBonus)
                                    .field("m_reel", &RGB::m_reel)
                                    .field("m_roulettePlacer", &RGB::m_roulettePlacer)
                                    .field("m_btnSpin", &RGB::m_btnSpin)
                                    .field("m_btnStop", &RGB::m_btnStop)
                                    .field("m_btnChColors", &RGB::m_btnChColors)
                                    .field("m_btnCollect", &RGB::m_btnCollect)
                                    .field("m_info", &RGB::m_info)
                                    .field("m_bet1", &RGB::m_bet1)
                                    .field("m_bet2", &RGB::m_bet2)
                                    .field("m_bet3", &RGB::m_bet3)
                                    .field("m_tombsAnim", &RGB::m_tombsAnim)
                                    .field("m_Lights", &RGB::m_Lights)
                                    .field("m_LightRounds", &RGB::m_LightRounds)
                                    .field("m_Projectors", &RGB::m_Projectors)
                                    .field("m_light_variants", &RGB::m_light_variants)
                                    .field("m_rouletteBlockFloat", &RGB::m_rouletteBlockFloat)
                                    .field("m_rouletteBlock", &RGB::m_rouletteBlock)
                                    .operation("beginFlash", &RGB::beginFlash)
                                    .operation("stopFlash", &RGB::stopFlash)
                                    .operation("onSpin", &RGB::onSpin)
                                    .operation("clickCollect", &RGB::clickCollect);

static constexpr float lightTime = 22.f / 30;  // seconds that one order of the lights stays

RGB::ZQVSlotBonusRGB() {
    m_id = Slots::ZQMSlotModel::BONUS_RGB;
}

void RGB::prepare() {
    wheel_.wheel = m_reel;
}

// Each call names the whole set that is to be seen: buttons({m_btnStop}) also hides the other
// three, and an empty list hides all four.
void RGB::buttons(std::initializer_list<engine::Button*> shown) {
    for (engine::Button* button : {m_btnSpin.get(), m_btnStop.get(), m_btnChColors.get(), m_btnCollect.get()})
        button->object().setActive(std::find(shown.begin(), shown.end(), button) != shown.end());
}

// The rings in m_LightRounds are left out, so after a stop they go on showing the colours that
// were picked.
void RGB::showLights(bool shown) {
    for (const Images* images : {&m_Lights, &m_Projectors})
        for (const auto& image : *images) engine::setActive(image, shown);
}

void RGB::showValues(bool shown) {
    for (const auto& value : {m_bet1, m_bet2, m_bet3}) value->object().setActive(shown);
}

void RGB::begin() {
    m_LightSelect = 0;
    lights_ = stoppedOnce_ = valued_ = over_ = false;
    wheel_.shuffle();
    buttons({});
    showLights(false);
    for (const auto& ring : m_LightRounds) engine::setActive(ring, false);
    for (const auto& tomb : m_tombsAnim) engine::setActive(tomb, false);
    showValues(false);
    m_rouletteBlock->hide();
    m_rouletteBlockFloat->hide();
    engine::setActive(m_bgBonus, true);
    m_info->setText("");
    show();
    sounds().playBonusLoop(0.4f);
    callLater(&RGB::ProcessStep1, 1);
}

void RGB::ProcessStep1() {
    if (over_) return;
    for (const auto& tomb : m_tombsAnim) {
        if (!tomb) continue;
        tomb->object().setActive(true);
        tomb->play("tombopen");
    }
    sounds().playRGBCoffinStart();
    callLater(&RGB::ProcessStep2, 5);
}

/// Sends the opening move, unless it was made before the player left the game.
void RGB::ProcessStep2() {
    if (!over_ && !valued_) send("");
}

void RGB::offered(const ZQData& turn) {
    if (m_actions == "spin") {
        std::vector<std::string> cells = ZQCommon::stringToArray(turn.attrStr("cells").value_or(""), ",");
        // resize fills missing cells with "0" and drops extra ones, so the three reads below stay
        // in range: "5,10" becomes 5, 10 and 0.
        cells.resize(3, "0");
        m_bet1->setText(cells[0]);
        m_bet2->setText(cells[1]);
        m_bet3->setText(cells[2]);
        valued_ = true;
        // This first run of the lights lasts 8 seconds, from 2 to 10 after the offer, unless the
        // player stops it sooner.
        callLater(&RGB::beginFlash, 2);
        callLater(&RGB::stopFlash, 10);
    } else if (m_actions == "end" && !valued_) {
        // over_ makes the opening steps that are still waiting do nothing, so the coffins don't
        // open while gameEnd is due.
        over_ = true;
        for (const auto& tomb : m_tombsAnim) engine::setActive(tomb, false);
        buttons({});
        callLater(&RGB::gameEnd, 2);
    }
}

/// If the coffins have opened before the first offer came, the opening move is sent only now.
void RGB::first(const ZQData&) {
    if (!isCallPending(&RGB::ProcessStep1) && !isCallPending(&RGB::ProcessStep2)) ProcessStep2();
}

void RGB::beginFlash() {
    showValues(true);
    m_info->setText(own("bonusrgb_press_stop"));
    buttons({m_btnStop});
    // Zero lets the next engineUpdate pick colours at once instead of after lightTime.
    untilChange_ = 0;
    lights_ = true;
}

void RGB::changeLights() {
    m_LightSelect = ZQCommon::getRnd(0, 5);
    // Place k gets the variant that the order names: with "2,3,1" the first light and ring take
    // the colour of variant 2, the second that of 3 and the third that of 1.
    const auto colors = numbers(m_light_combinations[m_LightSelect]);
    for (std::int32_t k = 1; k <= 3; ++k) {
        const engine::Image* variant = at(m_light_variants, colors[static_cast<std::size_t>(k - 1)]);
        for (const Images* images : {&m_Lights, &m_LightRounds})
            if (engine::Image* image = at(*images, k); image && variant) image->setColor(variant->color());
        if (engine::Image* beam = at(m_Projectors, k); beam && variant)
            beam->setColor(engine::Color{variant->color().r, variant->color().g, variant->color().b, beam->color().a});
        engine::setActive(at(m_LightRounds, k), true);
    }
    showLights(true);
    sounds().playRGBChangeColors();
}

void RGB::stopFlash() {
    // If the player stops the lights, the timed call from offered is still waiting and would cut
    // into a second run.
    cancelCalls(&RGB::stopFlash);
    lights_ = false;
    m_info->setText(own(stoppedOnce_ ? "bonusrgb_press_spin" : "bonusrgb_press_color_spin"));
    // stoppedOnce_ is set only further down, so here it still tells of an earlier stop. The first
    // stop brings in the wheel and offers another change of colours; the second leaves only the
    // spin.
    if (stoppedOnce_) {
        buttons({m_btnSpin});
    } else {
        moveDownRoulette();
        buttons({m_btnChColors, m_btnSpin});
    }
    stoppedOnce_ = true;
    showLights(false);
}

void RGB::moveDownRoulette() {
    m_rouletteBlockFloat->show();
    m_rouletteBlockFloat->onMoveEnd = [this](ZQVObject&) {
        m_rouletteBlockFloat->hide();
        m_rouletteBlock->show();
    };
    const engine::Vec3 to = m_roulettePlacer->transform().position();
    m_rouletteBlockFloat->moveTo(to.x, to.y, 1, 0.01f, ZQVTweenMethod::EaseOut);
}

void RGB::onSpin() {
    buttons({});
    // Planned before the send, because made asks whether this call is still pending. If the answer
    // takes longer than 4 seconds, clickStop finds no turning wheel and made passes false.
    callLater(&RGB::clickStop, 4);
    send("spin", {{"colors", m_light_combinations[m_LightSelect]}});
}

void RGB::made(const ZQData& turn) {
    if (turn.attrStr("action") != "spin") return;
    color_ = turn.attrStr("color").value_or("");
    win_ = turn.attrStr("win").value_or("");
    order_ = ZQCommon::stringToArray(m_light_combinations[m_LightSelect], ",");
    const std::int32_t color = turn.attrInt("color"), multi = turn.attrInt("multi");
    // Colour 1 with multiplier 9 gives sector 10. Colour 3 with multiplier 2 fits sectors 3, 5, 7,
    // 9 and 11, and the search takes the first.
    int sector = 0;
    while (sector < 12 && (m_colors[sector] != color || m_symbols[sector] != multi)) ++sector;
    sector %= 12;  // if no sector fits, the first
    wheel_.spin(sector, 360, isCallPending(&RGB::clickStop));
    sounds().playRoulette();
}

void RGB::clickStop() {
    cancelCalls(&RGB::clickStop);
    if (wheel_.turning()) wheel_.brake();
}

void RGB::engineUpdate() {
    const float seconds = engine::world().gameDelta();
    if (lights_ && (untilChange_ -= seconds) <= 0) {
        // Adding instead of assigning carries a late frame over: 0.01 seconds too late makes the
        // next wait 0.723 seconds instead of 0.733.
        untilChange_ += lightTime;
        changeLights();
    }
    if (wheel_.turn(seconds)) showResult();
}

void RGB::showResult() {
    m_info->setText(win_ + " " + own("bonusrgb_points_win") + ", " + own("bonusrgb_press_collect"));
    buttons({m_btnCollect});
    sounds().playRGBCoffinShuffle();
    sounds().playRGBCoffinEmpty();  // the lids of the coffins
    for (std::size_t k = 0; k < order_.size(); ++k) {
        engine::Animator* tomb = at(m_tombsAnim, static_cast<std::int64_t>(k) + 1);
        // With the order 2, 3, 1 and colour 3, coffins 1 and 3 close and coffin 2 stays open.
        if (!tomb || order_[k] == color_) continue;
        tomb->object().setActive(true);
        tomb->play("tombclose");
    }
    callLater(&RGB::gameEnd, 10);
}

void RGB::gameEnd() {
    // clickCollect can come here before the 10 seconds from showResult are over. The waiting call
    // is dropped so that the game isn't finished twice.
    cancelCalls(&RGB::gameEnd);
    buttons({});
    send("end");
    sounds().stopBonusLoop();
    finish();
}

void RGB::ended() {
    engine::setActive(m_bgBonus, false);
}

}  // namespace ZQ::Slot::Bonus
