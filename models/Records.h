#pragma once
#include <memory>
#include <vector>

namespace ZQ::Models {

// Lists of records that keep the order in which they were added. Records are found by their ids.

template <class Record>
std::shared_ptr<Record> recordOf(const std::vector<std::shared_ptr<Record>>& list, std::int32_t id) {
    for (const auto& record : list)
        if (record->m_id() == id) return record;
    return nullptr;
}

/// Adds the record, unless the list has one with this id already. Returns the one that is in the list.
template <class Record>
std::shared_ptr<Record> addRecord(std::vector<std::shared_ptr<Record>>& list, const std::shared_ptr<Record>& record) {
    if (auto known = recordOf(list, record->m_id())) return known;
    return list.emplace_back(record);
}

}  // namespace ZQ::Models
