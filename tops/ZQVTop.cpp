/*
 * Lays out a top's rows in one to three columns and keeps the list's highlight and the scene's
 * competition in step with the open top. Opening by name and `select` goes to the list, which
 * highlights the entry and calls topOpen(name) on its owner, this view; there the base class loads
 * the rows and m_owner creates the competition. Without a list the second step is taken directly.
 */
#include "tops/ZQVTop.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Layout.h"
#include "engine/Parts.h"
#include "tops/TopLook.h"
#include "tops/ZQSTop.h"
#include "tops/ZQVTopUserCell.h"
#include "tops/ZQVTopsList.h"

static const auto declaration = engine::Class<ZQVTop>("ZQVTop")
                                    .base<ZQVTopUsers>()
                                    .optional("m_topUserCellPrefab2", &ZQVTop::m_topUserCellPrefab2)
                                    .optional("m_topUserCellPrefab3", &ZQVTop::m_topUserCellPrefab3)
                                    .optional("m_owner", &ZQVTop::m_owner);

void ZQVTop::onAwake() {
    ZQVTopUsers::onAwake();
    if (m_top) return;  // opened before it was seen
    engine::setText(m_captionUsers, localizable("top.users_caption", "Best players"));
    if (m_image) m_image->object().setActive(false);
}

void ZQVTop::onStart() {
    ZQVTopUsers::onStart();
    const auto count = static_cast<int>(columns().size());
    for (engine::Object* place : {m_topUsersPlace.get(), m_topUsersPlace1.get()}) {
        auto* grid = place ? place->get<engine::GridLayout>() : nullptr;
        if (!grid) continue;
        // With a width of 940, paddings of 10 and 10, a spacing of 10 and three columns, the gaps
        // take 40 and each cell becomes 300 wide.
        const float gaps = grid->padding.x + grid->padding.z + grid->spacing.x * static_cast<float>(count - 1);
        grid->columns = count;
        grid->setCellSize({(place->transform().size().x - gaps) / static_cast<float>(count), grid->cellSize.y});
    }
}

std::vector<ZQVTopUserCell*> ZQVTop::columns() const {
    std::vector<ZQVTopUserCell*> cells{ZQVTopUsers::cellAt(0)};
    for (ZQVTopUserCell* cell : {m_topUserCellPrefab2.get(), m_topUserCellPrefab3.get()})
        if (cell) cells.push_back(cell);
    return cells;
}

ZQVTopUserCell* ZQVTop::cellAt(std::size_t index) const {
    const auto cells = columns();
    const std::size_t column = index % cells.size();
    // With three columns, index 4 falls into column 1 and takes that column's template. Index 3
    // falls into column 0 and goes to the base with its full index, so that several base templates
    // still take turns down the column.
    return column ? cells[column] : ZQVTopUsers::cellAt(index);
}

std::string ZQVTop::caption(const std::string& name) const {
    return TopLook::title(name, name);
}

void ZQVTop::showGame(const std::string& handle) {
    topOpen(handle, true);
}

void ZQVTop::topOpen(const std::string& name, bool select) {
    if (!m_list) return topOpen(name);
    m_list->m_owner = this;
    m_list->create();
    m_list->topOpen(name, select);
}

void ZQVTop::topOpen(const std::string& name) {
    m_lastViewedTop = name;
    ZQVTopUsers::topOpen(name);
    // Also reached when the same top is opened again, for which the base class returns early.
    if (m_owner) m_owner->createCompetition(name);
}

void ZQVTop::topClose() {
    ZQVTopUsers::topClose();
    if (m_owner) m_owner->destroyCompetition();
}
