#pragma once
#include <optional>

#include "core/Names.h"
#include "core/ZQCallback.h"
#include "core/ZQMObject.h"

namespace ZQ::Modules::Session {

/// One request: a command of the client, the answer that came back for it, or a command the server sent on its own.
class ZQSessionRequest : public ZQMObject {
public:
    ZQSessionRequest(std::int32_t id, std::string name, std::optional<std::string> path, const ZQDataPtr& cmd,
                     ZQDataPtr msg);
    /// From an element that was received.
    ZQSessionRequest(std::int32_t id, const ZQDataPtr& data);
    ZQSessionRequest(std::int32_t id, std::string name, std::optional<std::string> path, std::string text);

    void onIndexChange() override;

    bool isOk() const { return m_error == 0; }
    bool isError() const { return m_error != 0; }
    std::int32_t error() const { return m_error; }
    void error(std::int32_t error) { m_error = error; }
    std::int64_t timeout(std::int64_t now) const { return m_timeCmd < 1 ? 0 : now - m_timeCmd; }
    const ZQCallbackPtr& cb() const { return m_cb; }
    /// The callback gets this request as data.
    void cb(ZQCallbackPtr callback);
    bool complete() const { return m_complete; }
    void complete(bool complete) { m_complete = complete; }

    bool isCmd() const { return m_name.starts_with("cmd") || m_name == "data"; }
    bool isMsg() const { return m_name.starts_with("msg") || m_name == "ok" || m_name == "error"; }
    bool isServer() const;
    bool isProxy() const;
    bool isScript() const { return m_name == "data"; }

    const std::string& name() const { return m_name; }
    const std::optional<std::string>& path() const { return m_path; }
    const ZQDataPtr& cmd() const { return m_cmd; }
    /// The answer's content: the element "ok" if a proxy request succeeded, else the answer itself. With `justget`,
    /// always the answer itself.
    ZQDataPtr msg(bool justget = false) const;
    const std::string& cmdStr() const { return m_cmdStr; }
    const std::string& msgStr() const { return m_msgStr; }
    bool cmdStrSet(std::string text);
    bool msgStrSet(std::string text);
    bool cmdSet(ZQDataPtr cmd);
    /// Stores the answer, and the error code that it contains. Null counts as an error.
    bool msgSet(ZQDataPtr msg);

    ZQCallbackPtr m_cb;
    std::int32_t m_error = 0;
    std::string m_name;
    std::optional<std::string> m_path;
    ZQDataPtr m_cmd, m_msg;
    std::string m_cmdStr, m_msgStr;
    bool m_complete = false;
    /// When the command was sent, or a server's command received, and when the answer was received.
    std::int64_t m_timeCmd = 0, m_timeMsg = 0;
};

}  // namespace ZQ::Modules::Session

using ZQ::Modules::Session::ZQSessionRequest;
using ZQSessionRequestPtr = std::shared_ptr<ZQSessionRequest>;

/// A new request has no id: the session gives it one. A received one keeps its own.
ZQSessionRequestPtr zqRequest(std::string name, std::optional<std::string> path, const ZQDataPtr& cmd = nullptr,
                              ZQDataPtr msg = nullptr);
ZQSessionRequestPtr zqRequest(std::string name, std::optional<std::string> path, std::string text);
ZQSessionRequestPtr zqRequest(const ZQDataPtr& data);
