#include "core/ZQCommon.h"

#include <charconv>

namespace ZQ::Common {

std::int32_t ZQCommon::stringToInt(std::string_view text) {
    std::int32_t value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

}  // namespace ZQ::Common
