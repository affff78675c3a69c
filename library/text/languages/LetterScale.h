#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>

namespace vorel {

/// How large the current language draws its letters. Styles follow at their next `TextStyle::SyncPercent`.
class LetterScale {
public:
    /// What 100 % of a font stands for.
    static void SetDefaultPercent(int32_t percent) { defaultPercent = std::max(percent, 1); }
    static int32_t GetDefaultPercent() { return defaultPercent; }
    /// For `TextStyle::GetFactorSize`.
    static void SetSizeFactor(float factor) { sizeFactor = factor; }

    // Nothing asks for these now

    static float GetSizeFactor() { return sizeFactor; }

private:
    static inline std::atomic<int32_t> defaultPercent = 100;
    static inline std::atomic<float> sizeFactor = 0;
};

}  // namespace vorel
