#pragma once

#include <cstdint>

#include "library/foundation/maths/Vectors.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/images/CommonPictures.h"

namespace vorel {

class Graphics2D;
class ImagePack;
class KeyframeSpriteAnimation;

/// The common pack, whose pictures the whole program shares, and what the library itself draws with them.
/// Main thread only; without the pack, all drawing raises a `NullError`.
class AnchoredImageDrawing {
public:
    /// At the program's start, on any thread. `SetPack(nullptr)` lets go of it at the end.
    static void LoadPack();
    static void SetPack(const Ref<ImagePack>& newPack) { pack = newPack; }
    static const Ref<ImagePack>& GetPack() { return pack; }
    static const Ref<KeyframeSpriteAnimation>& GetPattern(int32_t number);

    /// The icon of a key or button, around its middle. Without a pad, the desktop shows none but that of
    /// code 7. `variant` 1 takes the arrow keys for the directions of the left stick. `resolveLogical` takes
    /// codes 0 and 1 for confirming and cancelling.
    static void DrawIcon(Graphics2D& g, float x, float y, int32_t code, int32_t variant,
                         bool resolveLogical) {
        DrawIconForced(g, x, y, code, variant, resolveLogical, false);
    }
    static void DrawIconForced(Graphics2D& g, float x, float y, int32_t code, int32_t variant,
                               bool resolveLogical, bool forced);

    // Buttons that open a page of the web

    static void DrawLinkButton(Graphics2D& g, int32_t x, int32_t y, int32_t anchor,
                               int32_t regionType = LinkRegion);
    static void DrawLabelledLinkButton(Graphics2D& g, int32_t x, int32_t y, bool small, int32_t anchor,
                                       int32_t regionType = LinkRegion);

    static void DrawIndicatorFrame(Graphics2D& g, float x, float y, int32_t frame, float scale);
    /// A ring that spreads from where the player has touched the screen.
    static void DrawTouchPulse(Graphics2D& g, float x, float y, int32_t elapsed, int32_t duration);

    // Nothing asks for these now

    // A wheel that turns while the player waits
    static void SetSpinnerPosition(int32_t x, int32_t y) { spinnerPosition = {x, y}; }
    /// Turns by a step with each call.
    static void DrawBusySpinner(Graphics2D& g, bool dim, bool followLayoutScale);
    /// Turns by the clock.
    static void DrawWaitIndicator(Graphics2D& g, float x, float y, bool withBackground);
    static void DrawWaitIndicatorCentred(Graphics2D& g, bool withBackground);

private:
    static constexpr int32_t LinkRegion = 3;

    static inline Ref<ImagePack> pack;
    static inline IntPair spinnerPosition;
    static inline int32_t spinnerStep = 0;  // of 12
    static inline int64_t tickTime = 0;     // milliseconds
    static inline int32_t tickCount = 0;    // of the wheel that turns by the clock
};

}  // namespace vorel
