#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace ZQ::Match3 {

/// The special kinds and states of a piece.
enum Feature : std::int32_t { None, HorLine, VertLine, Bomb, Lightning, Chest, Freezing };

/// One place of the board: a colour, from 1, and a feature. It is empty if both are 0. The artifact belongs to the
/// place, not to the piece, so copies and assignments leave it out.
struct ZQMMatch3Cell {
    ZQMMatch3Cell(std::int32_t color = EMPTY_CELL, std::int32_t feature = None) : m_color(color), m_feature(feature) {}
    ZQMMatch3Cell(const ZQMMatch3Cell& other) : ZQMMatch3Cell(other.m_color, other.m_feature) {}
    ZQMMatch3Cell& operator=(const ZQMMatch3Cell& other) {
        m_color = other.m_color;
        m_feature = other.m_feature;
        return *this;
    }

    static constexpr std::int32_t EMPTY_CELL = 0;
    /// The colour and the feature that get() returns beside the board.
    static constexpr std::int32_t NOT_CELL = 0x40000000;
    static constexpr std::int32_t chestColor = 7;

    /// Boards and colour lists travel as numbers: a colour, or the digits of colour and feature with a "0" between
    /// them. 403 is a bomb of colour 4.
    static ZQMMatch3Cell fromValue(std::int32_t value);
    std::string toString() const;

    bool isEmpty() const { return !m_color && !m_feature; }
    bool isNotCell() const { return m_color == NOT_CELL; }
    bool isFeatureLine() const { return m_feature == HorLine || m_feature == VertLine; }
    friend bool operator==(const ZQMMatch3Cell& a, const ZQMMatch3Cell& b) {
        return a.m_color == b.m_color && a.m_feature == b.m_feature;
    }

    std::int32_t m_color, m_feature;
    std::int32_t m_artifact = 0;
};

/// The cells of a board. Columns count from the left, rows from the top, so pieces fall to higher rows. A `coord` is x
/// + y × width. Beside the board, get() returns NOT_CELL, and writing does nothing.
class ZQMMatch3Board {
public:
    explicit ZQMMatch3Board(std::int32_t width = 7, std::int32_t height = 7)
        : m_width(width), m_height(height), m_cells(static_cast<std::size_t>(width * height)) {}
    /// Reads rows divided by ";" and cells by ",". A row without commas has one digit for each cell. Cells beyond the
    /// board's size are ignored.
    ZQMMatch3Board(std::int32_t width, std::int32_t height, std::string_view text);
    std::string toString() const;

    std::int32_t width() const { return m_width; }
    std::int32_t height() const { return m_height; }
    bool has(std::int32_t x, std::int32_t y) const { return x >= 0 && y >= 0 && x < m_width && y < m_height; }
    std::int32_t coord(std::int32_t x, std::int32_t y) const { return x + y * m_width; }

    ZQMMatch3Cell get(std::int32_t x, std::int32_t y) const {
        return has(x, y) ? m_cells[static_cast<std::size_t>(coord(x, y))]
                         : ZQMMatch3Cell{ZQMMatch3Cell::NOT_CELL, ZQMMatch3Cell::NOT_CELL};
    }
    ZQMMatch3Cell get(std::int32_t coord) const { return get(coord % m_width, coord / m_width); }
    bool occupied(std::int32_t x, std::int32_t y) const { return !get(x, y).isEmpty(); }

    void setCell(std::int32_t x, std::int32_t y, ZQMMatch3Cell cell) {
        if (has(x, y)) m_cells[static_cast<std::size_t>(coord(x, y))] = cell;
    }
    void setFeature(std::int32_t x, std::int32_t y, Feature feature) { setCell(x, y, {get(x, y).m_color, feature}); }
    void swap(std::int32_t fx, std::int32_t fy, std::int32_t sx, std::int32_t sy);
    void clear() { std::fill(m_cells.begin(), m_cells.end(), ZQMMatch3Cell()); }
    void artifactAdd(std::int32_t x, std::int32_t y, std::int32_t id) {
        if (has(x, y)) m_cells[static_cast<std::size_t>(coord(x, y))].m_artifact = id;
    }
    std::int32_t artifact(std::int32_t x, std::int32_t y) const {
        return has(x, y) ? m_cells[static_cast<std::size_t>(coord(x, y))].m_artifact : 0;
    }

    friend bool operator==(const ZQMMatch3Board&, const ZQMMatch3Board&) = default;

    std::int32_t m_width, m_height;
    std::vector<ZQMMatch3Cell> m_cells;
};

}  // namespace ZQ::Match3
