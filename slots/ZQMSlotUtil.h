#pragma once
#include <cstdint>
#include <string>

namespace ZQ::Slot::Slots {

/// How machines write numbers.
struct ZQMSlotUtil {
    /// "1,234,567"; zero is "0", or nothing.
    static std::string points(std::int64_t value, bool showNull);
    /// "999", "12K", "3M".
    static std::string moneyShort(std::int64_t num);
};

}  // namespace ZQ::Slot::Slots
