/*
 * Turns the fields and piles by a quarter when the felt changes between upright and lying, by
 * rewriting their anchors, and then restores the drawing order of the piles.
 */
#include "games/roulette/Felt.h"

#include "engine/Class.h"
#include "games/roulette/ChipStack.h"

namespace ZQ::Game::Roulette::Content {

static const auto declaration = engine::Class<Felt>("ZQ::Game::Roulette::Content::Felt")
                                    .field("m_fields", &Felt::m_fields)
                                    .field("m_piles", &Felt::m_piles);

void Felt::engineResized() {
    const bool lies = transform().width() > transform().height();
    // turn() starts from the current anchors, so it may run only when the orientation changes.
    if (std::exchange(lies_, lies) != lies) turn();
    for (auto* pile : object().findAll<ChipStack>()) pile->redraw();  // chips are as large as the numbers allow
}

void Felt::turn() {
    for (const auto* layer : {m_fields.get(), m_piles.get()})
        for (engine::Object* child : layer->children()) {
            const engine::Vec2 min = child->transform().anchorMin(), max = child->transform().anchorMax();
            // The top goes to the left: a field from 0.9 to 1 in height now spans 0 to 0.1 in
            // width. The other branch is the exact inverse.
            if (lies_)
                child->transform().setAnchors({1 - max.y, min.x}, {1 - min.y, max.x});
            else
                child->transform().setAnchors({min.y, 1 - max.x}, {max.y, 1 - min.x});
        }
    stack();
}

void Felt::stack() {
    auto piles = m_piles->children();
    // Stable, so piles of the same row keep their order.
    std::stable_sort(piles.begin(), piles.end(),
                     [](auto* a, auto* b) { return a->transform().anchorMin().y > b->transform().anchorMin().y; });
    for (engine::Object* pile : piles) pile->toFront();
}

}  // namespace ZQ::Game::Roulette::Content
