#pragma once
#include "ui/ZQVObject.h"

class ZQVChat;
class ZQVContacts;
class ZQVSelection;
namespace engine {
class Text;
}

/// Tabs with a chat and the contacts, beside a game or a profile. Their values are "0", "1" and so on: "0" is the chat,
/// the last one the contacts.
class ChatTabs : public ZQVObject {
public:
    void onAwake() override;
    bool isSwitchToChat() const;
    bool isSwitchToContacts() const;
    void switchToChat();
    void switchToContacts();
    /// Called when another tab has been turned on.
    void switchToChatUpdate();
    /// Returns the tab with this value; null if there is none.
    ZQVSelection* tab(const std::string& value) const;

    engine::WeakRef<ZQVChat> m_chat;
    engine::WeakRef<ZQVContacts> m_contacts;
    engine::WeakRef<engine::Text> m_header1, m_header2, m_header3;

private:
    std::string last() const;
    bool isOn(const std::string& value) const;
    void turnOn(const std::string& value);
};
