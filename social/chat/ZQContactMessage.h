#pragma once
#include "core/Names.h"
#include "core/ZQMObject.h"

namespace ZQ::Modules::Chat {

/// What happened in the contact list; every contact event carries one.
class ZQContactMessage : public ZQMObject {
public:
    /// Who caused it; may be absent.
    std::shared_ptr<ZQMUser> m_sender;
};

}  // namespace ZQ::Modules::Chat

using ZQ::Modules::Chat::ZQContactMessage;
