/*
 * Keeps a tree of named elements with attributes and text, reads it from XML through pugixml and
 * writes it as XML. Dotted paths lead through the tree: in a.b.c, used for an attribute, a and b
 * are elements and c is the key. find() follows a path and gives null where an element is missing,
 * while make() creates it, so the reading functions leave the tree alone and the adding ones
 * extend it. Loading goes from fromWebResource() through fromResource() to fromString(), and
 * loaded() then reports the outcome to the callback.
 */
#include "core/ZQData.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <pugixml.hpp>

#include "core/ZQCallback.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Resources.h"

namespace ZQ::Common {
namespace {

/// Writing, copying and freeing a tree are recursive, so trees from outside may only have this many levels.
constexpr int maxDepth = 200;

/// Removes the first name from a dotted path and returns it.
std::string_view takeName(std::string_view& path) {
    const std::size_t dot = path.find('.');
    const std::string_view name = path.substr(0, dot);
    path.remove_prefix(dot == std::string_view::npos ? path.size() : dot + 1);
    return name;
}

/// Splits "user.login" into "user" and "login". Returns false if there is only a key.
bool splitKey(std::string_view& path, std::string_view& key) {
    const std::size_t dot = path.rfind('.');
    key = dot == std::string_view::npos ? path : path.substr(dot + 1);
    path = dot == std::string_view::npos ? std::string_view() : path.substr(0, dot);
    return dot != std::string_view::npos;
}

// Line ends and tabs are written as character references, because an XML parser turns them into
// blanks in attribute values. Characters without an entry here are null and are written as they
// are.
constexpr auto escapes = [] {
    std::array<const char*, 256> table{};
    table['&'] = "&amp;";
    table['<'] = "&lt;";
    table['"'] = "&quot;";
    table['\n'] = "&#10;";
    table['\r'] = "&#13;";
    table['\t'] = "&#9;";
    return table;
}();

void writeEscaped(std::string& out, std::string_view text, bool attribute) {
    std::size_t plain = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char* escape = escapes[static_cast<unsigned char>(text[i])];
        if (!escape || (!attribute && (text[i] == '\n' || text[i] == '\t'))) continue;
        // Copies the plain run before the character in one piece: for a<b it appends a and the
        // escape, and b follows after the loop.
        out.append(text, plain, i - plain).append(escape);
        plain = i + 1;
    }
    out.append(text, plain);
}

}  // namespace

ZQDataPtr zqData(std::string_view name) {
    return std::make_shared<ZQData>(name);
}

ZQDataPtr zqDataFromString(std::string_view data) {
    auto element = zqData();
    return element->fromString(data) ? element : nullptr;
}

ZQDataPtr zqDataFromResource(std::string_view path) {
    auto element = zqData();
    return element->fromResource(path) ? element : nullptr;
}

ZQDataPtr zqDataFromWebResource(ZQName path) {
    auto element = zqData();
    return element->fromWebResource(path) ? element : nullptr;
}

ZQDataPtr ZQData::clone(std::string_view name) const {
    auto copy = zqData(name);
    copy->m_attrs = m_attrs;
    copy->m_nodes.reserve(m_nodes.size());
    for (const auto& node : m_nodes) copy->m_nodes.push_back(node->clone());
    return copy;
}

std::int32_t ZQData::error() const {
    if (m_name != "error") return 0;
    return isAttr("id") ? attrInt("id") : attrInt("code");
}

// Names needn't be unique among children; the first match counts, as in nodeIndex().
const ZQData* ZQData::child(std::string_view name) const {
    for (const auto& node : m_nodes)
        if (node->m_name == name) return node.get();
    return nullptr;
}

const ZQData* ZQData::find(std::string_view path) const {
    const ZQData* element = this;
    bool more = true;
    while (element && more) {
        // Worked out before takeName() shortens the path, so the loop still runs once for the last
        // name.
        more = path.find('.') != std::string_view::npos;
        element = element->child(takeName(path));
    }
    return element;
}

ZQDataPtr ZQData::node(std::string_view path) const {
    std::string_view name;
    // find() gives a bare pointer, so the search stops at the parent, whose list holds the shared
    // pointer to return.
    const ZQData* parent = splitKey(path, name) ? find(path) : this;
    const std::int32_t i = parent ? parent->nodeIndex(name) : -1;
    return i < 0 ? nullptr : parent->m_nodes[i];
}

ZQDataPtr ZQData::node(std::int32_t i) const {
    return i >= 0 && i < nodeCount() ? m_nodes[i] : nullptr;
}

std::int32_t ZQData::nodeIndex(std::string_view name) const {
    for (std::size_t i = 0; i < m_nodes.size(); ++i)
        if (m_nodes[i]->m_name == name) return static_cast<std::int32_t>(i);
    return -1;
}

ZQData* ZQData::make(std::string_view path) {
    ZQData* element = this;
    for (bool more = true; more;) {
        more = path.find('.') != std::string_view::npos;
        const std::string_view name = takeName(path);
        const ZQData* found = element->child(name);
        // The pointer stays valid when m_nodes grows, because the list holds pointers and the
        // elements themselves don't move.
        element = found ? const_cast<ZQData*>(found) : element->m_nodes.emplace_back(zqData(name)).get();
    }
    return element;
}

// A dotted path returns its last element, whether found or made. A single name returns null if a
// child of that name exists already.
ZQDataPtr ZQData::nodeAdd(std::string_view path) {
    if (path.find('.') != std::string_view::npos) return make(path)->shared_from_this();
    return child(path) ? nullptr : m_nodes.emplace_back(zqData(path));
}

// Adds the element itself, not a copy, and doesn't check for a child of the same name.
ZQDataPtr ZQData::nodeAdd(ZQDataPtr node) {
    return node ? m_nodes.emplace_back(std::move(node)) : nullptr;
}

ZQDataPtr ZQData::nodeAdd(ZQDataPtr node, std::string_view path) {
    return make(path)->nodeAdd(std::move(node));
}

void ZQData::nodeDel(std::string_view name) {
    if (const std::int32_t i = nodeIndex(name); i >= 0) m_nodes.erase(m_nodes.begin() + i);
}

std::string* ZQData::own(std::string_view key) {
    for (Attribute& attribute : m_attrs)
        if (attribute.key == key) return &attribute.value;
    return nullptr;
}

const std::string* ZQData::value(std::string_view path) const {
    std::string_view key;
    const ZQData* owner = splitKey(path, key) ? find(path) : this;
    return owner ? const_cast<ZQData*>(owner)->own(key) : nullptr;
}

std::optional<std::string> ZQData::attr(std::string_view path) const {
    const std::string* text = value(path);
    return text ? std::optional(*text) : std::nullopt;
}

std::int32_t ZQData::attrInt(std::string_view path) const {
    const std::string* text = value(path);
    return text ? ZQCommon::stringToInt(*text) : 0;
}

std::int64_t ZQData::attrLong(std::string_view path) const {
    const std::string* text = value(path);
    return text ? ZQCommon::stringToLong(*text) : 0;
}

double ZQData::attrDouble(std::string_view path) const {
    const std::string* text = value(path);
    return text ? ZQCommon::stringToDouble(*text) : 0;
}

bool ZQData::attrBool(std::string_view path) const {
    const std::string* text = value(path);
    return text && ZQCommon::stringToBool(*text);
}

// Creates the missing elements on the way and shortens path to the bare key, which the caller then
// looks up in the returned owner.
ZQData* ZQData::makeOwner(std::string_view& path) {
    std::string_view key;
    ZQData* owner = splitKey(path, key) ? make(path) : this;
    path = key;
    return owner;
}

void ZQData::attrAdd(std::string_view path, std::string_view data) {
    // makeOwner() runs before the arguments are evaluated, as C++17 guarantees for such a call, so
    // set() receives the bare key.
    makeOwner(path)->set(path, data);
}

void ZQData::set(std::string_view key, std::string_view data) {
    if (std::string* text = own(key))
        *text = data;
    else
        m_attrs.push_back({std::string(key), std::string(data)});
}

void ZQData::attrAddBool(std::string_view path, bool data, bool useTruFalse) {
    attrAdd(path, useTruFalse ? (data ? "true" : "false") : (data ? "1" : "0"));
}

// Changes only an attribute that exists and returns false otherwise; missing elements on its path
// are created in both cases.
bool ZQData::attrSet(std::string_view path, std::string_view data) {
    std::string* text = makeOwner(path)->own(path);
    if (text) *text = data;
    return text;
}

bool ZQData::attrDel(std::string_view path) {
    return std::erase_if(makeOwner(path)->m_attrs, [&](const Attribute& a) { return a.key == path; }) > 0;
}

std::string ZQData::numberText(std::int64_t number) {
    return std::to_string(number);
}

std::string ZQData::numberText(double number) {
    // fmt writes the shortest digits that read back as the same number, with a decimal point in
    // every locale.
    return fmt::format("{}", number);
}

void ZQData::write(std::string& out, const char* beforeChild) const {
    out.append(1, '<').append(m_name);
    for (const Attribute& attribute : m_attrs) {
        out.append(1, ' ').append(attribute.key).append("=\"");
        writeEscaped(out, attribute.value, true);
        out += '"';
    }
    if (m_nodes.empty() && (!m_data || m_data->empty())) {
        out += "/>";
        return;
    }
    out += '>';
    if (m_data) writeEscaped(out, *m_data, false);
    for (const auto& node : m_nodes) {
        out += beforeChild;
        // Children get an empty beforeChild, so toPrettyString() puts only the first level on
        // lines of its own.
        node->write(out, "");
    }
    out.append("</").append(m_name).append(1, '>');
}

std::string ZQData::toString() const {
    std::string out;
    write(out, "");
    return out;
}

std::string ZQData::toPrettyString() const {
    std::string out;
    write(out, "\n  ");
    return out;
}

/// Turns the parser's nodes into elements.
struct ZQData::Reader {
    static bool read(const pugi::xml_node& from, ZQData& to, int depth) {
        if (depth > maxDepth) return false;
        to.m_name = from.name();
        to.m_data.emplace();
        std::size_t count = 0;
        for (auto attribute = from.first_attribute(); attribute; attribute = attribute.next_attribute()) ++count;
        to.m_attrs.reserve(count);
        // Runs before the children are read, so elements made by dotted names stand in front of
        // them.
        for (auto attribute = from.first_attribute(); attribute; attribute = attribute.next_attribute()) {
            const std::string_view name = attribute.name();
            const auto dots = std::count(name.begin(), name.end(), '.');
            // Each dot makes one more level below this element, so the dots count towards the
            // limit: at depth 199, a.b passes and a.b.c doesn't.
            if (dots + depth > maxDepth) return false;
            if (dots == 0)
                to.set(name, attribute.value());
            else
                to.attrAdd(name, attribute.value());  // a dotted name belongs to an element below
        }
        for (auto node = from.first_child(); node; node = node.next_sibling()) {
            // A later run of text replaces an earlier one, so only the last is kept.
            if (node.type() == pugi::node_pcdata)
                to.m_data = node.value();
            else if (node.type() == pugi::node_element && !read(node, *to.m_nodes.emplace_back(zqData()), depth + 1))
                return false;
        }
        return true;
    }
};

bool ZQData::fromString(std::string_view data) {
    if (data.empty()) return false;
    const auto failed = [](const char* why) {
        ZQCommon::log("ZQData", fmt::format("EXCEPTION '{}' , Check if file has UTF8 WITHOUT BOM encoding", why),
                      "red");
        return false;
    };
    pugi::xml_document document;
    // Parses a fragment, so that anything outside the outermost element is noticed.
    const auto result =
        document.load_buffer(data.data(), data.size(), pugi::parse_default | pugi::parse_fragment, pugi::encoding_utf8);
    const pugi::xml_node outermost = document.first_child();
    const bool followed = !outermost.next_sibling().empty();
    // An error behind a complete first element is let through here: that element is still taken
    // over below, but the result is false in the end.
    if (!result && !followed) return failed(result.description());
    if (outermost.type() != pugi::node_element) return failed("No outermost element");
    // Reading into a separate element leaves this one unchanged when the nesting is too deep.
    ZQData element;
    if (!Reader::read(outermost, element, 1)) return failed("Nested too deep");
    // Only these four members are replaced, so a callback kept in m_cb is still there when
    // loaded() runs.
    m_name = std::move(element.m_name);
    m_data = std::move(element.m_data);
    m_nodes = std::move(element.m_nodes);
    m_attrs = std::move(element.m_attrs);
    return followed ? failed("Something follows the outermost element") : true;
}

bool ZQData::fromResource(std::string_view path) {
    const auto text = engine::resources::read(path);
    return text && fromString(*text);
}

bool ZQData::loaded(bool ok) {
    // Takes the callback out first, so that it runs once and may itself start another load on this
    // element.
    if (const auto cb = std::exchange(m_cb, nullptr)) {
        // The event keeps a shared element alive.
        const auto shared = weak_from_this().lock();
        const engine::Value self = shared ? engine::Value(shared) : engine::Value(this);
        cb->execute(zqEvent(eventFromHttp, ok ? 0 : 1, self, self, self));
    }
    return ok;
}

bool ZQData::fromWebResource(ZQName path, std::shared_ptr<ZQCallback> cb) {
    // Must be set before loading, since loaded() runs inside the call below, before this function
    // returns.
    m_cb = std::move(cb);
    return fromWebResource(path);
}

bool ZQData::fromWebResource(ZQName path) {
    // Cuts the path at its first dot, so menu.xml reads the resource menu. A missing path counts
    // as a failure, and the callback still hears of it.
    return loaded(path && fromResource(path->substr(0, path->find('.'))));
}

}  // namespace ZQ::Common
