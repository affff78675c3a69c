#pragma once

#include <cstdint>
#include <vector>

#include "library/device/pointer/InputEvents.h"
#include "library/device/pointer/LayoutEditor.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

/// All views of the device, from the bottom to the top. Draws them, and gives the pointer to the region that
/// lies on top, whatever view it belongs to.
class InputLayer {
public:
    InputLayer() = default;
    virtual ~InputLayer() = default;
    InputLayer(const InputLayer&) = delete;
    InputLayer& operator=(const InputLayer&) = delete;

    /// On top of the others.
    void AddView(Ref<InputEvents> view);
    const std::vector<Ref<InputEvents>>& GetViews() const { return views; }

    // From the device, for every view, the top one first
    void ReceivePointerSample(const PointerSample& sample);
    void OnKey(uint32_t keys);
    void OnKeyUp(uint32_t keys);
    void OnKeyCode(int32_t code, bool flag);
    /// Forgets the pointer: what is pressed gets no click any more.
    void SuppressPointer();
    void ClearHits();

    /// Whether the place, in pixels of the screen, lies on a region with the option `Blocking`.
    bool IsOverBlockingRegion(float x, float y) const;
    /// The lowest view decides.
    WheelUse GetWheelUse() const;

    // One frame: the pass gives the pointer to the regions of the last draw; then the views are placed and
    // drawn
    void Poll();
    void ClearAllRegions();
    void Layout();
    void BeginDraw();
    virtual void Draw(Graphics2D& g);
    void EndDraw(Graphics2D& g);
    virtual void OnDrawn(Graphics2D& /*g*/) {}

    /// Shows all touch regions, for developers.
    void DrawRegionOverlay(Graphics2D& g) const;

    /// The view that is being drawn; null outside.
    static InputEvents* GetDrawingView() { return drawingView; }
    /// The view that the screens appear in: the lowest one of the device. Null without any.
    static InputEvents* GetScreenView();
    /// Whether each view is drawn as a batch of its own.
    static bool IsBatching() { return batching; }

    // Nothing asks for these now

    /// The rectangle around all views, in pixels of the screen.
    IntRect GetViewsBounds() const;
    /// Whether each view is drawn as a batch of its own, and what `BeginBatch` is told of the stencil.
    static void SetBatching(bool on, bool stencil = true) {
        batching = on;
        batchesWithStencil = stencil;
    }

protected:
    /// Places all views. Called before each draw, and sets every origin anew each time.
    virtual void PlaceViews() {}

private:
    template <typename Action>
    void ForEachFromTop(Action action) const;
    template <typename Condition>
    bool AnyRegionFromTop(Condition condition) const;
    static void UpdateCutoutPreview();
    static void DrawCutoutPreview(Graphics2D& g);

    std::vector<Ref<InputEvents>> views;
    LayoutEditor editor;  // works on the lowest view

    static inline InputEvents* drawingView = nullptr;
    static inline bool batching = false, batchesWithStencil = true;
};

}  // namespace vorel
