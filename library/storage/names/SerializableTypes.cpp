/*
 * Keeps two maps, from class to stored name for writing and from stored name to maker for reading.
 * Add fills both, so a name that FindName gives can be passed to Create.
 */
#include "library/storage/names/SerializableTypes.h"

#include <typeindex>
#include <unordered_map>

namespace vorel {
namespace {

struct TypeTable {
    std::unordered_map<std::type_index, Text> names;
    std::unordered_map<Text, Ref<BinarySerializable> (*)()> makers;
};

TypeTable& Types() {
    static TypeTable registry;
    return registry;
}

}  // namespace

void SerializableTypes::Add(const std::type_info& type, const Text& name, Maker make) {
    Types().names[type] = name;
    Types().makers[name] = make;
}

Text SerializableTypes::FindName(const BinarySerializable& object) {
    // typeid sees the object's real class, so a registered base does not count.
    const auto found = Types().names.find(typeid(object));
    return found == Types().names.end() ? Text() : found->second;
}

Ref<BinarySerializable> SerializableTypes::Create(const Text& typeName) {
    const auto found = Types().makers.find(typeName);
    return found == Types().makers.end() ? nullptr : found->second();
}

}  // namespace vorel
