/*
 * Finds the largest and smallest numbers of an array and where they stand, in two passes, one for
 * the value and one for its positions: for {3, 7, 7}, `AllIndexesOfMax` first finds 7 and then
 * collects 1 and 2.
 */
#include "library/foundation/lists/ArrayTools.h"

#include "library/foundation/lists/RangeSort.h"

namespace vorel {

namespace {

// An empty array gives an empty list; a null one throws in `Length`.
GenericList<int32_t> AllIndexesOf(const Array<int32_t>& array, int32_t value) {
    GenericList<int32_t> indexes;
    for (int32_t i = 0; i < array.Length(); ++i)
        if (array[i] == value) indexes.Add(i);
    return indexes;
}

}  // namespace

int32_t ArrayTools::Max(const Array<int32_t>& array) {
    // Starts from the lowest number, so that an array of negative ones isn't answered with 0.
    int32_t largest = std::numeric_limits<int32_t>::min();
    for (const int32_t value : array) largest = std::max(largest, value);
    return largest;
}

int32_t ArrayTools::Min(const Array<int32_t>& array) {
    int32_t smallest = std::numeric_limits<int32_t>::max();
    for (const int32_t value : array) smallest = std::min(smallest, value);
    return smallest;
}

int32_t ArrayTools::IndexOfMax(const Array<int32_t>& array) {
    return RangeSort::IndexOf(array, Max(array));
}
int32_t ArrayTools::IndexOfMin(const Array<int32_t>& array) {
    return RangeSort::IndexOf(array, Min(array));
}

GenericList<int32_t> ArrayTools::AllIndexesOfMax(const Array<int32_t>& array) {
    return AllIndexesOf(array, Max(array));
}
GenericList<int32_t> ArrayTools::AllIndexesOfMin(const Array<int32_t>& array) {
    return AllIndexesOf(array, Min(array));
}

}  // namespace vorel
