#include "slots/ZQMSlotUtil.h"

namespace ZQ::Slot::Slots {

std::string ZQMSlotUtil::points(std::int64_t value, bool showNull) {
    if (value == 0) return showNull ? "0" : "";
    std::string text = std::to_string(value);
    const std::size_t first = value < 0 ? 1 : 0;
    for (std::size_t at = text.size(); at > first + 3;) text.insert(at -= 3, ",");
    return text;
}

std::string ZQMSlotUtil::moneyShort(std::int64_t num) {
    if (num > 999999) return std::to_string(num / 1000000) + "M";
    return num < 1000 ? std::to_string(num) : std::to_string(num / 1000) + "K";
}

}  // namespace ZQ::Slot::Slots
