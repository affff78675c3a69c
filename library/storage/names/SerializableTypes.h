#pragma once

#include <concepts>
#include <typeinfo>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"
#include "library/storage/records/BinarySerializable.h"

namespace vorel {

/// The classes whose objects stored data may name. No others are ever made from data. Register them at the
/// start; main thread only.
class SerializableTypes {
public:
    template <std::derived_from<BinarySerializable> T>
    static void Register(const Text& name) {
        Add(typeid(T), name, [] { return Ref<BinarySerializable>(MakeRef<T>()); });
    }

    static Text FindName(const BinarySerializable& object);       // null: its class isn't registered
    static Ref<BinarySerializable> Create(const Text& typeName);  // null: no class has the name

private:
    using Maker = Ref<BinarySerializable> (*)();
    static void Add(const std::type_info& type, const Text& name, Maker make);
};

}  // namespace vorel
