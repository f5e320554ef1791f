/*
 * Polls the parent's height on each update and resize, and calls the layout element's setter only
 * when the height differs; the minimum width stays as it is.
 */
#include "ui/ZQVParrentSizeFitter.h"

#include "engine/Class.h"
#include "engine/Layout.h"

static const auto declaration = engine::Class<ZQVParrentSizeFitter>("ZQVParrentSizeFitter").base<ZQVObject>();

void ZQVParrentSizeFitter::onFrame() {
    if (!m_layoutElement) m_layoutElement = get<engine::LayoutElement>();
    const engine::Object* parent = object().parent();
    if (!m_layoutElement || !parent) return;
    const engine::Vec2 min(m_layoutElement->min.x, parent->transform().height());
    if (min != m_layoutElement->min) m_layoutElement->setMin(min);
}
