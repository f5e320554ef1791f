#pragma once
#include "core/Names.h"
#include "services/ZQHttp.h"

namespace ZQ::Common::Http {

/// An exchange that brings a picture; what cannot be decoded leaves the image empty.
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
