#pragma once
#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace ZQ::Models {

/// A small map that keeps its entries in the order in which their keys first came: the order in which players see them.
template <class T>
class InOrder {
public:
    using Entry = std::pair<std::string, T>;

    /// Null when there is no such key.
    const T* find(std::string_view key) const {
        const auto found =
            std::find_if(entries_.begin(), entries_.end(), [&](const Entry& e) { return e.first == key; });
        return found == entries_.end() ? nullptr : &found->second;
    }
    bool contains(std::string_view key) const { return find(key) != nullptr; }
    /// Made when it is new; the reference holds until the next key comes.
    T& operator[](std::string_view key) {
        if (const T* found = find(key)) return const_cast<T&>(*found);
        return entries_.emplace_back(std::string(key), T()).second;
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
