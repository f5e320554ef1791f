#pragma once
#include "engine/Component.h"
#include "services/LiveCamera.h"

namespace ZQ::Common::Media {

/// The device's camera inside another view. An accepted photo is reported by ZQMedia's events.
class ZQVCameraPhone : public engine::Component, public LiveCamera {
public:
    static constexpr const char* cameraTakeEvent = "/event/user/camera/take";

    void onChangeCameraPress() { run(ChangeCamera()); }
    void onTakePhotoPress() { run(SaveScreenshot()); }
    void onAgainButtonPress() { again(); }
    void onAcceptButtonPress();
    void onCloseButtonPress();

protected:
    void engineEnabled() override { cameraShown(); }
    void engineDisabled() override { cameraHidden(); }
    void engineUpdate() override { cameraFrame(); }
};

}  // namespace ZQ::Common::Media
