#pragma once
#include "core/Names.h"
#include "ui/ZQVObject.h"

class ZQVSmileText;
class ZQVUser;
namespace engine {
class Text;
}

/// Shows one message: its sender, text and time.
class MessageCell : public ZQVObject {
public:
    void fill(const std::shared_ptr<ZQMUser>& sender, const std::string& text, const std::string& time);

    // Called by the cell's controls; shortPress1() quotes the message.
    void shortPress() { callHandler(onUserButtonShortPressDelegate); }
    void shortPress1() { callHandler(onUserButtonShortPress1Delegate); }
    void longPress() { callHandler(onUserButtonLongPressDelegate); }

    /// m_text shows smileys as characters, m_smileText as pictures.
    engine::WeakRef<engine::Text> m_text;
    engine::WeakRef<ZQVSmileText> m_smileText;
    engine::WeakRef<engine::Text> m_time;
    engine::WeakRef<ZQVUser> m_uiUser;
    std::function<void()> onUserButtonShortPressDelegate, onUserButtonShortPress1Delegate,
        onUserButtonLongPressDelegate;

private:
    static void callHandler(std::function<void()> handler) {
        if (handler) handler();
    }
};
