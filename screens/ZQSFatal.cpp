/*
 * Registers the scenes that end a session and fills them in. Each of them passes its caption, the
 * key of its button's text and a default message to FatalScene::begin, which lets the context
 * override the message and shows the button only if there is a way back. ZQSFatal serves several
 * reasons in one scene, choosing caption and picture by the key in its context, while the others
 * are fixed to one reason.
 */
#include "screens/ZQSFatal.h"

#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "ui/Labels.h"
#include "ui/ZQNavigatorBase.h"

static const auto base = engine::Class<FatalScene>("FatalScene")
                             .base<ZQVSceneBase>()
                             .field("errorText", &FatalScene::errorText)
                             .inSomeTemplate("closeButton", &FatalScene::closeButton)
                             .inSomeTemplate("closeButtonLabel", &FatalScene::closeButtonLabel)
                             .operation("onCloseTouch", &FatalScene::onCloseTouch);
static const auto fatal = engine::Class<ZQSFatal>("ZQSFatal")
                              .base<FatalScene>()
                              .field("Ban", &ZQSFatal::Ban)
                              .field("Block", &ZQSFatal::Block)
                              .field("Drop", &ZQSFatal::Drop)
                              .field("Kill", &ZQSFatal::Kill)
                              .field("Timeout", &ZQSFatal::Timeout)
                              .inSomeTemplate("waits", &ZQSFatal::waits);
static const auto emergency = engine::Class<ZQSEmergency>("ZQSEmergency").base<FatalScene>();
static const auto ban = engine::Class<ZQSBan>("ZQSBan").base<FatalScene>();
static const auto block = engine::Class<ZQSBlock>("ZQSBlock").base<FatalScene>();
static const auto drop = engine::Class<ZQSDrop>("ZQSDrop").base<FatalScene>();
static const auto kill = engine::Class<ZQSKill>("ZQSKill").base<FatalScene>();
static const auto timeout = engine::Class<ZQSTimeout>("ZQSTimeout").base<FatalScene>();

void FatalScene::begin(const std::string& caption, const char* close, const std::string& otherwise) {
    hideBackButton();
    setCaption(localizable(caption));
    // Text in the context wins over the default, and for such a key the key itself is also the
    // second argument of localizable.
    std::string key = context().as<std::string>(otherwise), text = key;
    // A number in the context replaces the default: 10007 gives the key "errors.error10007" and
    // the bare "10007" as second argument.
    if (const auto* code = context().as<std::int64_t>()) {
        text = std::to_string(*code);
        key = "errors.error" + text;
    }
    errorText->setText(localizable(key, text));
    setTexts({{closeButtonLabel, close}});
    // Button and label are switched separately, so both need the same condition.
    engine::setActive(closeButton, m_navigator->canDoBack());
    engine::setActive(closeButtonLabel, m_navigator->canDoBack());
}

void FatalScene::onCloseTouch() {
    if (!m_navigator->canPressBack()) return;
    logMsg("onCloseTouch");
    m_navigator->sceneBack(false);
}

void ZQSFatal::OnZQSceneCreate() {
    struct Reason {
        std::string_view key;
        const char* caption;
        const engine::WeakRef<engine::Object>& picture;
    };
    // The keys must equal the context exactly. "errors.errorBan" gives the caption
    // "enter.titleBan" and the picture Ban, with the other pictures switched off.
    const Reason reasons[] = {{"errors.errorBan", "enter.titleBan", Ban},
                              {"errors.errorBlock", "enter.titleBlock", Block},
                              {"errors.errorDrop", "enter.titleDrop", Drop},
                              {"errors.errorKill", "enter.titleKill", Kill},
                              {"errors.errorTimeout", "enter.titleTimeout", Timeout}};
    // Null if the context is a number or is missing. Then no reason matches, every picture is
    // hidden and the general caption stays.
    const auto* text = context().as<std::string>();
    const char* caption = "enter.titleFatal";
    for (const Reason& reason : reasons) {
        const bool is = text && *text == reason.key;
        if (is) caption = reason.caption;
        if (reason.picture) reason.picture->setActive(is);
    }
    // Any text in the context, even one that matches no reason, gives the button the
    // "enter.buttonReenter" label. An error code or no context gives "enter.buttonClose".
    begin(caption, text ? "enter.buttonReenter" : "enter.buttonClose", "errors.errorFatal");
}

void ZQSFatal::tellWhatWaits(const std::string& text) {
    // The whole context is compared, so an error code or a missing context also ends here.
    if (context() != engine::Value("errors.errorTimeout")) return;
    engine::setText(waits, text);
    engine::setActive(waits, true);
}

void ZQSEmergency::OnZQSceneCreate() {
    // The last argument is used only if the context holds neither a text nor a code. The same goes
    // for the scenes below.
    begin("enter.titleEmergency", "enter.buttonClose", "errors.error10007");
}

void ZQSBan::OnZQSceneCreate() {
    begin("enter.titleBan", "enter.buttonReenter", "errors.errorBan");
}
void ZQSBlock::OnZQSceneCreate() {
    begin("enter.titleBlock", "enter.buttonReenter", "errors.errorBlock");
}
void ZQSDrop::OnZQSceneCreate() {
    begin("enter.titleDrop", "enter.buttonReenter", "errors.errorDrop");
}
void ZQSKill::OnZQSceneCreate() {
    begin("enter.titleKill", "enter.buttonReenter", "errors.errorKill");
}
void ZQSTimeout::OnZQSceneCreate() {
    begin("enter.titleTimeout", "enter.buttonReenter", "errors.errorTimeout");
}
