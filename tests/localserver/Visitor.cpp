/*
 * Plays a network client in the server's own thread, so nothing here may block: until() tries a
 * step, polls the server and tries again. Received bytes climb through four stores. readSome()
 * fills in_, readFrame() cuts WebSocket frames from it into messages_, readPack() joins messages
 * in stream_ up to a zero byte and splits the pack into elements_, and ask(), next() and pushed()
 * take elements from there. openSocket() has to come before send(), and enroll() supplies the keys
 * with which later packs are signed.
 */
#include "Visitor.h"

#include <fmt/format.h>
#include <openssl/pem.h>

using namespace localserver;

Visitor::Visitor(Server& server, bool secure, std::time_t now) : server_(server) {
    const std::string address = server.address();
    const std::string host = address.substr(address.rfind('/') + 1);
    if (secure) {
        tls_.reset(SSL_CTX_new(TLS_client_method()));
        const std::unique_ptr<BIO, decltype(&BIO_free_all)> pem(BIO_new_mem_buf(server.certificate().data(), -1),
                                                                BIO_free_all);
        const std::unique_ptr<X509, decltype(&X509_free)> certificate(
            PEM_read_bio_X509(pem.get(), nullptr, nullptr, nullptr), X509_free);
        // The store takes its own reference, so the certificate above may be freed at the end of
        // this block.
        X509_STORE_add_cert(SSL_CTX_get_cert_store(tls_.get()), certificate.get());
        SSL_CTX_set_verify(tls_.get(), SSL_VERIFY_PEER, nullptr);
        // Trust, verify mode and time have to be set before the connection is made from this
        // context, because the connection copies its settings then.
        X509_VERIFY_PARAM_set_time(SSL_CTX_get0_param(tls_.get()), now);
        line_.reset(BIO_new_ssl_connect(tls_.get()));
        BIO_set_conn_hostname(line_.get(), host.c_str());
    } else {
        line_.reset(BIO_new_connect(host.c_str()));
    }
    // Set before connecting: a blocking handshake would wait for a server that gets no turn to
    // answer.
    BIO_set_nbio(line_.get(), 1);
    until([this] { return BIO_do_connect(line_.get()) > 0; });
}

// Doesn't wait for time to pass. Gives up after a few thousand polls, when the server has nothing more to send.
bool Visitor::until(const std::function<bool()>& done) {
    for (int turn = 0; turn < 3000; ++turn) {
        if (done()) return true;
        server_.poll();
    }
    return false;
}

// True only if bytes came, so callers can loop until the line is dry. A failure that can't be
// retried counts as a close without a code, unless a close frame has already given one.
bool Visitor::readSome() {
    char bytes[16384];
    const int count = BIO_read(line_.get(), bytes, sizeof bytes);
    if (count > 0)
        in_.append(bytes, static_cast<std::size_t>(count));
    else if (!BIO_should_retry(line_.get()) && !closeCode)
        closeCode = -1;
    return count > 0;
}

void Visitor::write(const std::string& bytes) {
    std::size_t sent = 0;
    // The line may take only part of the bytes. `sent` remembers how far it got, and the next turn
    // offers the rest.
    until([&] {
        const int count = BIO_write(line_.get(), bytes.data() + sent, static_cast<int>(bytes.size() - sent));
        if (count > 0) sent += static_cast<std::size_t>(count);
        return sent == bytes.size();
    });
}

std::string Visitor::http(const std::string& method, const std::string& target, const std::string& body,
                          const std::string& headers) {
    // Extra headers have to bring their own line ends, since the blank line before the body
    // follows them directly.
    write(fmt::format("{} {} HTTP/1.1\r\nHost: {}\r\nContent-Length: {}\r\nX-Meps: {}\r\n{}\r\n{}", method, target,
                      server_.address().substr(7), body.size(), server_.options().marker, headers, body));
    in_.clear();
    // Stays beyond any size until the head is complete, so a partial head can't end the wait.
    std::size_t whole = std::string::npos;
    until([&] {
        while (readSome()) {
        }
        const auto end = in_.find("\r\n\r\n");
        if (end != std::string::npos) {
            const auto length = static_cast<std::size_t>(std::atoll(in_.c_str() + in_.find("Content-Length: ") + 16));
            // With the blank line at 100 and a length of 20 the answer is whole at 124 bytes. An
            // answer to HEAD states a length but has no body.
            whole = end + 4 + (method == "HEAD" ? 0 : length);
        }
        return in_.size() >= whole || closeCode;
    });
    return std::exchange(in_, {});
}

void Visitor::openSocket(const std::string& proxy) {
    write("GET /proxy/" + proxy +
          " HTTP/1.1\r\nHost: localhost\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
          "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nSec-WebSocket-Version: 13\r\n\r\n");
    until([this] {
        readSome();
        return in_.find("\r\n\r\n") != std::string::npos;
    });
    // Frames may have arrived together with the head, so what follows it is kept.
    in_.erase(0, in_.find("\r\n\r\n") + 4);
}

void Visitor::send(const std::string& elements, std::size_t length) {
    const std::string form = R"(<pack len="{}" seq="{}" hsh="{}" sgn="{}">{}</pack>)";
    const std::string zeros(8, '0');
    // The pack states its own length, so it is first built with zeros as wide as the real values:
    // eight digits each, sixteen for the signature. The closing zero byte isn't counted.
    const std::string blank = fmt::format(fmt::runtime(form), zeros, zeros, zeros, zeros + zeros, elements);
    if (!length) length = wire::unitsOf(blank);
    ++sequence_;
    // The signature covers the length as given, so a pack with a wrong length is still signed
    // consistently.
    const std::string pack =
        fmt::format(fmt::runtime(form), wire::digits8(length), wire::digits8(sequence_),
                    keys.hsh.empty() ? zeros : keys.hsh, wire::sign(length, sequence_, keys), elements) +
        '\0';
    // Below 126 the length fits into the second byte beside the mask bit: 100 gives 228. Otherwise
    // two bytes follow, high one first: 300 gives 1 and 44.
    const bool small = pack.size() < 126;
    std::string frame = small ? "\x82" : "\x82\xFE";
    if (small)
        frame += static_cast<char>(128 + pack.size());
    else
        frame.append({static_cast<char>(pack.size() >> 8), static_cast<char>(pack.size())});
    write(frame + std::string(4, '\0') + pack);  // masked with zeros
}

// Takes nothing from in_ until the whole frame is there, so it can be called again after more
// bytes.
bool Visitor::readFrame() {
    if (in_.size() < 2) return false;
    const auto byte = [this](std::size_t at) { return static_cast<unsigned char>(in_[at]); };
    std::size_t head = 2;
    std::size_t length = byte(1);
    const std::size_t extra = length == 126 ? 2 : length == 127 ? 8 : 0;
    if (in_.size() < head + extra) return false;
    if (extra) length = 0;
    for (std::size_t i = 0; i < extra; ++i) length = length << 8 | byte(head + i);
    head += extra;
    if (in_.size() < head + length) return false;
    const int kind = byte(0) & 15;
    const bool last = byte(0) & 128;
    const std::string content = in_.substr(head, length);
    in_.erase(0, head + length);
    if (kind == 8) {
        closeCode = static_cast<unsigned char>(content[0]) << 8 | static_cast<unsigned char>(content[1]);
    } else if (kind <= 2) {
        // Kinds 0 to 2 carry text or data. Fragments gather here until the last one; other kinds
        // are dropped.
        message_ += content;
        if (!last) return true;
        if (message_.find("\"/lobby/ping\"") == std::string::npos) messages_.push_back(message_);
        message_.clear();
    }
    return true;
}

std::string Visitor::message() {
    until([this] {
        while (readFrame()) {
        }
        // Reads only when nothing is queued. The `&& false` forces another turn, in which the new
        // bytes are cut into frames. Messages that came before a close are still handed out.
        return !messages_.empty() || closeCode || (readSome() && false);
    });
    if (messages_.empty()) return {};
    std::string message = std::move(messages_.front());
    messages_.pop_front();
    return message;
}

bool Visitor::readPack() {
    // A pack may span messages and a message may hold several packs. Whatever follows the first
    // zero byte stays for the next call.
    for (std::size_t end = stream_.find('\0'); end == std::string::npos; end = stream_.find('\0')) {
        const std::string more = message();
        if (more.empty()) return false;
        stream_ += more;
    }
    pugi::xml_document pack;
    const std::size_t end = stream_.find('\0');
    EXPECT_TRUE(pack.load_buffer(stream_.data(), end));
    EXPECT_EQ(pack.document_element().attribute("len").as_ullong(), end);
    stream_.erase(0, end + 1);
    for (const pugi::xml_node element : pack.document_element().children()) {
        // A node is just a handle into its document. Each element gets a document of its own
        // because `pack` ends with this call.
        elements_.push_back(std::make_shared<pugi::xml_document>());
        elements_.back()->append_copy(element);
    }
    return true;
}

pugi::xml_node Visitor::ask(const std::string& kind, const std::string& path, const std::string& data) {
    const int id = ++lastId;
    send(fmt::format(R"(<{0} id="{1}" path="{2}">{3}</{0}>)", kind, id, path, data));
    while (true) {
        for (auto element = elements_.begin(); element != elements_.end(); ++element) {
            const pugi::xml_node node = (*element)->document_element();
            if (std::string_view(node.name()).starts_with("msg") && node.attribute("id").as_int() == id) {
                // Keeps the document alive, so the returned node is valid until the next element
                // is taken.
                answer_ = *element;
                elements_.erase(element);
                return answer_->document_element();
            }
        }
        if (!readPack()) return {};
    }
}

pugi::xml_node Visitor::next() {
    if (elements_.empty() && !readPack()) return {};
    answer_ = elements_.front();
    elements_.pop_front();
    return answer_->document_element();
}

pugi::xml_node Visitor::pushed(const std::string& path) {
    // Elements with another path are thrown away on the way, answers included.
    while (const pugi::xml_node element = next())
        if (element.attribute("path").value() == path) return element;
    return {};
}

pugi::xml_node Visitor::enroll(const std::string& login) {
    const std::string who = fmt::format(
        R"(<session code="DEVICE" project="44"/><user login="{0}" password="secret" nick="{0}" action="logon_velmaro"/>)",
        wire::escape(login));
    pugi::xml_node ok = ask("cmd_ctr", "/session/user/register", who).child("ok");
    if (!ok) ok = ask("cmd_ctr", "/session/user/logon", who).child("ok");
    const pugi::xml_node session = ok.child("session");
    // If both attempts were refused, the missing nodes give empty keys and user 0.
    keys = {session.attribute("hsh").value(), session.attribute("sid").value(), session.attribute("key").value()};
    user = ok.child("user").attribute("id").as_int();
    return ok;
}
