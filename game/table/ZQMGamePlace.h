#pragma once
#include <functional>

#include "engine/WeakRef.h"
#include "game/table/Names.h"
#include "game/table/ZQMGameObject.h"
#include "models/ZQMPlace.h"

namespace ZQ::Game::Common {

enum ZQMGamePlaceState {
    ZQMGamePlaceStateNone,
    /// Another seat's turn is under way.
    ZQMGamePlaceStateLight,
    /// It is this seat's turn.
    ZQMGamePlaceStateActive,
    /// The player here has agreed to begin.
    ZQMGamePlaceStateShine,
    ZQMGamePlaceStateEmpty,
    /// The player may sit down here.
    ZQMGamePlaceStateEmptyJoin,
    ZQMGamePlaceStateOccupy,
    /// The player here hasn't answered yet whether to begin.
    ZQMGamePlaceStateOccupyVote,
    // Only games set these.
    ZQMGamePlaceStateMiss,
    ZQMGamePlaceStateMissEmpty
};

enum ZQMGamePlaceLight {
    ZQMGamePlaceLightNone,
    ZQMGamePlaceLightWhite,
    ZQMGamePlaceLightRed,
    ZQMGamePlaceLightYellow,
    ZQMGamePlaceLightGreen,
    ZQMGamePlaceLightBlue
};

/// A seat of the table in play: its player, its light and its scores. Every table event changes the seat first, then
/// runs the event's hook, then notifies the seat's view.
class ZQMGamePlace : public ZQMGameObject, public std::enable_shared_from_this<ZQMGamePlace> {
public:
    ZQMGamePlace() = default;
    ZQMGamePlace(std::int32_t id, std::shared_ptr<ZQMPlace> place, const std::shared_ptr<ZQMUser>& user);
    /// Tells the seat's user where they sit. Call it once the seat is complete.
    void takeUser();

    void setPlace(std::shared_ptr<ZQMPlace> place);
    void setUser(ZQMGameUserPtr user) { m_user = std::move(user); }
    IZQVGamePlace* m_view() const { return view_; }
    void m_view(IZQVGamePlace* view);
    std::int32_t gameId() const;
    void setState(ZQMGamePlaceState state);
    void setLight(ZQMGamePlaceLight light);
    // These also update the view; assigning the fields doesn't.
    void setScoreGame(std::int32_t score);
    void setScoreRound(std::int32_t score);

    bool isOccupy() const { return m_place && m_user; }
    bool isMyPlace() const { return m_place && m_place->isMyPlace(); }
    bool isTurn() const { return m_state == ZQMGamePlaceStateActive; }
    bool canEnter() const;
    /// The time left, in seconds; the whole time while no round runs.
    std::int32_t turnTime() const;
    std::int32_t gameTime() const;
    float totalTime() const { return static_cast<float>(gameTime() + turnTime()); }
    std::int32_t initialTurnTime() const { return m_place ? m_place->m_turnTime : 0; }
    std::int32_t initialGameTime() const { return m_place ? m_place->m_gameTime : 0; }

    bool create() override;
    void destroy() override;
    void clear();
    void clear(float delay);
    /// Updates the seat's state and light. Called before every turn event.
    void timerUpdate();

    // The table's events.
    void enterAsCreator();
    void leaveAsCreator();
    void enterAsWaiter();
    void leaveAsWaiter();
    void enterAsPlayer();
    void leaveAsPlayer();
    void enterAsWatcher();
    void leaveAsWatcher();
    void playerEnter(const ZQMGameUserPtr& user);
    void playerLeave(const ZQMGameUserPtr& user);
    void gameBeginOffer();
    void gameBeginVote(bool vote);
    void gameBegin(bool begin);
    void gameEnd();
    void roundBeginOffer();
    void roundBeginVote(bool vote);
    void roundBegin(bool begin);
    void roundEnd();
    void surrenderOffer();
    void surrenderVote(bool vote);
    void surrender(bool surrender);
    void drawOffer();
    void drawVote(bool vote);
    void draw(bool draw);
    void turnOffer();
    void turnOffer(const ZQMGamePlacePtr& place);
    void turnOffers(const ZQMGamePlaces& places);
    void turnMake(bool make);
    void turnMake(bool make, const ZQMGamePlacePtr& place);
    void receive(const ZQDataPtr& data);
    void turnTimeIsUpForPlace();
    void gameTimeIsUpForPlace();
    void votingStarted(const std::string& subject);
    void votingAccept(const std::string& subject);
    void votingSuccessful(const std::string& subject);
    void votingFailed(const std::string& subject);
    void loadRecoverData(const ZQDataPtr& data, bool immediate);

    // Hooks for these events, overridden by games.
    virtual void onSetView(IZQVGamePlace* view);
    virtual void onClearSchedule(ZQEvent& e) { clear(); }
    virtual void onClear() {}
    virtual void onEnterAsCreator() {}
    virtual void onLeaveAsCreator() {}
    virtual void onEnterAsWaiter() {}
    virtual void onLeaveAsWaiter() {}
    virtual void onEnterAsPlayer() {}
    virtual void onLeaveAsPlayer() {}
    virtual void onEnterAsWatcher() {}
    virtual void onLeaveAsWatcher() {}
    virtual void onPlayerEnter(const ZQMGameUserPtr& user) {}
    virtual void onPlayerLeave(const ZQMGameUserPtr& user) {}
    virtual void onGameBeginOffer() {}
    virtual void onGameBeginVote(bool vote) {}
    virtual void onGameBegin(bool begin) {}
    virtual void onGameEnd() {}
    virtual void onRoundBeginOffer() {}
    virtual void onRoundBeginVote(bool vote) {}
    virtual void onRoundBegin(bool begin) {}
    virtual void onRoundEnd() {}
    virtual void onSurrenderOffer() {}
    virtual void onSurrenderVote(bool vote) {}
    virtual void onSurrender(bool surrender) {}
    virtual void onDrawOffer() {}
    virtual void onDrawVote(bool vote) {}
    virtual void onDraw(bool draw) {}
    virtual void onTurnOffer() {}
    virtual void onTurnOffer(const ZQMGamePlacePtr& place) {}
    virtual void onTurnOffers(const ZQMGamePlaces& places) {}
    virtual void onTurnMake(bool make) {}
    virtual void onTurnMake(bool make, const ZQMGamePlacePtr& place) {}
    virtual void onTimerUpdate();
    virtual void onReceive(const ZQDataPtr& data) {}
    virtual void onTurnTimeIsUpForPlace() {}
    virtual void onGameTimeIsUpForPlace() {}
    virtual void onVotingStarted(const std::string& subject) {}
    virtual void onVotingAccept(const std::string& subject) {}
    virtual void onVotingSuccessful(const std::string& subject) {}
    virtual void onVotingFailed(const std::string& subject) {}
    virtual void onLoadRecoverData(const ZQDataPtr& data, bool immediate) {}

    std::shared_ptr<ZQMPlace> m_place;
    ZQMGameUserPtr m_user;
    engine::WeakRef<ZQMGame> m_game;
    std::int32_t m_scoreGame = 0, m_scoreRound = 0, m_scoreOrder = 0;
    ZQMGamePlaceState m_state = ZQMGamePlaceStateNone;
    ZQMGamePlaceLight m_light = ZQMGamePlaceLightNone;

private:
    /// The state between games: occupied, free for the player to take, or free for others.
    ZQMGamePlaceState restState() const;
    template <class... A>
    void callHookAndView(void (ZQMGamePlace::*hook)(A...), void (IZQVGamePlace::*shown)(A...),
                         std::type_identity_t<A>... a);

    engine::WeakRef<IZQVGamePlace> view_;
};

/// The player's own seat.
class ZQMGamePlaceMy : public ZQMGamePlace {
public:
    using ZQMGamePlace::ZQMGamePlace;
};

}  // namespace ZQ::Game::Common

using ZQ::Game::Common::ZQMGamePlace;
using ZQ::Game::Common::ZQMGamePlaceMy;
