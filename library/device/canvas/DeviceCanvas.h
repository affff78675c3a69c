#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "library/device/canvas/WebPages.h"
#include "library/device/keys/CommandLabels.h"
#include "library/device/keys/DeviceKeys.h"
#include "library/device/keys/InputLock.h"
#include "library/device/keys/KeyGroups.h"
#include "library/device/pad/ButtonPrompts.h"
#include "library/device/pad/PadButtons.h"
#include "library/device/pad/PadCursor.h"
#include "library/device/pointer/MouseInput.h"
#include "library/device/pointer/TouchInput.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/graphics/letters/TextStyle.h"

namespace vorel {

class DeviceDrawing;
class Graphics2D;
class InputLayer;
struct PointerSample;

/// The device that the game runs on, as a phone would be: what the player presses and points at, the labels
/// of its command keys, its screen, and what lies beyond the program. The host makes the only one. Main
/// thread only, but for `webPages`, `ReleaseInput` and the size.
class DeviceCanvas {
public:
    DeviceCanvas();
    ~DeviceCanvas();
    DeviceCanvas(const DeviceCanvas&) = delete;
    DeviceCanvas& operator=(const DeviceCanvas&) = delete;

    /// Null before the host makes it.
    static DeviceCanvas* GetInstance();

    DeviceKeys keys{*this};
    KeyGroups keyGroups{*this};
    InputLock inputLock;
    CommandLabels labels;
    PadButtons pad{*this};
    PadCursor cursor{*this};
    ButtonPrompts prompts{*this};
    MouseInput mouse{*this};
    TouchInput touches{*this};
    WebPages webPages;

    // Where clicks and touches go
    void SetInputLayer(InputLayer* layer) { inputLayer = layer; }
    InputLayer* GetInputLayer() const { return inputLayer; }
    void DispatchPointerSample(const PointerSample& sample);

    bool HasPointerActivity() const;  // a key, a button or a finger is down
    /// Lets go of all keys and fingers; after each change of screens. Any thread; waits for the main one.
    void ReleaseInput();

    // Size of the screen in pixels, as the game lays it out
    static int32_t GetWidth();
    int32_t GetHeight() const;
    void SetHeightScale(int32_t width, int32_t height);  // the height follows the width in this ratio
    void ClearHeightScale() { heightScale.reset(); }
    /// Between the screen and what is laid out on it.
    FloatVector2 GetMargin() const;

    // Drawing
    ColorArgb backgroundColor;  // for `Graphics2D::FillBackground`
    /// The whole screen, for this frame. Null while it is being drawn on.
    DeviceDrawing BeginScreenDraw();
    /// A layer's content, from the start. `batch`: the only mesh batch to draw anew; -1: all.
    DeviceDrawing BeginDraw(Graphics2D& g, int32_t batch = -1);
    /// A layer's content, added to what the batches hold.
    DeviceDrawing BeginViewDraw(Graphics2D& g, int32_t batch = -1);
    void DrawOverlay(Graphics2D& g);  // cursor and prompts
    /// The next of three looks, for applications that have them. F6 does it.
    void CycleStyleIndex() { styleIndex = (styleIndex + 1) % 3; }

    // Nothing on the desktop; elsewhere the pad does it. Any thread.
    void VibrateFor(int64_t milliseconds = 100);

    /// Once a frame, by the host: reads the pad, then everything else.
    void PollPadButtons();

    // For the device's parts
    bool WasStartedInDevelopment() const { return startedInDevelopment; }
    /// False: what acts at once has done so, and the device updates again.
    bool IsNewPoll() const { return isNewPoll; }

    // Nothing asks for these now

    bool IsFullScreen() const;
    int32_t GetStyleIndex() const { return styleIndex; }
    void ResetPromptState();  // prompts, stick and style as at the start

    // Nothing on the desktop
    void VibratePattern(std::span<const int64_t> pattern);  // pauses and pulses, felt as one

private:
    friend class DeviceDrawing;

    void Update();
    void UpdateDevelopmentSwitch();

    static constexpr int32_t FirstStyle = 1;

    const bool startedInDevelopment;
    int32_t lastKeyPoll = 0;
    bool isNewPoll = false;
    InputLayer* inputLayer = nullptr;

    TextStyle defaultStyle;
    int32_t styleIndex = FirstStyle;
    std::unique_ptr<Graphics2D> screenContext;
    bool screenBusy = false;           // being drawn on
    std::optional<float> heightScale;  // percent of the width
};

/// A drawing context that the device hands out. The drawing ends when this goes, even by an exception.
class [[nodiscard]] DeviceDrawing {
public:
    DeviceDrawing(DeviceDrawing&& other) noexcept;
    DeviceDrawing& operator=(DeviceDrawing&&) = delete;
    ~DeviceDrawing();

    explicit operator bool() const { return g; }
    Graphics2D& operator*() const { return *g; }
    Graphics2D* operator->() const { return g; }

private:
    friend class DeviceCanvas;
    DeviceDrawing(DeviceCanvas& device, Graphics2D* g, int32_t batch = -1);
    void Finish();

    DeviceCanvas& device;
    Graphics2D* g;
    int32_t batch;      // the only one that is drawn into; -1: all
    Graphics2D* outer;  // current before and after
};

}  // namespace vorel
