#pragma once
#include "game/adapters/ZQAGame.h"

namespace ZQ::Game {

/// A game whose rules the server runs, as its adapter drives it through the turns.
class TurnGame : public ZQAGame {
public:
    using Places = std::vector<Place>;

    void rootTurnOffer(const ZQDataPtr& data, const Place& place);
    /// A seat for each user of the command; none for those who have none.
    void rootTurnOffers(const ZQDataPtr& data, const Places& places);
    void rootTurnOfferCancel(std::int64_t error, const Place& place);
    void rootTurnMake(std::int64_t error, const ZQDataPtr& data, const Place& place);
    void rootTurnMake(const ZQDataPtr& data);
    /// The player's move; false when none is open to him now.
    bool gameTurnMake(const ZQDataPtr& data);

    virtual void onTurnOffer(std::int64_t error, const ZQDataPtr& data, const Place& place) {}
    virtual void onTurnOffers(std::int64_t error, const ZQDataPtr& data, const Places& places) {}
    virtual void onTurnOfferCancel(std::int64_t error, const Place& place) {}
    virtual void onTurnMake(std::int64_t error, const ZQDataPtr& data) {}
    /// The data is what the server said last of every player, old moves too; the one made now is that of the place's
    /// player. With an error it is the move that was refused.
    virtual void onTurnMake(std::int64_t error, const ZQDataPtr& data, const Place& place) {}
};

/// Blackjack and roulette.
class ZQGameCentralizedCasino : public TurnGame {
public:
    // One box more, and one less; false when it can't be asked now.
    bool gamePlaceJoin(const ZQDataPtr& place);
    bool gamePlaceLeave(const ZQDataPtr& place);
};

/// Slot machines and match-3. What is at the table speaks with it by events: machines, side games and boards never see
/// the adapter.
class ZQGameCentralizedSlot : public TurnGame {
public:
    /// The table as it was entered, the player's next move as it was offered, and what came of one: elements of the
    /// server's.
    static constexpr const char* eventContext = "/event/slots/context";
    static constexpr const char* eventTurnOffer = "/event/slots/turn_offer";
    static constexpr const char* eventTurnRecv = "/event/slots/turn_recv";
    /// The player's move, an element "turn".
    static constexpr const char* eventTurnSend = "/event/slots/turn_send";
    /// The move was refused; the event's error says why.
    static constexpr const char* eventTurnError = "/event/slots/turn_error";

    bool onCreate() override;
    void onDestroy() override;
    void onHardButton() override;
    void onAnalyseTableData(const ZQDataPtr& data) override;
    void onTurnOffers(std::int64_t error, const ZQDataPtr& data, const Places& places) override;
    using TurnGame::onTurnMake;
    void onTurnMake(std::int64_t error, const ZQDataPtr& data, const Place& place) override;

protected:
    /// For a move that the player has seen happen: if none is open to him yet, it leaves with the next offer.
    void makeOrKeep(const ZQDataPtr& turn);
    void makeKept();
    bool isKept() const { return kept_ != nullptr; }

private:
    void onTurnSend(ZQEvent& e);
    ZQDataPtr kept_;
    /// A machine's table has one player: another one's seat ends the command.
    bool isOwn(const ZQMGamePlacePtr& place) const;
};

}  // namespace ZQ::Game

using ZQ::Game::ZQGameCentralizedCasino;
using ZQ::Game::ZQGameCentralizedSlot;
