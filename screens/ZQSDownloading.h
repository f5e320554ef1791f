#pragma once
#include <optional>

#include "ui/ZQVSceneBase.h"

class ZQVProgerss;

namespace engine {
class Text;
}

/// Shows how far the download of what the player wants to open is. The code that began the download closes this scene.
class ZQSDownloading : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;

    engine::WeakRef<engine::Text> errorText, percentText;
    engine::WeakRef<ZQVProgerss> m_progressLoading;
    engine::WeakRef<engine::Object> m_progressUnpacking;

protected:
    void engineUpdate() override;
    void showLoading(const std::string& percent);
};

/// The same scene for a client inside a web page, which does the loading itself.
class ZQSDownloadingWeb : public ZQSDownloading {
public:
    std::int64_t lastTime = 0;
    /// The percentage, set by the hosting page.
    std::optional<std::string> m_progress;

protected:
    void engineUpdate() override;
};
