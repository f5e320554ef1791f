/*
 * Keeps the relations and letters of the players and pushes changes to their clients. Requests and
 * console commands change `lists_` through set() and `texts_` through write(), and both then push
 * to sessions. Letters go only to sessions in `listening_`, which /contact/obtain fills and away()
 * empties. A letter's `told` ties this together: it is 0 until deliver() sends the letter, and
 * began() and away() reset it so that the next obtain sends it again. look() runs on a timer and
 * compares who is online with `seen_`.
 */
#include "localserver/Contacts.h"

#include <algorithm>

#include "localserver/AutoReply.h"

namespace localserver {

// The first word is the relation as it is stored and as requests give it in "type", the second the
// element that holds such contacts in the answer to /contact/obtain.
static constexpr std::pair<const char*, const char*> relationLists[] = {
    {"friend", "friends"}, {"neutral", "neutrals"}, {"enemy", "enemies"}};

Contacts::Contacts(Server& server) : Service(server), people_(server.service<People>()) {
    relations();
    promotion();
    commands();
    server.every(1000, [this] { look(); });
}

// The pointer leads into the owner's vector, so it must not be used after anything is added to or
// erased from that list. An owner without a list gets an empty one.
Contacts::Contact* Contacts::find(int owner, int user) {
    auto& list = lists_[owner];
    const auto found =
        std::find_if(list.begin(), list.end(), [user](const Contact& contact) { return contact.user == user; });
    return found == list.end() ? nullptr : &*found;
}

// An id that belongs to nobody counts as offline.
const char* Contacts::stateOf(int user) {
    const Person* person = people_.find(user);
    return person && people_.isOnline(*person) ? "online" : "offline";
}

// Adds, changes or removes a contact, and an empty relation means removal. The owner's sessions
// hear of it under `path` even if they aren't in `listening_`.
void Contacts::set(int owner, int user, const std::string& relation, const char* path) {
    const bool removed = relation.empty();
    std::string told = relation;
    if (Contact* known = find(owner, user); !known) {
        if (!removed) lists_[owner].push_back({user, relation});
    } else if (removed) {
        // Must be copied before the erase, since `known` points into the list. The client is thus
        // told what the contact was: removing an enemy pushes type "enemy", not an empty type.
        told = known->relation;
        std::erase_if(lists_[owner], [user](const Contact& contact) { return contact.user == user; });
    } else {
        known->relation = relation;
    }
    server.push(server.sessionsOf(owner), path, [&](pugi::xml_node command) {
        pugi::xml_node contact = command.append_child("contact");
        put(contact, "id", owner, "guid", guid(), "user", user, "type", told);
        if (!removed) put(contact, "state", stateOf(user));
    });
}

void Contacts::relations() {
    // Nobody may ask in the name of another player.
    const auto on = [this](const std::string& path, auto answer) {
        // The handler outlives this function, so it holds its own copy of `answer`. A request
        // without a contact element reads as id 0 and gets error 1 unless the session's user is 0.
        server.on(path, [answer](Call& call) {
            const pugi::xml_node asked = call.data.child("contact");
            if (asked.attribute("id").as_int() == call.session->user)
                answer(call, asked);
            else
                call.error = 1;
        });
    };
    // Accepted without any effect: a session starts to get letters with /contact/obtain, not here.
    on("/contact/online", [](Call&, pugi::xml_node) {});
    // The session stays connected but leaves `listening_`. It gets letters again after its next
    // /contact/obtain.
    on("/contact/offline", [this](Call& call, pugi::xml_node) {
        put(call.answer.append_child("contact"), "id", call.session->user, "guid", guid());
        away(*call.session);
    });
    on("/contact/obtain", [this](Call& call, pugi::xml_node) {
        const int owner = call.session->user;
        pugi::xml_node answer = call.answer.append_child("contact");
        put(answer, "id", owner, "guid", guid());
        for (const auto& [relation, name] : relationLists) {
            pugi::xml_node list = answer.append_child(name);
            for (const Contact& contact : lists_[owner])
                if (contact.relation == relation)
                    put(list.append_child("user"), "user", contact.user, "state", stateOf(contact.user));
        }
        // Must come before the loop: deliver() pushes only to listeners, but marks the letter as
        // told in any case. Letters already told are skipped, so a second obtain in the same visit
        // doesn't repeat them.
        listening_.insert(call.session);
        for (Text& text : texts_[owner])
            if (!text.told) deliver(text, owner, true);
    });
    // One handler serves three paths. Add and change do the same, because set() adds an unknown
    // contact and changes a known one; only the path pushed to the client differs.
    for (const char* path : {"/contact/add", "/contact/change", "/contact/del"})
        on(path, [this, path, removes = std::string_view(path).ends_with("del")](Call& call, pugi::xml_node asked) {
            const int owner = call.session->user, user = asked.attribute("user").as_int();
            const std::string relation = asked.attribute("type").value();
            const bool known = std::any_of(std::begin(relationLists), std::end(relationLists),
                                           [&](const auto& list) { return list.first == relation; });
            // Error 2 for a user who doesn't exist, for oneself, for a relation missing from
            // `relationLists`, and for deleting somebody who isn't a contact. Type "friend" passes
            // and "foe" doesn't, but a deletion ignores the type.
            if (!people_.find(user) || user == owner || (!known && !removes) || (removes && !find(owner, user))) {
                call.error = 2;
                return;
            }
            put(call.answer.append_child("contact"), "id", owner, "user", user, "type", relation);
            // Only the owner's copies of the letters go. The other player's copies are in
            // texts_[user] and stay.
            if (removes) std::erase_if(texts_[owner], [user](const Text& text) { return text.isWith(user); });
            set(owner, user, removes ? "" : relation, path);
        });
    on("/contact/send", [this](Call& call, pugi::xml_node asked) {
        const int owner = call.session->user, user = asked.attribute("user").as_int();
        const std::string message = asked.attribute("message").value(), context = asked.attribute("context").value();
        // The user must be known here, because write() uses the result of people_.find() without a
        // check.
        if (!people_.find(user) || user == owner || message.empty()) {
            call.error = 2;
            return;
        }
        put(call.answer.append_child("contact"), "id", owner, "user", user, "message", message, "context", context);
        write(owner, user, message, context);
        // Only bots and the house answer by themselves. An empty reply means that they keep
        // silent.
        if (!people_.isBot(user) && user != People::house) return;
        if (const std::string reply = server.service<AutoReply>().to(owner, std::to_string(user)); !reply.empty())
            answer(user, owner, reply);
    });
}

// The user's sessions that may get letters now. An empty result means that a letter has to wait
// for /contact/obtain.
std::vector<Session*> Contacts::listeners(int user) {
    auto sessions = server.sessionsOf(user);
    std::erase_if(sessions, [this](Session* session) { return !listening_.contains(session); });
    return sessions;
}

/// Sends a letter to one of the two players. The other one becomes a contact first: clients drop letters from
/// strangers.
void Contacts::deliver(Text& text, int user, bool late) {
    // For a letter from 7 to 9, the other one is 7 when it goes to 9, and 9 when the sender gets
    // his own copy.
    const int other = text.from == user ? text.to : text.from;
    if (!find(user, other)) set(user, other, "neutral", "/contact/add");
    // The time rather than a flag, because away() compares it with the moment when the session was
    // last heard.
    text.told = server.now();
    server.push(listeners(user), "/contact/message", [&](pugi::xml_node command) {
        pugi::xml_node contact = command.append_child("contact");
        put(contact, "guid", text.guid, "userFrom", text.from, "userTo", text.to, "message", text.message, "context",
            text.context);
        // Only letters that waited for /contact/obtain carry their date.
        if (late) put(contact, "message_date", text.date);
        // New only for the receiver, and only until the letter is old. The sender's own copy
        // always has 0.
        put(contact, "message_new", text.to == user && !text.old ? 1 : 0);
    });
}

/// Adds a letter to the player's own ones. Each talk keeps only its last ones.
Contacts::Text& Contacts::add(int user, Text text) {
    constexpr int most = 50;
    auto& texts = texts_[user];
    // Finds the other player before `text` is moved from below. Letters match in both directions,
    // so one talk holds what was written and what was got.
    const auto isOfTalk = [other = text.from == user ? text.to : text.from](const Text& one) {
        return one.isWith(other);
    };
    // With 50 letters in the talk, the oldest one goes and the new one makes 50 again. Talks with
    // other players aren't touched. The deque is in order of time, so the first match is the
    // oldest.
    while (std::count_if(texts.begin(), texts.end(), isOfTalk) >= most)
        texts.erase(std::find_if(texts.begin(), texts.end(), isOfTalk));
    return texts.emplace_back(std::move(text));
}

// Stores a copy for the sender, then one for the receiver, each with a guid of its own, and
// delivers each at once if its owner listens. Both ids must be known to `people_`, and the message
// and context must already be escaped.
void Contacts::write(int from, int to, const std::string& message, const std::string& context) {
    for (const int user : {from, to}) {
        // Bots and the house have no letters of their own, so a letter between a player and a bot
        // is stored once.
        if (people_.find(user)->isBot || user == People::house) continue;
        if (user == from)  // an answer means that the letters before it were read
            for (Text& text : texts_[user])
                if (text.from == to) text.old = true;
        Text& text = add(user, {from, to, message, context, server.dateTime(), guid()});
        // Without a listener `told` stays 0, and the next /contact/obtain delivers the letter as a
        // late one.
        if (!listeners(user).empty()) deliver(text, user, false);
    }
}

// Resetting `told` makes the coming /contact/obtain send the whole store of letters, not just the
// recent ones. A letter past its `till` is still sent, but no longer as new.
void Contacts::began(Session& session) {
    for (Text& text : texts_[session.user]) {
        text.told = 0;
        if (text.till && text.till <= server.now()) text.old = true;
    }
}

/// Letters since the last ping that the client has answered may not have arrived, and are sent again. Clients know them
/// by their guids.
void Contacts::away(Session& session) {
    // Erased first, so that listeners() below counts only the player's other sessions.
    listening_.erase(&session);
    if (!listeners(session.user).empty()) return;  // still connected on another device
    // If the session was last heard at 1000, a letter told at 1200 is sent again, and one told at
    // 900 counts as arrived.
    for (Text& text : texts_[session.user])
        if (text.told >= session.heard) text.told = 0;
}

/// Notifies players when their contacts come or go.
void Contacts::look() {
    // One entry for each person, however many lists the person is in.
    std::map<int, bool> now;
    for (const auto& [owner, list] : lists_)
        for (const Contact& contact : list) now[contact.user] = std::string_view(stateOf(contact.user)) == "online";
    for (const auto& [user, present] : now) {
        const auto before = seen_.find(user);
        // Somebody who wasn't in `seen_` has no earlier state to compare with. So the first look
        // after the start notifies nobody, and a new contact is reported only from the next change
        // on.
        if (before == seen_.end() || before->second == present) continue;
        for (Session* session : listening_)
            if (find(session->user, user))
                server.push(*session, present ? "/contact/online" : "/contact/offline", [&](pugi::xml_node command) {
                    put(command.append_child("contact"), "guid", guid(), "user", user);
                });
    }
    // Replaced as a whole, which also drops people who are no longer in any list.
    seen_ = std::move(now);
}

void Contacts::award(Person& person, int kind, int game, const std::string& note) {
    // The new award goes to the front, so front() is the stored item itself. gave() needs that one
    // and not a copy, because it sets `unseen` in it.
    person.awards.insert(person.awards.begin(), {people_.nextItem(), kind, person.id, People::house, game, 0,
                                                 server.dateTime(), server.dateTime(-centuryOfDays), note});
    gave("award", person.awards.front());
}

// `text` is plain and is escaped here, as write() expects. `to` must be a player whose letters are
// kept, not a bot or the house: only then is back() the letter just written.
void Contacts::answer(int from, int to, const std::string& text, std::int64_t till) {
    write(from, to, wire::escape(text), "");
    texts_[to].back().till = till;
}

// `item` must be the one in the owner's list. It stays unseen until the client approves it with
// add_approve_mobile, so a player without a listening session finds it later through list_mobile.
void Contacts::gave(const std::string& kind, Keepsake& item) {
    item.unseen = true;
    // The giver becomes a contact before the news goes out, as in deliver(). The house is left out
    // here.
    if (!people_.isBot(item.owner) && item.from != People::house && !find(item.owner, item.from))
        set(item.owner, item.from, "neutral", "/contact/add");
    server.push(listeners(item.owner), "/contact/message_" + kind, [&](pugi::xml_node command) {
        put(command.append_child("contact"), "guid", guid(), "userFrom", item.from, "message", item.id);
    });
}

void Contacts::promotion() {
    server.onScript("/promotion.php", [this](Call& call) {
        const pugi::xml_node asked = call.data.child("notify");
        const std::string command = asked.attribute("cm").value();
        if (!call.session) {
            call.error = 1;
            return;
        }
        Person& person = *people_.find(call.session->user);
        pugi::xml_node answer = call.answer.append_child("notify");
        // Listing doesn't clear `unseen`: the same items come again until they are approved.
        if (command == "list_mobile") {
            const auto list = [&](const char* name, const char* kind, const std::vector<Keepsake>& items) {
                pugi::xml_node all = answer.append_child(name);
                for (const Keepsake& item : items)
                    if (item.unseen) fillKeepsake(all, kind, item);
            };
            list("awards", "award", person.awards);
            list("gifts", "gift", person.gifts);
        } else if (command == "add_award") {
            std::string added, skipped;
            // If the player has award 3 but not 5, ids "3,5" give add "5" and skip "3". Each new
            // award is stored at once, so "5,5" adds it once and skips the second.
            for (const std::string& id : wire::split(asked.child("award").attribute("ids").value(), ',')) {
                const int kind = static_cast<int>(wire::number(id));
                // An award that was thrown away counts as had, so it can't be added again.
                const bool had = person.thrownAway.contains(kind) ||
                                 std::any_of(person.awards.begin(), person.awards.end(),
                                             [kind](const Keepsake& award) { return award.kind == kind; });
                std::string& ids = had ? skipped : added;
                ids += (ids.empty() ? "" : ",") + id;
                if (!had)
                    person.awards.push_back({people_.nextItem(), kind, person.id, person.id, 0, 0, server.dateTime(),
                                             server.dateTime(-centuryOfDays), ""});
            }
            put(answer.append_child("awards"), "add", added, "skip", skipped, "error", "");
        } else if (command == "add_approve_mobile") {
            // The ids are those of the items, not their kinds. An id that the player doesn't have
            // changes nothing.
            const auto approve = [&](const char* kind, std::vector<Keepsake>& items) {
                for (const std::string& id : wire::split(asked.child(kind).attribute("ids").value(), ','))
                    for (Keepsake& item : items)
                        if (item.id == wire::number(id)) item.unseen = false;
            };
            approve("award", person.awards);
            approve("gift", person.gifts);
        } else {
            call.error = 2;
        }
    });
}

void Contacts::commands() {
    server.onCommand("write", "ID TEXT: one of the made-up people writes to the player",
                     [this](Session& session, const Command& command) {
                         const int from = static_cast<int>(command.number(0));
                         // The letter is what follows the first blank: "12 Good luck" sends "Good
                         // luck" from 12. An unknown person, or the player himself, is ignored.
                         if (people_.find(from) && from != session.user)
                             write(from, session.user, wire::escape(command.text.substr(command.text.find(' ') + 1)),
                                   "");
                     });
    server.onCommand("give",
                     "ID gift|award [KIND] [note=WORD]: one of the made-up people gives something to the player",
                     [this](Session& session, const Command& command) {
                         const int from = static_cast<int>(command.number(0));
                         const std::string kind = command.word(1, "gift");
                         if (!people_.find(from)) return;
                         Person& person = *people_.find(session.user);
                         // "give 12 gift 5 note=hi" gives a gift of kind 5 from person 12. Without
                         // further words it is a gift of kind 1, and any word but "gift" means an
                         // award.
                         auto& list = kind == "gift" ? person.gifts : person.awards;
                         list.push_back({people_.nextItem(), static_cast<int>(command.number(2, 1)), person.id, from, 0,
                                         0, server.dateTime(), server.dateTime(-300), command.get("note")});
                         gave(kind == "gift" ? "gift" : "award", list.back());
                     });
}

// Whatever involves a guest on either side is left out. `told` isn't written, as it holds only for
// the current visit.
void Contacts::save(pugi::xml_node state) const {
    for (const auto& [owner, list] : lists_)
        for (const Contact& contact : list)
            if (!people_.isGuest(owner) && !people_.isGuest(contact.user))
                put(state.append_child("contact"), "id", owner, "user", contact.user, "type", contact.relation);
    for (const auto& [owner, texts] : texts_)
        for (const Text& text : texts) {
            if (people_.isGuest(text.from) || people_.isGuest(text.to)) continue;
            pugi::xml_node letter = state.append_child("letter");
            // "of" names the player whose copy this is, since both copies of a letter have the
            // same "from" and "to".
            put(letter, "of", owner, "from", text.from, "to", text.to, "text", text.message, "context", text.context,
                "date", text.date, "guid", text.guid, "answered", text.old);
            if (text.till) put(letter, "till", server.dateOf(text.till));
        }
}

// Appends without looking for duplicates, so it expects empty lists. The players must already be
// in `people_`, because write() at the end looks them up.
void Contacts::load(pugi::xml_node state) {
    for (const pugi::xml_node node : state.children("contact"))
        lists_[node.attribute("id").as_int()].push_back(
            {node.attribute("user").as_int(), node.attribute("type").value()});
    for (const pugi::xml_node node : state.children("letter")) {
        const int to = node.attribute("to").as_int();
        const std::string known = node.attribute("guid").value();
        // Fills gaps in the node: without "of" the letter belongs to its receiver, without "guid"
        // it gets a new one, and without "answered" it is old if "visits" is above 1. `told`
        // starts at 0.
        texts_[node.attribute("of").as_int(to)].push_back(
            {node.attribute("from").as_int(), to, node.attribute("text").value(), node.attribute("context").value(),
             node.attribute("date").value(), known.empty() ? guid() : known,
             node.attribute("answered").as_bool(node.attribute("visits").as_int() > 1), 0,
             node.attribute("till") ? server.momentOf(node.attribute("till").as_llong()) : 0});
    }
    // In older files a tournament's letter could wait for its medal.
    for (const auto& award : state.select_nodes("player/award[@letter]"))
        write(People::house, award.node().parent().attribute("id").as_int(), award.node().attribute("letter").value(),
              "");
}

static const Offered<Contacts> declaration;

}  // namespace localserver
