#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <iterator>
#include <ranges>
#include <type_traits>
#include <utility>
#include <vector>

#include "game/context/values/Random.h"

// Chores on lists of any kind. Those that the standard algorithms do in one call are left to them.

namespace game {

template <std::ranges::range List>
auto ToList(const List& list) {
    return std::vector<std::ranges::range_value_t<List>>(std::ranges::begin(list), std::ranges::end(list));
}

template <std::ranges::range List>
auto Filter(const List& list, auto&& predicate) {
    std::vector<std::ranges::range_value_t<List>> kept;
    for (const auto& element : list)
        if (std::invoke(predicate, element)) kept.push_back(element);
    return kept;
}

template <std::ranges::range List>
auto Map(const List& list, auto&& selector) {
    std::vector<std::decay_t<decltype(std::invoke(selector, *std::ranges::begin(list)))>> results;
    for (const auto& element : list) results.push_back(std::invoke(selector, element));
    return results;
}

template <std::ranges::range List>
auto Concat(const List& first, const std::ranges::range auto& second) {
    auto both = ToList(first);
    both.insert(both.end(), std::ranges::begin(second), std::ranges::end(second));
    return both;
}

/// For lists of pointers: null when there is none.
template <std::ranges::range List>
std::ranges::range_value_t<List> FindFirst(const List& list, auto&& predicate) {
    const auto found = std::ranges::find_if(list, predicate);
    return found == std::ranges::end(list) ? nullptr : *found;
}

/// -1 when there is none.
int32_t FindIndex(const std::ranges::range auto& list, auto&& predicate) {
    const auto found = std::ranges::find_if(list, predicate);
    if (found == std::ranges::end(list)) return -1;
    return static_cast<int32_t>(std::ranges::distance(std::ranges::begin(list), found));
}

/// -1 when it isn't there.
int32_t IndexOf(const std::ranges::range auto& list, const auto& value) {
    return FindIndex(list, [&](const auto& element) { return element == value; });
}

/// With a projection, whether one of them has that value.
template <typename Projection = std::identity>
bool Contains(const std::ranges::range auto& list, const auto& value, Projection projection = {}) {
    return std::ranges::find(list, value, projection) != std::ranges::end(list);
}

int32_t CountWhere(const std::ranges::range auto& list, auto&& predicate) {
    return static_cast<int32_t>(std::ranges::count_if(list, predicate));
}

/// Wraps as 32 bits do.
template <typename Selector = std::identity>
int32_t Sum(const std::ranges::range auto& list, Selector selector = {}) {
    int32_t sum = 0;
    for (const auto& element : list) sum += std::invoke(selector, element);
    return sum;
}

bool IsValidIndex(const std::ranges::sized_range auto& list, int64_t index) {
    return index >= 0 && index < std::ranges::ssize(list);
}

bool IsValidIndex(const std::ranges::sized_range auto& rows, int64_t row, int64_t column) {
    return IsValidIndex(rows, row) && IsValidIndex(std::ranges::begin(rows)[row], column);
}

enum class SortOrder { Ascending, Descending };

/// Elements with equal keys keep their order.
void SortByKey(SortOrder order, std::ranges::random_access_range auto& list, auto&& key) {
    if (order == SortOrder::Ascending)
        std::ranges::stable_sort(list, std::less(), key);
    else
        std::ranges::stable_sort(list, std::greater(), key);
}

/// Raises an error when the list is empty.
auto PickRandom(Random& random, const std::ranges::random_access_range auto& list) {
    return std::ranges::begin(list)[random.RandomInt(static_cast<int32_t>(std::ranges::size(list)))];
}

/// For lists of pointers. An empty list draws no number.
template <std::ranges::random_access_range List>
std::ranges::range_value_t<List> PickRandomOrNull(Random& random, const List& list) {
    return std::ranges::empty(list) ? nullptr : PickRandom(random, list);
}

template <typename T>
T ChanceSelect(Random& random, int32_t percent, T first, T second) {
    return random.RandomPercentChance(percent) ? first : second;
}

/// Appends the source to the target, and shuffles as many of the target's first elements.
template <std::ranges::sized_range List>
auto Shuffle(Random& random, const List& source, std::vector<std::ranges::range_value_t<List>> target = {}) {
    target.insert(target.end(), std::ranges::begin(source), std::ranges::end(source));
    for (auto count = static_cast<int32_t>(std::ranges::size(source)); count > 1; --count)
        std::iter_swap(target.begin() + random.RandomInt(count), target.begin() + count - 1);
    return target;
}

// Nothing asks for these now

/// Calls the factory once for each element, in their order.
auto NewFilledBy(size_t count, auto&& factory) {
    std::vector<decltype(factory())> elements;
    elements.reserve(count);
    while (elements.size() < count) elements.push_back(factory());
    return elements;
}

template <typename T>
std::vector<std::vector<T>> NewJagged(size_t rowCount, size_t rowLength, const T& value) {
    return std::vector<std::vector<T>>(rowCount, std::vector<T>(rowLength, value));
}

int32_t CountEqual(const std::ranges::range auto& array, const auto& value) {
    return static_cast<int32_t>(std::ranges::count(array, value));
}

/// 0 for an empty array.
int32_t MaxOfIntArray(const std::ranges::range auto& array) {
    return std::ranges::empty(array) ? 0 : std::ranges::max(array);
}

int32_t SumJaggedIntArray(const std::ranges::range auto& rows) {
    return Sum(rows, [](const auto& row) { return Sum(row); });
}

/// Appends to the target, row by row.
void CollectWhere(const std::ranges::range auto& rows, auto& target, auto&& predicate) {
    for (const auto& row : rows) std::ranges::copy_if(row, std::back_inserter(target), predicate);
}

}  // namespace game
