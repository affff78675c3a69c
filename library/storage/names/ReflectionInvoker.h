/*
 * Wraps functions, fields and properties of C++ classes so that they can be called, read and set
 * by name with std::any values. Registration fills a NamedMembers entry with type-erased
 * functions; ReflectionInvoker later looks the entry up, by class name or by the object's own
 * type, and runs them. Both sides rely on one agreement: the object pointer given to a wrapper is
 * the start of a T, the very class that was registered. Address delivers that pointer, and the
 * wrappers cast it back to T.
 */
#pragma once

#include <any>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <type_traits>
#include <typeindex>
#include <utility>
#include <vector>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/Error.h"

namespace vorel {

/// What can be reached of a class by name. A null object reaches the static members only.
struct NamedMembers {
    using Values = std::vector<std::any>;

    struct Method {
        bool isStatic;
        // FindMethod compares these with the arguments before call runs, and call counts on it: it
        // takes one argument for each without checking how many there are.
        std::vector<std::type_index> parameters;
        std::function<std::any(void* object, const Values& arguments)> call;
    };
    /// A field, or a property with its two functions.
    struct Value {
        bool isStatic;
        std::function<std::any(void* object)> get;
        std::function<void(void* object, const std::any& value)> set;
        bool isProperty = false;
        std::optional<bool> mark = {};  // `KeyValueConfigLoader::ApplyEntries` hands on those of one kind
    };

    Text typeName;
    // Several methods may share a name, while a value added under a name already in use replaces
    // the former one.
    std::multimap<Text, Method> methods;
    std::map<Text, Value> values;
    std::function<std::any(int32_t)> toEnumValue;  // of an enumeration
};

/// Reaches classes and their members by names: for what may be absent, or is named by data. Only what was
/// registered can be reached. Register at the start; main thread only.
class ReflectionInvoker {
public:
    using Values = NamedMembers::Values;

    /// Adds members of T: `Register<Lift>(u"station.Lift").Add(u"Call", &Lift::Call).Add(u"floor",
    /// &Lift::floor)`.
    template <typename T>
    class Registration;
    template <typename T>
    static Registration<T> Register(const Text& typeName) {
        return Registration<T>(AddType(typeid(T), typeName));
    }

    // All of these raise an `Error` that names what isn't there. The name of a method may go on with its
    // parameters, in parentheses; the arguments decide among several of one name.

    static NamedMembers& ResolveType(const Text& typeName);
    static NamedMembers& ResolveType(std::type_index type);
    static const NamedMembers::Method& FindMethod(const NamedMembers& type, const Text& method,
                                                  const Values& arguments = {});
    static const NamedMembers::Value& FindProperty(const NamedMembers& type, const Text& name);
    static const NamedMembers::Value& FindField(const NamedMembers& type, const Text& name);

    static std::any InvokeStatic(const Text& typeName, const Text& method, const Values& arguments = {});
    template <typename T>
    static std::any InvokeMethod(T& target, const Text& method, const Values& arguments = {}) {
        // For a polymorphic T, typeid gives the class the object really has, so that class must be
        // registered itself; an entry for its base is not consulted.
        return Invoke(ResolveType(typeid(target)), Address(target), method, arguments);
    }

    template <typename Result>
    static Result InvokeStaticAs(const Text& typeName, const Text& method, const Values& arguments = {}) {
        return As<Result>(InvokeStatic(typeName, method, arguments));
    }
    template <typename Result, typename T>
    static Result InvokeMethodAs(T& target, const Text& method, const Values& arguments = {}) {
        return As<Result>(InvokeMethod(target, method, arguments));
    }

    template <typename Value>
    static Value GetStaticMember(const Text& typeName, const Text& name) {
        return As<Value>(FindValue(ResolveType(typeName), nullptr, name).get(nullptr));
    }
    static void SetStaticMember(const Text& typeName, const Text& name, const std::any& value) {
        FindValue(ResolveType(typeName), nullptr, name).set(nullptr, value);
    }
    template <typename Value, typename T>
    static Value GetMember(T& target, const Text& name) {
        void* const object = Address(target);
        return As<Value>(FindValue(ResolveType(typeid(target)), object, name).get(object));
    }
    template <typename T>
    static void SetMember(T& target, const Text& name, const std::any& value) {
        void* const object = Address(target);
        FindValue(ResolveType(typeid(target)), object, name).set(object, value);
    }

    /// The value of an enumeration that has the number.
    static std::any ToEnumValue(const Text& typeName, int32_t value);

    /// Where the whole object begins, whatever base it is seen as.
    template <typename T>
    static void* Address(T& target) {
        // A dynamic_cast to void* finds the start of the most derived object, but compiles only
        // for polymorphic types. With others, T itself must be the registered class.
        if constexpr (std::is_polymorphic_v<T>)
            return dynamic_cast<void*>(&target);
        else
            return &target;
    }

private:
    static NamedMembers& AddType(std::type_index type, const Text& typeName);
    static std::any Invoke(const NamedMembers& type, void* object, const Text& method,
                           const Values& arguments);
    static const NamedMembers::Value& FindValue(const NamedMembers& type, void* object, const Text& name);

    template <typename Value>
    static Value As(const std::any& value) {
        // The pointer form of any_cast gives null on a mismatch instead of throwing its own
        // exception. The type has to match exactly: an int32_t is not read as an int64_t.
        if (const Value* const held = std::any_cast<Value>(&value)) return *held;
        throw FormatError(std::string("member: the value is not of the type ") + typeid(Value).name());
    }
};

template <typename T>
class ReflectionInvoker::Registration {
public:
    explicit Registration(NamedMembers& type) : type(type) {
        // Only enumerations get this function; for other classes it stays empty, which ToEnumValue
        // reports as missing.
        if constexpr (std::is_enum_v<T>)
            type.toEnumValue = [](int32_t value) { return std::any(static_cast<T>(value)); };
    }

    template <typename Result, typename... Parameters>
    Registration& Add(const Text& name, Result (*function)(Parameters...)) {
        return AddMethod<Result, Parameters...>(
            name, true, [function](void*, Parameters... values) { return function(values...); });
    }
    template <typename Result, typename Owner, typename... Parameters>
    Registration& Add(const Text& name, Result (Owner::*function)(Parameters...)) {
        return AddMethod<Result, Parameters...>(name, false, [function](void* object, Parameters... values) {
            // Owner may be a base of T, as with an inherited method. The pointer is cast to T
            // first, since that is what it points to; the base may lie at another address.
            return (static_cast<T*>(object)->*function)(values...);
        });
    }

    // A pointer to a const method is a type of its own, which the overload above does not match.
    template <typename Result, typename Owner, typename... Parameters>
    Registration& Add(const Text& name, Result (Owner::*function)(Parameters...) const) {
        return AddMethod<Result, Parameters...>(name, false, [function](void* object, Parameters... values) {
            return (static_cast<const T*>(object)->*function)(values...);
        });
    }

    template <typename Value>
    Registration& Add(const Text& name, Value* field) {
        // Keeps the address and not the value, so the variable has to outlive the registration.
        // isProperty stays false, which is how FindField tells it from a property.
        type.values[name] = {true,
                             [field](void*) { return std::any(*field); },
                             [field](void*, const std::any& value) { *field = As<Value>(value); }};
        return *this;
    }
    template <typename Value, typename Owner>
    Registration& Add(const Text& name, Value Owner::*field) {
        type.values[name] = {false,
                             [field](void* object) { return std::any(static_cast<T*>(object)->*field); },
                             [field](void* object, const std::any& value) {
                                 static_cast<T*>(object)->*field = As<Value>(value);
                             }};
        return *this;
    }
    // Both functions have to name the same Value: a getter that returns Text does not go with a
    // setter that takes const Text&.
    template <typename Value, typename Owner>
    Registration& AddProperty(const Text& name, Value (Owner::*get)() const, void (Owner::*set)(Value)) {
        type.values[name] = {
            false,
            [get](void* object) { return std::any((static_cast<T*>(object)->*get)()); },
            [set](void* object, const std::any& value) { (static_cast<T*>(object)->*set)(As<Value>(value)); },
            true};
        return *this;
    }
    template <typename Value>
    Registration& AddProperty(const Text& name, Value (*get)(), void (*set)(Value)) {
        type.values[name] = {true,
                             [get](void*) { return std::any(get()); },
                             [set](void*, const std::any& value) { set(As<Value>(value)); },
                             true};
        return *this;
    }
    // Add the member first: at throws std::out_of_range for an unknown name, and adding the member
    // again later drops the mark.
    Registration& Mark(const Text& name, bool mark) {
        type.values.at(name).mark = mark;
        return *this;
    }

private:
    template <typename Result, typename... Parameters, typename Function>
    Registration& AddMethod(const Text& name, bool isStatic, Function function) {
        const auto call = [function]<size_t... I>(
                              void* object, const Values& arguments, std::index_sequence<I...>) {
            const auto run = [&] { return function(object, std::any_cast<Parameters>(arguments[I])...); };
            // A std::any cannot be built from void, so such a method returns an empty one. Other
            // results are stored as values, even when the method returns a reference.
            if constexpr (std::is_void_v<Result>) {
                run();
                return std::any();
            } else {
                return std::any(run());
            }
        };
        // Entries of one name stay in the order they were added, and FindMethod takes the first
        // that fits, so of two with equal parameters the earlier wins.
        type.methods.insert({name,
                             {isStatic,
                              {std::type_index(typeid(Parameters))...},
                              [call](void* object, const Values& arguments) {
                                  return call(object, arguments, std::index_sequence_for<Parameters...>());
                              }}});
        return *this;
    }

    NamedMembers& type;
};

}  // namespace vorel
