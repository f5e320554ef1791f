#pragma once
#include "core/ZQObject.h"

namespace ZQ::Common {

/// Base of every model: a number, a key, and the index that collections use (the key, or the number as text).
/// Constructors don't reach a derived onIndexChange(): models that need it set their id or key after construction.
class ZQMObject : public ZQObject {
public:
    ZQMObject() = default;
    explicit ZQMObject(std::int32_t id);
    explicit ZQMObject(std::string key);

    virtual std::int32_t m_id() const { return id_; }
    virtual void m_id(std::int32_t id);
    const std::string& m_key() const { return key_; }
    void m_key(std::string key);
    const std::string& m_index() const { return index_; }
    void m_index(std::string index);

    virtual void onIndexChange() {}

private:
    std::int32_t id_ = 0;
    std::string key_, index_;
};

}  // namespace ZQ::Common

using ZQ::Common::ZQMObject;
