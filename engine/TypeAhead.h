#pragma once
#include <string>
#include <string_view>

#include "engine/Clock.h"

namespace engine {

/// The beginning of what one looks for in a long list, typed while the list is open. A pause of a second begins anew.
class TypeAhead {
public:
    /// Adds what was typed in this frame; false when nothing was.
    bool grows();
    /// Whether the text begins so, in small letters or large ones, with their marks or without.
    bool begins(std::string_view text) const;

private:
    std::u32string letters_;
    Clock::Time last_{};
};

}  // namespace engine
