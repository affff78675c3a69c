#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/maths/Matrix3x3.h"

namespace vorel {

/// The transforms that are pushed on a drawing context, and the places that were moved beneath them. Each
/// `Pop` takes back the last `Push`, `PushPlace` or `Insert`, whatever has happened to its level since.
///
/// Levels count the transforms from the outermost, 0. One that doesn't exist raises an `IndexError`.
class TransformStack {
public:
    /// A point goes through `inner`, is moved to the place of what is drawn, and goes through `outer`.
    struct Products {
        Matrix3x3 inner;  // the transforms pushed since the last place
        Matrix3x3 outer;  // that place and all that lies further out
    };

    void Push(const Matrix3x3& matrix) { Add(entries.size(), Kind::Transform, matrix); }
    void PushPlace(float x, float y) { Add(entries.size(), Kind::Place, Matrix3x3::Translation(x, y)); }
    void Pop();
    /// Nothing is left to pop.
    void Reset() { entries.clear(); }

    int32_t Count() const { return GetLast().transforms; }
    bool HasPlace() const { return GetLast().hasPlace; }
    const Products& GetProducts() const { return GetLast().products; }

    // Nothing asks for these now

    /// The level may be the one after the innermost.
    void Insert(int32_t level, const Matrix3x3& matrix);
    void Set(int32_t level, const Matrix3x3& matrix);
    const Matrix3x3& Get(int32_t level) const { return entries[Find(level)].matrix; }
    void Remove(int32_t level);
    void RemoveAll();

private:
    enum class Kind { Transform, Place, Removed };

    /// What an entry and all further out come to.
    struct Sum {
        Products products;
        int32_t transforms = 0;
        bool hasPlace = false;
    };
    struct Entry {
        Kind kind;
        Matrix3x3 matrix;
        size_t number;  // how many entries were there before it came
        Sum sum = {};
    };

    static const Sum Nothing;
    const Sum& GetLast() const { return entries.empty() ? Nothing : entries.back().sum; }
    size_t Find(int32_t level) const;
    void Add(size_t index, Kind kind, const Matrix3x3& matrix);
    void SumUpFrom(size_t first);

    std::vector<Entry> entries;  // the outermost first
};

}  // namespace vorel
