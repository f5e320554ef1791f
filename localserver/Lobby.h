#pragma once
#include "localserver/Hosted.h"
#include "localserver/People.h"

namespace localserver {

struct Room;

struct Table {
    int id = 0;  // in the whole house; chat rooms are named by it
    Room* room = nullptr;
    int creator = 0;          // the player who opened it, 0 for the house
    int bet = 0;              // hundredths of a chip that one needs to sit down
    int chips = 1;            // how many units of play it is worth
    std::vector<int> places;  // who sits there, 0 for nobody
    std::vector<int> waiters, watchers;
    std::string password;  // empty for a table open to everybody
    bool observe = true;
    bool ruled = true;    // false until its creator has said what is played for
    std::string status;   // "tier:name;status:bonus,…"
    std::string options;  // "timebet=30:roundtime=60"
    int turnTime = 30;
    bool played = false;    // somebody real is here: the game says when made-up people come and go
    std::set<int> playing;  // whose stakes are in a round: their seats stay taken until the game frees them
    std::set<int> gone;     // who left meanwhile
    std::map<int, std::set<int>> hosts;  // made-up people who wait here with a seat free, and for whom

    std::string path() const;
    int price() const { return bet / chips; }  // of a unit of play
    int seated() const;                        // seats that nobody else can have
    bool has(int user) const;
    int owner(int seat) const;  // counted from 1; 0 for nobody, also where there is no seat
    int option(const std::string& name, int otherwise = 0) const;
    void setOption(const std::string& name, int value);
};

struct Room {
    std::string handle;
    int id = 0;
    GameRules rules;
    std::map<int, Table> tables;
    std::set<Session*> guests;  // who hears of every change

    std::string path() const { return "/" + handle + "/" + std::to_string(id); }
    std::string key() const { return handle + "." + std::to_string(id); }
};

/// The rooms of the house and their tables, where the made-up people come and go.
class Lobby final : public Service {
public:
    explicit Lobby(Server& server);
    void sessionEnded(Session& session) override;

    Room* room(const std::string& handle, int id);
    Table* table(int id);
    /// The players, waiters and watchers who are here themselves.
    std::vector<Session*> sessionsAt(const Table& table);

    /// Answers what people at a table ask of it: the word "turn_make" stands for "/HANDLE/ROOM/TABLE/turn_make".
    /// Whoever is not at the table is refused.
    void onTable(const std::string& word, std::function<void(Call&, Table&, Person&)> answer);
    /// Says something to everybody at the table, under its path.
    void pushTable(const Table& table, const std::string& word, const Server::Fill& fill);

    /// Changes that everybody in the room and at the table hears of.
    bool sit(Table& table, Person& person, int place);
    void leave(Table& table, Person& person);
    void wait(Table& table, Person& person, bool watching);
    void watch(Table& table, Person& person);  // from where he sits or waits
    /// The round of those who played is over: the seats of who left meanwhile are free.
    void free(Table& table);
    /// One of the made-up people may come or go. They leave a seat free.
    void mingle(Table& table);
    /// One of the made-up people waits for a player at a table, of this game if one is named, until he is released.
    /// Null while no seat is free there, or he can't get up from another one: he does so between two rounds only.
    Table* receive(Person& host, const Person& player, const std::string& handle = {});
    void release(const Person& host, const Person& player);
    /// Somebody made up who waits for a player here always has the money to go on.
    void support(const Table& table, Person& host);
    void changed(const Table& table);
    Table& open(Room& room, int creator = 0, int id = 0);  // 0: the next free number
    void close(Table& table);

    /// The table as a list of rooms shows it, and as one sees it from the inside.
    void fillShort(pugi::xml_node tables, const Table& table);
    void fillFull(pugi::xml_node answer, const Table& table);
    static void fillUser(pugi::xml_node parent, const Table& table, const Person& person, const std::string& places);
    std::vector<Person*> playersOf(const Table& table);  // each once, whatever the number of their seats

    /// How many are at a place of the lobby that is no room of a game.
    std::map<std::string, std::function<std::size_t()>> counters;

private:
    void answers();
    void commands();
    std::string count(const std::string& key);
    std::string counts(const std::string& keys);
    void move();
    void seatBots(Table& table, int free);
    Person* idler(const Table& table);
    static std::set<int> awaited(const Table& table);
    Room& meant(const Command& command);
    void goAway(Person& person);
    void locate(Table& table, Person& person);
    void announcePlace(Table& table, Person& person, const char* entry, const std::string& place = {});
    void vacate(Table& table, Person& person);
    void tellOf(const Table& table, const char* entry, const Person& person, const std::string& place = {});
    static std::string seatsOf(const Table& table, const Person& person);

    People& people_;
    std::map<std::string, Room> rooms_;        // by key
    std::map<Session*, std::string> counted_;  // the keys whose player counts somebody follows
    int lastTable_ = 1000;
    bool still_ = false;
    int beat_ = 0;  // how often the halls' numbers have changed: everybody reads the same
};

}  // namespace localserver
