#pragma once
#include "games/blackjack/ZQVBlackjackPiece.h"

namespace ZQ::Game::Common::Card {
class ZQVCardHandLine;
}

namespace ZQ::Game::Blackjack {

/// Where a hand lies. Its cards follow when it gets another width.
class HandPlace : public engine::Component {
public:
    /// The left part of what it lies in. Its cards glide there, or lie there at once; those that fade stay where they
    /// are.
    void take(float part, bool atOnce);
    /// Also for a hand that has just come to lie here.
    void lay(bool atOnce);

    /// The widest step from card to card where there is more room than on an upright table, in percent of a card; 0
    /// for the usual one.
    std::int32_t most = 0;

protected:
    void engineAwake() override { drawn_ = transform().width(); }
    void engineResized() override { lay(true); }

private:
    engine::WeakRef<ZQ::Game::Common::Card::ZQVCardHandLine> hand_;
    float drawn_ = 0, laid_ = 0;
};

/// What lies in a box, its first child, as large as there is room. Two hands lie one above the other with the stakes
/// between them; on a table that lies sideways one beside the other, each with its stake below.
class BoxBoard : public ZQVBlackjackPiece {
public:
    void onCreate() override;

    /// How large it is drawn for a table that lies sideways.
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
