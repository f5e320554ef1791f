/*
 * Runs one HTTP exchange at a time. query() builds an engine request from the stored address,
 * body, headers and time limits and sends it. When it ends, receive() hands it to onReceive()
 * through callbackDelay(), which sorts the result into one of three virtual hooks and then runs
 * m_cb. Subclasses read the answer in those hooks, so it is ready when the callback runs.
 */
#include "services/ZQHttp.h"

#include "core/Secrets.h"
#include "core/Utf16.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Http.h"

namespace ZQ::Common::Http {

void ZQHttp::onDestroy() {
    cancel();
    clean();
    ZQObjectUpdate::onDestroy();
}

void ZQHttp::headerAdd(const std::map<std::string, std::string>& headers) {
    for (const auto& [name, value] : headers) headerAdd(name, value);
}

bool ZQHttp::query(std::string url, std::optional<std::string> body, ZQCallbackPtr cb, ZQCallbackPtr cbEvent) {
    m_url = std::move(url);
    m_request = std::move(body);
    if (cb) m_cb = std::move(cb);
    if (cbEvent) m_cbEvent = std::move(cbEvent);
    return query();
}

bool ZQHttp::query() {
    m_finished = false;
    m_timeSend = ZQCommon::now();
    m_timeRecv = 0;
    m_error = m_code = 0;
    m_response.reset();
    m_httpRequest = engine::HttpRequest::make(m_request ? "POST" : "GET", m_url);
    headerAddStandart();
    auto headers = m_headers;
    // emplace() doesn't replace an existing entry, so a Content-Type set with headerAdd() wins
    // over these defaults.
    headers.emplace("Content-Type", m_request ? "text/xml" : "application/x-www-form-urlencoded");
    m_httpRequest->headers.assign(headers.begin(), headers.end());
    m_httpRequest->body = m_request.value_or("");
    m_httpRequest->question = m_question;
    // The hook must run after the request is filled in and before the time limits are read: an
    // override may change m_timeout or set fields of m_httpRequest, as ZQHttpImage does.
    onRequest();
    // The division drops fractions of a second: 1500 becomes 1, and 999 becomes 0.
    const auto seconds = [](std::int64_t milliseconds) { return static_cast<double>(milliseconds / 1000); };
    m_httpRequest->timeout = m_timeout > 0 ? seconds(m_timeout) : 0;
    // With m_timeout at 60000 and m_timeoutConnect at 0, connecting may take 60 seconds. If both
    // are 0, it gets 15.
    m_httpRequest->connectTimeout = m_timeoutConnect > 0 ? seconds(m_timeoutConnect)
                                    : m_timeout > 0      ? seconds(m_timeout)
                                                         : 15;
    m_httpRequest->send(this, &ZQHttp::receive);
    return true;
}

void ZQHttp::receive(engine::HttpRequest& request) {
    // The event carries the request itself, so that onReceive() can tell whether it is still the
    // current one.
    callbackDelay(&ZQHttp::onReceive, zqEvent(eventCallback, 0, this, this, request.shared_from_this()));
}

void ZQHttp::onReceive(ZQEvent& e) {
    // Since then the exchange may have been cancelled and used for another request.
    if (!m_httpRequest || e.m_info.as<engine::HttpRequest>() != m_httpRequest.get()) return;
    const auto self = weak_from_this().lock();  // the handler may release this object
    m_timeRecv = ZQCommon::now();
    m_finished = true;
    const bool answered = m_httpRequest->ok();
    m_code = answered ? m_httpRequest->status : 0;
    m_error = m_code >= 200 && m_code < 300 ? 0 : 1;
    if (!answered) {
        onResponseVeryFail();
    } else if (m_error) {
        onResponseFail();
    } else {
        m_response = m_httpRequest->answer;
        onResponseOk();
    }
    // m_error is read after the hook, so an override of onResponseOk() can still turn a 200 into
    // an error. The copy keeps the callback alive if its handler calls clean().
    if (const auto cb = m_cb) cb->execute(zqEvent(eventAnswReceive, m_error, this, this));
}

void ZQHttp::cancel() {
    if (m_httpRequest) m_httpRequest->abort();
    m_httpRequest = nullptr;
    // The headers go too, so add them after cancel() or clean() and before query().
    m_headers.clear();
    m_timeSend = m_timeRecv = 0;
}

void ZQHttp::clean() {
    cancel();
    m_error = m_code = 0;
    m_request.reset();
    m_response.reset();
    m_finished = m_question = false;
    m_timeoutConnect = 0;
    m_cb = m_cbEvent = nullptr;
    m_context = {};
}

bool ZQHttp::isTimeout(std::int64_t timeout, std::int64_t now) const {
    // A request sent at 1000 with a limit of 500 is late from 1500 on, until onReceive() sets
    // m_timeRecv.
    return m_timeSend > 0 && m_timeRecv == 0 && now - m_timeSend >= timeout;
}

bool ZQHttp::isTimeout(std::int64_t timeout) const {
    return isTimeout(timeout, ZQCommon::now());
}

const std::string& ZQHttp::answer() const {
    static const std::string none;
    return m_httpRequest ? m_httpRequest->answer : none;
}

void ZQHttp::logRequest(std::size_t length, std::string_view text) const {
    constexpr std::size_t longest = 8192;
    logMsg(fmt::format("Request: '{}' {} bytes{}{}", m_url.empty() ? "unknown url" : secrets::hideAddress(m_url),
                       length, text.empty() ? "" : "\n", utf16::first(text, longest)));
}

void ZQHttp::logResponse(const char* how, std::size_t length, std::string_view text) const {
    logMsg(fmt::format("Response: '{}' finished with {}. Status {}, {} bytes{}{}",
                       m_url.empty() ? "unknown url" : secrets::hideAddress(m_url), how, m_code, length,
                       text.empty() ? "" : "\n", text));
}

void ZQHttp::onRequest() {
    logRequest(m_request ? m_request->size() : 0);
}

void ZQHttp::onResponseVeryFail() {
    logResponse("very fail (no response or request)", 0);
}

void ZQHttp::onResponseFail() {
    logResponse("failed", answer().size());
}

void ZQHttp::onResponseOk() {
    logResponse("ok", answer().size());
}

}  // namespace ZQ::Common::Http
