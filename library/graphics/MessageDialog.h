#pragma once

#include <cstdint>
#include <functional>

#include "library/foundation/Ref.h"
#include "library/foundation/Text.h"

namespace vorel {

/// A message box of the library.
class MessageDialog {
public:
    static Ref<MessageDialog> Create(int32_t, const Text&) { return MakeRef<MessageDialog>(); }
    void SetMessage(const Text&) {}
    void Show() {}
    /// Gets the result of the button that the player chooses.
    using Listener = std::function<void(int32_t result)>;
    void ShowWithListener(const Listener& listener) { listener(1); }
    /// The one that is shown; null: none.
    static Ref<MessageDialog> GetCurrent() { return nullptr; }
    /// Once a pass of the screens. True: it has been answered.
    bool Poll() { return false; }
};

}  // namespace vorel
