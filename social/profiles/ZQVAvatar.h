#pragma once
#include "engine/Sprite.h"
#include "ui/ZQVImage.h"

namespace engine {
class Button;
}

/// The picture of a player, which can be a button.
class ZQVAvatar : public ZQVImage {
public:
    using OnButtonTouchDelegate = std::function<void()>;

    void onButtonTouch();
    void setButtonSprites(engine::SpritePtr normal, engine::SpritePtr highlighted, engine::SpritePtr pressed,
                          engine::SpritePtr disabled);
    void showButton(bool active);
    void onAwake() override;

    engine::WeakRef<engine::Button> m_button;
    engine::WeakRef<engine::Image> m_buttonImage;
    OnButtonTouchDelegate onAvatarButtonTouch;
};

/// Gives a button a sprite for each of its states, shown by `image`.
void setStateSprites(engine::Button& button, engine::Image& image, engine::SpritePtr normal,
                     engine::SpritePtr highlighted, engine::SpritePtr pressed, engine::SpritePtr disabled);
