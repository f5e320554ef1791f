#pragma once
#include "game/adapters/ZQGameCentralized.h"

namespace ZQ::Game::Blackjack {

class ZQMBlackjack;

/// Blackjack at a server's table: passes the server's messages to the model, and the player's moves to the adapter.
class ZQABlackjack : public ZQGameCentralizedCasino {
public:
    bool onCreate() override;
    std::shared_ptr<ZQ::Game::Common::ZQMGameConvention> onConventionReceive(const ZQDataPtr& data) override;
    ZQMGameContextPtr onContextReceive(const ZQDataPtr& data) override;
    void onTurnOffers(std::int64_t error, const ZQDataPtr& data, const Places& places) override;
    void onTurnMake(std::int64_t error, const ZQDataPtr& data) override;
    void onTurnMake(std::int64_t error, const ZQDataPtr& data, const Place& place) override;

    ZQMBlackjack* model() const;
    void modalShow(const std::string& text);

private:
    /// The model. After a lost connection it is filled anew, and keeps the player's coin and the bets that "repeat"
    /// places.
    std::shared_ptr<ZQMBlackjack> visit_;

    void onTurnSend(ZQEvent& e);
    void onPlaceJoinSend(ZQEvent& e);
    void onPlaceLeaveSend(ZQEvent& e);
    void failed(std::int64_t error, const ZQDataPtr& turn);
};

}  // namespace ZQ::Game::Blackjack

using ZQ::Game::Blackjack::ZQABlackjack;
