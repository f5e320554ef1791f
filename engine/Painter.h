#pragma once
#include <span>
#include <vector>

#include "engine/Gpu.h"
#include "engine/Graphic.h"

namespace engine {

class Selectable;

/// A graphic of the scene as it stands in the picture.
struct Drawn {
    Graphic* graphic = nullptr;
    Rect clip;  // screen pixels, when it is clipped
    bool clipped = false;
    int area = -1;  // of the clips, the innermost one's
    const SoftMask* mask = nullptr;
    float alpha = 1;
    int order = 0;
    bool onCanvas = false;
    bool effects = false;  // its object has a shadow or an outline
    // What a press on it reaches, for as long as the scene is the same.
    std::uint64_t contentId = 0;          // Object::contentId of the nearest control above; 0 without one
    const Selectable* control = nullptr;  // when it is one of the kit's
    const Object* pressed = nullptr;      // the object that has it
    const Object* row = nullptr;          // the nearest above that says what it means
    bool untouchable = false;             // a group above lets no press reach it
};
/// Every active graphic, the lowest first: by the order of the canvases, then as they stand in the tree.
const std::vector<Drawn>& drawOrder();
/// The same, as it was when the last layouts were done.
const std::vector<Drawn>& lastDrawOrder();
/// Something was switched, put elsewhere in the tree or faded: the order is found anew. Who only moved keeps his place.
void drawOrderChanged();

/// What graphics draw with. Places are seen from the graphic's pivot; fractions of a picture count from the upper left.
class Painter {
public:
    /// Fills `at` with a part of a picture; 0 is plain white.
    void rect(unsigned picture, const Rect& at, const Rect& uv, const Color& color);
    void sprite(const Sprite& sprite, const Rect& at, const Color& color);
    /// Says what the next rects fill together: its edges are drawn smooth when they don't run along the pixels.
    void setWhole(const Rect& whole) { whole_ = whole; }
    /// Four corners in order around the quad.
    void quad(unsigned picture, std::span<const Vec2, 4> at, std::span<const Vec2, 4> uv, const Color& color);

    /// What the graphic still draws shows through the alpha of a sprite stretched over its own rectangle.
    void cutOut(const Sprite& shape, const Transform& place);

    /// The same in screen pixels, for who finds the pixels himself.
    void pixels(unsigned picture, const Rect& at, const Rect& uv, const Color& color);
    const Mat4& toScreen() const { return *toScreen_; }
    /// Neither turned nor tilted: pixels can be met exactly.
    bool upright() const { return upright_; }

    /// The whole scene.
    void paint(int width, int height);
    /// Gives what was painted to the graphics card.
    void draw(int width, int height) { gpu::draw(width, height, vertices_, batches_); }
    const std::vector<gpu::Vertex>& corners() const { return vertices_; }
    const std::vector<gpu::Batch>& runs() const { return batches_; }

private:
    void begin(const Drawn& drawn);
    void drawWithEffects(Graphic& graphic);
    void add(unsigned picture, std::span<const Vec2, 4> at, std::span<const Vec2, 4> uv, Color color,
             bool fading = false);
    void smoothEdges(unsigned picture, const Rect& at, const Rect& uv, const Color& color);
    void wear(const SoftMask* mask);
    /// Cut at the edges and borders of the mask.
    void addCut(unsigned picture, std::span<const Vec2, 4> at, std::span<const Vec2, 4> uv, const Color& color);

    struct Effect {
        Vec2 moved{0};
        Color color;
        bool on = false;
    };
    struct Mask {
        const SoftMask* component = nullptr;
        bool own = false;  // worn by one graphic alone
        unsigned picture = 0;
        Mat4 toFractions{1};
        std::array<std::uint16_t, 4> part{};
        bool sliced = false;
        Slices slices[2];

        Vec2 fractionsAt(Vec2 screen) const { return Vec2(toFractions * Vec4(screen, 0, 1)); }
    };

    std::vector<gpu::Vertex> vertices_;
    std::vector<gpu::Batch> batches_;
    const Mat4* toScreen_ = nullptr;
    bool upright_ = true;
    Vec2 stretch_{1}, shift_{0};  // moves upright edges onto whole pixels
    Rect clip_, whole_;
    Color tint_;  // the graphic's own, faded with the groups above it
    Effect effect_;
    Mask mask_;
};

}  // namespace engine
