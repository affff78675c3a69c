/*
 * Keeps transforms and places in a list, each entry with the product of itself and all further
 * out, so the last entry has the answer ready. A change at one index spoils only the sums from
 * there inwards, and SumUpFrom renews those. Removed entries stay in the list for the Pop that
 * belongs to them.
 */
#include "library/graphics/drawing/TransformStack.h"

#include <string>

#include "library/foundation/values/Error.h"

namespace vorel {

constinit const TransformStack::Sum TransformStack::Nothing = {};

void TransformStack::Insert(int32_t level, const Matrix3x3& matrix) {
    Add(level == Count() ? entries.size() : Find(level), Kind::Transform, matrix);
}

void TransformStack::Add(size_t index, Kind kind, const Matrix3x3& matrix) {
    entries.insert(entries.begin() + static_cast<ptrdiff_t>(index), {kind, matrix, entries.size()});
    SumUpFrom(index);
}

void TransformStack::Pop() {
    if (entries.empty()) return;
    // The numbers run from 0 without gaps, since only the highest ever goes. After pushing A and B
    // and inserting C at level 0, the order is C, A, B with the numbers 2, 0, 1, and the search
    // ends at C.
    size_t index = entries.size() - 1;
    while (entries[index].number != entries.size() - 1) --index;
    entries.erase(entries.begin() + static_cast<ptrdiff_t>(index));
    SumUpFrom(index);
}

void TransformStack::Set(int32_t level, const Matrix3x3& matrix) {
    const size_t index = Find(level);
    entries[index].matrix = matrix;
    SumUpFrom(index);
}

void TransformStack::Remove(int32_t level) {
    const size_t index = Find(level);
    entries[index].kind = Kind::Removed;
    SumUpFrom(index);
}

void TransformStack::RemoveAll() {
    for (Entry& entry : entries) entry.kind = Kind::Removed;
    SumUpFrom(0);
}

size_t TransformStack::Find(int32_t level) const {
    for (size_t i = 0; i < entries.size(); ++i)
        if (entries[i].kind == Kind::Transform && entries[i].sum.transforms - 1 == level) return i;
    throw IndexError("There is no transform at level " + std::to_string(level));
}

void TransformStack::SumUpFrom(size_t first) {
    for (size_t i = first; i < entries.size(); ++i) {
        auto& [kind, matrix, number, sum] = entries[i];
        sum = i > 0 ? entries[i - 1].sum : Nothing;
        if (kind == Kind::Transform) {
            sum.products.inner = matrix * sum.products.inner;
            ++sum.transforms;
        } else if (kind == Kind::Place) {
            // The left factor acts first. A scale of 2 and then a place at 10 take a point at 1 to
            // 2 and then to 12, not to 22.
            sum.products = {.inner = {}, .outer = sum.products.inner * matrix * sum.products.outer};
            sum.hasPlace = true;
        }
    }
}

}  // namespace vorel
