#pragma once
#include "engine/Routine.h"
#include "engine/Sprite.h"
#include "engine/WeakRef.h"

namespace engine {
class AspectFitter;
class Button;
class Image;
class Object;
class TextureRect;
}  // namespace engine

/// What every view of the device's camera has: the live picture, a button to the next camera, and a square photo that
/// can be taken again. The view itself says when it is shown, and what becomes of the photo.
class LiveCamera {
public:
    void cameraShown();
    void cameraHidden();
    /// Every frame.
    void cameraFrame();

    /// Back to the live picture.
    void again();
    /// Run by the view.
    engine::Routine ChangeCamera();
    engine::Routine SaveScreenshot();

    engine::WeakRef<engine::TextureRect> cameraImage;
    engine::WeakRef<engine::AspectFitter> cameraFitter;
    engine::WeakRef<engine::Image> capturedImage;
    engine::WeakRef<engine::Button> takePhotoButton, againButton, closeButton, acceptButton, changeCameraButton;
    engine::TexturePtr webcamTexture;
    /// In the device's list; -1 while there is none.
    int currentCameraNumber = -1;
    engine::SpritePtr capturedSprite;
    /// In place of the picture while there is no camera.
    engine::WeakRef<engine::Object> m_nothing;

private:
    void open();
    void show(const engine::TexturePtr& picture);
    void works(bool works);
    bool works_ = false;
};
