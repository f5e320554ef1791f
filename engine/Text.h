#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/Graphic.h"
#include "engine/Layout.h"

namespace engine {

/// How a kind of text looks; resources/styles.xml lists them.
struct TextStyle {
    std::string font = "regular";
    float size = 44;
    Color color;
    bool outline = false;
};
const TextStyle* textStyle(std::string_view name);

class TextLayout;

/// Written text. Understands <b>, <color=#RRGGBB> and <sprite=collection/name> unless `tags` is off, as it must be for
/// what other players wrote.
class Text : public Graphic, public Sized {
public:
    enum class Overflow { Wrap, Shrink, Cut, None };
    friend constexpr const char* names(Overflow) { return "wrap shrink cut none"; }

    const std::string& text() const { return text_; }
    void setText(std::string text);
    /// Draws this instead of the text, until setText() changes that or this is called with "". text(), measure() and
    /// the size hint still go by the text.
    void drawInstead(std::string text);
    /// Setting another style also sets its colour. setColor() may change it afterwards.
    const std::string& style() const { return style_; }
    void setStyle(std::string style);

    void draw(Painter& painter) override;
    SizeHint sizeHint(int axis) const override;

    /// characterPlaces() tells where the characters (code points) stand, seen from the pivot: the lower left of each,
    /// and then the place behind the last one. lineHeight() is the height of a line.
    std::vector<Vec2> characterPlaces() const;
    float lineHeight() const;
    /// The size that the text takes when no line may be wider than `width`; none: lines only end where the text has a
    /// line break.
    Vec2 measure(std::optional<float> width) const;

    std::string text_, style_ = "text";
    /// The key by which `localize` finds the text; empty if a template or code sets the text itself.
    std::string key;
    Align align = Align::Left;
    Overflow overflow = Overflow::Wrap;
    bool tags = true;

    /// Set by the client: returns the text of a key in the player's language.
    static std::string (*localize)(const std::string& key);

protected:
    void engineAwake() override;
    void engineResized() override;

private:
    /// The text set in lines. This is only done again if the text, its style or its room has changed.
    const TextLayout& layout() const;
    const TextLayout& layout(const std::string& text, Vec2 room, Overflow overflow) const;
    void sizeChanged();
    void takeStyleColor();

    struct Made {
        std::string text, style;
        bool tags = false;
        Vec2 room{0};
        Overflow overflow = Overflow::None;
    };
    std::string instead_;
    mutable Made made_;
    mutable std::shared_ptr<TextLayout> layout_;
    float drawnScale_ = 0;
};

/// Draws the graphic of its object once more behind it, moved by `distance`.
class Shadow : public Component {
public:
    Color color{0, 0, 0, 0.5f};
    Vec2 distance{0, -4};
};
/// Draws the graphic of its object behind it, moved by `width` to every side.
class Outline : public Component {
public:
    void setColor(const Color& color);
    Color color{0, 0, 0, 0.5f};
    float width = 3;
};

}  // namespace engine
