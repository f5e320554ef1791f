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
    bool jsRegisterUser(int uid, const std::string& key, const std::string& type) { return false; }
    bool jsLogonUser(int uid, const std::string& key, const std::string& type) { return false; }
    void shutdownSession() {}

    static inline engine::Ref<ZQWebBridge> m_instance;
    static inline std::string m_global;
};

}  // namespace ZQ::Common
