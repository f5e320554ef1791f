#pragma once
#include "screens/EntryModal.h"
#include "screens/RegisterForm.h"
#include "ui/ZQVToggle.h"

/// A guest's input so far, kept while the rules are shown in place of the form.
struct RegisterDraft : ZQObject {
    std::string login, password;
    bool agreed = false;
};

/// Opens a new account, over the lobby. Its context is a draft, or nothing.
class ZQVModalRegister : public RegisterForm<EntryModal, ZQVToggle, 1> {
public:
    void onAwake() override;
    void onCreate() override;
    void onRegisterButtonPress() override;
    void onRulesButtonPress();

    engine::WeakRef<engine::Text> TitleLabel, infoBackLabel;

private:
    static const engine::Class<ZQVModalRegister> description;
};
