#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Error.h"

namespace vorel {

/// A list whose capacity grows by a fixed step. Copying it gives a list of its own.
template <typename T>
class GrowableArray {
    static_assert(!std::is_same_v<T, bool>, "flags are kept as uint8_t");

public:
    explicit GrowableArray(int32_t capacity = 0, int32_t step = 2) : step(step) {
        if (step < 1) throw IndexError("growable array: step " + std::to_string(step));
        if (capacity > 0) items.resize(static_cast<size_t>(capacity));
    }

    int32_t Count() const { return count; }
    int32_t Capacity() const { return static_cast<int32_t>(items.size()); }

    T Add(T element) {
        Insert(element, count);
        return element;
    }
    void Insert(T element, int32_t index) {
        Check(index, count + 1);
        if (count == Capacity()) items.resize(items.size() + static_cast<size_t>(step));
        std::move_backward(begin() + index, end(), end() + 1);
        items[static_cast<size_t>(index)] = std::move(element);
        ++count;
    }
    void SetAt(T element, int32_t index) { items[Check(index, count)] = std::move(element); }

    /// Returns how many are left.
    int32_t RemoveAt(int32_t index) {
        Check(index, count);
        std::move(begin() + index + 1, end(), begin() + index);
        items[static_cast<size_t>(--count)] = T();
        return count;
    }
    /// Removes the first equal element; false when there is none.
    bool Remove(const T& element) {
        const int32_t index = IndexOf(element);
        if (index < 0) return false;
        RemoveAt(index);
        return true;
    }

    const T& ElementAt(int32_t index) const { return items[Check(index, count)]; }
    /// The default value while there is room but no element.
    const T& FirstElement() const { return items[Check(0, Capacity())]; }
    const T& LastElement() const { return ElementAt(count - 1); }

    bool Contains(const T& element) const { return IndexOf(element) >= 0; }
    /// The first equal element from `start` on, or -1.
    int32_t IndexOf(const T& element, int32_t start = 0) const {
        Check(start, count + 1);
        const T* found = std::find(begin() + start, end(), element);
        return found == end() ? -1 : static_cast<int32_t>(found - begin());
    }
    /// The last equal element, or -1.
    int32_t LastIndexOf(const T& element) const { return count == 0 ? -1 : LastIndexOf(element, count - 1); }
    int32_t LastIndexOf(const T& element, int32_t start) const {
        Check(start, count);
        while (start >= 0 && !(items[static_cast<size_t>(start)] == element)) --start;
        return start;
    }

    void CopyInto(const Array<T>& target) const {
        if (target.Length() < count)
            throw IndexError("growable array: " + std::to_string(count) + " elements into an array of " +
                             std::to_string(target.Length()));
        std::copy(begin(), end(), target.begin());
    }

    void Clear() {
        count = 0;
        TrimToSize();
    }
    /// Grows with default elements, or drops the last ones together with their room.
    void SetSize(int32_t size) {
        if (size < 0) throw IndexError("growable array: size " + std::to_string(size));
        if (size < count || size > Capacity()) SetCapacity(size);
        count = size;
    }
    void TrimToSize() { SetCapacity(count); }

    Text ToString() const { return Text::FromUtf8("GrowableArray: " + std::to_string(count)); }

    T* begin() { return items.data(); }
    T* end() { return begin() + count; }
    const T* begin() const { return items.data(); }
    const T* end() const { return begin() + count; }

private:
    static size_t Check(int32_t index, int32_t limit) {
        if (index < 0 || index >= limit)
            throw IndexError("growable array: index " + std::to_string(index) + " of " +
                             std::to_string(limit));
        return static_cast<size_t>(index);
    }
    void SetCapacity(int32_t capacity) {
        items.resize(static_cast<size_t>(capacity));
        items.shrink_to_fit();
    }

    std::vector<T> items;  // as long as the capacity; default values behind the last element
    int32_t count = 0;
    int32_t step;
};

}  // namespace vorel
