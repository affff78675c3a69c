/*
 * Gives the tour's screens a common way to confirm and draws the labels of the two command keys.
 * Each label is also a touch region that stands for its key, so keys and touches lead to the same
 * command.
 */
#include "tests/tour/TourScreen.h"

#include "library/device/DeviceCanvas.h"
#include "library/device/PadInput.h"
#include "library/graphics/AnchoredImageDrawing.h"
#include "library/graphics/Graphics2D.h"

using namespace vorel;

namespace tour {

bool TourScreen::IsConfirmed() {
    // Both keys are asked in any case, so that both presses are taken. With the two calls joined
    // directly by ||, a press of the second key would be left over for a later step.
    const bool byKey = GetDevice().KeyPressed(VirtualKey::Confirm);
    return GetDevice().KeyPressed(VirtualKey::Soft1) || byKey;
}

void TourScreen::DrawCommands(Graphics2D& g) {
    constexpr int32_t FirstCommandBit = 21, Margin = 8, IconWidth = 14, Gap = 5;
    constexpr struct { int32_t padButton, key; } Icons[] = {{0, 27}, {1, 28}};  // of the pattern of keys

    const DrawingGuard origin = g.PushOrigin(0, 0);
    const IntPair view = GetViewSize(g);
    int32_t right = view.x;
    // Laid out from the right edge inwards, so command 1 comes first and stands outermost. An
    // empty label takes no room, and the other one moves into its place.
    for (const int32_t command : {1, 0}) {
        const Text& label = GetDevice().GetCommandLabel(command);
        if (label.IsNullOrEmpty()) continue;
        // A label 30 units wide needs 30 + 14 + 5 + 16 = 65, so in a view 400 wide it starts at
        // 335.
        const int32_t width = TextStyle().MeasureWidthInt(label) + IconWidth + Gap + 2 * Margin;
        right -= width;
        const int32_t top = view.y - CommandHeight;
        const auto x = static_cast<float>(right), y = static_cast<float>(top);
        g.FillRoundRect(
            x + 2, y + 1, static_cast<float>(width - 4), CommandHeight - 3, 5, ColorArgb(33, 43, 52, 205));
        {
            const DrawingGuard small = g.PushTransform(Matrix3x3::ScalingAbout(0.25f, 0.25f));
            const auto [padButton, key] = Icons[command];
            AnchoredImageDrawing::DrawIconForced(g,
                                                 x + Margin + IconWidth / 2,
                                                 y + CommandHeight / 2,
                                                 PadInput::IsControllerConnected() ? padButton : key,
                                                 0,
                                                 true,
                                                 true);
        }
        g.DrawStringColored(label,
                            x + Margin + IconWidth + Gap,
                            y + CommandHeight / 2,
                            Anchor::Left | Anchor::VCenter,
                            TitleColor);
        // The region begins 4 units above the bar and ends at the lower edge of the view. Command
        // 1 gets the number 21 + 1 = 22.
        AddRegion(g,
                  KeyAreaRegion,
                  {right, top - 4, width, CommandHeight + 4},
                  KeyGroup | (FirstCommandBit + command));
    }
}

}  // namespace tour
