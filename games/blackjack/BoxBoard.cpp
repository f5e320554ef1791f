/*
 * Divides a blackjack box between its two hands and moves cards, texts and bets to their parts.
 * BoxBoard::share compares the card widths that BlackjackHand would reach in each arrangement,
 * picks one, and gives both hands their Share. HandPlace::take then applies it, at once or by
 * gliding. A resize lays out at once, while a split or a change of state glides.
 */
#include "games/blackjack/BoxBoard.h"

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "game/table/IZQVGame.h"
#include "games/blackjack/BlackjackHand.h"
#include "games/blackjack/ZQEB.h"
#include "games/blackjack/ZQMBlackjack.h"
#include "games/blackjack/ZQVBlackjackChipStack.h"
#include "games/blackjack/ZQVBlackjackPlace.h"
#include "ui/ZQVTweens.h"

using namespace ZQ::Game::Blackjack;

static const auto handPlace = engine::Class<HandPlace>("ZQ::Game::Blackjack::HandPlace")
                                  .base<ZQVObject>()
                                  .field("m_cards", &HandPlace::m_cards)
                                  .field("m_texts", &HandPlace::m_texts)
                                  .field("m_stakes", &HandPlace::m_stakes);
static const auto declaration = engine::Class<BoxBoard>("ZQ::Game::Blackjack::BoxBoard")
                                    .base<ZQVBlackjackPiece>()
                                    .field("m_first", &BoxBoard::m_first)
                                    .field("m_second", &BoxBoard::m_second)
                                    .field("m_spotSplit", &BoxBoard::m_spotSplit);

namespace ZQ::Game::Blackjack {

// This is the size at scale 1; take and share multiply it by the scale.
constexpr engine::Vec2 spot(160, 92);  // a bet's room, with the gap to the cards

void HandPlace::take(const Share& share, float scale, bool atOnce, bool betsAtOnce) {
    engine::Transform& here = transform();
    // Events that change nothing end here. A resize passes atOnce, because the same anchors then
    // span another size.
    if (!atOnce && here.anchorMin() == share.from && here.anchorMax() == share.to) return;
    // World positions are noted before the anchors change, since everything inside moves along
    // with its parent.
    std::vector<std::pair<ZQVCard*, engine::Vec3>> cards;
    for (auto* card : object().findAll<ZQVCard>()) cards.emplace_back(card, card->transform().worldPosition());
    engine::Transform& stakes = m_stakes->transform();
    const engine::Vec3 before = stakes.worldPosition();

    here.setAnchors(share.from, share.to);
    // At scale 1, bets beside the cards take 160 from the left and nothing from the height; bets
    // below take 92 from the bottom and nothing from the width.
    const engine::Vec2 taken = spot * scale * (share.betBeside ? engine::Vec2(1, 0) : engine::Vec2(0, 1));
    const float width = share.betBeside ? taken.x : here.width();
    m_cards->transform().setOffsets(taken, {0, 0});
    m_texts->transform().setScale(engine::Vec3(scale));
    // The width is divided by the scale because the scale enlarges it again: 300 of room at scale
    // 1.25 gives 240.
    m_texts->transform().setWidth((here.width() - taken.x) / scale);
    m_texts->transform().setAnchoredPosition({taken.x / 2, taken.y});
    stakes.setScale(engine::Vec3(scale));
    stakes.setWidth(width / scale);
    stakes.setAnchoredPosition({(width - here.width()) / 2, 0});

    // The layout has just put the bets at their goal. It is read first, then the bets go back to
    // where they were and glide from there.
    const engine::Vec3 home = stakes.position();
    if (!betsAtOnce) stakes.setWorldPosition(before);
    if (!atOnce)
        for (const auto& [card, there] : cards) card->transform().setWorldPosition(there);
    m_stakes->moveTo(home.x, home.y, betsAtOnce ? 0 : 0.7f, 0, ZQVTweenMethod::EaseInOut);
    if (auto* info = object().find<ZQVBlackjackPlaceInfo>()) info->fitTip();
    // The cards must be back at their old places by now, as the hand lays them out from there.
    if (auto* hand = object().find<BlackjackHand>()) hand->layAnew(atOnce);
    for (auto* stake : object().findAll<ZQVBlackjackChipStack>()) stake->settle();
}

void BoxBoard::onCreate() {
    ZQVBlackjackPiece::onCreate();
    eventSign(ZQEB::eSplit, &BoxBoard::onChange);
    eventSign(ZQEB::eChangeState, &BoxBoard::onChange);
    // The first layout has no earlier place to glide from.
    share(true);
}

void BoxBoard::share(bool atOnce) {
    const engine::Vec2 room = transform().size();
    // A room of 300 by 420 gives 1. The smaller ratio counts: 240 by 420 gives 0.8, which is
    // raised to 0.85.
    const float scale = std::clamp(std::min(room.x / 300, room.y / 420), 0.85f, 1.35f);
    // The width of a card if a hand of two lies above its bets in this part of the box.
    const auto below = [&](float x, float y) {
        return BlackjackHand::cardWidth(room * engine::Vec2(x, y) - engine::Vec2(0, spot.y * scale), 2);
    };
    const auto box = this->box();
    // Side by side wins unless stacking makes the cards at least a third larger. If stacked cards
    // are 100 wide, 80 is enough for side by side, but 75 isn't. Without a box there is no split.
    const bool split = box && box->isSplit(), sideBySide = below(0.5f, 1) > 0.75f * below(1, 0.5f);
    const float beside = BlackjackHand::cardWidth(room - engine::Vec2(spot.x * scale, 0), 2);
    HandPlace::Share first, second;
    if (sideBySide)
        second.from.x = first.to.x = 0.5f;
    else
        second.to.y = first.from.y = 0.5f;
    // A single hand gets the whole box again. If cards above the bets are 100 wide, the bets move
    // to the side only if that gives more than 130.
    if (!split) first = {.betBeside = beside > 1.3f * below(1, 1)};
    // New bets would glide behind the last round's cards, which still fade.
    const bool betsAtOnce = atOnce || m_model->m_state == ZQMBlackjack::ZQBlackjackStateBet;
    m_first->take(first, scale, atOnce, betsAtOnce);
    m_second->take(second, scale, atOnce, betsAtOnce);
    m_spotSplit->setActive(split);
}

}  // namespace ZQ::Game::Blackjack
