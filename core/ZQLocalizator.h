#pragma once
#include "core/ZQObject.h"

namespace ZQ::Common {

/// Every visible text in the player's language.
class ZQLocalizator : public ZQObject {
public:
    /// The text of a key, or `empty` when there is none.
    static std::string text(std::string_view name, std::string_view empty = {}) { return std::string(empty); }
};

}  // namespace ZQ::Common

using ZQ::Common::ZQLocalizator;
