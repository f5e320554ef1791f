#pragma once
#include <cstdint>
#include <string>

namespace ZQ::Slot::Slots {

/// How machines write numbers.
struct ZQMSlotUtil {
    /// Returns ZQCommon::moneyGrouped(). Zero gives "0" with `showNull`, else an empty text.
    static std::string points(std::int64_t value, bool showNull);
    /// "999", "12K", "3M".
    static std::string moneyShort(std::int64_t num);
};

}  // namespace ZQ::Slot::Slots
