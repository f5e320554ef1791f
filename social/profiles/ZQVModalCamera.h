#pragma once
#include "services/LiveCamera.h"
#include "ui/ZQVModal.h"

/// Takes a picture of the player with the device's camera. The result comes with the events of ZQMedia.
class ZQVModalCamera : public ZQVModal, public LiveCamera {
public:
    void onChangeCameraPress() { run(ChangeCamera()); }
    void onTakePhotoPress() { run(SaveScreenshot()); }
    void ButtonAgain() { again(); }
    void onAcceptButtonPress();
    void onCloseButtonPress();
    void onHardBackButtonPress() override { onCloseButtonPress(); }

protected:
    void engineEnabled() override { cameraShown(); }
    void engineDisabled() override { cameraHidden(); }
    void engineUpdate() override { cameraFrame(); }
};

/// Opens the device's gallery, waits meanwhile, and hands over the middle of the photo that was chosen there.
class ZQVModalGallary : public ZQVModal {
public:
    void open();
    /// Called with the file that the gallery names.
    void OnPhotoPick(const std::string& path);
    void onCloseButtonPress();
    void onHardBackButtonPress() override { onCloseButtonPress(); }

protected:
    void engineEnabled() override { callLater(&ZQVModalGallary::open, 0); }
    void engineDisabled() override;

private:
    void onPicked(const std::optional<std::string>& file);
};
