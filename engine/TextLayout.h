#pragma once
#include <string_view>
#include <vector>

#include "engine/Glyphs.h"
#include "engine/Text.h"

namespace engine {

/// A text set in lines. Widths are for size 1 until the layout's own size is known.
class TextLayout {
public:
    struct Character {
        char32_t code = 0;
        const glyphs::Font* font = nullptr;
        float width = 0;
        int color = -1;  // in colors; none: the text's own
        SpritePtr sprite;
    };
    struct Line {
        std::size_t first = 0, end = 0;
        float width = 0;
        bool cut = false;  // goes on with an ellipsis
    };

    TextLayout(std::string_view text, const TextStyle& style, bool tags);
    /// Sets the lines for a room in template units.
    void fit(Vec2 room, Text::Overflow overflow);

    float lineHeight() const { return size * linePitch; }
    float height() const { return static_cast<float>(lines.size()) * lineHeight(); }
    float width() const;
    /// From a line's lower edge up to where its letters stand.
    float baseLine() const;

    std::vector<Character> characters;
    std::vector<Color> colors;
    std::vector<Line> lines;
    const glyphs::Font* font;
    float size;  // after shrinking
    static constexpr float linePitch = 1.25f;
    static constexpr char32_t ellipsis = U'…';

private:
    void read(std::string_view text, bool tags);
    bool breakLines(float room, bool splitWords);
    float widthOf(std::size_t first, std::size_t end) const;
    void cut(float room, std::size_t most);

    const TextStyle& style_;
};

}  // namespace engine
