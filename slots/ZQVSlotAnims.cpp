/*
 * Presents the outcome of spins, bonus games and gambles as texts, lines, moving cells and sounds.
 * Events start each phase: onSpinStart() wipes the old show, and showWinActive() takes the model's
 * result and queues timed steps in m_animHandler. The last queued step leads on to a bonus game,
 * to the end of the free games or to showWinPassive(). The steps run later and share m_result,
 * m_listWin, m_bonusSteps and m_rCombLast, so these are set before anything is queued. skip() and
 * delays() cut the queue short, while a great win's sum can hold it up.
 */
#include "slots/ZQVSlotAnims.h"

#include "core/ZQEvent.h"
#include "engine/Animator.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Input.h"
#include "engine/Parts.h"
#include "game/table/WinWeight.h"
#include "game/table/ZQGameButton.h"
#include "game/table/ZQVAnimHandler.h"
#include "slots/FreeLight.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotBonusOrGambleResult.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotSpinResult.h"
#include "slots/ZQMSlotUtil.h"
#include "slots/ZQVSlotLines.h"
#include "slots/ZQVSlotSounds.h"
#include "slots/ZQVSlotState.h"
#include "slots/ZQWSlot.h"
#include "ui/EntranceAnimation.h"
#include "ui/ZQVTweenBase.h"

namespace ZQ::Slot::Slots {

static const auto declaration = engine::Class<ZQVSlotAnims>("ZQ::Slot::Slots::ZQVSlotAnims")
                                    .base<ZQVObject>()
                                    .field("m_isTransition", &ZQVSlotAnims::m_isTransition)
                                    .field("m_animators", &ZQVSlotAnims::m_animators)
                                    .optional("m_lightning", &ZQVSlotAnims::m_lightning)
                                    .optional("m_txtInfo", &ZQVSlotAnims::m_txtInfo)
                                    .optional("m_txtWin", &ZQVSlotAnims::m_txtWin)
                                    .optional("m_infoBack", &ZQVSlotAnims::m_infoBack)
                                    .optional("m_centerInfo", &ZQVSlotAnims::m_centerInfo)
                                    .optional("m_freespinBorder", &ZQVSlotAnims::m_freespinBorder)
                                    .optional("m_greatWin", &ZQVSlotAnims::m_greatWin)
                                    .optional("m_freeLight", &ZQVSlotAnims::m_freeLight)
                                    .field("m_combs", &ZQVSlotAnims::m_combs);

namespace {

std::string points(std::int64_t number, bool zero = false) {
    return ZQMSlotUtil::points(number, zero);
}

/// The name of a state: two digits.
std::string twoDigits(std::int32_t id) {
    return fmt::format("{:02}", id);
}

}  // namespace

void ZQVSlotAnims::onCreate() {
    ZQVObject::onCreate();
    eventSign(ZQES::eSpinStart, &ZQVSlotAnims::onSpinStart);
    eventSign(ZQES::eSpinStop, &ZQVSlotAnims::onSpinStop);
    eventSign(ZQES::eGambleStart, &ZQVSlotAnims::onGambleStart);
    eventSign(ZQES::eBonusStart, &ZQVSlotAnims::onBonusStart);
    eventSign(ZQES::eFreeze, &ZQVSlotAnims::onFreeze);
    eventSign(ZQES::eMatch3InitEnd, &ZQVSlotAnims::onMatch3InitEnd);
    eventSign(ZQES::eBonusEnd, &ZQVSlotAnims::onBonusEnd);
    eventSign(ZQES::eGambleEnd, &ZQVSlotAnims::onGambleEnd);
    // The slot comes first: the model is taken from it, and the rest of the setup reads the model.
    if (!m_slot) m_slot = get<ZQWSlot>();
    m_model = m_slot->m_modelSlot;
    m_lines = object().find<ZQVSlotLines>();
    m_animHandler = get<Common::ZQVAnimHandler>();
    for (const auto& cell : m_animators) {
        if (!cell) continue;
        // Only cells without a picture path of their own get the machine's folder.
        if (cell->pictures.empty()) cell->pictures = m_model->handle() + "/";
        if (auto* told = cell->get<ZQVSlotAnimCell>()) told->create();
        cell->object().setActive(false);
        engine::setText(cell->object().find<engine::Text>(), "");
    }
    // Where symbols cover two rows: "Double14" lies over cell 14 and the one below.
    m_animatorsDouble.resize(m_animators.size());
    // Names count from 1 and the list from 0, so "Double14" goes to index 13. A missing object
    // leaves null there, which in() passes on and animDouble() accepts.
    for (std::size_t i = 0; i < m_animatorsDouble.size(); ++i) {
        engine::Object* over = object().find(fmt::format("Double{}", i + 1));
        engine::Animator* cell = over ? over->get<engine::Animator>() : nullptr;
        if (!cell) continue;
        m_animatorsDouble[i] = cell;
        cell->pictures = m_model->handle() + "/";
        cell->object().setActive(false);
    }
    engine::setActive(m_lightning, false);
    if (m_centerInfo) m_centerInfo->hide();
    // The model may already hold a result when this view is created; its text and win are then
    // shown at once instead of the welcome.
    if (const auto result = m_model->result()) {
        sayResult(result->winPaid());
        if (!result->win() && result->combinationCount()) say("bonus");  // the bonus game may still be to be played
    } else {
        say("welcome", {{"#name#", m_model->m_name}});
        winSet("");
    }
    engine::setActive(m_freespinBorder, false);
    if (m_greatWin) m_greatWin->changed.connect(this, &ZQVSlotAnims::onGreatWinChange);
}

void ZQVSlotAnims::onRetire() {
    cancelCalls();
    ZQVObject::onRetire();
}

// Each new text goes back to the plain style, because land() may have turned the last one gold. So
// land() has to come after the text is set, not before.
void ZQVSlotAnims::infoSet(const std::string& text) {
    if (!m_txtInfo) return;
    m_txtInfo->setText(text);
    m_txtInfo->setStyle("heading");
}

void ZQVSlotAnims::say(const std::string& what, ZQ::Common::TextMarks marks) {
    infoSet(filledText("slots.say_" + what, marks));
}

// Without a text it writes the model's current win, with "0" for zero. An empty text clears the
// field, which is different.
void ZQVSlotAnims::winSet(std::optional<std::string> text) {
    engine::setText(m_txtWin, text ? *text : points(m_model->win(), true));
}

void ZQVSlotAnims::sayResult(std::int64_t win) {
    say(win ? "won" : "lost", {{"#win#", points(win)}});
    winSet(points(win));
}

// Makes the info text pop in. Wins weighing more than winWeight::Good turn gold and start from the
// larger scale argument, 1.7 instead of 1.2.
void ZQVSlotAnims::land(std::int64_t win) {
    if (!m_txtInfo) return;
    const bool good = m_model->weight(win) > winWeight::Good;
    if (good) m_txtInfo->setStyle("gold");
    EntranceAnimation::popIn(m_txtInfo->object(), good ? 1.7f : 1.2f);
}

void ZQVSlotAnims::celebrate(std::int64_t win) {
    const float weight = m_model->weight(win);
    if (m_greatWin && weight > winWeight::Great) m_greatWin->show(win, weight);
}

// Works in two stages: the first call sends the queue to its end, and a later one, with nothing
// left to skip there, ends the great win's sum. False means that there was nothing to skip.
bool ZQVSlotAnims::skip() {
    if (m_animHandler && m_animHandler->skipToEnd()) {
        m_slot->renewSpin();
        return true;
    }
    if (!isCelebrating()) return false;
    m_greatWin->end();
    return true;
}

// Lets `next` wait for a great win's sum. True means that `next` is queued behind the sum and will
// be called from there; false means that nothing holds it up and the caller has to go on by
// itself.
bool ZQVSlotAnims::delays(void (ZQWSlot::*next)()) {
    if (!m_animHandler) return false;
    m_animHandler->skipToEnd();
    if (!isCelebrating()) return false;
    waitForSum();
    m_animHandler->add(*m_slot, next);
    return true;
}

void ZQVSlotAnims::onGreatWinChange() {
    m_slot->renewSpin();
    // This event releases a queue that waitForSum() has stopped, so it is sent only once the sum
    // is gone.
    if (!isCelebrating()) eventSend(ZQES::eGreatWinEnd);
}

// Queues a step that lasts until eGreatWinEnd. If no sum is showing when its turn comes, the step
// sends the event itself; otherwise the queue would wait for an event that nobody sends.
void ZQVSlotAnims::waitForSum() {
    const auto wait = [this] {
        if (!isCelebrating()) eventSend(ZQES::eGreatWinEnd);
    };
    m_animHandler->add(wait, ZQES::eGreatWinEnd);
}

void ZQVSlotAnims::lightOut() {
    if (m_freeLight) m_freeLight->shine(false);
}

/// Turns the light off a moment after the last free game, even if its wins are still being shown. "Spin" costs chips
/// again, and with the light on the player would take the next spin for a free one.
void ZQVSlotAnims::lightOutSoon() {
    // While a call is pending, another doesn't restart the delay, as when a bonus game ends soon
    // after the spin. onSpinStart() cancels the pending call, so it can't darken a new free game.
    if (m_model->isActionBet() && !isCallPending(&ZQVSlotAnims::lightOut)) callLater(&ZQVSlotAnims::lightOut, 3);
}

// Cells count from 1: position 14 is index 13. Positions outside the list, such as the 0 that
// donor() returns for no cells, give null, so callers have to test the result.
engine::Animator* ZQVSlotAnims::in(const Cells& cells, std::int32_t position) {
    return position >= 1 && position <= std::ssize(cells) ? cells[static_cast<std::size_t>(position - 1)].get()
                                                          : nullptr;
}

void ZQVSlotAnims::stopCells() {
    for (const auto& cell : m_animators) {
        if (!cell) continue;
        cell->stop();
        cell->object().setActive(false);
    }
}

// With `animHandlerClear` false, only lines, cells and cell texts go, and the queue and a great
// win's sum carry on. With true, the queue is emptied before the sum ends, so an eGreatWinEnd sent
// by that end can't set off a leftover step.
void ZQVSlotAnims::animOff(bool animHandlerClear) {
    if (m_lines) m_lines->clear();
    stopCells();
    for (const auto& cell : m_animators)
        if (cell) engine::setText(cell->object().find<engine::Text>(), "");
    if (m_centerInfo) m_centerInfo->hide();
    cancelCalls(&ZQVSlotAnims::showWinLineIfLinesAll);
    cancelCalls(&ZQVSlotAnims::expandLine);
    if (!animHandlerClear) return;
    if (m_animHandler) {
        m_animHandler->addFromEnd();  // so that clear() drops the result of free games, too
        m_animHandler->clear();
    }
    if (m_greatWin) m_greatWin->end();
}

// Clears less than animOff(): the lines, the info text and a great win's sum stay.
void ZQVSlotAnims::onMatch3InitEnd(ZQEvent&) {
    stopCells();
    if (m_animHandler) m_animHandler->clear();
}

void ZQVSlotAnims::onSpinStart(ZQEvent&) {
    animOff(true);
    eventUnsign(ZQES::eAnimStart, &ZQVSlotAnims::onAnimStartBubbleRepeat);
    eventUnsign(ZQES::eAnimStart, &ZQVSlotAnims::onAnimStartBubbleOnce);
    cancelCalls(&ZQVSlotAnims::signAnimStartBubbleOnce);
    // A round that needs no bet is a free game. If there is neither a free game nor a bet, the
    // texts and the frame are left as they are.
    const bool free = !m_model->isActionBet() && m_model->isActionRound();
    cancelCalls(&ZQVSlotAnims::lightOut);
    if (m_freeLight) m_freeLight->shine(free);
    if (!free && !m_model->isActionBet()) return;
    winSet("");
    engine::setActive(m_infoBack, free);
    engine::setActive(m_freespinBorder, free);
    if (!free) return say("spin");
    // freeround() still includes the game now starting: of 10 games with 3 left, this is number 10
    // - 3 + 1 = 8.
    const std::int32_t all = m_model->freeroundAll(), round = all - m_model->freeround() + 1;
    const bool multiplies = m_model->multiplicator() > 1, frozen = m_model->handle() == "slots_snowqueen";
    // A multiplier takes precedence over the frozen text, so that the player sees the factor.
    say(multiplies ? "free_multi"
        : frozen   ? "frozen"
                   : "free",
        {{"#round#", std::to_string(round)},
         {"#all#", std::to_string(all)},
         {"#multi#", std::to_string(m_model->multiplicator())},
         {"#win#", points(m_model->freeroundWin(), true)}});
}

// Turns the model's result into a queue of timed steps. Nothing of the lines is drawn here;
// showWinLine() and the other steps do that when their turn comes.
void ZQVSlotAnims::showWinActive() {
    m_result = m_model->result();
    m_bonusSteps = 0;
    m_rCombLast = nullptr;
    m_listWin.clear();
    lightOutSoon();
    if (m_freeLight && !m_model->isActionBet()) m_freeLight->prepare();
    if (!m_animHandler) return;
    m_animHandler->clear();
    if (!m_result) return m_animHandler->add(*this, &ZQVSlotAnims::showWinPassive);
    if (m_result->win() == 0) {
        // A spin without a win may still hold a combination that starts a game, so "lost" appears
        // only when there is none.
        say(m_result->m_isRefused ? "refused" : m_result->combinationCount() ? "bonus" : "lost");
        winSet("0");
    }
    using Model = ZQMSlotModel;
    const bool expanding = m_model->isActionBonus(Model::BONUS_TYPE_EXPANDING),
               match3 = m_model->isActionBonus(Model::BONUS_TYPE_MATCH3);
    std::int32_t win = 0, pause = m_result->combinationCount() ? 200 : 400, bonuses = 0;
    bool shown = false;
    // Has to run before isCelebrating() is read below, since that decides whether the sound plays
    // now or joins the queue.
    if (m_result->winExpanding() == 0) celebrate(m_result->winPaid());
    // A great win sounds when its sum appears, other wins after their lines.
    const bool sounded = isCelebrating();
    if (sounded) playSoundOfSize();
    m_animHandler->pause(pause);
    for (std::int32_t i = 0; i < m_result->combinationCount(); ++i) {
        const Comb comb = m_result->combination(i);
        win += comb->win() * m_result->multiplicator();
        // Running total for showWinLine(): wins of 20 and 30 with factor 2 store 40 and 100. It is
        // stored before the `continue` below, so that the indexes match those of the combinations
        // even when one isn't shown.
        m_listWin.push_back(win);
        const auto known = m_model->comb(comb->id());
        const bool startsMatch3 = known && known->isBonus() && known->bonusParam()->isBonusMatch3();
        // With an expanding bonus pending as well, the match-3 combination isn't shown here, and
        // the branch below doesn't load its round either.
        if (!known || (startsMatch3 && expanding && match3)) continue;
        constexpr std::int32_t pauses[] = {900, 800, 700, 600, 500, 400, 350, 300};
        // Later lines follow faster: the first stays 900, the third 700, and from the eighth on
        // 300. A combination flagged as bonus gets 1050 wherever it stands.
        pause = comb->isBonus() ? 1050 : pauses[std::min(i, 7)];
        m_animHandler->add(*this, &ZQVSlotAnims::showWinLine, i);
        m_animHandler->pause(pause);
        bonuses += known->isBonus();
        shown = true;
    }
    // Tops the last line up to 900, so that it doesn't vanish too soon: after three lines its
    // pause is 700, and 200 are added.
    if (shown && pause < 900) m_animHandler->pause(900 - pause);
    // A pending bonus game has a sound of its own in playSoundWin(), so the step is queued even if
    // the win has already sounded.
    if (!sounded || m_model->isActionBonus(0)) m_animHandler->add(*this, &ZQVSlotAnims::playSoundWin);
    if (m_result->winExpanding() > 0) {
        m_animHandler->add(*this, &ZQVSlotAnims::showSymbolShadow);
        m_animHandler->pause(400);
        for (std::int32_t reel = 1; reel <= m_result->reelCount(); ++reel) {
            const auto& column = m_result->reel(reel);
            // Only reels that contain the expanding symbol take up time.
            if (std::find(column.begin(), column.end(), m_result->symbolExpanding()) == column.end()) continue;
            m_animHandler->add(*this, &ZQVSlotAnims::showSymbolExpanding, reel);
            m_animHandler->pause(1200);
        }
        m_animHandler->add(*this, &ZQVSlotAnims::showSymbolExpandingLines);
        // The time grows with the lines played: 10 lines get 10 * 200 + 1000 = 3000.
        m_animHandler->pause(static_cast<std::int32_t>(m_result->lines().size()) * 200 + 1000);
    }
    if (match3 && !expanding) {
        m_animHandler->pause(bonuses > 1 ? 500 : 1900);
        m_animHandler->add(*this, &ZQVSlotAnims::bonusMatch3Load);
    } else if (m_model->isActionBonus(0)) {
        m_animHandler->pause(1900);
        m_animHandler->add(*this, &ZQVSlotAnims::bonusLoad);
    } else if (m_model->isActionBetAfterRound()) {
        m_animHandler->addToEnd([this] { endFreeGames(); });  // skip() leads there at once
        waitForSum();
        // Without a skip, endFreeGames() waits in the end list until the last spin's sum is gone;
        // this step then moves it into the queue.
        m_animHandler->add([this] { m_animHandler->addFromEnd(); });
    } else {
        m_animHandler->add(*this, &ZQVSlotAnims::showWinPassive);
    }
}

void ZQVSlotAnims::endFreeGames() {
    cancelCalls(&ZQVSlotAnims::expandLine);  // skip() doesn't wait for the last line
    showPopupFreespinResult();
    // A player who still presses as in the free games would take their sum away unseen.
    if (isCelebrating()) engine::input().blockPresses(m_slot->m_btnSpin->transform().bounds(), false);
    m_animHandler->pause(400);
    m_animHandler->add(*this, &ZQVSlotAnims::showWinPassive);
}

// Queued step for one combination. `index` counts in the result's list and also picks the running
// total in m_listWin. During a gamble it draws nothing.
void ZQVSlotAnims::showWinLine(std::int32_t index) {
    if (m_centerInfo) m_centerInfo->hide();
    if (m_slot->m_state->isGamble()) return;
    if (index == 0) eventSend(ZQES::eAnimActive);
    const Comb comb = m_result->combination(index);
    // showWinActive() queues only combinations that the model knows, so `known` isn't tested. The
    // position may be unknown and is.
    const auto known = m_model->comb(comb->id());
    const auto position = m_model->position(comb->position());
    if (comb->boosterId() > 0) eventSend(ZQES::eBoosterAddAnim, std::const_pointer_cast<ZQMSlotSpinResultComb>(comb));
    if (comb->win() > 0) {
        const std::int32_t win = m_listWin[static_cast<std::size_t>(index)];
        sayResult(win);
        land(win);
    }
    if (known->isBonus() && known->bonusParam()->isBonusMatch3()) showSteps(*comb, known->bonusParam()->steps());
    auto& sounds = *m_slot->m_sounds;
    known->isBonus() ? sounds.playLineBonus() : sounds.playLineWin();
    if (m_lines) m_lines->deleteLinesActive();
    // A symbol over two cells has its own animator, so neither the line nor the single cells are
    // started for it.
    if (position && position->forMultiSymbol() && comb->cellCount() == 2) {
        animDouble(comb->cell(0));
        m_rCombLast = comb;
        return;
    }
    if (m_lines) m_lines->showLineActive(comb->position());
    if (index > 0 && m_rCombLast) {
        // The same cells in the same order are already moving for the previous combination; they
        // keep running instead of starting afresh, and only the line changes.
        if (m_rCombLast->cells() == comb->cells()) return;
        stopLast();
    }
    animCells(*comb, donor(*comb, true), "");
    m_rCombLast = comb;
}

void ZQVSlotAnims::showSteps(const ZQMSlotSpinResultComb& comb, std::int32_t steps) {
    m_bonusSteps += steps;
    // True when this round brings all the steps of the spin, so only a single round counts as
    // `last`. A lone round of 8 says "moves_all"; rounds of 5 and 8 out of 13 both say "moves",
    // with 5 and then 13 as the sum so far.
    const bool last = m_result->steps() == steps;
    say(last ? "moves_all" : "moves", {{"#moves#", points(m_bonusSteps)}});
    if (!m_centerInfo) return;
    engine::setText(m_centerInfo->find<engine::Text>(),
                    filledText(last ? "slots.say_all_moves" : "slots.say_more_moves", {{"#moves#", points(steps)}}));
    callLater(&ZQVSlotAnims::centerInfoShow, 0.25f);
}

void ZQVSlotAnims::centerInfoShow() {
    if (m_lines) m_lines->deleteLinesActive();
    if (!m_centerInfo) return;
    m_centerInfo->show();
    // Puts the size back to 1 at once, so that each growth to 2 starts from the same size.
    m_centerInfo->scaleTo(1, 1);
    m_centerInfo->scaleTo(2, 2, 0.25f, 0, ZQVTweenMethod::EaseInOut);
}

void ZQVSlotAnims::animDouble(std::int32_t position) {
    engine::Animator* cell = in(m_animatorsDouble, position);
    m_animatorDouble = cell;
    if (!cell) return;
    cell->object().setActive(true);
    cell->setNumber("id", m_result->symbol(position));
}

// Counterpart of animCells(): each cell that got an eAnimStart gets its eAnimStop, even if it has
// no animator here. m_rCombLast must be set.
void ZQVSlotAnims::stopLast() {
    for (const std::int32_t position : m_rCombLast->cells()) {
        if (engine::Animator* cell = in(m_animators, position)) {
            cell->stop();
            cell->object().setActive(false);
        }
        eventSend(ZQES::eAnimStop, position);
    }
}

bool ZQVSlotAnims::isWild(std::int32_t symbol) const {
    const auto known = m_model->symbolObject(symbol);
    return known && known->isWild();
}

// Picks the cell whose animation the others copy: the first one that isn't wild, searched from the
// back with `fromEnd`. For cells 1, 2, 3 with a wild on 3 that is 2. If all are wild it is cell 1,
// the front one, in either direction.
std::int32_t ZQVSlotAnims::donor(const ZQMSlotSpinResultComb& comb, bool fromEnd) const {
    std::vector<std::int32_t> cells = comb.cells();
    if (cells.empty()) return 0;
    const std::int32_t first = cells.front();
    if (fromEnd) std::reverse(cells.begin(), cells.end());
    const auto found = std::find_if(cells.begin(), cells.end(),
                                    [&](std::int32_t position) { return !isWild(m_result->symbol(position)); });
    return found == cells.end() ? first : *found;
}

/// Starts the donor and the wild symbols first, so that the cells that copy the donor find it moving.
void ZQVSlotAnims::animCells(const ZQMSlotSpinResultComb& comb, std::int32_t donor, const char* ending) {
    engine::Animator* copied = in(m_animators, donor);
    const auto own = [&](std::int32_t position) { return position == donor || isWild(m_result->symbol(position)); };
    for (const bool first : {true, false}) {
        for (const std::int32_t position : comb.cells()) {
            engine::Animator* cell = in(m_animators, position);
            if (cell) cell->object().setActive(true);
            // Each cell belongs to exactly one of the two passes, so it is started once and sends
            // one eAnimStart. The cells of the second pass are switched on in the first already.
            if (own(position) != first) continue;
            // Copying needs an animator on the donor and a ZQVSlotAnimRepeat on the cell; without
            // either, the cell plays its own symbol.
            auto* repeat = cell && copied && !first ? cell->get<ZQVSlotAnimRepeat>() : nullptr;
            if (repeat)
                repeat->donorSet(copied->get<engine::Image>());
            else
                animSlot(cell, m_result->symbol(position), comb, first ? ending : "");
            eventSend(ZQES::eAnimStart, position);
        }
    }
}

void ZQVSlotAnims::animSlot(engine::Animator* cell, std::int32_t symbol, const ZQMSlotSpinResultComb& comb,
                            const char* ending) {
    if (!cell || !cell->running() || !cell->animation) return;
    // Three ways to choose the animation: combinations listed in m_combs have their own state,
    // such as "comb_07"; machines with transitions get the symbol as the number "id"; the others
    // play the state named after the symbol, "07" plus the ending.
    if (std::find(m_combs.begin(), m_combs.end(), comb.id()) != m_combs.end())
        cell->play("comb_" + twoDigits(comb.id()));
    else if (m_isTransition)
        cell->setNumber("id", symbol);
    else
        cell->play(twoDigits(symbol) + ending);
}

void ZQVSlotAnims::playSoundWin() {
    auto& sounds = *m_slot->m_sounds;
    if (m_model->isActionBonus(0)) {
        sounds.playBonusIn(m_model->bonusIdFromActions());
        return;
    }
    playSoundOfSize();
}

// Grades the win against the bet. Up to five lines, the top grade needs ten times the bet; with
// more lines, three times. At bet 100 and five lines, 100 is grade 1, 999 is 2 and 1000 is 3. No
// win makes no sound.
void ZQVSlotAnims::playSoundOfSize() {
    const std::int32_t win = m_result->win(), bet = m_model->bet();
    if (win == 0) return;
    const std::int32_t big = m_result->lines().size() < 6 ? 10 : 3;
    m_slot->m_sounds->playSizeWin(win <= bet ? 1 : win >= big * bet ? 3 : 2);
}

void ZQVSlotAnims::bonusLoad() {
    if (m_centerInfo) m_centerInfo->hide();
    m_slot->startBonus();
}

void ZQVSlotAnims::bonusMatch3Load() {
    if (m_centerInfo) m_centerInfo->hide();
    m_slot->startMatch3Bonus();
}

void ZQVSlotAnims::showPopupFreespinResult() {
    eventSend(ZQES::ePopupFreespinResult);
    const std::string won = points(m_model->freeroundWin(), true);
    say("free_result", {{"#win#", won}});
    winSet(won);
    // Without a win, the text and "0" are all there is. Any win gets its sum shown, whatever its
    // weight, unlike in celebrate().
    if (m_model->freeroundWin() < 1) return;
    m_slot->m_sounds->playFreespinResult();
    if (m_greatWin) m_greatWin->show(m_model->freeroundWin(), m_model->freeroundWeight(), 3);
}

// The cases exclude each other and their order matters: first the game that hands out free games
// with a multiplier, then the end of all free games, then the ordinary bonus win.
void ZQVSlotAnims::onBonusEnd(ZQEvent& e) {
    const auto* result = e.m_data.as<ZQMSlotBonusOrGambleResult>();
    lightOutSoon();
    if (result && result->id() == ZQMSlotModel::BONUS_TYPE_FREESPIN_MULTI) {
        // Fewer than two games or a factor below 2 counts as nothing won, and the info text is
        // cleared.
        const bool won = m_model->multiplicator() >= 2 && m_model->freeroundAll() >= 2;
        if (!won) return infoSet("");
        return say("free_first", {{"#all#", std::to_string(m_model->freeroundAll())},
                                  {"#multi#", std::to_string(m_model->multiplicator())}});
    }
    // If the last free game has won this bonus game, the result of all free games is still to be shown.
    if (m_model->freeroundAll() > 0 && m_model->isActionBet()) return showPopupFreespinResult();
    say(m_model->win() >= 1         ? "won"
        : m_model->isActionBonus(0) ? "bonus"  // the spin has won a second game
                                    : "bonus_end",
        {{"#win#", points(m_model->win())}});
    winSet();
    if (m_model->win() < 1) return;
    land(m_model->win());
    // A result marked m_isShown gets no sum here; an event without a result does if the win is
    // great enough.
    if (!result || !result->m_isShown) celebrate(m_model->win());
}

void ZQVSlotAnims::onGambleEnd(ZQEvent& e) {
    const auto* result = e.m_data.as<ZQMSlotBonusOrGambleResult>();
    const std::int32_t win = m_model->win(), stake = m_model->staked();
    // With a stake of 100: 0 says "gamble_lost", 200 "gamble_won", 150 or 300 "gamble_more", and
    // 100 or less "won". The double has to be tested before `win > stake`, which it would also
    // meet.
    say(win < 1            ? "gamble_lost"
        : win == 2 * stake ? "gamble_won"
        : win > stake      ? "gamble_more"
                           : "won",
        {{"#win#", points(win)}, {"#stake#", points(stake)}});
    winSet();
    // Getting back no more than the stake isn't celebrated.
    if (win <= stake) return;
    land(win);
    if (!result || !result->m_isShown) celebrate(win);
}

}  // namespace ZQ::Slot::Slots
