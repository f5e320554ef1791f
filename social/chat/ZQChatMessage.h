#pragma once
#include <optional>

#include "core/Names.h"
#include "core/ZQMObject.h"

namespace ZQ::Modules::Chat {

/// An event in a chat room: somebody said something, came or left; every event of a room carries one.
class ZQChatMessage : public ZQMObject {
public:
    enum Type : std::int32_t {
        typeNone,
        typeEnter,
        typeLeave,
        typeInfo,
        typeSend,
        typeRoomDel,
        typeUserAdd,
        typeUserDel,
        typeRoomMessage,
        typeRoomInvite,
        typeUserMessage,
        typeRoomGift,
        typeUserGift
    };
    using User = std::shared_ptr<ZQMUser>;
    using Message = std::shared_ptr<ZQChatMessage>;

    static Message zqMessage();
    static Message zqMessage(std::string room, std::int32_t type, std::string guid, User sender, User receiver,
                             std::string text, std::int32_t gift = 0, std::optional<std::string> path = {});
    static Message zqMessage(std::string room, std::int32_t type, std::string guid);
    /// From the own player, to be sent.
    static Message zqMessage(std::string room, std::int32_t type, std::string guid, std::string text);

    static std::string typeToCode(std::int32_t type);
    /// For the log.
    std::string toXmlHistory() const;

    std::string m_room;
    std::int32_t m_type = typeNone;
    std::string m_guid;
    User m_sender, m_receiver;
    std::string m_text;
    std::int32_t m_gift = 0;
    /// The table that an invitation is for.
    std::optional<std::string> m_path;
    // When it was made: a stamp of ZQCommon::nowUtc(), and the same as a text.
    std::int64_t m_tick = 0;
    std::string m_time;
    /// When it was said, if the server repeats it: before the player came, or while the connection was lost.
    std::string m_date;
    bool m_old = false;  // said before the player came
};

}  // namespace ZQ::Modules::Chat

using ZQ::Modules::Chat::ZQChatMessage;
