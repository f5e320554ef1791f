#pragma once
#include "game/adapters/ZQGameCentralized.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGameConvention.h"
#include "game/table/ZQVGame.h"
#include "services/ZQModule.h"

namespace ZQ::Slot::Slots {
class ZQWSlot;
}

namespace ZQ::Game::Slots {

/// The game at a slot machine's table, the same for all machines. It has one seat. The machine sends and receives its
/// moves as events, without calling this class.
class ZQASlotTemplate : public ZQGameCentralizedSlot {
public:
    bool onCreate() override;
    void onEnterAsCreator(std::int64_t error, const Table& table, const ZQDataPtr& data) override;
    std::shared_ptr<ZQMGameConvention> onConventionReceive(const ZQDataPtr& data) override;
    ZQMGameContextPtr onContextReceive(const ZQDataPtr& data) override;

    /// The place of the player's coin in the machine's list. It is kept here while the machine is made again during a
    /// visit. 0 at a new visit.
    std::int32_t m_coin = 0;
};

class ZQMSlotTemplate : public ZQMGame {
public:
    ZQMGamePlacePtr placeNew(const std::shared_ptr<ZQMPlace>& place) override;
};

/// The rules of a machine's table. The player can't change them.
class ZQMSlotTemplateConvention : public ZQMGameConvention {
public:
    explicit ZQMSlotTemplateConvention(std::string name);
    ZQDataPtr saveConvention() const override;
};

/// Creates the machine when the player has taken their seat.
class ZQVSlotTemplate : public ZQVGame {
public:
    void onEnterAsPlayer() override;
    void leaving() override;
    void onLeaveAsPlayer() override { removeMachine(); }
    void onDestroy() override;
    bool canOpenChatMenu() const override { return false; }
    bool closeSheet() override;

    engine::Template<ZQ::Slot::Slots::ZQWSlot> m_machine;
    engine::WeakRef<ZQ::Slot::Slots::ZQWSlot> m_slot;

private:
    void removeMachine();
};

}  // namespace ZQ::Game::Slots

using ZQ::Game::Slots::ZQASlotTemplate;
using ZQ::Game::Slots::ZQVSlotTemplate;
