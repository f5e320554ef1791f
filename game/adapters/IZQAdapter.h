#pragma once
#include <string>

#include "core/Names.h"
#include "game/table/Names.h"

class IZQVGameWindow;

/// Connects a game with its table on the server. These are the operations that the game's window uses.
class IZQAdapter {
public:
    virtual ~IZQAdapter() = default;

    /// Creates the table's game and begins to join the table. Returns false if the client has no such game.
    virtual bool createGame(const std::shared_ptr<ZQMTable>& table, IZQVGameWindow* view) = 0;
    /// Like createGame(), but without a server: the player is the table's creator at once.
    virtual bool emulateCreationGame(const std::shared_ptr<ZQMTable>& table, IZQVGameWindow* view) = 0;
    virtual bool isCreated() const = 0;
    virtual void showGame() = 0;
    virtual void hideGame() = 0;
    virtual void sleepGame() = 0;
    /// Joins the same table again. Returns false if there is no game to join it with.
    virtual bool wakeGame() = 0;
    virtual void hardButtonPress() = 0;
    /// Called when the player leaves: the adapter no longer sends or receives anything. The game's view stays as it is
    /// until destroy().
    virtual void leave() = 0;
    virtual void destroy() = 0;
};

/// The operations of the adapter that every game uses.
class IZQAdapterCommon {
public:
    virtual ~IZQAdapterCommon() = default;

    virtual std::string handle() const = 0;
    virtual std::int32_t roomId() const = 0;
    virtual std::int32_t tableId() const = 0;
    virtual std::int32_t gameId() const = 0;
    virtual std::int32_t gameBet() const = 0;
    virtual std::int32_t gameFee() const = 0;
    virtual std::shared_ptr<ZQMPlace> place(std::int32_t pid) const = 0;
    virtual std::int32_t placeCount() const = 0;
    virtual std::int32_t placeOccupiedCount() const = 0;
    virtual std::int32_t placeFreeCount() const = 0;
    virtual bool isGameRun() const = 0;
    virtual bool isRoundRun() const = 0;
    virtual void gameLoaded() = 0;
    virtual void gameIntention(std::int32_t intention) = 0;
    virtual void gameApplyConvention(const ZQDataPtr& convention) = 0;
    virtual void gamePlayerEnterToPlace() = 0;
    virtual void gamePlayerEnterToPlace(std::int32_t pid) = 0;
    virtual void gameWatcherEnter() = 0;
    virtual void gameTop() = 0;
    virtual void gameDrop() = 0;
};

/// The adapter's further operations for games whose rules the server runs: moves and clocks. Times are in whole
/// seconds, -1 for a seat of another table.
class IZQAdapterCasinoCentralized {
public:
    virtual ~IZQAdapterCasinoCentralized() = default;

    /// Sends a move. Returns false if no turn is offered to the player now; the move isn't kept for later.
    virtual bool gameTurnMake(const ZQDataPtr& turn) = 0;
    virtual bool gameIsTimerRunningForPlace(const std::shared_ptr<ZQMPlace>& place) const = 0;
    virtual std::int32_t gameCurrentTurnTimeForPlace(const std::shared_ptr<ZQMPlace>& place) const = 0;
    virtual std::int32_t gameCurrentGameTimeForPlace(const std::shared_ptr<ZQMPlace>& place) const = 0;
};
using IZQAdapterSlotCentralized = IZQAdapterCasinoCentralized;
