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

/// An element of a data tree: a name, a text, attributes in the order they were first set, and child elements. Messages
/// to and from the server, data files and settings are such trees, written as XML.
///
/// A path is a list of names joined by dots. Each name selects the first child of that name; in an attribute's path the
/// last name is the attribute's key: "user.login". An element may be the child of several others: clone() makes an
/// independent copy.
class ZQData : public ZQObject, public std::enable_shared_from_this<ZQData> {
public:
    static constexpr const char* eventFromHttp = "/event/zqdata/load/http";

    explicit ZQData(std::string_view name = {}) : m_name(name) {}

    const std::string& name() const { return m_name; }
    void nameSet(std::string_view name) { m_name = name; }
    /// Not set in a new element, empty in one that was read without a text.
    const std::optional<std::string>& data() const { return m_data; }
    void dataSet(std::optional<std::string> data) { m_data = std::move(data); }
    bool isName(std::string_view name) const { return m_name == name; }

    /// Copies attributes and children, but not the text.
    ZQDataPtr clone() const { return clone(m_name); }
    ZQDataPtr clone(std::string_view name) const;

    /// Returns the code of an element named "error", and 0 for all others.
    std::int32_t error() const;
    bool isError() const { return error() != 0; }

    ZQDataPtr node(std::string_view path) const;
    ZQDataPtr node(std::int32_t i) const;
    std::int32_t nodeIndex(std::string_view name) const;
    std::int32_t nodeCount() const { return static_cast<std::int32_t>(m_nodes.size()); }
    bool isNode(std::string_view path) const { return find(path) != nullptr; }
    /// With a single name: adds a child, or returns null if there is one of that name. With a longer path: adds the
    /// missing elements, and returns the last one, whether it is new or not.
    ZQDataPtr nodeAdd(std::string_view path);
    ZQDataPtr nodeAdd(ZQDataPtr node);
    /// Adds the node below the element at the path, which is made if it is missing.
    ZQDataPtr nodeAdd(ZQDataPtr node, std::string_view path);
    void nodeDel(std::string_view name);

    // Reading changes nothing. Writing and attrDel() add missing elements of the path.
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
    /// For truth values use attrAddBool(): they have two written forms.
    template <Number T>
    void attrAdd(std::string_view path, T data) {
        attrAdd(path, numberText(data));
    }
    void attrAddStr(std::string_view path, std::string_view data) { attrAdd(path, data); }
    void attrAddInt(std::string_view path, std::int32_t data) { attrAdd(path, data); }
    void attrAddLong(std::string_view path, std::int64_t data) { attrAdd(path, data); }
    void attrAddBool(std::string_view path, bool data, bool useTruFalse = false);
    /// Changes an attribute only if it exists.
    bool attrSet(std::string_view path, std::string_view data);
    template <Number T>
    bool attrSet(std::string_view path, T data) {
        return attrSet(path, numberText(data));
    }
    bool attrDel(std::string_view path);

    std::string toString() const;
    /// Returns a line for each direct child, for the log.
    std::string toPrettyString() const;
    std::string toBytes() const { return toString(); }
    /// Returns false for malformed text, and leaves the element as it was. Anything behind the outermost element also
    /// gives false, but the element is filled.
    bool fromString(std::string_view data);
    /// Reads one of the client's resources, named without its extension.
    bool fromResource(std::string_view path);
    /// The same, but `path` may have an extension, which is ignored. The handler is called before this function
    /// returns; its event has this element as sender, data and info.
    bool fromWebResource(ZQName path);
    bool fromWebResource(ZQName path, std::shared_ptr<ZQCallback> cb);
    /// Fills the element from a web address, then calls the handler m_cb. Must be run as a component's routine.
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
    /// Returns the element at the end of a path, and adds what is missing.
    ZQData* make(std::string_view path);
    /// Splits the key off an attribute's path. Returns the element that holds the attribute, and adds it if it is
    /// missing.
    ZQData* makeOwner(std::string_view& path);
    void write(std::string& out, const char* beforeChild) const;
    bool loaded(bool ok);
};

ZQDataPtr zqData(std::string_view name = {});
// These return null if the data can't be read.
ZQDataPtr zqDataFromString(std::string_view data);
ZQDataPtr zqDataFromResource(std::string_view path);
ZQDataPtr zqDataFromWebResource(ZQName path);

}  // namespace ZQ::Common

using ZQ::Common::zqData;
using ZQ::Common::zqDataFromResource;
using ZQ::Common::zqDataFromString;
using ZQ::Common::zqDataFromWebResource;
