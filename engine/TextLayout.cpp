/*
 * Turns a string into characters of known width and sets these in lines. The constructor reads the
 * text once and settles tags, fonts and kerning; fit() then breaks it, trying several sizes if
 * need be, and each attempt builds `lines` anew. Widths are kept for size 1, so fit() divides the
 * room by the size it tries.
 */
#include "engine/TextLayout.h"

#include <limits>

#include "engine/Fields.h"
#include "engine/Utf8.h"

namespace engine {
namespace {

constexpr float endless = std::numeric_limits<float>::infinity();
constexpr float slack = 0.001f;      // rounding never breaks a line that was measured to fit
constexpr float smallest = 0.3f;     // the share of its size that a text is shrunk to at most; nobody could read less
constexpr float smallestCut = 0.6f;  // the same for a text that may be cut: it then loses its end

const glyphs::Font* boldOf(const TextStyle& style) {
    return glyphs::font(style.font == "regular" || style.font == "semibold" ? "bold" : "heavy");
}

}  // namespace

// Only a reference to `style` is kept, and fit() reads it again, so it must outlive the layout.
TextLayout::TextLayout(std::string_view text, const TextStyle& style, bool tags)
    : font(glyphs::font(style.font)), size(style.size), style_(style) {
    read(text, tags);
}

void TextLayout::read(std::string_view text, bool tags) {
    bool bold = false;
    std::vector<int> color{-1};
    characters.reserve(text.size());
    // Returns false and leaves `text` as it was if the tag is unknown or its colour or sprite
    // can't be found; the bracket is then read as an ordinary character.
    const auto takeTag = [&] {
        const std::size_t end = text.find('>');
        if (end == std::string_view::npos) return false;
        const std::string_view tag = text.substr(1, end - 1);
        constexpr std::string_view colored = "color=", sprite = "sprite=";
        if (tag == "b" || tag == "/b") {
            bold = tag == "b";
        } else if (tag.starts_with(colored)) {
            Color value;
            if (!readColor(tag.substr(colored.size()), value)) return false;
            color.push_back(static_cast<int>(colors.size()));
            colors.push_back(value);
        } else if (tag == "/color") {
            // The -1 at the bottom stays, so color.back() is valid even after a closing tag too
            // many.
            if (color.size() > 1) color.pop_back();
        } else if (tag.starts_with(sprite)) {
            SpritePtr found = sprites::find(tag.substr(sprite.size()));
            if (!found) return false;
            const float width = linePitch * found->size.x / std::max(1.f, found->size.y);
            characters.push_back({U'\xfffc', font, width, -1, std::move(found)});
        } else {
            return false;
        }
        text.remove_prefix(end + 1);
        return true;
    };
    while (!text.empty()) {
        if (tags && text[0] == '<' && takeTag()) continue;
        char32_t code = takeCharacter(text);
        if (code == '\r') continue;
        if (code == '\t') code = ' ';
        // Flags are two letters of a kind of their own. No font here has flags, so they are read.
        if (code >= 0x1f1e6 && code <= 0x1f1ff) code += U'A' - 0x1f1e6;
        const glyphs::Font* own = glyphs::fontFor(bold ? boldOf(style_) : font, code);
        // Kerning is added to the width of the character before, and only between two of the same
        // font.
        if (!characters.empty() && characters.back().font == own)
            characters.back().width += glyphs::kerning(own, characters.back().code, code);
        characters.push_back({code, own, glyphs::advance(own, code), color.back(), nullptr});
    }
}

float TextLayout::widthOf(std::size_t first, std::size_t end) const {
    while (end > first && characters[end - 1].code == ' ') --end;
    float width = 0;
    for (std::size_t i = first; i < end; ++i) width += characters[i].width;
    return width;
}

/// Returns false if a word is wider than `room` and `splitWords` is off.
bool TextLayout::breakLines(float room, bool splitWords) {
    lines.clear();
    bool fits = true;
    std::size_t first = 0, gap = 0;  // gap: behind the last place where the line may end
    float width = 0;
    const auto end = [&](std::size_t at, std::size_t next) {
        lines.push_back({first, at, widthOf(first, at)});
        first = gap = next;
    };
    for (std::size_t i = 0; i < characters.size(); ++i) {
        const Character& c = characters[i];
        if (c.code == '\n') {
            end(i, i + 1);
            width = 0;
            continue;
        }
        // Blanks may stick out, as widthOf() drops them at a line's end. With room 5 and widths of
        // 1, "aaa bbb" breaks when its second b comes: the line ends at gap 4, and the width is
        // counted again from the first b. The rest of a word may still be too wide, hence the
        // loop; `i > first` makes it end even if not one character fits.
        while (c.code != ' ' && width + c.width > room + slack && i > first) {
            if (gap > first)
                end(gap, gap);
            else if (splitWords)
                end(i, i);
            else {
                fits = false;
                break;
            }
            width = 0;
            for (std::size_t k = first; k < i; ++k) width += characters[k].width;
        }
        width += c.width;
        const char32_t next = i + 1 < characters.size() ? characters[i + 1].code : 0;
        // A hyphen before a digit may be a minus sign, so "-5" stays together.
        const bool minus = next >= '0' && next <= '9';
        if (c.code == ' ' || c.code == U'\u2003' || (c.code == '-' && !minus)) gap = i + 1;
    }
    // An empty text so gets one empty line.
    end(characters.size(), characters.size());
    return fits;
}

void TextLayout::cut(float room, std::size_t most) {
    if (lines.size() <= most) return;
    lines.resize(most);
    Line& last = lines.back();
    last.cut = true;
    const float dots = glyphs::advance(font, ellipsis);
    // As much of the text as fits before the dots, also from what would have been the next line.
    last.end = last.first;
    float width = 0;
    while (last.end < characters.size() && characters[last.end].code != '\n' &&
           width + characters[last.end].width + dots <= room + slack)
        width += characters[last.end++].width;
    while (last.end > last.first && characters[last.end - 1].code == ' ') --last.end;
    last.width = widthOf(last.first, last.end) + dots;
}

void TextLayout::fit(Vec2 room, Text::Overflow overflow) {
    size = style_.size;
    if (overflow == Text::Overflow::None) {
        breakLines(endless, false);
        return;
    }
    const bool cuts = overflow == Text::Overflow::Cut;
    // The room between the lines is not needed below the last one.
    const auto linesAt = [&](float size) { return (room.y / size + linePitch - 1 + slack) / linePitch; };
    // With size 20 and a room 45 high, linesAt() gives (2.25 + 0.25) / 1.25 = 2 lines. A text that
    // may be cut keeps this number while it shrinks, and has at least one line, which cut() relies
    // on.
    const float most = std::max(1.f, linesAt(size));
    const auto shrunk = [&](float part) {
        size = style_.size * part;
        return breakLines(room.x / size, false) && static_cast<float>(lines.size()) <= (cuts ? most : linesAt(size));
    };
    if (overflow != Text::Overflow::Wrap) {
        if (shrunk(1)) return;
        float low = cuts ? smallestCut : smallest, high = 1;
        // Halves the range between a size that fits and one that doesn't; after seven steps less
        // than 0.006 of it is left. `low` itself is untested if no middle has fitted.
        for (int i = 0; i < 7; ++i) {
            const float middle = (low + high) / 2;
            (shrunk(middle) ? low : high) = middle;
        }
        size = style_.size * low;
    }
    // The last size tried may have been too large, so the lines are set again. Words are split
    // now, since at the smallest size, or with Wrap, one may still be too wide.
    breakLines(room.x / size, true);
    if (cuts) cut(room.x / size, static_cast<std::size_t>(most));
}

float TextLayout::width() const {
    float widest = 0;
    for (const Line& line : lines) widest = std::max(widest, line.width);
    return widest * size;
}

// What the pitch leaves beyond the letters' height is shared equally above and below them.
float TextLayout::baseLine() const {
    const float below = glyphs::descent(font), above = glyphs::ascent(font);
    return size * (below + (linePitch - below - above) / 2);
}

}  // namespace engine
