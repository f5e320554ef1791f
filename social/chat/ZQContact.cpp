#include "social/chat/ZQContact.h"

#include "app/ZQApplication.h"
#include "models/ZQMUser.h"
#include "session/ZQSession.h"

namespace ZQ::Modules::Chat {

std::string ZQContact::eventName() {
    return fmt::format("/e/contact/{}", ZQApplication::app()->session()->m_user);
}

bool ZQContact::reopen(std::int32_t uid, bool) {
    m_user = uid ? ZQMUser::zqUser(uid) : nullptr;
    return true;
}

bool ZQContact::close() {
    m_user = nullptr;
    return true;
}

}  // namespace ZQ::Modules::Chat
