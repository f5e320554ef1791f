#include "localserver/People.h"

namespace localserver {

namespace {

/// Registration, every kind of logon, coming back, leaving, and the player's own profile.
class Logon final : public Service {
public:
    explicit Logon(Server& server) : Service(server), people_(server.the<People>()) {
        server.on("/session/user/register", [this](Call& call) { enroll(call); });
        server.on("/session/user/logon", [this](Call& call) { logon(call); });
        server.on("/session/user/wake", [this](Call& call) { wake(call); });
        server.on("/session/user/last", [this](Call& call) { last(call); });
        server.on("/session/user/logout", [this](Call& call) {
            if (Session* session = asked(call)) this->server.end(*session);
            else call.error = 1;
        });
        server.on("/session/user/link", [this](Call& call) { link(call); });
        server.on("/session/user/bind", [](Call&) {});
        server.on("/session/user/profile/common/load", [this](Call& call) {
            if (const Person* person = player(call)) fill(*person, call.answer.append_child("user"));
            else call.error = 1;
        });
        server.on("/session/user/profile/common/save", [this](Call& call) { saveProfile(call); });
        server.on("/session/query", [](Call&) {});
        server.on("/bankerfun/balance_get", [this](Call& call) {
            call.answer.append_child("user").append_attribute("balance") = wire::balance(player(call)->balance, call.session->keys.key).c_str();
        });
        server.on("/gamer/top_stars", [](Call& call) {
            pugi::xml_node games = call.answer.append_child("games");
            for (const int id : playedGames) {
                pugi::xml_node game = games.append_child("game");
                game.append_attribute("id") = id;
                game.append_attribute("silver") = "1:1050;2:1150;3:1300";
                game.append_attribute("gold") = "1:1500;2:1800;3:2200";
                game.append_attribute("top") = "top_100";
            }
        });
        server.on("/lobby/pong", [this](Call& call) {
            const std::int64_t sent = call.data.child("timer").attribute("value").as_llong();
            call.answer.append_child("timer").append_attribute("late") = static_cast<long long>(this->server.now() - sent);
        });
    }

    // Clients in tests live up to 50 times faster and wait two minutes of theirs for the next ping.
    void tick() override {
        if (server.now() < nextPing_) return;
        nextPing_ = server.now() + 1000;
        for (Session* session : server.sessions()) {
            server.push(*session, "/lobby/ping", [this](pugi::xml_node command) {
                command.append_child("timer").append_attribute("value") = static_cast<long long>(server.now());
            });
        }
    }

private:
    enum Refusal { refused = 1001, wrongPassword = 1002, blocked = 1003 };

    static std::string text(pugi::xml_node node, const char* name) { return wire::unescape(node.attribute(name).value()); }

    Person* player(const Call& call) { return call.session ? people_.find(call.session->user) : nullptr; }

    Session* asked(const Call& call) {
        const pugi::xml_node session = call.data.child("session");
        Session* found = server.session({session.attribute("hsh").value(), session.attribute("sid").value(), session.attribute("key").value()});
        return found && found->user == call.data.child("user").attribute("id").as_int() ? found : nullptr;
    }

    void enroll(Call& call) {
        const pugi::xml_node user = call.data.child("user");
        const std::string login = text(user, "login");
        if (people_.findLogin(login)) {
            call.error = refused;
            return;
        }
        if (wire::unitsOf(login) < 3 || text(user, "password").empty()) {
            call.error = wrongPassword;
            return;
        }
        Person& person = people_.add();
        person.login = login;
        person.password = text(user, "password");
        person.nick = text(user, "nick").empty() ? login : text(user, "nick");
        welcome(person, call);
    }

    void logon(Call& call) {
        const pugi::xml_node user = call.data.child("user");
        const std::string action = user.attribute("action").value();
        const std::string quick = text(user, "quick");
        Person* person = nullptr;
        if (action == "logon_velmaro" || action == "logon_last") {
            person = people_.findLogin(text(user, "login"));
            if (!person || person->madeUp || person->password != text(user, "password")) call.error = wrongPassword;
        } else if (action == "logon_guest") {
            person = &newcomer("guest");
            person->guest = true;
        } else if (action == "logon_quick" && !quick.empty()) {
            person = &known(&Person::quick, quick);
        } else if (action == "logon_gamecenter" && !quick.empty()) {
            person = &known(&Person::gcid, wire::unfoldHex(text(user, "gcid"), quick));
        } else if (action == "logon_external") {
            const std::string secret = text(user, "secret");
            person = secret.empty() ? nullptr : having(&Person::secret, secret);
        } else if (action == "logon_session") {
            const Session* session = server.session({text(user, "hsh"), text(user, "sid"), text(user, "key")});
            person = session && std::to_string(session->user) == text(user, "id") ? people_.find(session->user) : nullptr;
        }
        if (!person && !call.error) call.error = refused;
        if (!call.error && person->blocked) call.error = blocked;
        if (!call.error) welcome(*person, call);
    }

    Person& newcomer(const std::string& kind) {
        Person& person = people_.add();
        person.login = kind + std::to_string(person.id);
        person.password = server.drawWord(10);
        person.nick = person.login;
        return person;
    }

    Person* having(std::string Person::*mark, const std::string& value) {
        for (auto& [id, person] : people_.all())
            if (person.*mark == value) return &person;
        return nullptr;
    }

    Person& known(std::string Person::*mark, const std::string& value) {
        if (Person* person = having(mark, value)) return *person;
        Person& person = newcomer("player");
        person.*mark = value;
        return person;
    }

    void welcome(Person& person, Call& call) {
        const pugi::xml_node from = call.data.child("session");
        if (!person.guest) lastOn_[from.attribute("code").value()] = person.id;
        person.project = from.attribute("project").as_int();
        person.lastSeen = dateTime();

        for (Session* session : server.sessions()) {
            if (session->user != person.id || session->socket == call.socket) continue;
            server.push(*session, "/lobby/lobby_drop"); // the same player came in through another door
            server.closeSocket(session->socket, 1000);
        }
        Session& session = server.open(person.id, call.socket);
        // The hardest balance to read has a zero byte in it: every logon sends one.
        while (wire::balance(person.balance, session.keys.key).find("%00") == std::string::npos) session.keys.key = server.drawWord(128);

        call.answer.append_child("project").append_attribute("version") = "1.0";
        pugi::xml_node keys = call.answer.append_child("session");
        keys.append_attribute("hsh") = session.keys.hsh.c_str();
        keys.append_attribute("sid") = session.keys.sid.c_str();
        keys.append_attribute("key") = session.keys.key.c_str();
        pugi::xml_node user = call.answer.append_child("user");
        user.append_attribute("id") = person.id;
        user.append_attribute("balance") = wire::balance(person.balance, session.keys.key).c_str();
        fill(person, user);
        pugi::xml_node location = call.answer.append_child("location");
        location.append_attribute("handle") = person.handle.empty() ? "lobby" : person.handle.c_str();
        if (!person.room.empty()) location.append_attribute("room") = person.room.c_str();
        if (!person.table.empty()) location.append_attribute("table") = person.table.c_str();
        pugi::xml_node rates = call.answer.append_child("rates");
        for (const auto& [game, record] : person.games) {
            pugi::xml_node rate = rates.append_child("game");
            rate.append_attribute("game") = game;
            rate.append_attribute("fun") = record.rate;
            rate.append_attribute("exp") = record.experience;
            rate.append_attribute("profit") = record.profit;
            rate.append_attribute("win") = record.wins;
            rate.append_attribute("draw") = record.draws;
            rate.append_attribute("loss") = record.losses;
        }
        fillKeepsakes(call.answer.append_child("awards"), "award", person.awards);
        fillKeepsakes(call.answer.append_child("gifts"), "gift", person.gifts);
    }

    void fill(const Person& person, pugi::xml_node user) {
        user.append_attribute("register") = person.registered.c_str();
        user.append_attribute("login") = wire::escape(person.login).c_str();
        user.append_attribute("password") = wire::escape(person.password).c_str();
        user.append_attribute("nick") = wire::escape(person.nick).c_str();
        user.append_attribute("gender") = person.gender;
        user.append_attribute("birthday") = person.birthday.c_str();
        user.append_attribute("language") = person.language;
        user.append_attribute("country") = person.country;
        user.append_attribute("avatar") = person.avatar;
        user.append_attribute("color") = person.color.c_str();
        user.append_attribute("status") = person.status;
        user.append_attribute("rating") = static_cast<int>(person.rating);
        user.append_attribute("place_language") = person.city->language;
        user.append_attribute("place_country") = person.city->country;
        user.append_attribute("place_city") = person.city->id;
        user.append_attribute("place_city_ru") = wire::escape(person.city->russian).c_str();
        user.append_attribute("place_city_en") = wire::escape(person.city->english).c_str();
    }

    void wake(Call& call) {
        Session* session = asked(call);
        if (!session) call.error = 1;
        else server.attach(*session, call.socket);
    }

    void last(Call& call) {
        const pugi::xml_node asked = call.data.child("user");
        const std::string quick = text(asked, "quick");
        const std::string gcid = wire::unfoldHex(text(asked, "gcid"), quick);
        const Person* person = gcid.empty() ? nullptr : having(&Person::gcid, gcid);
        if (const auto found = lastOn_.find(quick); !person && found != lastOn_.end()) person = people_.find(found->second);
        if (!person) {
            call.error = 1;
            return;
        }
        pugi::xml_node user = call.answer.append_child("user");
        user.append_attribute("id") = person->id;
        user.append_attribute("login") = wire::escape(person->login).c_str();
        user.append_attribute("password") = wire::escape(person->password).c_str();
        user.append_attribute("nick") = wire::escape(person->nick).c_str();
        user.append_attribute("avatar") = person->avatar;
    }

    void link(Call& call) {
        Person* person = player(call);
        const pugi::xml_node user = call.data.child("user");
        const std::string quick = text(user, "quick");
        if (!person || !asked(call)) call.error = 1;
        else if (!user.attribute("gcid")) person->quick = quick;
        else person->gcid = wire::unfoldHex(text(user, "gcid"), quick);
    }

    void saveProfile(Call& call) {
        Person* person = player(call);
        const pugi::xml_node user = call.data.child("user");
        const Person* sameLogin = people_.findLogin(text(user, "login"));
        if (!person || (sameLogin && sameLogin != person)) {
            call.error = refused;
            return;
        }
        person->login = text(user, "login");
        person->password = text(user, "password");
        person->nick = text(user, "nick");
        person->gender = user.attribute("gender").as_int();
        person->birthday = user.attribute("birthday").value();
        person->language = user.attribute("language").as_int();
        person->country = user.attribute("country").as_int();
        person->avatar = user.attribute("avatar").as_int();
        person->color = user.attribute("color").value();
    }

    People& people_;
    std::map<std::string, int> lastOn_; // the last player on each device
    std::int64_t nextPing_ = 0;
};

const Offered<Logon> offered;

} // namespace
} // namespace localserver
