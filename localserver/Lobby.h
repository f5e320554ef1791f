#pragma once
#include "localserver/Hosted.h"
#include "localserver/People.h"

namespace localserver {

struct Room;

struct Table {
    int id = 0;  // unique on the whole server; chat rooms are named by it
    Room* room = nullptr;
    int creator = 0;          // the player who opened it, 0 for the server
    int bet = 0;              // hundredths of a chip that one needs to sit down
    int chips = 1;            // how many units of play `bet` is worth
    std::vector<int> places;  // the player on each seat, 0 for nobody
    std::vector<int> waiters, watchers;
    std::string password;  // empty for a table open to everybody
    bool observe = true;
    bool ruled = true;    // false until its creator has set the rules
    std::string status;   // "tier:name;status:bonus,…"
    std::string options;  // "timebet=30:roundtime=60"
    int turnTime = 30;
    bool played = false;    // a real player is here: the game says when made-up people come and go
    bool begun = false;     // bets have begun here; a player's new table stays empty until the first ones are over
    std::set<int> playing;  // players with chips in the round: they keep their seats until free()
    std::set<int> gone;     // those of them who left meanwhile

    std::string path() const;
    int price() const { return bet / chips; }  // of a unit of play
    int seated() const;                        // taken seats; all of them if one plays alone
    bool has(int user) const;
    int owner(int seat) const;  // seats count from 1; 0 if it is free or doesn't exist
    int option(const std::string& name, int otherwise = 0) const;
    void setOption(const std::string& name, int value);
};

struct Room {
    std::string handle;
    int id = 0;
    GameRules rules;
    std::map<int, Table> tables;
    std::set<Session*> guests;  // who gets every change of the room

    std::string path() const { return "/" + handle + "/" + std::to_string(id); }
    std::string key() const { return handle + "." + std::to_string(id); }
};

/// All rooms and their tables. Made-up people come and go there.
class Lobby final : public Service {
public:
    explicit Lobby(Server& server);
    void sessionEnded(Session& session) override;

    Room* room(const std::string& handle, int id);
    Table* table(int id);
    /// The sessions of the players, waiters and watchers at a table, as far as they are connected.
    std::vector<Session*> sessionsAt(const Table& table);

    /// Answers a request at tables: "turn_make" stands for "/HANDLE/ROOM/TABLE/turn_make". Players who aren't at the
    /// table are refused.
    void onTable(const std::string& word, std::function<void(Call&, Table&, Person&)> answer);
    /// Sends a command to everybody at the table, under the table's path.
    void pushTable(const Table& table, const std::string& word, const Server::Fill& fill);

    /// Moves a person, and notifies everybody in the room and at the table. sit() returns false if there is no such
    /// free seat.
    bool sit(Table& table, Person& person, int place);
    void leave(Table& table, Person& person);
    void wait(Table& table, Person& person, bool watching);
    void watch(Table& table, Person& person);  // gives up the person's seat or place in the queue
    /// Ends the round for all who played: the seats of those who left meanwhile become free.
    void free(Table& table);
    /// Lets made-up people come or go between two rounds. They leave a seat free. Nobody comes to a player's new table
    /// before its first bets are over.
    void mingle(Table& table);
    void changed(const Table& table);
    Table& open(Room& room, int creator = 0, int id = 0);  // 0: the next free number
    void close(Table& table);

    /// Describe a table: in short, as the list of a room shows it, and in full.
    void fillShort(pugi::xml_node tables, const Table& table);
    void fillFull(pugi::xml_node answer, const Table& table);
    static void fillUser(pugi::xml_node parent, const Table& table, const Person& person, const std::string& places);
    std::vector<Person*> playersOf(const Table& table);  // each once, whatever the number of their seats

    /// Count the people at places of the lobby that are no rooms of a game, such as "chat.1".
    std::map<std::string, std::function<std::size_t()>> counters;

private:
    void answers();
    void commands();
    std::string count(const std::string& key);
    std::string counts(const std::string& keys);
    void move();
    void seatBots(Table& table, int free);
    Person* idler(const Table& table);
    Room& meant(const Command& command);
    void goAway(Person& person);
    void locate(Table& table, Person& person);
    /// Announces a person's new place at a table, and notes where they are now.
    void announcePlace(Table& table, Person& person, const char* entry, const std::string& place = {});
    void vacate(Table& table, Person& person);
    void tellOf(const Table& table, const char* entry, const Person& person, const std::string& place = {});
    static std::string seatsOf(const Table& table, const Person& person);

    People& people_;
    std::map<std::string, Room> rooms_;        // by key
    std::map<Session*, std::string> counted_;  // by session, the keys of the counts that its lobby shows
    int lastTable_ = 1000;
    bool still_ = false;
    int beat_ = 0;  // how often the rooms' counts have changed: everybody reads the same ones
};

}  // namespace localserver
