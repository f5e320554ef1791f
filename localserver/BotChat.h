#pragma once
#include <span>

#include "localserver/Lobby.h"

namespace localserver {

/// A sentence in both languages. "{}" stands for what is played.
struct Saying {
    const char* english;
    const char* russian;
};

/// What the made-up people say to players. They understand nothing, so they say what suits any letter, and see to it
/// that it is true: who speaks of a free seat waits beside one, for ten minutes. Nobody reads the same twice in an
/// evening.
class BotChat final : public Service {
public:
    explicit BotChat(Server& server);

    std::string greeting(const Person& player) { return say(player, greetings); }
    std::string praise(const Person& player) { return say(player, praises); }
    /// What one of them says to all in the hall once he waits for the player at a table. Empty if he can't now.
    std::string invitation(int host, int player) { return invite(host, player, calls); }
    /// Who waits at this table for the player who comes there now; 0 if nobody does, or he was there before.
    int hostOf(const Table& table, int player);
    /// A player wrote to somebody, or gave him something.
    void wrote(int player, int to);
    void gave(int player, int to);
    int draw(int from, int to) { return std::uniform_int_distribution<int>(from, to)(dice_); }

    void save(pugi::xml_node state) const override;
    void load(pugi::xml_node state) override;

private:
    using Pair = std::pair<int, int>;  // who speaks, and the player
    struct Promise {
        std::int64_t till = 0;
        std::string handle;    // what is played there
        bool written = false;  // he has answered a letter
        bool met = false;      // the player came
    };
    static const std::span<const Saying> greetings, invitations, calls, companions, thanks, praises;

    bool hears(int player, int to);
    void answer(Pair pair, std::int64_t till);
    std::string invite(int host, int player, std::span<const Saying> sayings);
    std::vector<Saying> fresh(const Person& player, std::span<const Saying> sayings);
    std::string say(const Person& player, std::span<const Saying> sayings, const std::string& handle = {});
    void keepPromises();

    People& people_;
    Lobby& lobby_;
    std::mt19937 dice_;  // its own: people and tables come out as they did
    std::map<Pair, Promise> promises_;
    std::set<Pair> answering_;                                 // who is about to
    std::map<int, std::map<std::string, std::int64_t>> said_;  // to each player, and when
};

}  // namespace localserver
