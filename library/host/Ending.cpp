#include <cstdlib>
#include <exception>
#include <functional>
#include <string>
#include <thread>

#include "engine/files/Preferences.h"
#include "engine/program/Clock.h"
#include "engine/program/Log.h"
#include "engine/program/Thread.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pad/PadInput.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/graphics/drawing/RenderLayer.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/letters/TextImageCache.h"
#include "library/host/AppHost.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/notices/PersistedEntryList.h"
#include "library/services/notices/PrefsStringList.h"
#include "library/sound/SoundChannelManager.h"
#include "library/storage/files/InputRecordReplay.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

using namespace std::chrono_literals;
using std::chrono::steady_clock;

/// A fault in one step must not keep the others from happening.
void Try(const std::function<void()>& step) {
    try {
        step();
    } catch (const std::exception& error) {
        engine::Log(std::string("An error was passed over: ") + error.what());
    }
}

void SavePreferences() {
    engine::Preferences::Shared().Save();
}

void LayOutViews() {
    const DeviceCanvas* const device = DeviceCanvas::GetInstance();
    if (InputLayer* layer = device ? device->GetInputLayer() : nullptr) layer->Layout();
}

bool WaitForThreads(steady_clock::duration patience) {
    const auto end = steady_clock::now() + patience;
    while (engine::Thread::RunningCount() > 0) {
        if (steady_clock::now() >= end) return false;
        MainThreadInvoker::Drain();
        std::this_thread::sleep_for(1ms);
    }
    return true;
}

}  // namespace

void AppHost::ReportFatalError(const std::exception& error) {
    engine::Log(std::string("This ends the program: ") + error.what());
    if (!std::exchange(failed, true)) {
        const std::string log = engine::GetLogFile().string();
        ShowMessage(std::string("An error keeps the program from going on. It will close now.\n\n") +
                    error.what() + (log.empty() ? "" : "\n\nThe log: " + log));
    }
    BeginExit();
}

void AppHost::ShowMessage(const std::string& message) {
    engine::Window::ShowError(message);
}

void AppHost::BeginExit() {
    RealTime notYet;
    if (!exitTime.compare_exchange_strong(notYet, steady_clock::now())) return;
    RunningProgram::exiting = true;
    engine::Thread::EndAll();
    SyncedClock::Stop();
    const auto endScreens = [this] {
        if (ScreenStack* stack = GetScreenStack()) stack->CloseAll();
        Try([] { ScreenStack::PostAppEvent({AppEvent::Code::Exit, {}}); });
        WebResourceClient::GetInstance().startup.ResetQueueFinished();
    };
    MainThreadInvoker::Run(endScreens, Wait::No);
}

/// True: the last screen has closed, or the exit has begun, and no further step is taken.
bool AppHost::CheckExitWhenEmpty() {
    const ScreenStack* stack = GetScreenStack();
    const bool isEmpty = !stack || stack->GetCount() == 0;
    if (!IsExiting() && !(isEmpty && exitWhenEmpty)) return false;
    BeginExit();

    constexpr int32_t FramesForPage = 3;  // one that was just asked for must still get open
    const bool opensPage = device && device->webPages.GetLastUrlFrame() == RunningProgram::GetFrameCount();
    if (!opensPage || ++exitFrames > FramesForPage) engine::Application::Get()->Quit();
    return true;
}

void AppHost::OnEndRequest(Asker asker) {
    if (IsExiting() || MayEnd(asker)) return BeginExit();
    if (!IsExiting()) ComeForward();  // there is a question
}

void AppHost::OnScreenLost() {
    SaveAll();
}

/// What the next start needs.
void AppHost::SaveAll() {
    Try(StorePlacement);
    Try(PrefsStringList::OnDisabled);
    Try([this] { OnAppQuit(); });
    Try([] { WebResourceClient::GetInstance().prefetch.SaveRecordedRequests(); });
    Try(SavePreferences);
}

void AppHost::OnQuit() {
    SaveAll();  // first: the screens are still open, and the system may not wait for the rest
    BeginExit();

    if (!EndThreads()) Abandon();
    Try(SavePreferences);
    Try([] {
        if (const auto recording = InputRecordReplay::Finish())
            engine::Log("The player's input was recorded in " + recording->string());
    });
    Try(PersistedEntryList::Unload);
    Try(SoundChannelManager::Shutdown);
    Try(PadInput::Shutdown);
    Try(RenderLayer::ReleaseAll);
    Try([] { AnchoredImageDrawing::SetPack(nullptr); });
    Try([] { TextImageCache::Shared().Clear(); });
    Try(ImageTexture::DisposeAll);
    Try(TextResources::Reset);
}

/// The first while is for work that others need the main thread to finish. Then nobody gets it any more.
bool AppHost::EndThreads() {
    const bool haveEnded = WaitForThreads(threadsPatience);
    MainThreadInvoker::Close();
    return haveEnded || WaitForThreads(lastPatience);
}

/// Ends the program at once: a thread that still runs may use what an orderly end would take away.
void AppHost::Abandon() {
    engine::Log("A thread did not end in time; the program ends without it");
    Try(SavePreferences);
    std::_Exit(EXIT_SUCCESS);
}

void AppHost::SetPaused(bool on) {
    if (on == paused) return;
    paused = on;
    Try(on ? PrefsStringList::OnDisabled : PrefsStringList::OnEnabled);
    ScreenStack* stack = GetScreenStack();
    ScreenStack::PostAppEvent({on ? AppEvent::Code::Pause : AppEvent::Code::Resume, {}});
    const auto phase = on ? ScreenStack::Phase::Pause : ScreenStack::Phase::Resume;
    for (int32_t i = stack ? stack->GetCount() - 1 : -1; i >= 0; --i) {
        if (i >= stack->GetCount()) continue;  // a screen has closed others
        const Ref<LibraryScreen> screen = stack->GetAt(i);
        Try([&] { stack->CallScreen(*screen, phase); });
    }
    ResetStackTiming();
    if (on) {
        OnPause();
    } else {
        OnResume();
        PersistedEntryList::StartWorker();
        StartWebWorker();
        SyncedClock::StartResync();
    }
}

void AppHost::ResetStackTiming() {
    if (ScreenStack* stack = GetScreenStack()) stack->ClearCatchUp();
}

void AppHost::SleepWithInput(int32_t milliseconds) {
    constexpr int64_t Step = 50;
    const int64_t start = engine::Clock::SteadyMilliseconds();
    while (engine::Clock::SteadyMilliseconds() - start <= milliseconds) {
        MainThreadInvoker::Run(LayOutViews, Wait::No);
        engine::Thread::Sleep(Step);
    }
}

/// The system's request to end the program also counts while the main thread waits for a worker. That ends
/// with the worker, or else here.
void AppHost::EndOnRequest() {
    engine::Application* application = engine::Application::Get();
    if (!application || !application->IsRunning()) return;
    if (!IsExiting() && application->IsAskedToQuit()) BeginExit();
    if (IsExiting() && steady_clock::now() > exitTime.load() + threadsPatience) {
        SaveAll();
        Abandon();
    }
}

}  // namespace vorel
