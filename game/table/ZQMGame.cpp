/*
 * Holds the model of one game at a table: its seats, and the events that reach them. As a rule an
 * event goes to the seats first, then to the game's own on...() hook and last to the view, so the
 * view reads a state that the model has already brought up to date. The enterAs...() methods
 * create the game and the leaveAs...() methods end by destroying it. Handlers may change the seats
 * or drop the game while an event is under way, which is why seats are visited in a copy and some
 * methods hold a reference to the game itself.
 */
#include "game/table/ZQMGame.h"

#include "engine/Log.h"
#include "game/adapters/ZQAGame.h"
#include "game/table/IZQVGame.h"
#include "game/table/ZQMGameContext.h"
#include "game/table/ZQMGameConvention.h"
#include "game/table/ZQMGamePlace.h"
#include "game/table/ZQMGameResult.h"
#include "game/table/ZQMGameUser.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"

namespace ZQ::Game::Common {

void ZQMGame::onSetView(IZQVGame* view) {
    view_ = view;
}

std::int32_t ZQMGame::gameId() const {
    // Without an adapter the id is 0, and the questions below are answered with false.
    return m_adapterHelper ? m_adapterHelper->gameId() : 0;
}
bool ZQMGame::isGameRun() const {
    return m_adapterHelper && m_adapterHelper->isGameRun();
}
bool ZQMGame::isRoundRun() const {
    return m_adapterHelper && m_adapterHelper->isRoundRun();
}
bool ZQMGame::isGameOption() const {
    return m_adapterHelper && m_adapterHelper->m_option1;
}
bool ZQMGame::isGameOption2() const {
    return m_adapterHelper && m_adapterHelper->m_option2;
}

bool ZQMGame::canEnter() const {
    // Only somebody who watches or waits can take a seat, only between games, and only if the
    // convention accepts the balance. Without a convention nobody can.
    const auto* game = m_adapterHelper.get();
    return game && (game->m_joinType == ZQAGame::watcherType || game->m_waiter) && !isGameRun() && m_convention &&
           m_convention->checkBalance();
}

std::int32_t ZQMGame::userCount() const {
    return static_cast<std::int32_t>(
        std::count_if(m_places.begin(), m_places.end(), [](auto& p) { return p->m_user; }));
}

ZQMGamePlacePtr ZQMGame::placeAt(std::int32_t i) const {
    // Counts from 0, while placeOrder() numbers the seats from 1. Any other index gives null.
    return i >= 0 && i < placeCount() ? m_places[static_cast<std::size_t>(i)] : nullptr;
}

ZQMGamePlacePtr ZQMGame::placeByUserId(std::int32_t uid) const {
    for (const auto& place : m_places)
        if (place->m_user && place->m_user->m_id() == uid) return place;
    logMsg(fmt::format("Player with ID {} NOT FOUND!!!", uid));
    return nullptr;
}

ZQMGamePlacePtr ZQMGame::placeMy() const {
    // Null if none of the seats belongs to the player, for example while they only watch.
    for (const auto& place : m_places)
        if (place->isMyPlace()) return place;
    return nullptr;
}

void ZQMGame::printPlacesAndUserIds() const {
    logMsg("Places at the table now are:");
    for (const auto& place : m_places)
        logMsg(place->m_user
                   ? fmt::format("Place with id = {} is occupied by user = {} and his score is {}", place->m_id(),
                                 place->m_user->m_id(), place->m_scoreGame)
                   : fmt::format("Place with id = {} is empty and his score is {}", place->m_id(), place->m_scoreGame));
}

bool ZQMGame::create() {
    logMsg(uniqueName() + " create...");
    // Already true while onCreate() runs, so code called from there finds the game created. The
    // result of onCreate() then decides.
    m_create = true;
    m_destroy = false;
    m_create = onCreate();
    if (m_create) logMsg(uniqueName() + " created...");
    return m_create;
}

void ZQMGame::destroy() {
    // Does nothing before create() and on a second call. Both flags change before anything else is
    // told, so a nested destroy() from a seat, the hook or the view returns here.
    if (!m_create || m_destroy) return;
    // Keeps the game alive to the end of this method, even if one of the calls below releases the
    // last outside reference.
    const auto self = shared_from_this();
    m_create = false;
    m_destroy = true;
    logMsg(uniqueName() + " destroy...");
    seats([](ZQMGamePlace& place) { place.destroy(); });
    // The seats are told before the list is emptied; onDestroy() and the view no longer find any.
    m_places.clear();
    onDestroy();
    if (view_) view_->destroy();
    eventUnsignAll();
    eventUnscheduleAll();
    endLife();
    logMsg(uniqueName() + " destroyed...");
}

void ZQMGame::clear() {
    // Drops a delayed clear that is still pending, so that it can't clear the table a second time
    // later on.
    eventUnsign(uniqueName(), &ZQMGame::onClearSchedule);
    eventUnschedule(uniqueName());
    onClear();
}

void ZQMGame::clear(float delay) {
    // A new delay replaces the old one. Without this, two calls would leave two signed handlers.
    eventUnsign(uniqueName(), &ZQMGame::onClearSchedule);
    eventUnschedule(uniqueName());
    eventSign(uniqueName(), &ZQMGame::onClearSchedule);
    // The delay is given in seconds and scheduled in milliseconds: 1.5 becomes 1500.
    eventSchedule(uniqueName(), 1, 0, static_cast<std::int64_t>(delay * 1000));
}

ZQMGamePlacePtr ZQMGame::placeNew(const std::shared_ptr<ZQMPlace>& place) {
    ZQMGamePlacePtr seat;
    if (!place) {
        // A missing place still yields a seat, so that the seats keep the same count and positions
        // as the table's places.
        engine::logError("The place on table is null while you are building game place!");
        seat = std::make_shared<ZQMGamePlace>();
    } else if (place->isMyPlace()) {
        seat = std::make_shared<ZQMGamePlaceMy>(place->m_id(), place, place->m_user);
    } else {
        seat = std::make_shared<ZQMGamePlace>(place->m_id(), place, place->m_user);
    }
    seat->m_game = this;
    return seat;
}

void ZQMGame::context(const ZQMGameContextPtr& context) {
    // Seats are appended, so m_places has to be empty before. The context itself must not be null.
    if (const auto& table = context->m_table)
        for (std::int32_t i = 0; i < static_cast<std::int32_t>(table->m_places.size()); ++i) {
            m_places.push_back(placeNew(table->place(i)));
            m_places.back()->takeUser();
        }
    // Runs only when the list is complete, so that a seat can already find the others while it is
    // created.
    seats([](ZQMGamePlace& place) { place.create(); });
    onContext(context);
    if (view_) view_->context(context);
}

void ZQMGame::seats(const std::function<void(ZQMGamePlace&)>& step) {
    // The copy keeps the loop valid and each seat alive if a step changes m_places, as destroy()
    // and placeOrder() do.
    const ZQMGamePlaces places = m_places;
    for (const auto& place : places) step(*place);
}

// The argument types are deduced from the three member pointers alone, which therefore must agree;
// type_identity_t lets the values convert to them. Events whose three receivers take different
// arguments, such as gameEnd(), are written out instead.
template <class... A>
void ZQMGame::notifyAll(void (ZQMGamePlace::*seat)(A...), void (ZQMGame::*hook)(A...), void (IZQVGame::*shown)(A...),
                        std::type_identity_t<A>... a) {
    seats([&](ZQMGamePlace& place) { (place.*seat)(a...); });
    (this->*hook)(a...);
    // The view is fetched only now, because a seat or the hook may have removed it.
    if (auto* view = view_.get()) (view->*shown)(a...);
}

// The seat gets the plain arguments, while the hook and the view are also told in front which seat
// is meant. An event without a seat is dropped.
template <class... A>
void ZQMGame::notifyPlace(const ZQMGamePlacePtr& place, void (ZQMGamePlace::*seat)(A...),
                          void (ZQMGame::*hook)(const ZQMGamePlacePtr&, A...),
                          void (IZQVGame::*shown)(const ZQMGamePlacePtr&, A...), std::type_identity_t<A>... a) {
    if (!place) return;
    ((*place).*seat)(a...);
    (this->*hook)(place, a...);
    if (auto* view = view_.get()) (view->*shown)(place, a...);
}

void ZQMGame::enter(const ZQMGameContextPtr& given, void (ZQMGamePlace::*seat)()) {
    create();
    // The seats are built here, so this has to come after create() and before they are told how
    // the player enters.
    if (given) context(given);
    seats([&](ZQMGamePlace& place) { (place.*seat)(); });
}

void ZQMGame::leave(void (ZQMGamePlace::*seat)(), void (ZQMGame::*hook)(), void (IZQVGame::*shown)()) {
    // destroy() still needs the game after the hooks and the view have run, and these may release
    // it.
    const auto self = shared_from_this();
    // Everyone hears of the leaving while the seats still exist; destroy() empties the list right
    // after.
    notifyAll(seat, hook, shown);
    destroy();
}

void ZQMGame::enterAsCreator(const ZQMGameContextPtr& context) {
    // No context is passed on, so no seats are built from a table here and the view gets no
    // context() call. Only the hook receives it.
    enter(nullptr, &ZQMGamePlace::enterAsCreator);
    onEnterAsCreator(context);
    if (view_) view_->enterAsCreator();
}

void ZQMGame::enterAsWaiter(const ZQMGameContextPtr& context) {
    enter(context, &ZQMGamePlace::enterAsWaiter);
    // A waiting player may choose a seat even while a game runs. The view draws the seats anew right after this.
    if (m_convention && m_convention->checkBalance())
        for (const auto& place : m_places)
            if (!place->m_user) place->m_state = ZQMGamePlaceStateEmptyJoin;
    onEnterAsWaiter(context);
    if (view_) view_->enterAsWaiter();
}

void ZQMGame::enterAsPlayer(const ZQMGameContextPtr& context) {
    enter(context, &ZQMGamePlace::enterAsPlayer);
    onEnterAsPlayer(context);
    if (view_) view_->enterAsPlayer();
}

void ZQMGame::enterAsWatcher(const ZQMGameContextPtr& context) {
    enter(context, &ZQMGamePlace::enterAsWatcher);
    onEnterAsWatcher(context);
    if (view_) view_->enterAsWatcher();
}

void ZQMGame::leaveAsCreator() {
    leave(&ZQMGamePlace::leaveAsCreator, &ZQMGame::onLeaveAsCreator, &IZQVGame::leaveAsCreator);
}
void ZQMGame::leaveAsWaiter() {
    leave(&ZQMGamePlace::leaveAsWaiter, &ZQMGame::onLeaveAsWaiter, &IZQVGame::leaveAsWaiter);
}
void ZQMGame::leaveAsPlayer() {
    leave(&ZQMGamePlace::leaveAsPlayer, &ZQMGame::onLeaveAsPlayer, &IZQVGame::leaveAsPlayer);
}
void ZQMGame::leaveAsWatcher() {
    leave(&ZQMGamePlace::leaveAsWatcher, &ZQMGame::onLeaveAsWatcher, &IZQVGame::leaveAsWatcher);
}

void ZQMGame::waiterEnter(const ZQMGameUserPtr& user) {
    // People who wait or watch have no seat, so only the hook and the view are told.
    onWaiterEnter(user);
    if (view_) view_->waiterEnter(user);
}
void ZQMGame::waiterLeave(const ZQMGameUserPtr& user) {
    onWaiterLeave(user);
    if (view_) view_->waiterLeave(user);
}
void ZQMGame::watcherEnter(const ZQMGameUserPtr& user) {
    onWatcherEnter(user);
    if (view_) view_->watcherEnter(user);
}
void ZQMGame::watcherLeave(const ZQMGameUserPtr& user) {
    onWatcherLeave(user);
    if (view_) view_->watcherLeave(user);
}

void ZQMGame::playerEnter(const ZQMGameUserPtr& user, const ZQMGamePlacePtr& place) {
    if (!place) return;
    // The seat takes the user first, so the hook and the view already find it occupied.
    place->playerEnter(user);
    onPlayerEnter(user, place);
    if (view_) view_->playerEnter(user, place);
}

void ZQMGame::playerLeave(const ZQMGameUserPtr& user, const ZQMGamePlacePtr& place) {
    if (!place) return;
    const ZQMGameUserPtr leaving = user;  // the seat drops its reference
    place->playerLeave(leaving);
    onPlayerLeave(leaving, place);
    if (view_) view_->playerLeave(leaving, place);
}

void ZQMGame::placeOrder(const PlaceOrder* order) {
    if (order) {
        // The new order is built in a copy, so that seats can still be looked up by their old ids:
        // 1 to 2 and 2 to 1 swaps the first two. Seats that aren't named stay in place. The pairs
        // must therefore form a complete exchange; 1 to 2 alone would put the first seat in both
        // positions.
        ZQMGamePlaces moved = m_places;
        for (const auto& [from, to] : *order)
            if (const auto place = placeById(from); place && to >= 1 && to <= placeCount())
                moved[static_cast<std::size_t>(to - 1)] = place;
        m_places = std::move(moved);
        // Stays 0 if none of the seats is the player's own.
        if (m_adapterHelper) m_adapterHelper->m_myPlace = 0;
        for (std::int32_t id = 1; id <= placeCount(); ++id) {
            ZQMGamePlace& place = *m_places[static_cast<std::size_t>(id - 1)];
            // After the move each id again equals the position in the list plus one.
            place.m_id(id);
            if (place.isMyPlace() && m_adapterHelper) m_adapterHelper->m_myPlace = id;
        }
    }
    // A null order moves nothing, but the hook and the view are still told.
    onPlaceOrder(order);
    if (view_) view_->placeOrder(order);
}

void ZQMGame::optionChange() {
    onOptionChange();
    if (view_) view_->optionChange();
}

void ZQMGame::gameBeginOffer() {
    notifyAll(&ZQMGamePlace::gameBeginOffer, &ZQMGame::onGameBeginOffer, &IZQVGame::gameBeginOffer);
}
void ZQMGame::gameBeginVote(const ZQMGamePlacePtr& place, bool vote) {
    notifyPlace(place, &ZQMGamePlace::gameBeginVote, &ZQMGame::onGameBeginVote, &IZQVGame::gameBeginVote, vote);
}
void ZQMGame::gameBegin(bool begin) {
    notifyAll(&ZQMGamePlace::gameBegin, &ZQMGame::onGameBegin, &IZQVGame::gameBegin, begin);
}
void ZQMGame::gameEnd(const ZQMGameResultPtr& result) {
    // The seats learn only that the game is over; the result goes to the hook and the view.
    seats([](ZQMGamePlace& place) { place.gameEnd(); });
    onGameEnd(result);
    if (view_) view_->gameEnd(result);
}
void ZQMGame::roundBeginOffer() {
    notifyAll(&ZQMGamePlace::roundBeginOffer, &ZQMGame::onRoundBeginOffer, &IZQVGame::roundBeginOffer);
}
void ZQMGame::roundBeginVote(const ZQMGamePlacePtr& place, bool vote) {
    notifyPlace(place, &ZQMGamePlace::roundBeginVote, &ZQMGame::onRoundBeginVote, &IZQVGame::roundBeginVote, vote);
}
void ZQMGame::roundBegin(bool begin) {
    notifyAll(&ZQMGamePlace::roundBegin, &ZQMGame::onRoundBegin, &IZQVGame::roundBegin, begin);
}
void ZQMGame::roundEnd(const ZQMGameRoundResultPtr& result) {
    seats([](ZQMGamePlace& place) { place.roundEnd(); });
    onRoundEnd(result);
    if (view_) view_->roundEnd(result);
}
void ZQMGame::surrenderOffer() {
    notifyAll(&ZQMGamePlace::surrenderOffer, &ZQMGame::onSurrenderOffer, &IZQVGame::surrenderOffer);
}
void ZQMGame::surrenderVote(const ZQMGamePlacePtr& place, bool vote) {
    notifyPlace(place, &ZQMGamePlace::surrenderVote, &ZQMGame::onSurrenderVote, &IZQVGame::surrenderVote, vote);
}
void ZQMGame::surrender(bool surrender) {
    notifyAll(&ZQMGamePlace::surrender, &ZQMGame::onSurrender, &IZQVGame::surrender, surrender);
}
void ZQMGame::drawOffer(bool offer) {
    seats([](ZQMGamePlace& place) { place.drawOffer(); });
    onDrawOffer();
    // Only the view learns the value of `offer`.
    if (view_) view_->drawOffer(offer);
}
void ZQMGame::drawVote(const ZQMGamePlacePtr& place, bool vote) {
    notifyPlace(place, &ZQMGamePlace::drawVote, &ZQMGame::onDrawVote, &IZQVGame::drawVote, vote);
}
void ZQMGame::draw(bool draw) {
    notifyAll(&ZQMGamePlace::draw, &ZQMGame::onDraw, &IZQVGame::draw, draw);
}

void ZQMGame::turnOffers(const ZQMGamePlaces& places) {
    seats([&](ZQMGamePlace& place) {
        place.timerUpdate();
        // Compares the objects themselves, so `places` must hold seats of this very game. A null
        // entry matches none.
        const bool offered = std::any_of(places.begin(), places.end(), [&](auto& p) { return p.get() == &place; });
        // A seat whose turn it is gets the call without arguments; each other seat is told whose
        // turn it is.
        offered ? place.turnOffer() : place.turnOffers(places);
    });
    onTurnOffers(places);
    if (view_) view_->turnOffers(places);
}

void ZQMGame::turnOffer(const ZQMGamePlacePtr& offered) {
    if (!offered) return;
    seats([&](ZQMGamePlace& place) {
        place.timerUpdate();
        // Here the id decides, not the object, unlike in turnOffers().
        place.m_id() == offered->m_id() ? place.turnOffer() : place.turnOffer(offered);
    });
    onTurnOffer(offered);
    if (view_) view_->turnOffer(offered);
}

void ZQMGame::turnOfferCancel(bool, const ZQMGamePlacePtr&) {
    // Only the timers are brought up to date. Neither the hook nor the view hears of the cancelled
    // offer.
    seats([](ZQMGamePlace& place) { place.timerUpdate(); });
}

void ZQMGame::turnMake(bool make) {
    seats([&](ZQMGamePlace& place) {
        // The timer comes first, so that a seat reacts to the move with its time already up to
        // date.
        place.timerUpdate();
        place.turnMake(make);
    });
    onTurnMake(make);
    if (view_) view_->turnMake(make);
}

void ZQMGame::turnMake(bool make, const ZQMGamePlacePtr& mover) {
    if (!mover) return;
    seats([&](ZQMGamePlace& place) {
        place.timerUpdate();
        // The mover's seat gets its own move; the others also learn who made it.
        place.m_id() == mover->m_id() ? place.turnMake(make) : place.turnMake(make, mover);
    });
    onTurnMake(make, mover);
    if (view_) view_->turnMake(make, mover);
}

void ZQMGame::receive(std::int64_t error, const ZQDataPtr& data) {
    // The seats and the view get the data without the error code, so a game that cares about
    // errors must handle them in onReceive().
    seats([&](ZQMGamePlace& place) { place.receive(data); });
    onReceive(error, data);
    if (view_) view_->receive(data);
}
void ZQMGame::turnTimeIsUpForPlace(const ZQMGamePlacePtr& place) {
    notifyPlace(place, &ZQMGamePlace::turnTimeIsUpForPlace, &ZQMGame::onTurnTimeIsUpForPlace,
                &IZQVGame::turnTimeIsUpForPlace);
}
void ZQMGame::gameTimeIsUpForPlace(const ZQMGamePlacePtr& place) {
    notifyPlace(place, &ZQMGamePlace::gameTimeIsUpForPlace, &ZQMGame::onGameTimeIsUpForPlace,
                &IZQVGame::gameTimeIsUpForPlace);
}
void ZQMGame::votingStarted(const std::string& subject) {
    notifyAll(&ZQMGamePlace::votingStarted, &ZQMGame::onVotingStarted, &IZQVGame::votingStarted, subject);
}
void ZQMGame::votingAccept(const std::string& subject, const ZQMGamePlacePtr& place) {
    // Written out because the hook and the view take the subject before the seat, which
    // notifyPlace() can't pass.
    if (!place) return;
    place->votingAccept(subject);
    onVotingAccept(subject, place);
    if (view_) view_->votingAccept(subject, place);
}
void ZQMGame::votingSuccessful(const std::string& subject) {
    notifyAll(&ZQMGamePlace::votingSuccessful, &ZQMGame::onVotingSuccessful, &IZQVGame::votingSuccessful, subject);
}
void ZQMGame::votingFailed(const std::string& subject) {
    notifyAll(&ZQMGamePlace::votingFailed, &ZQMGame::onVotingFailed, &IZQVGame::votingFailed, subject);
}
void ZQMGame::loadRecoverData(std::int64_t error, const ZQDataPtr& data, bool immediate) {
    seats([&](ZQMGamePlace& place) { place.loadRecoverData(data, immediate); });
    // As with receive(), only the hook gets the error code. The seats have loaded their part by
    // then, so it can build on them.
    onLoadRecoverData(error, data, immediate);
    if (view_) view_->loadRecoverData(data, immediate);
}

}  // namespace ZQ::Game::Common
