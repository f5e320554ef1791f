#pragma once
#include "core/Names.h"
#include "core/ZQObject.h"
#include "engine/Services.h"

namespace ZQ::Common {

/// Registers the device for push messages, and gets the token that the session reports to the server. Received messages
/// are only written to the log.
class ZQPush : public ZQObject {
public:
    static void signPush();

    void start();
    bool LogTaskCompletion(const engine::PushMessaging::Outcome& task, const std::string& operation) const;
    virtual void OnMessageReceived(const engine::PushMessaging::Message& message);
    virtual void OnTokenReceived(const std::string& token);

    /// Empty until the service gives one.
    static inline std::string m_token;
    static inline std::string m_refUrl;
    static inline std::shared_ptr<ZQPush> instance;

    /// 0 if push messages are available, -1 until that was checked.
    int dependencyStatus = -1;
    bool m_initialized = false;

private:
    void onChecked(int status, const std::string& what);
    void onSubscribed(const engine::PushMessaging::Outcome& task) { LogTaskCompletion(task, "SubscribeAsync"); }
    void onPermission(const engine::PushMessaging::Outcome& task) { LogTaskCompletion(task, "RequestPermissionAsync"); }
};

}  // namespace ZQ::Common
