/*
 * Takes a modal off the manager's list when it retires, and gives the wait screen and the yes/no
 * question their behaviour. The wait screen reads its first text key from its context in
 * onStart(), and the manager changes it later through caption(). setLabes() fills in a question,
 * and both presses end in answer() with their own delegate.
 */
#include "ui/ZQVModal.h"

#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Input.h"
#include "engine/Parts.h"
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "ui/ZQVModalManager.h"

static const auto modal = engine::Class<ZQVModal>("ZQVModal").base<ZQVObject>();
static const auto wait = engine::Class<ZQVModalWait>("ZQVModalWait")
                             .base<ZQVModal>()
                             .field("WaitLabelText", &ZQVModalWait::WaitLabelText)
                             .optional("WaitDescription", &ZQVModalWait::WaitDescription)
                             .optional("WaitIcon", &ZQVModalWait::WaitIcon);
static const auto yesNo = engine::Class<ZQVModalYesNo>("ZQVModalYesNo")
                              .base<ZQVModal>()
                              .field("frame", &ZQVModalYesNo::frame)
                              .field("titleLabel", &ZQVModalYesNo::titleLabel)
                              .inSomeTemplate("descrLabel", &ZQVModalYesNo::descrLabel)
                              .field("yesButton", &ZQVModalYesNo::yesButton)
                              .field("noButton", &ZQVModalYesNo::noButton)
                              .field("yesButtonLabel", &ZQVModalYesNo::yesButtonLabel)
                              .field("noButtonLabel", &ZQVModalYesNo::noButtonLabel)
                              .inSomeTemplate("sign", &ZQVModalYesNo::sign)
                              .operation("onYesPress", &ZQVModalYesNo::onYesPress)
                              .operation("onNoPress", &ZQVModalYesNo::onNoPress);

void ZQVModal::onRetire() {
    if (auto* manager = m_modalManager.get()) manager->remove(this);
    // With the link cut, a second retirement doesn't reach the manager.
    m_modalManager = nullptr;
}

void ZQVModalWait::onAwake() {
    caption("");
}

void ZQVModalWait::onStart() {
    caption(context().as<std::string>(std::string()));
}

std::string ZQVModalWait::caption() const {
    return WaitLabelText ? WaitLabelText->text() : std::string();
}

void ZQVModalWait::caption(const std::string& key) {
    // "wait.Logout" sets the label from that key and the description from
    // "wait.LogoutDescription". An empty key clears the label but leaves the description as it
    // was.
    setText(WaitLabelText, key.empty() ? key : localizable(key, key));
    if (!key.empty()) setText(WaitDescription, localizable(key + "Description"));
}

void ZQVModalWait::icon(std::shared_ptr<const engine::Sprite> sprite) {
    if (sprite && WaitIcon) WaitIcon->setOverrideSprite(std::move(sprite));
}

void ZQVModalYesNo::setLabes(const std::string& title, const std::string& yes, const std::string& no,
                             const std::string& descr) {
    setText(titleLabel, title);
    setText(yesButtonLabel, yes);
    setText(noButtonLabel, no);
    setText(descrLabel, descr);
    // An open modal may now ask something else: a press that was meant for the old question must not answer the new
    // one.
    object().setContentId(std::hash<std::string>()(title + descr));
    // With "OK" for both, `asks` is false: the yes button goes, the "no" button stays with its
    // label, and the sign turns from help to info.
    const bool asks = yes != no;
    yesButton->object().setActive(asks);
    if (sign) sign->setSprite(engine::sprites::find(asks ? "icons/help" : "icons/info"));
}

void ZQVModalYesNo::onYesPress() {
    answer(onYesPressDelegate);
}

void ZQVModalYesNo::onNoPress() {
    engine::input().blockAfterAnswer();
    answer(onNoPressDeledate);
}

void ZQVModalYesNo::answer(std::function<void()> listener) {
    // This hides all open questions, so it must come before the handler: a new question opened by
    // the handler would be closed at once. `listener` is a copy, so it doesn't depend on this
    // modal's delegates once the modal has ended.
    if (auto* manager = m_modalManager.get()) manager->modalHide<ZQVModalYesNo>(true);
    if (listener) listener();
}
