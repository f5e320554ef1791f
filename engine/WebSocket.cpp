/*
 * Runs the client's side of a WebSocket: curl makes the connection and carries the bytes, wslay
 * packs and unpacks the frames. Each move() goes as far as it can without waiting, from connecting
 * over the HTTP handshake to the exchange of messages. What is to be sent gathers in `outgoing`,
 * and flush() passes it on. A WebSocket owns its Connection until that fails or either side closes
 * it; after close() an open one lives on in leaving() until the server has answered or the time is
 * up. Listeners may close or destroy the WebSocket, so little may be touched after they were
 * called.
 */
#include "engine/WebSocket.h"

#include <openssl/evp.h>
#include <openssl/rand.h>
#include <openssl/sha.h>
#include <wslay/wslay.h>

#include "engine/CurlHandle.h"
#include "engine/WeakRef.h"

namespace engine {
namespace {

constexpr std::size_t largestMessage = 16 << 20, largestBacklog = 16 << 20, largestHandshake = 16 << 10;
constexpr std::size_t readInOneFrame = 4 << 20;
constexpr int unansweredPings = 4;
constexpr double goodbye = 2;  // seconds that a closed connection stays for the other side's answer

std::string base64(const unsigned char* data, int size) {
    // Four characters for every three bytes begun, and one more for the zero that
    // EVP_EncodeBlock() writes behind them: 16 bytes make 24 characters in a buffer of 25. The
    // resize then cuts the zero off.
    std::string text(static_cast<std::size_t>((size + 2) / 3 * 4) + 1, '\0');
    text.resize(static_cast<std::size_t>(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), data, size)));
    return text;
}

std::string acceptFor(const std::string& key) {
    // The fixed text comes from the WebSocket standard. A server that returns the hash of the key
    // with it shows that it understood the request.
    const std::string text = key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    unsigned char digest[SHA_DIGEST_LENGTH];
    SHA1(reinterpret_cast<const unsigned char*>(text.data()), text.size(), digest);
    return base64(digest, sizeof digest);
}

}  // namespace

struct WebSocket::Connection : CurlHandle {
    enum class Phase { Connecting, Handshake, Open };
    struct Message {
        std::string data;
        bool binary;
    };

    Connection(WebSocket& socket, const std::string& url) : CurlHandle(true), socket(&socket) {
        // Only the first two letters are replaced, so "ws" becomes "http" and "wss" becomes
        // "https".
        if (!aim(url.starts_with("ws") ? "http" + url.substr(2) : url, socket.proxy)) {
            // The error waits for the next move(). The listener can't be told from here, because
            // open() has not stored this connection yet.
            result_ = CURLE_URL_MALFORMAT;
            return;
        }
        // curl stops once the connection stands, and leaves all further bytes to curl_easy_send()
        // and curl_easy_recv().
        curl_easy_setopt(curl_, CURLOPT_CONNECT_ONLY, 1L);
        curl_easy_setopt(curl_, CURLOPT_HTTPPROXYTUNNEL, 1L);
        // The upgrade by header exists in HTTP/1.1 but not in HTTP/2, so curl must not agree on
        // the latter.
        curl_easy_setopt(curl_, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
        curl_easy_setopt(curl_, CURLOPT_TCP_NODELAY, socket.noDelay ? 1L : 0L);
        connect(socket.connectTimeout);
    }
    ~Connection() override { wslay_event_context_free(frames); }

    static Clock::duration span(double seconds) {
        return std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(seconds));
    }
    void setDeadline(double seconds) {
        // Zero or less sets no new deadline and leaves an earlier one as it is.
        if (seconds > 0) deadline = Clock::now() + span(seconds);
    }

    // shakeHands(), exchange() and leave() may end the connection and destroy this object: then `self` is null.
    void move() override {
        const WeakRef<Connection> self(this);
        // The phases are tested one after another, not as alternatives, so a single call may pass
        // through several of them.
        if (phase == Phase::Connecting) {
            if (!result_) advance();
            if (result_ && *result_ != CURLE_OK) return fail(curl_easy_strerror(*result_));
            if (result_) greet();
        }
        if (phase == Phase::Handshake) shakeHands();
        if (self && phase == Phase::Open) socket ? exchange() : leave();
        if (self && deadline && Clock::now() >= *deadline) socket ? fail("no answer in time") : forget();
    }

    void greet() {
        // The handshake gets the whole timeout again, however long connecting took.
        setDeadline(socket->connectTimeout);
        unsigned char random[16];
        RAND_bytes(random, sizeof random);
        const std::string key = base64(random, sizeof random);
        accept = acceptFor(key);
        const std::string port = part(CURLUPART_PORT, CURLU_NO_DEFAULT_PORT), query = part(CURLUPART_QUERY);
        outgoing = fmt::format(
            "GET {}{}{} HTTP/1.1\r\nHost: {}{}{}\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
            "Sec-WebSocket-Key: {}\r\nSec-WebSocket-Version: 13\r\n\r\n",
            part(CURLUPART_PATH), query.empty() ? "" : "?", query, part(CURLUPART_HOST), port.empty() ? "" : ":", port,
            key);
        phase = Phase::Handshake;
    }

    void shakeHands() {
        flush();
        std::size_t end = std::string::npos;
        char buffer[2048];
        while ((end = incoming.find("\r\n\r\n")) == std::string::npos) {
            const std::size_t size = read(buffer, sizeof buffer);
            if (cut) return fail("cut during the handshake");
            // Tested before the new bytes are added, so `incoming` can exceed the limit by at most
            // one buffer.
            if (incoming.size() > largestHandshake) return fail("the handshake has no end");
            if (!size) return;
            incoming.append(buffer, size);
        }
        std::map<std::string, std::string> headers;
        // Keeps the line end of the last header, so that the search in the loop below finds one
        // for each line.
        const std::string answer = incoming.substr(0, end + 2);
        // What stays in `incoming` are the first frames, if the server sent them at once; take()
        // hands them to wslay.
        incoming.erase(0, end + 4);
        const std::string status = answer.substr(0, answer.find('\r'));
        for (std::size_t line = status.size() + 2, next; line < answer.size(); line = next + 2) {
            next = answer.find("\r\n", line);
            readHeader(std::string_view(answer).substr(line, next - line), headers);
        }
        // With the space added, an answer without a reason, "HTTP/1.1 101", passes as well, while
        // a status such as 1010 does not.
        if (!(status + " ").starts_with("HTTP/1.1 101 ")) return fail("refused: " + status);
        // The request offers no extensions and no protocols, so an answer that names one is
        // refused. Connection may be a list, such as "keep-alive, Upgrade", and is therefore
        // searched.
        if (lowerCase(headers["upgrade"]) != "websocket" ||
            lowerCase(headers["connection"]).find("upgrade") == std::string::npos ||
            headers["sec-websocket-accept"] != accept || !headers["sec-websocket-extensions"].empty() ||
            !headers["sec-websocket-protocol"].empty())
            return fail("not a WebSocket's answer");
        open();
    }

    void open() {
        wslay_event_callbacks callbacks{};
        callbacks.recv_callback = [](wslay_event_context_ptr context, std::uint8_t* buffer, std::size_t size, int,
                                     void* self) {
            return static_cast<Connection*>(self)->take(context, buffer, size);
        };
        callbacks.send_callback = [](wslay_event_context_ptr, const std::uint8_t* data, std::size_t size, int,
                                     void* self) {
            static_cast<Connection*>(self)->outgoing.append(reinterpret_cast<const char*>(data), size);
            // Takes everything, so wslay keeps no backlog of its own and send() can judge it by
            // `outgoing`.
            return static_cast<ssize_t>(size);
        };
        // The standard demands that a client masks each frame with fresh random bytes.
        callbacks.genmask_callback = [](wslay_event_context_ptr, std::uint8_t* mask, std::size_t size, void*) {
            return RAND_bytes(mask, static_cast<int>(size)) == 1 ? 0 : -1;
        };
        callbacks.on_msg_recv_callback = [](wslay_event_context_ptr, const wslay_event_on_msg_recv_arg* message,
                                            void* self) { static_cast<Connection*>(self)->arrived(*message); };
        wslay_event_context_client_init(&frames, &callbacks, this);
        wslay_event_config_set_max_recv_msg_length(frames, largestMessage);
        phase = Phase::Open;
        deadline.reset();
        asked_.reset();
        pinged = Clock::now();
        // Comes last, since the listener may destroy this object; move() checks that before it
        // goes on.
        socket->listener_.socketOpened(*socket);
    }

    void exchange() {
        const WeakRef<Connection> self(this);
        receive();
        // The messages move into a temporary, which outlives this object if a listener destroys
        // it. They are delivered before a close or a cut is looked at, so those that came ahead of
        // it still arrive.
        for (const Message& message : std::exchange(messages, {})) {
            socket->listener_.socketMessage(*socket, message.data, message.binary);
            if (!self || !socket) return;
        }
        // Comes before the test of `cut`: a server that hangs up right after its close frame has
        // closed, not failed.
        if (wslay_event_get_close_received(frames)) {
            const int code = wslay_event_get_status_code_received(frames);
            return end([&](Listener& listener, WebSocket& socket) { listener.socketClosed(socket, code, reason); });
        }
        if (cut) return fail("the connection was cut");
        if (!wslay_event_get_read_enabled(frames)) return fail("a broken frame or too long a message");
        ping();
    }

    void ping() {
        const double interval = socket->pingInterval;
        if (interval <= 0 || Clock::now() - pinged < span(interval)) return;
        // With an interval of 10 seconds, a silent server gets pings after 10, 20, 30 and 40
        // seconds and fails after 50. Any bytes that arrive set the count back, not just pongs.
        if (unanswered == unansweredPings) return fail("no answer to pings");
        ++unanswered;
        pinged = Clock::now();
        queue(WSLAY_PING, {});
    }

    void receive() {
        // Limits what one call reads, so that a fast server can't hold up the frame.
        allowance = readInOneFrame;
        if (wslay_event_recv(frames) != 0) cut = true;
        flush();  // pongs, and the answer to a close
    }

    void sayGoodbye(int code, std::string_view why) {
        // Without a socket, move() continues with leave(), and failures end in forget() without a
        // word to the listener.
        socket = nullptr;
        asked_.reset();
        setDeadline(goodbye);
        wslay_event_queue_close(frames, static_cast<std::uint16_t>(code),
                                reinterpret_cast<const std::uint8_t*>(why.data()), why.size());
        flush();
    }

    /// Goes on after close(), when nobody listens any more: the server gets the time to close its side.
    void leave() {
        receive();
        if (cut || wslay_event_get_close_received(frames) || !wslay_event_get_read_enabled(frames)) forget();
    }

    void arrived(const wslay_event_on_msg_recv_arg& message) {
        const std::string_view data(reinterpret_cast<const char*>(message.msg), message.msg_length);
        if (message.opcode == WSLAY_CONNECTION_CLOSE) {
            // A close frame may come without a code; the minimum keeps substr() within such a
            // text.
            reason = data.substr(std::min<std::size_t>(data.size(), 2));  // the reason stands behind the code
        } else if (!wslay_is_ctrl_frame(message.opcode) && socket) {
            messages.push_back({std::string(data), message.opcode == WSLAY_BINARY_FRAME});
            asked_.reset();
        }
    }

    void say(std::string_view data, bool binary) {
        asked_ = Clock::now();
        queue(binary ? WSLAY_BINARY_FRAME : WSLAY_TEXT_FRAME, data);
    }
    void queue(std::uint8_t opcode, std::string_view data) {
        const wslay_event_msg message{opcode, reinterpret_cast<const std::uint8_t*>(data.data()), data.size()};
        wslay_event_queue_msg(frames, &message);
        flush();
    }

    void flush() {
        if (frames) wslay_event_send(frames);
        while (!cut) {
            // `outgoing` may grow while `sending` is under way, and follows only when all of that
            // is sent. A partial send moves `sent` ahead, and the next flush() goes on from there.
            if (sent == sending.size()) {
                // The bytes being sent stay in their place: TLS wants to be asked again with the same ones.
                sending = std::exchange(outgoing, {});
                sent = 0;
                if (sending.empty()) return;
            }
            std::size_t size = 0;
            const CURLcode code = curl_easy_send(curl_, sending.data() + sent, sending.size() - sent, &size);
            if (code == CURLE_AGAIN) return;
            // A loss is only noted here and reported by a later move(), so send() never calls the
            // listener.
            cut = code != CURLE_OK;
            sent += size;
        }
    }

    std::size_t read(void* buffer, std::size_t size) {
        std::size_t come = 0;
        const CURLcode code = curl_easy_recv(curl_, buffer, size, &come);
        // Success with no bytes means that the other side has hung up; CURLE_AGAIN only means that
        // nothing is there yet.
        if (code != CURLE_AGAIN && (code != CURLE_OK || come == 0)) cut = true;
        if (come) unanswered = 0;
        return come;
    }

    ssize_t take(wslay_event_context_ptr context, std::uint8_t* buffer, std::size_t size) {
        std::size_t come = std::min(size, incoming.size());  // first what came together with the handshake
        if (come) {
            std::copy_n(incoming.data(), come, buffer);
            incoming.erase(0, come);
        } else if (allowance) {
            come = read(buffer, std::min(size, allowance));
            allowance -= come;
        }
        if (come) return static_cast<ssize_t>(come);
        // WSLAY_ERR_WOULDBLOCK makes wslay stop for now without an error. This also happens when
        // the allowance is used up.
        wslay_event_set_error(context, cut ? WSLAY_ERR_CALLBACK_FAILURE : WSLAY_ERR_WOULDBLOCK);
        return -1;
    }

    /// Detaches from its WebSocket before it notifies the listener, which may open that again or destroy it.
    template <class F>
    void end(F&& notify) {
        WebSocket& owner = *socket;
        // Keeps this object alive until the listener returns, as `notify` may still read its
        // members. After that the owner may be gone.
        const auto self = std::move(owner.connection_);
        socket = nullptr;
        notify(owner.listener_, owner);
    }
    void fail(const std::string& error) {
        if (!socket) return forget();
        if (phase == Phase::Open) distrust();
        end([&](Listener& listener, WebSocket& socket) { listener.socketFailed(socket, error); });
    }

    static std::vector<std::unique_ptr<Connection>>& leaving() {
        // Never destroyed, so connections that are still leaving when the program ends are not
        // taken down among the other statics.
        static auto& leaving = *new std::vector<std::unique_ptr<Connection>>;
        return leaving;
    }
    void forget() {
        // This destroys the object itself, so callers must not touch any member afterwards.
        std::erase_if(leaving(), [this](const auto& connection) { return connection.get() == this; });
    }

    WebSocket* socket;  // null once the WebSocket has left this connection
    Phase phase = Phase::Connecting;
    std::optional<Clock::time_point> deadline;
    std::string accept, incoming, outgoing, sending, reason;
    std::size_t sent = 0, allowance = 0;
    bool cut = false;
    wslay_event_context_ptr frames = nullptr;
    std::vector<Message> messages;
    Clock::time_point pinged;
    int unanswered = 0;
};

WebSocket::WebSocket(Listener& listener) : listener_(listener) {}

WebSocket::~WebSocket() {
    // 1001 is the standard's code for an endpoint that goes away. The connection itself may
    // outlive this WebSocket in leaving().
    close(1001);
}

void WebSocket::open(const std::string& url) {
    close();
    connection_ = std::make_unique<Connection>(*this, url);
}

void WebSocket::close(int code, std::string_view reason) {
    // From here on state() is Closed. A connection that is not open yet can't send a close frame
    // and is simply destroyed at the end of this function.
    auto connection = std::move(connection_);
    if (connection && connection->phase == Connection::Phase::Open) {
        connection->sayGoodbye(code, reason);
        Connection::leaving().push_back(std::move(connection));
    }
}

bool WebSocket::send(std::string_view data, bool binary) {
    // The backlog is measured before the new data joins it, so one message may go beyond the
    // limit. True means that the data was queued, not that it has arrived.
    if (state() != State::Open || connection_->outgoing.size() > largestBacklog) return false;
    connection_->say(data, binary);
    return true;
}

WebSocket::State WebSocket::state() const {
    if (!connection_) return State::Closed;
    return connection_->phase == Connection::Phase::Open ? State::Open : State::Connecting;
}

}  // namespace engine
