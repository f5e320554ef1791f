#pragma once
#include <string_view>
#include <vector>

#include "engine/Glyphs.h"
#include "engine/Text.h"

namespace engine {

/// A text set in lines. The widths of characters and lines are for size 1: times `size`, they are template units.
class TextLayout {
public:
    struct Character {
        char32_t code = 0;
        const glyphs::Font* font = nullptr;
        float width = 0;
        int color = -1;  // index in `colors`; -1: the text's own colour
        SpritePtr sprite;
    };
    struct Line {
        std::size_t first = 0, end = 0;
        float width = 0;
        bool cut = false;  // whether it ends with an ellipsis
    };

    TextLayout(std::string_view text, const TextStyle& style, bool tags);
    /// Breaks the text into lines that fit into `room`, which is in template units.
    void fit(Vec2 room, Text::Overflow overflow);

    float lineHeight() const { return size * linePitch; }
    float height() const { return static_cast<float>(lines.size()) * lineHeight(); }
    float width() const;
    /// The distance from a line's lower edge up to the base line of its letters.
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
