#pragma once
#include <map>
#include <vector>

#include "core/Names.h"
#include "session/ZQSessionRequest.h"

namespace ZQ::Modules::Session {

/// Requests that are sent together. The id is the pack's number in the session. Over the WebSocket a pack is one signed
/// XML text; over HTTP it is a single request, with the same head in the headers.
class ZQSessionPack : public ZQMObject {
public:
    ZQSessionPack(ZQSession* session, std::int32_t id);
    ZQSessionPack(ZQSession* session, const ZQDataPtr& data);

    /// Adds a request. A command without an id gets the next one.
    void requestAdd(const ZQSessionRequestPtr& request);
    std::int32_t requestCount() const { return static_cast<std::int32_t>(m_request.size()); }
    ZQSessionRequestPtr request(std::int32_t i = 0) const;

    // Return the head and the bytes. False if there is nothing to send, over HTTP also if there is more than one
    // request.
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

/// A pack of the application's session: a new one with the next number, or one that was received.
ZQSessionPackPtr zqPack();
ZQSessionPackPtr zqPack(const ZQDataPtr& data);
