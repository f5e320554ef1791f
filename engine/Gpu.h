#pragma once
#include <array>
#include <cstdint>
#include <vector>

#include "engine/Sprite.h"

/// The graphics card, as little of it as the client needs: pictures, and lists of quads drawn from them, each
/// picture × colour, and × mask where there is one.
namespace engine::gpu {

/// A window's context must be current.
bool open();
void close();
bool ready();
/// Changes whenever the names of the pictures lose their meaning.
int generation();

/// A picture as the graphics card takes it: its colours multiplied by alpha, and after it the smaller copies. May be
/// called in any thread.
std::vector<Bitmap> mipmaps(Bitmap bitmap);
unsigned upload(const std::vector<Bitmap>& mipmaps);
/// A picture of one white colour that only has alpha, filled piece by piece.
unsigned coverage(int size);
void write(unsigned coverage, int x, int y, int width, int height, const std::uint8_t* alphas);
void drop(unsigned picture);

struct Vertex {
    Vec2 at;       // screen pixels, origin bottom left
    Vec2 picture;  // fractions, from the upper left
    std::array<std::uint8_t, 4> color;
    Vec2 mask;                              // fractions of the mask's rectangle, from the upper left
    std::array<std::uint16_t, 4> maskPart;  // where in its picture the mask is
};
/// Quads that are drawn in one go.
struct Batch {
    unsigned picture = 0, mask = 0;
    Rect clip;
    int quads = 0;
};
/// Draws a picture of the whole screen, of which only what differs from the last one costs pixels. Takes the lists and
/// leaves others.
void draw(int width, int height, std::vector<Vertex>& corners, std::vector<Batch>& runs);
/// Puts it on the window.
void show();
/// There is no graphics card: every pixel is the processor's work.
bool isSoftwareRenderer();
Bitmap readPixels();

}  // namespace engine::gpu
