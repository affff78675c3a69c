#pragma once

#include <atomic>
#include <cstdint>
#include <limits>

#include "library/foundation/lists/Array.h"
#include "library/foundation/maths/Vectors.h"

namespace vorel {

/// The screen that the program is seen on, and the canvas: the part of it that the library draws on. In
/// pixels. Any thread: others than the main one get what that saw last.
class Display {
public:
    static IntPair GetScreenSize();
    static bool IsFullScreen();
    /// Whether keys come to this program. True where there is no window.
    static bool HasFocus();

    /// Never narrower than 4:3, nor wider than 5:2 while that is capped.
    static IntPair GetCanvasSize();
    static int32_t GetCanvasWidth() { return GetCanvasSize().x; }
    static int32_t GetCanvasHeight() { return GetCanvasSize().y; }
    /// Keeps the canvas of very wide screens at 5:2.
    static void SetCapCanvasWidth(bool on) { capCanvasWidth = on; }

    // Scales, in percent

    /// How many hundredths of a pixel a unit of the device takes; 100 without a host.
    static float GetLayoutScale(bool ignoreOverride = false);
    /// The one at which an area of this size fits the canvas when it is drawn a third wider.
    static float GetScaleFor(int32_t width, int32_t height);
    /// How many of the window's pixels are drawn, in percent of its width and height.
    static float GetRenderScale() { return renderScale; }

    /// The size, in units, that screens are made for.
    static IntPair GetBaseSize() { return baseSize; }
    static void SetBaseSize(int32_t width, int32_t height) { baseSize = {width, height}; }

    // A window with as many pixels as a phone of 2436 x 1125 plays that phone, whose screen has a cutout.
    // Screenshots are taken without it. Main thread only.

    static constexpr int32_t NoCutout = 0, CutoutLeft = 1, CutoutTop = 2, CutoutRight = 3;
    static inline int32_t cutoutSide = CutoutLeft;  // while the phone lies on its side
    static inline bool hidesCutout = false;         // while a screenshot is taken
    static bool HasCutout();
    static int32_t GetCutoutSide();

    // Nothing asks for these now

    /// A scale in place of the one that fits the canvas, for a window drawn on all its pixels; NaN: none.
    static void SetScaleOverride(float percent) { scaleOverride = percent; }

    // A window with as many pixels as a phone of 2436 x 1125 plays that phone, whose screen has a cutout

    /// Left, top, right and bottom: the pixels that nothing of importance is to be in. Null without a cutout.
    static Array<int32_t> GetSafeAreaInsets();

private:
    friend class AppHost;

    static constexpr float NoOverride = std::numeric_limits<float>::quiet_NaN();

    static inline std::atomic<float> renderScale = 100, scaleOverride = NoOverride;
    static inline std::atomic<bool> capCanvasWidth = false;
    static inline IntPair baseSize = {240, 240};
};

}  // namespace vorel
