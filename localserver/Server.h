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
    int port = 0;                           // 0 takes any free one
    bool control = false;                   // commands may come as POST "/control"
    unsigned seed = 1;                      // of everything the server draws
    std::optional<unsigned> gameSeed = {};  // of cards, balls and reels, when they have a seed of their own
    std::string certificate;                // the file that gets the certificate to trust
    std::string state;                      // the file that players are kept in between two runs
    std::string assets;                     // the folder of the asset catalogue and its bundles
    std::string resources;                  // what the client ships; found beside the program when left out
    std::string marker = "0x5A51";          // what the client's HTTP requests carry as "X-Meps"
    std::string match3Key = "40718263";     // scrambles what a match-3 game sends, 8 digits that clients know
    std::function<std::int64_t()> clock;    // milliseconds; the server's own when left out
    bool greets = false;                    // the made-up people talk to players
    int firstChips = 9000;                  // a newcomer's
};

/// A player who logged on. It outlives its socket, so that a client can come back to it.
struct Session {
    wire::Keys keys;
    int user = 0;
    std::string proxy;       // where he logged on: no other one knows it
    SocketId socket = 0;     // 0 while the player is away
    std::int64_t since = 0;  // when he logged on
    std::int64_t heard = 0;  // what was said to him before this moment has arrived
};

/// One request of a client and the answer that it gets.
struct Call {
    std::string path;
    std::string proxy;                  // that it came through
    pugi::xml_node data;                // what came: the request's element, or the root of what a script was sent
    pugi::xml_node answer;              // what goes back: filled by whoever answers
    int error = 0;                      // an error goes back instead
    Session* session = nullptr;         // none before the logon
    SocketId socket = 0;                // none over HTTP
    const HttpRequest* http = nullptr;  // for a script only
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
/// answers, and registers itself beside its code: `static const Offered<Lobby> declaration;`
class Service {
public:
    explicit Service(Server& server) : server(server) {}
    virtual ~Service() = default;

    // What happens to people, for those who want to know.
    virtual void began(Session&) {}           // a player logged on
    virtual void lost(Session&) {}            // the line broke; the session waits for its player
    virtual void back(Session&) {}            // who came back to it
    virtual void sessionEnded(Session&) {}    // a player logged out, or was put out
    virtual void came(Table&, Person&) {}     // somebody is at a table now, to play, wait or watch; made-up people too
    virtual void leaving(Table&, Person&) {}  // is about to get up, and still there
    virtual void left(Table&, Person&) {}
    /// A round of this game is over, for who staked or won something there.
    virtual void scored(const std::string& /*handle*/, const std::map<int, Outcome>& /*round*/) {}

    // What is kept between two runs, in elements that no other service names so.
    virtual void save(pugi::xml_node) const {}
    virtual void load(pugi::xml_node) {}
    /// What a player has put into a game that no run takes up again, in hundredths: he gets it back.
    virtual std::int64_t atStake(int /*user*/) const { return 0; }
    /// The same without games that the player has left and may come back to: only chips that are played for right now.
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
    void wait(int milliseconds);  // polls as soon as something comes in
    std::string address(bool secure = false) const;
    const std::string& certificate() const { return certificate_.pem; }
    const Options& options() const { return options_; }

    /// Carries out commands, separated by ";" or line breaks, before anything else is sent. "help" lists them.
    std::string control(const std::string& commands);
    /// Asked before each request is carried out, again before its answer leaves, and before anything else is said.
    /// Where it says no, the line breaks.
    void watch(std::function<bool(const std::string& path)> passes) { passes_ = std::move(passes); }
    /// What clients did against the protocol since the start.
    const std::vector<std::string>& protocolErrors() const { return complaints_; }

    // What services answer

    /// A request. "*/turn_make" answers every path with this last word that nobody answers whole.
    void on(const std::string& path, Answer answer) { answers_[path] = std::move(answer); }
    /// A script of the web hosts, which is sent a tree and gives one back. Its session is the one whose key came along.
    void onScript(const std::string& pathBegin, Answer answer);
    /// Any other page.
    void onHttp(const std::string& pathBegin, HttpPage page) { pages_[pathBegin] = std::move(page); }
    /// A command of the owner, as a function of the Command that may return a text. One that takes a Session before it
    /// is called for every player on the line, or for the one whom "user=" names.
    template <class Act>
    void onCommand(const std::string& name, const std::string& help, Act act);

    // What they say

    /// A command to a client. To who has just asked something it leaves after the answer.
    void push(Session& session, const std::string& path, const Fill& fill = {}, const std::string& id = {});
    /// The same, but before the answer.
    void pushFirst(Session& session, const std::string& path, const Fill& fill);
    void push(const std::vector<Session*>& sessions, const std::string& path, const Fill& fill = {});
    std::vector<Session*> sessions(const Command& command = {});  // with a socket; "user=" picks one
    std::vector<Session*> sessionsOf(int user);                   // also without
    bool isOnline(int user) const;

    // When and what they draw

    std::int64_t now() const { return options_.clock(); }
    /// Later, in the server's time; after 0 ms: when everything that came in this moment has been answered.
    Timer after(std::int64_t milliseconds, std::function<void()> act);
    void every(std::int64_t milliseconds, std::function<void()> act);
    /// A moment of the server's time, which begins anew with the machine, as a date that outlives it, and back.
    std::int64_t dateOf(std::int64_t moment) const { return moment + began_; }
    std::int64_t momentOf(std::int64_t date) const { return date - began_; }
    /// Today's date and time as the protocol writes them, some days ago if asked.
    std::string dateTime(int daysAgo = 0) const;
    void cancel(Timer timer);
    /// For cards, balls and reels: std::shuffle and the distributions take it. What people do changes nothing of it.
    std::mt19937& rng() { return luck_; }
    int draw(int from, int to);  // both included
    /// A password or a key: nobody has that of somebody else from before the server's last start. It takes as many dice
    /// as it has signs, so that people and tables come out as their seed makes them.
    std::string drawWord(std::size_t length);
    template <class List>
    const auto& drawOf(const List& list) {
        return list[static_cast<std::size_t>(draw(0, static_cast<int>(std::size(list)) - 1))];
    }

    /// Another service, made now if it is not there yet.
    template <class T>
    T& service();
    /// What lies of a player's money in all games together.
    std::int64_t atStake(int user) const;
    /// The part of it that is played for right now.
    std::int64_t inPlay(int user) const;
    /// Tells every service: server.notifyServices(&Service::came, table, person).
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
        bool asking = false;            // its request is being answered
        std::vector<std::string> held;  // what was pushed meanwhile
        std::vector<std::string> turn;  // messages of this turn, while they are being joined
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
    std::int64_t began_ = 0;  // the date of the server's moment 0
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
    std::int64_t slow_ = 0, arrives_ = -1;  // how long the line takes, and when it brings the last thing said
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
