#pragma once
#include <string>
#include <string_view>

#include "engine/Clock.h"

namespace engine {

/// The letters that the player types while a long list is open: the beginning of the option that they look for. After a
/// pause of a second the next letter begins a new word.
class TypeAhead {
public:
    /// Adds what was typed in this frame; false when nothing was.
    bool grows();
    /// Whether a text begins with what was typed, without regard to case and to most accents.
    bool begins(std::string_view text) const;

private:
    std::u32string letters_;
    Clock::Time last_{};
};

}  // namespace engine
