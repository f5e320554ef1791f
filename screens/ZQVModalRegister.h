#pragma once
#include "screens/EntryModal.h"
#include "screens/RegisterForm.h"
#include "ui/ZQVToggle.h"

/// Opens a new account, over the lobby.
class ZQVModalRegister : public RegisterForm<EntryModal, ZQVToggle, 1> {
public:
    void onAwake() override;
    void onRegisterButtonPress() override;
    void onRulesButtonPress() { goOn("ZQVModalRules"); }

    engine::Ref<engine::Text> TitleLabel, infoBackLabel;

private:
    static const engine::Class<ZQVModalRegister> description;
};
