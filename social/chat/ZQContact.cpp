#include "social/chat/ZQContact.h"

#include "app/ZQApplication.h"
#include "session/ZQSession.h"

namespace ZQ::Modules::Chat {

std::string ZQContact::eventName() {
    return fmt::format("/e/contact/{}", ZQApplication::app()->session()->m_user);
}

}  // namespace ZQ::Modules::Chat
