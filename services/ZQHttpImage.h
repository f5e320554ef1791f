#pragma once
#include "core/Names.h"
#include "services/ZQHttp.h"

namespace ZQ::Common::Http {

/// An HTTP exchange whose answer is an image. If it can't be decoded, responseImage() is an empty image.
class ZQHttpImage : public ZQHttp {
public:
    void onDestroy() override;
    bool queryImage(std::string url, std::optional<std::string> text, ZQCallbackPtr cb = nullptr,
                    ZQCallbackPtr cbEvent = nullptr);
    bool queryImage(std::string url, ZQCallbackPtr cb) {
        return queryImage(std::move(url), std::nullopt, std::move(cb));
    }
    const std::optional<std::string>& requestString() const { return m_requestStr; }
    const std::shared_ptr<ZQImage>& responseImage() const { return m_responseImage; }
    void clean() override;
    void onRequest() override;
    void onResponseOk() override;

    std::optional<std::string> m_requestStr;
    std::shared_ptr<ZQImage> m_responseImage;
};

}  // namespace ZQ::Common::Http

using ZQ::Common::Http::ZQHttpImage;
