/*
 * Walks the pattern from the right while taking digits off the number's end, so the result grows
 * backwards and is reversed last.
 */
#include "core/FilledDigits.h"

#include <algorithm>

std::string ZQ::Common::filledDigits(std::int64_t number, std::string_view pattern) {
    std::string left = std::to_string(number);
    const bool below = left.front() == '-';
    if (below) left.erase(0, 1);
    // Zero counts as having no digits, so only a "0" in the pattern shows it: "##0" gives "0",
    // "###" gives nothing.
    if (number == 0) left.clear();
    std::string written;  // the result, from right to left
    std::size_t end = 0;  // the position behind the highest digit
    for (auto sign = pattern.rbegin(); sign != pattern.rend(); ++sign) {
        if (*sign != '#' && *sign != '0') {
            written += *sign;
        } else if (!left.empty() || *sign == '0') {
            written += left.empty() ? '0' : left.back();
            if (!left.empty()) left.pop_back();
            end = written.size();
        }
    }
    if (!left.empty()) {
        written.append(left.rbegin(), left.rend());
        end = written.size();
    }
    // The minus goes next to the highest digit, not before leftover separators: -5 in "### ##0"
    // gives " -5".
    if (below) written.insert(end, 1, '-');
    std::reverse(written.begin(), written.end());
    return written;
}
