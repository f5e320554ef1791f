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

/// A picture that is loaded from a file, a resource or the web, turned, and sent to a photo script. Who asks for
/// something that takes time is told once, by an event whose data is this image; its error is 0 when the picture is
/// there. The image lives as long as its holder keeps it, and its transfers end with it.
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

    /// What the photo script calls the picture it was sent.
    std::int32_t id() const { return m_id; }
    const std::string& url() const { return m_url; }
    /// None while the image is empty.
    const std::shared_ptr<engine::Texture>& image() const { return m_image; }
    void imageSet(std::shared_ptr<engine::Texture> texture) { m_image = std::move(texture); }

    /// PNG or JPEG; what is neither leaves the image empty.
    void fromByte(std::string_view bytes);
    void fromResource(std::string_view name);
    /// Ends a download that is still running, without a word.
    void fromHttp(const std::string& url, ZQCallbackPtr cb);
    /// The same for a picture that many show and nobody changes: it is loaded once, and kept while somebody has it.
    void fromHttpShared(const std::string& url, ZQCallbackPtr cb);
    bool fromFile(const std::string& path, ZQCallbackPtr cb);
    /// False, and nothing is sent, while another upload runs. With resize only the square in the middle is left.
    bool toHttp(const std::string& url, ZQCallbackPtr cb, bool resize);

    /// A quarter turn clockwise.
    void rotate() { m_image = rotateTexture(m_image); }
    static std::shared_ptr<engine::Texture> rotateTexture(const std::shared_ptr<engine::Texture>& texture);
    /// The same for bare pixels, whose rows count from below.
    static std::vector<std::uint32_t> rotateTextureGrid(const std::vector<std::uint32_t>& pixels, std::int32_t width,
                                                        std::int32_t height);
    /// Shrinks the picture to m_imgSize, a few rows a frame. Run by a component.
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
    /// Made when they are first needed: a download's answer is an image too.
    std::shared_ptr<Http::ZQHttpImage> m_http;
    std::shared_ptr<ZQHttp> m_httpUpload;
};

}  // namespace ZQ::Common

using ZQ::Common::ZQImage;
