#pragma once
#include <vector>

#include "core/Names.h"
#include "core/ZQObject.h"

namespace ZQ::Models {

class ZQPMRoom;

/// The positions of tables in a room's list: in one column, the most inviting table first. A table that goes leaves its
/// position empty for the next new one.
class ZQPMTablesQuick : public ZQObject {
public:
    using Table = std::shared_ptr<ZQMTable>;
    using Tables = std::vector<Table>;

    explicit ZQPMTablesQuick(ZQPMRoom* proom);

    virtual void fill(Tables tables);
    /// Adds the table and returns its position; -1 if it is there already.
    virtual std::int32_t addToPresentationModel(const Table& table);
    bool insertTableToPosition(const Table& table, std::int32_t pos);
    // Return the position that the table had or has; -1 if it isn't in the list.
    std::int32_t removeFromPresentationModel(const Table& table);
    std::int32_t updateInPresentationModel(const Table& table) const;
    /// Null if the list has no table with this id.
    Table findTableInPresentationModelWithId(std::int32_t id) const;
    /// -1 if the list has no table with this id.
    std::int32_t indexOfTableInPresentationModelWithId(std::int32_t id) const;
    bool containsTableInPresentationModel(const Table& table) const;
    std::int32_t count() const;
    void clean() { m_presentedTables.clear(); }
    Tables filter(const Tables& tables) const;

    /// By position; null where it is empty.
    Tables m_presentedTables;
    engine::WeakRef<ZQPMRoom> m_proom;

protected:
    static void sort(Tables& tables);
    /// Puts the table at the first empty position of `first`, `first` + `step`…, or behind all others.
    std::int32_t put(const Table& table, std::size_t first, std::size_t step);
};

/// Three columns: tables for low, middle and high bets.
class ZQPMTablesQuick3 : public ZQPMTablesQuick {
public:
    static constexpr std::int32_t m_capacity = 50;  // rows

    using ZQPMTablesQuick::ZQPMTablesQuick;
    void fill(Tables tables) override;
    std::int32_t addToPresentationModel(const Table& table) override;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQPMTablesQuick;
using ZQ::Models::ZQPMTablesQuick3;
