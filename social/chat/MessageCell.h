#pragma once
#include "core/Names.h"
#include "ui/ZQVObject.h"

class ZQVSmileText;
class ZQVUser;
namespace engine {
class Text;
}

/// Something that was said: who, what and when.
class MessageCell : public ZQVObject {
public:
    void fill(const std::shared_ptr<ZQMUser>& sender, const std::string& text, const std::string& time);

    // What its parts call; the second quotes what was said.
    void shortPress() { callHandler(onUserButtonShortPressDelegate); }
    void shortPress1() { callHandler(onUserButtonShortPress1Delegate); }
    void longPress() { callHandler(onUserButtonLongPressDelegate); }

    /// With its smileys as signs, or as pictures.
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
