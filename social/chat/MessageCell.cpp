#include "social/chat/MessageCell.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "social/chat/ZQVSmileText.h"
#include "social/profiles/ZQVUser.h"

static const auto declaration = engine::Class<MessageCell>("MessageCell")
                                    .base<ZQVObject>()
                                    .maybe("m_smileText", &MessageCell::m_smileText)
                                    .maybe("m_time", &MessageCell::m_time)
                                    .maybe("m_uiUser", &MessageCell::m_uiUser)
                                    .operation("shortPress", &MessageCell::shortPress)
                                    .operation("shortPress1", &MessageCell::shortPress1)
                                    .operation("longPress", &MessageCell::longPress);

void MessageCell::fill(const std::shared_ptr<ZQMUser>& sender, const std::string& text, const std::string& time) {
    if (m_uiUser) {
        if (onUserButtonShortPressDelegate)
            m_uiUser->setUserButtonShortPressDelegate([this](const auto&) { shortPress(); });
        if (onUserButtonLongPressDelegate)
            m_uiUser->setUserButtonLongPressDelegate([this](const auto&) { longPress(); });
        m_uiUser->setUser(sender, false);
    }
    if (m_smileText) m_smileText->setText(text);
    engine::write(m_time, time.substr(time.rfind(' ') + 1));
}
