/*
 * Fills the texts and the form of the login modal, and logs on with what was typed once that
 * passes the check.
 */
#include "screens/ZQVModalLogin.h"

const engine::Class<ZQVModalLogin> ZQVModalLogin::description =
    describe<ZQVModalLogin>("ZQVModalLogin")
        .field("TitleLabel", &ZQVModalLogin::TitleLabel)
        .field("infoBackLabel", &ZQVModalLogin::infoBackLabel)
        .operation("onRemindButtonPress", &ZQVModalLogin::onRemindButtonPress)
        .operation("onRegisterPress", &ZQVModalLogin::onRegisterPress);

void ZQVModalLogin::onAwake() {
    setTexts({{TitleLabel, "enter.titleHello"}, {infoBackLabel, "enter.back"}});
    writeForm();
}

void ZQVModalLogin::onLogonButtonPress() {
    logMsg("onLogonTouch");
    // Input that fails leaves the modal open, so that the guest can correct it.
    if (!ValidateLoginPassword()) return;
    close();
    logon();
}
