#pragma once

#include <memory>
#include <type_traits>
#include <utility>

namespace vorel {

/// A share in an object whose holders are truly equal: images, screens, table records.
template <typename T>
using Ref = std::shared_ptr<T>;

/// The name of an object that may be gone: `lock()` tells.
template <typename T>
using Weak = std::weak_ptr<T>;

template <typename T, typename... Arguments>
Ref<T> MakeRef(Arguments&&... arguments) {
    return std::make_shared<T>(std::forward<Arguments>(arguments)...);
}

/// Pointers of all kinds, and the library's texts, arrays and lists.
template <typename T>
concept CanBeNull = std::is_pointer_v<T> || requires {
    typename T::element_type;
} || requires(const T& value) {
    value.IsNull();
};

}  // namespace vorel
