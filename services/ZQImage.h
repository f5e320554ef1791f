#pragma once
#include "core/Names.h"
#include "core/ZQCallback.h"
#include "engine/Geometry.h"
#include "engine/Routine.h"

namespace engine {
class Texture;
}
namespace ZQ::Common::Http {
class ZQHttpImage;
}

namespace ZQ::Common {

/// An image that is loaded from a file, a resource or the web, turned, and uploaded to a photo script. Each transfer
/// calls its callback once, with an event whose data is this image; the error is 0 if it succeeded. Keep the object as
/// long as you need it: its transfers end with it.
class ZQImage : public ZQObject, public std::enable_shared_from_this<ZQImage> {
public:
    ZQImage();
    ~ZQImage() override;
    void onDestroy() override;
    static std::shared_ptr<ZQImage> imageEmpty();

    std::string eventImageUploaded() const;
    std::string eventImageDownloaded() const;
    std::string eventImageLoaded() const;
    std::string eventImageSaved() const;

    /// The id that the photo script gave the uploaded image.
    std::int32_t id() const { return m_id; }
    const std::string& url() const { return m_url; }
    /// Null while the image is empty.
    const std::shared_ptr<engine::Texture>& image() const { return m_image; }
    void imageSet(std::shared_ptr<engine::Texture> texture) { m_image = std::move(texture); }

    /// Decodes a PNG or JPEG. Anything else leaves the image empty.
    void fromByte(std::string_view bytes);
    void fromResource(std::string_view name);
    /// Ends a download that is still running, without calling its callback.
    void fromHttp(const std::string& url, ZQCallbackPtr cb);
    /// The same for an image that many views show and none changes: it is downloaded once, and kept while anybody holds
    /// it.
    void fromHttpShared(const std::string& url, ZQCallbackPtr cb);
    bool fromFile(const std::string& path, ZQCallbackPtr cb);
    /// Uploads the image. Returns false, and sends nothing, if it is empty or another upload runs. With `resize`, only
    /// the square in the middle is left of it.
    bool toHttp(const std::string& url, ZQCallbackPtr cb, bool resize);

    /// Turns the image clockwise by 90 degrees.
    void rotate() { m_image = rotateTexture(m_image); }
    static std::shared_ptr<engine::Texture> rotateTexture(const std::shared_ptr<engine::Texture>& texture);
    /// The same for raw pixels, whose rows count from below.
    static std::vector<std::uint32_t> rotateTextureGrid(const std::vector<std::uint32_t>& pixels, std::int32_t width,
                                                        std::int32_t height);
    /// Scales the image, a few rows per frame. Its shorter side gets the length from m_imgSize, multiplied for the kind
    /// of device. For a component to run.
    engine::Routine downscaleImage();

    /// 2 while an upload runs, else 0.
    std::int32_t m_state() const { return m_httpUpload ? 2 : 0; }

    engine::Vec2 m_imgSize{0};
    std::shared_ptr<engine::Texture> m_image;
    std::int32_t m_id = 0;
    std::string m_url;

private:
    class Shared;
    void notify(ZQCallbackPtr& pending, const std::string& event, std::int64_t error);
    void onDownload(ZQEvent& e);
    void onUpload(ZQEvent& e);

    ZQCallbackPtr m_cb, m_cbUpload;
    /// Created when they are first needed: the answer of a download contains a ZQImage too.
    std::shared_ptr<Http::ZQHttpImage> m_http;
    std::shared_ptr<ZQHttp> m_httpUpload;
};

}  // namespace ZQ::Common

using ZQ::Common::ZQImage;
