#pragma once
#include "games/blackjack/ZQVBlackjackPiece.h"

namespace ZQ::Game::Common::Card {
class ZQVCardHandLine;
}

namespace ZQ::Game::Blackjack {

/// The area in which a hand lies. The cards are laid out again when its width changes.
class HandPlace : public engine::Component {
public:
    /// Takes the left part of the parent's width, from 0 to 1. The cards glide there, or lie there at once. Cards that
    /// are fading stay where they are.
    void take(float part, bool atOnce);
    /// Lays the cards out for the area's width. Also called for a hand that has just come to lie here.
    void lay(bool atOnce);

    /// The widest step from card to card, in percent of a card, if the area's width isn't that of the template; 0 for
    /// the usual step.
    std::int32_t most = 0;

protected:
    void engineAwake() override { drawn_ = transform().width(); }
    void engineResized() override { lay(true); }

private:
    engine::WeakRef<ZQ::Game::Common::Card::ZQVCardHandLine> hand_;
    float drawn_ = 0, laid_ = 0;
};

/// Scales a box's content, its first child, to the room that there is. Two hands lie one above the other, with the bets
/// between them. On a landscape table they lie side by side, each with its bet below.
class BoxBoard : public ZQVBlackjackPiece {
public:
    void onCreate() override;

    /// The size that the content is drawn for on a landscape table.
    engine::Vec2 sideways{1};
    engine::WeakRef<HandPlace> m_hand;
    engine::WeakRef<engine::Object> m_upper, m_spot, m_spotSplit;

protected:
    void engineResized() override;

private:
    void share(bool atOnce);
    void onChange(ZQEvent& e) { share(false); }

    engine::Vec2 upright_{0};
};

}  // namespace ZQ::Game::Blackjack
