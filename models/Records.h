#pragma once
#include <memory>
#include <vector>

namespace ZQ::Models {

// Records that stand in the order in which they came and are found by their ids.

template <class Record>
std::shared_ptr<Record> recordOf(const std::vector<std::shared_ptr<Record>>& list, std::int32_t id) {
    for (const auto& record : list)
        if (record->m_id() == id) return record;
    return nullptr;
}

/// Answers the record that stands there under its id, be it this one or another.
template <class Record>
std::shared_ptr<Record> addRecord(std::vector<std::shared_ptr<Record>>& list, const std::shared_ptr<Record>& record) {
    if (auto known = recordOf(list, record->m_id())) return known;
    return list.emplace_back(record);
}

}  // namespace ZQ::Models
