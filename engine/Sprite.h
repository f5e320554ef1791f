#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Tracked.h"

namespace engine {

class Component;

/// An image in memory: red, green, blue and alpha in a byte each, lines from the top.
struct Bitmap {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;

    /// Reads a PNG or JPEG file. Returns none if it is too large or can't be read; a JPEG that is cut off may still
    /// give an image.
    /// With `side` above 0, the image is scaled down until neither side is longer than that. Its file may then have up
    /// to `mostPixels` pixels, but a PNG or a progressive JPEG at most a quarter of them, since it is unpacked whole
    /// first. Without `side`, the limit is eight million pixels.
    /// Pass a lower `mostPixels` for files from strangers: a small file may take seconds and gigabytes to read.
    static std::optional<Bitmap> decode(std::span<const std::uint8_t> file, int side = 0,
                                        std::int64_t mostPixels = 256 << 20);
    std::vector<std::uint8_t> png() const;
    std::vector<std::uint8_t> jpeg(int quality = 90) const;
    std::uint8_t* at(int x, int y) { return &pixels[(static_cast<std::size_t>(y) * width + x) * 4]; }
    Bitmap part(int x, int y, int width, int height) const;
    /// Quarter turns, clockwise.
    Bitmap turned(int quarters) const;
    Bitmap scaled(int width, int height) const;
};

/// An image that the graphics card can draw from; uploaded when it is first drawn.
class Texture : public Tracked {
public:
    explicit Texture(Bitmap bitmap);
    /// A texture whose pixels `load` reads when they are needed. They aren't kept once the graphics card has them.
    /// `load` may run in a thread of its own.
    Texture(int width, int height, std::function<Bitmap()> load);
    ~Texture() override;
    int width() const { return width_; }
    int height() const { return height_; }
    const Bitmap& bitmap() const;
    /// Begins to read the pixels, and to prepare them for the graphics card, in a thread of its own. For textures that
    /// are drawn soon.
    void prepare();
    /// The texture's name in OpenGL, after uploading it if needed; 0 without a renderer.
    unsigned handle();

private:
    void tellWhenUnread(const Bitmap& bitmap) const;

    int width_, height_;
    std::function<Bitmap()> load_;
    struct Coming;  // pixels on their way from a thread
    std::unique_ptr<Coming> coming_;
    mutable Bitmap bitmap_;
    unsigned handle_ = 0;
    int era_ = 0;
};
using TexturePtr = std::shared_ptr<Texture>;

/// A part of a texture that is drawn as one picture.
class Sprite : public Tracked {
public:
    /// These make a sprite of the whole texture, or of `part` of it, in pixels from the lower left.
    static std::shared_ptr<const Sprite> make(TexturePtr texture, Vec2 pivot = Vec2(0.5f));
    static std::shared_ptr<const Sprite> make(TexturePtr texture, Rect part, Vec2 pivot = Vec2(0.5f));

    std::string name;
    TexturePtr texture;
    Rect part;
    /// The part as fractions of the texture, counted from the upper left as the graphics card has it.
    Rect uv() const;
    /// `size` is in template units. `border` is what keeps its size when the sprite is stretched: left, bottom, right,
    /// top.
    Vec2 size{0};
    Vec4 border{0};
    Vec2 pivot{0.5f};
};
using SpritePtr = std::shared_ptr<const Sprite>;

/// Where the edges and borders of a sprite lie along an axis when it fills `size`: `place` as fractions of the size,
/// `sprite` as fractions of the sprite itself. If both borders don't fit, they shrink together.
struct Slices {
    std::array<float, 4> place{0, 0, 1, 1}, sprite{0, 0, 1, 1};
    Slices() = default;
    Slices(const Sprite& sprite, int axis, float size);
    /// The fraction of the sprite that is seen at a fraction of the place. Below 0 and above 1 both are the same.
    float inSprite(float at) const;
};

bool readField(SpritePtr& field, std::string_view text, Component& owner);

/// The sprites that the client ships and those that bundles bring.
namespace sprites {
/// Reads the table of the client's or a pack's sprites; their pictures are loaded when something is first drawn from
/// them.
void scan(std::string_view pack = {});
/// "collection/name" without regard to case; null when there is none.
SpritePtr find(std::string_view name);
std::vector<std::string> names(std::string_view collection);
std::vector<std::string> collections(std::string_view pack);
}  // namespace sprites

}  // namespace engine
