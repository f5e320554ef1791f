#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/Names.h"
#include "engine/Value.h"
#include "game/table/Names.h"

namespace ZQ::Game::Common {

/// The table on screen, as its model, the game object and the seats' views use it. Table events come here last, after
/// the seats and the model. destroy() may be called more than once.
class IZQVGame {
public:
    virtual ~IZQVGame() = default;

    virtual void m_adapterHelper(const std::shared_ptr<ZQAGame>& game) = 0;
    virtual ZQAGame* m_adapterHelper() const = 0;
    virtual void m_model(const std::shared_ptr<ZQMGame>& model) = 0;
    virtual const std::shared_ptr<ZQMGame>& m_model() const = 0;

    virtual void destroy() = 0;
    virtual void showGame() = 0;
    virtual void hideGame() = 0;
    virtual void clear() = 0;
    virtual void optionChange() = 0;
    virtual void context(const ZQMGameContextPtr& context) = 0;
    virtual void enterAsCreator() = 0;
    virtual void leaveAsCreator() = 0;
    virtual void enterAsWaiter() = 0;
    virtual void leaveAsWaiter() = 0;
    virtual void enterAsPlayer() = 0;
    virtual void leaveAsPlayer() = 0;
    virtual void enterAsWatcher() = 0;
    virtual void leaveAsWatcher() = 0;
    virtual void waiterEnter(const ZQMGameUserPtr& user) = 0;
    virtual void waiterLeave(const ZQMGameUserPtr& user) = 0;
    virtual void playerEnter(const ZQMGameUserPtr& user, const ZQMGamePlacePtr& place) = 0;
    virtual void playerLeave(const ZQMGameUserPtr& user, const ZQMGamePlacePtr& place) = 0;
    virtual void watcherEnter(const ZQMGameUserPtr& user) = 0;
    virtual void watcherLeave(const ZQMGameUserPtr& user) = 0;
    virtual IZQVGamePlace* place(std::int32_t pid) const = 0;
    virtual IZQVGamePlaceMy* placeMy() const = 0;
    /// `order` is null if the server named none.
    virtual void placeOrder(const PlaceOrder* order) = 0;

    virtual void gameBeginOffer() = 0;
    virtual void gameBeginVote(const ZQMGamePlacePtr& place, bool vote) = 0;
    virtual void gameBegin(bool begin) = 0;
    virtual void gameEnd(const ZQMGameResultPtr& result) = 0;
    virtual void gameEndIntermediate(const ZQMGameResultPtr& result) = 0;
    virtual void roundBeginOffer() = 0;
    virtual void roundBeginVote(const ZQMGamePlacePtr& place, bool vote) = 0;
    virtual void roundBegin(bool begin) = 0;
    virtual void roundEnd(const ZQMGameRoundResultPtr& result) = 0;
    virtual void surrenderOffer() = 0;
    virtual void surrenderVote(const ZQMGamePlacePtr& place, bool vote) = 0;
    virtual void surrender(bool surrender) = 0;
    virtual void drawOffer(bool offer) = 0;
    virtual void drawVote(const ZQMGamePlacePtr& place, bool vote) = 0;
    virtual void draw(bool draw) = 0;
    virtual void turnOffers(const ZQMGamePlaces& places) = 0;
    virtual void turnOffer(const ZQMGamePlacePtr& place) = 0;
    virtual void turnMake(bool make) = 0;
    virtual void turnMake(bool make, const ZQMGamePlacePtr& place) = 0;
    virtual void receive(const ZQDataPtr& data) = 0;
    virtual void turnTimeIsUpForPlace(const ZQMGamePlacePtr& place) = 0;
    virtual void gameTimeIsUpForPlace(const ZQMGamePlacePtr& place) = 0;
    virtual void votingStarted(const std::string& subject) = 0;
    virtual void votingAccept(const std::string& subject, const ZQMGamePlacePtr& place) = 0;
    virtual void votingSuccessful(const std::string& subject) = 0;
    virtual void votingFailed(const std::string& subject) = 0;
    virtual void loadRecoverData(const ZQDataPtr& data, bool immediate) = 0;

    /// Called when the player leaves the table, which is still in view.
    virtual void leaving() {}
    /// Called when the back key has reached the table.
    virtual void exit() = 0;
    /// Closes what the game shows over its table, such as its rules. Returns false if there is nothing to close.
    virtual bool closeSheet() { return false; }
    virtual bool canPerformActions() const = 0;
    virtual bool canOpenBankMenu() const = 0;
    virtual bool canOpenChatMenu() const = 0;
    virtual bool canOpenTopMenu() const = 0;
    virtual bool canOpenProfileMenu() const = 0;

    // The buttons of the player's own seat.
    virtual void onButtonEmptyTouch(IZQVGamePlaceMy& place) = 0;
    virtual void onButtonWhiteTouch(IZQVGamePlaceMy& place) = 0;
    virtual void onButtonRedTouch(IZQVGamePlaceMy& place) = 0;
    virtual void onButtonGreenTouch(IZQVGamePlaceMy& place) = 0;
    virtual void onButtonYellowTouch(IZQVGamePlaceMy& place) = 0;

    virtual void playerAdd(const ZQMGamePlacePtr& place) = 0;
    virtual void playerDel(std::int32_t id) = 0;
    virtual void gamePlayerEnterToPlace(std::int32_t pid) = 0;
    virtual void onAdd(const ZQMGameUserPtr& user) = 0;

    virtual void openGameMenu() = 0;
    virtual void openBankMenu() = 0;
    virtual void openChatMenu() = 0;
    virtual void openTopMenu() = 0;
    virtual void openProfileMenu() = 0;
    virtual void openProfileMenu(const std::shared_ptr<ZQMUser>& user) = 0;
};

/// The form in which a player chooses the rules of a new table.
class IZQVGameConvention {
public:
    virtual ~IZQVGameConvention() = default;

    virtual ZQAGame* m_adapter() const = 0;
    virtual void m_adapter(ZQAGame* game) = 0;
    /// Called when the server has refused the rules: the form's countdown begins again.
    virtual void showConvention() = 0;
    /// Stores what was chosen in this form: the next form begins with it.
    virtual void keepRules() {}
    virtual void hide() = 0;
    virtual void destroy() = 0;
    virtual void create() = 0;
    virtual void create(engine::Value context) = 0;
};

}  // namespace ZQ::Game::Common

using ZQ::Game::Common::IZQVGame;
using ZQ::Game::Common::IZQVGameConvention;
