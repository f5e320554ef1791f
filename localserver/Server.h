#pragma once
#include <fmt/format.h>
#include <functional>
#include <map>
#include <memory>
#include <pugixml.hpp>
#include <random>
#include <set>
#include <string>
#include <typeindex>
#include <vector>

#include "localserver/Transport.h"
#include "localserver/Wire.h"

namespace localserver {

class Server;

struct Options {
    int port = 0;                         // 0 takes any free one
    bool control = false;                 // commands may come as POST "/control"
    unsigned seed = 1;                    // of everything the server draws
    std::string certificate;              // the file that gets the certificate to trust
    std::string state;                    // the file that players are kept in between two runs
    std::string assets;                   // the folder of the asset catalogue and its bundles
    std::string marker = "0x5A51";        // what the client's HTTP requests carry as "X-Meps"
    std::function<std::int64_t()> clock;  // milliseconds; the server's own when left out
};

/// A player who logged on. It outlives its socket, so that a client can come back to it.
struct Session {
    wire::Keys keys;
    int user = 0;
    SocketId socket = 0;  // 0 while the player is away
};

/// One request of a client and the answer that it gets.
struct Call {
    std::string path;
    pugi::xml_node data;         // what came: the request's element
    pugi::xml_node answer;       // what goes back: filled by whoever answers
    int error = 0;               // an error goes back instead
    Session* session = nullptr;  // none before the logon
    SocketId socket = 0;         // none over HTTP
};

/// A command of the server's owner, such as "table_set 3 free=2".
struct Command {
    std::string name;
    std::string text;  // all that follows the name
    std::vector<std::string> words;
    std::map<std::string, std::string> named;

    std::string word(std::size_t index, std::string otherwise = {}) const;
    std::string get(const std::string& name, std::string otherwise = {}) const;
    std::int64_t number(std::size_t index, std::int64_t otherwise = 0) const;
};

/// One subject of the server (logon, lobby, profiles…), made once for each server. It names in its constructor what it
/// answers, and registers itself beside its code: `static const Offered<Lobby> offered;`
class Service {
public:
    explicit Service(Server& server) : server(server) {}
    virtual ~Service() = default;
    virtual void tick() {}
    virtual void ended(Session&) {}  // the player logged out
    virtual void save(pugi::xml_node) const {}
    virtual void load(pugi::xml_node) {}

    Server& server;
};

/// A game server for development and tests. It does everything inside poll(), without threads.
class Server final : Transport::Handler {
public:
    using Answer = std::function<void(Call&)>;
    using HttpPage = std::function<HttpAnswer(const HttpRequest&)>;
    using Switch = std::function<std::string(const Command&)>;

    explicit Server(Options options = {});
    ~Server() override;

    void poll();
    void wait(int milliseconds);  // polls as soon as something comes in
    std::string address(bool secure = false) const;
    const std::string& certificate() const { return certificate_.pem; }
    const Options& options() const { return options_; }

    /// Carries out commands, separated by ";" or line breaks, before anything else is sent. "help" lists them.
    std::string control(const std::string& commands);
    /// What clients did against the protocol since the start.
    const std::vector<std::string>& complaints() const { return complaints_; }

    // For the services.
    void on(const std::string& path, Answer answer) { answers_[path] = std::move(answer); }
    void onHttp(const std::string& pathBegin, HttpPage page) { pages_[pathBegin] = std::move(page); }
    void onCommand(const std::string& name, const std::string& help, Switch command);
    template <class T>
    T& the();

    std::int64_t now() const { return options_.clock(); }
    int draw(int from, int to);  // both included
    std::string drawWord(std::size_t length);
    template <class List>
    const auto& drawOf(const List& list) {
        return list[static_cast<std::size_t>(draw(0, static_cast<int>(std::size(list)) - 1))];
    }

    Session& open(int user, SocketId socket);
    void attach(Session& session, SocketId socket);
    void end(Session& session);
    Session* session(const wire::Keys& keys);
    std::vector<Session*> sessions(const Command& command = {});  // with a socket; "user=" picks one
    std::vector<Session*> sessionsOf(int user);                   // also without
    bool isOnline(int user) const;

    using Fill = std::function<void(pugi::xml_node)>;
    void push(Session& session, const std::string& path, const Fill& fill = {}, const std::string& id = {});
    void complain(SocketId socket, const std::string& what);
    void closeSocket(SocketId socket, int code);
    void dropSocket(SocketId socket);
    std::string unanswered(SocketId socket) const;  // the id of the latest request without an answer

private:
    struct Line {
        bool secure = false;
        Session* session = nullptr;
        std::size_t sequence = 0;
        std::set<std::int64_t> waiting;
        std::vector<std::string> turn;  // messages of this turn, while they are being joined
    };
    struct Late {
        std::int64_t due;
        std::function<void()> send;
    };
    /// A fault that was ordered: what happens to answers of paths that begin so.
    struct Fault {
        std::string kind;
        std::int64_t value = 0;
        std::string path;
        std::int64_t times = 0;
    };

    void onRequest(HttpRequest request) override;
    bool lets(const std::string& path) override;
    void onOpen(SocketId socket, bool secure) override;
    void onMessage(SocketId socket, std::string bytes) override;
    void onClose(SocketId socket) override;

    void addFaults();
    Fault takeFault(const std::string& path);
    HttpAnswer httpPack(const HttpRequest& request, const Fault& fault);
    void received(SocketId socket, std::string_view text);
    void requested(SocketId socket, pugi::xml_node element);
    void run(Call& call, pugi::xml_node into, const Fault& fault);
    void send(SocketId socket, const std::string& element);
    void flush();
    void after(std::int64_t milliseconds, std::function<void()> send);
    void saveState();
    void loadState();

    Options options_;
    Certificate certificate_;
    std::mt19937 dice_;
    std::map<std::string, Answer> answers_;
    std::map<std::string, HttpPage> pages_;
    std::map<std::string, std::pair<std::string, Switch>> commands_;
    std::map<std::string, std::unique_ptr<Session>> sessions_;  // by hsh
    std::map<SocketId, Line> lines_;
    std::vector<Fault> faults_;
    std::vector<Late> late_;
    std::vector<std::string> complaints_;
    std::size_t splitAt_ = 0;
    bool join_ = false;
    std::string savedState_;
    std::int64_t nextSave_ = 0;
    std::map<std::type_index, std::unique_ptr<Service>> services_;
    std::vector<Service*> order_;
    std::unique_ptr<Transport> transport_;
};

using Offer = void (*)(Server&);
std::vector<Offer>& offers();

template <class T>
struct Offered {
    Offered() {
        offers().push_back([](Server& server) { server.the<T>(); });
    }
};

template <class T>
T& Server::the() {
    auto& place = services_[typeid(T)];
    if (!place) {
        auto made = std::make_unique<T>(*this);
        order_.push_back(made.get());
        services_[typeid(T)] = std::move(made);
    }
    return static_cast<T&>(*services_[typeid(T)]);
}

/// The element as text.
std::string textOf(pugi::xml_node element);

/// Gives an element attributes: put(user, "id", 5, "nick", "Anna").
inline void put(pugi::xml_node) {}
template <class Value, class... Others>
void put(pugi::xml_node element, const char* name, const Value& value, const Others&... others) {
    element.append_attribute(name) = fmt::format("{}", value).c_str();
    put(element, others...);
}

}  // namespace localserver
