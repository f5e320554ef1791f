#pragma once
#include <curl/curl.h>

#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Tracked.h"
#include "engine/Utf8.h"

namespace engine {

/// One connection of libcurl's, set up alike for requests and sockets: names, proxy, TLS and trusted certificates.
/// Network moves it in every frame. It follows real time, as servers do, whatever the client's clock says; an exchange
/// ends by either.
class CurlHandle : public Tracked {
public:
    /// Long-lived connections get a handle of their own (`alone`): shared ones are closed when they look idle.
    explicit CurlHandle(bool alone);
    ~CurlHandle() override;
    CurlHandle(const CurlHandle&) = delete;
    CurlHandle& operator=(const CurlHandle&) = delete;

    virtual void move() = 0;
    bool waiting() const;

    static void moveAll();
    static bool anyWaiting();
    /// A line has gone silent: connections that were kept open may lead nowhere, so new requests open new ones.
    /// When it is only that somebody didn't answer in time, it may be his own fault, and no line is `cut`.
    static void distrust(bool cut = true);
    static bool trust(const std::string& certificateFile);

protected:
    using Clock = std::chrono::steady_clock;

    /// False when the address is none that may be asked; only http and https are.
    bool aim(const std::string& url, const std::string& proxy);
    std::string part(CURLUPart part, unsigned flags = 0) const;
    /// Within so many seconds each answer on the way has to come, 0: within any: the look-up's, that of TCP, for which
    /// a name's addresses share them, and that of TLS. So a slow line has its time, while an address where nobody is
    /// fails early.
    void connect(double timeout);
    /// As before connect(), which may come again.
    void disconnect();
    static long milliseconds(double seconds);
    /// No line has gone silent since it was opened.
    bool isTrusted() const;
    /// A line was cut since it was asked.
    bool isCut() const;
    /// Moves a link that stands alone until it has its result.
    void advance();

    CURL* const curl_;
    CURLU* const url_;
    std::optional<CURLcode> result_;
    std::optional<Clock::time_point> asked_;  // something, and no answer yet

private:
    static void advance(CURLM* multi);
    static int keepSocket(void* self, curl_socket_t socket, curlsocktype purpose);
    /// libcurl itself counts the look-up, TCP and TLS together.
    void prolong();
    /// Holds the connections; those of requests share one, which they get as they begin.
    std::shared_ptr<CURLM> multi_;
    int cuts_ = 0;  // that came before it was asked
    const bool alone_;
    std::vector<curl_socket_t> sockets_;  // that were opened for it, one for each address of a name
    double connectTimeout_ = 0;
    bool reached_ = false;  // TCP has answered
};

/// Adds "Name: value" under its name in lower case; several of one name are joined by a comma.
void readHeader(std::string_view line, std::map<std::string, std::string>& headers);

}  // namespace engine
