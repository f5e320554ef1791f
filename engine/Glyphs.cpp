/*
 * Turns characters into textured rectangles and measures them for setting texts, with FreeType
 * doing the reading and drawing. Measuring works at size 1 and needs no renderer, while glyph()
 * draws each combination of font, character, size, shift and outline once and packs it into shared
 * coverage textures. One Store holds the fonts, the finished glyphs and the pages they lie on.
 * Fonts stay until the program ends, but glyphs and pages go together, either in tidy() or when
 * the renderer's generation changes.
 */
#include "engine/Glyphs.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include "engine/Gpu.h"
#include "engine/Log.h"
#include "engine/Resources.h"

namespace engine::glyphs {

class Font {
public:
    std::string file;  // the font's file, which FreeType reads from as long as `face` lives
    FT_Face face = nullptr;
    std::uint64_t number = 0;
    // Widths at size 1, filled by advance(). Mutable because callers only get const fonts.
    mutable std::unordered_map<char32_t, float> advances;
};

namespace {

constexpr int pageSize = 1024, mostPages = 8;
constexpr float unit = 64;  // FreeType counts in 64ths of a pixel

// A texture filled in rows from the top: `x` and `y` are the next free pixel, `height` is the
// tallest glyph of the current row.
struct Page {
    unsigned picture = 0;
    int x = 1, y = 1, height = 0;
};

struct Store {
    FT_Library library = nullptr;
    FT_Stroker stroker = nullptr;
    std::map<std::string, std::unique_ptr<Font>> fonts;
    std::unordered_map<std::uint64_t, Glyph> glyphs;
    std::vector<Page> pages;
    // The gpu generation in which the pages' texture names are valid.
    int generation = 0;
};
Store& store() {
    static auto* store = [] {
        auto* made = new Store;
        FT_Init_FreeType(&made->library);
        FT_Stroker_New(made->library, &made->stroker);
        return made;
    }();
    return *store;
}

/// Finds room for a glyph, with a free pixel around it.
Page& roomFor(int width, int height, int& x, int& y) {
    auto& pages = store().pages;
    for (int attempt = 0;; ++attempt) {
        if (!pages.empty()) {
            Page& page = pages.back();
            // Starts a new row when the glyph would pass the right edge: at x = 1000 a width of 30
            // needs 1031 pixels. With y = 1 and a row 20 high, the next row starts at 22.
            if (page.x + width + 1 > pageSize) {
                page.x = 1;
                page.y += page.height + 1;
                page.height = 0;
            }
            // Only the last page is tried. A page just added is taken without a check, which ends
            // the loop, so callers must pass sizes that fit an empty page.
            if (page.y + height + 1 <= pageSize || attempt > 0) {
                x = page.x;
                y = page.y;
                page.x += width + 1;
                page.height = std::max(page.height, height);
                return page;
            }
        }
        pages.push_back({gpu::coverage(pageSize)});
    }
}

Glyph draw(const Font& font, char32_t code, float pixels, int quarter, float outline) {
    Glyph glyph;
    if (isUnseen(code)) return glyph;
    // At 72 dots per inch a point is a pixel, so 13.5 pixels become 864 units.
    FT_Set_Char_Size(font.face, 0, std::lround(pixels * unit), 72, 72);
    FT_Glyph shape = nullptr;
    // Light hinting puts base line and x-height on whole pixels and leaves widths alone.
    if (FT_Load_Char(font.face, code, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) ||
        FT_Get_Glyph(font.face->glyph, &shape))
        return glyph;
    if (outline > 0) {
        FT_Stroker_Set(store().stroker, std::lround(outline * unit), FT_STROKER_LINECAP_ROUND,
                       FT_STROKER_LINEJOIN_ROUND, 0);
        // Keeps only the outer border, whose filled shape is the grown glyph, and frees the shape
        // it replaces.
        FT_Glyph_StrokeBorder(&shape, store().stroker, false, true);
    }
    // In 64ths of a pixel: a `quarter` of 3 shifts by 48, which is 0.75 pixels.
    FT_Vector shift{quarter * 16, 0};
    // On success `shape` becomes the bitmap and the outline is freed; on failure it stays the
    // outline. Either way one FT_Done_Glyph at the end is enough.
    if (!FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, &shift, true)) {
        const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(shape);
        const int width = static_cast<int>(drawn->bitmap.width), height = static_cast<int>(drawn->bitmap.rows);
        if (width > 0 && height > 0 && width < pageSize - 2 && height < pageSize - 2) {
            std::vector<std::uint8_t> alphas;
            for (int row = 0; row < height; ++row) {
                // Rows can lie further apart than their width, but gpu::write expects them without
                // gaps.
                const auto* line = drawn->bitmap.buffer + std::ptrdiff_t{row} * drawn->bitmap.pitch;
                alphas.insert(alphas.end(), line, line + width);
            }
            int x = 0, y = 0;
            glyph.picture = roomFor(width, height, x, y).picture;
            gpu::write(glyph.picture, x, y, width, height, alphas.data());
            const auto part = [](int pixel) { return static_cast<float>(pixel) / pageSize; };
            glyph.uv = {part(x), part(y), part(width), part(height)};
            // Heights count upwards from the base line: with `top` 10 and 13 rows, the rectangle
            // starts at -3.
            glyph.at = {static_cast<float>(drawn->left), static_cast<float>(drawn->top - height),
                        static_cast<float>(width), static_cast<float>(height)};
        }
    }
    FT_Done_Glyph(shape);
    return glyph;
}

void forget(Store& s) {
    // After a change of generation the old names are void and may already belong to new textures,
    // so they must not be dropped.
    if (s.generation == gpu::generation())
        for (const Page& page : s.pages) gpu::drop(page.picture);
    s.pages.clear();
    s.glyphs.clear();
    s.generation = gpu::generation();
}

}  // namespace

bool isUnseen(char32_t code) {
    return (code >= 0x200b && code <= 0x200f) || code == 0x20e3 || (code >= 0xfe00 && code <= 0xfe0f) ||
           (code >= 0x1f3fb && code <= 0x1f3ff) || (code >= 0xe0000 && code <= 0xe0fff);
}

const Font* font(const std::string& name) {
    Store& s = store();
    const auto found = s.fonts.find(name);
    if (found != s.fonts.end()) return found->second.get();
    auto font = std::make_unique<Font>();
    // Unique because fonts are never removed, and missing ones take up a number too. It must stay
    // below 256 to fit the key in glyph().
    font->number = s.fonts.size();
    if (auto file = resources::read("fonts/" + name)) {
        font->file = std::move(*file);
        if (FT_New_Memory_Face(s.library, reinterpret_cast<const FT_Byte*>(font->file.data()),
                               static_cast<FT_Long>(font->file.size()), 0, &font->face))
            font->face = nullptr;
    }
    if (!font->face) {
        logError("there is no font '{}'", name);
        font = nullptr;
    }
    // A missing font is stored as null, so it is looked for and logged only once.
    return (s.fonts[name] = std::move(font)).get();
}

const Font* fontFor(const Font* font, char32_t code) {
    // Control and unseen characters stay with the given font, so they cause no search through the
    // spare fonts.
    if (!font || code < 0x20 || isUnseen(code) || FT_Get_Char_Index(font->face, code)) return font;
    for (const char* name : {"symbols", "eastern", "emoji", "newest"}) {
        const Font* spare = glyphs::font(name);
        if (spare && FT_Get_Char_Index(spare->face, code)) return spare;
    }
    return font;
}

float advance(const Font* font, char32_t code) {
    if (!font || code < 0x20 || isUnseen(code)) return 0;
    const auto [entry, fresh] = font->advances.try_emplace(code, 0.f);
    // Unscaled metrics are in font units, so the result doesn't depend on the size that draw() set
    // last. A character that can't be loaded keeps the width 0.
    if (fresh && !FT_Load_Char(font->face, code, FT_LOAD_NO_SCALE))
        entry->second = static_cast<float>(font->face->glyph->metrics.horiAdvance) / font->face->units_per_EM;
    return entry->second;
}

float kerning(const Font* font, char32_t left, char32_t right) {
    if (!font || !FT_HAS_KERNING(font->face)) return 0;
    FT_Vector by{0, 0};
    FT_Get_Kerning(font->face, FT_Get_Char_Index(font->face, left), FT_Get_Char_Index(font->face, right),
                   FT_KERNING_UNSCALED, &by);
    return static_cast<float>(by.x) / font->face->units_per_EM;
}

float ascent(const Font* font) {
    return font ? static_cast<float>(font->face->ascender) / font->face->units_per_EM : 1;
}
float descent(const Font* font) {
    // FreeType counts the descender upwards, so it is usually negative; the result is the depth
    // below the base line as a positive number.
    return font ? -static_cast<float>(font->face->descender) / font->face->units_per_EM : 0.25f;
}

// The font must not be null. The reference holds until the glyphs are forgotten; adding others
// doesn't move it.
const Glyph& glyph(const Font* font, char32_t code, float pixels, int quarter, float outline) {
    Store& s = store();
    if (s.generation != gpu::generation()) forget(s);
    // Sizes are told apart in 16ths of a pixel and outlines in eighths: 12 and 12.02 both give 192
    // and share the glyph drawn first.
    const auto size = static_cast<std::uint64_t>(std::lround(pixels * 16)) & 0xffff;
    const auto grown = static_cast<std::uint64_t>(std::lround(outline * 8)) & 0xff;
    // From the top: 8 bits of font, 24 of character, 16 of size, 8 of outline, 8 of shift.
    // `quarter` isn't masked, so a negative or larger value would spill into the other fields.
    const std::uint64_t key =
        font->number << 56 | std::uint64_t{code} << 32 | size << 16 | grown << 8 | static_cast<std::uint64_t>(quarter);
    const auto [entry, fresh] = s.glyphs.try_emplace(key);
    // Glyphs without pixels, such as a space, are kept as well and not drawn again.
    if (fresh) entry->second = draw(*font, code, pixels, quarter, outline);
    return entry->second;
}

void tidy() {
    // Drops everything once a ninth page exists. Texture names and references taken from glyph()
    // before this call must not be used after it.
    if (store().pages.size() > mostPages) forget(store());
}

}  // namespace engine::glyphs
