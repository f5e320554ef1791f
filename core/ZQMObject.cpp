#include "core/ZQMObject.h"

#include "core/ZQCommon.h"

namespace ZQ::Common {

ZQMObject::ZQMObject(std::int32_t id) : id_(id), index_(std::to_string(id)) {}

ZQMObject::ZQMObject(std::string key) : key_(std::move(key)), index_(key_) {}

void ZQMObject::m_id(std::int32_t id) {
    id_ = id;
    index_ = std::to_string(id);
    onIndexChange();
}

void ZQMObject::m_key(std::string key) {
    key_ = std::move(key);
    index_ = key_;
    onIndexChange();
}

void ZQMObject::m_index(std::string index) {
    id_ = ZQCommon::stringToInt(index);
    index_ = std::move(index);
    onIndexChange();
}

}  // namespace ZQ::Common
