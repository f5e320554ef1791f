#include "session/ZQSession.h"

#include "core/ZQStateMachine2.h"

namespace ZQ::Modules::Session {

ZQSession::ZQSession() = default;
ZQSession::~ZQSession() = default;
bool ZQSession::onCreate() {
    return ZQObjectUpdate::onCreate();
}
void ZQSession::onDestroy() {
    ZQObjectUpdate::onDestroy();
}
bool ZQSession::onStart() {
    return ZQObjectUpdate::onStart();
}
void ZQSession::onStop() {}
void ZQSession::onPause() {}
void ZQSession::onResume() {}
void ZQSession::onUpdate(std::int64_t) {}

}  // namespace ZQ::Modules::Session
