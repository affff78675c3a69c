#pragma once

#include <functional>

#include "library/foundation/lists/Array.h"

namespace vorel {

/// Names a variable that outlives its title, so that it can be given an earlier value again. Arrays are
/// copied to every depth; what other handles name is shared.
class StaticField {
public:
    using Snapshot = std::function<void()>;  // each call puts the value back

    template <typename T>
    explicit StaticField(T* field)
        : take([field]() -> Snapshot {
              return [field, value = CopyValue(*field)] { *field = CopyValue(value); };
          }) {}

    Snapshot TakeSnapshot() const { return take(); }

private:
    template <typename T>
    static T CopyValue(const T& value) {
        return value;
    }
    template <typename T>
    static Array<T> CopyValue(const Array<T>& array) {
        if (array.IsNull()) return array;
        const Array<T> copy = array.Copy();
        for (T& element : copy) element = CopyValue(element);
        return copy;
    }

    std::function<Snapshot()> take;
};

}  // namespace vorel
