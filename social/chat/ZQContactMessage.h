#pragma once
#include "core/Names.h"
#include "core/ZQMObject.h"

namespace ZQ::Models {
class ZQMUserAward;
class ZQMUserGift;
}  // namespace ZQ::Models

namespace ZQ::Modules::Chat {

/// An event in the contact list: a request of the own player's, its answer, or something the server told. Every contact
/// event carries one.
class ZQContactMessage : public ZQMObject {
public:
    enum Type : std::int32_t {
        typeOnline = 1,
        typeOffline,
        typeInfo,
        typeSend,
        typeUserContactAdd,
        typeUserContactChange,
        typeUserContactDel,
        typeUserIgnoreAdd,
        typeUserIgnoreDel,
        typeUserOnline,
        typeUserOffline,
        typeUserMessage,
        typeUserAward,
        typeUserGift,
        typeUserCompetition,
        typeTableMessage  // said to all at the player's table
    };
    // The subject of a private message.
    static constexpr const char *contextNone = "", *contextBank = "bank", *contextTop = "top";

    using User = std::shared_ptr<ZQMUser>;
    using Message = std::shared_ptr<ZQContactMessage>;

    static Message message();
    static Message message(std::string room, std::int32_t type, std::string guid, User sender, User receiver,
                           std::string text, std::string context);
    /// From the own player.
    static Message message(std::string room, std::int32_t type, std::string guid, User receiver, std::string text,
                           std::string context);
    static Message message(std::string room, std::int32_t type, std::string guid);
    // messageGift() and messageAward() are always from the own player, whatever `sender` is. messageCompetition() is
    // always to the own player.
    static Message messageGift(std::string room, std::int32_t type, std::string guid, const User& sender, User receiver,
                               std::string text, std::string context, std::int32_t gift, std::int32_t period);
    static Message messageAward(std::string room, std::int32_t type, std::string guid, const User& sender,
                                User receiver, std::string text, std::string context, std::int32_t award,
                                std::int32_t period);
    static Message messageCompetition(std::string room, std::int32_t type, std::string guid, User sender,
                                      const User& receiver, std::string text, std::string context);

    static std::string typeToCode(std::int32_t type);
    static std::string relationToCode(std::int32_t relation);
    /// For the log.
    std::string toXmlHistory() const;

    /// Whether a conversation shows it: a text, or something given.
    bool isSaid() const { return m_type >= typeUserMessage && m_type <= typeUserCompetition; }
    /// Whether it concerns this user; the whole list concerns everybody.
    bool isAbout(const User& user) const { return m_type == typeInfo || m_sender == user; }
    /// Whether it is unread. It counts as unread, too, if the server didn't say whether it is new.
    bool isUnread() const { return m_new == 1 || m_new == -1; }

    /// The other player's id.
    std::string m_room;
    std::int32_t m_type = 0;
    User m_sender, m_receiver;
    std::int32_t m_relation = 0;
    bool m_ignore = false;
    /// 1: new; 0: read; -1: the server didn't say.
    std::int32_t m_new = -1;
    std::string m_guid, m_text, m_context;
    std::shared_ptr<Models::ZQMUserGift> m_gift;
    std::shared_ptr<Models::ZQMUserAward> m_award;
    std::int32_t m_period = 0;
    /// The server's date of a text or a gift that it sends late.
    std::string m_date;
    // When it was made: a stamp of ZQCommon::nowUtc(), and the same as a text.
    std::int64_t m_tick = 0;
    std::string m_time;
};

}  // namespace ZQ::Modules::Chat

using ZQ::Modules::Chat::ZQContactMessage;
