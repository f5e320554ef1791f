#pragma once
#include "engine/World.h"

namespace ZQ::Game::Common {

/// Counts thirtieths of a second, for what changes by steps.
class Thirtieths {
public:
    /// How many more have passed by this frame.
    int passed() {
        rest_ += engine::world().gameDelta() * 30;
        const int whole = static_cast<int>(rest_ + 0.001f);
        rest_ -= static_cast<float>(whole);
        return whole;
    }

private:
    float rest_ = 0;
};

}  // namespace ZQ::Game::Common
