#pragma once
#include "core/Names.h"
#include "engine/Image.h"
#include "ui/ZQVObject.h"

class ZQVTweenBase;

/// Shows that something is loading.
class ZQVLoader : public ZQVObject {
public:
    engine::WeakRef<ZQVTweenBase> animator;
};

/// An image from the web, uncut. It is downloaded once; an indicator is shown meanwhile.
class ZQVSimpleImage : public ZQVObject {
public:
    virtual void showIndicator();
    void removeIndicator();
    virtual void onImageDownloaded(ZQImage& image);
    /// Downloads one image in the view's life. Later calls do nothing, unless the download failed. An empty address
    /// empties the view.
    virtual void DownloadImageFromHttp(const std::string& url);
    /// Null, or an image of 8 pixels or less in either direction, leaves the view empty.
    virtual void setImage(engine::TexturePtr texture);
    void onRetire() override;

    engine::WeakRef<engine::Image> m_mainImage;
    engine::WeakRef<ZQVLoader> m_loader;
    std::shared_ptr<ZQImage> m_image;

protected:
    static bool isPicture(const engine::TexturePtr& texture);

    bool shared_ = false;  // whether the image is shared with other views that show it; nobody may change it then

private:
    void onImageDownload(ZQEvent& e);
};

/// An image from the web, cut to a square. Shows a placeholder while there is none.
class ZQVImage : public ZQVSimpleImage {
public:
    void showIndicator() override;
    void setImage(engine::TexturePtr texture) override;
    void setBGVisible(bool visible);
    void setFrameAlpha(float alpha);
    void onRetire() override;

    engine::WeakRef<engine::Image> m_default, m_BG, m_Ramka;

private:
    /// The frame in which the image was last requested; -1 if none is awaited.
    std::int64_t awaitedSince_ = -1;
};

/// An image that is clear while it has no sprite of its own.
class ZQVImageBase : public engine::Image {
public:
    float oldalpha = 1;

protected:
    void changed() override;
};

/// Shows the progress of something.
class ZQVProgerss : public engine::Component {
public:
    /// 0 to 1.
    void setProgress(float progress);

    engine::WeakRef<engine::Image> m_progress;
};
