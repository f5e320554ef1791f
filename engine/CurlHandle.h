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

/// Base of HTTP requests and WebSockets: a libcurl handle, with the same name look-up, proxy, TLS and trusted
/// certificates for both. Network::poll() calls move() in every frame. Time limits here follow real time, as servers
/// do, even while the client's clock is simulated. HttpRequest::timeout ends by whichever clock is first.
class CurlHandle : public Tracked {
public:
    /// `alone` is for long-lived connections, which get a libcurl "multi" handle of their own. In the shared one,
    /// connections are closed when they look idle.
    explicit CurlHandle(bool alone);
    ~CurlHandle() override;
    CurlHandle(const CurlHandle&) = delete;
    CurlHandle& operator=(const CurlHandle&) = delete;

    virtual void move() = 0;
    /// Whether something was asked in the last two seconds and is still unanswered.
    bool waiting() const;

    static void moveAll();
    static bool anyWaiting();
    /// Lets new requests open new connections, because those that were kept open may be dead.
    static void distrust();
    /// Also trusts the certificates in a PEM file. False if it has none.
    static bool trust(const std::string& certificateFile);

protected:
    using Clock = std::chrono::steady_clock;

    /// Sets the address, and the proxy unless it is empty. Returns false if the address is invalid or neither http nor
    /// https.
    bool aim(const std::string& url, const std::string& proxy);
    std::string part(CURLUPart part, unsigned flags = 0) const;
    /// Begins to connect. The name look-up, TCP and TLS have `timeout` seconds each to answer; all addresses of a name
    /// share those of TCP. So a slow connection has its time, while an address where nobody answers fails early. 0 sets
    /// no limit of ours.
    void connect(double timeout);
    static long milliseconds(double seconds);
    /// Lets libcurl work on this handle's connection, and sets result_ when there is one. A handle that is `alone` has
    /// to call it in move().
    void advance();

    CURL* const curl_;
    CURLU* const url_;
    std::optional<CURLcode> result_;
    std::optional<Clock::time_point> asked_;  // when it last asked something; none if that is answered

private:
    static void advance(CURLM* multi);
    static int keepSocket(void* self, curl_socket_t socket, curlsocktype purpose);
    /// Moves libcurl's time limit on. It counts the look-up, TCP and TLS together, while each has the whole timeout
    /// here.
    void prolong();
    /// The libcurl "multi" handle that holds the connection. Requests share one, which connect() gives them; null
    /// before.
    std::shared_ptr<CURLM> multi_;
    const bool alone_;
    // the sockets that libcurl has opened, one for each address of the name that it tries
    std::vector<curl_socket_t> sockets_;
    double connectTimeout_ = 0;
    bool reached_ = false;  // whether TCP has answered
};

/// Adds a line "Name: value" to the headers, under its name in lower case. Values of one name are joined by commas.
void readHeader(std::string_view line, std::map<std::string, std::string>& headers);

}  // namespace engine
