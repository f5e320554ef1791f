// Stands in for what the session cannot do yet; empty once it can, and then to be deleted.
#include "session/ZQSession.h"

#if !__has_include("session/ZQSessionPack.h")
namespace ZQ::Modules::Session {

bool ZQSession::isActive() const { return false; }
bool ZQSession::sendProxy(std::string, std::string, const ZQDataPtr&, ZQCallbackPtr, bool) { return false; }
bool ZQSession::sendServer(std::string, std::string, const ZQDataPtr&, ZQCallbackPtr) { return false; }
std::string ZQSession::urlAward(std::int32_t) { return ""; }
std::string ZQSession::urlGift(std::int32_t) { return ""; }
ZQDataPtr ZQSessionRequest::msg(bool) const { return m_msg; }
void ZQSessionRequest::onIndexChange() {}

}  // namespace ZQ::Modules::Session
#endif
