#include "library/services/PlatformFacade.h"

#include <algorithm>
#include <atomic>

#include "engine/Application.h"
#include "engine/Clock.h"
#include "library/foundation/DebugLog.h"
#include "library/host/AppHost.h"
#include "library/host/MainThreadInvoker.h"

namespace vorel {

void PlatformFacade::LogOnMainThread(const Text& line) {
    DebugLog::Write(line);
}

Text PlatformFacade::GetClientLanguage() {
    return nullptr;
}
Text PlatformFacade::GetCachedHostValue() {
    return u"";
}
uint64_t PlatformFacade::GetUserId() {
    return 0;
}

bool PlatformFacade::StartPlatformClock() {
    return false;
}
int64_t PlatformFacade::GetTimeMillis() {
    return engine::Clock::EpochMilliseconds();
}

IntPair PlatformFacade::GetScreenSize() {
    static std::atomic<engine::Size> known = engine::Window::Options().size;
    engine::Application* application = engine::Application::Get();
    if (application && MainThreadInvoker::IsMainThread()) known = application->GetWindow().GetSize();
    const engine::Size size = known;
    return {size.width, size.height};
}

IntPair PlatformFacade::GetCanvasSize() {
    const IntPair screen = GetScreenSize();
    const int32_t widest = screen.y * 250 / 100;
    if (screen.x > widest && AppHost::GetCapCanvasWidth()) return {widest, screen.y};
    if (screen.x < screen.y * 100 / 75) return {screen.x, screen.x * 75 / 100};
    return screen;
}

float PlatformFacade::GetLayoutScale(int32_t width, int32_t height) {
    const IntPair canvas = GetCanvasSize();
    const float byWidth = static_cast<float>(canvas.x) * 100 / static_cast<float>(width);
    const float byHeight = static_cast<float>(canvas.y) * 100 / static_cast<float>(height);
    const float byShape = byWidth * 180 / 100 * 100 / static_cast<float>(height);
    return std::min({byWidth, byShape, byHeight});
}

bool PlatformFacade::IsFullScreen() {
    engine::Application* application = engine::Application::Get();
    return application && application->GetWindow().IsFullScreen();
}

void PlatformFacade::WritePlatformFile(const Text& name, const Bytes&) {
    DebugLog::Write(u"this platform has no storage of its own for " + name);
}
Bytes PlatformFacade::ReadPlatformFile(const Text&) {
    return nullptr;
}
void PlatformFacade::DeletePlatformFile(const Text&) {}
Array<Text> PlatformFacade::ListPlatformFiles() {
    return Array<Text>(0);
}

}  // namespace vorel
