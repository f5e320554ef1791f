#include <fmt/format.h>
#include <algorithm>
#include <deque>

#include "localserver/BotChat.h"

namespace localserver {

namespace {

constexpr const char* hall = "1";  // the lobby's chat room
constexpr std::size_t regulars = 12;

/// The chat rooms: that of the lobby, and one for each table, named by its id, for everybody who is there.
class ChatRooms final : public Service {
public:
    explicit ChatRooms(Server& server)
        : Service(server),
          people_(server.service<People>()),
          lobby_(server.service<Lobby>()),
          talk_(server.service<BotChat>()) {
        for (const auto& [id, person] : people_.all())
            if (person.isBot && person.present && guests_.size() < regulars) guests_.push_back(id);
        lobby_.counters["chat.1"] = [this] { return guests_.size(); };
        requests();
        if (server.options().greets) server.every(5000, [this] { callToTables(); });
        server.onCommand("say", "ROOM ID TEXT: somebody, also one of the made-up people, says something in a chat room",
                         [this](const Command& command) {
                             const std::string room = command.word(0);
                             const int id = static_cast<int>(command.number(1));
                             if (room == hall && people_.find(id)) enter(id);
                             const auto text = command.text.find(' ', command.text.find(' ') + 1);
                             if (text != std::string::npos) post(room, id, wire::escape(command.text.substr(text + 1)));
                         });
        server.onCommand("room_close", "ROOM: a chat room is gone", [this](const Command& command) {
            this->server.push(sessionsIn(command.word(0)), "/chat/room_del",
                              [&](pugi::xml_node node) { put(node.append_child("room"), "id", command.word(0)); });
        });
    }

    void came(Table& table, Person& person) override {
        const std::string room = std::to_string(table.id);
        announceVisitor("/chat/user_add", room, person.id);
        if (const int host = talk_.hostOf(table, person.id)) welcome(room, person.id, host);
    }
    void left(Table& table, Person& person) override {
        const std::string room = std::to_string(table.id);
        announceVisitor("/chat/user_del", room, person.id);
        if (usersIn(room).empty()) said_.erase(room);
    }
    void sessionEnded(Session& session) override { leave(session); }
    void scored(const std::string&, const std::map<int, Outcome>& round) override {
        if (!server.options().greets) return;
        for (const auto& [user, outcome] : round) {
            const Person* person = people_.find(user);
            const std::int64_t won = outcome.win - outcome.bet;
            if (won > 0 && person && !person->isBot && (won >= 10 * outcome.bet || won >= person->balance / 3))
                praise(person->table, user);
        }
    }

private:
    struct Line {
        int from;
        std::string text, guid, date;
    };

    std::vector<int> usersIn(const std::string& room) {
        if (room == hall) return guests_;
        std::vector<int> users;
        if (const Table* table = lobby_.table(static_cast<int>(wire::number(room))))
            for (const auto* list : {&table->places, &table->waiters, &table->watchers})
                for (const int id : *list) {
                    const Person* person = people_.find(id);
                    if (person && person->table == room && std::find(users.begin(), users.end(), id) == users.end())
                        users.push_back(id);
                }
        return users;
    }
    bool isIn(const std::string& room, int user) {
        const auto users = usersIn(room);
        return std::find(users.begin(), users.end(), user) != users.end();
    }
    std::vector<Session*> sessionsIn(const std::string& room, int but = 0) {
        std::vector<Session*> sessions;
        for (const int user : usersIn(room))
            if (user != but)
                for (Session* session : server.sessionsOf(user)) sessions.push_back(session);
        return sessions;
    }

    void announceVisitor(const char* path, const std::string& room, int user) {
        server.push(sessionsIn(room, user), path,
                    [&](pugi::xml_node command) { put(command.append_child("user"), "room_id", room, "id", user); });
    }
    void enter(int user) {
        if (isIn(hall, user)) return;
        guests_.push_back(user);
        announceVisitor("/chat/user_add", hall, user);
    }
    /// A player who has another session in the lobby's chat stays there.
    void leave(Session& session) {
        if (!visitors_.erase(&session)) return;
        for (const Session* other : server.sessionsOf(session.user))
            if (visitors_.contains(other)) return;
        std::erase(guests_, session.user);
        announceVisitor("/chat/user_del", hall, session.user);
    }
    void post(const std::string& room, int from, const std::string& text, int gift = 0) {
        if (!isIn(room, from)) return;
        const Line line{from, text, "r" + std::to_string(++lastGuid_), server.dateTime()};
        server.push(sessionsIn(room), gift ? "/chat/room_gift" : "/chat/room_message", [&](pugi::xml_node command) {
            const pugi::xml_node message = fill(command, room, line);
            if (gift) put(message, "gift", gift);
        });
        if (gift) return;
        auto& lines = said_[room];
        lines.push_back(line);
        if (lines.size() > 20) lines.pop_front();
    }
    static pugi::xml_node fill(pugi::xml_node command, const std::string& room, const Line& line) {
        pugi::xml_node message = command.append_child("message");
        put(message, "room_id", room, "user_from_id", line.from, "text", line.text, "guid", line.guid);
        return message;
    }
    /// Sends the last lines of a room. Clients that were here before know some of them by their guids.
    void tellAgain(Session& session, const std::string& room) {
        for (const Line& line : said_[room])
            server.push(session, "/chat/room_message",
                        [&](pugi::xml_node command) { put(fill(command, room, line), "date", line.date); });
    }

    /// The made-up people of a room, if the player is alone with them. Empty if others are there, who might answer;
    /// but nobody waits for those when the player writes of danger or debts.
    std::vector<int> companyOf(const std::string& room, int player, const Topic* topic = nullptr) {
        std::vector<int> others = usersIn(room);
        if (!std::erase(others, player)) return {};
        const bool alone = !std::erase_if(others, [this](int id) { return !people_.isBot(id); });
        return alone || (topic && topic->sad && topic->matters) ? others : std::vector<int>();
    }
    int anyOf(const std::vector<int>& users) {
        return users[static_cast<std::size_t>(talk_.draw(0, static_cast<int>(users.size()) - 1))];
    }

    /// Says a sentence of this topic, unless the player has read them all.
    bool sayOne(const char* topic, const std::string& room, int speaker, int user) {
        const std::string text = talk_.say(topic, speaker, user);
        if (!text.empty()) post(room, speaker, wire::escape(text));
        return !text.empty();
    }

    /// Lets somebody greet or praise the player later, in place of what they would have heard next in this room. An
    /// answer to the player's own words comes first: then nothing else is said.
    void saySoon(const std::string& room, int user, int milliseconds, std::function<void()> act) {
        Next& next = next_[{room, user}];
        if (next.remark.topic) return;
        server.cancel(next.timer);
        next.timer = server.after(milliseconds, std::move(act));
    }

    /// One of the made-up people in the room answers. If there are at least three, a second one sometimes does, too.
    void reply(const std::string& room, int user) {
        const Next heard = next_.extract({room, user}).mapped();
        const Topic& topic = *heard.remark.topic;
        std::vector<int> others = companyOf(room, user, &topic);
        if (others.empty()) return;
        // In company, nobody has to answer each short remark, but the first one gets an answer in place of a greeting.
        const bool isPlain = topic.name == "neutral" && !heard.remark.isLong && !heard.to;
        if (isPlain && greeted_.contains(user) && talk_.draw(0, 2)) return;
        int speaker = anyOf(others);
        const auto isHere = [&](int id) { return std::ranges::find(others, id) != others.end(); };
        const auto last = std::ranges::find_if(said_[room].rbegin(), said_[room].rend(),
                                               [&](const Line& line) { return isHere(line.from); });
        if (isHere(heard.to))
            speaker = heard.to;
        else if (last != said_[room].rend() && talk_.draw(0, 2))
            speaker = last->from;  // whoever spoke last goes on
        const Topic* meeting = talk_.meet({speaker, user}, heard.remark);
        // If the speaker can't play, somebody else answers who can, unless the player has named one of them.
        for (std::size_t i = 0; (topic.meets || topic.comes) && !meeting && !heard.to && i < others.size(); ++i)
            if ((meeting = talk_.meet({others[i], user}, heard.remark))) speaker = others[i];
        const std::string text = talk_.answer({speaker, user}, heard.remark, meeting);
        if (text.empty()) return;
        greeted_[user] = server.now();
        post(room, speaker, wire::escape(text));
        if (others.size() < 3 || !topic.isCommon() || talk_.draw(0, 2)) return;
        saySoon(room, user, talk_.draw(1000, 3000), [this, room, user, speaker, remark = heard.remark] {
            std::vector<int> rest = companyOf(room, user);
            std::erase(rest, speaker);
            if (rest.empty()) return;
            const int second = anyOf(rest);
            const std::string more = talk_.second({second, user}, remark);
            if (!more.empty()) post(room, second, wire::escape(more));
        });
    }

    /// A made-up person greets a player who has just come in.
    void greet(const std::string& room, int user) {
        if (!server.options().greets) return;
        saySoon(room, user, talk_.draw(3000, 7000), [this, room, user] {
            const std::vector<int> others = companyOf(room, user);
            if (others.empty()) return;
            const auto [last, first] = greeted_.try_emplace(user);
            if (!first && server.now() - last->second < pause) return;
            last->second = server.now();
            sayOne("greeting", room, anyOf(others), user);
        });
    }

    /// The host greets the player whom they waited for, unless the player speaks first.
    void welcome(const std::string& room, int user, int host) {
        saySoon(room, user, talk_.draw(3000, 5000), [this, room, user, host] {
            if (!isIn(room, user) || !isIn(room, host)) return;
            if (sayOne("greeting", room, host, user)) greeted_[user] = server.now();
        });
    }

    /// A neighbour at the table praises a great win some seconds later, when everybody has seen it, unless the player
    /// speaks first.
    void praise(const std::string& room, int user) {
        if (companyOf(room, user).empty()) return;
        const auto [last, first] = praised_.try_emplace(user, server.now());
        if (!first && server.now() - last->second < pause) return;
        last->second = server.now();
        saySoon(room, user, talk_.draw(9000, 11'000), [this, room, user] {
            const std::vector<int> others = companyOf(room, user);
            if (!others.empty()) sayOne("praise", room, anyOf(others), user);
        });
    }

    /// A made-up person in the lobby's chat tells a player there of a free seat.
    void callToTables() {
        for (const Session* session : visitors_) {
            const int user = session->user;
            const std::vector<int> others = companyOf(hall, user);
            if (others.empty() || !session->socket || !people_.find(user)->table.empty()) continue;
            if (server.now() < called_[user]) continue;
            const int host = anyOf(others);
            const std::string text = talk_.invitation(host, user);
            if (text.empty()) continue;
            called_[user] = server.now() + pause;
            post(hall, host, wire::escape(text));
        }
    }

    void answer(Call& call, const std::string& room) {
        pugi::xml_node users = call.answer.append_child("room").append_child("users");
        for (const int id : usersIn(room)) put(users.append_child("user"), "id", id);
        tellAgain(*call.session, room);
    }
    void requests() {
        server.on("/chat/user_add", [this](Call& call) {
            const pugi::xml_node asked = call.data.child("room");
            const std::string room = asked.attribute("id").value();
            const int user = call.session->user;
            if (room == hall) {
                visitors_.insert(call.session);
                enter(user);
                called_[user] = std::max(called_[user], this->server.now() + firstCall);
                greet(room, user);
            }
            if (asked.attribute("user_id").as_int() == user && isIn(room, user))
                answer(call, room);
            else
                call.error = 1;
        });
        server.on("/chat/room_info", [this](Call& call) {
            const std::string room = call.data.child("room").attribute("id").value();
            if (isIn(room, call.session->user))
                answer(call, room);
            else
                call.error = 1;
        });
        server.on("/chat/user_del", [this](Call& call) {
            const std::string room = call.data.child("room").attribute("id").value();
            if (room == hall) leave(*call.session);
        });
        for (const char* path : {"/chat/room_message", "/chat/room_gift"})
            server.on(path, [this](Call& call) {
                const pugi::xml_node message = call.data.child("message");
                const std::string room = message.attribute("room_id").value();
                const int user = call.session->user;
                const std::string text = message.attribute("text").value();
                if (message.attribute("user_from_id").as_int() != user || !isIn(room, user)) {
                    call.error = 1;
                    return;
                }
                const int gift = message.attribute("gift_id").as_int();
                post(room, user, text, gift);
                called_[user] = server.now() + pause;  // an invitation would look like the answer to this
                const std::string words = wire::unescape(text);
                std::vector<int> names = usersIn(room);
                std::erase(names, user);
                const Remark remark = talk_.read(user, words, names);
                const std::vector<int> others = companyOf(room, user, remark.topic);
                Next& next = next_[{room, user}];
                const bool isHeard = !gift && server.options().greets && !others.empty();
                if (!isHeard && next.remark.topic) return;  // the answer to earlier words still comes
                server.cancel(next.timer);                  // a greeting would look like the answer, too
                if (!isHeard) return;
                if (!next.remark.topic || remark.topic <= next.remark.topic) next.remark = remark;
                if (const int named = talk_.namedIn(words, others)) next.to = named;
                next.timer = server.after(talk_.draw(3000, 7000), [this, room, user] { reply(room, user); });
            });
    }

    static constexpr std::int64_t pause = 5 * 60'000, firstCall = 20'000;

    People& people_;
    Lobby& lobby_;
    BotChat& talk_;
    std::vector<int> guests_;                       // everybody in the lobby's chat
    std::set<const Session*> visitors_;             // the sessions of real players there
    std::map<std::string, std::deque<Line>> said_;  // the last lines of each room
    /// The next sentence to a player in a room: a greeting, praise, or the answer to what they said there.
    struct Next {
        Server::Timer timer = 0;
        Remark remark;  // what the player said; without a topic if this isn't an answer
        int to = 0;     // whom the player named
    };
    std::map<std::pair<std::string, int>, Next> next_;     // by room and player
    std::map<int, std::int64_t> greeted_;                  // when each player was last greeted
    std::map<int, std::int64_t> praised_;                  // when each player was last praised
    std::map<int, std::int64_t> called_;                   // before this moment nobody calls the player to a table
    std::int64_t lastGuid_ = server.dateOf(server.now());  // clients remember those of earlier runs
};

const Offered<ChatRooms> declaration;

}  // namespace
}  // namespace localserver
