#pragma once
#include <map>

#include "models/ZQPMTablesQuick.h"

namespace ZQ::Models {

class ZQPMFilter;
class ZQPMFilterNardidBets;

/// How a room shows its tables: the filters, the position of each table, and the table that the player has selected.
/// The filters' states are kept on the device for each player and game.
class ZQPMRoom : public ZQObject {
public:
    enum ZQPMRoomType : std::int32_t { oneColumn, threeColumns };
    using Table = ZQPMTablesQuick::Table;
    using Tables = ZQPMTablesQuick::Tables;

    explicit ZQPMRoom(std::int32_t type);
    ~ZQPMRoom() override;

    ZQMRoom* m_room() const { return room_; }
    void m_room(const std::shared_ptr<ZQMRoom>& room) { setRoom(room); }
    void setRoom(const std::shared_ptr<ZQMRoom>& room);
    void readFilter();
    void saveFilter() const;
    /// Switches the filter to its next state.
    void changeFilter(ZQPMFilter& filter);
    void dropFilter(ZQPMFilter& filter);
    bool isFilter() const;
    bool isSatisfyFilteringCriteriaWithTable(const Table& table) const;
    Tables filter(const Tables& tables) const;
    Tables filter(const std::map<std::int32_t, Table>& tables) const;

    // These are passed on to the list of positions.
    void fill(Tables tables);
    std::int32_t addToPresentationModel(const Table& table);
    std::int32_t removeFromPresentationModel(const Table& table);
    std::int32_t updateInPresentationModel(const Table& table) const;
    Table findTableInPresentationModelWithId(std::int32_t id) const;
    std::int32_t indexOfTableInPresentationModelWithId(std::int32_t id) const;
    bool containsTableInPresentationModel(const Table& table) const;
    void clean();

    bool rememberSelection(const Table& table);
    void dropSelection() { m_idSelectedTableForRoom = 0; }
    bool isSelect(const Table& table) const;
    bool isAnySelect() const { return m_idSelectedTableForRoom != 0; }
    Table tableSelect() const { return findTableInPresentationModelWithId(m_idSelectedTableForRoom); }

    std::shared_ptr<ZQPMTablesQuick> m_presentationTables;
    std::string m_sortColumn;
    bool m_sortAscendingOrder = true;
    std::vector<std::shared_ptr<ZQPMFilter>> m_filters;
    std::int32_t m_idSelectedTableForRoom = 0;

private:
    std::string filterPath(std::size_t index) const;
    std::shared_ptr<ZQPMFilter> gameFilter() const;
    /// The filter of bets in a game whose bets are doubled by the mars rule; null elsewhere.
    ZQPMFilterNardidBets* marsBets() const;

    engine::WeakRef<ZQMRoom> room_;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQPMRoom;
