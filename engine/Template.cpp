/*
 * Turns XML texts into trees of objects below world().templates() and keeps them in one table by
 * lower-case name. scan() only notes which files there are; load() reads one when it is first
 * asked for, through make() and a Reader, and a template that uses another calls load() again in
 * the middle of its own reading. Mistakes are logged and collected, and reading goes on past most
 * of them. A tree whose classes still lack something they need can be used by other templates,
 * which may add it, but find() doesn't hand it out.
 */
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

// The name is kept as written, while the key in the table is its lower-case form. An entry without
// a path was given as text by read(), so load() can't read it again.
struct Entry {
    std::string name, kind, path, pack;
    // A weak reference: the tree belongs to the world, and once it is gone load() reads the file
    // anew.
    WeakRef<Object> object;
    bool reading = false;
    bool complete = true;  // whether each class in it has the references that it needs, or stand-ins for them
};

// A map leaves its entries where they are when others are added, so a pointer from look() stays
// good through nested reading.
std::map<std::string, Entry, std::less<>>& entries() {
    static std::map<std::string, Entry, std::less<>> entries;
    return entries;
}

std::vector<std::string>& problemList() {
    static std::vector<std::string> problems;
    return problems;
}
void tell(std::string problem) {
    logError("{}", problem);
    problemList().push_back(std::move(problem));
}

// The two corners of the anchors as shares of the parent, from 0 at the left and bottom to 1 at
// the right and top. "topEdge" goes from {0, 1} to {1, 1}: the full width, at the upper edge.
struct Anchor {
    const char* name;
    Vec2 min, max;
};
constexpr float H = 0.5f;
const Anchor anchors[] = {
    {"center", {H, H}, {H, H}},       {"left", {0, H}, {0, H}},       {"right", {1, H}, {1, H}},
    {"top", {H, 1}, {H, 1}},          {"bottom", {H, 0}, {H, 0}},     {"topLeft", {0, 1}, {0, 1}},
    {"topRight", {1, 1}, {1, 1}},     {"bottomLeft", {0, 0}, {0, 0}}, {"bottomRight", {1, 0}, {1, 0}},
    {"fill", {0, 0}, {1, 1}},         {"topEdge", {0, 1}, {1, 1}},    {"bottomEdge", {0, 0}, {1, 0}},
    {"leftEdge", {0, 0}, {0, 1}},     {"rightEdge", {1, 0}, {1, 1}},  {"middleRow", {0, H}, {1, H}},
    {"middleColumn", {H, 0}, {H, 1}},
};

/// Finds out whether a file is nested too deep: whoever walks the objects made of it would run out of stack.
struct Depth : pugi::xml_tree_walker {
    // False stops the walk, and traverse() returns it to make(), which then refuses the file.
    bool for_each(pugi::xml_node&) override { return depth() < 200; }
};

}  // namespace

// Declared ahead because reading is recursive: Reader calls load() for a used template, and load()
// makes another Reader.
static const Entry* load(std::string_view name);

/// Builds one template. Fields are set when the whole tree stands, because they may name objects anywhere below.
class Reader {
public:
    /// `file` is for messages about mistakes in it.
    Reader(std::string_view name, std::string_view file, std::string_view text)
        : name_(name), file_(file), text_(text) {}

    // The order matters. Written values go first, and set_ remembers them, so that binding by name
    // leaves those fields alone; the check comes last, when whatever is still unbound is really
    // missing.
    Object* read(const pugi::xml_node& node) {
        Object* root = object(node, world().templates());
        extends_ = std::string_view(node.name()) == "use";
        // Without a colon find() gives npos, and adding 1 makes that 0, so the whole name is
        // compared; "pack:Shop" is compared as "Shop". A difference is reported, but the tree is
        // still used.
        if (root->name() != name_.substr(name_.find(':') + 1))
            problem(node, "the root object is called '{}', not '{}' like its file", root->name(), name_);
        for (const auto& set : sets_) field(set);
        bindByName(*root);
        check(*root);
        return root;
    }

    /// Whether each class in it has the references that it needs, or stand-ins for them.
    bool complete() const { return complete_; }

private:
    // A value that waits until the whole tree stands. The node is kept to give the line in a
    // message.
    struct Set {
        pugi::xml_node node;
        Component* component;
        std::string name, value;
    };

    template <class... Args>
    void problem(const pugi::xml_node& node, fmt::format_string<Args...> format, Args&&... args) const {
        tell(place(node) + fmt::format(format, std::forward<Args>(args)...));
    }

    std::string place(const pugi::xml_node& node) const {
        const auto offset = static_cast<std::size_t>(std::max<std::ptrdiff_t>(node.offset_debug(), 0));
        const std::string_view before = text_.substr(0, offset);
        return fmt::format("{}:{}: ", file_, 1 + std::count(before.begin(), before.end(), '\n'));
    }

    void check(Object& object) {
        for (Component* component : object.components())
            component->classInfo().eachField([&](const FieldInfo& field) {
                // Goes on just with fields that have to be bound and still aren't.
                if (field.need != Need::everywhere || !field.unbound(*component)) return;
                // Parts that a used template lacks, and wrong names, are in the log already.
                if (own_.contains(component) && !set_.contains({component, &field})) missing(*component, field);
                // Unlike &&, this calls standIn() even if complete_ is already false, so the other
                // gaps are filled as well.
                complete_ &= standIn(*component, field);
            });
        for (std::size_t i = 0; i < object.children().size(); ++i) check(*object.children()[i]);
    }

    // If a template lacks an object that a class needs, a stand-in takes its place: an object of the field's name, with
    // the wanted component, below an inactive child that is called:
    static constexpr const char* standIns = "stand-ins";

    static bool standIn(Component& component, const FieldInfo& field) {
        const std::string name(objectName(field));
        Object* place = &component.object();
        // Where classes need each other in a circle, a stand-in further up serves again.
        for (Object *above = place, *holder; (holder = above->parent()); above = holder)
            if (holder->name() == standIns && above->name() == name && field.bind(component, above)) return true;
        const std::type_info* type = field.kind();
        const ClassInfo* kind = type ? ClassInfo::of(*type) : nullptr;
        // The field wants a type that no known class stands for, so no object can be made to suit
        // it, and the template stays incomplete. A field without a type is content with a bare
        // object.
        if (type && !kind) return false;
        Object* holder = place->child(standIns);
        if (!holder) holder = Object::make(standIns, place);
        holder->setActive(false);
        Object* object = Object::make(name, holder);
        if (kind) object->add(*kind);
        return field.bind(component, object);
    }

    /// Removes the stand-ins of a used template, since the template that uses it may add what is missing.
    static void removeStandIns(Object& object) {
        if (Object* holder = object.child(standIns)) holder->destroyNow();
        for (Object* child : object.children()) removeStandIns(*child);
    }

    void missing(const Component& component, const FieldInfo& field) const {
        const Object& object = component.object();
        // Climbs to the nearest object that has an element in this file, for the line number. The
        // root has one, so the search ends there at the latest.
        const Object* written = &object;
        while (!nodes_.contains(written)) written = written->parent();
        const std::string_view wanted = objectName(field);
        const Object* found = object.findPath(wanted);
        // Three cases: no object of that name, one written in this file without the wanted
        // component, and one inside a used template, which binding by name doesn't look into.
        const std::string why =
            !found ? fmt::format("there is no '{}' below '{}'", wanted, object.name())
            : nodes_.contains(found)
                ? fmt::format("'{}' has no {}", found->name(), readableName(field.kind()))
                : fmt::format("'{}' lies in a used template and has to be named by its path", found->name());
        const ClassInfo& kind = component.classInfo();
        problem(nodes_.at(written), "{}: {} needs it as {} (a .field, not an .optional, in {})", why, kind.name(),
                field.name, codePlace(field.where));
    }

    /// The name of the object that a field finds by itself: the field's own, without "m_".
    static std::string_view objectName(const FieldInfo& field) {
        // A field m_icon looks for "icon".
        const std::string_view name = field.name;
        return name.starts_with("m_") ? name.substr(2) : name;
    }

    // Makes the object of one element and, through itself, those below it. Fields are just
    // collected in sets_ here, but the place and the active state are applied at once.
    Object* object(const pugi::xml_node& node, Object& parent) {
        Object* made = nullptr;
        if (std::string_view(node.name()) == "use") {
            // May read another file right here, with a Reader of its own.
            const Entry* source = load(node.attribute("template").value());
            if (!source) problem(node, "there is no template '{}' to use", node.attribute("template").value());
            // An empty object takes the place of an unknown template, so that the rest is still
            // read and its mistakes are found too.
            made = source ? source->object->clone(&parent) : Object::make("missing", &parent);
            removeStandIns(*made);
        } else {
            made = Object::make("object", &parent);
        }
        // Comes before anything below is read, and tells later that this object was written here
        // and not brought along by a clone.
        nodes_.emplace(made, node);
        putInPlace(node, *made);
        for (const auto& child : node.children()) {
            const std::string_view name = child.name();
            // What is put below is noted in added_ too, because bindByName() and bindNearest()
            // follow these notes to stay out of used templates.
            if (name == "object" || name == "use")
                added_.emplace(made, object(child, *made));
            else if (name == "set")
                change(child, *made);
            else if (isClass(name))
                component(child, *made);
            else if (child.type() == pugi::node_element)
                problem(child, "an object has no part '{}'", name);
        }
        // Comes after the children, since an action needs the component that takes it, and the
        // class elements among them add those.
        for (const auto& attribute : node.attributes()) action(node, *made, attribute);
        return made;
    }

    // Tells <Image> and names with a colon from the parts written in small letters, such as <set>.
    static bool isClass(std::string_view name) {
        return name.find(':') != std::string_view::npos ||
               (!name.empty() && std::isupper(static_cast<unsigned char>(name[0])));
    }

    /// The class of that name. Null if there is none or more than one, which is logged.
    const ClassInfo* classCalled(const pugi::xml_node& node, std::string_view name) const {
        const auto called = ClassInfo::called(name);
        if (called.size() == 1) return called.front();
        // Lists the candidates with where they are defined. One without a namespace gets "::" in
        // front, which shows it apart from its namesakes.
        std::string all;
        for (const ClassInfo* kind : called)
            all += fmt::format("{}{}{} of {}", all.empty() ? "" : ", ",
                               kind->name().find(':') != std::string::npos ? "" : "::", kind->name(),
                               codePlace(kind->where()));
        if (called.empty())
            problem(node, "there is no class '{}'", name);
        else
            problem(node, "'{}' may be {}: write the whole name", name, all);
        return nullptr;
    }

    /// These attributes are applied in this order, however they are written, because some change what others have set.
    static constexpr std::string_view placeNames[] = {"name",   "active", "pivot", "fill",
                                                      "anchor", "place",  "scale", "rotation"};

    void putInPlace(const pugi::xml_node& node, Object& object) {
        // The names come from literals, so data() ends with a zero, as pugixml expects.
        for (const std::string_view name : placeNames)
            if (const auto attribute = node.attribute(name.data())) placeAttribute(node, object, attribute);
    }

    // A value with the wrong count of numbers changes nothing and is reported at the end.
    void placeAttribute(const pugi::xml_node& node, Object& object, const pugi::xml_attribute& attribute) {
        const std::string_view name = attribute.name(), value = attribute.value();
        Transform& place = object.transform();
        float n[4] = {};
        bool good = true;
        if (name == "name") {
            object.setName(std::string(value));
        } else if (name == "active") {
            // Anything but "false" switches the object on, and anything but the two words is
            // reported besides.
            object.setActive(value != "false");
            good = value == "true" || value == "false";
        } else if (name == "fill") {
            // Distances from the parent's edges: left, bottom, right, top.
            if ((good = readNumbers(value, n, 4))) {
                place.setAnchors({0, 0}, {1, 1});
                // The right and top distances point inwards, hence the minus: "10 20 30 40" gives
                // the offsets (10, 20) and (-30, -40).
                place.setOffsets({n[0], n[1]}, {-n[2], -n[3]});
            }
        } else if (name == "anchor") {
            // Either four numbers, the lower left corner and then the upper right one, or a name
            // from the table.
            if (readNumbers(value, n, 4)) return place.setAnchors({n[0], n[1]}, {n[2], n[3]});
            good = false;
            for (const Anchor& anchor : anchors)
                if (value == anchor.name) {
                    place.setAnchors(anchor.min, anchor.max);
                    good = true;
                }
        } else if (name == "place") {
            if ((good = readNumbers(value, n, 4))) {
                place.setAnchoredPosition({n[0], n[1]});
                place.setSizeDelta({n[2], n[3]});
            }
        } else if (name == "pivot") {
            if ((good = readNumbers(value, n, 2))) place.setPivot({n[0], n[1]});
        } else if (name == "scale") {
            if ((good = readNumbers(value, n, 1))) place.setScale(Vec3(n[0]));
        } else if (name == "rotation") {
            if ((good = readNumbers(value, n, 1))) place.setAngles({0, 0, n[0]});
        }
        if (!good) problem(node, "'{}' of '{}' cannot be \"{}\"", name, object.name(), value);
    }

    /// Any other attribute of an object is an action of its control: click, change, submit…
    void action(const pugi::xml_node& node, Object& object, const pugi::xml_attribute& attribute) {
        const std::string_view name = attribute.name();
        // These have been dealt with by object() and putInPlace().
        if (name == "template" || std::count(std::begin(placeNames), std::end(placeNames), name)) return;
        for (Component* component : object.components())
            if (component->classInfo().field(name)) {
                sets_.push_back({node, component, std::string(name), attribute.value()});
                return;
            }
        problem(node, "nothing on '{}' has '{}'", object.name(), name);
    }

    void component(const pugi::xml_node& node, Object& object) {
        const ClassInfo* kind = classCalled(node, node.name());
        if (!kind) return;
        Component* component = object.add(*kind);
        if (!component) return problem(node, "'{}' is a base only", node.name());
        // Marks the component as written in this file, which decides where its fields may search
        // and who reports a gap.
        own_.insert(component);
        for (const auto& attribute : node.attributes()) later(node, *component, attribute.name(), attribute.value());
        // Each item becomes a value of its own for the same field: <options> with the items "a"
        // and "b" gives two entries for options, in that order, and field() adds one after the
        // other.
        for (const auto& list : node.children())
            for (const auto& item : list.children())
                later(item, *component, list.name(), item.attribute("value").value());
    }

    // Switching a component on or off depends on no other object and is done at once; the rest
    // waits in sets_.
    void later(const pugi::xml_node& node, Component& component, std::string_view name, std::string_view value) {
        if (name == "enabled")
            component.setEnabled(value != "false");
        else
            sets_.push_back({node, &component, std::string(name), std::string(value)});
    }

    /// <set at="Icon" Image.sprite="icons/enter" active="false"/>; in it lists as <Dropdown.options><item
    /// value="…"/></…> and objects to put there.
    void change(const pugi::xml_node& node, Object& used) {
        const char* at = node.attribute("at").value();
        // Without "at" the change is meant for the used object itself.
        Object* object = *at ? used.findPath(at) : &used;
        if (!object) return problem(node, "'{}' has no '{}'", used.name(), at);
        putInPlace(node, *object);
        for (const auto& attribute : node.attributes()) {
            const std::string_view name = attribute.name();
            if (name == "at") continue;
            // A dot tells a field of a certain class from an action, for which any component of
            // the object will do.
            if (name.find('.') != std::string_view::npos)
                changeField(node, *object, name, attribute.value());
            else
                action(node, *object, attribute);
        }
        for (const auto& part : node.children()) {
            const std::string_view name = part.name();
            // The new object hangs below the found one but is noted under the used one. Binding
            // doesn't walk through the parts of a used template, so it would never come to an
            // object noted under one of them.
            if (name == "object" || name == "use")
                added_.emplace(&used, this->object(part, *object));
            else
                for (const auto& item : part.children())
                    changeField(item, *object, name, item.attribute("value").value());
        }
    }

    /// A field by its component's class and its own name: "Image.sprite".
    void changeField(const pugi::xml_node& node, Object& object, std::string_view name, const char* value) {
        const std::size_t dot = name.find('.');
        // "Image.sprite" is split into the class Image and the field sprite. Without a dot the
        // whole name is taken for a class and is reported one way or the other.
        const ClassInfo* kind = classCalled(node, name.substr(0, dot));
        if (!kind) return;
        Component* found = nullptr;
        // A component of a derived class will do as well, and if several fit, the last one is
        // taken.
        for (Component* component : object.components())
            if (component->classInfo().isA(*kind)) found = component;
        if (found && dot != std::string_view::npos)
            later(node, *found, name.substr(dot + 1), value);
        else
            problem(node, "'{}' has no component '{}'", object.name(), name.substr(0, dot));
    }

    void field(const Set& set) {
        Component& component = *set.component;
        const FieldInfo* field = component.classInfo().field(set.name);
        if (!field) return problem(set.node, "{} has no field '{}'", component.classInfo().name(), set.name);
        // The first item of a list takes the place of those that a used template has in it.
        if (set_.emplace(&component, field).second) field->clear(component);
        // A value can be read and still lead to no object, which is a mistake if the field has to
        // be bound.
        if (!field->read(component, set.value) || (field->need == Need::everywhere && field->unbound(component)))
            problem(set.node, "{} on '{}' cannot have {}=\"{}\"", component.classInfo().name(),
                    component.object().name(), set.name, set.value);
    }

    void bindByName(Object& object) {
        for (Component* component : object.components())
            component->classInfo().eachField([&](const FieldInfo& field) {
                // What is written in the file goes before what is found by name, and what a used
                // template has bound stays.
                if (set_.contains({component, &field}) || !field.unbound(*component)) return;
                const bool own = own_.contains(component);
                // A component written here may find a used template's root among the children of
                // its object, but not what lies inside it. One that came with a used template sees
                // just the objects that were added to it here.
                if (bindNearest(*component, field, own ? object.children() : ownChildren(object), false)) return;
                // If the root of this template is a used one, a class that was added to it may also find objects inside
                // the used template.
                if (own && extends_) bindNearest(*component, field, object.children(), true);
            });
        // The first call is for the root; the permission to look inside ends with it.
        extends_ = false;
        for (Object* child : ownChildren(object)) bindByName(*child);
    }

    /// The objects that this template itself put below an object: the parts of used templates are bound already.
    std::vector<Object*> ownChildren(Object& object) const {
        std::vector<Object*> own;
        // Equal keys keep the order in which they were added, which is that of the file, and
        // bindNearest() relies on it to choose the first.
        const auto [first, last] = added_.equal_range(&object);
        for (auto added = first; added != last; ++added) own.push_back(added->second);
        return own;
    }

    // Searches level by level, so the nearest object wins, and on one level the first. Names are
    // compared without regard to case, so m_icon finds "Icon". One with the right name that can't
    // be bound doesn't end the search.
    bool bindNearest(Component& component, const FieldInfo& field, std::vector<Object*> level, bool intoUsed) {
        const std::string wanted = lowerCase(objectName(field));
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

    // The standard library has no hash for pairs. A field is known by its address, so
    // classInfo().field() and eachField() have to give the same FieldInfo for it.
    struct Hash {
        std::size_t operator()(const std::pair<const Component*, const FieldInfo*>& key) const {
            return std::hash<const void*>()(key.first) * 31 + std::hash<const void*>()(key.second);
        }
    };

    // Views of strings that belong to the caller, who must keep them as long as the Reader.
    std::string_view name_, file_, text_;
    // The objects that have an element in this file; the others came with a used template.
    std::unordered_map<const Object*, pugi::xml_node> nodes_;
    bool complete_ = true;
    bool extends_ = false;  // whether the root, which is bound first, is a used template
    std::vector<Set> sets_;
    // What this file put below an object, by the object it was noted under, which after a <set>
    // isn't always the parent.
    std::multimap<const Object*, Object*> added_;
    std::unordered_set<const Component*> own_;
    std::unordered_set<std::pair<const Component*, const FieldInfo*>, Hash> set_;
};

static Object* make(Entry& entry, std::string_view text) {
    const std::string file = entry.path.empty() ? entry.name : entry.path + ".xml";
    pugi::xml_document document;
    const auto result = document.load_buffer(text.data(), text.size(), pugi::parse_default);
    // Measured before Reader starts, as Reader itself goes down the tree by recursion.
    Depth depth;
    const bool deep = !document.traverse(depth);
    if (!result || deep) {
        tell(fmt::format("{}: {}", file,
                         deep ? "nested too deep" : fmt::format("{} at {}", result.description(), result.offset)));
        return nullptr;
    }
    // Keeps handles into the document, which therefore has to be declared first and so outlives
    // it.
    Reader reader(entry.name, file, text);
    Object* object = reader.read(document.document_element());
    // The old tree goes only when the new one stands; a text that can't be parsed has returned
    // above and leaves the entry as it was.
    if (entry.object) entry.object->destroy();
    entry.object = object;
    entry.complete = reader.complete();
    return object;
}

void scan(std::string_view pack) {
    for (const std::string& path : resources::list(resources::inPack(pack, "templates"))) {
        const std::size_t slash = path.rfind('/');
        const std::size_t first = path.find('/');
        const std::string name = resources::inPack(pack, path.substr(slash + 1));
        // The kind is the folder right below the first one: "templates/shop/big/Cell" gives
        // "shop", and "templates/Cell" gives none.
        const std::string kind = slash > first ? path.substr(first + 1, path.find('/', first + 1) - first - 1) : "";
        Entry& entry = entries()[lowerCase(name)];
        // Two files of one name are reported, and the one listed later takes the entry. The same
        // file scanned again is no mistake.
        if (!entry.path.empty() && entry.path != path)
            tell(fmt::format("two templates are called '{}': {}.xml and {}.xml", name, entry.path, path));
        // Also drops the reference to a tree that was read before, so the next load() reads the
        // file again.
        entry = Entry();
        entry.name = name;
        entry.kind = resources::inPack(pack, kind);
        entry.path = path;
        entry.pack = pack;
    }
}

static Entry* look(std::string_view name) {
    return resources::Within::firstOf(name, [](const std::string& name) {
        // The key has to be made just as scan() and read() make it, in lower case.
        const auto found = entries().find(lowerCase(name));
        return found == entries().end() ? nullptr : &found->second;
    });
}

std::string fullName(std::string_view name) {
    const Entry* entry = look(name);
    return entry ? entry->name : "";
}

/// Returns a template, complete or not, and reads it first if that wasn't done. Null if there is none or its file can't
/// be read.
static const Entry* load(std::string_view name) {
    Entry* entry = look(name);
    // If A uses A, the inner call comes while reading is set and the object isn't there yet. It
    // returns null, and the Reader reports that there is no such template.
    if (entry && !entry->object && !entry->path.empty() && !entry->reading) {
        entry->reading = true;  // one that uses itself finds nothing
        const resources::Within within(entry->pack);
        // If this fails, the object stays empty, and the next call tries the file once more.
        if (const auto text = resources::read(entry->path)) make(*entry, *text);
        entry->reading = false;
    }
    return entry && entry->object ? entry : nullptr;
}

Object* find(std::string_view name) {
    const Entry* entry = load(name);
    return entry && entry->complete ? entry->object.get() : nullptr;
}

// Takes the text from the caller instead of a file. If the name is known already, its entry is
// kept and the new tree replaces the old one. The tree is returned even if it is incomplete.
Object* read(std::string_view xml, std::string_view name) {
    Entry& entry = entries()[lowerCase(name)];
    if (entry.name.empty()) entry.name = name;
    return make(entry, xml);
}

std::vector<std::string> names(std::string_view kind) {
    std::vector<std::string> names;
    // The names come in the order of their lower-case keys, and a kind from a pack has to be asked
    // for in the form that inPack() gives it.
    for (const auto& [key, entry] : entries())
        if (entry.kind == kind) names.push_back(entry.name);
    return names;
}

const std::vector<std::string>& problems() {
    // This is the list itself, not a copy, so it grows as further templates are read.
    return problemList();
}

}  // namespace engine::templates
