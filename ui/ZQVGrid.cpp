/*
 * Keeps a flat list of captions in m_data, two to a row, and mirrors it as row objects under
 * m_infoPlace. Adding appends to the list and makes one row through addRow, while removing changes
 * the list and rebuilds the rows through reload. Until onAwake creates the list, adding, removing,
 * clearing and reloading return without effect.
 */
#include "ui/ZQVGrid.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Text.h"

static const auto pair = engine::Class<ZQVGridCellDouble>("ZQVGridCellDouble")
                             .base<ZQVObject>()
                             .field("Caption1", &ZQVGridCellDouble::Caption1)
                             .field("Caption2", &ZQVGridCellDouble::Caption2);
static const auto cell = engine::Class<ZQVGridCell>("ZQVGridCell")
                             .base<ZQVObject>()
                             .field("Caption", &ZQVGridCell::Caption)
                             .field("Value", &ZQVGridCell::Value);
static const auto declaration = engine::Class<ZQVGrid>("ZQVGrid")
                                    .base<ZQVObject>()
                                    .field("m_infoPlace", &ZQVGrid::m_infoPlace)
                                    .field("cells", &ZQVGrid::m_cells);

void ZQVGridCellDouble::setCaption(const std::string& cap1, const std::string& cap2) {
    setText(Caption1, cap1);
    setText(Caption2, cap2);
}

void ZQVGridCell::setCaption(const std::string& cap) {
    setText(Caption, cap);
}
void ZQVGridCell::setValue(const std::string& val) {
    setText(Value, val);
}

void ZQVGrid::onAwake() {
    m_data.emplace();
}

void ZQVGrid::removeRows() {
    if (!m_infoPlace) return;
    const auto rows = m_infoPlace->children();
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) (*row)->destroy();
}

void ZQVGrid::clear() {
    if (!m_data) return;
    removeRows();
    m_data->clear();
}

void ZQVGrid::addField(const std::string& caption1, const std::optional<std::string>& caption2) {
    if (!m_data) return;
    m_data->push_back(caption1);
    if (caption2) m_data->push_back(*caption2);
    // The index of the last caption, halved, is the row: a pair added to four captions makes six,
    // and (6 - 1) / 2 gives row 2.
    addRow((m_data->size() - 1) / 2, caption1, caption2.value_or(""));
}

void ZQVGrid::addRow(std::size_t row, const std::string& caption1, const std::string& caption2) {
    // An empty m_cells has to be caught here, since the remainder below would divide by zero.
    if (m_cells.empty() || !m_infoPlace) return;
    // With two looks, rows 0, 1, 2 and 3 take looks 0, 1, 0 and 1.
    ZQVObject* look = m_cells[row % m_cells.size()];
    auto* added = look ? look->instantiate<ZQVGridCellDouble>(m_infoPlace) : nullptr;
    if (!added) return;
    added->object().setActive(true);
    added->setCaption(caption1, caption2);
}

void ZQVGrid::reload() {
    if (!m_data) return;
    removeRows();
    for (std::size_t i = 0; i < m_data->size(); i += 2)
        addRow(i / 2, (*m_data)[i], i + 1 < m_data->size() ? (*m_data)[i + 1] : std::string());
}

void ZQVGrid::removeField(const std::string& key) {
    if (!m_data) return;
    // First and second captions are searched alike, and only the first match goes. Without a match
    // the list stays as it is.
    const auto found = std::find(m_data->begin(), m_data->end(), key);
    if (found != m_data->end()) m_data->erase(found);
    reload();
}
