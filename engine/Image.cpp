/*
 * Turns sprites and textures into rectangles and quads for the painter. Image::draw() first
 * settles the rectangle, then picks a way to fill it by the mode, the fill and whether the sprite
 * has borders. The helpers work out each piece twice, as a place on the screen and as a part of
 * the texture. Places count upwards from the bottom and texture coordinates downwards from the
 * top, so one of the two is flipped.
 */
#include "engine/Image.h"

#include "engine/Class.h"
#include "engine/Painter.h"
#include "engine/World.h"

namespace engine {

/// Clones copy a texture, but no template can name one.
static bool readField(TexturePtr&, std::string_view, Component&) {
    return false;
}

namespace {

const Class<Image> image = Class<Image>("engine::Image")
                               .base<Graphic>()
                               .field("sprite", &Image::sprite_)
                               .field("overrideSprite", &Image::override_)
                               .field("mode", &Image::mode)
                               .field("fill", &Image::fill)
                               .field("amount", &Image::amount_)
                               .field("keepAspect", &Image::keepAspect);
const Class<TextureRect> picture = Class<TextureRect>("engine::TextureRect")
                                       .base<Graphic>()
                                       .field("part", &TextureRect::part)
                                       .field("texture", &TextureRect::texture_);

constexpr int mostTiles = 100;  // along one side; a tile that small is a mistake

/// The part of `whole` that lies at these fractions of it. The fractions count from the lower left; `whole` and the
/// result count from there (`up`) or from the upper left.
Rect within(const Rect& whole, const Rect& uv, bool up) {
    // The lowest quarter, y 0 and height 0.25, starts at 0 when counting up, and at 1 - 0.25 =
    // 0.75 when counting down.
    const float y = up ? uv.y : 1 - uv.top();
    return {whole.x + whole.width * uv.x, whole.y + whole.height * y, whole.width * uv.width, whole.height * uv.height};
}

// Draws up to nine pieces. Each axis has four cuts, and piece i lies between cuts i and i + 1, on
// the screen as well as in the sprite.
void drawSliced(Painter& painter, const Sprite& sprite, const Rect& at, const Color& color) {
    const Slices x(sprite, 0, at.width), y(sprite, 1, at.height);
    const Rect all = sprite.uv();
    const unsigned picture = sprite.texture->handle();
    const auto part = [&](const std::array<float, 4>& x, const std::array<float, 4>& y, std::size_t i, std::size_t j) {
        return Rect{x[i], y[j], x[i + 1] - x[i], y[j + 1] - y[j]};
    };
    for (std::size_t i = 0; i < 3; ++i)
        for (std::size_t j = 0; j < 3; ++j) {
            const Rect place = part(x.place, y.place, i, j);
            // A side without a border gives a piece of no size, which is skipped.
            if (place.width > 0 && place.height > 0)
                painter.rect(picture, within(at, place, true), within(all, part(x.sprite, y.sprite, i, j), false),
                             color);
        }
}

void drawTiled(Painter& painter, const Sprite& sprite, const Rect& at, const Color& color) {
    // Tiles are enlarged if there would be too many: in a width of 1000, a sprite of 4 gets tiles
    // of 1000 / 100 + 0.01 = 10.01, which makes 100 of them. The 0.01 also keeps the step above 0
    // for a sprite without a size, or the loops would never end.
    const Vec2 tile = glm::max(sprite.size, Vec2(std::max(at.width, at.height) / mostTiles + 0.01f));
    const unsigned picture = sprite.texture->handle();
    for (float y = 0; y < at.height; y += tile.y)
        for (float x = 0; x < at.width; x += tile.x) {
            // The last tile of a row or column is cut, not squeezed. With tiles of 10 in a width
            // of 25, the third is 5 wide and shows the left half of the sprite.
            const Vec2 size = glm::min(tile, Vec2(at.width - x, at.height - y));
            painter.rect(picture, {at.x + x, at.y + y, size.x, size.y},
                         within(sprite.uv(), {0, 0, size.x / tile.x, size.y / tile.y}, false), color);
        }
}

/// Draws a sector of the rectangle, clockwise from the top. An `amount` of 1 is all of it.
void drawRadial(Painter& painter, const Sprite& sprite, const Rect& at, float amount, const Color& color) {
    const Rect all = sprite.uv();
    const unsigned picture = sprite.texture->handle();
    // Where a ray from the center leaves the unit square. `turn` is its direction: 0 up, 0.25 right.
    const auto edge = [](float turn) {
        const Vec2 ray(std::sin(turn * glm::two_pi<float>()), std::cos(turn * glm::two_pi<float>()));
        // Stretches the ray until its longer component is 0.5, which is where the square ends. A
        // turn of 0.125 points equally right and up, and so gives the corner (1, 1).
        return Vec2(0.5f) + ray * (0.5f / std::max(std::abs(ray.x), std::abs(ray.y)));
    };
    // In pieces from corner to corner: between them the edge is straight.
    const float stops[] = {0, 0.125f, 0.375f, 0.625f, 0.875f, 1};
    // An amount of 0.25 gives two pieces: from the middle of the top to the upper right corner,
    // and from there to the middle of the right side. An amount of 0 gives none.
    for (int i = 0; i < 5 && stops[i] < amount; ++i) {
        const Vec2 from = edge(stops[i]), to = edge(std::min(amount, stops[i + 1]));
        // Each piece is a triangle; its last corner is repeated because the painter takes four.
        const std::array<Vec2, 4> corners{Vec2(0.5f), from, to, to};
        std::array<Vec2, 4> places, uv;
        for (std::size_t k = 0; k < 4; ++k) {
            places[k] = Vec2(at.x, at.y) + corners[k] * Vec2(at.width, at.height);
            // The corners count from the bottom and the texture from the top, hence 1 - y.
            uv[k] = Vec2(all.x + all.width * corners[k].x, all.y + all.height * (1 - corners[k].y));
        }
        painter.quad(picture, places, uv, color);
    }
}

}  // namespace

void Image::setSprite(SpritePtr sprite) {
    if (sprite == sprite_) return;
    sprite_ = std::move(sprite);
    // sizeHint() is computed from the shown sprite, so the layout has to hear of a new one.
    if (running()) sizeHintChanged();
    changed();
}

void Image::setOverrideSprite(SpritePtr sprite) {
    if (sprite == override_) return;
    override_ = std::move(sprite);
    if (running()) sizeHintChanged();
    changed();
}

void Image::setFillAmount(float amount) {
    // Limited before the comparison, so that 1.5 changes nothing when the image is already full.
    amount = std::clamp(amount, 0.f, 1.f);
    if (amount == amount_) return;
    amount_ = amount;
    changed();
}

// Stretching leaves the borders as they are, so a sprite with borders asks only for room for both:
// 12 on the left and 8 on the right make a width of 20. Tiles ignore borders, so there the
// sprite's own size counts.
SizeHint Image::sizeHint(int axis) const {
    const SpritePtr& sprite = shownSprite();
    if (!sprite) return {};
    return {0,
            mode != Mode::Tiled && sprite->border != Vec4(0) ? sprite->border[axis] + sprite->border[axis + 2]
                                                             : sprite->size[axis],
            -1};
}

void Image::draw(Painter& painter) {
    Rect at = transform().rect();
    const SpritePtr& sprite = shownSprite();
    painter.setWhole(at);
    if (!sprite) {
        // Only the far end moves, since x and y stay: 200 wide with an amount of 0.25 leaves the
        // left 50. setWhole() has already been given the full rectangle.
        if (mode == Mode::Filled) (fill == Fill::Vertical ? at.height : at.width) *= amount_;
        painter.rect(0, at, {0, 0, 1, 1}, color());
        return;
    }
    const bool sliced = mode != Mode::Tiled && sprite->border != Vec4(0);
    // The size is checked because it is divided by. Sliced and tiled images fill the whole
    // rectangle, whatever keepAspect says.
    if (keepAspect && sprite->size.x > 0 && sprite->size.y > 0 && !sliced && mode != Mode::Tiled) {
        // The smaller scale lets the sprite fit both ways. For 50 by 50 in 200 by 100 it is min(4,
        // 2) = 2, so 100 by 100 is drawn in the middle.
        const float scale = std::min(at.width / sprite->size.x, at.height / sprite->size.y);
        const Vec2 size = sprite->size * scale, low = at.center() - size / 2.f;
        at = {low.x, low.y, size.x, size.y};
        painter.setWhole(at);
    }
    switch (mode) {
        case Mode::Simple:
            sliced ? drawSliced(painter, *sprite, at, color()) : painter.sprite(*sprite, at, color());
            break;
        case Mode::Tiled: drawTiled(painter, *sprite, at, color()); break;
        case Mode::Filled:
            if (fill == Fill::Radial) {
                drawRadial(painter, *sprite, at, amount_, color());
            } else if (sliced) {
                (fill == Fill::Vertical ? at.height : at.width) *= amount_;
                // The rectangle has been shortened rather than the sprite cut, so the border at
                // the moving end is drawn too.
                drawSliced(painter, *sprite, at, color());
            } else {
                // The same fractions cut the place and the sprite, which is therefore uncovered
                // and not squeezed. At 0.25, the left or lower quarter of both is drawn.
                const Rect shown = fill == Fill::Horizontal ? Rect{0, 0, amount_, 1} : Rect{0, 0, 1, amount_};
                painter.rect(sprite->texture->handle(), within(at, shown, true), within(sprite->uv(), shown, false),
                             color());
            }
    }
}

void TextureRect::setTexture(TexturePtr texture) {
    if (texture == texture_) return;
    texture_ = std::move(texture);
    changed();
}

// Without a texture nothing is drawn, unlike an Image without a sprite.
void TextureRect::draw(Painter& painter) {
    if (!texture_) return;
    painter.setWhole(transform().rect());
    // `part` counts from the lower left, the painter's texture coordinates from the upper left.
    painter.rect(texture_->handle(), transform().rect(), {part.x, 1 - part.top(), part.width, part.height}, color());
}

}  // namespace engine
