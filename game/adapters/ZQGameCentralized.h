#pragma once
#include "game/adapters/ZQAGame.h"

namespace ZQ::Game {

/// A game whose rules the server runs in turns.
class TurnGame : public ZQAGame {
public:
    using Places = std::vector<Place>;

    void rootTurnOffer(const ZQDataPtr& data, const Place& place);
    /// `places` has an entry for each user of the command, null for users without a seat.
    void rootTurnOffers(const ZQDataPtr& data, const Places& places);
    void rootTurnOfferCancel(std::int64_t error, const Place& place);
    void rootTurnMake(std::int64_t error, const ZQDataPtr& data, const Place& place);
    void rootTurnMake(const ZQDataPtr& data);
    /// Sends the player's move. Returns false if no turn is offered to them now.
    bool gameTurnMake(const ZQDataPtr& data);

    virtual void onTurnOffer(std::int64_t error, const ZQDataPtr& data, const Place& place) {}
    virtual void onTurnOffers(std::int64_t error, const ZQDataPtr& data, const Places& places) {}
    virtual void onTurnOfferCancel(std::int64_t error, const Place& place) {}
    virtual void onTurnMake(std::int64_t error, const ZQDataPtr& data) {}
    /// `data` holds what the server last said about every player, earlier moves included; the new move is that of the
    /// player at `place`. With an error, `data` is the refused move.
    virtual void onTurnMake(std::int64_t error, const ZQDataPtr& data, const Place& place) {}
};

/// Blackjack and roulette.
class ZQGameCentralizedCasino : public TurnGame {
public:
    // gamePlaceJoin() asks for another box, gamePlaceLeave() gives one back. Both return false if no turn is offered
    // now.
    bool gamePlaceJoin(const ZQDataPtr& place);
    bool gamePlaceLeave(const ZQDataPtr& place);
};

/// Slot machines and match-3. Machines, side games and boards use the events below and never the adapter.
class ZQGameCentralizedSlot : public TurnGame {
public:
    /// Raised when the player enters, with the table's data from the server.
    static constexpr const char* eventContext = "/event/slots/context";
    /// Raised when the player is offered a turn, with the server's element of their place.
    static constexpr const char* eventTurnOffer = "/event/slots/turn_offer";
    /// Raised with the result of a move: the server's element of the player's place.
    static constexpr const char* eventTurnRecv = "/event/slots/turn_recv";
    /// Raised by the parts of the game to send the player's move, an element "turn".
    static constexpr const char* eventTurnSend = "/event/slots/turn_send";
    /// Raised when the server refuses a move; the event's error says why.
    static constexpr const char* eventTurnError = "/event/slots/turn_error";

    bool onCreate() override;
    void onDestroy() override;
    void onHardButton() override;
    void onAnalyseTableData(const ZQDataPtr& data) override;
    void onTurnOffers(std::int64_t error, const ZQDataPtr& data, const Places& places) override;
    using TurnGame::onTurnMake;
    void onTurnMake(std::int64_t error, const ZQDataPtr& data, const Place& place) override;

protected:
    /// Sends a move whose effect the player has already seen. If no turn is offered yet, the move is kept for the next
    /// offer.
    void makeOrKeep(const ZQDataPtr& turn);
    void makeKept();
    bool isKept() const { return kept_ != nullptr; }

private:
    void onTurnSend(ZQEvent& e);
    ZQDataPtr kept_;
    /// Whether the seat is the player's own. Anything else is logged as an error, since a machine has one player.
    bool isOwn(const ZQMGamePlacePtr& place) const;
};

}  // namespace ZQ::Game

using ZQ::Game::ZQGameCentralizedCasino;
using ZQ::Game::ZQGameCentralizedSlot;
