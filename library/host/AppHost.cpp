/*
 * Ties the library's global hooks to the host that was made last. The constructor notes itself in
 * a file-local pointer, resets the program's state and installs callbacks that go through that
 * pointer; the destructor undoes this. The remaining functions only pass calls on to the screens,
 * the textures and the web client.
 */
#include "library/host/AppHost.h"

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/canvas/StartupLogo.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/graphics/drawing/RenderLayer.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/services/client/WebResourceClient.h"

namespace vorel {
namespace {

AppHost* runningHost = nullptr;

}  // namespace

AppHost::AppHost() {
    runningHost = this;
    RunningProgram::hosted = true;
    RunningProgram::frameCount = 0;
    RunningProgram::exiting = RunningProgram::pausesWithFocus = false;
    // The callbacks capture nothing and read the pointer when they run, so they reach whichever
    // host is current then.
    RunningProgram::beginExit = [] { runningHost->BeginExit(); };
    RunningProgram::mayEnd = [] { return runningHost->MayEnd(Asker::Player); };
    RenderLayer::onError = [](std::exception_ptr error) { runningHost->OnLayerError(std::move(error)); };
    Display::renderScale = 100;
    Display::scaleOverride = Display::NoOverride;
    // Lets a request to quit take effect even while the main thread waits for a worker.
    MainThreadInvoker::onWaiting = [] { runningHost->EndOnRequest(); };
}
AppHost::~AppHost() {
    // If another host was made meanwhile, the globals are that one's and must stay.
    if (runningHost != this) return;
    runningHost = nullptr;
    RunningProgram::beginExit = nullptr;
    RunningProgram::mayEnd = nullptr;
    RenderLayer::onError = nullptr;
    RunningProgram::hosted = false;
    RunningProgram::frameCount = 0;
    RunningProgram::exiting = false;
    MainThreadInvoker::onWaiting = nullptr;
}

AppHost* AppHost::GetInstance() {
    return runningHost;
}
ScreenStack* AppHost::GetCurrentScreenStack() {
    return ScreenStack::GetInstance();
}

std::vector<Ref<ImageTexture>> AppHost::GetLiveTextures() {
    return ImageTexture::GetLive();
}

void AppHost::StartWebWorker() {
    WebResourceClient::GetInstance().deferredRequests.StartDeferredWorker();
}

}  // namespace vorel
