/*
 * Answers requests by path: the constructor registers a handler for each, which reads ids or
 * filters from the call's data and appends elements to its answer. Questions about several people
 * go through `aboutUsers`, which finds each person and leaves it to a small function to fill in
 * the element. Awards and gifts share one set of handlers, and so do the top lists. People owns
 * the data; only buying a gift and dropping a keepsake change it here, and requests that are
 * refused set the call's error to 1.
 */
#include <fmt/format.h>
#include <algorithm>
#include <functional>

#include "localserver/Contacts.h"
#include "localserver/People.h"

namespace localserver {

namespace {

/// Answers what the client's profile, award, gift, photo, search and top screens ask about people.
class Profiles final : public Service {
public:
    // The handlers keep `this`, so the service has to live as long as the server may call them.
    explicit Profiles(Server& server) : Service(server), people_(server.service<People>()) {
        aboutUsers("/user/info/short", "user", [this](const Person& person, pugi::xml_node user) {
            put(user, "nick", wire::escape(person.nick), "award_count", static_cast<int>(person.awards.size()),
                "gift_count", static_cast<int>(person.gifts.size()), "photo_count",
                static_cast<int>(person.photos.size()), "game_count", gamesOf(person), "stat_count",
                static_cast<int>(person.games.size()));
        });
        // The second argument names the element of the request that holds the ids. It is "user"
        // for some paths and "users" for others.
        aboutUsers("/user/info/list", "user", [this](const Person& person, pugi::xml_node user) {
            basics(person, user);
            put(user, "rating", person.rating);
        });
        aboutUsers("/user/info/common", "user", [this](const Person& person, pugi::xml_node user) {
            basics(person, user);
            // Profiles show the name of the city as it is. That of a made-up person says instead what they are.
            put(user, "rate_fun", person.rating, "reg_project", person.project, "register", person.registered,
                "last_enter", person.lastSeen, "place_city", person.city->id, "place_city_ru",
                wire::escape(person.isBot ? "Компьютерный игрок" : person.city->russian), "place_city_en",
                wire::escape(person.isBot ? "Computer player" : person.city->english));
        });
        aboutUsers("/user/info/personal", "user", [](const Person& person, pugi::xml_node user) {
            put(user, "name", wire::escape(person.name), "address", wire::escape(person.address), "hobby",
                wire::escape(person.hobby), "credo", wire::escape(person.credo), "meet", wire::escape(person.meet));
        });
        // One element for each game the person has a record in; the record writes its own figures.
        aboutUsers("/user/info/stat", "user", [](const Person& person, pugi::xml_node user) {
            pugi::xml_node games = user.append_child("games");
            for (const auto& [id, record] : person.games) {
                pugi::xml_node game = games.append_child("game");
                put(game, "id", id);
                record.fill(game);
            }
        });
        aboutUsers("/user/info/game/stat", "user",
                   [this](const Person& person, pugi::xml_node user) { opponents(person, user); });
        // Fills in nothing, so the answer is the bare ids.
        aboutUsers("/user/info/game/personal", "user", [](const Person&, pugi::xml_node) {});
        aboutUsers("/user/info/game", "user",
                   [this](const Person& person, pugi::xml_node user) { history(person, user); });

        aboutUsers("/user/photo/list", "users", [](const Person& person, pugi::xml_node user) {
            pugi::xml_node photos = user.append_child("photos");
            for (const Photo& photo : person.photos) photos.append_child("photo").append_attribute("id") = photo.id;
        });
        // About one photo at a time.
        server.on("/user/photo/info", [this](Call& call) {
            // pugixml gives 0 for a missing attribute. Without a photo of that id the answer still
            // has its "photos" element, but an empty one.
            const Photo* photo = people_.photo(call.data.child("photos").attribute("about").as_int());
            pugi::xml_node photos = call.answer.append_child("photos");
            if (photo)
                put(photos.append_child("photo"), "id", photo->id, "title", wire::escape(photo->title), "file",
                    photo->file, "user", photo->owner);
        });
        keepsakes("award", &Person::awards, "game_id", &Keepsake::game);
        keepsakes("gift", &Person::gifts, "user_id", &Keepsake::from);
        catalogue();
        server.on("/user/find", [this](Call& call) { search(call); });
        // Balances are kept in hundredths, the list shows whole chips and their fractions.
        top("/top/userrich", "rate",
            [](const Person& person, int) { return static_cast<double>(person.balance) / 100; });
        top("/top/userrate", "rate", [](const Person& person, int) { return person.rating; });
        // Without a record in the game the rate is 0, and `top` leaves out everybody who isn't
        // above 0.
        top("/top/userrategame", "rate", [](const Person& person, int game) {
            const auto record = person.games.find(game);
            return record == person.games.end() ? 0 : record->second.rate;
        });
        // Losses count as 0 and so keep a player off the list.
        top("/top/userwingame", "total_win", [](const Person& person, int game) {
            const auto record = person.games.find(game);
            return record == person.games.end() ? 0 : std::max(0.0, record->second.profit);
        });
    }

private:
    using Fill = std::function<void(const Person&, pugi::xml_node)>;

    // Gifts are sold by the day.
    static constexpr int lastGift = 24, mostDays = 30, day = 24 * 60 * 60;
    // The price of one day, in the unit of the balance. It repeats every twelve kinds: 1 and 13
    // cost 1500, 11 costs the most with 6500, and 12 is back at 1000.
    static int giftPrice(int kind) { return 1000 + kind % 12 * 500; }

    // Reads a list such as "3,17". Order and repeated ids are kept, so answers follow the order of
    // the question.
    static std::vector<int> idsOf(pugi::xml_node asked) {
        std::vector<int> ids;
        for (const std::string& id : wire::split(asked.attribute("about").value(), ','))
            ids.push_back(static_cast<int>(wire::number(id)));
        return ids;
    }

    // Answers a request about several people. Those who don't exist stand there with nothing but their id.
    void aboutUsers(const std::string& path, const char* element, Fill fill) {
        // The handler keeps `element` as a bare pointer, so callers must pass a literal or
        // something else that outlives it. The same goes for `groupName` in `keepsakes` and
        // `value` in `top`.
        server.on(path, [this, element, fill = std::move(fill)](Call& call) {
            pugi::xml_node users = call.answer.append_child("users");
            for (const int id : idsOf(call.data.child(element))) {
                pugi::xml_node user = users.append_child("user");
                // The id is written before `fill` runs; `history` relies on that and rewrites it.
                put(user, "id", id);
                if (const Person* person = people_.find(id)) fill(*person, user);
                // Has to come after `fill`, which writes the nick. In answers without one, pugixml
                // returns an empty attribute and the assignment does nothing.
                if (id == People::house && people_.find(call.session->user)->interface == "ru")
                    user.attribute("nick") = wire::escape("Клуб").c_str();
            }
        });
    }

    // Shared by the list and the common profile. "country" is the person's own entry, while
    // "place_country" and "place_language" come from the city.
    void basics(const Person& person, pugi::xml_node user) {
        put(user, "nick", wire::escape(person.nick), "avatar", people_.avatarOf(person), "country", person.country,
            "place_country", person.city->country, "auth_project", person.project, "birthday", person.birthday,
            "gender", person.gender, "status", person.status, "online", people_.isOnline(person) ? "1" : "0",
            "language", person.language, "place_language", person.city->language, "color", person.color);
    }

    static int gamesOf(const Person& person) {
        int games = 0;
        for (const auto& [id, record] : person.games) games += record.wins + record.draws + record.losses;
        return games;
    }

    /// The percentage of games that a player has won.
    static int power(const Person* player) {
        // Opponents are looked up by id and may not be found; they count as 0.
        if (!player) return 0;
        int wins = 0;
        for (const auto& [id, record] : player->games) wins += record.wins;
        // The minimum of 1 avoids dividing by zero for somebody who hasn't played. The result is
        // rounded down: 2 wins in 3 games make 66.
        return 100 * wins / std::max(1, gamesOf(*player));
    }

    /// A player's results in the rounds that an opponent played, too.
    struct Rivalry {
        int games = 0;
        double won = 0;
        std::int64_t balance = 0;  // hundredths of a chip
        std::string last;
    };

    void opponents(const Person& person, pugi::xml_node user) {
        std::map<std::pair<int, int>, Rivalry> rivals;  // by opponent and game
        // Within this loop `day` is a day of play, not the constant for its length in seconds. The
        // same is true in `history`.
        for (const GameDay& day : person.days) {
            if (!day.rounds) continue;
            // `at` throws if the person is missing, so each day with rounds must hold a tally of
            // its owner.
            const Tally& own = day.players.at(person.id);
            for (const auto& [id, tally] : day.players) {
                if (id == person.id) continue;
                Rivalry& rival = rivals[{id, day.game}];
                // Results aren't split among opponents: each is credited with all rounds of the
                // day and the player's whole result. With a bet of 100 and a win of 250, two
                // opponents both get a balance of 150.
                rival.games += day.rounds;
                rival.won += own.won();
                rival.balance += own.win - own.bet;
                // Compares text, which finds the latest date only as long as dates are written
                // with the largest unit first.
                rival.last = std::max(rival.last, day.last);
            }
        }
        // An opponent's score is what the player didn't win: of 5 rounds with 3.5 won, 1.5 are
        // left for the other.
        pugi::xml_node list = user.append_child("opponents");
        for (const auto& [who, rival] : rivals)
            put(list.append_child("opponent"), "id", who.first, "game_id", who.second, "score", rival.games - rival.won,
                "score_user", rival.won, "game_count", rival.games, "power", power(people_.find(who.first)),
                "power_user", power(&person), "balance", rival.balance, "last", rival.last);
    }

    void history(const Person& person, pugi::xml_node user) {
        user.attribute("id").set_value(fmt::format("{}:0", person.id).c_str());  // the history of all games
        pugi::xml_node list = user.append_child("games");
        // One "game" for each day and kind of game, not for each round. Its "log_id" joins the
        // time of the last round and the game.
        for (const GameDay& day : person.days) {
            pugi::xml_node game = list.append_child("game");
            put(game, "log_id", fmt::format("{}.{}", day.last, day.game), "id", day.game);
            for (const auto& [id, outcome] : day.players)
                put(game.append_child("player"), "id", id, "start_time", day.last, "bet", outcome.bet, "win",
                    outcome.win, "rate_before", day.rateBefore, "rate_after", day.rateAfter, "result",
                    outcome.result());
        }
    }

    // Answers the requests about awards or gifts. Their statistics are grouped by game (awards) or by giver (gifts).
    void keepsakes(const std::string& kind, std::vector<Keepsake> Person::*list, const char* groupName,
                   int Keepsake::*group) {
        // The handlers copy this and `kind`, as they run long after the strings here are gone.
        const std::string many = kind + "s";
        aboutUsers("/user/" + kind + "/list", "users", [kind, many, list](const Person& person, pugi::xml_node user) {
            pugi::xml_node items = user.append_child(many.c_str());
            for (const Keepsake& item : person.*list) items.append_child(kind.c_str()).append_attribute("id") = item.id;
        });
        aboutUsers("/user/" + kind + "/stat", "users",
                   [kind, many, list, groupName, group](const Person& person, pugi::xml_node user) {
                       // From kind and group to the count and the latest date. Two gifts of kind 3
                       // from user 8 and one from user 9 give two entries, with counts of 2 and 1.
                       // The map also sorts them by kind, then group.
                       std::map<std::pair<int, int>, std::pair<int, std::string>> counts;
                       for (const Keepsake& item : person.*list) {
                           auto& [count, last] = counts[{item.kind, item.*group}];
                           ++count;
                           last = std::max(last, item.since);
                       }
                       pugi::xml_node items = user.append_child(many.c_str());
                       for (const auto& [key, value] : counts) {
                           pugi::xml_node item = items.append_child(kind.c_str());
                           put(item, "id", key.first, groupName, key.second, "weight", key.first, "count", value.first,
                               "last", value.second);
                       }
                   });
        server.on("/user/" + kind + "/info", [this, kind, many, list](Call& call) {
            pugi::xml_node items = call.answer.append_child(many.c_str());
            // Looks among everybody's keepsakes, not those of one person. Ids that aren't found
            // are left out.
            for (const int id : idsOf(call.data.child(many.c_str())))
                if (const Keepsake* item = people_.keepsake(list, id)) fillKeepsake(items, kind.c_str(), *item);
        });
        server.on("/user/" + kind + "/drop", [this, kind, list](Call& call) {
            // Only the list of the player who asks is searched, so nobody can drop what belongs to
            // somebody else. If another person has the item, the error is 1.
            Person& owner = *people_.find(call.session->user);
            const int id = call.data.child(kind.c_str()).attribute("id").as_int();
            const auto item = std::find_if((owner.*list).begin(), (owner.*list).end(),
                                           [id](const Keepsake& one) { return one.id == id; });
            // If nobody has it any more, its time is over. That is no failure: the player wants it gone.
            if (item == (owner.*list).end()) return void(call.error = people_.keepsake(list, id) ? 1 : 0);
            // Must come before the erasing, after which `item` is no longer valid.
            if (kind == "award") owner.thrownAway.insert(item->kind);
            (owner.*list).erase(item);
        });
    }

    void catalogue() {
        // Returns the ids as they were asked, with no further details.
        server.on("/award/info", [](Call& call) {
            pugi::xml_node awards = call.answer.append_child("awards");
            for (const int id : idsOf(call.data.child("awards")))
                awards.append_child("award").append_attribute("id") = id;
        });
        server.on("/gift/info", [](Call& call) {
            pugi::xml_node gifts = call.answer.append_child("gifts");
            for (const int id : idsOf(call.data.child("gifts"))) {
                pugi::xml_node gift = gifts.append_child("gift");
                put(gift, "id", id);
                for (const char* name : {"avl_from", "avl_user", "avl_till", "exs_from", "exs_till"})
                    gift.append_attribute(name) = 0;
                // The unit is a day in seconds, and the price is for one unit. `buy` enforces the
                // same limits, so what is offered here and what is accepted there have to stay in
                // step.
                put(gift, "unit", day, "unit_def", 7, "unit_max", mostDays, "unit_min", 1, "unit_price", giftPrice(id));
            }
        });
        server.on("/gift/list", [](Call& call) {
            pugi::xml_node gifts = call.answer.append_child("gifts");
            for (int id = 1; id <= lastGift; ++id) gifts.append_child("gift").append_attribute("id") = id;
        });
        server.on("/user/gift/buy", [this](Call& call) { buy(call); });
    }

    void buy(Call& call) {
        const pugi::xml_node asked = call.data.child("gift");
        const int kind = asked.attribute("gift").as_int();
        // The period comes in seconds: 604800 are 7 days. For kind 3 at 2500 a day that makes a
        // price of 17500.
        const std::int64_t period = asked.attribute("period").as_llong(), days = period / day;
        Person* to = people_.find(asked.attribute("user_to").as_int());
        Person& from = *people_.find(call.session->user);
        const std::int64_t price = days * giftPrice(kind);
        // The giver named in the request must be the player who sends it. The period has to be
        // whole days, from 1 to 30, and the balance must cover the price. All this is checked
        // before anything changes, so a refusal costs nothing.
        if (!to || asked.attribute("user_from").as_int() != from.id || kind < 1 || kind > lastGift || period % day ||
            days < 1 || days > mostDays || from.balance < price) {
            call.error = 1;
            return;
        }
        people_.pay(from, -price);
        // New gifts go to the front, which is why `front()` below is the one just bought.
        to->gifts.insert(to->gifts.begin(),
                         {people_.nextItem(), kind, to->id, from.id, 0, static_cast<int>(price), server.dateTime(),
                          server.dateTime(-static_cast<int>(days)), wire::unescape(asked.attribute("info").value())});
        fillKeepsake(call.answer, "gift", to->gifts.front());
        // A gift to oneself isn't passed on to the contacts.
        if (to->id != from.id) server.service<Contacts>().gave("gift", to->gifts.front());
    }

    /// The form in which names are compared. "ё" becomes "е", since hardly anybody types the dots.
    static std::string soughtAs(const std::string& nick) {
        std::string text = wire::lowerCase(nick);
        // Both letters take two bytes in UTF-8, so the length stays the same. The search goes on
        // from the same spot, where the new letter no longer matches.
        for (std::size_t at = 0; (at = text.find("ё", at)) != std::string::npos;) text.replace(at, 2, "е");
        return text;
    }

    void search(Call& call) {
        const pugi::xml_node asked = call.data.child("user");
        if (asked.attribute("key").value() != call.session->keys.key) {
            call.error = 1;
            return;
        }
        // Names must take the same form on both sides of the comparison. An empty one is found in
        // every name, so the other filters alone decide.
        const std::string nick = soughtAs(wire::unescape(asked.attribute("nick").value()));
        // True if a filter is set and the person doesn't meet it. 0 or a missing attribute means
        // no filter.
        const auto other = [&asked](const char* name, int value) {
            return asked.attribute(name).as_int() && asked.attribute(name).as_int() != value;
        };
        pugi::xml_node users = call.answer.append_child("users");
        int room = 60;
        for (const auto& [id, person] : people_.all()) {
            // Guests and the house never appear. The nick may match anywhere in the name, not just
            // at its start.
            if (person.guest || id == People::house || soughtAs(person.nick).find(nick) == std::string::npos ||
                other("gender", person.gender) || other("country", person.country) ||
                other("place_country", person.city->country) ||
                (asked.attribute("presence").as_int() && !people_.isOnline(person)))
                continue;
            // Ends at the 61st match, after 60 have been written.
            if (room-- == 0) break;
            put(users.append_child("user"), "id", id);
        }
    }

    // `rate` is a plain function pointer, so the lambdas given to it can't capture anything; the
    // game comes as an argument instead.
    void top(const std::string& path, const char* value, double (*rate)(const Person&, int game)) {
        server.on(path, [this, value, rate](Call& call) {
            // An unknown or missing name gives game 0. The lists that don't depend on a game
            // ignore it.
            const auto found = playedGames().find(call.data.child("top").attribute("name").value());
            const int game = found == playedGames().end() ? 0 : found->second;
            std::vector<std::pair<double, int>> rows;
            for (const auto& [id, person] : people_.all())
                if (const double rated = rate(person, game); rated > 0 && !person.guest) rows.emplace_back(-rated, id);
            std::sort(rows.begin(), rows.end());
            rows.resize(std::min<std::size_t>(rows.size(), 100));
            pugi::xml_node users = call.answer.append_child("users");
            int place = 0;
            for (const auto& [rated, id] : rows) {
                pugi::xml_node user = users.append_child("user");
                // Places count up from 1, even for equal ratings. "move" follows from the id alone
                // and lies between -3 and 3: id 12 gives 12 % 7 - 3 = 2.
                put(user, "id", id, "top", ++place, "move", id % 7 - 3, value, -rated);
            }
        });
    }

    People& people_;
};

// The class can't be named outside this file, and nothing else in it creates one: without this
// object the handlers would never be registered.
const Offered<Profiles> declaration;

}  // namespace
}  // namespace localserver
