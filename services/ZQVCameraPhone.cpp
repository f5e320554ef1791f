/*
 * Makes the camera view known to the engine by name and handles the two ways of leaving it.
 * Accepting and closing both end in ZQMedia::Close(), but only accepting hands over the photo.
 */
#include "services/ZQVCameraPhone.h"

#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "services/ZQMedia.h"

namespace ZQ::Common::Media {

// Built during static initialisation. Each string repeats a member's name by hand, so renaming a
// member does not change the name registered here.
static const engine::Class<ZQVCameraPhone> declaration =
    engine::Class<ZQVCameraPhone>("ZQ::Common::Media::ZQVCameraPhone")
        .field("cameraImage", &ZQVCameraPhone::cameraImage)
        .field("cameraFitter", &ZQVCameraPhone::cameraFitter)
        .field("capturedImage", &ZQVCameraPhone::capturedImage)
        .field("takePhotoButton", &ZQVCameraPhone::takePhotoButton)
        .field("againButton", &ZQVCameraPhone::againButton)
        .field("closeButton", &ZQVCameraPhone::closeButton)
        .field("acceptButton", &ZQVCameraPhone::acceptButton)
        .field("changeCameraButton", &ZQVCameraPhone::changeCameraButton)
        .optional("m_nothing", &ZQVCameraPhone::m_nothing)
        .operation("onChangeCameraPress", &ZQVCameraPhone::onChangeCameraPress)
        .operation("onTakePhotoPress", &ZQVCameraPhone::onTakePhotoPress)
        .operation("onAgainButtonPress", &ZQVCameraPhone::onAgainButtonPress)
        .operation("onAcceptButtonPress", &ZQVCameraPhone::onAcceptButtonPress)
        .operation("onCloseButtonPress", &ZQVCameraPhone::onCloseButtonPress);

void ZQVCameraPhone::onAcceptButtonPress() {
    // The photo is reported before the view is closed. Without a captured one, accepting just
    // closes.
    if (capturedSprite) ZQMedia::imageUploaded(capturedSprite);
    ZQMedia::Close();
}

void ZQVCameraPhone::onCloseButtonPress() {
    ZQMedia::Close();
}

}  // namespace ZQ::Common::Media
