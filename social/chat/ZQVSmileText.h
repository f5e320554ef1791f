#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/Graphic.h"

namespace engine {
class Text;
}

/// Shows a text that somebody wrote, with moving pictures for its smileys. The
/// text beside it on the same object has a gap for each, and this draws them
/// there: what players write is never read for anything else.
class ZQVSmileText : public engine::Graphic {
public:
    /// As they are written, three characters each.
    static const std::vector<std::string>& signs();

    void setText(std::string text);
    const std::string& text() const { return m_text; }
    void draw(engine::Painter& painter) override;

    engine::WeakRef<engine::Text> m_textField;
    /// As it was written.
    std::string m_text;

protected:
    void engineUpdate() override;

private:
    struct Smile {
        std::size_t place;  // which character
        std::size_t sign;
        int picture;
    };
    std::vector<Smile> smiles_;
    double time_ = 0;
};
