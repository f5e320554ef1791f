/*
 * Logs on through VK or Facebook and hands the network's token and id to the session. A press
 * notes the network in asked_, locks the back button and starts the authorization; the answer
 * comes later as an event. The first success among the pressed networks goes on to the session,
 * and an error gives the back button back. A context that holds a network's code makes the scene
 * press the button by itself, and the agreement toggle records whether that has already happened
 * during this opening.
 */
#include "screens/ZQSLogonSocial.h"

#include "app/ZQApplication.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Services.h"
#include "services/ZQGameCenter.h"
#include "services/ZQSocial.h"
#include "session/ZQSession.h"
#include "ui/Labels.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVSwitch.h"

static const auto declaration = engine::Class<ZQSLogonSocial>("ZQSLogonSocial")
                                    .base<EntryScene>()
                                    .field("aboutText", &ZQSLogonSocial::aboutText)
                                    .field("selectText", &ZQSLogonSocial::selectText)
                                    .field("rulesButtonLabel", &ZQSLogonSocial::rulesButtonLabel)
                                    .field("infoButtonLabel", &ZQSLogonSocial::infoButtonLabel)
                                    .field("agreeLabel", &ZQSLogonSocial::agreeLabel)
                                    .inSomeTemplate("AgreeToggle", &ZQSLogonSocial::AgreeToggle)
                                    .optional("logonButtonVK", &ZQSLogonSocial::logonButtonVK)
                                    .optional("logonButtonFB", &ZQSLogonSocial::logonButtonFB)
                                    .optional("logonButtonOK", &ZQSLogonSocial::logonButtonOK)
                                    .optional("logonButtonRB", &ZQSLogonSocial::logonButtonRB)
                                    .operation("onAgreeChange", &ZQSLogonSocial::onAgreeChange)
                                    .operation("onLogonButtonVKPress", &ZQSLogonSocial::onLogonButtonVKPress)
                                    .operation("onLogonButtonFBPress", &ZQSLogonSocial::onLogonButtonFBPress)
                                    .operation("onLogonButtonOKPress", &ZQSLogonSocial::onLogonButtonOKPress)
                                    .operation("onLogonButtonRBPress", &ZQSLogonSocial::onLogonButtonRBPress);

void ZQSLogonSocial::OnZQSceneCreate() {
    // Toggle and buttons may each be missing from a template, so every use checks them first.
    if (AgreeToggle) AgreeToggle->boolValue(false);
    for (const auto& button : {logonButtonVK, logonButtonFB, logonButtonOK, logonButtonRB})
        if (button) button->setInteractable(false);
    // There is a choice only if the template has both buttons. Whether a network can be used on
    // this device is a separate question, answered by the next value.
    const bool choice = logonButtonVK && logonButtonFB;
    const bool any =
        (logonButtonVK && engine::Vk::get().available()) || (logonButtonFB && engine::Facebook::get().available());
    setTexts({{aboutText, "enter.login_game_about"},
              {agreeLabel, "enter.register_agree"},
              {rulesButtonLabel, "enter.register_rules"},
              {infoButtonLabel, "enter.information"},
              {selectText, !any     ? "enter.loginSocialNone"
                           : choice ? "enter.loginSocialSelect"
                                    : "enter.login_logon"}});
    // The first match wins, so the order matters: a template with VK alone falls through to the VK
    // caption, and one that also has the RB button gets the RB caption. Facebook is what remains.
    const char* caption = choice          ? "enter.titleLogonSocial"
                          : logonButtonRB ? "enter.titleLogonSocialRB"
                          : logonButtonOK ? "enter.titleLogonSocialOK"
                          : logonButtonVK ? "enter.titleLogonSocialVK"
                                          : "enter.titleLogonSocialFB";
    setCaption(localizable(caption));
    // The handlers are signed before followContext(), which may start an authorization at once and
    // needs them for the answer.
    eventSign("/event/social/auth/vk", &ZQSLogonSocial::onAuthVK);
    eventSign("/event/social/auth/fb", &ZQSLogonSocial::onAuthFB);
    eventSign("/event/social/auth/ok", &ZQSLogonSocial::onAuthOK);
    eventSign("/event/social/auth/rb", &ZQSLogonSocial::onAuthRB);
    eventSign("/event/social/auth/common", &ZQSLogonSocial::onAuthCommon);
    followContext();
    offerBack();
}

void ZQSLogonSocial::followContext() {
    const auto* network = context().as<std::string>();
    // Only a text of two characters is taken as a network's code. With any other context the scene
    // waits for the player.
    if (!network || network->size() != 2) return;
    agree();
    if (*network == "vk" && logonButtonVK)
        onLogonButtonVKPress();
    else if (*network == "fb" && logonButtonFB)
        onLogonButtonFBPress();
}

void ZQSLogonSocial::agree() {
    // Switching the toggle on also tells OnZQSceneOpen() that the logon has begun, so it is not
    // started a second time.
    if (AgreeToggle) AgreeToggle->boolValue(true);
    ZQApplication::app()->setSocial();
}

void ZQSLogonSocial::OnZQSceneOpen() {
    // The toggle is still on if creation has just followed the context. After a close it is off,
    // so coming back starts the logon again; a template without a toggle starts it only at
    // creation.
    if (AgreeToggle && !AgreeToggle->boolValue()) followContext();
}

void ZQSLogonSocial::OnZQSceneClose() {
    if (AgreeToggle) AgreeToggle->boolValue(false);
}

void ZQSLogonSocial::onAppWake() {
    // waitForNetwork() locked the back button. A player who returns from the network's own app can
    // leave again without waiting for an answer.
    enableBackButton();
}

void ZQSLogonSocial::onAgreeChange(bool agree) {
    for (const auto& button : {logonButtonFB, logonButtonVK, logonButtonOK})
        if (button) button->setInteractable(agree);
}

void ZQSLogonSocial::onLogonButtonVKPress() {
    waitForNetwork("vk");
    ZQApplication::app()->social()->authVK();
}

void ZQSLogonSocial::onLogonButtonFBPress() {
    waitForNetwork("fb");
    ZQApplication::app()->social()->authFB();
}

void ZQSLogonSocial::waitForNetwork(const char* network) {
    // Noted before the authorization starts, so that even an immediate answer passes isFirst().
    asked_.insert(network);
    disableBackButton();
    ZQApplication::app()->gameCenter()->skip();
}

/// Whether this answer is the first to the player's presses. Another network may answer long after the player was let
/// in, and logged out again.
bool ZQSLogonSocial::isFirst(const char* network) {
    if (!asked_.contains(network)) return false;
    // All presses are forgotten, not just this one. If the player pressed VK and then Facebook,
    // and Facebook answers first, the set becomes empty and a later answer from VK is ignored.
    asked_.clear();
    return true;
}

/// Stays in this scene after a failed logon. Players who changed their minds know why; only a network that this device
/// lacks has to be explained. A scene with a context explains nothing: whenever the player comes back to it, it begins
/// the logon again.
void ZQSLogonSocial::stay(const engine::SocialNetwork& network) {
    enableBackButton();
    // The explanation needs both conditions: a network that is available but failed shows nothing
    // more, and neither does a scene with a context.
    if (!network.available() && context().empty()) m_navigator->gotoScene("ZQSNotAvailable");
}

void ZQSLogonSocial::onAuthVK(ZQEvent& e) {
    // Errors are handled before isFirst(), so they do not use up the press: a later success from
    // the same network still counts.
    if (e.isError()) return stay(engine::Vk::get());
    if (!isFirst("vk")) return;
    const auto* app = ZQApplication::app();
    logMsg("AuthVK", "green");
    app->session()->logonSecret("vk", app->social()->tokenVK(), app->social()->idVK());
}

void ZQSLogonSocial::onAuthFB(ZQEvent& e) {
    if (e.isError()) return stay(engine::Facebook::get());
    // An answer that nobody asked for, or that comes after another network's success, ends here
    // without touching the session.
    if (!isFirst("fb")) return;
    const auto* app = ZQApplication::app();
    logMsg("AuthFB", "green");
    app->session()->logonSecret("fb", app->social()->tokenFB(), app->social()->idFB());
}
