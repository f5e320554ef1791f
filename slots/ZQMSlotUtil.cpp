/*
 * Turns amounts into text; moneyShort() cuts the remainder off instead of rounding, so 12999
 * becomes "12K" and 999999 becomes "999K".
 */
#include "slots/ZQMSlotUtil.h"

#include "core/ZQCommon.h"

namespace ZQ::Slot::Slots {

std::string ZQMSlotUtil::points(std::int64_t value, bool showNull) {
    return value || showNull ? ZQCommon::moneyGrouped(value) : "";
}

std::string ZQMSlotUtil::moneyShort(std::int64_t num) {
    if (num > 999999) return std::to_string(num / 1000000) + "M";
    return num < 1000 ? std::to_string(num) : std::to_string(num / 1000) + "K";
}

}  // namespace ZQ::Slot::Slots
