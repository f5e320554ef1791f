#pragma once
#include <deque>

#include "core/ZQStateMachine.h"
#include "engine/WeakRef.h"
#include "game/adapters/IZQAdapter.h"
#include "game/adapters/ZQGameCentralized.h"

namespace ZQ::Game {

/// The way from the lobby's yes to a seat, and the table's talk from then on: what the adapters of casino tables and
/// machines have in common. One machine knows how far the joining is and what is under way, the other what the player
/// is at the table: he waits, lays down rules, chooses a seat, plays or watches.
///
/// A table that is joined again after a sleep or a lost line gives the player his place back.
class TableAdapter : public ZQObject,
                     public IZQAdapter,
                     public IZQAdapterCommon,
                     public IZQAdapterCasinoCentralized,
                     public std::enable_shared_from_this<TableAdapter> {
public:
    // What the server expects of the player, and what the game makes of it.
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

    // Where the kinds of table differ.
    /// Whether the player's wish for a seat, made in the lobby, counts.
    virtual bool reservesPlaces() const { return false; }
    /// Listens to the commands that only this kind of table has.
    virtual void listenMore() {}
    /// Where the machine stands once nobody plays.
    virtual const char* emptyState() const = 0;
    /// Tells the lobby's views how the table stands.
    virtual void sendTableStatus();
    /// The server knows the client at the table.
    virtual void greeted(const ZQDataPtr& user) {}
    /// Otherwise the game keeps them.
    virtual bool serverKeepsClocks() const { return true; }
    /// Before the users of a table are read.
    virtual void arrange(const ZQDataPtr& users) {}
    /// How far the game at the table is, as words joined by ";".
    virtual void resume(const std::string& state, bool back);
    /// The table that the player comes back to.
    virtual void resumeTurn(const ZQDataPtr& table) {}
    /// Whoever may move, by the users' turns.
    void offerToAll(const ZQDataPtr& offer);
    virtual ZQDataPtr tableData() const;
    /// The server does not let the new player play.
    virtual void notReady(std::int64_t error);
    virtual void playerAdd(const ZQDataPtr& user);
    virtual void playerDel(const ZQDataPtr& user);
    virtual void turnTimeIsUp(const std::shared_ptr<ZQMPlace>& place) {}
    virtual void gameTimeIsUp(const std::shared_ptr<ZQMPlace>& place) {}
    /// Somebody moved, or nobody did.
    virtual void tellMove(TurnGame& game, const ZQDataPtr& data, const std::shared_ptr<ZQMPlace>& moved) {
        game.rootTurnMake(0, data, moved);
    }
    /// The code of a refused move.
    virtual std::int64_t turnError(const ZQSessionRequest& request) const;

    template <class T>
    void listen(const char* command, void (T::*handler)(const ZQSessionRequest&)) {
        commands_[path(command)] = static_cast<Command>(handler);
        eventSign(path(command), &TableAdapter::onCommand);
    }
    /// Sends what the game made; false unless a turn is offered to the player.
    bool sendInTurn(const char* command, const ZQDataPtr& tree, const char* name);
    std::string path(std::string_view message) const;
    /// What support knows an operation by: the handler of "turn_offer" is "receiveCmdTurnOffer".
    static std::string supportName(std::string name, std::string_view path);
    void send(const char* message, const ZQDataPtr& data, Answer answer);
    /// Applies what a command says of people, clocks included.
    void updateUsers(const ZQDataPtr& users);
    std::shared_ptr<ZQMPlace> lastPlace(std::int32_t uid) const;
    /// Null also where the player has no place yet, or was refused one: his game has not begun.
    TurnGame* turns() const { return gameNotification() ? dynamic_cast<TurnGame*>(m_game.get()) : nullptr; }
    bool plays() const { return m_connectionMachine.checkState("state_user_player_enter"); }
    bool watches() const { return m_connectionMachine.checkState("state_user_watcher_enter"); }
    bool waits() const { return m_connectionMachine.findState("state_user_waiter"); }
    bool dropped() const { return dropped_; }
    bool gameNotification() const;
    /// The request of an answer; null for who is gone, or on his way.
    const ZQSessionRequest* answer(ZQEvent& e, std::string_view name) const;
    bool isTurn() const;
    void closeTurn();

private:
    using Command = void (TableAdapter::*)(const ZQSessionRequest&);

    // The life (TableAdapter.cpp).
    bool begin(const std::shared_ptr<ZQMTable>& table, IZQVGameWindow* view);
    void createStateLibrary();
    void startMachines();
    void startClock();
    void stopListening();
    bool isAged() const;
    /// Whether the client stood still, and the game is made anew for it; not while a seat is asked for.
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
    /// Those that came while a seat was asked for: newer than the table in the answer, they follow it.
    void handleKept(std::int64_t since);
    void receiveCmdTableUpdate(const ZQSessionRequest& command);
    void receiveCmdPlayerToWatcher(const ZQSessionRequest& command);
    void receiveCmdTurnOffer(const ZQSessionRequest& command);
    void receiveCmdTurnMake(const ZQSessionRequest& command);
    /// The user's last seat, whose clock runs from now on.
    std::shared_ptr<ZQMPlace> offerTo(const ZQDataPtr& user);
    void receiveMsgTurnMake(ZQEvent& e);
    /// Of a box that was asked for, or given back.
    void receiveMsgPlace(ZQEvent& e);
    void turnRefused(const ZQSessionRequest& request);

    std::string handle_;
    bool dropped_ = false, asleep_ = false;
    std::map<std::string, Command, std::less<>> commands_;
    /// A seat is being asked for: what was current before, and what the table said meanwhile.
    bool asking_ = false, ran_ = false, offered_ = false;
    std::deque<std::shared_ptr<ZQSessionRequest>> kept_;
    /// Offers are counted: an answer that comes late must not close a newer one.
    std::int64_t offer_ = 0;
    std::deque<std::int64_t> moves_;
    /// When the seats' clocks were last moved on.
    std::int64_t tick_ = 0;
};

}  // namespace ZQ::Game
