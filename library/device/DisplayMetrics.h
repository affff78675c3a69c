#pragma once

#include <cstdint>

namespace vorel {

/// The display as a phone describes it. Its size is that of the last `Refresh`.
class DisplayMetrics {
public:
    /// The host calls it now and then, and after the window changed its size.
    static void Refresh();

    static float Density() { return density; }  // 1 stands for 160 dots per inch
    static void SetDensity(float value) { density = value; }
    static int32_t DensityDpi() { return densityDpi; }
    static void SetDensityDpi(int32_t value) { densityDpi = value; }
    static int32_t WidthPixels() { return widthPixels; }
    static int32_t HeightPixels() { return heightPixels; }

private:
    static inline float density = 1.6f;
    static inline int32_t densityDpi = 240;
    static inline int32_t widthPixels = 0, heightPixels = 0;
};

}  // namespace vorel
