#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/Graphic.h"

namespace engine {
class Text;
}

/// Draws a text that a player wrote, with animated pictures for its smileys. The Text on the same object leaves a gap
/// for each picture. Nothing else in the text is taken for markup.
class ZQVSmileText : public engine::Graphic {
public:
    /// The smileys as players write them, three characters each.
    static const std::vector<std::string>& signs();
    /// Like utf16::first(), but a smiley that the cut would split is left out.
    static std::string first(const std::string& text, std::size_t count);

    /// Shows the text. Returns the place in it where each shown character begins, and last its length.
    std::vector<int> setText(const std::string& text);
    const std::string& text() const { return m_text; }
    void draw(engine::Painter& painter) override;

    engine::WeakRef<engine::Text> m_textField;
    /// The text as it was written.
    std::string m_text;
    /// Whether the pictures stand still, as they do while the text is being written.
    bool m_still = false;

protected:
    void engineUpdate() override;

private:
    struct Smile {
        std::size_t place;  // index of the character
        std::size_t sign;
        int picture;
    };
    std::vector<Smile> smiles_;
    double time_ = 0;
};
