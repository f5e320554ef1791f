/*
 * Accepts a text as a day only if its form and its calendar date are both valid.
 */
#include "models/Day.h"

#include <charconv>
#include <chrono>

namespace ZQ::Models {

bool readDay(std::string& day, std::string_view text) {
    text = text.substr(0, text.find(' '));
    if (text.size() != 10 || text[4] != '-' || text[7] != '-') return false;
    // Gives 0 unless all characters are digits. Month 0 and day 0 then fail ok(), and year 0 fails
    // the test for year 1.
    const auto number = [&](std::size_t at, std::size_t length) {
        unsigned value = 0;
        const char* end = text.data() + at + length;
        return std::from_chars(text.data() + at, end, value).ptr == end ? value : 0;
    };
    const std::chrono::year_month_day date{std::chrono::year(static_cast<int>(number(0, 4))),
                                           std::chrono::month(number(5, 2)), std::chrono::day(number(8, 2))};
    if (!date.ok() || date.year() < std::chrono::year(1)) return false;
    day = text;
    return true;
}

}  // namespace ZQ::Models
