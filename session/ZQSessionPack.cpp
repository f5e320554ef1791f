/*
 * Collects requests into numbered packs and turns them into signed bytes for the WebSocket or for
 * HTTP. Requests get their missing ids as they are added; the head is worked out only on
 * conversion, from the session's sid, key and hsh at that moment. Both conversions share
 * signMake(), but they measure length differently: UTF-16 units of the whole XML text for the
 * socket, bytes of the body for HTTP. A pack needs a session, and the constructors throw without
 * one.
 */
#include "session/ZQSessionPack.h"

#include <stdexcept>

#include "app/ZQApplication.h"
#include "core/Utf16.h"
#include "core/ZQData.h"
#include "services/ZQHttp.h"
#include "session/ZQSession.h"

namespace ZQ::Modules::Session {
namespace {

std::string digits(std::size_t number) {
    return fmt::format("{:08}", number);
}

}  // namespace

ZQSessionPack::ZQSessionPack(ZQSession* session, std::int32_t id) : ZQMObject(id), m_session(session) {
    if (!session) throw std::invalid_argument("ZQSessionPack has no session");
}

ZQSessionPack::ZQSessionPack(ZQSession* session, const ZQDataPtr& data) : m_session(session) {
    if (!session) throw std::invalid_argument("ZQSessionPack has no session");
    if (!data) throw std::invalid_argument("ZQSessionPack has no data");
    m_id(data->attrInt("seq"));
    for (const auto& node : data->m_nodes) requestAdd(zqRequest(node));
}

// Ids above 0 are kept, as in received commands. Otherwise isServer() chooses which of the
// session's two counters gives the number.
void ZQSessionPack::requestAdd(const ZQSessionRequestPtr& request) {
    m_request.push_back(request);
    if (!request->isCmd() || request->m_id() > 0) return;
    request->m_id(request->isServer() ? m_session->cmdServer(true) : m_session->cmdProxy(true));
}

ZQSessionRequestPtr ZQSessionPack::request(std::int32_t i) const {
    return i >= 0 && i < requestCount() ? m_request[i] : nullptr;
}

// Anything but exactly eight UTF-16 units is replaced by zeros, so the field keeps the width that
// toSocket() has measured.
std::string ZQSessionPack::hsh() const {
    return utf16::length(m_session->hsh()) == 8 ? m_session->hsh() : digits(0);
}

bool ZQSessionPack::toSocket(std::map<std::string, std::string>& table, std::string& bytes) const {
    table.clear();
    bytes.clear();
    if (m_request.empty()) return false;
    const auto pack = zqData("pack");
    // Placeholders as wide as the final values: the length is measured with them in place and
    // stays true when they are replaced. A length of 345 is written as 00000345.
    for (const char* name : {"len", "seq", "hsh"}) pack->attrAdd(name, digits(0));
    pack->attrAdd("sgn", digits(0) + digits(0));
    // A request that was made from plain text has no tree and is left out.
    for (const auto& request : m_request)
        if (request->m_cmd) pack->m_nodes.push_back(request->m_cmd);
    const std::size_t length = utf16::length(pack->toString());
    table = {{"len", digits(length)},
             {"seq", digits(static_cast<std::size_t>(m_id()))},
             {"hsh", hsh()},
             {"sgn", signMake(static_cast<std::int32_t>(length), m_id(), m_session->sid(), m_session->key())}};
    for (const auto& [name, value] : table) pack->attrSet(name, value);
    bytes = pack->toString();
    return true;
}

bool ZQSessionPack::toHttp(std::map<std::string, std::string>& table, std::string& bytes) const {
    table.clear();
    bytes.clear();
    if (requestCount() != 1 || !m_request.front()->m_cmd) return false;
    const ZQSessionRequest& request = *m_request.front();
    bytes = request.m_cmd->toString();
    const auto length = static_cast<std::int32_t>(bytes.size());
    table = {{"Content-Length", std::to_string(length)},
             {"Content-Type", "text/xml"},
             {"X-Meps", ZQHttp::s_marker},
             {"x-mepspacklen", digits(bytes.size())},
             {"x-mepspackseq", digits(static_cast<std::size_t>(m_id()))},
             {"x-mepspackhsh", hsh()},
             {"x-mepspacksgn", signMake(length, m_id(), m_session->sid(), m_session->key())},
             {"x-mepscmd", request.m_name},
             {"x-mepscmdid", std::to_string(request.m_id())},
             {"x-mepscmdpath", request.m_path.value_or("")}};
    return true;
}

std::string ZQSessionPack::signMake(std::int32_t len, std::int32_t seq, const std::string& sid,
                                    const std::string& key) {
    std::u16string sum = utf16::units(sid);
    const std::u16string keyUnits = utf16::units(key);
    // A negative number, a sid that isn't 8 units long or a key that isn't 128 gives sixteen zeros
    // instead of a signature.
    if (seq < 0 || sum.size() != 8 || keyUnits.size() != 128) return digits(0) + digits(0);
    const std::u16string length = utf16::units(fmt::format("{:08}", len)),
                         number = utf16::units(fmt::format("{:08}", seq));
    // XORs the number's last digit into all eight units; the loop below then folds length, number
    // and key over them, the key in 16 rounds. For seq 12, written 00000012, both steps together
    // change unit 0 by '2' ^ '0' = 2 and unit 6 by '2' ^ '1' = 3.
    for (char16_t& unit : sum) unit ^= number.back();
    for (const auto& text : {length, number, keyUnits})
        for (std::size_t i = 0; i < std::max<std::size_t>(text.size(), 8); ++i) sum[i % 8] ^= text[i % text.size()];
    std::string sign;
    for (const char16_t unit : sum) sign += fmt::format("{:02X}", static_cast<unsigned>(unit));
    return sign;
}

}  // namespace ZQ::Modules::Session

// Takes a new number from the session on each call, whether or not the pack is sent later.
ZQSessionPackPtr zqPack() {
    auto* session = ZQApplication::app()->session();
    return std::make_shared<ZQSessionPack>(session, session ? session->seq(true) : 0);
}

ZQSessionPackPtr zqPack(const ZQDataPtr& data) {
    return std::make_shared<ZQSessionPack>(ZQApplication::app()->session(), data);
}
