#include "engine/CurlHandle.h"

#include <ifaddrs.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <sys/socket.h>

#include "engine/Http.h"
#include "engine/Log.h"
#include "engine/WeakRef.h"

namespace engine {
namespace {

std::shared_ptr<CURLM> newMulti() {
    return {curl_multi_init(), curl_multi_cleanup};
}

// Never destroyed, since static variables may hold requests that end later and still use it.
struct Shared {
    std::shared_ptr<CURLM> multi = newMulti();
    std::vector<CurlHandle*> links;
    std::vector<X509*> certificates;
};
Shared& shared() {
    static Shared& shared = *new Shared;
    return shared;
}

CURLcode addCertificates(CURL*, void* context, void*) {
    X509_STORE* store = SSL_CTX_get_cert_store(static_cast<SSL_CTX*>(context));
    for (X509* certificate : shared().certificates) X509_STORE_add_cert(store, certificate);
    return CURLE_OK;
}

/// Whether the desktop has a proxy, in the environment variables that libcurl reads.
bool hasProxy() {
    const auto names = {"http_proxy", "https_proxy", "HTTPS_PROXY", "all_proxy", "ALL_PROXY"};
    return std::any_of(names.begin(), names.end(), [](const char* name) {
        const char* proxy = std::getenv(name);
        return proxy && *proxy;
    });
}

/// Whether this machine has an IPv6 address that leads beyond itself and its neighbours; true if that can't be found
/// out.
bool hasIpv6Address() {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return true;
    bool any = false;
    for (const ifaddrs* one = all; one && !any; one = one->ifa_next) {
        if (!one->ifa_addr || one->ifa_addr->sa_family != AF_INET6) continue;
        const in6_addr& address = reinterpret_cast<const sockaddr_in6*>(one->ifa_addr)->sin6_addr;
        any = !IN6_IS_ADDR_LOOPBACK(&address) && !IN6_IS_ADDR_LINKLOCAL(&address);
    }
    freeifaddrs(all);
    return any;
}

}  // namespace

CurlHandle::CurlHandle(bool alone)
    : curl_(curl_easy_init()), url_(curl_url()), multi_(alone ? newMulti() : nullptr), alone_(alone) {
    shared().links.push_back(this);
    curl_easy_setopt(curl_, CURLOPT_PRIVATE, this);
    // Without it, ending a connection waits for the look-up of its name.
    curl_easy_setopt(curl_, CURLOPT_QUICK_EXIT, 1L);
    curl_easy_setopt(curl_, CURLOPT_TCP_KEEPALIVE, 1L);
    curl_easy_setopt(curl_, CURLOPT_MAXAGE_CONN, 30L);  // seconds; many routers forget an idle connection soon after
    curl_easy_setopt(curl_, CURLOPT_SOCKOPTFUNCTION, &CurlHandle::keepSocket);
    curl_easy_setopt(curl_, CURLOPT_SOCKOPTDATA, this);
    curl_easy_setopt(curl_, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl_, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl_, CURLOPT_SSL_CTX_FUNCTION, addCertificates);
    // libcurl keeps the system's certificates in memory if they come from a file alone. With their folder set as well,
    // it would read them all for each connection.
    if (curl_version_info(CURLVERSION_NOW)->cainfo) curl_easy_setopt(curl_, CURLOPT_CAPATH, nullptr);
}

CurlHandle::~CurlHandle() {
    std::erase(shared().links, this);
    curl_multi_remove_handle(multi_.get(), curl_);
    curl_easy_cleanup(curl_);
    curl_url_cleanup(url_);
}

bool CurlHandle::aim(const std::string& url, const std::string& proxy) {
    // Encodes blanks like the rest: newer versions of libcurl refuse them without CURLU_ALLOW_SPACE.
    if (url.find('\0') != std::string::npos ||
        curl_url_set(url_, CURLUPART_URL, url.c_str(), CURLU_URLENCODE | CURLU_ALLOW_SPACE) != CURLUE_OK)
        return false;
    const std::string scheme = part(CURLUPART_SCHEME), host = part(CURLUPART_HOST);
    if (scheme != "http" && scheme != "https") return false;
    curl_easy_setopt(curl_, CURLOPT_CURLU, url_);
    // Requests without a proxy of their own use the desktop's, except on the way to this machine itself.
    if (!proxy.empty())
        curl_easy_setopt(curl_, CURLOPT_PROXY, proxy.c_str());
    else if (host == "localhost" || host == "[::1]" || host.starts_with("127."))
        curl_easy_setopt(curl_, CURLOPT_PROXY, "");
    return true;
}

std::string CurlHandle::part(CURLUPart part, unsigned flags) const {
    char* text = nullptr;
    if (curl_url_get(url_, part, &text, flags) != CURLUE_OK) return {};
    const std::string copy(text);
    curl_free(text);
    return copy;
}

long CurlHandle::milliseconds(double seconds) {
    return static_cast<long>(std::ceil(seconds * 1000));
}

void CurlHandle::connect(double timeout) {
    // Some name servers don't answer questions for IPv6 addresses, and then the whole look-up fails. So a machine
    // without such an address of its own asks for IPv4 only. But a proxy, or a name without a dot, may be this machine
    // itself, which it can reach by IPv6.
    const bool any = part(CURLUPART_HOST).find('.') == std::string::npos || hasProxy() || hasIpv6Address();
    curl_easy_setopt(curl_, CURLOPT_IPRESOLVE, any ? CURL_IPRESOLVE_WHATEVER : CURL_IPRESOLVE_V4);
    if (!multi_) multi_ = shared().multi;
    connectTimeout_ = timeout;
    curl_easy_setopt(curl_, CURLOPT_CONNECTTIMEOUT_MS, milliseconds(timeout));
    curl_multi_add_handle(multi_.get(), curl_);
    asked_ = Clock::now();
}

int CurlHandle::keepSocket(void* self, curl_socket_t socket, curlsocktype) {
    static_cast<CurlHandle*>(self)->sockets_.push_back(socket);
    // Tunnels and badly set up routers silently lose larger packets. This size gets through wherever IPv6 does, and TCP
    // tells the server to keep to it, too.
    const int largest = 1220;
    setsockopt(socket, IPPROTO_TCP, TCP_MAXSEG, &largest, sizeof largest);
    return CURL_SOCKOPT_OK;
}

void CurlHandle::prolong() {
    if (result_ || connectTimeout_ <= 0 || reached_) return;
    reached_ = std::any_of(sockets_.begin(), sockets_.end(), [](curl_socket_t socket) {
        sockaddr_storage other{};
        socklen_t size = sizeof other;
        return getpeername(socket, reinterpret_cast<sockaddr*>(&other), &size) == 0;
    });
    if (!sockets_.empty() && !reached_) return;
    // When the look-up ends, libcurl divides the time that is left among the name's addresses. So until then the limit
    // grows with the time that has passed, unless the look-up itself takes too long.
    const double passed = std::chrono::duration<double>(Clock::now() - *asked_).count();
    const bool late = !reached_ && passed > connectTimeout_;
    curl_easy_setopt(curl_, CURLOPT_CONNECTTIMEOUT_MS, milliseconds(connectTimeout_ + (late ? 0 : passed)));
}

void CurlHandle::advance() {
    advance(multi_.get());
}

void CurlHandle::advance(CURLM* multi) {
    int running = 0, left = 0;
    curl_multi_perform(multi, &running);
    while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
        CurlHandle* link = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &link);
        link->result_ = message->data.result;
    }
}

void CurlHandle::moveAll() {
    if (shared().links.empty()) return;
    for (CurlHandle* link : shared().links) link->prolong();
    advance(shared().multi.get());
    const std::vector<WeakRef<CurlHandle>> links(shared().links.begin(), shared().links.end());
    for (const auto& link : links)
        if (link->multi_ && !link->alone_ && link->multi_ != shared().multi) link->advance();
    for (const auto& link : links)
        if (link) link->move();
}

void CurlHandle::distrust() {
    shared().multi = newMulti();
}

bool CurlHandle::waiting() const {
    // Some questions are never answered: then simulated time goes on after two seconds.
    return asked_ && Clock::now() - *asked_ < std::chrono::seconds(2);
}

bool CurlHandle::anyWaiting() {
    const auto& links = shared().links;
    return std::any_of(links.begin(), links.end(), [](const CurlHandle* link) { return link->waiting(); });
}

bool CurlHandle::trust(const std::string& certificateFile) {
    BIO* file = BIO_new_file(certificateFile.c_str(), "r");
    bool any = false;
    while (X509* certificate = file ? PEM_read_bio_X509(file, nullptr, nullptr, nullptr) : nullptr) {
        shared().certificates.push_back(certificate);
        any = true;
    }
    BIO_free(file);
    distrust();  // connections that are open still use the old certificates
    return any;
}

void Network::poll() {
    CurlHandle::moveAll();
}
void Network::distrust() {
    CurlHandle::distrust();
}
bool Network::waiting() {
    return CurlHandle::anyWaiting();
}
void Network::trust(std::string certificateFile) {
    if (!CurlHandle::trust(certificateFile)) logError("no certificate in {}", certificateFile);
}

void readHeader(std::string_view line, std::map<std::string, std::string>& headers) {
    const std::size_t colon = line.find(':');
    if (colon == std::string_view::npos) return;
    std::string& value = headers[lowerCase(line.substr(0, colon))];
    line.remove_prefix(colon + 1);
    const std::size_t first = line.find_first_not_of(" \t"), last = line.find_last_not_of(" \t\r\n");
    if (!value.empty()) value += ", ";
    if (first != std::string_view::npos && last != std::string_view::npos)
        value += line.substr(first, last + 1 - first);
}

}  // namespace engine
