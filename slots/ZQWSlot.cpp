/*
 * Runs the window of one slot machine: it sets the machine up, lets the player choose the stake,
 * and opens the pay table. initTemplate() has to come first, since it makes the model, the sounds
 * and the games within the machine, and signs the events; onStart() then creates the reels and the
 * other views, but only if the model could be read. A press on a stake control changes the model
 * first, and the texts, toggles and buttons are then renewed from it before the other views are
 * told by an event. While the pay table is open, a step of the game can wait in `next_` until it
 * closes.
 */
#include "slots/ZQWSlot.h"

#include "app/ZQApplication.h"
#include "core/FilledText.h"
#include "core/ZQEvent.h"
#include "engine/Animator.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Parts.h"
#include "engine/World.h"
#include "game/adapters/ZQGameCentralized.h"
#include "game/table/ZQGameButton.h"
#include "session/ZQSession.h"
#include "slots/ZQASlotTemplate.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotUtil.h"
#include "slots/ZQSlotCommonModule.h"
#include "slots/ZQVSlotAnims.h"
#include "slots/ZQVSlotBalance.h"
#include "slots/ZQVSlotHero.h"
#include "slots/ZQVSlotLines.h"
#include "slots/ZQVSlotPanels.h"
#include "slots/ZQVSlotPayTable.h"
#include "slots/ZQVSlotReel.h"
#include "slots/ZQVSlotSounds.h"
#include "slots/ZQVSlotState.h"
#include "slots/bonus/IZQVSlotBonus.h"
#include "slots/bonus/ZQVSlotBonusExpanding.h"
#include "ui/ZQVModalManager.h"

namespace ZQ::Slot::Slots {

// Members given as optional can be missing from a template, so test them before use, or go through
// helpers such as enable(). Those given with field(), such as m_btnStop and m_txtBet, are used
// without a test. The operation "spin" leads to pressSpin(), not to spin().
static const auto declaration = engine::Class<ZQWSlot>("ZQ::Slot::Slots::ZQWSlot")
                                    .base<ZQVObject>()
                                    .field("m_btnSpin", &ZQWSlot::m_btnSpin)
                                    .field("m_btnStop", &ZQWSlot::m_btnStop)
                                    .optional("m_btnBetMinus", &ZQWSlot::m_btnBetMinus)
                                    .optional("m_btnBetPlus", &ZQWSlot::m_btnBetPlus)
                                    .optional("m_btnBetMax", &ZQWSlot::m_btnBetMax)
                                    .optional("m_btnInfo", &ZQWSlot::m_btnInfo)
                                    .optional("m_btnLinesMinus", &ZQWSlot::m_btnLinesMinus)
                                    .optional("m_btnLinesPlus", &ZQWSlot::m_btnLinesPlus)
                                    .optional("m_btnGamble", &ZQWSlot::m_btnGamble)
                                    .optional("m_toggleAutospin", &ZQWSlot::m_toggleAutospin)
                                    .optional("m_txtBetLine", &ZQWSlot::m_txtBetLine)
                                    .field("m_txtBet", &ZQWSlot::m_txtBet)
                                    .optional("m_txtBetMax", &ZQWSlot::m_txtBetMax)
                                    .optional("m_txtLines", &ZQWSlot::m_txtLines)
                                    .optional("m_txtLinesLeft", &ZQWSlot::m_txtLinesLeft)
                                    .optional("m_txtLinesRight", &ZQWSlot::m_txtLinesRight)
                                    .optional("m_txtVariantBet", &ZQWSlot::m_txtVariantBet)
                                    .optional("m_txtLevelBet", &ZQWSlot::m_txtLevelBet)
                                    .field("m_txtBalance", &ZQWSlot::m_txtBalance)
                                    .inSomeTemplate("m_panel", &ZQWSlot::m_panel)
                                    .field("m_reels", &ZQWSlot::m_reels)
                                    .field("m_symbols", &ZQWSlot::m_symbols)
                                    .field("m_symbolsDouble", &ZQWSlot::m_symbolsDouble)
                                    .field("m_symbolsExpanding", &ZQWSlot::m_symbolsExpanding)
                                    .field("m_symbolsShadow", &ZQWSlot::m_symbolsShadow)
                                    .field("m_symbolsSmall", &ZQWSlot::m_symbolsSmall)
                                    .field("m_togglesBet", &ZQWSlot::m_togglesBet)
                                    .field("m_togglesLines", &ZQWSlot::m_togglesLines)
                                    .field("m_materialSpriteReels", &ZQWSlot::m_materialSpriteReels)
                                    .field("m_materialSpriteTint", &ZQWSlot::m_materialSpriteTint)
                                    .optional("m_match3", &ZQWSlot::m_match3)
                                    .optional("m_match3Bonus", &ZQWSlot::m_match3Bonus)
                                    .optional("m_match3Gamble", &ZQWSlot::m_match3Gamble)
                                    .field("m_spinTime", &ZQWSlot::m_spinTime)
                                    .operation("onBetPlus", &ZQWSlot::onBetPlus)
                                    .operation("onBetMinus", &ZQWSlot::onBetMinus)
                                    .operation("onBetMax", &ZQWSlot::onBetMax)
                                    .operation("onLinesPlus", &ZQWSlot::onLinesPlus)
                                    .operation("onLinesMinus", &ZQWSlot::onLinesMinus)
                                    .operation("info", &ZQWSlot::info)
                                    .operation("exit", &ZQWSlot::exit)
                                    .operation("spin", &ZQWSlot::pressSpin)
                                    .operation("stop", &ZQWSlot::stop)
                                    .operation("autoplay", &ZQWSlot::autoplay)
                                    .operation("gamble", &ZQWSlot::gamble);

// Creation

void ZQWSlot::initTemplate(ZQ::Game::Slots::ZQVSlotTemplate& slotTemplate) {
    using Adapter = ZQ::Game::ZQGameCentralizedSlot;
    m_isAutoplay = false;
    m_slotTemplate = &slotTemplate;
    const auto* game = slotTemplate.m_adapterHelper();
    const std::string handle = game ? game->gameHandle() : "";
    m_modelSlot = std::make_shared<ZQMSlotModel>(handle);
    // A machine that can't be played is left in the next frame, since the player is just entering it.
    leaves_ = !m_modelSlot->init(zqDataFromResource("xml/slots/" + handle + "_model"));
    // What follows needs the model's symbols and stakes. onStart() looks at `leaves_` too, so the
    // window of such a machine isn't created either.
    if (leaves_) return;
    // Has to follow the model's init(), because the images are looked up by the ids of its
    // symbols.
    takePictures();
    m_state = get<ZQVSlotState>();
    if (m_state) m_state->create();
    m_anims = get<ZQVSlotAnims>();
    // A template may have switched off the parent of the animations over the reels.
    for (const auto& cell : m_anims ? m_anims->m_animators : ZQVSlotAnims::Cells()) {
        if (!cell || !cell->object().parent()) continue;
        cell->object().parent()->setActive(true);
        break;
    }
    renewSpin();
    m_sounds = get<ZQVSlotSounds>();
    m_sounds->create();
    m_sounds->playSlotLoop(-1);
    // A template may name one view for both rounds. The loop below then meets it twice, and
    // isCreate() keeps it from being created again.
    if (m_match3 && !m_match3Bonus && !m_match3Gamble) m_match3Bonus = m_match3Gamble = m_match3;
    for (const auto& round : {m_match3Bonus, m_match3Gamble}) {
        if (!round || round->isCreate()) continue;
        round->create(this);
        round->hide();
    }
    // The search is by interface, and the cast goes from there to the component that implements
    // it. As a cast to a reference, it throws std::bad_cast if the object found is no component.
    for (auto* gamble : object().findAll<Gamble::IZQVSlotGamble>()) takeGame(dynamic_cast<engine::Component&>(*gamble));
    for (auto* bonus : object().findAll<Bonus::IZQVSlotBonus>()) takeGame(dynamic_cast<engine::Component&>(*bonus));
    // The back button lies over bonus games and double-ups, and below the pay table, which has its own.
    if (auto* exit = object().child("backButton")) exit->toFront();
    if (auto* pays = object().find<PayColumns>()) pays->object().toFront();
    if (handle == "slots_snowqueen")
        m_bonusExpandingFreezing = std::make_shared<Bonus::ZQMSlotBonusExpandingFreezing>();
    if (!m_txtBalance->get<ZQVObject>()) m_txtBalance->object().add<ZQVObject>();
    engine::setText(m_txtVariantBet, localizable(m_modelSlot->isLinesAll() ? "slots.ways_title" : "slots.line_title"));
    engine::setText(m_txtLevelBet, localizable("slots.bet_title"));
    eventSign(Adapter::eventContext, &ZQWSlot::onContext);
    eventSign(Adapter::eventTurnError, &ZQWSlot::onTurnError);
    eventSign(Adapter::eventTurnSend, &ZQWSlot::onTurnSend);
    eventSign(Adapter::eventTurnRecv, &ZQWSlot::onTurnRecv);
    eventSign(ZQES::eTurnOfferEnd, &ZQWSlot::onTurnOfferEnd);
    eventSign(ZQES::eSpinStart, &ZQWSlot::onSpinStart);
    eventSign(ZQES::ePlayReelSpin, &ZQWSlot::onPlayReelSpin);
    eventSign(ZQES::eSpinResult, &ZQWSlot::onSpinResult);
    eventSign(ZQES::eReelStop, &ZQWSlot::onReelStop);
    eventSign(ZQES::eSpinStop, &ZQWSlot::onSpinStop);
    eventSign(ZQES::eAnimPassive, &ZQWSlot::onAnimPassive);
    eventSign(ZQES::eBonusStart, &ZQWSlot::onBonusStart);
    eventSign(ZQES::eMatch3BonusStart, &ZQWSlot::onMatch3BonusStart);
    eventSign(ZQES::eBonusEnd, &ZQWSlot::onBonusOrGambleEnd);
    eventSign(ZQES::eGambleEnd, &ZQWSlot::onBonusOrGambleEnd);
}

void ZQWSlot::takeGame(engine::Component& found) {
    auto* view = dynamic_cast<ZQVObject*>(&found);
    // A game that isn't a view can't be created or hidden like the others, so its object is
    // switched off and it isn't kept in m_games.
    if (!view) return found.object().setActive(false);
    m_games.emplace_back(view);
    view->create(m_slotTemplate->m_adapterHelper());
    view->hide();
}

/// If the template names no images of a kind, finds them by the machine's handle, such as "slots_gusar/symbol_3". If it
/// names no reels, finds those too, in their order.
void ZQWSlot::takePictures() {
    const auto take = [&](Sprites& sprites, const char* kind) {
        // A list that the template has filled, even in part, is left as it is.
        if (!sprites.empty()) return;
        for (const auto& [id, symbol] : m_modelSlot->symbols()) {
            const auto found = engine::sprites::find(fmt::format("{}/{}_{}", m_modelSlot->handle(), kind, id));
            if (!found) continue;
            // An image's place is its symbol's id less 1, so the list grows to the highest id that
            // has an image, and gaps stay empty. With images for 1 and 4 alone, it has four
            // places, of which the second and third are null.
            if (std::ssize(sprites) < id) sprites.resize(static_cast<std::size_t>(id));
            sprites[static_cast<std::size_t>(id - 1)] = found;
        }
    };
    take(m_symbols, "symbol");
    take(m_symbolsDouble, "double");
    take(m_symbolsExpanding, "expanding");
    take(m_symbolsShadow, "shadow");
    take(m_symbolsSmall, "small");
    if (m_reels.empty())
        for (auto* reel : object().findAll<ZQVSlotReel>()) m_reels.emplace_back(reel);
}

void ZQWSlot::onStart() {
    ZQVObject::onStart();
    ZQES::LogTest();
    if (!leaves_ && m_modelSlot) create();
}

void ZQWSlot::engineUpdate() {
    // The exchange clears the flag, so the machine is left once and not again in each frame until
    // it is gone.
    if (std::exchange(leaves_, false) && m_slotTemplate) m_slotTemplate->gameDrop();
    if (m_bonusExpandingFreezing && isCreate()) m_bonusExpandingFreezing->onWindowCreated();
    // The space bar taps "Stop" or "Spin". A key that is held does so only once.
    if (isCreate() && engine::input().wentDown(engine::Key::Space))
        engine::input().tap((m_btnStop->object().active() ? m_btnStop : m_btnSpin)->object());
#ifndef NDEBUG
    if (isCreate()) botGesture();
#endif
}

/// Switches the bot on when a finger rests on the balance for three seconds, and off when it rests on the bet. Only in
/// debug builds, because the bot's spins cost chips without being shown.
void ZQWSlot::botGesture() {
    const auto* finger = engine::input().pointer();
    // The parent's bounds count, not those of the text itself, so the whole field around the
    // number can be pressed.
    const auto holds = [&](const engine::Component& text) {
        return finger && text.object().parent()->transform().bounds().contains(finger->at);
    };
    const bool on = holds(*m_txtBalance);
    const float before = held_;
    // Time adds up while the finger is on either field and falls to 0 when it is on neither. A
    // finger that slides straight from one to the other keeps its time, and the field it is on at
    // the end decides.
    held_ = on || holds(*m_txtBet) ? held_ + engine::world().gameDelta() : 0;
    // Goes on only in the frame in which the time passes three seconds, such as from 2.99 to 3.01.
    // In the next frame `before` is 3.01, so a finger that stays down switches nothing more.
    if (before >= 3 || held_ < 3) return;
    m_isBot = on;
    m_sounds->playReelStop();
}

template <class T>
T* ZQWSlot::made(engine::Value context) {
    // Finds a part by its type among the machine's objects and creates it. The result is null if
    // the template has no such part, so callers test it before use.
    T* part = object().find<T>();
    if (part) part->create(std::move(context));
    return part;
}

void ZQWSlot::onCreate() {
    ZQVObject::onCreate();
    if (ZQApplication::app()->platformIsAndroid()) {
        // Kept so that onRetire() can give the lobby its own frame rate back. On other platforms
        // it stays empty, and nothing is restored.
        lobbyFrameRate_ = engine::world().frameRate();
        engine::world().setFrameRate(30);
    }
    enable(m_btnGamble, false);
    // Comes before makeBalance(), so there is no m_animBalance yet and the amount is written
    // straight into the text.
    balanceFromServerShowIfRise();
    m_btnStop->setActive(false);
    m_lines = made<ZQVSlotLines>();
    if (m_anims) m_anims->create();
    for (const auto& reel : m_reels)
        if (reel) reel->create();
    m_popup = made<ZQVSlotPopup>();
    if (m_popup) m_popup->hide();
    m_freegames = made<ZQVSlotFreegame>();
    if (m_freegames) m_freegames->hide();
    m_paytable = object().find<PayColumns>();
    if (m_paytable) {
        m_paytable->create(m_modelSlot);
        m_paytable->hide();
    }
    m_hero = made<ZQVSlotHero>();
    made<ZQVSlotBoosters>();
    makeBalance();
    engine::setText(m_txtBetMax, ZQMSlotUtil::points(m_modelSlot->betHighest(), false));
    betCheck();
    lineCheck();
    buttonsSet();
    // eTurnOfferEnd is signed in initTemplate(), so the first offer can end before the window is
    // created. Its handling is made up for here, at the end, when the lines, reels and other views
    // exist.
    if (offered_) onFirstTurnOfferEnd();
}

void ZQWSlot::makeBalance() {
    // Puts a copy of the shared balance animation next to the balance text, just after it among
    // its siblings, with the position taken from "balance_placer". If the animation or the placer
    // is missing, m_animBalance stays null and balanceFromServerShowIfRise() goes on writing the
    // text itself.
    const auto* flash = ZQSlotCommonModule::animBalance();
    engine::Object* around = m_txtBalance->object().parent();
    const engine::Object* placer = around ? around->child("balance_placer") : nullptr;
    if (!flash || !placer) return;
    engine::Object* made = flash->object().clone(around);
    made->setSiblingIndex(m_txtBalance->object().siblingIndex() + 1);
    made->transform().copy(placer->transform());
    m_animBalance = made->get<ZQVSlotBalance>();
    m_animBalance->create(this);
}

void ZQWSlot::onRetire() {
    // After a broken connection the machine is created anew, so an open question is closed. A message without a "yes"
    // stays.
    auto* modals = question_ ? question_->m_modalManager.get() : nullptr;
    if (modals && question_->yesButton->object().active()) modals->modalHide(question_);
    if (lobbyFrameRate_) engine::world().setFrameRate(*lobbyFrameRate_);
    if (m_modelSlot) m_modelSlot->clear();
    // A machine whose model couldn't be read retires too, and has no state, so this is tested.
    if (m_state) m_state->clear();
    if (m_bonusExpandingFreezing) m_bonusExpandingFreezing->clear();
    ZQVObject::onRetire();
}

void ZQWSlot::exit() {
    // With the pay table open, the press only closes it, and a step that waited for that runs now.
    // Without it, the player leaves the machine.
    if (closeSheet()) return engine::input().blockAfterClose();  // a double press doesn't leave the machine
    if (m_slotTemplate) m_slotTemplate->gameDrop();
}

// Images and the balance

engine::SpritePtr ZQWSlot::symbolExpanding(std::int32_t id) const {
    // Not every symbol needs an image of this kind; the plain one stands in for it.
    const auto own = in(m_symbolsExpanding, id);
    return own ? own : symbol(id);
}

engine::SpritePtr ZQWSlot::symbolSmall(std::int32_t id) const {
    const auto own = in(m_symbolsSmall, id);
    return own ? own : symbol(id);
}

void ZQWSlot::linesShow(bool b) {
    if (m_lines) b ? m_lines->show() : m_lines->hide();
}

bool ZQWSlot::isSpinOrStopping() const {
    return m_state && m_state->isSpinOrStopping();
}

void ZQWSlot::balanceFromServerShowIfRise() {
    eventSend(ZQES::eBalanceFromServerShow);
    // The session counts in hundredths of a chip: a balance of 12345 is shown as 123 chips.
    if (!m_animBalance)
        m_txtBalance->setText(ZQMSlotUtil::points(ZQApplication::app()->session()->balance() / 100, true));
}

// The bet

void ZQWSlot::enable(const Button& button, bool b) {
    if (button) button->enable(b);
}

void ZQWSlot::enable(engine::Toggle* toggle, bool b) {
    if (toggle) toggle->setInteractable(b);
}

void ZQWSlot::toggleBetEnable(bool b) {
    for (const auto& toggle : m_togglesBet) enable(toggle, b);
}

void ZQWSlot::toggleLinestEnable(bool b) {
    for (const auto& toggle : m_togglesLines) enable(toggle, b);
}

void ZQWSlot::toggleBetAndLinesEnable(bool b) {
    toggleBetEnable(b);
    toggleLinestEnable(b);
    enable(m_btnBetMax, b);
}

// Switches all controls of the stake. Even when `b` is true, a button that would lead past an end
// stays off: at coin 1 of 5, minus is off and plus is on. So it has to be called again after each
// change of the coin or the group.
void ZQWSlot::stakeEnable(bool b) {
    const std::int32_t coin = m_modelSlot->coinCurrent(), group = m_modelSlot->groupCurrent();
    enable(m_btnBetMinus, b && coin > 1);
    enable(m_btnBetPlus, b && coin < m_modelSlot->coinCount());
    enable(m_btnLinesMinus, b && group > 1);
    enable(m_btnLinesPlus, b && group < m_modelSlot->groupCount());
    toggleBetAndLinesEnable(b);
}

void ZQWSlot::showStake() {
    const bool other = m_modelSlot->isOtherStake();  // another bet was paid, whose lines and coin aren't known
    const std::string lines = other ? "" : std::to_string(m_modelSlot->linesCurrent());
    engine::setText(m_txtBetLine, other ? "" : std::to_string(m_modelSlot->betLineCurrent()));
    m_txtBet->setText(ZQMSlotUtil::points(other ? m_modelSlot->bet() : m_modelSlot->betCurrent(), false));
    for (const auto& text : {m_txtLines, m_txtLinesLeft, m_txtLinesRight}) engine::setText(text, lines);
    const auto choose = [](const Toggles& toggles, std::int32_t place, std::int32_t count) {
        // Places count from 1. If the template has another number of toggles than the model has
        // choices, they don't stand for the choices one by one and are left alone.
        if (std::ssize(toggles) == count) toggles[static_cast<std::size_t>(place - 1)]->setOn(true);
    };
    choose(m_togglesBet, m_modelSlot->coinCurrent(), m_modelSlot->coinCount());
    choose(m_togglesLines, m_modelSlot->groupCurrent(), m_modelSlot->groupCount());
}

void ZQWSlot::betCheck() {
    // Toggles are labelled and connected only if there is one for each coin, since a toggle's
    // place is taken as the coin's.
    if (std::ssize(m_togglesBet) != m_modelSlot->coinCount()) return;
    for (std::int32_t place = 1; place <= m_modelSlot->coinCount(); ++place) {
        engine::Toggle* toggle = m_togglesBet[static_cast<std::size_t>(place - 1)];
        if (!toggle) continue;
        const std::int32_t price = m_modelSlot->coin(place)->price();
        // The division drops the rest: 999 is shown as "999", and 2500 as "2k".
        engine::setText(toggle->object().find<engine::Text>(),
                        price < 1000 ? std::to_string(price) : std::to_string(price / 1000) + "k");
        // Set before the handler is connected, so that this first choice doesn't count as the
        // player's and play the bet sound.
        toggle->setOn(place == m_modelSlot->coinCurrent());
        toggle->changed.connect(this, &ZQWSlot::toggleBetChanged);
    }
}

void ZQWSlot::lineCheck() {
    if (std::ssize(m_togglesLines) != m_modelSlot->groupCount()) return;
    for (std::int32_t id = 1; id <= m_modelSlot->groupCount(); ++id) {
        engine::Toggle* toggle = m_togglesLines[static_cast<std::size_t>(id - 1)];
        const auto* group = m_modelSlot->group(id);
        if (!toggle || !group) continue;
        // The label is the number of lines in the group, not the group's id.
        engine::setText(toggle->object().find<engine::Text>(), std::to_string(group->positions().size()));
        toggle->setOn(id == m_modelSlot->groupCurrent());
        toggle->changed.connect(this, &ZQWSlot::toggleLiensChanged);
    }
}

// Returns the place of the first toggle that is on, counted from 1 like the model's coins and
// groups, or 0 if none is on.
static std::int32_t chosen(const ZQWSlot::Toggles& toggles) {
    const auto on = std::find_if(toggles.begin(), toggles.end(), [](const auto& t) { return t && t->on(); });
    return on == toggles.end() ? 0 : static_cast<std::int32_t>(on - toggles.begin()) + 1;
}

void ZQWSlot::toggleBetChanged(bool on) {
    const std::int32_t place = chosen(m_togglesBet);
    // A choice between toggles also switches the old one off, and that call is ignored. When
    // showStake() sets a toggle, the model already has this place, so the change ends here and
    // doesn't start onBetChange() again.
    if (!on || place == 0 || place == m_modelSlot->coinCurrent()) return;
    m_modelSlot->coinCurrentSet(place);
    onBetChange();
}

void ZQWSlot::toggleLiensChanged(bool on) {
    const std::int32_t id = chosen(m_togglesLines);
    if (!on || id == 0 || id == m_modelSlot->groupCurrent()) return;
    m_modelSlot->groupCurrentSet(id);
    onLinesChange();
    // onLinesChange() renews the texts and the lines. The buttons, the sound and eBetChange come
    // from onBetChange(), so a change of lines needs both, here and in onLinesPlus() and
    // onLinesMinus().
    onBetChange();
}

void ZQWSlot::onBetPlus() {
    m_modelSlot->coinCurrentPlus();
    onBetChange();
}

void ZQWSlot::onBetMinus() {
    m_modelSlot->coinCurrentMinus();
    onBetChange();
}

void ZQWSlot::onLinesPlus() {
    m_modelSlot->groupCurrentPlus();
    onLinesChange();
    onBetChange();
}

void ZQWSlot::onLinesMinus() {
    m_modelSlot->groupCurrentMinus();
    onLinesChange();
    onBetChange();
}

/// Spins once with the highest bet. The player's own bet is kept, and returns when that is over.
void ZQWSlot::onBetMax() {
    // If there was an animation to skip, the press is used up by that and no bet is made.
    if (m_anims && m_anims->skip()) return;
    constexpr std::int64_t much = 5;  // the question comes if the bet is above a fifth of the player's chips
    const std::int64_t bet = m_modelSlot->betHighest(), chips = ZQApplication::app()->session()->balance() / 100;
    if (balanceLess(bet)) return void(wantsHighest_ = false);  // the question comes again once they have more
    // With 1000 chips, a highest bet of 200 is played at once and one of 201 asks first. A "yes"
    // sets `wantsHighest_`, which stays set, so later presses don't ask again until the chips fall
    // short of the bet.
    if (!wantsHighest_ && bet * much > chips) return askForHighest(chips);
    highest(true);
    // The spin comes 0.4 seconds later. Until then the stake is locked, so that it can't be
    // changed between the press and the spin.
    stakeEnable(false);
    enable(m_btnGamble, false);
    if (m_popup) m_popup->hidePopup();
    m_sounds->playBetMax();
    // The cast names the overload of spin() without arguments. infoShow() looks for the waiting
    // call by the same pointer, so the two have to stay alike.
    callLater(static_cast<void (ZQWSlot::*)()>(&ZQWSlot::spin), 0.4f);
}

void ZQWSlot::askForHighest(std::int64_t chips) {
    question_ = ZQVModalManager::manager()->modalShow<ZQVModalYesNo>();
    // If the question can't be shown, nothing is spun, as with a "no".
    if (!question_) return;
    const auto said = [](const char* text, std::int64_t number) {
        return filledText(text, {{"#chips#", ZQMSlotUtil::points(number, true)}});
    };
    question_->setLabes(said("slots.ask_highest", m_modelSlot->betHighest()), localizable("slots.game_spin"),
                        localizable("bank.bankNo"), said("slots.ask_has", chips));
    // The question belongs to the modal manager and can outlast the machine, so it holds only a
    // weak reference. A "yes" goes through onBetMax() again, which checks the balance anew, as it
    // may have changed while the question was open.
    question_->onYesPressDelegate = [machine = engine::WeakRef(this)] {
        if (!machine) return;
        machine->wantsHighest_ = true;
        machine->onBetMax();
    };
    // On a phone held sideways, the answers lie over the machine's buttons, and a thumb slips from one to the next. So
    // presses there are ignored for a moment. A player who means them and keeps pressing succeeds.
    if (m_panel) engine::input().blockPresses(m_panel->transform().bounds(), false);
}

void ZQWSlot::highest(bool b) {
    // Without a change, no event is sent, so this can be called at any time to make sure of the
    // setting.
    if (b == m_modelSlot->isHighest()) return;
    m_modelSlot->highestSet(b);
    // onBetChange() isn't used here: it would switch the stake's controls on and play the sound of
    // an ordinary bet.
    onLinesChange();
    eventSend(ZQES::eBetChange);
}

// Follows each change of the stake by the player. It switches the stake's controls on, so it
// doesn't belong in a spin, when they have to stay off.
void ZQWSlot::onBetChange() {
    showStake();
    stakeEnable(true);
    m_sounds->playBet();
    eventSend(ZQES::eBetChange);
    // Once the player can pay the new bet, a popup that is still open is closed.
    if (!balanceLessBet() && m_popup) m_popup->hidePopup();
}

void ZQWSlot::onLinesChange() {
    showStake();
    if (m_lines) m_lines->showCaps();
    eventSend(ZQES::eLinesChange);
}

// The pay table

void ZQWSlot::info() {
    m_sounds->playClick();
    // The same button opens and closes the pay table: if closeSheet() has closed it, it isn't
    // opened again.
    if (m_paytable && !closeSheet()) infoShow();
}

// Returns whether there was an open pay table to close. info() and exit() use this to tell whether
// the press has done its work.
bool ZQWSlot::closeSheet() {
    if (!m_paytable || !m_paytable->isShow()) return false;
    infoHide();
    // `next_` is emptied before the step runs, because the step may itself call waitsForPlayer()
    // and store a new one, which would be lost if the clearing came after.
    if (const auto next = std::exchange(next_, nullptr)) (this->*next)();
    return true;
}

// Closes the pay table without running the step that waits for it, unlike closeSheet().
void ZQWSlot::infoGiveUp() {
    next_ = nullptr;
    if (m_paytable && m_paytable->isShow()) infoHide();
}

// A step of the game calls this with itself and returns at once if the answer is true; it is then
// called again later. With the pay table open, closeSheet() does that, otherwise the animations
// decide. There is room for one step, so a second one replaces the first.
bool ZQWSlot::waitsForPlayer(void (ZQWSlot::*next)()) {
    if (!m_paytable || !m_paytable->isShow()) return m_anims && m_anims->delays(next);
    next_ = next;
    return true;
}

void ZQWSlot::infoShow() {
    // A spin with the highest bet begins a moment after its press. It begins now, before the pay table opens.
    constexpr auto ordered = static_cast<void (ZQWSlot::*)()>(&ZQWSlot::spin);
    if (isCallPending(ordered)) {
        // The waiting call is removed before spin() is called directly, or the bet would be spun a
        // second time when its delay ends.
        cancelCalls(ordered);
        spin();
    }
    linesHide();
    // m_paytable isn't tested here or in infoHide(), so callers have to make sure of it first, as
    // info() and closeSheet() do.
    m_paytable->show();
    eventSend(ZQES::ePayTableShow);
}

void ZQWSlot::infoHide() {
    // Brings back the lines that infoShow() has hidden.
    linesShow(true);
    m_paytable->hide();
    eventSend(ZQES::ePayTableHide);
}

}  // namespace ZQ::Slot::Slots
