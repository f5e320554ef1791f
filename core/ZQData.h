#pragma once
#include <concepts>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/Names.h"
#include "core/ZQObject.h"
#include "engine/Routine.h"

namespace ZQ::Common {

template <class T>
concept Number = (std::integral<T> && !std::same_as<T, bool>) || std::floating_point<T>;

/// An element of a data tree: a name, a text, attributes in the order they were first set, and child elements. Every
/// exchange with the server, every data file and setting is one, written as XML.
///
/// Paths are names joined by dots; each takes the first child of that name, and for attributes the last name is the
/// key: "user.login". Elements are shared, one may be a child of several: clone() makes an independent copy.
class ZQData : public ZQObject, public std::enable_shared_from_this<ZQData> {
public:
    static constexpr const char* eventFromHttp = "/event/zqdata/load/http";

    explicit ZQData(std::string_view name = {}) : m_name(name) {}

    const std::string& name() const { return m_name; }
    void nameSet(std::string_view name) { m_name = name; }
    /// Absent in a new element, empty in one that was read without a text.
    const std::optional<std::string>& data() const { return m_data; }
    void dataSet(std::optional<std::string> data) { m_data = std::move(data); }
    bool isName(std::string_view name) const { return m_name == name; }

    /// Attributes and children, without the text.
    ZQDataPtr clone() const { return clone(m_name); }
    ZQDataPtr clone(std::string_view name) const;

    /// The code that an element named "error" carries; 0 for all others.
    std::int32_t error() const;
    bool isError() const { return error() != 0; }

    ZQDataPtr node(std::string_view path) const;
    ZQDataPtr node(std::int32_t i) const;
    std::int32_t nodeIndex(std::string_view name) const;
    std::int32_t nodeCount() const { return static_cast<std::int32_t>(m_nodes.size()); }
    bool isNode(std::string_view path) const { return find(path) != nullptr; }
    /// A single name makes a new child, and nothing when there is one of that name. A longer path makes what is missing
    /// and answers the element at its end, new or not.
    ZQDataPtr nodeAdd(std::string_view path);
    ZQDataPtr nodeAdd(ZQDataPtr node);
    /// Below the element at the path, which is made where it is missing.
    ZQDataPtr nodeAdd(ZQDataPtr node, std::string_view path);
    void nodeDel(std::string_view name);

    // Reading changes nothing. Writing and attrDel() make the elements that are missing on the way.
    bool isAttr(std::string_view path) const { return value(path) != nullptr; }
    std::optional<std::string> attr(std::string_view path) const;
    std::optional<std::string> attrStr(std::string_view path) const { return attr(path); }
    std::int32_t attrInt(std::string_view path) const;
    std::int64_t attrLong(std::string_view path) const;
    double attrDouble(std::string_view path) const;
    bool attrBool(std::string_view path) const;

    std::int32_t attrCount() const { return static_cast<std::int32_t>(m_attrs.size()); }
    const std::string& attr(std::int32_t i) const { return m_attrs.at(i).key; }
    const std::string& attrName(std::int32_t i) const { return m_attrs.at(i).key; }
    const std::string& attrValue(std::int32_t i) const { return m_attrs.at(i).value; }

    void attrAdd(std::string_view path, std::string_view data);
    /// Truth values are written in two ways: attrAddBool().
    template <Number T>
    void attrAdd(std::string_view path, T data) {
        attrAdd(path, numberText(data));
    }
    void attrAddStr(std::string_view path, std::string_view data) { attrAdd(path, data); }
    void attrAddInt(std::string_view path, std::int32_t data) { attrAdd(path, data); }
    void attrAddLong(std::string_view path, std::int64_t data) { attrAdd(path, data); }
    void attrAddBool(std::string_view path, bool data, bool useTruFalse = false);
    /// Only an attribute that exists.
    bool attrSet(std::string_view path, std::string_view data);
    template <Number T>
    bool attrSet(std::string_view path, T data) {
        return attrSet(path, numberText(data));
    }
    bool attrDel(std::string_view path);

    std::string toString() const;
    /// A line for each direct child, for the log.
    std::string toPrettyString() const;
    std::string toBytes() const { return toString(); }
    /// On malformed text it is false and the element stays as it was; with something behind the outermost element it is
    /// false too, but the element is filled.
    bool fromString(std::string_view data);
    /// A resource of the client, named without extension.
    bool fromResource(std::string_view path);
    /// The same by the name of a file; the handler is called before this returns, with the element as sender, data and
    /// info.
    bool fromWebResource(ZQName path);
    bool fromWebResource(ZQName path, std::shared_ptr<ZQCallback> cb);
    /// Fills the element from a web address, then calls the handler that was set. Run by a component.
    engine::Routine WaitForRequest(std::string path);

    struct Attribute {
        std::string key, value;
    };
    std::string m_name;
    std::optional<std::string> m_data;
    std::vector<ZQDataPtr> m_nodes;
    std::vector<Attribute> m_attrs;
    std::shared_ptr<ZQCallback> m_cb;

private:
    struct Reader;
    static std::string numberText(std::int64_t number);
    static std::string numberText(double number);
    template <Number T>
    static std::string numberText(T number) {
        if constexpr (std::floating_point<T>)
            return numberText(static_cast<double>(number));
        else
            return numberText(static_cast<std::int64_t>(number));
    }

    const ZQData* child(std::string_view name) const;
    const ZQData* find(std::string_view path) const;
    const std::string* value(std::string_view path) const;
    std::string* own(std::string_view key);
    void set(std::string_view key, std::string_view data);
    /// The element at the end of a path, made where it is missing.
    ZQData* make(std::string_view path);
    /// Splits the key off an attribute's path and answers the element that has it, made where it is missing.
    ZQData* makeOwner(std::string_view& path);
    void write(std::string& out, const char* beforeChild) const;
    bool loaded(bool ok);
};

ZQDataPtr zqData(std::string_view name = {});
// Null when it cannot be read.
ZQDataPtr zqDataFromString(std::string_view data);
ZQDataPtr zqDataFromResource(std::string_view path);
ZQDataPtr zqDataFromWebResource(ZQName path);

}  // namespace ZQ::Common

using ZQ::Common::zqData;
using ZQ::Common::zqDataFromResource;
using ZQ::Common::zqDataFromString;
using ZQ::Common::zqDataFromWebResource;
