#include "session/ZQHttpPack.h"

#include "core/ZQData.h"
#include "core/ZQEvent.h"

namespace ZQ::Modules::Session {

bool ZQHttpPack::queryPack(std::string url, ZQSessionPackPtr pack, ZQCallbackPtr cb) {
    m_pack = std::move(pack);
    std::map<std::string, std::string> headers;
    std::string body;
    if (!m_pack || !m_pack->toHttp(headers, body)) return false;
    m_headers = std::move(headers);
    return query(std::move(url), std::move(body), std::move(cb));
}

void ZQHttpPack::clean() {
    ZQHttp::clean();
    m_pack = nullptr;
}

void ZQHttpPack::onResponseVeryFail() {
    ZQHttp::onResponseVeryFail();
    m_pack->request()->error(m_error);
    finish();
}

void ZQHttpPack::onResponseFail() {
    ZQHttp::onResponseFail();
    m_pack->request()->error(m_error);
    finish();
}

void ZQHttpPack::onResponseOk() {
    ZQHttp::onResponseOk();
    const auto request = m_pack->request();
    request->msgSet(zqDataFromString(answer()));
    m_error = request->error();
    finish();
}

void ZQHttpPack::finish() {
    const auto request = m_pack->request();
    if (const auto cb = std::exchange(m_cb, nullptr))
        cb->execute(zqEvent(eventAnswReceive, request->error(), this, request));
}

}  // namespace ZQ::Modules::Session
