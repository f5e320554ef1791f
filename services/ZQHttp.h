#pragma once
#include <map>

#include "core/ZQCallback.h"
#include "core/ZQObjectUpdate.h"

namespace engine {
class HttpRequest;
}

namespace ZQ::Common::Http {

/// An HTTP request and its answer, one at a time. The callback gets an event whose sender and data are this exchange.
/// Call clean() before using the exchange again.
class ZQHttp : public ZQObjectUpdate, public std::enable_shared_from_this<ZQHttp> {
public:
    static constexpr const char* eventCallback = "/event/http/callback";
    static constexpr const char* eventReqvSend = "/event/http/reqvsend";
    static constexpr const char* eventAnswReceive = "/event/http/answreceive";
    /// The value that the servers expect in the header "X-Meps" of every request.
    static inline std::string s_marker = "0x5A51";

    ZQHttp() = default;
    ~ZQHttp() override = default;
    void onDestroy() override;

    const std::string& url() const { return m_url; }
    const engine::Value& context() const { return m_context; }
    const std::optional<std::string>& request() const { return m_request; }
    const std::optional<std::string>& response() const { return m_response; }
    /// Request and answer are one object. responser() is null until the exchange has ended, with or without an answer.
    engine::HttpRequest* requester() const { return m_httpRequest.get(); }
    engine::HttpRequest* responser() const { return m_finished ? m_httpRequest.get() : nullptr; }

    void headerAdd(const std::string& name, std::string value) { m_headers[name] = std::move(value); }
    void headerAdd(const std::map<std::string, std::string>& headers);
    void headerDel(const std::string& name) { m_headers.erase(name); }
    void headerClear() { m_headers.clear(); }
    void headerAddStandart() { headerAdd("X-Meps", s_marker); }

    /// Sends a POST if there is a body, else a GET. Callbacks that aren't given stay as they were.
    bool query(std::string url, std::optional<std::string> body = {}, ZQCallbackPtr cb = nullptr,
               ZQCallbackPtr cbEvent = nullptr);
    bool query(std::string url, ZQCallbackPtr cb) { return query(std::move(url), std::nullopt, std::move(cb)); }
    bool query();
    virtual void cancel();
    virtual void clean();

    bool isTimeout(std::int64_t timeout, std::int64_t now) const;
    bool isTimeout(std::int64_t timeout) const;
    bool isTimeout() const { return m_timeout > 0 && isTimeout(m_timeout); }
    bool isFinish() const { return m_finished; }
    bool isError() const { return m_error != 0; }
    std::int32_t error() const { return m_error; }
    std::int32_t code() const { return m_code; }

    virtual void onRequest();
    /// Called if no answer came.
    virtual void onResponseVeryFail();
    /// Called if the answer's status is no success.
    virtual void onResponseFail();
    virtual void onResponseOk();

    std::string m_url;
    std::optional<std::string> m_request, m_response;
    bool m_finished = false, m_cache = false;
    /// Whether the request changes nothing on the server. It may then use a connection that is open already.
    bool m_question = false;
    std::int32_t m_error = 0, m_code = 0;
    std::int64_t m_timeSend = 0, m_timeRecv = 0;
    /// Milliseconds for the whole exchange, and for connecting. If the latter is 0, m_timeout holds for it too.
    std::int64_t m_timeout = 60000, m_timeoutConnect = 0;
    ZQCallbackPtr m_cb, m_cbEvent;
    /// For the owner's use.
    engine::Value m_context;
    std::map<std::string, std::string> m_headers;

protected:
    /// The body of the answer, whether it is a success or not. Empty if there is none.
    const std::string& answer() const;
    void logRequest(std::size_t length, std::string_view text = {}) const;
    void logResponse(const char* how, std::size_t length, std::string_view text = {}) const;

    std::shared_ptr<engine::HttpRequest> m_httpRequest;

private:
    void receive(engine::HttpRequest& request);
    void onReceive(ZQEvent& e);
};

}  // namespace ZQ::Common::Http

using ZQ::Common::Http::ZQHttp;
