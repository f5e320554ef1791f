/*
 * Cuts the image to a mask sprite just before the base class draws it.
 */
#include "ui/ZQVMaskedImage.h"

#include "engine/Class.h"
#include "engine/Painter.h"

static const auto declaration = engine::Class<ZQVMaskedImage>("ZQVMaskedImage")
                                    .base<engine::Image>()
                                    .field("m_SpriteMask", &ZQVMaskedImage::m_SpriteMask);

void ZQVMaskedImage::spriteMask(engine::SpritePtr mask) {
    m_SpriteMask = std::move(mask);
    if (m_SpriteMask) changed();
}

void ZQVMaskedImage::draw(engine::Painter& painter) {
    if (!shownSprite()) return;
    // The field can also be set directly, so it is read at each draw; a null leaves worn_ as it
    // was.
    if (m_SpriteMask) worn_ = m_SpriteMask;
    if (worn_) painter.cutOut(*worn_, transform());
    Image::draw(painter);
}
