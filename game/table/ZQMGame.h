#pragma once
#include <functional>

#include "engine/WeakRef.h"
#include "game/table/Names.h"
#include "game/table/ZQMGameObject.h"

namespace ZQ::Game::Common {

/// The model of one table in play: the seats in order, the players there and the rules. The game object turns the
/// server's messages into calls of these operations. Each of them notifies the seats first, then runs its hook, then
/// notifies the view.
///
/// One model can serve several visits. Leaving the table calls destroy(), which clears every engine::WeakRef to the
/// model. The next visit calls create() again.
class ZQMGame : public ZQMActiveObject, public std::enable_shared_from_this<ZQMGame> {
public:
    IZQVGame* m_view() const { return view_; }
    void m_view(IZQVGame* view) { onSetView(view); }

    std::int32_t gameId() const;
    bool isGameRun() const;
    bool isRoundRun() const;
    bool isGameOption() const;
    bool isGameOption2() const;
    /// Whether the player, waiting or watching, may sit down.
    bool canEnter() const;
    /// Whether chips of the player lie on the table.
    virtual bool hasBet() const { return false; }
    /// The key of a text that says what the table needs from the player while their time runs. Empty if it can go on
    /// without them.
    virtual std::string waitsFor() const { return {}; }
    std::int32_t userCount() const;
    std::int32_t placeCount() const { return static_cast<std::int32_t>(m_places.size()); }
    // Null if there is no such seat.
    ZQMGamePlacePtr placeById(std::int32_t pid) const { return pid > 0 ? placeAt(pid - 1) : nullptr; }
    ZQMGamePlacePtr placeAt(std::int32_t i) const;
    ZQMGamePlacePtr placeByUserId(std::int32_t uid) const;
    ZQMGamePlacePtr placeMy() const;
    std::int32_t getWinForPlace(const ZQMGamePlacePtr& place) { return onGetWinForPlace(place); }
    void printPlacesAndUserIds() const;

    bool create() override;
    void destroy() override;
    void clear();
    void clear(float delay);
    void context(const ZQMGameContextPtr& context);
    /// Creates a seat's model. Games override it to create their own kinds.
    virtual ZQMGamePlacePtr placeNew(const std::shared_ptr<ZQMPlace>& place);

    void enterAsCreator(const ZQMGameContextPtr& context);
    void leaveAsCreator();
    void enterAsWaiter(const ZQMGameContextPtr& context);
    void leaveAsWaiter();
    void enterAsPlayer(const ZQMGameContextPtr& context);
    void leaveAsPlayer();
    void enterAsWatcher(const ZQMGameContextPtr& context);
    void leaveAsWatcher();

    void waiterEnter(const ZQMGameUserPtr& user);
    void waiterLeave(const ZQMGameUserPtr& user);
    void playerEnter(const ZQMGameUserPtr& user, const ZQMGamePlacePtr& place);
    void playerLeave(const ZQMGameUserPtr& user, const ZQMGamePlacePtr& place);
    void watcherEnter(const ZQMGameUserPtr& user);
    void watcherLeave(const ZQMGameUserPtr& user);
    void placeOrder(const PlaceOrder* order);
    void optionChange();
    void gameBeginOffer();
    void gameBeginVote(const ZQMGamePlacePtr& place, bool vote);
    void gameBegin(bool begin);
    void gameEnd(const ZQMGameResultPtr& result);
    void roundBeginOffer();
    void roundBeginVote(const ZQMGamePlacePtr& place, bool vote);
    void roundBegin(bool begin);
    void roundEnd(const ZQMGameRoundResultPtr& result);
    void surrenderOffer();
    void surrenderVote(const ZQMGamePlacePtr& place, bool vote);
    void surrender(bool surrender);
    void drawOffer(bool offer);
    void drawVote(const ZQMGamePlacePtr& place, bool vote);
    void draw(bool draw);
    void turnOffers(const ZQMGamePlaces& places);
    void turnOffer(const ZQMGamePlacePtr& place);
    void turnOfferCancel(bool cancel, const ZQMGamePlacePtr& place);
    void turnMake(bool make);
    void turnMake(bool make, const ZQMGamePlacePtr& place);
    // Errors are codes, 0 for none.
    void receive(std::int64_t error, const ZQDataPtr& data);
    void turnTimeIsUpForPlace(const ZQMGamePlacePtr& place);
    void gameTimeIsUpForPlace(const ZQMGamePlacePtr& place);
    void votingStarted(const std::string& subject);
    void votingAccept(const std::string& subject, const ZQMGamePlacePtr& place);
    void votingSuccessful(const std::string& subject);
    void votingFailed(const std::string& subject);
    void saveRecoverData(std::int64_t error, std::int32_t sid) { onSaveRecoverData(error, sid); }
    void loadRecoverData(std::int64_t error, const ZQDataPtr& data, bool immediate);
    void random(std::int64_t error, const std::string& data) { onRandom(error, data); }
    void shuffle(std::int64_t error, const std::string& data) { onShuffle(error, data); }

    // Hooks for these events, overridden by games.
    virtual void onSetView(IZQVGame* view);
    virtual void onClearSchedule(ZQEvent& e) { clear(); }
    virtual void onClear() {}
    virtual void onContext(const ZQMGameContextPtr& context) {}
    virtual void onOptionChange() {}
    virtual void onEnterAsCreator(const ZQMGameContextPtr& context) {}
    virtual void onLeaveAsCreator() {}
    virtual void onEnterAsWaiter(const ZQMGameContextPtr& context) {}
    virtual void onLeaveAsWaiter() {}
    virtual void onEnterAsPlayer(const ZQMGameContextPtr& context) {}
    virtual void onLeaveAsPlayer() {}
    virtual void onEnterAsWatcher(const ZQMGameContextPtr& context) {}
    virtual void onLeaveAsWatcher() {}
    virtual void onWaiterEnter(const ZQMGameUserPtr& user) {}
    virtual void onWaiterLeave(const ZQMGameUserPtr& user) {}
    virtual void onPlayerEnter(const ZQMGameUserPtr& user, const ZQMGamePlacePtr& place) {}
    virtual void onPlayerLeave(const ZQMGameUserPtr& user, const ZQMGamePlacePtr& place) {}
    virtual void onWatcherEnter(const ZQMGameUserPtr& user) {}
    virtual void onWatcherLeave(const ZQMGameUserPtr& user) {}
    virtual void onPlaceOrder(const PlaceOrder* order) {}
    virtual void onGameBeginOffer() {}
    virtual void onGameBeginVote(const ZQMGamePlacePtr& place, bool vote) {}
    virtual void onGameBegin(bool begin) {}
    virtual void onGameEnd(const ZQMGameResultPtr& result) {}
    virtual void onRoundBeginOffer() {}
    virtual void onRoundBeginVote(const ZQMGamePlacePtr& place, bool vote) {}
    virtual void onRoundBegin(bool begin) {}
    virtual void onRoundEnd(const ZQMGameRoundResultPtr& result) {}
    virtual void onSurrenderOffer() {}
    virtual void onSurrenderVote(const ZQMGamePlacePtr& place, bool vote) {}
    virtual void onSurrender(bool surrender) {}
    virtual void onDrawOffer() {}
    virtual void onDrawVote(const ZQMGamePlacePtr& place, bool vote) {}
    virtual void onDraw(bool draw) {}
    virtual void onTurnOffers(const ZQMGamePlaces& places) {}
    virtual void onTurnOffer(const ZQMGamePlacePtr& place) {}
    virtual void onTurnMake(bool make) {}
    virtual void onTurnMake(bool make, const ZQMGamePlacePtr& place) {}
    virtual void onReceive(std::int64_t error, const ZQDataPtr& data) {}
    virtual void onTurnTimeIsUpForPlace(const ZQMGamePlacePtr& place) {}
    virtual void onGameTimeIsUpForPlace(const ZQMGamePlacePtr& place) {}
    virtual void onVotingStarted(const std::string& subject) {}
    virtual void onVotingAccept(const std::string& subject, const ZQMGamePlacePtr& place) {}
    virtual void onVotingSuccessful(const std::string& subject) {}
    virtual void onVotingFailed(const std::string& subject) {}
    virtual void onSaveRecoverData(std::int64_t error, std::int32_t sid) {}
    virtual void onLoadRecoverData(std::int64_t error, const ZQDataPtr& data, bool immediate) {}
    virtual void onRandom(std::int64_t error, const std::string& data) {}
    virtual void onShuffle(std::int64_t error, const std::string& data) {}
    virtual std::int32_t onGetWinForPlace(const ZQMGamePlacePtr& place) { return 0; }

    // Hooks around a proposal to the other clients, in games whose rules run in the clients.
    virtual void onSendGameEndBefore() {}
    virtual void onSendGameEndAfter() {}
    virtual void onSendRoundEndBefore() {}
    virtual void onSendRoundEndAfter() {}
    virtual void onSendSurrenderBefore(const ZQMGamePlacePtr& place) {}
    virtual void onSendSurrenderAfter(const ZQMGamePlacePtr& place) {}
    virtual void onSendDrawBefore() {}
    virtual void onSendDrawAfter() {}
    virtual void onSendPlayerDropBefore(const ZQMGamePlacePtr& place) {}
    virtual void onSendPlayerDropAfter(const ZQMGamePlacePtr& place) {}
    virtual void onSendPlaceDropBefore(const ZQMGamePlacePtr& place) {}
    virtual void onSendPlaceDropAfter(const ZQMGamePlacePtr& place) {}
    virtual void onSendMissBefore(const ZQMGamePlacePtr& place) {}
    virtual void onSendMissAfter(const ZQMGamePlacePtr& place) {}

    engine::WeakRef<ZQAGame> m_adapterHelper;
    /// Set before every visit.
    std::shared_ptr<ZQMGameConvention> m_convention;
    /// The seat with the number i + 1 is at index i.
    ZQMGamePlaces m_places;

private:
    void seats(const std::function<void(ZQMGamePlace&)>& step);
    void enter(const ZQMGameContextPtr& context, void (ZQMGamePlace::*seat)());
    void leave(void (ZQMGamePlace::*seat)(), void (ZQMGame::*hook)(), void (IZQVGame::*shown)());
    /// Passes an event that concerns all seats to the seats, the hook and the view.
    template <class... A>
    void notifyAll(void (ZQMGamePlace::*seat)(A...), void (ZQMGame::*hook)(A...), void (IZQVGame::*shown)(A...),
                   std::type_identity_t<A>... a);
    /// Passes an event that concerns one seat to that seat, the hook and the view.
    template <class... A>
    void notifyPlace(const ZQMGamePlacePtr& place, void (ZQMGamePlace::*seat)(A...),
                     void (ZQMGame::*hook)(const ZQMGamePlacePtr&, A...),
                     void (IZQVGame::*shown)(const ZQMGamePlacePtr&, A...), std::type_identity_t<A>... a);

    engine::WeakRef<IZQVGame> view_;
};

}  // namespace ZQ::Game::Common

using ZQ::Game::Common::ZQMGame;
