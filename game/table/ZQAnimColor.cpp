/*
 * Swings an image's colour between m_color1 and m_color2 in equal steps, thirty a second.
 * initAnimcolor() works out the step once when the component awakes, so later changes to the
 * colours or the percentage need another call.
 */
#include "game/table/ZQAnimColor.h"

#include "engine/Class.h"
#include "engine/Image.h"

namespace ZQ::Game::Common {

static const auto declaration = engine::Class<ZQAnimColor>("ZQ::Game::Common::ZQAnimColor")
                                    .field("m_color1", &ZQAnimColor::m_color1)
                                    .field("m_color2", &ZQAnimColor::m_color2)
                                    .field("m_procent", &ZQAnimColor::m_procent);

void ZQAnimColor::initAnimcolor() {
    m_image = get<engine::Image>();
    // At the default of 5 percent, alpha goes from 0.4 to 1 in steps of 0.03, which makes 20 steps
    // for one way.
    m_procent = std::min(m_procent, 50);
    const float part = static_cast<float>(m_procent) / 100;
    m_step = {(m_color2.r - m_color1.r) * part, (m_color2.g - m_color1.g) * part, (m_color2.b - m_color1.b) * part,
              (m_color2.a - m_color1.a) * part};
    m_dec = true;
    // When it starts at m_color1, the first step already lies past that end, so the colour stays
    // there and the direction turns.
    if (m_image) m_image->setColor(m_step.r > 0 ? m_color2 : m_color1);
}

void ZQAnimColor::updateAnimColor() {
    if (!m_image) return;
    const engine::Color now = m_image->color();
    const float way = m_dec ? -1 : 1;
    const engine::Color next{now.r + way * m_step.r, now.g + way * m_step.g, now.b + way * m_step.b,
                             now.a + way * m_step.a};
    // Red tells when the end is reached, or alpha if red doesn't change.
    const auto channel = m_step.r != 0 ? &engine::Color::r : &engine::Color::a;
    const engine::Color& end = m_dec ? m_color1 : m_color2;
    const float step = way * m_step.*channel;
    // The comparison depends on the sign of the step, since either colour may have the larger
    // value. A step that overshoots is replaced by the exact end colour, so rounding errors don't
    // add up.
    const bool there = (step > 0 && next.*channel >= end.*channel) || (step < 0 && next.*channel <= end.*channel);
    m_image->setColor(there ? end : next);
    if (there) m_dec = !m_dec;
}

void ZQAnimColor::engineUpdate() {
    for (int i = m_steps.passed(); i > 0; --i) updateAnimColor();
}

}  // namespace ZQ::Game::Common
