#pragma once
#include "game/adapters/ZQGameCentralized.h"

namespace ZQ::Game::Roulette {

class ZQMRoulette;

/// Roulette at a server's table: passes the server's messages to the model, and the player's moves to the adapter.
class ZQARoulette : public ZQGameCentralizedCasino {
public:
    bool onCreate() override;
    std::shared_ptr<ZQ::Game::Common::ZQMGameConvention> onConventionReceive(const ZQDataPtr& data) override;
    ZQMGameContextPtr onContextReceive(const ZQDataPtr& data) override;
    void onTurnOffers(std::int64_t error, const ZQDataPtr& data, const Places& places) override;
    void onTurnMake(std::int64_t error, const ZQDataPtr& data) override;
    void onTurnMake(std::int64_t error, const ZQDataPtr& data, const Place& place) override;

    ZQMRoulette* model() const;

private:
    /// The model. After a lost connection it is filled anew, and keeps the player's coin and the bets that "repeat"
    /// places.
    std::shared_ptr<ZQMRoulette> visit_;

    void onTurnSend(ZQEvent& e);
};

}  // namespace ZQ::Game::Roulette

using ZQ::Game::Roulette::ZQARoulette;
