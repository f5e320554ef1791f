/*
 * Builds a seat on screen from template parts and keeps it in step with its model. onAwake makes
 * the parts, onCreate ties the user widget to the seat, and onStart schedules a repeating event
 * and does the first redraw. Game and round events run update(), which reads model_ and sets
 * lights, clocks, buttons and scores, and then call a hook for the game. The repeating event
 * refreshes only the clocks and the warning sound. Seat and model point at each other until
 * destroy() cuts the link. ZQVGamePlaceMy adds buttons whose clicks go to the game.
 */
#include "game/table/ZQVGamePlace.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGamePlace.h"
#include "game/table/ZQMGameUser.h"
#include "game/table/ZQVGame.h"
#include "game/table/ZQVGamePlaceParts.h"
#include "game/table/ZQVGameUser.h"
#include "models/ZQMUser.h"
#include "social/profiles/ZQVUser.h"
#include "ui/ISounds.h"

// Optional members are tested before use or handed to part(), which tests them, so a template may
// leave them out. A new optional member needs the same care.
static const auto place = engine::Class<ZQVGamePlace>("ZQ::Game::Common::Place::ZQVGamePlace")
                              .base<ZQVGameObject>()
                              .field("placeBasePrefab", &ZQVGamePlace::placeBasePrefab)
                              .optional("placeTimerTurnPrefab", &ZQVGamePlace::placeTimerTurnPrefab)
                              .optional("placeTimerGamePrefab", &ZQVGamePlace::placeTimerGamePrefab)
                              .optional("placeTimerSinglePrefab", &ZQVGamePlace::placeTimerSinglePrefab)
                              .optional("placeShinePrefab", &ZQVGamePlace::placeShinePrefab)
                              .optional("placeScorePrefab", &ZQVGamePlace::placeScorePrefab)
                              .field("placeBasePlace", &ZQVGamePlace::placeBasePlace)
                              .optional("placeTimerTurnPlace", &ZQVGamePlace::placeTimerTurnPlace)
                              .optional("placeTimerGamePlace", &ZQVGamePlace::placeTimerGamePlace)
                              .optional("placeTimerSinglePlace", &ZQVGamePlace::placeTimerSinglePlace)
                              .optional("placeShinePlace", &ZQVGamePlace::placeShinePlace)
                              .optional("placeScorePlace", &ZQVGamePlace::placeScorePlace)
                              .optional("m_overrideNick", &ZQVGamePlace::m_overrideNick)
                              .field("m_nickControlledByPlace", &ZQVGamePlace::m_nickControlledByPlace)
                              .optional("mainViewCanvasGroup", &ZQVGamePlace::mainViewCanvasGroup);
// Has no fields of its own to register: the buttons belong to the base part, ZQVGamePlaceBaseMy.
static const auto mine = engine::Class<ZQVGamePlaceMy>("ZQ::Game::Common::Place::ZQVGamePlaceMy").base<ZQVGamePlace>();

namespace ZQ::Game::Common::Place {

constexpr const char* eventUpdateSeat = "ZQVGamePlaceUpdate";

// Returns null when the template cannot be instantiated, so callers have to check.
ZQVGamePlace* ZQVGamePlace::place(ZQVGamePlace& prefab, ZQVGame& parent, const std::string& align) {
    engine::Object* copy = prefab.ZQVObject::instantiate();
    if (!copy) return nullptr;
    copy->setParent(&parent.object());
    auto* seat = copy->get<ZQVGamePlace>();
    seat->m_align(align);
    return seat;
}

// Clones a template under its marker and returns the wanted component of the clone. If either is
// unset the result is null, which is how a missing part shows up in the rest of the class.
template <class T>
T* ZQVGamePlace::part(const engine::Template<T>& prefab, const engine::WeakRef<engine::Object>& at) {
    return prefab && at ? prefab.object()->clone(at)->template get<T>() : nullptr;
}

// Has to run before onCreate and onStart, which look for m_placeBase.
void ZQVGamePlace::onAwake() {
    ZQVGameObject::onAwake();
    if (!mainViewCanvasGroup) findPlaces();
    m_timerTurn = part(placeTimerTurnPrefab, placeTimerTurnPlace);
    m_timerGame = part(placeTimerGamePrefab, placeTimerGamePlace);
    m_timerSingle = part(placeTimerSinglePrefab, placeTimerSinglePlace);
    if (placeShinePrefab && placeShinePlace) {
        // Wherever this flag is true the five glows are used without null checks, so the flag and
        // the clones below belong together.
        m_isShine = true;
        // The glows are clones of one template in one place and differ by the colour setter;
        // showShines() picks the one to show.
        const auto shine = [&](engine::WeakRef<ZQVGamePlaceShine>& glow, void (ZQVGamePlaceShine::*color)()) {
            glow = part(placeShinePrefab, placeShinePlace);
            ((*glow).*color)();
        };
        shine(m_shineRed, &ZQVGamePlaceShine::setShineRed);
        shine(m_shineGreen, &ZQVGamePlaceShine::setShineGreen);
        shine(m_shineBlue, &ZQVGamePlaceShine::setShineBlue);
        shine(m_shineYellow, &ZQVGamePlaceShine::setShineYellow);
        shine(m_shineWhite, &ZQVGamePlaceShine::setShineWhite);
    }
    m_placeBase = part(placeBasePrefab, placeBasePlace);
    m_score = part(placeScorePrefab, placeScorePlace);
    if (!m_score) return;
    m_scoreGameLabel = m_score->m_label1;
    m_scoreRoundLabel = m_score->m_label2;
    m_scoreOrderLabel = m_score->m_label3;
    // Clears whatever text the template holds, since update() writes scores only for a taken seat.
    for (auto* label : {m_scoreGameLabel.get(), m_scoreRoundLabel.get(), m_scoreOrderLabel.get()})
        engine::setText(label, "");
}

// Fallback for a template that names no canvas group: looks for one on the seat itself. dim()
// copes with finding none.
void ZQVGamePlace::findPlaces() {
    mainViewCanvasGroup = get<engine::CanvasGroup>();
}

void ZQVGamePlace::onCreate() {
    auto* user = m_placeBase ? m_placeBase->m_user.get() : nullptr;
    if (!user) return;
    // The seat and the nick are linked before create() runs, so the widget has both when it sets
    // itself up.
    user->m_place = static_cast<IZQVGamePlace*>(this);
    // m_nickControlledByPlace wins over m_overrideNick by linking null. With neither set, the
    // widget keeps its own label.
    if (user->m_user && (m_nickControlledByPlace || m_overrideNick))
        user->m_user->linkNick(m_nickControlledByPlace ? nullptr : m_overrideNick.get());
    user->create();
}

void ZQVGamePlace::onStart() {
    ZQVGameObject::onStart();
    // The name and id give each seat an event of its own: an object Place2 with id 17 listens to
    // ZQVGamePlaceUpdatePlace217.
    const std::string event = fmt::format("{}{}{}", eventUpdateSeat, object().name(), uniqueId());
    eventSign(event, &ZQVGamePlace::onTimer);
    eventSchedule(event, 0, 500, 500);
    if (m_placeBase && m_placeBase->m_joinButton) {
        // Join stays hidden and disabled until update() finds the seat free and the viewer a
        // spectator.
        engine::setActive(m_placeBase->m_joinButton.get(), false);
        engine::setActive(m_placeBase->m_joinNoButton.get(), false);
        m_placeBase->m_joinButton->setInteractable(false);
        m_placeBase->m_joinButton->clicked.connect(this, &ZQVGamePlace::join);
    }
    // The model may have been set before the start, when update() still ignored it. A player
    // already seated goes through all of playerEnter(), which also redraws.
    if (model_ && model_->m_user) return playerEnter();
    if (m_placeBase && m_placeBase->m_user) m_placeBase->m_user->reset();
    update();
}

void ZQVGamePlace::m_model(const ZQMGamePlacePtr& model) {
    // The hook does the storing, so an override has to call the base version or model_ keeps its
    // old value.
    onSetModel(model);
    if (model && model->m_view() != static_cast<IZQVGamePlace*>(this)) model->m_view(this);
}

// Passes null when there is no model or no player, so the widget does not hold on to an earlier
// one.
void ZQVGamePlace::updateUserModel() {
    if (m_placeBase && m_placeBase->m_user) m_placeBase->m_user->setModel(model_ ? model_->m_user : nullptr);
}

bool ZQVGamePlace::isMyPlace() const {
    return model_ && model_->isMyPlace();
}

void ZQVGamePlace::join() {
    // The object's name is that of its marker, "Place0" and on.
    const std::string name = object().name();
    // Seats are counted from one here: "Place3" leaves "3" after five characters, and the game is
    // asked for seat 4. A name of five characters or fewer carries no number and is ignored.
    if (game_ && name.size() > 5) game_->gamePlayerEnterToPlace(ZQCommon::stringToInt(name.substr(5)) + 1);
}

// A second call returns at once, because the first ends with retire(true). The hook runs first,
// while the model and the user widget are still in place.
void ZQVGamePlace::destroy() {
    if (isRetire()) return;
    onDestroy();
    if (m_placeBase && m_placeBase->m_joinButton)
        m_placeBase->m_joinButton->clicked.disconnect(this, &ZQVGamePlace::join);
    eventUnsignAll();
    eventUnscheduleAll();
    if (const auto model = model_) {
        // The model must not keep a pointer to a seat that goes away. If another view has taken
        // over the model, that newer link is left alone.
        if (model->m_view() == static_cast<IZQVGamePlace*>(this)) model->m_view(nullptr);
        onSetModel(nullptr);
    }
    if (m_placeBase && m_placeBase->m_user) m_placeBase->m_user->destroy();
    object().setName("to be destroyed");
    retire(true);
}

// Called when a player sits down, and by onStart for one already seated. The widget gets the
// player before the redraw, and the hook comes last so it can build on both.
void ZQVGamePlace::playerEnter() {
    if (!model_ || !model_->m_user) return;
    if (game_) game_->playerAdd(model_);
    dim(1);
    if (model_->m_user->m_user) {
        // The event name is kept so that playerLeaveBefore() can unsubscribe by the same name
        // without asking the model again.
        heard_ = model_->m_user->m_user->eventPostUpdate();
        eventSign(heard_, &ZQVGamePlace::onPostUpdate);
    }
    updateUserModel();
    update();
    onPlayerEnter();
}

// Belongs before playerLeave() and ends the onUserUpdate() calls about the departing player. An
// empty heard_ means there is no subscription to end.
void ZQVGamePlace::playerLeaveBefore() {
    if (!heard_.empty()) eventUnsign(heard_, &ZQVGamePlace::onPostUpdate);
    heard_.clear();
}

// update() judges by model_->m_user, so the model must have dropped the player already for the
// seat to look free. model_ stays set, and the hook can still read it.
void ZQVGamePlace::playerLeave() {
    if (game_ && model_) game_->playerDel(model_->m_id());
    if (m_placeBase && m_placeBase->m_user) m_placeBase->m_user->setModel(nullptr);
    update();
    onPlayerLeave();
}

void ZQVGamePlace::gameBeginOffer() {
    update();
    onGameBeginOffer();
}
void ZQVGamePlace::gameBeginVote(bool vote) {
    update();
    onGameBeginVote(vote);
}
void ZQVGamePlace::gameBegin(bool begin) {
    update();
    // A false begin hides both scores, as gameEnd() does. update() writes their text but does not
    // change their visibility.
    engine::setActive(m_scoreGameLabel.get(), begin);
    engine::setActive(m_scoreRoundLabel.get(), begin);
    onGameBegin(begin);
}
void ZQVGamePlace::gameEnd() {
    update();
    engine::setActive(m_scoreGameLabel.get(), false);
    engine::setActive(m_scoreRoundLabel.get(), false);
    onGameEnd();
    // Otherwise a warning started by warn() could play on after the game.
    if (auto* sounds = ZQApplication::app()->sounds()) sounds->stopTimeout();
}
void ZQVGamePlace::roundBeginOffer() {
    update();
    onRoundBeginOffer();
}
void ZQVGamePlace::roundBeginVote(bool vote) {
    update();
    // Has to follow update(), whose setState() sets the lights from the model and would undo this.
    // The next update() may replace the green glow for the same reason.
    if (m_isShine) {
        m_shineYellow->setStateLight();
        engine::setActive(m_shineYellow.get(), false);
        engine::setActive(m_shineWhite.get(), false);
        m_shineGreen->setStateShine();
        engine::setActive(m_shineGreen.get(), true);
    }
    onRoundBeginVote(vote);
}
void ZQVGamePlace::roundBegin(bool begin) {
    update();
    onRoundBegin(begin);
}
void ZQVGamePlace::roundEnd() {
    update();
    onRoundEnd();
    if (auto* sounds = ZQApplication::app()->sounds()) sounds->stopTimeout();
}

void ZQVGamePlace::setScoreGame(std::int32_t score) {
    engine::setText(m_scoreGameLabel, std::to_string(score));
}
void ZQVGamePlace::setScoreRound(std::int32_t score) {
    engine::setText(m_scoreRoundLabel, std::to_string(score));
}
void ZQVGamePlace::setScoreOrder(std::int32_t score) {
    engine::setText(m_scoreOrderLabel, std::to_string(score));
}

// Chooses the clocks to show. With 30 per turn and 600 per game, the turn and game clocks show.
// With 0 per turn and 600 per game, the single clock shows the game time alone, or the game clock
// does if there is no single one. The caller must have checked model_.
void ZQVGamePlace::showTimers() {
    const bool perTurn = model_->initialTurnTime() != 0;
    const auto show = [&](ZQVGamePlaceTimer* timer, bool shown, std::int32_t left) {
        if (!timer) return;
        engine::setActive(timer, shown);
        timer->setCurrentTime(left);
    };
    show(m_timerTurn, perTurn, model_->turnTime());
    show(m_timerGame, model_->initialGameTime() != 0 && (perTurn || !m_timerSingle), model_->gameTime());
    show(m_timerSingle, !perTurn, model_->gameTime());
}

// Redraws the seat from the model, and does nothing before the start or without a model. For a
// free seat it stops halfway, so the scores and the clocks' full times keep their old values.
void ZQVGamePlace::update() {
    if (!isStarted() || !model_) return;
    setState(model_->m_state, model_->m_light);
    showTimers();
    auto* join = m_placeBase ? m_placeBase->m_joinButton.get() : nullptr;
    auto* joinNo = m_placeBase ? m_placeBase->m_joinNoButton.get() : nullptr;
    auto* frame = m_placeBase ? m_placeBase->m_avatarFrame.get() : nullptr;
    // Three cases: free and offered shows the join button, free but not offered shows
    // m_joinNoButton, and a taken seat hides both.
    const bool free = !model_->m_user, offer = free && spectator;
    // Must come after setState(), which may have dimmed the seat by half; a seat on offer is shown
    // at full strength.
    if (offer) dim(1);
    markOwn();
    engine::setActive(join, offer);
    if (join) join->setInteractable(offer);
    engine::setActive(joinNo, free && !offer);
    if (free) return engine::setActive(frame, false);
    if (m_timerTurn) m_timerTurn->setTime(model_->initialTurnTime());
    for (auto* timer : {m_timerGame.get(), m_timerSingle.get()})
        if (timer) timer->setTime(model_->initialGameTime());
    if (model_->m_user->m_user) engine::setActive(frame, true);
    // The warning is for the player's own turn, so it stops once their seat is redrawn without the
    // turn. onTimer() warns only if m_timerGame exists, hence the same test here.
    if (!model_->isTurn() && isMyPlace() && m_timerGame)
        if (auto* sounds = ZQApplication::app()->sounds()) sounds->stopTimeout();
    setScoreGame(model_->m_scoreGame);
    setScoreRound(model_->m_scoreRound);
}

void ZQVGamePlace::markOwn() {
    auto* plate = m_placeBase ? m_placeBase->m_own.get() : nullptr;
    if (!plate) return;
    const bool own = model_->m_user && isMyPlace();
    plate->setActive(own);
    const auto* user = m_placeBase->m_user ? m_placeBase->m_user->m_user.get() : nullptr;
    // The colour is looked up anew each time, so the nick returns to the colour of its own style
    // once the seat is no longer the player's.
    if (auto* nick = user ? user->nick() : nullptr)
        nick->setColor(engine::textStyle(own ? "badge" : nick->style())->color);
}

void ZQVGamePlace::dim(float alpha) {
    if (mainViewCanvasGroup) mainViewCanvasGroup->setAlpha(alpha);
}

// A glow shows only if its colour equals light. ZQMGamePlaceLightNone has no entry in the table,
// so it hides all five.
void ZQVGamePlace::showShines(int light) {
    const std::pair<ZQVGamePlaceShine*, int> shines[] = {{m_shineGreen, ZQMGamePlaceLightGreen},
                                                         {m_shineRed, ZQMGamePlaceLightRed},
                                                         {m_shineYellow, ZQMGamePlaceLightYellow},
                                                         {m_shineBlue, ZQMGamePlaceLightBlue},
                                                         {m_shineWhite, ZQMGamePlaceLightWhite}};
    for (const auto& [shine, color] : shines) engine::setActive(shine, color == light);
}

void ZQVGamePlace::setState(int state, int light) {
    // States beyond this one leave the opacity and the lights as they are.
    if (state > ZQMGamePlaceStateMissEmpty) return;
    dim(state == ZQMGamePlaceStateMiss || state == ZQMGamePlaceStateMissEmpty ? 0.5f : 1.0f);
    if (!m_isShine) return;
    // The look goes to the hidden glows too; light then picks the visible one.
    const auto all = [&](void (ZQVGamePlaceShine::*look)()) {
        for (auto* shine :
             {m_shineGreen.get(), m_shineRed.get(), m_shineYellow.get(), m_shineBlue.get(), m_shineWhite.get()})
            (shine->*look)();
        showShines(light);
    };
    switch (state) {
        case ZQMGamePlaceStateNone: return showShines(ZQMGamePlaceLightNone);
        case ZQMGamePlaceStateLight: return all(&ZQVGamePlaceShine::setStateLight);
        case ZQMGamePlaceStateActive: return all(&ZQVGamePlaceShine::setStateActive);
        case ZQMGamePlaceStateShine: return all(&ZQVGamePlaceShine::setStateShine);
        // Shows yellow whatever light says.
        case ZQMGamePlaceStateOccupyVote: m_shineYellow->setStateActive(); return showShines(ZQMGamePlaceLightYellow);
        // ZQMGamePlaceStateMissEmpty ends here: dimmed above, with no glow.
        default: m_shineWhite->setStateLight(); return showShines(ZQMGamePlaceLightNone);
    }
}

// Moves the clocks only while the game runs. Which of them are visible is left to showTimers().
void ZQVGamePlace::onTimer(ZQEvent&) {
    if (!model_ || !model_->m_game || !model_->m_game->isGameRun()) return;
    const auto show = [](ZQVGamePlaceTimer* timer, std::int32_t left) {
        if (timer) timer->setCurrentTime(left);
    };
    show(m_timerTurn, model_->turnTime());
    show(m_timerGame, model_->gameTime());
    show(m_timerSingle, model_->gameTime());
    if (m_timerGame && isMyPlace()) warn();
}

/// Plays a warning sound while the player's own time runs out.
void ZQVGamePlace::warn() {
    auto* sounds = ZQApplication::app()->sounds();
    if (!sounds) return;
    // With 60 per game, nothing happens at 20 left, playTimeout(15, 1) is called at 15.5, and the
    // sound stops below 0.7. With 30 per game the limits are 6.6 and 0.6, so 10 left still plays
    // nothing.
    const bool slow = model_->initialGameTime() >= 31;
    const float left = model_->totalTime(), end = slow ? 0.7f : 0.6f, begin = slow ? 15.6f : 6.6f;
    if (left < end)
        sounds->stopTimeout();
    else if (left < begin)
        sounds->playTimeout(slow ? 15 : 6, 1);
}

namespace {
// Gives null for a plain base, for no base at all and for one without m_buttonEmpty, so callers
// need a single test.
ZQVGamePlaceBaseMy* ownBase(const ZQVGamePlaceBase* base) {
    auto* own = dynamic_cast<ZQVGamePlaceBaseMy*>(const_cast<ZQVGamePlaceBase*>(base));
    return own && own->m_buttonEmpty ? own : nullptr;
}
}  // namespace

void ZQVGamePlaceMy::onAwake() {
    // Must go first, as it makes the part that holds the buttons.
    ZQVGamePlace::onAwake();
    auto* base = ownBase(m_placeBase);
    if (!base) return;
    // Skips buttons the template lacks. The handlers are virtual, so a click reaches an override
    // in a derived class.
    const auto wire = [&](engine::Button* button, void (ZQVGamePlaceMy::*touch)()) {
        if (button) button->clicked.connect(this, touch);
    };
    wire(base->m_buttonEmpty, &ZQVGamePlaceMy::onButtonEmptyTouch);
    wire(base->m_buttonWhite, &ZQVGamePlaceMy::onButtonWhiteTouch);
    wire(base->m_buttonRed, &ZQVGamePlaceMy::onButtonRedTouch);
    wire(base->m_buttonYellow, &ZQVGamePlaceMy::onButtonYellowTouch);
    wire(base->m_buttonGreen, &ZQVGamePlaceMy::onButtonGreenTouch);
}

void ZQVGamePlaceMy::update() {
    ZQVGamePlace::update();
    auto* base = ownBase(m_placeBase);
    // This point is reached even when the base update() returned early, so the method checks for
    // itself what it needs.
    if (!base || !m_game()) return;
    // While the player cannot act, Empty and Back show and the four colour buttons hide. Once they
    // can, Empty and Back go and the colour buttons are left alone.
    const bool acts = m_game()->canPerformActions();
    engine::setActive(base->m_buttonEmpty.get(), !acts);
    engine::setActive(base->m_buttonBack.get(), !acts);
    if (acts) return;  // the game shows what can be done
    for (auto* button :
         {base->m_buttonWhite.get(), base->m_buttonRed.get(), base->m_buttonYellow.get(), base->m_buttonGreen.get()})
        engine::setActive(button, false);
}

// This and the other title setters drop the text if ownBase() finds no button part.
void ZQVGamePlaceMy::buttonTitleEmpty(const std::string& title) {
    if (auto* base = ownBase(m_placeBase)) engine::setText(base->m_buttonEmptyLabel, title);
}
void ZQVGamePlaceMy::buttonTitleWhite(const std::string& title) {
    if (auto* base = ownBase(m_placeBase)) engine::setText(base->m_buttonWhiteLabel, title);
}
void ZQVGamePlaceMy::buttonTitleRed(const std::string& title) {
    if (auto* base = ownBase(m_placeBase)) engine::setText(base->m_buttonRedLabel, title);
}
void ZQVGamePlaceMy::buttonTitleYellow(const std::string& title) {
    if (auto* base = ownBase(m_placeBase)) engine::setText(base->m_buttonYellowLabel, title);
}
void ZQVGamePlaceMy::buttonTitleGreen(const std::string& title) {
    if (auto* base = ownBase(m_placeBase)) engine::setText(base->m_buttonGreenLabel, title);
}
// The click handlers pass the click on with this seat as its sender, and the game decides what it
// means. Without a game the click is dropped.
void ZQVGamePlaceMy::onButtonEmptyTouch() {
    if (m_game()) m_game()->onButtonEmptyTouch(*this);
}
void ZQVGamePlaceMy::onButtonWhiteTouch() {
    if (m_game()) m_game()->onButtonWhiteTouch(*this);
}
void ZQVGamePlaceMy::onButtonRedTouch() {
    if (m_game()) m_game()->onButtonRedTouch(*this);
}
void ZQVGamePlaceMy::onButtonGreenTouch() {
    if (m_game()) m_game()->onButtonGreenTouch(*this);
}
void ZQVGamePlaceMy::onButtonYellowTouch() {
    if (m_game()) m_game()->onButtonYellowTouch(*this);
}

}  // namespace ZQ::Game::Common::Place
