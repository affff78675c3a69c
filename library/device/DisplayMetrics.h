#pragma once

namespace vorel {

/// What the device tells of its display.
class DisplayMetrics {
public:
    static float Density() { return density; }  // 1 stands for 160 dots per inch
    static void SetDensity(float value) { density = value; }

private:
    static inline float density = 1.6f;
};

}  // namespace vorel
