#pragma once
#include <string>

#include "core/Names.h"
#include "game/table/Names.h"

class IZQVGameWindow;

/// What stands between a game and its table on the server, as the game's window sees it.
class IZQAdapter {
public:
    virtual ~IZQAdapter() = default;

    /// Makes the game of the table and begins to join; false when the client has no such game.
    virtual bool createGame(const std::shared_ptr<ZQMTable>& table, IZQVGameWindow* view) = 0;
    /// The same without a server: the player is at once the table's creator.
    virtual bool emulateCreationGame(const std::shared_ptr<ZQMTable>& table, IZQVGameWindow* view) = 0;
    virtual bool isCreated() const = 0;
    virtual void showGame() = 0;
    virtual void hideGame() = 0;
    virtual void sleepGame() = 0;
    /// Joins the same table again; false when there was none.
    virtual bool wakeGame() = 0;
    virtual void hardButtonPress() = 0;
    /// The player is on his way out: nothing more is said or heard here, and the game stays in view as it is.
    virtual void leave() = 0;
    virtual void destroy() = 0;
};

/// The same, as every game sees it.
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

/// What a game whose rules the server runs asks besides: moves and clocks. The times are whole seconds, -1 for a seat
/// of another table.
class IZQAdapterCasinoCentralized {
public:
    virtual ~IZQAdapterCasinoCentralized() = default;

    /// False when the server offers no move now: nothing is kept for later.
    virtual bool gameTurnMake(const ZQDataPtr& turn) = 0;
    virtual bool gameIsTimerRunningForPlace(const std::shared_ptr<ZQMPlace>& place) const = 0;
    virtual std::int32_t gameCurrentTurnTimeForPlace(const std::shared_ptr<ZQMPlace>& place) const = 0;
    virtual std::int32_t gameCurrentGameTimeForPlace(const std::shared_ptr<ZQMPlace>& place) const = 0;
};
using IZQAdapterSlotCentralized = IZQAdapterCasinoCentralized;
