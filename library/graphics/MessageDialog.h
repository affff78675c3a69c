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
    void ShowWithListener(const std::function<void(int32_t result)>& listener) { listener(1); }
};

}  // namespace vorel
