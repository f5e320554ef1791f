#include "games/blackjack/BlackjackHand.h"

#include "engine/Class.h"

using ZQ::Game::Blackjack::BlackjackHand;

static const auto declaration =
    engine::Class<BlackjackHand>("ZQ::Game::Blackjack::BlackjackHand").base<ZQ::Game::Common::Card::ZQVCardHandLanes>();

namespace ZQ::Game::Blackjack {

constexpr float ratio = 1.4f;  // of a card's height to its width
constexpr float largest = 320;
// How much of a card must stay in sight beside and above the next one, so that a "10" can be read.
constexpr float besideNext = 0.42f, aboveNext = 0.36f;
// The widest steps from card to card. Stairs show the suit, too.
constexpr float rowStep = 1.08f, stairWidth = 0.2f, stairHeight = 0.54f;

BlackjackHand::Rows BlackjackHand::rows(engine::Vec2 room, std::int32_t count) {
    const auto in = [&](std::int32_t rows) {
        const std::int32_t cards = (count + rows - 1) / rows;
        const float across = cards > 1 ? 1 + besideNext * static_cast<float>(cards - 1) : 1 + stairWidth;
        const float upright = ratio * (1 + aboveNext * static_cast<float>(rows - 1));
        return Rows{rows, cards, std::clamp(std::min(room.x / across, room.y / upright), 1.f, largest)};
    };
    // Stairs have a row for each card. Another number of rows must be worth it.
    Rows best = in(room.y > 1.35f * room.x ? count : 1);
    for (std::int32_t other = 2; other < count; ++other)
        if (const Rows next = in(other); next.width > 1.1f * best.width) best = next;
    return best;
}

BlackjackHand* BlackjackHand::hand(const Model& model, ZQ::Game::Common::ZQVGame& game, engine::Object& rectangle,
                                   ZQ::Game::Common::Place::ZQVGamePlace* player) {
    static const engine::Template<BlackjackHand> usual("BlackjackHand");
    auto* hand = usual.object()->clone()->get<BlackjackHand>();
    hand->m_allowsUserInteraction = true;
    hand->settleIn(rectangle, game, player, model);
    return hand;
}

void BlackjackHand::placeCards(const std::vector<ZQVCard*>& cards) {
    const engine::Vec2 room = laid_ = m_view->transform().size();
    const auto count = static_cast<std::int32_t>(cards.size());
    const Rows rows = this->rows(room, count);
    const engine::Vec2 card(rows.width, ratio * rows.width);
    const auto step = [](float free, std::int32_t steps, float most) {
        return std::min(std::max(free, 0.f) / static_cast<float>(std::max(steps, 1)), most);
    };
    const bool stairs = rows.cards == 1;
    const float right =
        step(room.x - card.x, (stairs ? rows.count : rows.cards) - 1, (stairs ? stairWidth : rowStep) * card.x);
    const float down = step(room.y - card.y, rows.count - 1, stairHeight * card.y);
    m_cardTemplate->transform().setSize(card);
    for (std::int32_t i = 0; i < count; ++i) {
        ZQVCard& laid = *cards[static_cast<std::size_t>(i)];
        if (laid.freezed) continue;
        const std::int32_t row = i / rows.cards, inRow = std::min(rows.cards, count - row * rows.cards);
        // From the middle of the row, or of the stairs, in half steps.
        const std::int32_t x = stairs ? 2 * row - (rows.count - 1) : 2 * (i % rows.cards) - (inRow - 1);
        const auto y = static_cast<float>(rows.count - 1 - row);
        put(laid, glm::round(engine::Vec2(static_cast<float>(x) * right / 2, y * down + (card.y - room.y) / 2)), 0);
    }
}

void BlackjackHand::engineResized() {
    if (m_view && m_view->transform().size() != laid_) layAnew(true);
}

}  // namespace ZQ::Game::Blackjack
