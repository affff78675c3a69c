#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"

namespace vorel {

/// What depends on the version of the engine. Versions are compared by their numbers, from left to right.
class EngineVersion {
public:
    static constexpr Text Current = u"6.0.0";

    /// Writes the next frame to a PNG file, which is there some frames later. Main thread only.
    static void CaptureScreenshot(const Text& file);

    // Nothing asks for these now

    /// Whether this engine is that version or a later one. A version that ends early stands for all that
    /// begin with it.
    static bool IsAtLeast(const Text& wanted) { return IsAtLeast(Current, wanted); }
    static bool IsAtLeast(const Text& version, const Text& wanted);
    /// The digits of the version as one number: 600 for "6.0.0".
    static int32_t GetNumber();
};

}  // namespace vorel
