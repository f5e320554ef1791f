#pragma once
#include <map>

#include "core/Names.h"
#include "core/ZQObject.h"

namespace ZQ::Modules::Chat {
class ZQContactMessage;
}

/// Says at the upper edge that somebody has overtaken the player in a tournament that they led, once each time. It
/// knows what the server sends by itself, and asks for nothing.
class LeadWatch : public ZQObject {
public:
    bool onCreate() override;

private:
    struct Lead {
        std::int32_t id = 0;  // of the competition
        bool isMine = false;
        /// The last message about it. While it is unread, MessageToast may still show it.
        std::shared_ptr<ZQ::Modules::Chat::ZQContactMessage> news;
    };
    void onUpdate(ZQEvent& e);
    void onEnd(ZQEvent& e);
    void onClose(ZQEvent& e);
    /// Begins anew with the competition `id`. The message about the lost lead isn't shown any more.
    static void reset(Lead& lead, std::int32_t id);

    std::map<std::pair<std::int32_t, std::string>, Lead> leads_;  // by the game's id and "win" or "rate"
};
