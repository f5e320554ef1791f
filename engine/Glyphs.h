#pragma once
#include <cstdint>
#include <string>

#include "engine/Geometry.h"

/// The fonts of the resources: widths for whoever sets a text, and glyphs as small pictures in a few shared ones.
namespace engine::glyphs {

class Font;
/// Null when there is no such font.
const Font* font(const std::string& name);
/// The font that has a character: this one, or one of the spare ones.
const Font* fontFor(const Font* font, char32_t code);
/// Joiners, variation selectors, skin tones, the frame of a key, tags: they only say how another character looks.
bool isUnseen(char32_t code);

// All for size 1.
float advance(const Font* font, char32_t code);
float kerning(const Font* font, char32_t left, char32_t right);
float ascent(const Font* font);
float descent(const Font* font);

struct Glyph {
    unsigned picture = 0;
    Rect at;  // pixels, seen from the pen on the base line
    Rect uv;
};
/// Drawn for exactly this height of the font in pixels, `quarter` quarters of a pixel to the right, and grown by
/// `outline` pixels on every side. Needs a renderer.
const Glyph& glyph(const Font* font, char32_t code, float pixels, int quarter = 0, float outline = 0);
/// Before a picture is drawn: begins anew when too much has gathered.
void tidy();

}  // namespace engine::glyphs
