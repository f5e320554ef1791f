#pragma once
#include <map>
#include <vector>

#include "core/Names.h"
#include "session/ZQSessionRequest.h"

namespace ZQ::Modules::Session {

/// Requests that travel together; its id is the pack's number in the session. Over the WebSocket it is one signed XML
/// text, over HTTP one request with the same head in headers.
class ZQSessionPack : public ZQMObject {
public:
    ZQSessionPack(ZQSession* session, std::int32_t id);
    ZQSessionPack(ZQSession* session, const ZQDataPtr& data);

    /// Numbers a command that has no id yet.
    void requestAdd(const ZQSessionRequestPtr& request);
    std::int32_t requestCount() const { return static_cast<std::int32_t>(m_request.size()); }
    ZQSessionRequestPtr request(std::int32_t i = 0) const;

    // The head and the bytes; false when it holds nothing to send, over HTTP also when it holds more than one request.
    bool toSocket(std::map<std::string, std::string>& table, std::string& bytes) const;
    bool toHttp(std::map<std::string, std::string>& table, std::string& bytes) const;

    static std::string signMake(std::int32_t len, std::int32_t seq, const std::string& sid, const std::string& key);
    static bool signCheck(std::int32_t len, std::int32_t seq, const std::string& sid, const std::string& key,
                          const std::string& sign) {
        return signMake(len, seq, sid, key) == sign;
    }

    engine::WeakRef<ZQSession> m_session;
    std::vector<ZQSessionRequestPtr> m_request;

private:
    std::string hsh() const;
};

}  // namespace ZQ::Modules::Session

using ZQ::Modules::Session::ZQSessionPack;
using ZQSessionPackPtr = std::shared_ptr<ZQSessionPack>;

/// Of the application's session: a new one with the next number, or one that was received.
ZQSessionPackPtr zqPack();
ZQSessionPackPtr zqPack(const ZQDataPtr& data);
