#pragma once
#include "core/ZQObject.h"
#include "engine/Value.h"

namespace ZQ::Slot::Slots {

/// The result that a bonus game or a double-up gives its machine: its type, its win, and data that depends on the type.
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
    /// Whether the game itself has shown the win as large as it deserves, so that the machine doesn't repeat that.
    bool m_isShown = false;
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQMSlotBonusOrGambleResult;
