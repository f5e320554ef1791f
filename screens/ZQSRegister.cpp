/*
 * Fills in the caption and the leave button of the registration scene, and leaves the form's own
 * texts and checks to its base. The result of enroll() goes to stayWhile().
 */
#include "screens/ZQSRegister.h"

#include "ui/ZQNavigatorBase.h"

const engine::Class<ZQSRegister> ZQSRegister::description =
    describe<ZQSRegister>("ZQSRegister")
        .inSomeTemplate("leaveButtonLabel", &ZQSRegister::leaveButtonLabel)
        .operation("onLeaveButtonPress", &ZQSRegister::onLeaveButtonPress);

void ZQSRegister::OnZQSceneCreate() {
    setCaption(localizable("enter.titleRegister"));
    setTexts({{leaveButtonLabel, "enter.register_leave"}});
    writeForm();
    EntryScene::OnZQSceneCreate();
}

void ZQSRegister::onRegisterButtonPress() {
    stayWhile(enroll());
}

void ZQSRegister::onLeaveButtonPress() {
    m_navigator->sceneBack(false);
}
