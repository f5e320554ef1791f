#pragma once
#include "ui/ZQVObject.h"

class ZQVChat;
class ZQVContacts;
class ZQVSelection;
namespace engine {
class Text;
}

/// A chat and the contacts behind tabs, beside something else. The tabs' values count from "0", the chat, on; the last
/// one leads to the contacts.
class ChatTabs : public ZQVObject {
public:
    void onAwake() override;
    bool isSwitchToChat() const;
    bool isSwitchToContacts() const;
    void switchToChat();
    void switchToContacts();
    /// Another tab is on.
    void switchToChatUpdate();
    /// The one with this value; null when there is none.
    ZQVSelection* tab(const std::string& value) const;

    engine::WeakRef<ZQVChat> m_chat;
    engine::WeakRef<ZQVContacts> m_contacts;
    engine::WeakRef<engine::Text> m_header1, m_header2, m_header3;

private:
    std::string last() const;
    bool isOn(const std::string& value) const;
    void turnOn(const std::string& value);
};
