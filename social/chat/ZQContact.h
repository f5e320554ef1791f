#pragma once
#include <map>

#include "core/Names.h"
#include "core/ZQObjectUpdate.h"

namespace ZQ::Modules::Chat {

class ZQContactMessage;

/// The own user's contact list.
class ZQContact : public ZQObjectUpdate {
public:
    using Messages = std::map<std::int32_t, std::shared_ptr<ZQContactMessage>>;

    /// Every change of the list, with a ZQContactMessage.
    static std::string eventName();

    bool reopen(std::int32_t uid, bool online1);
    bool info() { return false; }
    bool close();
    bool isOpen() const { return m_user != nullptr; }
    // What has come and was not seen yet; nothing while offline.
    bool hasMessages() const { return hasMessagesCt() > 0; }
    std::int32_t hasMessagesCt() const { return isOpen() && m_online ? static_cast<std::int32_t>(m_receiveUser.size()) : 0; }
    bool hasAwards() const { return isOpen() && m_online && !m_receiveAward.empty(); }
    bool hasGifts() const { return isOpen() && m_online && !m_receiveGift.empty(); }
    /// Approve what came with messages.
    void receiveAwards() {}
    void receiveGifts() {}

    bool m_online = false;
    /// The last message of each sender; awards and gifts by their records.
    Messages m_receiveUser, m_receiveAward, m_receiveGift;
    std::map<std::int32_t, std::shared_ptr<ZQMUser>> m_usersContact;
    /// Something was said at the player's table.
    bool m_gameMessages = false;
    std::shared_ptr<ZQMUser> m_user;
};

}  // namespace ZQ::Modules::Chat
