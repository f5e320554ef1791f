/*
 * Serves loopback connections, plain or TLS, from the test's own thread. Nothing moves unless
 * until() is running: each turn accepts at most one connection, then reads what has arrived for a
 * live peer, calls the handler and sends what the handler left in `out`. The same loop polls the
 * client's network, so both ends of a connection advance in turn. For that reason the sockets are
 * non-blocking, as one that waited would stop the client it waits for.
 */
#include "tests/support/TinyServer.h"

#include <arpa/inet.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <csignal>

namespace {

/// Makes a TLS context with a new self-signed certificate for 127.0.0.1, and writes the certificate to `file`.
SSL_CTX* selfSigned(const std::string& file) {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    // The field counts from zero, so 2 means X.509 version 3, which the extension below needs.
    X509_set_version(certificate, 2);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("tiny"), -1, -1, 0);
    X509_set_issuer_name(certificate, name);
    // Clients that check the host compare an IP address with this extension, not with the common
    // name.
    X509_EXTENSION* address = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1");
    X509_add_ext(certificate, address, -1);
    X509_EXTENSION_free(address);
    X509_sign(certificate, key, EVP_sha256());
    BIO* out = BIO_new_file(file.c_str(), "w");
    PEM_write_bio_X509(out, certificate);
    BIO_free(out);
    SSL_CTX* context = SSL_CTX_new(TLS_server_method());
    SSL_CTX_use_certificate(context, certificate);
    SSL_CTX_use_PrivateKey(context, key);
    // Partial writes let poll() erase what has gone out. The moving buffer is needed because `out`
    // may change its address before a write is repeated.
    SSL_CTX_set_mode(context, SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
    X509_free(certificate);
    EVP_PKEY_free(key);
    return context;
}

// The limit is real time, not engine::Clock, which tests can advance. A condition that holds at
// once returns true without a move.
bool inTime(const std::function<bool()>& condition, const std::function<void()>& move) {
    const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > limit) return false;
        move();
        engine::Network::poll();
    }
    return true;
}

}  // namespace

// "GET / HTTP/1.1" with no headers ends at 14, so 14 + 4 = 18 bytes are taken. A length found past
// the header's end belongs to the body and counts as 0. What follows the request stays in `in` for
// the next call.
std::string TinyServer::Peer::request() {
    const std::size_t end = in.find("\r\n\r\n");
    if (end == std::string::npos) return {};
    const std::size_t length = in.find("Content-Length: ");
    const std::size_t size = end + 4 + (length < end ? std::stoul(in.substr(length + 16)) : 0);
    if (in.size() < size) return {};
    std::string request = in.substr(0, size);
    in.erase(0, size);
    return request;
}

TinyServer::TinyServer(std::function<void(Peer&)> handler, const std::string& certificateFile)
    : handler_(std::move(handler)), socket_(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
    if (!certificateFile.empty()) tls_ = selfSigned(certificateFile);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(socket_, reinterpret_cast<sockaddr*>(&address), size);
    listen(socket_, 8);
    // The port was left 0 in bind(), so the system chose a free one, which is read back here.
    getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
    port_ = ntohs(address.sin_port);
}

TinyServer::~TinyServer() {
    for (Peer& peer : peers_) {
        SSL_free(peer.tls);
        close(peer.socket);
    }
    SSL_CTX_free(tls_);
    close(socket_);
}

std::string TinyServer::url(std::string_view scheme, std::string_view path) const {
    return fmt::format("{}://127.0.0.1:{}{}", scheme, port_, path);
}

void TinyServer::move(Peer& peer) {
    char buffer[65536];
    while (!peer.gone) {
        const auto size =
            peer.tls ? SSL_read(peer.tls, buffer, sizeof buffer) : recv(peer.socket, buffer, sizeof buffer, 0);
        if (size > 0) {
            peer.in.append(buffer, static_cast<std::size_t>(size));
            continue;
        }
        const int error = peer.tls ? SSL_get_error(peer.tls, static_cast<int>(size)) : 0;
        peer.gone = peer.tls ? error != SSL_ERROR_WANT_READ && error != SSL_ERROR_WANT_WRITE
                             : size == 0 || (errno != EAGAIN && errno != EWOULDBLOCK);
        break;
    }
    // Runs on each turn, even if nothing new came in or the peer has just hung up, so a handler
    // must expect an empty request().
    handler_(peer);
    if (!peer.out.empty()) {
        const auto size = peer.tls ? SSL_write(peer.tls, peer.out.data(), static_cast<int>(peer.out.size()))
                                   : send(peer.socket, peer.out.data(), peer.out.size(), MSG_NOSIGNAL);
        if (size > 0) peer.out.erase(0, static_cast<std::size_t>(size));
    }
    // `close` takes effect once `out` has drained, which may need several turns.
    if (peer.close && peer.out.empty()) peer.gone = true;
}

void TinyServer::poll() {
    const int socket = accept4(socket_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (socket >= 0) {
        ++accepted;
        Peer& peer = peers_.emplace_back();
        peer.socket = socket;
        if (tls_) {
            peer.tls = SSL_new(tls_);
            SSL_set_fd(peer.tls, socket);
            SSL_set_accept_state(peer.tls);
        }
    }
    // OpenSSL writes to clients that have gone, which raises SIGPIPE. It is ignored only here: one that the client
    // itself raises must end the program, so that the test fails.
    const auto before = signal(SIGPIPE, SIG_IGN);
    for (Peer& peer : peers_) {
        if (!peer.gone) move(peer);
        // The peer stays in the list with socket -1, so the connection is closed once and the
        // handler's references stay valid.
        if (peer.gone && peer.socket >= 0) close(std::exchange(peer.socket, -1));
    }
    signal(SIGPIPE, before);
}

bool TinyServer::until(const std::function<bool()>& condition) {
    return inTime(condition, [this] { poll(); });
}

bool networkUntil(const std::function<bool()>& condition) {
    return inTime(condition, [] {});
}
