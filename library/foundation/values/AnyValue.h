#pragma once

#include <any>
#include <concepts>
#include <cstddef>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

/// A value of any type, or null. It is taken out as the very type that was put in: a `Ref` of a derived class
/// is no `Ref` of its base. Null pointers, texts, arrays and lists all become the one null.
class AnyValue {
public:
    AnyValue() = default;
    AnyValue(std::nullptr_t) {}
    template <size_t Size>
    AnyValue(const char16_t (&literal)[Size]) : AnyValue(Text(std::u16string_view(literal, Size - 1))) {}
    template <typename T>
    AnyValue(const T& given) : areEqual(AreEqual<T>) {
        if constexpr (CanBeNull<T>) {
            if (given == nullptr) return;
        }
        value = given;
    }

    bool IsNull() const { return !value.has_value(); }
    template <typename T>
    bool Is() const {
        return value.type() == typeid(T);
    }
    /// Another type raises a `FormatError`; so does null, for a type that can't be null.
    template <typename T>
    T As() const {
        if constexpr (std::same_as<T, AnyValue>) {
            return *this;
        } else {
            if (const T* const held = std::any_cast<T>(&value)) return *held;
            if constexpr (CanBeNull<T>) {
                if (IsNull()) return nullptr;
            }
            throw FormatError(std::string("value: it is not of the type ") + typeid(T).name());
        }
    }

    /// Of one type, and equal as that type has it. Values that can't be compared equal nothing.
    friend bool operator==(const AnyValue& a, const AnyValue& b) {
        if (a.value.type() != b.value.type()) return false;
        return a.IsNull() || a.areEqual(a.value, b.value);
    }

private:
    template <typename T>
    static bool AreEqual(const std::any& a, const std::any& b) {
        if constexpr (std::equality_comparable<T>)
            return *std::any_cast<T>(&a) == *std::any_cast<T>(&b);
        else
            return false;
    }

    std::any value;
    bool (*areEqual)(const std::any&, const std::any&) = nullptr;
};

}  // namespace vorel
