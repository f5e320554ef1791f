/*
 * Loads a picture from an address into a view and swaps between indicator, picture and
 * placeholder. DownloadImageFromHttp shows the indicator and starts the request; the answer comes
 * to onImageDownload and ends in the virtual setImage, which also removes the indicator. ZQVImage
 * overrides the steps at both ends to cut the picture to a square and to fade it in if it came
 * late. Two small components for clear images and fill amounts stand apart from this.
 */
#include "ui/ZQVImage.h"

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/World.h"
#include "services/ZQImage.h"
#include "ui/ZQVTweens.h"

static const auto loader =
    engine::Class<ZQVLoader>("ZQVLoader").base<ZQVObject>().optional("animator", &ZQVLoader::animator);
static const auto simple = engine::Class<ZQVSimpleImage>("ZQVSimpleImage")
                               .base<ZQVObject>()
                               .field("m_mainImage", &ZQVSimpleImage::m_mainImage)
                               .optional("m_loader", &ZQVSimpleImage::m_loader);
static const auto square = engine::Class<ZQVImage>("ZQVImage")
                               .base<ZQVSimpleImage>()
                               .optional("m_default", &ZQVImage::m_default)
                               .inSomeTemplate("m_BG", &ZQVImage::m_BG)
                               .inSomeTemplate("m_Ramka", &ZQVImage::m_Ramka);
static const auto base = engine::Class<ZQVImageBase>("ZQVImageBase").base<engine::Image>();
static const auto progress = engine::Class<ZQVProgerss>("ZQVProgerss").field("m_progress", &ZQVProgerss::m_progress);

bool ZQVSimpleImage::isPicture(const engine::TexturePtr& texture) {
    constexpr int tooSmall = 8;  // pixels; servers send such a small image if they have none
    return texture && texture->width() > tooSmall && texture->height() > tooSmall;
}

void ZQVSimpleImage::showIndicator() {
    if (m_loader) m_loader->show();
}

void ZQVSimpleImage::removeIndicator() {
    if (m_loader) m_loader->hide();
}

void ZQVSimpleImage::DownloadImageFromHttp(const std::string& url) {
    if (url.empty()) return setImage(nullptr);
    // m_image marks a download that is running or done. Only a failure or onRetire sets it back to
    // null, which lets a later call download again.
    if (m_image) return;
    // Comes before the request, so that even an answer within the call would find the indicator up
    // and take it down.
    showIndicator();
    m_image = std::make_shared<ZQImage>();
    m_image->create();
    const auto cb = zqCallback(this, &ZQVSimpleImage::onImageDownload);
    shared_ ? m_image->fromHttpShared(url, cb) : m_image->fromHttp(url, cb);
}

void ZQVSimpleImage::onImageDownload(ZQEvent& e) {
    auto* image = e.m_data.as<ZQImage>();
    if (e.isOk() && image && image->image()) return onImageDownloaded(*image);
    setImage(nullptr);
    m_image = nullptr;
}

void ZQVSimpleImage::onImageDownloaded(ZQImage& image) {
    setImage(image.image());
}

void ZQVSimpleImage::setImage(engine::TexturePtr texture) {
    const bool any = isPicture(texture);
    // An empty view is only hidden here; its earlier sprite stays assigned until the next picture
    // replaces it.
    engine::setActive(m_mainImage, any);
    if (any && m_mainImage) m_mainImage->setOverrideSprite(engine::Sprite::make(std::move(texture)));
    removeIndicator();
}

void ZQVSimpleImage::onRetire() {
    if (m_image) m_image->destroy();
    m_image = nullptr;
}

void ZQVImage::showIndicator() {
    ZQVSimpleImage::showIndicator();
    // Remembered for setImage, which compares it with the frame of the answer to decide on the
    // fade.
    awaitedSince_ = engine::world().frameNumber();
    engine::setActive(m_default, false);
    engine::setActive(m_mainImage, false);
}

void ZQVImage::setImage(engine::TexturePtr texture) {
    engine::SpritePtr sprite;
    if (isPicture(texture)) {
        // Rounds the shorter side down to an even number: 101 by 75 gives 74. As isPicture lets
        // only sides of 9 or more through, the result is at least 8.
        const int side = std::min(texture->width(), texture->height()) / 2 * 2;
        const engine::Rect corner{0, 0, static_cast<float>(side), static_cast<float>(side)};
        sprite = engine::Sprite::make(std::move(texture), corner, engine::Vec2(0));
    }
    if (m_mainImage) m_mainImage->setOverrideSprite(sprite);
    engine::setActive(m_mainImage, sprite != nullptr);
    engine::setActive(m_default, !sprite);
    removeIndicator();
    // An image that wasn't there at once fades in, since there may be many of them.
    const bool late = awaitedSince_ >= 0 && engine::world().frameNumber() > awaitedSince_;
    // Cleared once late is known, so that a texture set later without a request appears without a
    // fade. A request in frame 100 answered in frame 100 isn't late; one answered in frame 103 is.
    awaitedSince_ = -1;
    if (!sprite || !late || !m_mainImage) return;
    // The two calls belong together: the first goes to 0 with no duration, so that the second has
    // a clear image to start from.
    ZQVAlphaTween::Begin(m_mainImage->object(), 0, 0);
    ZQVAlphaTween::Begin(m_mainImage->object(), 0.25f, 1);
}

void ZQVImage::setBGVisible(bool visible) {
    engine::setActive(m_BG, visible);
}

void ZQVImage::setFrameAlpha(float alpha) {
    if (m_Ramka) m_Ramka->setAlpha(alpha);
}

void ZQVImage::onRetire() {
    // Takes the sprite off the view before the base class destroys the image that it came from.
    setImage(nullptr);
    ZQVSimpleImage::onRetire();
}

// Hides the image by its alpha while there is no sprite: 0.6 is kept in oldalpha, replaced by 0,
// and put back once a sprite is there. Should setAlpha lead here again, neither branch applies,
// because the alpha then already fits the sprite. Only values above 0 are stored here, so the way
// back doesn't end at 0.
void ZQVImageBase::changed() {
    Image::changed();
    const float alpha = color().a;
    if (!sprite() && alpha > 0) {
        oldalpha = alpha;
        setAlpha(0);
    } else if (sprite() && alpha == 0) {
        setAlpha(oldalpha);
    }
}

void ZQVProgerss::setProgress(float progress) {
    if (m_progress) m_progress->setFillAmount(progress);
}
