#include "services/LiveCamera.h"

#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/Services.h"
#include "engine/World.h"
#include "services/ZQMedia.h"

using engine::Camera;

namespace {

constexpr int side = 256, rate = 12;

}  // namespace

void LiveCamera::cameraShown() {
    again();
    const bool any = !Camera::get().names().empty();
    currentCameraNumber = any ? 0 : -1;
    if (takePhotoButton) takePhotoButton->setInteractable(any);
    if (any && open()) fit();
}

void LiveCamera::cameraHidden() {
    if (currentCameraNumber >= 0) Camera::get().close();
    webcamTexture = nullptr;
}

bool LiveCamera::open() {
    const auto names = Camera::get().names();
    next_ = 0;
    const auto number = static_cast<std::size_t>(currentCameraNumber);
    return number < names.size() && Camera::get().open(names[number], side, side, rate);
}

void LiveCamera::cameraFrame() {
    const engine::Bitmap* picture = currentCameraNumber >= 0 ? Camera::get().picture() : nullptr;
    if (!picture || !cameraImage || engine::world().realTime() < next_) return;
    next_ = engine::world().realTime() + 1.0 / rate;
    const bool first = !webcamTexture;
    webcamTexture = std::make_shared<engine::Texture>(*picture);
    cameraImage->setTexture(webcamTexture);
    cameraImage->place().setAngles({0, 0, static_cast<float>((360 - Camera::get().rotation() % 360) % 360)});
    if (first) fit();
}

void LiveCamera::fit() {
    const engine::Bitmap* picture = Camera::get().picture();
    if (!cameraFitter || !picture || picture->height < 1) return;
    cameraFitter->ratio = static_cast<float>(picture->width) / static_cast<float>(picture->height);
    engine::world().layoutChanged(cameraFitter->object());
}

void LiveCamera::again() {
    activate(capturedImage, false);
    activate(againButton, false);
    activate(acceptButton, false);
    activate(takePhotoButton, true);
    activate(changeCameraButton, Camera::get().names().size() > 1);
}

engine::Routine LiveCamera::ChangeCamera() {
    Camera::get().close();
    co_await engine::endOfFrame();
    const auto count = static_cast<int>(Camera::get().names().size());
    currentCameraNumber = count ? (currentCameraNumber + 1) % count : -1;
    open();
    co_await engine::endOfFrame();
    fit();
}

engine::Routine LiveCamera::SaveScreenshot() {
    co_await engine::endOfFrame();
    const engine::Bitmap* picture = Camera::get().picture();
    if (!picture) co_return;
    auto photo = std::make_shared<engine::Texture>(ZQMedia::square(*picture).turned(Camera::get().rotation() / 90));
    capturedSprite = engine::Sprite::make(std::move(photo), engine::Vec2(0));
    if (capturedImage) capturedImage->setOverrideSprite(capturedSprite);
    activate(capturedImage, true);
    activate(againButton, true);
    activate(acceptButton, true);
    activate(takePhotoButton, false);
    activate(changeCameraButton, false);
}
