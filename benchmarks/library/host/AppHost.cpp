#include "library/host/AppHost.h"

#include <benchmark/benchmark.h>

#include <ctime>

#include "benchmarks/AllocationReport.h"
#include "engine/program/Clock.h"
#include "engine/program/Thread.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/textboxes/TextBox.h"

using namespace vorel;

namespace {

/// A page to read, on which nothing moves.
class StillScreen : public LibraryScreen {
public:
    StillScreen() : LibraryScreen(1) {}
    void OnDraw(Graphics2D& g) override {
        g.FillRectColored(20, 20, 300, 160, ColorArgb(24, 28, 38));
        for (int32_t line = 0; line < 10; ++line) g.DrawString(u"Trains stop here", 30, 30.0f + 12 * line);
        TextBox::DrawTextInBox(g,
                               u"Every <c=ff0000>passenger</c> finds a seat",
                               150,
                               30,
                               160,
                               100,
                               ColorArgb(255, 255, 255),
                               2,
                               Anchor::LeftTop);
    }
};

class StackView : public InputEvents {
    void DrawContent(Graphics2D& g) override { ScreenStack::GetInstance()->DrawAll(g); }
    void HandleEvent(const InputEvent& /*event*/) override {}
};

class WholeScreen : public InputLayer {
    void PlaceViews() override {
        for (const Ref<InputEvents>& view : GetViews())
            view->SetSize(Display::GetCanvasWidth(), Display::GetCanvasHeight());
    }
};

class StillProgram : public AppHost {
public:
    /// Without the logo, and behind the first frames, which still load.
    explicit StillProgram(engine::Application& application) : application(application) {
        GameConfig::BuildKind = 0;
        application.Start(*this);
        GameConfig::BuildKind = 4;
        application.GetWindow().SetState(engine::Window::State::Normal);  // the first start fills the screen
        for (int i = 0; i < 10; ++i) application.StepFrame();
    }
    ~StillProgram() override {
        application.End();
        MainThreadInvoker::Restore();
        engine::Thread::Restore();
    }

private:
    void OnAppStart() override {
        layer.AddView(MakeRef<StackView>());
        DeviceCanvas::GetInstance()->SetInputLayer(&layer);
        stack.Push(MakeRef<StillScreen>());
    }

    engine::Application& application;
    WholeScreen layer;
    ScreenStack stack;
};

/// All that the program does for a frame but the drawing by the machine. It should allocate nothing.
void UnchangedFrame(benchmark::State& state) {
    const engine::ManualClock clock(0);  // lets no time pass between the frames
    engine::Application application({.visible = false});
    const StillProgram program(application);
    const int triangles = application.GetWindow().GetRenderer().GetStatistics().triangles;
    if (triangles == 0) state.SkipWithError("nothing was drawn");
    const AllocationReport report(state);
    for (auto _ : state) application.StepFrame();
}
BENCHMARK(UnchangedFrame)->Unit(benchmark::kMicrosecond);

double ProcessorSeconds() {
    timespec time;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

/// Five seconds of a window in which nothing changes, at 20 frames a second. It should take at most a tenth
/// of one core, also where the processor does the drawing.
void IdleWindow(benchmark::State& state) {
    engine::Application application(
        {.size = {static_cast<int>(state.range(0)), static_cast<int>(state.range(1))}});
    const StillProgram program(application);
    const double before = ProcessorSeconds();
    const int64_t start = engine::Clock::SteadyNanoseconds();
    for (auto _ : state)
        for (int i = 0; i < 100; ++i) application.StepFrame();
    const double seconds = static_cast<double>(engine::Clock::SteadyNanoseconds() - start) * 1e-9;
    state.counters["cores"] = (ProcessorSeconds() - before) / seconds;
}
BENCHMARK(IdleWindow)
    ->Args({1280, 720})
    ->Args({1920, 1080})
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1)
    ->UseRealTime();

}  // namespace
