#include "services/ZQWebBridge.h"

#include "app/ZQVRoot.h"
#include "core/Secrets.h"
#include "engine/Class.h"
#include "engine/Http.h"
#include "engine/Platform.h"
#include "services/ZQMedia.h"

namespace ZQ::Common {

static const engine::Class<ZQWebBridge> declaration =
    engine::Class<ZQWebBridge>("ZQ::Common::ZQWebBridge").base<ZQVObject>();

void ZQWebBridge::onStart() {
    ZQVObject::onStart();
    create();
    if (s_webBridge) return;
    s_webBridge = this;
    logMsg("started ok");
}

void ZQWebBridge::onCreate() {
    ZQVObject::onCreate();
    logMsg("creating...");
    m_shutdownSession = m_shutdownNavigation = false;
    m_targetContext.clear();
    logMsg(!m_targetCreated ? "created failed" : m_guid.empty() ? "created ok - but guid is invalid" : "created ok");
}

void ZQWebBridge::engineUpdate() {
    if (!m_shutdownSession || !m_shutdownNavigation) return;
    m_shutdownSession = m_shutdownNavigation = false;
    if (auto* root = ZQVRoot::current()) root->onDestroyTouch();
}

ZQWebBridge::Answer ZQWebBridge::target(const char* key) const {
    const auto found = m_targetContext.find(key);
    return found == m_targetContext.end() ? Answer() : found->second;
}

ZQWebBridge::Answer ZQWebBridge::jsTargetShow(Text, Text, Text) {
    m_target.clear();
    logWrn("targetShow return guid=\"null\"");
    return {};
}

ZQWebBridge::Answer ZQWebBridge::jsTargetLoad() {
    logErr("callTargetLoad failed guid invalid");
    return {};
}

engine::Routine ZQWebBridge::LoadImage(std::string url) {
    logMsg("Load image " + secrets::hideAddress(url));
    const auto request = engine::HttpRequest::make("GET", url);
    request->send();
    const auto& answered = *request;
    co_await engine::finished(answered);
    const auto picture = request->ok() && request->status == 200 ? Media::ZQMedia::decode(request->answer) : nullptr;
    if (!picture) co_return;
    logMsg(fmt::format("Loaded  image  size: {}x{}", picture->width(), picture->height()));
    constexpr int smallest = 16;
    if (picture->width() < smallest) co_return;
    auto square = std::make_shared<engine::Texture>(Media::ZQMedia::square(picture->bitmap()));
    Media::ZQMedia::imageUploaded(engine::Sprite::make(std::move(square), engine::Vec2(0)));
}

void ZQWebBridge::test(const std::string& url) {
    engine::openAddress(url);
}

}  // namespace ZQ::Common
