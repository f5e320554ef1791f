#include <fmt/format.h>
#include <algorithm>

#include "localserver/Lobby.h"

namespace localserver {

namespace {

constexpr const char* hall = "1";  // where the lobby talks
constexpr std::size_t regulars = 12;

/// Where people talk: the lobby's room, and one for each table, named by its id, for everybody who is there.
class ChatRooms final : public Service {
public:
    explicit ChatRooms(Server& server) : Service(server), people_(server.the<People>()), lobby_(server.the<Lobby>()) {
        for (const auto& [id, person] : people_.all())
            if (person.madeUp && person.present && guests_.size() < regulars) guests_.push_back(id);
        lobby_.counters["chat.1"] = [this] { return guests_.size(); };
        requests();
        server.onCommand("say", "ROOM ID TEXT: somebody, also one of the made-up people, says something in a chat room",
                         [this](const Command& command) {
                             const std::string room = command.word(0);
                             const int id = static_cast<int>(command.number(1));
                             if (room == hall && people_.find(id)) enter(id);
                             const auto text = command.text.find(' ', command.text.find(' ') + 1);
                             if (text != std::string::npos) say(room, id, wire::escape(command.text.substr(text + 1)));
                         });
        server.onCommand("room_close", "ROOM: a chat room is gone", [this](const Command& command) {
            this->server.push(sessionsIn(command.word(0)), "/chat/room_del",
                              [&](pugi::xml_node node) { put(node.append_child("room"), "id", command.word(0)); });
        });
    }

    void came(Table& table, Person& person) override { tell("/chat/user_add", std::to_string(table.id), person.id); }
    void left(Table& table, Person& person) override { tell("/chat/user_del", std::to_string(table.id), person.id); }
    void ended(Session& session) override { leave(session); }

private:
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

    void tell(const char* path, const std::string& room, int user) {
        server.push(sessionsIn(room, user), path,
                    [&](pugi::xml_node command) { put(command.append_child("user"), "room_id", room, "id", user); });
    }
    void enter(int user) {
        if (isIn(hall, user)) return;
        guests_.push_back(user);
        tell("/chat/user_add", hall, user);
    }
    /// Who came in through another door meanwhile stays.
    void leave(Session& session) {
        if (!visitors_.erase(&session)) return;
        for (const Session* other : server.sessionsOf(session.user))
            if (visitors_.contains(other)) return;
        std::erase(guests_, session.user);
        tell("/chat/user_del", hall, session.user);
    }
    void say(const std::string& room, int from, const std::string& text, int gift = 0) {
        if (!isIn(room, from)) return;
        server.push(sessionsIn(room), gift ? "/chat/room_gift" : "/chat/room_message", [&](pugi::xml_node command) {
            pugi::xml_node message = command.append_child("message");
            put(message, "room_id", room, "user_from_id", from, "text", text);
            if (gift) put(message, "gift", gift);
        });
    }

    void fill(Call& call, const std::string& room) {
        pugi::xml_node users = call.answer.append_child("room").append_child("users");
        for (const int id : usersIn(room)) put(users.append_child("user"), "id", id);
    }
    void requests() {
        server.on("/chat/user_add", [this](Call& call) {
            const pugi::xml_node asked = call.data.child("room");
            const std::string room = asked.attribute("id").value();
            const int user = call.session->user;
            if (room == hall) {
                visitors_.insert(call.session);
                enter(user);
            }
            if (asked.attribute("user_id").as_int() == user && isIn(room, user))
                fill(call, room);
            else
                call.error = 1;
        });
        server.on("/chat/room_info", [this](Call& call) {
            const std::string room = call.data.child("room").attribute("id").value();
            if (isIn(room, call.session->user))
                fill(call, room);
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
                if (message.attribute("user_from_id").as_int() == user && isIn(room, user))
                    say(room, user, message.attribute("text").value(), message.attribute("gift_id").as_int());
                else
                    call.error = 1;
            });
    }

    People& people_;
    Lobby& lobby_;
    std::vector<int> guests_;            // of the lobby's room
    std::set<const Session*> visitors_;  // by which the real ones came there
};

const Offered<ChatRooms> declaration;

}  // namespace
}  // namespace localserver
