#pragma once
#include "games/common/ZQVCarpet.h"

namespace ZQ::Game::Roulette {

/// The module that all roulette tables share: the felt, and the lamps above it.
class ZQRouletteCommonModule : public TableModule {
public:
    void load() override;
    /// Null until the client has loaded it.
    static const ZQRouletteCommonModule* current() { return m_cm; }

    engine::Template<engine::Image> m_directionLight, m_wheelLight, m_chipSelectorLight;

private:
    static inline engine::WeakRef<ZQRouletteCommonModule> m_cm;
};

}  // namespace ZQ::Game::Roulette
