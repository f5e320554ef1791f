#pragma once
#include "core/ZQObject.h"
#include "engine/Template.h"
#include "ui/ZQVModal.h"

namespace ZQ::Modules::Chat {
class ZQChat;
}

namespace ZQ::Game::Common::Modal {

/// Opens and closes the chat over a table, and lets its button tell that something was said, until it was read.
class ZQVSlidingSubView : public ZQObject {
public:
    ZQVSlidingSubView(std::shared_ptr<Modules::Chat::ZQChat> chat, engine::Template<ZQVModal> modal)
        : m_chat(std::move(chat)), m_chatModalViewPrefab(std::move(modal)) {}

    /// Its child "NewMessage" blinks for a moment, and stays.
    void startButton(engine::Button& button);
    void lightenPicker();
    void showSubview2();
    void hideSubview();
    /// A panel that stayed open over a table which was entered anew goes on in its new room.
    void reconnect();
    void stop();

    std::shared_ptr<Modules::Chat::ZQChat> m_chat;
    engine::Template<ZQVModal> m_chatModalViewPrefab;
    /// The chat stands beside the table.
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
