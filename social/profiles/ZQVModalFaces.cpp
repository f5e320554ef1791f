/*
 * Fills a dialog with a button for each resource listed under "faces" and hands the chosen picture
 * to ZQMedia. A clicked button looks for the dialog above it in the object tree and calls choose()
 * with the path that show() stored. Choosing a face, going to the gallery and closing all pass
 * through leave() before ZQMedia is called.
 */
#include "social/profiles/ZQVModalFaces.h"

#include "core/ZQError.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Input.h"
#include "engine/Resources.h"
#include "services/ZQMedia.h"
#include "ui/ZQVModalManager.h"

static const auto faces = engine::Class<ZQVModalFaces>("ZQVModalFaces")
                              .base<ZQVModal>()
                              .field("m_place", &ZQVModalFaces::m_place)
                              .field("m_button", &ZQVModalFaces::m_button)
                              .operation("onOtherPress", &ZQVModalFaces::onOtherPress)
                              .operation("onClosePress", &ZQVModalFaces::onClosePress);
static const auto faceButton = engine::Class<ZQVFaceButton>("ZQVFaceButton")
                                   .base<ZQVObject>()
                                   .field("m_image", &ZQVFaceButton::m_image)
                                   .operation("onClick", &ZQVFaceButton::onClick);

// A resource that can't be read is decoded as an empty string, so callers have one failure to test
// for: a null result.
static engine::TexturePtr pictureOf(const std::string& face, int side = 0) {
    return ZQMedia::decode(engine::resources::read(face).value_or(""), side);
}

void ZQVModalFaces::onAwake() {
    for (const std::string& face : engine::resources::list("faces"))
        if (auto* button = m_button->instantiate<ZQVFaceButton>(m_place)) button->show(face);
}

void ZQVModalFaces::choose(const std::string& face) {
    // Decoded anew from the resource, since the button's own picture was made for 256 pixels only.
    // If that fails, ZQMedia is closed with an error, so the failure is still reported.
    const auto picture = pictureOf(face);
    leave();
    picture ? ZQMedia::imageUploaded(picture) : ZQMedia::Close(ZQError::errorUnknown);
}

void ZQVModalFaces::onOtherPress() {
    leave();
    ZQMedia::PickImage(ZQMedia::longestSide);
}

void ZQVModalFaces::onClosePress() {
    leave();
    ZQMedia::Close();
}

/// Without the block, a player who goes on pressing would open what lies below.
void ZQVModalFaces::leave() {
    engine::input().blockAfterClose();
    ZQVModalManager::manager()->modalHide(this);
}

/// Loads the picture in a thread of its own. The button is small, so `side` pixels are enough for it.
void ZQVFaceButton::show(const std::string& face) {
    constexpr int side = 256;
    face_ = face;
    // The function copies the path and doesn't touch the button, so it can still run after the
    // button is gone. A picture that can't be decoded becomes an empty bitmap.
    const auto picture = std::make_shared<engine::Texture>(side, side, [face] {
        const auto read = pictureOf(face, side);
        return read ? read->bitmap() : engine::Bitmap();
    });
    picture->prepare();
    m_image->setSprite(engine::Sprite::make(picture));
}

void ZQVFaceButton::onClick() {
    if (auto* faces = object().findAbove<ZQVModalFaces>()) faces->choose(face_);
}
