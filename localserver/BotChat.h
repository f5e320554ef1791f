#pragma once
#include "localserver/Lobby.h"
#include "localserver/SmallTalk.h"

namespace localserver {

/// Lets made-up people talk to players. They answer by the topic of what they read. Their words are
/// true: a person who offers a free seat waits beside it for ten minutes. No player reads the same sentence twice in an
/// evening, unless its topic matters. Nobody invites the same player twice in an evening without being asked.
class BotChat final : public Service {
public:
    using Pair = std::pair<int, int>;  // the speaker and the player

    explicit BotChat(Server& server);

    /// Returns a sentence of this topic that the player hasn't read this evening; empty if there is none.
    std::string say(const char* topic, int speaker, int player) {
        return pickSaying({speaker, player}, talk_.topic(topic));
    }
    /// Returns the host's words about a free seat in the lobby's chat, once the host waits for the player at a table.
    /// Empty if the host can't wait now, or shouldn't invite this player.
    std::string invitation(int host, int player) { return offer({host, player}, "call"); }
    /// The made-up person who waits at this table for a player who has just come there. 0 if nobody does, or if the
    /// player was there before.
    int hostOf(const Table& table, int player);
    /// Finds out what a player's text is about. The nicks of the people in `names` don't count as words of it. Also
    /// remembers the player's language, and bad news, after which nobody invites them for a while.
    Remark read(int player, std::string text, const std::vector<int>& names);
    /// Which of these people the player addresses by nick, or by the given name in it. 0 if none.
    int namedIn(const std::string& text, const std::vector<int>& people);
    /// If the player wishes to play together, brings the speaker to the player's table, or to another one with a free
    /// seat. Returns the topic of the speaker's words about it; null if there was no such wish, or it can't come true.
    const Topic* meet(Pair pair, const Remark& wish);
    /// Returns a made-up person's answer to a player. Empty where silence is better. `meeting` comes from meet().
    std::string answer(Pair pair, const Remark& remark, const Topic* meeting);
    /// Returns the sentence that another made-up person adds; empty if there is none.
    std::string second(Pair pair, const Remark& remark) { return pickSaying(pair, *remark.topic, remark.game); }
    /// To be called when a player wrote to somebody, or gave them something. Made-up people answer a little later.
    void wrote(int player, int to, const std::string& letter);
    void gave(int player, int to);
    const SmallTalk& talk() const { return talk_; }
    int draw(int from, int to) { return std::uniform_int_distribution<int>(from, to)(dice_); }

    /// A host whose table is full or closed waits at another one, from the same moment on.
    void left(Table&, Person& person) override;
    void save(pugi::xml_node state) const override;
    void load(pugi::xml_node state) override;

private:
    struct Promise {
        std::int64_t till = 0;
        std::string handle = {};  // what is played there; empty at the player's own table
        int bet = 0;              // of that table, in hundredths of a chip
        std::string text = {};    // the words of the invitation
        bool met = false;         // the player came
    };
    /// The bad news, or another topic that is "quiet", about which a player has written. Until `till` nobody invites
    /// them.
    struct Mood {
        std::int64_t till = 0;
        const Topic* topic = nullptr;
    };
    struct Answer {
        Remark remark;
        const Topic* meeting = nullptr;
        Server::Timer timer = 0;
    };

    bool hears(int player, int to);
    void answerLetter(Pair pair);
    void send(Pair pair, const std::string& text);
    std::string offer(Pair pair, const char* invitation);
    const Table* tableOf(const Person& person);
    std::int64_t lastRead(int player, const Saying& saying) const;
    bool hasRead(int player, const Saying& saying) const;
    std::map<std::string, Saying> factsOf(const Person& speaker);
    std::string pickSaying(Pair pair, const Topic& topic, const Topic* game = nullptr);
    void keepPromises();

    People& people_;
    Lobby& lobby_;
    const SmallTalk talk_;
    std::mt19937 dice_;  // its own: what is said changes neither people nor tables
    std::map<Pair, Promise> promises_;
    std::map<Pair, Answer> answers_;        // answers that made-up people are typing
    std::map<Pair, const Topic*> last_;     // the topic of each player's last letter
    std::map<Pair, std::int64_t> invited_;  // when each invited a player last
    std::map<int, Mood> moods_;             // by player
    std::map<int, bool> russian_;           // whether each player writes Russian; others have their client's language
    std::map<int, std::map<std::string, std::int64_t>> said_;  // what each player has read, and when
};

}  // namespace localserver
