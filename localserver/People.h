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
};

/// What somebody staked and got back, in hundredths of a chip.
struct Outcome {
    std::int64_t bet = 0, win = 0;
    /// As clients read it.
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
    /// A draw is half won.
    double won() const { return wins + draws / 2.0; }
};

/// What somebody played of one game with the same people on one day.
struct GameDay {
    int game = 0;
    std::string last;                      // when its last round ended; of the first one in older files
    double rateBefore = 0, rateAfter = 0;  // of its owner
    std::map<int, Tally> players;
    int rounds = 0;  // 0 in older files, where it is a whole day with everybody

    /// Whether both are of the same game, day and people.
    bool isLike(const GameDay& other) const;
};

/// A medal is for good.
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

/// A player: one of the made-up people who fill the house, or somebody who registered.
struct Person {
    int id = 0;
    std::string login, nick, birthday, color = "FFFFFF";
    std::string password;  // of the server's making: it opens the account also of those who typed one of their own
    std::string typed;     // which is hidden, and empty for everybody else
    int gender = 3, language = 0, country = 0, status = 1, project = 0;
    int avatar = 1;  // 0 for a picture of his own; all others have the face that the house draws
    const City* city = nullptr;
    std::int64_t balance = 0;
    double rating = 0;
    std::string registered, lastSeen;
    std::string interface;  // the language of his client, "en"
    std::string name, address, hobby, credo, meet;
    bool isBot = false, present = false, guest = false, blocked = false;
    std::string quick, gcid, secret;  // the device, game-service player and social key that lead here
    std::string handle, room, table;  // where the player is
    std::map<int, GameRecord> games;
    std::vector<GameDay> days;  // the newest first
    std::vector<Keepsake> awards, gifts;
    std::set<int> thrownAway;  // kinds of awards: clients claim them again at every visit
    std::vector<Photo> photos;
};

/// Everybody the server knows. The made-up ones come out the same for the same seed.
class People final : public Service {
public:
    /// Who gives medals. It stands behind all players, so that nobody else's number changes.
    static constexpr int house = 1'000'000;
    /// With less, in hundredths, no client lets its player in at a game.
    static constexpr std::int64_t leastToComeIn = 2500;

    explicit People(Server& server);

    /// Passes over the number that this login would go with, as 7 does with "guest7": any device could open the
    /// account.
    Person& add(const std::string& login = {});
    Person* find(int id);
    Person* having(std::string Person::*mark, const std::string& value);
    /// Whose login this is. Capitals only count between two who have the same one but for them.
    Person* withLogin(const std::string& login);
    /// Somebody with a login and a password of the server's making. The device opens his account if it has no other.
    Person& newcomer(const std::string& kind, const std::string& device);
    /// Whether a device, or the game service's player on it, may open the account: only who came without a login or a
    /// network of his own has no other way.
    static bool isOfDevice(const Person& person);
    /// Takes those marks from who has a way of his own.
    static void closeToDevices(Person& person);
    /// A password that the player typed takes the place of the one before.
    static void setPassword(Person& person, const std::string& typed);
    static bool isPassword(const Person& person, const std::string& password);
    /// Whoever has this mark, or a newcomer who gets it.
    Person& findOrAdd(std::string Person::*mark, const std::string& value, const std::string& device = {});
    std::map<int, Person>& all() { return people_; }
    /// The number of the face that the house draws.
    int portraitOf(const Person& person) const;
    /// As clients know it: 0 for a picture of his own.
    int avatarOf(const Person& person) const { return person.avatar ? portraitOf(person) : 0; }
    bool isOnline(const Person& person) const;
    bool isBot(int id) const;
    /// Where somebody is, as others see by a flag: nobody looks up addresses here, so what he says about his country
    /// counts, or else the language of his client.
    static void chooseCity(Person& person);
    /// The languages of clients, by the codes of their devices: they say so before anybody logs on.
    std::map<std::string, std::string> interfaces;

    Keepsake* keepsake(std::vector<Keepsake> Person::*list, int id);
    Photo* photo(int id);
    int nextItem() { return ++lastItem_; }

    /// A player's money, in hundredths of a chip. The player hears of every change.
    void pay(Person& person, std::int64_t hundredths);
    /// A round of a game is over: it counts for the players' records, levels and history. The players hear of it.
    void played(const std::string& handle, const std::map<int, Outcome>& round);

    void began(Session& session) override { seen(session); }
    void lost(Session& session) override { seen(session); }
    void sessionEnded(Session& session) override { seen(session); }
    void save(pugi::xml_node state) const override;
    void load(pugi::xml_node state) override;

private:
    void commands();
    void makeUp();
    void giveThings(Person& person);
    void count(Person& person, const GameDay& played);
    void seen(const Session& session);
    void removeExpired();
    void tellRecord(Session& session, const std::string& game, const std::string& result, const std::string& rate);
    using DaysOfPeople = std::map<int, std::vector<GameDay>>;
    void loadRecords(pugi::xml_node player, Person& person, DaysOfPeople& withMadeUp);
    Keepsake loadThing(pugi::xml_node node, const Person& owner);
    void loadThings(pugi::xml_node player, Person& person);

    std::map<int, Person> people_;
    int lastItem_ = 0, lastPlayer_ = 200000;
};

/// The house's games, which people have records of, ids by handle.
const std::map<std::string, int>& playedGames();

/// Adds an element for each, as the client reads owned awards and gifts.
void fillKeepsakes(pugi::xml_node list, const char* kind, const std::vector<Keepsake>& items);
void fillKeepsake(pugi::xml_node list, const char* kind, const Keepsake& item);

}  // namespace localserver
