#pragma once
#include "core/Names.h"
#include "core/ZQCallback.h"

namespace ZQ::Common {

/// Reports usage to the tracker script, and the player's problems to support.
class ZQTracker : public ZQObject {
public:
    void trackEvent(const std::string& category, const std::string& action, const std::string& info,
                    std::int64_t error) {}
    void trackConfigure(const std::shared_ptr<ZQData>& tracker) {}
    void supportConfigure(const std::shared_ptr<ZQData>& support) {}
    void trackInstall() {}
    void trackLaunch() {}
    void trackShutdown() {}
    void sendLogToSupport(const std::string& lines, const ZQCallbackPtr& cb) {}
};

}  // namespace ZQ::Common
