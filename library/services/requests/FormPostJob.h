#pragma once

#include <functional>
#include <span>

#include "library/foundation/text/Text.h"

namespace vorel {

/// Sends a few texts to the server as a web page's form does, which is how it wants to hear who the player
/// is.
class FormPostJob {
public:
    /// Gets the answer on the main thread: the empty text when none came within ten seconds. Captures weakly.
    using Reply = std::function<void(const Text& answer)>;

    /// Waits for nothing. The fields are named "value1", "value2" and so on.
    static void Start(const Text& url, std::span<const Text> values, Reply reply);
};

}  // namespace vorel
