#pragma once
#include "localserver/Lobby.h"
#include "localserver/SmallTalk.h"

namespace localserver {

/// What the made-up people say to players. They answer by the topic of what they read, and see to it that their words
/// are true: who speaks of a free seat waits beside one, for ten minutes. Nobody reads the same sentence twice in an
/// evening, unless it matters, and nobody is invited twice by the same person without having asked.
class BotChat final : public Service {
public:
    explicit BotChat(Server& server);

    std::string greeting(const Person& player) { return pickSaying(player, greetings()); }
    std::string praise(const Person& player) { return pickSaying(player, praises); }
    /// What one of them says to all in the hall once he waits for the player at a table. Empty if he can't now, or
    /// shouldn't.
    std::string invitation(int host, int player) { return offer({host, player}, calls); }
    /// Who waits at this table for the player who comes there now; 0 if nobody does, or he was there before.
    int hostOf(const Table& table, int player);
    /// Reads what a player has said or written: its topic, its language, and whether he wants to be left alone.
    const Topic& read(int player, const std::string& text);
    /// What one of them answers to a player. Empty where silence is better, or when all has been said.
    std::string answer(int speaker, int player, const Topic& topic);
    /// What another one adds.
    std::string second(int player, const Topic& topic) { return pickSaying(*people_.find(player), topic.answers); }
    /// A player wrote to somebody, or gave him something.
    void wrote(int player, int to, const std::string& letter);
    void gave(int player, int to);
    int draw(int from, int to) { return std::uniform_int_distribution<int>(from, to)(dice_); }

    void save(pugi::xml_node state) const override;
    void load(pugi::xml_node state) override;

private:
    using Pair = std::pair<int, int>;  // who speaks, and the player
    struct Promise {
        std::int64_t till = 0;
        std::string handle;  // what is played there
        std::string text;    // how the player was invited
        bool met = false;    // the player came
    };
    struct Answer {
        const Topic* topic = nullptr;
        Server::Timer timer = 0;
    };
    static const std::span<const Saying> invitations, calls, companions, thanks, praises;

    bool hears(int player, int to);
    void answerLetter(Pair pair);
    void send(Pair pair, const std::string& text);
    std::string offer(Pair pair, std::span<const Saying> sayings);
    std::string invite(Pair pair, std::span<const Saying> sayings);
    std::vector<Saying> fresh(const Person& player, std::span<const Saying> sayings);
    std::string pickSaying(const Person& player, std::span<const Saying> sayings, const std::string& handle = {});
    void keepPromises();

    People& people_;
    Lobby& lobby_;
    std::mt19937 dice_;  // its own: people and tables come out as they did
    std::map<Pair, Promise> promises_;
    std::map<Pair, Answer> answers_;                           // that somebody is typing
    std::map<Pair, std::int64_t> invited_;                     // when each invited a player last
    std::map<int, std::int64_t> alone_;                        // until when a player is invited by nobody
    std::set<int> russian_;                                    // players who write so, whatever their client speaks
    std::map<int, std::map<std::string, std::int64_t>> said_;  // to each player, and when
};

}  // namespace localserver
