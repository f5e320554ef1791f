#pragma once
#include <fmt/format.h>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <pugixml.hpp>
#include <random>
#include <set>
#include <string>
#include <type_traits>
#include <typeindex>
#include <vector>

#include "localserver/Transport.h"
#include "localserver/Wire.h"

namespace localserver {

class Server;
struct Outcome;
struct Person;
struct Table;

struct Options {
    int port = 0;                           // 0: any free port
    bool control = false;                   // commands may come as POST "/control"
    unsigned seed = 1;                      // of everything the server draws
    std::optional<unsigned> gameSeed = {};  // for cards, balls and reels; `seed` if left out
    std::string certificate;                // file to write the certificate to, for clients that must trust it
    std::string state;                      // file that keeps the players between two runs; none if empty
    std::string assets;                     // the folder of the asset catalogue and its bundles
    std::string resources;                  // folder of the client's resources; found beside the program if left out
    std::string marker = "0x5A51";          // value of "X-Meps" in the client's HTTP requests
    std::string match3Key = "40718263";     // scrambles what a match-3 game sends; clients know the same 8 digits
    std::function<std::int64_t()> clock;    // returns the time in milliseconds; the machine's clock if left out
    bool greets = false;    // made-up people and the club answer players, and the club writes of tournaments
    int firstChips = 5000;  // a new player's balance, in chips
};

/// A player who logged on. It outlives its socket, so that a client can come back to it.
struct Session {
    wire::Keys keys;
    int user = 0;
    std::string proxy;       // path of the proxy where the player logged on; no other proxy knows the session
    std::string device;      // code of the device where the player logged on
    SocketId socket = 0;     // 0 while the player is away
    std::int64_t since = 0;  // time of the logon
    std::int64_t heard = 0;  // time of the last ping that the client answered: what was sent before it has arrived
};

/// One request of a client and the answer that it gets.
struct Call {
    std::string path;
    std::string proxy;                  // path of the proxy that the request came through; empty for scripts
    pugi::xml_node data;                // the request's element; for a script the root of the XML that it was sent
    pugi::xml_node answer;              // the element to fill with the answer
    int error = 0;                      // if not 0, the client gets this error instead of the answer
    Session* session = nullptr;         // null before the logon
    SocketId socket = 0;                // 0 over HTTP
    const HttpRequest* http = nullptr;  // set for scripts only
};

/// A command that controls the server, such as "table_set 3 free=2".
struct Command {
    std::string name;
    std::string text;  // everything after the name
    std::vector<std::string> words;
    std::map<std::string, std::string> named;

    std::string word(std::size_t index, std::string otherwise = {}) const;
    std::string get(const std::string& name, std::string otherwise = {}) const;
    std::int64_t number(std::size_t index, std::int64_t otherwise = 0) const;
};

/// One subject of the server (logon, lobby, profiles…), created once for each server. Its constructor registers what it
/// answers. A `static const Offered<Lobby> declaration;` beside the class makes every server create it.
class Service {
public:
    explicit Service(Server& server) : server(server) {}
    virtual ~Service() = default;

    // Notifications. A service overrides those that it needs.
    virtual void began(Session&) {}           // a player logged on
    virtual void lost(Session&) {}            // the connection broke; the session waits for its player
    virtual void back(Session&) {}            // the player came back to the session
    virtual void sessionEnded(Session&) {}    // a player logged out, or the server ended the session
    virtual void came(Table&, Person&) {}     // a player or a made-up person is at a table now, to play, wait or watch
    virtual void leaving(Table&, Person&) {}  // about to leave, but still there; not called when a table is closed
    virtual void left(Table&, Person&) {}
    /// A round of the game `handle` is over. `round` has the bet and the win of each player, also where both are 0.
    virtual void scored(const std::string& /*handle*/, const std::map<int, Outcome>& /*round*/) {}

    // Write and read what is kept between two runs. No two services may use the same element name.
    virtual void save(pugi::xml_node) const {}
    virtual void load(pugi::xml_node) {}
    /// The player's chips, in hundredths, in games that the next run doesn't continue; saved with the balance.
    virtual std::int64_t atStake(int /*user*/) const { return 0; }
    /// The player's chips, in hundredths, in play right now: without games that they left and may come back to.
    virtual std::int64_t inPlay(int user) const { return atStake(user); }

    Server& server;
};

/// A game server for development and tests. It does everything inside poll(), without threads.
class Server final : Transport::Handler {
public:
    using Answer = std::function<void(Call&)>;
    using HttpPage = std::function<HttpAnswer(const HttpRequest&)>;
    using Fill = std::function<void(pugi::xml_node)>;
    using Timer = std::uint64_t;

    explicit Server(Options options = {});
    ~Server() override;

    bool poll();                  // whether anything happened
    void wait(int milliseconds);  // waits until something comes in, at most this long, and polls
    std::string address(bool secure = false) const;
    const std::string& certificate() const { return certificate_.pem; }
    const Options& options() const { return options_; }

    /// Carries out commands and returns their answers. They are separated by ";" or line breaks; "help" lists them.
    std::string control(const std::string& commands);
    /// Sets a function that is asked before each request is handled, before its answer is sent, and before each push().
    /// Where it returns false, the connection is dropped.
    void watch(std::function<bool(const std::string& path)> passes) { passes_ = std::move(passes); }
    /// Breaches of the protocol by clients, and other faults that the server noticed, since its start.
    const std::vector<std::string>& protocolErrors() const { return complaints_; }

    // Requests and commands

    /// Answers a request. "*/turn_make" stands for every path with this last word that has no answer of its own.
    void on(const std::string& path, Answer answer) { answers_[path] = std::move(answer); }
    /// Answers a script of the web hosts, which receives XML and returns XML. The call's session is the one whose key
    /// stands in the request, or null.
    void onScript(const std::string& pathBegin, Answer answer);
    /// Answers other HTTP requests whose path begins so. The longest beginning wins.
    void onHttp(const std::string& pathBegin, HttpPage page) { pages_[pathBegin] = std::move(page); }
    /// Adds a command to control(). `act` takes the Command and may return a text. If it takes a Session first, it is
    /// called for each connected session, or only for those of the player that "user=" names.
    template <class Act>
    void onCommand(const std::string& name, const std::string& help, Act act);

    // Messages to clients

    /// Sends a command to a client; does nothing while the player is away. A client whose request is being answered
    /// gets the command after the answer.
    void push(Session& session, const std::string& path, const Fill& fill = {}, const std::string& id = {});
    /// Like push(), but sends the command before the answer.
    void pushFirst(Session& session, const std::string& path, const Fill& fill);
    void push(const std::vector<Session*>& sessions, const std::string& path, const Fill& fill = {});
    std::vector<Session*> sessions(const Command& command = {});  // connected ones; "user=" picks one player's
    std::vector<Session*> sessionsOf(int user);                   // also without a connection
    bool isOnline(int user) const;

    // Time and chance

    std::int64_t now() const { return options_.clock(); }
    /// Calls `act` later, by now(). With 0 ms it is called once everything that arrived together has been answered.
    Timer after(std::int64_t milliseconds, std::function<void()> act);
    void every(std::int64_t milliseconds, std::function<void()> act);
    /// Convert a moment of now() to a date in milliseconds since 1970, and back. now() may restart from 0 when the
    /// machine does, so store dates for the next run.
    std::int64_t dateOf(std::int64_t moment) const { return moment + began_; }
    std::int64_t momentOf(std::int64_t date) const { return date - began_; }
    /// The current date and time as the protocol writes them, moved back by `daysAgo` days.
    std::string dateTime(int daysAgo = 0) const;
    void cancel(Timer timer);
    /// Random numbers for cards, balls and reels; std::shuffle and the distributions take it. Made-up people decide by
    /// draw() instead, so they use up none of these numbers.
    std::mt19937& rng() { return luck_; }
    int draw(int from, int to);  // both included
    /// A random word for a password or a key. It doesn't come from the seed: else each start of the server would hand
    /// out the same words again. It still uses up `length` numbers of the seeded generator. Without that, each seed
    /// would make other people and tables.
    std::string drawWord(std::size_t length);
    template <class List>
    const auto& drawOf(const List& list) {
        return list[static_cast<std::size_t>(draw(0, static_cast<int>(std::size(list)) - 1))];
    }

    /// Another service, made now if it is not there yet.
    template <class T>
    T& service();
    /// The sum of Service::atStake() over all services.
    std::int64_t atStake(int user) const;
    /// The sum of Service::inPlay() over all services.
    std::int64_t inPlay(int user) const;
    /// Calls a notification of every service: server.notifyServices(&Service::came, table, person).
    template <class... Things>
    void notifyServices(void (Service::*what)(Things&...), Things&... things) {
        for (std::size_t i = 0; i < order_.size(); ++i) (order_[i]->*what)(things...);
    }

    // Sessions and their sockets

    Session& open(int user, const Call& call);
    void resume(Session& session, SocketId socket);
    void end(Session& session);
    Session* session(const wire::Keys& keys, const std::string& proxy);
    void reportProtocolError(SocketId socket, const std::string& what);
    void closeSocket(SocketId socket, int code);
    void dropSocket(SocketId socket);
    std::string unanswered(SocketId socket) const;  // the id of the latest request without an answer

private:
    using Switch = std::function<std::string(const Command&)>;
    struct Connection {
        std::string proxy;
        Session* session = nullptr;
        std::size_t sequence = 0;
        std::set<std::int64_t> waiting;
        bool asking = false;            // a request of this client is being answered
        std::vector<std::string> held;  // commands pushed meanwhile
        std::vector<std::string> turn;  // messages for the next flush()
    };
    /// An ordered fault of requests whose path begins with `path`. It ends after `times` of them; if that is 0, with
    /// "clear".
    struct Fault {
        std::string kind;
        std::int64_t value = 0;
        std::string path;
        std::int64_t times = 0;
    };

    void onRequest(HttpRequest request) override;
    bool lets(const std::string& path) override;
    void onOpen(SocketId socket, const std::string& path) override;
    void onMessage(SocketId socket, std::string bytes) override;
    void onClose(SocketId socket) override;

    void addFaults();
    Fault takeFault(const std::string& path);
    HttpAnswer httpPack(const HttpRequest& request, const Fault& fault);
    void received(SocketId socket, std::string_view text);
    void requested(SocketId socket, pugi::xml_node element);
    void run(Call& call, pugi::xml_node into, const Fault& fault);
    void attach(Session& session, SocketId socket);
    void send(SocketId socket, const std::string& element);
    void sendHeld(SocketId socket);
    void flush();
    void openState();
    void saveState();

    Options options_;
    std::int64_t began_ = 0;  // the date at which now() was 0
    Certificate certificate_;
    std::mt19937 dice_, luck_;
    std::map<std::string, Answer> answers_;
    std::map<std::string, HttpPage> pages_;
    std::map<std::string, std::pair<std::string, Switch>> commands_;
    std::map<std::string, std::unique_ptr<Session>> sessions_;  // by hsh
    std::map<SocketId, Connection> connections_;
    std::vector<Fault> faults_;
    std::map<std::pair<std::int64_t, Timer>, std::function<void()>> timers_;  // by the time they are due
    Timer lastTimer_ = 0;
    std::vector<std::string> complaints_;
    std::function<bool(const std::string&)> passes_;
    std::size_t splitAt_ = 0;
    bool join_ = false;
    std::int64_t slow_ = 0, arrives_ = -1;  // delay of messages, and when the last one arrives; in milliseconds
    std::string savedState_;
    int stateLock_ = -1;
    std::map<std::type_index, std::unique_ptr<Service>> services_;
    std::vector<Service*> order_;
    std::unique_ptr<Transport> transport_;
};

using Offer = void (*)(Server&);
std::vector<Offer>& offers();

template <class T>
struct Offered {
    Offered() {
        offers().push_back([](Server& server) { server.service<T>(); });
    }
};

template <class T>
T& Server::service() {
    auto& place = services_[typeid(T)];
    if (!place) {
        auto created = std::make_unique<T>(*this);
        order_.push_back(created.get());
        services_[typeid(T)] = std::move(created);
    }
    return static_cast<T&>(*services_[typeid(T)]);
}

template <class Act>
void Server::onCommand(const std::string& name, const std::string& help, Act act) {
    commands_[name] = {help, [this, act = std::move(act)](const Command& command) -> std::string {
                           if constexpr (std::is_invocable_v<const Act&, Session&, const Command&>) {
                               for (Session* session : sessions(command)) act(*session, command);
                               return {};
                           } else if constexpr (std::is_void_v<std::invoke_result_t<const Act&, const Command&>>) {
                               act(command);
                               return {};
                           } else {
                               return act(command);
                           }
                       }};
}

/// A date as the protocol writes it, given in seconds since 1970.
std::string dateTime(std::int64_t date);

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
