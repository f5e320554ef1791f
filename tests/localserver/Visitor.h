#pragma once
#include <openssl/bio.h>
#include <openssl/ssl.h>
#include <ctime>
#include <deque>
#include <functional>
#include <memory>
#include <pugixml.hpp>

#include "localserver/Server.h"

/// A client as small as can be: one connection, over the real transport, polled together with the server.
class Visitor {
public:
    /// Over TLS it checks the server's certificate by its own clock, which may be wrong.
    explicit Visitor(localserver::Server& server, bool secure = false, std::time_t now = std::time(nullptr));

    /// The whole answer, head included.
    std::string http(const std::string& method, const std::string& target, const std::string& body = {},
                     const std::string& headers = {});

    void openSocket(const std::string& proxy = "one");
    /// Sends elements as one pack; a length other than zero replaces the right one.
    void send(const std::string& elements, std::size_t length = 0);
    /// The next WebSocket message that is no ping, waited for; empty when the socket closed or nothing comes.
    std::string message();
    /// Sends a request and reads packs until its answer comes. Pushes on the way are kept.
    pugi::xml_node ask(const std::string& kind, const std::string& path, const std::string& data);
    /// Returns the next element that arrives, whether it is a push or an answer.
    pugi::xml_node next();
    /// The next push of this path.
    pugi::xml_node pushed(const std::string& path);
    /// Registers a player, or logs on the one of this name, and takes over the keys.
    pugi::xml_node enroll(const std::string& login);

    localserver::wire::Keys keys;
    int user = 0;
    int closeCode = 0;  // -1: without a word
    int lastId = 0;

private:
    bool until(const std::function<bool()>& done);
    bool readSome();
    void write(const std::string& bytes);
    bool readFrame();
    bool readPack();

    localserver::Server& server_;
    std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> tls_{nullptr, SSL_CTX_free};
    std::unique_ptr<BIO, decltype(&BIO_free_all)> line_{nullptr, BIO_free_all};
    std::string in_, message_, stream_;
    std::deque<std::string> messages_;
    std::deque<std::shared_ptr<pugi::xml_document>> elements_;
    std::shared_ptr<pugi::xml_document> answer_;
    std::size_t sequence_ = 0;
};

/// A server whose time stands still until a test moves it, and a first visitor.
struct Visit : testing::Test {
    static localserver::Options options() {
        localserver::Options options;
        options.control = true;
        options.clock = [] { return time; };
        return options;
    }

    inline static std::int64_t time = 1000000;
    localserver::Server server{options()};
    Visitor visitor{server};
};
