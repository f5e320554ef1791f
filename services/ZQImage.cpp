/*
 * Loads, crops, turns, scales and uploads a picture held as a texture in m_image. Downloads and
 * file loads keep their callback in m_cb, uploads in m_cbUpload, and notify() empties the slot as
 * it reports the result. Downloads run through the image's own m_http, or through a Shared entry
 * that serves every image waiting for the same address. Uploads use a separate ZQHttp, which
 * exists only while one is running.
 */
#include "services/ZQImage.h"

#include "app/ZQApplication.h"
#include "core/Secrets.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Resources.h"
#include "engine/Sprite.h"
#include "services/ZQFile.h"
#include "services/ZQHttpImage.h"

namespace ZQ::Common {
namespace {

/// Wraps a file as a browser's form does: the server's scripts expect that.
std::string form(std::string_view file, std::string_view boundary) {
    // The boundary here must be the one that toHttp() names in the Content-Type header, or the
    // server can't find the parts.
    return fmt::format(
        "\r\n--{0}\r\nContent-Disposition: form-data; name=\"Filedata\"; filename=\"{1}.jpg\"\r\n"
        "Content-Type: image/jpeg\r\n\r\n{2}\r\n--{0}--\r\n",
        boundary, ZQCommon::getRndWord(16), file);
}

engine::Bitmap square(const engine::Bitmap& picture) {
    // The side is rounded down to an even number. A picture of 61 x 101 gives a side of 60,
    // `below` = 50 - 30 = 20, and a top row of 101 - 20 - 60 = 21.
    const int side = std::min(picture.width, picture.height) / 2 * 2;
    const int left = picture.width > picture.height ? picture.width / 2 - picture.height / 2 : 0;
    const int below = picture.width > picture.height ? 0 : picture.height / 2 - picture.width / 2;
    return picture.part(left, picture.height - below - side, side, side);
}

}  // namespace

ZQImage::ZQImage() = default;
ZQImage::~ZQImage() = default;

void ZQImage::onDestroy() {
    // clean() aborts the transfer and drops its callback, so it no longer reports to this image.
    if (m_http) m_http->clean();
    if (m_httpUpload) m_httpUpload->clean();
    m_image = nullptr;
    m_cb = m_cbUpload = nullptr;
    ZQObject::onDestroy();
}

std::shared_ptr<ZQImage> ZQImage::imageEmpty() {
    return std::make_shared<ZQImage>();
}

std::string ZQImage::eventImageUploaded() const {
    return fmt::format("/event/image/uploaded/{}", m_id);
}
std::string ZQImage::eventImageDownloaded() const {
    return fmt::format("/event/image/downloaded/{}", m_id);
}
std::string ZQImage::eventImageLoaded() const {
    return fmt::format("/event/image/loaded/{}", m_id);
}
std::string ZQImage::eventImageSaved() const {
    return fmt::format("/event/image/saved/{}", m_id);
}

void ZQImage::notify(ZQCallbackPtr& pending, const std::string& event, std::int64_t error) {
    // The callback may begin the next transfer, or release the image.
    const auto self = shared_from_this();
    // The slot is emptied before the call, so a transfer begun inside the callback can store its
    // own callback there without losing it. With an empty slot nothing is sent.
    if (const auto cb = std::exchange(pending, nullptr)) cb->execute(zqEvent(event, error, self, self));
}

void ZQImage::fromByte(std::string_view bytes) {
    auto picture = engine::Bitmap::decode({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    m_image = picture ? std::make_shared<engine::Texture>(*std::move(picture)) : nullptr;
}

void ZQImage::fromResource(std::string_view name) {
    fromByte(engine::resources::read(name).value_or(""));
}

void ZQImage::fromHttp(const std::string& url, ZQCallbackPtr cb) {
    if (m_destroy) return;
    if (!m_http) m_http = std::make_shared<ZQHttpImage>();
    m_http->clean();
    m_cb = std::move(cb);
    m_http->queryImage(url, zqCallback(this, &ZQImage::onDownload));
}

void ZQImage::onDownload(ZQEvent&) {
    const auto answer = m_http->responseImage();
    m_image = answer ? answer->image() : nullptr;
    // The texture is in m_image by now. Cleaning has to come before notify(), whose callback may
    // start another download on the same m_http that clean() would abort.
    m_http->clean();
    notify(m_cb, eventImageDownloaded(), m_image ? 0 : 1);
}

/// An image on the web, and the objects that wait for it.
class ZQImage::Shared : public ZQObject {
public:
    static Shared& at(const std::string& url) {
        // never destroyed, since objects of any lifetime use it
        static auto& all = *new std::map<std::string, Shared>;
        // A std::map doesn't move its elements, so this reference, and the `this` in the
        // download's callback, stay valid while other addresses are added.
        return all[url];
    }

    void give(const std::shared_ptr<ZQImage>& image, const std::string& url) {
        image->m_image = picture_.lock();
        // If some image still holds the picture, the callback runs before give() returns.
        if (image->m_image) return image->notify(image->m_cb, image->eventImageDownloaded(), 0);
        waiting_.emplace_back(image, image->m_cb);
        // Only the first one waiting starts a request; those that come while it runs just join the
        // list.
        if (waiting_.size() == 1) http_->queryImage(url, zqCallback(this, &Shared::onDownload));
    }

private:
    void onDownload(ZQEvent&) {
        const auto answer = http_->responseImage();
        const auto picture = answer ? answer->image() : nullptr;
        http_->clean();
        picture_ = picture;
        // The list is emptied before the callbacks run. If one of them asks for the same address
        // after a failure, it is the first in a new list and starts a new request.
        for (const auto& [waiting, cb] : std::exchange(waiting_, {})) {
            const auto image = waiting.lock();
            if (!image || image->m_cb != cb) continue;  // meanwhile it was asked for another image
            image->m_image = picture;
            image->notify(image->m_cb, image->eventImageDownloaded(), picture ? 0 : 1);
        }
    }

    // Weak, so the images that use the picture decide how long it lives. Once it has expired,
    // give() downloads it again.
    std::weak_ptr<engine::Texture> picture_;
    std::vector<std::pair<std::weak_ptr<ZQImage>, ZQCallbackPtr>> waiting_;
    std::shared_ptr<ZQHttpImage> http_ = std::make_shared<ZQHttpImage>();
};

void ZQImage::fromHttpShared(const std::string& url, ZQCallbackPtr cb) {
    if (m_destroy) return;
    m_cb = std::move(cb);
    Shared::at(url).give(shared_from_this(), url);
}

bool ZQImage::fromFile(const std::string& path, ZQCallbackPtr cb) {
    if (m_destroy) return false;
    m_cb = std::move(cb);
    ZQFileImage file;
    m_image = file.load(path) ? file.contentImage() : nullptr;
    // A file that can't be loaded is reported here as error 1, while the method still returns
    // true. The callback runs before that return.
    notify(m_cb, eventImageLoaded(), m_image ? 0 : 1);
    return true;
}

bool ZQImage::toHttp(const std::string& url, ZQCallbackPtr cb, bool resize) {
    logMsg(fmt::format("IMAGE STATE {}", m_state()));
    if (m_destroy || m_httpUpload || !m_image) return false;
    m_cbUpload = std::move(cb);
    // The cropped square replaces m_image itself, so the image stays cropped after the upload.
    if (resize) m_image = std::make_shared<engine::Texture>(square(m_image->bitmap()));
    constexpr const char* boundary = "L013BBYERYAYPSRISMGVUONLCFV";
    const auto png = m_image->bitmap().png();
    logMsg("Sending: " + secrets::hideAddress(url));
    m_httpUpload = std::make_shared<ZQHttp>();
    m_httpUpload->headerAdd("Content-Type", fmt::format("multipart/form-data; boundary={}", boundary));
    // On a slow connection a photo takes minutes: the time limit grows by what the upload takes at this speed.
    constexpr std::int64_t slowest = 8;  // bytes in a millisecond
    // Copied before m_timeout grows, so that the extra time doesn't apply to connecting. With the
    // default of 60000, a PNG of 2400000 bytes adds 300000 milliseconds: 360 seconds in all, but
    // still 60 to connect.
    m_httpUpload->m_timeoutConnect = m_httpUpload->m_timeout;
    m_httpUpload->m_timeout += static_cast<std::int64_t>(png.size()) / slowest;
    m_httpUpload->query(url, form({reinterpret_cast<const char*>(png.data()), png.size()}, boundary),
                        zqCallback(this, &ZQImage::onUpload));
    return true;
}

void ZQImage::onUpload(ZQEvent&) {
    // Emptied first, so m_state() is 0 again and the callback can start the next upload. The local
    // pointer keeps the exchange alive while its answer is read.
    const auto http = std::exchange(m_httpUpload, nullptr);
    const auto answer = zqDataFromString(http->response().value_or(""));
    logMsg("Request Finished! " + (answer ? "Data received: " + *http->response() : "Request failed!"));
    std::int64_t error = answer ? 0 : 1;
    if (answer && answer->isName("error")) {
        error = answer->attrInt("code");
        // A code of 0 would look like success to the callback, so it becomes 1.
        if (!error) error = 1;
    } else if (answer && answer->isName("ok")) {
        m_url = answer->attr("url").value_or("");
        // Must be set before notify(), since eventImageUploaded() puts the id into the event's
        // name.
        m_id = answer->attrInt("id");
    }
    notify(m_cbUpload, eventImageUploaded(), error);
}

std::shared_ptr<engine::Texture> ZQImage::rotateTexture(const std::shared_ptr<engine::Texture>& texture) {
    return texture ? std::make_shared<engine::Texture>(texture->bitmap().turned(1)) : nullptr;
}

std::vector<std::uint32_t> ZQImage::rotateTextureGrid(const std::vector<std::uint32_t>& pixels, std::int32_t width,
                                                      std::int32_t height) {
    std::vector<std::uint32_t> turned;
    turned.reserve(pixels.size());
    // Columns are read from right to left, each from the bottom up. With width 3 and height 2, the
    // pixels 1 2 3 4 5 6 become 3 6 2 5 1 4, now 2 wide and 3 high. at() throws if there are fewer
    // pixels than width * height.
    for (std::int32_t x = width - 1; x >= 0; --x)
        for (std::int32_t y = 0; y < height; ++y) turned.push_back(pixels.at(static_cast<std::size_t>(y * width + x)));
    return turned;
}

engine::Routine ZQImage::downscaleImage() {
    // Keeps the image alive while the routine waits between frames.
    const auto self = shared_from_this();
    if (!m_image) co_return;
    // No target size was set, so the image is reported as it is.
    if (m_imgSize.x <= 1 && m_imgSize.y <= 1) {
        notify(m_cb, eventImageDownloaded(), 0);
        co_return;
    }
    const auto* app = ZQApplication::app();
    // A size of 100 x 100 becomes 600 x 600 on an HD pad, and 200 x 200 on an SD device that is no
    // pad.
    m_imgSize *= (app->isPad() ? 2.f : 1.f) * (app->isHD() ? 3.f : app->isSD() ? 2.f : 1.f);
    // `from` refers to this texture's bitmap, so it must be held here even if m_image is replaced
    // between two frames.
    const auto texture = m_image;
    const engine::Bitmap& from = texture->bitmap();
    const float wide = static_cast<float>(from.width), high = static_cast<float>(from.height);
    engine::Vec2 size = glm::floor(m_imgSize);
    // An image of 400 x 200 with a size of 100 x 100 gets a width of 400 * 100 / 200 = 200, so it
    // becomes 200 x 100.
    if (wide > high)
        size.x = std::floor(wide * size.y / high);
    else
        size.y = std::floor(high * size.x / wide);
    engine::Bitmap to{std::max(1, static_cast<int>(size.x)), std::max(1, static_cast<int>(size.y)), {}};
    to.pixels.reserve(static_cast<std::size_t>(to.width) * static_cast<std::size_t>(to.height) * 4);
    constexpr int rows = 4;
    for (int y = 0; y < to.height; y += rows) {
        // Each frame scales one strip of the image.
        const int count = std::min(rows, to.height - y);
        // Each strip begins where the last one ended, so no source row is lost. From 100 rows to
        // 30, the first strip takes rows 0 to 12 and the next starts at 13. When enlarging, a
        // strip can come out with no rows, so at least one is taken.
        const int top = y * from.height / to.height, bottom = (y + count) * from.height / to.height;
        const engine::Bitmap strip = from.part(0, top, from.width, std::max(1, bottom - top)).scaled(to.width, count);
        to.pixels.insert(to.pixels.end(), strip.pixels.begin(), strip.pixels.end());
        const engine::Wait frame = engine::endOfFrame();
        co_await frame;
    }
    // Set only after the last strip, so until then m_image isn't a half-scaled picture.
    m_image = std::make_shared<engine::Texture>(std::move(to));
    notify(m_cb, eventImageDownloaded(), 0);
}

}  // namespace ZQ::Common
