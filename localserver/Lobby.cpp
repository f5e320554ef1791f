/*
 * Runs the rooms of the hosted games and keeps who sits, waits or watches at each table. Requests
 * enter through the handlers of answers(), find their room and table, and end in functions such as
 * wait() and leave(), which change the table's lists first and then tell the room's guests, the
 * others at the table and the services. move(), on a timer, and mingle(), between rounds, bring
 * and remove made-up people through seatBots(). Each person's handle, room and table mirror these
 * lists, except that a player who leaves during a round keeps the seat until free().
 */
#include "localserver/Lobby.h"

#include <fmt/format.h>
#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

namespace localserver {

namespace {

const Offered<Lobby> declaration;

constexpr const char* ordinary = "1:ordinary";
// The repeated entry takes three of the six places that a draw can land on, so ordinary tables
// outnumber each other kind.
const char* const statuses[] = {ordinary, ordinary, ordinary, "3:vip", "5:club", "9:gold"};

constexpr const char* tablePassword = "1234";
constexpr int mostRooms = 9;
constexpr int eveningBets = 20;  // how many bets somebody needs for an evening at a table

// Somebody without a record in this game counts with a rate of 1000, so the lists of a table have
// a value for each player.
double rateOf(const Person& person, int game) {
    const auto record = person.games.find(game);
    return record == person.games.end() ? 1000.0 : record->second.rate;
}

}  // namespace

std::string Table::path() const {
    return room->path() + "/" + std::to_string(id);
}

// With places {7, 0, 0, 0} this is 1, but 4 if the option oneplay is set: one player then fills
// the table, and whoever compares this with the number of places finds no free seat. An empty
// table gives 0 either way.
int Table::seated() const {
    const auto taken = places.size() - static_cast<std::size_t>(std::count(places.begin(), places.end(), 0));
    return static_cast<int>(taken && option("oneplay") ? places.size() : taken);
}

// Somebody in gone may still stand in places, yet counts as absent. Pushes to the table then pass
// them by, and onTable() refuses their requests.
bool Table::has(int user) const {
    const auto in = [user](const std::vector<int>& list) {
        return std::find(list.begin(), list.end(), user) != list.end();
    };
    return !gone.count(user) && (in(places) || in(waiters) || in(watchers));
}

int Table::owner(int seat) const {
    return seat >= 1 && seat <= static_cast<int>(places.size()) ? places[static_cast<std::size_t>(seat) - 1] : 0;
}

// The "=" belongs to the comparison, so that "time" doesn't match the pair "timebet=60". The first
// matching pair counts.
int Table::option(const std::string& name, int otherwise) const {
    for (const std::string& pair : wire::split(options, ':'))
        if (pair.starts_with(name + "=")) return static_cast<int>(wire::number(pair.substr(name.size() + 1)));
    return otherwise;
}

// Old pairs of this name go and the new one is put at the end: "oneplay=0:timebet=60" becomes
// "timebet=60:oneplay=1" when oneplay is set to 1. So a name that was set here occurs once.
void Table::setOption(const std::string& name, int value) {
    std::vector<std::string> pairs = wire::split(options, ':');
    std::erase_if(pairs, [&name](const std::string& pair) { return pair.starts_with(name + "="); });
    pairs.push_back(fmt::format("{}={}", name, value));
    options = fmt::format("{}", fmt::join(pairs, ":"));
}

// The first room of each game with several seats opens at once. move() and meant() rely on that,
// since both take an element of rooms_ without asking whether there is one. Filling the rooms
// already needs people_, which is why it is set before the body runs.
Lobby::Lobby(Server& server) : Service(server), people_(server.service<People>()) {
    for (const auto& [handle, rules] : Hosted::games())
        if (rules.seats > 1) room(handle, 1);
    answers();
    commands();
    move();
    // Each session gets the counts for the keys it asked for last. The beat moves on once per
    // round of pushes, before the loop, so that all sessions are sent the same invented numbers.
    // While the people stand still, the counts aren't sent.
    server.every(5000, [this] {
        if (still_) return;
        ++beat_;
        for (const auto& [session, keys] : counted_)
            this->server.push(*session, "/lobby/lobby_update", [&](pugi::xml_node command) {
                put(command.append_child("handle_set").append_child("point"), "info", counts(keys));
            });
    });
}

// Rooms open when somebody asks for them. Null if there is no such room.
Room* Lobby::room(const std::string& handle, int id) {
    const GameRules* rules = Hosted::find(handle);
    if (!rules || id < 1 || id > mostRooms) return nullptr;
    const std::string key = handle + "." + std::to_string(id);
    if (const auto found = rooms_.find(key); found != rooms_.end()) return &found->second;
    // References into a std::map stay valid when others are added, so tables can keep a pointer to
    // their room. The rules have to be filled in before the loop below, because open() reads bets,
    // seats and options from them.
    Room& room = rooms_[key];
    room.handle = handle;
    room.id = id;
    room.rules = *rules;
    // Games for one start without tables, since there each player opens their own.
    for (int i = rules->seats > 1 ? server.draw(8, 16) : 0; i > 0; --i) {
        Table& table = open(room);
        // The draw is how many seats stay free, at least one: with 4 seats, both 0 and 1 leave a
        // single free seat. More stay free if idler() finds too few people.
        seatBots(table, std::max(1, server.draw(0, rules->seats)));
    }
    return &room;
}

Table* Lobby::table(int id) {
    for (auto& [key, room] : rooms_)
        if (const auto found = room.tables.find(id); found != room.tables.end()) return &found->second;
    return nullptr;
}

// Without a number, the counter goes on until it meets one that no room uses, as table_set may
// have taken some ahead of it; the first is 1001. A number passed in must be unused, or the table
// that has it would be overwritten. Nobody is told of the new table here: callers do that once its
// settings are final.
Table& Lobby::open(Room& room, int creator, int id) {
    while (!id)
        if (!table(++lastTable_)) id = lastTable_;
    Table& table = room.tables[id];
    table.id = id;
    table.room = &room;
    table.creator = creator;
    table.bet = server.drawOf(room.rules.bets);
    table.chips = room.rules.chips;
    table.turnTime = room.rules.turnTime;
    table.places.assign(static_cast<std::size_t>(room.rules.seats), 0);
    table.status = creator ? ordinary : server.drawOf(statuses);
    table.options = room.rules.options;
    // Tables of the server get the password on one of eight possible draws, and those of players
    // start without one. The next line bars watchers on one of ten draws, again only at the
    // server's tables.
    table.password = creator || server.draw(0, 7) ? "" : tablePassword;
    table.observe = creator || server.draw(0, 9) > 0;
    return table;
}

// The people at the table are told first, while it is still in its room. Then the room's guests
// learn that it is gone, and at last the services hear of each person who was there.
void Lobby::close(Table& table) {
    Room& room = *table.room;
    server.push(sessionsAt(table), "/lobby/table_drop");
    // The node handle owns the table from here to the end of the function. Services that are
    // notified below no longer find it through table(), though its people are still being gone
    // through.
    const auto gone = room.tables.extract(table.id);
    server.push({room.guests.begin(), room.guests.end()}, room.path() + "/room_update", [&](pugi::xml_node command) {
        put(command.append_child("table_del").append_child("table"), "id", gone.key());
    });
    for (const auto* list : {&table.places, &table.waiters, &table.watchers}) {
        for (const int user : *list) {
            Person* person = people_.find(user);
            // Somebody with two seats comes up twice, but their table is emptied the first time,
            // so the services are notified once. The same comparison passes over those who left
            // during the round and may be somewhere else by now.
            if (!person || person->table != std::to_string(table.id)) continue;
            person->handle = person->room = person->table = "";
            server.notifyServices(&Service::left, table, *person);
        }
    }
}

std::vector<Session*> Lobby::sessionsAt(const Table& table) {
    std::vector<Session*> list = server.sessions();
    std::erase_if(list, [&table](const Session* session) { return !table.has(session->user); });
    return list;
}

// The path "/roulette_europe/1/1001/turn_make" has four steps, and the third is the table. Tables
// are found by number alone, so the whole path is compared afterwards: a right number under a
// wrong room or game is refused like an unknown table.
void Lobby::onTable(const std::string& word, std::function<void(Call&, Table&, Person&)> answer) {
    server.on("*/" + word, [this, word, answer = std::move(answer)](Call& call) {
        const std::vector<std::string> steps = wire::split(call.path, '/');
        Table* found = steps.size() == 4 ? table(static_cast<int>(wire::number(steps[2]))) : nullptr;
        if (found && found->has(call.session->user) && call.path == found->path() + "/" + word)
            answer(call, *found, *people_.find(call.session->user));
        else
            call.error = 2;
    });
}

void Lobby::pushTable(const Table& table, const std::string& word, const Server::Fill& fill) {
    server.push(sessionsAt(table), table.path() + "/" + word, fill);
}

// Guests of the room get the table's whole short description, whatever has changed. People at the
// table aren't told by this unless they are guests, too; for them there is tellOf().
void Lobby::changed(const Table& table) {
    const Room& room = *table.room;
    server.push({room.guests.begin(), room.guests.end()}, room.path() + "/room_update",
                [&](pugi::xml_node command) { fillShort(command.append_child("table_set"), table); });
}

// Notifies the others at the table. The person's own client learns it from the answer.
void Lobby::tellOf(const Table& table, const char* entry, const Person& person, const std::string& place) {
    std::vector<Session*> others = sessionsAt(table);
    std::erase_if(others, [&person](const Session* session) { return session->user == person.id; });
    server.push(others, table.path() + "/table_update",
                [&](pugi::xml_node command) { fillUser(command.append_child(entry), table, person, place); });
}

// Notes where a person is now, and notifies the services if that is new.
void Lobby::locate(Table& table, Person& person) {
    if (person.table == std::to_string(table.id)) return;
    person.handle = table.room->handle;
    person.room = std::to_string(table.room->id);
    person.table = std::to_string(table.id);
    server.notifyServices(&Service::came, table, person);
}

// The table's lists must be up to date before this is called, since the messages are filled from
// them and sent to those they name. The services come last and so find the person in place.
void Lobby::announcePlace(Table& table, Person& person, const char* entry, const std::string& place) {
    changed(table);
    tellOf(table, entry, person, place);
    locate(table, person);
}

// Seats count from 1, while places counts from 0. Somebody who already has a seat keeps it and
// gets this one in addition.
bool Lobby::sit(Table& table, Person& person, int place) {
    if (place < 1 || place > static_cast<int>(table.places.size()) || table.places[static_cast<std::size_t>(place) - 1])
        return false;
    table.places[static_cast<std::size_t>(place) - 1] = person.id;
    // Whoever sits down leaves the queue and the watchers without a message of its own; the others
    // only get the player_add.
    std::erase(table.waiters, person.id);
    std::erase(table.watchers, person.id);
    announcePlace(table, person, "player_add", std::to_string(place));
    return true;
}

// Does nothing for somebody who is at the table already. A player who left during the round is
// still in places, so it is enough to take them out of gone: they have their old seats again, even
// if they asked to watch.
void Lobby::wait(Table& table, Person& person, bool watching) {
    if (table.has(person.id)) return;
    if (table.gone.erase(person.id)) return locate(table, person);  // came back before the round was over
    (watching ? table.watchers : table.waiters).push_back(person.id);
    announcePlace(table, person, watching ? "watcher_add" : "waiter_add");
}

// The old place is given up before the new one is announced, so the others at the table get the
// removals first and then the watcher_add.
void Lobby::watch(Table& table, Person& person) {
    if (std::find(table.watchers.begin(), table.watchers.end(), person.id) != table.watchers.end()) return;
    if (std::erase(table.waiters, person.id)) tellOf(table, "waiter_del", person);
    vacate(table, person);
    table.watchers.push_back(person.id);
    announcePlace(table, person, "watcher_add");
}

void Lobby::vacate(Table& table, Person& person) {
    for (int& seat : table.places) {
        if (seat != person.id) continue;
        seat = 0;
        tellOf(table, "player_del", person);  // clients free one seat at a time
    }
    // Without a seat, nobody has a part in the round. If the entry stayed, a later leave() would
    // put the person in gone instead of just letting them go.
    table.playing.erase(person.id);
}

// leave() has already told the services about these players, so only the table and the room are
// told now that the seats are really free. playing is emptied for those who stayed, too, and from
// then on leave() frees a seat at once.
void Lobby::free(Table& table) {
    table.playing.clear();
    for (const int user : std::exchange(table.gone, {})) {
        vacate(table, *people_.find(user));
        changed(table);
    }
}

void Lobby::leave(Table& table, Person& person) {
    if (!table.has(person.id)) return;
    // Services are notified twice: here while the person still has their place and the texts that
    // name it, and at the end when both have been given up.
    server.notifyServices(&Service::leaving, table, person);
    person.handle = person.room = person.table = "";
    if (std::erase(table.waiters, person.id)) tellOf(table, "waiter_del", person);
    if (std::erase(table.watchers, person.id)) tellOf(table, "watcher_del", person);
    // If player 7 holds seats 2 and 3 with chips in the round, both keep their 7 and gone gets it
    // as well. has(7) is false from then on, but nobody else can take the seats before free().
    if (table.playing.count(person.id))
        table.gone.insert(person.id);
    else
        vacate(table, person);
    changed(table);
    server.notifyServices(&Service::left, table, person);
}

// A made-up person who is at no table, and has the money for this one. Null if none was found.
Person* Lobby::idler(const Table& table) {
    // Draws at random instead of searching, so this can fail although somebody suitable exists;
    // seatBots() then leaves the seat empty. The money must last for 20 bets: at a bet of 500, a
    // balance of 10000. There has to be at least one person for the draw.
    for (int tries = 0; tries < 50; ++tries) {
        auto person = people_.all().begin();
        std::advance(person, server.draw(0, static_cast<int>(people_.all().size()) - 1));
        if (person->second.isBot && person->second.present && person->second.handle.empty() &&
            person->second.balance >= std::int64_t{eveningBets} * table.bet)
            return &person->second;
    }
    return nullptr;
}

void Lobby::mingle(Table& table) {
    // Noted before the check for standing still, so that a table's first bets count as begun even
    // while nobody moves.
    const bool isNew = !std::exchange(table.begun, true);
    if (still_) return;
    const int free = static_cast<int>(table.places.size()) - table.seated();
    const bool isWatched = !table.watchers.empty() || !table.waiters.empty();  // made-up people only come to play
    // At a full table, one made-up player gets up for those who wait or watch. This comes before
    // the password check, and so holds at tables with a password, too.
    if (!free && isWatched) return seatBots(table, 1);
    if (!table.password.empty() || table.option("oneplay") || (table.creator && isNew)) return;
    // Seats for the people in the queue are kept, and at least one in any case. With 4 seats, one
    // taken and nobody waiting, 3 are free and one more person is let in. With 3 waiting nobody
    // comes; instead, on one of eight draws, a made-up player may get up.
    if (free > std::max(1, static_cast<int>(table.waiters.size())))
        seatBots(table, free - 1);
    else if (!server.draw(0, 7))
        seatBots(table, free + 1);
}

// Goes through the seats once and moves the number of free ones towards the wanted one, counting
// anew at each seat because sit() and leave() change it. With places {5, 0, 0, 0} and 2 wanted,
// seat 1 is passed over, somebody sits down on seat 2, and the rest stays as it is. Real players
// aren't moved, so the number may not be reached.
void Lobby::seatBots(Table& table, int free) {
    for (std::size_t place = 0; place < table.places.size(); ++place) {
        const int now = static_cast<int>(table.places.size()) - table.seated();
        Person* sitting = people_.find(table.places[place]);
        if (now > free && !sitting) {
            if (Person* person = idler(table)) sit(table, *person, static_cast<int>(place) + 1);
        } else if (now < free && sitting && sitting->isBot) {
            leave(table, *sitting);
        }
    }
}

// Lets made-up people sit down or get up, or opens or closes a table, and does so again after a while. The people leave
// a seat free.
void Lobby::move() {
    // The next call is set up before anything can return, or the moves would end at the first room
    // that has nothing to do. While the people stand still, the wait has a fixed length.
    server.after(still_ ? 1000 : server.draw(600, 3600), [this] { move(); });
    if (still_) return;
    auto any = rooms_.begin();
    std::advance(any, server.draw(0, static_cast<int>(rooms_.size()) - 1));
    Room& room = any->second;
    if (room.rules.seats == 1) return;
    constexpr std::size_t fewest = 6, most = 18;  // tables
    // Of twenty draws, 0 opens a table while there are fewer than 18, and 1 closes one while there
    // are more than 6. Any draw that opens none also closes a table when there are more than 18.
    // What is left lets people come or go.
    const int what = server.draw(0, 19);
    if (what == 0 && room.tables.size() < most) {
        changed(open(room));
        return;
    }
    if (room.tables.empty()) return;
    auto one = room.tables.begin();
    std::advance(one, server.draw(0, static_cast<int>(room.tables.size()) - 1));
    Table& table = one->second;
    if (table.played || !table.ruled || !table.waiters.empty())
        return;  // so that players on their way find their seats
    // Only tables without a connected person are closed; made-up people have no sessions and don't
    // prevent it. Otherwise an odd draw asks for one more free seat and an even one for one less.
    // With 3 of 4 seats taken, odd gives 2 free seats, and even gives 0, raised to 1, so that
    // nobody moves.
    if (room.tables.size() > (what == 1 ? fewest : most) && sessionsAt(table).empty())
        close(table);
    else
        seatBots(table, std::clamp(static_cast<int>(table.places.size()) - table.seated() + (what % 2 ? 1 : -1), 1,
                                   static_cast<int>(table.places.size())));
}

void Lobby::sessionEnded(Session& session) {
    // Both lists hold sessions by address. An entry that stayed would have the timer or the next
    // change of the room push to a session that has ended.
    counted_.erase(&session);
    for (auto& [key, room] : rooms_) room.guests.erase(&session);
    const bool loggedOnAnew = server.sessionsOf(session.user).size() > 1;  // then the player keeps the seat
    if (!loggedOnAnew) goAway(*people_.find(session.user));
}

// A table number that is out of date does no harm to others: leave() checks that the person is
// really there.
void Lobby::goAway(Person& person) {
    if (Table* table = this->table(static_cast<int>(wire::number(person.table)))) leave(*table, person);
}

// The number of people in a room, and of its tables. Nobody sees who plays at tables for one, so the counts of those
// rooms are invented.
std::string Lobby::count(const std::string& key) {
    // Looks the room up without room(), so that asking for its count doesn't open it. A room that
    // isn't open yet gets an invented number, like those of games for one.
    const auto found = rooms_.find(key);
    if (key == "contact") return key + ":0";
    if (const auto own = counters.find(key); own != counters.end()) return fmt::format("{}:{}", key, own->second());
    if (found == rooms_.end() || found->second.rules.seats == 1) {
        // The sum of the key's characters makes the number differ by key but not by session. For
        // "a.1" it is 97 + 46 + 49 = 192, so the base is 26 + 192 % 90 = 38, the pace 0.15 + 5 *
        // 0.03 = 0.3, and the count swings between 32 and 44.
        const int hall = std::accumulate(key.begin(), key.end(), 0);
        const double pace = 0.15 + hall % 11 * 0.03;  // each rises and falls by itself
        return fmt::format("{}:{}", key, 26 + hall % 90 + std::lround(6 * std::sin(hall + beat_ * pace)));
    }
    std::size_t people = found->second.guests.size();
    for (const auto& [id, table] : found->second.tables)
        people += static_cast<std::size_t>(table.seated()) + table.waiters.size() + table.watchers.size();
    // Open rooms with several seats give two numbers, people and tables, as in
    // "roulette_europe.1:57,12"; the other keys give one.
    return fmt::format("{}:{},{}", key, people, found->second.tables.size());
}

std::string Lobby::counts(const std::string& keys) {
    std::string text;
    for (const std::string& key : wire::split(keys, ';')) text += (text.empty() ? "" : ";") + count(key);
    return text;
}

// Player 7 at places {7, 0, 7} gives "1,3", and somebody without a seat gives an empty text.
std::string Lobby::seatsOf(const Table& table, const Person& person) {
    std::vector<std::size_t> seats;
    for (std::size_t place = 0; place < table.places.size(); ++place)
        if (table.places[place] == person.id) seats.push_back(place + 1);
    return fmt::format("{}", fmt::join(seats, ","));
}

// The order is that of each person's first seat. Free seats find no person and are left out.
std::vector<Person*> Lobby::playersOf(const Table& table) {
    std::vector<Person*> players;
    for (const int id : table.places)
        if (Person* person = people_.find(id);
            person && std::find(players.begin(), players.end(), person) == players.end())
            players.push_back(person);
    return players;
}

// Where turns have no time limit, that of the bets is shown.
static int timeOf(const Table& table) {
    // The inner option is the fallback of the outer one: "timebet=60" alone gives 60, a roundtime
    // goes before it, and with neither the result is 0.
    return table.option("roundtime", table.option("timebet"));
}

void Lobby::fillShort(pugi::xml_node tables, const Table& table) {
    // The three lists run in parallel, one entry for each player in the same order, so a rating
    // belongs to the player at the same position. Player 7 on seats 1 and 3 is written as "1,3=7".
    std::vector<std::string> players, ratings, rates;
    for (const Person* person : playersOf(table)) {
        players.push_back(fmt::format("{}={}", seatsOf(table, *person), person->id));
        ratings.push_back(fmt::format("{}", person->rating));
        rates.push_back(fmt::format("{}", rateOf(*person, table.room->rules.game)));
    }
    pugi::xml_node node = tables.append_child("table");
    put(node, "id", table.id);
    // The fields have no names, only positions, so the empty ones between the semicolons must stay
    // and nothing may be put in between.
    node.append_attribute("desc2") =
        fmt::format("{};{};{};{};;{};{};{};{};{};{};{};{};{};;{};", fmt::join(table.waiters, ","), table.places.size(),
                    table.seated(), fmt::join(players, ":"), fmt::join(table.watchers, ","), table.bet, table.price(),
                    table.chips, table.password.empty() ? 0 : 1, table.observe ? 1 : 0, table.turnTime, timeOf(table),
                    fmt::join(ratings, ","), fmt::join(rates, ","))
            .c_str();
    put(node, "status", table.status);
}

// Without seats, as for people who wait, watch or have just got up, the attribute places is left
// out instead of being empty.
void Lobby::fillUser(pugi::xml_node parent, const Table& table, const Person& person, const std::string& places) {
    pugi::xml_node user = parent.append_child("user");
    put(user, "id", person.id);
    if (!places.empty()) put(user, "places", places);
    put(user, "rating_total", static_cast<int>(person.rating), "rating_game", rateOf(person, table.room->rules.game));
}

// Those who wait aren't listed here; fillShort() has them. The state depends on the seats alone:
// it is round_run as soon as one is taken.
void Lobby::fillFull(pugi::xml_node answer, const Table& table) {
    pugi::xml_node node = answer.append_child("table");
    put(node, "id", table.id, "places", static_cast<int>(table.places.size()), "players", table.seated(), "bet",
        table.bet, "chpr", table.price(), "chcn", table.chips, "fee", 0, "private", table.password.empty() ? "0" : "1",
        "observe", table.observe ? "1" : "0", "ttm", table.turnTime, "rtm", timeOf(table), "info", table.options,
        "status", table.status);
    pugi::xml_node users = node.append_child("users");
    for (const Person* person : playersOf(table)) fillUser(users, table, *person, seatsOf(table, *person));
    pugi::xml_node watchers = node.append_child("watchers");
    for (const int id : table.watchers) watchers.append_child("user").append_attribute("id") = id;
    put(node.append_child("game"), "state", table.seated() ? "round_run" : "round_wait");
}

// In these answers, error 1 stands for an unknown room, 2 for a table that doesn't exist or can't
// be had, 3 for a person who isn't admitted and 4 for a wrong password.
void Lobby::answers() {
    server.on("/lobby/point_info", [this](Call& call) {
        const std::string keys = call.data.child("point").attribute("path").value();
        // A new request replaces the keys of the last one, and the timer sends counts for them
        // from then on.
        counted_[call.session] = keys;
        put(call.answer.append_child("point"), "info", counts(keys));
    });
    // Answers a request about a room, or about one of its tables. It is refused if there is no such room.
    const auto onRoom = [this](const char* path, const char* child, auto answer) {
        server.on(path, [this, child, answer](Call& call) {
            const pugi::xml_node asked = call.data.child(child);
            // A request about a table names its room in the attribute room, one about the room
            // itself in id. Since room() does the lookup, a valid request also opens a room that
            // nobody has used yet.
            const bool byTable = std::string_view(child) == "table";
            Room* found = room(asked.attribute("handle").value(), asked.attribute(byTable ? "room" : "id").as_int());
            if (found)
                answer(call, *found, asked);
            else
                call.error = 1;
        });
    };
    // These helpers are gone when answers() returns, while the handlers stay, so each handler
    // keeps its own copy of what it calls.
    const auto aboutTable = [onRoom](const char* path, auto answer) {
        onRoom(path, "table", [answer](Call& call, Room& room, pugi::xml_node asked) {
            const auto found = room.tables.find(asked.attribute("id").as_int());
            if (found != room.tables.end())
                answer(call, found->second, asked);
            else
                call.error = 2;
        });
    };
    const auto tables = [this](pugi::xml_node into, const Room& room) {
        pugi::xml_node list = into.append_child("tables");
        for (const auto& [id, table] : room.tables) fillShort(list, table);
    };
    onRoom("/lobby/room_enter", "room", [this, tables](Call& call, Room& room, pugi::xml_node) {
        // A session is a guest of one room at a time and gets the updates of that one only. The
        // list in the answer is what those updates then change.
        for (auto& [key, other] : rooms_) other.guests.erase(call.session);
        room.guests.insert(call.session);
        tables(call.answer, room);
    });
    onRoom("/lobby/room_info2", "room",
           [tables](Call& call, Room& room, pugi::xml_node) { tables(call.answer.append_child("room"), room); });
    // A player who leaves the room may be on the way to one of its tables, and keeps their place there.
    onRoom("/lobby/room_leave", "room",
           [](Call& call, Room& room, pugi::xml_node) { room.guests.erase(call.session); });
    server.on("/lobby/lobby_return", [this](Call& call) {
        // Unlike room_leave, this also gives up the person's table.
        for (auto& [key, room] : rooms_) room.guests.erase(call.session);
        goAway(*people_.find(call.session->user));
    });
    server.on("/lobby/user_find", [this](Call& call) {
        // Somebody unknown or at no table gets a user element without a location, not an error.
        const Person* person = people_.find(call.data.child("user").attribute("id").as_int());
        pugi::xml_node user = call.answer.append_child("user");
        if (!person || person->handle.empty()) return;
        pugi::xml_node location = user.append_child("location");
        put(location, "handle", person->handle, "room", person->room, "table", person->table);
    });

    aboutTable("/lobby/table_info2",
               [this](Call& call, Table& table, pugi::xml_node) { fillFull(call.answer, table); });
    // Whether a person may sit down at a table, apart from the password.
    const auto admits = [](const Table& table, const Person& person) {
        // Enough money for a single bet will do. At a oneplay table, the first player makes all
        // seats count as taken, so others fail here. A table for one admits only the player who
        // opened it.
        return table.ruled && table.seated() < static_cast<int>(table.places.size()) && person.balance >= table.bet &&
               (table.room->rules.seats > 1 || table.creator == person.id);
    };
    const auto join = [this](Call& call, Table& table, Person& person, bool watching) {
        // The comparison keeps players who join their own table again from losing their seat
        // first. Joining leads to the queue or the watchers; a seat is taken later, by sit().
        if (person.table != std::to_string(table.id)) goAway(person);  // nobody is at two tables
        wait(table, person, watching);
        put(call.answer.append_child("table"), "id", table.id);
    };
    aboutTable("/lobby/table_join", [this, admits, join](Call& call, Table& table, pugi::xml_node asked) {
        Person& person = *people_.find(call.session->user);
        const bool watching = std::string_view(asked.attribute("watch").value()) == "yes";
        // A player who is still at the table, or has left it during a round, needs no password.
        const bool known = table.has(person.id) || table.gone.count(person.id);
        const bool open =
            known || table.password.empty() || wire::unescape(asked.attribute("key").value()) == table.password;
        // Players known here skip the checks of money and free seats, or they couldn't return to a
        // full table on which their own seat is waiting. Watchers need no money, but a table that
        // allows them and whose rules are set.
        if (open && (known || (watching ? table.observe && table.ruled : admits(table, person))))
            join(call, table, person, watching);
        else
            call.error = open ? 3 : 4;
    });
    aboutTable("/lobby/table_leave",
               [this](Call& call, Table& table, pugi::xml_node) { leave(table, *people_.find(call.session->user)); });
    onRoom("/lobby/table_quick", "table", [this, admits, join](Call& call, Room& room, pugi::xml_node asked) {
        Person& person = *people_.find(call.session->user);
        const auto& bets = room.rules.bets;
        const int least = *std::ranges::min_element(bets);
        // A player who names no price, or one that they can't pay any more, wants to play for a while.
        int price = asked.child("conditions").attribute("chpr").as_int();
        // A price is for one unit of play, so it is multiplied back to a bet: at 10 units, a price
        // of 50 needs a balance of 500. The wider type keeps large prices from overflowing.
        if (std::int64_t{price} * room.rules.chips > person.balance) price = 0;
        // A named price must match exactly. Without one, the lowest bet suits, as does any that
        // the balance covers 20 times: with bets of 500 and 1000 and a balance of 15000, only
        // tables at 500 do.
        const auto suits = [&](const Table& table) {
            return price ? price == table.price()
                         : table.bet <= least || std::int64_t{eveningBets} * table.bet <= person.balance;
        };
        Table* cheapest = nullptr;
        // People in the queue count as if they were seated, so a table with 4 seats, 3 players and
        // one waiting is passed over. Among equal bets the lowest table number wins, because a
        // later one must be cheaper to replace it.
        for (auto& [id, table] : room.tables)
            if (table.password.empty() && admits(table, person) &&
                table.seated() + table.waiters.size() < table.places.size() && suits(table) &&
                (!cheapest || table.bet < cheapest->bet))
                cheapest = &table;
        // If no table is free, the server opens another one: for that price if the room has it, else for the lowest.
        if (!cheapest && room.rules.seats > 1) {
            // Divides as Table::price() does: with bets of 500 and 1000 at 10 units, a price of
            // 100 finds the bet 1000.
            const auto asked =
                std::find_if(bets.begin(), bets.end(), [&](int bet) { return bet / room.rules.chips == price; });
            const int bet = asked == bets.end() ? least : *asked;
            if (person.balance >= bet) {
                // open() draws these settings for a table of the server, so they are overwritten
                // before anybody hears of it: a drawn password would keep the player out, and a
                // drawn bet might be too high.
                cheapest = &open(room);
                cheapest->bet = bet;
                cheapest->password.clear();
                cheapest->observe = true;
                cheapest->status = ordinary;
                changed(*cheapest);
            }
        }
        if (cheapest)
            join(call, *cheapest, person, false);
        else
            call.error = 2;
    });
    // In a game for one, players come back to their own table and find what they left there.
    onRoom("/lobby/table_create", "table", [this, join](Call& call, Room& room, pugi::xml_node) {
        Person& person = *people_.find(call.session->user);
        for (auto& [id, table] : room.tables)
            if (room.rules.seats == 1 && table.creator == person.id) return join(call, table, person, false);
        Table& table = open(room, person.id);
        // Until the rules are set, admits() turns others away and move() leaves the table alone.
        // The creator joins directly, without that check.
        table.ruled = false;
        join(call, table, person, false);
    });
}

// The room that a command names, the one where a player is, or the first.
Room& Lobby::meant(const Command& command) {
    // A name such as "roulette_europe.1" opens the room if need be. One that fits no room is
    // passed over, and the search below goes on as if none had been given.
    const auto words = wire::split(command.get("room"), '.');
    if (words.size() == 2)
        if (Room* named = room(words[0], static_cast<int>(wire::number(words[1])))) return *named;
    // A player is recognised by a session, as a guest or at a table, so rooms with only made-up
    // people don't count.
    for (auto& [key, room] : rooms_)
        if (!room.guests.empty() || std::any_of(room.tables.begin(), room.tables.end(), [this](const auto& entry) {
                return !sessionsAt(entry.second).empty();
            }))
            return room;
    return rooms_.begin()->second;
}

void Lobby::commands() {
    // The word may be left out: "still" alone means on.
    server.onCommand("still", "on|off: the made-up people stay where they are",
                     [this](const Command& command) { still_ = command.word(0, "on") == "on"; });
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
    server.onCommand("table_set",
                     "ID [seats=N] [free=N] [bet=HUNDREDTHS] [password=TEXT] [observe=yes|no] [status=TEXT] "
                     "[timebet=S] [roundtime=S] [room=HANDLE.N]: changes a table, or opens one under this number",
                     [this](const Command& command) {
                         Table* found = table(static_cast<int>(command.number(0)));
                         if (!found) {
                             // A new table starts open to everybody whatever open() drew, so that
                             // the command's own settings decide. The number 0 lets open() choose
                             // one.
                             found = &open(meant(command), 0, static_cast<int>(command.number(0)));
                             found->password.clear();
                             found->observe = true;
                         }
                         // Only settings that the command names are changed, so the others keep
                         // their values.
                         if (command.named.count("bet"))
                             found->bet = static_cast<int>(wire::number(command.get("bet")));
                         if (command.named.count("password")) found->password = command.get("password");
                         if (command.named.count("observe")) found->observe = command.get("observe") == "yes";
                         if (command.named.count("status")) found->status = command.get("status");
                         for (const char* time : {"timebet", "roundtime"})
                             if (command.named.count(time))
                                 found->setOption(time, static_cast<int>(wire::number(command.get(time))));
                         // The bet and the number of seats are settled before anybody is seated:
                         // idler() measures a person's money against the bet, and seatBots()
                         // counts the seats. Added seats are empty.
                         if (command.named.count("seats"))
                             found->places.resize(std::clamp<std::size_t>(wire::number(command.get("seats")), 1, 10));
                         if (command.named.count("free"))
                             seatBots(*found, static_cast<int>(wire::number(command.get("free"))));
                         changed(*found);
                     });
    server.onCommand("table_del", "ID|all [room=HANDLE.N]: closes a table, or a room's; who sits there is dropped",
                     [this](const Command& command) {
                         // close() takes the table out of the map, so each pass starts again at
                         // the first one until none is left.
                         if (command.word(0) == "all")
                             for (Room& room = meant(command); !room.tables.empty();)
                                 close(room.tables.begin()->second);
                         else if (Table* found = table(static_cast<int>(command.number(0))))
                             close(*found);
                     });
}

}  // namespace localserver
