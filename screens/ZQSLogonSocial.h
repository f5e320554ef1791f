#pragma once
#include <set>

#include "screens/EntryScene.h"

class ZQVSwitch;

namespace engine {
class Button;
class SocialNetwork;
class Text;
}  // namespace engine

/// Logs on through a social network. Its context may be a network's code: then it begins at once, and again after a
/// failure. A template with one network's button serves that network alone.
class ZQSLogonSocial : public EntryScene {
public:
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void OnZQSceneClose() override;
    void onAppWake() override;

    void onAgreeChange(bool agree);
    void onLogonButtonVKPress();
    void onLogonButtonFBPress();
    void onLogonButtonOKPress() {}
    void onLogonButtonRBPress() {}
    void onLogonButtonCommonPress(const std::string&) {}
    void onAuthVK(ZQEvent& e);
    void onAuthFB(ZQEvent& e);
    void onAuthOK(ZQEvent&) {}
    void onAuthRB(ZQEvent&) {}
    void onAuthCommon(ZQEvent&) {}

    engine::WeakRef<engine::Text> aboutText, selectText, rulesButtonLabel, infoButtonLabel, agreeLabel;
    engine::WeakRef<ZQVSwitch> AgreeToggle;
    engine::WeakRef<engine::Button> logonButtonVK, logonButtonFB, logonButtonOK, logonButtonRB;

private:
    void followContext();
    void agree();
    void waitForNetwork(const char* network);
    bool isFirst(const char* network);
    void stay(const engine::SocialNetwork& network);

    /// The networks that the player has pressed since they came here, or were last let in.
    std::set<std::string> asked_;
};
