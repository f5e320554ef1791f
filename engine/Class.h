#pragma once
#include <memory>
#include <source_location>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/Fields.h"
#include "engine/Value.h"

namespace engine {

struct Action;
class Arranger;
class Sized;

/// A place in the code for messages, such as "screens/ZQSLogon.cpp:12".
std::string codePlace(const std::source_location& where);

/// Which of the client's own templates must give a reference field an object, component or template; a test fails
/// otherwise. A template that lacks one needed `everywhere` gets an invisible stand-in for it.
enum class Need { none, inSomeTemplate, everywhere };

/// A field of a component class that templates may set and clones copy.
class FieldInfo {
public:
    FieldInfo(std::string_view name, Need need, const std::source_location& where)
        : name(name), need(need), where(where) {}
    virtual ~FieldInfo() = default;
    virtual bool read(Component& owner, std::string_view text) const = 0;
    virtual void copy(const Component& from, Component& to) const = 0;
    /// Empties a list, since read() only adds to it. Does nothing for other fields.
    virtual void clear(Component&) const {}
    /// Whether the field refers to an object, component or template, but to none yet.
    virtual bool unbound(const Component&) const { return false; }
    /// Whether the field names a template that doesn't exist or lacks the wanted component. Reads that template.
    virtual bool misled(const Component&) const { return false; }
    /// The class or interface that the field refers to; null if it takes any object, or if it is no reference.
    virtual const std::type_info* kind() const { return nullptr; }
    /// Sets a reference field to `object`, or to its component of the wanted class. False if it has none.
    virtual bool bind(Component&, Object*) const { return false; }
    /// The field itself if it is a float, so that an animation can change it; else null.
    virtual float* number(Component&) const { return nullptr; }
    /// The field itself if it is an action that a control calls; else null.
    virtual const Action* action(const Component&) const { return nullptr; }

    const std::string name;
    const Need need;
    const std::source_location where;  // where the class declares it; not set for optional fields
};

/// An operation of a component class that templates may bind to a control.
class OperationInfo {
public:
    explicit OperationInfo(std::string_view name) : name(name) {}
    virtual ~OperationInfo() = default;
    /// Returns false if the operation takes another kind of value.
    virtual bool call(Component& owner, const Value& value) const = 0;

    const std::string name;
};

/// The engine's description of a component class: how to make one, and what templates may set and call.
class ClassInfo {
public:
    /// The classes that a template may mean by `name`: "ZQ::Common::Clock", "::Clock" outside of all namespaces, or
    /// only the part behind the last "::". More than one is a mistake: the template has to write the full name, or two
    /// classes have the same full name.
    static std::vector<const ClassInfo*> called(std::string_view name);
    /// All described classes, sorted by the last part of their names.
    static std::vector<const ClassInfo*> all();
    /// A message for each two classes that have the same full name.
    static const std::vector<std::string>& doubled();
    /// The description of T, still empty if none was declared.
    template <class T>
    static ClassInfo& of();
    /// The described class of that type; null if it has no description, as an interface.
    static const ClassInfo* of(const std::type_info& type);

    const std::string& name() const { return name_; }
    /// Where the class is described.
    const std::source_location& where() const { return where_; }
    Component* make() const { return make_(); }
    /// The component as a Sized or an Arranger; null if it is none. A dynamic_cast would take most of a layout's time.
    Sized* sized(Component& component) const { return sized_(component); }
    Arranger* arranger(Component& component) const { return arranger_(component); }
    /// Whether `kind` is this class or one of its bases.
    bool isA(const ClassInfo& kind) const;
    const FieldInfo* field(std::string_view name) const;
    const OperationInfo* operation(std::string_view name) const;
    void copyFields(const Component& from, Component& to) const;
    template <class F>
    void eachField(F&& visit) const {
        for (const auto& base : bases_) base->eachField(visit);
        for (const auto& field : fields_) visit(*field);
    }

private:
    template <class T>
    friend class Class;
    ClassInfo(const std::type_info& type, Component* (*make)(), Sized* (*sized)(Component&),
              Arranger* (*arranger)(Component&))
        : type_(type), name_(type.name()), make_(make), sized_(sized), arranger_(arranger) {}
    template <class Interface, class T>
    static Interface* as(Component& component) {
        if constexpr (std::is_base_of_v<Interface, T>)
            return &static_cast<T&>(component);
        else
            return nullptr;
    }
    void registerAs(std::string_view name, const std::source_location& where);
    void addBase(const ClassInfo& base) { bases_.push_back(&base); }
    void add(std::unique_ptr<FieldInfo> field);
    void add(std::unique_ptr<OperationInfo> operation);
    void add(std::string_view name, void (Component::*operation)());
    template <class M>
    void add(std::string_view name, M Component::*member, Need need, const std::source_location& where);

    const std::type_info& type_;
    std::string name_;
    std::source_location where_;
    Component* (*make_)();
    Sized* (*sized_)(Component&);
    Arranger* (*arranger_)(Component&);
    std::vector<const ClassInfo*> bases_;
    std::vector<std::unique_ptr<FieldInfo>> fields_;
    std::vector<std::unique_ptr<OperationInfo>> operations_;
};

// The templates below treat fields and operations as members of Component, whichever derived class has them. So the
// compiler makes one of these for each type of field, not one for each class that has such a field. Only a member that
// comes from a base beside Component is treated as one of the class itself, the `Holder`.

template <class M, class Holder = Component>
class Field final : public FieldInfo {
public:
    Field(std::string_view name, M Holder::*member, Need need, const std::source_location& where)
        : FieldInfo(name, need, where), member_(member) {}
    bool read(Component& owner, std::string_view text) const override { return readField(of(owner), text, owner); }
    void copy(const Component& from, Component& to) const override { copyField(of(from), of(to)); }
    void clear(Component& owner) const override {
        if constexpr (requires(M list) { list.emplace_back(); }) of(owner).clear();
    }
    bool unbound(const Component& owner) const override { return isUnbound(of(owner)); }
    bool misled(const Component& owner) const override { return isMisled(of(owner)); }
    const std::type_info* kind() const override { return referredKind(static_cast<M*>(nullptr)); }
    bool bind(Component& owner, Object* object) const override { return bindField(of(owner), object); }
    float* number(Component& owner) const override {
        if constexpr (std::is_same_v<M, float>)
            return &of(owner);
        else
            return nullptr;
    }
    const Action* action(const Component& owner) const override {
        if constexpr (std::is_base_of_v<Action, M>)
            return &of(owner);
        else
            return nullptr;
    }

private:
    M& of(Component& owner) const { return static_cast<Holder&>(owner).*member_; }
    const M& of(const Component& owner) const { return static_cast<const Holder&>(owner).*member_; }

    M Holder::*member_;
};

/// `Holder` is Component or the class itself; `Owner` is Component or the base beside it that has the operation. The
/// operation is called as a member of `Owner`: if it were called as one of the class, the sanitizer would report that
/// no such object is at the address.
template <class Holder, class Owner, class Argument>
class Operation final : public OperationInfo {
public:
    using Function = void (Owner::*)(Argument);
    Operation(std::string_view name, Function function) : OperationInfo(name), function_(function) {}
    bool call(Component& owner, const Value& value) const override {
        using Plain = std::remove_cvref_t<Argument>;
        Owner& holder = static_cast<Holder&>(owner);
        if constexpr (std::is_arithmetic_v<Plain> && !std::is_same_v<Plain, bool>) {
            if (auto* whole = value.as<std::int64_t>())
                (holder.*function_)(static_cast<Plain>(*whole));
            else if (auto* number = value.as<double>())
                (holder.*function_)(static_cast<Plain>(*number));
            else
                return false;
            return true;
        } else {
            auto* argument = value.as<Plain>();
            if (argument) (holder.*function_)(*argument);
            return argument != nullptr;
        }
    }

private:
    Function function_;
};

template <class Holder, class Owner>
class PlainOperation final : public OperationInfo {
public:
    PlainOperation(std::string_view name, void (Owner::*function)()) : OperationInfo(name), function_(function) {}
    bool call(Component& owner, const Value&) const override {
        Owner& holder = static_cast<Holder&>(owner);
        (holder.*function_)();
        return true;
    }

private:
    void (Owner::*function_)();
};

template <class M>
void ClassInfo::add(std::string_view name, M Component::*member, Need need, const std::source_location& where) {
    add(std::unique_ptr<FieldInfo>(new Field<M>(name, member, need, where)));
}

// The types of half of all fields. They are compiled once, in Class.cpp.
#define HOUSE_COMMON_FIELD(M) \
    template void ClassInfo::add(std::string_view, M Component::*, Need, const std::source_location&);
#define HOUSE_COMMON_FIELDS(each)                                                                   \
    each(bool) each(int) each(float) each(std::string) each(Color) each(Vec2) each(WeakRef<Object>) \
        each(Template<Object>) each(std::vector<WeakRef<Object>>)
#define HOUSE_EXTERN_FIELD(M) extern HOUSE_COMMON_FIELD(M)
HOUSE_COMMON_FIELDS(HOUSE_EXTERN_FIELD)

/// Describes a component class, next to its code:
///
///     static const engine::Class<ZQSLogon> declaration =
///         engine::Class<ZQSLogon>("ZQSLogon")
///             .base<ZQVSceneBase>()
///             .field("m_login", &ZQSLogon::m_login)
///             .optional("m_hint", &ZQSLogon::m_hint)
///             .operation("onLogonPress", &ZQSLogon::onLogonPress);
template <class T>
class Class {
public:
    explicit Class(std::string_view fullName, const std::source_location& where = std::source_location::current()) {
        info().registerAs(fullName, where);
    }

    template <class Base>
    Class& base() {
        info().addBase(ClassInfo::of<Base>());
        return *this;
    }

    /// Declares a field that templates may set. If it refers to an object, component or template, every template has to
    /// give it one, and the code uses it without a check. Where a template gives none, the log says so and an invisible
    /// stand-in takes its place.
    template <class Owner, class M>
    Class& field(std::string_view name, M Owner::*member,
                 const std::source_location& where = std::source_location::current()) {
        return add(name, member, isReference<M> ? Need::everywhere : Need::none, where);
    }
    /// Declares a reference that may stay null: the code checks it before it uses it.
    template <class Owner, class M>
    requires isReference<M> Class& optional(std::string_view name, M Owner::*member) {
        return add(name, member, Need::none, {});
    }
    /// Like optional(), but a test fails if none of the client's own templates sets the reference, for example because
    /// its object was renamed.
    template <class Owner, class M>
    requires isReference<M> Class& inSomeTemplate(std::string_view name, M Owner::*member,
                                                  const std::source_location& where = std::source_location::current()) {
        return add(name, member, Need::inSomeTemplate, where);
    }

    /// Declares an operation that templates may bind to a control. It takes nothing or one argument: a bool, a number,
    /// a text, or an object such as the pointer event.
    template <class Owner>
    Class& operation(std::string_view name, void (Owner::*operation)()) {
        if constexpr (isComponent<Owner>)
            info().add(name, static_cast<void (Component::*)()>(operation));
        else
            info().add(std::unique_ptr<OperationInfo>(new PlainOperation<T, Owner>(name, operation)));
        return *this;
    }
    template <class Owner, class Argument>
    Class& operation(std::string_view name, void (Owner::*operation)(Argument)) {
        using Kind = std::conditional_t<isComponent<Owner>, Operation<Component, Component, Argument>,
                                        Operation<T, Owner, Argument>>;
        info().add(std::unique_ptr<OperationInfo>(new Kind(name, static_cast<typename Kind::Function>(operation))));
        return *this;
    }

private:
    template <class Owner>
    static constexpr bool isComponent = std::is_base_of_v<Component, Owner>;

    static ClassInfo& info() { return ClassInfo::of<T>(); }
    template <class Owner, class M>
    Class& add(std::string_view name, M Owner::*member, Need need, const std::source_location& where) {
        if constexpr (isComponent<Owner>)
            info().add(name, static_cast<M Component::*>(member), need, where);
        else
            info().add(std::unique_ptr<FieldInfo>(new Field<M, T>(name, member, need, where)));
        return *this;
    }
};

template <class T>
ClassInfo& ClassInfo::of() {
    static ClassInfo info(
        typeid(T),
        []() -> Component* {
            if constexpr (std::is_abstract_v<T> || !std::is_default_constructible_v<T>)
                return nullptr;
            else
                return new T;
        },
        as<Sized, T>, as<Arranger, T>);
    return info;
}

template <class T>
const ClassInfo& classOf() {
    return ClassInfo::of<T>();
}

}  // namespace engine
