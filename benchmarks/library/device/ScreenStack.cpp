/*
 * Measures what a stack of ten screens costs in each frame, in a window that isn't shown. The
 * screens are posted once; each iteration then begins a frame, runs the stack and paints it. The
 * stack is drawn through a small view on the device's input layer, which passes the drawing on to
 * it.
 */
#include "library/device/screens/ScreenStack.h"

#include <benchmark/benchmark.h>

#include "engine/drawing/Renderer.h"
#include "engine/program/Application.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pointer/InputLayer.h"

using namespace vorel;

namespace {

class ScreensView : public InputEvents {
public:
    explicit ScreensView(ScreenStack& stack) : stack(stack) {}
    void DrawContent(Graphics2D& g) override { stack.DrawAll(g); }
    void HandleEvent(const InputEvent& /*event*/) override {}

private:
    // Not owned: the stack has to outlive the view.
    ScreenStack& stack;
};

// A frame of ten empty screens should take at most 0.2 ms, less what the machine draws.
void TenEmptyScreens(benchmark::State& state) {
    engine::Application application({.visible = false});
    DeviceCanvas device;
    ScreenStack stack;
    InputLayer layer;
    layer.AddView(MakeRef<ScreensView>(stack));
    device.SetInputLayer(&layer);
    for (int32_t i = 0; i < 10; ++i) stack.PostOpen(MakeRef<LibraryScreen>(i));

    engine::Window& window = application.GetWindow();
    for (auto _ : state) {
        window.GetRenderer().BeginFrame(window.GetSize());
        stack.RunFrame();
        if (!stack.Paint()) state.SkipWithError("nothing was drawn");
    }
}
// In this unit the limit of 0.2 ms reads as 200.
BENCHMARK(TenEmptyScreens)->Unit(benchmark::kMicrosecond);

}  // namespace
