#pragma once

#include <cstdint>

namespace vorel {

/// The display as a phone describes it. What is set holds until the next `Refresh`, as the size does.
class DisplayMetrics {
public:
    /// The host calls it now and then, and after the window changed its size.
    static void Refresh();

    static float Density() { return density; }  // 1 stands for 160 dots per inch

    // Nothing asks for these now

    static void SetDensity(float value) { density = value; }
    static int32_t DensityDpi() { return densityDpi; }
    static void SetDensityDpi(int32_t value) { densityDpi = value; }
    static int32_t WidthPixels() { return widthPixels; }
    static void SetWidthPixels(int32_t value) { widthPixels = value; }
    static int32_t HeightPixels() { return heightPixels; }
    static void SetHeightPixels(int32_t value) { heightPixels = value; }
    static float ScaledDensity() { return scaledDensity; }  // for letters
    static void SetScaledDensity(float value) { scaledDensity = value; }
    static float XDensity() { return xDensity; }
    static void SetXDensity(float value) { xDensity = value; }
    static float YDensity() { return yDensity; }
    static void SetYDensity(float value) { yDensity = value; }

private:
    static constexpr float DesktopDensity = 1.6f;
    static constexpr int32_t DesktopDpi = 240;

    static inline float density = DesktopDensity, scaledDensity = DesktopDensity;
    static inline float xDensity = DesktopDensity, yDensity = DesktopDensity;
    static inline int32_t densityDpi = DesktopDpi;
    static inline int32_t widthPixels = 0, heightPixels = 0;
};

}  // namespace vorel
