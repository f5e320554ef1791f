#pragma once
#include "core/Names.h"
#include "core/ZQObject.h"

namespace ZQ::Common {

/// Logins through social networks.
class ZQSocial : public ZQObject {
public:
    bool initSocial() { return true; }
};

}  // namespace ZQ::Common
