#pragma once
#include "core/Names.h"
#include "core/ZQObjectUpdate.h"

namespace ZQ::Modules::Chat {

/// The own user's contact list.
class ZQContact : public ZQObjectUpdate {
public:
    /// Every change of the list, with a ZQContactMessage.
    static std::string eventName();

    bool reopen(std::int32_t uid, bool online1) { return true; }
    bool info() { return false; }
    bool close() { return true; }
    /// Approve what came with messages.
    void receiveAwards() {}
    void receiveGifts() {}
};

}  // namespace ZQ::Modules::Chat
