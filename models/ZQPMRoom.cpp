/*
 * Filters a room's tables and hands everything about their positions to the presentation list that
 * the constructor picks. setRoom() builds the filters in a fixed order and then loads their saved
 * states, so it has to come before calls that use the filters. To filter, the room passes the
 * tables to the list, which asks the room about each one, and the room accepts a table that
 * satisfies all its filters. fill() doesn't filter, so a caller that wants a filtered list calls
 * filter() first.
 */
#include "models/ZQPMRoom.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "models/ZQMRoom.h"
#include "models/ZQMTable.h"
#include "models/ZQPMFilter.h"
#include "services/ZQFile.h"
#include "session/ZQSession.h"

namespace ZQ::Models {

// Another type leaves m_presentationTables null. The methods that pass calls on then answer as an
// empty list would: -1, null, false or no tables.
ZQPMRoom::ZQPMRoom(std::int32_t type) {
    if (type == oneColumn) m_presentationTables = std::make_shared<ZQPMTablesQuick>(this);
    if (type == threeColumns) m_presentationTables = std::make_shared<ZQPMTablesQuick3>(this);
}

ZQPMRoom::~ZQPMRoom() = default;

// Picks by the game's handle. It uses the room without a check, so setRoom() calls it only after
// ruling out null.
std::shared_ptr<ZQPMFilter> ZQPMRoom::gameFilter() const {
    using Numbers = std::vector<std::int32_t>;
    const std::string& handle = room_->m_handle;
    if (handle == "nardid") return std::make_shared<ZQPMFilterNardidMars>(Numbers{1, 2});
    if (handle == "nardik") return std::make_shared<ZQPMFilterNardikMaxScore>(Numbers{1, 3, 5, 7});
    if (handle == "preference") return std::make_shared<ZQPMFilterPrefGameType>(Numbers{1, 2, 3});
    if (handle == "thousand") return std::make_shared<ZQPMFilterThousandGameType>(Numbers{1, 2});
    if (handle == "ugolki") return std::make_shared<ZQPMFilterUgolkiGameType>(Numbers{1, 2, 3});
    if (handle == "shashki" || handle == "shahmati" || handle == "poddavki")
        return std::make_shared<ZQPMFilterShashkiTimes>(Numbers{1500, 60, 120, 300, 600, 900, 1200, 1800, 2400, 3600});
    return std::make_shared<ZQPMFilterPlaces>(room_->m_places);
}

void ZQPMRoom::setRoom(const std::shared_ptr<ZQMRoom>& room) {
    room_ = room;
    // Cleared before the null check, so that no old filters remain without a room. With no
    // filters, every table passes.
    m_filters.clear();
    if (!room_) return;
    // The order matters: the index becomes part of the file name, and readFilter() treats index 0
    // as the game's own filter. In another order, saved states would reach the wrong filters.
    m_filters = {gameFilter(), std::make_shared<ZQPMFilterSuitable>(),
                 std::make_shared<ZQPMFilterRangeBets>(std::vector<std::string>{"0-200", "200-5000", "5000+"})};
    readFilter();
}

// For m_user 7, handle "nardid" and index 0 this is userData/user7/nardidfilter0. Rooms of the
// same game share their files, since only the handle tells them apart.
std::string ZQPMRoom::filterPath(std::size_t index) const {
    return fmt::format("userData/user{}/{}filter{}", ZQApplication::app()->session()->m_user, room_->m_handle, index);
}

void ZQPMRoom::readFilter() {
    if (!room_) return;
    for (std::size_t i = 0; i < m_filters.size(); ++i) {
        ZQFileString file;
        const bool read = file.load(filterPath(i));
        const std::int32_t state = read ? ZQCommon::stringToInt(file.contentString().value_or("")) : 0;
        // With 3 entries in m_content, states 1 and 2 are kept, while 3 or -1 becomes 0. So a file
        // saved for a longer list can't give an index past the end.
        const bool known = state > 0 && state < static_cast<std::int32_t>(m_filters[i]->m_content.size());
        m_filters[i]->m_currentStateOfTheContent = known ? state : 0;
        // The first filter decides which values the later ones can have.
        if (auto* bets = i == 0 ? marsBets() : nullptr)
            bets->changeBetContent(m_filters[i]->m_currentStateOfTheContent);
    }
}

// changeFilter() and dropFilter() alter only the state in memory, so a change lasts only if this
// is called after them.
void ZQPMRoom::saveFilter() const {
    if (!room_) return;
    for (std::size_t i = 0; i < m_filters.size(); ++i) {
        ZQFileString file;
        file.contentStringSet(std::to_string(m_filters[i]->m_currentStateOfTheContent));
        file.save(filterPath(i));
    }
}

ZQPMFilterNardidBets* ZQPMRoom::marsBets() const {
    if (!room_ || room_->m_handle != "nardid") return nullptr;
    for (const auto& filter : m_filters)
        if (auto* bets = dynamic_cast<ZQPMFilterNardidBets*>(filter.get())) return bets;
    return nullptr;
}

void ZQPMRoom::changeFilter(ZQPMFilter& filter) {
    std::int32_t& state = filter.m_currentStateOfTheContent;
    const std::int32_t before = state;
    // Wraps around: with 3 entries the states go 0, 1, 2, 0. m_content mustn't be empty, as this
    // divides by its size.
    state = (state + 1) % static_cast<std::int32_t>(filter.m_content.size());
    auto* bets = dynamic_cast<ZQPMFilterNardidMars*>(&filter) ? marsBets() : nullptr;
    if (!bets) return;
    bets->changeBetStateWhenMoveFromPreviousStateToCurrentState(before, state);
    bets->changeBetContent(state);
}

void ZQPMRoom::dropFilter(ZQPMFilter& filter) {
    filter.m_currentStateOfTheContent = 0;
}

bool ZQPMRoom::isFilter() const {
    return std::any_of(m_filters.begin(), m_filters.end(), [](const auto& filter) { return filter->isFilter(); });
}

bool ZQPMRoom::isSatisfyFilteringCriteriaWithTable(const Table& table) const {
    return std::all_of(m_filters.begin(), m_filters.end(),
                       [&](const auto& filter) { return filter->isSatisfy(*table); });
}

ZQPMRoom::Tables ZQPMRoom::filter(const Tables& tables) const {
    return m_presentationTables ? m_presentationTables->filter(tables) : Tables();
}

// The map yields tables by ascending id, and the stable sort in fill() keeps that order among
// tables that rank equally.
ZQPMRoom::Tables ZQPMRoom::filter(const std::map<std::int32_t, Table>& tables) const {
    Tables list;
    for (const auto& [id, table] : tables) list.push_back(table);
    return filter(list);
}

void ZQPMRoom::fill(Tables tables) {
    if (m_presentationTables) m_presentationTables->fill(std::move(tables));
}
std::int32_t ZQPMRoom::addToPresentationModel(const Table& table) {
    return m_presentationTables ? m_presentationTables->addToPresentationModel(table) : -1;
}
std::int32_t ZQPMRoom::removeFromPresentationModel(const Table& table) {
    return m_presentationTables ? m_presentationTables->removeFromPresentationModel(table) : -1;
}
std::int32_t ZQPMRoom::updateInPresentationModel(const Table& table) const {
    return m_presentationTables ? m_presentationTables->updateInPresentationModel(table) : -1;
}
ZQPMRoom::Table ZQPMRoom::findTableInPresentationModelWithId(std::int32_t id) const {
    return m_presentationTables ? m_presentationTables->findTableInPresentationModelWithId(id) : nullptr;
}
std::int32_t ZQPMRoom::indexOfTableInPresentationModelWithId(std::int32_t id) const {
    return m_presentationTables ? m_presentationTables->indexOfTableInPresentationModelWithId(id) : -1;
}
bool ZQPMRoom::containsTableInPresentationModel(const Table& table) const {
    return m_presentationTables && m_presentationTables->containsTableInPresentationModel(table);
}
void ZQPMRoom::clean() {
    if (m_presentationTables) m_presentationTables->clean();
}

bool ZQPMRoom::rememberSelection(const Table& table) {
    // A null table leaves the earlier selection in place.
    if (!table) return false;
    // Only the id is kept, so the selection still holds when the list is filled with another
    // object for the same table.
    m_idSelectedTableForRoom = table->m_id();
    return true;
}

bool ZQPMRoom::isSelect(const Table& table) const {
    return table && table->m_id() == m_idSelectedTableForRoom;
}

}  // namespace ZQ::Models
