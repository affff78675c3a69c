#pragma once

#include <vector>

#include "library/foundation/values/Ref.h"

namespace vorel {

/// Lends objects that live for about a frame, and lends them again once nobody holds them: a frame like the
/// last one allocates nothing. Main thread only.
template <typename T>
class RefPool {
public:
    /// An object as if newly made.
    Ref<T> Take() {
        if (free.empty()) return all.emplace_back(MakeRef<T>());
        Ref<T> taken = std::move(free.back());
        free.pop_back();
        return taken;
    }

    /// Takes back what nobody holds any more.
    void Reclaim() {
        free.clear();
        for (const Ref<T>& object : all) {
            if (object.use_count() > 1) continue;
            object->Reset();
            free.push_back(object);
        }
    }

private:
    std::vector<Ref<T>> all, free;
};

}  // namespace vorel
