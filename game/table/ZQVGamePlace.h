/*
 * Declares a table seat as a layer between the game's events and the hooks that a particular game
 * overrides. An event method either forwards straight to its hook or, when defined in the .cpp,
 * first brings the seat up to date. Player, times, scores and state come from model_, while the
 * widgets are clones made in onAwake and held by weak references. ZQVGamePlaceMy extends this with
 * buttons that report to the game.
 */
#pragma once
#include "engine/Template.h"
#include "game/table/IZQVGame.h"
#include "game/table/IZQVGamePlace.h"
#include "game/table/ZQVGameObject.h"

// Pointers and wrappers are all this header needs of the parts, so their full definitions are
// included only in the .cpp.
class ZQVGamePlaceScore;
class ZQVGamePlaceShine;
class ZQVGamePlaceTimer;

namespace engine {
class Button;
class CanvasGroup;
class Text;
}  // namespace engine

namespace ZQ::Game::Common {
class ZQVGame;
}

namespace ZQ::Game::Common::Place {

// Lives in this namespace, unlike the three parts declared above; a declaration outside it would
// name a different class.
class ZQVGamePlaceBase;

/// A seat of a table on screen: its player, its lights, clocks and scores, and the offer to sit down. It is put
/// together from parts. A template needs only the base, with the user, the frame and the join buttons.
class ZQVGamePlace : public ZQVGameObject, public virtual IZQVGamePlace {
public:
    /// Creates a seat at the table from its template.
    static ZQVGamePlace* place(ZQVGamePlace& prefab, ZQVGame& parent, const std::string& align);
    using ZQVObject::transform;

    void onAwake() override;
    void onStart() override;
    void onCreate() override;

    // Members named m_ come in pairs: without an argument they read, with one they write.
    const std::string& m_align() const override { return align_; }
    void m_align(const std::string& align) override { align_ = align; }
    // A plain pointer for reading, null while the seat has no model.
    ZQMGamePlace* m_model() const override { return model_.get(); }
    // Stores the model through onSetModel() and makes this seat the model's view. Null detaches
    // the seat from its model but does not touch the old model's view; destroy() does that itself.
    void m_model(const ZQMGamePlacePtr& model) override;
    // Null until a game is set, so users of it in this class test it first.
    IZQVGame* m_game() const override { return game_; }
    void m_game(IZQVGame* game) override { game_ = game; }

    /// Shows the player that the model has at this seat.
    void updateUserModel();
    // False when there is no model.
    bool isMyPlace() const;
    bool isSelf() const { return isMyPlace(); }
    void findPlaces();
    void join();
    void onTimer(ZQEvent& e);
    // Runs only the hook. A game that wants the seat redrawn when its player changes calls
    // update() from onUserUpdate().
    void onPostUpdate(ZQEvent& e) { onUserUpdate(); }

    using ZQVObject::create;
    // Declaring create() here would hide the other overloads of ZQVObject, which is why the using
    // line stands above it.
    void create() override { ZQVGameObject::create(); }
    void destroy() override;
    // The one-line events from here on do not redraw the seat. A hook that depends on fresh
    // widgets has to call update() itself.
    void clear() override { onClear(); }
    void enterAsCreator() override { onEnterAsCreator(); }
    void leaveAsCreator() override { onLeaveAsCreator(); }
    void enterAsWaiter() override { onEnterAsWaiter(); }
    void leaveAsWaiter() override { onLeaveAsWaiter(); }
    void enterAsPlayer() override { onEnterAsPlayer(); }
    void leaveAsPlayer() override { onLeaveAsPlayer(); }
    void enterAsWatcher() override { onEnterAsWatcher(); }
    void leaveAsWatcher() override { onLeaveAsWatcher(); }
    // For one player the order is playerEnter(), playerLeaveBefore(), playerLeave(): the first
    // subscribes to the player's changes, the second unsubscribes and the third empties the
    // widget.
    void playerEnter() override;
    void playerLeaveBefore() override;
    void playerLeave() override;
    // The game and round events defined in the .cpp call update() before their hook, so what the
    // hook changes on screen is not overwritten by that same redraw.
    void gameBeginOffer() override;
    void gameBeginVote(bool vote) override;
    void update() override;
    void gameBegin(bool begin) override;
    void gameEnd() override;
    void roundBeginOffer() override;
    void roundBeginVote(bool vote) override;
    void roundBegin(bool begin) override;
    void roundEnd() override;
    void surrenderOffer() override { onSurrenderOffer(); }
    void surrenderVote(bool vote) override { onSurrenderVote(vote); }
    void surrender(bool surrender) override { onSurrender(surrender); }
    void drawOffer() override { onDrawOffer(); }
    void drawVote(bool vote) override { onDrawVote(vote); }
    void draw(bool draw) override { onDraw(draw); }
    void turnOffer() override { onTurnOffer(); }
    void turnOffer(const ZQMGamePlacePtr& place) override { onTurnOffer(place); }
    void turnOffers(const ZQMGamePlaces& places) override { onTurnOffers(places); }
    void turnMake(bool make) override { onTurnMake(make); }
    void turnMake(bool make, const ZQMGamePlacePtr& place) override { onTurnMake(make, place); }
    // update() writes the model's score again for a taken seat. A value set here but not in the
    // model is lost at the next redraw; the same goes for setScoreRound().
    void setScoreGame(std::int32_t score) override;
    void setScoreRound(std::int32_t score) override;
    // Not filled in by update(), so the text stays blank until someone calls this.
    virtual void setScoreOrder(std::int32_t score);
    void receive(const ZQDataPtr& data) override { onReceive(data); }
    void turnTimeIsUpForPlace() override { onTurnTimeIsUpForPlace(); }
    void gameTimeIsUpForPlace() override { onGameTimeIsUpForPlace(); }
    void votingStarted(const std::string& subject) override { onVotingStarted(subject); }
    void votingAccept(const std::string& subject) override { onVotingAccept(subject); }
    void votingSuccessful(const std::string& subject) override { onVotingSuccessful(subject); }
    void votingFailed(const std::string& subject) override { onVotingFailed(subject); }
    void loadRecoverData(const ZQDataPtr& data, bool immediate) override { onLoadRecoverData(data, immediate); }

    // Hooks for these events, overridden by games.
    virtual void onSetModel(const ZQMGamePlacePtr& model) { model_ = model; }
    // Called first in destroy(), while the model and the widgets can still be used.
    virtual void onDestroy() {}
    virtual void onClear() {}
    virtual void onEnterAsCreator() {}
    virtual void onLeaveAsCreator() {}
    virtual void onEnterAsWaiter() {}
    virtual void onLeaveAsWaiter() {}
    virtual void onEnterAsPlayer() {}
    virtual void onLeaveAsPlayer() {}
    virtual void onEnterAsWatcher() {}
    virtual void onLeaveAsWatcher() {}
    // Called after the widget has its player and the seat is redrawn.
    virtual void onPlayerEnter() {}
    // The model is still set here, but the widget has already lost its player.
    virtual void onPlayerLeave() {}
    virtual void onUserUpdate() {}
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
    // Overriding just one overload of this name in a derived class hides the others from calls
    // made through that class.
    virtual void onTurnOffer(const ZQMGamePlacePtr& place) {}
    virtual void onTurnOffers(const ZQMGamePlaces& places) {}
    virtual void onTurnMake(bool make) {}
    virtual void onTurnMake(bool make, const ZQMGamePlacePtr& place) {}
    virtual void onReceive(const ZQDataPtr& data) {}
    virtual void onTurnTimeIsUpForPlace() {}
    virtual void onGameTimeIsUpForPlace() {}
    virtual void onVotingStarted(const std::string& subject) {}
    virtual void onVotingAccept(const std::string& subject) {}
    virtual void onVotingSuccessful(const std::string& subject) {}
    virtual void onVotingFailed(const std::string& subject) {}
    virtual void onLoadRecoverData(const ZQDataPtr& data, bool immediate) {}

    // A template is cloned only if its marker, the member with the same name ending in Place, is
    // set as well.
    engine::Template<ZQVGamePlaceBase> placeBasePrefab;
    engine::Template<ZQVGamePlaceTimer> placeTimerTurnPrefab, placeTimerGamePrefab, placeTimerSinglePrefab;
    // One template serves all five colours.
    engine::Template<ZQVGamePlaceShine> placeShinePrefab;
    engine::Template<ZQVGamePlaceScore> placeScorePrefab;
    engine::WeakRef<engine::Object> placeBasePlace, placeTimerTurnPlace, placeTimerGamePlace, placeTimerSinglePlace,
        placeShinePlace, placeScorePlace;
    /// A text that shows the nick instead of the user's own label.
    engine::WeakRef<engine::Text> m_overrideNick;
    /// Whether the user's widget shows no nick at all.
    bool m_nickControlledByPlace = false;
    // Its alpha dims the seat as a whole. If it is unset, onAwake tries findPlaces(), and without
    // any group dimming has no effect.
    engine::WeakRef<engine::CanvasGroup> mainViewCanvasGroup;

    /// Whether the player watches and may sit down here.
    bool spectator = false;
    // Null before onAwake and in a seat without a base, so it is tested before each use.
    engine::WeakRef<ZQVGamePlaceBase> m_placeBase;
    // Set only when both the glow template and its marker are there; the five glows below may be
    // used only then.
    bool m_isShine = false;
    engine::WeakRef<ZQVGamePlaceShine> m_shineRed, m_shineGreen, m_shineBlue, m_shineYellow, m_shineWhite;
    // The single clock stands in for the other two when there is no time limit per turn.
    engine::WeakRef<ZQVGamePlaceTimer> m_timerTurn, m_timerGame, m_timerSingle;
    engine::WeakRef<ZQVGamePlaceScore> m_score;
    // These belong to m_score and stay null without it.
    engine::WeakRef<engine::Text> m_scoreGameLabel, m_scoreRoundLabel, m_scoreOrderLabel;

protected:
    // Lets derived classes read the model but not replace it; that goes through m_model() or
    // onSetModel().
    const ZQMGamePlacePtr& model() const { return model_; }

private:
    template <class T>
    T* part(const engine::Template<T>& prefab, const engine::WeakRef<engine::Object>& at);
    void setState(int state, int light);
    void showShines(int light);
    // This method, warn() and markOwn() read model_ without a test, so they may be called only
    // once it is known to be set.
    void showTimers();
    void warn();
    void dim(float alpha);
    void markOwn();

    std::string align_;
    // Assigned only in onSetModel().
    ZQMGamePlacePtr model_;
    engine::WeakRef<IZQVGame> game_;
    std::string heard_;  // the event that reports changes of the player who sits here
};

/// The player's own seat, with buttons for the game. Without an Empty button none of them works.
class ZQVGamePlaceMy : public ZQVGamePlace, public IZQVGamePlaceMy {
public:
    void onAwake() override;
    // Redraws the seat first and then switches the buttons by whether the player can act.
    void update() override;

    virtual void buttonTitleEmpty(const std::string& title);
    virtual void buttonTitleWhite(const std::string& title);
    virtual void buttonTitleRed(const std::string& title);
    virtual void buttonTitleYellow(const std::string& title);
    virtual void buttonTitleGreen(const std::string& title);
    virtual void onButtonEmptyTouch();
    virtual void onButtonWhiteTouch();
    virtual void onButtonRedTouch();
    virtual void onButtonGreenTouch();
    virtual void onButtonYellowTouch();
};

}  // namespace ZQ::Game::Common::Place

using ZQ::Game::Common::Place::ZQVGamePlace;
using ZQ::Game::Common::Place::ZQVGamePlaceMy;
