/*
 * Builds and searches a tree of categories and rooms. The adding methods share one template, which
 * keeps the keyed list and m_order in step. Path and deep searches recurse through the
 * subcategories, so a category must not be placed below itself.
 */
#include "models/ZQMCategory.h"

#include "core/ZQCommon.h"
#include "models/ZQMRoom.h"

namespace ZQ::Models {

namespace {

// The list returns a pointer to its stored shared_ptr; this copies it out, so the result outlives
// later changes to the list.
template <class T>
std::shared_ptr<T> find(const OrderedMap<std::shared_ptr<T>>& list, std::string_view key) {
    const auto* found = list.find(key);
    return found ? *found : nullptr;
}

}  // namespace

// The key is m_path as it is now, so it must be set before adding; a later change to it would not
// move the entry.
template <class T>
bool ZQMCategory::add(OrderedMap<std::shared_ptr<T>>& list, const std::shared_ptr<T>& entry) {
    if (!entry || list.contains(entry->m_path)) return false;
    list[entry->m_path] = entry;
    m_order.push_back(entry->m_path);
    return true;
}

bool ZQMCategory::subcategoryAdd(const std::shared_ptr<ZQMCategory>& category) {
    return add(m_subcategories, category);
}

bool ZQMCategory::roomAdd(const std::shared_ptr<ZQMRoom>& room) {
    return add(m_rooms, room);
}

// A room that roomAdd refuses stays out of m_fixedRooms too, so no path gets in twice.
bool ZQMCategory::roomAddFixed(const std::shared_ptr<ZQMRoom>& room) {
    if (!roomAdd(room)) return false;
    m_fixedRooms.push_back(room);
    return true;
}

// "slots.pirates" finds "slots" here and passes "pirates" on. Without a dot, substr takes the
// whole path and the search ends here.
std::shared_ptr<ZQMCategory> ZQMCategory::subcategoryFind(std::string_view path) const {
    const auto dot = path.find('.');
    const auto next = find(m_subcategories, path.substr(0, dot));
    return next && dot != std::string_view::npos ? next->subcategoryFind(path.substr(dot + 1)) : next;
}

std::shared_ptr<ZQMRoom> ZQMCategory::roomFind(std::string_view name) const {
    return find(m_rooms, name);
}

std::shared_ptr<ZQMRoom> ZQMCategory::roomDeepFind(std::string_view name) const {
    if (auto room = roomFind(name)) return room;
    for (const auto& [key, category] : m_subcategories)
        if (auto room = category->roomDeepFind(name)) return room;
    return nullptr;
}

std::vector<std::shared_ptr<ZQMRoom>> ZQMCategory::allRooms() const {
    std::vector<std::shared_ptr<ZQMRoom>> rooms;
    for (const auto& [key, room] : m_rooms) rooms.push_back(room);
    for (const auto& [key, category] : m_subcategories)
        for (auto& room : category->allRooms()) rooms.push_back(std::move(room));
    return rooms;
}

// Uses the stored count of each subcategory and doesn't descend. The sum is 64 bits wide and
// clamped, so large counts can't wrap.
std::int32_t ZQMCategory::allUsers() const {
    std::int64_t users = 0;
    for (const auto& [key, category] : m_subcategories) users += category->m_userCount;
    for (const auto& [key, room] : m_rooms) users += room->m_userCount;
    return static_cast<std::int32_t>(std::clamp<std::int64_t>(users, INT32_MIN, INT32_MAX));
}

}  // namespace ZQ::Models
