/*
 * Keeps the registry of component classes and answers lookups in it. Class declarations fill it
 * through registerAs() and add(); afterwards classes are found by name or type, and their fields
 * and operations by name. Lookups and copying walk from a class through its bases, so a
 * description holds only what its own class declares.
 */
#include "engine/Class.h"

#include <map>

namespace engine {
namespace {
/// All described classes by the last part of their names.
std::multimap<std::string, const ClassInfo*, std::less<>>& classes() {
    // Made on first use, because declarations in other files register during static
    // initialization, whose order across files isn't fixed.
    static std::multimap<std::string, const ClassInfo*, std::less<>> classes;
    return classes;
}
std::vector<std::string>& doubledList() {
    static std::vector<std::string> doubled;
    return doubled;
}
std::string_view lastPart(std::string_view name) {
    const std::size_t colon = name.rfind(':');
    return colon == std::string_view::npos ? name : name.substr(colon + 1);
}
}  // namespace

HOUSE_COMMON_FIELDS(HOUSE_COMMON_FIELD)

std::string codePlace(const std::source_location& where) {
    // "../screens/ZQSLogon.cpp" becomes "screens/ZQSLogon.cpp". For a name of only dots and
    // slashes the search gives npos, which min() cuts to the length.
    std::string_view file = where.file_name();
    // the path is relative to the build folder
    file.remove_prefix(std::min(file.find_first_not_of("./"), file.size()));
    return fmt::format("{}:{}", file, where.line());
}

// "Clock" matches that last part in any namespace, "::Clock" only a class whose full name is
// "Clock".
std::vector<const ClassInfo*> ClassInfo::called(std::string_view name) {
    const std::string_view last = lastPart(name);
    std::vector<const ClassInfo*> called;
    const auto [first, end] = classes().equal_range(last);
    for (auto known = first; known != end; ++known)
        if (name == last || name == known->second->name_ || name == "::" + known->second->name_)
            called.push_back(known->second);
    return called;
}

std::vector<const ClassInfo*> ClassInfo::all() {
    std::vector<const ClassInfo*> all;
    for (const auto& [name, known] : classes()) all.push_back(known);
    return all;
}

// Finds only registered classes: a ClassInfo that of<T>() has made without a declaration isn't in
// the registry.
const ClassInfo* ClassInfo::of(const std::type_info& type) {
    const auto known = all();
    const auto found = std::find_if(known.begin(), known.end(), [&](auto* one) { return one->type_ == type; });
    return found == known.end() ? nullptr : *found;
}

const std::vector<std::string>& ClassInfo::doubled() {
    return doubledList();
}

// The leading "::" restricts the search to full names; without it, a global "Clock" would clash
// with "ZQ::Common::Clock".
void ClassInfo::registerAs(std::string_view name, const std::source_location& where) {
    // Two classes of one name in one namespace are one class to the program: their common ClassInfo comes here twice.
    for (const ClassInfo* known : called("::" + std::string(name)))
        doubledList().push_back(
            fmt::format("two classes are called {}: {} and {}", name, codePlace(known->where_), codePlace(where)));
    // Set only after the loop, which still needs the earlier place when this same ClassInfo is
    // registered again.
    name_ = name;
    where_ = where;
    classes().emplace(lastPart(name_), this);
}

void ClassInfo::add(std::unique_ptr<FieldInfo> field) {
    fields_.push_back(std::move(field));
}

void ClassInfo::add(std::unique_ptr<OperationInfo> operation) {
    operations_.push_back(std::move(operation));
}

void ClassInfo::add(std::string_view name, void (Component::*operation)()) {
    operations_.push_back(std::make_unique<PlainOperation<Component, Component>>(name, operation));
}

bool ClassInfo::isA(const ClassInfo& kind) const {
    return this == &kind || std::any_of(bases_.begin(), bases_.end(), [&](auto* base) { return base->isA(kind); });
}

// The class's own fields come first, so they hide fields of the same name in its bases.
const FieldInfo* ClassInfo::field(std::string_view name) const {
    for (const auto& field : fields_)
        if (field->name == name) return field.get();
    for (const ClassInfo* base : bases_)
        if (const FieldInfo* field = base->field(name)) return field;
    return nullptr;
}

const OperationInfo* ClassInfo::operation(std::string_view name) const {
    for (const auto& operation : operations_)
        if (operation->name == name) return operation.get();
    for (const ClassInfo* base : bases_)
        if (const OperationInfo* operation = base->operation(name)) return operation;
    return nullptr;
}

// Both components must be of this class or derived from it, since the fields cast them without a
// check.
void ClassInfo::copyFields(const Component& from, Component& to) const {
    for (const ClassInfo* base : bases_) base->copyFields(from, to);
    for (const auto& field : fields_) field->copy(from, to);
}

}  // namespace engine
