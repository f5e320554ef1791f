#pragma once
#include "localserver/People.h"

namespace localserver {

struct Table {
    int id = 0;
    int game = 0;
    int bet = 0;              // hundredths of a chip
    std::vector<int> places;  // who sits there, 0 for nobody
    std::vector<int> waiters, watchers;
    std::string password;  // empty for a table open to everybody
    bool observe = true;
    std::string status;  // "tier:name;status:bonus,…"
    std::string options;
    int turnTime = 30;

    int seated() const;
    bool has(int user) const;
};

struct Room {
    std::string handle;
    int id = 0;
    int lastTable = 0;
    std::map<int, Table> tables;
    std::set<Session*> guests;  // who hears of every change

    std::string path() const { return "/" + handle + "/" + std::to_string(id); }
    std::string key() const { return handle + "." + std::to_string(id); }
};

/// The rooms of the house and their tables, where the made-up people come and go.
class Lobby final : public Service {
public:
    explicit Lobby(Server& server);
    void tick() override;
    void ended(Session& session) override;

    Room* room(const std::string& handle, int id);
    Table* table(Room& room, int id);
    /// The players, waiters and watchers who are here themselves.
    std::vector<Session*> sessionsAt(const Table& table);

    /// Changes that everybody in the room and at the table hears of.
    bool sit(Room& room, Table& table, Person& person, int place);
    void leave(Room& room, Table& table, Person& person);
    void wait(Room& room, Table& table, Person& person, bool watching);
    void changed(Room& room, const Table& table, const std::string& entry = {}, const Person* person = nullptr,
                 int place = 0);
    Table& open(Room& room);
    void close(Room& room, int id);

    /// The table as a list of rooms shows it, and as one sees it from the inside.
    void fillShort(pugi::xml_node tables, const Table& table);
    void fillFull(pugi::xml_node answer, const Table& table);

private:
    void answers();
    void commands();
    std::string count(const std::string& key);
    std::string counts(const std::string& keys);
    void move();
    void seatPeople(Room& room, Table& table, int free);
    Person* idler();
    Room& meant(const Command& command);
    void goAway(Session& session);

    People& people_;
    std::map<std::string, Room> rooms_;        // by key
    std::map<Session*, std::string> counted_;  // the keys whose player counts somebody follows
    bool still_ = false;
    std::int64_t nextMove_ = 0, nextCounts_ = 0;
};

}  // namespace localserver
