/*
 * Declares the registration scene, which takes its fields from RegisterForm, laid over EntryScene,
 * and adds only a button to leave.
 */
#pragma once
#include "screens/EntryScene.h"
#include "screens/RegisterForm.h"
#include "ui/ZQVSwitch.h"

/// Opens a new account.
class ZQSRegister : public RegisterForm<EntryScene, ZQVSwitch, 6> {
public:
    void OnZQSceneCreate() override;
    void onRegisterButtonPress() override;
    void onLeaveButtonPress();

    engine::WeakRef<engine::Text> leaveButtonLabel;

private:
    static const engine::Class<ZQSRegister> description;
};
