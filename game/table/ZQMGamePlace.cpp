/*
 * Carries table events through one seat. A typical event method writes m_state and m_light, runs
 * the hook that a concrete game overrides, then tells the view if there still is one. Between
 * games the state comes from restState(), which reads m_user and m_game, so both must be up to
 * date before that call. The seat shares ownership of its user but holds the game and the view
 * weakly, and destroy() undoes these links.
 */
#include "game/table/ZQMGamePlace.h"

#include "game/table/IZQVGamePlace.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGameUser.h"
#include "models/ZQMUser.h"

namespace ZQ::Game::Common {

// A place's own id wins: with id 3 and a place whose id is 5, m_id ends as 5. An id of zero or
// less isn't stored. The new user has no link to its seat until takeUser() adds it.
ZQMGamePlace::ZQMGamePlace(std::int32_t id, std::shared_ptr<ZQMPlace> place, const std::shared_ptr<ZQMUser>& user) {
    if (id > 0) m_id(id);
    setPlace(std::move(place));
    if (user) m_user = std::make_shared<ZQMGameUser>(user->m_id());
}

void ZQMGamePlace::takeUser() {
    if (m_user) m_user->m_place = this;
}

// With a null place the seat keeps the id it had.
void ZQMGamePlace::setPlace(std::shared_ptr<ZQMPlace> place) {
    m_place = std::move(place);
    if (m_place) m_id(m_place->m_id());
}

// A non-null view may need shared_from_this(), so the seat must already be owned by a shared_ptr.
// A null view only detaches the seat.
void ZQMGamePlace::m_view(IZQVGamePlace* view) {
    if (view && view->m_model() != this) view->m_model(shared_from_this());
    onSetView(view);
}

// An override must call this one, or view_ stays as it was and later events don't reach the new
// view.
void ZQMGamePlace::onSetView(IZQVGamePlace* view) {
    view_ = view;
}

std::int32_t ZQMGamePlace::gameId() const {
    return m_game ? m_game->gameId() : 0;
}

void ZQMGamePlace::setState(ZQMGamePlaceState state) {
    m_state = state;
    if (view_) view_->update();
}

void ZQMGamePlace::setLight(ZQMGamePlaceLight light) {
    m_light = light;
    if (view_) view_->update();
}

void ZQMGamePlace::setScoreGame(std::int32_t score) {
    m_scoreGame = score;
    if (view_) view_->setScoreGame(score);
}

void ZQMGamePlace::setScoreRound(std::int32_t score) {
    m_scoreRound = score;
    if (view_) view_->setScoreRound(score);
}

bool ZQMGamePlace::canEnter() const {
    return m_game && m_game->canEnter() && !m_user;
}

std::int32_t ZQMGamePlace::turnTime() const {
    if (!m_place) return 0;
    return m_game && m_game->isRoundRun() ? m_place->m_currentTurnTime() : m_place->m_turnTime;
}

std::int32_t ZQMGamePlace::gameTime() const {
    if (!m_place) return 0;
    return m_game && m_game->isRoundRun() ? m_place->m_currentGameTime() : m_place->m_gameTime;
}

// An occupant decides first; only an empty seat asks the game through canEnter(). Change m_user
// before calling this, or the result describes the former occupant.
ZQMGamePlaceState ZQMGamePlace::restState() const {
    if (m_user) return ZQMGamePlaceStateOccupy;
    return canEnter() ? ZQMGamePlaceStateEmptyJoin : ZQMGamePlaceStateEmpty;
}

bool ZQMGamePlace::create() {
    if (m_user) m_user->onCreate();
    m_state = restState();
    onCreate();
    if (view_) view_->create();
    return true;
}

void ZQMGamePlace::destroy() {
    // Keeps the seat alive to the end, even if a hook, the user or the view drops the last other
    // reference.
    const auto self = shared_from_this();
    onDestroy();
    // The local pointer holds the user, because ZQMGameUser::destroy() also clears the seat's
    // m_user and could otherwise release the user inside its own method.
    if (const auto user = std::exchange(m_user, nullptr)) user->destroy();
    if (view_) view_->destroy();
    eventUnsignAll();
    eventUnscheduleAll();
    onSetView(nullptr);
    m_game = nullptr;
}

void ZQMGamePlace::clear() {
    eventUnsign(uniqueName(), &ZQMGamePlace::onClearSchedule);
    eventUnschedule(uniqueName());
    onClear();
}

// A second call before the time is up drops the earlier event and starts the wait anew. The delay
// is in seconds: 1.5 becomes 1500 for eventSchedule(). By default onClearSchedule() then calls
// clear(), which removes the handler before onClear() runs.
void ZQMGamePlace::clear(float delay) {
    eventUnsign(uniqueName(), &ZQMGamePlace::onClearSchedule);
    eventUnschedule(uniqueName());
    eventSign(uniqueName(), &ZQMGamePlace::onClearSchedule);
    eventSchedule(uniqueName(), 1, 0, static_cast<std::int64_t>(delay * 1000));
}

// Replaces whatever state the seat had, even one set by a game. A seat without a place gets Light,
// and the default hook turns it white.
void ZQMGamePlace::timerUpdate() {
    m_state = m_place && m_place->m_running ? ZQMGamePlaceStateActive : ZQMGamePlaceStateLight;
    onTimerUpdate();
    if (view_) view_->update();
}

void ZQMGamePlace::onTimerUpdate() {
    m_light = m_place && m_place->m_running ? ZQMGamePlaceLightGreen : ZQMGamePlaceLightWhite;
}

// A comes from the two member pointers alone, because type_identity_t keeps the trailing arguments
// out of deduction. For votingStarted() A is const std::string&; deducing it from the argument too
// would give std::string and fail to compile.
template <class... A>
void ZQMGamePlace::callHookAndView(void (ZQMGamePlace::*hook)(A...), void (IZQVGamePlace::*shown)(A...),
                                   std::type_identity_t<A>... a) {
    (this->*hook)(a...);
    // Read after the hook, so that a view which the hook replaced or released isn't called.
    if (auto* view = view_.get()) (view->*shown)(a...);
}

void ZQMGamePlace::enterAsCreator() {
    callHookAndView(&ZQMGamePlace::onEnterAsCreator, &IZQVGamePlace::enterAsCreator);
}
void ZQMGamePlace::leaveAsCreator() {
    callHookAndView(&ZQMGamePlace::onLeaveAsCreator, &IZQVGamePlace::leaveAsCreator);
}
void ZQMGamePlace::enterAsWaiter() {
    callHookAndView(&ZQMGamePlace::onEnterAsWaiter, &IZQVGamePlace::enterAsWaiter);
}
void ZQMGamePlace::leaveAsWaiter() {
    callHookAndView(&ZQMGamePlace::onLeaveAsWaiter, &IZQVGamePlace::leaveAsWaiter);
}
void ZQMGamePlace::enterAsPlayer() {
    callHookAndView(&ZQMGamePlace::onEnterAsPlayer, &IZQVGamePlace::enterAsPlayer);
}
void ZQMGamePlace::leaveAsPlayer() {
    callHookAndView(&ZQMGamePlace::onLeaveAsPlayer, &IZQVGamePlace::leaveAsPlayer);
}
void ZQMGamePlace::enterAsWatcher() {
    callHookAndView(&ZQMGamePlace::onEnterAsWatcher, &IZQVGamePlace::enterAsWatcher);
}
void ZQMGamePlace::leaveAsWatcher() {
    callHookAndView(&ZQMGamePlace::onLeaveAsWatcher, &IZQVGamePlace::leaveAsWatcher);
}

void ZQMGamePlace::playerEnter(const ZQMGameUserPtr& user) {
    m_user = user;
    takeUser();
    m_state = ZQMGamePlaceStateOccupy;
    onPlayerEnter(user);
    if (view_) view_->playerEnter();
}

void ZQMGamePlace::playerLeave(const ZQMGameUserPtr& user) {
    const ZQMGameUserPtr leaving = user;  // may be the seat's own reference
    if (view_) view_->playerLeaveBefore();
    // The seat must be empty before restState(), which would otherwise answer Occupy. If the
    // leaving user is the one who sat here, the hook gets them after destroy(), with id 0 and no
    // ZQMUser.
    if (const auto sitting = std::exchange(m_user, nullptr)) sitting->destroy();
    m_state = restState();
    m_light = ZQMGamePlaceLightWhite;
    onPlayerLeave(leaving);
    if (view_) view_->playerLeave();
}

void ZQMGamePlace::gameBeginOffer() {
    m_state = ZQMGamePlaceStateOccupyVote;
    callHookAndView(&ZQMGamePlace::onGameBeginOffer, &IZQVGamePlace::gameBeginOffer);
}

// A no changes neither state nor light, so the seat stays as gameBeginOffer() left it.
void ZQMGamePlace::gameBeginVote(bool vote) {
    if (vote) {
        m_state = ZQMGamePlaceStateShine;
        m_light = ZQMGamePlaceLightGreen;
    }
    callHookAndView(&ZQMGamePlace::onGameBeginVote, &IZQVGamePlace::gameBeginVote, vote);
}

// The value of begin only goes to the hook and the view; the state and light of the vote are
// cleared whether it is true or false.
void ZQMGamePlace::gameBegin(bool begin) {
    m_state = restState();
    m_light = ZQMGamePlaceLightWhite;
    callHookAndView(&ZQMGamePlace::onGameBegin, &IZQVGamePlace::gameBegin, begin);
}

void ZQMGamePlace::gameEnd() {
    setState(restState());
    callHookAndView(&ZQMGamePlace::onGameEnd, &IZQVGamePlace::gameEnd);
}

// Miss outlasts the offer, the vote and the beginning of a round, so a seat that a game has marked
// so isn't turned into a voting or occupied one.
void ZQMGamePlace::roundBeginOffer() {
    if (m_state != ZQMGamePlaceStateMiss) m_state = ZQMGamePlaceStateOccupyVote;
    callHookAndView(&ZQMGamePlace::onRoundBeginOffer, &IZQVGamePlace::roundBeginOffer);
}

void ZQMGamePlace::roundBeginVote(bool vote) {
    if (m_state != ZQMGamePlaceStateMiss) {  // the seat shines for a no as well
        m_state = ZQMGamePlaceStateShine;
        m_light = ZQMGamePlaceLightGreen;
    }
    callHookAndView(&ZQMGamePlace::onRoundBeginVote, &IZQVGamePlace::roundBeginVote, vote);
}

void ZQMGamePlace::roundBegin(bool begin) {
    if (m_state != ZQMGamePlaceStateMiss) m_state = ZQMGamePlaceStateOccupy;
    callHookAndView(&ZQMGamePlace::onRoundBegin, &IZQVGamePlace::roundBegin, begin);
}

// From here on the events leave state and light alone and just pass through the hook to the view.
void ZQMGamePlace::roundEnd() {
    callHookAndView(&ZQMGamePlace::onRoundEnd, &IZQVGamePlace::roundEnd);
}
void ZQMGamePlace::surrenderOffer() {
    callHookAndView(&ZQMGamePlace::onSurrenderOffer, &IZQVGamePlace::surrenderOffer);
}
void ZQMGamePlace::surrenderVote(bool vote) {
    callHookAndView(&ZQMGamePlace::onSurrenderVote, &IZQVGamePlace::surrenderVote, vote);
}
void ZQMGamePlace::surrender(bool surrender) {
    callHookAndView(&ZQMGamePlace::onSurrender, &IZQVGamePlace::surrender, surrender);
}
void ZQMGamePlace::drawOffer() {
    callHookAndView(&ZQMGamePlace::onDrawOffer, &IZQVGamePlace::drawOffer);
}
void ZQMGamePlace::drawVote(bool vote) {
    callHookAndView(&ZQMGamePlace::onDrawVote, &IZQVGamePlace::drawVote, vote);
}
void ZQMGamePlace::draw(bool draw) {
    callHookAndView(&ZQMGamePlace::onDraw, &IZQVGamePlace::draw, draw);
}
void ZQMGamePlace::turnOffer() {
    callHookAndView<>(&ZQMGamePlace::onTurnOffer, &IZQVGamePlace::turnOffer);
}
// onTurnOffer has two overloads, so its address alone can't settle A. Naming the parameter type
// selects the one that takes a place, while the empty list above leaves the one without arguments.
void ZQMGamePlace::turnOffer(const ZQMGamePlacePtr& place) {
    callHookAndView<const ZQMGamePlacePtr&>(&ZQMGamePlace::onTurnOffer, &IZQVGamePlace::turnOffer, place);
}
void ZQMGamePlace::turnOffers(const ZQMGamePlaces& places) {
    callHookAndView(&ZQMGamePlace::onTurnOffers, &IZQVGamePlace::turnOffers, places);
}
void ZQMGamePlace::turnMake(bool make) {
    onTurnMake(make);
    if (view_) view_->turnMake(make);
}
void ZQMGamePlace::turnMake(bool make, const ZQMGamePlacePtr& place) {
    onTurnMake(make, place);
    if (view_) view_->turnMake(make, place);
}
void ZQMGamePlace::receive(const ZQDataPtr& data) {
    callHookAndView(&ZQMGamePlace::onReceive, &IZQVGamePlace::receive, data);
}
void ZQMGamePlace::turnTimeIsUpForPlace() {
    callHookAndView(&ZQMGamePlace::onTurnTimeIsUpForPlace, &IZQVGamePlace::turnTimeIsUpForPlace);
}
void ZQMGamePlace::gameTimeIsUpForPlace() {
    callHookAndView(&ZQMGamePlace::onGameTimeIsUpForPlace, &IZQVGamePlace::gameTimeIsUpForPlace);
}
void ZQMGamePlace::votingStarted(const std::string& subject) {
    callHookAndView(&ZQMGamePlace::onVotingStarted, &IZQVGamePlace::votingStarted, subject);
}
void ZQMGamePlace::votingAccept(const std::string& subject) {
    callHookAndView(&ZQMGamePlace::onVotingAccept, &IZQVGamePlace::votingAccept, subject);
}
void ZQMGamePlace::votingSuccessful(const std::string& subject) {
    callHookAndView(&ZQMGamePlace::onVotingSuccessful, &IZQVGamePlace::votingSuccessful, subject);
}
void ZQMGamePlace::votingFailed(const std::string& subject) {
    callHookAndView(&ZQMGamePlace::onVotingFailed, &IZQVGamePlace::votingFailed, subject);
}
void ZQMGamePlace::loadRecoverData(const ZQDataPtr& data, bool immediate) {
    callHookAndView(&ZQMGamePlace::onLoadRecoverData, &IZQVGamePlace::loadRecoverData, data, immediate);
}

}  // namespace ZQ::Game::Common
