/*
 * Sets a string in lines of glyphs and draws them, and works out the size hint that goes with
 * them. Measuring, placing characters and drawing all go through layout(), which keeps a single
 * TextLayout and redoes only the part whose input has changed. The setters store a value, then
 * report a new size hint or a visible change. Styles are read once, at the first lookup, and an
 * unknown style name falls back to a plain one.
 */
#include "engine/Text.h"

#include <pugixml.hpp>

#include "engine/Class.h"
#include "engine/Log.h"
#include "engine/Painter.h"
#include "engine/Resources.h"
#include "engine/TextLayout.h"
#include "engine/World.h"

namespace engine {
namespace {

// Binds text_ and style_ themselves, not setText() and setStyle(), so the style's colour isn't
// taken here; engineAwake() does that later.
const Class<Text> text = Class<Text>("engine::Text")
                             .base<Graphic>()
                             .field("text", &Text::text_)
                             .field("style", &Text::style_)
                             .field("key", &Text::key)
                             .field("align", &Text::align)
                             .field("overflow", &Text::overflow)
                             .field("tags", &Text::tags);
const Class<Shadow> shadow =
    Class<Shadow>("engine::Shadow").field("color", &Shadow::color).field("distance", &Shadow::distance);
const Class<Outline> outline =
    Class<Outline>("engine::Outline").field("color", &Outline::color).field("width", &Outline::width);

const Color outlineColor{0.02f, 0.05f, 0.05f, 0.85f};
constexpr float outlineWidth = 0.07f;  // of the size
constexpr float largestGlyph = 300;    // pixels; drawn larger by stretching

// A missing resource gives an empty list, and attributes that a style lacks keep the defaults of
// TextStyle. If two styles share a name, the later one wins.
std::map<std::string, TextStyle, std::less<>> readStyles() {
    std::map<std::string, TextStyle, std::less<>> styles;
    pugi::xml_document file;
    const std::string source = resources::read("styles").value_or("<styles/>");
    if (const auto read = file.load_string(source.c_str()); !read) logError("styles.xml: {}", read.description());
    for (const pugi::xml_node node : file.document_element().children("style")) {
        TextStyle style;
        style.font = node.attribute("font").as_string(style.font.c_str());
        style.size = std::max(1.f, node.attribute("size").as_float(style.size));
        style.outline = node.attribute("outline").as_bool();
        if (const auto color = node.attribute("color"); color && !readColor(color.value(), style.color))
            logError("styles.xml: the colour '{}' is none", color.value());
        styles[node.attribute("name").as_string()] = style;
    }
    return styles;
}

const TextStyle& styleOrPlain(const std::string& name) {
    static const TextStyle plain;
    const TextStyle* style = textStyle(name);
    return style ? *style : plain;
}

}  // namespace

// The map is never changed or freed after the first call, so the returned pointers stay valid
// until the program ends.
const TextStyle* textStyle(std::string_view name) {
    static const auto* styles = new auto(readStyles());
    const auto found = styles->find(name);
    return found == styles->end() ? nullptr : &found->second;
}

std::string (*Text::localize)(const std::string& key) = nullptr;

void Text::engineAwake() {
    if (!key.empty() && localize) {
        // Assigned directly because setText() would clear the key.
        text_ = localize(key);
        if (text_.empty()) logError("there is no text '{}', which '{}' shows", key, object().name());
    }
    // A colour equal to the default counts as not set, so the style's colour replaces it.
    if (color() == Color()) takeStyleColor();
}

void Text::takeStyleColor() {
    setColor(styleOrPlain(style_).color);
}

void Text::engineResized() {
    // Only wrapped text has a height that depends on its width; the other hints are measured
    // without a width.
    if (overflow == Overflow::Wrap) sizeChanged();
}

void Text::sizeChanged() {
    if (running()) sizeHintChanged();
}

void Text::setText(std::string text) {
    key.clear();  // else the key's text would come back when the object is first active, and in clones
    // An equal text also leaves what drawInstead() shows.
    if (text == text_) return;
    text_ = std::move(text);
    instead_.clear();
    sizeChanged();
    changed();
}

void Text::drawInstead(std::string text) {
    if (text == instead_) return;
    instead_ = std::move(text);
    changed();
}

void Text::setStyle(std::string style) {
    if (style == style_) return;
    style_ = std::move(style);
    takeStyleColor();
    sizeChanged();
    changed();
}

const TextLayout& Text::layout() const {
    return layout(text_, transform().size(), overflow);
}

// Another text, style or tags setting needs a new TextLayout; another room or overflow only a new
// fit(). If the height was measured in a room of 300 by 0 and the text is then drawn in 300 by 80,
// just the fit is repeated. All callers share the one object, so a returned reference shows other
// lines, or dangles, after a later call with other arguments.
const TextLayout& Text::layout(const std::string& text, Vec2 room, Overflow overflow) const {
    const bool sameText = layout_ && made_.text == text && made_.style == style_ && made_.tags == tags;
    if (!sameText) layout_ = std::make_shared<TextLayout>(text, styleOrPlain(style_), tags);
    if (!sameText || made_.room != room || made_.overflow != overflow) {
        layout_->fit(room, overflow);
        made_ = {text, style_, tags, room, overflow};
    }
    return *layout_;
}

Vec2 Text::measure(std::optional<float> width) const {
    const TextLayout& set = width ? layout(text_, {*width, 0}, Overflow::Wrap) : layout(text_, Vec2(0), Overflow::None);
    return {set.width(), set.height()};
}

SizeHint Text::sizeHint(int axis) const {
    if (axis == 0) return {0, measure({}).x, -1};
    return {0, measure(overflow == Overflow::Wrap ? std::optional(transform().width()) : std::nullopt).y, -1};
}

float Text::lineHeight() const {
    return layout().lineHeight();
}

namespace {

/// The lower left of a line, seen from the pivot.
Vec2 lineStart(const TextLayout& set, const Rect& room, Align align, std::size_t line) {
    const Vec2 at = alignment(align);
    const float bottom = room.y + (room.height - set.height()) * at.y;
    return {room.x + (room.width - set.lines[line].width * set.size) * at.x,
            bottom + static_cast<float>(set.lines.size() - 1 - line) * set.lineHeight()};
}

}  // namespace

std::vector<Vec2> Text::characterPlaces() const {
    const TextLayout& set = layout();
    std::vector<Vec2> places;
    places.reserve(set.characters.size() + 1);
    for (std::size_t i = 0; i < set.lines.size(); ++i) {
        Vec2 at = lineStart(set, transform().rect(), align, i);
        // A blank or line break between two lines belongs to the upper one.
        const std::size_t end = i + 1 < set.lines.size() ? set.lines[i + 1].first : set.characters.size();
        for (std::size_t k = set.lines[i].first; k < end; ++k) {
            places.push_back(at);
            // What lies behind the line's end takes no width. In "ab\ncd" the line break stands
            // right behind the b, and with the place after the d there are 6 places for 5
            // characters.
            at.x += k < set.lines[i].end ? set.characters[k].width * set.size : 0;
        }
        if (i + 1 == set.lines.size()) places.push_back(at);
    }
    return places;
}

void Text::draw(Painter& painter) {
    if (text_.empty() || (overflow == Overflow::Shrink && transform().width() <= 0)) return;
    const TextLayout& set = layout(instead_.empty() ? text_ : instead_, transform().size(), overflow);
    const Mat4& m = painter.toScreen();
    const float scale = glm::length(Vec2(m[0]));
    // Glyphs are aligned to the pixels once the text keeps its scale. While that changes, a few sizes of glyphs serve
    // all steps.
    const bool still = std::exchange(drawnScale_, scale) == scale;
    // Asks for another frame, in which the scale may prove steady; otherwise the text could stay
    // in the coarse size chosen below.
    if (!still) world().visibleChanged();
    float pixels = set.size * scale;
    // Rounds up to a quarter of a power of two, so neighbouring sizes differ by about 19 percent:
    // 50 pixels become 2^5.75, about 53.8. The lower bound of 1 keeps the logarithm from zero.
    if (!still) pixels = std::exp2(std::ceil(std::log2(std::max(pixels, 1.f)) * 4) / 4);
    const bool exact = still && painter.upright() && m[0][0] > 0 && m[1][1] > 0 && pixels <= largestGlyph;
    // Must come after `exact` is decided, or text above the largest glyph size would pass as
    // exact.
    pixels = std::clamp(pixels, 1.f, largestGlyph);
    const float perPixel = set.size / pixels;

    const auto put = [&](const glyphs::Font* font, char32_t code, Vec2 pen, const Color& color, float grown) {
        if (!font) return;
        if (exact) {
            const Vec2 at = Vec2(m[0]) * pen.x + Vec2(m[1]) * pen.y + Vec2(m[3]);
            // Splits x into a whole pixel and 0 to 3 quarters, by which the glyph itself is
            // shifted. 10.6 gives 42 quarters, so pixel 10 and shift 2. Rounding down, not towards
            // zero, keeps the shift positive left of the edge: -0.3 gives pixel -1 and shift 3.
            const int quarters = static_cast<int>(std::floor(at.x * 4 + 0.5f));
            const int whole = static_cast<int>(std::floor(static_cast<float>(quarters) / 4));
            const auto& glyph = glyphs::glyph(font, code, pixels, quarters - whole * 4, grown);
            if (glyph.picture)
                painter.pixels(glyph.picture,
                               {glyph.at.x + static_cast<float>(whole), glyph.at.y + std::round(at.y), glyph.at.width,
                                glyph.at.height},
                               glyph.uv, color);
            return;
        }
        // Here the painter's matrix places the glyph, so its pixels are turned back into units of
        // the text: at size 44 and 88 pixels, each counts 0.5.
        const auto& glyph = glyphs::glyph(font, code, pixels, 0, grown);
        if (glyph.picture)
            painter.rect(glyph.picture,
                         {pen.x + glyph.at.x * perPixel, pen.y + glyph.at.y * perPixel, glyph.at.width * perPixel,
                          glyph.at.height * perPixel},
                         glyph.uv, color);
    };
    const auto pass = [&](float grown) {
        for (std::size_t i = 0; i < set.lines.size(); ++i) {
            const TextLayout::Line& line = set.lines[i];
            const Vec2 start = lineStart(set, transform().rect(), align, i);
            Vec2 pen = start + Vec2(0, set.baseLine());
            for (std::size_t k = line.first; k < line.end; ++k) {
                const TextLayout::Character& c = set.characters[k];
                Color own = c.color < 0 ? color() : set.colors[static_cast<std::size_t>(c.color)];
                // A colour from a tag still fades with the whole text.
                if (c.color >= 0) own.a *= color().a;
                if (grown > 0) own = {outlineColor.r, outlineColor.g, outlineColor.b, outlineColor.a * own.a};
                if (c.sprite) {
                    // Sprites get no outline, but the pen moves past them in both passes, so that
                    // outline and glyphs stay aligned.
                    if (grown == 0)
                        painter.sprite(*c.sprite, {pen.x, start.y, c.width * set.size, set.lineHeight()},
                                       {1, 1, 1, own.a});
                } else if (c.code > ' ') {
                    put(c.font, c.code, pen, own, grown);
                }
                pen.x += c.width * set.size;
            }
            const Color last = grown > 0 ? outlineColor : color();
            if (line.cut) put(set.font, TextLayout::ellipsis, pen, last, grown);
        }
    };
    // The outlines of all glyphs come first, so none covers a neighbouring glyph. At 44 pixels
    // they grow by about 3.1; at 10 the product is 0.7 and the minimum of 1 applies.
    if (styleOrPlain(style_).outline) pass(std::max(1.f, pixels * outlineWidth));
    pass(0);
}

void Outline::setColor(const Color& color) {
    if (this->color != color && running()) world().visibleChanged();
    this->color = color;
}

}  // namespace engine
