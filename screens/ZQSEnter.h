#pragma once
#include "screens/EntryScene.h"
#include "ui/Waiting.h"

/// The first screen of a player who is not logged on, with the ways in that suit the platform. If the device knows its
/// last player, it goes on to ZQSLogonLast, once in a process.
class ZQSEnter : public EntryScene {
public:
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void onEventLast(ZQEvent& e);

    void onLastButtonPress() { go("ZQSLogonLast"); }
    void onLoginButtonPress() { go("ZQSLogon"); }
    void onSocialButtonPress() { go("ZQSLogonSocial"); }
    void onSocialFBButtonPress() { go("ZQSLogonSocialFB"); }
    void onSocialVKButtonPress() { go("ZQSLogonSocialVK"); }
    void onSocialOKButtonPress() { go("ZQSLogonSocialOK"); }
    void onRegisterButtonPress() { go("ZQSRegister"); }
    void onGameCenterButtonPress() { go("ZQSLogonGameCenter"); }
    void onGooglePlayButtonPress() { go("ZQSLogonGooglePlay"); }
    void onQuickButtonPress() { go("ZQSLogonQuick"); }

    bool m_isGameCenter = true;
    engine::WeakRef<engine::Object> GameCenterButton, GooglePlayButton, QuickButton, RegisterButton, LogonLastButton;
    engine::WeakRef<engine::Text> LoginLabel, SocialLabel, SocialVKLabel, SocialFBLabel, SocialOKLabel, RegisterLabel,
        QuickLabel, GameCenterLabel, GooglePlayLabel, LastLabel, InfoLabel, QuickHintLabel, RegisterHintLabel,
        versionLabel;
    static inline bool m_started = false;

private:
    void go(const char* scene);
    void waitForLast(bool wait);

    Waiting m_waiting{*this};
};
