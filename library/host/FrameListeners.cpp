/*
 * Calls listeners from a shared, unchanging list: `Add` and `Remove` build a new one under the
 * mutex and put it in place, while `Call` holds on to the one it found.
 */
#include "library/host/FrameListeners.h"

#include <algorithm>
#include <utility>

namespace vorel {

void FrameListeners::Add(const void* owner, Listener listener) {
    const std::lock_guard lock(mutex);
    if (std::ranges::find(*entries, owner, &Entry::owner) != entries->end()) return;
    const auto more = std::make_shared<Entries>(*entries);
    more->push_back({owner, std::move(listener)});
    entries = more;
}

void FrameListeners::Remove(const void* owner) {
    const std::lock_guard lock(mutex);
    const auto fewer = std::make_shared<Entries>(*entries);
    std::erase_if(*fewer, [=](const Entry& entry) { return entry.owner == owner; });
    entries = fewer;
}

void FrameListeners::Call() const {
    std::unique_lock lock(mutex);
    const std::shared_ptr<const Entries> called = entries;
    // Unlocked before the calls, since a listener that adds or removes would lock the same mutex
    // again on this thread. A listener taken out meanwhile may still be called this once.
    lock.unlock();
    for (const Entry& entry : *called) entry.listener();
}

}  // namespace vorel
