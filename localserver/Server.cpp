/*
 * Runs a single-threaded game server whose work happens inside poll(): the transport hands in
 * socket messages and HTTP requests, which are checked, turned into a Call and passed by path to
 * the handlers that services registered. Socket output is collected for each connection, numbered
 * and signed as packs, and leaves through flush(). Sessions and connections point at each other,
 * and a session outlives its connection so that a player can return. Ordered faults and the watch
 * function can delay, alter or suppress traffic along the way. Services must exist before the kept
 * state is loaded, because loading and saving go through the list of created services.
 */
#include "localserver/Server.h"

#include <fcntl.h>
#include <fmt/chrono.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <utility>

#include "localserver/Keep.h"
#include "localserver/Password.h"

namespace localserver {

namespace fs = std::filesystem;

// The list lives inside the function so that it is built on first use. Offered objects fill it
// during static initialization, whose order between source files is not fixed, so a plain global
// might not exist yet.
std::vector<Offer>& offers() {
    static std::vector<Offer> list;
    return list;
}

// Takes seconds, not the milliseconds of dateOf(), and writes them in the machine's local time
// zone.
std::string dateTime(std::int64_t date) {
    return fmt::format("{:%Y-%m-%d %H:%M:%S}", fmt::localtime(static_cast<std::time_t>(date)));
}

std::string textOf(pugi::xml_node element) {
    std::ostringstream out;
    element.print(out, "", pugi::format_raw);
    return out.str();
}

// A missing header and an empty one look the same to the caller; onRequest() relies on that when
// it tells packs from other requests.
std::string HttpRequest::header(const std::string& name) const {
    const auto found = headers.find(name);
    return found == headers.end() ? std::string() : found->second;
}

std::string Command::word(std::size_t index, std::string otherwise) const {
    return index < words.size() ? words[index] : std::move(otherwise);
}

std::string Command::get(const std::string& key, std::string otherwise) const {
    const auto found = named.find(key);
    return found == named.end() ? std::move(otherwise) : found->second;
}

// `otherwise` stands in only for a missing word. A word that is there goes to wire::number()
// whatever it contains.
std::int64_t Command::number(std::size_t index, std::int64_t otherwise) const {
    return index < words.size() ? wire::number(words[index]) : otherwise;
}

// The initializers read options_, not the emptied parameter, which works because options_ is
// declared before the members that use it. The body ends with the Transport, so handlers, services
// and loaded state are in place before it gets this object as its handler.
Server::Server(Options options)
    : options_(std::move(options)),
      certificate_(makeCertificate()),
      dice_(options_.seed),
      luck_(options_.gameSeed.value_or(options_.seed)) {
    if (!options_.clock) {
        // Counts the time asleep, as the clients' clock does, so that a day is over for both at the same moment.
        options_.clock = [] {
            timespec now{};
            clock_gettime(CLOCK_BOOTTIME, &now);
            return std::int64_t{now.tv_sec} * 1000 + now.tv_nsec / 1'000'000;
        };
    }
    // Must follow the choice of the clock, since now() calls it. With a system time of
    // 1,700,000,000,000 ms and now() at 5,000, began_ is 1,699,999,995,000; when now() reaches
    // 8,000, dateOf() gives 1,700,000,003,000. Later changes of the system time don't shift these
    // dates.
    began_ = std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
                 .count() -
             now();
    // A program at /opt/game/bin/server finds /opt/game/resources. If the link can't be read, the
    // path is empty and the result is "resources" in the working directory.
    if (options_.resources.empty()) {
        std::error_code none;
        const auto program = fs::read_symlink("/proc/self/exe", none);
        options_.resources = (program.parent_path().parent_path() / "resources").string();
    }
    // The flush() makes a failed write show here; without it the text could still sit in the
    // buffer when the stream is tested.
    if (!options_.certificate.empty())
        if (std::ofstream file(options_.certificate); !(file << certificate_.pem).flush())
            throw std::runtime_error("the certificate could not be written to " + options_.certificate);
    addFaults();
    // Requests to the game server that come over HTTP instead of the socket.
    on("/session/query", [this](Call& call) {
        // Each inner command appends its own answer element to the outer one, in the order of the
        // query. The session is handed on because run() refuses most paths without one, and an
        // error in one command clears only that command's element.
        for (const pugi::xml_node command : call.data.child("query").children()) {
            Call inner;
            inner.data = command;
            inner.path = command.attribute("path").value();
            inner.session = call.session;
            run(inner, call.answer, takeFault(inner.path));
        }
    });
    for (const Offer offer : offers()) offer(*this);
    // Comes after the offers, because only services that are already in order_ get their part of
    // the state, and before the first save, which would otherwise replace the file with a state
    // nobody had loaded.
    openState();
    every(10000, [this] { saveState(); });
    transport_ = std::make_unique<Transport>(static_cast<Transport::Handler&>(*this), options_.port, certificate_);
}

Server::~Server() {
    // Complaints up to this count were available through protocolErrors() while the server lived;
    // only those that the last save adds are printed.
    const std::size_t told = complaints_.size();
    saveState();
    // Prints the complaints of saveState(): nobody can ask for them any more.
    for (std::size_t i = told; i < complaints_.size(); ++i) std::fputs((complaints_[i] + "\n").c_str(), stderr);
    // Closing the descriptor gives up the lock, so it must wait until the last save is done.
    if (stateLock_ >= 0) ::close(stateLock_);
}

std::string Server::address(bool secure) const {
    return fmt::format("{}://127.0.0.1:{}", secure ? "https" : "http", transport_->port());
}

std::string Server::dateTime(int daysAgo) const {
    // A day counts as exactly 86,400 seconds, so 2 days take off 172,800; across a change to or
    // from summer time the hour shown differs. The wide type keeps the product from overflowing an
    // int.
    return localserver::dateTime(dateOf(now()) / 1000 - std::int64_t{daysAgo} * 24 * 60 * 60);
}

bool Server::poll() {
    bool happened = transport_->poll();
    // Timers that are added from here on wait for the next poll(), even if they are due at once.
    for (const Timer last = lastTimer_; !timers_.empty();) {
        // The map is sorted by due time and then by number, so the first entry is always the next
        // one. Both values are copied, because the entry is gone once the timer runs.
        const auto [due, timer] = timers_.begin()->first;
        if (due > now() || timer > last) break;
        // The entry leaves the map before its function is called, so the function may add or
        // cancel timers freely, while the extracted node keeps it alive until it returns.
        timers_.extract(timers_.begin()).mapped()();
        happened = true;
    }
    flush();
    // The transport is polled a second time after flush() has handed it new messages. It stands
    // left of the || so that it runs even when something has happened already.
    return transport_->poll() || happened;
}

void Server::wait(int milliseconds) {
    transport_->wait(milliseconds);
    poll();
}

Server::Timer Server::after(std::int64_t milliseconds, std::function<void()> act) {
    // The growing number makes each key unique: two timers due in the same millisecond both stay,
    // and run in the order they were added. flush() depends on this to keep delayed messages in
    // order.
    timers_[{now() + milliseconds, ++lastTimer_}] = std::move(act);
    return lastTimer_;
}

void Server::every(std::int64_t milliseconds, std::function<void()> act) {
    // The next turn is scheduled only after `act` returns, so the interval counts from its end,
    // and a long pause leads to one late call instead of a burst. No Timer is returned, so a
    // repeating action can't be cancelled from outside.
    after(milliseconds, [this, milliseconds, act = std::move(act)] {
        act();
        every(milliseconds, act);
    });
}

void Server::cancel(Timer timer) {
    // The number is the second half of the key, so all entries are searched. A timer that has
    // already run is simply not found.
    std::erase_if(timers_, [timer](const auto& entry) { return entry.first.second == timer; });
}

int Server::draw(int from, int to) {
    return std::uniform_int_distribution<int>(from, to)(dice_);
}

std::string Server::drawWord(std::size_t length) {
    dice_.discard(length);
    return password::word(length);
}

// Players and their sessions

Session& Server::open(int user, const Call& call) {
    auto session = std::make_unique<Session>();
    // Draws again until the hsh is new, because sessions_ is keyed by it and a duplicate would
    // replace another player's session.
    do session->keys = {drawWord(8), drawWord(8), drawWord(128)};
    while (sessions_.count(session->keys.hsh));
    session->user = user;
    session->proxy = call.proxy;
    session->since = now();
    // The reference is taken before the pointer moves into the map. The Session itself stays where
    // it is on the heap, so references and pointers to it hold until end() erases it.
    Session& opened = *session;
    sessions_[opened.keys.hsh] = std::move(session);
    attach(opened, call.socket);
    return opened;
}

void Server::attach(Session& session, SocketId socket) {
    // The old link is cleared before the new one is set. If both sockets are the same, the reverse
    // order would leave the connection without its session.
    const SocketId before = session.socket;
    session.socket = socket;
    if (const auto connection = connections_.find(before); connection != connections_.end())
        connection->second.session = nullptr;
    if (const auto connection = connections_.find(socket); connection != connections_.end())
        connection->second.session = &session;
}

void Server::resume(Session& session, SocketId socket) {
    attach(session, socket);
    notifyServices(&Service::back, session);
}

void Server::end(Session& session) {
    // The socket may have passed to another session since, for example after a second logon on the
    // same connection; that session must keep its link.
    if (const auto connection = connections_.find(session.socket);
        connection != connections_.end() && connection->second.session == &session)
        connection->second.session = nullptr;
    // Services are told while the session still exists; after the erase, every reference to it is
    // dangling. The key is copied because the original string lies inside the session being
    // destroyed.
    notifyServices(&Service::sessionEnded, session);
    sessions_.erase(std::string(session.keys.hsh));
}

Session* Server::session(const wire::Keys& keys, const std::string& proxy) {
    const auto found = sessions_.find(keys.hsh);
    // All the keys and the proxy must match, so a client that comes back through a different proxy
    // gets null just as one with a wrong key does.
    const bool same = found != sessions_.end() && found->second->keys.sid == keys.sid &&
                      found->second->keys.key == keys.key && found->second->proxy == proxy;
    return same ? found->second.get() : nullptr;
}

std::vector<Session*> Server::sessions(const Command& command) {
    const std::string user = command.get("user");
    std::vector<Session*> list;
    for (const auto& [hsh, session] : sessions_)
        if (session->socket && (user.empty() || session->user == wire::number(user))) list.push_back(session.get());
    return list;
}

std::vector<Session*> Server::sessionsOf(int user) {
    std::vector<Session*> list;
    for (const auto& [hsh, session] : sessions_)
        if (session->user == user) list.push_back(session.get());
    return list;
}

bool Server::isOnline(int user) const {
    return std::any_of(sessions_.begin(), sessions_.end(),
                       [user](const auto& entry) { return entry.second->user == user && entry.second->socket; });
}

// Packs

void Server::reportProtocolError(SocketId socket, const std::string& what) {
    complaints_.push_back(what);
    // Socket 0 means that no client is at fault: the complaint is only noted, as openState() and
    // saveState() need it.
    if (socket) transport_->close(socket, 1002);
}

// Only looks at the faults and changes none, so asking here doesn't use up one that is limited to
// a number of requests.
bool Server::lets(const std::string& path) {
    return std::none_of(faults_.begin(), faults_.end(),
                        [&path](const Fault& fault) { return fault.kind == "http" && path.starts_with(fault.path); });
}

void Server::onOpen(SocketId socket, const std::string& path) {
    connections_[socket].proxy = path;
}

void Server::onClose(SocketId socket) {
    const auto connection = connections_.find(socket);
    if (connection == connections_.end()) return;
    Session* session = connection->second.session;
    // The connection is removed and the socket set to 0 before the services hear of it, so a
    // push() to this session from lost() does nothing and isOnline() no longer counts it.
    connections_.erase(connection);
    if (!session) return;
    session->socket = 0;
    notifyServices(&Service::lost, *session);
}

void Server::onMessage(SocketId socket, std::string bytes) {
    // One message may hold several packs, each ended by a zero byte: "A\0BC\0" yields "A" and
    // "BC". The loop below needs the final zero: without it find() would return npos, npos + 1
    // wraps to 0, and `rest` would never shrink.
    if (bytes.empty() || bytes.back() != '\0') return reportProtocolError(socket, "a pack without its zero byte");
    std::string_view rest = bytes;
    while (!rest.empty()) {
        const auto end = rest.find('\0');
        received(socket, rest.substr(0, end));
        rest.remove_prefix(end + 1);
    }
}

void Server::received(SocketId socket, std::string_view text) {
    pugi::xml_document document;
    // A failed parse becomes a null node, whose name is empty, so the next check catches broken
    // XML and a wrong root alike. The nodes belong to `document`, so they are valid only until
    // this method returns.
    const pugi::xml_node pack =
        document.load_buffer(text.data(), text.size()) ? document.document_element() : pugi::xml_node();
    if (std::string_view(pack.name()) != "pack") return reportProtocolError(socket, "a pack that cannot be read");
    const std::size_t length = pack.attribute("len").as_ullong();
    // The length covers the whole text of the pack without its zero byte, in the units that
    // wire::unitsOf() counts.
    if (length != wire::unitsOf(text)) return reportProtocolError(socket, "a pack with a wrong length");
    // Packs before the logon have no signature, and that of a forgotten session can't be checked.
    const auto known = sessions_.find(pack.attribute("hsh").value());
    if (known != sessions_.end() &&
        wire::sign(length, pack.attribute("seq").as_ullong(), known->second->keys) != pack.attribute("sgn").value())
        return reportProtocolError(socket, "a pack with a wrong signature");
    for (const pugi::xml_node element : pack.children()) requested(socket, element);
}

void Server::requested(SocketId socket, pugi::xml_node element) {
    const auto connection = connections_.find(socket);
    if (connection == connections_.end()) return;
    if (!std::string_view(element.name()).starts_with("cmd"))
        return reportProtocolError(socket, "an element that is no request: " + std::string(element.name()));
    const std::int64_t id = element.attribute("id").as_llong();
    // Noted before any fault applies, so a request that is met with silence stays in the set and
    // unanswered() reports it.
    connection->second.waiting.insert(id);

    Call call;
    call.path = element.attribute("path").value();
    call.proxy = connection->second.proxy;
    call.data = element;
    call.session = connection->second.session;
    call.socket = socket;
    const Fault fault = takeFault(call.path);
    if (fault.kind == "silent") return;
    const auto passes = [&] { return !passes_ || passes_(call.path); };
    if (fault.kind == "cut" || !passes()) return dropSocket(socket);

    pugi::xml_document document;
    // While this is set, push() only stores commands, which keeps those that a handler sends
    // behind the answer. sendHeld() at the end clears it again.
    connection->second.asking = true;
    run(call, document, fault);
    if (!passes()) return dropSocket(socket);
    pugi::xml_node answer = document.document_element();
    // Id 7 becomes 100007, which matches no request the client is likely to have open; `deliver`
    // still removes the real 7 from the waiting ids.
    if (fault.kind == "unknown") answer.attribute("id").set_value(id + 100000);
    const std::string text = textOf(answer);
    // Holds copies, because a late answer is sent after `document` is gone. The connection may
    // have closed by then too, so it is looked up again.
    const auto deliver = [this, socket, id, text, twice = fault.kind == "twice"] {
        if (const auto connection = connections_.find(socket); connection != connections_.end())
            connection->second.waiting.erase(id);
        send(socket, text);
        if (twice) send(socket, text);
    };
    // Only the answer waits here; commands held during the request go out right away through
    // sendHeld().
    if (fault.kind == "late")
        after(fault.value, deliver);
    else
        deliver();
    sendHeld(socket);
}

// Answers of the game server hold their content directly, those of the proxy in front of it inside an "ok".
void Server::run(Call& call, pugi::xml_node into, const Fault& fault) {
    const std::string_view kind = call.data.name();
    const bool direct = kind == "cmd_cts";
    pugi::xml_node answer = into.append_child(direct ? "msg_stc" : kind == "cmd_ctp" ? "msg_ptc" : "msg_rtc");
    answer.append_attribute("id") = call.data.attribute("id").value();
    if (!direct) answer.append_attribute("path") = call.path.c_str();
    call.answer = direct ? answer : answer.append_child("ok");

    auto found = answers_.find(call.path);
    if (found == answers_.end())
        found = answers_.find("*" + call.path.substr(std::min(call.path.rfind('/'), call.path.size())));
    // The order decides: an ordered error replaces the handler altogether, and without a session
    // only paths under "/session/user/" reach theirs.
    if (fault.kind == "error")
        call.error = static_cast<int>(fault.value);
    else if (!call.session && !call.path.starts_with("/session/user/"))
        call.error = 1;
    else if (found != answers_.end())
        found->second(call);
    else {
        call.error = 1;
        complaints_.push_back("nobody answers " + call.path);
    }
    if (!call.error) return;
    // Throws away whatever the handler had written before it set the error, including the "ok"
    // element, so call.answer of such a call must not be used afterwards.
    answer.remove_children();
    // The lobby's errors come as the proxy's do, without the attribute.
    if (direct && !call.path.starts_with("/lobby/")) answer.append_attribute("error") = call.error;
    put(answer.append_child("error"), "id", call.error, "code", call.error);
}

namespace {

std::string commandOf(const std::string& path, const Server::Fill& fill, const std::string& id = {}) {
    pugi::xml_document document;
    pugi::xml_node command = document.append_child("cmd_stc");
    if (!id.empty()) command.append_attribute("id") = id.c_str();
    command.append_attribute("path") = path.c_str();
    if (fill) fill(command);
    return textOf(command);
}

}  // namespace

void Server::push(Session& session, const std::string& path, const Fill& fill, const std::string& id) {
    // A session without a connection has socket 0, which is not found, so `fill` isn't even
    // called.
    const auto connection = connections_.find(session.socket);
    if (connection == connections_.end()) return;
    if (passes_ && !passes_(path)) return dropSocket(session.socket);
    connection->second.held.push_back(commandOf(path, fill, id));
    if (!connection->second.asking) sendHeld(session.socket);
}

void Server::push(const std::vector<Session*>& sessions, const std::string& path, const Fill& fill) {
    for (Session* session : sessions) push(*session, path, fill);
}

void Server::pushFirst(Session& session, const std::string& path, const Fill& fill) {
    // Skips the held list. During a request the answer is not yet sent, so this command gets a
    // lower sequence number and arrives ahead of it.
    send(session.socket, commandOf(path, fill));
}

void Server::sendHeld(SocketId socket) {
    const auto connection = connections_.find(socket);
    if (connection == connections_.end()) return;
    connection->second.asking = false;
    // The list is emptied as it is taken, so no command goes out twice.
    for (const std::string& element : std::exchange(connection->second.held, {})) send(socket, element);
}

void Server::send(SocketId socket, const std::string& element) {
    const auto connection = connections_.find(socket);
    if (connection == connections_.end()) return;
    // The pack gets its number and signature now, not at the flush, so it carries the keys the
    // connection has at this moment, or empty ones before the logon. Numbers start at 1 for each
    // connection and follow the order of `turn`.
    connection->second.turn.push_back(
        wire::pack(element, ++connection->second.sequence,
                   connection->second.session ? connection->second.session->keys : wire::Keys()));
    // When messages are to be joined, they stay in `turn` until poll() or closeSocket() flushes.
    if (!join_) flush();
}

// Sends what each connection has collected, joined into one message if join_ is set. Undelayed
// messages are cut into pieces of splitAt_ bytes: 10 bytes with splitAt_ 4 leave as 4, 4 and 2.
// Delayed ones go out whole.
void Server::flush() {
    for (auto& [socket, connection] : connections_) {
        if (connection.turn.empty()) continue;
        std::vector<std::string> messages;
        messages.swap(connection.turn);
        if (join_) {
            for (std::size_t i = 1; i < messages.size(); ++i) messages.front() += messages[i];
            messages.resize(1);
        }
        for (std::string& message : messages) {
            // Messages keep their order, also when the delay has just become shorter.
            if (slow_ || arrives_ >= now()) {
                // With a delay of 200 a message at 1000 arrives at 1200. If the delay is switched
                // off at 1050, the next message still gets 1200, in a timer with a higher number,
                // and so stays behind the first. arrives_ is shared by all connections.
                arrives_ = std::max(arrives_, now() + slow_);
                after(arrives_ - now(), [this, socket = socket, message] { transport_->send(socket, message); });
            } else if (!splitAt_)
                transport_->send(socket, std::move(message));
            else
                for (std::size_t at = 0; at < message.size(); at += splitAt_)
                    transport_->send(socket, message.substr(at, splitAt_));
        }
    }
}

void Server::closeSocket(SocketId socket, int code) {
    // Held commands move to `turn` and `turn` to the transport before the close, so the client
    // still gets them; dropSocket() sends nothing first.
    sendHeld(socket);
    flush();
    transport_->close(socket, code);
}

void Server::dropSocket(SocketId socket) {
    transport_->drop(socket);
}

// The set is sorted, so its last element is the greatest id; that is the latest request as long as
// the client counts its ids upwards.
std::string Server::unanswered(SocketId socket) const {
    const auto connection = connections_.find(socket);
    return connection == connections_.end() || connection->second.waiting.empty()
               ? std::string()
               : std::to_string(*connection->second.waiting.rbegin());
}

// HTTP

void Server::onRequest(HttpRequest request) {
    const RequestId id = request.id;
    // Commands work whatever faults are on.
    if (request.path == "/control" && options_.control && request.method == "POST") {
        const std::string said = control(request.body);
        // The status comes from the text alone: any reply that contains "unknown command" is sent
        // with 400, even if other commands in the same body worked.
        const bool understood = said.find("unknown command") == std::string::npos;
        transport_->answer(id, {understood ? 200 : 400, "text/plain; charset=utf-8", said, {}});
        return;
    }
    // For a pack, the path of the command inside counts for faults and the watch function, not
    // that of the proxy it was posted to.
    const bool isPack = !request.header("x-mepscmd").empty();
    const std::string path = isPack ? request.header("x-mepscmdpath") : request.path;
    const Fault fault = takeFault(path);
    if (fault.kind == "silent") return;
    const auto passes = [&] { return !passes_ || passes_(path); };
    if (!passes()) return transport_->drop(id);

    HttpAnswer answer;
    answer.status = 404;
    answer.type = "text/plain; charset=utf-8";
    answer.body = "nothing here";
    // Only requests of clients need the marker. Browsers send no content type with a GET, and another one with a form.
    const std::string type = request.header("content-type");
    // A GET with a content type or any request with text/xml needs the marker; a plain browser GET
    // without a content type passes.
    if (request.header("x-meps") != options_.marker &&
        (type.starts_with("text/xml") || (request.method == "GET" && !type.empty()))) {
        complaints_.push_back("a request without the marker: " + request.path);
        answer.status = 403;
    } else if (isPack) {
        answer = httpPack(request, fault);
    } else if (fault.kind == "error") {
        answer = {.body = fmt::format(R"(<error id="{0}" code="{0}"/>)", fault.value)};
    } else {
        // The page with the longest beginning of this path.
        const HttpPage* page = nullptr;
        // The map is sorted, and of two beginnings of the same path the shorter sorts first, so
        // the last match is the longest: for "/a/b/c", "/a/b" comes after "/a" and wins.
        for (const auto& [begin, candidate] : pages_)
            if (request.path.starts_with(begin)) page = &candidate;
        if (page)
            answer = (*page)(request);
        else if (fault.kind != "http")
            complaints_.push_back("nobody answers " + request.path);
    }
    // Replaces the answer after the page has run, so whatever the page changed in the server stays
    // changed.
    if (fault.kind == "http") answer = {static_cast<int>(fault.value), "text/html", "<html>out of order</html>", {}};
    if (fault.kind == "cut") answer.cutAt = static_cast<std::size_t>(fault.value);
    if (!passes()) return transport_->drop(id);
    // Both delays add up: a general 200 ms and a late fault of 500 ms give 700 ms. The answer is
    // copied into the timer, since this call has ended by then.
    if (const std::int64_t late = slow_ + (fault.kind == "late" ? fault.value : 0))
        after(late, [this, id, answer] { transport_->answer(id, answer); });
    else
        transport_->answer(id, std::move(answer));
}

void Server::onScript(const std::string& pathBegin, Answer answer) {
    onHttp(pathBegin, [this, answer = std::move(answer)](const HttpRequest& request) {
        pugi::xml_document asked;
        pugi::xml_document document;
        asked.load_string(request.body.c_str());
        Call call;
        call.path = request.path;
        call.http = &request;
        call.data = asked.document_element();
        call.answer = document.append_child("ok");
        // The first element with a "key" attribute supplies the key; only if there is none does
        // the query string count. sessions_ is sorted by hsh, so finding the key takes a full
        // pass. Without a match the handler still runs, with a null session.
        const pugi::xml_node signer = asked.find_node([](pugi::xml_node node) { return node.attribute("key"); });
        const std::string key = signer ? signer.attribute("key").value() : wire::parameter(request.query, "key");
        for (const auto& [hsh, session] : sessions_)
            if (session->keys.key == key) call.session = session.get();
        answer(call);
        if (call.error) {
            // Removes the "ok" element with everything the handler wrote, so the error becomes the
            // root of the reply.
            document.reset();
            put(document.append_child("error"), "id", call.error, "code", call.error);
        }
        return HttpAnswer{.body = textOf(document.document_element())};
    });
}

HttpAnswer Server::httpPack(const HttpRequest& request, const Fault& fault) {
    const auto refuse = [this](const char* what) {
        complaints_.push_back(what);
        return HttpAnswer{.body = R"(<error code="1"/>)"};
    };
    // Here the length is the number of bytes in the body, as wire::digits8() writes it, while a
    // pack on the socket is measured by wire::unitsOf().
    if (request.header("x-mepspacklen") != wire::digits8(request.body.size()))
        return refuse("a request with a wrong length");
    pugi::xml_document document;
    if (!document.load_string(request.body.c_str())) return refuse("a request that cannot be read");

    Call call;
    call.data = document.document_element();
    call.path = call.data.attribute("path").value();
    call.proxy = request.path;
    // A session that belongs to another proxy counts as unknown: the call goes on without one, and
    // run() then answers with error 1 unless the path allows that.
    if (const auto known = sessions_.find(request.header("x-mepspackhsh"));
        known != sessions_.end() && known->second->proxy == call.proxy) {
        call.session = known->second.get();
        const auto sequence = static_cast<std::size_t>(wire::number(request.header("x-mepspackseq")));
        if (wire::sign(request.body.size(), sequence, call.session->keys) != request.header("x-mepspacksgn"))
            return refuse("a request with a wrong signature");
    }
    pugi::xml_document answer;
    run(call, answer, fault);
    return {.body = textOf(answer.document_element())};
}

// The state that is kept between two runs

void Server::openState() {
    if (options_.state.empty()) return;
    // Made absolute first, because a bare file name has an empty parent path, which could not be
    // created.
    const fs::path file = options_.state, folder = fs::absolute(file).parent_path();
    std::error_code none;
    // Only a folder that was created just now gets its permissions narrowed; one that already
    // existed keeps its own.
    if (fs::create_directories(folder, none)) fs::permissions(folder, fs::perms::owner_all, none);
    // Two servers would overwrite each other's players.
    stateLock_ = ::open((options_.state + ".lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, S_IRUSR | S_IWUSR);
    // LOCK_NB makes a second server find out at once instead of hanging. Only EWOULDBLOCK means
    // that another one holds the lock; if locking fails for another reason, the state is still
    // used.
    if (stateLock_ < 0 || (flock(stateLock_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)) {
        reportProtocolError(
            0, (stateLock_ < 0 ? "no players can be kept in " : "another game server has the players of ") +
                   options_.state + ": this one forgets its own");
        // An empty path also turns saveState() off, so the other server's file is never touched.
        options_.state.clear();
        return;
    }
    pugi::xml_document document;
    if (document.load_file(file.c_str()) && document.child("state")) {
        for (Service* service : order_) service->load(document.child("state"));
    } else if (fs::exists(file, none)) {
        // The unreadable file is moved aside, because the next save would overwrite it. Earlier
        // copies are kept too: the names run ".unreadable", ".unreadable-2", ".unreadable-3". A
        // file that doesn't exist is an ordinary first start and causes no complaint.
        std::string copy = options_.state + ".unreadable";
        for (int number = 2; fs::exists(copy, none); ++number)
            copy = fmt::format("{}.unreadable-{}", options_.state, number);
        fs::rename(file, copy, none);
        reportProtocolError(0, "the players could not be read; their file is now " + copy);
    }
}

void Server::saveState() {
    if (options_.state.empty()) return;
    pugi::xml_document document;
    const pugi::xml_node state = document.append_child("state");
    for (const Service* service : order_) service->save(state);
    std::ostringstream out;
    document.save(out, "  ");
    // Compares with the last text written, so the timer leaves an unchanged file alone.
    // savedState_ changes only after a successful write, so a failed one is tried again at the
    // next save.
    if (out.str() == savedState_) return;
    // The file holds the passwords that the server has drawn: keepFile() lets only its owner read it.
    if (keepFile(options_.state, out.str()))
        savedState_ = out.str();
    else
        reportProtocolError(0, "the players could not be written to " + options_.state);
}

std::int64_t Server::atStake(int user) const {
    std::int64_t sum = 0;
    for (const Service* service : order_) sum += service->atStake(user);
    return sum;
}

// A service that doesn't override inPlay() contributes its atStake() here, so the two sums differ
// only through services that tell the two apart.
std::int64_t Server::inPlay(int user) const {
    std::int64_t sum = 0;
    for (const Service* service : order_) sum += service->inPlay(user);
    return sum;
}

}  // namespace localserver
