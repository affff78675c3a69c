#pragma once

#include <functional>
#include <utility>

#include "library/foundation/Text.h"

namespace vorel {

/// A page of the web that a screen shows. It opens in the player's browser, and the screens go on beside it.
class ReflectedViewHost {
public:
    enum class LoadState { None, Failed, Loaded };
    using ErrorCallback = std::function<void(const Text& error)>;

    explicit ReflectedViewHost(ErrorCallback onError = nullptr) : onError(std::move(onError)) {}

    /// Takes addresses of http and https only.
    void Open(const Text& url);
    LoadState GetLoadState() const { return loadState; }

private:
    const ErrorCallback onError;
    LoadState loadState = LoadState::None;
};

}  // namespace vorel
