/*
 * Shows a player's picture that may carry a button, whose presses go to the callback that the
 * holder has set.
 */
#include "social/profiles/ZQVAvatar.h"

#include "engine/Button.h"
#include "engine/Class.h"

static const auto declaration = engine::Class<ZQVAvatar>("ZQVAvatar")
                                    .base<ZQVImage>()
                                    .inSomeTemplate("m_button", &ZQVAvatar::m_button)
                                    .inSomeTemplate("m_buttonImage", &ZQVAvatar::m_buttonImage)
                                    .operation("onButtonTouch", &ZQVAvatar::onButtonTouch);

void setStateSprites(engine::Button& button, engine::Image& image, engine::SpritePtr normal,
                     engine::SpritePtr highlighted, engine::SpritePtr pressed, engine::SpritePtr disabled) {
    image.setSprite(std::move(normal));
    // The button must point at the image that has just received the normal sprite, as its other
    // states are shown there too. The selected sprite is cleared below so that none set before
    // remains.
    button.target = &image;
    button.highlightedSprite = std::move(highlighted);
    button.pressedSprite = std::move(pressed);
    button.disabledSprite = std::move(disabled);
    button.selectedSprite = nullptr;
}

void ZQVAvatar::onAwake() {
    ZQVImage::onAwake();
    // The picture starts without an indicator; a holder that waits for a download turns it on with
    // showIndicator().
    removeIndicator();
}

void ZQVAvatar::onButtonTouch() {
    if (const auto touched = onAvatarButtonTouch) touched();  // a copy: it may set another
}

void ZQVAvatar::setButtonSprites(engine::SpritePtr normal, engine::SpritePtr highlighted, engine::SpritePtr pressed,
                                 engine::SpritePtr disabled) {
    // Some templates lack these parts. If either is missing, nothing is changed.
    if (m_button && m_buttonImage)
        setStateSprites(*m_button, *m_buttonImage, std::move(normal), std::move(highlighted), std::move(pressed),
                        std::move(disabled));
}

void ZQVAvatar::showButton(bool active) {
    if (m_button) m_button->object().setActive(active);
}
