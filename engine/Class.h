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

/// "screens/ZQSLogon.cpp:12", for who has to mend something there.
std::string codePlace(const std::source_location& where);

/// A field that a template may set and a clone takes along.
class FieldInfo {
public:
    FieldInfo(std::string name, bool needed, const std::source_location& where)
        : name(std::move(name)), needed(needed), where(where) {}
    virtual ~FieldInfo() = default;
    virtual bool read(Component& owner, std::string_view text) const = 0;
    virtual void copy(const Component& from, Component& to) const = 0;
    /// Empties a list, to which read() adds.
    virtual void clear(Component&) const {}
    /// Names an object, component or template, and none yet.
    virtual bool unbound(const Component&) const { return false; }
    /// Names a template that has no such component; reads it.
    virtual bool misled(const Component&) const { return false; }
    /// What it must name, for who looks for the mistake: "ZQVInput", empty when any object will do.
    virtual std::string kind() const { return {}; }
    virtual bool bind(Component&, Object*) const { return false; }
    /// What the control calls, when this is the field for it.
    virtual const Action* action(const Component&) const { return nullptr; }

    const std::string name;
    /// No template may leave it unbound: the code uses it unasked.
    const bool needed;
    const std::source_location where;  // its description
};

/// An operation that a control may call.
class OperationInfo {
public:
    explicit OperationInfo(std::string name) : name(std::move(name)) {}
    virtual ~OperationInfo() = default;
    /// False when the value is not of the kind the operation takes.
    virtual bool call(Component& owner, const Value& value) const = 0;

    const std::string name;
};

/// What the engine knows of a component class: how to make one, and what templates may set and call.
class ClassInfo {
public:
    /// Those that a template may mean by a name: "ZQ::Common::Clock", "::Clock" outside of all namespaces, or the part
    /// behind the last "::" alone. More than one is a mistake: in the template, or because two classes have one full
    /// name.
    static std::vector<const ClassInfo*> called(std::string_view name);
    /// Two classes with one full name, a line each.
    static const std::vector<std::string>& doubled();
    template <class T>
    static ClassInfo& of();

    const std::string& name() const { return name_; }
    /// Its description.
    const std::source_location& where() const { return where_; }
    Component* make() const { return make_(); }
    /// The component's part in layouts, null for none; dynamic_cast would take most of a layout's time.
    Sized* sized(Component& component) const { return sized_(component); }
    Arranger* arranger(Component& component) const { return arranger_(component); }
    /// The class itself or one of its bases.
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
    ClassInfo(std::string name, Component* (*make)(), Sized* (*sized)(Component&), Arranger* (*arranger)(Component&))
        : name_(std::move(name)), make_(make), sized_(sized), arranger_(arranger) {}
    template <class Interface, class T>
    static Interface* as(Component& component) {
        if constexpr (std::is_base_of_v<Interface, T>)
            return &static_cast<T&>(component);
        else
            return nullptr;
    }
    void registerAs(std::string name, const std::source_location& where);

    std::string name_;
    std::source_location where_;
    Component* (*make_)();
    Sized* (*sized_)(Component&);
    Arranger* (*arranger_)(Component&);
    std::vector<const ClassInfo*> bases_;
    std::vector<std::unique_ptr<FieldInfo>> fields_;
    std::vector<std::unique_ptr<OperationInfo>> operations_;
};

/// Describes a component class, next to its code:
///
///     static const engine::Class<ZQSLogon> description =
///         engine::Class<ZQSLogon>("ZQSLogon")
///             .base<ZQVSceneBase>()
///             .field("m_login", &ZQSLogon::m_login)
///             .maybe("m_hint", &ZQSLogon::m_hint)
///             .operation("onLogonPress", &ZQSLogon::onLogonPress);
template <class T>
class Class {
public:
    explicit Class(std::string fullName, std::source_location where = std::source_location::current()) {
        info().registerAs(std::move(fullName), where);
    }

    template <class Base>
    Class& base() {
        info().bases_.push_back(&ClassInfo::of<Base>());
        return *this;
    }

    /// One for an object, component or template must find it: a template where it doesn't is refused, and the code uses
    /// it unasked.
    template <class Owner, class M>
    Class& field(std::string name, M Owner::*member, std::source_location where = std::source_location::current()) {
        return add(std::move(name), static_cast<M T::*>(member), isReference<M>, where);
    }
    /// One that may do without: the code asks before it uses it.
    template <class Owner, class M>
    requires isReference<M> Class& maybe(std::string name, M Owner::*member) {
        return add(std::move(name), static_cast<M T::*>(member), false, {});
    }

    /// Takes nothing, a truth value, a whole number, a number, a text, or an object such as the pointer event.
    template <class Owner>
    Class& operation(std::string name, void (Owner::*operation)()) {
        return add(std::move(name), [operation](T& owner, const Value&) {
            (owner.*operation)();
            return true;
        });
    }
    template <class Owner, class Argument>
    Class& operation(std::string name, void (Owner::*operation)(Argument)) {
        using Plain = std::remove_cvref_t<Argument>;
        return add(std::move(name), [operation](T& owner, const Value& value) {
            if constexpr (std::is_same_v<Plain, bool> || std::is_same_v<Plain, std::string>) {
                auto* argument = value.as<Plain>();
                if (argument) (owner.*operation)(*argument);
                return argument != nullptr;
            } else if constexpr (std::is_arithmetic_v<Plain>) {
                if (auto* whole = value.as<std::int64_t>())
                    (owner.*operation)(static_cast<Plain>(*whole));
                else if (auto* number = value.as<double>())
                    (owner.*operation)(static_cast<Plain>(*number));
                else
                    return false;
                return true;
            } else {
                auto* object = value.as<Plain>();
                if (object) (owner.*operation)(*object);
                return object != nullptr;
            }
        });
    }

private:
    static ClassInfo& info() { return ClassInfo::of<T>(); }

    template <class M>
    struct Field : FieldInfo {
        Field(std::string name, M T::*member, bool needed, const std::source_location& where)
            : FieldInfo(std::move(name), needed, where), member(member) {}
        bool read(Component& owner, std::string_view text) const override {
            return readField(static_cast<T&>(owner).*member, text, owner);
        }
        void copy(const Component& from, Component& to) const override {
            copyField(static_cast<const T&>(from).*member, static_cast<T&>(to).*member);
        }
        void clear(Component& owner) const override {
            if constexpr (requires(M list) { list.emplace_back(); }) (static_cast<T&>(owner).*member).clear();
        }
        bool unbound(const Component& owner) const override { return isUnbound(static_cast<const T&>(owner).*member); }
        bool misled(const Component& owner) const override { return isMisled(static_cast<const T&>(owner).*member); }
        std::string kind() const override { return referredKind(static_cast<M*>(nullptr)); }
        bool bind(Component& owner, Object* object) const override {
            return bindField(static_cast<T&>(owner).*member, object);
        }
        const Action* action(const Component& owner) const override {
            if constexpr (std::is_base_of_v<Action, M>)
                return &(static_cast<const T&>(owner).*member);
            else
                return nullptr;
        }
        M T::*member;
    };

    template <class F>
    struct Operation : OperationInfo {
        Operation(std::string name, F function) : OperationInfo(std::move(name)), function(std::move(function)) {}
        bool call(Component& owner, const Value& value) const override {
            return function(static_cast<T&>(owner), value);
        }
        F function;
    };

    template <class M>
    Class& add(std::string name, M T::*member, bool needed, const std::source_location& where) {
        info().fields_.push_back(std::make_unique<Field<M>>(std::move(name), member, needed, where));
        return *this;
    }
    template <class F>
    Class& add(std::string name, F function) {
        info().operations_.push_back(std::make_unique<Operation<F>>(std::move(name), std::move(function)));
        return *this;
    }
};

template <class T>
ClassInfo& ClassInfo::of() {
    static ClassInfo info(
        typeid(T).name(),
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
