#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <vector>

namespace vorel {

/// Those who want a call in each frame, in the order in which they came. Any thread may add and remove them,
/// a listener too; that counts from the next `Call` on.
class FrameListeners {
public:
    using Listener = std::function<void()>;  // captures weakly

    /// Nothing when the owner has one already.
    void Add(const void* owner, Listener listener);
    void Remove(const void* owner);
    void Call() const;

private:
    struct Entry {
        const void* owner;
        Listener listener;
    };
    using Entries = std::vector<Entry>;

    mutable std::mutex mutex;
    /// Replaced, never changed: so a frame needs no copy.
    std::shared_ptr<const Entries> entries = std::make_shared<Entries>();
};

}  // namespace vorel
