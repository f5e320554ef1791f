#pragma once
#include "localserver/Lobby.h"
#include "localserver/SmallTalk.h"

namespace localserver {

/// Lets made-up people talk to players. They answer by the topic of what they read. Their words are
/// true: a person who offers a free seat waits beside it for ten minutes. No player reads the same sentence twice in an
/// evening, unless its topic matters. Nobody invites the same player twice in an evening without being asked.
class BotChat final : public Service {
public:
    explicit BotChat(Server& server);

    std::string greeting(const Person& player) { return pickSaying(player, greetings()); }
    std::string praise(const Person& player) { return pickSaying(player, praises); }
    /// Returns the host's words about a free seat in the lobby's chat, once the host waits for the player at a table.
    /// Empty if the host can't wait now, or shouldn't invite this player.
    std::string invitation(int host, int player) { return offer({host, player}, calls); }
    /// The made-up person who waits at this table for a player who has just come there. 0 if nobody does, or if the
    /// player was there before.
    int hostOf(const Table& table, int player);
    /// The topic of what a player has said or written. Also remembers the player's language, and whether they want to
    /// be left alone.
    const Topic& read(int player, const std::string& text);
    /// Returns a made-up person's answer to a player. Empty where silence is better, or when all has been said.
    std::string answer(int speaker, int player, const Topic& topic);
    /// Returns the sentence that another made-up person adds.
    std::string second(int player, const Topic& topic) { return pickSaying(*people_.find(player), topic.answers); }
    /// To be called when a player wrote to somebody, or gave them something. Made-up people answer a little later.
    void wrote(int player, int to, const std::string& letter);
    void gave(int player, int to);
    int draw(int from, int to) { return std::uniform_int_distribution<int>(from, to)(dice_); }

    void save(pugi::xml_node state) const override;
    void load(pugi::xml_node state) override;

private:
    using Pair = std::pair<int, int>;  // the speaker and the player
    struct Promise {
        std::int64_t till = 0;
        std::string handle;  // what is played there
        std::string text;    // the words of the invitation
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
    std::mt19937 dice_;  // its own: what is said changes neither people nor tables
    std::map<Pair, Promise> promises_;
    std::map<Pair, Answer> answers_;        // answers that made-up people are typing
    std::map<Pair, std::int64_t> invited_;  // when each invited a player last
    std::map<int, std::int64_t> alone_;     // until when nobody invites a player
    std::set<int> russian_;                 // players who write Russian, whatever the language of their client
    std::map<int, std::map<std::string, std::int64_t>> said_;  // what each player has read, and when
};

}  // namespace localserver
