/*
 * Lets a white image pulse by changing its alpha thirty times a second. Each time it is enabled it
 * starts at m_start and gets darker first; after that it swings between 0 and about m_max.
 */
#include "game/table/ZQBacklight.h"

#include "engine/Class.h"
#include "engine/Image.h"

namespace ZQ::Game::Common {

static const auto declaration = engine::Class<ZQBacklight>("ZQ::Game::Common::ZQBacklight")
                                    .field("m_step", &ZQBacklight::m_step)
                                    .field("m_max", &ZQBacklight::m_max)
                                    .field("m_start", &ZQBacklight::m_start);

void ZQBacklight::initBackLight() {
    m_image = get<engine::Image>();
}

void ZQBacklight::engineEnabled() {
    m_dec = true;
    m_alpha = m_start;
}

void ZQBacklight::updateBackLight() {
    if (!m_image) return;
    m_image->setColor({1, 1, 1, m_alpha});
    m_alpha += m_dec ? -m_step : m_step;
    // Going up, the turn comes after the limit is passed: with the defaults 0.72 becomes 0.76,
    // which is still shown. Going down, 0.02 becomes -0.02, turns the direction and is raised to
    // 0.
    if (m_dec ? m_alpha < 0 : m_alpha > m_max) m_dec = !m_dec;
    m_alpha = std::max(m_alpha, 0.f);
}

void ZQBacklight::engineUpdate() {
    for (int i = steps(); i > 0; --i) updateBackLight();
}

}  // namespace ZQ::Game::Common
