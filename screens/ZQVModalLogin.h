/*
 * Fits LogonForm into a modal over the lobby and adds the ways to the remind and register modals.
 */
#pragma once
#include "screens/EntryModal.h"
#include "screens/LogonForm.h"

/// Logs on with login and password, over the lobby.
class ZQVModalLogin : public LogonForm<EntryModal> {
public:
    void onAwake() override;
    void onLoginEndEdit(const std::string& text) override {
        LogonForm::onLoginEndEdit(text);
        // Finishing the login also counts as finishing the password, with the login's text handed
        // on.
        onPasswordEndEdit(text);
    }
    void onLogonButtonPress() override;
    void onRemindButtonPress() { goOn("ZQVModalRemind"); }
    void onRegisterPress() { goOn("ZQVModalRegister"); }

    engine::WeakRef<engine::Text> TitleLabel, infoBackLabel;

private:
    static const engine::Class<ZQVModalLogin> description;
};
