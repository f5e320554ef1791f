/*
 * Runs the logons that ask only for agreement. Each scene calls begin() with its own caption and
 * description, which sets the shared texts and locks the logon button until the toggle is on. A
 * press then goes through the virtual logon(), where the kinds differ in the session call and in
 * what identifies the player.
 */
#include "screens/ZQSLogonQuick.h"

#include "app/ZQApplication.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "session/ZQSession.h"
#include "ui/Labels.h"
#include "ui/ZQVSwitch.h"

static const auto agreed = engine::Class<AgreedLogon>("AgreedLogon")
                               .base<EntryScene>()
                               .field("aboutText", &AgreedLogon::aboutText)
                               .field("logonButtonLabel", &AgreedLogon::logonButtonLabel)
                               .field("rulesButtonLabel", &AgreedLogon::rulesButtonLabel)
                               .field("infoButtonLabel", &AgreedLogon::infoButtonLabel)
                               .field("agreeLabel", &AgreedLogon::agreeLabel)
                               .field("AgreeToggle", &AgreedLogon::AgreeToggle)
                               .field("logonButton", &AgreedLogon::logonButton)
                               .operation("onAgreeChange", &AgreedLogon::onAgreeChange)
                               .operation("onLogonButtonPress", &AgreedLogon::onLogonButtonPress);
static const auto quick = engine::Class<ZQSLogonQuick>("ZQSLogonQuick").base<AgreedLogon>();
static const auto googlePlay = engine::Class<ZQSLogonGooglePlay>("ZQSLogonGooglePlay").base<AgreedLogon>();
// Registered directly on AgreedLogon, although in C++ it derives from ZQSLogonGooglePlay. That
// class adds no fields or operations, so the engine has nothing more to learn from it.
static const auto gameCenter = engine::Class<ZQSLogonGameCenter>("ZQSLogonGameCenter").base<AgreedLogon>();

void AgreedLogon::begin(const char* caption, const char* about) {
    setCaption(localizable(caption));
    setTexts({{aboutText, about},
              {agreeLabel, "enter.register_agree"},
              {rulesButtonLabel, "enter.register_rules"},
              {logonButtonLabel, "enter.register_enter"},
              {infoButtonLabel, "enter.information"}});
    // Toggle and button are reset together, so that the scene starts without agreement and with
    // the button locked. From then on onAgreeChange() keeps the two in step.
    AgreeToggle->boolValue(false);
    logonButton->setInteractable(false);
    EntryScene::OnZQSceneCreate();
}

void AgreedLogon::onAgreeChange(bool agree) {
    logonButton->setInteractable(agree);
}

// The application's code alone identifies the player here.
bool ZQSLogonQuick::logon() {
    const auto* app = ZQApplication::app();
    return app->session()->logonQuick(app->code());
}

// Also serves ZQSLogonGameCenter, which inherits it and changes only the caption. Besides the code
// it passes the player's id in the game service.
bool ZQSLogonGooglePlay::logon() {
    const auto* app = ZQApplication::app();
    return app->session()->logonGameCenter(app->code(), app->gcId());
}
