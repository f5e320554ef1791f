#pragma once
#include "core/Names.h"
#include "core/ZQObject.h"

namespace ZQ::Common {

/// Messages that reach the player while the client is away.
class ZQPush : public ZQObject {
public:
    static void signPush() {}

    static inline std::string m_token, m_refUrl;
};

}  // namespace ZQ::Common
