/*
 * Runs the exchange between a side game, the server and the machine. The init event with this
 * game's number starts a round, offers and move results go to the subclass through offered(),
 * first() and made(), and send() carries the player's moves back. The round ends in report(),
 * which needs three things at once: a running game, a result from finish(), and an offer to the
 * machine since the last move. The last two may come in either order, so both finish() and
 * onTurnOffer() call it.
 */
#include "slots/bonus/SideGame.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "game/adapters/ZQGameCentralized.h"
#include "game/table/WinWeight.h"
#include "game/table/ZQGameButton.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotBonusOrGambleResult.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotUtil.h"
#include "slots/ZQWSlot.h"
#include "social/chat/MessageToast.h"
#include "ui/Celebration.h"
#include "ui/EntranceAnimation.h"

namespace ZQ::Slot::Bonus {

static const auto declaration =
    engine::Class<SideGame>("ZQ::Slot::Bonus::SideGame").base<ZQVObject>().optional("m_slot", &SideGame::m_slot);

void SideGame::onCreate() {
    ZQVObject::onCreate();
    if (!m_slot) m_slot = object().findAbove<ZQWSlot>();
    // Without a machine no event is signed, so the game never starts. model() and sounds() rely on
    // `m_slot` being set.
    if (!m_slot) return;
    // Read before prepare(), so that own() can already build its keys there.
    m_handle = model().handle();
    // In a wide window the board begins at the upper edge.
    if (auto* board = object().find("Board")) MessageToast::giveWay(*board);
    eventSign(ZQES::eBonusTurnOffer, &SideGame::onOffer);
    eventSign(ZQES::eBonusTurnMake, &SideGame::onMake);
    prepare();
    eventSign(ZQES::eTurnOfferEnd, &SideGame::onTurnOffer);
    eventSign(ZQES::eBonusOrGambleInit, &SideGame::onInit);
}

void SideGame::onRetire() {
    cancelCalls();
    ZQVObject::onRetire();
}

Slots::ZQMSlotModel& SideGame::model() const {
    return *m_slot->m_modelSlot;
}

Slots::ZQVSlotSounds& SideGame::sounds() const {
    return *m_slot->m_sounds;
}

void SideGame::onInit(ZQEvent& e) {
    if (e.m_data.as<std::int64_t>(0) != m_id) return;
    playing_ = first_ = true;
    free_ = shown_ = false;
    result_.reset();
    dark_.clear();
    // Calls left from an earlier round are dropped before begin(), so that those which begin()
    // schedules survive. `flashTime_` is read after it and may be set there.
    cancelCalls();
    begin();
    if (flashTime_ > 0) callRepeatedly(&SideGame::flash, flashTime_, flashTime_);
}

void SideGame::flash() {
    if (isShow()) highlight_.step();
}

/// Returns the node "turn" of `bonus`, or an empty one, since servers may leave it out.
static const ZQData& turnOf(const ZQData& bonus, ZQDataPtr& kept) {
    // The caller's pointer keeps the node alive while the returned reference is in use.
    kept = bonus.node("turn");
    if (!kept) kept = zqData("turn");
    return *kept;
}

void SideGame::onOffer(ZQEvent& e) {
    const auto bonus = e.m_data.share<ZQData>();
    if (!bonus || bonus->attrInt("id") != m_id) return;
    m_bonus = bonus;
    // Set before offered(), so that offers() already answers for the new offer there.
    m_actions = bonus->attrStr("turn.actions").value_or("");
    ZQDataPtr turn;
    offered(turnOf(*bonus, turn));
    // turnOf() has filled `turn` by now, even if the server sent none.
    if (std::exchange(first_, false)) first(*turn);
}

void SideGame::onMake(ZQEvent& e) {
    const auto bonus = e.m_data.share<ZQData>();
    if (!bonus || bonus->attrInt("id") != m_id) return;
    for (const auto& button : std::exchange(dark_, {}))
        if (button->m_image) button->m_image->setColor({});
    ZQDataPtr turn;
    made(turnOf(*bonus, turn));
}

void SideGame::chosen(const Buttons& buttons) {
    for (const auto& button : buttons) {
        // Buttons that were disabled before stay out of `dark_`, so onMake() doesn't touch their
        // colour. onMake() resets colours but doesn't enable anything again.
        if (!button->isEnable()) continue;
        button->enable(false);
        dark_.push_back(button);
    }
}

void SideGame::showWin(engine::Object& sign, std::int64_t win) {
    const float weight = model().weight(win);
    const bool great = weight > winWeight::Great;
    shown_ = true;
    sign.setActive(true);
    constexpr float margin = 24;
    // The largest scale that leaves the margin on both sides. In a view 640 wide, a sign of 500
    // gets at most 592 / 500 = 1.18, so 1.35 is cut down while 1.15 still fits.
    const float most = (transform().width() - 2 * margin) / sign.transform().width();
    sign.transform().setScale(engine::Vec3(std::min(most, weight >= winWeight::Feast ? 1.35f : great ? 1.15f : 1)));
    if (weight >= winWeight::Feast) Celebration::behind(sign);
    auto* number = sign.find<engine::Text>();
    if (!number) return;
    number->setText(Slots::ZQMSlotUtil::points(win, false));
    if (great) EntranceAnimation::popIn(number->object(), 1.9f, 1);
}

void SideGame::onTurnOffer(ZQEvent& e) {
    const auto* place = e.m_data.as<ZQData>();
    // An offer with a "bonus" node still belongs to a side game, and clears the flag again.
    free_ = place && !place->isNode("bonus");
    report();
}

void SideGame::send(std::string_view action, std::initializer_list<std::pair<std::string_view, std::string>> more) {
    const auto turn = zqData("turn");
    turn->attrAdd("place", 1);
    if (!action.empty()) turn->attrAdd("action", action);
    for (const auto& [name, value] : more) turn->attrAdd(name, value);
    // An offer from before this move no longer counts. Otherwise report() could end the game while
    // the move is still unanswered.
    free_ = false;
    highlight_.reset(false);
    eventSend(ZQ::Game::ZQGameCentralizedSlot::eventTurnSend, turn);
}

void SideGame::finish(std::int64_t win, engine::Value data) {
    // The first result stands; later calls in the same round are ignored.
    if (!playing_ || result_) return;
    result_ = {win, std::move(data)};
    report();
}

void SideGame::report() {
    if (!playing_ || !result_ || !free_) return;
    // Cleared before ended() and the event, so that a finish() or an offer which they trigger
    // can't report twice.
    playing_ = false;
    cancelCalls();
    ended();
    const auto result = std::make_shared<ZQMSlotBonusOrGambleResult>(m_id, result_->win, result_->data);
    result->m_isShown = shown_;
    eventSend(ZQMSlotModel::isGambleID(m_id) ? ZQES::eGambleEnd : ZQES::eBonusEnd, result);
    hide();
}

std::vector<std::int32_t> SideGame::numbers(const std::optional<std::string>& text) {
    return ZQCommon::arrayToListInt(ZQCommon::stringToArray(text.value_or(""), ","));
}

std::vector<std::vector<std::int32_t>> SideGame::pairs(const std::optional<std::string>& text) {
    std::vector<std::vector<std::int32_t>> all;
    for (const std::string& entry : ZQCommon::stringToArray(text.value_or(""), ",")) {
        all.push_back(ZQCommon::arrayToListInt(ZQCommon::stringToArray(entry, ":")));
        // Missing numbers become 0 and surplus ones are cut: "3:200:1:9" gives {3, 200, 1}.
        all.back().resize(3);
    }
    return all;
}

}  // namespace ZQ::Slot::Bonus
