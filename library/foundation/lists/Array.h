#pragma once

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <limits>
#include <memory>
#include <span>
#include <string>

#include "library/foundation/values/Error.h"

namespace vorel {

/// A handle on an array of fixed length. Copying it gives a second name for the same array; `Copy` gives an
/// array of its own. Made without arguments it is null. Compared by identity.
template <typename T>
class Array {
public:
    using Element = T;

    Array() = default;
    Array(std::nullptr_t) {}
    /// Raises an error for a length that an `int32_t` can't hold, whatever the type that it comes in.
    explicit Array(std::integral auto length) : Array(std::make_shared<T[]>(CheckLength(length)), length) {}
    Array(std::initializer_list<T> values) : Array(Of(std::span(values.begin(), values.size()))) {}

    static Array Of(std::span<const T> values) {
        Array result = Uninitialized(values.size());
        std::copy(values.begin(), values.end(), result.elements.get());
        return result;
    }
    /// For elements that are all written before they are read: plain numbers hold anything at first.
    static Array Uninitialized(int64_t length) {
        return Array(std::make_shared_for_overwrite<T[]>(CheckLength(length)), length);
    }

    bool IsNull() const { return !elements; }
    int32_t Length() const { return static_cast<int32_t>(Span().size()); }

    T& operator[](int32_t index) const {
        const std::span<T> all = Span();
        if (static_cast<uint32_t>(index) >= all.size())
            throw IndexError("array: index " + std::to_string(index) + " of length " +
                             std::to_string(length));
        return all[static_cast<uint32_t>(index)];
    }

    T* begin() const { return Span().data(); }
    T* end() const { return begin() + length; }
    std::span<T> Span() const {
        if (!elements) throw NullError("array: none where one is needed");
        return {elements.get(), static_cast<size_t>(length)};
    }
    std::span<T> Range(int32_t offset, int32_t count) const {
        const std::span<T> all = Span();
        if (offset < 0 || count < 0 || offset > length - count)
            throw IndexError("array: " + std::to_string(count) + " elements from " + std::to_string(offset) +
                             " of length " + std::to_string(length));
        return all.subspan(static_cast<size_t>(offset), static_cast<size_t>(count));
    }

    Array Copy() const { return Of(Span()); }

    friend bool operator==(const Array&, const Array&) = default;

private:
    Array(std::shared_ptr<T[]> elements, int64_t length)
        : elements(std::move(elements)), length(static_cast<int32_t>(length)) {}

    static size_t CheckLength(int64_t length) {
        if (length < 0 || length > std::numeric_limits<int32_t>::max())
            throw IndexError("array: length " + std::to_string(length));
        return static_cast<size_t>(length);
    }

    std::shared_ptr<T[]> elements;
    int32_t length = 0;
};

using Bytes = Array<uint8_t>;

}  // namespace vorel
