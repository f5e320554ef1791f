/*
 * Keeps a grid of cell holders in step with the room's presentation: index i in `places` stands
 * for index i in `m_presentedTables`. `update` builds both anew, while a change of one table goes
 * first to ZQPMRoom, which answers with a position, and then to the holder at that position.
 * Touches come back from the cells and are passed on to the scene. Apart from `isSelected`, the
 * methods that use `m_scene` don't check it, so it has to be set before they run.
 */
#include "screens/ZQVQuickCollection.h"

#include "app/ZQApplication.h"
#include "engine/Class.h"
#include "engine/Layout.h"
#include "engine/World.h"
#include "models/ZQMRoom.h"
#include "models/ZQMTable.h"
#include "models/ZQPMFilter.h"
#include "models/ZQPMRoom.h"
#include "screens/ZQSRoomQuick.h"
#include "screens/ZQVQuickTableCell.h"
#include "session/ZQSession.h"

static const auto declaration = engine::Class<ZQVQuickCollection>("ZQVQuickCollection")
                                    .base<ZQVObject>()
                                    .field("tableCellPrefab", &ZQVQuickCollection::tableCellPrefab)
                                    .inSomeTemplate("tableCellPrefab10", &ZQVQuickCollection::tableCellPrefab10)
                                    .field("freePrefab", &ZQVQuickCollection::freePrefab);

ZQVScrollCellHolder* ZQVQuickCollection::createCellHolder(const std::shared_ptr<ZQMTable>& table) {
    // Occupied and free seats together give the table's size: 7 taken and 3 free make 10. Without
    // a template for ten, or without a table, the usual one is used.
    const bool ten = table && tableCellPrefab10 && table->m_placeOccupied + table->m_placeFree == 10;
    auto* holder = ZQVScrollCellHolder::add(*freePrefab, ten ? tableCellPrefab10 : tableCellPrefab, object(), table);
    // Stored even when null, so that later holders keep the index of their position.
    places.emplace_back(holder);
    if (!holder) return nullptr;
    holder->setList(this);
    holder->setScroll(m_cellCollectionPlace);
    return holder;
}

void ZQVQuickCollection::update() {
    destroy();
    ZQPMRoom& shown = *m_scene->m_proom;
    // The presentation has to be filled before the loop, which makes one holder per entry, in the
    // same order.
    shown.fill(shown.filter(m_scene->m_room->m_tables));
    for (const auto& table : shown.m_presentationTables->m_presentedTables) createCellHolder(table);
}

void ZQVQuickCollection::destroy() {
    for (const auto& holder : places)
        if (holder) holder->object().destroyNow();  // the new ones take their places in this frame
    places.clear();
}

ZQVScrollCellHolder* ZQVQuickCollection::seen(std::int32_t pos) const {
    // A negative position turns into a huge unsigned number, so the one range check below catches
    // it too.
    const auto at = static_cast<std::size_t>(pos);
    ZQVScrollCellHolder* holder = at < places.size() ? places[at].get() : nullptr;
    if (!holder) return nullptr;
    holder->setScroll(m_cellCollectionPlace);  // its size may have changed
    return holder->isVisible() ? holder : nullptr;
}

/// Cells out of view are updated when they come back.
void ZQVQuickCollection::setItem(std::int32_t pos, const std::shared_ptr<ZQMTable>& table) {
    if (auto* holder = seen(pos))
        holder->setItem(table);
    else if (const auto& hidden = places[static_cast<std::size_t>(pos)])
        hidden->doSetItem(table);
}

void ZQVQuickCollection::addTable(const std::shared_ptr<ZQMTable>& table) {
    ZQPMRoom& shown = *m_scene->m_proom;
    // With a filter on, a table that doesn't pass stays out of both the presentation and the grid.
    if (!shown.isSatisfyFilteringCriteriaWithTable(table)) return;
    const std::int32_t pos = shown.addToPresentationModel(table);
    if (pos < 0) return;
    // The position may be one that an earlier removal left empty; its holder is then used again.
    // Otherwise the grid grows: with 6 holders and position 8, empty ones are made for 6 and 7 and
    // the table gets the ninth.
    if (static_cast<std::size_t>(pos) < places.size()) return setItem(pos, table);
    while (places.size() < static_cast<std::size_t>(pos)) createCellHolder(nullptr);
    createCellHolder(table);
}

void ZQVQuickCollection::deleteTable(const std::shared_ptr<ZQMTable>& table) {
    ZQPMRoom& shown = *m_scene->m_proom;
    if (!shown.containsTableInPresentationModel(table)) return;
    // The selection and the table's info go first, while the table is still in the presentation.
    if (shown.isSelect(table)) {
        shown.dropSelection();
        m_scene->hideTableInfo();
    }
    const std::int32_t gap = shown.removeFromPresentationModel(table);
    setItem(gap, nullptr);
    // The position was emptied just before, so if its column has no later table to move up, it
    // simply stays as an empty cell.
    closeGap(gap);
    if (isEmptyInView()) update();
}

/// All other tables stay where they are, since the player may be about to press one.
void ZQVQuickCollection::closeGap(std::int32_t gap) {
    ZQPMTablesQuick& shown = *m_scene->m_proom->m_presentationTables;
    const std::int32_t columns = m_scene->m_sortByColumns ? 3 : 1;
    for (auto last = static_cast<std::int32_t>(places.size()) - 1; last > gap; --last) {
        const auto table = shown.m_presentedTables[last];
        // Positions whose distance is a multiple of the column count lie in the same column. With
        // 3 columns, 12 full positions and a gap at 4, position 11 is 7 away and is passed over,
        // while 10 is 6 away, so its table moves to 4.
        if (!table || (last - gap) % columns != 0) continue;
        // Taken out of its old position before it is put into the gap, so that the table doesn't
        // stand in the presentation twice.
        setItem(shown.removeFromPresentationModel(table), nullptr);
        shown.insertTableToPosition(table, gap);
        return setItem(gap, table);
    }
}

/// Positions at the end stay when tables go. Lays the list out anew once the player has scrolled to where no table is.
void ZQVQuickCollection::onMoved(engine::Vec2) {
    if (isEmptyInView()) update();
}

/// Whether only empty positions are in view, while there are tables elsewhere.
bool ZQVQuickCollection::isEmptyInView() const {
    engine::world().updateLayouts();  // a list that was just made anew has no places yet
    const auto& tables = m_scene->m_proom->m_presentationTables->m_presentedTables;
    bool any = false, gap = false;
    for (std::size_t pos = 0; pos < tables.size(); ++pos) {
        const bool inView = seen(static_cast<std::int32_t>(pos));
        // One visible table settles the answer. Otherwise both flags are needed: without `any` an
        // empty room would be laid out anew at each scroll, and without `gap` so would a list of
        // which nothing is in view.
        if (inView && tables[pos]) return false;
        any = any || tables[pos];
        gap = gap || inView;
    }
    return any && gap;
}

void ZQVQuickCollection::updateTable(const std::shared_ptr<ZQMTable>& table, bool placesFreeChanged) {
    ZQPMRoom& shown = *m_scene->m_proom;
    if (shown.isFilter()) {
        const bool isShown = shown.containsTableInPresentationModel(table);
        const bool passes = shown.isSatisfyFilteringCriteriaWithTable(table);
        // A change can carry a table across the filter's border, for instance when its last seat
        // is taken. It then enters or leaves the grid instead of being refreshed in place.
        if (isShown != passes) return passes ? addTable(table) : deleteTable(table);
        if (!isShown) return;
    }
    const std::int32_t pos = shown.updateInPresentationModel(table);
    const auto* holder = pos < 0 ? nullptr : seen(pos);
    if (auto* cell = holder ? dynamic_cast<ZQVQuickTableCell*>(holder->getCell()) : nullptr)
        cell->update(placesFreeChanged);
}

void ZQVQuickCollection::resetFilters() {
    const auto& bets = m_scene->m_room->m_bets;
    // The first bet is taken as the lowest, so this relies on the order of `m_bets`. With no bets
    // nothing is changed.
    if (bets.empty() || ZQApplication::app()->session()->balance() >= bets.front()) return;
    for (const auto& filter : m_scene->m_proom->m_filters)
        if (dynamic_cast<ZQPMFilterSuitable*>(filter.get())) {
            filter->m_currentStateOfTheContent = 0;
            return;
        }
}

int ZQVQuickCollection::numberOfPositionsInOnePage() const {
    const auto* grid = get<engine::GridLayout>();
    if (!grid) return 0;
    // One extra spacing is added because n cells have only n - 1 gaps. With no padding, a width of
    // 320, cells of 100 and a spacing of 10, (320 + 10) / 110 gives 3 columns.
    const engine::Vec2 room = transform().size() + grid->spacing -
                              engine::Vec2(grid->padding[0] + grid->padding[2], grid->padding[1] + grid->padding[3]);
    const engine::Vec2 cells = room / (grid->cellSize + grid->spacing);
    const int columns = grid->columns ? grid->columns : std::max(1, static_cast<int>(cells.x));
    // Rows are rounded up, so that a row which is only partly in view counts as well; columns are
    // rounded down.
    return columns * std::max(1, static_cast<int>(std::ceil(cells.y)));
}

void ZQVQuickCollection::deSelectCells() {
    for (auto* cell : finds<ZQVQuickTableCell>()) cell->deSelectCell();
}

bool ZQVQuickCollection::isSelected(const std::shared_ptr<ZQMTable>& table) const {
    return m_scene && m_scene->m_proom->isSelect(table);
}

void ZQVQuickCollection::onCellTouch(const std::shared_ptr<ZQMTable>& table, ZQVQuickTableCell* cell) {
    deSelectCells();  // a cell that was touched before the list was made anew may still be framed
    m_selectedCell = cell;
    if (cell) cell->selectCell();
    m_scene->m_proom->rememberSelection(table);
    m_scene->showTableInfo(table, false);
    m_scene->updateTextInvintations();
}

void ZQVQuickCollection::go(const std::shared_ptr<ZQMTable>& table, bool watch, void (ZQSRoomQuick::*way)()) {
    (m_scene.get()->*way)();
    // Set before the table is opened, so that `open` already finds the choice between playing and
    // watching. The table must not be null; the cells check this before they call.
    table->m_wantToWatch = watch;
    m_scene->open(table);
}
void ZQVQuickCollection::onCellPlayTouch(const std::shared_ptr<ZQMTable>& table) {
    go(table, false, &ZQSRoomQuick::updateLocationPlay);
}
void ZQVQuickCollection::onCellPlayPassTouch(const std::shared_ptr<ZQMTable>& table) {
    go(table, false, &ZQSRoomQuick::updateLocationPlayPass);
}
void ZQVQuickCollection::onCellWatchTouch(const std::shared_ptr<ZQMTable>& table) {
    go(table, true, &ZQSRoomQuick::updateLocationWatch);
}
void ZQVQuickCollection::onCellWatchPassTouch(const std::shared_ptr<ZQMTable>& table) {
    go(table, true, &ZQSRoomQuick::updateLocationWatchPass);
}
