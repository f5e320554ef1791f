/*
 * Carries table events from the adapter to overridable hooks and on to the model, and sends the
 * player's choices back through m_root. One life runs from rootCreate(), which clears the role and
 * the rules, to rootSleep() or rootDestroy(), which tear the game down and then let go of the
 * adapter. Joining goes through enter(), which turns the server's data into rules and a context
 * and records the role in m_joinType, m_waiter and m_myPlace; leave() clears that role. refused()
 * reads the role to decide how an error reaches the player, so the order in which these fields
 * change matters.
 */
#include "game/adapters/ZQAGame.h"

#include "app/ZQApplication.h"
#include "core/ZQData.h"
#include "core/ZQError.h"
#include "engine/Object.h"
#include "game/adapters/IZQAdapter.h"
#include "game/table/IZQVGame.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGameContext.h"
#include "game/table/ZQMGameConvention.h"
#include "game/table/ZQMGamePlace.h"
#include "game/table/ZQMGameResult.h"
#include "game/table/ZQMGameUser.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "screens/IZQVGameWindow.h"
#include "services/ZQTracker.h"
#include "session/ZQSession.h"
#include "social/chat/ZQContact.h"
#include "ui/Errors.h"
#include "ui/ZQNavigatorBase.h"

namespace ZQ::Game {

using Common::ZQMGame;

// The object must already be owned by a shared_ptr, since shared_from_this() throws otherwise.
// Model and view are linked to each other here as well as to this object, and either may be
// absent.
bool ZQAGame::onCreate() {
    m_option1 = m_option2 = true;
    const auto self = shared_from_this();
    if (m_model) m_model->m_adapterHelper = this;
    if (auto* view = m_view.get()) {
        view->m_adapterHelper(self);
        view->m_model(m_model);
    }
    if (m_model) m_model->m_view(m_view);
    return true;
}

// Each reference is cleared before its object is destroyed, so code that calls back during
// destroy() finds null instead of a half-destroyed object, and a second call does nothing. The
// window drops its game view only after the view itself has been destroyed.
void ZQAGame::onDestroy() {
    if (const auto model = std::exchange(m_model, nullptr)) model->destroy();
    if (auto* form = m_conventionView.get()) {
        m_conventionView = nullptr;
        form->hide();
        form->destroy();
    }
    if (auto* view = m_view.get()) {
        m_view = nullptr;
        view->destroy();
        if (m_window) m_window->destroyGameView();
    }
}

void ZQAGame::rootView(IZQVGameWindow* window) {
    m_window = window;
}

void ZQAGame::rootCreate(IZQAdapterCommon* adapter) {
    m_root = adapter;
    m_myId = m_myPlace = m_joinType = 0;
    m_waiter = false;
    // Rules from an earlier table must not survive, because enter() accepts whatever m_convention
    // holds when the new data bring no rules.
    m_convention = nullptr;
    create(true, true);
}

// From here on the getters return their empty values and the player's actions go nowhere, so this
// comes last in both rootSleep() and rootDestroy().
void ZQAGame::forgetAdapter() {
    m_root = nullptr;
    eventUnsignAll();
    eventUnscheduleAll();
}

void ZQAGame::rootSleep() {
    logMsg("rootSleep");
    // Keeps the object alive to the end of the method even if the teardown drops the last outside
    // reference.
    const auto self = shared_from_this();
    // Must come before destroy(), which releases the rules form that onSleep() asks to keep its
    // rules.
    onSleep();
    destroy();
    forgetAdapter();
}

void ZQAGame::onSleep() {
    if (m_conventionView) m_conventionView->keepRules();
}

void ZQAGame::rootShow() {
    // Set before the view shows the chat beside the table, where the messages may be read at once.
    if (auto* contact = ZQApplication::app()->contact(); contact && std::exchange(unread_, false))
        contact->m_gameMessages = true;
    if (m_view) m_view->showGame();
}
/// Remembers that the table's chat has unread messages: other screens don't show that, and the table shows it again
/// when the player is back.
void ZQAGame::rootHide() {
    // The old value is kept with "or", so hiding twice without a show in between can't lose a mark
    // that is already set.
    if (const auto* contact = ZQApplication::app()->contact()) unread_ = unread_ || contact->m_gameMessages;
    if (m_view) m_view->hideGame();
}

void ZQAGame::rootLeaving() {
    if (m_view) m_view->leaving();
}

void ZQAGame::rootDestroy() {
    logMsg("rootDestroy");
    const auto self = shared_from_this();
    destroy();
    // Messages stay unread until the player leaves the table, however often its view is created anew.
    if (auto* contact = ZQApplication::app()->contact()) contact->m_gameMessages = false;
    forgetAdapter();
}

// The game translates the intention before it goes back to the adapter. With the default
// onIntention(), 1 becomes 3 and any other value becomes 2.
void ZQAGame::rootIntention(std::int32_t intention) {
    if (m_root) m_root->gameIntention(onIntention(intention));
}

void ZQAGame::rootCreatorEnter(const Table& table) {
    if (m_window) {
        m_window->SetActiveToolbarLobby(false);
        m_window->SetActiveBackload(false);
    }
    onEnterAsCreator(0, table, nullptr);
    if (m_model) m_model->enterAsCreator(nullptr);
}

void ZQAGame::rootCreatorLeave(std::int64_t error) {
    const auto self = shared_from_this();  // a refused player leaves the table, which may end the game
    onLeaveAsCreator(error);
    // The model is told after a refusal too, unlike in leave(). It is tested only now because the
    // hook may have ended the game.
    if (m_model) m_model->leaveAsCreator();
}

// Common path for waiter, player and watcher. On failure the hook still runs with the error, but
// the role fields stay as they were, and refused() depends on that. On success the role, rules and
// table are in place before the hook and the model run, so both can read them.
void ZQAGame::enter(std::int64_t error, const Table& table, const ZQDataPtr& data, Role role, EnterHook hook,
                    ModelEnter model) {
    // Parsing comes first because it may set m_convention, which the check below requires.
    if (!error && data) onParseTableData(data);
    const ZQMGameContextPtr context = !error && data ? onContextReceive(data) : nullptr;
    // An answer without an error is still refused if no context, rules or model came of it. The
    // default onContextReceive() returns null, so a game must override it to be joined at all.
    if (!error && (!context || !m_convention || !m_model)) error = ZQError::errorUnknown;
    if (error) {
        (this->*hook)(error, table, data);
        return refused(error);
    }
    m_myId = ZQApplication::app()->session()->id();
    m_joinType = role.type;
    m_waiter = role.waiter;
    m_myPlace = role.place;
    context->m_table = table;
    m_convention->m_table = table;
    m_model->m_convention = m_convention;
    if (m_window) m_window->SetActiveBackload(false);
    (this->*hook)(error, table, data);
    ((*m_model).*model)(context);
    // Runs last, when the model has already entered with its context.
    onAnalyseTableData(data);
}

void ZQAGame::rootWaiterEnter(std::int64_t error, const Table& table, const ZQDataPtr& data) {
    enter(error, table, data, {.waiter = true}, &ZQAGame::onEnterAsWaiter, &ZQMGame::enterAsWaiter);
}

void ZQAGame::rootPlayerEnter(std::int64_t error, const Table& table, const Place& place, const ZQDataPtr& data) {
    enter(error, table, data, {.type = playerType, .place = place ? place->m_id() : 0}, &ZQAGame::onEnterAsPlayer,
          &ZQMGame::enterAsPlayer);
}

void ZQAGame::rootWatcherEnter(std::int64_t error, const Table& table, const ZQDataPtr& data) {
    enter(error, table, data, {.type = watcherType}, &ZQAGame::onEnterAsWatcher, &ZQMGame::enterAsWatcher);
}

// The role is reset only after the hook and the model have run, so they still see the seat being
// left. If leaving fails, the role is kept, and refused() then shows a message instead of handing
// the error to the window.
void ZQAGame::leave(std::int64_t error, void (ZQAGame::*hook)(std::int64_t), void (ZQMGame::*model)()) {
    (this->*hook)(error);
    if (error) return refused(error);
    if (m_model) ((*m_model).*model)();
    m_waiter = false;
    m_joinType = m_myPlace = 0;
}

void ZQAGame::rootWaiterLeave(std::int64_t error) {
    leave(error, &ZQAGame::onLeaveAsWaiter, &ZQMGame::leaveAsWaiter);
}
void ZQAGame::rootPlayerLeave(std::int64_t error) {
    leave(error, &ZQAGame::onLeaveAsPlayer, &ZQMGame::leaveAsPlayer);
}
void ZQAGame::rootWatcherLeave(std::int64_t error) {
    leave(error, &ZQAGame::onLeaveAsWatcher, &ZQMGame::leaveAsWatcher);
}

// The window takes the error only when there is no role: type 0 and not waiting. A watcher (type
// 2) or a waiter stays and sees a message, as does everyone when there is no window. A player
// refused as a watcher while the model has a bet gets a text of its own.
void ZQAGame::refused(std::int64_t error) {
    if (m_joinType == 0 && !m_waiter && m_window)
        m_window->refused(error);
    else if (error == ZQError::errorGamePlayerToWatcher && m_model && m_model->hasBet())
        showError("errors.errorWatchBet");
    else
        showError(error);
}

ZQMGamePlacePtr ZQAGame::modelPlace(const Place& place) const {
    return m_model && place ? m_model->placeById(place->m_id()) : nullptr;
}

// The place must not be null, even with an error. A new order is applied before the seat is looked
// up, and regardless of the error.
void ZQAGame::rootPlayerAdd(std::int64_t error, const Place& place, const PlaceOrder* order) {
    if (order && m_model) m_model->placeOrder(order);
    onPlayerEnter(error, place->m_user, place);
    if (!error && m_model && place->m_user)
        m_model->playerEnter(std::make_shared<Common::ZQMGameUser>(place->m_user->m_id()), modelPlace(place));
}

// Reads the user from the place, so a caller must empty the table's place only afterwards, as
// ZQAdapterCasino::receiveCmdPlaceLeave does. The model is given its own seat and user, not the
// table's, and the new order is applied once the player has left.
void ZQAGame::rootPlayerDel(std::int64_t error, const Place& place, const PlaceOrder* order) {
    onPlayerLeave(error, place->m_user, place);
    if (error || !m_model) return;
    if (const auto seat = modelPlace(place)) m_model->playerLeave(seat->m_user, seat);
    if (order) m_model->placeOrder(order);
}

void ZQAGame::rootGameOffer(std::int64_t error) {
    onGameBeginOffer(error);
    if (!error && m_model) m_model->gameBeginOffer();
}

// A failed vote is dropped entirely: unlike in roundVote(), not even the hook hears of it.
void ZQAGame::rootGameAccept(std::int64_t error, const Place& place) {
    if (error) return;
    onGameBeginVote(0, place, true);
    if (m_model) m_model->gameBeginVote(modelPlace(place), true);
}

void ZQAGame::rootGameBegin(std::int64_t error, const ZQDataPtr& data) {
    onGameBegin(error, data);
    // The model is told of a failed start as well, as false. rootRoundBegin() does the same.
    if (m_model) m_model->gameBegin(!error);
}

void ZQAGame::rootGameEnd(const ZQDataPtr& data) {
    onGameEnd(0, data);
    // The result is built only when there is a model to take it, after the hook has seen the raw
    // data.
    if (m_model) m_model->gameEnd(onGameResultReceive(data));
    if (auto* tracker = ZQApplication::app()->tracker()) tracker->trackEvent("game", "game_end", "", 0);
}

void ZQAGame::rootRoundOffer() {
    onRoundBeginOffer(0);
    if (m_model) m_model->roundBeginOffer();
}

// Serves both accepting and declining. The hook receives errors too, while the model receives only
// votes that succeeded.
void ZQAGame::roundVote(std::int64_t error, const Place& place, bool vote) {
    onRoundBeginVote(error, place, vote);
    if (!error && m_model) m_model->roundBeginVote(modelPlace(place), vote);
}

void ZQAGame::rootRoundBegin(std::int64_t error, const ZQDataPtr& data) {
    onRoundBegin(error, data);
    if (m_model) m_model->roundBegin(!error);
}

void ZQAGame::rootRoundEnd(const ZQDataPtr& data) {
    onRoundEnd(0, data);
    if (m_model) m_model->roundEnd(onRoundResultReceive(data));
}

void ZQAGame::rootError(std::int64_t error) {
    if (!error) return;
    logErr(fmt::format("rootError {}", error));
    // Even a player who has a seat can't play here, so they leave the table.
    m_window ? m_window->refused(error) : showError(error);
}

// This and the getters below ask the adapter on each call and keep no copy, so their answers
// change as soon as the adapter is set or forgotten.
std::string ZQAGame::gameHandle() const {
    return m_root ? m_root->handle() : "";
}
std::int32_t ZQAGame::roomId() const {
    return m_root ? m_root->roomId() : 0;
}
std::int32_t ZQAGame::gameId() const {
    return m_root ? m_root->gameId() : 0;
}
std::int32_t ZQAGame::gameTable() const {
    return m_root ? m_root->tableId() : 0;
}
std::int32_t ZQAGame::gameBet() const {
    return m_root ? m_root->gameBet() : 0;
}
std::int32_t ZQAGame::gameFee() const {
    return m_root ? m_root->gameFee() : 0;
}
bool ZQAGame::onIsGameRun() const {
    return m_root && m_root->isGameRun();
}
bool ZQAGame::onIsRoundRun() const {
    return m_root && m_root->isRoundRun();
}

void ZQAGame::gamePlayerEnterToPlace() {
    if (m_root) m_root->gamePlayerEnterToPlace();
}
void ZQAGame::gamePlayerEnterToPlace(std::int32_t pid) {
    if (m_root) m_root->gamePlayerEnterToPlace(pid);
}
void ZQAGame::gameWatcherEnter() {
    if (m_root) m_root->gameWatcherEnter();
}
void ZQAGame::gameDrop() {
    if (m_root) m_root->gameDrop();
}
void ZQAGame::gameLoaded() {
    if (m_root) m_root->gameLoaded();
}

// Swaps the rules form for the loading cover, which stays until enter() succeeds or
// onLeaveAsCreator() brings the form back after an error. The rules must not be null.
void ZQAGame::gameApplyConvention(const std::shared_ptr<Common::ZQMGameConvention>& rules) {
    if (m_window) {
        m_window->SetActiveConvention(false);
        m_window->SetActiveBackload(true);
    }
    m_convention = rules;
    const ZQDataPtr data = rules->saveConvention();
    if (m_conventionView) rules->storeConvention(data);  // the next form starts with these rules
    if (m_root) m_root->gameApplyConvention(data);
}

void ZQAGame::startReplace() {
    if (m_window) m_window->SetActiveFrontImage(true);
}
void ZQAGame::finishReplace() {
    if (m_window) m_window->SetActiveFrontImage(false);
}

// One press does one thing: it closes an open sheet, or else exits through the view, or without a
// view goes back a scene.
void ZQAGame::onHardButton() {
    logMsg("onHardButton");
    if (m_view && m_view->closeSheet()) return;
    if (m_view)
        m_view->exit();
    else if (auto* navigator = ZQNavigatorBase::navigator())
        navigator->sceneBack(false);
}

void ZQAGame::onParseTableData(const ZQDataPtr& data) {
    logMsg(data->toPrettyString());
    // Data without this node leave the current rules alone, so those set by gameApplyConvention()
    // remain in force.
    if (const auto rules = data->node("convention")) m_convention = onConventionReceive(rules);
}

void ZQAGame::onEnterAsCreator(std::int64_t, const Table&, const ZQDataPtr&) {
    m_conventionView = m_window ? m_window->LoadGameConvention() : nullptr;
    if (m_conventionView) m_conventionView->create(this);
}

// With an error and a form, the form returns with its rules so the player can try again. With an
// error and no form, the refusal is handled like any other. Without an error the form is closed
// for good.
void ZQAGame::onLeaveAsCreator(std::int64_t error) {
    if (error) {
        if (!m_conventionView) return refused(error);
        if (m_window) {
            m_window->SetActiveConvention(true);
            m_window->SetActiveBackload(false);
        }
        m_conventionView->showConvention();
        return showError(error);
    }
    if (auto* form = m_conventionView.get()) {
        m_conventionView = nullptr;
        form->hide();
        form->destroy();
    }
}

// Keeps the six rows with the most cash, highest first. Equal rows stay in the server's order:
// cash of 50, 200 and 50 gives 200, then the first 50, then the second. Null data give an empty
// result.
ZQMGameResultPtr ZQAGame::onGameResultReceive(const ZQDataPtr& data) {
    std::vector<ZQDataPtr> rows;
    for (std::int32_t i = 0; data && i < data->nodeCount(); ++i) rows.push_back(data->node(i));
    std::stable_sort(rows.begin(), rows.end(),
                     [](auto& a, auto& b) { return a->attrInt("result.cash") > b->attrInt("result.cash"); });
    // Cutting after the sort drops the lowest rows: of eight, the two with the least cash go.
    if (rows.size() > 6) rows.resize(6);
    auto result = std::make_shared<Common::ZQMGameResult>();
    for (const auto& row : rows)
        result->add(zqUser(row->attrInt("id")), row->attrInt("result.cash"), row->attrDouble("result.rate_after"),
                    row->attrDouble("result.rate_before"), row->attr("result.result").value_or(""),
                    row->attr("result.reason").value_or(""));
    return result;
}

ZQMGameRoundResultPtr ZQAGame::onRoundResultReceive(const ZQDataPtr&) {
    return Common::ZQMGameRoundResult::result();
}

}  // namespace ZQ::Game
