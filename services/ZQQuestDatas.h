#pragma once
#include <algorithm>
#include <map>
#include <vector>

#include "core/ZQData.h"
#include "core/ZQMObject.h"

namespace ZQ::Common::Quest {

/// Base of the data of a quest that can be stored as a tree or a text.
class ZQQuestData : public ZQMObject {
public:
    using ZQMObject::ZQMObject;
    virtual bool fromData(const ZQDataPtr& d) { return d != nullptr; }
    virtual ZQDataPtr toData() const { return zqData("data"); }
    virtual bool fromString(const std::optional<std::string>& s) { return s.has_value(); }
    virtual std::string toString() const { return {}; }
};

/// Values by key that keep the order in which they were added; a unique collection has one value for each key. V is a
/// shared pointer, and null means that there is none.
template <class K, class V>
class ZQQuestDatas : public ZQQuestData {
public:
    explicit ZQQuestDatas(int size = 32, bool unique = true) : m_unique(unique) {
        m_order.reserve(static_cast<std::size_t>(size));
    }

    void clear() {
        m_data.clear();
        m_order.clear();
    }
    int count() const { return static_cast<int>(m_order.size()); }
    int count(const K& k) const {
        const auto found = m_data.find(k);
        return found == m_data.end() ? 0 : static_cast<int>(found->second.size());
    }

    bool add(const K& k, const V& v) {
        std::vector<V>& values = m_data[k];
        if (m_unique ? !values.empty() : has(values, v)) return false;
        values.push_back(v);
        m_order.push_back(v);
        return true;
    }
    /// Removes and returns the first value of a key. Null if there is none.
    V pop(const K& k) {
        const V first = find(k);
        if (first) remove(m_data.find(k), first);
        if (first) m_order.erase(std::find(m_order.begin(), m_order.end(), first));
        return first;
    }
    bool check(const V& v) const { return has(m_order, v); }
    bool contain(const K& k) const { return count(k) > 0; }
    V find(const K& k) const {
        const auto found = m_data.find(k);
        return found == m_data.end() ? nullptr : found->second.front();
    }
    V get(int i) const { return i >= 0 && i < count() ? m_order[static_cast<std::size_t>(i)] : nullptr; }
    V cut(int i) {
        const V value = get(i);
        del(i);
        return value;
    }
    bool del(int i) {
        const V value = get(i);
        if (!value) return false;
        m_order.erase(m_order.begin() + i);
        remove(std::find_if(m_data.begin(), m_data.end(), [&](const auto& entry) { return has(entry.second, value); }),
               value);
        return true;
    }
    V rem(const V& v) { return cut(static_cast<int>(std::find(m_order.begin(), m_order.end(), v) - m_order.begin())); }

    const bool m_unique;
    std::map<K, std::vector<V>> m_data;
    std::vector<V> m_order;

private:
    static bool has(const std::vector<V>& values, const V& v) {
        return std::find(values.begin(), values.end(), v) != values.end();
    }
    /// Removes a value of this key, and the key with its last value.
    void remove(typename std::map<K, std::vector<V>>::iterator key, const V& v) {
        if (key == m_data.end()) return;
        std::erase(key->second, v);
        if (key->second.empty()) m_data.erase(key);
    }
};

class ZQQuestContext : public ZQMObject {
public:
    ZQQuestContext(std::string name, std::string parent) : m_name(std::move(name)), m_parent(std::move(parent)) {}

    const std::string& name() const { return m_name; }
    const std::string& parent() const { return m_parent; }
    std::string path() const { return m_parent.empty() ? m_name : m_parent + "_" + m_name; }
    std::int64_t build() const { return m_timeBuild; }
    bool build(std::int64_t time) {
        m_timeBuild = time;
        return true;
    }
    std::int64_t change() const { return m_timeChange; }
    bool change(std::int64_t time) {
        m_timeChange = time;
        return true;
    }

    std::string m_name, m_parent;
    std::int64_t m_timeBuild = 0, m_timeChange = 0;
};
using ZQQuestContexts = std::map<std::string, std::shared_ptr<ZQQuestContext>>;

}  // namespace ZQ::Common::Quest
