#pragma once
#include "core/ZQObject.h"
#include "engine/Value.h"

namespace ZQ::Slot::Slots {

/// What a bonus or double-up game hands back to its machine: its type, its win, and what else it has to say.
class ZQMSlotBonusOrGambleResult : public ZQObject {
public:
    ZQMSlotBonusOrGambleResult(std::int32_t id, std::int64_t win, engine::Value data)
        : m_id(id), m_win(win), m_data(std::move(data)) {}

    std::int32_t id() const { return m_id; }
    std::int64_t win() const { return m_win; }
    const engine::Value& data() const { return m_data; }

    std::int32_t m_id;
    std::int64_t m_win;
    engine::Value m_data;
    /// The player has read his win as large as it is, in the game itself.
    bool m_isShown = false;
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQMSlotBonusOrGambleResult;
