#include "games/blackjack/BlackjackHand.h"

#include "engine/Class.h"

using ZQ::Game::Blackjack::BlackjackHand;

static const auto declaration =
    engine::Class<BlackjackHand>("ZQ::Game::Blackjack::BlackjackHand").base<ZQVCardHandLine>();

namespace ZQ::Game::Blackjack {

constexpr float ratio = 1.4f;  // of a card's height to its width
constexpr float largest = 320;
// How much of a card must stay in sight beside and above the next one, so that a "10" can be read.
constexpr float besideNext = 0.42f, aboveNext = 0.36f;
// The widest steps from card to card. Stairs show the suit, too.
constexpr float rowStep = 1.08f, stairWidth = 0.2f, stairHeight = 0.54f;

static bool isNarrow(engine::Vec2 room) {
    return room.y > 1.35f * room.x;
}

BlackjackHand* BlackjackHand::hand(const Model& model, ZQ::Game::Common::ZQVGame& game, engine::Object& rectangle,
                                   ZQ::Game::Common::Place::ZQVGamePlace* player) {
    static const engine::Template<BlackjackHand> usual("BlackjackHand");
    auto* hand = usual.object()->clone()->get<BlackjackHand>();
    hand->m_allowsUserInteraction = true;
    hand->settleIn(rectangle, game, player, model);
    return hand;
}

float BlackjackHand::cardWidth(engine::Vec2 room, std::size_t count) {
    const float others = static_cast<float>(std::max<std::size_t>(count, 1)) - 1;
    const float width = isNarrow(room)
                            ? std::min(room.x / (1 + stairWidth), room.y / (ratio * (1 + aboveNext * others)))
                            : std::min(room.x / (1 + besideNext * others), room.y / ratio);
    return std::clamp(width, 1.f, largest);
}

void BlackjackHand::placeCards(const std::vector<ZQVCard*>& cards) {
    const engine::Vec2 room = laid_ = m_view->transform().size();
    const float width = cardWidth(room, cards.size()), height = ratio * width;
    const auto others = static_cast<std::int32_t>(cards.size()) - 1;
    const auto share = [others](float free) { return std::max(free, 0.f) / static_cast<float>(std::max(others, 1)); };
    const engine::Vec2 step = isNarrow(room) ? engine::Vec2(std::min(share(room.x - width), stairWidth * width),
                                                            -std::min(share(room.y - height), stairHeight * height))
                                             : engine::Vec2(std::min(share(room.x - width), rowStep * width), 0);
    const engine::Vec2 last(step.x * static_cast<float>(others) / 2, (height - room.y) / 2);
    m_cardTemplate->transform().setSize({width, height});
    lay(cards, {.cards = others + 1,
                .length = 0,
                .room = 2 * others,
                .least = 0,
                .most = 2,
                .backwards = false,
                .angle = 0,
                .at = [=](std::int32_t, std::int32_t along) {
                    return glm::round(last - step * static_cast<float>((others - along) / 2));
                }});
}

void BlackjackHand::engineResized() {
    if (m_view && m_view->transform().size() != laid_) layAnew(true);
}

}  // namespace ZQ::Game::Blackjack
