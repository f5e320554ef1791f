/*
 * Runs two dialogs that obtain a picture, one from the live camera and one from the device's
 * gallery, and reports the outcome to ZQMedia. Either dialog is hidden first; then imageUploaded()
 * gets the picture, or Close() tells that there is none. The gallery dialog calls open() shortly
 * after it is enabled, gets the choice in onPicked(), and stays on screen if the photo can't be
 * used.
 */
#include "social/profiles/ZQVModalCamera.h"

#include <fstream>

#include "app/ZQApplication.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Layout.h"
#include "engine/Services.h"
#include "services/ZQMedia.h"
#include "ui/Errors.h"
#include "ui/ZQVModalManager.h"

static const auto camera = engine::Class<ZQVModalCamera>("ZQVModalCamera")
                               .base<ZQVModal>()
                               .field("m_nothing", &ZQVModalCamera::m_nothing)
                               .field("cameraImage", &ZQVModalCamera::cameraImage)
                               .field("cameraFitter", &ZQVModalCamera::cameraFitter)
                               .field("capturedImage", &ZQVModalCamera::capturedImage)
                               .field("takePhotoButton", &ZQVModalCamera::takePhotoButton)
                               .field("againButton", &ZQVModalCamera::againButton)
                               .field("closeButton", &ZQVModalCamera::closeButton)
                               .field("acceptButton", &ZQVModalCamera::acceptButton)
                               .field("changeCameraButton", &ZQVModalCamera::changeCameraButton)
                               .operation("onChangeCameraPress", &ZQVModalCamera::onChangeCameraPress)
                               .operation("onTakePhotoPress", &ZQVModalCamera::onTakePhotoPress)
                               .operation("ButtonAgain", &ZQVModalCamera::ButtonAgain)
                               .operation("onAcceptButtonPress", &ZQVModalCamera::onAcceptButtonPress)
                               .operation("onCloseButtonPress", &ZQVModalCamera::onCloseButtonPress);
static const auto gallery = engine::Class<ZQVModalGallary>("ZQVModalGallary")
                                .base<ZQVModal>()
                                .operation("open", &ZQVModalGallary::open)
                                .operation("OnPhotoPick", &ZQVModalGallary::OnPhotoPick)
                                .operation("onCloseButtonPress", &ZQVModalGallary::onCloseButtonPress);

void ZQVModalCamera::onAcceptButtonPress() {
    // The picture is held in a local, so handing it over doesn't depend on the dialog's field once
    // modalHide() has run.
    const auto photo = capturedSprite;
    ZQVModalManager::manager()->modalHide(this);
    if (photo) ZQMedia::imageUploaded(photo);
}

void ZQVModalCamera::onCloseButtonPress() {
    ZQVModalManager::manager()->modalHide(this);
    ZQMedia::Close();
}

void ZQVModalGallary::open() {
    ZQApplication::app()->sleepDisable();  // the player opens the gallery, and hasn't left the client
    engine::PhotoPicker& gallery = engine::PhotoPicker::get();
    // Connected before pick(), so that an answer that comes at once isn't missed.
    gallery.picked.connect(this, &ZQVModalGallary::onPicked);
    gallery.pick(localizable("camera.select"), "image/png");
}

// The counterpart of sleepDisable() in open(). It sits here and not in the button handlers, so
// that sleeping is allowed again whichever way the dialog goes away.
void ZQVModalGallary::engineDisabled() {
    if (auto* app = ZQApplication::app()) app->sleepEnable();
}

void ZQVModalGallary::onPicked(const std::optional<std::string>& file) {
    // The picker is shared, so each answer ends the connection that open() made; otherwise a
    // second open() would be added to the first. No file means that nothing was chosen, which
    // counts as closing.
    engine::PhotoPicker::get().picked.disconnect(this, &ZQVModalGallary::onPicked);
    file ? OnPhotoPick(*file) : onCloseButtonPress();
}

void ZQVModalGallary::OnPhotoPick(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    const auto photo = ZQMedia::decode(std::string(std::istreambuf_iterator<char>(file), {}), ZQMedia::longestSide);
    // Returns before modalHide(), so the dialog stays and ZQMedia hears nothing yet. Only the
    // width is tested: 15 pixels are refused, 16 are accepted.
    if (!photo || photo->width() < 16) return showError("camera.unreadable");  // the player can choose another one
    ZQVModalManager::manager()->modalHide(this);
    ZQMedia::imageUploaded(std::make_shared<engine::Texture>(ZQMedia::square(photo->bitmap())));
}

void ZQVModalGallary::onCloseButtonPress() {
    ZQVModalManager::manager()->modalHide(this);
    ZQMedia::Close();
}
