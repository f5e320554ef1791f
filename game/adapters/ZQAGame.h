#pragma once
#include "core/Names.h"
#include "core/ZQObject.h"
#include "engine/WeakRef.h"
#include "game/table/Names.h"

class IZQAdapterCommon;
class IZQVGameWindow;

namespace ZQ::Game {

/// A game at one table, between the adapter, which talks to the server, and the model and view. The adapter calls the
/// operations that begin with "root"; those for the table's events run a hook and notify the model. The player's
/// actions go back through the operations that begin with "game". Errors are codes, 0 for none.
///
/// The object survives sleep and wake. Its view is created anew each time, and its model is created or at least filled
/// anew.
class ZQAGame : public ZQObject, public std::enable_shared_from_this<ZQAGame> {
public:
    using Table = std::shared_ptr<ZQMTable>;
    using Place = std::shared_ptr<ZQMPlace>;
    using User = std::shared_ptr<ZQMUser>;
    static constexpr std::int32_t playerType = 1, watcherType = 2;

    /// Derived classes create their model and view before they call this.
    bool onCreate() override;
    void onDestroy() override;

    // Called by the adapter.
    void rootView(IZQVGameWindow* window);
    void rootCreate(IZQAdapterCommon* adapter);
    void rootSleep();
    void rootShow();
    void rootHide();
    void rootLeaving();
    void rootHardButton() { onHardButton(); }
    void rootDestroy();
    void rootIntention(std::int32_t intention);
    void rootCreatorEnter(const Table& table);
    void rootCreatorLeave(std::int64_t error);
    void rootWaiterEnter(std::int64_t error, const Table& table, const ZQDataPtr& data);
    void rootWaiterLeave(std::int64_t error);
    void rootPlayerEnter(std::int64_t error, const Table& table, const Place& place, const ZQDataPtr& data);
    void rootPlayerLeave(std::int64_t error);
    void rootWatcherEnter(std::int64_t error, const Table& table, const ZQDataPtr& data);
    void rootWatcherLeave(std::int64_t error);
    void rootPlayerAdd(std::int64_t error, const Place& place, const PlaceOrder* order);
    void rootPlayerDel(std::int64_t error, const Place& place, const PlaceOrder* order);
    void rootPlayerAddToPlace(const Place& place, const PlaceOrder* order) { rootPlayerAdd(0, place, order); }
    void rootPlayerDelFromPlace(const Place& place, const PlaceOrder* order) { rootPlayerDel(0, place, order); }
    void rootWaiterAdd(const User& waiter) { onWaiterEnter(0, waiter); }
    void rootWaiterDel(const User& waiter) { onWaiterLeave(0, waiter); }
    void rootWatcherAdd(const User& watcher) { onWatcherEnter(0, watcher); }
    void rootWatcherDel(const User& watcher) { onWatcherLeave(0, watcher); }
    void rootGameOffer(std::int64_t error);
    void rootGameAccept(std::int64_t error, const Place& place);
    void rootGameBegin(std::int64_t error, const ZQDataPtr& data);
    void rootGameEnd(const ZQDataPtr& data);
    void rootRoundOffer();
    void rootRoundAccept(std::int64_t error, const Place& place) { roundVote(error, place, true); }
    void rootRoundDecline(std::int64_t error, const Place& place) { roundVote(error, place, false); }
    void rootRoundBegin(std::int64_t error, const ZQDataPtr& data);
    void rootRoundEnd(const ZQDataPtr& data);
    void rootError(std::int64_t error);

    // Called by the game: facts about its table, and what the player wants. Without an adapter they do nothing.
    std::string gameHandle() const;
    std::int32_t roomId() const;
    std::int32_t gameId() const;
    std::int32_t gameTable() const;
    std::int32_t gameBet() const;
    std::int32_t gameFee() const;
    bool isGameRun() const { return onIsGameRun(); }
    bool isRoundRun() const { return onIsRoundRun(); }
    void gamePlayerEnterToPlace();
    /// -1 leaves the choice to the server.
    void gamePlayerEnterToPlace(std::int32_t pid);
    void gameWatcherEnter();
    void gameApplyConvention(const std::shared_ptr<Common::ZQMGameConvention>& rules);
    /// Leaves the table.
    void gameDrop();
    /// Called once the view is on screen. The adapter joins the table only after that.
    void gameLoaded();
    /// Covers the table while it is created anew.
    void startReplace();
    /// Uncovers the table.
    void finishReplace();
    virtual void gameAccept() {}
    virtual void gameSurrender() {}
    virtual void gameDraw() {}
    virtual void gameRoundAccept() {}
    virtual void gameRoundDecline() {}
    virtual void gameVotingAccept() {}
    virtual void gameVotingDecline() {}

    /// Called when the connection breaks or the client sleeps. Model, view and rules form end right after it and are
    /// created anew later, so games keep here what the player would miss.
    virtual void onSleep();

    // Hooks for the table's events, overridden by games.
    virtual void onHardButton();
    virtual void onParseTableData(const ZQDataPtr& data);
    virtual void onAnalyseTableData(const ZQDataPtr& data) {}
    virtual std::int32_t onIntention(std::int32_t intention) { return intention == 1 ? 3 : 2; }
    virtual std::shared_ptr<Common::ZQMGameConvention> onConventionReceive(const ZQDataPtr& data) { return nullptr; }
    virtual ZQMGameContextPtr onContextReceive(const ZQDataPtr& data) { return nullptr; }
    virtual void onEnterAsCreator(std::int64_t error, const Table& table, const ZQDataPtr& data);
    virtual void onLeaveAsCreator(std::int64_t error);
    virtual void onEnterAsWaiter(std::int64_t error, const Table& table, const ZQDataPtr& data) {}
    virtual void onLeaveAsWaiter(std::int64_t error) {}
    virtual void onEnterAsPlayer(std::int64_t error, const Table& table, const ZQDataPtr& data) {}
    virtual void onLeaveAsPlayer(std::int64_t error) {}
    virtual void onEnterAsWatcher(std::int64_t error, const Table& table, const ZQDataPtr& data) {}
    virtual void onLeaveAsWatcher(std::int64_t error) {}
    virtual void onWaiterEnter(std::int64_t error, const User& user) {}
    virtual void onWaiterLeave(std::int64_t error, const User& user) {}
    virtual void onPlayerEnter(std::int64_t error, const User& user, const Place& place) {}
    virtual void onPlayerLeave(std::int64_t error, const User& user, const Place& place) {}
    virtual void onWatcherEnter(std::int64_t error, const User& user) {}
    virtual void onWatcherLeave(std::int64_t error, const User& user) {}
    virtual void onGameBeginOffer(std::int64_t error) {}
    virtual void onGameBeginVote(std::int64_t error, const Place& place, bool vote) {}
    virtual void onGameBegin(std::int64_t error, const ZQDataPtr& data) {}
    virtual void onGameEnd(std::int64_t error, const ZQDataPtr& data) {}
    virtual ZQMGameResultPtr onGameResultReceive(const ZQDataPtr& data);
    virtual void onRoundBeginOffer(std::int64_t error) {}
    virtual void onRoundBeginVote(std::int64_t error, const Place& place, bool vote) {}
    virtual void onRoundBegin(std::int64_t error, const ZQDataPtr& data) {}
    virtual void onRoundEnd(std::int64_t error, const ZQDataPtr& data) {}
    virtual ZQMGameRoundResultPtr onRoundResultReceive(const ZQDataPtr& data);
    virtual bool onIsGameRun() const;
    virtual bool onIsRoundRun() const;

    std::int32_t m_myId = 0;
    /// The number of the player's seat, 0 without one.
    std::int32_t m_myPlace = 0;
    /// Whether the player has come to the table but neither plays nor watches yet.
    bool m_waiter = false;
    std::int32_t m_joinType = 0;
    std::shared_ptr<Common::ZQMGame> m_model;
    engine::WeakRef<Common::IZQVGame> m_view;
    std::shared_ptr<Common::ZQMGameConvention> m_convention;
    engine::WeakRef<Common::IZQVGameConvention> m_conventionView;
    engine::WeakRef<IZQAdapterCommon> m_root;
    engine::WeakRef<IZQVGameWindow> m_window;
    bool m_option1 = false, m_option2 = false;

protected:
    /// The model's seat for one of the table's. Null if there is none.
    ZQMGamePlacePtr modelPlace(const Place& place) const;
    /// Shows the player why the server refused. A player who has no role at the table yet leaves it.
    void refused(std::int64_t error);

private:
    using EnterHook = void (ZQAGame::*)(std::int64_t, const Table&, const ZQDataPtr&);
    using ModelEnter = void (Common::ZQMGame::*)(const ZQMGameContextPtr&);
    struct Role {
        std::int32_t type = 0;
        std::int32_t place = 0;
        bool waiter = false;
    };
    void enter(std::int64_t error, const Table& table, const ZQDataPtr& data, Role role, EnterHook hook,
               ModelEnter model);
    void leave(std::int64_t error, void (ZQAGame::*hook)(std::int64_t), void (Common::ZQMGame::*model)());
    void roundVote(std::int64_t error, const Place& place, bool vote);
    void forgetAdapter();

    bool unread_ = false;  // whether the table's chat had unread messages when another scene covered it
};

}  // namespace ZQ::Game
