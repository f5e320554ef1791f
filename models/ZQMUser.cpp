#include "models/ZQMUser.h"

#include "app/ZQApplication.h"
#include "models/ZQStorage.h"
#include "session/ZQSession.h"

namespace ZQ::Models {

std::shared_ptr<ZQMUser> ZQMUser::zqUser(std::int32_t id) {
    auto& user = ZQApplication::app()->storage()->m_user[id];
    if (!user) user = std::make_shared<ZQMUser>(id);
    return user;
}

std::shared_ptr<ZQMUser> ZQMUser::zqMe() {
    return zqUser(ZQApplication::app()->session()->id());
}

}  // namespace ZQ::Models
