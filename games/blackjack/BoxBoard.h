#pragma once
#include "games/blackjack/ZQVBlackjackPiece.h"

namespace ZQ::Game::Blackjack {

/// One of a box's hands: its cards, the texts over them, and its bets.
class HandPlace : public ZQVObject {
public:
    /// A part of the box, from its lower left to its upper right corner, both from 0 to 1.
    struct Share {
        engine::Vec2 from{0}, to{1};
        bool betBeside = false;  // the bets stand on the left of the cards, not below them
    };
    /// Cards and bets glide to their new place, or are there at once. `scale` is that of bets and texts.
    void take(const Share& share, float scale, bool atOnce, bool betsAtOnce);

    engine::WeakRef<engine::Object> m_cards, m_texts;
    engine::WeakRef<ZQVObject> m_stakes;
};

/// Shares a box's room between its hands, each above its own bets. After a split they lie side by side, or one above
/// the other if the cards are much larger then. In a low box a single hand lies beside its bets, for the same reason.
class BoxBoard : public ZQVBlackjackPiece {
public:
    void onCreate() override;

    engine::WeakRef<HandPlace> m_first, m_second;
    engine::WeakRef<engine::Object> m_spotSplit;

protected:
    void engineResized() override { share(true); }

private:
    void share(bool atOnce);
    void onChange(ZQEvent& e) { share(false); }
};

}  // namespace ZQ::Game::Blackjack
