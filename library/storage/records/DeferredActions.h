#pragma once

#include <functional>

namespace vorel {

/// Work put off until what is being read is complete. Each thread has its own.
class DeferredActions {
public:
    static void Defer(std::function<void()> action);
    /// Runs the actions in their order, with those that they add. An error leaves all of them in place.
    static void RunDeferred();
    static void ClearDeferred();
    static void BeginDeferScope();
    /// Runs what was put off since the scope began. Without a scope it does nothing.
    static void EndDeferScope();
};

}  // namespace vorel
