/*
 * Gives every sound of the client a method of its own, so that callers need no clip names. These
 * methods only add the kind and the clip's name and pass the rest on to play(), the one function
 * through which an implementation gets them. The ticking of a timeout is separate, because it
 * lasts for a given time and can be stopped.
 */
#pragma once
#include "core/Names.h"

namespace ZQ::Common::Sound {

/// The client's sounds, named by what they are for. Delays are in seconds; a volume of 1 is the clip's own.
class ISounds {
public:
    /// The kinds of clips. A build target has only those that its games need. A sound without its clip is silent.
    enum Kind { Lobby, GameBase, Card, Billiards, Poker, Nardi, Domino };

    /// Raised when the player has turned all sounds on or off. Games then read their own switch again.
    static constexpr const char* eventSwitch = "/event/sounds/switch";

    // Lets an implementation be deleted through a pointer to this interface.
    virtual ~ISounds() = default;
    /// Turns the switches of all games, too. Each game can then be turned by itself.
    virtual void soundSwitch(bool isOn) = 0;
    virtual bool isOn() const = 0;
    /// Ticks for `duration` seconds, unless stopTimeout() is called before.
    virtual void playTimeout(float duration, float volume = 1) = 0;
    virtual void stopTimeout() = 0;
    // The methods below pass string literals, which live as long as the program. Whoever calls
    // this directly with a name built at run time must mind how long it lives, since the sound may
    // be delayed.
    virtual void play(Kind kind, const char* clip, float delay, float volume) = 0;

    // These methods aren't virtual: a new sound needs a line here and a clip, but no change to the
    // implementations. The compiler can't check the name, and a missing clip is silent, so a
    // misspelt one is noticed only by listening.
    void playAchievement(float delay, float volume = 1) { play(Lobby, "achievement", delay, volume); }
    // Whether a balance rose or fell is for the caller to decide; no sum is passed here.
    void playBalanceMinus(float delay, float volume = 1) { play(Lobby, "balance_minus", delay, volume); }
    void playBalancePlus(float delay, float volume = 1) { play(Lobby, "balance_plus", delay, volume); }
    void playEnter(float delay, float volume = 1) { play(Lobby, "enter", delay, volume); }
    void playGift(float delay, float volume = 1) { play(Lobby, "gift", delay, volume); }
    void playMessage(float delay, float volume = 1) { play(Lobby, "message", delay, volume); }
    // Belongs to Lobby in spite of its name, so it needs the Lobby clips and not those of
    // GameBase.
    void playMessageTable(float delay, float volume = 1) { play(Lobby, "message_table", delay, volume); }
    void playToEnemy(float delay, float volume = 1) { play(Lobby, "to_enemy", delay, volume); }
    void playToFriend(float delay, float volume = 1) { play(Lobby, "to_friend", delay, volume); }
    void playUncheckEnemy(float delay, float volume = 1) { play(Lobby, "uncheck_enemy", delay, volume); }

    // Sounds that aren't tied to one family of games. A target that plays them needs the GameBase
    // clips besides those of its own game.
    void playGameOffer(float delay, float volume = 1) { play(GameBase, "game_offer", delay, volume); }
    void playGameBegin(float delay, float volume = 1) { play(GameBase, "game_begin", delay, volume); }
    void playGameEnd(float delay, float volume = 1) { play(GameBase, "game_end", delay, volume); }
    void playPlayerIn(float delay, float volume = 1) { play(GameBase, "player_in", delay, volume); }
    // Moving a figure and moving a piece are two clips, so a game has to pick the one that suits
    // it.
    void playFigureMove(float delay, float volume = 1) { play(GameBase, "figure_move", delay, volume); }
    void playPieceMove(float delay, float volume = 1) { play(GameBase, "piece_move", delay, volume); }

    // The delay lets a caller line up several sounds at once: three cards dealt with delays of 0,
    // 0.1 and 0.2 are heard one after another without a timer.
    void playCardDeal(float delay, float volume = 1) { play(Card, "card_deal", delay, volume); }
    void playCardPrikup(float delay, float volume = 1) { play(Card, "card_prikup", delay, volume); }
    void playCardPut(float delay, float volume = 1) { play(Card, "card_put", delay, volume); }
    void playCardTake(float delay, float volume = 1) { play(Card, "card_take", delay, volume); }
    void playCardTrick(float delay, float volume = 1) { play(Card, "card_trick", delay, volume); }
    // From here on the clips lack the prefix "card_". The names can't be derived from the methods,
    // so look them up here before renaming a clip.
    void playCardMaryazhMy(float delay, float volume = 1) { play(Card, "maryazh_my", delay, volume); }
    void playCardMaryazhOpponent(float delay, float volume = 1) { play(Card, "maryazh_opponent", delay, volume); }
    void playCardJoker(float delay, float volume = 1) { play(Card, "joker", delay, volume); }

    void playBilliardLoose(float delay, float volume = 1) { play(Billiards, "billiard_loose", delay, volume); }
    void playBilliardKeyKick(float delay, float volume = 1) { play(Billiards, "billiard_keykick", delay, volume); }
    void playBilliardBoardKick(float delay, float volume = 1) { play(Billiards, "billiard_boardkick", delay, volume); }
    // Soft, slow and lob are separate clips, and the caller chooses among them. The volume can
    // grade a hit further: playBilliardBallBallSoft(0, 0.3f) plays the soft clip at 0.3 of its own
    // volume.
    void playBilliardBallBallSoft(float delay, float volume = 1) {
        play(Billiards, "billiard_ballball_soft", delay, volume);
    }
    void playBilliardBallBallSlow(float delay, float volume = 1) {
        play(Billiards, "billiard_ballball_slow", delay, volume);
    }
    void playBilliardBallBallLob(float delay, float volume = 1) {
        play(Billiards, "billiard_ballball_lob", delay, volume);
    }

    void playPokerBet(float delay, float volume = 1) { play(Poker, "poker_bet", delay, volume); }
    void playPokerCard(float delay, float volume = 1) { play(Poker, "poker_card", delay, volume); }
    void playPokerCheck(float delay, float volume = 1) { play(Poker, "poker_check", delay, volume); }
    void playPokerClearBets(float delay, float volume = 1) { play(Poker, "poker_clear_bets", delay, volume); }
    void playPokerFold(float delay, float volume = 1) { play(Poker, "poker_fold", delay, volume); }
    // What counts as a big or a small win isn't decided here; the caller picks the method.
    void playPokerWinBig(float delay, float volume = 1) { play(Poker, "poker_win_big", delay, volume); }
    void playPokerWinOther(float delay, float volume = 1) { play(Poker, "poker_win_other", delay, volume); }
    void playPokerWinSmall(float delay, float volume = 1) { play(Poker, "poker_win_small", delay, volume); }

    // The four clips of Nardi. The dice and the moves are separate, so a caller that wants them in
    // sequence has to delay the second.
    void playNardiBlotToBar(float delay, float volume = 1) { play(Nardi, "nardi_blot_to_bar", delay, volume); }
    void playNardiDice(float delay, float volume = 1) { play(Nardi, "nardi_dice", delay, volume); }
    void playNardiGoFirst(float delay, float volume = 1) { play(Nardi, "nardi_go_first", delay, volume); }
    void playNardiMove(float delay, float volume = 1) { play(Nardi, "nardi_move", delay, volume); }

    // The Domino clips are apart from GameBase, so a domino move doesn't use the clip of
    // playPieceMove().
    void playDominoDobor(float delay, float volume = 1) { play(Domino, "domino_dobor", delay, volume); }
    void playDominoMove(float delay, float volume = 1) { play(Domino, "domino_move", delay, volume); }
    void playDominoShuffle(float delay, float volume = 1) { play(Domino, "domino_shuffle", delay, volume); }
};

}  // namespace ZQ::Common::Sound
