#pragma once

#include "library/foundation/text/Text.h"

namespace vorel {

/// One shared instance of each text that stored data repeats. One thread at a time.
class StringPool {
public:
    /// The instance that came first; null stays null.
    static Text Intern(const Text& text);
};

}  // namespace vorel
