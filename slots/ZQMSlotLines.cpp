/*
 * Reads how a machine's win lines look: their points, colours and caps, and the looks for the
 * normal, active and passive state. The ZQMSlotLines constructor reads the looks first, then the
 * caps, and then builds a ZQMSlotLine from each entry of "coordinates". Broken colours or points
 * throw, so the reader gets either a complete set or none.
 */
#include "slots/ZQMSlotLines.h"

#include "engine/Fields.h"
#include "slots/Strict.h"

namespace ZQ::Slot::Slots {

/// Reads "0xRRGGBB". The first two characters don't matter.
static engine::Color colorOf(const ZQData& data, std::string_view attribute) {
    const std::string text = strict::text(data, attribute);
    engine::Color color;
    // The length is tested first, as substr() would throw another type of exception on a very
    // short text. "0xFF8800" is read as "#FF8800".
    if (text.size() < 8 || !engine::readColor("#" + text.substr(2, 6), color))
        throw std::invalid_argument("no colour: " + text);
    return color;
}

ZQMSlotLine::ZQMSlotLine(const ZQDataPtr& data) : m_id(data->attrInt("id")), m_cap(data->attrStr("cap").value_or("")) {
    constexpr float depth = -0.01f;
    if (data->isAttr("color")) m_color = colorOf(*data, "color");
    for (std::int32_t i = 0; i < data->attrCount(); ++i) {
        const std::string& name = data->attrName(i);
        if (!name.starts_with("t_")) continue;
        const std::int32_t number = strict::number(name.substr(2));
        const std::string& value = data->attrValue(i);
        const std::size_t comma = value.find(',');
        float at[2];
        if (number < 1 || number > 100 || comma == std::string::npos ||
            !engine::readNumbers(value.substr(0, comma), &at[0], 1) ||
            !engine::readNumbers(value.substr(comma + 1), &at[1], 1))
            throw std::invalid_argument("no point: " + name + "=" + value);
        // Points may come in any order. If "t_3" is first, the list grows to three, and points 1
        // and 2 lie at 0,0 until their own attributes are read.
        if (number > pointCount()) m_points.resize(static_cast<std::size_t>(number), {0, 0, depth});
        m_points[static_cast<std::size_t>(number - 1)] = {at[0], at[1], depth};
    }
}

ZQMSlotLines::ZQMSlotLines(const ZQDataPtr& data) {
    const ZQDataPtr coordinates = data ? data->node("coordinates") : nullptr;
    // A machine without coordinates is valid: it has no lines and keeps the default looks. Once
    // there are coordinates, "cap" is required.
    if (!coordinates) return;
    if (const auto view = data->node("view"))
        for (const auto& entry : view->m_nodes) {
            const std::string type = entry->attrStr("type").value_or("");
            Look* look = type == "line"            ? &normal_
                         : type == "lineWinActiv"  ? &active_
                         : type == "lineWinPassiv" ? &passive_
                                                   : nullptr;
            // An entry of an unknown type is read as well, so a broken colour in it still throws,
            // but its look is then dropped.
            const Look read{colorOf(*entry, "color"), colorOf(*entry, "glow"), entry->attrInt("thickness"),
                            entry->attrInt("alpha")};
            if (look) *look = read;
        }
    const auto cap = data->node("cap");
    if (!cap) throw std::invalid_argument("lines without caps");
    m_capLeft = cap->attrInt("left");
    m_capRight = cap->attrInt("right");
    for (const auto& entry : coordinates->m_nodes) m_lines.emplace_back(entry);
}

// The result points into m_lines, so it must not outlive this object. If two lines share an id,
// the first is found.
const ZQMSlotLine* ZQMSlotLines::line(std::int32_t id) const {
    for (const ZQMSlotLine& line : m_lines)
        if (line.id() == id) return &line;
    return nullptr;
}

}  // namespace ZQ::Slot::Slots
