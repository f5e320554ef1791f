#pragma once
#include "core/ZQObject.h"
#include "engine/Template.h"
#include "ui/ZQVModal.h"

namespace ZQ::Modules::Chat {
class ZQChat;
}

namespace ZQ::Game::Common::Modal {

/// Opens and closes the chat over a table. Its button shows that there are unread messages.
class ZQVSlidingSubView : public ZQObject {
public:
    ZQVSlidingSubView(std::shared_ptr<Modules::Chat::ZQChat> chat, engine::Template<ZQVModal> modal)
        : m_chat(std::move(chat)), m_chatModalViewPrefab(std::move(modal)) {}

    /// The button's child "NewMessage" blinks for a moment, then stays until the messages are read.
    void startButton(engine::Button& button);
    void lightenPicker();
    void showSubview2();
    void hideSubview();
    /// Connects a chat that stayed open, while its table was entered anew, to the table's new room.
    void reconnect();
    void stop();

    std::shared_ptr<Modules::Chat::ZQChat> m_chat;
    engine::Template<ZQVModal> m_chatModalViewPrefab;
    /// Whether the chat stands beside the table.
    bool m_isPanel = false;

private:
    void onTimer(ZQEvent& e);
    void onTextWaits(ZQEvent&) { markText(); }
    void markText();

    engine::WeakRef<engine::Object> sign_;
    int blinks_ = 0;
};

}  // namespace ZQ::Game::Common::Modal

using ZQ::Game::Common::Modal::ZQVSlidingSubView;
