/*
 * Keeps tables in a flat vector in which a null entry is an empty position. fill() sorts and lays
 * out the whole list; after that nothing is sorted or moved, so a table keeps its position until
 * it is removed or the list is filled or cleaned again. The version with three columns uses the
 * same vector row by row: position p is in column p % 3 and row p / 3. Lookups compare ids, not
 * pointers, and skip empty positions.
 */
#include "models/ZQPMTablesQuick.h"

#include <array>
#include <tuple>

#include "core/ZQCommon.h"
#include "models/ZQMTable.h"
#include "models/ZQPMRoom.h"

namespace ZQ::Models {

namespace {

/// Tables are sorted by this, the highest first: by the better tier, then fewer free seats, with full tables last, then
/// more people, then the bet.
auto appeal(const ZQMTable& table) {
    // The tier is the part before the colon: "3:5" gives 3. Without a colon, find() returns npos
    // and the whole status is converted.
    const std::int32_t tier = ZQCommon::stringToInt(table.m_status.substr(0, table.m_status.find(':')));
    // One free seat gives 9, three give 7 and a full table 0, so tables with 1 to 9 free seats
    // come before full ones of the same tier.
    return std::tuple(tier, table.m_placeFree > 0 ? 10 - table.m_placeFree : 0, table.m_placeOccupied, table.m_bet);
}

/// The column for a table's bet.
std::size_t band(const ZQMTable& table) {
    // Both limits belong to the middle column: 49999 gives 0, 50000 and 200000 give 1, 200001
    // gives 2.
    return table.m_bet < 50000 ? 0 : table.m_bet <= 200000 ? 1 : 2;
}

}  // namespace

ZQPMTablesQuick::ZQPMTablesQuick(ZQPMRoom* proom) : m_proom(proom) {}

void ZQPMTablesQuick::sort(Tables& tables) {
    std::stable_sort(tables.begin(), tables.end(),
                     [](const Table& a, const Table& b) { return appeal(*a) > appeal(*b); });
}

void ZQPMTablesQuick::fill(Tables tables) {
    sort(tables);
    m_presentedTables = std::move(tables);
}

std::int32_t ZQPMTablesQuick::put(const Table& table, std::size_t first, std::size_t step) {
    if (containsTableInPresentationModel(table)) {
        logErr("ZQPMTablesQuick - Attempt to add an existing table!");
        return -1;
    }
    // With `first` 1 and `step` 3 this tries 1, 4, 7 and so on, and so stays in the middle column.
    // A step of 0 would never leave an occupied position.
    std::size_t pos = first;
    while (pos < m_presentedTables.size() && m_presentedTables[pos]) pos += step;
    // The positions skipped on the way become null: the first table of column 2 in an empty list
    // makes the size 3, with 0 and 1 empty.
    if (pos >= m_presentedTables.size()) m_presentedTables.resize(pos + 1);
    m_presentedTables[pos] = table;
    return static_cast<std::int32_t>(pos);
}

std::int32_t ZQPMTablesQuick::addToPresentationModel(const Table& table) {
    return put(table, 0, 1);
}

bool ZQPMTablesQuick::insertTableToPosition(const Table& table, std::int32_t pos) {
    // Checked before the cast, which would turn -1 into a huge index.
    if (pos < 0) return false;
    const auto at = static_cast<std::size_t>(pos);
    if (at >= m_presentedTables.size()) m_presentedTables.resize(at + 1);
    if (m_presentedTables[at]) {
        logErr("ZQPMTablesQuick - Try to insert to occupied position!");
        return false;
    }
    m_presentedTables[at] = table;
    return true;
}

// Empties the position instead of erasing it, since erasing would shift all tables behind it.
std::int32_t ZQPMTablesQuick::removeFromPresentationModel(const Table& table) {
    const std::int32_t pos = indexOfTableInPresentationModelWithId(table->m_id());
    if (pos < 0)
        logErr("ZQPMTablesQuick - Attempt to delete an non-existing table!");
    else
        m_presentedTables[pos] = nullptr;
    return pos;
}

// Stores nothing: the list keeps the pointer it has, and the caller only learns the position.
std::int32_t ZQPMTablesQuick::updateInPresentationModel(const Table& table) const {
    const std::int32_t pos = indexOfTableInPresentationModelWithId(table->m_id());
    if (pos < 0) logErr("ZQPMTablesQuick - Attempt to update an non-existing table!");
    return pos;
}

std::int32_t ZQPMTablesQuick::indexOfTableInPresentationModelWithId(std::int32_t id) const {
    const auto found = std::find_if(m_presentedTables.begin(), m_presentedTables.end(),
                                    [id](const Table& table) { return table && table->m_id() == id; });
    return found == m_presentedTables.end() ? -1 : static_cast<std::int32_t>(found - m_presentedTables.begin());
}

ZQPMTablesQuick::Table ZQPMTablesQuick::findTableInPresentationModelWithId(std::int32_t id) const {
    const std::int32_t pos = indexOfTableInPresentationModelWithId(id);
    return pos < 0 ? nullptr : m_presentedTables[pos];
}

bool ZQPMTablesQuick::containsTableInPresentationModel(const Table& table) const {
    return indexOfTableInPresentationModelWithId(table->m_id()) >= 0;
}

std::int32_t ZQPMTablesQuick::count() const {
    return static_cast<std::int32_t>(m_presentedTables.size()) -
           static_cast<std::int32_t>(std::count(m_presentedTables.begin(), m_presentedTables.end(), nullptr));
}

// If the room is gone, no table passes. Those that pass keep their order.
ZQPMTablesQuick::Tables ZQPMTablesQuick::filter(const Tables& tables) const {
    Tables passed;
    for (const auto& table : tables)
        if (m_proom && m_proom->isSatisfyFilteringCriteriaWithTable(table)) passed.push_back(table);
    return passed;
}

void ZQPMTablesQuick3::fill(Tables tables) {
    sort(tables);
    std::array<Tables, 3> columns;
    for (const auto& table : tables) columns[band(*table)].push_back(table);
    // The longest column sets the number of rows, up to m_capacity: columns of 4, 0 and 2 tables
    // make 4 rows, or 12 positions. Of 60 tables in one column, the 10 that rank lowest are left
    // out.
    const std::size_t rows =
        std::min<std::size_t>(m_capacity, std::max({columns[0].size(), columns[1].size(), columns[2].size()}));
    m_presentedTables.assign(rows * 3, nullptr);
    // Position 7 takes the table in column 1, row 2. Where a column is shorter, the position stays
    // null.
    for (std::size_t pos = 0; pos < m_presentedTables.size(); ++pos)
        if (const auto& column = columns[pos % 3]; pos / 3 < column.size()) m_presentedTables[pos] = column[pos / 3];
}

std::int32_t ZQPMTablesQuick3::addToPresentationModel(const Table& table) {
    return put(table, band(*table), 3);
}

}  // namespace ZQ::Models
