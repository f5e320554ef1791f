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

/// Pixels in memory: red, green, blue, alpha, rows from the top. Read from PNG or JPEG; a bad file is none.
struct Bitmap {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;

    /// A picture beyond eight million pixels is none either, unless it may be made smaller: with `side` above 0 no side
    /// of it is longer, whatever its file has. A small file may take seconds and gigabytes to read: those of strangers
    /// get a `mostPixels`, and a quarter of it where all is unpacked first, as of PNG and progressive JPEG.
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

/// A picture the graphics card can draw from; uploaded when it is first drawn.
class Texture : public Tracked {
public:
    explicit Texture(Bitmap bitmap);
    /// One whose pixels are read when they are needed, and not kept once the graphics card has them. `load` may run in
    /// a thread of its own.
    Texture(int width, int height, std::function<Bitmap()> load);
    ~Texture() override;
    int width() const { return width_; }
    int height() const { return height_; }
    const Bitmap& bitmap() const;
    /// Begins to read the pixels, and to make of them what the graphics card takes, beside everything else; for what is
    /// drawn soon.
    void prepare();
    /// The graphics library's name of it; 0 without a renderer.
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
    /// Over the whole texture, or over `part` of it in pixels from the lower left.
    static std::shared_ptr<const Sprite> make(TexturePtr texture, Vec2 pivot = Vec2(0.5f));
    static std::shared_ptr<const Sprite> make(TexturePtr texture, Rect part, Vec2 pivot = Vec2(0.5f));

    std::string name;
    TexturePtr texture;
    Rect part;
    /// The part as fractions of the texture, counted from the upper left as the graphics card has it.
    Rect uv() const;
    /// Its size in template units, and the parts that slicing keeps: left, bottom, right, top.
    Vec2 size{0};
    Vec4 border{0};
    Vec2 pivot{0.5f};
};
using SpritePtr = std::shared_ptr<const Sprite>;

/// Where the edges and borders of a sprite lie along an axis when it fills `size`: by fractions of the size, and of the
/// sprite itself. Where both borders don't fit, they shrink together.
struct Slices {
    std::array<float, 4> place{0, 0, 1, 1}, sprite{0, 0, 1, 1};
    Slices() = default;
    Slices(const Sprite& sprite, int axis, float size);
    /// Which fraction of the sprite is seen at this fraction of the place; beyond its edges it goes on.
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
