#pragma once
#include <deque>

#include "core/ZQStateMachine.h"
#include "engine/WeakRef.h"
#include "game/adapters/IZQAdapter.h"
#include "game/adapters/ZQGameCentralized.h"

namespace ZQ::Game {

/// Joins a table that the lobby has let the player into, then exchanges the table's messages with the server. Base of
/// the adapters of all kinds of tables. `m_adapterMachine` holds how far the joining is and what is under way,
/// `m_connectionMachine` the player's role: waiting, laying down rules, choosing a seat, playing or watching.
///
/// If the table is joined again after a sleep or a lost connection, the server gives the player their place back.
class TableAdapter : public ZQObject,
                     public IZQAdapter,
                     public IZQAdapterCommon,
                     public IZQAdapterCasinoCentralized,
                     public std::enable_shared_from_this<TableAdapter> {
public:
    // The player's role at the table: first the server's numbers for it, then the client's.
    static constexpr std::int32_t playerServerIntention = 1, watcherServerIntention = 2;
    static constexpr std::int32_t playerPlaceDefaultSelectIntention = 1, watcherIntention = 2,
                                  playerPlaceAutoSelectIntention = 3, playerPlaceReservedSelectIntention = 4;

    explicit TableAdapter(std::string handle);

    bool createGame(const std::shared_ptr<ZQMTable>& table, IZQVGameWindow* view) override;
    bool emulateCreationGame(const std::shared_ptr<ZQMTable>& table, IZQVGameWindow* view) override;
    bool isCreated() const override { return m_game != nullptr; }
    void showGame() override;
    void hideGame() override;
    void sleepGame() override;
    bool wakeGame() override;
    void hardButtonPress() override;
    void leave() override;
    void destroy() override;

    std::string handle() const override;
    std::int32_t roomId() const override;
    std::int32_t tableId() const override;
    std::int32_t gameId() const override { return m_gameId; }
    std::int32_t gameBet() const override;
    std::int32_t gameFee() const override;
    std::shared_ptr<ZQMPlace> place(std::int32_t pid) const override;
    std::int32_t placeCount() const override;
    std::int32_t placeOccupiedCount() const override;
    std::int32_t placeFreeCount() const override;
    bool isGameRun() const override { return !dropped() && m_adapterMachine.findState("state_adapter_game_run"); }
    bool isRoundRun() const override { return isGameRun(); }
    void gameLoaded() override;
    void gameIntention(std::int32_t intention) override;
    void gameApplyConvention(const ZQDataPtr& convention) override;
    void gamePlayerEnterToPlace() override { gamePlayerEnterToPlace(-1); }
    void gamePlayerEnterToPlace(std::int32_t pid) override;
    void gameWatcherEnter() override;
    void gameTop() override;
    void gameDrop() override;
    bool gameTurnMake(const ZQDataPtr& turn) override;
    bool gameIsTimerRunningForPlace(const std::shared_ptr<ZQMPlace>& place) const override;
    std::int32_t gameCurrentTurnTimeForPlace(const std::shared_ptr<ZQMPlace>& place) const override;
    std::int32_t gameCurrentGameTimeForPlace(const std::shared_ptr<ZQMPlace>& place) const override;

    void clearAllTimers();
    void clearCurrentTimers();

    std::shared_ptr<ZQAGame> m_game;
    std::int32_t m_gameId = 0;
    std::shared_ptr<ZQMTable> m_table;
    engine::WeakRef<IZQVGameWindow> m_view;
    ZQStateMachine m_adapterMachine{"Adapter StateMachine"}, m_connectionMachine{"Connection StateMachine"};
    std::int32_t m_intention = 0, m_selfId = 0;

protected:
    using Answer = void (TableAdapter::*)(ZQEvent&);

    // Overridden where kinds of tables differ.
    /// Whether to ask for the seat that the player chose in the lobby.
    virtual bool reservesPlaces() const { return false; }
    /// Listens to the commands that only this kind of table has.
    virtual void listenMore() {}
    /// The state of `m_adapterMachine` once nobody plays.
    virtual const char* emptyState() const = 0;
    /// Asks the server for the table's status; onTableStatus() passes it on to the lobby's views.
    virtual void sendTableStatus();
    /// Called with the server's data on the player once it has accepted the client at the table.
    virtual void greeted(const ZQDataPtr& user) {}
    /// Whether the server sets the seats' clocks. If not, the game does.
    virtual bool serverKeepsClocks() const { return true; }
    /// Called before the users of a table are read. May change their seats.
    virtual void arrange(const ZQDataPtr& users) {}
    /// Continues a game that is already under way. `state` tells how far it is, in words joined by ";".
    virtual void resume(const std::string& state, bool back);
    /// Called with the table's data when the player comes back to it and plays there.
    virtual void resumeTurn(const ZQDataPtr& table) {}
    /// Offers a turn to every user that the server's offer lists.
    void offerToAll(const ZQDataPtr& offer);
    virtual ZQDataPtr tableData() const;
    /// Called when the server refuses to let a new player play.
    virtual void notReady(std::int64_t error);
    virtual void playerAdd(const ZQDataPtr& user);
    virtual void playerDel(const ZQDataPtr& user);
    virtual void turnTimeIsUp(const std::shared_ptr<ZQMPlace>& place) {}
    virtual void gameTimeIsUp(const std::shared_ptr<ZQMPlace>& place) {}
    /// Notifies the game of a move. `moved` is the seat that made it, or null if none did.
    virtual void tellMove(TurnGame& game, const ZQDataPtr& data, const std::shared_ptr<ZQMPlace>& moved) {
        game.rootTurnMake(0, data, moved);
    }
    /// The error code of a refused move.
    virtual std::int64_t turnError(const ZQSessionRequest& request) const;

    template <class T>
    void listen(const char* command, void (T::*handler)(const ZQSessionRequest&)) {
        commands_[path(command)] = static_cast<Command>(handler);
        eventSign(path(command), &TableAdapter::onCommand);
    }
    /// Sends `tree`, an element called `name`. Returns false unless a turn is offered to the player.
    bool sendInTurn(const char* command, const ZQDataPtr& tree, const char* name);
    std::string path(std::string_view message) const;
    /// The name of an operation in the log: "receiveCmd" and ".../turn_offer" give "receiveCmdTurnOffer".
    static std::string supportName(std::string name, std::string_view path);
    void send(const char* message, const ZQDataPtr& data, Answer answer);
    /// Applies a command's data on users to the table, and their clocks if serverKeepsClocks().
    void updateUsers(const ZQDataPtr& users);
    std::shared_ptr<ZQMPlace> lastPlace(std::int32_t uid) const;
    /// The game, if the server runs its rules. Null while the player neither chooses a seat, plays nor watches.
    TurnGame* turns() const { return gameNotification() ? dynamic_cast<TurnGame*>(m_game.get()) : nullptr; }
    bool plays() const { return m_connectionMachine.checkState("state_user_player_enter"); }
    bool watches() const { return m_connectionMachine.checkState("state_user_watcher_enter"); }
    bool waits() const { return m_connectionMachine.findState("state_user_waiter"); }
    bool dropped() const { return dropped_; }
    bool gameNotification() const;
    /// Logs and returns the answered request. Returns null if the player has left the table or the game sleeps.
    const ZQSessionRequest* answer(ZQEvent& e, std::string_view name) const;
    bool isTurn() const;
    void closeTurn();

private:
    using Command = void (TableAdapter::*)(const ZQSessionRequest&);

    // Creating, covering, sleeping and ending the game (TableAdapter.cpp).
    bool begin(const std::shared_ptr<ZQMTable>& table, IZQVGameWindow* view);
    void createStateLibrary();
    void startMachines();
    void startClock();
    void stopListening();
    bool isAged() const;
    /// If the client stood still for too long, begins to create the game anew and returns true. Does nothing while a
    /// seat is being asked for.
    bool beginsAnew();
    void onStandstill(ZQEvent& e);
    void onTimer(ZQEvent& e);
    void onTableStatus(ZQEvent& e);

    // Joining, and changes of the seat (TableAdapter.join.cpp).
    void creatorEnter(const engine::Value&);
    void nonCreatorEnter(const engine::Value&);
    void askContext();
    void answered(const char* state);
    void receiveMsgClientReady(ZQEvent& e);
    void receiveMsgApplyConvention(ZQEvent& e);
    void receiveMsgContext(ZQEvent& e);
    void receiveMsgWaiterToPlayer(ZQEvent& e);
    void receiveMsgWaiterToWatcher(ZQEvent& e);
    void receiveMsgWatcherToPlayer(ZQEvent& e);
    void receiveMsgPlayerToWatcher(ZQEvent& e);
    void receiveMsgGameReady(ZQEvent& e);
    bool parseTableData(const ZQDataPtr& answer);
    void becomePlayer(const ZQSessionRequest& request);
    void becomeWatcher(const ZQDataPtr& answer);
    void askForSeat(const char* message, const char* state, const ZQDataPtr& data, Answer answer);
    void seatRefused(std::int64_t error, const char* role);

    // The table's commands (TableAdapter.play.cpp).
    void listenToTable();
    void onCommand(ZQEvent& e);
    void handle(const ZQSessionRequest& command);
    /// Handles the commands that came while a seat was being asked for. Those older than `since` are dropped, since the
    /// table in the answer is newer; 0 keeps them all.
    void handleKept(std::int64_t since);
    void receiveCmdTableUpdate(const ZQSessionRequest& command);
    void receiveCmdPlayerToWatcher(const ZQSessionRequest& command);
    void receiveCmdTurnOffer(const ZQSessionRequest& command);
    void receiveCmdTurnMake(const ZQSessionRequest& command);
    /// Offers a turn to the user: starts the clock of their last seat and returns that seat, null if they have none.
    std::shared_ptr<ZQMPlace> offerTo(const ZQDataPtr& user);
    void receiveMsgTurnMake(ZQEvent& e);
    /// Receives the answer to a request to take or give back a box.
    void receiveMsgPlace(ZQEvent& e);
    void turnRefused(const ZQSessionRequest& request);

    std::string handle_;
    bool dropped_ = false, asleep_ = false;
    std::map<std::string, Command, std::less<>> commands_;
    /// `asking_`: whether a change of seat is being asked for. `ran_` and `offered_`: whether a game ran and a turn was
    /// offered before that.
    bool asking_ = false, ran_ = false, offered_ = false;
    /// Commands that came while a seat was being asked for.
    std::deque<std::shared_ptr<ZQSessionRequest>> kept_;
    /// `offer_` counts the turns offered so far. `moves_` holds that count for each unanswered move, since a late
    /// answer must not close a newer offer.
    std::int64_t offer_ = 0;
    std::deque<std::int64_t> moves_;
    /// When the seats' clocks were last updated, in milliseconds.
    std::int64_t tick_ = 0;
};

}  // namespace ZQ::Game
