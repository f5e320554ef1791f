#pragma once
#include "core/Names.h"
#include "core/ZQMObject.h"
#include "models/OrderedMap.h"

namespace ZQ::Models {

/// A node of the lobby's tree, with further categories and rooms. Players see both in the order of m_order.
class ZQMCategory : public ZQMObject {
public:
    explicit ZQMCategory(std::string name = {}, std::int32_t id = 0) : ZQMObject(id), m_name(std::move(name)) {}

    // Add an entry. False, and no change, if there is one with its key already.
    bool subcategoryAdd(const std::shared_ptr<ZQMCategory>& category);
    bool roomAdd(const std::shared_ptr<ZQMRoom>& room);
    bool roomAddFixed(const std::shared_ptr<ZQMRoom>& room);
    /// Follows a path of keys, such as "slots.pirates". Null if one of them is missing.
    std::shared_ptr<ZQMCategory> subcategoryFind(std::string_view path) const;
    std::shared_ptr<ZQMRoom> roomFind(std::string_view name) const;
    /// Searches here, then in everything below.
    std::shared_ptr<ZQMRoom> roomDeepFind(std::string_view name) const;
    std::vector<std::shared_ptr<ZQMRoom>> allRooms() const;
    /// The number of players in the categories and rooms directly below.
    std::int32_t allUsers() const;

    std::string m_name;
    std::int32_t m_userCount = 0;
    std::string m_icon;
    /// Its key in the category above.
    std::string m_path;
    std::string m_type, m_title;
    bool m_mask = false;
    OrderedMap<std::shared_ptr<ZQMCategory>> m_subcategories;
    /// The rooms by their paths.
    OrderedMap<std::shared_ptr<ZQMRoom>> m_rooms;
    std::vector<std::string> m_order;
    std::vector<std::shared_ptr<ZQMRoom>> m_fixedRooms;
    /// The player counts that the server last sent for it.
    std::vector<std::string> m_gameList;

private:
    template <class T>
    bool add(OrderedMap<std::shared_ptr<T>>& list, const std::shared_ptr<T>& entry);
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMCategory;
