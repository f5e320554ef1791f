#include "services/ZQHttpImage.h"

#include "engine/Http.h"
#include "engine/Sprite.h"
#include "services/ZQImage.h"
#include "services/ZQMedia.h"

namespace ZQ::Common::Http {

void ZQHttpImage::onDestroy() {
    if (m_responseImage) m_responseImage->destroy();
    ZQHttp::onDestroy();
}

bool ZQHttpImage::queryImage(std::string url, std::optional<std::string> text, ZQCallbackPtr cb,
                             ZQCallbackPtr cbEvent) {
    m_requestStr = text;
    m_responseImage = nullptr;
    return query(std::move(url), std::move(text), std::move(cb), std::move(cbEvent));
}

void ZQHttpImage::clean() {
    ZQHttp::clean();
    m_requestStr.reset();
    m_responseImage = nullptr;
}

/// On a slow connection a page full of photos takes minutes. So an image has no time limit as long as something
/// arrives.
void ZQHttpImage::onRequest() {
    ZQHttp::onRequest();
    m_timeout = 0;
    m_httpRequest->idleTimeout = 15;
    m_httpRequest->atOnce = 4;
}

void ZQHttpImage::onResponseOk() {
    ZQHttp::onResponseOk();
    m_responseImage = std::make_shared<ZQImage>();
    // Other clients upload photos in any size, and there may be fifty of them on a screen. Large ones are made smaller.
    constexpr std::int64_t mostPixels = 64 << 20;
    auto bitmap = engine::Bitmap::decode({reinterpret_cast<const std::uint8_t*>(answer().data()), answer().size()},
                                         ZQMedia::longestSide, mostPixels);
    if (bitmap) m_responseImage->m_image = std::make_shared<engine::Texture>(*std::move(bitmap));
}

}  // namespace ZQ::Common::Http
