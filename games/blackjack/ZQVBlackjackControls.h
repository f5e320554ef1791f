#pragma once
#include "core/Names.h"
#include "engine/Button.h"
#include "games/blackjack/ZQVBlackjackPiece.h"

namespace ZQ::Game::Blackjack {

/// The buttons for what the player can do now: repeat, clear and deal bets, or play a hand. The server says what is
/// allowed. After a press the buttons wait for its next offer.
class ZQVBlackjackButtons : public ZQVBlackjackPiece {
public:
    void onCreate() override;
    void engineUpdate() override;
    void repeatBets();
    void clearBets();
    void deal();
    void hit() { act("hit", true); }
    void stand() { act("stand", false); }
    void doubleDown() { act("double_down", false); }
    void insurance() { act("insurance", false); }
    void split() { act("split", false); }
    void newGame() { act("new_game", true); }
    void disableButtons();

    engine::WeakRef<engine::Button> m_repeat, m_clear, m_deal, m_hit, m_stand, m_double, m_insurance, m_newGame,
        m_split;

private:
    using Offers = std::function<bool(std::string_view word)>;
    /// Sends the action for every box that offers it, or only for the first.
    void act(const char* action, bool all);
    /// Shows the buttons of the state; with `offers` it also says which can be pressed.
    void show(const Offers& offers);
    void landed();
    void onCard(ZQEvent& e);
    void onChangeState(ZQEvent& e) { show(nullptr); }
    void onChips(ZQEvent& e);
    void onTurnOfferMy(ZQEvent& e);
    void onTurnOfferGame(ZQEvent& e);
    void onErrorTurn(ZQEvent& e);

    std::uint64_t hand_ = 0;  // which hand the buttons play next
};

/// A box's felt: a touch puts the coin there, takes one off, or sits down. It shines until the server has confirmed
/// everything.
class ZQVBlackjackPlaceButton : public ZQVBlackjackPiece {
public:
    void onCreate() override;
    void click();
    void betAdd();
    void betDel();
    void placeJoin();
    /// Chooses the coin that the player bet with last.
    void lightCoin();

    engine::WeakRef<engine::Button> m_btn;
    engine::WeakRef<engine::Image> m_image;
    engine::WeakRef<engine::Object> m_shine;

private:
    bool watches() const;
    /// Whether another player has this box, while the player bets on a box of their own.
    bool isTaken() const;
    void light(float alpha);
    void refresh();
    void onChange(ZQEvent& e) { refresh(); }
    void onTurnOfferGame(ZQEvent& e);
    void onChangeState(ZQEvent& e);
    void onShowWinForPlace(ZQEvent& e);
    void onShowWinEnd(ZQEvent& e) { light(0.3f); }
};

}  // namespace ZQ::Game::Blackjack
