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

/// Base of the views that show the device's camera: the live image, a button for the next camera, and a square photo
/// that can be taken again. The derived view reports when it is shown, and decides what happens to the photo.
class LiveCamera {
public:
    void cameraShown();
    void cameraHidden();
    /// Call it every frame.
    void cameraFrame();

    /// Goes back to the live image.
    void again();
    /// The view starts these with run().
    engine::Routine ChangeCamera();
    engine::Routine SaveScreenshot();

    engine::WeakRef<engine::TextureRect> cameraImage;
    engine::WeakRef<engine::AspectFitter> cameraFitter;
    engine::WeakRef<engine::Image> capturedImage;
    engine::WeakRef<engine::Button> takePhotoButton, againButton, closeButton, acceptButton, changeCameraButton;
    engine::TexturePtr webcamTexture;
    /// The index in the device's list of cameras; -1 if there is none.
    int currentCameraNumber = -1;
    engine::SpritePtr capturedSprite;
    /// Shown in place of the live image while no camera works.
    engine::WeakRef<engine::Object> m_nothing;

private:
    void open();
    void show(const engine::TexturePtr& picture);
    void works(bool works);
    bool works_ = false;
};
