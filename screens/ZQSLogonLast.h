#pragma once
#include "screens/EntryScene.h"

class ZQVAvatar;

namespace engine {
class Button;
class Text;
}  // namespace engine

/// Greets the last player of this device by name and picture: one press and they are in again.
class ZQSLogonLast : public EntryScene {
public:
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void OnZQSceneClose() override;
    void engineUpdate() override;
    void onLogonButtonPress();
    void onLeaveButtonPress();
    void onRotateButtonPress();

    engine::WeakRef<engine::Text> nickText, dateText, lastLabelHint, logonButtonLabel, leaveButtonLabel,
        rotateButtonLabel, infoButtonLabel;
    engine::WeakRef<engine::Button> logonButton;
    engine::WeakRef<engine::Object> AvatarPlace;
    engine::WeakRef<ZQVObject> AvatarPrefab;
    engine::WeakRef<ZQVAvatar> m_avatar;
    engine::WeakRef<engine::Text> versionLabel;

private:
    void offerLeave();
};
