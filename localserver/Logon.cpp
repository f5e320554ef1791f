#include <fmt/format.h>
#include <cstdio>

#include "localserver/Names.h"
#include "localserver/Password.h"
#include "localserver/People.h"

namespace localserver {

namespace {

constexpr int patience = 180000;  // how long a session waits for a player whose connection broke
constexpr int entering = 3000;    // how long a client may take to come in, before a logon elsewhere ends its session
constexpr int letterHolds = 60 * 60 * 1000;

/// Registration, every kind of logon, coming back, leaving, and the player's own profile.
class Logon final : public Service {
public:
    explicit Logon(Server& server) : Service(server), people_(server.service<People>()) {
        server.on("/session/user/register", [this](Call& call) { enroll(call); });
        server.on("/session/user/logon", [this](Call& call) { logon(call); });
        server.on("/session/user/wake", [this](Call& call) { wake(call); });
        server.on("/session/user/last", [this](Call& call) { last(call); });
        server.on("/session/user/logout", [this](Call& call) {
            if (Session* session = asked(call))
                this->server.end(*session);
            else
                call.error = 1;
        });
        server.on("/session/user/link", [this](Call& call) { link(call); });
        server.onScript("/passremind.php", [this](Call& call) { remind(call); });
        server.on("/session/user/bind", [](Call&) {});
        server.on("/session/user/profile/common/load", [this](Call& call) {
            if (const Person* person = player(call))
                fill(*person, call.answer.append_child("user"));
            else
                call.error = 1;
        });
        server.on("/session/user/profile/common/save", [this](Call& call) { saveProfile(call); });
        server.on("/bankerfun/balance_get", [this](Call& call) {
            put(call.answer.append_child("user"), "balance",
                wire::balance(player(call)->balance, call.session->keys.key));
        });
        server.on("/gamer/top_stars", [](Call& call) {
            pugi::xml_node games = call.answer.append_child("games");
            for (const auto& [handle, id] : playedGames()) {
                pugi::xml_node game = games.append_child("game");
                put(game, "id", id, "silver", "1:1050;2:1150;3:1300", "gold", "1:1500;2:1800;3:2200", "top", "top_100");
            }
        });
        server.onCommand(
            "location",
            "HANDLE [ROOM [TABLE]]: where players without a table are led when they log on (\"lobby\" at the start)",
            [this](const Command& command) { location_ = command.words; });
        server.on("/lobby/pong", [this](Call& call) {
            const std::int64_t sent = call.data.child("timer").attribute("value").as_llong();
            call.session->heard = sent;
            put(call.answer.append_child("timer"), "late", static_cast<long long>(this->server.now() - sent));
        });
        // Clients in tests live up to 50 times faster and wait two minutes of theirs for the next ping.
        server.every(1000, [this] {
            this->server.push(this->server.sessions(), "/lobby/ping", [this](pugi::xml_node command) {
                put(command.append_child("timer"), "value", static_cast<long long>(this->server.now()));
            });
        });
    }

    void lost(Session& session) override {
        away_[&session] = server.after(patience, [this, &session] { server.end(session); });
    }
    void back(Session& session) override {
        server.cancel(away_[&session]);
        away_.erase(&session);
    }
    void sessionEnded(Session& session) override { back(session); }

    void save(pugi::xml_node state) const override {
        for (const auto& [code, user] : lastOn_) put(state.append_child("device"), "code", code, "user", user);
        for (const auto& [user, letter] : letters_)
            if (server.now() < letter.till)
                put(state.append_child("reminder"), "user", user, "password", letter.password, "till",
                    server.dateOf(letter.till));
    }
    void load(pugi::xml_node state) override {
        for (const pugi::xml_node device : state.children("device"))
            lastOn_[device.attribute("code").value()] = device.attribute("user").as_int();
        // The clock may have been ahead when this was written.
        for (const pugi::xml_node reminder : state.children("reminder"))
            letters_[reminder.attribute("user").as_int()] = {
                reminder.attribute("password").value(),
                std::min(server.momentOf(reminder.attribute("till").as_llong()), server.now() + letterHolds)};
    }

private:
    enum Refusal { refused = 1001, wrongPassword = 1002, blocked = 1003, clubsName = 11016 };

    static std::string text(pugi::xml_node node, const char* name) {
        return wire::unescape(node.attribute(name).value());
    }

    /// Returns the name that the player wants. Refuses the request if that is the club's.
    static std::string chosenNick(Call& call) {
        const std::string nick = names::inOneLine(text(call.data.child("user"), "nick"));
        if (names::isClubs(nick)) call.error = clubsName;
        return nick;
    }

    Person* player(const Call& call) { return call.session ? people_.find(call.session->user) : nullptr; }

    Session* asked(const Call& call) {
        const pugi::xml_node session = call.data.child("session");
        Session* found = server.session(
            {session.attribute("hsh").value(), session.attribute("sid").value(), session.attribute("key").value()},
            call.proxy);
        return found && found->user == call.data.child("user").attribute("id").as_int() ? found : nullptr;
    }

    void enroll(Call& call) {
        const pugi::xml_node user = call.data.child("user");
        const std::string login = text(user, "login");
        if (people_.withLogin(login)) {
            call.error = refused;
            return;
        }
        if (wire::unitsOf(login) < 3 || text(user, "password").empty()) {
            call.error = wrongPassword;
            return;
        }
        const std::string nick = chosenNick(call);
        if (call.error) return;
        Person& person = people_.add(login);
        People::setPassword(person, text(user, "password"));
        // The nick isn't taken from the login, which may be a private address.
        person.nick = nick.empty() ? fmt::format("player{}", person.id) : nick;
        welcome(person, call);
    }

    void logon(Call& call) {
        const pugi::xml_node user = call.data.child("user");
        const std::string action = user.attribute("action").value();
        const std::string quick = text(user, "quick");
        Person* person = nullptr;
        if (action == "logon_velmaro" || action == "logon_last") {
            const std::string password = text(user, "password");
            person = people_.withLogin(text(user, "login"));
            if (!person || person->isBot || !(isOfLetter(*person, password) || People::isPassword(*person, password)))
                call.error = wrongPassword;
        } else if (action == "logon_guest") {
            person = &people_.newcomer("guest", call.data.child("session").attribute("code").value());
        } else if (action == "logon_quick" && !quick.empty()) {
            person = &people_.findOrAdd(&Person::quick, quick);
        } else if (action == "logon_gamecenter" && !quick.empty()) {
            const std::string gcid = wire::unfoldHex(text(user, "gcid"), quick);
            // A player who isn't signed in to the game service is known by the device.
            person = &(gcid.empty() ? people_.findOrAdd(&Person::quick, quick)
                                    : people_.findOrAdd(&Person::gcid, gcid, quick));
        } else if (action == "logon_external") {
            const std::string secret = text(user, "secret");
            person = secret.empty() ? nullptr : people_.having(&Person::secret, secret);
        } else if (action == "logon_session") {
            const Session* session =
                server.session({text(user, "hsh"), text(user, "sid"), text(user, "key")}, call.proxy);
            person =
                session && std::to_string(session->user) == text(user, "id") ? people_.find(session->user) : nullptr;
        }
        if (!person && !call.error) call.error = refused;
        if (!call.error && person->blocked) call.error = blocked;
        if (call.error) return;
        person->guest = action == "logon_guest";  // a guest who logs on in another way is kept
        welcome(*person, call);
    }

    void welcome(Person& person, Call& call) {
        const pugi::xml_node from = call.data.child("session");
        const std::string device = from.attribute("code").value();
        if (!person.guest) lastOn_[device] = person.id;
        person.project = from.attribute("project").as_int();
        if (const auto told = people_.interfaces.find(device); told != people_.interfaces.end())
            person.interface = told->second;
        People::chooseCity(person);

        const std::vector<Session*> before = server.sessionsOf(person.id);
        Session& session = server.open(person.id, call);
        session.device = device;
        for (Session* old : before) {
            if (!old->socket || old->socket == call.socket)
                server.end(*old);
            else if (server.now() - old->since >= entering)
                putOut(*old);
            else
                server.after(entering, [this, keys = old->keys, proxy = old->proxy] {
                    if (Session* late = server.session(keys, proxy)) putOut(*late);
                });
        }
        // A balance with a zero byte is the hardest one to read: every logon sends one.
        while (wire::balance(person.balance, session.keys.key).find("%00") == std::string::npos)
            session.keys.key = password::word(128);

        put(call.answer.append_child("project"), "version", "1.0");
        pugi::xml_node keys = call.answer.append_child("session");
        put(keys, "hsh", session.keys.hsh, "sid", session.keys.sid, "key", session.keys.key);
        pugi::xml_node user = call.answer.append_child("user");
        put(user, "id", person.id, "balance", wire::balance(person.balance, session.keys.key));
        // Clients keep the password that they get. If none was typed, or one that holds for an hour only, they get the
        // one that the server made.
        const std::string typed = text(call.data.child("user"), "password");
        fill(person, user, isOfLetter(person, typed) ? "" : typed);
        pugi::xml_node location = call.answer.append_child("location");
        static constexpr const char* steps[] = {"handle", "room", "table"};
        const std::vector<std::string> seat{person.handle, person.room, person.table};
        const auto& where = person.table.empty() ? location_ : seat;
        for (std::size_t i = 0; i < std::min(std::size(steps), where.size()); ++i)
            location.append_attribute(steps[i]) = where[i].c_str();
        pugi::xml_node rates = call.answer.append_child("rates");
        for (const auto& [game, record] : person.games) {
            pugi::xml_node rate = rates.append_child("game");
            put(rate, "game", game);
            record.fill(rate);
            rate.attribute("rate").set_name("fun");
        }
        fillKeepsakes(call.answer.append_child("awards"), "award", person.awards);
        fillKeepsakes(call.answer.append_child("gifts"), "gift", person.gifts);
        server.notifyServices(&Service::began, session);
    }

    /// Ends a session whose player has logged on elsewhere.
    void putOut(Session& session) {
        if (const SocketId socket = session.socket) {
            server.push(session, "/lobby/lobby_drop");
            server.closeSocket(socket, 1000);
        }
        server.end(session);
    }

    void fill(const Person& person, pugi::xml_node user, const std::string& typed = {}) {
        put(user, "register", person.registered, "login", wire::escape(person.login), "password",
            wire::escape(typed.empty() ? person.password : typed), "nick", wire::escape(person.nick), "gender",
            person.gender, "birthday", person.birthday, "language", person.language, "country", person.country,
            "avatar", people_.avatarOf(person), "color", person.color, "status", person.status, "rating",
            static_cast<int>(person.rating), "place_language", person.city->language, "place_country",
            person.city->country, "place_city", person.city->id, "place_city_ru", wire::escape(person.city->russian),
            "place_city_en", wire::escape(person.city->english));
    }

    void wake(Call& call) {
        Session* session = asked(call);
        if (!session || people_.find(session->user)->blocked)
            call.error = 1;
        else
            server.resume(*session, call.socket);
    }

    void last(Call& call) {
        const pugi::xml_node asked = call.data.child("user");
        const std::string quick = text(asked, "quick");
        const std::string gcid = wire::unfoldHex(text(asked, "gcid"), quick);
        const Person* person = gcid.empty() ? nullptr : people_.having(&Person::gcid, gcid);
        if (const auto found = lastOn_.find(quick); !person && found != lastOn_.end())
            person = people_.find(found->second);
        if (!person) {
            call.error = 1;
            return;
        }
        pugi::xml_node user = call.answer.append_child("user");
        put(user, "id", person->id, "login", wire::escape(person->login), "password", wire::escape(person->password),
            "nick", wire::escape(person->nick), "avatar", people_.avatarOf(*person));
    }

    /// The server knows a device from the first logon on. A player who signs in to the game service later is known by
    /// that, too, but only on the device where the account began: on a friend's device it is the friend who is signed
    /// in.
    void link(Call& call) {
        Person* person = player(call);
        const pugi::xml_node user = call.data.child("user");
        const std::string quick = text(user, "quick"), gcid = wire::unfoldHex(text(user, "gcid"), quick);
        if (!person || !asked(call))
            call.error = 1;
        else if (People::isOfDevice(*person) && person->quick == quick && person->gcid.empty() &&
                 !people_.having(&Person::gcid, gcid))
            person->gcid = gcid;
    }

    /// Prints the letter to a player who forgot the password, since this server sends no mail. Others may read it
    /// later, so its password holds for an hour only, while the account's own one stays valid. The answer doesn't say
    /// whether there is such an account.
    void remind(Call& call) {
        const std::string address = wire::parameter(call.http->query, "email");
        if (address.find('@') == std::string::npos) {
            call.error = 1;
            return;
        }
        const std::string sent = wire::lowerCase(password::make()).substr(0, 12);
        // Also for unknown addresses, so that the time it takes tells nothing.
        const std::string hidden = password::hide(sent);
        const Person* person = people_.withLogin(address);
        if (!person) return;
        letters_[person->id] = {hidden, server.now() + letterHolds};
        const std::string text = fmt::format(
            "A letter to {:?}: log in with the password {} within an hour, and choose a new one in your profile. "
            "It takes the place of any sent before. Did somebody else ask for this? Then there is nothing to "
            "do.\n",
            person->login, sent);
        std::fputs(text.c_str(), stderr);  // if nobody reads stderr, the letter is lost
    }

    bool isOfLetter(const Person& person, const std::string& password) const {
        const auto letter = letters_.find(person.id);
        return letter != letters_.end() && server.now() < letter->second.till &&
               password::matches(letter->second.password, password);
    }

    void saveProfile(Call& call) {
        Person* person = player(call);
        const pugi::xml_node user = call.data.child("user");
        const Person* sameLogin = people_.withLogin(text(user, "login"));
        if (!person || (sameLogin && sameLogin != person)) {
            call.error = refused;
            return;
        }
        const std::string nick = chosenNick(call);
        if (call.error) return;
        person->login = text(user, "login");
        People::closeToDevices(*person);
        const std::string password = text(user, "password");
        if (!password.empty() && !People::isPassword(*person, password)) {
            People::setPassword(*person, password);
            letters_.erase(person->id);
            // Otherwise last() would tell the new password to devices that have stored none.
            std::erase_if(lastOn_, [&](const auto& last) {
                return last.second == person->id && last.first != call.session->device;
            });
        }
        person->nick = nick;
        person->gender = user.attribute("gender").as_int();
        person->birthday = user.attribute("birthday").value();
        person->language = user.attribute("language").as_int();
        person->country = user.attribute("country").as_int();
        person->color = user.attribute("color").value();
        People::chooseCity(*person);
        // Clients go on showing the avatar that they sent, but the face changes with the gender and the age.
        if (const int avatar = people_.avatarOf(*person); avatar != user.attribute("avatar").as_int())
            server.push(*call.session, "/lobby/avatar_refresh",
                        [avatar](pugi::xml_node command) { put(command.append_child("user"), "avatar", avatar); });
    }

    struct Letter {
        std::string password;  // hashed
        std::int64_t till = 0;
    };

    People& people_;
    std::map<int, Letter> letters_;      // the latest to each player who forgot the password
    std::map<std::string, int> lastOn_;  // the last player on each device
    std::vector<std::string> location_{"lobby"};
    std::map<Session*, Server::Timer> away_;  // they end the sessions whose players don't come back
};

const Offered<Logon> declaration;

}  // namespace
}  // namespace localserver
