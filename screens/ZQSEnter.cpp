/*
 * Registers the entry scene, fits its buttons and texts to the platform, and decides whether the
 * player is taken straight to the logon of the last player. On creation it jumps there at once if
 * the device knows that player and no earlier scene of this process has got that far. Otherwise
 * the opening step may ask the server, with the scene in a waiting state until eventLast arrives,
 * and onEventLast then makes the same decision from the updated answer of isLast(). Each button
 * press only passes a scene's name to go().
 */
#include "screens/ZQSEnter.h"

#include "app/ZQApplication.h"
#include "engine/Class.h"
#include "session/ZQSession.h"
#include "ui/Labels.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVNavBarBase.h"

static const auto declaration = engine::Class<ZQSEnter>("ZQSEnter")
                                    .base<EntryScene>()
                                    .field("GameCenterButton", &ZQSEnter::GameCenterButton)
                                    .field("GooglePlayButton", &ZQSEnter::GooglePlayButton)
                                    .field("QuickButton", &ZQSEnter::QuickButton)
                                    .field("RegisterButton", &ZQSEnter::RegisterButton)
                                    .field("LogonLastButton", &ZQSEnter::LogonLastButton)
                                    .field("LoginLabel", &ZQSEnter::LoginLabel)
                                    .inSomeTemplate("SocialLabel", &ZQSEnter::SocialLabel)
                                    .optional("SocialVKLabel", &ZQSEnter::SocialVKLabel)
                                    .optional("SocialFBLabel", &ZQSEnter::SocialFBLabel)
                                    .optional("SocialOKLabel", &ZQSEnter::SocialOKLabel)
                                    .inSomeTemplate("RegisterLabel", &ZQSEnter::RegisterLabel)
                                    .inSomeTemplate("QuickLabel", &ZQSEnter::QuickLabel)
                                    .inSomeTemplate("GameCenterLabel", &ZQSEnter::GameCenterLabel)
                                    .inSomeTemplate("GooglePlayLabel", &ZQSEnter::GooglePlayLabel)
                                    .inSomeTemplate("LastLabel", &ZQSEnter::LastLabel)
                                    .inSomeTemplate("InfoLabel", &ZQSEnter::InfoLabel)
                                    .inSomeTemplate("QuickHintLabel", &ZQSEnter::QuickHintLabel)
                                    .inSomeTemplate("RegisterHintLabel", &ZQSEnter::RegisterHintLabel)
                                    .inSomeTemplate("versionLabel", &ZQSEnter::versionLabel)
                                    .operation("onLastButtonPress", &ZQSEnter::onLastButtonPress)
                                    .operation("onLoginButtonPress", &ZQSEnter::onLoginButtonPress)
                                    .operation("onSocialButtonPress", &ZQSEnter::onSocialButtonPress)
                                    .operation("onSocialFBButtonPress", &ZQSEnter::onSocialFBButtonPress)
                                    .operation("onSocialVKButtonPress", &ZQSEnter::onSocialVKButtonPress)
                                    .operation("onSocialOKButtonPress", &ZQSEnter::onSocialOKButtonPress)
                                    .operation("onRegisterButtonPress", &ZQSEnter::onRegisterButtonPress)
                                    .operation("onGameCenterButtonPress", &ZQSEnter::onGameCenterButtonPress)
                                    .operation("onGooglePlayButtonPress", &ZQSEnter::onGooglePlayButtonPress)
                                    .operation("onQuickButtonPress", &ZQSEnter::onQuickButtonPress);

void ZQSEnter::OnZQSceneCreate() {
    const auto* app = ZQApplication::app();
    // True on Android as well as on iOS, so it doesn't tell the two apart. The choice of button
    // below asks the platform itself.
    m_isGameCenter = app->platformIsAndroid() || app->platformIsIos();
    setTexts({{LoginLabel, app->isPc() ? "enter.logonZQ" : "enter.logonZQEnter"},
              {SocialLabel, "enter.logonSocial"},
              {SocialVKLabel, "enter.logonSocialVK"},
              {SocialFBLabel, "enter.logonSocialFB"},
              {SocialOKLabel, "enter.logonSocialOK"},
              {RegisterLabel, "enter.registerZQ"},
              {QuickHintLabel, "enter.logonQuickHint"},
              {RegisterHintLabel, "enter.logonRegisterHint"},
              {GameCenterLabel, "enter.logonGC"},
              {GooglePlayLabel, "enter.logonGP"},
              {QuickLabel, "enter.logonQuick"},
              {LastLabel, "enter.logonLast"},
              {InfoLabel, "enter.information"}});
    writeVersion(versionLabel);

    // Of these four buttons, only the one that suits the platform is shown.
    const engine::Object* own = app->platformIsMac()       ? RegisterButton
                                : app->platformIsAndroid() ? GooglePlayButton
                                : app->platformIsIos()     ? GameCenterButton
                                                           : QuickButton;
    // Pointers are compared, so exactly the button picked above becomes active. On an Android
    // device, for instance, own is GooglePlayButton and the other three are switched off.
    // LogonLastButton isn't in the list, as it depends on the player and not on the platform.
    for (engine::Object* button :
         {GameCenterButton.get(), GooglePlayButton.get(), QuickButton.get(), RegisterButton.get()})
        button->setActive(button == own);

    // The key ends in the target's name, so each target needs a text of its own under
    // "enter.project_".
    setCaption(localizable("enter.project_" + app->targetName()));
    offerBack();
    // The rotate button is offered only where there is no screen to go back to.
    if (!m_navigator->canDoBack()) showRotateButton();
    if (app->isPad() && app->isPortrait()) {
        // Pads are played in landscape; one held upright asks for the layout first.
        if (auto* bar = m_layout->find<ZQVNavBarBase>()) bar->onRotateButtonPress();
        // Leaving here keeps m_started as it was, so a scene created later can still make the
        // automatic jump.
        return;
    }
    // m_started is static and outlives the scene. With a known last player the first scene to get
    // here jumps, and one created later in the same process doesn't, so a player who comes back
    // can choose another way in.
    const bool jump = app->isLast() && !m_started;
    LogonLastButton->setActive(jump);
    // Set even when there was no jump, so a last player who becomes known later doesn't cause one
    // from here. That case is left to onEventLast.
    m_started = true;
    if (jump) m_navigator->gotoSceneNoAnim("ZQSLogonLast");
}

void ZQSEnter::OnZQSceneOpen() {
    auto* app = ZQApplication::app();
    // Creation shows this button only when it jumps. On a later visit jump is false although the
    // last player is known, and this line brings the button back.
    LogonLastButton->setActive(app->isLast());
    // The server may know who played on this device last. It isn't asked if the player doesn't want to be remembered
    // here.
    if (app->isLast() || !app->remember()) return;
    // The handler and the waiting state are in place before the request goes out, so an answer
    // can't come too early for them.
    eventSign(ZQSession::eventLast, &ZQSEnter::onEventLast);
    waitForLast(true);
    if (app->session()->lastQuick(app->code())) return;
    // Reached only when lastQuick returned false. No answer is then awaited, so both steps are
    // undone; otherwise the scene would stay in its waiting state.
    waitForLast(false);
    eventUnsign(ZQSession::eventLast, &ZQSEnter::onEventLast);
}

// Calls come in pairs: every wait that is begun must be ended, or the rotate button stays
// disabled. The end undoes the steps in reverse order.
void ZQSEnter::waitForLast(bool wait) {
    if (wait) {
        disableRotateButton();
        m_waiting.begin(nullptr, m_layout, "wait.SessionOpen");
    } else {
        m_waiting.end();
        enableRotateButton();
    }
}

// Ends the wait whatever the answer is, then reads isLast() again, since it was false when the
// request was made. If it is still false, the player stays here with the ordinary buttons.
// m_started has no say in this jump.
void ZQSEnter::onEventLast(ZQEvent&) {
    waitForLast(false);
    const bool last = ZQApplication::app()->isLast();
    LogonLastButton->setActive(last);
    if (last) m_navigator->gotoSceneNoAnim("ZQSLogonLast");
}

void ZQSEnter::go(const char* scene) {
    m_navigator->gotoScene(scene);
}
