/*
 * Registers the shared lamp templates with the engine under their field names, and publishes the
 * module through a static reference once the base class has loaded. The roulette table fetches it
 * there to clone its lamps.
 */
#include "games/roulette/ZQRouletteCommonModule.h"

#include "engine/Class.h"

namespace ZQ::Game::Roulette {

static const auto declaration = engine::Class<ZQRouletteCommonModule>("ZQ::Game::Roulette::ZQRouletteCommonModule")
                                    .base<TableModule>()
                                    .field("m_directionLight", &ZQRouletteCommonModule::m_directionLight)
                                    .field("m_wheelLight", &ZQRouletteCommonModule::m_wheelLight)
                                    .field("m_chipSelectorLight", &ZQRouletteCommonModule::m_chipSelectorLight);

void ZQRouletteCommonModule::load() {
    TableModule::load();
    m_cm = this;
}

}  // namespace ZQ::Game::Roulette
