#pragma once
#include <map>
#include <string>
#include <vector>

#include "localserver/Server.h"

namespace localserver {

struct City {
    int id, country, language;
    const char* english;
    const char* russian;
};

struct GameRecord {
    double rate = 0, experience = 0, profit = 0;  // the profit in chips
    int wins = 0, draws = 0, losses = 0;

    /// Calls `visit` with each number of a record: its name in messages, its name in the state file, and the number.
    static void each(auto& record, const auto& visit) {
        visit("rate", "rate", record.rate);
        visit("exp", "experience", record.experience);
        visit("profit", "profit", record.profit);
        visit("win", "wins", record.wins);
        visit("draw", "draws", record.draws);
        visit("loss", "losses", record.losses);
    }
    /// Writes the numbers into a message.
    void fill(pugi::xml_node game) const {
        each(*this, [&](const char* name, const char*, const auto& number) { put(game, name, number); });
    }
};

/// A player's bet and payout, in hundredths of a chip.
struct Outcome {
    std::int64_t bet = 0, win = 0;
    /// Whether it is a machine's free game. That counts as a round although the player has bet nothing.
    bool isFree = false;
    /// 1 is a win, 2 a draw, 3 a loss.
    int result() const { return win > bet ? 1 : win == bet ? 2 : 3; }
};

/// The sum of several rounds.
struct Tally : Outcome {
    int wins = 0, draws = 0;

    void add(const Outcome& round) {
        bet += round.bet;
        win += round.win;
        wins += round.result() == 1;
        draws += round.result() == 2;
    }
    /// The rounds won. A draw counts half.
    double won() const { return wins + draws / 2.0; }
};

/// A player's rounds at one table with the same people on one day.
struct GameDay {
    int game = 0;
    std::string last;                      // when the last round ended; in older files the first one
    double rateBefore = 0, rateAfter = 0;  // of the player in whose list it stands
    std::map<int, Tally> players;
    int rounds = 0;  // 0 in older files, where it is a whole day with everybody
    int table = 0;   // 0 for what was played before the server's start: table numbers begin anew

    /// Whether both are of the same game, table, day and people.
    bool isLike(const GameDay& other) const;
};

/// The number of days that an award lasts, which is practically for ever.
inline constexpr int centuryOfDays = 36'525;

/// An award or a gift that somebody owns.
struct Keepsake {
    int id = 0;
    int kind = 0;  // its entry in the catalogue
    int owner = 0, from = 0;
    int game = 0;
    int price = 0;
    std::string since, till, note;
    bool unseen = false;  // its owner hasn't looked at it yet
};

struct Photo {
    int id = 0;
    int owner = 0;
    std::string title;
    std::string file;
};

/// A player: somebody who registered, or one of the made-up people.
struct Person {
    int id = 0;
    std::string login, nick, birthday, color = "FFFFFF";
    std::string password;  // made by the server; opens the account also if the player typed one of their own
    std::string typed;     // the hash of the password that the player typed, or empty
    int gender = 3, language = 0, country = 0, status = 1, project = 0;
    int avatar = 1;  // 0 for an uploaded picture; all others have the face that the server draws
    const City* city = nullptr;
    std::int64_t balance = 0;
    double rating = 0;
    std::string registered, lastSeen;
    std::string interface;  // the language of the client, such as "en"
    std::string name, address, hobby, credo, meet;
    bool isBot = false, present = false, guest = false, blocked = false;
    std::string quick, gcid, secret;  // the device, game-service player and social key that open this account
    std::string handle, room, table;  // where the player is
    std::map<int, GameRecord> games;
    std::vector<GameDay> days;  // the newest first
    std::vector<Keepsake> awards, gifts;
    std::set<int> thrownAway;  // kinds of awards that the player deleted: clients claim them again at every visit
    std::vector<Photo> photos;
};

/// Everybody the server knows. The made-up ones come out the same for the same seed.
class People final : public Service {
public:
    /// The club, which writes letters and gives medals. Its id lies above all others, so it changes none of them.
    static constexpr int house = 1'000'000;
    /// The lowest balance, in hundredths of a chip, with which clients let a player into a game.
    static constexpr std::int64_t leastToComeIn = 2500;

    explicit People(Server& server);

    /// Adds a player. Skips an id that would make the login one of those for devices, as 7 does with "guest7": any
    /// device could open the account.
    Person& add(const std::string& login = {});
    Person* find(int id);
    Person* having(std::string Person::*mark, const std::string& value);
    /// The player with this login, or null. Capitals count only where two logins differ in nothing else.
    Person* withLogin(const std::string& login);
    /// Adds a player with a login and a password that the server makes. The device opens this account unless it has
    /// another one.
    Person& newcomer(const std::string& kind, const std::string& device);
    /// Whether a device, or the game-service player on it, may open the account. That is only so for players who came
    /// without a login or a social network of their own: they have no other way.
    static bool isOfDevice(const Person& person);
    /// Removes the device and the game-service player from an account that those may not open.
    static void closeToDevices(Person& person);
    /// Replaces the player's password by the one that was typed, and the server's own by a new one.
    static void setPassword(Person& person, const std::string& typed);
    static bool isPassword(const Person& person, const std::string& password);
    /// The player whose `mark` has this value, or a new player who gets it.
    Person& findOrAdd(std::string Person::*mark, const std::string& value, const std::string& device = {});
    std::map<int, Person>& all() { return people_; }
    /// The number of the face that the server draws.
    int portraitOf(const Person& person) const;
    /// The avatar as clients know it: 0 for an uploaded picture.
    int avatarOf(const Person& person) const { return person.avatar ? portraitOf(person) : 0; }
    bool isOnline(const Person& person) const;
    bool isBot(int id) const;
    /// Whether the player is forgotten when the server ends. Services leave guests out of the state file.
    bool isGuest(int id) const;
    /// Sets the city, by which others see a flag. It follows from the country that the player has chosen, or else from
    /// the language of the client: this server looks up no addresses.
    static void chooseCity(Person& person);
    /// The languages of clients, by the codes of their devices. Clients send them before anybody logs on.
    std::map<std::string, std::string> interfaces;

    Keepsake* keepsake(std::vector<Keepsake> Person::*list, int id);
    Photo* photo(int id);
    int nextItem() { return ++lastItem_; }

    /// Adds hundredths of a chip to a player's balance, and notifies the player.
    void pay(Person& person, std::int64_t hundredths);
    /// Counts a finished round for the players' records, levels and history, and notifies them.
    void played(const std::string& handle, const std::map<int, Outcome>& round, int table = 0);

    void began(Session& session) override { seen(session); }
    void lost(Session& session) override { seen(session); }
    void sessionEnded(Session& session) override { seen(session); }
    void save(pugi::xml_node state) const override;
    void load(pugi::xml_node state) override;

private:
    void commands();
    void makeUp();
    void makePast(const std::multimap<std::int64_t, int>& evenings);
    void giveThings(Person& person);
    void count(Person& person, const GameDay& played);
    void seen(const Session& session);
    void removeExpired();
    void tellRecord(Session& session, const std::string& game, const std::string& result, const std::string& rate);
    void loadRecords(pugi::xml_node player, Person& person);
    Keepsake loadThing(pugi::xml_node node, const Person& owner);
    void loadThings(pugi::xml_node player, Person& person);

    std::map<int, Person> people_;
    int lastItem_ = 0, lastPlayer_ = 200000;
};

/// The ids of the games that people have records of, by handle.
const std::map<std::string, int>& playedGames();

/// Add elements for awards or gifts that somebody owns, as the client reads them.
void fillKeepsakes(pugi::xml_node list, const char* kind, const std::vector<Keepsake>& items);
void fillKeepsake(pugi::xml_node list, const char* kind, const Keepsake& item);

}  // namespace localserver
