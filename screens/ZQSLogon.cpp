/*
 * Sets the texts of the logon scene and ties its buttons to the form it inherits. A press on logon
 * runs the form's check first and starts the logon only if that succeeds, while the other two
 * buttons lead to scenes of their own.
 */
#include "screens/ZQSLogon.h"

#include "ui/ZQNavigatorBase.h"

const engine::Class<ZQSLogon> ZQSLogon::description =
    describe<ZQSLogon>("ZQSLogon")
        .inSomeTemplate("aboutText", &ZQSLogon::aboutText)
        .inSomeTemplate("registerButtonLabel", &ZQSLogon::registerButtonLabel)
        .operation("onRemindButtonPress", &ZQSLogon::onRemindButtonPress)
        .operation("onRegisterButtonPress", &ZQSLogon::onRegisterButtonPress);

void ZQSLogon::OnZQSceneCreate() {
    setCaption(localizable("enter.titleLogonZQ"));
    setTexts({{aboutText, "enter.login_logon_about"}, {registerButtonLabel, "enter.login_register"}});
    writeForm();
    EntryScene::OnZQSceneCreate();
}

void ZQSLogon::onLogonButtonPress() {
    // stayWhile() receives the result of logon(), so input that fails the check never reaches it.
    if (ValidateLoginPassword()) stayWhile(logon());
}

void ZQSLogon::onRemindButtonPress() {
    m_navigator->gotoScene("ZQSRemind");
}

void ZQSLogon::onRegisterButtonPress() {
    m_navigator->gotoScene("ZQSRegister");
}
