/*
 * Runs one device camera at a time behind a view and turns its picture into a square photo.
 * cameraShown() picks the first camera and opens it; after that the view has to call
 * cameraFrame(), which fetches the picture and notices a lost camera. webcamTexture and works_
 * hold the state that decides between live image and placeholder, and opening or losing a camera
 * clears the texture.
 */
#include "services/LiveCamera.h"

#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/Services.h"
#include "engine/World.h"
#include "services/ZQMedia.h"

using engine::Camera;

void LiveCamera::cameraShown() {
    again();
    currentCameraNumber = Camera::get().names().empty() ? -1 : 0;
    open();
}

void LiveCamera::cameraHidden() {
    if (currentCameraNumber >= 0) Camera::get().close();
    webcamTexture = nullptr;
}

void LiveCamera::open() {
    const auto names = Camera::get().names();
    // Without a camera, -1 becomes the largest size_t, so the bounds check below fails and names
    // isn't indexed.
    const auto number = static_cast<std::size_t>(currentCameraNumber);
    show(nullptr);
    // An avatar needs a smaller image, but many cameras would then choose a size that is too small.
    works(number < names.size() && Camera::get().open(names[number], 640, 480, 12));
}

void LiveCamera::works(bool works) {
    works_ = works;
    if (works) return setActive(m_nothing, false);
    setActive(m_nothing, !capturedImage || !capturedImage->object().active());  // a photo can still be sent
    Camera::get().close();
    show(nullptr);
}

void LiveCamera::cameraFrame() {
    if (currentCameraNumber < 0) return;
    if (Camera::get().lost()) return works(false);
    const engine::TexturePtr picture = Camera::get().picture();
    if (picture != webcamTexture) show(picture);
}

void LiveCamera::show(const engine::TexturePtr& picture) {
    // Must be read before webcamTexture is overwritten. It is true once per opening, as open()
    // resets the texture to null, so the ratio and the layout aren't renewed with later pictures.
    const bool first = picture && !webcamTexture;
    webcamTexture = picture;
    if (takePhotoButton) takePhotoButton->setInteractable(picture != nullptr);
    if (!cameraImage) return;
    cameraImage->setTexture(picture);
    // The outer remainder turns 360 back into 0: a rotation of 0 gives 0, one of 90 gives 270.
    cameraImage->transform().setAngles({0, 0, static_cast<float>((360 - Camera::get().rotation() % 360) % 360)});
    if (!first || !cameraFitter) return;
    cameraFitter->ratio = static_cast<float>(picture->width()) / static_cast<float>(picture->height());
    engine::world().layoutChanged(cameraFitter->object());
}

void LiveCamera::again() {
    setActive(capturedImage, false);
    setActive(cameraImage, true);
    setActive(againButton, false);
    setActive(acceptButton, false);
    setActive(takePhotoButton, true);
    setActive(changeCameraButton, Camera::get().names().size() > 1);
    setActive(m_nothing, !works_);
}

engine::Routine LiveCamera::ChangeCamera() {
    Camera::get().close();
    co_await engine::endOfFrame();
    const auto count = static_cast<int>(Camera::get().names().size());
    // With two cameras the index goes 0, 1, 0; from -1 it goes to 0 if a camera has appeared
    // since.
    currentCameraNumber = count ? (currentCameraNumber + 1) % count : -1;
    open();
}

engine::Routine LiveCamera::SaveScreenshot() {
    co_await engine::endOfFrame();
    // The camera may have been closed during the wait, and then there is no picture to keep.
    if (!webcamTexture) co_return;
    const engine::Bitmap& picture = webcamTexture->bitmap();
    auto photo = std::make_shared<engine::Texture>(ZQMedia::square(picture).turned(Camera::get().rotation() / 90));
    capturedSprite = engine::Sprite::make(std::move(photo), engine::Vec2(0));
    if (capturedImage) capturedImage->setOverrideSprite(capturedSprite);
    setActive(capturedImage, true);
    setActive(cameraImage, false);  // it is wider than the photo
    setActive(againButton, true);
    setActive(acceptButton, true);
    setActive(takePhotoButton, false);
    setActive(changeCameraButton, false);
}
