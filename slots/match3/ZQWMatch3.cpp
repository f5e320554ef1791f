/*
 * Shows a match-3 round over a slot machine and sends its win on. initMatch3() clears the window
 * and waits for the model's eInit, on which onMatch3InitEnd() shows the board and signs the events
 * of play. During a move m_points grows with the matches as they are animated, and at the end of
 * the move it takes the model's value. When no moves are left, exit() runs after a delay, hides
 * the window and sends the result. The popup listens for the end of a turn on its own and shows
 * the outcome in the meantime.
 */
#include "slots/match3/ZQWMatch3.h"

#include "core/FilledText.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "game/table/WinWeight.h"
#include "match3/ZQVMatch3Boosters.h"
#include "match3/ZQVMatch3Field.h"
#include "match3/ZQVMatch3PayTable.h"
#include "match3/ZQVMatch3Progress.h"
#include "match3/ZQVMatch3Score.h"
#include "match3/ZQVMatch3Sounds.h"
#include "match3/ZQVMatch3Title.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotUtil.h"
#include "slots/ZQWSlot.h"
#include "ui/Celebration.h"
#include "ui/ZQVTweenBase.h"

namespace ZQ::Slot::Match3 {

using W = ZQWMatch3;
using Slots::ZQMSlotUtil;

// A layout may lack m_txtSteps, m_progressDouble, m_boosters and m_back, so the code tests them
// for null or passes them to the engine's helpers.
static const auto window = engine::Class<W>("ZQ::Slot::Match3::ZQWMatch3")
                               .base<Match3Window>()
                               .field("m_txtPoints", &W::m_txtPoints)
                               .inSomeTemplate("m_txtSteps", &W::m_txtSteps)
                               .field("m_score", &W::m_score)
                               .field("m_animTitle", &W::m_animTitle)
                               .field("m_progress", &W::m_progress)
                               .inSomeTemplate("m_progressDouble", &W::m_progressDouble)
                               .field("m_payTable", &W::m_payTable)
                               .inSomeTemplate("m_boosters", &W::m_boosters)
                               .optional("m_back", &W::m_back);
static const auto popup = engine::Class<ZQVMatch3Popup>("ZQ::Slot::Match3::ZQVMatch3Popup")
                              .base<ZQVObject>()
                              .field("m_txt1", &ZQVMatch3Popup::m_txt1)
                              .field("m_txt2", &ZQVMatch3Popup::m_txt2)
                              .field("m_txt3", &ZQVMatch3Popup::m_txt3)
                              .optional("m_backWin", &ZQVMatch3Popup::m_backWin)
                              .optional("m_backLose", &ZQVMatch3Popup::m_backLose);

void ZQWMatch3::onCreate() {
    ZQVObject::onCreate();
    m_slot = m_context.as<Slots::ZQWSlot>();
    // The model is made before the panels are created, since they are given this window and can
    // reach the model through it.
    m_model = std::make_shared<ZQMMatch3Model>();
    for (ZQVObject* panel : std::initializer_list<ZQVObject*>{m_sounds.get(), m_score.get(), m_animTitle.get(),
                                                              m_progress.get(), m_progressDouble.get()})
        if (panel) panel->create(this);
}

void ZQWMatch3::onRetire() {
    // Signed events and pending calls go first, so that none of them runs once the model is gone.
    clear();
    m_model = nullptr;
    ZQVObject::onRetire();
}

bool ZQWMatch3::isBoosterOpen(std::int32_t id) const {
    // A booster's number is also the lowest coin that opens it: booster 3 is open from coin 3 on.
    // Without a machine, none is open.
    return m_slot && m_slot->m_modelSlot && m_slot->m_modelSlot->coinCurrent() >= id;
}

std::string ZQWMatch3::moneyShort(double value) const {
    return ZQMSlotUtil::moneyShort(static_cast<std::int64_t>(value));
}

// The course of a round.

void ZQWMatch3::initMatch3(std::int32_t type, const std::vector<std::int32_t>& numbers) {
    // This drops all signed events, so it has to come before the signing below.
    clear();
    // The type must be known before eInit, whose handler asks whether the round is a gamble.
    m_model->m_bonusId = type;
    eventSign(ZQMMatch3Model::eInit, &W::onMatch3InitEnd);
    // Six or eight numbers start the round here. With other counts, such as the empty default, the
    // window stays hidden until the model gets its info from the server.
    if (numbers.size() == 6 || numbers.size() == 8) m_model->initFromNumbers(numbers);
}

void ZQWMatch3::resumeMatch3(std::int32_t type, const ZQDataPtr& info) {
    initMatch3(type);
    if (!info) return;
    m_model->initFromInfo(*info);
    // A move counts only after the server has offered it.
    m_model->state().set(MState::Nogame);
    eventSign(ZQES::eBonusTurnOffer, &W::onBonusTurnOffer);
}

void ZQWMatch3::onBonusTurnOffer(ZQEvent&) {
    // Only the first offer after resuming opens the board for moves; the model handles later ones
    // by itself.
    eventUnsign(ZQES::eBonusTurnOffer, &W::onBonusTurnOffer);
    m_model->state().set(MState::Wait);
    if (m_boosters) m_boosters->init();  // which boosters are open depends on the coin with which the round was won
}

// onAwake() calls this too, so it leaves alone m_model, which only onCreate() makes.
void ZQWMatch3::clear() {
    eventUnsignAll();
    cancelCalls();
    m_txtPoints->setText("");
    engine::setText(m_txtSteps, "");
    engine::setActive(m_back, false);
    if (m_field) m_field->clear();
}

void ZQWMatch3::onMatch3InitEnd(ZQEvent&) {
    // One initMatch3() sets up one round; a later eInit is ignored until the next call.
    eventUnsign(ZQMMatch3Model::eInit, &W::onMatch3InitEnd);
    const ZQEM& events = m_model->events();
    show();
    bringToFront();
    engine::setActive(m_back, true);
    // The win starts from the model and not from 0, because a resumed round may already have a
    // score.
    m_points = ZQCommon::toLong(m_model->win());
    m_model->state().set(MState::Wait);
    engine::setText(m_txtSteps, std::to_string(m_model->m_step));
    engine::setActive(m_progressDouble, m_model->isGamble());
    if (m_progressDouble) m_progressDouble->pointsSet();
    m_progress->hideProgress();
    m_payTable->initScores(*this);
    m_field->initField();
    if (m_boosters) m_boosters->init();

    // These stay signed until clear() drops them with all the others.
    eventSign(events.eModelSwap, &W::onModelSwap);
    eventSign(events.eAnimCombStart, &W::onAnimCombStart);
    eventSign(events.eModelTurnEnd, &W::onStepChange);
    eventSign(ZQEM::eStepPlus, &W::onStepChange);
    eventSign(events.eAnimChestEnd, &W::onAnimChestEnd);
    eventSign(events.eModelInsteadStepsResult, &W::onModelInsteadStepsResult);
    eventSign(events.eAnimInsteadStepsBomb, &W::onAnimInsteadStepsBomb);
    eventSign(events.eAnimInsteadStepsBombEnd, &W::onAnimInsteadStepsBombEnd);
    eventSign(events.eAnimTurnEnd, &W::onAnimTurnEnd);

    // A gamble shows its target. A bonus with 20 of 20 moves left shows the moves, and one resumed
    // with 12 of 20 shows the points won so far.
    if (m_model->isGamble())
        m_txtPoints->setText(filledText("slots.round_double", {{"#points#", points(m_model->m_doublewin)}}));
    else if (m_model->m_step == m_model->m_steps)
        m_txtPoints->setText(filledText("slots.round_moves", {{"#moves#", std::to_string(m_model->m_step)}}));
    else
        pointsShow();
    eventSend(eInitWindowEnd, this);
}

void ZQWMatch3::pointsShow() {
    // In a gamble the text with the target stays during play.
    if (m_model->isGamble()) return;
    const std::string won = points(static_cast<double>(m_points), true);
    // Once the chest score is known, the moves that count are those to be replaced by bombs.
    const std::int32_t moves = m_model->m_isChestScore ? m_model->m_insteadSteps : m_model->m_step;
    const char* text = m_model->m_isInsteadSteps ? "slots.round_won"
                       : moves == 1              ? "slots.round_points_last"
                                                 : "slots.round_points";
    m_txtPoints->setText(filledText(text, {{"#points#", won}, {"#moves#", std::to_string(moves)}}));
}

void ZQWMatch3::onAnimCombStart(ZQEvent& e) {
    const auto* comb = e.m_data.as<ZQMMatch3Combination>();
    if (!comb) return;
    // A match with a score of 30 at a price of 10 adds 300. The cast makes the product 64 bits
    // wide. The sum is provisional, as onAnimTurnEnd() replaces it.
    m_points += static_cast<std::int64_t>(m_model->m_price) * comb->score();
    pointsShow();
}

void ZQWMatch3::onStepChange(ZQEvent&) {
    stepChange();
}

void ZQWMatch3::stepChange() {
    // The number shrinks to 0.6, changes while it is smallest, swells to 1.4 and settles at 1.
    // Each stage starts the next from onScaleEnd. If the text has no ZQVObject, it changes at
    // once.
    auto* steps = m_txtSteps ? m_txtSteps->get<ZQVObject>() : nullptr;
    const std::string text = std::to_string(m_model->m_step);
    if (!steps) return engine::setText(m_txtSteps, text);
    // The text is captured by value, so the animation shows the count from its start even if
    // m_step changes meanwhile.
    steps->onScaleEnd = [this, text](ZQVObject& small) {
        m_txtSteps->setText(text);
        // This replaces the handler that is running, so the code after it uses only the parameter
        // and no captured values.
        small.onScaleEnd = [](ZQVObject& large) {
            // Cleared before the last stage, or the end of that stage would start it again.
            large.onScaleEnd = nullptr;
            large.scaleTo(1, 1, 0.1f, 0, ZQVTweenMethod::EaseInOut);
        };
        small.scaleTo(1.4f, 1.4f, 0.25f, 0, ZQVTweenMethod::EaseInOut);
    };
    steps->scaleTo(0.6f, 0.6f, 0.25f, 0, ZQVTweenMethod::EaseInOut);
}

void ZQWMatch3::onAnimChestEnd(ZQEvent&) {
    m_points += static_cast<std::int64_t>(m_model->m_price) * m_model->m_chestScoreResult;
    // The chest counts towards the win in both kinds of round, but a gamble keeps its own text.
    if (m_model->isBonus())
        m_txtPoints->setText(
            filledText("slots.round_chest", {{"#points#", points(static_cast<double>(m_points), true)}}));
}

void ZQWMatch3::onAnimInsteadStepsBomb(ZQEvent&) {
    // The count is set to 0 when the result for the left-over moves arrives, so the first of five
    // bombs reads 1 of 5.
    ++m_stepInstead;
    m_txtPoints->setText(filledText("slots.round_bomb", {{"#step#", std::to_string(m_stepInstead)},
                                                         {"#steps#", std::to_string(m_model->m_insteadSteps)}}));
}

void ZQWMatch3::onAnimInsteadStepsBombEnd(ZQEvent&) {
    m_txtPoints->setText(localizable("slots.round_sum"));
}

void ZQWMatch3::onAnimTurnEnd(ZQEvent&) {
    // The model's win replaces the animated sum, so differences between the two do not pile up
    // over the moves.
    m_points = ZQCommon::toLong(m_model->win());
    if (m_model->m_step) return pointsShow();
    if (m_model->isBonus())
        m_txtPoints->setText(filledText("slots.round_end", {{"#points#", points(m_model->win(), true)}}));
    // The popup opens after 2.1, which leaves it 3.5 before the window closes.
    callLater(&W::exit, 5.6f);
}

void ZQWMatch3::exit() {
    const bool isGamble = m_model->isGamble();
    clear();
    hide();
    // A gamble pays all or nothing: with a target of 500, a win of 480 becomes 0 and one of 500 is
    // paid in full.
    if (isGamble && static_cast<double>(m_points) < m_model->m_doublewin) m_points = 0;
    eventSend(eResult, m_points);
    eventSend(isGamble ? ZQES::eMatch3GambleResult : ZQES::eMatch3BonusResult, m_points);
}

// The popup with the win.

void ZQVMatch3Popup::onStart() {
    m_match3 = object().findAbove<ZQWMatch3>();
    // The popup signs the event itself, so the window's clear() does not take it away between
    // rounds.
    eventSign(Match3Rules::round().events.eAnimTurnEnd, &ZQVMatch3Popup::onAnimTurnEnd);
    hidePopup();
}

void ZQVMatch3Popup::onAnimTurnEnd(ZQEvent& e) {
    // Turn ends that carry a value other than 0 are passed over, so the popup stays hidden between
    // moves.
    if (!e.m_data.as<std::int64_t>(0)) callLater(&ZQVMatch3Popup::winShow, 2.1f);
}

void ZQVMatch3Popup::winShow() {
    const ZQMMatch3Model& model = m_match3->round();
    // A bonus counts as won whatever its score. A gamble has to reach its target, and equal is
    // enough, as in exit().
    const bool isWon = model.isBonus() || model.win() >= model.m_doublewin;
    show();
    m_match3->m_txtPoints->setText("");
    m_txt1->setText(!isWon ? "" : localizable(model.isBonus() ? "slots.round_winnings" : "slots.round_doubled"));
    m_txt2->setStyle(isWon ? "win" : "lost");
    m_txt2->setText(isWon ? Match3Window::points(model.win(), true) : localizable("slots.round_over"));
    m_txt3->setText(isWon ? localizable("slots.round_currency") : "");
    engine::setActive(m_backWin, isWon);
    engine::setActive(m_backLose, !isWon);
    if (isWon) m_match3->sounds()->play(&ZQVMatch3Sounds::bonus_win);
    const auto* slot = object().findAbove<ZQWSlot>();
    // Only a win that the machine weighs as Feast or more is celebrated; without a machine above
    // the popup this is skipped.
    if (isWon && slot && slot->m_modelSlot->weight(ZQCommon::toLong(model.win())) >= winWeight::Feast)
        Celebration::behind(object());
    callLater(&ZQVMatch3Popup::hidePopup, isWon ? 4.5f : 3.5f);
}

}  // namespace ZQ::Slot::Match3
