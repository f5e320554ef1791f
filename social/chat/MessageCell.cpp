/*
 * Fills one cell of a chat history with its sender, text and time. Each part is optional, so
 * differently built cells can share fill(). Presses on the sender's button are led to the cell's
 * own shortPress() and longPress().
 */
#include "social/chat/MessageCell.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "social/chat/ZQVSmileText.h"
#include "social/profiles/ZQVUser.h"

static const auto declaration = engine::Class<MessageCell>("MessageCell")
                                    .base<ZQVObject>()
                                    .optional("m_text", &MessageCell::m_text)
                                    .optional("m_smileText", &MessageCell::m_smileText)
                                    .optional("m_time", &MessageCell::m_time)
                                    .optional("m_uiUser", &MessageCell::m_uiUser)
                                    .operation("shortPress", &MessageCell::shortPress)
                                    .operation("shortPress1", &MessageCell::shortPress1)
                                    .operation("longPress", &MessageCell::longPress);

/// Turns the line breaks after the first ones into spaces: a text with hundreds of them would leave nothing else to
/// see.
static std::string inFewLines(std::string text) {
    constexpr int most = 12;
    int lines = 1;
    // The count starts at 1 and goes up only at a break, so 11 breaks stay: of 14, the last three
    // become spaces. No words are lost.
    for (char& character : text)
        if (character == '\n' && ++lines > most) character = ' ';
    return text;
}

void MessageCell::fill(const std::shared_ptr<ZQMUser>& sender, const std::string& text, const std::string& time) {
    if (m_uiUser) {
        // Looks at the delegate now, so it has to be set before fill(); one set later doesn't get
        // the button connected.
        if (onUserButtonShortPressDelegate)
            m_uiUser->setUserButtonShortPressDelegate([this](const auto&) { shortPress(); });
        if (onUserButtonLongPressDelegate)
            m_uiUser->setUserButtonLongPressDelegate([this](const auto&) { longPress(); });
        m_uiUser->setUser(sender, false);
    }
    const std::string shown = inFewLines(text);
    engine::setText(m_text, shown);
    if (m_smileText) m_smileText->setText(shown);
    // Keeps what follows the last space: "Mon 14:30" becomes "14:30". Without a space, rfind()
    // gives npos, and adding 1 wraps to 0, so the whole text stays.
    engine::setText(m_time, time.substr(time.rfind(' ') + 1));
}
