/*
 * Keeps track of who is in which chat room and passes messages, gifts, arrivals and departures to
 * the sessions there. The lobby's room has its own list of guests, while the people at a table are
 * worked out from the lobby's tables whenever they are needed. Requests, console commands and
 * automatic replies all speak through one method, which drops lines from anybody outside the room,
 * so a speaker has to be in the room first. It also keeps the latest messages, which are sent
 * again to a session that enters or asks about the room.
 */
#include <algorithm>
#include <deque>

#include "localserver/AutoReply.h"
#include "localserver/Lobby.h"

namespace localserver {

namespace {

constexpr const char* hall = "1";  // the lobby's chat room
constexpr std::size_t regulars = 12;

/// The chat rooms: that of the lobby, and one for each table, named by its id, for everybody who is there.
class ChatRooms final : public Service {
public:
    explicit ChatRooms(Server& server)
        : Service(server), people_(server.service<People>()), lobby_(server.service<Lobby>()) {
        // Some made-up people who are present are in the lobby's chat from the start, at most
        // `regulars` of them.
        for (const auto& [id, person] : people_.all())
            if (person.isBot && person.present && guests_.size() < regulars) guests_.push_back(id);
        lobby_.counters["chat.1"] = [this] { return guests_.size(); };
        requests();
        server.onCommand("say", "ROOM ID TEXT: somebody, also one of the made-up people, says something in a chat room",
                         [this](const Command& command) {
                             const std::string room = command.word(0);
                             const int id = static_cast<int>(command.number(1));
                             // Only the lobby's chat can be entered this way. At a table the
                             // person must already be there, or post() drops the line.
                             if (room == hall && people_.find(id)) enter(id);
                             // Finds the second space: in "1 42 hello there" it is at index 4, and
                             // "hello there" is posted. Without a second space nothing is said.
                             const auto text = command.text.find(' ', command.text.find(' ') + 1);
                             if (text != std::string::npos) post(room, id, wire::escape(command.text.substr(text + 1)));
                         });
        server.onCommand("room_close", "ROOM: a chat room is gone", [this](const Command& command) {
            this->server.push(sessionsIn(command.word(0)), "/chat/room_del",
                              [&](pugi::xml_node node) { put(node.append_child("room"), "id", command.word(0)); });
        });
    }

    void came(Table& table, Person& person) override {
        announceVisitor("/chat/user_add", std::to_string(table.id), person.id);
    }
    void left(Table& table, Person& person) override {
        const std::string room = std::to_string(table.id);
        announceVisitor("/chat/user_del", room, person.id);
        // Once the last person has gone, the table's lines are dropped, so that the next people
        // there don't get them.
        if (usersIn(room).empty()) said_.erase(room);
    }
    void sessionEnded(Session& session) override { leave(session); }

private:
    struct Line {
        int from;
        std::string text, guid, date;
    };

    // Returns a copy, which callers may change. A table that doesn't exist gives an empty list, so
    // nobody counts as being in that room.
    std::vector<int> usersIn(const std::string& room) {
        if (room == hall) return guests_;
        std::vector<int> users;
        if (const Table* table = lobby_.table(static_cast<int>(wire::number(room))))
            for (const auto* list : {&table->places, &table->waiters, &table->watchers})
                for (const int id : *list) {
                    const Person* person = people_.find(id);
                    // A table's lists can name somebody whose own record points elsewhere; they
                    // don't count. An id that is in several lists is taken once.
                    if (person && person->table == room && std::find(users.begin(), users.end(), id) == users.end())
                        users.push_back(id);
                }
        return users;
    }
    bool isIn(const std::string& room, int user) {
        const auto users = usersIn(room);
        return std::find(users.begin(), users.end(), user) != users.end();
    }
    // A user with several sessions gets the push in each of them. `but` leaves out one user with
    // all their sessions.
    std::vector<Session*> sessionsIn(const std::string& room, int but = 0) {
        std::vector<Session*> sessions;
        for (const int user : usersIn(room))
            if (user != but)
                for (Session* session : server.sessionsOf(user)) sessions.push_back(session);
        return sessions;
    }

    // The visitor's own sessions are left out: only the others in the room are told.
    void announceVisitor(const char* path, const std::string& room, int user) {
        server.push(sessionsIn(room, user), path,
                    [&](pugi::xml_node command) { put(command.append_child("user"), "room_id", room, "id", user); });
    }
    void enter(int user) {
        // Keeps each id in the list once, and a second session of the same player is not announced
        // again.
        if (isIn(hall, user)) return;
        guests_.push_back(user);
        announceVisitor("/chat/user_add", hall, user);
    }
    /// A player who has another session in the lobby's chat stays there.
    void leave(Session& session) {
        // The session is removed before the others are checked, so it can't count as one that
        // stays. A session that isn't in the lobby's chat ends here, so leaving first and
        // disconnecting later announces the departure once.
        if (!visitors_.erase(&session)) return;
        for (const Session* other : server.sessionsOf(session.user))
            if (visitors_.contains(other)) return;
        std::erase(guests_, session.user);
        announceVisitor("/chat/user_del", hall, session.user);
    }
    // The sender's sessions get the line, too. A gift is pushed but not kept, so tellAgain() never
    // repeats it.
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
        // The 21st line pushes out the oldest.
        if (lines.size() > 20) lines.pop_front();
    }
    // Returns the new message node, so that callers can add what only they send: the gift, or the
    // date of a repeated line.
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

    /// One of the made-up people answers a player for all. Nobody does if another player is there, who may answer.
    void autoReply(const std::string& room, int user) {
        std::vector<int> others = usersIn(room);
        std::erase(others, user);
        // The check for an empty list is needed because all_of is true for one, and there would be
        // nobody to draw from below.
        if (others.empty() || !std::ranges::all_of(others, [this](int id) { return people_.isBot(id); })) return;
        // The second argument tells rooms apart: "hall" for the lobby's chat, "table 7" for room
        // "7". If the text comes back empty, nobody says anything.
        const std::string text = server.service<AutoReply>().to(user, room == hall ? "hall" : "table " + room);
        if (!text.empty()) post(room, server.drawOf(others), wire::escape(text));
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
            // The session enters before the check below, which would otherwise refuse a newcomer.
            // For a table this request adds nobody: the player has to be there already, or gets
            // error 1.
            if (room == hall) {
                visitors_.insert(call.session);
                enter(user);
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
            // Only the lobby's chat is left by request. For a table nothing happens here, as its
            // visitors follow from the table's own lists.
            if (room == hall) leave(*call.session);
        });
        // Both paths share one handler. Whether the line goes out as a gift depends on `gift_id`
        // alone, and a missing one reads as 0, an ordinary message.
        for (const char* path : {"/chat/room_message", "/chat/room_gift"})
            server.on(path, [this](Call& call) {
                const pugi::xml_node message = call.data.child("message");
                const std::string room = message.attribute("room_id").value();
                const int user = call.session->user;
                const std::string text = message.attribute("text").value();
                // Players speak only under their own id, and only in a room where they are.
                if (message.attribute("user_from_id").as_int() != user || !isIn(room, user)) {
                    call.error = 1;
                    return;
                }
                const int gift = message.attribute("gift_id").as_int();
                post(room, user, text, gift);
                // Comes after post(), so that the reply follows the line it answers.
                if (!gift) autoReply(room, user);
            });
    }

    People& people_;
    Lobby& lobby_;
    // Holds made-up people as well as players, each id once.
    std::vector<int> guests_;                              // everybody in the lobby's chat
    // Decides when a player has really left: their id stays in `guests_` while one of their
    // sessions is in here. sessionEnded() takes out the pointer of a session that ends.
    std::set<const Session*> visitors_;                    // the sessions of real players there
    std::map<std::string, std::deque<Line>> said_;         // the last lines of each room
    // Counts up by one for each message or gift. Starting from the current date instead of 0 puts
    // the first guid of a run beyond the one at which an earlier run began.
    std::int64_t lastGuid_ = server.dateOf(server.now());  // clients remember those of earlier runs
};

const Offered<ChatRooms> declaration;

}  // namespace
}  // namespace localserver
