#include "engine/Template.h"

#include <cctype>
#include <map>
#include <pugixml.hpp>
#include <unordered_set>

#include "engine/Class.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Utf8.h"
#include "engine/World.h"

namespace engine::templates {
namespace {

struct Entry {
    std::string name, kind, path, pack;
    Ref<Object> object;
    bool reading = false;
};

std::map<std::string, Entry, std::less<>>& entries() {
    static std::map<std::string, Entry, std::less<>> entries;
    return entries;
}

std::vector<std::string>& problemList() {
    static std::vector<std::string> problems;
    return problems;
}

struct Anchor {
    const char* name;
    Vec2 min, max;
};
constexpr float H = 0.5f;
const Anchor anchors[] = {
    {"center", {H, H}, {H, H}},     {"left", {0, H}, {0, H}},          {"right", {1, H}, {1, H}},
    {"top", {H, 1}, {H, 1}},        {"bottom", {H, 0}, {H, 0}},        {"topLeft", {0, 1}, {0, 1}},
    {"topRight", {1, 1}, {1, 1}},   {"bottomLeft", {0, 0}, {0, 0}},    {"bottomRight", {1, 0}, {1, 0}},
    {"fill", {0, 0}, {1, 1}},       {"topEdge", {0, 1}, {1, 1}},       {"bottomEdge", {0, 0}, {1, 0}},
    {"leftEdge", {0, 0}, {0, 1}},   {"rightEdge", {1, 0}, {1, 1}},     {"middleRow", {0, H}, {1, H}},
    {"middleColumn", {H, 0}, {H, 1}},
};

}  // namespace

/// Builds one template. Fields are set when the whole tree stands, because they may name objects anywhere below.
class Reader {
public:
    explicit Reader(std::string_view name) : name_(name) {}

    Object* read(const pugi::xml_node& node) {
        Object* root = object(node, world().templates());
        extends_ = std::string_view(node.name()) == "use";
        if (root->name() != name_.substr(name_.find(':') + 1)) problem("the root object is called '{}'", root->name());
        for (const auto& set : sets_) set.component ? field(*set.component, set.name, set.value) : void();
        bindByName(*root);
        return root;
    }

private:
    struct Set {
        Component* component;
        std::string name, value;
    };

    template <class... Args>
    void problem(fmt::format_string<Args...> format, Args&&... args) {
        problemList().push_back(fmt::format("template {}: {}", name_, fmt::format(format, std::forward<Args>(args)...)));
        logError("{}", problemList().back());
    }

    Object* object(const pugi::xml_node& node, Object& parent) {
        Object* made = nullptr;
        if (std::string_view(node.name()) == "use") {
            const Object* source = find(node.attribute("template").value());
            if (!source) problem("there is no template '{}' to use", node.attribute("template").value());
            made = source ? source->clone(&parent) : Object::make("missing", &parent);
        } else {
            made = Object::make("object", &parent);
        }
        for (const auto& attribute : node.attributes()) placeAttribute(*made, attribute);
        for (const auto& child : node.children()) {
            const std::string_view name = child.name();
            if (name == "object" || name == "use")
                added_.emplace(made, object(child, *made));
            else if (name == "set")
                change(child, *made);
            else if (!name.empty() && std::isupper(static_cast<unsigned char>(name[0])))
                component(child, *made);
            else if (child.type() == pugi::node_element)
                problem("an object has no part '{}'", name);
        }
        for (const auto& attribute : node.attributes()) action(*made, attribute);
        return made;
    }

    static bool isPlace(std::string_view name) {
        for (const char* known : {"name", "template", "active", "fill", "anchor", "place", "pivot", "scale", "rotation"})
            if (name == known) return true;
        return false;
    }

    void placeAttribute(Object& object, const pugi::xml_attribute& attribute) {
        const std::string_view name = attribute.name(), value = attribute.value();
        Placement& place = object.place();
        float n[4] = {};
        bool good = true;
        if (name == "name") {
            object.setName(std::string(value));
        } else if (name == "active") {
            object.setActive(value != "false");
            good = value == "true" || value == "false";
        } else if (name == "fill") {
            // Distances from the parent's edges: left, bottom, right, top.
            if ((good = readNumbers(value, n, 4))) {
                place.setAnchors({0, 0}, {1, 1});
                place.setOffsets({n[0], n[1]}, {-n[2], -n[3]});
            }
        } else if (name == "anchor") {
            if (readNumbers(value, n, 4)) return place.setAnchors({n[0], n[1]}, {n[2], n[3]});
            good = false;
            for (const Anchor& anchor : anchors)
                if (value == anchor.name) {
                    place.setAnchors(anchor.min, anchor.max);
                    good = true;
                }
        } else if (name == "place") {
            if ((good = readNumbers(value, n, 4))) {
                place.setAnchored({n[0], n[1]});
                place.setSizeDelta({n[2], n[3]});
            }
        } else if (name == "pivot") {
            if ((good = readNumbers(value, n, 2))) place.setPivot({n[0], n[1]});
        } else if (name == "scale") {
            if ((good = readNumbers(value, n, 1))) place.setScale(Vec3(n[0]));
        } else if (name == "rotation") {
            if ((good = readNumbers(value, n, 1))) place.setAngles({0, 0, n[0]});
        }
        if (!good) problem("'{}' of '{}' cannot be \"{}\"", name, object.name(), value);
    }

    /// Whatever else stands at an object is an action of its control: click, change, submit…
    void action(Object& object, const pugi::xml_attribute& attribute) {
        if (isPlace(attribute.name())) return;
        for (Component* component : object.components())
            if (component->classInfo().field(attribute.name())) {
                sets_.push_back({component, attribute.name(), attribute.value()});
                return;
            }
        problem("nothing on '{}' has '{}'", object.name(), attribute.name());
    }

    void component(const pugi::xml_node& node, Object& object) {
        const ClassInfo* kind = ClassInfo::find(node.name());
        if (!kind) return problem("there is no class '{}'", node.name());
        Component* component = object.add(*kind);
        if (!component) return problem("'{}' is a base only", node.name());
        own_.insert(component);
        for (const auto& attribute : node.attributes()) later(*component, attribute.name(), attribute.value());
        for (const auto& list : node.children())
            for (const auto& item : list.children()) later(*component, list.name(), item.attribute("value").value());
    }

    void later(Component& component, std::string_view name, std::string_view value) {
        if (name == "enabled")
            component.setEnabled(value != "false");
        else
            sets_.push_back({&component, std::string(name), std::string(value)});
    }

    /// <set at="Icon" Image.sprite="icons/enter" active="false"/>; in it lists as <Dropdown.options><item value="…"/></…>
    /// and objects to put there.
    void change(const pugi::xml_node& node, Object& used) {
        const char* at = node.attribute("at").value();
        Object* object = *at ? used.findPath(at) : &used;
        if (!object) return problem("'{}' has no '{}'", used.name(), at);
        for (const auto& attribute : node.attributes()) {
            const std::string_view name = attribute.name();
            if (name == "at") continue;
            if (name.find('.') != std::string_view::npos)
                changeField(*object, name, attribute.value());
            else if (isPlace(name))
                placeAttribute(*object, attribute);
            else
                action(*object, attribute);
        }
        for (const auto& part : node.children()) {
            const std::string_view name = part.name();
            if (name == "object" || name == "use")
                added_.emplace(&used, this->object(part, *object));
            else
                for (const auto& item : part.children()) changeField(*object, name, item.attribute("value").value());
        }
    }

    /// A field by its component's class and its own name: "Image.sprite".
    void changeField(Object& object, std::string_view name, const char* value) {
        const std::size_t dot = name.find('.');
        const ClassInfo* kind = ClassInfo::find(name.substr(0, dot));
        Component* found = nullptr;
        for (Component* component : object.components())
            if (kind && component->classInfo().isA(*kind)) found = component;
        if (found && dot != std::string_view::npos)
            later(*found, name.substr(dot + 1), value);
        else
            problem("'{}' has no component '{}'", object.name(), name.substr(0, dot));
    }

    void field(Component& component, const std::string& name, const std::string& value) {
        const FieldInfo* field = component.classInfo().field(name);
        if (!field) return problem("{} has no field '{}'", component.classInfo().name(), name);
        // The first item of a list takes the place of those that a used template has in it.
        if (set_.emplace(&component, field).second) field->clear(component);
        if (!field->read(component, value))
            problem("{} on '{}' cannot have {}=\"{}\"", component.classInfo().name(), component.object().name(), name, value);
    }

    void bindByName(Object& object) {
        for (Component* component : object.components())
            component->classInfo().eachField([&](const FieldInfo& field) {
                if (set_.contains({component, &field}) || !field.unbound(*component)) return;
                const bool own = own_.contains(component);
                if (bindNearest(*component, field, own ? object.children() : ownChildren(object), false)) return;
                // A template that is another one with a class of its own means that one's parts.
                if (own && extends_) bindNearest(*component, field, object.children(), true);
            });
        extends_ = false;
        for (Object* child : ownChildren(object)) bindByName(*child);
    }

    /// What this template itself put below an object: the parts of used templates are bound already.
    std::vector<Object*> ownChildren(Object& object) const {
        std::vector<Object*> own;
        const auto [first, last] = added_.equal_range(&object);
        for (auto added = first; added != last; ++added) own.push_back(added->second);
        return own;
    }

    bool bindNearest(Component& component, const FieldInfo& field, std::vector<Object*> level, bool intoUsed) {
        std::string_view name = field.name;
        if (name.starts_with("m_")) name.remove_prefix(2);
        const std::string wanted = lowerCase(name);
        while (!level.empty()) {
            std::vector<Object*> next;
            for (Object* object : level) {
                if (lowerCase(object->name()) == wanted && field.bind(component, object)) return true;
                const auto below = intoUsed ? object->children() : ownChildren(*object);
                next.insert(next.end(), below.begin(), below.end());
            }
            level = std::move(next);
        }
        return false;
    }

    struct Hash {
        std::size_t operator()(const std::pair<Component*, const FieldInfo*>& key) const {
            return std::hash<const void*>()(key.first) * 31 + std::hash<const void*>()(key.second);
        }
    };

    std::string name_;
    bool extends_ = false;  // the root, which is bound first, is another template
    std::vector<Set> sets_;
    std::multimap<const Object*, Object*> added_;
    std::unordered_set<const Component*> own_;
    std::unordered_set<std::pair<Component*, const FieldInfo*>, Hash> set_;
};

void scan(std::string_view pack) {
    for (const std::string& path : resources::list(resources::inPack(pack, "templates"))) {
        const std::size_t slash = path.rfind('/');
        const std::size_t first = path.find('/');
        const std::string name = resources::inPack(pack, path.substr(slash + 1));
        const std::string kind = slash > first ? path.substr(first + 1, path.find('/', first + 1) - first - 1) : "";
        Entry& entry = entries()[lowerCase(name)];
        if (!entry.path.empty() && entry.path != path) {
            problemList().push_back(fmt::format("two templates are called '{}'", name));
            logError("{}", problemList().back());
        }
        entry = {name, resources::inPack(pack, kind), path, std::string(pack), {}, false};
    }
}

static Entry* look(std::string_view name) {
    return resources::Within::firstOf(name, [](const std::string& name) {
        const auto found = entries().find(lowerCase(name));
        return found == entries().end() ? nullptr : &found->second;
    });
}

std::string fullName(std::string_view name) {
    const Entry* entry = look(name);
    return entry ? entry->name : "";
}

Object* find(std::string_view name) {
    Entry* found = look(name);
    if (!found) return nullptr;
    Entry& entry = *found;
    if (entry.object || entry.path.empty() || entry.reading) return entry.object;
    entry.reading = true;  // one that uses itself finds nothing
    const auto text = resources::read(entry.path);
    const resources::Within within(entry.pack);
    Object* object = text ? read(*text, entry.name) : nullptr;
    entry.reading = false;
    return object;
}

Object* read(std::string_view xml, std::string_view name) {
    pugi::xml_document document;
    const auto result = document.load_buffer(xml.data(), xml.size(), pugi::parse_default);
    if (!result) {
        problemList().push_back(fmt::format("template {}: {} at {}", name, result.description(), result.offset));
        logError("{}", problemList().back());
        return nullptr;
    }
    Object* object = Reader(name).read(document.document_element());
    Entry& entry = entries()[lowerCase(name)];
    if (entry.name.empty()) entry.name = name;
    if (entry.object) entry.object->destroy();
    entry.object = object;
    return object;
}

std::vector<std::string> names(std::string_view kind) {
    std::vector<std::string> names;
    for (const auto& [key, entry] : entries())
        if (entry.kind == kind) names.push_back(entry.name);
    return names;
}

const std::vector<std::string>& problems() { return problemList(); }

}  // namespace engine::templates
