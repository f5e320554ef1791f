#pragma once
#include "core/Names.h"
#include "core/ZQMObject.h"

namespace ZQ::Models {

/// A user as everybody sees them; one model for each id.
class ZQMUser : public ZQMObject {
public:
    using ZQMObject::ZQMObject;
    static std::shared_ptr<ZQMUser> zqUser(std::int32_t id);
    static std::shared_ptr<ZQMUser> zqMe();
};

}  // namespace ZQ::Models
