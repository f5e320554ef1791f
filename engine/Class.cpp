#include "engine/Class.h"

#include <map>

namespace engine {
namespace {
std::map<std::string, const ClassInfo*, std::less<>>& classes() {
    static std::map<std::string, const ClassInfo*, std::less<>> classes;
    return classes;
}
std::string_view lastPart(std::string_view name) {
    const std::size_t colon = name.rfind(':');
    return colon == std::string_view::npos ? name : name.substr(colon + 1);
}
}  // namespace

const ClassInfo* ClassInfo::find(std::string_view name) {
    const auto found = classes().find(name);
    return found == classes().end() ? nullptr : found->second;
}

void ClassInfo::registerAs(std::string name) {
    name_ = std::move(name);
    classes().emplace(lastPart(name_), this);
    classes()[name_] = this;
}

bool ClassInfo::isA(const ClassInfo& kind) const {
    return this == &kind || std::any_of(bases_.begin(), bases_.end(), [&](auto* base) { return base->isA(kind); });
}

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

void ClassInfo::copyFields(const Component& from, Component& to) const {
    for (const ClassInfo* base : bases_) base->copyFields(from, to);
    for (const auto& field : fields_) field->copy(from, to);
}

}  // namespace engine
