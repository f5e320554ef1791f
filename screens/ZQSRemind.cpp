#include "screens/ZQSRemind.h"

#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVModalManager.h"

const engine::Class<ZQSRemind> ZQSRemind::description = describe<ZQSRemind>("ZQSRemind")
                                                            .field("aboutText", &ZQSRemind::aboutText)
                                                            .field("resultText2", &ZQSRemind::resultText2)
                                                            .operation("onInfoPress", &ZQSRemind::onInfoPress);

void ZQSRemind::OnZQSceneCreate() {
    setCaption(localizable("enter.titleRemind"));
    write({{aboutText, "enter.login_remind_about"}, {resultText2, "enter.RemindResult2"}});
    begin();
    EntryScene::OnZQSceneCreate();
}

void ZQSRemind::OnZQSceneClose() {
    eventUnschedule(eventCloseMe());
}

void ZQSRemind::onAccepted() {
    ZQVModalManager::manager()->modalWaitShow();
}

void ZQSRemind::end(const char* key) {
    ZQVModalManager::manager()->modalWaitHide();
    if (resultText2) resultText2->setText("");
    RemindForm::end(key);
}

void ZQSRemind::onSchedule(ZQEvent&) {
    m_navigator->sceneBack(false);
}
