#pragma once
#include "engine/Component.h"

namespace ZQ::Game::Roulette::Content {

/// The felt with its places to bet on and the piles of chips on them. The template has it upright. If it is wider than
/// high, it lies on its side: the zero on the left, 6 right of 3.
class Felt : public engine::Component {
public:
    /// Draws lower piles over higher ones.
    void stack();

    engine::WeakRef<engine::Object> m_fields, m_piles;

protected:
    void engineResized() override;

private:
    void turn();
    bool lies_ = false;
};

}  // namespace ZQ::Game::Roulette::Content
