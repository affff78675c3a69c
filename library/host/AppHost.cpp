#include "library/host/AppHost.h"

#include <cmath>

#include "library/device/DeviceCanvas.h"
#include "library/device/StartupLogo.h"
#include "library/host/ScreenStack.h"
#include "library/services/PlatformFacade.h"
#include "library/services/WebResourceClient.h"

namespace vorel {
namespace {

AppHost* instance = nullptr;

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
int32_t AppHost::GetPromptMode() {
    return instance ? instance->dialog.GetMode() : HostDialog::Closed;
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
    if (ignoreOverride || std::isnan(fixed)) return PlatformFacade::GetLayoutScale(BaseSize, BaseSize);
    return instance->renderScale * fixed / 100;
}

void AppHost::StartWebWorker() {
    WebResourceClient::StartDeferredWorker();
}

}  // namespace vorel
