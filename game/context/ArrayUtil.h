#pragma once

#include <algorithm>
#include <cstdint>
#include <ranges>
#include <vector>

#include "game/context/CollectionUtil.h"

// Making and searching arrays and rows of them, beyond what `std::vector` does by itself.

namespace game {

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

/// -1 when it isn't there.
int32_t IndexOf(const std::ranges::range auto& array, const auto& value) {
    return FindIndex(array, [&](const auto& element) { return element == value; });
}

bool Contains(const std::ranges::range auto& array, const auto& value) {
    return IndexOf(array, value) >= 0;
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
