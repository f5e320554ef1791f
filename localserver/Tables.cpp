/*
 * Runs what the games at tables have in common: the way in, seats, rules, and the messages about
 * state and turns. Tables answers the requests and passes on what depends on the game to the
 * TableGame of the table's room. TableGame writes places and turns, and gathers offers of moves
 * behind a timer. ready_, watching_ and back_ hold what each user's client has got so far: whether
 * turns may be offered to it, whether it watches, and which phase it was shown. Timers keep ids
 * instead of references, since a table may be gone when they fire.
 */
#include "localserver/Tables.h"

#include <algorithm>
#include <utility>

namespace localserver {

namespace {

const Offered<Tables> declaration;

// Stands for a request that names no seat; sitDown then picks the first free one.
constexpr int anySeat = -1;
constexpr int longestTime = 300;    // seconds that a creator may allow for bets or a turn
constexpr int usualReading = 2000;  // milliseconds that a client needs to read a table

bool isIn(const std::vector<int>& list, int user) {
    return std::find(list.begin(), list.end(), user) != list.end();
}

// A player can have more than one seat where the game lends them.
int seatsOf(const Table& table, int user) {
    return static_cast<int>(std::count(table.places.begin(), table.places.end(), user));
}

// Seats count from 1, while `places` counts from 0 and has a 0 for a free seat.
bool isSeat(const Table& table, int seat) {
    return seat >= 1 && seat <= static_cast<int>(table.places.size());
}

// The seat has to pass isSeat first: seat 0 would wrap round to a huge index.
void give(Table& table, int seat, int user) {
    table.places[static_cast<std::size_t>(seat) - 1] = user;
}

}  // namespace

TableGame::TableGame(Server& server)
    : Service(server), lobby_(server.service<Lobby>()), people_(server.service<People>()) {}

void TableGame::fillUsers(pugi::xml_node parent, const Table& table, const std::function<bool(int)>& which,
                          const std::function<void(pugi::xml_node, int)>& more) {
    for (const Person* person : lobby_.playersOf(table)) {
        // The user's node is made at the first seat that `which` accepts, so a player without such
        // a seat doesn't appear at all. `more` may be empty.
        pugi::xml_node user;
        for (int seat = 1; isSeat(table, seat); ++seat) {
            if (table.owner(seat) != person->id || !which(seat)) continue;
            if (!user) {
                Lobby::fillUser(parent, table, *person, {});
                user = parent.last_child();
            }
            pugi::xml_node place = user.append_child("place");
            put(place, "id", seat);
            fillPlace(place, table, seat);
            if (more) more(place, seat);
        }
    }
}

void TableGame::sendState(const Table& table, const std::vector<Session*>& sessions) {
    server.push(sessions, table.path() + "/change_state", [&](pugi::xml_node command) {
        fillUsers(command.append_child("users"), table, [](int) { return true; });
        pugi::xml_node game = command.append_child("game");
        put(game, "state", "round_run");
        fillGame(game, table);
    });
}

void TableGame::changed(Table& table) {
    sendState(table, lobby_.sessionsAt(table));
    // The set may hold the 0 of free seats. sendOffer copes with it, because it looks at the owner
    // before it asks isOffered.
    offer(table, {table.places.begin(), table.places.end()});
}

// Tells everyone at the table about a move at one seat. The filter leaves just that seat's player
// and place, and fillTurn writes the move into it.
void TableGame::moved(Table& table, int seat, const Fill& fillTurn) {
    lobby_.pushTable(table, "turn_make", [&](pugi::xml_node command) {
        fillUsers(
            command, table, [seat](int one) { return one == seat; },
            [&](pugi::xml_node place, int) { fillTurn(place.append_child("turn")); });
    });
}

void TableGame::offer(const Table& table, const std::set<int>& users) {
    std::set<int>& due = due_[table.id];
    // A set with users in it means that a timer is already running, so the test has to come before
    // the insert. If users 5 and 7 are added one after the other within the delay, one offer goes
    // out for both.
    if (due.empty())
        server.after(server.service<Tables>().delay(), [this, id = table.id] {
            // Taking the set out leaves an empty one, so the next call of offer starts a new
            // timer.
            const std::set<int> offered = std::exchange(due_[id], {});
            if (const Table* found = lobby_.table(id)) sendOffer(*found, offered, lobby_.sessionsAt(*found));
        });
    due.insert(users.begin(), users.end());
}

void TableGame::sendOffer(const Table& table, const std::set<int>& users, const std::vector<Session*>& sessions) {
    const Tables& tables = server.service<Tables>();
    const auto isOffered = [&](int seat) {
        const int owner = table.owner(seat);
        // The order counts: people_ is asked only for an owner who is in `users` and isn't ready.
        // Bots have no client that could report ready, so they pass without it.
        return users.count(owner) && (tables.isReady(owner) || people_.find(owner)->isBot) && awaits(table, seat);
    };
    // Without this check clients would get an offer with no places in it.
    bool any = false;
    for (int seat = 1; isSeat(table, seat); ++seat) any = any || (table.owner(seat) && isOffered(seat));
    if (!any) return;
    // Each session gets a message of its own, because `own` depends on who reads it.
    for (Session* session : sessions)
        server.push(*session, table.path() + "/turn_offer", [&](pugi::xml_node command) {
            fillUsers(command.append_child("users"), table, isOffered, [&](pugi::xml_node place, int seat) {
                const bool own = table.owner(seat) == session->user;
                addTurn(place, table, seat, own);
            });
        });
}

void TableGame::addTurn(pugi::xml_node place, const Table& table, int seat, bool own) {
    pugi::xml_node turn = place.append_child("turn");
    fillTurn(turn, table, seat, own);
    // A game that has nothing to offer writes no attributes, and then the empty turn is taken out
    // again while the place stays.
    if (!turn.first_attribute()) place.remove_child(turn);
}

void TableGame::later(const Table& table, std::int64_t milliseconds, std::function<void(Table&)> act) {
    // The phase is noted now and compared when the time is up. So a change of the table's phase
    // cancels what was planned before it, and so does the closing of the table.
    server.after(milliseconds, [this, id = table.id, phase = phases_[table.id], act = std::move(act)] {
        Table* found = lobby_.table(id);
        if (found && phase == phases_[id]) act(*found);
    });
}

bool TableGame::rest(Table& table) {
    // The lists are read after lobby_.free, so they are as it leaves them. Waiters and watchers
    // count too: one human among them is enough to keep the table played, and 0 stands for a free
    // seat.
    lobby_.free(table);
    table.played = false;
    for (const auto* list : {&table.places, &table.waiters, &table.watchers})
        for (const int user : *list) table.played = table.played || (user && !people_.find(user)->isBot);
    if (table.played) lobby_.mingle(table);
    return table.played;
}

void TableGame::pay(const Table& table, int user, int units) {
    // The product needs 64 bits: at the highest price that takeRules allows, 100000000, 22 units
    // are 2200000000, more than an int holds.
    if (units) people_.pay(*people_.find(user), std::int64_t{units} * table.price());
}

// Games count in units. `round` is a copy, so turning it into chips here doesn't touch the
// caller's figures.
void TableGame::played(const Table& table, Outcomes round) {
    for (auto& [player, outcome] : round) {
        outcome.bet *= table.price();
        outcome.win *= table.price();
    }
    people_.played(table.room->handle, round, table.id);
}

int TableGame::tableOf(const Session& session) {
    return static_cast<int>(wire::number(people_.find(session.user)->table));
}

Tables::Tables(Server& server)
    : Service(server), lobby_(server.service<Lobby>()), laid_(std::make_unique<TableGame>(server)) {
    entrance();
    seats();
    commands();
}

// Rooms without an entry in games_ share laid_, so a game is found for any table.
TableGame& Tables::game(const Table& table) {
    const auto found = games_.find(table.room->handle);
    return found == games_.end() ? *laid_ : *found->second;
}

void Tables::on(const std::string& word, std::function<void(Call&, Table&, Person&)> answer) {
    lobby_.onTable(word, [this, word, answer = std::move(answer)](Call& call, Table& table, Person& person) {
        // These two requests lead up to the rules, so they have to work before the table has any.
        const bool needsRules = word != "client_ready" && word != "apply_convention";
        // extract removes the entry, so a refusal set by the command hits one request, whoever
        // sends it, and comes before the check of the rules.
        if (const auto refused = refused_.extract(word))
            call.error = refused.mapped();
        else if (needsRules && !table.ruled)
            call.error = notNow;
        else {
            // This runs before each answer at a ruled table, so open has to bear being called
            // again. The request that sets the rules comes too early for it.
            if (table.ruled) game(table).open(table);
            answer(call, table, person);
        }
    });
}

// Forgets what is known of the person's client, so that nothing of it carries over to the next
// table.
void Tables::left(Table& table, Person& person) {
    back_.erase(person.id);
    ready_.erase(person.id);
    watching_.erase(person.id);
    // Only the creator can set the rules. Without them nobody can play here.
    if (!table.ruled && table.creator == person.id && table.places.size() > 1)
        server.after(0, [this, id = table.id] {
            if (Table* found = lobby_.table(id)) lobby_.close(*found);
        });
}

// The rules are alike for all games: what a unit costs, the times and a few choices, which stand in the table's
// options.
void Tables::fillRules(pugi::xml_node rules, const Table& table, const Person& reader) {
    put(rules, "places", table.places.size(), "chcn", table.chips, "chpr", table.price(), "bet", table.bet, "turntime",
        0, "roundtime", table.option("roundtime"), "observe", table.observe ? 1 : 0);
    // The password goes to nobody but the creator, escaped as takeRules expects it back.
    if (!table.password.empty() && reader.id == table.creator) put(rules, "key", wire::escape(table.password));
    for (const char* choice : {"oneplay", "hidebet", "timebet"}) put(rules, choice, table.option(choice));
}

Refusal Tables::takeRules(Table& table, const Person& creator, pugi::xml_node rules) {
    // Both refusals come before the first change, so a refused request leaves the table as it was.
    // A missing price keeps the present one.
    const int price = rules.attribute("chpr").as_int(table.price());
    if (price <= 0 || price > 100000000) return notNow;
    // The creator has to afford a full stake: at a price of 500 and 20 chips that is 10000. The
    // widening comes before the product, so the comparison doesn't overflow.
    if (creator.balance < std::int64_t{price} * table.chips) return tooPoor;
    table.bet = price * table.chips;
    table.observe = rules.attribute("observe").as_bool(true);
    table.password = wire::unescape(rules.attribute("key").value());
    for (const char* choice : {"oneplay", "hidebet"})
        if (const auto chosen = rules.attribute(choice)) table.setOption(choice, chosen.as_bool() ? 1 : 0);
    for (const char* time : {"timebet", "roundtime"})
        if (const int seconds = rules.attribute(time).as_int(); seconds > 0)
            table.setOption(time, std::min(seconds, longestTime));
    // From here on the table takes the other requests, and the rules can't be set a second time.
    table.ruled = true;
    return allowed;
}

// Takes the lobby's account of the table and replaces its users with the game's own, which have
// places and open turns. `own` is false for every seat, so the turns are written as for a
// stranger, whoever reads them.
void Tables::fillTable(pugi::xml_node answer, const Table& table) {
    lobby_.fillFull(answer, table);
    const pugi::xml_node node = answer.child("table");
    pugi::xml_node users = node.child("users");
    users.remove_children();
    game(table).fillUsers(
        users, table, [](int) { return true; },
        [&](pugi::xml_node place, int seat) {
            if (game(table).awaits(table, seat)) game(table).addTurn(place, table, seat, false);
        });
    pugi::xml_node played = node.child("game");
    // pugixml ignores an assignment to a missing attribute, so this relies on fillFull having
    // written one.
    played.attribute("state") = "round_run";
    game(table).fillGame(played, table);
}

// The requests between joining a table in the lobby and seeing it.
void Tables::entrance() {
    on("client_ready", [this](Call& call, Table& table, Person& person) {
        put(call.answer.append_child("user"), "id", person.id, "game_id", table.room->rules.game, "intention",
            isIn(table.watchers, person.id) ? 2 : 1);
        if (table.ruled) fillRules(call.answer.append_child("convention"), table, person);
    });
    on("apply_convention", [this](Call& call, Table& table, Person& person) {
        if (table.creator != person.id)
            call.error = notNow;
        else if (!table.ruled)  // a client that lost the answer asks again
            call.error = takeRules(table, person, call.data.child("convention"));
        if (call.error) return;
        fillRules(call.answer.append_child("convention"), table, person);
        lobby_.changed(table);
    });
    on("context", [this](Call& call, Table& table, Person& person) {
        fillTable(call.answer, table);
        const bool plays = isIn(table.places, person.id);
        // Someone who merely waits gets the table, but no "replace" and no entry in back_, so
        // catchUp does nothing for him.
        if (!plays && !watching_.count(person.id)) return;
        put(call.answer.child("table"), "replace", 1);
        if (plays) ready_.insert(person.id);  // a client that came back isn't asked again
        // Keeps the phase that this answer shows. catchUp compares it with the later one to see
        // whether the client's picture is out of date.
        back_[person.id] = game(table).phases_[table.id];
        // At a table with one seat, clients ask for no table_status.
        if (table.places.size() == 1) server.after(usualReading, [this, user = person.id] { catchUp(user); });
    });
    // A client asks this once it has read the table that it came back to.
    server.on("/lobby/table_status", [this](Call& call) {
        const Table* table = lobby_.table(call.data.child("table").attribute("id").as_int());
        if (!table) {
            call.error = 2;
            return;
        }
        put(call.answer.append_child("table"), "status", table->status);
        // catchUp needs the entry in back_, so it is erased afterwards. A second table_status then
        // sends nothing more.
        catchUp(call.session->user);
        back_.erase(call.session->user);
    });
}

// A client misses what is sent while it reads the table, and reading sets all its clocks back. So it gets the open
// offers again, and before them the state if that has changed.
void Tables::catchUp(int user) {
    const auto reader = back_.find(user);
    const Table* table = lobby_.table(static_cast<int>(wire::number(server.service<People>().find(user)->table)));
    // No entry means that the player has moved, left or caught up in the meantime, for instance
    // while the timer of a table with one seat was running.
    if (reader == back_.end() || !table) return;
    const std::vector<Session*> sessions = server.sessionsOf(user);
    // The state goes first, so that the offers meet a client that knows the present phase. Both go
    // to this user's sessions alone.
    if (game(*table).phases_[table->id] != reader->second) game(*table).sendState(*table, sessions);
    game(*table).sendOffer(*table, {table->places.begin(), table->places.end()}, sessions);
}

Refusal Tables::sitDown(Table& table, Person& person, int seat) {
    if (isIn(table.places, person.id)) return allowed;  // the client has lost the answer
    // With a full table ruled out, the search for a 0 below is sure to find one.
    const bool none = table.seated() == static_cast<int>(table.places.size());
    if (none) return noSeat;
    if (seat == anySeat)
        seat = static_cast<int>(std::find(table.places.begin(), table.places.end(), 0) - table.places.begin()) + 1;
    if (!isSeat(table, seat) || table.owner(seat)) return seatTaken;
    if (person.balance < table.bet) return tooPoor;
    // Sitting down doesn't make a player ready. Turns are offered to him once his client sends
    // game_ready or asks for the context.
    watching_.erase(person.id);
    lobby_.sit(table, person, seat);
    return allowed;
}

void Tables::seats() {
    // The handlers take copies of this function, because it is gone when seats() returns. A
    // refusal carries no table.
    const auto answer = [this](Call& call, const Table& table, Refusal refusal) {
        call.error = refusal;
        if (!refusal) fillTable(call.answer, table);
    };
    on("waiter_to_player", [this, answer](Call& call, Table& table, Person& person) {
        // The two requests name the seat by different attributes, "pid" here and "id" below.
        answer(call, table, sitDown(table, person, call.data.child("place").attribute("pid").as_int(anySeat)));
    });
    on("watcher_to_player", [this, answer](Call& call, Table& table, Person& person) {
        answer(call, table, sitDown(table, person, call.data.child("place").attribute("id").as_int(anySeat)));
    });
    for (const char* word : {"waiter_to_watcher", "player_to_watcher"})
        on(word, [this, answer](Call& call, Table& table, Person& person) {
            const bool watches = isIn(table.watchers, person.id);
            // Someone who watches already may ask again even where watching is off, so a repeated
            // request gets the same answer.
            if (!watches && !table.observe) return answer(call, table, noWatching);
            // Chips in play hold a player on his seat, so this comes before anything is changed.
            if (game(table).hasStake(table, person.id)) return answer(call, table, chipsInPlay);
            ready_.erase(person.id);
            watching_.insert(person.id);
            lobby_.watch(table, person);
            answer(call, table, allowed);
        });
    on("game_ready", [this](Call&, Table& table, Person& person) {
        if (!isIn(table.places, person.id)) return;
        ready_.insert(person.id);
        // Offers skip players who aren't ready, so one that was due earlier has to be made now.
        game(table).offer(table, {person.id});
    });
    on("turn_make", [this](Call& call, Table& table, Person& person) {
        const pugi::xml_node turn = call.data.child("turn");
        const int seat = turn.attribute("place").as_int();
        const bool own = table.owner(seat) == person.id;
        // A player moves for a seat of his own only, and which of his seats it is comes with the
        // request. The game judges the move itself.
        call.error = own ? game(table).move(table, person, turn) : notNow;
        if (!call.error) back_.erase(person.id);  // a player who moves has read the table
    });

    on("place_join", [this](Call& call, Table& table, Person& person) {
        const int seat = call.data.child("place").attribute("id").as_int();
        // Only someone who sits here already can take a further seat, and only in a game that
        // lends them.
        if (!isIn(table.places, person.id) || !isSeat(table, seat) || !game(table).lendsSeats(table))
            call.error = notNow;
        else if (table.owner(seat))
            call.error = table.owner(seat) == person.id ? allowed : seatTaken;
        else if (person.balance < table.bet)
            call.error = tooPoor;
        // A seat that is his own already has no error but an owner, so the request is answered
        // without taking it twice.
        if (call.error || table.owner(seat)) return;
        give(table, seat, person.id);
        tellSeat(table, "place_join", person, seat);
    });
    on("place_leave", [this](Call& call, Table& table, Person& person) {
        const int seat = call.data.child("place").attribute("id").as_int();
        const bool own = table.owner(seat) == person.id;
        // The last seat can't be given back this way; for that a player goes over to watching.
        if (own && seatsOf(table, person.id) > 1 && game(table).lendsSeats(table))
            giveBack(table, person, seat);
        else
            call.error = notNow;
    });
}

// Follows up a change of seats that has already been made: the table hears of it, the lobby
// updates its own account, and the player's open turns are offered anew.
void Tables::tellSeat(const Table& table, const char* word, const Person& person, int seat) {
    lobby_.pushTable(table, word, [&](pugi::xml_node command) {
        pugi::xml_node user = command.append_child("user");
        put(user, "id", person.id);
        put(user.append_child("place"), "id", seat);
    });
    lobby_.changed(table);
    game(table).offer(table, {person.id});
}

void Tables::giveBack(Table& table, const Person& person, int seat) {
    // The game clears the seat while it still has its owner; after `give` it would find a 0 there.
    game(table).cleared(table, seat);
    give(table, seat, 0);
    tellSeat(table, "place_leave", person, seat);
}

// Does what the request player_to_watcher does, but without being asked, so the table is pushed to
// the player's sessions instead of answered. The caller has to make sure that he has no stake.
void Tables::unseat(Table& table, Person& person) {
    ready_.erase(person.id);
    watching_.insert(person.id);
    lobby_.watch(table, person);
    server.push(server.sessionsOf(person.id), table.path() + "/player_to_watcher",
                [&](pugi::xml_node command) { fillTable(command, table); });
}

void Tables::commands() {
    server.onCommand(
        "refuse", "WORD CODE: the next request of this word at a table (turn_make, waiter_to_player) is refused",
        [this](const Command& command) { refused_[command.word(0)] = static_cast<int>(command.number(1)); });
    server.onCommand("offers", "MILLISECONDS: how long every table takes to offer the next move",
                     [this](const Command& command) { delay_ = command.number(0); });
    server.onCommand("again", "a table tells its state once more", [this](Session& session, const Command&) {
        const Person& person = *server.service<People>().find(session.user);
        Table* table = lobby_.table(static_cast<int>(wire::number(person.table)));
        // Without rules no game has been opened here, so there is no state to tell.
        if (!table || !table->ruled) return;
        game(*table).open(*table);  // the player may have asked for nothing there yet
        game(*table).sendState(*table, {&session});
    });
    server.onCommand("unseat", "the player is moved from his seat to watching, unless his chips are in play",
                     [this](Session& session, const Command&) {
                         Person& person = *server.service<People>().find(session.user);
                         Table* table = lobby_.table(static_cast<int>(wire::number(person.table)));
                         // The stake is checked here because unseat itself doesn't.
                         if (table && isIn(table->places, person.id) && !game(*table).hasStake(*table, person.id))
                             unseat(*table, person);
                     });
}

}  // namespace localserver
