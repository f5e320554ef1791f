#pragma once
#include "core/Names.h"
#include "engine/Template.h"
#include "ui/ZQVScrollCell.h"

class ZQSRoomQuick;
class ZQVQuickTableCell;

/// A room's tables as a grid of cells, one for each position of the room's presentation. A change of one table touches
/// one cell, and only those in view are made.
class ZQVQuickCollection : public ZQVObject {
public:
    /// Filters, orders and lays out all tables anew.
    void update();
    void addTable(const std::shared_ptr<ZQMTable>& table);
    void deleteTable(const std::shared_ptr<ZQMTable>& table);
    void updateTable(const std::shared_ptr<ZQMTable>& table, bool placesFreeChanged);
    /// Called when the player has scrolled the list.
    void onMoved(engine::Vec2);
    /// If the player can't pay even the room's lowest bet, turns off the filter for free seats, so that they also see
    /// the full tables.
    void resetFilters();
    void destroy();
    int numberOfPositionsInOnePage() const;
    void deSelectCells();

    void onCellTouch(const std::shared_ptr<ZQMTable>& table, ZQVQuickTableCell* cell);
    void onCellPlayTouch(const std::shared_ptr<ZQMTable>& table);
    void onCellPlayPassTouch(const std::shared_ptr<ZQMTable>& table);
    void onCellWatchTouch(const std::shared_ptr<ZQMTable>& table);
    void onCellWatchPassTouch(const std::shared_ptr<ZQMTable>& table);
    void onCellLockTouch(const std::shared_ptr<ZQMTable>&) {}
    bool isSelected(const std::shared_ptr<ZQMTable>& table) const;

    engine::Template<ZQVObject> tableCellPrefab;
    /// For tables with 10 seats.
    engine::Template<ZQVObject> tableCellPrefab10;
    engine::Template<ZQVObject> freePrefab;
    engine::WeakRef<engine::Object> m_cellCollectionPlace;
    engine::WeakRef<ZQSRoomQuick> m_scene;
    /// The cells' holders, by position.
    std::vector<engine::WeakRef<ZQVScrollCellHolder>> places;
    engine::WeakRef<ZQVQuickTableCell> m_selectedCell;

private:
    ZQVScrollCellHolder* createCellHolder(const std::shared_ptr<ZQMTable>& table);
    void setItem(std::int32_t pos, const std::shared_ptr<ZQMTable>& table);
    /// Moves the last table of the same column to a position that has become empty.
    void closeGap(std::int32_t gap);
    bool isEmptyInView() const;
    /// The holder at a position, while it is in view.
    ZQVScrollCellHolder* seen(std::int32_t pos) const;
    void go(const std::shared_ptr<ZQMTable>& table, bool watch, void (ZQSRoomQuick::*way)());
};
