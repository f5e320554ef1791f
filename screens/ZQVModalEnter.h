#pragma once
#include <optional>

#include "screens/EntryModal.h"

/// Shown to a guest who asks for something that needs an account.
class ZQVModalEnter : public EntryModal {
public:
    void onAwake() override;
    void onBackPress() override { close(); }
    void onGuestPress();
    void onLoginPress();
    void onRegisterPress();

    engine::WeakRef<engine::Text> TitleLabel;
    engine::WeakRef<engine::Button> guestButton, loginButton, registerButton;
    engine::WeakRef<engine::Text> guestButtonLabel, loginButtonLabel, registerButtonLabel;
    /// Data of the last player on this device. The password is neither shown nor logged.
    std::optional<std::string> m_date;
    std::string m_avatar, m_nick, m_login, m_password;

private:
    void leaveLobby(const char* modal);
    bool isLastUsable() const;
};
