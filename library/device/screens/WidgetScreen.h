#pragma once

#include <cstdint>

#include "library/device/keys/VirtualKey.h"
#include "library/device/pointer/LayoutOptionPool.h"
#include "library/device/screens/LibraryScreen.h"
#include "library/device/screens/WidgetValueTarget.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"

namespace vorel {

class DeviceCanvas;
struct InputEvent;

/// A window of the library's own: a cursor that goes over a few buttons, worked by keys, pad and pointer
/// alike. All are drawn in the skin of the common pack.
class WidgetScreen : public LibraryScreen, public WidgetValueTarget {
public:
    using LibraryScreen::LibraryScreen;

    bool OnEnter() override;
    // These two count: a screen calls them first in its own
    bool OnStep() override;
    void OnDraw(Graphics2D& g) override;
    bool OnLeave() override;

    // Groups of values. Setting a key presses it: the index is its bit.
    static constexpr int32_t KeyGroup = 0x10000, CursorGroup = 0x20000;
    int32_t GetWidgetValue(int32_t group) override;
    void SetWidgetValue(int32_t group, int32_t index) override;

    /// What the pointer does to the touch regions, while this screen is on top. True: the view gets the event
    /// too.
    virtual bool OnWidgetEvent(const InputEvent& event);

    // The skin, for whatever is to look like these windows
    static constexpr ColorArgb TitleColor{250, 250, 225}, TextColor{44, 21, 10}, ChosenColor{255, 226, 150};
    /// A window whose frame lies around the area, with its title at the top.
    static void DrawPanel(Graphics2D& g, const IntRect& area, const Text& title);
    enum class Look { Plain = 1, Chosen, Marked };  // frames of the skin
    static void DrawBar(Graphics2D& g, int32_t x, int32_t y, int32_t width, Look look);
    static void DrawButton(Graphics2D& g, const Text& label, int32_t x, int32_t y, int32_t width, Look look);

    // Nothing asks for these now

    // Since it was entered
    int32_t GetStepCount() const { return stepCount; }
    int32_t GetDrawCount() const { return drawCount; }

protected:
    static constexpr Text BackLabel = u"Back";

    // Keys
    static DeviceCanvas& GetDevice();
    /// Whether the player presses the command with this label.
    static bool IsCommandKeyPressed(const Text& label);
    /// Round and round over so many places, by keys that repeat.
    void MoveCursor(uint32_t backKey, uint32_t forwardKey, int32_t count);

    // Touch regions, from the origin of `g`. Only the top screen has any: what is covered can't be touched.
    enum RegionType : int32_t {
        ButtonRegion = 2,   // a touch sets its value; letting go confirms, or presses the options' key
        KeyAreaRegion = 18  // a click sets its value and those of its options
    };
    static void AddRegion(const Graphics2D& g, RegionType type, const IntRect& area, int32_t value = 0,
                          const Ref<LayoutOptions>& options = nullptr);
    /// A touch anywhere confirms.
    static void AddFullScreenRegion(const Graphics2D& g);

    // Drawing. Places and sizes are in units of the device, from the corner of the view.
    static IntPair GetViewSize(const Graphics2D& g);
    /// Draws smaller as long as it lives, so that a window of this size fits into the view.
    class FittedZoom {
    public:
        [[nodiscard]] FittedZoom(Graphics2D& g, int32_t width, int32_t height);
        ~FittedZoom();
        FittedZoom(const FittedZoom&) = delete;
        FittedZoom& operator=(const FittedZoom&) = delete;

    private:
        Graphics2D& g;
        const float zoomBefore;
    };
    static void Darken(Graphics2D& g, int32_t alpha);

    int32_t cursor = 0;

private:
    int32_t stepCount = 0, drawCount = 0;
};

}  // namespace vorel
