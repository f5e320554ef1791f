/*
 * Lets the device's last player in again with the login and password that the application keeps.
 * Creation decides once, by isLast(), whether there is an avatar and a visible logon button. Each
 * opening then fills in name, date and picture, and closing releases the picture. The button, a
 * touch on the avatar and the Return key all lead to the same logon button.
 */
#include "screens/ZQSLogonLast.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "screens/ZQSEnter.h"
#include "services/ZQImage.h"
#include "session/ZQSession.h"
#include "social/profiles/ZQVAvatar.h"
#include "ui/Labels.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVNavBarBase.h"

static const auto declaration = engine::Class<ZQSLogonLast>("ZQSLogonLast")
                                    .base<EntryScene>()
                                    .field("nickText", &ZQSLogonLast::nickText)
                                    .field("dateText", &ZQSLogonLast::dateText)
                                    .inSomeTemplate("lastLabelHint", &ZQSLogonLast::lastLabelHint)
                                    .field("logonButtonLabel", &ZQSLogonLast::logonButtonLabel)
                                    .field("leaveButtonLabel", &ZQSLogonLast::leaveButtonLabel)
                                    .inSomeTemplate("rotateButtonLabel", &ZQSLogonLast::rotateButtonLabel)
                                    .field("infoButtonLabel", &ZQSLogonLast::infoButtonLabel)
                                    .field("logonButton", &ZQSLogonLast::logonButton)
                                    .field("AvatarPlace", &ZQSLogonLast::AvatarPlace)
                                    .field("AvatarPrefab", &ZQSLogonLast::AvatarPrefab)
                                    .inSomeTemplate("versionLabel", &ZQSLogonLast::versionLabel)
                                    .operation("onLogonButtonPress", &ZQSLogonLast::onLogonButtonPress)
                                    .operation("onLeaveButtonPress", &ZQSLogonLast::onLeaveButtonPress)
                                    .operation("onRotateButtonPress", &ZQSLogonLast::onRotateButtonPress);

void ZQSLogonLast::OnZQSceneCreate() {
    const auto* app = ZQApplication::app();
    setCaption(localizable("enter.titleLogonLast"));
    setTexts({{logonButtonLabel, "enter.register_enter"},
              {leaveButtonLabel, "enter.last_leave"},
              {lastLabelHint, "enter.last_hint"},
              {rotateButtonLabel, "enter.last_rotate"},
              {infoButtonLabel, "enter.information"}});
    writeVersion(versionLabel);
    // The rotate button appears only if the root allows rotation.
    showButton(rotateButtonLabel, ZQVRoot::current()->m_rotation);
    if (app->isLast()) {
        logMsg("onLogonLast");
        m_avatar = AvatarPrefab->instantiate<ZQVAvatar>(AvatarPlace);
        // The touch is passed to the logon button, so both take the same path through
        // onLogonButtonPress().
        m_avatar->onAvatarButtonTouch = [this] { logonButton->submit(); };
        m_avatar->showButton(true);
        offerLeave();
    } else {
        nickText->setText("");
        dateText->setText("");
        // With no last player there is nobody to log on, and m_avatar stays unset, which the later
        // methods check before they use it.
        logonButton->object().setActive(false);
    }
}

void ZQSLogonLast::offerLeave() {
    // Leaving needs a scene to go back to. This is asked at creation and again at each opening,
    // since the scenes below may have changed in between.
    showButton(leaveButtonLabel, m_navigator->canDoBack());
}

void ZQSLogonLast::OnZQSceneOpen() {
    const auto* app = ZQApplication::app();
    offerLeave();
    const std::string date = app->lastDate().value_or("");
    // A missing date and an empty one are treated alike: both show the text for an unknown date.
    dateText->setText(date.empty() ? localizable("enter.last_unknown") : date);
    nickText->setText(app->lastNick());
    if (m_avatar) {
        // On the web no stored picture is asked for, so the avatar is always downloaded there.
        // Elsewhere the download is only the fallback when no picture is stored.
        const auto image = app->isWeb() ? nullptr : app->lastImage();
        if (image) {
            m_avatar->setImage(nullptr);
            m_avatar->setImage(image->m_image);
        } else {
            m_avatar->DownloadImageFromHttp(app->lastAvatar());
        }
    }
}

void ZQSLogonLast::OnZQSceneClose() {
    // The picture is held only while the scene is open; OnZQSceneOpen() sets it again.
    if (m_avatar) m_avatar->setImage(nullptr);
}

void ZQSLogonLast::engineUpdate() {
    // The key taps the button's object instead of calling the logon directly, so the press goes
    // through the button.
    if (engine::input().wentDown(engine::Key::Return)) engine::input().tap(logonButton->object());
}

void ZQSLogonLast::onLogonButtonPress() {
    const auto* app = ZQApplication::app();
    hideRotateButton();
    // The result tells whether a logon has started. If it has not, isLast() is asked again,
    // because the answer from creation may no longer hold, and without a known player the button
    // goes.
    const bool started = app->session()->logonLast(app->lastLogin(), app->lastPassword());
    stayWhile(started);
    // A session that is still busy will soon accept the known player, so the button stays for them.
    if (!started && !app->isLast()) logonButton->object().setActive(false);
}

void ZQSLogonLast::onLeaveButtonPress() {
    m_navigator->sceneBack(false);
}

void ZQSLogonLast::onRotateButtonPress() {
    // The client restarts in its new layout, and should come back to this scene.
    ZQSEnter::m_started = false;
    // The restart itself is left to the navigation bar; in a layout without one, only the flag
    // above is reset.
    if (auto* bar = m_layout->find<ZQVNavBarBase>()) bar->onRotateButtonPress();
}
