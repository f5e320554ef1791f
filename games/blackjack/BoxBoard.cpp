#include "games/blackjack/BoxBoard.h"

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "game/cards/ZQVCardHandLine.h"
#include "games/blackjack/ZQEB.h"
#include "games/blackjack/ZQMBlackjack.h"
#include "games/blackjack/ZQVBlackjackChipStack.h"
#include "games/common/Landscape.h"

using namespace ZQ::Game::Blackjack;

static const auto handPlace =
    engine::Class<HandPlace>("ZQ::Game::Blackjack::HandPlace").field("most", &HandPlace::most);
static const auto declaration = engine::Class<BoxBoard>("ZQ::Game::Blackjack::BoxBoard")
                                    .base<ZQVBlackjackPiece>()
                                    .field("sideways", &BoxBoard::sideways)
                                    .field("m_hand", &BoxBoard::m_hand)
                                    .field("m_upper", &BoxBoard::m_upper)
                                    .field("m_spot", &BoxBoard::m_spot)
                                    .field("m_spotSplit", &BoxBoard::m_spotSplit);

namespace ZQ::Game::Blackjack {

void HandPlace::take(float part, bool atOnce) {
    if (transform().anchorMax().x == part) return;
    std::vector<std::pair<ZQVCard*, engine::Vec3>> cards;
    for (auto* card : object().findAll<ZQVCard>()) cards.emplace_back(card, card->transform().worldPosition());
    transform().setAnchors(transform().anchorMin(), {part, transform().anchorMax().y});
    if (!atOnce)
        for (const auto& [card, there] : cards) card->transform().setWorldPosition(there);
    lay(atOnce);
}

void HandPlace::lay(bool atOnce) {
    auto* hand = object().find<ZQVCardHandLine>();
    const float width = transform().width();
    if (!hand || (hand == hand_.get() && std::abs(width - laid_) < 1)) return;
    hand_ = hand;
    laid_ = width;
    const bool drawn = std::abs(width - drawn_) < 1;
    hand->m_centerOffset = drawn ? 0 : static_cast<std::int32_t>(width / 2);
    hand->m_maxOffset = drawn ? 0 : most;
    hand->inSight = 36;  // enough to read a "10"
    hand->layAnew(atOnce);
}

void BoxBoard::onCreate() {
    ZQVBlackjackPiece::onCreate();
    eventSign(ZQEB::eSplit, &BoxBoard::onChange);
    eventSign(ZQEB::eChangeState, &BoxBoard::onChange);
    share(true);
}

void BoxBoard::engineResized() {
    const auto* table = object().findAbove<LandscapeTable>();
    if (!table || object().children().empty()) return;
    engine::Transform& board = object().children().front()->transform();
    if (upright_.x <= 0) upright_ = board.size();
    const engine::Vec2 room = transform().size(), drawn = table->isLandscape() ? sideways : upright_;
    const float scale = std::max(0.01f, std::min(room.x / drawn.x, room.y / drawn.y));
    // A hand takes the whole width, except on upright tables.
    const bool wide = table->transform().width() > table->transform().height();
    board.setSize({wide ? room.x / scale : drawn.x, drawn.y});
    board.setScale(engine::Vec3(scale));
    share(true);
}

void BoxBoard::share(bool atOnce) {
    const auto* table = object().findAbove<LandscapeTable>();
    const auto box = this->box();
    const bool split = table && table->isLandscape() && box && box->isSplit();
    m_hand->take(split ? 0.5f : 1, atOnce);
    for (auto* part : {m_upper.get(), m_spot.get()}) {
        const float x = split ? 0.25f : 0.5f;
        part->transform().setAnchors({x, part->transform().anchorMin().y}, {x, part->transform().anchorMax().y});
    }
    m_spotSplit->setActive(split);
    for (auto* stake : object().findAll<ZQVBlackjackChipStack>()) stake->settle();
}

}  // namespace ZQ::Game::Blackjack
