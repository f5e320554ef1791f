#include "localserver/Lobby.h"

#include <algorithm>
#include <fmt/format.h>
#include <numeric>

namespace localserver {

namespace {

const Offered<Lobby> offered;

struct GameKind {
    const char* handle;
    int game;
    int seats;
    std::vector<int> bets;
    const char* options;
};

const GameKind kinds[] = {
    {"blackjack_sixdeck", 54, 3, {1000, 1000, 5000, 5000, 25000, 100000, 500000}, "hidebet=0:timebet=30:roundtime=60"},
    {"roulette_europe", 48, 4, {500, 500, 1000, 1000, 5000, 25000, 100000, 250000}, "oneplay=0:hidebet=0:timebet=60"},
};

const char* const statuses[] = {
    "1:ordinary",       "1:ordinary", "1:ordinary", "3:vip;3:10,5:15,9:20,10:25", "5:club;5:15,9:20,10:25",
    "9:gold;9:20,10:25"};

constexpr const char* password = "1234";
constexpr int mostRooms = 9;

const GameKind* kindOf(const std::string& handle) {
    const auto found = std::find_if(std::begin(kinds), std::end(kinds),
                                    [&handle](const GameKind& kind) { return handle == kind.handle; });
    return found == std::end(kinds) ? nullptr : found;
}

double rateOf(const Person& person, int game) {
    const auto record = person.games.find(game);
    return record == person.games.end() ? 1000.0 : record->second.rate;
}

std::string join(const std::vector<int>& numbers) { return fmt::format("{}", fmt::join(numbers, ",")); }

}  // namespace

int Table::seated() const {
    return static_cast<int>(places.size() - static_cast<std::size_t>(std::count(places.begin(), places.end(), 0)));
}

bool Table::has(int user) const {
    const auto in = [user](const std::vector<int>& list) {
        return std::find(list.begin(), list.end(), user) != list.end();
    };
    return in(places) || in(waiters) || in(watchers);
}

Lobby::Lobby(Server& server) : Service(server), people_(server.the<People>()) {
    for (const GameKind& kind : kinds)
        for (int id = 1; id <= 3; ++id) room(kind.handle, id);
    answers();
    commands();
}

// Rooms open when somebody asks for them.
Room* Lobby::room(const std::string& handle, int id) {
    const GameKind* kind = kindOf(handle);
    if (!kind || id < 1 || id > mostRooms) return nullptr;
    const std::string key = handle + "." + std::to_string(id);
    if (const auto found = rooms_.find(key); found != rooms_.end()) return &found->second;
    Room& room = rooms_[key];
    room.handle = handle;
    room.id = id;
    for (int i = server.draw(8, 16); i > 0; --i) {
        Table& table = open(room);
        seatPeople(room, table, server.draw(0, kind->seats));
    }
    return &room;
}

Table* Lobby::table(Room& room, int id) {
    const auto found = room.tables.find(id);
    return found == room.tables.end() ? nullptr : &found->second;
}

Table& Lobby::open(Room& room) {
    const GameKind& kind = *kindOf(room.handle);
    Table& table = room.tables[++room.lastTable];
    table.id = room.lastTable;
    table.game = kind.game;
    table.bet = server.drawOf(kind.bets);
    table.places.assign(static_cast<std::size_t>(kind.seats), 0);
    table.status = server.drawOf(statuses);
    table.options = kind.options;
    table.password = server.draw(0, 7) ? "" : password;
    table.observe = server.draw(0, 9) > 0;
    return table;
}

void Lobby::close(Room& room, int id) {
    Table* gone = table(room, id);
    if (!gone) return;
    for (Session* session : sessionsAt(*gone)) server.push(*session, "/lobby/table_drop");
    for (const auto* list : {&gone->places, &gone->waiters, &gone->watchers})
        for (const int user : *list)
            if (Person* person = people_.find(user)) person->handle = person->room = person->table = "";
    room.tables.erase(id);
    for (Session* guest : room.guests)
        server.push(*guest, room.path() + "/room_update", [id](pugi::xml_node command) {
            command.append_child("table_del").append_child("table").append_attribute("id") = id;
        });
}

std::vector<Session*> Lobby::sessionsAt(const Table& table) {
    std::vector<Session*> list = server.sessions();
    std::erase_if(list, [&table](const Session* session) { return !table.has(session->user); });
    return list;
}

void Lobby::changed(Room& room, const Table& table, const std::string& entry, const Person* person, int place) {
    for (Session* guest : room.guests)
        server.push(*guest, room.path() + "/room_update",
                    [&](pugi::xml_node command) { fillShort(command.append_child("table_set"), table); });
    if (!person) return;
    for (Session* session : sessionsAt(table)) {
        server.push(*session, room.path() + "/" + std::to_string(table.id) + "/table_update",
                    [&](pugi::xml_node command) {
                        pugi::xml_node user = command.append_child(entry.c_str()).append_child("user");
                        put(user, "id", person->id);
                        if (place) user.append_attribute("places") = place;
                    });
    }
}

bool Lobby::sit(Room& room, Table& table, Person& person, int place) {
    if (place < 1 || place > static_cast<int>(table.places.size()) || table.places[static_cast<std::size_t>(place) - 1])
        return false;
    table.places[static_cast<std::size_t>(place) - 1] = person.id;
    std::erase(table.waiters, person.id);
    std::erase(table.watchers, person.id);
    person.handle = room.handle;
    person.room = std::to_string(room.id);
    person.table = std::to_string(table.id);
    changed(room, table, "player_add", &person, place);
    return true;
}

void Lobby::wait(Room& room, Table& table, Person& person, bool watching) {
    if (table.has(person.id)) return;
    (watching ? table.watchers : table.waiters).push_back(person.id);
    person.handle = room.handle;
    person.room = std::to_string(room.id);
    person.table = std::to_string(table.id);
    changed(room, table, watching ? "watcher_add" : "waiter_add", &person);
}

void Lobby::leave(Room& room, Table& table, Person& person) {
    if (!table.has(person.id)) return;
    std::string entry = "player_del";
    if (std::erase(table.waiters, person.id)) entry = "waiter_del";
    if (std::erase(table.watchers, person.id)) entry = "watcher_del";
    std::replace(table.places.begin(), table.places.end(), person.id, 0);
    person.handle = person.room = person.table = "";
    changed(room, table, entry, &person);
}

Person* Lobby::idler() {
    for (int tries = 0; tries < 50; ++tries) {
        auto person = people_.all().begin();
        std::advance(person, server.draw(0, static_cast<int>(people_.all().size()) - 1));
        if (person->second.madeUp && person->second.present && person->second.handle.empty()) return &person->second;
    }
    return nullptr;
}

void Lobby::seatPeople(Room& room, Table& table, int free) {
    for (std::size_t place = 0; place < table.places.size(); ++place) {
        const int now = static_cast<int>(table.places.size()) - table.seated();
        Person* sitting = people_.find(table.places[place]);
        if (now > free && !sitting) {
            if (Person* person = idler()) sit(room, table, *person, static_cast<int>(place) + 1);
        } else if (now < free && sitting && sitting->madeUp) {
            leave(room, table, *sitting);
        }
    }
}

// Somebody sits down, gets up, opens a table or closes one.
void Lobby::move() {
    auto any = rooms_.begin();
    std::advance(any, server.draw(0, static_cast<int>(rooms_.size()) - 1));
    Room& room = any->second;
    const int what = server.draw(0, 19);
    if (what == 0 && room.tables.size() < 18) {
        changed(room, open(room));
        return;
    }
    if (room.tables.empty()) return;
    auto one = room.tables.begin();
    std::advance(one, server.draw(0, static_cast<int>(room.tables.size()) - 1));
    Table& table = one->second;
    if (what == 1 && room.tables.size() > 6 && sessionsAt(table).empty()) close(room, table.id);
    else
        seatPeople(room, table,
                   std::clamp(static_cast<int>(table.places.size()) - table.seated() + (what % 2 ? 1 : -1), 0,
                              static_cast<int>(table.places.size())));
}

void Lobby::tick() {
    if (still_) return;
    const std::int64_t now = server.now();
    if (now >= nextMove_) {
        nextMove_ = now + server.draw(200, 1200);
        move();
    }
    if (now >= nextCounts_) {
        nextCounts_ = now + 5000;
        for (const auto& [session, keys] : counted_)
            server.push(*session, "/lobby/lobby_update", [&](pugi::xml_node command) {
                put(command.append_child("handle_set").append_child("point"), "info", counts(keys));
            });
    }
}

void Lobby::ended(Session& session) {
    counted_.erase(&session);
    for (auto& [key, room] : rooms_) room.guests.erase(&session);
    goAway(session);
}

void Lobby::goAway(Session& session) {
    Person& person = *people_.find(session.user);
    Room* room = this->room(person.handle, static_cast<int>(wire::number(person.room)));
    if (Table* table = room ? this->table(*room, static_cast<int>(wire::number(person.table))) : nullptr)
        leave(*room, *table, person);
}

// How many are in a room, and at how many tables. Nobody is seen in the machines' halls, so their counts only look alive.
std::string Lobby::count(const std::string& key) {
    const auto found = rooms_.find(key);
    if (key == "contact") return key + ":0";
    if (found == rooms_.end())
        return fmt::format("{}:{}", key, 20 + std::accumulate(key.begin(), key.end(), 0) % 90 + server.draw(0, 9));
    std::size_t people = found->second.guests.size();
    for (const auto& [id, table] : found->second.tables)
        people += static_cast<std::size_t>(table.seated()) + table.waiters.size() + table.watchers.size();
    return fmt::format("{}:{},{}", key, people, found->second.tables.size());
}

std::string Lobby::counts(const std::string& keys) {
    std::string text;
    for (const std::string& key : wire::split(keys, ';')) text += (text.empty() ? "" : ";") + count(key);
    return text;
}

void Lobby::fillShort(pugi::xml_node tables, const Table& table) {
    std::vector<std::string> players, ratings, rates;
    for (std::size_t place = 0; place < table.places.size(); ++place) {
        const Person* person = people_.find(table.places[place]);
        if (!person) continue;
        players.push_back(fmt::format("{}={}", place + 1, person->id));
        ratings.push_back(fmt::format("{}", person->rating));
        rates.push_back(fmt::format("{}", rateOf(*person, table.game)));
    }
    pugi::xml_node node = tables.append_child("table");
    put(node, "id", table.id);
    node.append_attribute("desc2") =
        fmt::format("{};{};{};{};;{};{};{};1;{};{};{};0;{};;{};", join(table.waiters), table.places.size(),
                    table.seated(), fmt::join(players, ":"), join(table.watchers), table.bet, table.bet,
                    table.password.empty() ? 0 : 1, table.observe ? 1 : 0, table.turnTime, fmt::join(ratings, ","),
                    fmt::join(rates, ","))
            .c_str();
    put(node, "status", table.status);
}

void Lobby::fillFull(pugi::xml_node answer, const Table& table) {
    pugi::xml_node node = answer.append_child("table");
    put(node, "id", table.id, "places", static_cast<int>(table.places.size()), "players", table.seated(), "bet",
        table.bet, "chpr", table.bet, "chcn", 1, "fee", 0, "private", table.password.empty() ? "0" : "1", "observe",
        table.observe ? "1" : "0", "ttm", table.turnTime, "rtm", 0, "info", table.options, "status", table.status);
    pugi::xml_node users = node.append_child("users");
    for (std::size_t place = 0; place < table.places.size(); ++place) {
        const Person* person = people_.find(table.places[place]);
        if (!person) continue;
        pugi::xml_node user = users.append_child("user");
        put(user, "id", person->id, "places", static_cast<int>(place) + 1, "rating_total",
            static_cast<int>(person->rating), "rating_game", rateOf(*person, table.game));
    }
    pugi::xml_node watchers = node.append_child("watchers");
    for (const int id : table.watchers) watchers.append_child("user").append_attribute("id") = id;
    put(node.append_child("game"), "state", table.seated() ? "round_run" : "round_wait");
}

void Lobby::answers() {
    server.on("/lobby/point_info", [this](Call& call) {
        const std::string keys = call.data.child("point").attribute("path").value();
        counted_[call.session] = keys;
        put(call.answer.append_child("point"), "info", counts(keys));
    });
    // An answer about a room, or about one of its tables, when there is one.
    const auto onRoom = [this](const char* path, const char* child, auto answer) {
        server.on(path, [this, child, answer](Call& call) {
            const pugi::xml_node asked = call.data.child(child);
            const bool byTable = std::string_view(child) == "table";
            Room* found = room(asked.attribute("handle").value(), asked.attribute(byTable ? "room" : "id").as_int());
            if (found) answer(call, *found, asked);
            else call.error = 1;
        });
    };
    const auto onTable = [this, onRoom](const char* path, auto answer) {
        onRoom(path, "table", [this, answer](Call& call, Room& room, pugi::xml_node asked) {
            Table* found = table(room, asked.attribute("id").as_int());
            if (found) answer(call, room, *found, asked);
            else call.error = 2;
        });
    };
    const auto tables = [this](pugi::xml_node into, const Room& room) {
        pugi::xml_node list = into.append_child("tables");
        for (const auto& [id, table] : room.tables) fillShort(list, table);
    };
    onRoom("/lobby/room_enter", "room", [this, tables](Call& call, Room& room, pugi::xml_node) {
        for (auto& [key, other] : rooms_) other.guests.erase(call.session);
        room.guests.insert(call.session);
        tables(call.answer, room);
    });
    onRoom("/lobby/room_info2", "room", [tables](Call& call, Room& room, pugi::xml_node) {
        room.guests.insert(call.session);
        tables(call.answer.append_child("room"), room);
    });
    // Whoever leaves the room may be on the way to a table of it, and keeps the place there.
    onRoom("/lobby/room_leave", "room",
           [](Call& call, Room& room, pugi::xml_node) { room.guests.erase(call.session); });
    server.on("/lobby/lobby_return", [this](Call& call) {
        for (auto& [key, room] : rooms_) room.guests.erase(call.session);
        goAway(*call.session);
    });
    server.on("/lobby/user_find", [this](Call& call) {
        const Person* person = people_.find(call.data.child("user").attribute("id").as_int());
        pugi::xml_node user = call.answer.append_child("user");
        if (!person || person->handle.empty()) return;
        pugi::xml_node location = user.append_child("location");
        put(location, "handle", person->handle, "room", person->room, "table", person->table);
    });

    onTable("/lobby/table_info2",
            [this](Call& call, Room&, Table& table, pugi::xml_node) { fillFull(call.answer, table); });
    onTable("/lobby/table_status", [](Call& call, Room&, Table& table, pugi::xml_node) {
        put(call.answer.append_child("table"), "status", table.status);
    });
    onTable("/lobby/table_join", [this](Call& call, Room& room, Table& table, pugi::xml_node asked) {
        Person& person = *people_.find(call.session->user);
        const bool watching = std::string_view(asked.attribute("watch").value()) == "yes";
        const bool open = table.password.empty() || wire::unescape(asked.attribute("key").value()) == table.password;
        const bool fits = watching
                              ? table.observe
                              : table.seated() < static_cast<int>(table.places.size()) && person.balance >= table.bet;
        if (!open || !(fits || table.has(person.id))) {
            call.error = open ? 3 : 4;
            return;
        }
        wait(room, table, person, watching);
        put(call.answer.append_child("table"), "id", table.id);
    });
    onTable("/lobby/table_leave", [this](Call& call, Room& room, Table& table, pugi::xml_node) {
        leave(room, table, *people_.find(call.session->user));
    });
    onRoom("/lobby/table_quick", "table", [this](Call& call, Room& room, pugi::xml_node asked) {
        Person& person = *people_.find(call.session->user);
        const int price = asked.child("conditions").attribute("chpr").as_int();
        const auto fits = [&](const auto& entry) {
            const Table& table = entry.second;
            return table.password.empty() && table.seated() < static_cast<int>(table.places.size()) &&
                   person.balance >= table.bet && (!price || price == table.bet);
        };
        const auto found = std::find_if(room.tables.begin(), room.tables.end(), fits);
        if (found == room.tables.end()) {
            call.error = 2;
            return;
        }
        wait(room, found->second, person, false);
        put(call.answer.append_child("table"), "id", found->first);
    });
    onRoom("/lobby/table_create", "table", [this](Call& call, Room& room, pugi::xml_node) {
        Table& table = open(room);
        table.password.clear();
        table.observe = true;
        wait(room, table, *people_.find(call.session->user), false);
        put(call.answer.append_child("table"), "id", table.id);
    });
}

// The room that a command names, the one where a player is, or the first.
Room& Lobby::meant(const Command& command) {
    const auto words = wire::split(command.get("room"), '.');
    if (words.size() == 2)
        if (Room* named = room(words[0], static_cast<int>(wire::number(words[1])))) return *named;
    for (auto& [key, room] : rooms_)
        if (!room.guests.empty() || std::any_of(room.tables.begin(), room.tables.end(), [this](const auto& entry) {
                return !sessionsAt(entry.second).empty();
            }))
            return room;
    return rooms_.begin()->second;
}

void Lobby::commands() {
    server.onCommand("still", "on|off: the made-up people stay where they are", [this](const Command& command) {
        still_ = command.word(0, "on") == "on";
        return std::string();
    });
    server.onCommand(
        "tables", "[room=HANDLE.N]: lists the tables of a room, the one where a player is if none is named",
        [this](const Command& command) {
            std::string text;
            for (const auto& [id, table] : meant(command).tables)
                text += fmt::format("{}: {} of {} seats taken, bet {}{}{}\n", id, table.seated(), table.places.size(),
                                    table.bet, table.password.empty() ? "" : ", password " + table.password,
                                    table.observe ? "" : ", no watching");
            return text;
        });
    server.onCommand(
        "table_set",
        "ID [seats=N] [free=N] [bet=HUNDREDTHS] [password=TEXT] [observe=yes|no] [status=TEXT] [room=HANDLE.N]: changes a table, or opens one under this number",
        [this](const Command& command) {
            Room& room = meant(command);
            const int id = static_cast<int>(command.number(0));
            Table* found = table(room, id);
            if (!found) {
                auto made = room.tables.extract(open(room).id);
                made.key() = made.mapped().id = id;
                room.lastTable = std::max(room.lastTable, id);
                found = &room.tables.insert(std::move(made)).position->second;
                found->password.clear();
            }
            if (command.named.count("bet")) found->bet = static_cast<int>(wire::number(command.get("bet")));
            if (command.named.count("password")) found->password = command.get("password");
            if (command.named.count("observe")) found->observe = command.get("observe") == "yes";
            if (command.named.count("status")) found->status = command.get("status");
            if (command.named.count("seats"))
                found->places.resize(std::clamp<std::size_t>(wire::number(command.get("seats")), 1, 10));
            if (command.named.count("free"))
                seatPeople(room, *found, static_cast<int>(wire::number(command.get("free"))));
            changed(room, *found);
            return std::string();
        });
    server.onCommand("table_del", "ID [room=HANDLE.N]: closes a table; who sits there is dropped from it",
                     [this](const Command& command) {
                         close(meant(command), static_cast<int>(command.number(0)));
                         return std::string();
                     });
}

}  // namespace localserver
