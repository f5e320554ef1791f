#pragma once
#include <span>
#include <vector>

#include "engine/Gpu.h"
#include "engine/Graphic.h"

namespace engine {

class Selectable;

/// A graphic as it is drawn in the current frame, with what it takes over from the objects above it.
struct Drawn {
    Graphic* graphic = nullptr;
    Rect clip;  // screen pixels; only set if `clipped`
    bool clipped = false;
    int area = -1;  // number of the innermost ClipRect around it; -1 without one
    const SoftMask* mask = nullptr;
    float alpha = 1;
    int order = 0;
    bool onCanvas = false;
    bool effects = false;  // its object has a shadow or an outline
    // The target of a press on it, for as long as the scene is the same:
    std::uint64_t contentId = 0;          // made from Object::contentId for the nearest control above; 0 without one
    const Selectable* control = nullptr;  // the control, if it is a Selectable
    const Object* pressed = nullptr;      // the object of the control
    const Object* row = nullptr;          // the nearest object, from here up, whose content id was set
    bool untouchable = false;             // whether a CanvasGroup above lets no press reach it
};
/// Every active graphic, the lowest first: by the order of the canvases, then as they stand in the tree.
const std::vector<Drawn>& drawOrder();
/// The same without measuring the clips again: they are those of the last layouts. If the order has changed since, this
/// does the same as drawOrder().
const std::vector<Drawn>& lastDrawOrder();
/// To be called when something was switched on or off, put elsewhere in the tree or faded: then the order is found
/// again. Moves on the screen don't change it.
void drawOrderChanged();

/// Graphics draw with this. Places are seen from the graphic's pivot; `uv` are fractions of a texture, counted from the
/// upper left.
class Painter {
public:
    /// Fills `at` with a part of a texture; texture 0 is plain white.
    void rect(unsigned picture, const Rect& at, const Rect& uv, const Color& color);
    void sprite(const Sprite& sprite, const Rect& at, const Color& color);
    /// Tells the rectangle that the next calls of rect() fill together. If it is turned or tilted, its edges are drawn
    /// smooth.
    void setWhole(const Rect& whole) { whole_ = whole; }
    /// Four corners in order around the quad.
    void quad(unsigned picture, std::span<const Vec2, 4> at, std::span<const Vec2, 4> uv, const Color& color);

    /// Multiplies everything that the graphic draws from now on with the alpha of a sprite, stretched over the
    /// rectangle of `place`.
    void cutOut(const Sprite& shape, const Transform& place);

    /// Like rect(), but `at` is in screen pixels, for graphics that find the pixels themselves.
    void pixels(unsigned picture, const Rect& at, const Rect& uv, const Color& color);
    const Mat4& toScreen() const { return *toScreen_; }
    /// Whether the graphic is neither turned nor tilted, so that it can be aligned to pixels.
    bool upright() const { return upright_; }

    /// Collects the quads of the whole scene.
    void paint(int width, int height);
    /// Gives what paint() has collected to the graphics card.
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
    /// Like add(), but cuts the quad at the edges and borders of the mask.
    void addCut(unsigned picture, std::span<const Vec2, 4> at, std::span<const Vec2, 4> uv, const Color& color);

    struct Effect {
        Vec2 moved{0};
        Color color;
        bool on = false;
    };
    struct Mask {
        const SoftMask* component = nullptr;
        bool own = false;  // set by cutOut(), for one graphic alone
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
    Color tint_;  // the graphic's own tint, faded by the groups above it
    Effect effect_;
    Mask mask_;
};

}  // namespace engine
