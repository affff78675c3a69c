#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <random>
#include <string>
#include <type_traits>
#include <utility>

#include "library/foundation/lists/Array.h"
#include "library/foundation/lists/GenericList.h"
#include "library/foundation/maths/RandomSource.h"

namespace vorel {

/// Small operations on whole arrays. Where a list is taken, it is an `Array` or a `GenericList`.
class ArrayTools {
public:
    template <typename List>
    static void Swap(const List& list, int32_t i, int32_t j) {
        const auto all = list.Span();
        for (const int32_t index : {i, j})
            if (static_cast<uint32_t>(index) >= all.size())
                throw IndexError("swap: index " + std::to_string(index) + " of size " +
                                 std::to_string(all.size()));
        std::swap(all[i], all[j]);
    }
    template <typename List>
    static void Shuffle(const List& list) {
        RandomSource random(std::random_device{}());  // by the time, two in one millisecond would be alike
        const auto all = list.Span();
        for (auto& element : all) std::swap(element, all[random.NextInt() % all.size()]);
    }
    template <typename List, typename T>
    static void Fill(const List& list, const T& value) {
        std::ranges::fill(list.Span(), value);
    }

    /// An array of that length with as many of the elements as it takes; new ones are 0 or null.
    template <typename T>
    static Array<T> CopyOf(const Array<T>& array, int32_t length) {
        Array<T> copy(length);
        std::copy_n(array.begin(), std::min(length, array.Length()), copy.begin());
        return copy;
    }
    /// A new array without that element; null stays null.
    template <typename T>
    static Array<T> RemoveAt(const Array<T>& array, int32_t index) {
        if (array.IsNull()) return nullptr;
        T* const removed = &array[index];
        Array<T> result(array.Length() - 1);
        std::copy(removed + 1, array.end(), std::copy(array.begin(), removed, result.begin()));
        return result;
    }
    /// A new array with the value at that index, which may be the old length; null stays null.
    template <typename T>
    static Array<T> InsertAt(const Array<T>& array, int32_t index, T value) {
        if (array.IsNull()) return nullptr;
        Array<T> result(array.Length() + 1);
        result[index] = std::move(value);
        std::copy_n(array.begin(), index, result.begin());
        std::copy(array.begin() + index, array.end(), result.begin() + index + 1);
        return result;
    }
    /// Whether both hold equal elements, or are the same or null.
    template <typename T>
    static bool ArraysEqual(const Array<T>& a, const std::type_identity_t<Array<T>>& b) {
        if (a == b) return true;
        return !a.IsNull() && !b.IsNull() && std::ranges::equal(a.Span(), b.Span());
    }

    /// The smallest number there is, for an empty array.
    static int32_t Max(const Array<int32_t>& array);
    /// The largest number there is, for an empty array.
    static int32_t Min(const Array<int32_t>& array);
    /// The first position, or -1.
    static int32_t IndexOfMax(const Array<int32_t>& array);
    static int32_t IndexOfMin(const Array<int32_t>& array);
    static GenericList<int32_t> AllIndexesOfMax(const Array<int32_t>& array);
    static GenericList<int32_t> AllIndexesOfMin(const Array<int32_t>& array);
};

}  // namespace vorel
