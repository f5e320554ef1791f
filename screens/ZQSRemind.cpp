/*
 * Asks for a password reminder and goes back by itself when its scheduled event fires. Each
 * opening clears the last result, an accepted request starts the waiting display, and end() stops
 * it before the form shows the outcome.
 */
#include "screens/ZQSRemind.h"

#include "ui/ZQNavigatorBase.h"

const engine::Class<ZQSRemind> ZQSRemind::description = describe<ZQSRemind>("ZQSRemind")
                                                            .inSomeTemplate("aboutText", &ZQSRemind::aboutText)
                                                            .inSomeTemplate("resultText2", &ZQSRemind::resultText2)
                                                            .operation("onInfoPress", &ZQSRemind::onInfoPress);

void ZQSRemind::OnZQSceneCreate() {
    setCaption(localizable("enter.titleRemind"));
    setTexts({{aboutText, "enter.login_remind_about"}, {resultText2, "enter.RemindResult2"}});
    begin();
    EntryScene::OnZQSceneCreate();
}

/// A player who comes back from the help can ask again.
void ZQSRemind::OnZQSceneOpen() {
    resultText->setText("");
    // The address may still be in its field, so it is run through the change handler again as if
    // it had just been typed.
    onEmailValueChange(emailText->text());
}

void ZQSRemind::OnZQSceneClose() {
    // The pending event is cancelled, so that it cannot close another scene later.
    eventUnschedule(eventCloseMe());
}

void ZQSRemind::onAccepted() {
    m_waiting.begin(nullptr);
}

void ZQSRemind::end(const char* key) {
    m_waiting.end();
    // This second text is optional in the template, unlike resultText.
    if (resultText2) resultText2->setText("");
    RemindForm::end(key);
}

void ZQSRemind::onSchedule(ZQEvent&) {
    if (isInView()) m_navigator->sceneBack(false);  // else it slides out already
}
