#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "library/foundation/values/Error.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

/// The numbers by which stored data names the objects of one class, counted from 0 in the order in which they
/// are first asked for. Ask for them at the start, always in one order, and they hold from run to run. It
/// keeps no object alive. Any thread.
template <typename T>
class ObjectRegistry {
public:
    static int32_t GetId(const Ref<T>& object) {
        const std::lock_guard lock(mutex);
        const auto [entry, isNew] = ids.try_emplace(object, static_cast<int32_t>(objects.size()));
        if (isNew) objects.push_back(object);
        return entry->second;
    }

    /// Raises a `FormatError` when no object has the number, or has it no longer.
    static Ref<T> GetObject(int32_t id) {
        const std::lock_guard lock(mutex);
        const auto place = static_cast<size_t>(id);
        if (Ref<T> object = place < objects.size() ? objects[place].lock() : nullptr) return object;
        throw FormatError("stored object: none has the number " + std::to_string(id));
    }

private:
    static inline std::mutex mutex;  // guards both
    static inline std::map<Weak<T>, int32_t, std::owner_less<>> ids;
    static inline std::vector<Weak<T>> objects;
};

}  // namespace vorel
