#pragma once
#include "game/cards/ZQVCardHand.h"

namespace ZQ::Game::Common::Card {

/// Cards in rows.
class ZQVCardHandLine : public ZQVCardHandLanes {
public:
    static constexpr int HandMaxCardsInRow = 18;
    enum Next { NEXT_CARD_LEFT = 1, NEXT_CARD_RIGHT = 2, NEXT_CARD_ABOVE = 4, NEXT_CARD_UNDER = 8 };

    static ZQVCardHandLine* hand(const Model& model, ZQVGame& game, engine::Object& rectangle,
                                 Place::ZQVGamePlace* player, bool open, const Props& props = {});

    std::int32_t m_nextCardInRowPosition = NEXT_CARD_RIGHT | NEXT_CARD_ABOVE;

protected:
    void placeCards(const std::vector<ZQVCard*>& cards) override;
};

/// Cards in columns, further ones beside the first.
class ZQVCardHandColumn : public ZQVCardHandLanes {
public:
    enum NextCard { NEXT_CARD_UP = 1, NEXT_CARD_DOWN = 2, NEXT_CARD_ABOVE = 4, NEXT_CARD_UNDER = 8 };
    enum NextColumn { NEXT_COLUMN_LEFT = 1, NEXT_COLUMN_RIGHT = 2, NEXT_COLUMN_ABOVE = 4, NEXT_COLUMN_UNDER = 8 };

    static ZQVCardHandColumn* hand(const Model& model, ZQVGame& game, engine::Object& rectangle,
                                   Place::ZQVGamePlace* player, const Props& props = {});

    std::int32_t m_nextCardInColumnPosition = NEXT_CARD_UP | NEXT_CARD_UNDER;
    std::int32_t m_nextColumnPosition = NEXT_COLUMN_RIGHT | NEXT_COLUMN_ABOVE;
    std::int32_t m_maxCardInColumn = 13;
    /// Counts only if cards lie straight.
    float m_cardAngleInDegrees = 0;

protected:
    void placeCards(const std::vector<ZQVCard*>& cards) override;
};

/// Cards fanned around their player's picture.
class ZQVCardHandFan : public ZQVCardHand {
public:
    /// Creates the fan at the seat, or at the table's object called `fanPlace`.
    static ZQVCardHandFan* handFan(const Model& model, ZQVGame& game, Place::ZQVGamePlace& player,
                                   const std::string& fanPlace = {});

protected:
    void placeCards(const std::vector<ZQVCard*>& cards) override;
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQVCardHandColumn;
using ZQ::Game::Common::Card::ZQVCardHandFan;
using ZQ::Game::Common::Card::ZQVCardHandLine;
