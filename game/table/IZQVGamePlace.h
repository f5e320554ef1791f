#pragma once
#include <string>

#include "game/table/Names.h"

namespace ZQ::Game::Common {

/// A seat on screen, as its model uses it. For a turn event update() is called first, then one of the turn operations.
class IZQVGamePlace {
public:
    virtual ~IZQVGamePlace() = default;

    /// Where at the table the seat lies, "UL" for the upper left.
    virtual const std::string& m_align() const = 0;
    virtual void m_align(const std::string& align) = 0;
    virtual ZQMGamePlace* m_model() const = 0;
    virtual void m_model(const ZQMGamePlacePtr& model) = 0;
    virtual IZQVGame* m_game() const = 0;
    virtual void m_game(IZQVGame* game) = 0;

    virtual void create() = 0;
    virtual void destroy() = 0;
    virtual void enterAsCreator() = 0;
    virtual void leaveAsCreator() = 0;
    virtual void enterAsWaiter() = 0;
    virtual void leaveAsWaiter() = 0;
    virtual void enterAsPlayer() = 0;
    virtual void leaveAsPlayer() = 0;
    virtual void enterAsWatcher() = 0;
    virtual void leaveAsWatcher() = 0;
    virtual void playerEnter() = 0;
    /// Called while the player still sits there.
    virtual void playerLeaveBefore() = 0;
    virtual void playerLeave() = 0;
    virtual void gameBeginOffer() = 0;
    virtual void gameBeginVote(bool vote) = 0;
    virtual void update() = 0;
    virtual void gameBegin(bool begin) = 0;
    virtual void gameEnd() = 0;
    virtual void roundBeginOffer() = 0;
    virtual void roundBeginVote(bool vote) = 0;
    virtual void roundBegin(bool begin) = 0;
    virtual void roundEnd() = 0;
    virtual void surrenderOffer() = 0;
    virtual void surrenderVote(bool vote) = 0;
    virtual void surrender(bool surrender) = 0;
    virtual void drawOffer() = 0;
    virtual void drawVote(bool vote) = 0;
    virtual void draw(bool draw) = 0;
    // A turn is offered to this seat, to another one, or to several.
    virtual void turnOffer() = 0;
    virtual void turnOffer(const ZQMGamePlacePtr& place) = 0;
    virtual void turnOffers(const ZQMGamePlaces& places) = 0;

    virtual void turnMake(bool make) = 0;
    virtual void turnMake(bool make, const ZQMGamePlacePtr& place) = 0;
    virtual void setScoreGame(std::int32_t score) = 0;
    virtual void setScoreRound(std::int32_t score) = 0;
    virtual void receive(const ZQDataPtr& data) = 0;
    virtual void turnTimeIsUpForPlace() = 0;
    virtual void gameTimeIsUpForPlace() = 0;
    virtual void votingStarted(const std::string& subject) = 0;
    virtual void votingAccept(const std::string& subject) = 0;
    virtual void votingSuccessful(const std::string& subject) = 0;
    virtual void votingFailed(const std::string& subject) = 0;
    virtual void loadRecoverData(const ZQDataPtr& data, bool immediate) = 0;
};

/// The player's own seat.
class IZQVGamePlaceMy : public virtual IZQVGamePlace {};

/// The player at a seat, on screen.
class IZQVGameUser {
public:
    virtual ~IZQVGameUser() = default;
    virtual void setModel(const ZQMGameUserPtr& model) = 0;
};

}  // namespace ZQ::Game::Common

using ZQ::Game::Common::IZQVGamePlace;
using ZQ::Game::Common::IZQVGamePlaceMy;
using ZQ::Game::Common::IZQVGameUser;
