#pragma once
#include <cstdint>
#include <string>

#include "engine/Geometry.h"

/// The fonts of the resources: the widths of their characters for setting texts, and their glyphs, drawn into a few
/// shared textures.
namespace engine::glyphs {

class Font;
/// Null when there is no such font.
const Font* font(const std::string& name);
/// The font to draw a character with: this one if it has the character, else the first spare font that does; this one
/// if none does.
const Font* fontFor(const Font* font, char32_t code);
/// Whether a character shows nothing itself and only changes how another one looks: joiners, variation selectors, skin
/// tones, the frame of a key, tags.
bool isUnseen(char32_t code);

// For a font of size 1:
float advance(const Font* font, char32_t code);
float kerning(const Font* font, char32_t left, char32_t right);
float ascent(const Font* font);
float descent(const Font* font);

struct Glyph {
    unsigned picture = 0;
    Rect at;  // pixels, relative to the pen on the base line
    Rect uv;
};
/// Returns a glyph, drawn for a font that is exactly `pixels` high, `quarter` quarters of a pixel to the right, and
/// grown by `outline` pixels on every side. Needs a renderer.
const Glyph& glyph(const Font* font, char32_t code, float pixels, int quarter = 0, float outline = 0);
/// Called before each frame is painted: forgets all glyphs if they fill too many textures.
void tidy();

}  // namespace engine::glyphs
