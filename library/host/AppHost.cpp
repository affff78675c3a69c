#include "library/host/AppHost.h"

#include <cmath>

#include "engine/Application.h"
#include "engine/Clock.h"
#include "engine/Thread.h"
#include "library/host/MainThreadInvoker.h"
#include "library/host/ScreenStack.h"
#include "library/services/PlatformFacade.h"
#include "library/storage/PrefsStore.h"

namespace vorel {
namespace {

AppHost* instance = nullptr;
std::atomic<bool> waiting = false;

}  // namespace

AppHost::AppHost() {
    instance = this;
}
AppHost::~AppHost() {
    if (instance == this) instance = nullptr;
}

AppHost* AppHost::GetInstance() {
    return instance;
}
ScreenStack* AppHost::GetCurrentScreenStack() {
    return ScreenStack::GetInstance();
}
int32_t AppHost::GetFrameCount() {
    return instance ? instance->frameCount.load() : 0;
}

int32_t AppHost::GetCanvasWidth() {
    return PlatformFacade::GetCanvasSize().x;
}
int32_t AppHost::GetCanvasHeight() {
    return PlatformFacade::GetCanvasSize().y;
}
float AppHost::GetLayoutScale(bool ignoreOverride) {
    constexpr int32_t BaseSize = 240;
    if (!instance) return 100;
    const float fixed = instance->scaleOverride;
    return ignoreOverride || std::isnan(fixed) ? PlatformFacade::GetLayoutScale(BaseSize, BaseSize) : fixed;
}

bool AppHost::IsWindowActive() {
    engine::Application* application = engine::Application::Get();
    return !application || application->GetWindow().HasFocus();
}
bool AppHost::ShiftKeysAsButtons() {
    return PrefsStore::GetString(u"ShiftKeys", u"on") == u"on";
}
bool AppHost::ControlKeysAsButtons() {
    return PrefsStore::GetString(u"ControlKeys", u"off") == u"on";
}

void AppHost::StampActivity() {
    activityTime = engine::Clock::EpochMilliseconds();
}

bool AppHost::IsWaiting() {
    return waiting;
}

bool AppHost::WaitUntil(const std::function<bool()>& condition, int64_t pollMs, int64_t timeoutMs) {
    constexpr int64_t NanosecondsPerMillisecond = 1'000'000;
    const int64_t end = engine::Clock::SteadyNanoseconds() + timeoutMs * NanosecondsPerMillisecond;
    const bool onMainThread = MainThreadInvoker::IsMainThread();
    struct Mark {
        bool isSet = false;
        ~Mark() {
            if (isSet) waiting = false;
        }
    } mark;

    while (!condition()) {
        if (timeoutMs > 0 && engine::Clock::SteadyNanoseconds() >= end) return false;
        if (onMainThread) {
            if (!waiting.exchange(true)) mark.isSet = true;  // else an outer wait has set it
            MainThreadInvoker::Drain();
        }
        if (pollMs > 0) engine::Thread::Sleep(pollMs);
    }
    return true;
}

void AppHost::StartWebWorker() {}  // nothing is queued yet

}  // namespace vorel
