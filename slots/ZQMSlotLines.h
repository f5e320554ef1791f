#pragma once
#include "core/ZQData.h"
#include "engine/Geometry.h"

namespace ZQ::Slot::Slots {

/// How a line is drawn over the reels: points in cells from the lower left corner of the window.
class ZQMSlotLine {
public:
    explicit ZQMSlotLine(const ZQDataPtr& data);

    std::int32_t id() const { return m_id; }
    std::int32_t pointCount() const { return static_cast<std::int32_t>(m_points.size()); }
    engine::Vec3 point(std::int32_t i) const { return m_points.at(static_cast<std::size_t>(i)); }
    /// Whether only the first end of the line has a cap, which shows the line's number.
    bool isLeft() const { return m_cap == "left"; }
    /// Whether only the last end has a cap.
    bool isRight() const { return m_cap == "right"; }
    /// Whether both ends have one.
    bool isBothCaps() const { return !isLeft() && !isRight(); }
    /// Whether the line has a colour of its own.
    bool isColor() const { return m_color != engine::Color{0, 0, 0, 0}; }
    const engine::Color& color() const { return m_color; }

private:
    std::int32_t m_id;
    std::vector<engine::Vec3> m_points;
    std::string m_cap;
    engine::Color m_color{0, 0, 0, 0};
};

/// All lines of a machine, and their looks: normal, while a win is shown, and afterwards. Throws std::invalid_argument
/// if the description is broken.
class ZQMSlotLines {
public:
    explicit ZQMSlotLines(const ZQDataPtr& data);

    /// Null when there is none.
    const ZQMSlotLine* line(std::int32_t id) const;
    std::int32_t count() const { return static_cast<std::int32_t>(m_lines.size()); }
    std::int32_t capLeft() const { return m_capLeft; }
    std::int32_t capRight() const { return m_capRight; }

    const engine::Color& colorNormal() const { return normal_.color; }
    const engine::Color& colorActive() const { return active_.color; }
    const engine::Color& colorPassive() const { return passive_.color; }
    const engine::Color& glowNormal() const { return normal_.glow; }
    const engine::Color& glowActive() const { return active_.glow; }
    const engine::Color& glowPassive() const { return passive_.glow; }
    std::int32_t thicknessNormal() const { return normal_.thickness; }
    std::int32_t thicknessActive() const { return active_.thickness; }
    std::int32_t thicknessPassive() const { return passive_.thickness; }
    std::int32_t alphaNormal() const { return normal_.alpha; }
    std::int32_t alphaActive() const { return active_.alpha; }
    std::int32_t alphaPassive() const { return passive_.alpha; }

private:
    struct Look {
        engine::Color color{0, 0, 0, 0}, glow{0, 0, 0, 0};
        std::int32_t thickness = 0, alpha = 0;
    };
    Look normal_, active_, passive_;
    std::vector<ZQMSlotLine> m_lines;
    std::int32_t m_capLeft = 0, m_capRight = 0;
};

}  // namespace ZQ::Slot::Slots
