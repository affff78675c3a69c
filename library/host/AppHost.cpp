#include "library/host/AppHost.h"

#include <cmath>

#include "library/device/DeviceCanvas.h"
#include "library/device/StartupLogo.h"
#include "library/graphics/ImageTexture.h"
#include "library/host/ScreenStack.h"
#include "library/services/PlatformFacade.h"
#include "library/services/WebResourceClient.h"

namespace vorel {
namespace {

AppHost* runningHost = nullptr;

}  // namespace

AppHost::AppHost() {
    runningHost = this;
}
AppHost::~AppHost() {
    if (runningHost == this) runningHost = nullptr;
}

AppHost* AppHost::GetInstance() {
    return runningHost;
}
ScreenStack* AppHost::GetCurrentScreenStack() {
    return ScreenStack::GetInstance();
}
int32_t AppHost::GetPromptMode() {
    return runningHost ? runningHost->dialog.GetMode() : HostDialog::Closed;
}
int32_t AppHost::GetFrameCount() {
    return runningHost ? runningHost->frameCount.load() : 0;
}

std::vector<Ref<ImageTexture>> AppHost::GetLiveTextures() {
    return ImageTexture::GetLive();
}

int32_t AppHost::GetCanvasWidth() {
    return PlatformFacade::GetCanvasSize().x;
}
int32_t AppHost::GetCanvasHeight() {
    return PlatformFacade::GetCanvasSize().y;
}
float AppHost::GetLayoutScale(bool ignoreOverride) {
    constexpr int32_t BaseSize = 240;
    if (!runningHost) return 100;
    const float fixed = runningHost->scaleOverride;
    if (ignoreOverride || std::isnan(fixed)) return PlatformFacade::GetLayoutScale(BaseSize, BaseSize);
    return runningHost->renderScale * fixed / 100;
}

void AppHost::StartWebWorker() {
    WebResourceClient::StartDeferredWorker();
}

}  // namespace vorel
