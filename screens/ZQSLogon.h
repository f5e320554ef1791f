/*
 * Declares the logon scene as a LogonForm laid over EntryScene, adding two labels and the ways to
 * the reminder and registration.
 */
#pragma once
#include "screens/EntryScene.h"
#include "screens/LogonForm.h"

/// Logs on with login and password.
class ZQSLogon : public LogonForm<EntryScene> {
public:
    void OnZQSceneCreate() override;
    void onLogonButtonPress() override;
    void onRemindButtonPress();
    void onRegisterButtonPress();

    engine::WeakRef<engine::Text> aboutText, registerButtonLabel;

private:
    static const engine::Class<ZQSLogon> description;
};
