/*
 * Holds one table of registered classes and turns names into their entries. A call first resolves
 * the class, by type or by name, then picks a member from its maps and hands back the entry or
 * runs its stored function. Invoke and FindValue also refuse a member that needs an object when
 * there is none. A failed search ends in ThrowMissing, so callers get a valid reference or an
 * Error.
 */
#include "library/storage/names/ReflectionInvoker.h"

#include <algorithm>
#include <unordered_map>

#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

auto& AllTypes() {
    // Made on first use, so static initializers elsewhere may already register types. Entries keep
    // their addresses as the map grows, which the references handed out rely on.
    static std::unordered_map<std::type_index, NamedMembers> types;
    return types;
}

[[noreturn]] void ThrowMissing(const char* kind, const Text& name) {
    throw Error(std::string("no such ") + kind + ": " + name.ToUtf8());
}

bool Fits(const NamedMembers::Method& method, const NamedMembers::Values& arguments) {
    // Number and exact types must agree; nothing is converted. An int does not fit a parameter of
    // type double, while a const Text& parameter takes a Text, because typeid drops the reference
    // and the const.
    return std::ranges::equal(method.parameters, arguments, [](std::type_index type, const std::any& value) {
        return type == std::type_index(value.type());
    });
}

}  // namespace

NamedMembers& ReflectionInvoker::AddType(std::type_index type, const Text& typeName) {
    // A second registration of the same type empties its entry and starts over, at the same
    // address.
    return AllTypes()[type] = {.typeName = typeName, .methods = {}, .values = {}, .toEnumValue = nullptr};
}

NamedMembers& ReflectionInvoker::ResolveType(const Text& typeName) {
    // Goes through the entries one by one, because the table is keyed by type and not by name.
    const auto found = std::ranges::find_if(
        AllTypes(), [&](const auto& entry) { return entry.second.typeName == typeName; });
    if (found == AllTypes().end()) ThrowMissing("type", typeName);
    return found->second;
}

NamedMembers& ReflectionInvoker::ResolveType(std::type_index type) {
    const auto found = AllTypes().find(type);
    if (found == AllTypes().end()) ThrowMissing("type", Text::FromUtf8(type.name()));
    return found->second;
}

std::any ReflectionInvoker::InvokeStatic(const Text& typeName, const Text& method, const Values& arguments) {
    return Invoke(ResolveType(typeName), nullptr, method, arguments);
}

const NamedMembers::Method& ReflectionInvoker::FindMethod(const NamedMembers& type, const Text& method,
                                                          const Values& arguments) {
    const int32_t end = method.IndexOf(u'(');
    // Call(Int) becomes Call; the text in the parentheses plays no part in the choice.
    const Text name = end < 0 ? method : method.Substring(0, end);
    const auto [first, last] = type.methods.equal_range(name);
    const auto found =
        std::find_if(first, last, [&](const auto& entry) { return Fits(entry.second, arguments); });
    if (found == last) ThrowMissing("method", type.typeName + u"." + name);
    return found->second;
}

const NamedMembers::Value& ReflectionInvoker::FindProperty(const NamedMembers& type, const Text& name) {
    const auto found = type.values.find(name);
    if (found == type.values.end() || !found->second.isProperty)
        ThrowMissing("property", type.typeName + u"." + name);
    return found->second;
}

const NamedMembers::Value& ReflectionInvoker::FindField(const NamedMembers& type, const Text& name) {
    const auto found = type.values.find(name);
    if (found == type.values.end() || found->second.isProperty)
        ThrowMissing("field", type.typeName + u"." + name);
    return found->second;
}

std::any ReflectionInvoker::Invoke(const NamedMembers& type, void* object, const Text& method,
                                   const Values& arguments) {
    const NamedMembers::Method& found = FindMethod(type, method, arguments);
    if (!object && !found.isStatic) ThrowMissing("static method", type.typeName + u"." + method);
    return found.call(object, arguments);
}

const NamedMembers::Value& ReflectionInvoker::FindValue(const NamedMembers& type, void* object,
                                                        const Text& name) {
    const auto found = type.values.find(name);
    if (found == type.values.end() || !(object || found->second.isStatic))
        ThrowMissing("member", type.typeName + u"." + name);
    return found->second;
}

std::any ReflectionInvoker::ToEnumValue(const Text& typeName, int32_t value) {
    const NamedMembers& type = ResolveType(typeName);
    if (!type.toEnumValue) ThrowMissing("enumeration", typeName);
    return type.toEnumValue(value);
}

}  // namespace vorel
