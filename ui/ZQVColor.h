#pragma once
#include <string_view>

#include "engine/Geometry.h"

/// Colours from texts, and those of right and wrong answers.
class ZQVColor {
public:
    /// "#RRGGBB" or "RRGGBB"; anything else is white, and an error in the log.
    static engine::Color Parse(std::string_view text);
    static const engine::Color RightAnswer, WrongAnswer;
};
