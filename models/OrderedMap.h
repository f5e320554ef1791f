#pragma once
#include <algorithm>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace ZQ::Models {

/// A small map that keeps its entries in the order in which their keys first came: the order in which players see them.
template <class T, class Key = std::string>
class OrderedMap {
public:
    using Entry = std::pair<Key, T>;
    using Look = std::conditional_t<std::is_same_v<Key, std::string>, std::string_view, Key>;

    /// Null when there is no such key.
    const T* find(Look key) const {
        const auto found =
            std::find_if(entries_.begin(), entries_.end(), [&](const Entry& e) { return e.first == key; });
        return found == entries_.end() ? nullptr : &found->second;
    }
    bool contains(Look key) const { return find(key) != nullptr; }
    /// Adds the key if it is new. The reference is valid until a key is added or erased.
    T& operator[](Look key) {
        if (const T* found = find(key)) return const_cast<T&>(*found);
        return entries_.emplace_back(Key(key), T()).second;
    }

    bool erase(Look key) {
        return std::erase_if(entries_, [&](const Entry& e) { return e.first == key; }) > 0;
    }

    auto begin() const { return entries_.begin(); }
    auto end() const { return entries_.end(); }
    std::size_t size() const { return entries_.size(); }
    bool empty() const { return entries_.empty(); }
    void clear() { entries_.clear(); }

private:
    std::vector<Entry> entries_;
};

}  // namespace ZQ::Models
