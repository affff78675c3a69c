/*
 * Draws white text on half-transparent boxes over the game: the screen's size and input mode at
 * the right, the stack of open screens at the left. Both lists run through `DrawForDevelopers`,
 * and each pushes its font size before `DrawTextBox` measures the text.
 */
#include "library/device/canvas/DebugOverlay.h"

#include <cmath>
#include <typeinfo>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/maths/Anchor.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {
namespace {

constexpr ColorArgb White(255, 255, 255), Shade(0, 0, 0, 128);
constexpr int32_t FirstLine = 112;  // below the game's own bars

/// What goes wrong here must not take the frame with it.
template <typename Work>
void DrawForDevelopers(const Work& work) {
    // Outside development mode `work` isn't called at all, so it costs nothing there.
    if (GameConfig::DevelopmentMode) RunAndLogErrors(u"the developers' overlay", work);
}

}  // namespace

void DebugOverlay::DrawTextBox(Graphics2D& g, const Text& text, int32_t x, int32_t y, int32_t height,
                               ColorArgb textColor, ColorArgb boxColor, int32_t anchor) {
    const auto left = static_cast<float>(x), top = static_cast<float>(y);
    // Measured in the context's current font, so the font size must be set before the call. For
    // text 120 wide at x 500, `Anchor::Right` puts the box from 380 to 500. The anchor is tested
    // as a bit because it may be combined with others.
    const auto width = static_cast<float>(g.StringWidth(text));
    g.FillRectColored(
        anchor & Anchor::Right ? left - width : left, top + 1, width, static_cast<float>(height), boxColor);
    g.DrawStringColored(text, left, top, anchor, textColor);
}

void DebugOverlay::DrawDebugScreenInfo(Graphics2D& g) {
    DrawForDevelopers([&] {
        constexpr int32_t Size = 36;
        const DrawingGuard font = g.PushFontSize(Size);
        const DeviceCanvas* const device = DeviceCanvas::GetInstance();
        const IntPair screen = Display::GetScreenSize();
        const auto draw = [&](const Text& text, int32_t y) {
            DrawTextBox(g, text, DeviceCanvas::GetWidth() - 8, y, Size, White, Shade, Anchor::Right);
        };
        draw(BoxedInt::ToText(screen.x) + u" × " + BoxedInt::ToText(screen.y), FirstLine);
        // The second line starts at 112 + 36 + 2 = 150, two pixels below the first one's height.
        draw(device && device->cursor.IsCursorPointer() ? Text(u"Pointer") : Text(u"Keys"),
             FirstLine + Size + 2);
    });
}

void DebugOverlay::DrawDebugScreenList(Graphics2D& g) {
    DrawForDevelopers([&] {
        const ScreenStack* stack = ScreenStack::GetInstance();
        const int32_t size = TruncateToInt(Display::GetLayoutScale() * 12 / 100);
        const DrawingGuard font = g.PushFontSize(size);
        // A missing stack ends the loop before its first pass, so nothing is drawn.
        for (int32_t i = 0; stack && i < stack->GetCount(); ++i) {
            const LibraryScreen& screen = *stack->GetAt(i);
            const auto& labels = screen.GetCommandLabels();
            const Text line =
                DebugLog::GetShortTypeName(typeid(screen)) + u" (" + labels[0] + u", " + labels[1] + u")";
            DrawTextBox(g, line, 8, FirstLine + (size + 2) * i, size, White, Shade, Anchor::Left);
        }
    });
}

}  // namespace vorel
