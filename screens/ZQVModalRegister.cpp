/*
 * Runs the registration form and carries its input past the rules. onRulesButtonPress packs login,
 * password and consent into a draft that travels as the context of ZQVModalRules, and onCreate
 * refills the form from it on the way back.
 */
#include "screens/ZQVModalRegister.h"

const engine::Class<ZQVModalRegister> ZQVModalRegister::description =
    describe<ZQVModalRegister>("ZQVModalRegister")
        .field("TitleLabel", &ZQVModalRegister::TitleLabel)
        .field("infoBackLabel", &ZQVModalRegister::infoBackLabel)
        .operation("onRulesButtonPress", &ZQVModalRegister::onRulesButtonPress);

void ZQVModalRegister::onAwake() {
    setTexts({{TitleLabel, "enter.titleHello"}, {infoBackLabel, "enter.back"}});
    writeForm();
}

void ZQVModalRegister::onCreate() {
    const auto* draft = context().as<RegisterDraft>();
    // Opened without a draft, the form is left as it is.
    if (!draft) return;
    Login->setText(draft->login);
    Password->setText(draft->password);
    agreeToggle->boolValue(draft->agreed);
}

void ZQVModalRegister::onRulesButtonPress() {
    const auto draft = std::make_shared<RegisterDraft>();
    draft->login = Login->text();
    draft->password = Password->text();
    draft->agreed = agreeToggle->boolValue();
    goOn("ZQVModalRules", draft);
}

void ZQVModalRegister::onRegisterButtonPress() {
    close();
    enroll();
}
