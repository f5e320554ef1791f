/*
 * Converts cells and boards to and from their text form, and exchanges two cells. The constructor
 * splits the text into numbers for fromValue(), and the board's toString() joins the texts of its
 * cells with the same separators.
 */
#include "match3/ZQMMatch3Board.h"

#include <algorithm>

#include "core/ZQCommon.h"

namespace ZQ::Match3 {

ZQMMatch3Cell ZQMMatch3Cell::fromValue(std::int32_t value) {
    const std::string digits = std::to_string(value);
    const std::size_t zero = digits.find('0');
    // Only a single 0 with digits on both sides divides the number: 1205 is colour 12 with feature
    // 5, while 120 and 1005 stay plain colours.
    if (value < 100 || zero == std::string::npos || zero + 1 == digits.size() ||
        digits.find('0', zero + 1) != std::string::npos)
        return {value, None};
    return {ZQCommon::stringToInt(digits.substr(0, zero)), ZQCommon::stringToInt(digits.substr(zero + 1))};
}

std::string ZQMMatch3Cell::toString() const {
    return std::to_string(m_color) + (m_feature > 0 ? "0" + std::to_string(m_feature) : "");
}

ZQMMatch3Board::ZQMMatch3Board(std::int32_t width, std::int32_t height, std::string_view text)
    : ZQMMatch3Board(width, height) {
    // The other constructor has already filled the board with empty cells, so places that the text
    // doesn't reach stay empty.
    const auto rows = ZQCommon::stringToArray(text, ";");
    for (std::int32_t y = 0; y < std::min(height, static_cast<std::int32_t>(rows.size())); ++y) {
        const std::string& row = rows[static_cast<std::size_t>(y)];
        const std::size_t comma = row.find(',');
        std::vector<std::int32_t> values;
        if (comma != std::string::npos && comma > 0)
            values = ZQCommon::arrayToListInt(ZQCommon::stringToArray(row, ","));
        else
            for (const char digit : row) values.push_back(ZQCommon::stringToInt(std::string_view(&digit, 1)));
        for (std::size_t x = 0; x < values.size(); ++x)
            setCell(static_cast<std::int32_t>(x), y, ZQMMatch3Cell::fromValue(values[x]));
    }
}

std::string ZQMMatch3Board::toString() const {
    std::string text;
    for (std::int32_t y = 0; y < m_height; ++y)
        for (std::int32_t x = 0; x < m_width; ++x) {
            // Two rows of two cells give "1,2;3,403".
            if (x || y) text += x ? "," : ";";
            text += get(x, y).toString();
        }
    return text;
}

void ZQMMatch3Board::swap(std::int32_t fx, std::int32_t fy, std::int32_t sx, std::int32_t sy) {
    // Without this check, a swap across the edge would write the NOT_CELL from get() into the cell
    // on the board.
    if (!has(fx, fy) || !has(sx, sy)) return;
    const ZQMMatch3Cell first = get(fx, fy);
    setCell(fx, fy, get(sx, sy));
    setCell(sx, sy, first);
}

}  // namespace ZQ::Match3
