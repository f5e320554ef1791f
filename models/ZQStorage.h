#pragma once
#include <unordered_map>

#include "core/Names.h"
#include "core/ZQObjectUpdate.h"

namespace ZQ::Modules::Storage {

/// The one store of users, and the only one who asks the server about them.
class ZQStorage : public ZQObjectUpdate {
public:
    std::unordered_map<std::int32_t, std::shared_ptr<ZQMUser>> m_user;
};

}  // namespace ZQ::Modules::Storage
