#pragma once
#include <array>
#include <cstdint>
#include <vector>

#include "engine/Sprite.h"

/// OpenGL, as little of it as the client needs: textures, and lists of quads drawn with them. Each pixel is texture ×
/// colour, and × the mask's alpha where there is one. A `picture` is the name of a texture.
namespace engine::gpu {

/// open() needs a current OpenGL context, and returns false if it can't draw with it. ready() is true from open() to
/// close().
bool open();
void close();
bool ready();
/// Changes whenever the names of all textures become invalid.
int generation();

/// Prepares an image for upload(): its colours multiplied by alpha, followed by smaller copies of it. May be called in
/// any thread.
std::vector<Bitmap> mipmaps(Bitmap bitmap);
/// Makes a texture of them and returns its name.
unsigned upload(const std::vector<Bitmap>& mipmaps);
/// Makes a square white texture that only has alpha, at first 0 everywhere. write() fills a part of it.
unsigned coverage(int size);
void write(unsigned coverage, int x, int y, int width, int height, const std::uint8_t* alphas);
/// Deletes a texture.
void drop(unsigned picture);

struct Vertex {
    Vec2 at;       // screen pixels, origin bottom left
    Vec2 picture;  // in the texture, as fractions from the upper left
    std::array<std::uint8_t, 4> color;
    Vec2 mask;  // in the mask's rectangle, as fractions from the upper left
    // the mask's part of its texture: x, y, width and height, 65535 for the whole
    std::array<std::uint16_t, 4> maskPart;
};
/// Quads that are drawn with one call.
struct Batch {
    unsigned picture = 0, mask = 0;
    Rect clip;
    int quads = 0;
};
/// Draws a frame of the whole screen; only where it differs from the last one are pixels drawn again. Swaps both lists
/// with those of an earlier frame.
void draw(int width, int height, std::vector<Vertex>& corners, std::vector<Batch>& runs);
/// Copies the frame to the window.
void show();
/// Whether there is no graphics card, so that the processor draws every pixel.
bool isSoftwareRenderer();
/// The frame that draw() has drawn last.
Bitmap readPixels();

}  // namespace engine::gpu
