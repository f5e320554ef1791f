#pragma once
#include "engine/Image.h"

/// An image cut to the shape of another sprite, whose borders keep their size.
class ZQVMaskedImage : public engine::Image {
public:
    const engine::SpritePtr& spriteMask() const { return m_SpriteMask; }
    /// Null keeps the last shape.
    void spriteMask(engine::SpritePtr mask);
    void draw(engine::Painter& painter) override;

    engine::SpritePtr m_SpriteMask;

private:
    engine::SpritePtr worn_;
};
