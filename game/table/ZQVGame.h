#pragma once
#include "engine/Template.h"
#include "game/table/IZQVGame.h"
#include "game/table/ZQVActiveObject.h"
#include "ui/Waiting.h"

class ZQVGrid;
class ZQVModal;
class TurnReminder;

namespace engine {
class Button;
class PointerEvent;
}  // namespace engine
namespace ZQ::Modules::Chat {
class ZQChat;
}
namespace ZQ::Game::Common::Modal {
class ZQVGameChatModal;
class ZQVGameMenu;
class ZQVGameModal;
class ZQVSlidingSubView;
}  // namespace ZQ::Game::Common::Modal
namespace ZQ::Game::Common::Place {
class ZQVGamePlace;
}

namespace ZQ::Game::Common {

using Modal::ZQVGameChatModal;
using Modal::ZQVGameMenu;
using Modal::ZQVGameModal;
using Modal::ZQVSlidingSubView;
using Place::ZQVGamePlace;

/// The table on screen, base of every game's own. It lays out the seats by their number and the player's role, passes
/// touches on, and opens the modals that the table's events call for. It lives as long as the game. What it shows is
/// created anew at each visit and at each change between waiting, watching and playing.
///
/// Every event of the table ends in a hook of its name, which games override.
class ZQVGame : public ZQVActiveObject, public IZQVGame {
public:
    enum : int { ZQVSwipeDown = 1, ZQVSwipeUp, ZQVSwipeLeft, ZQVSwipeRight };
    using Order = PlaceOrder;

    void onAwake() override;
    void onStart() override;

    // The table on screen (ZQVGame.cpp).
    void m_adapterHelper(const std::shared_ptr<ZQAGame>& game) override;
    ZQAGame* m_adapterHelper() const override { return game_; }
    void m_model(const std::shared_ptr<ZQMGame>& model) override { onSetModel(model); }
    const std::shared_ptr<ZQMGame>& m_model() const override { return model_; }
    void destroy() override;
    void enterAsWaiter() override;
    void enterAsPlayer() override;
    void enterAsWatcher() override;
    void leaveAsWaiter() override;
    void leaveAsPlayer() override;
    void leaveAsWatcher() override;
    IZQVGamePlace* place(std::int32_t pid) const override;
    using ZQVActiveObject::transform;
    IZQVGamePlaceMy* placeMy() const override;
    void placeOrder(const PlaceOrder* order) override;
    void playerAdd(const ZQMGamePlacePtr& place) override;
    void playerDel(std::int32_t id) override { m_players.erase(id); }
    /// The view of the seat with that number. The player's own seat is always at the first marker, the others follow
    /// clockwise.
    virtual ZQVGamePlace* relativePlayerPlacer(std::int32_t pid);
    virtual ZQVGamePlace* relativePlayerPlacer(std::int32_t pid, const std::vector<ZQVGamePlace*>& places);
    /// Updates whether free seats offer to sit down.
    virtual void spectateCheck();

    // Touches (ZQVGame.touch.cpp).
    void onPointerDown(engine::PointerEvent& event);
    void onPointerUp(engine::PointerEvent& event);
    void onPointerCancel(engine::PointerEvent& event);
    void onPointerMove(engine::PointerEvent& event);
    void touchesBegan(Point touch) override;
    void touchesMoved(Point touch) override;
    void touchesEnded(Point touch) override;
    void touchesCancelled(Point touch) override;
    void touchesBegan(ZQVActiveObject& obj, Point coords) override;
    void touchesMoved(ZQVActiveObject& obj, Point coords) override;
    void touchesEnded(ZQVActiveObject& obj, Point coords) override;
    void touchesCancelled(ZQVActiveObject& obj, Point coords) override;
    using ZQVActiveObject::hitTest;
    using ZQVActiveObject::hitTestAux;
    /// The topmost object of the table at that position, which is in points; for hitTestAux() in pixels.
    ZQVGameObject* hitTest(Point pos) const;
    ZQVGameObject* hitTestAux(Point pos) const;
    bool isTouchesAvailable() const;
    engine::Object* addSubview(engine::Object* v);
    void insertSubview(ZQVGameObject& v, int index);
    using ZQVObject::bringSubviewToFront;
    void bringSubviewToFront(ZQVObject* v) override;
    std::int32_t indexOfSubview(const ZQVActiveObject*) const { return 0; }
    /// Called when the player holds this card. Returns true if it can be played by a swipe, false if the game has
    /// offered places for it.
    virtual bool setAvailablePlaces(std::int32_t card) { return true; }
    virtual void restoreField() {}
    // These return false if the game doesn't handle the gesture.
    virtual bool onSwipe(ZQVActiveObject* obj, int direction) { return false; }
    virtual bool onDrag(ZQVActiveObject* obj, std::int32_t place, ZQVActiveObject* dst) { return false; }
    virtual bool onClick(ZQVActiveObject* obj) { return false; }

    // The table's events (ZQVGame.events.cpp).
    void showGame() override;
    void hideGame() override;
    void clear() override { onClear(); }
    void optionChange() override { onOptionChange(); }
    void context(const ZQMGameContextPtr& context) override { onContext(context); }
    using ZQVObject::context;
    void enterAsCreator() override { onEnterAsCreator(); }
    void leaveAsCreator() override { onLeaveAsCreator(); }
    void waiterEnter(const ZQMGameUserPtr& user) override { onWaiterEnter(user); }
    void waiterLeave(const ZQMGameUserPtr& user) override { onWaiterLeave(user); }
    void playerEnter(const ZQMGameUserPtr& user, const ZQMGamePlacePtr& place) override { onPlayerEnter(user, place); }
    void playerLeave(const ZQMGameUserPtr& user, const ZQMGamePlacePtr& place) override { onPlayerLeave(user, place); }
    void watcherEnter(const ZQMGameUserPtr& user) override { onWatcherEnter(user); }
    void watcherLeave(const ZQMGameUserPtr& user) override { onWatcherLeave(user); }
    void gameBeginOffer() override;
    void gameBeginVote(const ZQMGamePlacePtr& place, bool vote) override { onGameBeginVote(place, vote); }
    void gameBegin(bool begin) override;
    void gameEnd(const ZQMGameResultPtr& result) override;
    void gameEndIntermediate(const ZQMGameResultPtr& result) override;
    void roundBeginOffer() override;
    void roundBeginVote(const ZQMGamePlacePtr& place, bool vote) override { onRoundBeginVote(place, vote); }
    void roundBegin(bool begin) override;
    void roundEnd(const ZQMGameRoundResultPtr& result) override;
    void surrenderOffer() override { onSurrenderOffer(); }
    void surrenderVote(const ZQMGamePlacePtr& place, bool vote) override { onSurrenderVote(place, vote); }
    void surrender(bool surrender) override { onSurrender(surrender); }
    void drawOffer(bool offer) override;
    void drawVote(const ZQMGamePlacePtr& place, bool vote) override;
    void draw(bool draw) override;
    void turnOffers(const ZQMGamePlaces& places) override { onTurnOffers(places); }
    void turnOffer(const ZQMGamePlacePtr& place) override;
    void turnMake(bool make) override { onTurnMake(make); }
    void turnMake(bool make, const ZQMGamePlacePtr& place) override { onTurnMake(make, place); }
    void receive(const ZQDataPtr& data) override { onReceive(data); }
    void turnTimeIsUpForPlace(const ZQMGamePlacePtr& place) override { onTurnTimeIsUpForPlace(place); }
    void gameTimeIsUpForPlace(const ZQMGamePlacePtr& place) override { onGameTimeIsUpForPlace(place); }
    void votingStarted(const std::string& subject) override { onVotingStarted(subject); }
    void votingAccept(const std::string& subject, const ZQMGamePlacePtr& place) override {
        onVotingAccept(subject, place);
    }
    void votingSuccessful(const std::string& subject) override { onVotingSuccessful(subject); }
    void votingFailed(const std::string& subject) override { onVotingFailed(subject); }
    void loadRecoverData(const ZQDataPtr& data, bool immediate) override { onLoadRecoverData(data, immediate); }
    void exit() override;
    void leaving() override;
    bool canPerformActions() const override { return m_canPerformActions; }
    void onButtonEmptyTouch(IZQVGamePlaceMy& place) override { exit(); }
    void onButtonWhiteTouch(IZQVGamePlaceMy& place) override {}
    void onButtonRedTouch(IZQVGamePlaceMy& place) override {}
    void onButtonGreenTouch(IZQVGamePlaceMy& place) override {}
    void onButtonYellowTouch(IZQVGamePlaceMy& place) override {}
    void gamePlayerEnterToPlace(std::int32_t pid) override;
    void onAdd(const ZQMGameUserPtr& user) override;
    void setCanPerformActions(bool value);

    // The player's answers in modals.
    void gameAccept();
    void gameRoundAccept();
    void gameVotingDraw();
    void gameVotingSurrender();
    void gameDrawAccept();
    void gameDrawDecline();
    void decline();
    void gameDrop();
    void gameWatcherEnter();

    // Modals over the table (ZQVGame.modals.cpp). Operations that open one return it, or null if there is none to show.
    virtual ZQVGameModal* modalCreate(const engine::Template<ZQVModal>& prefab, engine::Value context, bool unique);
    virtual void modalDestroy(std::string_view name);
    virtual void modalDestroy(const engine::ClassInfo& kind);
    ZQVGameModal* modalFind(std::string_view className) const;
    ZQVGameModal* modalFind(const engine::Template<ZQVModal>& prefab) const;
    virtual void modalHideAll() { modalHideAllExcept(""); }
    virtual void modalHideAll(std::string_view className);
    virtual void modalHideAllExcept(std::string_view className);
    virtual ZQVGameModal* modalGameBegin();
    virtual ZQVGameModal* modalGameEnd(const ZQMGameResultPtr& result);
    virtual ZQVGameModal* modalRoundBegin();
    virtual ZQVGameModal* modalRoundEnd(const ZQMGameRoundResultPtr& result);
    virtual ZQVGameModal* modalVotingSurrender();
    virtual ZQVGameModal* modalVotingDraw();
    virtual ZQVGameModal* modalVotingDrawAccept();
    virtual ZQVGameModal* modalVotingExit();

    // Menus and whatever else the table's bar opens. Only one modal is open at a time, besides the chat beside the
    // table.
    bool canOpenBankMenu() const override;
    bool canOpenChatMenu() const override;
    bool canOpenTopMenu() const override { return isChatPanel && chatPanel(); }
    bool canOpenProfileMenu() const override;
    void openGameMenu() override { modalGameMenu(); }
    void openBankMenu() override { modalBankMenu(); }
    void openChatMenu() override { onOpenChatMenu(); }
    void openTopMenu() override { onOpenTopMenu(); }
    void openProfileMenu() override { onOpenProfileMenu(); }
    void openProfileMenu(const std::shared_ptr<ZQMUser>& user) override { modalProfileMenu(user); }
    void onEventNavbarHeaderTouch(ZQEvent& e);
    void onEventNavbarBackTouch(ZQEvent& e) { exit(); }
    void onEventNavbarBankTouch(ZQEvent& e);
    virtual ZQVGameMenu* modalGameMenu();
    virtual ZQVModal* modalBankMenu();
    virtual ZQVModal* modalProfileMenu(const std::shared_ptr<ZQMUser>& user);
    virtual ZQVModal* modalProfileMenu();
    /// Whether another scene, or anything but a tip or the chat beside it, covers the table.
    bool isCovered() const;
    /// Closes whatever covers the table, and comes back to it from another scene.
    void uncover();

    // The table's own chat room (ZQVGame.chat.cpp), as long as the player is at the table.
    virtual void onChatCreate();
    void chatDestroy();
    void onChat(ZQEvent& e);
    ZQVGameChatModal* chatPanel() const;
    bool isChatBeside() const;
    /// Opens the chat at what is unread. If it is open already, it shows what is unread or closes; a chat that belongs
    /// to the table's screen stays open.
    virtual void onOpenChatMenu();

    virtual void onOpenTopMenu();
    virtual void onOpenProfileMenu() { modalProfileMenu(); }

    // Hooks for the table's events, overridden by games.
    virtual void onSetModel(const std::shared_ptr<ZQMGame>& model) { model_ = model; }
    virtual void onDestroy() {}
    virtual void onShowGame() {}
    virtual void onHideGame() {}
    virtual void onClear() {}
    virtual void onOptionChange() {}
    virtual void onContext(const ZQMGameContextPtr& context) {}
    virtual void onEnterAsCreator() {}
    virtual void onLeaveAsCreator() {}
    virtual void onEnterAsWaiter() {}
    virtual void onLeaveAsWaiter() {}
    virtual void onEnterAsPlayer() {}
    virtual void onLeaveAsPlayer() {}
    virtual void onEnterAsWatcher() {}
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
    virtual void onGameEndIntermediate(const ZQMGameResultPtr& result) {}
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
    virtual void onReceive(const ZQDataPtr& data) {}
    virtual void onTurnTimeIsUpForPlace(const ZQMGamePlacePtr& place) {}
    virtual void onGameTimeIsUpForPlace(const ZQMGamePlacePtr& place) {}
    virtual void onVotingStarted(const std::string& subject) {}
    virtual void onVotingAccept(const std::string& subject, const ZQMGamePlacePtr& place) {}
    virtual void onVotingSuccessful(const std::string& subject) {}
    virtual void onVotingFailed(const std::string& subject) {}
    virtual void onLoadRecoverData(const ZQDataPtr& data, bool immediate) {}

    // Set by the template. A layout is named after its number of seats, "Players_3", or "…_22" for two teams. It has
    // markers "Place0", "Place1" …, whose text names the seat view that belongs there by the end of its name,
    // "Seat_UC".
    std::vector<engine::WeakRef<engine::Object>> placeWPrefabs, placePPrefabs;
    std::vector<engine::Template<ZQVGamePlace>> placeViewPrefabs;
    engine::Template<ZQVModal> modalGameMenuPrefab, modalGameVoteBeginPrefab, modalGameResultPrefab,
        modalGameVoteRoundPrefab, modalGameRoundResultPrefab, modalGameVoteSurrenderPrefab, modalGameVoteDrawPrefab,
        modalGameVoteDrawAcceptPrefab, modalGameVoteExitPrefab;
    /// A table needs both to have a chat.
    engine::Template<engine::Button> gameChatButtonPrefab;
    engine::Template<ZQVModal> gameChatModalPrefab;
    /// Whether the chat opens with the table and stands beside it, where its template puts it. Other modals can still
    /// open.
    bool isChatPanel = false;
    /// The object that holds what lies on the table.
    engine::WeakRef<engine::Object> m_gameLayer;
    bool m_doesShowToolbar = false;

    std::map<std::int32_t, engine::WeakRef<engine::Object>> m_placeWPrefabs, m_placePPrefabs;
    std::map<std::string, engine::Template<ZQVGamePlace>> m_placeViewPrefabs;
    std::shared_ptr<Modules::Chat::ZQChat> m_chat;
    std::shared_ptr<ZQVSlidingSubView> m_chatSubview;
    /// The layout of this visit.
    engine::WeakRef<engine::Object> m_window;
    /// `m_places`: the views of all seats by their numbers. `m_players`: only those with a player.
    std::map<std::int32_t, engine::WeakRef<ZQVGamePlace>> m_places, m_players;
    /// The nicks and countries of everybody who sat here.
    std::map<std::int32_t, std::string> m_users;
    std::map<std::int32_t, std::int32_t> m_flags;
    std::vector<engine::WeakRef<ZQVActiveObject>> m_fieldObjects;
    bool m_isPressed = false;
    engine::WeakRef<ZQVGrid> m_grid;
    /// Whether the player sits at a running game.
    bool m_canPerformActions = false;
    bool m_drawAvailable = false, m_surrenderAvailable = false;
    /// Whether a game has just ended at a full table, so that its result leads to the next one.
    bool m_endFlag = false;
    /// Whether the player has offered a draw.
    bool m_offerer = false;

protected:
    std::shared_ptr<ZQMGameConvention> rules() const;

    /// Whether another scene, with bars of its own, covers the table.
    bool covered_ = false;

private:
    bool enter(const std::map<std::int32_t, engine::WeakRef<engine::Object>>& layouts);
    void showRules();
    void makePlaces();
    void removePlaces();
    void eachPlace(const std::function<void(ZQVGamePlace&)>& step) const;
    std::int32_t slotOf(std::int32_t pid) const;
    ZQVGameObject* topmost(Point pos, bool (ZQVGameObject::*hit)(engine::Vec3) const) const;
    void began(bool begin);
    void answered();
    bool mayOpenMenu() const;
    template <class T>
    T* open(const engine::Template<ZQVModal>& prefab);

    void openChatPanel();

    engine::WeakRef<engine::Button> chatButton_;
    engine::WeakRef<TurnReminder> call_;
    /// `chatCovered_`: whether the chat beside the table closed when another scene covered the table, and comes back
    /// with it. `wroteToContact_`: whether the player was writing to a contact there.
    bool chatCovered_ = false, wroteToContact_ = false;
    engine::WeakRef<ZQAGame> game_;
    std::shared_ptr<ZQMGame> model_;
    /// The wait for the other player's answer to an offered draw.
    Waiting draw_{*this};
};

}  // namespace ZQ::Game::Common

using ZQ::Game::Common::ZQVGame;
