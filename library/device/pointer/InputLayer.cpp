/*
 * Carries input and drawing through a list of views whose order is their stacking: the last one
 * lies on top. Key and pointer calls walk it from the top, while `Draw` walks it from the bottom
 * so that upper views paint over lower ones. `Poll` hands the pointer to regions in three stages
 * that span all views, then lets each view act on the outcome. The lowest view has a special part:
 * it decides what the wheel does, and the layout editor measures in it.
 */
#include "library/device/pointer/InputLayer.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <typeinfo>
#include <utility>

#include "engine/program/Application.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/ProfileSampler.h"

namespace vorel {

void InputLayer::AddView(Ref<InputEvents> view) {
    views.push_back(std::move(view));
}

InputEvents* InputLayer::GetScreenView() {
    const DeviceCanvas* device = DeviceCanvas::GetInstance();
    const InputLayer* layer = device ? device->GetInputLayer() : nullptr;
    return layer && !layer->views.empty() ? layer->views.front().get() : nullptr;
}

// The empty case must leave early: the start values would stay in place, and `right - left` would
// overflow. With at least one view, the first replaces all four of them.
IntRect InputLayer::GetViewsBounds() const {
    if (views.empty()) return {};
    int32_t left = INT_MAX, top = INT_MAX, right = INT_MIN, bottom = INT_MIN;
    for (const Ref<InputEvents>& view : views) {
        left = std::min(left, view->GetOriginX());
        top = std::min(top, view->GetOriginY());
        right = std::max(right, view->GetOriginX() + view->GetWidth());
        bottom = std::max(bottom, view->GetOriginY() + view->GetHeight());
    }
    return {left, top, right - left, bottom - top};
}

/// Holds each view while it is called: events may end it.
template <typename Action>
void InputLayer::ForEachFromTop(Action action) const {
    // The test compares before it decrements, so the unsigned index runs from size - 1 down to 0
    // and an empty list ends at once.
    for (size_t i = views.size(); i-- > 0;) {
        const Ref<InputEvents> view = views[i];
        action(*view);
    }
}

/// Asks the regions of all views in the order in which they get the pointer, until one says yes.
template <typename Condition>
bool InputLayer::AnyRegionFromTop(Condition condition) const {
    // Priority outranks the view: a region of an earlier priority in the lowest view is asked
    // before a region of a later one in the top view. Within one priority the upper view comes
    // first, and within a view the region that was added last.
    for (const int32_t priority : InputEventRecord::Priorities) {
        for (size_t i = views.size(); i-- > 0;) {
            const std::span<const Ref<InputEventRecord>> regions = views[i]->GetActiveRegions();
            for (size_t k = regions.size(); k-- > 0;)
                if (regions[k]->GetPriority() == priority && condition(*views[i], regions[k])) return true;
        }
    }
    return false;
}

void InputLayer::ReceivePointerSample(const PointerSample& sample) {
    ForEachFromTop([&](InputEvents& view) { view.ReceivePointerSample(sample); });
}
void InputLayer::OnKey(uint32_t keys) {
    ForEachFromTop([=](InputEvents& view) { view.OnKey(keys); });
}
void InputLayer::OnKeyUp(uint32_t keys) {
    ForEachFromTop([=](InputEvents& view) { view.OnKeyUp(keys); });
}
void InputLayer::OnKeyCode(int32_t code, bool flag) {
    ForEachFromTop([=](InputEvents& view) { view.OnKeyCode(code, flag); });
}
void InputLayer::SuppressPointer() {
    ForEachFromTop([](InputEvents& view) { view.SuppressPointer(); });
}
void InputLayer::ClearHits() {
    ForEachFromTop([](InputEvents& view) { view.ClearHits(); });
}

// Regions without options never count. The search has no effect on the views, and since only yes
// or no comes back, it doesn't matter which of several regions answers.
bool InputLayer::IsOverBlockingRegion(float x, float y) const {
    return AnyRegionFromTop([&](const InputEvents& view, const Ref<InputEventRecord>& region) {
        // The mask doesn't count here.
        return region->options && (region->options->flags & LayoutOptions::Blocking) != 0 &&
               view.ContainsScreenPoint(*region, x, y);
    });
}

WheelUse InputLayer::GetWheelUse() const {
    return views.empty() ? WheelUse::AsScreensNeed : views.front()->GetWheelUse();
}

// Each stage finishes for all views before the next begins, since the hit test runs across views:
// one region that claims the pointer ends the search everywhere. `Dispatch` therefore has to wait
// until the winner is known.
void InputLayer::Poll() {
    for (const Ref<InputEvents>& view : views) view->BeginPass();
    for (const Ref<InputEvents>& view : views) view->PressHeldRegion();
    AnyRegionFromTop(
        [](InputEvents& view, const Ref<InputEventRecord>& region) { return view.HitTest(region); });
    ForEachFromTop([](InputEvents& view) { view.Dispatch(); });
    UpdateCutoutPreview();
    if (!views.empty()) editor.Update(*views.front());
}

void InputLayer::ClearAllRegions() {
    ForEachFromTop([](InputEvents& view) { view.ClearActiveRegions(); });
}

// The shift is added to whatever origin a view has, so `PlaceViews` must set the origins anew each
// time, or the views would wander further with every call.
void InputLayer::Layout() {
    PlaceViews();
    engine::Application* application = engine::Application::Get();
    if (GameConfig::BuildKind != GameConfig::DesktopBuildKind || !application) return;

    // The canvas lies in the middle of the screen.
    const engine::Size screen = application->GetWindow().GetSize();
    // With a screen 1920 wide and a canvas of 1280, dx is 960 - 640 = 320. A canvas larger than
    // the window gives a negative shift, which keeps it centred and cuts off both sides.
    const int32_t dx = screen.width / 2 - Display::GetCanvasWidth() / 2;
    const int32_t dy = screen.height / 2 - Display::GetCanvasHeight() / 2;
    for (const Ref<InputEvents>& view : views)
        view->SetOrigin(view->GetOriginX() + dx, view->GetOriginY() + dy);
}

void InputLayer::BeginDraw() {
    ForEachFromTop([](InputEvents& view) { view.BeginDraw(); });
    LayoutOptionPool::Reclaim();  // after the views, whose old regions let theirs go
}

void InputLayer::Draw(Graphics2D& g) {
    struct Drawing {
        Graphics2D* batch;
        // `batch` stays null when batching is off or `BeginBatch` refuses, so the destructor ends
        // only a batch that was really begun.
        explicit Drawing(InputEvents& view, Graphics2D& g)
            : batch(batching && g.BeginBatch(batchesWithStencil) ? &g : nullptr) {
            drawingView = &view;
        }
        ~Drawing() {
            drawingView = nullptr;
            if (batch) batch->EndBatch();
        }
    };
    for (size_t i = 0; i < views.size(); ++i) {
        const Ref<InputEvents> view = views[i];
        const InputEvents& shown = *view;
        const ProfileGuard sample(ProfileSampler::IsRecording() ? DebugLog::GetShortTypeName(typeid(shown))
                                                                : Text());
        g.ResetState();
        // Declared after `sample`, so it is destroyed first: the batch ends while the sample is
        // still open. The destructor also clears `drawingView` if drawing throws.
        const Drawing drawing(*view, g);
        view->Draw(g);
    }
    DrawCutoutPreview(g);
    if (GameConfig::DevelopmentMode && !views.empty()) editor.Draw(g, *views.front());
}

void InputLayer::EndDraw(Graphics2D& g) {
    ForEachFromTop([&](InputEvents& view) { view.EndDraw(g); });
}

void InputLayer::DrawRegionOverlay(Graphics2D& g) const {
    for (const Ref<InputEvents>& view : views) {
        // The scale is a percentage. At 150, a length of 33 units becomes 49.5 and is cut to 49
        // pixels; the origin is in pixels already and is added unscaled.
        const float unit = view->GetScale() / 100;
        const auto pixels = [unit](int32_t length) { return std::trunc(static_cast<float>(length) * unit); };
        const std::span<const Ref<InputEventRecord>> regions = view->GetActiveRegions();
        for (size_t i = regions.size(); i-- > 0;) {
            const InputEventRecord& region = *regions[i];
            const float x = pixels(region.x) + static_cast<float>(view->GetOriginX());
            const float y = pixels(region.y) + static_cast<float>(view->GetOriginY());
            g.SetColor(ColorArgb(0, 255, 255));
            g.SetBlend(1, 32, 223);
            g.FillRect(x, y, pixels(region.w), pixels(region.h));
            g.ResetBlend();
            g.SetColor(ColorArgb(255, 0, 0));
            g.StrokeRect(x, y, pixels(region.w) - 1, pixels(region.h) - 1);
        }
    }
}

}  // namespace vorel
