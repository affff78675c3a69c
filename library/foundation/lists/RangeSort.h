#pragma once

#include <algorithm>
#include <compare>
#include <cstdint>
#include <span>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "library/foundation/values/Error.h"

namespace vorel {

/// Compares by the elements' own order; what points to them may be null, and null comes first.
struct NaturalOrder {
    template <typename T>
    int64_t operator()(const T& a, const T& b) const {
        if constexpr (requires { *a; }) {
            if (!a || !b) return (a ? 1 : 0) - (b ? 1 : 0);
            return (*this)(*a, *b);
        } else {
            const std::weak_ordering order = std::weak_order(a, b);
            return order < 0 ? -1 : order > 0;
        }
    }
};

/// Exchanges two elements where they stand.
struct ExchangeElements {
    template <typename List>
    void operator()(const List& list, int32_t i, int32_t j) const {
        std::swap(list.Span()[i], list.Span()[j]);
    }
};

/// Sorts and searches an `Array` or `GenericList`, whole or in part; a null one counts as empty.
///
/// A comparison answers below 0, 0 or above 0. An exchange of one's own, called with the list and two
/// positions, can keep a second list in step; it must exchange the elements of the first one too. A count of
/// -1 reaches to the end.
class RangeSort {
public:
    /// Equal elements keep their order.
    template <typename List, typename Compare = NaturalOrder, typename Exchange = ExchangeElements>
    static void Sort(const List& list, Compare compare = {}, Exchange exchange = {}) {
        SortRange(list, 0, -1, compare, exchange);
    }
    template <typename List, typename Compare = NaturalOrder, typename Exchange = ExchangeElements>
    static void SortRange(const List& list, int32_t start, int32_t count, Compare compare = {},
                          Exchange exchange = {}) {
        const auto range = Range(list, start, count);
        if constexpr (std::is_same_v<Exchange, ExchangeElements>) {
            std::stable_sort(
                range.begin(), range.end(), [&](const auto& a, const auto& b) { return compare(b, a) > 0; });
        } else {
            const int32_t end = start + static_cast<int32_t>(range.size());
            for (int32_t sorted = start; sorted < end; ++sorted)
                for (int32_t i = end - 1; i > sorted; --i)
                    if (compare(list.Span()[i - 1], list.Span()[i]) > 0) exchange(list, i - 1, i);
        }
    }

    /// Equal elements may change their order.
    template <typename List, typename Compare = NaturalOrder, typename Exchange = ExchangeElements>
    static void QuickSort(const List& list, Compare compare = {}, Exchange exchange = {}) {
        QuickSortRange(list, 0, -1, compare, exchange);
    }
    template <typename List, typename Compare = NaturalOrder, typename Exchange = ExchangeElements>
    static void QuickSortRange(const List& list, int32_t start, int32_t count, Compare compare = {},
                               Exchange exchange = {}) {
        const auto at = [&](int32_t index) -> const auto& {
            return list.Span()[index];
        };
        const int32_t end = start + static_cast<int32_t>(Range(list, start, count).size());
        std::vector<std::pair<int32_t, int32_t>> unsorted = {{start, end - 1}};
        while (!unsorted.empty()) {
            const auto [low, high] = unsorted.back();
            unsorted.pop_back();

            int32_t other = low + 1;
            while (other <= high && compare(at(other), at(low)) == 0) ++other;
            if (other > high) continue;

            // The larger of two that differ: so neither part below can be empty.
            const auto pivot = compare(at(low), at(other)) > 0 ? at(low) : at(other);
            int32_t left = low;
            int32_t right = high;
            while (true) {
                while (left <= high && compare(at(left), pivot) < 0) ++left;
                while (right >= left && compare(at(right), pivot) >= 0) --right;
                if (right < left) break;
                exchange(list, left++, right--);
            }
            unsorted.push_back({left, high});
            unsorted.push_back({low, left - 1});
        }
    }

    /// The first position whose element compares equal, or -1.
    template <typename List, typename Value, typename Compare = NaturalOrder>
    static int32_t IndexOf(const List& list, const Value& value, Compare compare = {}, int32_t start = 0,
                           int32_t count = -1) {
        return IndexWhere(
            list, [&](const auto& element) { return compare(element, value) == 0; }, start, count);
    }
    /// The first position whose element passes the test, or -1.
    template <typename List, typename Test>
    static int32_t IndexWhere(const List& list, Test test, int32_t start = 0, int32_t count = -1) {
        const auto range = Range(list, start, count);
        const auto found = std::find_if(range.begin(), range.end(), test);
        return found == range.end() ? -1 : start + static_cast<int32_t>(found - range.begin());
    }

private:
    template <typename List>
    static auto Range(const List& list, int32_t start, int32_t count) -> decltype(list.Span()) {
        if (list.IsNull()) return {};
        const auto all = list.Span();
        const int64_t size = static_cast<int64_t>(all.size());
        const int64_t wanted = count == -1 ? size - start : count;
        if (wanted <= 0) return {};
        if (start < 0 || start + wanted > size)
            throw IndexError("list: " + std::to_string(wanted) + " elements from " + std::to_string(start) +
                             " of size " + std::to_string(size));
        return all.subspan(static_cast<size_t>(start), static_cast<size_t>(wanted));
    }
};

}  // namespace vorel
