#pragma once
#include "game/adapters/TableAdapter.h"

namespace ZQ::Game {

/// The adapter of blackjack and roulette: the table's state changes between turns, and a player may hold several boxes.
class ZQAdapterCasino : public TableAdapter {
public:
    using TableAdapter::TableAdapter;

    bool gamePlaceJoin(const ZQDataPtr& place) { return sendInTurn("place_join", place, "place"); }
    bool gamePlaceLeave(const ZQDataPtr& place) { return sendInTurn("place_leave", place, "place"); }

protected:
    bool reservesPlaces() const override { return true; }
    void listenMore() override;
    const char* emptyState() const override { return "state_adapter_context"; }
    std::int64_t turnError(const ZQSessionRequest& request) const override;

private:
    void receiveCmdChangeState(const ZQSessionRequest& command);
    void receiveCmdPlaceJoin(const ZQSessionRequest& command);
    void receiveCmdPlaceLeave(const ZQSessionRequest& command);
};

/// The adapter of slot machines and of match-3: one seat, and turns.
class ZQAdapterSlot : public TableAdapter {
public:
    using TableAdapter::TableAdapter;

protected:
    const char* emptyState() const override { return "state_adapter_default"; }
    void sendTableStatus() override {}
    void resumeTurn(const ZQDataPtr& table) override;
};

}  // namespace ZQ::Game

using ZQ::Game::ZQAdapterCasino;
using ZQ::Game::ZQAdapterSlot;
