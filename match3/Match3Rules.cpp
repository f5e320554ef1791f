/*
 * Defines the two sets of rules, one for the stand-alone game and one for the round, and looks up
 * multipliers in them. Each set is built on the first call and lives until the program ends, so
 * references to it stay valid.
 */
#include "match3/Match3Rules.h"

#include <algorithm>

namespace ZQ::Match3 {

float Match3Rules::multiAsFloat(std::int32_t count) const {
    // Negative numbers are raised to 0 before the cast, which would otherwise make them huge and
    // pick the last entry. With game(), -1 gives 1, 4 gives 2, and 25 gives the last entry, 5.
    return MULTIES[std::min(static_cast<std::size_t>(std::max(count, 0)), MULTIES.size() - 1)];
}

const Match3Rules& Match3Rules::game() {
    static constexpr float multies[] = {1,    1.25f, 1.5f, 1.75f, 2, 2.2f, 2.4f, 2.6f, 2.8f, 3,
                                        3.2f, 3.4f,  3.6f, 3.8f,  4, 4.2f, 4.4f, 4.6f, 4.8f, 5};
    static constexpr const char* colors[] = {"#000000", "#22CE02", "#9E1DFE", "#DD0B00",
                                             "#F07800", "#E09E05", "#F07800"};
    static const Match3Rules rules{9, false, {0, 2, 3, 4, 5, 6, 6, 8, 2}, multies, colors, 0.8f, 0.5f, {"/event/m3/"}};
    return rules;
}

const Match3Rules& Match3Rules::round() {
    static constexpr float multies[] = {1,    1.3f,  1.6f, 2,    2.3f, 2.6f, 3,    3.25f,
                                        3.5f, 3.75f, 4,    4.2f, 4.4f, 4.6f, 4.8f, 5};
    static constexpr const char* colors[] = {"#000000", "#DD0B00", "#22CE02", "#002BF4",
                                             "#9E1DFE", "#E09E05", "#F07800"};
    static const Match3Rules rules{
        7, true, {0, 1, 2, 4, 5, 10, 10, 20, 2}, multies, colors, 1, 0.9f, {"/event/match3/"}};
    return rules;
}

}  // namespace ZQ::Match3
