#pragma once
#include "screens/EntryScene.h"

class ZQVSwitch;

namespace engine {
class Button;
class Text;
}  // namespace engine

/// Base of the ways in that need nothing typed, only the player's agreement.
class AgreedLogon : public EntryScene {
public:
    void onAgreeChange(bool agree);
    void onLogonButtonPress() { stayWhile(logon()); }

    engine::WeakRef<engine::Text> aboutText, logonButtonLabel, rulesButtonLabel, infoButtonLabel, agreeLabel;
    engine::WeakRef<ZQVSwitch> AgreeToggle;
    engine::WeakRef<engine::Button> logonButton;

protected:
    void begin(const char* caption, const char* about);
    virtual bool logon() = 0;
};

/// An account that belongs to this device.
class ZQSLogonQuick : public AgreedLogon {
public:
    void OnZQSceneCreate() override { begin("enter.titleLogonQuick", "enter.login_quick_about"); }

protected:
    bool logon() override;
};

/// The account of the platform's game service.
class ZQSLogonGooglePlay : public AgreedLogon {
public:
    void OnZQSceneCreate() override { begin("enter.titleLogonGame", "enter.login_game_about"); }

protected:
    bool logon() override;
};
class ZQSLogonGameCenter : public ZQSLogonGooglePlay {
public:
    void OnZQSceneCreate() override { begin("enter.titleLogonApple", "enter.login_game_about"); }
};
