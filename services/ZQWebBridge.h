#pragma once
#include "core/Names.h"
#include "ui/ZQVObject.h"

namespace ZQ::Common {

/// The way to a web page that hosts the client; there is none where the client runs by itself.
class ZQWebBridge : public ZQVObject {
public:
    static ZQWebBridge* instance() { return m_instance; }
    bool isWeb() const { return false; }
    bool isTest() const { return true; }

    static inline engine::Ref<ZQWebBridge> m_instance;
    static inline std::string m_global;
};

}  // namespace ZQ::Common
