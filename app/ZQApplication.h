#pragma once
#include "core/ZQObjectUpdate.h"

namespace ZQ::Common {

/// The one application object: it makes, drives and ends every service.
class ZQApplication : public ZQObjectUpdate {
public:
    /// Whether the log writes and hands out anything.
    static bool isLogs() { return s_logs == 1; }
    static void setLogs(bool on) { s_logs = on ? 1 : 2; }

    static inline int s_logs = 1;
};

}  // namespace ZQ::Common

using ZQ::Common::ZQApplication;
