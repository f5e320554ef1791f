#pragma once
#include "core/Names.h"
#include "core/ZQObjectUpdate.h"

namespace ZQ::Common {

/// Signing in at the platform's game service. A desktop has none, which counts as failed at once.
class ZQGameCenter : public ZQObjectUpdate {
public:
    bool initGameCenter();
    bool isAuthOk() const { return false; }
    bool isAuthError() const { return true; }
    bool isInit() const { return false; }
    std::string playerId() const { return {}; }
    void sleep() {}
    void wake() { initGameCenter(); }
};

}  // namespace ZQ::Common
