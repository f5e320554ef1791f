#pragma once
#include "game/table/ZQVGamePlace.h"
#include "games/blackjack/ZQVBlackjackPiece.h"

namespace ZQ::Game::Common::Card {
class ZQMCardHand;
}

namespace ZQ::Game::Blackjack {

class BlackjackHand;

/// A box as a seat: its player and its one or two hands. While wins are shown only the hand in question is lit.
class ZQVBlackjackPlace : public ZQVGamePlace {
public:
    void onStart() override;
    void handShadow();
    /// Moves the cards of the deal here.
    void getCardsFromDeck();
    void showWinAfterDelay(float delay) { callLater(&ZQVBlackjackPlace::showWin, delay); }
    void showWinSplitAfterDelay(float delay) { callLater(&ZQVBlackjackPlace::showWinSplit, delay); }
    void showWin();
    void showWinSplit();

    std::shared_ptr<ZQMBlackjackPlace> m_blackjackPlace;
    engine::WeakRef<ZQMBlackjack> m_blackjack;
    engine::WeakRef<BlackjackHand> m_hand, m_handSplit;

protected:
    void engineLateUpdate() override;

private:
    void initPlace();
    void deal(const std::string& cards, const std::shared_ptr<ZQ::Game::Common::Card::ZQMCardHand>& hand,
              float pause = 0);
    void shade(bool hand, bool split);
    /// Lights the cards if they are the player's own blackjack.
    void lightBlackjack();
    void onChangeState(ZQEvent& e);
    void onCard(ZQEvent& e);
    void onShowWinForPlace(ZQEvent& e);
    void onShowWinForPlaceSplit(ZQEvent& e);
    void onShowWinEnd(ZQEvent& e) { shade(true, true); }
};

/// The total of a box's hand, and for a moment what has just happened to the hand.
class ZQVBlackjackPlaceInfo : public ZQVBlackjackPiece {
public:
    void onCreate() override;
    void setState();
    /// Keeps the tip within the width of the hand's place.
    void fitTip();

    engine::WeakRef<engine::Text> m_txt, m_tip;
    engine::WeakRef<ZQVObject> m_tipObject;
    engine::WeakRef<engine::Image> m_image;
    /// Whether it belongs to the second hand.
    bool m_split = false;

private:
    void shadow(bool shaded);
    void tip(const std::string& key, float duration, float delay, bool won = false);
    /// The event's box, if it is this one and this hand is being played; else null.
    std::shared_ptr<ZQMBlackjackPlace> played(const ZQEvent& e) const;
    const std::string& totals(const ZQMBlackjackPlace& box) const;
    std::string total(const ZQMBlackjackPlace& box) const;
    void showWin(ZQEvent& e, bool split);
    void onChangeState(ZQEvent& e);
    void onTurn(ZQEvent& e) { setState(); }
    void onSplit(ZQEvent& e);
    void onHit(ZQEvent& e);
    void landed();
    void onStand(ZQEvent& e);
    void onDoubleDown(ZQEvent& e);
    void onShowWinForPlace(ZQEvent& e) { showWin(e, false); }
    void onShowWinForPlaceSplit(ZQEvent& e) { showWin(e, true); }
    void onNextWord(ZQEvent& e);
    void onShowWinEnd(ZQEvent& e) { shadow(true); }

    engine::Vec2 size_{0};  // of the badge for a number
};

}  // namespace ZQ::Game::Blackjack
