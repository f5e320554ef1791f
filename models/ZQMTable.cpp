/*
 * Keeps a table's identity, its four lists of users and its seats in step with each other. A
 * player is in m_players once, however many seats they hold, and each seat points to its user.
 * Seat numbers start at 1 and equal the index in m_places plus 1, which placeById relies on, so
 * methods that reorder seats also renumber them. Methods that seat or remove players, or change
 * m_exiters, end by recounting the free seats.
 */
#include "models/ZQMTable.h"

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "models/ZQMConvention.h"
#include "models/ZQMPlace.h"
#include "models/ZQMRoom.h"
#include "models/ZQMUser.h"
#include "services/ZQFile.h"
#include "session/ZQSession.h"

namespace ZQ::Models {

namespace {

using User = std::shared_ptr<ZQMUser>;

// Gives null for an index outside the list, negative ones included, so callers can pass a number
// unchecked.
template <class T>
T at(const std::vector<T>& list, std::int32_t index) {
    return index < 0 || index >= static_cast<std::int32_t>(list.size()) ? nullptr : list[index];
}

// Reads the id of each entry, so the lists must not hold null pointers.
auto position(const std::vector<User>& list, std::int32_t uid) {
    return std::find_if(list.begin(), list.end(), [uid](const User& user) { return user->m_id() == uid; });
}

User find(const std::vector<User>& list, std::int32_t uid) {
    const auto found = position(list, uid);
    return found == list.end() ? nullptr : *found;
}

// Returns the entry that is there already, so a second call with the same id leaves the list
// unchanged.
User add(std::vector<User>& list, std::int32_t uid) {
    if (const User known = find(list, uid)) return known;
    return list.emplace_back(ZQMUser::zqUser(uid));
}

User del(std::vector<User>& list, std::int32_t uid) {
    const auto found = position(list, uid);
    if (found == list.end()) return nullptr;
    // Copied before the erase, which makes the iterator invalid and drops the list's own pointer.
    const User user = *found;
    list.erase(found);
    return user;
}

// The path depends on the user, the app version, the game and the room, but not on the table's
// number, so the tables of a room share one file. It needs an application with a session.
std::string settingsPath(const ZQMTable& table) {
    const auto* app = ZQApplication::app();
    return fmt::format("userData/user{}/app.{}.handle.{}.room.{}", app->session()->id(), app->version(),
                       table.m_handle(), table.m_room());
}

}  // namespace

// The options keep to the table they are made for, so each table creates its own. The other
// constructors all come through here.
ZQMTable::ZQMTable() : convention_(std::make_shared<ZQMConvention>(this)) {}

ZQMTable::ZQMTable(std::string_view path) : ZQMTable() {
    // Gives the table a path even if the text turns out to be no table path and the next call
    // changes nothing.
    updatePath();
    m_path(path);
}

ZQMTable::ZQMTable(std::string handle, std::int32_t room, std::int32_t id) : ZQMTable() {
    // Handle and room are in place before the number is set, because onIndexChange builds the path
    // from all three.
    handle_ = std::move(handle);
    room_ = room;
    m_id(id);
}

// Fields are copied by hand, so one that is added to the class must be added here too, or the copy
// keeps its default. Seats and data trees are duplicated, while the users stay shared.
ZQMTable::ZQMTable(const ZQMTable& table) : ZQMTable(table.handle_, table.room_, table.m_id()) {
    m_wantToQuickPlay = table.m_wantToQuickPlay;
    m_wantToWatch = table.m_wantToWatch;
    m_wantToPlayOnPlace = table.m_wantToPlayOnPlace;
    for (const auto& place : table.m_places) m_places.push_back(std::make_shared<ZQMPlace>(*place));
    m_waiters = table.m_waiters;
    m_players = table.m_players;
    m_watchers = table.m_watchers;
    m_exiters = table.m_exiters;
    m_placeOccupied = table.m_placeOccupied;
    m_placeFree = table.m_placeFree;
    m_bet = table.m_bet;
    m_chipPrice = table.m_chipPrice;
    m_chipCount = table.m_chipCount;
    m_fee = table.m_fee;
    m_private = table.m_private;
    m_observe = table.m_observe;
    m_turnTime = table.m_turnTime;
    m_gameTime = table.m_gameTime;
    m_expandCustom = table.m_expandCustom;
    m_customs2 = table.m_customs2;
    m_expandCustoms2 = table.m_expandCustoms2;
    m_password = table.m_password;
    m_status = table.m_status;
    if (table.m_data) m_data = table.m_data->clone();
    if (table.m_gameNode) m_gameNode = table.m_gameNode->clone();
}

ZQMTable::~ZQMTable() = default;

void ZQMTable::m_path(std::string_view path) {
    const auto parts = ZQCommon::stringToArray(path, "/");
    // "/bura/12/345" splits into four parts, the first one empty.
    if (parts.size() != 4) return;
    handle_ = parts[1];
    room_ = ZQCommon::stringToInt(parts[2]);
    m_id(ZQCommon::stringToInt(parts[3]));
    // Set last, so that the path is the given text whatever setting the number did to it.
    path_ = path;
}

void ZQMTable::m_handle(std::string handle) {
    handle_ = std::move(handle);
    updatePath();
}

void ZQMTable::m_room(std::int32_t room) {
    room_ = room;
    updatePath();
}

void ZQMTable::updatePath() {
    path_ = fmt::format("/{}/{}/{}", handle_, room_, m_id());
}

std::int32_t ZQMTable::gameId() const {
    return ZQConfig::gameId(handle_);
}

// Makes a new object on each call, not the one the lobby holds. Only the handle and number are
// filled in, which is enough for path("."). Its name, stored path and bets need updateName and
// updatePath.
std::shared_ptr<ZQMRoom> ZQMTable::room() const {
    auto room = ZQMRoom::zqRoom();
    room->m_handle = handle_;
    room->m_id(room_);
    return room;
}

ZQDataPtr ZQMTable::toXml() const {
    auto users = zqData("users");
    std::vector<std::optional<std::string>> told;
    for (const auto& place : m_places) {
        if (!place->m_data) continue;
        const auto id = place->m_data->attr("id");
        // A user on several seats is listed once: seats with the ids 7, 9 and 7 give 7 and 9.
        // Entries without an id count as equal, so only the first of them is added.
        if (std::find(told.begin(), told.end(), id) != told.end()) continue;
        told.push_back(id);
        users->nodeAdd(place->m_data);
    }
    return users;
}

ZQDataPtr ZQMTable::toXmlFull() const {
    auto data = zqData("data");
    data->nodeAdd(toXml());
    if (m_gameNode) data->nodeAdd(m_gameNode);
    return data;
}

void ZQMTable::saveTableToFile() const {
    auto data = zqData("data");
    data->attrAdd("table.places", m_places.size());
    data->attrAdd("table.chcn", m_chipCount);
    data->attrAdd("table.chpr", m_chipPrice);
    data->attrAdd("table.bet", m_bet);
    ZQFileData file;
    file.contentDataSet(data);
    file.save(settingsPath(*this));
}

void ZQMTable::readTableFromFile() {
    ZQFileData file;
    if (!file.load(settingsPath(*this)) || !file.contentData()->isNode("table")) return;
    const ZQData& data = *file.contentData();
    const std::int32_t places = data.attrInt("table.places");
    // A count of zero or less leaves the seats and their counters alone.
    if (places > 0) {
        if (places != static_cast<std::int32_t>(m_places.size())) {
            m_places.clear();
            makePlaces(places);
        }
        m_placeOccupied = 0;
        m_placeFree = static_cast<std::int32_t>(m_places.size());
    }
    m_chipCount = data.attrInt("table.chcn");
    m_chipPrice = data.attrInt("table.chpr");
    m_bet = data.attrInt("table.bet");
}

// Empties the table's identity as well as its contents. m_observe goes back to true and
// m_wantToPlayOnPlace to -1, which are their defaults. The options object is cleaned but not
// replaced, so pointers to it stay valid.
void ZQMTable::clean() {
    handle_.clear();
    room_ = 0;
    m_id(0);
    m_wantToWatch = false;
    m_wantToPlayOnPlace = -1;
    m_places.clear();
    for (Users* list : {&m_waiters, &m_players, &m_watchers, &m_exiters}) list->clear();
    m_placeOccupied = m_placeFree = 0;
    m_bet = m_chipPrice = m_chipCount = m_fee = m_turnTime = m_gameTime = 0;
    m_private = false;
    m_observe = true;
    m_expandCustom.clear();
    m_customs2.clear();
    m_expandCustoms2.clear();
    m_password.clear();
    m_status.clear();
    m_data = m_gameNode = nullptr;
    convention_->clean();
}

User ZQMTable::waiter(std::int32_t index) const {
    return at(m_waiters, index);
}
User ZQMTable::player(std::int32_t index) const {
    return at(m_players, index);
}
User ZQMTable::exiter(std::int32_t index) const {
    return at(m_exiters, index);
}
User ZQMTable::watcher(std::int32_t index) const {
    return at(m_watchers, index);
}
std::shared_ptr<ZQMPlace> ZQMTable::place(std::int32_t index) const {
    return at(m_places, index);
}
User ZQMTable::waiterById(std::int32_t uid) const {
    return find(m_waiters, uid);
}
User ZQMTable::playerById(std::int32_t uid) const {
    return find(m_players, uid);
}
User ZQMTable::exiterById(std::int32_t uid) const {
    return find(m_exiters, uid);
}
User ZQMTable::watcherById(std::int32_t uid) const {
    return find(m_watchers, uid);
}

// Searches waiters, players, watchers and exiters in that order, and the first match wins.
User ZQMTable::user(std::int32_t uid) const {
    for (const Users* list : {&m_waiters, &m_players, &m_watchers, &m_exiters})
        if (User found = find(*list, uid)) return found;
    return nullptr;
}

User ZQMTable::playerByPlaceId(std::int32_t pid) const {
    const auto place = placeById(pid);
    return place ? place->m_user : nullptr;
}

// A player can hold several seats. They come in seat order, so lastPlaceForPlayerWithId gives the
// one with the highest number.
ZQMTable::Places ZQMTable::placesForPlayerWithId(std::int32_t uid) const {
    Places places;
    for (const auto& place : m_places)
        if (place->m_user && place->m_user->m_id() == uid) places.push_back(place);
    return places;
}

std::shared_ptr<ZQMPlace> ZQMTable::lastPlaceForPlayerWithId(std::int32_t uid) const {
    const Places places = placesForPlayerWithId(uid);
    return places.empty() ? nullptr : places.back();
}

User ZQMTable::waiterAdd(std::int32_t uid) {
    return add(m_waiters, uid);
}
User ZQMTable::watcherAdd(std::int32_t uid) {
    return add(m_watchers, uid);
}
User ZQMTable::playerAdd(std::int32_t uid) {
    return add(m_players, uid);
}

User ZQMTable::playerAdd(std::int32_t uid, std::int32_t pid) {
    const auto place = placeById(pid);
    // Checked before the user is added, so a refused call doesn't leave a player without a seat in
    // m_players.
    if (!place || place->m_user) return nullptr;
    // For someone who plays here already, this adds no second entry and only gives them another
    // seat.
    place->m_user = playerAdd(uid);
    place->m_data = nullptr;
    updatePlaceFree();
    return place->m_user;
}

// Doesn't look for an earlier entry, unlike the other lists: a user can be in it more than once,
// and exiterDel takes out one entry at a time.
User ZQMTable::exiterAdd(std::int32_t uid) {
    m_exiters.push_back(ZQMUser::zqUser(uid));
    updatePlaceFree();
    return m_exiters.back();
}

User ZQMTable::waiterDel(std::int32_t uid) {
    return del(m_waiters, uid);
}
User ZQMTable::watcherDel(std::int32_t uid) {
    return del(m_watchers, uid);
}

User ZQMTable::exiterDel(std::int32_t uid) {
    const User user = del(m_exiters, uid);
    updatePlaceFree();
    return user;
}

// Frees all the seats of the player. Nothing is added to m_exiters, so the seats count as free
// unless the caller also calls exiterAdd.
User ZQMTable::playerDel(std::int32_t uid) {
    const User user = del(m_players, uid);
    if (!user) return nullptr;
    for (const auto& place : placesForPlayerWithId(uid)) place->m_user = nullptr, place->m_data = nullptr;
    updatePlaceFree();
    return user;
}

// Frees one seat, which must be one of this user's. Null means that the user doesn't play here or
// the seat isn't this table's, and then nothing changes.
User ZQMTable::playerDelFromPlace(std::int32_t uid, const std::shared_ptr<ZQMPlace>& place) {
    const User user = playerById(uid);
    if (!user || !isMine(place)) return nullptr;
    // Counted while the seat is still taken, so 1 means that this is the last one. With two seats
    // the player stays in m_players. If the seat were cleared first, the last one would count as 0
    // and the player would never be removed.
    if (placesForPlayerWithId(uid).size() == 1) del(m_players, uid);
    place->m_user = nullptr;
    place->m_data = nullptr;
    updatePlaceFree();
    return user;
}

User ZQMTable::playerDelFromPlaceId(std::int32_t uid, std::int32_t pid) {
    return playerDelFromPlace(uid, placeById(pid));
}

// Compares pointers, not numbers, so a seat of a copied table is refused even if its number fits.
bool ZQMTable::isMine(const std::shared_ptr<ZQMPlace>& place) const {
    return place && std::find(m_places.begin(), m_places.end(), place) != m_places.end();
}

bool ZQMTable::swapPlace(const std::shared_ptr<ZQMPlace>& oldPlace, const std::shared_ptr<ZQMPlace>& newPlace) {
    if (!isMine(oldPlace) || !isMine(newPlace)) return false;
    doSwapPlace(oldPlace, newPlace);
    return true;
}

// Both seats must be in m_places, which swapPlace checks, because the searches below are used
// without a test. Numbers and positions are both exchanged: if seats 1 and 3 swap, the first
// object gets number 3 and moves to index 2, where placeById(3) finds it.
void ZQMTable::doSwapPlace(const std::shared_ptr<ZQMPlace>& oldPlace, const std::shared_ptr<ZQMPlace>& newPlace) {
    const std::int32_t oldId = oldPlace->m_id();
    oldPlace->m_id(newPlace->m_id());
    newPlace->m_id(oldId);
    std::iter_swap(std::find(m_places.begin(), m_places.end(), oldPlace),
                   std::find(m_places.begin(), m_places.end(), newPlace));
}

// With seats A, B, C and the order 1 to 2, 2 to 3, 3 to 1, the result is C, A, B, numbered 1 to 3
// again.
void ZQMTable::changeOrder(const std::map<std::int32_t, std::int32_t>& order) {
    Places places(m_places.size());
    for (const auto& place : m_places) {
        const auto target = order.find(place->m_id());
        // A missing seat, a number out of range or a target that is used twice ends the call with
        // nothing changed, since the new order is built aside. A null entry marks a position that
        // is still open.
        if (target == order.end() || target->second < 1 || target->second > static_cast<std::int32_t>(places.size()) ||
            places[target->second - 1])
            return;
        places[target->second - 1] = place;
    }
    // Each seat has found a different position by now, so no null entry is left.
    m_places = std::move(places);
    for (std::size_t i = 0; i < m_places.size(); ++i) m_places[i]->m_id(static_cast<std::int32_t>(i) + 1);
}

void ZQMTable::updatePlaceFree() {
    const auto free = std::count_if(m_places.begin(), m_places.end(), [](const auto& place) { return !place->m_user; });
    // Converted to signed numbers first, since the result can be negative. With 4 seats, 1 of them
    // empty, and 2 exiters, free is 1 - 2 = -1 and occupied is 4 + 1 = 5, so the two always add up
    // to the number of seats.
    m_placeFree = static_cast<std::int32_t>(free) - static_cast<std::int32_t>(m_exiters.size());
    m_placeOccupied = static_cast<std::int32_t>(m_places.size()) - m_placeFree;
}

}  // namespace ZQ::Models
