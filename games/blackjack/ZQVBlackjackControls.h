#pragma once
#include "core/Names.h"
#include "engine/Button.h"
#include "games/blackjack/ZQVBlackjackPiece.h"

namespace ZQ::Game::Blackjack {

/// What the player can do now: bets are repeated, cleared and dealt on; hands are played. The server says what is
/// allowed; a pressed button waits for the next offer.
class ZQVBlackjackButtons : public ZQVBlackjackPiece {
public:
    void onCreate() override;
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

    engine::Ref<engine::Button> m_repeat, m_clear, m_deal, m_hit, m_stand, m_double, m_insurance, m_newGame, m_split;

private:
    using Offers = std::function<bool(std::string_view word)>;
    /// For every box that offers it, or for the first.
    void act(const char* action, bool all);
    void clearBet(const ZQMBlackjackPlace& box);
    /// Shows the buttons of the state; with `offers` it also says which can be pressed.
    void show(const Offers& offers);
    void onChangeState(ZQEvent& e) { show(nullptr); }
    void onTurnOfferMy(ZQEvent& e);
    void onErrorTurn(ZQEvent& e);
};

/// A box's felt: a touch puts the coin there, takes one off, or sits down. It shines until the chips lie as the player
/// wanted, or the server has refused.
class ZQVBlackjackPlaceButton : public ZQVBlackjackPiece {
public:
    void onCreate() override;
    void click();
    void betAdd();
    void betDel();
    void placeJoin();

    engine::Ref<engine::Button> m_btn;
    engine::Ref<engine::Image> m_image;
    engine::Ref<engine::Object> m_shine;

private:
    void light(float alpha);
    void ask(const char* event, const std::shared_ptr<ZQData>& what);
    void answered();
    void touchable(bool on);
    void onBetChange(ZQEvent& e);
    void onPlaceLeave(ZQEvent& e);
    void onTurnOfferMy(ZQEvent& e);
    void onErrorTurn(ZQEvent& e);
    void onTurnOfferBet(ZQEvent& e);
    void onTurnOfferGame(ZQEvent& e);
    void onChangeState(ZQEvent& e);
    void onShowWinForPlace(ZQEvent& e);
    void onShowWinEnd(ZQEvent& e) { light(0.3f); }

    /// The box is asked for, to put the coin there.
    bool joins_ = false;
};

}  // namespace ZQ::Game::Blackjack
