#pragma once
#include "game/cards/ZQMCardCollection.h"

namespace ZQ::Game::Common::Card {

/// Cards that lie open between the players, in positions of `m_rows` entries each. A card that leaves makes a gap.
class ZQMCardField : public ZQMCardCollection {
public:
    static std::shared_ptr<ZQMCardField> field(const std::string& cards = {}, std::int32_t rows = 1);

    std::int32_t rowLength() const { return cardCount() / rows(); }
    ZQMCardPtr cardFindByRow(std::int32_t row, std::int32_t place) const { return cardAt(row * rows() + place); }
    /// Replaces all cards by `size` gaps.
    void fill(std::int32_t size);
    void cardAdd(const ZQMCardPtr& card) override;
    void cardSet(const ZQMCardPtr& card, std::int32_t pos) override;
    void cardDel(const ZQMCardPtr& card) override;

    /// The number of entries in a position, at least one.
    std::int32_t m_rows = 1;

private:
    std::int32_t rows() const { return std::max(1, m_rows); }
    void fillUp();
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQMCardField;
