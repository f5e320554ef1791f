// The only file that includes Boost: it takes the compiler longer than the rest of the server together.
#include "localserver/Transport.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include <algorithm>
#include <chrono>
#include <deque>

namespace localserver {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using tcp = asio::ip::tcp;
using Error = beast::error_code;

// Serves HTTP and WebSocket clients on one loopback port, with or without TLS. accept() takes a
// connection, greet() peeks at its first byte and builds the matching Line, and the Line reads
// requests and hands them to the handler. Replies come back by id: find() looks the id up in
// peers, which also keeps a Line alive while it waits for its answer. Callbacks run inside poll()
// and wait() on the caller's thread, so the shared state has no locks.
struct Transport::Inner {
    static constexpr std::size_t largestBody = 32 * 1024 * 1024;

    // Hides the stream type of a Line, so that one map can hold plain and TLS connections.
    struct Peer {
        virtual ~Peer() = default;
        virtual void answer(HttpAnswer answer) = 0;
        virtual void send(std::string bytes, int closeCode) = 0;
        virtual void drop() = 0;
    };
    template <class Stream>
    class Line;

    Inner(Handler& handler, int port, const Certificate& certificate)
        : handler(handler), acceptor(context, {asio::ip::address_v4::loopback(), static_cast<unsigned short>(port)}) {
        tls.use_certificate(asio::buffer(certificate.pem), asio::ssl::context::pem);
        tls.use_private_key(asio::buffer(certificate.key), asio::ssl::context::pem);
        accept();
    }

    // Each completed accept starts the next one. Since an accept is always pending, the context
    // does not run out of work and stop, which would make later poll() calls do nothing.
    void accept() {
        acceptor.async_accept([this](Error error, tcp::socket socket) {
            if (error == asio::error::operation_aborted) return;
            if (!error) greet(std::make_shared<tcp::socket>(std::move(socket)));
            accept();
        });
    }

    void greet(std::shared_ptr<tcp::socket> socket);

    std::shared_ptr<Peer> find(std::uint64_t id) {
        const auto found = peers.find(id);
        return found == peers.end() ? nullptr : found->second;
    }

    Handler& handler;
    // Must stand before the acceptor and peers: members are built in this order and destroyed in
    // reverse, and sockets need a living context.
    asio::io_context context{1};
    asio::ssl::context tls{asio::ssl::context::tls_server};
    tcp::acceptor acceptor;
    std::uint64_t lastId = 0;
    std::map<std::uint64_t, std::shared_ptr<Peer>> peers;  // unanswered requests and open sockets
};

// One connection: HTTP requests one after the other, until one of them turns it into a WebSocket.
template <class Stream>
class Transport::Inner::Line final : public Peer, public std::enable_shared_from_this<Line<Stream>> {
public:
    // The arguments build the stream beneath the WebSocket layer: a TCP stream, and for TLS the
    // SSL context as well.
    template <class... Arguments>
    explicit Line(Inner& inner, Arguments&&... arguments)
        : inner_(inner), socket_(std::forward<Arguments>(arguments)...) {}

    // If the handshake fails, no further operation holds the Line, so it is destroyed and its
    // socket closes with it.
    void start() {
        if constexpr (secure) {
            socket_.next_layer().async_handshake(asio::ssl::stream_base::server,
                                                 [self = this->shared_from_this()](Error error) {
                                                     if (!error) self->readRequest();
                                                 });
        } else {
            readRequest();
        }
    }

    void answer(HttpAnswer answer) override {
        // The id is used up before the write begins, so a second answer to the same request finds
        // no peer. The caller's shared pointer keeps the Line alive here.
        inner_.peers.erase(id_);
        // With a body of 100 bytes and cutAt 40, the header still announces 100, 40 are sent and
        // the connection is dropped, so the client sees a broken transfer. A cutAt of 100 or more
        // counts as whole.
        const bool whole = !answer.cutAt || *answer.cutAt >= answer.body.size();
        const bool stays = whole && keepAlive_;
        text_ = "HTTP/1.1 " + std::to_string(answer.status) + " " +
                std::string(http::obsolete_reason(http::int_to_status(answer.status))) +
                "\r\nContent-Type: " + answer.type + "\r\nContent-Length: " + std::to_string(answer.body.size()) +
                "\r\nConnection: " + (stays ? "keep-alive" : "close") + "\r\n\r\n";
        if (!headOnly_) text_ += whole ? answer.body : answer.body.substr(0, *answer.cutAt);
        asio::async_write(socket_.next_layer(), asio::buffer(text_),
                          [self = this->shared_from_this(), stays](Error error, std::size_t) {
                              if (!error && stays)
                                  self->readRequest();
                              else
                                  self->drop();
                          });
    }

    // Queued because Beast allows one write at a time on a WebSocket. A closeCode of 0 marks a
    // message, another value a close frame.
    void send(std::string bytes, int closeCode) override {
        out_.push_back({std::move(bytes), closeCode});
        writeNext();
    }

    // On an open WebSocket this makes the read fail, and readMessage() then reports onClose().
    void drop() override {
        Error ignored;
        auto& plain = beast::get_lowest_layer(socket_).socket();
        plain.shutdown(tcp::socket::shutdown_both, ignored);
        plain.close(ignored);
    }

private:
    static constexpr bool secure = !std::is_same_v<Stream, beast::tcp_stream>;

    struct Out {
        std::string bytes;
        int closeCode;
    };

    // A parser serves one message only, hence a new one each time. buffer_ stays, as it may
    // already hold the start of the next request.
    void readRequest() {
        parser_.emplace();
        parser_->body_limit(largestBody);
        http::async_read(socket_.next_layer(), buffer_, *parser_,
                         [self = this->shared_from_this()](Error error, std::size_t) {
                             if (!error) self->gotRequest();
                         });
    }

    void gotRequest() {
        const auto& message = parser_->get();
        const std::string target(message.target());
        // An upgrade that the handler refuses goes on below as an ordinary request. lets() and
        // onOpen() get the whole target, query included.
        if (websocket::is_upgrade(message) && inner_.handler.lets(target)) {
            socket_.async_accept(message, [self = this->shared_from_this(), target](Error error) {
                if (error) return;
                self->socket_.binary(true);
                self->enter();
                self->inner_.handler.onOpen(self->id_, target);
                self->readMessage();
            });
            return;
        }
        HttpRequest request;
        // "/a?b=1" gives the path "/a" and the query "b=1". Without a question mark the whole
        // target is the path.
        const auto question = target.find('?');
        request.method = std::string(message.method_string());
        request.path = target.substr(0, question);
        if (question != std::string::npos) request.query = target.substr(question + 1);
        for (const auto& field : message) {
            std::string name(field.name_string());
            std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::tolower(c); });
            // If a header is repeated, the last value wins.
            request.headers[name] = std::string(field.value());
        }
        request.body = message.body();
        // nginx may stand in front of this server and take the encryption off.
        request.secure = secure || request.header("x-forwarded-proto") == "https";
        keepAlive_ = message.keep_alive();
        headOnly_ = message.method() == http::verb::head;
        // Must come before onRequest(), which may call answer() at once with this id. The next
        // request is not read until that answer is written.
        enter();
        request.id = id_;
        inner_.handler.onRequest(std::move(request));
    }

    // Each request and each opened WebSocket gets a new id, counted from 1, so a late reply cannot
    // reach a later request on the same connection.
    void enter() {
        id_ = ++inner_.lastId;
        inner_.peers[id_] = this->shared_from_this();
    }

    void readMessage() {
        socket_.async_read(buffer_, [self = this->shared_from_this()](Error error, std::size_t) {
            if (error) {
                // Removed first, so that whatever onClose() still sends to this id is ignored.
                self->inner_.peers.erase(self->id_);
                self->inner_.handler.onClose(self->id_);
                return;
            }
            std::string bytes = beast::buffers_to_string(self->buffer_.data());
            // Emptied before the next read, which would otherwise append its message to this one.
            self->buffer_.consume(self->buffer_.size());
            self->inner_.handler.onMessage(self->id_, std::move(bytes));
            self->readMessage();
        });
    }

    // The front entry stays in the queue until its write is done, because Asio only refers to its
    // bytes. After an error the rest is discarded.
    void writeNext() {
        if (writing_ || out_.empty()) return;
        writing_ = true;
        const auto next = [self = this->shared_from_this()](Error error) {
            self->writing_ = false;
            self->out_.pop_front();
            if (error) self->out_.clear();
            self->writeNext();
        };
        if (out_.front().closeCode)
            socket_.async_close(websocket::close_reason(static_cast<std::uint16_t>(out_.front().closeCode)), next);
        else
            socket_.async_write(asio::buffer(out_.front().bytes), [next](Error error, std::size_t) { next(error); });
    }

    Inner& inner_;
    // The false leaves out message compression. Until the upgrade, HTTP goes through next_layer(),
    // past the WebSocket framing.
    websocket::stream<Stream, false> socket_;
    beast::flat_buffer buffer_;
    std::optional<http::request_parser<http::string_body>> parser_;
    std::deque<Out> out_;
    // A member because the answer's bytes must outlive the asynchronous write.
    std::string text_;
    std::uint64_t id_ = 0;
    bool keepAlive_ = false;
    bool headOnly_ = false;
    bool writing_ = false;
};

// Tells TLS from plain HTTP by the client's first byte: 22 begins a TLS handshake.
void Transport::Inner::greet(std::shared_ptr<tcp::socket> socket) {
    const auto first = std::make_shared<unsigned char>();
    // Peeking leaves the byte in the socket, so the handshake or the HTTP parser still reads it.
    // The "G" of GET is 71, for example, and leads to a plain Line.
    socket->async_receive(
        asio::buffer(first.get(), 1), tcp::socket::message_peek, [this, socket, first](Error error, std::size_t) {
            if (error) return;
            socket->set_option(tcp::no_delay(true), error);
            beast::tcp_stream stream(std::move(*socket));
            if (*first == 22)
                std::make_shared<Line<beast::ssl_stream<beast::tcp_stream>>>(*this, std::move(stream), tls)->start();
            else
                std::make_shared<Line<beast::tcp_stream>>(*this, std::move(stream))->start();
        });
}

Transport::Transport(Handler& handler, int port, const Certificate& certificate)
    : inner_(std::make_unique<Inner>(handler, port, certificate)) {}

// Defined here because the unique_ptr needs the complete Inner to delete it.
Transport::~Transport() = default;

// Asks the socket itself: for port 0 the system picks a free port, and this returns the one
// picked.
int Transport::port() const {
    return inner_->acceptor.local_endpoint().port();
}

bool Transport::poll() {
    return inner_->context.poll() > 0;
}

// Sleeps until one handler has run or the time is up, then runs what else is ready without waiting
// again.
void Transport::wait(int milliseconds) {
    if (inner_->context.run_one_for(std::chrono::milliseconds(milliseconds))) inner_->context.poll();
}

// An id that is unknown or already answered is ignored, as in the three methods below.
void Transport::answer(RequestId request, HttpAnswer answer) {
    if (const auto peer = inner_->find(request)) peer->answer(std::move(answer));
}

void Transport::send(SocketId socket, std::string bytes) {
    if (const auto peer = inner_->find(socket)) peer->send(std::move(bytes), 0);
}

// The close takes its turn in the queue behind earlier messages. The code must not be 0, which
// would send an empty message instead.
void Transport::close(SocketId socket, int code) {
    if (const auto peer = inner_->find(socket)) peer->send({}, code);
}

void Transport::drop(SocketId socket) {
    if (const auto peer = inner_->find(socket)) peer->drop();
}

}  // namespace localserver
