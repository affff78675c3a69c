/*
 * Collects callbacks in a list for the current scope and runs them later on the same thread.
 * `BeginDeferScope` sets the current list aside on a stack and starts an empty one;
 * `EndDeferScope` runs that one and brings back the outer list, whose actions are still waiting.
 */
#include "library/storage/records/DeferredActions.h"

#include <cstddef>
#include <utility>
#include <vector>

#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

using Actions = std::vector<std::function<void()>>;
thread_local Actions deferred;
thread_local std::vector<Actions> deferredStack;  // of the scopes around the current one

}  // namespace

void DeferredActions::Defer(std::function<void()> action) {
    deferred.push_back(std::move(action));
}

void DeferredActions::RunDeferred() {
    for (size_t i = 0; i < deferred.size(); ++i) {
        const std::function<void()> action = deferred[i];  // a copy: the list may grow under it
        if (!action) throw NullError("deferred action: none given");
        action();
    }
    deferred.clear();
}

void DeferredActions::ClearDeferred() {
    deferred.clear();
}

void DeferredActions::BeginDeferScope() {
    deferredStack.push_back(std::exchange(deferred, {}));
}

void DeferredActions::EndDeferScope() {
    if (deferredStack.empty()) return;
    // Comes before the outer list returns, so that actions added meanwhile still run with this
    // scope. An error leaves the scope open.
    RunDeferred();
    deferred = std::move(deferredStack.back());
    deferredStack.pop_back();
}

}  // namespace vorel
